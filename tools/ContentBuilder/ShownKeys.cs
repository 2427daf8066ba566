using System.Xml.Linq;
using Corvane.ZEP.Core.Texts;

namespace Engine.ContentBuilder;

/// <summary>Finds keys of texts that players would read themselves, since nothing translates them.</summary>
internal static class ShownKeys
{
    public static void Run(IEnumerable<(AssetPlan Plan, EngineObject Asset)> made, Action<ContentProblem> report)
    {
        foreach (var (plan, asset) in made)
        {
            if (asset is not SceneObject template || plan.Markup is not { } file)
                continue;
            var keys = new HashSet<string>();
            Collect(template, keys);
            // What another template shows is told there.
            foreach (var written in file.Root.DescendantsAndSelf().Attributes().Where(a => a.Name.LocalName is "text" or "value" && keys.Contains(a.Value)))
                report(ContentProblem.At(written, $"Players would read {written.Value} itself; to show its text write <Set at=\"label\" TextTranslator.key=\"{written.Value}\"/> into a button, or TextTranslator.key in place of a Text's value"));
        }
    }

    private static void Collect(SceneObject o, HashSet<string> keys)
    {
        if (o.Components.Find(static c => c is Text) is Text text && Enum.IsDefined(typeof(i18nTextKey), text.Value) && !o.Components.Exists(static c => c is BaseTextTranslator))
            keys.Add(text.Value);
        for (int i = 0; i < o.Transform.Count; i++)
            Collect(o.Transform[i].SceneObject, keys);
    }
}
