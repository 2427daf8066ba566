/*
 * Compares the sounds in the banks with the sound, tune and bank names in the markup of assets,
 * and searches built templates for events, controls and sounds that nothing connects. Run is the
 * entry: it parses the banks once and hands the same lists to one check after another. Problems in
 * markup go straight to report, while those in templates are gathered first, since a template and
 * whoever places it would tell the same thing twice. The checks share only read-only tables. The
 * keys of s_silent have several forms: a sound's path, a component's type name, or a type with its
 * event or member.
 */
using System.Text.RegularExpressions;
using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Scripts.Instructions;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Sounds;

namespace Engine.ContentBuilder;

/// <summary>Finds sounds that nobody plays, names that no bank knows, and moments and buttons that are silent.</summary>
internal static partial class SoundCheck
{
    // Categories of banks.
    private const string ALL = "All", MENU = "Menu";

    /// <summary>
    /// BANK is compared without regard to case, as an attribute. CLICK is read as a member of a
    /// component, VOICES is the name of an element, and PLAY is matched both with the steps of
    /// bindings and with the calls in clips.
    /// </summary>
    private const string BANK = "audioBankName", CLICK = "clickSoundAsset", VOICES = "emotionSounds", PLAY = nameof(AbstractAudioEvent.Play);

    /// <summary>What is silent on purpose, and why.</summary>
    private static readonly Dictionary<string, string> s_silent = new()
    {
        ["snapshot:/loadingSnapshot"] = "the program plays it while it loads and shows films",
        ["AbstractAudioEvent.onStart"] = "sounds themselves",
        ["AudioEventLoop.onStop"] = "sounds themselves",
        ["ChatMessageItemUI"] = "a line of a conversation, which is read; its menu is heard",
        ["ToggleAnimated.onClick"] = "the component for toggles is heard",
        ["DropDownUI.onClick"] = "the component for buttons is heard",
        ["CardRewardUI.onOpenSound"] = "it has other sounds for one card and for several",
        ["RankRewardUI.onOpenSound"] = "it has other sounds for a win and for a defeat",
        ["DeckUnlockRewardUI.onOpenSound"] = "the cards are heard, then the god",
        ["HandView.onCardAdded"] = "the card's flight is heard",
        ["DraftEntranceUI.godChoiceButton"] = "the lever is heard",
        ["DungeonRewardChest.button"] = "the chest is heard",
        ["EllundicWheelUI.tokenButton"] = "the token is heard, or that there is none",
        ["MulliganCard.card"] = "the mark on the card is heard",
        ["HandViewCardController.onPreviewStop"] = "a card that sinks back; half of all the sounds of a turn would be this",
        ["HandViewCardController.onCardPlayed"] = "the card's own script is heard",
        ["HandViewLayout.onFold"] = "heard of the own hand only",
        ["HandViewLayout.onUnfold"] = "heard of the own hand only",
        ["HandViewSimulationController.onPreviewStart"] = "the rival's fingers, all the while",
        ["HandViewSimulationController.onPreviewStop"] = "the rival's fingers, all the while",
    };

    /// <summary>
    /// Screens of fights, where the banks of fights are loaded and those of menus aren't. A dungeon's chest is opened before the fight's
    /// end.
    /// </summary>
    private static readonly string[] s_inFights =
    [
        "ui/menus/frontgameui/", "ui/menus/mulliganui/", "ui/menus/endoffight/", "ui/menus/tutoui/", "ui/menus/fightfeedback/",
        "ui/menus/graveyardui/", "ui/menus/historyui/",
        "ui/menus/dungeon/Chest", "ui/menus/dungeon/Dungeon_DungeonRewardUI", "ui/menus/dungeon/WonCard",
    ];

    /// <summary>Who names a bank, and the category in which the game then looks for it.</summary>
    private static readonly Dictionary<string, string> s_loaders = new()
    {
        [nameof(EnvironmentBackgroundDefinition)] = "Environment", [nameof(SummonDefinition)] = "Summon", [nameof(AoeDefinition)] = "Aoe",
    };

    /// <summary>Takes what is silent: which component, what of it, and what is told.</summary>
    private delegate void Silence(Component on, string what, string text);

    /// <param name="written">See <see cref="ContentChecker.Written"/>.</param>
    public static void Run(IEnumerable<ArchivePlan> archives, IEnumerable<(AssetPlan Plan, EngineObject Asset)> made,
        IReadOnlyDictionary<Component, XElement[]> written, Action<ContentProblem> report)
    {
        // Small contents, as for a trial, have no music table and may be silent.
        var plans = archives.ToList();
        // Without this return the checks below would report each bank as unlisted.
        if (!plans.Exists(a => a.Assets.Exists(static s => s.Entry.Kind == nameof(AudioConfiguration))))
            return;
        // The Items of all AudioConfigurations together. They stay elements, not plain names, so
        // that a problem can be reported at the place where the Item stands.
        var listed = plans.SelectMany(static a => a.Assets).Where(static a => a.Entry.Kind == nameof(AudioConfiguration))
            .Select(static a => a.Markup).OfType<MarkupFile>().SelectMany(static m => m.Root.Descendants("Item")).ToList();
        // FindBanks is lazy. Without ToList each check would parse the files anew and get other
        // element objects, and attributes are told apart by reference further on.
        var banks = FindBanks(plans).ToList();
        CheckNames(plans, banks, report);
        CheckBanks(banks, listed, report);
        CheckLayers(plans, banks, report);
        CheckLoaded(plans, listed, report);
        CheckHeard(plans, banks, listed, report);
        CheckTunes(plans, report);
        CheckBuses(plans, banks, report);
        var templates = made.Select(static m => m.Asset).OfType<SceneObject>().ToList();
        // At is the chain from written: At[0] is the element where the component itself is
        // written, and At[^1] is the outermost one, where the problem is reported.
        var silent = new List<(XElement[] At, string What, string Text)>();
        foreach (var template in templates)
            CheckTemplate(template, (on, what, text) => silent.Add((written[on], what, text)));
        // Needs all templates at once, unlike CheckTemplate, because a sound written in one of
        // them may be started by another that places it.
        CheckStarted(templates, written, (on, what, text) => silent.Add((written[on], what, text)));
        // What a template lacks is told where it is written, and not again by all who place it; what one of them takes away is told there.
        var found = silent.Select(static s => (s.At[0], s.At[^1], s.What)).ToHashSet();
        // The same element can be reached through several templates, so equal triples of origin,
        // outermost place and kind of problem are told once.
        foreach (var (at, what, text) in silent.DistinctBy(static s => (s.At[0], s.At[^1], s.What)))
        {
            // A problem is dropped when the same one was found with an inner element of its chain
            // as the outermost. Say button b lacks a sound in its own template, chain [b], and is
            // placed by p, chain [b, p]. The first gives (b, b), so the second finds b among its
            // inner elements and stays quiet. If only [b, p] is silent, then p took the sound
            // away, and it is told at p.
            if (!at.SkipLast(1).Any(inner => found.Contains((at[0], inner, what))))
                report(ContentProblem.At(at[^1], text));
        }
    }

    /// <summary>A name may stand for a sound of each god.</summary>
    internal static IEnumerable<string> Expand(string name)
    {
        // A name without the placeholder comes back alone, so callers can treat both kinds alike.
        if (!name.Contains(InstructionPlaySound.GOD, StringComparison.Ordinal))
            return [name];
        // God.None has no sounds, so it is left out. The gods' names are put in lower case, and
        // since the comparisons of paths heed case, the banks must write them so too.
        return Enum.GetValues<God>().Where(static g => g != God.None)
            .Select(g => name.Replace(InstructionPlaySound.GOD, $"{g}".ToLowerInvariant(), StringComparison.Ordinal));
    }

    /// <summary>
    /// The search for the bytes "&lt;Bank" is a cheap test that spares parsing the other XML files.
    /// The name is built as archive/file without its extension, the form that ListedName gives, so
    /// the two can be matched as strings.
    /// </summary>
    private static IEnumerable<Bank> FindBanks(List<ArchivePlan> archives)
        => from archive in archives
            from file in archive.Files
            where file.Extension == ".xml" && file.Bytes.AsSpan().IndexOf("<Bank"u8) >= 0
            let name = $"{archive.Name}/{Path.GetFileNameWithoutExtension(file.Path)}"
            select new Bank(name, archive.IsAlwaysOpen, MarkupFile.Parse(file.Shown, file.Bytes).Root);

    /// <param name="Name">As the AudioConfiguration lists it, with its archive.</param>
    private sealed record Bank(string Name, bool IsAlwaysOpen, XElement Root);

    /// <summary>
    /// A missing attribute gives an empty part rather than an exception. Such an Item then matches
    /// no bank, and CheckBanks reports it.
    /// </summary>
    private static string ListedName(XElement listed) => $"{(string?)listed.Attribute("bundleName")}/{(string?)listed.Attribute("name")}";

    /// <summary>Every sound is named somewhere, and every name stands for a sound.</summary>
    private static void CheckNames(List<ArchivePlan> archives, List<Bank> banks, Action<ContentProblem> report)
    {
        // Only direct children of a bank's root count as its sounds. It is a lookup, not a
        // dictionary, because a path may stand in several banks; CheckHeard judges whether that is
        // allowed.
        var sounds = banks.SelectMany(static b => b.Root.Elements().Attributes("path")).ToLookup(static a => a.Value);
        var played = new HashSet<string>();
        foreach (var attribute in Elements(archives).Attributes())
        {
            // The filter with played.Add does two things: it records the name for the search for
            // unheard sounds below, and it lets each name through only once. A wrong name used in
            // ten places is therefore reported at the first of them.
            foreach (string name in Name().Matches(attribute.Value).SelectMany(m => Expand(m.Value)).Where(played.Add))
            {
                if (sounds.Contains(name))
                    continue;
                // No author names the voices of gods.
                var beside = attribute.Parent?.Parent?.Name != VOICES ? null
                    : sounds.FirstOrDefault(s => Path.GetDirectoryName(s.Key) == Path.GetDirectoryName(name));
                // For a voice, any sound in the same folder shows which bank holds that god's
                // voices. From its path attribute two steps up lead to the bank's root, where the
                // missing sound belongs. If the folder has no sound at all, the name is treated as
                // any other unknown one.
                if (beside != null)
                    report(ContentProblem.At(beside.First().Parent!.Parent!, $"The bank lacks {name}; a god has a voice for every mood"));
                else
                {
                    report(ContentProblem.At(FindWritten(archives, attribute, name),
                        MarkupReader.Unknown($"There is no sound {name}", name, sounds.Select(static s => s.Key))));
                }
            }
        }
        // Must come after the loop, when played is complete. Names that failed above are in played
        // too, but they aren't keys of sounds and so change nothing here.
        foreach (var unheard in sounds.Where(s => !played.Contains(s.Key) && !s_silent.ContainsKey(s.Key)))
            report(ContentProblem.At(unheard.First(), $"Nobody plays the sound {unheard.Key}"));
    }

    /// <summary>The sounds of a puppet are made of its file, where its author looks for them.</summary>
    private static XAttribute FindWritten(List<ArchivePlan> archives, XAttribute made, string name)
    {
        // Looks for the asset whose generated markup is the document of this attribute, by
        // comparing the root elements. Without such an asset the attribute was written by hand,
        // and is itself the right place.
        var source = archives.SelectMany(static a => a.Assets)
            .FirstOrDefault(a => a is { Made: not null, Source.Extension: ".xml" } && a.Markup?.Root == made.Document?.Root)?.Source;
        if (source == null)
            return made;
        var all = MarkupFile.Parse(source.Shown, source.Bytes).Root.DescendantsAndSelf().Attributes();
        // The source is compared by the whole value. A name that came from the placeholder, or
        // that is only a part of a longer value, isn't found so, and the problem is then reported
        // at the generated attribute.
        return all.FirstOrDefault(a => a.Value == name) ?? made;
    }

    /// <summary>A bank that isn't listed is never loaded, and a listed one must be there.</summary>
    private static void CheckBanks(List<Bank> banks, List<XElement> listed, Action<ContentProblem> report)
    {
        var known = listed.ToLookup(ListedName);
        // Banks of archives that are always open need no entry in the list, so they take no part
        // in the comparison in either direction.
        var closed = banks.Where(static b => !b.IsAlwaysOpen).ToLookup(static b => b.Name);
        foreach (var bank in closed.Where(b => !known.Contains(b.Key)))
            report(ContentProblem.At(bank.First().Root, $"The AudioConfiguration doesn't list {bank.Key}, so nobody hears it"));
        foreach (var missing in known.Where(i => !closed.Contains(i.Key)))
        {
            report(ContentProblem.At(missing.First(),
                MarkupReader.Unknown($"There is no bank {missing.Key}", missing.Key, closed.Select(static b => b.Key))));
        }
    }

    /// <summary>A layer that follows what nobody moves stays as it begins.</summary>
    private static void CheckLayers(List<ArchivePlan> archives, List<Bank> banks, Action<ContentProblem> report)
    {
        // The names of the parameters that the game moves: each stands as a child of
        // parameterDefinitions.
        var known = Elements(archives).Where(static e => e.Parent?.Name == "parameterDefinitions")
            .Attributes("name").Select(static n => n.Value).ToHashSet();
        var layers = banks.SelectMany(static b => b.Root.Descendants("Layer"));
        foreach (var curve in layers.Attributes().Where(static a => a.Name.LocalName is "volume" or "pitch"))
        {
            string[] words = curve.Value.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            // A value of one word follows no parameter and is passed over; in a longer one the
            // first word names the parameter. Without any parameterDefinitions there is nothing to
            // compare with, and each curve would be reported.
            if (words.Length > 1 && known.Count > 0 && !known.Contains(words[0]))
            {
                report(ContentProblem.At(curve,
                    MarkupReader.Unknown($"Nothing in the game moves '{words[0]}', so the layer never changes", words[0], known)));
            }
        }
    }

    /// <summary>Places, creatures and areas name the bank that is loaded with them; each looks for it among those of its kind.</summary>
    private static void CheckLoaded(List<ArchivePlan> archives, List<XElement> listed, Action<ContentProblem> report)
    {
        // Here the bare name counts, without its archive, because that is how a definition names
        // its bank.
        var known = listed.Attributes("name").Select(static n => n.Value).ToHashSet();
        var named = Elements(archives).Attributes()
            .Where(static a => a.Name.LocalName.Equals(BANK, StringComparison.OrdinalIgnoreCase) && a.Value.Length > 0).ToLookup(static a => a.Value);
        // The groups are flattened again, so each place that names an unknown bank is reported,
        // not just the first of them.
        foreach (var name in named.Where(n => !known.Contains(n.Key)).SelectMany(static n => n))
        {
            report(ContentProblem.At(name,
                MarkupReader.Unknown($"The AudioConfiguration lists no bank {name.Value}, so it would be silent here", name.Value, known)));
        }
        foreach (var bank in listed)
        {
            string name = (string?)bank.Attribute("name") ?? "", category = (string?)bank.Attribute("category") ?? "None";
            // Where several definitions name the same bank, the first decides which category is
            // the right one.
            var asked = named[name].FirstOrDefault();
            // The right category has two sources. A bank named god_ with a god's name belongs to
            // God, whoever asks for it. Otherwise the element that names the bank is looked up in
            // s_loaders, so a SummonDefinition gives Summon. If nobody names the bank, or an
            // element that isn't in the table does, right is null.
            string? right = Expand($"god_{InstructionPlaySound.GOD}").Contains(name) ? "God" : s_loaders.GetValueOrDefault(asked?.Parent!.Name.LocalName ?? "");
            // The order of the three cases matters. A Summon bank listed as All or Fight would
            // also differ from its right category, but there the superfluous name is at fault and
            // not the list. An asker surely exists in this case, since Summon and Aoe come only
            // from s_loaders. The last case waits until all named banks are known: a misspelt name
            // elsewhere may be the very one that should ask for this bank, and is reported
            // already.
            if (right is "Summon" or "Aoe" && category is ALL or "Fight")
                report(ContentProblem.At(asked!, $"{name} is there in every fight; leave {BANK} out"));
            else if (right != null && right != category)
                report(ContentProblem.At(bank, $"{name} is looked for among the banks of the category {right}; write category=\"{right}\""));
            // Which place has lost its own is told there.
            else if (right == null && category is "None" or "God" or "Summon" or "Aoe" && named.All(n => known.Contains(n.Key)))
                report(ContentProblem.At(bank, $"Nobody asks for {name}, as a bank of the category {category} needs, so it would be silent; write category=\"{ALL}\""));
        }
    }

    /// <summary>
    /// Menus and fights each have banks that the others don't load. What both place, such as a button, is looked at in each of them.
    /// </summary>
    private static void CheckHeard(List<ArchivePlan> archives, List<Bank> banks, List<XElement> listed, Action<ContentProblem> report)
    {
        const string MENUS = "ui/menus/", ENVIRONMENT = "Environment";
        // A lookup gives an empty group for a bank that isn't listed, so its category becomes null
        // below instead of throwing.
        var categories = listed.ToLookup(ListedName, static i => (string?)i.Attribute("category"));
        var localized = listed.Where(static i => (string?)i.Attribute("localized") == "yes").Select(ListedName).ToHashSet();
        // For each path, all places where it stands, with the category that decides when it is
        // loaded. Banks in archives that are always open count as All, whatever the list says.
        var heard = banks.Select(b => (b.Root, Category: b.IsAlwaysOpen ? ALL : categories[b.Name].FirstOrDefault(), HasLanguage: localized.Contains(b.Name)))
            .SelectMany(static b => b.Root.Elements().Attributes("path").Select(p => (Path: p, b.Category, b.HasLanguage)))
            .ToLookup(static s => s.Path.Value);
        // Of the places only one is loaded, and each has its own music; so it is with languages.
        foreach (var same in heard.Select(static s => s.ToList()).Where(static s => s.Count > 1))
        {
            // Two places clash when both can be loaded at once: when their categories are equal,
            // or when one of them is All. The same path in a Menu bank and a Fight bank passes, in
            // a Menu bank and an All bank it doesn't. Two localized banks never clash, as only one
            // language is loaded.
            if (same.Exists(s => s.Category != ENVIRONMENT && same.Exists(o => o != s && !(o.HasLanguage && s.HasLanguage) && (o.Category == s.Category || o.Category == ALL))))
            {
                report(ContentProblem.At(same[^1].Path, $"{same[^1].Path.Value} stands in {ContentProblem.At(same[0].Path, "").File} already,"
                    + " and only one of them would be heard; give this one a path of its own"));
            }
        }
        // Looks are shared by many menus and would be met again with each of them. Attributes are
        // compared by reference, so each is told once, for the first menu in which it is silent.
        var told = new HashSet<XAttribute>();
        var menus = archives.Where(static a => a.Name.StartsWith(MENUS, StringComparison.Ordinal));
        foreach (var menu in menus.SelectMany(static a => a.Assets).Where(static a => a.Markup != null))
        {
            // The prefix is tested against archive and entry together, so an entry of s_inFights
            // may name a whole archive, or just the assets in it that begin with "Chest".
            bool isInFights = Array.Exists(s_inFights, f => $"{menu.Archive.Name}/{menu.Entry.Name}".StartsWith(f, StringComparison.Ordinal));
            foreach (var attribute in LooksOf(menu).SelectMany(static l => l.Markup!.Root.DescendantsAndSelf().Attributes()))
            {
                // Names that no bank has are left out by IsSilent, since CheckNames reports them.
                // Only the first silent name of an attribute is told.
                var silent = Name().Matches(attribute.Value).Select(static m => m.Value).FirstOrDefault(n => IsSilent(n, isInFights));
                if (silent == null || !told.Add(attribute))
                    continue;
                // The attribute may stand in a look that the menu uses. The report points to the
                // look, so the text must name the menu in which it is silent.
                string where = attribute.Document == menu.Markup!.Root.Document ? "here" : $"in {menu.Markup.Name}";
                report(ContentProblem.At(attribute, $"{silent} is silent {where}: its bank is loaded only in {(isInFights ? "menus" : "fights")};"
                    + " what is heard in both lies in archives/audio/everywhere"));
            }
        }

        // All copies of the sound must be out of reach. In a fight that means each stands in a
        // Menu bank; in a menu, that each stands in a bank of another category, such as Fight. One
        // copy in an All bank makes it heard. A category of null, of an unlisted bank, counts as
        // not silent here, because CheckBanks tells of it.
        bool IsSilent(string name, bool isInFights)
            => heard.Contains(name) && heard[name].All(s => s.Category is { } c && c != ALL && (c == MENU) == isInFights);
    }

    /// <summary>A template and all looks that it is made of.</summary>
    private static HashSet<AssetPlan> LooksOf(AssetPlan template)
    {
        var found = new HashSet<AssetPlan>();
        Add(template);
        return found;

        // The set is both the result and the guard: a look that was already added isn't followed
        // again, so looks that use each other end the recursion. Only templates in archives that
        // are always open are followed.
        void Add(AssetPlan plan)
        {
            if (!found.Add(plan))
                return;
            foreach (var look in plan.Uses.Where(static u => u is { Entry.Kind: "Template", Markup: not null, Archive.IsAlwaysOpen: true }))
                Add(look);
        }
    }

    /// <summary>Every tune belongs to a state, and every state of the table is one of the program's.</summary>
    private static void CheckTunes(List<ArchivePlan> archives, Action<ContentProblem> report)
    {
        var tunes = Elements(archives).Where(static e => e.Parent?.Name == "musicDefinitions").Attributes("name").ToLookup(static a => a.Value);
        var chosen = new HashSet<string>();
        // Two separate rules are checked for each entry: that its state exists, and that its tune
        // does. A tune is recorded as chosen even if the state is wrong, so one mistake doesn't
        // also make the tune unheard.
        foreach (var state in Elements(archives).Attributes("stateBehaviourName"))
        {
            if (!IsState(state.Value))
                report(ContentProblem.At(state, MarkupReader.Unknown($"There is no state {state.Value}", state.Value, TypeRecord.Names.Where(IsState))));
            if (state.Parent!.Attribute("name") is { } tune && chosen.Add(tune.Value) && !tunes.Contains(tune.Value))
                report(ContentProblem.At(tune, MarkupReader.Unknown($"There is no tune {tune.Value}", tune.Value, tunes.Select(static t => t.Key))));
        }
        foreach (var unheard in tunes.Where(t => !chosen.Contains(t.Key)))
            report(ContentProblem.At(unheard.First(), $"No state has the tune {unheard.Key}"));
    }

    /// <summary>Players turn music down without the other sounds, by the bus of each.</summary>
    private static void CheckBuses(List<ArchivePlan> archives, List<Bank> banks, Action<ContentProblem> report)
    {
        // Maps the path of each Event to the bus written on it. An Event without that attribute
        // has no entry, so it is never reported.
        var buses = banks.SelectMany(static b => b.Root.Elements("Event")).Attributes("bus")
            .ToLookup(static b => (string?)b.Parent!.Attribute("path") ?? "");
        var tunes = Elements(archives).Where(static e => e.Parent?.Name == "musicDefinitions").ToList();
        // The first word is the element inside a tune that lists its sounds, the second the bus
        // that those sounds must have.
        foreach (var (kind, bus) in new[] { ("musics", "musics"), ("ambiences", "sound_design") })
        {
            var played = tunes.Elements(kind).Elements().Attributes("value").Select(static v => v.Value).Distinct();
            foreach (var wrong in played.SelectMany(p => buses[p]).Where(b => b.Value != bus))
            {
                report(ContentProblem.At(wrong, $"{(string?)wrong.Parent!.Attribute("path")} is played among the {kind},"
                    + $" and players turn those down by bus=\"{bus}\""));
            }
        }
    }

    /// <summary>
    /// Assets may share one markup, which Distinct lets through once, so that nothing is reported
    /// twice. The sequence is lazy and walks all markup anew for each caller.
    /// </summary>
    private static IEnumerable<XElement> Elements(List<ArchivePlan> archives)
        => archives.SelectMany(a => a.Assets).Select(a => a.Markup).OfType<MarkupFile>().Distinct().SelectMany(m => m.Root.DescendantsAndSelf());

    /// <summary>
    /// A type without Create can't be made, so an abstract base of states isn't accepted even
    /// though it descends from the right class.
    /// </summary>
    private static bool IsState(string name) => TypeRecord.Find(name) is { Create: not null } record && IsState(record.Type);

    private static bool IsState(Type? type)
    {
        // A closed generic type, such as StateBehaviour of some class, never equals the open one,
        // so each base is reduced to its generic definition before it is compared.
        for (; type != null; type = type.BaseType)
        {
            var kind = type.IsGenericType ? type.GetGenericTypeDefinition() : null;
            if (kind == typeof(StateBehaviour<>) || kind == typeof(SubStateBehaviour<>))
                return true;
        }
        return false;
    }

    /// <summary>
    /// Looks at one object in three ways, for its events, its control and its click sound, then
    /// goes on to its children. A single object can thus give several problems; the second argument
    /// of report keeps them apart when Run removes the repeated ones.
    /// </summary>
    private static void CheckTemplate(SceneObject o, Silence report)
    {
        foreach (var component in o.Components)
        {
            for (var record = component.Record; record != null; record = record.Base)
            {
                // The base may belong to the assembly although the derived type doesn't, so the
                // walk goes on instead of ending.
                if (record.Type.Assembly != typeof(AudioEventUI).Assembly)
                    continue;
                // Events that hand over an argument are passed over.
                foreach (var moment in record.Events.Where(e => e.Argument == null && !IsBound(component, e)))
                {
                    // The name is made with the component's own type, even when a base declares
                    // the event, so that the message names what the author wrote.
                    string name = $"{component.Record!.Name}.{moment.Name}";
                    if (!IsSilentOnPurpose(component.Record, moment))
                        report(component, name, $"{name} of '{o.Name}' is silent; bind a sound to it");
                }
            }
        }
        // A control counts as heard if any component beside it is an AudioEventUISelectable or
        // AudioEventUI, or has a type that s_silent lists by its bare name. Button and Toggle have
        // sound components of their own, so for a Button the advice is AudioEventUIButton; for a
        // DropDown or Slider it is plain AudioEventUI.
        if (o.Components.Find(c => c is Button or Toggle or DropDown or Slider) is { } control
            && !o.Components.Exists(c => c is AudioEventUISelectable or AudioEventUI || s_silent.ContainsKey(c.Record!.Name)))
        {
            report(control, "", $"The {control.Record!.Name} '{o.Name}' is silent;"
                + $" give it a component AudioEventUI{(control is Button or Toggle ? control.Record.Name : "")}");
        }
        // The other half of the rule above: the component for sounds is there, but its click is
        // empty. The exceptions are looked up by the name that NameOf gives, such as
        // DraftEntranceUI.godChoiceButton.
        if (o.Components.Find(static c => c is AudioEventUIButton or AudioEventUIToggle) is { } sound
            && sound.Record!.Member(CLICK)!.Read(sound) is "" && !s_silent.ContainsKey(NameOf(o)))
        {
            report(sound, CLICK, $"'{o.Name}' has no {CLICK}, so a click on it is silent");
        }
        for (int i = 0; i < o.Transform.Count; i++)
            CheckTemplate(o.Transform[i].SceneObject, report);
    }

    /// <summary>
    /// Bindings may be null, which counts as not bound.
    /// </summary>
    private static bool IsBound(Component component, BoundEvent moment)
        => component.SceneObject.Bindings?.Exists(b => b.Source == component && b.Event == moment) == true;

    /// <summary>A sound is bound to a moment, a clip calls it, or a component has it in hand, in its template or where that is placed.</summary>
    private static void CheckStarted(List<SceneObject> templates, IReadOnlyDictionary<Component, XElement[]> written, Silence report)
    {
        var sounds = new List<(AbstractAudioEvent Sound, SceneObject Template)>();
        // The key is the element where a sound is written, with its type, since one element may
        // give several components. Copies placed by other templates share the key, so starting one
        // copy clears them all.
        var started = new HashSet<(XElement, TypeRecord?)>();
        foreach (var template in templates)
        {
            var all = new List<Component>();
            // Inactive objects are included, because a sound may lie on one that is shown only
            // later.
            template.AllBelow(all, inactive: true);
            sounds.AddRange(all.OfType<AbstractAudioEvent>().Select(s => (s, template)));
            // Key reads from written and would throw for a sound that isn't in it, so those are
            // filtered out first.
            started.UnionWith(all.SelectMany(Started).OfType<AbstractAudioEvent>().Where(written.ContainsKey).Select(Key));
        }
        // Runs only after all templates were searched, since a later one may start a sound of an
        // earlier one.
        foreach (var (sound, template) in sounds.Where(s => !started.Contains(Key(s.Sound))))
        {
            // What to write after the @ in a binding: nothing for the template's own root, else
            // the name attribute of the object. If it has none yet, the word "name" stands in its
            // place.
            string called = sound.SceneObject == template ? "" : (string?)written[sound][0].Attribute("name") ?? "name";
            string orCalled = sound.SceneObject.Components.Exists(static c => c is Animator)
                ? $", or let a clip of its Animator call it: <Call to=\"{PLAY}\"/>" : "";
            report(sound, $"{sound.Record!.Name}.{PLAY}", $"Nothing plays '{sound.Name}'; bind a moment to \"@{called}.{PLAY}\"{orCalled}");
        }

        (XElement, TypeRecord?) Key(AbstractAudioEvent sound) => (written[sound][0], sound.Record);
    }

    /// <summary>What a component plays or has in hand. Whoever only stops a sound doesn't play it.</summary>
    private static IEnumerable<object?> Started(Component component)
    {
        // Only bindings whose source is this component count, so each binding is credited to one
        // component.
        var steps = (component.SceneObject.Bindings ?? []).Where(b => b.Source == component).SelectMany(static b => b.Steps);
        foreach (var step in steps.Where(static s => s.Operation.Name == PLAY))
            yield return step.Target;
        // Holding a sound in a member is enough, whether or not it is ever played, as code may
        // play it. An empty member yields null, which the caller's OfType drops.
        for (var record = component.Record; record != null; record = record.Base)
        {
            foreach (var member in record.Members.Where(static m => m.Type.IsAssignableTo(typeof(AbstractAudioEvent))))
                yield return member.Read(component);
        }
        if (component is Animator animator)
        {
            // Clips come from the Animator itself and from the states of its controller.
            var clips = animator.Clips.Concat(animator.Controller?.States.Select(static s => s.Shared).OfType<Clip>() ?? []);
            if (!clips.Any(static c => c.Calls.Any(static call => call.Operation == PLAY)))
                yield break;
            // The call in a clip names only the operation and no component, so everything on the
            // same object counts as started. The caller keeps the sounds among them.
            foreach (var beside in component.SceneObject.Components)
                yield return beside;
        }
    }

    /// <summary>As the class knows it that listens to it, "MulliganCard.card".</summary>
    private static string NameOf(SceneObject o)
    {
        // Begins at the parent, so a component on the object itself is no owner. The nearest
        // ancestor with a member of the object's name wins; without one the bare name is returned.
        for (var at = o.Transform.Parent; at != null; at = at.Parent)
        {
            if (at.SceneObject.Components.Find(c => c.Record?.Member(o.Name) != null) is { } owner)
                return $"{owner.Record!.Name}.{o.Name}";
        }
        return o.Name;
    }

    /// <summary>
    /// Climbs from the component's type to its bases, so the entry AbstractAudioEvent.onStart
    /// covers each sound class that derives from it.
    /// </summary>
    private static bool IsSilentOnPurpose(TypeRecord record, BoundEvent moment)
        => s_silent.ContainsKey($"{record.Name}.{moment.Name}") || (record.Base is { } parent && IsSilentOnPurpose(parent, moment));

    /// <summary>A sound, as "event:/ui/click"; "{god}" may stand for one of each god.</summary>
    [GeneratedRegex(@"\b(event|snapshot):/(\{god\}|[\w/-])+")]
    private static partial Regex Name();
}
