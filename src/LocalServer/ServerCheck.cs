/*
 * Compares the records of the game with what the server's code can do, and collects a
 * RecordProblem for each promise it can't keep. Run is the way in: it builds one instance, which
 * first works out which cards players can get, and then calls the checks one after the other. They
 * share nothing that changes but m_problems, to which they add through Report and Doubt, and Run
 * returns that list. The Find methods add nothing themselves: they give back a member and a text,
 * or null for no fault, and CheckQuest puts the place before the member. A set of gods that is
 * null means all of them throughout.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Decks;
using Corvane.ZEP.EvolutiveCards;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer;

/// <summary>Finds what records promise and this server can't keep: quests that nobody can finish, and rooms where nobody lives.</summary>
public sealed class ServerCheck
{
    // With all that can be saved.
    private const int MOST_POINTS = 20;

    /// <summary>
    /// Only named in the texts of problems, never opened, so it has to be changed by hand when the
    /// rooms move.
    /// </summary>
    private const string ROOMS_FILE = "src/LocalServer/Services/DungeonRoom.cs";

    private const string NO_ITEMS = "this pays nothing: its Items are empty";

    private readonly CardSet m_set;
    private readonly GameRecords m_records;
    private readonly CardUse m_use;
    /// <summary>
    /// m_given has the cards that come to a player by a rule or by name, whatever his god is.
    /// m_held has these as well, and those that he can own. Fits asks the first, Held and
    /// FindWrongCard the second.
    /// </summary>
    private readonly HashSet<CardDataId> m_held, m_given;
    /// <summary>
    /// In the order of the checks. LessonCheck adds to it directly, and Run hands out this very
    /// list.
    /// </summary>
    private readonly List<RecordProblem> m_problems = [];

    private ServerCheck(CardSet set)
    {
        m_set = set;
        m_records = set.Records;
        m_use = new(set);
        // GivenBy answers null for a rule that names no card, and OfType drops these. This has to
        // be filled before m_held, which starts with a copy of it.
        m_given = [.. CardSetCheck.NamedCards, .. set.Rules.Values.SelectMany(r => r).Select(GivenBy).OfType<CardDataId>()];
        // A card without an ExtensionId is held only if something gives it or if it is a level of
        // an evolutive card; otherwise a quest that asks for it is reported.
        m_held = [.. m_given, .. m_records.Cards.Values.Where(c => c.ExtensionId != 0).Select(c => c.Id),
            .. m_records.EvolutiveCards.Values.SelectMany(c => c.Levels).Select(l => l.RelatedCardId)];
    }

    /// <summary>The hidden cards of the house rules, with their rooms.</summary>
    public static IEnumerable<(DungeonRoomId Room, CardDataId Rule)> HouseRules => DungeonRoom.All.Select(static r => (r.Key, r.Value.Rule));

    /// <summary>The places that are the home of a god or of a room.</summary>
    public static IEnumerable<string> Homes
        => Enum.GetValues<God>().Select(Scenery.HomeOf).Concat(DungeonRoom.All.Values.Select(static r => r.Place));

    /// <param name="set">The records of the game.</param>
    /// <param name="events">Quests that only the server has, with their files.</param>
    /// <param name="lessons">The folder with the lessons; null for none.</param>
    public static List<RecordProblem> Run(CardSet set, IEnumerable<(string File, QuestData Quest)> events, string? lessons = null)
    {
        var check = new ServerCheck(set);
        // The server's own quests stand behind those of the records, so both go through the same
        // checks. SourceOf turns a record's key into the file that a problem names.
        List<(string File, QuestData Quest)> quests =
            [.. set.Records.Quests.Values.Select(q => (set.SourceOf($"quests/{q.Id}.json")!, q)), .. events];
        // It gets Report as a delegate, so what it finds lands in the same list, before all that
        // follows.
        GiftCheck.Run(set, check.m_use, quests, check.Report);
        // Gets the disabled quests too, unlike CheckQuest below, because a prize of the cup that
        // is disabled is itself a fault.
        check.CheckPrizes(quests);
        check.CheckPools();
        foreach (var (file, quest) in quests)
        {
            if (!quest.Disabled)
                check.CheckQuest(file, quest);
        }
        // The limit itself passes: a card for 20 is accepted, one for 21 is reported.
        foreach (var card in set.Records.Cards.Values.Where(c => c.CostAP > MOST_POINTS))
        {
            check.Report(set.SourceOf($"cards/{card.Id}.json")!, nameof(card.CostAP), $"costs {card.CostAP},"
                + $" and nobody ever has more than {new FightOptions().MaxActionPoints} action points and a few in reserve");
        }
        foreach (var dungeon in set.Records.Dungeons.Values)
            check.CheckRooms(set.SourceOf($"dungeons/{dungeon.Id}.json")!, dungeon);
        check.CheckFirstDecks();
        foreach (var season in set.Records.Seasons.Values)
            check.CheckSeason(set.SourceOf($"seasons/{season.Id}.json")!, season);
        check.CheckCalendar();
        // Directory.Exists is false for null and for a folder that isn't there, so in both cases
        // the lessons are left out without a word.
        if (Directory.Exists(lessons))
            new LessonCheck(set.Records, check.m_given, check.m_problems.Add).CheckAll(lessons);
        return check.m_problems;
    }

    /// <summary>
    /// Only Give and Fuse can bring a card. A constant is taken as the card's number, and a
    /// negative one becomes 0, since a cast to uint alone would make a huge number of it. A filter
    /// counts only if it names one card; other values name none, and the answer is null.
    /// </summary>
    private static CardDataId? GivenBy(CardRule rule) => rule.Do is not (RuleEffect.Give or RuleEffect.Fuse) ? null : rule.Value switch
    {
        ConstIntegerValue v => (uint)Math.Max(v.Value, 0),
        SpecificSummonCardFilter f => f.CardDataId,
        _ => null,
    };

    /// <summary>
    /// Each room gets the first fault of the chain below and no more, since each step needs the one
    /// before: without a room there is no deck to look for, and without a deck nothing to say about
    /// its flags. The cards for sale are checked apart from that.
    /// </summary>
    private void CheckRooms(string file, DungeonConfigData dungeon)
    {
        // A dungeon with fewer rooms is checked as far as it goes, which the Math.Min below sees
        // to; one with five has only the first three checked here.
        const int ROOMS = 3;
        // Who has written more of them is told so already.
        for (int i = 0; i < Math.Min(dungeon.Rooms.Count, ROOMS); i++)
        {
            CheckCards(file, $"Rooms[{i}].{nameof(DungeonRoomData.TradingCards)}", dungeon.Rooms[i].TradingCards);
            var id = dungeon.Rooms[i].RoomId;
            string place = $"Rooms[{i}].RoomId";
            if (!DungeonRoom.All.TryGetValue(id, out var room))
            {
                Report(file, place, $"nobody lives in room {id}: it needs a line in {ROOMS_FILE},"
                    + $" which has {string.Join(", ", DungeonRoom.All.Keys)}");
            }
            else if (m_records.DeckPresets.Values.FirstOrDefault(d => d.Name == room.Deck) is not { } deck)
            {
                // A deck's file is mostly called like its key, and keeps that name when the key gets another one.
                string? renamed = m_records.DeckPresets.Keys.Select(d => m_set.SourceOf($"deckPresets/{d}.json")!)
                    .FirstOrDefault(f => room.Deck.Equals(KeyOf(f), StringComparison.OrdinalIgnoreCase));
                // If a deck's file is named like the missing key, its Name was probably changed,
                // so the problem goes to that file. Otherwise it stays with the dungeon that has
                // the room.
                Report(renamed ?? file, renamed == null ? place : nameof(deck.Name),
                    $"{ROOMS_FILE} asks for the deck {room.Deck}, with which {room.Boss} fights in room {id}, and no deck has this Name;"
                    + $" give it to {(renamed == null ? "his file in decks/" : "this one")}, or write the new one there");
            }
            // A boss may play the deck with which his players begin.
            else if (deck.Selectable && !CardUse.IsOwn(deck) && IsPlayed(deck.God))
            {
                // Told at the deck and not at the dungeon, because the flag to take away stands in
                // the deck's file.
                Report(m_set.SourceOf($"deckPresets/{deck.Id}.json")!, nameof(deck.Selectable), $"players of {deck.God} would begin"
                    + $" with this deck, which belongs to the boss of room {id}; take \"Selectable\" away");
            }
            else if (!m_records.Cards.ContainsKey(room.Rule))
            {
                Report(file, place, $"{ROOMS_FILE} asks for the card {room.Rule} as the house rule of room {id}, and no card has this Id;"
                    + " give it to the rule's file in cards/, or write the new one there");
            }
        }

        // Makes a deck's key from its file name: "decks/dark-king.json" gives
        // "DECK_NAME_dark_king". The caller ignores case, so this also matches
        // "DECK_NAME_DARK_KING".
        static string KeyOf(string deck) => $"DECK_NAME_{Path.GetFileNameWithoutExtension(deck).Replace('-', '_')}";
    }

    /// <summary>A god has one deck with which his players begin; residents choose among the gods by them.</summary>
    private void CheckFirstDecks()
    {
        // The decks that rooms ask for. They are left out of the next line unless IsOwn holds for
        // them, because CheckRooms already tells when such a deck is Selectable.
        var bosses = DungeonRoom.All.Values.Select(static r => r.Deck).ToHashSet();
        var decks = m_records.DeckPresets.Values.Where(d => IsPlayed(d.God) && (CardUse.IsOwn(d) || !bosses.Contains(d.Name!)));
        foreach (var same in decks.GroupBy(static d => d.God))
        {
            // Without a first deck there is nothing with which the god's others could clash.
            if (CardUse.FindFirst(m_set, same) is not { } first)
                continue;
            // Either flag is enough to make a second deck a rival of the first one.
            foreach (var deck in same.Where(d => d != first && (d.Selectable || d.UnlockedDeck)))
            {
                // A problem has one place, so with both flags set it points to Selectable, while
                // the text names both and one edit is enough.
                string member = deck.Selectable ? "Selectable" : "UnlockedDeck";
                string members = deck is { Selectable: true, UnlockedDeck: true } ? "\"Selectable\" and \"UnlockedDeck\"" : $"\"{member}\"";
                Report(SourceOf(deck), member, $"{same.Key} has a deck to begin with already, {SourceOf(first)}; take {members} away here");
            }
        }

        string SourceOf(DeckPresetData deck) => m_set.SourceOf($"deckPresets/{deck.Id}.json")!;
    }

    /// <summary>
    /// Looks at the rewards for ranks, then at those for places, and last at the seasons for which
    /// they are paid. That comes last because it may return early.
    /// </summary>
    private void CheckSeason(string file, SeasonConfigData season)
    {
        var ranks = season.RankRewards;
        for (int i = 0; i < ranks.Count; i++)
        {
            string place = $"{nameof(season.RankRewards)}[{i}]";
            int level = ranks[i].Level;
            Report(level is < 1 or > RankService.LAST_RANK, file, $"{place}.Level",
                $"nobody reaches the Level {level}; there are 1 to {RankService.LAST_RANK}");
            // FindIndex gives the first entry with this level, so only repetitions are told. With
            // the levels 1, 2, 1 the third entry finds index 0, which is below 2; the first one
            // finds itself.
            Report(ranks.FindIndex(r => r.Level == level) < i, file, $"{place}.Level",
                $"the Level {level} stands above already; all that it pays belongs into its Items there");
            Report(ranks[i].Items.Count == 0, file, $"{place}.Items", NO_ITEMS);
        }
        CheckPlaces(file, season.RankingRewards);
        // A range that ends before it begins holds no season, so comparing it with others would
        // mean nothing.
        if (season.MaxSeason.Value < season.MinSeason.Value)
        {
            Report(file, nameof(season.MaxSeason),
                $"MaxSeason, {season.MaxSeason}, is below MinSeason, {season.MinSeason}, so these rewards are for no season");
            return;
        }
        // Only the records before this one are looked at, so two that overlap are told once, at
        // the later one. Two ranges meet if each begins no later than the other ends: 1 to 5 and 5
        // to 8 share the season 5, while 1 to 4 and 5 to 8 share none.
        var other = m_records.Seasons.Values.TakeWhile(s => s != season)
            .FirstOrDefault(s => s.MinSeason.Value <= season.MaxSeason.Value && season.MinSeason.Value <= s.MaxSeason.Value);
        if (other != null)
        {
            Report(file, nameof(season.MinSeason), $"the seasons {season.MinSeason} to {season.MaxSeason} have rewards already,"
                + $" {other.MinSeason} to {other.MaxSeason} in the record {other.Id}, and only the first count");
        }
    }

    /// <summary>What is paid for the places on the ladder at a season's end.</summary>
    private void CheckPlaces(string file, List<SeasonRankingReward> places)
    {
        // Three passes: each entry by itself and against those above it, then neighbours as they
        // are written, then the gaps between all of them in the order of their places.
        for (int i = 0; i < places.Count; i++)
        {
            var (place, min, max) = (PlaceOf(i), places[i].MinRank, places[i].MaxRank);
            Report(places[i].Items.Count == 0, file, $"{place}.Items", NO_ITEMS);
            Report(min < 1, file, $"{place}.MinRank", $"there is no place {min}; the first one is 1");
            // With a MinRank below 1 the line above has spoken already, so this one keeps quiet.
            Report(min > 0 && max < min, file, $"{place}.MaxRank", $"MaxRank, {max}, is below MinRank, {min}, so nobody gets this");
            // An entry that is upside down is left out, as it holds no place. With 1 to 3 above
            // and 3 to 10 here, place 3 is in both. Only the first clash of an entry is told.
            if (min <= max && places.Take(i).FirstOrDefault(p => p.MinRank <= max && min <= p.MaxRank) is { } paid)
            {
                Report(file, $"{place}.MinRank", $"the places {min} to {max} meet {paid.MinRank} to {paid.MaxRank} above,"
                    + " and who ends on both would be paid twice");
            }
        }
        for (int i = 1; i < places.Count; i++)
        {
            // Only entries that pay nothing but packets of the same booster can be compared by
            // number. Anything else, even one more item, is passed over.
            if (places[i - 1].Items is [BoosterRewardItemData better] && places[i].Items is [BoosterRewardItemData worse]
                && better.BoosterId == worse.BoosterId && better.Quantity < worse.Quantity)
            {
                // A doubt and no fault: 2 packets above 5 can be paid, it is merely odd.
                Doubt(file, $"{PlaceOf(i - 1)}.Items", $"the places from {places[i - 1].MinRank} get {better.Quantity} packets,"
                    + $" and those from {places[i].MinRank} {worse.Quantity}");
            }
        }
        // The highest place paid so far. Beginning with 0 makes a missing place 1 a gap like
        // others.
        int last = 0;
        // Sorted, so that a list written in another order shows no gaps that aren't there.
        foreach (var place in places.OrderBy(static p => p.MinRank))
        {
            if (place.MinRank > last + 1)
            {
                // After places up to 3, a MinRank of 5 leaves out "the place 4", and one of 8
                // leaves out "the places 4 to 7".
                string unpaid = place.MinRank == last + 2 ? "place" : $"places {last + 1} to";
                // The loop runs in sorted order, so IndexOf is needed to find where the entry
                // stands in the file.
                Doubt(file, $"{PlaceOf(places.IndexOf(place))}.MinRank", $"nobody is paid for the {unpaid} {place.MinRank - 1}");
            }
            // A range may lie within an earlier one: after 1 to 10 and 2 to 3 the last place is
            // still 10, and taking the newest MaxRank would invent a gap from 4.
            last = Math.Max(last, place.MaxRank);
        }

        static string PlaceOf(int index) => $"{nameof(SeasonConfigData.RankingRewards)}[{index}]";
    }

    /// <summary>Who plays in a season without rewards gets nothing for it, and the next season always comes.</summary>
    private void CheckCalendar()
    {
        // Rewards that reach this season are taken to last for good; those that end below it are
        // reported.
        const uint FAR = 1000;
        uint paid = 0;
        SeasonConfigData? last = null;
        // Ranges that are upside down are left out, as CheckSeason reports them and they pay for
        // no season.
        var seasons = m_records.Seasons.Values.Where(static s => s.MinSeason.Value <= s.MaxSeason.Value);
        foreach (var season in seasons.OrderBy(static s => s.MinSeason.Value))
        {
            // With rewards up to season 4 and the next ones from 7, the seasons 5 to 6 are told.
            // As paid begins with 0, a start after season 1 is told as well.
            Report(season.MinSeason.Value > paid + 1, m_set.SourceOf($"seasons/{season.Id}.json")!, nameof(season.MinSeason),
                $"the seasons {paid + 1} to {season.MinSeason.Value - 1} have no rewards");
            // Both change together, so that last is the record which reaches furthest, and the
            // problem below names its file. A range within an earlier one changes neither.
            if (season.MaxSeason.Value > paid)
                (last, paid) = (season, season.MaxSeason.Value);
        }
        // A set without quests isn't asked for seasons. If there are seasons but all are upside
        // down, last is null too, and nothing is said here because each has its own report.
        if (last == null && m_records.Seasons.Count == 0 && m_records.Quests.Count > 0)
            Report("seasons", "", $"nobody is paid for his rank: there is no {nameof(SeasonConfigData)}");
        else if (last != null && paid < FAR)
        {
            Report(m_set.SourceOf($"seasons/{last.Id}.json")!, nameof(last.MaxSeason), $"nobody is paid after the season {paid},"
                + $" and each month is one; the last rewards need a \"{nameof(last.MaxSeason)}\" that never comes, as 99999");
        }
    }

    /// <summary>The server pays for the cup by quests that it knows by their numbers.</summary>
    private void CheckPrizes(List<(string File, QuestData Quest)> quests)
    {
        // The index in this list is the number of wins, so the order of Prizes decides who gets
        // which quest.
        var prizes = TournamentService.Prizes;
        // Records without any quests are passed over, rather than blamed for each missing prize.
        for (int wins = 0; wins < prizes.Count && m_records.Quests.Count > 0; wins++)
        {
            string winner = $"whoever wins {wins} of {TournamentService.ROUNDS} fights of the cup";
            if (!m_records.Quests.TryGetValue(prizes[wins], out var prize))
            {
                Report("quests", "", $"there is no quest {prizes[wins]}, which pays {winner}: the server knows it by that number,"
                    + $" so a file here needs \"Id\": {prizes[wins]}, a {nameof(NullQuestTrigger)} and Rewards");
            }
            else if (prize.Disabled)
                Report(m_set.SourceOf($"quests/{prize.Id}.json")!, nameof(prize.Disabled), $"this quest pays {winner}, so it has to stay");
            else if (prize.Trigger is not NullQuestTrigger)
            {
                Report(m_set.SourceOf($"quests/{prize.Id}.json")!, nameof(prize.Trigger),
                    $"this quest pays {winner}, so it needs a {nameof(NullQuestTrigger)}, or others would get it as well");
            }
        }
        // The other way round: quests that wait to be given, though the server gives them to
        // nobody. Other types than Once are left out, because CheckQuest reports them for the same
        // trigger and they would be told twice.
        var given = quests.Where(static q => q.Quest is { Disabled: false, Type: QuestType.Once, Trigger: NullQuestTrigger });
        foreach (var (file, quest) in given.Where(q => !prizes.Contains(q.Quest.Id)))
        {
            Report(file, nameof(quest.Trigger), $"{nameof(NullQuestTrigger)} never comes,"
                + $" and the server gives only the prizes of the cup, {prizes[0]} to {prizes[^1]}");
        }
    }

    /// <summary>A draft goes from pool to pool. Where too few cards fit, others come in their place.</summary>
    private void CheckPools()
    {
        string file = m_set.SourceOf("config/CardPoolConfiguration.json")!;
        var pools = m_records.CardPoolConfiguration.CardPools;
        // A single deck may have a card too many, and so may the number of all; both are told elsewhere.
        int size = m_records.DeckPresets.Values.CountBy(static d => d.TradingCardIds.Count).OrderByDescending(static c => c.Value)
            .Select(static c => c.Key).FirstOrDefault(m_records.DeckConfiguration.MaxCardPerDeck);
        // The cards picked before the pool at hand. A pool's own number is added only after it was
        // tested against this sum.
        int drawn = 0;
        for (int i = 0; i < pools.Count; i++)
        {
            string place = $"{nameof(CardPoolConfigData.CardPools)}[{i}]";
            int count = pools[i].Quantity;
            Report(count < 1, file, $"{place}.Quantity", $"nobody picks from a pool of {count} cards");
            // True only for the first pool behind a full deck. For a deck of 30 and pools of 10,
            // 20, 5 and 5, the third one finds 30 drawn and 10 before its neighbour, and is told.
            // The fourth finds 35 and 30, and is not.
            bool isFirstTooMany = i > 0 && drawn >= size && drawn - pools[i - 1].Quantity < size;
            Report(count > 0 && isFirstTooMany, file, place, $"a deck is full before this pool: those above have {drawn} cards already");
            drawn += count;
            bool isLast = i == pools.Count - 1;
            // The sum is known only at the last pool. If some pool has no valid Quantity, that was
            // told above, and the sum would mislead.
            Report(isLast && drawn < size && pools.TrueForAll(static p => p.Quantity > 0), file, $"{place}.Quantity",
                $"a deck has {size} cards, and all pools together give {drawn}");
            CheckCriteria(file, place, pools[i]);
        }
    }

    private void CheckCriteria(string file, string place, CardPool pool)
    {
        // The god with the fewest fitting cards decides, since his players must fill the pool too.
        // If no god can be played, int.MaxValue makes sure that nothing is reported.
        int fewest = m_records.Gods.Keys.Where(IsPlayed).Select(CountFitting).DefaultIfEmpty(int.MaxValue).Min();
        if (fewest >= pool.Quantity)
            return;
        // Too few cards fit, so look for the plain cause first: a criterion with an empty list. It
        // is told in place of the general text further down, as that would only repeat its result.
        for (int i = 0; i < pool.Criteria.Count; i++)
        {
            string? empty = pool.Criteria[i] switch
            {
                CardTypeCardPoolCriteria { CardTypes.Count: 0 } => nameof(CardTypeCardPoolCriteria.CardTypes),
                RarityCardPoolCriteria { Rarities.Count: 0 } => nameof(RarityCardPoolCriteria.Rarities),
                _ => null,
            };
            if (empty != null)
            {
                Report(file, $"{place}.Criteria[{i}].{empty}", "this lists what may be drawn, and lists nothing");
                return;
            }
        }
        Report(file, $"{place}.Criteria",
            $"players pick {pool.Quantity} cards from this pool, and only {fewest} of some god meet its criteria");

        // Counts copies and not cards: two cards of which a deck takes 3 and one of which it takes
        // 1 make 7. Cards of no god count for each god.
        int CountFitting(God god) => m_records.Cards.Values
            .Where(c => c.GodType == god || c.GodType == God.None)
            .Where(c => m_use.Catalogue.IsDrawn(c) && pool.Criteria.TrueForAll(r => DraftOffers.Meets(c, r)))
            .Sum(c => m_records.DeckConfiguration.GetMaxPerDeck(c.Rarity));
    }

    /// <summary>
    /// A trigger that never comes or isn't counted ends the check, since nothing else about such a
    /// quest matters then. Otherwise the checks go on after a fault, and one quest can get several
    /// problems.
    /// </summary>
    private void CheckQuest(string file, QuestData quest)
    {
        var trigger = quest.Trigger;
        if (trigger is NullQuestTrigger)
        {
            Report(quest.Type != QuestType.Once, file, "Trigger", "NullQuestTrigger never comes, so the quest can't be done;"
                + " only prizes that the server gives have it, with \"Type\": 1");
            return;
        }
        // Decides further down whether conditions on fights make sense for this trigger at all.
        var kind = QuestCounting.FindKind(trigger);
        if (kind == QuestKind.Unknown)
        {
            Report(file, "Trigger", $"the server doesn't count {trigger.GetType().Name}, so nobody can finish the quest;"
                + " ./dev tables quest-triggers has those that it counts");
            return;
        }
        // The index of the condition that leaves no fight over, or below 0 if there is none. 0 is
        // a case of its own: no condition stands above it, so it clashes with the trigger itself.
        int excluded = QuestFights.FindExcluded(trigger);
        // When no fight is left, no gods are either, so null is used and the checks below judge by
        // the cards of all gods.
        var gods = excluded < 0 ? QuestFights.GodsOf(trigger) : null;
        if (excluded == 0)
        {
            var fights = QuestFights.KindOf(trigger);
            Report(file, "Trigger.Conditions[0]",
                $"{trigger.GetType().Name} never comes in such a fight, only in those of the kind {(int?)fights} {fights}");
        }
        else if (excluded > 0)
        {
            Report(file, $"Trigger.Conditions[{excluded}]", "no fight meets this and the conditions above it;"
                + " write \"AnyConditionMayBeValid\": true where one of them is enough");
        }
        Report(trigger.Count < 1, file, "Trigger.Count", $"Count is {trigger.Count}; write how often it has to be done, 1 or more");
        for (int i = 0; i < trigger.Conditions.Count; i++)
        {
            // The chain tells one fault for each condition at most, and FindFault is asked only
            // about conditions that the server knows, in a quest about fights.
            var condition = trigger.Conditions[i];
            string place = $"Trigger.Conditions[{i}]", name = condition.GetType().Name;
            if (condition is UsingEachGodCondition)
            {
                // The word "or" belongs to the pattern and binds before &&, so the condition has
                // to be the only one for both triggers.
                bool isAlone = trigger is WinGameQuestTrigger or PlayGameQuestTrigger && trigger.Conditions.Count == 1;
                Report(!isAlone, file, place, $"{name} stands alone, in a WinGameQuestTrigger or PlayGameQuestTrigger");
            }
            else if (!QuestCounting.Knows(condition))
            {
                Report(file, place, $"the server never finds {name} met, so nobody can finish the quest;"
                    + " ./dev tables quest-conditions has those that it knows");
            }
            else if (kind != QuestKind.Fight)
                Report(file, place, $"{name} is about a fight, and {trigger.GetType().Name} isn't");
            else if (FindFault(condition, gods, trigger) is { } fault)
                Report(file, place + fault.Member, fault.Text);
        }
        // The trigger's own members are checked apart from its conditions, so a quest may have a
        // fault in both.
        if (FindFault(trigger, gods) is { } wrong)
            Report(file, "Trigger" + wrong.Member, wrong.Text);
        // Dates that don't exist are told elsewhere.
        bool hasDates = quest.EndDate.Year > 1 && quest.StartDate.Exists() && quest.EndDate.Exists();
        // A quest that ends in the moment in which it begins is told too. An EndDate in the year 1
        // means that none was given, and is not compared.
        if (hasDates && quest.EndDate.ToUtc() <= quest.StartDate.ToUtc())
            Report(file, "EndDate", "the quest ends before it begins");
        // Only the EndDate is looked at, though the text asks for both.
        Report(quest.Type == QuestType.Event && quest.EndDate.Year <= 1, file, "Type",
            "a quest of an event, \"Type\": 3, needs its StartDate and EndDate");
    }

    /// <summary>The room's page has so many places, and tells how many of these copies one has in per cent.</summary>
    private void CheckCards(string file, string place, List<TradingCardId> cards)
    {
        const int PLACES = 4, COPIES = 10;
        // A card that isn't in the records becomes null, and then the copies can't be counted.
        var known = cards.ConvertAll(m_use.Catalogue.GetCardData);
        if (known.Contains(null))
            return; // told with all references
        // A card that is listed twice is counted twice, and an empty list gives 0, which is
        // reported below.
        int copies = known.Sum(c => m_records.DeckConfiguration.GetMaxPerDeck(c!.Rarity));
        Report(cards.Count > PLACES, file, place, $"a room sells {PLACES} cards at most, and nobody would see the others");
        // Only told if the number of cards is right, as too many cards would mostly spoil the
        // number of copies as well.
        Report(cards.Count <= PLACES && copies != COPIES, file, place,
            $"a deck can hold {copies} of these cards, and a room needs {COPIES} so that one can have 100 % of it: three cards of which there are 3, and an ellundic one");
    }

    /// <param name="gods">Those with which its fights are fought; null for all.</param>
    private (string Member, string Text)? FindFault(QuestTrigger trigger, IReadOnlySet<int>? gods)
    {
        // The first case that fits wins, and a case whose condition isn't met falls through to
        // null. For infinite cards the level comes before the count, so a wrong level hides a
        // wrong count.
        switch (trigger)
        {
            case PlaySpecificCardQuestTrigger cards:
                return FindWrongCard(cards, gods);
            case PlaySummoningQuestTrigger summons:
                return FindWrongCreature(summons, gods);
            case PlayCardWithRarityQuestTrigger rare when !Held<CardData>(gods).Any(c => c.Rarity == rare.Rarity):
                return (".Rarity", $"{Name(gods)} can't have a card of the rarity {(int)rare.Rarity} {rare.Rarity}");
            case DestroyOvrinQuestTrigger relics when !(relics.Opponent || relics.Owned) || !(relics.Real || relics.Fake):
                return ("", "no relic counts: say whose, \"Opponent\" or \"Owned\", and which, \"Real\" or \"Fake\" or both");
            // Starts at 2, although ranks start at 1: a quest to reach the first rank is a fault
            // as well.
            case ReachSpecificPlayerLevelTrigger { Level: < 2 or > RankService.LAST_RANK } rank:
                return (".Level", $"there is no rank {rank.Level} to reach; ranks go from 1 to {RankService.LAST_RANK}");
            case ObtainInfiniteCardAtLevelQuestTrigger { Level: < 1 or > EvolutiveCardsHelper.NUM_LEVELS } card:
                return (".Level", $"infinite cards have no level {card.Level}, only 1 to {EvolutiveCardsHelper.NUM_LEVELS}");
            case ObtainInfiniteCardAtLevelQuestTrigger card when card.Count > m_records.EvolutiveCards.Count:
                return (".Count", $"there are only {m_records.EvolutiveCards.Count} infinite cards");
            default:
                return null;
        }
    }

    private (string Member, string Text)? FindWrongCard(PlaySpecificCardQuestTrigger trigger, IReadOnlySet<int>? gods)
    {
        var cards = trigger.CardId;
        if (cards.Count == 0)
            return (".CardId", "CardId lists the cards that count, and lists none");
        // Cards that aren't in the records are skipped here and below; only those that exist and
        // can't be got are told.
        int wrong = cards.FindIndex(c => m_records.Cards.ContainsKey(c) && !m_held.Contains(c));
        if (wrong >= 0)
            return ($".CardId[{wrong}]", $"no player can ever play the card {cards[wrong]}: it has no ExtensionId, and no card gives it");
        // One card that these gods can't have is enough for a fault, even if others in the list
        // would do.
        int foreign = cards.FindIndex(c => m_records.Cards.TryGetValue(c, out var card) && !Fits(card, gods));
        return foreign < 0 ? null : ($".CardId[{foreign}]",
            $"{Name(gods)} can't have the card {cards[foreign]}, which is one of {m_records.Cards[cards[foreign]].GodType}");
    }

    private (string Member, string Text)? FindWrongCreature(PlaySummoningQuestTrigger trigger, IReadOnlySet<int>? gods)
    {
        const string LEAST = nameof(BoundNumericValueFilterData.MinInclusive), MOST = nameof(BoundNumericValueFilterData.MaxInclusive);
        var family = trigger.Family;
        // None stands for any family here, so then all creatures that these gods can have remain.
        var fitting = Held<SummonCardData>(gods).Where(c => family == SummonFamily.None || c.Families.Contains(family)).ToList();
        if (fitting.Count == 0)
            return (".Family", $"{Name(gods)} can't have a creature of the family {(int)family} {family}");
        int least = QuestCounting.Bound(trigger.ActionPointFilter.MinInclusive, 0);
        int most = QuestCounting.Bound(trigger.ActionPointFilter.MaxInclusive, int.MaxValue);
        // Comes before the search for a creature, because with bounds upside down none could match
        // and the text would hide the cause. A minimum of 5 with a maximum of 0 is told here.
        if (most < least)
            return (".ActionPointFilter", $"{MOST} is {most}, less than {LEAST}, {least}; for {least} and more write \"{MOST}\": 99");
        // Searches only the creatures of the family, so family and cost have to meet in the same
        // card.
        return fitting.Exists(c => c.CostAP >= least && c.CostAP <= most) ? null
            : (".ActionPointFilter", $"no such creature costs {least} to {most}");
    }

    /// <summary>
    /// The arms are tried from top to bottom, so the one that finds a fault by its guard must stand
    /// before the general one of the same type. Conditions without an arm, and those whose guard
    /// isn't met, give null. A QuestCompleteCondition for a quest that isn't in the records gives
    /// null as well.
    /// </summary>
    private (string Member, string Text)? FindFault(AbstractCondition condition, IReadOnlySet<int>? gods, QuestTrigger trigger) => condition switch
    {
        GameTypeCondition { GameTypes.Count: 0 } => (".GameTypes", "GameTypes lists the fights that count, and lists none"),
        GameTypeCondition types when types.GameTypes.FindIndex(static t => !QuestFights.Counts(t)) is var wrong and >= 0 => ($".GameTypes[{wrong}]",
            $"no quest counts fights of the kind {(int)types.GameTypes[wrong]} {types.GameTypes[wrong]}; ./dev tables fights has those that count"),
        UsingGodCondition god when !IsPlayed(god.God) => (".God", $"players can't choose {(int)god.God} {god.God}"),
        UsingGodOrGodCondition two when !IsPlayed(two.God1) && !IsPlayed(two.God2) => ("", $"players can choose neither {two.God1} nor {two.God2}"),
        UsingXCard { Spell: false, Summon: false } => ("", "no card counts: say \"Spell\" or \"Summon\""),
        UsingXCard c => FindInDeck(c.Min, c.Max, gods, card => card switch
        {
            SpellCardData => c.Spell,
            SummonCardData => c.Summon,
            _ => false,
        }),
        UsingXFamilyCard c when !Held<SummonCardData>(gods).Any(s => s.Families.Contains(c.Family))
            => (".Family", $"{Name(gods)} can't have a creature of the family {(int)c.Family} {c.Family}"),
        UsingXFamilyCard c => FindInDeck(c.Min, c.Max, gods, card => card is SummonCardData s && s.Families.Contains(c.Family)),
        UsingXVariantCard c => FindInDeck(c.Min, c.Max, gods, card => m_use.Catalogue.GetCardVariant(card.Id)?.Id == c.CardVariantId),
        UsingXTurn t => FindOutside(t.Min, t.Max, (FightOutcome.SERIOUS_TURNS, new FightOptions().MaxTurns), "turns, and a fight takes"),
        WithOwnOvrinDestroyed lost => FindLost(lost, trigger),
        DraftCondition run => FindInRun("Matches", run.MinMatches, run.MaxMatches, DraftRules.FIGHTS)
            ?? FindInRun("Victories", run.MinVictories, run.MaxVictories, DraftRules.FIGHTS)
            ?? FindInRun("Defeats", run.MinDefeats, run.MaxDefeats, DraftRules.DEFEATS)
            ?? FindInRun("AllIns", run.MinAllIns, run.MaxAllIns, DraftRules.FIGHTS - DraftRules.LAST_PHASE * DraftRules.PHASE),
        QuestCompleteCondition other when m_records.Quests.GetValueOrDefault(other.QuestId)?.Type is not (null or QuestType.Once)
            => (".QuestId", $"the quest {other.QuestId} comes again, and nobody remembers who has done it; name one that is given once, with \"Type\": 1"),
        _ => null,
    };

    /// <summary>
    /// The pattern doesn't match null, so no fault stays no fault. Otherwise the kind is put behind
    /// the member: ".Max" and "Matches" make ".MaxMatches".
    /// </summary>
    private static (string Member, string Text)? FindInRun(string what, int min, int max, int most)
        => FindOutside(min, max, (0, most), "of them, and a run of the draft has") is var (member, text) ? (member + what, text) : null;

    private static (string Member, string Text)? FindLost(WithOwnOvrinDestroyed lost, QuestTrigger trigger)
    {
        // Half of the rows, rounded down, have true relics and the others fake ones: 6 rows would
        // give 3 and 3, and 5 rows 2 and 3.
        int rows = new FightOptions().Rows, trueOnes = rows / 2;
        // Tests for exactly this number; more than that is more than a player has, and FindIn
        // tells it below.
        if (trigger is WinGameQuestTrigger && lost.MinReal == trueOnes)
        {
            return (".MinReal", $"who has lost {trueOnes} true relics has lost the fight, and this quest wants a victory;"
                + $" write {trueOnes - 1} or less");
        }
        // The fake relics are looked at only if nothing is wrong with the true ones.
        return FindIn("Real", lost.MinReal, lost.MaxReal, trueOnes) ?? FindIn("Fake", lost.MinFake, lost.MaxFake, rows - trueOnes);

        static (string Member, string Text)? FindIn(string kind, int min, int max, int most)
        {
            var fault = FindOutside(min, max, (0, most), "such relics, and a player has");
            // Completes the member as FindInRun does: ".Min" and "Real" make ".MinReal".
            return fault == null ? null : (fault.Value.Member + kind, fault.Value.Text);
        }
    }

    /// <summary>
    /// The range comes from the decks that these gods can have, so the same numbers may be fine for
    /// one god and a fault for another.
    /// </summary>
    private (string Member, string Text)? FindInDeck(int min, int max, IReadOnlySet<int>? gods, Func<CardData, bool> counts)
        => FindOutside(min, max, m_use.CountInDeck(counts, gods), $"such cards, and a deck{(gods == null ? "" : $" of {Name(gods)}")} can hold");

    /// <param name="max">0 for none.</param>
    /// <param name="range">What fights can bring.</param>
    private static (string Member, string Text)? FindOutside(int min, int max, (int Least, int Most) range, string what)
    {
        // The order of the tests matters: a Max below Min is wrong whatever the range is, so it is
        // told first. A Max of 0 sets no limit and is never too small.
        if (max != 0 && max < min)
            return (".Max", $"Max, {max}, is below Min, {min}");
        if (min > range.Most)
            return (".Min", $"no fight meets this: it asks for {min} {what} {range.Least} to {range.Most}");
        // Reached only if Min can be met. With a range of 5 to 50, a Max of 3 is a fault, while 5
        // passes, because one value that fights can bring is enough.
        return max == 0 || max >= range.Least ? null
            : (".Max", $"no fight meets this: it asks for at most {max} {what} {range.Least} to {range.Most}");
    }

    private bool IsPlayed(God god) => m_use.IsPlayed(god);

    /// <summary>
    /// The type narrows the search, as SummonCardData does to creatures. Null for the gods lets
    /// each held card through, since in Fits a comparison of null with false counts as a yes.
    /// </summary>
    private IEnumerable<T> Held<T>(IReadOnlySet<int>? gods) where T : CardData
        => m_records.Cards.Values.OfType<T>().Where(c => m_held.Contains(c.Id) && Fits(c, gods));

    /// <summary>Whether one of these gods can have a card, in his deck or from another card.</summary>
    private bool Fits(CardData card, IReadOnlySet<int>? gods)
        => gods?.Contains((int)card.GodType) != false || card.GodType == God.None || m_given.Contains(card.Id);

    private static string Name(IReadOnlySet<int>? gods) => gods == null ? "players" : string.Join(" and ", gods.Select(static g => (God)g));

    private void Report(string file, string place, string text) => m_problems.Add(new(file, place, text));

    /// <summary>
    /// Goes into the same list as the faults, and only IsDoubt tells them apart.
    /// </summary>
    private void Doubt(string file, string place, string text) => m_problems.Add(new(file, place, text) { IsDoubt = true });

    /// <summary>
    /// The text is put together before the call even if there is no fault, so its parts must be
    /// computable in both cases. Where they need the fault, as with the entry found by a search,
    /// callers use an if and the other overload.
    /// </summary>
    private void Report(bool fault, string file, string place, string text)
    {
        if (fault)
            Report(file, place, text);
    }
}
