/*
 * Compares the text keys that built templates use with the texts there are, in both directions.
 * Run needs the result of Known: it walks each template's finished objects through Collect, then
 * seeks the suspect keys in that template's markup to report them where they were written.
 * FindUnread goes the other way, from each text to the enums, constants, string literals and
 * markup values that could ask for it. Nothing is kept between calls.
 */
using System.Reflection;
using System.Reflection.Metadata;
using System.Reflection.Metadata.Ecma335;
using System.Reflection.PortableExecutable;
using System.Text;
using System.Xml.Linq;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.LocalServer;

namespace Engine.ContentBuilder;

/// <summary>Finds keys of texts that players would read themselves: those that nothing translates, and those that have no text.</summary>
internal static class ShownKeys
{
    /// <summary>All keys that have a text, for the start and for all else.</summary>
    public static Dictionary<bool, HashSet<string>> Known(IEnumerable<ArchivePlan> archives)
    {
        // True holds the keys from archives that are always open, false those from the others;
        // Collect picks one by a translator's IsBootKey. A key is what stands before the first tab
        // of a line.
        var known = new Dictionary<bool, HashSet<string>> { [false] = [], [true] = [] };
        var made = archives.SelectMany(static a => a.Assets).Where(static a => a is { Source: null, Made: not null, Entry.Kind: "Raw" });
        foreach (var texts in made.Where(static a => a.Entry.Path is "Data.txt" or $"i18n/{TextTables.BASE}/Boot.txt"))
            known[texts.Archive.IsAlwaysOpen].UnionWith(Encoding.UTF8.GetString(texts.Made!).Split('\n').Select(static l => l.Split('\t')[0]));
        return known;
    }

    public static void Run(IEnumerable<(AssetPlan Plan, EngineObject Asset)> made, Dictionary<bool, HashSet<string>> known, Action<ContentProblem> report)
    {
        foreach (var (plan, asset) in made)
        {
            if (asset is not SceneObject template || plan.Markup is not { } file)
                continue;
            // New for each template, so a key found in one isn't blamed on another.
            var (shown, lost) = (new HashSet<string>(), new Dictionary<string, bool>());
            Collect(template, known, shown, lost);
            // What another template shows is told there.
            foreach (var written in file.Root.DescendantsAndSelf().Attributes())
            {
                // The objects tell which keys are wrong but not where they come from, so
                // attributes are matched by value: a shown key only in text or value, a lost one
                // in any attribute.
                if (written.Name.LocalName is "text" or "value" && shown.Contains(written.Value))
                {
                    report(ContentProblem.At(written, $"Players would read {written.Value} itself; to show its text write"
                        + $" <Set at=\"label\" TextTranslator.key=\"{written.Value}\"/> into a button, or TextTranslator.key in place of a Text's value"));
                }
                else if (lost.TryGetValue(written.Value, out bool isBoot))
                {
                    report(ContentProblem.At(written,
                        MarkupReader.Unknown($"No table in content/texts has the text {written.Value}", written.Value, known[isBoot])));
                }
            }
        }
    }

    /// <summary>
    /// Texts for which nobody asks, as after a slip in a key that only the game's code knows. Those with a record's number are compared
    /// with the records.
    /// </summary>
    public static void FindUnread(TextTables texts, IEnumerable<ArchivePlan> archives)
    {
        var written = archives.SelectMany(static a => a.Assets).Select(static a => a.Markup?.Root).OfType<XElement>()
            .SelectMany(static r => r.DescendantsAndSelf().Attributes());
        // GetRawConstantValue throws for a field that isn't a constant, so LanguageConstants can
        // have no other public fields. From markup only what follows the last equals sign counts,
        // without closing braces: "{a=KEY}" gives KEY.
        var read = new[] { typeof(i18nTextKey), typeof(i18nBootKey), typeof(i18nImageKey), typeof(i18nBootImageKey) }.SelectMany(Enum.GetNames)
            .Concat(typeof(LanguageConstants).GetFields().Select(static f => f.GetRawConstantValue()).OfType<string>())
            .Concat(new[] { typeof(i18nTextKey).Assembly, typeof(ServerCheck).Assembly }.SelectMany(LiteralsOf))
            .Concat(written.Select(static t => t.Value.Split('=')[^1].TrimEnd('}'))).ToHashSet();
        // What goes on with a name or number.
        string[] begun = [.. read.Where(static r => r is [>= 'A' and <= 'Z', _, _, .., '_'])];
        // The beginnings gathered above have at least four characters, from a capital letter to an
        // underscore: "ABC_" counts and covers each key that starts so, "AB_" doesn't. Keys that
        // end in a digit are left out.
        foreach (string key in texts.Keys.Where(static k => !char.IsDigit(k[^1])))
        {
            string name = key.Split(':')[^1]; // without the table
            // A description counts as read when its base name is: X_DESC passes if something asks
            // for X. The suggestions are names that are asked for but have no text, where a
            // misspelt key would belong.
            if (!read.Contains(name) && !read.Contains(name.Replace("_DESC", "")) && !begun.Any(b => key.StartsWith(b, StringComparison.Ordinal)))
                texts.Doubt(key, MarkupReader.Unknown($"Nothing asks for the text {key}", key, read.Where(r => !texts.Has(r))));
        }
    }

    private static List<string> LiteralsOf(Assembly assembly)
    {
        // Reads the assembly's file on disk, so it must have a location.
        using var file = new PEReader(File.OpenRead(assembly.Location));
        var metadata = file.GetMetadataReader();
        var literals = new List<string>();
        // Handle 0 is the empty entry that starts the heap of string literals; the walk goes on
        // from there until a nil handle marks the end.
        for (var at = metadata.GetNextHandle(MetadataTokens.UserStringHandle(0)); !at.IsNil; at = metadata.GetNextHandle(at))
            literals.Add(metadata.GetUserString(at));
        return literals;
    }

    private static void Collect(SceneObject o, Dictionary<bool, HashSet<string>> known, HashSet<string> shown, Dictionary<string, bool> lost)
    {
        // Any translator on the object keeps its text from counting as shown. A key is lost only
        // if its table has entries at all, so without tables nothing is reported.
        var translator = o.Components.OfType<BaseTextTranslator>().FirstOrDefault();
        if (translator == null && o.Components.Find(static c => c is Text) is Text text && Enum.IsDefined(typeof(i18nTextKey), text.Value))
            shown.Add(text.Value);
        else if (translator is { Key.Length: > 0 } && known[translator.IsBootKey] is { Count: > 0 } keys && !keys.Contains(translator.Key))
            lost[translator.Key] = translator.IsBootKey;
        // Children share the same two sets, which gather the whole tree.
        for (int i = 0; i < o.Transform.Count; i++)
            Collect(o.Transform[i].SceneObject, known, shown, lost);
    }
}
