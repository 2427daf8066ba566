using System.Text.RegularExpressions;
using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Versions;

namespace Engine.ContentBuilder;

/// <summary>Compares what the English texts of quests and articles promise with what players are asked for and get, as after a copy of another one's file.</summary>
/// <param name="root">The folder "content".</param>
/// <param name="events">Quests that only the server has, with their files.</param>
internal sealed partial class PromiseCheck(string root, CardSet set, TextTables texts, IEnumerable<(string File, QuestData Quest)> events)
{
    private const string ROOM = "DUNGEON_ROOM_NAME_", PACKET = "BOOSTER_NAME_", ARTICLE = "SHOP_ENTRY_NAME_";

    private static readonly string[] s_numbers = ["one", "two", "three", "four", "five", "six", "seven", "eight", "nine", "ten", "eleven", "twelve"];

    /// <summary>What a text asks for, by its first words that fit, and the triggers that count it.</summary>
    private static readonly (Regex Words, Type[] Triggers)[] s_deeds =
    [
        (new(@"\b(reveal|uncover)\b.*\brelic", RegexOptions.IgnoreCase), [typeof(RevealOvrinQuestTrigger)]),
        (new(@"\b(break|destroy|shatter|smash)\b.*\brelic", RegexOptions.IgnoreCase), [typeof(DestroyOvrinQuestTrigger)]),
        (new(@"\b(see off|kill|defeat|destroy|strike down|beat)\b.*\bcreature", RegexOptions.IgnoreCase), [typeof(KillSummoningQuestTrigger)]),
        (new(@"\b(play|summon|place|bring)\b.*\bcreature", RegexOptions.IgnoreCase), [typeof(PlaySummoningQuestTrigger)]),
        (new(@"\b(play|cast)\b.*\bspell", RegexOptions.IgnoreCase), [typeof(PlaySpellQuestTrigger)]),
        (new(@"^win\b.*\b(fight|draft|room|cellar|attic|game|match)", RegexOptions.IgnoreCase), [typeof(WinGameQuestTrigger)]),
        (new(@"^play\b.*\b(fight|game|match)", RegexOptions.IgnoreCase), [typeof(PlayGameQuestTrigger), typeof(DraftMatchEndTrigger), typeof(MatchVsFriendQuestTrigger)]),
    ];

    private readonly List<RecordProblem> m_problems = [];

    /// <summary>Articles that hold something else than they say, whose prices tell nothing.</summary>
    public HashSet<ShopEntryId> Broken { get; } = [];

    public List<RecordProblem> Run()
    {
        foreach (var quest in set.Records.Quests.Values.Where(static q => !q.Disabled))
            CheckQuest(set.SourceOf($"quests/{quest.Id}.json")!, quest, $"QUEST_DESC_{quest.Id}", texts.Find($"QUEST_DESC_{quest.Id}", TextTables.BASE) ?? "");
        foreach (var (file, quest) in events)
            CheckEvent(file, quest);
        foreach (var category in set.Records.ShopCategories.Values)
        {
            for (int i = 0; i < category.Entries.Count; i++)
            {
                if (category.Entries[i] is ShopEntry { Items.Count: > 0 } article)
                    CheckArticle(set.SourceOf($"shopCategories/{category.Id}.json")!, $"Entries[{i}]", article);
            }
        }
        return m_problems;
    }

    /// <summary>Their texts come with them, and not from the tables.</summary>
    private void CheckEvent(string file, QuestData quest)
    {
        string page = Path.ChangeExtension(file, ".xml"), path = Path.Combine(root, page);
        if (!File.Exists(path))
            return;
        XElement[] shown;
        try
        {
            shown = [.. XElement.Load(path).Elements("Text")];
        }
        catch (System.Xml.XmlException)
        {
            return; // told by who reads it first
        }
        foreach (var text in shown)
        {
            var said = Number().Matches((string?)text.Attribute("description") ?? "").Select(static n => n.Value).ToList();
            if (quest.Trigger.Count > 1 && said.Count > 0 && !said.Contains($"{quest.Trigger.Count}"))
            {
                Doubt(file, "Trigger.Count", $"the quest counts to {quest.Trigger.Count}, and {page} says {said[0]}, in {(string?)text.Attribute("language")}");
                return;
            }
        }
        CheckQuest(file, quest, $"of {page}", (string?)shown.FirstOrDefault(static t => (string?)t.Attribute("language") == TextTables.BASE)?.Attribute("description") ?? "");
    }

    private void CheckQuest(string file, QuestData quest, string key, string text)
    {
        var trigger = quest.Trigger;
        if (text.Length == 0 || trigger is NullQuestTrigger)
            return;
        var (_, meant) = s_deeds.FirstOrDefault(d => d.Words.IsMatch(text.Split('.', '!', '?')[0]));
        if (meant?.Contains(trigger.GetType()) == false && s_deeds.Any(d => d.Triggers.Contains(trigger.GetType())))
        {
            Doubt(file, "Trigger", $"the text {key} says \"{text}\", and {trigger.GetType().Name} counts something else; that is a {meant[0].Name}");
            return;
        }
        if (trigger is DestroyOvrinQuestTrigger relics)
            CheckRelics(file, relics, key, text);
        if (trigger is PlaySummoningQuestTrigger { Family: not SummonFamily.None } summons)
            Ask(NameOf(summons.Family), "Trigger.Family", $"creatures of the family {NameOf(summons.Family)}");
        for (int i = 0; i < trigger.Conditions.Count; i++)
        {
            string place = $"Trigger.Conditions[{i}]";
            switch (trigger.Conditions[i])
            {
                case UsingGodCondition c:
                    AskGod(place, $"{c.God}");
                    break;
                case UsingGodOrGodCondition c:
                    AskGod(place, $"{c.God1} and {c.God2}");
                    break;
                case UsingXFamilyCard c:
                    Ask(NameOf(c.Family), $"{place}.Family", $"fights with the family {NameOf(c.Family)}");
                    break;
                case InDungeonRoomCondition c:
                    CheckRoom($"{place}.{nameof(c.DungeonRoomIds)}", c.DungeonRoomIds);
                    break;
                case GameTypeCondition { GameTypes.Count: > 0 } c when !c.GameTypes.Exists(t => WordsFor(t) is not { } words || Says(words)):
                    Ignored($"{place}.{nameof(c.GameTypes)}", $"fights of the kind {string.Join(", ", c.GameTypes.Take(2))}{(c.GameTypes.Count > 2 ? " ..." : "")}");
                    break;
            }
        }
        FindForgotten(file, trigger, key, text);

        bool Says(string words) => Regex.IsMatch(text, words, RegexOptions.IgnoreCase);

        void Ask(string name, string place, string what)
        {
            if (!Says(Regex.Escape(name[..Math.Min(name.Length, 4)])))
                Ignored(place, what);
        }

        // Who names another god is told so beside the text.
        void AskGod(string place, string gods)
        {
            if (!Enum.GetNames<God>().Any(g => Says($@"\b{g}\b")))
                Ignored(place, $"fights with {gods}");
        }

        void CheckRoom(string place, DungeonRoomId room)
        {
            if (FindNamed(ROOM, text) is { } other && other != $"{room}")
                Doubt(file, place, $"this is {texts.Find($"{ROOM}{room}", TextTables.BASE)}, and the text {key} names {texts.Find(ROOM + other, TextTables.BASE)}, the room {other}");
            else if (!Says("room|cellar|attic|dungeon"))
                Ignored(place, $"fights in the room {room}");
        }

        void Ignored(string place, string what) => Doubt(file, place, $"only {what} count, and the text {key} doesn't say so; does this come from another quest?");
    }

    private void CheckRelics(string file, DestroyOvrinQuestTrigger relics, string key, string text)
    {
        bool isFalse = False().IsMatch(text), isTrue = True().IsMatch(text);
        if (relics is { Fake: true, Real: false } && !isFalse)
            Doubt(file, "Trigger.Fake", $"only false relics count, and the text {key} doesn't say so; for all of them write \"Real\": true as well");
        else if (relics is { Real: true, Fake: false } && !isTrue)
            Doubt(file, "Trigger.Real", $"only true relics count, and the text {key} doesn't say so; for all of them write \"Fake\": true as well");
        else if (relics is { Real: true, Fake: true } && isFalse != isTrue)
            Doubt(file, isFalse ? "Trigger.Real" : "Trigger.Fake", $"all relics count, and the text {key} speaks of {(isFalse ? "false" : "true")} ones alone; take \"{(isFalse ? "Real" : "Fake")}\" away");
        else if (relics is { Owned: true, Opponent: false } && !text.Contains("own", StringComparison.OrdinalIgnoreCase))
            Doubt(file, "Trigger.Owned", $"only a player's own relics count, and the text {key} doesn't say so; for those of his rivals write \"Opponent\": true instead");
    }

    /// <summary>What the text asks for, and no condition does.</summary>
    private void FindForgotten(string file, QuestTrigger trigger, string key, string text)
    {
        bool isOfFights = trigger is WinGameQuestTrigger or PlayGameQuestTrigger;
        if (!isOfFights)
            return;
        var types = trigger.Conditions.OfType<GameTypeCondition>().SelectMany(static c => c.GameTypes).ToList();
        if (With().Match(text) is { Success: true } with && Enum.TryParse<God>(with.Groups[1].Value, out var god) && god != God.None
            && !trigger.Conditions.Exists(static c => c is UsingGodCondition or UsingGodOrGodCondition or UsingEachGodCondition) && types.Count == 0)
        {
            Tell($"fights with any god count, and the text {key} asks for {god}", $"{{\"$type\": \"com.corvane.zep.data.UsingGodCondition\", \"God\": {(int)god}}}");
        }
        else if (FindNamed(ROOM, text) is { } room && text.Contains(" in ", StringComparison.Ordinal) && !trigger.Conditions.Exists(static c => c is InDungeonRoomCondition))
            Tell($"fights anywhere count, and the text {key} asks for {texts.Find(ROOM + room, TextTables.BASE)}", $"{{\"$type\": \"com.corvane.zep.data.InDungeonRoomCondition\", \"DungeonRoomIds\": {room}}}");
        else if (text.Contains("draft", StringComparison.OrdinalIgnoreCase) && !types.Contains(GameType.Draft))
            Tell($"all fights count, and the text {key} asks for those of a draft", $"{{\"$type\": \"com.corvane.zep.data.GameTypeCondition\", \"GameTypes\": [{(int)GameType.Draft}]}}");

        void Tell(string what, string condition) => Doubt(file, "Trigger", $"{what}; its Conditions need {condition}");
    }

    private void CheckArticle(string file, string place, ShopEntry article)
    {
        string key = $"{ARTICLE}{article.Id}", name = texts.Find(key, TextTables.BASE) ?? "";
        var packets = article.Items.OfType<ShopBooster>().ToList();
        var counts = article.Items.Select(static i => i switch { ShopBooster b => b.Quantity, ShopWheelToken t => t.Quantity, _ => 0 }).Where(static c => c > 0).ToList();
        int said = Word().Matches(name).Select(static w => int.TryParse(w.Value, out int n) ? n : Array.IndexOf(s_numbers, w.Value.ToLowerInvariant()) + 1).FirstOrDefault(static n => n > 0);
        if (article.Quantity != 1)
        {
            Broken.Add(article.Id);
            m_problems.Add(new(file, $"{place}.{nameof(article.Quantity)}", $"the article {article.Id} holds no more by this; how many packets or tokens there are stands in its Items"));
        }
        else if (article.Items.Exists(static i => i is ShopBooster { Quantity: < 1 } or ShopWheelToken { Quantity: < 1 }))
            Broken.Add(article.Id); // told with all records
        else if (said > 0 && counts.Count > 0 && !counts.Contains(said) && counts.Sum() != said)
        {
            Broken.Add(article.Id);
            Doubt(file, $"{place}.Items[{article.Items.FindIndex(static i => i is ShopBooster or ShopWheelToken)}].Quantity", $"the article {article.Id} holds {counts.Sum()}, and its text {key} says \"{name}\"");
        }
        else if (packets.Count > 0 && FindNamed(PACKET, name) is { } packet && !packets.Exists(p => $"{p.BoosterId}" == packet))
        {
            Broken.Add(article.Id);
            Doubt(file, $"{place}.Items[{article.Items.IndexOf(packets[0])}].BoosterId", $"this is a {texts.Find($"{PACKET}{packets[0].BoosterId}", TextTables.BASE)}, and the text {key} says \"{name}\"; write \"BoosterId\": {packet}");
        }
        else if (article.Items.OfType<ShopGod>().FirstOrDefault() is { } sold && Enum.TryParse<God>(name, out var god) && god != sold.God && Enum.IsDefined(god))
        {
            Broken.Add(article.Id);
            Doubt(file, $"{place}.Items[{article.Items.IndexOf(sold)}].God", $"this is {sold.God}, and the text {key} says \"{name}\"; write \"God\": {(int)god}");
        }
        if (article.PurchaseLimit == 0 && Regex.IsMatch(texts.Find($"SHOP_ENTRY_DESCRIPTION_{article.Id}", TextTables.BASE) ?? "", @"\bonce\b", RegexOptions.IgnoreCase))
            Doubt(file, place, $"the article {article.Id} can be bought again and again, and its text says \"once\"; write \"{nameof(article.PurchaseLimit)}\": 1");
        if (article.PurchaseLimit > 0 && counts.Count == article.Items.Count
            && !Once().IsMatch(texts.Find($"SHOP_ENTRY_DESCRIPTION_{article.Id}", TextTables.BASE) ?? "once"))
            Doubt(file, $"{place}.{nameof(article.PurchaseLimit)}", $"the article {article.Id} is gone once it was bought {(article.PurchaseLimit == 1 ? "" : $"{article.PurchaseLimit} times, ")}and its text doesn't say so; does this limit come from another one?");
    }

    /// <summary>Texts may say the same in words that nobody has thought of here.</summary>
    private void Doubt(string file, string place, string text) => m_problems.Add(new(file, place, text) { IsDoubt = true });

    private string NameOf(SummonFamily family) => texts.Find($"FAMILY_{family}", TextTables.BASE) ?? $"{family}";

    /// <summary>The number of what a text names, such as a room; null for nothing.</summary>
    private string? FindNamed(string keys, string text)
        => texts.Keys.Where(k => k.StartsWith(keys, StringComparison.Ordinal)).FirstOrDefault(k => texts.Find(k, TextTables.BASE) is { } name && text.Contains(name, StringComparison.OrdinalIgnoreCase))?[keys.Length..];

    /// <summary>How a text speaks of fights of a kind; null where it needn't.</summary>
    private static string? WordsFor(GameType type) => type.IsDeckUnlock() ? "god" : type switch
    {
        GameType.Draft => "draft",
        GameType.Friendly => "friend",
        GameType.DungeonRoom => "room|cellar|attic|dungeon",
        GameType.VersusIa => "training|computer",
        GameType.RandomRanked => "rank|ladder",
        _ => null,
    };

    [GeneratedRegex(@"\d+")]
    private static partial Regex Number();

    [GeneratedRegex(@"\b\w+\b")]
    private static partial Regex Word();

    [GeneratedRegex(@"\b(?:with|as) ([A-Z][a-z]+)\b")]
    private static partial Regex With();

    [GeneratedRegex(@"\b(false|fake|cardboard|wrong)\b", RegexOptions.IgnoreCase)]
    private static partial Regex False();

    [GeneratedRegex(@"\b(true|real|right)\b", RegexOptions.IgnoreCase)]
    private static partial Regex True();

    [GeneratedRegex(@"\b(once|only|one (for|per)|twice|limit\w*|times)\b", RegexOptions.IgnoreCase)]
    private static partial Regex Once();
}
