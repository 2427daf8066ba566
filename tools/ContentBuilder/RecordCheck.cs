using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;

namespace Engine.ContentBuilder;

/// <summary>Proves that each asset which stands for a record has it, since the game doesn't start otherwise.</summary>
internal static class RecordCheck
{
    public static void Run(IEnumerable<ArchivePlan> archives, IEnumerable<(AssetPlan Plan, EngineObject Asset)> made, Action<ContentProblem> report)
    {
        var records = archives.FirstOrDefault(a => a.Name == AssetBundleUtility.BinBundleName)?.Index;
        foreach (var (plan, asset) in made)
        {
            if (asset is IRecordAsset owner && records?.Find(typeof(TextAsset), GameDataSerialization.FOLDER + owner.GetFileName()) is not { Count: > 0 })
                report(new(plan.Markup!.Name, 1, 1, $"There is no record {owner.GetFileName()} for this {plan.Entry.Kind}"));
        }
    }
}
