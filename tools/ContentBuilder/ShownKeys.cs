using System.Text;
using System.Xml.Linq;
using Corvane.ZEP.Core.Texts;

namespace Engine.ContentBuilder;

/// <summary>Finds keys of texts that players would read themselves: those that nothing translates, and those that have no text.</summary>
internal static class ShownKeys
{
    /// <summary>All keys that have a text, for the start and for all else.</summary>
    public static Dictionary<bool, HashSet<string>> Known(IEnumerable<ArchivePlan> archives)
    {
        var known = new Dictionary<bool, HashSet<string>> { [false] = [], [true] = [] };
        foreach (var texts in archives.SelectMany(a => a.Assets).Where(a => a.Source == null && a.Made != null && a.Entry.Kind == "Raw" && a.Entry.Path is "Data.txt" or $"i18n/{TextTables.BASE}/Boot.txt"))
            known[texts.Archive.IsAlwaysOpen].UnionWith(Encoding.UTF8.GetString(texts.Made!).Split('\n').Select(l => l.Split('\t')[0]));
        return known;
    }

    public static void Run(IEnumerable<(AssetPlan Plan, EngineObject Asset)> made, Dictionary<bool, HashSet<string>> known, Action<ContentProblem> report)
    {
        foreach (var (plan, asset) in made)
        {
            if (asset is not SceneObject template || plan.Markup is not { } file)
                continue;
            var (shown, lost) = (new HashSet<string>(), new Dictionary<string, bool>());
            Collect(template, known, shown, lost);
            // What another template shows is told there.
            foreach (var written in file.Root.DescendantsAndSelf().Attributes())
            {
                if (written.Name.LocalName is "text" or "value" && shown.Contains(written.Value))
                    report(ContentProblem.At(written, $"Players would read {written.Value} itself; to show its text write <Set at=\"label\" TextTranslator.key=\"{written.Value}\"/> into a button, or TextTranslator.key in place of a Text's value"));
                else if (lost.TryGetValue(written.Value, out bool isBoot))
                    report(ContentProblem.At(written, MarkupReader.Unknown($"No table in content/texts has the text {written.Value}", written.Value, known[isBoot])));
            }
        }
    }

    private static void Collect(SceneObject o, Dictionary<bool, HashSet<string>> known, HashSet<string> shown, Dictionary<string, bool> lost)
    {
        var translator = o.Components.OfType<BaseTextTranslator>().FirstOrDefault();
        if (translator == null && o.Components.Find(static c => c is Text) is Text text && Enum.IsDefined(typeof(i18nTextKey), text.Value))
            shown.Add(text.Value);
        else if (translator is { Key.Length: > 0 } && known[translator.IsBootKey] is { Count: > 0 } keys && !keys.Contains(translator.Key))
            lost[translator.Key] = translator.IsBootKey;
        for (int i = 0; i < o.Transform.Count; i++)
            Collect(o.Transform[i].SceneObject, known, shown, lost);
    }
}
