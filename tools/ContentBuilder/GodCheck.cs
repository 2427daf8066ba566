/*
 * Compares the built data assets by the god that their names or markup refer to, and reports what
 * looks left over from a copied file. Run first collects the gods, the asset names and the
 * authored data files, then hands roots and lists to its local functions CheckLooks and CheckList,
 * which share those collections. Scene objects, attributes that a single file lacks, doubles and
 * missing files follow. Nothing is changed here; findings go only to the report callback.
 */
using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;

namespace Engine.ContentBuilder;

/// <summary>Finds gods who lack what each of them has, have it twice or look like another one, as after a copy of his file.</summary>
internal static class GodCheck
{
    private const string GOD = "god";

    // Of fewer files nobody can tell what they have in common.
    private const int MANY = 4;

    public static void Run(IEnumerable<ArchivePlan> archives, IReadOnlyCollection<(AssetPlan Plan, EngineObject Asset)> made, Action<ContentProblem> report)
    {
        // OfType drops the nulls that ReadGod gives. Find on this list gives the enum's default
        // when nothing fits, which the checks below take as God.None.
        var gods = made.Where(static m => m.Asset is GodDataAsset).Select(static m => ReadGod(m.Plan.Markup!.Root.Attribute("type")))
            .OfType<God>().Distinct().ToList();
        var names = archives.SelectMany(static a => a.Assets).Select(static a => a.Entry.Name).ToHashSet(StringComparer.OrdinalIgnoreCase);
        var data = made.Where(static m => m.Asset is DataAsset && m.Plan is { Source: not null, Markup: not null, Made: null })
            .Select(static m => (m.Plan, m.Plan.Markup!.Root)).ToList();
        bool isClear = true;
        foreach (var (plan, root) in data)
        {
            if (ReadGod(root.Attribute(GOD)) is { } god)
            {
                // A god at the end of the name outranks the attribute: godData_Grask with
                // god="Gorrim" is told to write "Grask". If the name ends in no god, the attribute
                // decides.
                if (gods.Find(g => plan.Entry.Name.EndsWith($"{g}", StringComparison.OrdinalIgnoreCase)) is var named and not God.None && named != god)
                {
                    isClear = false;
                    report(ContentProblem.At(root.Attribute(GOD)!, $"{plan.Entry.Name} is for {god}, so {named} has none; write {GOD}=\"{named}\""));
                }
                else
                    CheckLooks(root, god);
            }
            else if (gods.Find(g => plan.Entry.Name == $"{g}") is var owner and not God.None)
                CheckLooks(root, owner);
            foreach (var list in root.Elements())
                CheckList(list);
        }
        // A god's own templates show him, by his name in a look.
        foreach (var (plan, _) in made.Where(static m => m.Asset is SceneObject && m.Plan.Markup != null))
        {
            var owner = gods.Find(g => plan.Entry.Name.StartsWith($"{g}", StringComparison.Ordinal));
            if (owner == God.None)
                continue;
            foreach (var shown in plan.Markup!.Root.Descendants().Attributes(GOD))
            {
                // Compared without case, because the lower-case form that the message proposes
                // wouldn't get through ReadGod.
                if (gods.Exists(g => g != owner && shown.Value.Equals($"{g}", StringComparison.OrdinalIgnoreCase)))
                    report(ContentProblem.At(shown, $"{plan.Entry.Name} shows {shown.Value}; write {GOD}=\"{$"{owner}".ToLowerInvariant()}\""));
            }
        }
        // What all others have isn't left out on purpose.
        var kinds = data.Where(d => IsOfGod(d.Plan) || d.Plan.Archive.Name.StartsWith(PlaceCheck.PLACES, StringComparison.Ordinal))
            .GroupBy(static d => d.Root.Name);
        foreach (var kin in kinds.Where(static k => k.Count() > MANY))
        {
            var members = kin.SelectMany(static d => d.Root.Attributes()).GroupBy(static a => a.Name);
            // An element has an attribute once at most, so a group's size is the number of files
            // with it. Among 6 files, what 5 have is reported as missing in the sixth; what 4 have
            // counts as optional.
            foreach (var common in members.Where(m => m.Count() == kin.Count() - 1 && m.Key != PlaceCheck.VIEW))
            {
                var lacking = kin.First(d => d.Root.Attribute(common.Key) == null).Root;
                report(ContentProblem.At(lacking, $"{common.Key} is missing, which all others have, as {common.First()}"));
            }
        }
        // A file with the wrong god would show up again below: a copy for Grask that still says
        // Gorrim makes Gorrim double and Grask missing.
        if (!isClear)
            return;
        var own = data.Where(static d => d.Root.Attribute(GOD) != null).GroupBy(static d => (d.Root.Name, d.Root.Attribute(GOD)!.Value));
        foreach (var same in own.Where(static o => o.Count() > 1))
        {
            report(ContentProblem.At(same.Last().Root.Attribute(GOD)!,
                $"{same.Key.Value} has a {same.Key.Name} already, {same.First().Plan.Entry.Name}"));
        }
        // The game finds these by their kind, so that nobody else misses one.
        var looks = data.FindAll(static d => d.Root.Name == nameof(GodDataUI));
        // Without any such file there is none to point to, so nothing is checked.
        foreach (var god in looks.Count == 0 ? [] : gods.Where(g => looks.TrueForAll(l => ReadGod(l.Root.Attribute(GOD)) != g)))
        {
            report(new(looks[0].Plan.Markup!.Name, 1, 1, $"{god} has no file like this one, and the game doesn't start without;"
                + $" copy it as godData_{god}.xml"));
        }

        bool IsOfGod(AssetPlan plan) => gods.Exists(g => plan.Entry.Name.EndsWith($"{g}", StringComparison.OrdinalIgnoreCase));

        void CheckList(XElement list)
        {
            var items = list.Elements("Item").Select(static i => (Item: i, God: ReadGod(i.Attribute("key")))).Where(static i => i.God != null).ToList();
            // A list has to be complete once its Items outnumber half of the gods: of 8 gods, 5
            // Items are enough, 4 are not.
            if (items.Count * 2 > gods.Count && gods.Except(items.Select(static i => i.God!.Value)).ToList() is { Count: > 0 } missing)
                report(ContentProblem.At(list, $"{list.Name} lacks {string.Join(", ", missing)}; each god needs his Item here"));
            foreach (var (item, god) in items)
                CheckLooks(item, god!.Value);
        }

        // Who has none of his own may borrow another one's.
        void CheckLooks(XElement of, God god)
        {
            foreach (var look in of.Attributes().Where(static a => a.Name.LocalName is not (GOD or "key")))
            {
                var other = gods.Find(g => look.Value.Contains($"{g}", StringComparison.OrdinalIgnoreCase));
                // For Grask, a look "Gorrim_card" is reported only if there is an asset
                // "Grask_card". The set ignores case and gives back the asset's own spelling for
                // the message.
                if (other != God.None && other != god && !look.Value.Contains($"{god}", StringComparison.OrdinalIgnoreCase)
                    && names.TryGetValue(look.Value.Replace($"{other}", $"{god}", StringComparison.OrdinalIgnoreCase), out string? own))
                    report(ContentProblem.At(look, $"{look.Value} is {other}'s, and {god} has {own}"));
            }
        }
    }

    /// <summary>
    /// TryParse also takes numbers, hence the test for a digit; it comes last, when the value can't
    /// be empty any more. Case counts here.
    /// </summary>
    private static God? ReadGod(XAttribute? name)
        => Enum.TryParse(name?.Value, out God god) && god != God.None && !char.IsDigit(name!.Value[0]) ? god : null;
}
