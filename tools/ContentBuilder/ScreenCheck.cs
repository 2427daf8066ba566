/*
 * Compares records with what the game's screens can show and gathers problems, each with a file
 * and a place in it. Run goes through dungeons, quests and deck presets itself, then has
 * CheckShop, CheckAlbum, FindLacking and FindSame look at the rest; their order sets only the
 * order of the problems. Findings go through Report, or through Doubt where something is merely
 * unusual, into m_problems, which Run returns. Typed records give most values, while JsonOf and
 * ViewOf read a record's file again for what has to be seen as its author wrote it.
 */
using System.Text.Json;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Shops;

namespace Engine.ContentBuilder;

/// <summary>Finds what records hold and no screen has room for.</summary>
/// <param name="root">The folder "content".</param>
/// <param name="broken">Articles whose prices tell nothing; null for none.</param>
internal sealed class ScreenCheck(string root, CardSet set, IReadOnlySet<ShopEntryId>? broken = null)
{
    private const int ROOMS = 3;
    private const string DECK = "DECK_NAME_";
    // Without one a dungeon has that of the first.
    private const string BACKGROUND = "background";

    private const string PICTURES = "illustrationRoom", COSTS = nameof(PlaySummoningQuestTrigger.ActionPointFilter);

    // The packets of each expansion, in the order in which the shop shows them.
    private static readonly int[] s_packets = [3, 1, 1];

    // How far a price is from the usual one, as a logarithm, to be wrong.
    private const double STRANGE = 1;

    private static readonly ShopCategoryId[] s_tabs = [ShopUI.PackCategoryId, ShopUI.CustomisationCategoryId, ShopUI.ZubelsCategoryId];

    /// <summary>
    /// Its document is never closed, so the element can be read at any time. It has no members:
    /// TryGetProperty finds nothing and EnumerateObject gives nothing, which spares the callers of
    /// ViewOf a test.
    /// </summary>
    private static readonly JsonElement s_nothing = JsonDocument.Parse("{}").RootElement;

    /// <summary>
    /// Run returns this very list and doesn't empty it first, so a second Run on the same object
    /// would tell everything again.
    /// </summary>
    private readonly List<RecordProblem> m_problems = [];

    public List<RecordProblem> Run()
    {
        // Spans the dungeons, since a room's id must be unique among all of them. The later one in
        // the walk gets the report.
        var rooms = new HashSet<DungeonRoomId>();
        foreach (var dungeon in set.Records.Dungeons.Values)
        {
            string file = set.SourceOf($"dungeons/{dungeon.Id}.json")!;
            CheckDungeon(file, dungeon);
            for (int i = 0; i < dungeon.Rooms.Count; i++)
            {
                if (!rooms.Add(dungeon.Rooms[i].RoomId))
                    Report(file, $"Rooms[{i}].RoomId", $"there is another room {dungeon.Rooms[i].RoomId}");
            }
        }
        foreach (var quest in set.Records.Quests.Values.Where(static q => !q.Disabled))
        {
            string file = set.SourceOf($"quests/{quest.Id}.json")!;
            if (!ViewOf(file).TryGetProperty("sprite", out _))
                Report(file, "View", "the quest needs its picture, as \"View\": {\"sprite\": \"creatures/lanternling\"}");
            // Asks the file, since there a filter that was left out can be told from one that was
            // written.
            if (quest.Trigger is PlaySummoningQuestTrigger && !JsonOf(file).GetProperty("Trigger").TryGetProperty(COSTS, out _))
            {
                Report(file, "Trigger", $"without an {COSTS} only creatures for 1 point count;"
                    + $" for all of them write \"{COSTS}\": {{\"MinInclusive\": 0, \"MaxInclusive\": 99}}");
            }
            bool isOfAlbum = quest.Rewards.Exists(static r => r is OfferingRewardItemData);
            // The two must agree: a quest that brings a piece of the album is hidden, and another
            // one isn't. Either mismatch gives a doubt with its own remedy.
            if (quest.Hidden != isOfAlbum)
            {
                Doubt(file, nameof(quest.Hidden), isOfAlbum
                    ? "the album shows this quest already, since it brings a piece of it; write \"Hidden\": true"
                    : "no list shows this quest, and without an OfferingRewardItemData the album doesn't either; take \"Hidden\" away");
            }
            // Has to come before TrueForAll, which is true for an empty list and would tell of
            // bonuses where there are no rewards.
            if (quest.Rewards.Count == 0)
                Report(file, nameof(quest.Rewards), "the quest pays nothing: its Rewards are empty; ./dev tables rewards has all that it can give");
            else if (quest.Rewards.TrueForAll(static r => r is EvolutiveCardXpBonusRewardItemData))
                Doubt(file, nameof(quest.Rewards), "players aren't told of a bonus for infinite cards, so the quest ends without a word; add something that is shown");
        }
        foreach (var deck in set.Records.DeckPresets.Values.Where(static d => d.Name?.StartsWith(DECK, StringComparison.Ordinal) != true))
        {
            // Builds a key from the name as it stands: Frost Wolves becomes
            // DECK_NAME_FROST_WOLVES. A deck without a name gets here too, and its key ends after
            // the prefix.
            string[] words = (deck.Name ?? "").Split(' ', StringSplitOptions.RemoveEmptyEntries);
            Report(set.SourceOf($"deckPresets/{deck.Id}.json")!, nameof(deck.Name), "the deck needs the key of its name,"
                + $" as \"{DECK}{string.Join('_', words).ToUpperInvariant()}\", with a row in content/texts/decks.tsv");
        }
        CheckShop();
        CheckAlbum();
        FindLacking(set.Records.Boosters.Values.Select(b => set.SourceOf($"boosters/{b.Id}.json")!));
        FindLacking(set.Records.Dungeons.Values.Select(d => set.SourceOf($"dungeons/{d.Id}.json")!));
        FindSame("packet", "type", set.Records.Boosters.Values.Select(b => set.SourceOf($"boosters/{b.Id}.json")!));
        FindSame("packet", "openBoosterPrefab", set.Records.Boosters.Values.Select(b => set.SourceOf($"boosters/{b.Id}.json")!));
        FindSame("dungeon", "order", set.Records.Dungeons.Values.Select(d => set.SourceOf($"dungeons/{d.Id}.json")!));
        return m_problems;
    }

    /// <summary>What screens need to show one, as all others have it.</summary>
    private void FindLacking(IEnumerable<string> files)
    {
        var views = files.Select(f => (File: f, Members: ViewOf(f).EnumerateObject().Select(static m => m.Name).ToHashSet())).ToList();
        foreach (var (file, own) in views)
        {
            var others = views.FindAll(v => v.File != file);
            // Looking through the first of the others is enough, as a member that all have must be
            // among its own. If two files have type and order and a third has type alone, the
            // third lacks order. One lacking member is told per file; a lone file has nothing to
            // be compared with.
            string? lacking = others.Count == 0 ? null
                : others[0].Members.FirstOrDefault(m => m != BACKGROUND && !own.Contains(m) && others.TrueForAll(o => o.Members.Contains(m)));
            if (lacking != null)
                Report(file, "View", $"{lacking} is missing, which all others have, as in {others[0].File}");
        }
    }

    /// <summary>Screens tell them apart by this.</summary>
    private void FindSame(string kind, string member, IEnumerable<string> files)
    {
        // A file without the member is grouped under its own name, so that two such files don't
        // count as equal.
        foreach (var same in files.GroupBy(f => ViewOf(f).TryGetProperty(member, out var value) ? $"{value}" : f).Where(static g => g.Count() > 1))
        {
            // The newest of the group gets the blame, and one report covers the group however many
            // files share the value.
            string fault = same.Aggregate((a, b) => set.IsNewer(a, b) ? a : b);
            Report(fault, $"View.{member}", $"another {kind} has the {member} {same.Key} already, {same.First(f => f != fault)}");
        }
    }

    private void CheckDungeon(string file, DungeonConfigData dungeon)
    {
        string name = Path.GetFileNameWithoutExtension(file);
        bool isDrawn = File.Exists(Path.Combine(root, "archives/dungeons", name, name + ".svg"));
        if (isDrawn && ViewOf(file).TryGetProperty(BACKGROUND, out var background) && $"{background}" != name)
            Doubt(file, $"View.{BACKGROUND}", $"{background} is another dungeon's, and this one has {name}");
        for (int i = 0; i < dungeon.Rooms.Count; i++)
            CheckRoom(file, $"Rooms[{i}]", dungeon.Rooms[i]);
        if (dungeon.Rooms.Count != ROOMS)
        {
            // With too many rooms the place is the first one beyond, Rooms[3]. The return skips
            // the pictures, whose number can't be judged before that of the rooms is right.
            Report(file, dungeon.Rooms.Count > ROOMS ? $"Rooms[{ROOMS}]" : "Rooms",
                $"a dungeon has {ROOMS} rooms, and this one {dungeon.Rooms.Count}; more rooms belong into a dungeon of their own");
            return;
        }
        string pictures = ViewOf(file).TryGetProperty(PICTURES, out var names) ? names.ToString() : "";
        string[] own = pictures.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        int count = own.Length;
        // Pictures may be called anything but after another room.
        int moved = Array.FindIndex(own, p => RoomOf(p) is >= 0 and var room && room != Array.IndexOf(own, p));
        // For rooms 11, 12 and 13, the pictures cave-12 cave-11 cave-13 give moved 0, as the first
        // belongs to the room at index 1. A picture that ends with no room's id gets -1 from
        // RoomOf and is left alone. The order is judged only when the numbers match, since one
        // missing picture would shift the rest.
        if (count == dungeon.Rooms.Count && moved >= 0)
        {
            Doubt(file, $"View.{PICTURES}",
                $"the room {dungeon.Rooms[moved].RoomId} would show {own[moved]}; the pictures stand in the order of the Rooms");
        }
        else if (own.CountBy(static p => p).FirstOrDefault(static p => p.Value > 1).Key is { } twice)
            Doubt(file, $"View.{PICTURES}", $"two rooms would show {twice}");
        if (count != dungeon.Rooms.Count)
        {
            Report(file, $"View.{PICTURES}",
                $"{PICTURES} names {count} pictures for {dungeon.Rooms.Count} rooms; it needs one for each, with blanks between");
        }

        // The hyphen keeps room 2 from claiming a picture that ends with -12.
        int RoomOf(string picture) => dungeon.Rooms.FindIndex(r => picture.EndsWith($"-{r.RoomId}", StringComparison.Ordinal));
    }

    private void CheckRoom(string file, string place, DungeonRoomData room)
    {
        if (room.EntryZubelCost < 0)
            Report(file, $"{place}.{nameof(room.EntryZubelCost)}", $"to enter costs {room.EntryZubelCost}; it can't be less than 0");
        // The entry is compared with the price of the cards only once that is above 0, so a
        // missing price isn't told as two prices that changed places as well.
        if (room.CardsZubelCost < 1)
            Report(file, $"{place}.{nameof(room.CardsZubelCost)}", $"the room's cards cost {room.CardsZubelCost}; they need a price above 0");
        else if (room.EntryZubelCost >= room.CardsZubelCost)
        {
            Doubt(file, $"{place}.{nameof(room.EntryZubelCost)}", $"to enter costs {room.EntryZubelCost},"
                + $" and all cards of the room {room.CardsZubelCost}; the two have changed places");
        }
        for (int i = 0; i < room.TradingCards.Count; i++)
        {
            if (room.TradingCards.IndexOf(room.TradingCards[i]) < i)
                Report(file, $"{place}.{nameof(room.TradingCards)}[{i}]", $"the room sells the card {room.TradingCards[i]} already");
        }
        if (room.TradingCards.Count == 0)
            Report(file, $"{place}.{nameof(room.TradingCards)}", $"the room has nothing to sell: its {nameof(room.TradingCards)} are empty");
    }

    /// <summary>What only the screens know of a record; an empty object for nothing.</summary>
    private JsonElement ViewOf(string file)
        => JsonOf(file).TryGetProperty("View", out var view) && view.ValueKind == JsonValueKind.Object ? view : s_nothing;

    /// <summary>
    /// Reads and parses the file with each call. Clone copies the element out of the document,
    /// which using closes on return; without it the caller would get an element that throws when
    /// read.
    /// </summary>
    private JsonElement JsonOf(string file)
    {
        using var json = JsonDocument.Parse(File.ReadAllBytes(Path.Combine(root, file)));
        return json.RootElement.Clone();
    }

    private void CheckShop()
    {
        var expansions = set.Records.Extensions.Values.Where(e => e.VisibleInShop).OrderBy(e => e.Order).ToList();
        foreach (var hidden in expansions.Skip(s_packets.Length))
        {
            Report(set.SourceOf($"extension/{hidden.Id}.json")!, nameof(hidden.VisibleInShop),
                $"the shop has room for the packets of {s_packets.Length} expansions, and {s_packets.Length} come before this one by their Order");
        }
        var sold = new Dictionary<ShopEntryId, string>();
        foreach (var category in set.Records.ShopCategories.Values)
        {
            string file = set.SourceOf($"shopCategories/{category.Id}.json")!;
            for (int i = 0; i < category.Entries.Count; i++)
            {
                var article = category.Entries[i];
                if (!sold.TryAdd(article.Id, file))
                    Report(file, $"Entries[{i}].Id", $"there is another article {article.Id}, in {sold[article.Id]}");
                if (article is ShopEntry { Items.Count: 0 })
                    Report(file, $"Entries[{i}].Items", $"the article {article.Id} holds nothing: its Items are empty");
                if (article is ShopEntry { Price: < 1 } free)
                    Report(file, $"Entries[{i}].Price", $"the article {article.Id} costs {free.Price}; it needs a Price above 0");
                // 0 stands for no limit, so only numbers below it shut everyone out. For a god
                // both 0 and 2 are reported, since having him once is enough.
                if (article is ShopEntry { PurchaseLimit: < 0 })
                    Report(file, $"Entries[{i}].PurchaseLimit", "nobody could buy this; without a limit it can be bought again and again");
                else if (article is ShopEntry { PurchaseLimit: not 1 } again && again.Items.OfType<ShopGod>().FirstOrDefault() is { } god)
                    Report(file, $"Entries[{i}].PurchaseLimit", $"who has {god.God} could pay for him again; write \"PurchaseLimit\": 1");
            }
            // -1 means that no visible expansion has this category. Places from 3 on are passed
            // over, as the loop above has reported those expansions.
            int place = expansions.FindIndex(e => e.ShopCategory == category.Id);
            if (place >= 0 && place < s_packets.Length)
                CheckPackets(file, category, s_packets[place]);
            else if (place < 0 && !s_tabs.Contains(category.Id))
                TellUnseen(file, category.Id, s_tabs.Concat(expansions.Select(static e => e.ShopCategory)));
        }
        CheckBundles();
    }

    private void TellUnseen(string file, ShopCategoryId category, IEnumerable<ShopCategoryId> seen)
    {
        // A category that belongs to an expansion gets here only if that isn't visible, so the
        // report goes to the expansion's file. Otherwise the category's own id is one that no page
        // shows.
        if (set.Records.Extensions.Values.FirstOrDefault(e => e.ShopCategory == category) is { } expansion)
        {
            Report(set.SourceOf($"extension/{expansion.Id}.json")!, nameof(expansion.VisibleInShop),
                $"without \"{nameof(expansion.VisibleInShop)}\": true nobody sees what {file} sells");
        }
        else
        {
            Report(file, nameof(ShopCategory.Id), $"no page of the shop shows the category {category};"
                + $" there are {string.Join(", ", seen.Distinct().OrderBy(static c => c.Value))}");
        }
    }

    /// <summary>Nobody buys together what costs less one by one, nor one where several cost less.</summary>
    private void CheckBundles()
    {
        var articles = new List<Article>();
        foreach (var category in set.Records.ShopCategories.Values)
        {
            string file = set.SourceOf($"shopCategories/{category.Id}.json")!;
            for (int i = 0; i < category.Entries.Count; i++)
            {
                // An article for nothing would undercut all others, and one without items has no
                // cheapest[0] for FindDear. Those in broken are left out as well.
                if (category.Entries[i] is ShopEntry { Price: > 0, Items.Count: > 0 } entry && broken?.Contains(entry.Id) != true)
                    articles.Add(new(file, $"Entries[{i}].Price", entry));
            }
        }
        // Of these one can buy as many as one likes.
        var single = articles.FindAll(static a => a.Entry is { Items.Count: 1, PurchaseLimit: 0 } && Count(a.Entry.Items[0]).Count > 0);
        // Compares with everything on offer first. The loop then leaves out one offer at a time to
        // see which articles seem dear because of it alone; it walks over a copy, since single
        // loses entries on the way.
        var dear = FindDear(null);
        // Beside one that is far too cheap all others seem dear.
        foreach (var cheap in single.ToList())
        {
            var rest = FindDear(cheap);
            // Say one packet costs 100, three cost 280, and another single packet costs 10. Beside
            // the last both others are dear, at sums of 10 and 30; without it neither is, as three
            // for 100 each come to 300. So others holds two articles, and the one for 10 is told
            // in their place.
            var others = dear.FindAll(d => d.Article != cheap && !rest.Exists(r => r.Article == d.Article));
            if (others.Count == 0)
                continue;
            var (other, sum, _) = others.MaxBy(static o => o.Article.Entry.Price / (double)o.Sum);
            // If cheap makes several articles dear, the blame is on it; with just one, on
            // whichever of the two is further from the usual price.
            bool isStranger = others.Count > 1 || Strangeness(cheap.Entry) > Strangeness(other.Entry);
            // Leaves cheap alone unless the other costs at least twice the sum and cheap itself is
            // off by STRANGE, which as a natural logarithm is a factor of about 2.7.
            if (other.Entry.Price < 2 * sum || Strangeness(cheap.Entry) < STRANGE || !isStranger)
                continue;
            Doubt(cheap.File, cheap.Place, $"the article {cheap.Entry.Id} costs {cheap.Entry.Price}, far less than others with the same,"
                + $" such as {other.Entry.Id} for {other.Entry.Price}, in {other.File}");
            // From here on cheap is no offer any more, and rest no longer holds the articles that
            // seemed dear because of it.
            single.Remove(cheap);
            dear = rest;
        }
        foreach (var (article, sum, cheaper) in dear)
        {
            Doubt(article.File, article.Place, $"the article {article.Entry.Id} costs {article.Entry.Price},"
                + $" and as much or more can be had for {sum}, in {cheaper}");
        }

        // How far the price of one piece is from what such things usually cost.
        double Strangeness(ShopEntry entry)
        {
            var usual = single.FindAll(s => s.Entry.Items[0].GetType() == entry.Items[0].GetType()).ConvertAll(static s => PriceOfOne(s.Entry));
            usual.Sort();
            // The usual price is the median, the upper of the middle two for an even number, so
            // one odd price hardly moves it. The logarithm treats half and double alike: both come
            // to 0.69.
            return usual.Count == 0 ? 0 : Math.Abs(Math.Log(PriceOfOne(entry) / usual[usual.Count / 2]));
        }

        // Three packets for 280 make 93.3 apiece. Max avoids a division by zero for items that
        // Count gives 0.
        static double PriceOfOne(ShopEntry entry) => entry.Price / (double)Math.Max(1, entry.Items.Sum(static i => Count(i).Count));

        // Articles whose items can be bought one by one for less, the sum of these, and where the first of them is sold.
        List<(Article Article, long Sum, string Cheaper)> FindDear(Article? without)
        {
            var found = new List<(Article, long, string)>();
            foreach (var article in articles)
            {
                var offers = single.FindAll(s => s != article && s != without);
                var cheapest = article.Entry.Items.ConvertAll(i => FindCheapest(i, offers));
                // An item that nobody sells alone comes in at int.MaxValue, which keeps its bundle
                // from seeming dear. The sum is a long because two of these would overflow an int,
                // for which Sum throws.
                long sum = cheapest.Sum(static c => (long)c.Price);
                if (sum < article.Entry.Price)
                    found.Add((article, sum, cheapest[0].File));
            }
            return found;
        }

        static (int Price, string File) FindCheapest(com.corvane.zep.data.ShopItem item, List<Article> offers)
        {
            var (thing, wanted) = Count(item);
            // At least one whole price is due: a single packet out of an offer of three for 280
            // costs 280, and six cost 560.
            return offers.Select(static o => (Offer: o, Item: Count(o.Entry.Items[0]))).Where(o => o.Item.Thing.Equals(thing))
                .Select(o => (Price: (int)Math.Ceiling(Math.Max(1, wanted / (double)o.Item.Count) * o.Offer.Entry.Price), o.Offer.File))
                .DefaultIfEmpty((Price: int.MaxValue, File: "")).MinBy(static o => o.Price);
        }

        // Packets are the same thing by BoosterId, wheel tokens by their class alone. Other items
        // count 0 and so never get into single; a bundle with one of them finds no offer for it
        // and isn't told as dear.
        static (object Thing, int Count) Count(com.corvane.zep.data.ShopItem item) => item switch
        {
            ShopBooster b => (b.BoosterId, b.Quantity),
            ShopWheelToken t => (typeof(ShopWheelToken), t.Quantity),
            _ => (item, 0),
        };
    }

    /// <summary>What lies beyond a page's last place would stay new for ever, and without a picture there is nothing to look at.</summary>
    private void CheckAlbum()
    {
        // Names without folder and extension, from both folders; a folder that doesn't exist is
        // passed over. The kind of file makes no difference to the search.
        var pictures = new[] { "archives/offerings", "looks" }.Select(f => Path.Combine(root, f)).Where(Directory.Exists)
            .SelectMany(static f => Directory.EnumerateFiles(f, "*", SearchOption.AllDirectories)).Select(static f => Path.GetFileNameWithoutExtension(f)).ToHashSet();
        foreach (var page in set.Records.OfferingSheets.Values)
        {
            string file = set.SourceOf($"offeringSheets/{page.Id}.json")!;
            var first = page.Offerings.Select(o => set.Records.Offerings.GetValueOrDefault(o)?.Details).FirstOrDefault();
            // The first offering decides for the whole page; an empty page, or a first offering
            // that the records don't have, gets 10. As places count from 0, Offerings[room] is the
            // first one without a place.
            int room = first is QuennelOfferingDetailsData ? 2 : first is VideoOfferingDetailsData ? 8 : 10;
            if (page.Offerings.Count > room)
            {
                Report(file, $"{nameof(page.Offerings)}[{room}]",
                    $"nobody will see {page.Offerings[room]}: a page of these has room for {room}; begin another one, with an Id of its own");
            }
            if (first is PuzzlePieceOfferingDetailsData)
                Need(file, $"puzzle/puzzle_sheet_{page.Id}");
        }
        foreach (var offering in set.Records.Offerings.Values)
        {
            string[] needed = offering.Details switch
            {
                BackgroundOfferingDetailsData => [$"story/story_{offering.Id}"],
                BookOfferingDetailsData => [$"book/book_{offering.Id}", $"book/book_mini_{offering.Id}"],
                QuennelOfferingDetailsData => [$"puzzle/quennel_{offering.Id}"],
                VideoOfferingDetailsData => [$"video/video_{offering.Id}"],
                _ => [],
            };
            foreach (string picture in needed)
                Need(set.SourceOf($"offerings/{offering.Id}.json")!, picture);
        }

        void Need(string file, string picture)
        {
            // Just the last part is compared; the folder, as story in story/story_4, only tells
            // the author where to put the file.
            if (!pictures.Contains(Path.GetFileName(picture)))
                Report(file, "Id", $"the album needs the picture archives/offerings/{picture}.svg");
        }
    }

    /// <summary>
    /// File and Place together tell one article from another, so comparing two of these records
    /// shows whether they are the same article.
    /// </summary>
    private sealed record Article(string File, string Place, ShopEntry Entry);

    /// <summary>What can be bought only so often makes room for the next article.</summary>
    private void CheckPackets(string file, ShopCategory category, int room)
    {
        int lasting = 0;
        for (int i = 0; i < category.Entries.Count; i++)
        {
            // Asked before counting, so even a limited article is reported once the room is taken.
            // With room for 1, a limited article, an unlimited one and a third give a report at
            // index 2, and the walk ends there.
            if (lasting >= room)
            {
                Report(file, $"Entries[{i}]", $"nobody will see the article {category.Entries[i].Id}:"
                    + $" the page of packets has room for {room} of this category."
                    + $" There is more room in {set.SourceOf($"shopCategories/{ShopUI.PackCategoryId}.json")}");
                return;
            }
            if (category.Entries[i] is not ShopEntry { PurchaseLimit: > 0 })
                lasting++;
        }
    }

    /// <summary>What is only unusual.</summary>
    private void Doubt(string file, string place, string text) => m_problems.Add(new(file, place, text) { IsDoubt = true });

    private void Report(string file, string place, string text) => m_problems.Add(new(file, place, text));
}
