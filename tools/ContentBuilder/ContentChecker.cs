using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace Engine.ContentBuilder;

/// <summary>
/// Reads every authored file as the game will, and remembers which assets each one names. Pictures and fonts need no graphics
/// card for that: they are found, but not made.
/// </summary>
/// <param name="broken">Names of what couldn't be read, which has been told.</param>
internal sealed partial class ContentChecker(IReadOnlyCollection<ArchivePlan> archives, IReadOnlyCollection<string> broken, Action<ContentProblem> report)
{
    private readonly AssetIndex<AssetPlan> m_all = new(), m_alwaysOpen = new();
    private readonly Dictionary<AssetPlan, EngineObject?> m_made = [];
    private readonly HashSet<string> m_told = [];
    private readonly Dictionary<Component, XElement[]> m_written = [];

    /// <summary>The element that gives a component of a template, then those that place it, up to the template's own file.</summary>
    public IReadOnlyDictionary<Component, XElement[]> Written => m_written;

    /// <summary>What could be made of the files.</summary>
    public IEnumerable<(AssetPlan Plan, EngineObject Asset)> Made => m_made.Where(m => m.Value is { }).Select(m => (m.Key, m.Value!));

    public void Check()
    {
        foreach (var asset in archives.SelectMany(a => a.Assets))
        {
            m_all.Add(asset.Entry, asset);
            if (asset.Archive.IsAlwaysOpen)
                m_alwaysOpen.Add(asset.Entry, asset);
        }
        foreach (var asset in archives.SelectMany(a => a.Assets))
            Make(asset);
    }

    private void Report(ContentProblem problem)
    {
        // A look is read wherever it is placed, but its mistakes are told once.
        string message = problem.Message.Split(';')[0]; // without its proposal
        // What a record's name alone says stands nowhere in its file, and several members may come of it.
        if (problem is { Line: 1, Column: > 1 } && problem.File.EndsWith(".json", StringComparison.Ordinal))
        {
            string text = Proposal().Replace(problem.Message, "; the name comes from this file's, so if $1 is meant, rename that");
            problem = problem with { Column = 1, Message = text };
        }
        if (broken.Any(b => message.EndsWith($" {b}", StringComparison.Ordinal) || message.EndsWith($" '{b}'", StringComparison.Ordinal)))
            return;
        if (m_told.Add(problem.Missing?.ToString() ?? problem.ToString()))
            report(problem);
    }

    [GeneratedRegex(@"; did you mean (.+)\?$")]
    private static partial Regex Proposal();

    private EngineObject? Make(AssetPlan asset)
    {
        if (m_made.TryGetValue(asset, out var made) || (asset.Markup == null && asset.Entry.Kind != "Shader"))
            return made;
        m_made[asset] = null; // one that names itself finds nothing
        var scope = new Scope(this, asset);
        try
        {
            if (asset.Entry.Kind == "Template")
                made = TemplateReader.Read(asset.Markup!, scope, Report, isLook: asset.Archive.Name == "looks", m_written.Add);
            else
                made = AssetKind.Find(asset.Entry.Kind)!.Make((object?)asset.Markup ?? asset.Source!.Bytes, asset.Entry, scope, Report);
            if (made is DataAsset data)
                data.BeforeSave();
        }
        catch (ContentException e)
        {
            Report(e.Problem);
        }
        catch (Exception e) when (e is not OutOfMemoryException)
        {
            Report(new(asset.Source!.Shown, 1, 1, $"{e.GetType().Name}: {e.Message}"));
        }
        return m_made[asset] = made;
    }

    /// <summary>The same order as in the game: the own archive, what is always open, then any other that has it alone.</summary>
    private AssetPlan? Find(ArchivePlan from, Type type, string name, out string? problem)
    {
        problem = null;
        var found = from.Index.Find(type, name);
        if (found.Count == 0)
            found = m_alwaysOpen.Find(type, name);
        if (found.Count == 0)
            found = m_all.Find(type, name);
        if (found.Count == 1)
            return found[0].Owner;
        if (found.Count > 1)
            problem = $"'{name}' stands for {string.Join(" and ", found.Select(f => $"{f.Owner.Archive.Name}/{f.Entry.Path}"))}";
        else
            problem = Missing(type, name);
        return null;
    }

    private string Missing(Type type, string name)
    {
        string message = $"There is no {AssetKind.Called(type)} '{name}'";
        var known = m_all.Names(type).Where(n => n.Contains('/') == name.Contains('/')).ToList();
        // As "moon-red" for "red-moon".
        string? turned = !name.Contains('-') ? null : known.Find(n => n.Length == name.Length && WordsOf(n).SequenceEqual(WordsOf(name)));
        return turned != null && m_all.Find(type, turned) is [var (_, plan), ..] && plan.Source is { } source
            ? $"{message}; call {source.Shown} {name}{source.Extension}" : MarkupReader.Unknown(message, name, known);

        static IEnumerable<string> WordsOf(string name) => name.Split('-').Order(StringComparer.Ordinal);
    }

    private sealed class Scope(ContentChecker checker, AssetPlan asset) : AssetScope
    {
        private Styles? m_styles;

        internal override Styles Styles
        {
            get
            {
                if (m_styles == null)
                {
                    m_styles = new();
                    foreach (var archive in checker.Archives.Where(a => a.IsAlwaysOpen && a != asset.Archive).Append(asset.Archive))
                    {
                        foreach (var styles in archive.Assets.Where(a => a.Entry.Kind == "Styles"))
                        {
                            if (checker.Make(styles) is Styles read)
                                m_styles.Add(read);
                        }
                    }
                }
                return m_styles;
            }
        }

        internal override bool TryFind(Type type, string name, out EngineObject? found, out string? problem)
        {
            found = null;
            if (checker.Find(asset.Archive, type, name, out problem) is not { } plan)
                return false;
            Use(plan);
            found = checker.Make(plan);
            return true;
        }

        internal override string? CheckName(Type type, string name)
        {
            var found = checker.m_all.Find(type, name);
            foreach (var (_, plan) in found)
                NeedsTexture(plan);
            return found.Count > 0 ? null : checker.Missing(type, name);
        }

        internal override MarkupFile? FindTemplate(string name)
        {
            if (checker.Find(asset.Archive, typeof(SceneObject), name, out _) is not { } plan)
                return null;
            Use(plan);
            return plan.Markup;
        }

        private void Use(AssetPlan plan)
        {
            NeedsTexture(plan);
            if (!asset.Uses.Contains(plan))
                asset.Uses.Add(plan);
            if (plan.Archive != asset.Archive && !plan.Archive.IsAlwaysOpen && !asset.Archive.Dependencies.Contains(plan.Archive.Name))
                asset.Archive.Dependencies.Add(plan.Archive.Name);
        }

        private static void NeedsTexture(AssetPlan plan)
        {
            if (plan is { Entry.Kind: "Texture", Picture: { } picture })
                picture.IsTexture = true;
        }
    }

    private IReadOnlyCollection<ArchivePlan> Archives => archives;
}
