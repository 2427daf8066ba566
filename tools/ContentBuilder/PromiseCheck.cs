/*
 * Run goes through the enabled quests, then the quests of events, then the shop's articles, and
 * gathers in one list where a text and its data disagree. CheckQuest compares a quest both ways:
 * whether the text mentions what trigger and conditions demand, and, through FindForgotten,
 * whether the conditions demand what the text mentions. CheckArticle compares an article's name
 * and description with its items and its limit, and fills Broken, which is therefore complete only
 * after Run. Nearly all findings go through Doubt, as they rest on matching words.
 */
using System.Text.RegularExpressions;
using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Versions;

namespace Engine.ContentBuilder;

/// <summary>
/// Compares what the English texts of quests and articles promise with what players are asked for and get, as after a copy of another
/// one's file.
/// </summary>
/// <param name="root">The folder "content".</param>
/// <param name="events">Quests that only the server has, with their files.</param>
internal sealed partial class PromiseCheck(string root, CardSet set, TextTables texts, IEnumerable<(string File, QuestData Quest)> events)
{
    /// <summary>
    /// What the keys of names in the text tables begin with. The rest is the id, so FindNamed gets
    /// "3" out of "DUNGEON_ROOM_NAME_3".
    /// </summary>
    private const string ROOM = "DUNGEON_ROOM_NAME_", PACKET = "BOOSTER_NAME_", ARTICLE = "SHOP_ENTRY_NAME_";

    /// <summary>
    /// The order carries the value: NumberOf adds one to the position, so "three" at 2 is 3, and a
    /// word that isn't here gives -1 + 1 = 0.
    /// </summary>
    private static readonly string[] s_numbers = ["one", "two", "three", "four", "five", "six", "seven", "eight", "nine", "ten", "eleven", "twelve"];

    /// <summary>What a text asks for, as "Uncover 3 relics" or "Win a draft", and the triggers that count it; the first that fits is meant.</summary>
    private static readonly (Regex Words, Type[] Triggers)[] s_deeds =
    [
        (new(@"\b(reveal|uncover)\b.*\brelic", RegexOptions.IgnoreCase), [typeof(RevealOvrinQuestTrigger)]),
        (new(@"\b(break|destroy|shatter|smash)\b.*\brelic", RegexOptions.IgnoreCase), [typeof(DestroyOvrinQuestTrigger)]),
        (new(@"\b(see off|kill|defeat|destroy|strike down|beat)\b.*\bcreature", RegexOptions.IgnoreCase), [typeof(KillSummoningQuestTrigger)]),
        (new(@"\b(play|summon|place|bring)\b.*\bcreature", RegexOptions.IgnoreCase), [typeof(PlaySummoningQuestTrigger)]),
        (new(@"\b(play|cast)\b.*\bspell", RegexOptions.IgnoreCase), [typeof(PlaySpellQuestTrigger)]),
        (new(@"^win\b.*\b(fight|draft|room|cellar|attic|game|match)", RegexOptions.IgnoreCase), [typeof(WinGameQuestTrigger)]),
        (new(@"^play\b.*\b(fight|game|match)", RegexOptions.IgnoreCase),
            [typeof(PlayGameQuestTrigger), typeof(DraftMatchEndTrigger), typeof(MatchVsFriendQuestTrigger)]),
    ];

    private readonly List<RecordProblem> m_problems = [];

    /// <summary>Articles that hold something else than they say, whose prices tell nothing.</summary>
    public HashSet<ShopEntryId> Broken { get; } = [];

    /// <summary>
    /// Meant for one call on each instance: the list it returns is the field itself, and a second
    /// run would add all findings again.
    /// </summary>
    public List<RecordProblem> Run()
    {
        foreach (var quest in set.Records.Quests.Values.Where(static q => !q.Disabled))
        {
            string key = $"QUEST_DESC_{quest.Id}";
            // A missing text becomes an empty one, with which CheckQuest has nothing to compare.
            CheckQuest(set.SourceOf($"quests/{quest.Id}.json")!, quest, key, texts.Find(key, TextTables.BASE) ?? "");
        }
        foreach (var (file, quest) in events)
            CheckEvent(file, quest);
        foreach (var category in set.Records.ShopCategories.Values)
        {
            for (int i = 0; i < category.Entries.Count; i++)
            {
                // Entries without items are passed over. The index goes into the place that
                // messages show, so it has to be the one in the category's own list.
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
        // Without a page beside its record a quest has no text here to compare.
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
            // Digits can be compared in any language, so all texts are looked at here and not just
            // the English one. With a count of 5, "Win 3 fights" is told. A text without digits
            // passes, as it may spell the number out, and so does a quest that counts to 1, where
            // texts say "a fight".
            var said = Number().Matches((string?)text.Attribute("description") ?? "").Select(static n => n.Value).ToList();
            if (quest.Trigger.Count > 1 && said.Count > 0 && !said.Contains($"{quest.Trigger.Count}"))
            {
                string? language = (string?)text.Attribute("language");
                Doubt(file, "Trigger.Count", $"the quest counts to {quest.Trigger.Count}, and {page} says {said[0]}, in {language}");
                // One finding is enough for a quest; its other languages and the check of its
                // words are left out.
                return;
            }
        }
        // The patterns for deeds and conditions are English. If the page has no such text, the
        // empty one ends CheckQuest at once.
        var english = Array.Find(shown, static t => (string?)t.Attribute("language") == TextTables.BASE);
        CheckQuest(file, quest, $"of {page}", (string?)english?.Attribute("description") ?? "");
    }

    /// <summary>
    /// Adds a doubt for each thing that the trigger demands and the text leaves out. "key" is just
    /// how messages name the text: a key of the tables, or "of" and a page.
    /// </summary>
    private void CheckQuest(string file, QuestData quest, string key, string text)
    {
        var trigger = quest.Trigger;
        if (text.Length == 0 || trigger is NullQuestTrigger)
            return;
        // The first sentence alone tells the deed: in "Win a fight. Play as Grask." the second one
        // would fit another pattern. If no pattern fits, the default pair has null for its
        // triggers, and the next condition is false.
        var (_, meant) = s_deeds.FirstOrDefault(d => d.Words.IsMatch(text.Split('.', '!', '?')[0]));
        // Told only when the trigger's own type stands in the table too; about other types the
        // table can say nothing. "Uncover 3 relics" with a DestroyOvrinQuestTrigger is told, and
        // the message proposes RevealOvrinQuestTrigger.
        if (meant?.Contains(trigger.GetType()) == false && s_deeds.Any(d => d.Triggers.Contains(trigger.GetType())))
        {
            Doubt(file, "Trigger", $"the text {key} says \"{text}\", and {trigger.GetType().Name} counts something else; that is a {meant[0].Name}");
            // With the wrong trigger, what it demands in detail would only bring more findings of
            // the same cause.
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
                // Told when all of the kinds have words and the text has none of them. A single
                // kind for which WordsFor gives null keeps this quiet, since the text needn't
                // speak of it.
                case GameTypeCondition { GameTypes.Count: > 0 } c when !c.GameTypes.Exists(t => WordsFor(t) is not { } words || Says(words)):
                    string kinds = string.Join(", ", c.GameTypes.Take(2)) + (c.GameTypes.Count > 2 ? " ..." : "");
                    Ignored($"{place}.{nameof(c.GameTypes)}", $"fights of the kind {kinds}");
                    break;
            }
        }
        FindForgotten(file, trigger, key, text);

        bool Says(string words) => Regex.IsMatch(text, words, RegexOptions.IgnoreCase);

        // Four letters are enough, so that other forms of a name count: "Goblins" is sought as
        // "Gobl", which "a goblin" has too. Says takes a pattern, so the name is escaped.
        void Ask(string name, string place, string what)
        {
            if (!Says(Regex.Escape(name[..Math.Min(name.Length, 4)])))
                Ignored(place, what);
        }

        // Who names another god is told so beside the text.
        void AskGod(string place, string gods)
        {
            // Any god's name will do here, even if it isn't the one of the condition.
            if (!Enum.GetNames<God>().Any(g => Says($@"\b{g}\b")))
                Ignored(place, $"fights with {gods}");
        }

        void CheckRoom(string place, DungeonRoomId room)
        {
            // The ids are compared as text, since FindNamed cuts its own out of a key. If the text
            // names no other room, a general word such as "cellar" is enough.
            if (FindNamed(ROOM, text) is { } other && other != $"{room}")
            {
                Doubt(file, place, $"this is {texts.Find($"{ROOM}{room}", TextTables.BASE)},"
                    + $" and the text {key} names {texts.Find(ROOM + other, TextTables.BASE)}, the room {other}");
            }
            else if (!Says("room|cellar|attic|dungeon"))
                Ignored(place, $"fights in the room {room}");
        }

        void Ignored(string place, string what)
            => Doubt(file, place, $"only {what} count, and the text {key} doesn't say so; does this come from another quest?");
    }

    /// <summary>
    /// Gives one finding at most, as the cases exclude each other. A trigger for one kind of relic
    /// needs a word for that kind in the text; one for both kinds may have words for both or for
    /// neither, but not for one alone.
    /// </summary>
    private void CheckRelics(string file, DestroyOvrinQuestTrigger relics, string key, string text)
    {
        bool isFalse = False().IsMatch(text), isTrue = True().IsMatch(text);
        if (relics is { Fake: true, Real: false } && !isFalse)
            Doubt(file, "Trigger.Fake", $"only false relics count, and the text {key} doesn't say so; for all of them write \"Real\": true as well");
        else if (relics is { Real: true, Fake: false } && !isTrue)
            Doubt(file, "Trigger.Real", $"only true relics count, and the text {key} doesn't say so; for all of them write \"Fake\": true as well");
        else if (relics is { Real: true, Fake: true } && isFalse != isTrue)
        {
            // With both kinds set, "Destroy 3 false relics" makes isFalse alone true, so "Real" is
            // the member to take away.
            var (named, wrong) = isFalse ? ("false", "Real") : ("true", "Fake");
            Doubt(file, $"Trigger.{wrong}", $"all relics count, and the text {key} speaks of {named} ones alone; take \"{wrong}\" away");
        }
        else if (relics is { Owned: true, Opponent: false } && !text.Contains("own", StringComparison.OrdinalIgnoreCase))
        {
            Doubt(file, "Trigger.Owned", $"only a player's own relics count, and the text {key} doesn't say so;"
                + " for those of his rivals write \"Opponent\": true instead");
        }
    }

    /// <summary>What the text asks for, and no condition does.</summary>
    private void FindForgotten(string file, QuestTrigger trigger, string key, string text)
    {
        // The other triggers count single deeds within a fight or fights of a set kind; here a
        // fight as a whole counts, and just the conditions narrow it.
        if (trigger is not (WinGameQuestTrigger or PlayGameQuestTrigger))
            return;
        var types = trigger.Conditions.OfType<GameTypeCondition>().SelectMany(static c => c.GameTypes).ToList();
        bool asksForRoom = trigger.Conditions.Exists(static c => c is InDungeonRoomCondition);
        bool asksForGod = trigger.Conditions.Exists(static c => c is UsingGodCondition or UsingGodOrGodCondition or UsingEachGodCondition);
        // Takes the first capitalised word after "with" or "as" and asks whether it is a god. If
        // it isn't, the cases below still get their turn. A condition on the kind of fight keeps
        // this one quiet, since some kinds are themselves about a god.
        if (!asksForGod && types.Count == 0 && With().Match(text) is { Success: true } with
            && Enum.TryParse<God>(with.Groups[1].Value, out var god) && god != God.None)
        {
            Tell($"fights with any god count, and the text {key} asks for {god}", "UsingGodCondition", $"\"God\": {(int)god}");
        }
        else if (!asksForRoom && text.Contains(" in ", StringComparison.Ordinal) && FindNamed(ROOM, text) is { } room)
        {
            // A room's name counts only in a text that also has " in ", as in "Win a fight in the
            // ...".
            Tell($"fights anywhere count, and the text {key} asks for {texts.Find(ROOM + room, TextTables.BASE)}",
                "InDungeonRoomCondition", $"\"DungeonRoomIds\": {room}");
        }
        else if (text.Contains("draft", StringComparison.OrdinalIgnoreCase) && !types.Contains(GameType.Draft))
        {
            Tell($"all fights count, and the text {key} asks for those of a draft",
                "GameTypeCondition", $"\"GameTypes\": [{(int)GameType.Draft}]");
        }

        // Shows the condition as it would stand in the JSON, with numbers for gods and kinds of
        // fights.
        void Tell(string what, string condition, string member)
            => Doubt(file, "Trigger", $"{what}; its Conditions need {{\"$type\": \"com.corvane.zep.data.{condition}\", {member}}}");
    }

    /// <summary>
    /// Compares the limit in both directions: "once" in the text needs a limit, and a limit needs a
    /// word for it in the text. A PurchaseLimit of 0 is no limit. Without a description neither is
    /// told.
    /// </summary>
    private void CheckArticle(string file, string place, ShopEntry article)
    {
        if (!HoldsWhatItSays(file, place, article))
            Broken.Add(article.Id);
        string? said = texts.Find($"SHOP_ENTRY_DESCRIPTION_{article.Id}", TextTables.BASE);
        // A limit has to be mentioned only where all items are packets or tokens; an article with
        // anything else in it is let off.
        bool isOfPackets = article.Items.TrueForAll(static i => i is ShopBooster { Quantity: > 0 } or ShopWheelToken { Quantity: > 0 });
        if (article.PurchaseLimit == 0 && said != null && Regex.IsMatch(said, @"\bonce\b", RegexOptions.IgnoreCase))
        {
            Doubt(file, place, $"the article {article.Id} can be bought again and again, and its text says \"once\";"
                + $" write \"{nameof(article.PurchaseLimit)}\": 1");
        }
        if (article.PurchaseLimit > 0 && isOfPackets && said != null && !Once().IsMatch(said))
        {
            // A limit of 3 reads "bought 3 times, and its text ...", and a limit of 1 leaves the
            // number out.
            string times = article.PurchaseLimit == 1 ? "" : $"{article.PurchaseLimit} times, ";
            Doubt(file, $"{place}.{nameof(article.PurchaseLimit)}",
                $"the article {article.Id} is gone once it was bought {times}and its text doesn't say so; does this limit come from another one?");
        }
    }

    /// <summary>
    /// Stops at its first finding and gives false, by which the caller puts the article into
    /// Broken. The order matters: the amounts are known to be at least 1 before they are added up
    /// and compared with the name.
    /// </summary>
    private bool HoldsWhatItSays(string file, string place, ShopEntry article)
    {
        string key = $"{ARTICLE}{article.Id}", name = texts.Find(key, TextTables.BASE) ?? "";
        // The one finding that is no doubt, since it rests on the data alone and not on words.
        if (article.Quantity != 1)
        {
            m_problems.Add(new(file, $"{place}.{nameof(article.Quantity)}", $"the article {article.Id} holds no more by this;"
                + " how many packets or tokens there are stands in its Items"));
            return false;
        }
        if (article.Items.Exists(static i => i is ShopBooster { Quantity: < 1 } or ShopWheelToken { Quantity: < 1 }))
            return false; // told with all records
        // Other items count as 0 but keep their position, so an index found in here is also the
        // one in Items.
        var counts = article.Items.ConvertAll(static i => i switch { ShopBooster b => b.Quantity, ShopWheelToken t => t.Quantity, _ => 0 });
        // The first number in the name, in digits or spelled out. "Three Packets" fits amounts of
        // 2 and 1, which make 3 together, and also 3 and 1, where one item has the number by
        // itself. A lone 2 is told.
        int said = Word().Matches(name).Select(static w => NumberOf(w.Value)).FirstOrDefault(static n => n > 0);
        if (said > 0 && counts.Sum() > 0 && !counts.Contains(said) && counts.Sum() != said)
        {
            Doubt(file, $"{place}.Items[{counts.FindIndex(static c => c > 0)}].Quantity",
                $"the article {article.Id} holds {counts.Sum()}, and its text {key} says \"{name}\"");
            return false;
        }
        var packets = article.Items.OfType<ShopBooster>().ToList();
        // It is enough that one of the packets is the one named; if none is, the message points to
        // the first.
        if (packets.Count > 0 && FindNamed(PACKET, name) is { } packet && !packets.Exists(p => $"{p.BoosterId}" == packet))
        {
            Doubt(file, $"{place}.Items[{article.Items.IndexOf(packets[0])}].BoosterId",
                $"this is a {texts.Find($"{PACKET}{packets[0].BoosterId}", TextTables.BASE)}, and the text {key} says \"{name}\";"
                + $" write \"BoosterId\": {packet}");
            return false;
        }
        // The whole name has to be that of a god, so a longer name that merely contains one is let
        // be. TryParse also takes a number for a god, and IsDefined sorts out those that stand for
        // none.
        if (article.Items.OfType<ShopGod>().FirstOrDefault() is { } sold
            && Enum.TryParse<God>(name, out var god) && god != sold.God && Enum.IsDefined(god))
        {
            Doubt(file, $"{place}.Items[{article.Items.IndexOf(sold)}].God",
                $"this is {sold.God}, and the text {key} says \"{name}\"; write \"God\": {(int)god}");
            return false;
        }
        return true;
    }

    /// <summary>3 for "3" or "Three", 0 for any other word.</summary>
    private static int NumberOf(string word)
        => int.TryParse(word, out int number) ? number : Array.IndexOf(s_numbers, word.ToLowerInvariant()) + 1;

    /// <summary>Texts may say the same in words that nobody has thought of here.</summary>
    private void Doubt(string file, string place, string text) => m_problems.Add(new(file, place, text) { IsDoubt = true });

    /// <summary>
    /// As players read it; a family without a name in the tables goes by its name in the code.
    /// </summary>
    private string NameOf(SummonFamily family) => texts.Find($"FAMILY_{family}", TextTables.BASE) ?? $"{family}";

    /// <summary>The number of what a text names, such as a room; null for nothing.</summary>
    private string? FindNamed(string keys, string text)
        => texts.Keys.Where(k => k.StartsWith(keys, StringComparison.Ordinal))
            .FirstOrDefault(k => texts.Find(k, TextTables.BASE) is { } name && text.Contains(name, StringComparison.OrdinalIgnoreCase))?[keys.Length..];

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

    /// <summary>
    /// Finds digits only, so "three" isn't seen here; for names of articles Word and NumberOf take
    /// both.
    /// </summary>
    [GeneratedRegex(@"\d+")]
    private static partial Regex Number();

    [GeneratedRegex(@"\b\w+\b")]
    private static partial Regex Word();

    /// <summary>The god in "Win a fight with Grask." or "Play as Grask."</summary>
    [GeneratedRegex(@"\b(?:with|as) ([A-Z][a-z]+)\b")]
    private static partial Regex With();

    /// <summary>
    /// Whole words, so "falsely" doesn't count.
    /// </summary>
    [GeneratedRegex(@"\b(false|fake|cardboard|wrong)\b", RegexOptions.IgnoreCase)]
    private static partial Regex False();

    [GeneratedRegex(@"\b(true|real|right)\b", RegexOptions.IgnoreCase)]
    private static partial Regex True();

    /// <summary>That one can't have it again and again, as "Only one for each player" or "At most three times".</summary>
    [GeneratedRegex(@"\b(once|only|one (for|per)|twice|limit\w*|times)\b", RegexOptions.IgnoreCase)]
    private static partial Regex Once();
}
