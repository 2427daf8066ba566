/*
 * Looks for copies that nobody finished, by three separate ways in. The Run of an instance turns
 * decks, rooms, quests, shop articles and extensions into rows of file, place and a string that is
 * equal for twins; the private Find groups those rows and adds a problem for each group of two or
 * more. The static Run compares texts within one kind and tells its doubts to the TextTables. The
 * static Find compares pictures and sounds by folder and hash, takes the one written first as the
 * model, and works only as its result is enumerated.
 */
using System.Text.RegularExpressions;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;

namespace Engine.ContentBuilder;

/// <summary>Finds what is still the same as in the file or row that it was copied from.</summary>
/// <param name="broken">Articles that hold something else than was meant.</param>
internal sealed partial class TwinCheck(CardSet set, TextTables texts, IReadOnlySet<ShopEntryId> broken)
{
    /// <summary>
    /// Run hands out this very list after Find has added to it, so an instance is good for one Run.
    /// </summary>
    private readonly List<RecordProblem> m_problems = [];

    public List<RecordProblem> Run()
    {
        // God and cards both count: the same cards under another god are no twin.
        Find("the deck has the same cards as {0}",
            from d in set.Records.DeckPresets.Values
            select (set.SourceOf($"deckPresets/{d.Id}.json")!, nameof(d.TradingCardIds), $"{d.God} {Sort(d.TradingCardIds)}"));
        // Rooms are compared across all dungeons and within one. Those without cards are left out,
        // as they would all share the empty string. Index counts from 0, so the third room is
        // Rooms[2].
        Find("the room sells the same cards as another one in {0}",
            from d in set.Records.Dungeons.Values
            from r in d.Rooms.Index()
            where r.Item.TradingCards.Count > 0
            select (set.SourceOf($"dungeons/{d.Id}.json")!, $"Rooms[{r.Index}].{nameof(r.Item.TradingCards)}", Sort(r.Item.TradingCards)));
        // Where its text asks for something else, that is told.
        Find("this asks for the same as {0}",
            from q in set.Records.Quests.Values
            where q is { Disabled: false, Type: QuestType.Daily or QuestType.Once, Trigger: not NullQuestTrigger }
            let text = texts.Find($"QUEST_DESC_{q.Id}", TextTables.BASE)
            select (set.SourceOf($"quests/{q.Id}.json")!, nameof(q.Trigger), $"{q.Type} {text} {RecordJson.Write(q.Trigger)}"));
        // Who sells a god or a look twice is told so already.
        Find("another article in {0} holds the same",
            from c in set.Records.ShopCategories.Values
            from e in c.Entries.Index()
            let items = (e.Item as ShopEntry)?.Items ?? []
            where items.Count > 0 && !broken.Contains(e.Item.Id) && items.TrueForAll(static i => i is ShopBooster or ShopWheelToken)
            let same = string.Join(' ', items.Select(static i => RecordJson.Write(i)).Order(StringComparer.Ordinal))
            select (set.SourceOf($"shopCategories/{c.Id}.json")!, $"Entries[{e.Index}].Items", same));
        // Each list is searched by itself: two extensions may share an Order as long as no list
        // shows both.
        foreach (var shown in (Func<Extension, bool>[])[static e => e.VisibleInShop, static e => e.VisibleInCollection])
        {
            // Two in one place can't be meant, hence no doubt but a plain problem.
            Find("{0} has this place already",
                from e in set.Records.Extensions.Values.Where(shown)
                select (set.SourceOf($"extension/{e.Id}.json")!, nameof(e.Order), $"{e.Order}"), isGuessed: false);
        }
        return m_problems;

        // Sorting makes the order in the file irrelevant, while repeated cards stay: 3, 1, 3
        // becomes 1, 3, 3 and is no twin of 1, 3.
        static string Sort(IEnumerable<TradingCardId> cards) => string.Join(' ', cards.OrderBy(static c => c.Value));
    }

    /// <summary>Two things of one name, and languages that were forgotten in a copied row.</summary>
    public static void Run(TextTables texts)
    {
        // Groups keys by the prefix that the pattern matches, so a name is only compared with
        // names of its own kind; keys that don't match are left out.
        foreach (var kind in texts.Keys.Where(static k => Named().IsMatch(k)).GroupBy(static k => Named().Match(k).Value))
        {
            FindOdd(texts, [.. kind]);
            // Who had a text first in a language. Later keys with the same text are the copies, so
            // the order of the keys decides which one is told.
            var known = new Dictionary<(string Language, string Text), string>();
            foreach (string key in kind)
            {
                // TryAdd both asks and remembers, so this must run just once for each key: ToList
                // sees to that. A second pass would find the key's own texts and take them for
                // copies. Languages without a text are skipped.
                var copied = texts.Languages.Where(l => texts.Find(key, l) is { } text && !known.TryAdd((l, text), key)).ToList();
                if (copied.Count == 0)
                    continue;
                // Looked up by the first copied language only; the others may have their text from
                // another key.
                string other = known[(copied[0], texts.Find(key, copied[0])!)];
                // Of four languages, three copied ones are "all other languages". With two
                // languages in all, the single copied one is named instead.
                bool isEverywhere = copied.Count > 1 && copied.Count == texts.Languages.Count - 1;
                // Where the base text differs but a translation doesn't, the translation was
                // forgotten. Where the base text is the same too, only names are told, since
                // descriptions may well repeat.
                if (!copied.Contains(TextTables.BASE))
                    texts.Doubt(key, $"{key} still has the text of {other} in {(isEverywhere ? "all other languages" : string.Join(" and ", copied))}");
                else if (kind.Key.Contains("_NAME", StringComparison.Ordinal))
                    texts.Doubt(key, $"{key} is called {texts.Find(key, TextTables.BASE)} like {other}; nobody could tell the two apart");
            }
        }
    }

    /// <summary>
    /// One that ends otherwise than all others of its kind, or is far longer, for which no screen has room. Those of cards and quests
    /// are measured.
    /// </summary>
    private static void FindOdd(TextTables texts, List<string> keys)
    {
        const double FAR = 2.2;
        // The check of full stops needs more than FEW texts, the one of lengths at least FEW. Up
        // to SHORT letters no text counts as too long.
        const int FEW = 4, SHORT = 24;
        var stopped = keys.FindAll(k => texts.Find(k, TextTables.BASE) is [.., '.']);
        // Texts that end with another sign, such as "!", are in neither list but still count among
        // the keys. Of seven texts with one stopped, four open and two with "!", the stopped one
        // is told, as 4 * 2 > 7.
        var open = keys.FindAll(k => texts.Find(k, TextTables.BASE) is [.., var end] && char.IsLetterOrDigit(end));
        if (keys.Count > FEW && stopped.Count == 1 && open.Count * 2 > keys.Count)
            texts.Doubt(stopped[0], $"{stopped[0]} ends with a full stop, and no other text like it does");
        else if (keys.Count > FEW && open.Count == 1 && stopped.Count * 2 > keys.Count)
            texts.Doubt(open[0], $"{open[0]} ends without a full stop, and all other texts like it have one");
        // All keys are of one kind, so the first speaks for them. The count comes first: it guards
        // keys[0] here and all[1] below.
        if (keys.Count < FEW || keys[0].StartsWith("CARD_", StringComparison.Ordinal) || keys[0].StartsWith("QUEST_", StringComparison.Ordinal))
            return;
        // A missing text counts as one of length 0.
        var all = keys.Select(k => (Key: k, (texts.Find(k, TextTables.BASE) ?? "").Length)).OrderByDescending(static k => k.Length).ToList();
        // Only the longest is held against the second. If that has 10 letters, the limit is 24, as
        // 2.2 * 10 is less; if it has 20, the limit is 44. Two long texts thus excuse each other.
        if (all[0].Length > Math.Max(SHORT, FAR * all[1].Length))
            texts.Doubt(all[0].Key, $"{all[0].Key} has {all[0].Length} letters, and no other text like it more than {all[1].Length}; is there room for it?");
    }

    /// <summary>Pictures and sounds that were copied to begin with, and never made.</summary>
    public static IEnumerable<ContentProblem> Find(IEnumerable<SourceFile> files)
        => from same in files.GroupBy(static p => (Path.GetDirectoryName(p.Shown), p.Hash))
            let all = same.OrderBy(static p => File.GetLastWriteTimeUtc(p.FullPath)).ThenBy(static p => p.Shown, StringComparer.Ordinal).ToList()
            from copy in all.Skip(1)
            let kind = copy.Extension == ContentScanner.RECIPE ? "sound" : "picture"
            let text = $"This is still the {kind} of {Path.GetFileName(all[0].Shown)}, and nobody could tell the two apart"
            select new ContentProblem(copy.Shown, 1, 1, text) { IsDoubt = true };

    /// <summary>Who was written last hears of it.</summary>
    /// <param name="isGuessed">Whether two of them may be meant.</param>
    private void Find(string text, IEnumerable<(string File, string Place, string Same)> all, bool isGuessed = true)
    {
        foreach (var same in all.GroupBy(static a => a.Same).Where(static g => g.Count() > 1))
        {
            // One problem for a group, however many twins it has. Where IsNewer doesn't favour the
            // earlier row, the later one is taken.
            var fault = same.Aggregate((a, b) => set.IsNewer(a.File, b.File) ? a : b);
            // Rows are compared by value, and Same is equal within a group, so each row needs its
            // own pair of File and Place; otherwise First could find nothing and throw.
            string other = same.First(a => a != fault).File;
            m_problems.Add(new(fault.File, fault.Place, string.Format(null, text, other == fault.File ? "this file" : other)) { IsDoubt = isGuessed });
        }
    }

    /// <summary>The kind of a text, as "SHOP_ENTRY_NAME_" of "SHOP_ENTRY_NAME_12".</summary>
    [GeneratedRegex("^(CARD_NAME_"
        + "|(QUEST|SHOP_ENTRY|CUSTOMISATION|CUSTOMISATION_TROPHY|DUNGEON|DUNGEON_ROOM|DUNGEON_ROOM_RULES|BOOSTER|CARDBACK|DECK|FASTCHAT)"
        + "_(NAME_|DESC_?|DESCRIPTION_|ENTRY_))")]
    private static partial Regex Named();
}
