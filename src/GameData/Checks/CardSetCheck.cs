/*
 * Finds mistakes in a set of card records and gathers them in one shared list. The two Run
 * overloads that check a whole set build an instance, whose constructor starts the list with
 * unresolved references; CheckRecords adds what the records alone show, and the overload for a
 * CardSet goes on to rules, files and pictures. Problems are noted under record names such as
 * cards/12.json; the CardSet overload drops contested ones at the end and then puts in the
 * authors' file names. Many checks stay silent where another one tells the same mistake.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Rules;
using Corvane.ZEP.Targets;

namespace Corvane.ZEP.Checks;

/// <summary>
/// Proves a card set whole: every reference resolves, every deck is valid, every text and picture is there, every rule can be read.
/// </summary>
public sealed class CardSetCheck
{
    private const string NEEDED = "the game doesn't start without one", DECKS_FILE = "config/DeckConfiguration.json";
    private const string AMOUNT = "its reward needs a fixed amount";

    // Those that the client asks for as trading cards: the reserves of action points and of seeds.
    private static readonly TradingCardId[] s_reserves = [555, 1187];

    // Neither client nor server has a rule for these.
    private static readonly CastTarget[] s_emptyTargets = [(CastTarget)73, (CastTarget)111];

    // Creatures with one of these stay where they are.
    private static readonly SummonProperty[] s_still =
        [SummonProperty.Rooted, SummonProperty.Statue, SummonProperty.Stunned, SummonProperty.NoMovementPoints];

    /// <summary>
    /// The type that records in each folder below "customisations" must have. A folder that isn't
    /// listed here is not judged at all, so a new one needs an entry before its records are
    /// checked.
    /// </summary>
    private static readonly Dictionary<string, CustomisationType> s_customisations = new()
    {
        ["emotes"] = CustomisationType.ChatEmote, ["lines"] = CustomisationType.ChatDialog,
        ["pedestals"] = CustomisationType.Pedestal, ["trophies"] = CustomisationType.Trophy,
    };

    /// <summary>
    /// Each price with its member name, so that CheckPrices can run one test over four columns and
    /// still point at the right member.
    /// </summary>
    private static readonly (string Member, Func<CardPriceData, int> Price)[] s_prices =
    [
        (nameof(CardPriceData.NormalBuyingPrice), static p => p.NormalBuyingPrice),
        (nameof(CardPriceData.NormalSellingPrice), static p => p.NormalSellingPrice),
        (nameof(CardPriceData.FoilBuyingPrice), static p => p.FoilBuyingPrice),
        (nameof(CardPriceData.FoilSellingPrice), static p => p.FoilSellingPrice),
    ];

    private readonly GameRecords m_records;
    private readonly CardCatalogue m_cards;
    /// <summary>
    /// The checks append here, and RuleCheck is given this same list, so what it adds appears in
    /// the result as well. CheckTwice compares the length before and after its work, so entries
    /// must not be removed while the checks run.
    /// </summary>
    private readonly List<RecordProblem> m_problems;

    /// <summary>Cards that the game itself brings into a hand: prisms, the spells that two of them give, and the reserves.</summary>
    public static IReadOnlyList<CardDataId> NamedCards { get; } = [45, 190, 555, 589, 876, 1187, 1565, 1648];

    /// <summary>Whether all records are there. Otherwise what is missing may only be unreadable, which has been told.</summary>
    private readonly bool m_isWhole;

    /// <summary>Null for records without their authors' files.</summary>
    private readonly CardSet? m_set;

    private CardSetCheck(GameRecords records, CardSet? set = null)
    {
        m_records = records;
        m_set = set;
        // Without a set the left side is null, which is not false, so records alone count as
        // whole.
        m_isWhole = set?.IsWhole != false;
        m_cards = new(records);
        // Comes after m_isWhole is set, since the search for broken references depends on it. The
        // list it returns becomes the shared one.
        m_problems = RecordReferences.FindProblems(records, m_isWhole);
    }

    /// <summary>Checks a set that its authors keep; gives a line for each problem, none when all is well.</summary>
    /// <param name="hasText">Whether a text exists in every language; null to leave texts out.</param>
    /// <param name="hasPicture">Whether there is a picture "cards/NAME" or "summons/NAME"; null to leave pictures out.</param>
    public static List<RecordProblem> Run(CardSet set, Func<string, bool>? hasText = null, Func<string, bool>? hasPicture = null)
    {
        var check = new CardSetCheck(set.Records, set);
        check.CheckRecords(hasText);
        var lines = new RuleCheck(set.Records, check.m_cards, check.m_isWhole, check.m_problems);
        // The lookup of the card can't miss: CardSet keeps rules only for a card whose record it
        // has taken in.
        foreach (var (card, rules) in set.Rules)
            lines.Run(set.Records.Cards[card], rules);
        check.CheckFiles(set);
        if (hasPicture != null)
            check.CheckPictures(set, hasPicture);
        // Decks and texts of a number that two cards claim may belong to the other one.
        return [.. check.m_problems.Where(p => !set.IsContested(p.File)).Select(p => p with { File = check.Shown(p.File) })];
    }

    /// <summary>Checks records alone; problems bear the names of <see cref="GameRecords.All"/>.</summary>
    public static List<RecordProblem> Run(GameRecords records, Func<string, bool>? hasText = null)
    {
        // Without a set, Shown gives record names back unchanged. None of the folder patterns
        // match those, so the tests that judge a record by its folder or file name find nothing
        // here.
        var check = new CardSetCheck(records);
        check.CheckRecords(hasText);
        return check.m_problems;
    }

    /// <summary>Checks that a record which isn't one of the set names nothing that isn't there.</summary>
    public static List<RecordProblem> Run(CardSet set, string file, object record)
        => RecordReferences.FindProblems(set.Records, set.IsWhole, file, record, "");

    /// <summary>Whether players choose a god. One with whose deck they begin ought to be there, and his file is told where he isn't.</summary>
    public static bool IsForPlayers(GameRecords records, God god)
        => records.Gods.GetValueOrDefault(god)?.Availability == GodAvailability.AllUsers
            || records.DeckPresets.Values.Any(d => d.God == god && IsFirst(d));

    /// <summary>
    /// Both flags are needed: a deck that is only selectable, or only unlocked, is not one that
    /// players begin with. IsForPlayers, IsFurther and CheckChoice share this meaning.
    /// </summary>
    private static bool IsFirst(DeckPresetData deck) => deck is { Selectable: true, UnlockedDeck: true };

    /// <summary>The keys of all texts that screens ask for by the number or name of a record.</summary>
    public static IEnumerable<string> TextsOf(GameRecords records) => TextKeys.Of(records).Select(static t => t.Key);

    private void CheckRecords(Func<string, bool>? hasText)
    {
        // Runs even when some records couldn't be read, as it looks mainly at one card at a time.
        // The tests for price and family, which would blame a card for an unread file or a
        // half-read set, ask m_isWhole themselves.
        CheckCards();
        if (m_isWhole)
        {
            // These six look for what is absent, unlisted or out of proportion. With unread files
            // they would report records that do exist, so they wait until the set is whole.
            CheckNeeded();
            CheckPrices();
            CheckDecks();
            CheckCustomisations();
            CheckEvolutiveCards();
            CheckOfferings();
        }
        // Each kind has texts of its own.
        var misplaced = m_records.Customisations.Values.Where(IsMisplaced).Select(static c => $"customisation/{c.Id}.json").ToHashSet();
        // Texts of a customisation in the wrong folder are left out: once its type or folder is
        // put right, it may need other texts than the ones asked for now.
        var lacking = hasText == null ? [] : TextKeys.Of(m_records).Where(t => !hasText(t.Key) && !misplaced.Contains(t.File));
        // One problem for each file, however many of its texts are missing.
        foreach (var missing in lacking.GroupBy(static t => t.File, static t => t.Key))
        {
            string[] keys = [.. missing];
            // Three keys A, B and C give "the texts A, B and C are missing".
            string text = keys.Length == 1 ? $"the text {keys[0]} is missing"
                : $"the texts {string.Join(", ", keys[..^1])} and {keys[^1]} are missing";
            // TextKey carries the first missing key only; the others stand in the message.
            m_problems.Add(new(missing.Key, "", text) { TextKey = keys[0] });
        }
    }

    /// <summary>
    /// The message is built before fault is looked at, since arguments are evaluated first. Callers
    /// must therefore pass expressions that also work when nothing is wrong, or guard the call with
    /// an if, as CheckGod does before it reads choice[0].
    /// </summary>
    private void Report(bool fault, string file, string problem, string place = "", bool isDoubt = false)
    {
        if (fault)
            m_problems.Add(new(file, place, problem) { IsDoubt = isDoubt });
    }

    private void CheckCards()
    {
        // A lookup gives an empty group for an unknown key, so a card without any printing counts
        // 0 main ones and is reported instead of throwing.
        var printings = m_records.TradingCards.Values.ToLookup(c => c.DataId);
        foreach (var card in m_records.Cards.Values)
        {
            string file = $"cards/{card.Id}.json";
            Report(printings[card.Id].Count(c => c.IsMain) != 1, file, "needs one main trading card");
            Report(printings[card.Id].Count(c => c.IsFoil) > 1, file, "has several foil trading cards");
            Report(card.SecondaryTarget.Append(card.CastTarget).Any(s_emptyTargets.Contains), file,
                "has a target that no rule explains", nameof(card.CastTarget));
            // SecondaryTargetOption reads the first entry alone, so a second one would be ignored
            // without notice.
            Report(card.SecondaryTarget.Count > 1 || card.TargetsToHighlightOnCast.Count > 1, file,
                "SecondaryTarget and TargetsToHighlightOnCast list one target at most", nameof(card.SecondaryTarget));
            // Skipped when the set isn't whole, because the price list itself may be what couldn't
            // be read.
            Report(m_isWhole && !m_records.DeckConfiguration.CardPrices.Exists(p => p.Rarity == card.Rarity), file,
                $"has no price: there is none for {card.Rarity}", nameof(card.Rarity));
            // A token may cost -1 but not -2; any other card may cost 0 at the least.
            Report(card.CostAP < (card.IsToken ? -1 : 0), file, "costs less than nothing", nameof(card.CostAP));
            foreach (var (i, cost) in card.SecondaryCosts.Index())
            {
                string place = $"{nameof(card.SecondaryCosts)}[{i}]";
                Report(cost is CardCost { From: CardLocation.Nowhere or CardLocation.Playground }, file, "nobody can ever pay this; say where the cards come from, as \"From\": 1, the own hand", place);
                // A quantity of 0 or below counts as no cost. Kinds of cost other than these two
                // pass unchecked.
                Report(cost is CardCost { Quantity: < 1 } or ApReserveCost { Quantity: < 1 }, file, "this costs nothing; write \"Quantity\": 1", place);
            }
            CheckTarget(file, card);
            CheckChanges(file, card);
            if (card is SummonCardData summon)
            {
                // Life must be at least 1, while attack and movement may be 0.
                Report(summon.Life < 1, file, "needs life", nameof(summon.Life));
                Report(summon.Attack < 0, file, "has less than no attack", nameof(summon.Attack));
                Report(summon.MovementPoint < 0, file, "has less than no movement", nameof(summon.MovementPoint));
                CheckScale(file, summon);
                CheckFamilies(file, summon);
            }
        }
    }

    /// <summary>The gods' own families are called like them. In a copy of another god's card they are wrong.</summary>
    private void CheckFamilies(string file, SummonCardData card)
    {
        // The result can be ignored: for a god without a family of his name, own is left at the
        // enum's zero value, and the tests below compare it with None.
        _ = Enum.TryParse<SummonFamily>($"{card.GodType}", out var own);
        // The index of the first family that bears the name of another god, or -1. Families that
        // aren't named after a god don't count. A card of Grask with the families Grask and Yarrin
        // gives 1, and the problem points at Families[1].
        int foreign = card.GodType == God.None ? -1
            : card.Families.FindIndex(f => $"{f}" != $"{card.GodType}" && Enum.TryParse<God>($"{f}", out _));
        if (foreign < 0)
        {
            // The missing family is told only when no foreign one was found, because the message
            // about a foreign one names the right family as its remedy. One mistake thus gives one
            // problem.
            Report(own != SummonFamily.None && m_isWhole && !card.Families.Contains(own), file,
                $"is one of {card.GodType} and not of his family; add {(int)own}, {own}", nameof(card.Families), isDoubt: true);
        }
        else if (!IsMisplaced(card))
        {
            // Reached only when the card doesn't lie in another god's folder; CheckFiles tells
            // that case, and the wrong god would explain the wrong family.
            string remedy = own == SummonFamily.None ? "" : $"; {(int)own} is {own}";
            Report(true, file, $"this is the family of {card.Families[foreign]}, and the card one of {card.GodType}{remedy}",
                $"{nameof(card.Families)}[{foreign}]", isDoubt: true);
        }
    }

    /// <summary>What the game asks for by its number, or can't do without.</summary>
    private void CheckNeeded()
    {
        // There is no file to blame for an absent record, so the problem names the folder.
        foreach (var id in NamedCards.Where(id => m_cards.GetCardData(id) == null))
            Report(true, "cards", $"there is no card {id}; the game needs it");
        // The reserves are among NamedCards too, but those are looked up as card data and these as
        // printings. Either can be absent without the other.
        foreach (var id in s_reserves.Where(id => m_cards.GetTradingCard(id) == null))
            Report(true, "cards", $"there is no trading card {id}; the game needs it");
        Report(m_records.Gods.Count == 0, "gods", NEEDED);
        Report(m_records.ShopCategories.Count == 0, "shopCategories", NEEDED);
        Report(m_records.Dungeons.Count == 0, "dungeons", NEEDED);
        // Every value of OvrinType must appear on some relic card, so adding a value to the enum
        // makes this check ask for a card.
        var relics = m_records.Cards.Values.OfType<OvrinCardData>().Select(c => c.OvrinType).ToHashSet();
        foreach (var type in Enum.GetValues<OvrinType>().Where(t => !relics.Contains(t)))
            Report(true, "cards", $"there is no relic card of the type {type}");
    }

    /// <summary>Who gets more for a card than he pays for it never runs out of fragments.</summary>
    private void CheckPrices()
    {
        Report(m_records.DeckConfiguration.MaxDeck < 1, DECKS_FILE,
            "no player could keep a deck: this is how many one may have", nameof(DeckConfigData.MaxDeck));
        var prices = m_records.DeckConfiguration.CardPrices;
        var sorted = prices.OrderBy(static p => p.Rarity).ToList();
        foreach (var (member, price) in s_prices)
        {
            var all = sorted.ConvertAll(p => price(p));
            // Prices should not fall as rarity rises. This finds the first neighbouring pair where
            // they do, or -1; equal prices are fine. Later falls in the same column stay untold
            // until the first is mended.
            int fall = all.Zip(all.Skip(1)).ToList().FindIndex(static p => p.First > p.Second);
            if (fall < 0)
                continue;
            // The first one is too high where the others go on without it.
            bool isTooHigh = fall == 0 || all[fall - 1] <= all[fall + 1];
            // For 10, 500, 100, 400 the fall is at 1, and 10 to 100 rises without the 500, so the
            // 500 is told as too high. For 10, 100, 5, 400 it doesn't rise without the 100, so the
            // 5 is told as too low.
            var (at, other) = isTooHigh ? (fall, fall + 1) : (fall + 1, fall);
            // The columns were read in order of rarity, so IndexOf leads back to the entry's
            // position in the author's own list.
            Report(true, DECKS_FILE, $"this is {all[at]} for a card of the rarity {sorted[at].Rarity},"
                + $" and {all[other]} for the {(isTooHigh ? "rarer" : "commoner")} {sorted[other].Rarity}",
                $"{nameof(DeckConfigData.CardPrices)}[{prices.IndexOf(sorted[at])}].{member}", isDoubt: true);
        }
        // Goes through the unsorted list, so that i is the index the author sees.
        for (int i = 0; i < prices.Count; i++)
        {
            Tell(prices[i].NormalBuyingPrice, prices[i].NormalSellingPrice, nameof(CardPriceData.NormalBuyingPrice));
            Tell(prices[i].FoilBuyingPrice, prices[i].FoilSellingPrice, nameof(CardPriceData.FoilBuyingPrice));

            void Tell(int paid, int got, string member)
            {
                // For 100 paid and 120 got, each round of crafting and recycling would gain 20
                // fragments. The problem points at the buying price, whichever of the two is off.
                Report(got > paid, DECKS_FILE,
                    $"to make such a card costs {paid} fragments, and recycling it brings {got}; it must cost more than it brings",
                    $"{nameof(DeckConfigData.CardPrices)}[{i}].{member}");
            }
        }
    }

    /// <summary>A creature needs a free cell to stand on, an area any cell.</summary>
    private void CheckTarget(string file, CardData card)
    {
        // A spell may have any target except 0. The cell rules below concern creatures and areas
        // alone.
        Report(card is SpellCardData && card.CastTarget == 0, file,
            $"has no target; spells without one name the own god, {Name(CastTarget.AlliedGod)}", nameof(card.CastTarget));
        if (card is not (SummonCardData or AoeCardData))
            return;
        Predicate<CastTarget> isMeant = card is SummonCardData ? CastTargetTable.IsFreeCell : CastTargetTable.IsCell;
        // Collects all targets that the table accepts for this kind of card, both to test the card
        // and to list the valid choices in the message.
        var cells = Enum.GetValues<CastTarget>().Where(t => isMeant(t)).ToList();
        string kind = card is SummonCardData ? "a creature" : "an area";
        Report(!cells.Contains(card.CastTarget), file,
            $"{kind} needs a cell as its target: {string.Join(", ", cells.Select(Name))}", nameof(card.CastTarget));

        static string Name(CastTarget target) => $"{(int)target} {target}";
    }

    /// <summary>What a change costs players is made good when they recycle the card, which they can't with cards that come with a god.</summary>
    private void CheckChanges(string file, CardData card)
    {
        // Returns early for cards without changes, which spares them the search through all preset
        // decks below.
        if (card.VersionModifications.Count == 0)
            return;
        // A further deck that seems to be such a one is told itself.
        bool isBound = card.Exclusivity != ExclusivityType.None || (m_cards.PresetCards.Contains(card.Id) && m_records.DeckPresets.Values
            .Any(d => d.UnlockedDeck && !IsFurther(d) && d.TradingCardIds.Exists(c => m_cards.GetCardData(c)?.Id == card.Id)));
        // Each change is judged alone, so a card with three recyclable changes gets three
        // problems. A card that isn't bound may have either value.
        for (int i = 0; i < card.VersionModifications.Count; i++)
        {
            Report(isBound && card.VersionModifications[i].Recyclable, file,
                "nobody can recycle this card, so the change needs \"Recyclable\": false", $"{nameof(card.VersionModifications)}[{i}]");
        }
    }

    /// <summary>
    /// True when another deck of the same god is a starting deck under the god's standard name. The
    /// deck in question is then taken for an extra one, and its cards are not treated as bound
    /// because of it.
    /// </summary>
    private bool IsFurther(DeckPresetData deck)
        => m_records.DeckPresets.Values.Any(d => d != deck && d.God == deck.God && IsFirst(d) && IsNamedAfterGod(d));

    /// <summary>
    /// The whole string is put into capitals, not just the god: for Grask the name must be
    /// DECK_NAME_GRASK.
    /// </summary>
    private static bool IsNamedAfterGod(DeckPresetData deck) => deck.Name == $"DECK_NAME_{deck.God}".ToUpperInvariant();

    private void CheckPictures(CardSet set, Func<string, bool> hasPicture)
    {
        foreach (var card in m_records.Cards.Values)
        {
            // Pictures go by the author's file name, not by the card's number. SourceOf can't be
            // null here, as CardSet notes a source for each card it takes in.
            string file = $"cards/{card.Id}.json", name = Path.GetFileNameWithoutExtension(set.SourceOf(file)!);
            bool isDrawn = hasPicture($"cards/{name}"), lacksFigure = card is SummonCardData && !hasPicture($"summons/{name}");
            // A creature that lacks both pictures gets this one problem, which names both. The
            // next report covers a creature that has its card picture but none for the board, so a
            // card is told at most once.
            Report(!isDrawn, file, $"the card has no picture pictures/cards/{name}.svg"
                + (lacksFigure ? $", and none for the board, pictures/summons/{name}.svg" : ""));
            Report(isDrawn && lacksFigure, file, $"the creature has no picture for the board, pictures/summons/{name}.svg");
        }
    }

    /// <summary>A 0 too many is seen beside others that cost as much or less.</summary>
    private void CheckScale(string file, SummonCardData card)
    {
        const double FAR = 2.5;
        const int FEW = 5, SMALL = 10;
        // Creatures that cost 0 or less are measured against those that cost up to 1, as too few
        // others might be that cheap.
        int cost = Math.Max(card.CostAP, 1);
        var others = m_records.Cards.Values.OfType<SummonCardData>().Where(c => c != card && c.CostAP <= cost).ToList();
        // With fewer than five others the comparison would say little. The return also keeps Max
        // below from an empty list, on which it would throw.
        if (others.Count < FEW)
            return;
        Tell(nameof(card.Attack), static c => c.Attack);
        Tell(nameof(card.Life), static c => c.Life);
        Tell(nameof(card.MovementPoint), static c => c.MovementPoint);

        void Tell(string member, Func<SummonCardData, int> read)
        {
            int number = read(card), most = others.Max(read);
            // Both bounds must be passed. Where the others have 4 at most, 40 is above 10 and
            // above 4 * 2.5 = 10, so it is told; where they have 20, 50 still passes and 51
            // doesn't.
            Report(number > SMALL && number > most * FAR, file,
                $"{member} is {number}, and no other creature that costs {cost} or less has more than {most}", member, isDoubt: true);
        }
    }

    /// <summary>What only the files tell: that a god's card is everybody's, or that nobody has written what a spell does.</summary>
    private void CheckFiles(CardSet set)
    {
        foreach (var card in m_records.Cards.Values)
        {
            string file = $"cards/{card.Id}.json";
            // Null for a card outside the folders of gods, which may have any god.
            if (FolderOf(card) is { } god)
            {
                Report(card.GodType != god, file, $"lies among the cards of {god}"
                    + $" and is {(card.GodType == God.None ? "for every deck" : $"one of {card.GodType}")};"
                    + $" write \"GodType\": {(int)god}, or put it into another folder", nameof(card.GodType));
            }
            // Concerns creatures without movement that carry none of the properties in s_still.
            // Those that chance can't bring, with IsDropable false, are left alone.
            bool neverWalks = card is SummonCardData { MovementPoint: 0, IsDropable: true } still && !still.Properties.Exists(static p => s_still.Contains(p));
            Report(neverWalks, file,
                $"the creature never walks, and nothing tells players so; give it a {nameof(SummonCardData.MovementPoint)},"
                + $" or \"Properties\": [{(int)SummonProperty.Rooted}] and \"Capacities\": [\"{SummonProperty.Rooted}\"] if it is to stay",
                isDoubt: true);
            // A rules file that couldn't be read may be the very one that gives this card its use,
            // so these tests wait until all rules are known.
            if (set.HasAllRules)
                CheckUse(set, file, card);
            if (set.HasAllRules && card is SpellCardData)
                CheckGlow(file, card, set.Rules.GetValueOrDefault(card.Id, []));
            // Holds the members already told for this card. Add returns false the second time, so
            // three effects that are idle because of one wrong CastTarget give one problem.
            var told = new HashSet<string>(); // a wrong target leaves all effects idle
            for (int i = 0; i < card.Effects.Count; i++)
            {
                // The pattern matches only when something was found. An effect that is empty in
                // itself is told here, and FindUnused isn't asked about it any more.
                if (IdleCheck.FindEmpty(card.Effects[i], card) is var (place, text))
                    Report(true, file, text, $"{nameof(card.Effects)}[{i}]{place}");
                else if (set.HasAllRules && IdleCheck.FindUnused(card, i, set.Rules.GetValueOrDefault(card.Id, [])) is var (member, unused))
                    Report(told.Add(member), file, unused, member);
            }
        }
    }

    /// <summary>A card that nobody can get, one that does nothing, and a second target to which nothing happens.</summary>
    private void CheckUse(CardSet set, string file, CardData card)
    {
        var rules = set.Rules.GetValueOrDefault(card.Id, []);
        bool isNamed = NamedCards.Contains(card.Id);
        bool isForDecks = card is { IsDropable: true, IsToken: false } and not OvrinCardData;
        // A card outside any set is still within reach if the game names it or if a rule of any
        // card does. That is why the rules of the whole set are searched, and not just its own.
        bool isLost = isForDecks && card.ExtensionId == 0 && !isNamed && !set.Rules.Values.Any(l => l.Any(r => IdleCheck.Names(r, card.Id)));
        Report(isLost, file, $"nobody can get this card: it is in no set, and no other card brings it; write \"{nameof(card.ExtensionId)}\": 1",
            nameof(card.ExtensionId), isDoubt: true);
        // Spells must do something, and so must traps and glyphs that chance can bring. Areas of
        // other types may be empty.
        bool mustAct = card is SpellCardData or AoeCardData { AoeType: AoeType.Trap or AoeType.Glyph, IsDropable: true };
        if (mustAct && card.Effects.Count == 0 && rules.Count == 0 && !isNamed)
        {
            Report(true, file, $"the {(card is SpellCardData ? "spell" : "area")} does nothing: it has neither Effects nor rules,"
                + $" {Path.ChangeExtension(Shown(file), "rules.json")}");
            // Stops here, because a card that does nothing would otherwise also be told that its
            // second target is idle.
            return;
        }
        // The "or" belongs to the type pattern, so the count is asked of creatures and spells
        // alike.
        bool hasSecond = card is SummonCardData or SpellCardData && card.SecondaryTarget.Count > 0;
        bool isSecondIdle = hasSecond && !card.Effects.Exists(static e => IdleCheck.Names(e, "SecondaryTarget"))
            && !rules.Any(r => IdleCheck.TakesSecond(card, r));
        Report(isSecondIdle, file, "the player aims at a second target, and nothing happens to it;"
            + $" that takes a rule with the moment {RuleMoment.Played}"
            + (card is SummonCardData ? " and without filters" : " and Teleport, Guard or a value SecondaryTarget..."),
            nameof(card.SecondaryTarget));
    }

    /// <summary>A spell that reaches a row or a column shows which one before it is played, and not all creatures of the board.</summary>
    private void CheckGlow(string file, CardData card, IReadOnlyList<CardRule> rules)
    {
        // The distinct lines that the rules reach, leaving out rules that act on players or need
        // nobody. A rule that follows no row or column adds a null.
        CastTarget?[] lines = [.. rules.Where(static r => r.Do.Reach() != RuleReach.Players && !r.Do.Needs().HasFlag(RuleNeeds.Nobody)).Select(LineOf).Distinct()];
        // Matches when all counted rules agree on one row or column. A row rule beside a rule for
        // a single target gives AnyRow and null, two entries, so nothing is told; neither is it
        // for a spell without rules.
        if (lines is [{ } line] && !card.TargetsToHighlightOnCast.Contains(line))
        {
            Report(true, file, $"the spell reaches a whole {(line == CastTarget.AnyRow ? "row" : "column")}, which doesn't glow while the card is held over it;"
                + $" write \"{nameof(card.TargetsToHighlightOnCast)}\": [{(int)line}]", nameof(card.TargetsToHighlightOnCast));
        }

        CastTarget? LineOf(CardRule rule)
        {
            // A rule that doesn't say whom it affects falls back on the card's own target, which
            // counts when it is itself a row or a column.
            if (!IdleCheck.SaysWhom(rule))
                return card.CastTarget is CastTarget.AnyRow or CastTarget.AnyColumn ? card.CastTarget : null;
            // Filters that stop at the first one reached don't cover a whole line. A rule with
            // both kinds of filter counts as a row, since that is asked first.
            return rule.On.Any(static f => f is OnSameRowFilterData { FirstOnly: false }) ? CastTarget.AnyRow
                : rule.On.Any(static f => f is OnSameColumnFilterData { FirstOnly: false }) ? CastTarget.AnyColumn : null;
        }
    }

    /// <summary>The god whose cards it lies among; null for those of all gods.</summary>
    private God? FolderOf(CardData card)
        => Shown($"cards/{card.Id}.json").Split('/') is ["cards", var folder, _] && !char.IsDigit(folder[0])
            && Enum.TryParse<God>(folder, ignoreCase: true, out var god) ? god : null;

    /// <summary>Who has written a card into the folder of one god and given it to another one hears of that, and not of every deck that has it.</summary>
    private bool IsMisplaced(TradingCardId card) => m_cards.GetCardData(card) is { } data && IsMisplaced(data);

    /// <summary>
    /// False outside the folders of gods. A card for every deck that lies in a god's folder counts
    /// as misplaced as well.
    /// </summary>
    private bool IsMisplaced(CardData card) => FolderOf(card) is { } god && god != card.GodType;

    /// <summary>
    /// Of two different files exactly one is at fault, so a pair is told once although the loops
    /// meet it from both sides. With a set, the time of writing decides before the name; without
    /// one, the ordinal order of the record names does.
    /// </summary>
    private bool IsAtFault(string file, string other)
        => m_set?.IsAtFault(Shown(file), Shown(other)) ?? string.CompareOrdinal(file, other) > 0;

    /// <summary>
    /// Names without a source, such as a folder or any record when there is no set, come back as
    /// they are.
    /// </summary>
    private string Shown(string file) => m_set?.SourceOf(file) ?? file;

    private void CheckDecks()
    {
        // Broken limits are collected here first. Whether the decks or the limit is to blame shows
        // only after all decks have been seen, so TellLimits must follow the loop.
        var over = new List<(string Limit, int Value, RecordProblem Problem)>();
        foreach (var preset in m_records.DeckPresets.Values)
        {
            string file = $"deckPresets/{preset.Id}.json";
            CheckChoice(file, preset);
            Report(preset.God == God.None, file, "has no god");
            // When the whole deck turns out to be for the wrong god, its cards aren't checked one
            // by one. A deck without a god skips that question and has its cards checked.
            if (preset.God == God.None || IsOfItsGod(file, preset))
                CheckCardsOf(file, preset, over);
        }
        TellLimits(over);
        CheckCardBacks();
        foreach (var god in PlayableGods())
            CheckGod(god);
    }

    /// <summary>Players choose among decks by god and name.</summary>
    private void CheckChoice(string file, DeckPresetData preset)
    {
        var god = m_records.Gods.GetValueOrDefault(preset.God);
        // Without any god file CheckNeeded tells the lack once, so no deck is blamed for it here.
        bool isBarred = preset.Selectable && m_records.Gods.Count > 0 && god?.Availability != GodAvailability.AllUsers;
        // For a deck that players begin with, the god's file is told; for any other selectable
        // deck, the deck itself.
        if (isBarred && IsFirst(preset))
        {
            Report(true, $"gods/{preset.God}.json", $"players begin with a deck of {preset.God}, {Shown(file)},"
                + $" and {(god == null ? "he has no file" : "can't choose him")}; write \"Availability\": {(int)GodAvailability.AllUsers},"
                + " or take \"Selectable\" and \"UnlockedDeck\" away there", nameof(GodConfigData.Availability));
        }
        else
        {
            Report(isBarred, file,
                $"players can't choose {preset.God}, but would meet this deck everywhere; take \"Selectable\" away", nameof(preset.Selectable));
        }
        var same = m_records.DeckPresets.Values.FirstOrDefault(d => d != preset && d.God == preset.God && d.Name == preset.Name);
        // The loop meets both decks of a pair, and IsAtFault lets only one of them be told.
        Report(same != null && IsAtFault(file, $"deckPresets/{same.Id}.json"), file,
            $"{preset.God} has another deck of this name, so nobody could tell them apart", nameof(preset.Name));
    }

    /// <summary>Where the deck has the wrong god that is told, and not each of its cards.</summary>
    private bool IsOfItsGod(string file, DeckPresetData preset)
    {
        // Tells a deck in one god's folder that is for another god and has not a single card of
        // the folder's god. With even one such card, it is left to the tests that follow.
        if (Shown(file).Split('/') is ["decks", var folder, _] && Enum.TryParse<God>(folder, ignoreCase: true, out var owner)
            && owner != preset.God && !preset.TradingCardIds.Exists(c => m_cards.GetCardData(c)?.GodType == owner))
        {
            Report(true, file, $"lies among the decks of {owner} and is one of {preset.God}, god and cards;"
                + $" put it into the folder {preset.God.ToString().ToLowerInvariant()}, or give it cards of {owner}", nameof(preset.God));
        }
        // One entry for each different card that belongs to a god. Cards for every deck, unknown
        // cards and misplaced cards drop out, so they don't blur the picture.
        var gods = preset.TradingCardIds.Distinct().Where(c => !IsMisplaced(c)).Select(c => m_cards.GetCardData(c)?.GodType ?? God.None)
            .Where(static g => g != God.None).ToList();
        // Needs at least two entries, all of one god. Eight Yarrin cards in a deck for Grask lead
        // to a single problem and skip the check of each card; one stray card doesn't, and is told
        // by itself.
        if (gods is [var god, _, ..] && god != preset.God && gods.TrueForAll(g => g == god))
        {
            Report(true, file, $"the deck is for {preset.God}, but has cards of {god}; write \"God\": {(int)god}", nameof(preset.God));
            return false;
        }
        return true;
    }

    private void CheckCardsOf(string file, DeckPresetData preset, List<(string Limit, int Value, RecordProblem Problem)> over)
    {
        // Starts from an empty deck and adds the cards one by one, so that each is judged against
        // those before it, as if a player were building the deck.
        var deck = Deck.Preset(m_cards, preset.Id, preset.God, preset.Name, []);
        var told = new HashSet<TradingCardId>();
        for (int i = 0; i < preset.TradingCardIds.Count; i++)
        {
            var card = preset.TradingCardIds[i];
            // Must come before addCard: the question is whether there is room for one more.
            var verdict = DeckValidator.CanAddCard(card, deck);
            if (verdict == CardValidity.CardUnknown)
                continue; // told with all references
            deck.addCard(card);
            // A refused card is told at its first refusal, not for each further copy. DeckFull is
            // passed over, because the size is compared once after the loop.
            if (verdict is CardValidity.Valid or CardValidity.DeckFull || !told.Add(card))
                continue;
            if (verdict == CardValidity.InvalidGod && IsMisplaced(card))
                continue; // told with the card
            var problem = new RecordProblem(file, $"{nameof(preset.TradingCardIds)}[{i}]",
                $"the card {card} may not go in: {Explain(verdict, card, preset.God)}");
            // Only a refusal that comes from a configured limit yields a value here. It goes to
            // TellLimits, any other straight to the list.
            if (LimitOf(verdict, card) is var (limit, value))
                over.Add((limit, value, problem));
            else
                m_problems.Add(problem);
        }
        int size = preset.TradingCardIds.Count, right = m_cards.Configuration.MaxCardPerDeck;
        // The size is told only when no card was refused, since putting those right may change the
        // count anyway. Unknown cards don't count as refused, but they do count towards the size.
        if (told.Count == 0 && size != right)
        {
            over.Add((nameof(DeckConfigData.MaxCardPerDeck), right,
                new(file, nameof(preset.TradingCardIds), $"holds {size} cards, and a deck has {right}")));
        }
    }

    /// <summary>Fights show one back for each god.</summary>
    private void CheckCardBacks()
    {
        foreach (var back in m_records.CardBacks.Values)
        {
            // Only files in the folder "gods" that bear a god's name are judged; any other back
            // may be for any god.
            if (GodBeside(back) is { } god && god != back.ForGod)
            {
                Report(true, $"cardBacks/{back.Id}.json",
                    $"the back is named after {god} and is for {back.ForGod}; write \"ForGod\": {(int)god}", nameof(back.ForGod));
            }
        }
        // Backs that were just told for naming another god are left out, so they can't also be
        // told as a second back.
        var rightful = m_records.CardBacks.Values.Where(b => b.ForGod != God.None && (GodBeside(b) ?? b.ForGod) == b.ForGod);
        foreach (var same in rightful.GroupBy(static b => b.ForGod))
        {
            // The one that is named after him is his.
            var own = same.FirstOrDefault(b => GodBeside(b) != null)
                ?? same.First(b => same.All(o => o == b || !IsAtFault($"cardBacks/{b.Id}.json", $"cardBacks/{o.Id}.json")));
            // The one that is kept is the back named after the god or, without such a name, the
            // one that IsAtFault blames against no other. All the rest of the group are told.
            foreach (var further in same.Where(b => b != own))
            {
                Report(true, $"cardBacks/{further.Id}.json", $"{same.Key} has a card back already, {Shown($"cardBacks/{own.Id}.json")},"
                    + $" and fights show only one; take \"{nameof(own.ForGod)}\" away here", nameof(own.ForGod));
            }
        }
    }

    /// <summary>Who plays a god begins with a deck of his, and shows his card back.</summary>
    private void CheckGod(God god)
    {
        var decks = m_records.DeckPresets.Values.Where(d => d.God == god).ToList();
        var choice = decks.FindAll(static d => d.Selectable);
        if (choice.Count > 0)
        {
            // Selectable decks exist, but none of them is unlocked; the first is told on behalf of
            // all.
            Report(!choice.Exists(static d => d.UnlockedDeck), $"deckPresets/{choice[0].Id}.json",
                $"players begin with this deck of {god}, and could recycle it; write \"{nameof(DeckPresetData.UnlockedDeck)}\": true",
                nameof(DeckPresetData.Selectable));
        }
        else if (decks.Find(static d => d.UnlockedDeck || IsNamedAfterGod(d)) is { } unchosen)
        {
            // No deck can be chosen, but one is unlocked or bears the god's standard name, so that
            // is the likeliest one to be made selectable. Only when there is none of this kind is
            // the god's own file told.
            Report(true, $"deckPresets/{unchosen.Id}.json", $"{god} has no other deck to begin with; write \"Selectable\": true",
                nameof(DeckPresetData.UnlockedDeck));
        }
        else
            Report(true, $"gods/{god}.json", "has no preset deck to choose", nameof(DeckPresetData.UnlockedDeck));
        // A back that is merely named after the god counts too, because CheckCardBacks has told
        // its wrong ForGod already.
        Report(!m_records.CardBacks.Values.Any(b => b.ForGod == god || GodBeside(b) == god), $"gods/{god}.json", "has no card back");
    }

    /// <summary>Where many decks break the same limit, it is the limit that is wrong.</summary>
    private void TellLimits(List<(string Limit, int Value, RecordProblem Problem)> over)
    {
        const int MANY = 4;
        foreach (var same in over.GroupBy(static o => (o.Limit, o.Value)))
        {
            // Counts decks and not problems, as one deck can break the same limit with several
            // cards.
            string[] decks = [.. same.Select(static o => o.Problem.File).Distinct()];
            // Up to three decks are told one by one; from four on, the configuration gets a single
            // problem in their place.
            if (decks.Length < MANY)
                m_problems.AddRange(same.Select(static o => o.Problem));
            else
            {
                // The last part of a dotted limit is shown, so MaxCardOccurences with a rarity
                // appears as the rarity alone. The place of the problem keeps the full path.
                Report(true, DECKS_FILE, $"{same.Key.Limit.Split('.')[^1]} is {same.Key.Value},"
                    + $" and {decks.Length} decks don't keep to that, such as {Shown(decks[0])}", same.Key.Limit);
            }
        }
    }

    /// <summary>The member of the configuration that keeps a card out of a deck; null for another reason.</summary>
    private (string Limit, int Value)? LimitOf(CardValidity verdict, TradingCardId card) => verdict switch
    {
        CardValidity.MaxTradingCardCountReached when m_cards.GetCardData(card)!.Rarity is var rarity
            => ($"{nameof(DeckConfigData.MaxCardOccurences)}.{rarity}", m_cards.Configuration.GetMaxPerDeck(rarity)),
        CardValidity.MaxEllundicCardCountReached => (nameof(DeckConfigData.MaxEllundicCards), m_cards.Configuration.MaxEllundicCards),
        CardValidity.MaxEvolutiveCardCountReached => (nameof(DeckConfigData.MaxInfiniteCards), m_cards.Configuration.MaxInfiniteCards),
        CardValidity.MaxSpecificEvolutiveCardCountReached
            => (nameof(DeckConfigData.MaxInfiniteCardVersions), m_cards.Configuration.MaxInfiniteCardVersions),
        _ => null,
    };

    /// <summary>The god whose name the file of a card back has; null for any other.</summary>
    private God? GodBeside(CardBackData back)
        => Shown($"cardBacks/{back.Id}.json").Split('/') is ["gods", var file] && Enum.TryParse<God>(file.Split('.')[0], out var god) ? god : null;

    /// <summary>
    /// Quotes the limits from the same configuration as LimitOf, so message and grouping agree. A
    /// verdict without a sentence of its own appears by its enum name.
    /// </summary>
    private string Explain(CardValidity verdict, TradingCardId card, God god) => verdict switch
    {
        CardValidity.InvalidGod => $"it is one of {m_cards.GetCardData(card)?.GodType}, and the deck is for {god}",
        CardValidity.MaxTradingCardCountReached
            => $"there are {m_cards.Configuration.GetMaxPerDeck(m_cards.GetCardData(card)?.Rarity ?? 0)} copies already, and no deck may have more",
        CardValidity.MaxEllundicCardCountReached
            => $"there are {m_cards.Configuration.MaxEllundicCards} ellundic cards already, and no deck may have more",
        CardValidity.MaxEvolutiveCardCountReached
            => $"there are {m_cards.Configuration.MaxInfiniteCards} infinite cards already, and no deck may have more",
        CardValidity.MaxSpecificEvolutiveCardCountReached => "the deck has its infinite card already, maybe at another level",
        _ => verdict.ToString(),
    };

    private void CheckCustomisations()
    {
        Report(m_records.FastChatConfiguration.MessagesLimit.Treshold < 1, "config/FastChatConfiguration.json",
            "nobody could say anything: this is how many lines one may say in that time", "MessagesLimit.Treshold");
        // Turns false with any clash below. The slots of each god are checked only while it is
        // true, since a customisation in the wrong place leaves a gap elsewhere.
        bool isClear = true;
        foreach (var custom in m_records.Customisations.Values.Where(IsMisplaced))
        {
            isClear = false;
            // Both the second part of the path and the entry in s_customisations exist here,
            // because IsMisplaced has matched them.
            string file = $"customisation/{custom.Id}.json", folder = Shown(file).Split('/')[1];
            Report(true, file, $"lies among the {folder} and is a {custom.Type};"
                + $" write \"Type\": {(int)s_customisations[folder]}, or put it into another folder", nameof(custom.Type));
        }
        var lines = m_records.Customisations.Values.Where(static c => c.Unlock is ChatUnlockedByDefault);
        // Groups by god and slot, so a god's own line and everybody's line at one place don't
        // count as a clash.
        foreach (var same in lines.GroupBy(static c => (c.God, Slot: c.DefaultSlot())).Where(static g => g.Count() > 1))
        {
            isClear = false;
            // A group of three still gives one problem, and the next run tells the rest.
            var (fault, other) = FindAtFault(same);
            TellTaken(fault, other, same.Key.God, same.Key.Slot);
        }
        var looks = m_records.Customisations.Values.Where(static c => c.Unlock is UnlockedByDefault);
        foreach (var same in looks.GroupBy(static c => (c.God, c.Type)).Where(static g => g.Count() > 1))
        {
            var (fault, other) = FindAtFault(same);
            Report(true, fault, $"{(same.Key.God == God.None ? "everybody" : same.Key.God)} has a {same.Key.Type} from the start already,"
                + $" {other}, and only one is shown", nameof(CustomisationData.God));
        }
        // What is missing somewhere is so because two have the same place.
        if (!isClear)
            return;
        var defaults = new DefaultCustos(m_records.Customisations.Values);
        foreach (var god in PlayableGods())
        {
            // Starts with all slots empty and fills in the defaults, so that a slot without a
            // default is seen as empty instead of being absent.
            var slots = CustomisationSlots.AllSlotsDico(_ => CustomisationSlots.NO_CUSTO);
            foreach (var (slot, custo) in defaults.GetCustos(god))
                slots[slot] = custo;
            // Whatever isn't the empty mark counts as owned, so the verdict concerns the defaults
            // themselves and not a player's collection.
            var verdict = CustomisationSlots.CheckSlotsValidity(slots, id => id != CustomisationSlots.NO_CUSTO);
            if (verdict == SlotsValidity.Valid)
                continue;
            // All gods would miss what everybody should have.
            var empty = CustomisationSlots.DIALOG_SLOTS.Concat(CustomisationSlots.EMOTE_SLOTS)
                .Where(s => slots[s] == CustomisationSlots.NO_CUSTO).Select(PositionOf).ToList();
            // With no empty place in the quick chat the bare verdict is told; otherwise the
            // message lists the places and suggests the first.
            m_problems.Add(new("customisations", "", empty.Count == 0 ? $"the default customisations of {god} don't do: {verdict}"
                : $"nobody has anything at the place {string.Join(", ", empty)} of the quick chat: a line or mood needs"
                    + $" \"Unlock\": {{\"$type\": \"com.corvane.zep.data.ChatUnlockedByDefault\", \"DefaultPosition\": {empty[0]}}}"));
            // Ends at the first god that fails, whatever the verdict was.
            return;
        }
    }

    /// <summary>Of some with one place the file that is told, and another one as it is shown.</summary>
    private (string Fault, string Other) FindAtFault(IEnumerable<CustomisationData> same)
    {
        string[] files = [.. same.Select(static c => $"customisation/{c.Id}.json")];
        // The file that is at fault against all the others, which is the one written last when the
        // times differ.
        string fault = files.First(f => files.All(o => o == f || IsAtFault(f, o)));
        // Needs at least two files, or First would throw; both callers pass groups with more than
        // one.
        return (fault, Shown(files.First(f => f != fault)));
    }

    /// <summary>
    /// The folder decides, so a file straight below "customisations" or in a folder that isn't
    /// listed is not misplaced.
    /// </summary>
    private bool IsMisplaced(CustomisationData custom)
        => Shown($"customisation/{custom.Id}.json").Split('/') is ["customisations", var folder, _]
            && s_customisations.TryGetValue(folder, out var type) && type != custom.Type;

    private void TellTaken(string file, string other, God god, CustomisationSlotType slot)
    {
        // Only places of the same god count as taken, because the clash was found among those.
        var taken = m_records.Customisations.Values.Where(c => c.God == god && c.Unlock is ChatUnlockedByDefault)
            .Select(static c => c.DefaultSlot()).ToHashSet();
        // Suggests a free place of the same sort: a mood goes to the emote slots, a line to the
        // dialog slots.
        var places = CustomisationSlots.EMOTE_SLOTS.Contains(slot) ? CustomisationSlots.EMOTE_SLOTS : CustomisationSlots.DIALOG_SLOTS;
        // FirstOrDefault gives 0 when nothing is free, so the test below relies on real positions
        // being above 0.
        int free = places.Where(p => !taken.Contains(p)).Select(PositionOf).FirstOrDefault();
        string rest = free > 0 ? $"{free} is free" : "one more has to be won or bought, without Unlock";
        Report(true, file, $"the place {PositionOf(slot)} is taken by {other}; {rest}", "Unlock.DefaultPosition");
    }

    /// <summary>
    /// Turns a slot into the number that authors write: Chat0 becomes the number of TEXT_1, and the
    /// slot three further that number plus 3. Both enums must keep the same order without gaps.
    /// </summary>
    private static int PositionOf(CustomisationSlotType slot) => slot - CustomisationSlotType.Chat0 + (int)FastChatEntry.TEXT_1;

    private void CheckEvolutiveCards()
    {
        Report(m_records.EvolutiveCards.Count == 0, "evolutiveCards", NEEDED);
        Report(m_records.CardVariants.Count == 0, "cardVariants", NEEDED);
        foreach (var card in m_records.EvolutiveCards.Values)
        {
            string file = $"evolutiveCards/{card.Id}.json";
            Report(card.Levels.Count != EvolutiveCards.EvolutiveCardsHelper.NUM_LEVELS, file, $"has {card.Levels.Count} levels");
            // The index of the first level whose number doesn't fit its position, or -1. Levels
            // numbered 1, 3, 3 give 1, and the message asks for "Level": 2 there.
            int wrong = card.Levels.Select(static (l, i) => l.Level == i + 1).ToList().IndexOf(false);
            Report(wrong >= 0, file, $"these are the levels 1 to {card.Levels.Count} in their order, so this one needs \"Level\": {wrong + 1}",
                $"Levels[{wrong}].Level");
            for (int i = 1; i < card.Levels.Count; i++)
            {
                var form = card.Levels[i].RelatedCardId;
                // Staying the same or turning into something new is fine. The forms A, A, B pass,
                // while A, B, A are told at index 2.
                Report(form != card.Levels[i - 1].RelatedCardId && card.Levels.Take(i).Any(l => l.RelatedCardId == form), file,
                    $"here the card would turn back from {card.Levels[i - 1].RelatedCardId} into {form}", $"Levels[{i}].RelatedCardId");
            }
            var levels = card.Levels.Select(l => l.RelatedCardId).Distinct().ToList();
            // All forms must share one variant. A count of 1 also arises when none of them has
            // any, hence the second test. Without levels the count is 0, and levels[0] isn't
            // reached.
            bool haveVariant = levels.Select(m_cards.GetCardVariant).Distinct().Count() == 1 && m_cards.GetCardVariant(levels[0]) != null;
            Report(!haveVariant, file, "its cards need a variant that lists them all");
        }
    }

    /// <summary>The album shows where each offering comes from, and its rewards as one amount.</summary>
    private void CheckOfferings()
    {
        var levels = m_records.EvolutiveCards.Values.SelectMany(c => c.Levels).SelectMany(l => l.Offerings).ToHashSet();
        var quests = m_records.Quests.Values.SelectMany(q => q.Rewards).OfType<OfferingRewardItemData>().Select(r => r.OfferingId).ToHashSet();
        var pages = m_records.OfferingSheets.Values.SelectMany(s => s.Offerings).ToHashSet();
        // An empty page is told at the end of this method and may be why a kind is listed nowhere,
        // so the next check waits for it. Without any pages this is true.
        bool areFilled = m_records.OfferingSheets.Values.All(static s => s.Offerings.Count > 0);
        var shown = m_records.Offerings.Values.Where(static o => o.Details is not CardGainOfferingDetailsData);
        foreach (var kind in shown.GroupBy(static o => o.Details.GetType()))
        {
            var first = kind.First();
            // Speaks for a whole kind that no page lists, in one problem at its first offering.
            // Kinds with some on a page are handled one by one below.
            Report(areFilled && !kind.Any(o => pages.Contains(o.Id)), $"offerings/{first.Id}.json",
                $"no page of the album has {string.Join(", ", kind.Select(static o => o.Id))};"
                + $" an {nameof(OfferingSheetData)} must list them among its Offerings", nameof(first.Id));
        }
        // An offering listed twice often stands where another belongs, so the ones that no level
        // has are passed along and named in the same message.
        bool areLevelsClear = CheckTwice(
            from card in m_records.EvolutiveCards.Values
            from level in card.Levels.Index()
            from offering in level.Item.Offerings.Index()
            select ($"evolutiveCards/{card.Id}.json", $"Levels[{level.Index}].Offerings[{offering.Index}]", offering.Item),
            m_records.Offerings.Values.Where(o => o.Details is not QuestOfferingDetailsData && !levels.Contains(o.Id)));
        bool arePagesClear = CheckTwice(
            from sheet in m_records.OfferingSheets.Values
            from offering in sheet.Offerings.Index()
            select ($"offeringSheets/{sheet.Id}.json", $"Offerings[{offering.Index}]", offering.Item),
            m_records.Offerings.Values.Where(o => !pages.Contains(o.Id) && PagesFor(o).Length > 0));
        foreach (var offering in m_records.Offerings.Values)
        {
            string file = $"offerings/{offering.Id}.json";
            // Only offerings whose kind has a page are told here. After a duplicate on the pages
            // this is skipped, as that message has named the missing ones already.
            if (arePagesClear && !pages.Contains(offering.Id) && PagesFor(offering) is { Length: > 0 } others)
            {
                Report(true, file, $"{offering.Id} lies on no page of the album;"
                    + $" it belongs among the Offerings of {string.Join(" or ", others)}", nameof(offering.Id));
            }
            // Offerings from quests must be the reward of a quest, and all others must come with a
            // level. Only the second test waits until the levels hold no duplicates.
            if (offering.Details is QuestOfferingDetailsData)
                Report(!quests.Contains(offering.Id), file, "no quest gives it");
            else
                Report(areLevelsClear && !levels.Contains(offering.Id), file, "no level of an evolutive card gives it");
            if (offering.Details is AbstractRewardOfferingDetailsData { Reward: var reward } && FindUnshown(reward) is { } fault)
                Report(true, file, fault, "Details.Reward");
        }
        foreach (var sheet in m_records.OfferingSheets.Values)
        {
            Report(sheet.Offerings.Count == 0, $"offeringSheets/{sheet.Id}.json",
                "the page has no Offerings, so nobody ever fills it", nameof(sheet.Offerings));
            // A page may go without a reward, so NullRewardItemData passes here; for an offering
            // the same type would be told.
            if (sheet.CompletionReward is not NullRewardItemData && FindUnshown(sheet.CompletionReward) is { } fault)
                Report(true, $"offeringSheets/{sheet.Id}.json", fault, nameof(sheet.CompletionReward));
        }
    }

    /// <summary>Who has an offering gets nothing where it stands again, and mostly another one belongs there. False when one was told.</summary>
    private bool CheckTwice(IEnumerable<(string File, string Place, OfferingId Id)> listed, IEnumerable<OfferingData> missing)
    {
        // Remembers the file where each offering was first listed. The order of the listing thus
        // decides which one is called the repetition.
        var known = new Dictionary<OfferingId, string>();
        string rest = string.Join(", ", missing.Select(static o => o.Id));
        int before = m_problems.Count;
        foreach (var (file, place, id) in listed)
        {
            if (known.TryAdd(id, file))
                continue;
            string where = known[id] == file ? "here" : $"in {Shown(known[id])}";
            // With 5, 6, 6 on one page and 7 on none, the second 6 is told: "6 stands here
            // already; 7 stands nowhere".
            Report(true, file, $"{id} stands {where} already{(rest.Length > 0 ? $"; {rest} stands nowhere" : "")}", place);
        }
        return m_problems.Count == before;
    }

    /// <summary>Where others of its kind lie. Cards lie on none: those that an infinite card brings are shown with its levels.</summary>
    private string[] PagesFor(OfferingData offering)
    {
        // Kinship is the exact type of Details. The offering is its own kin, but both callers ask
        // only about offerings on no page, so the pages found are those of others.
        var kin = m_records.Offerings.Values.Where(o => o.Details.GetType() == offering.Details.GetType()).Select(static o => o.Id).ToHashSet();
        return [.. m_records.OfferingSheets.Values.Where(s => s.Offerings.Exists(kin.Contains)).Select(s => Shown($"offeringSheets/{s.Id}.json"))];
    }

    /// <summary>Why the album can't show a reward, which then could never be taken; null when it can.</summary>
    private static string? FindUnshown(AbstractRewardItemData reward) => reward switch
    {
        ZubelRewardItemData { MinQuantity: var min, MaxQuantity: var max } when min != max => AMOUNT,
        WheelTokenRewardItemData { MinQuantity: var min, MaxQuantity: var max } when min != max => AMOUNT,
        EvolutiveCardXpBonusRewardItemData { OverallBonusPercent: < 1, CardPlayedFixedBonus: < 1, OvrinDestroyedFixedBonus: < 1 } => AMOUNT,
        ZubelRewardItemData or WheelTokenRewardItemData or EvolutiveCardXpBonusRewardItemData or BoosterRewardItemData or CardListRewardItemData
            or CustomisationRewardItemData => null,
        _ => $"the album can't show a {reward.GetType().Name}; it shows {nameof(ZubelRewardItemData)}, {nameof(WheelTokenRewardItemData)},"
            + $" {nameof(BoosterRewardItemData)}, {nameof(CardListRewardItemData)}, {nameof(CustomisationRewardItemData)} and {nameof(EvolutiveCardXpBonusRewardItemData)}",
    };

    /// <summary>
    /// Narrower than IsForPlayers: only gods whose own record opens them to all users, not those
    /// that merely have a starting deck.
    /// </summary>
    private IEnumerable<God> PlayableGods() => m_records.Gods.Where(g => g.Value.Availability == GodAvailability.AllUsers).Select(g => g.Key);
}
