/*
 * Checks decks from building to sharing: the counts kept beside the card list, copies and
 * comparison, the share code, the cost curve, and the rules that limit a deck. All tests draw on
 * the catalogue filled in the constructor and make their decks for Grask through Make. Decks hold
 * six cards here, with at most three copies of a card.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Decks;

namespace GameData.Tests;

public class DeckTests
{
    private const uint FOIL = TestCards.FOIL;

    private readonly TestCards m_cards = new();

    public DeckTests()
    {
        m_cards.Add<SummonCardData>(1, cost: 2);
        m_cards.Add<SpellCardData>(2, god: God.Grask, cost: 9);
        m_cards.Add<SummonCardData>(3, CardRarity.Ellundic);
        m_cards.Add<SpellCardData>(4, god: God.Yarrin);
        m_cards.Add<AoeCardData>(5, CardRarity.Ellundic);
        m_cards.Add<OvrinCardData>(6);
        foreach (uint infinite in new uint[] { 10, 11, 12, 13 })
            m_cards.Add<SummonCardData>(infinite, CardRarity.Infinite);
        // Cards 10 and 11 are two levels of the same evolutive card, while 12 and 13 each belong
        // to another; the rows on evolutive limits depend on this.
        m_cards.AddEvolutive(1, (10, []), (11, []));
        m_cards.AddEvolutive(2, (12, []));
        m_cards.AddEvolutive(3, (13, []));
    }

    private Deck Make(params uint[] cards) => Deck.Custom(m_cards.Catalogue, God.Grask, "Mine", cards.Select(c => (TradingCardId)c));

    [Fact]
    public void Counts_stay_in_step_with_the_cards()
    {
        var deck = Make(1, 1 + FOIL, 3, 10, 12);
        deck.addCard(1);
        deck.removeCard(3);
        // Removing a card that is no longer there changes nothing and does not throw.
        deck.removeCard(3);

        Assert.Equal<TradingCardId>([1, 1 + FOIL, 10, 12, 1], deck.CardGuids);
        // The first count is for the exact trading card, the second joins plain and foil: two of
        // card 1 and one foil make 3.
        Assert.Equal((2, 3), (deck.GetTradingCardOccurenceNumber(1), deck.GetCardOccurenceNumber(1)));
        Assert.Equal((0, 2, 1), (deck.getEllundicCardsCount(), deck.GetCardVariantCount(), deck.GetCardVariantsCount(1)));
        // The removed card keeps an entry with count 0, which also shows in the share code.
        Assert.Equal(0, deck.TradingCardCount[3]);
        Assert.Throws<ArgumentException>(() => deck.addCard(77));
        // The refused card must leave no trace, so the list still has its five cards.
        Assert.Equal(5, deck.CardGuids.Count);
    }

    [Fact]
    public void A_copy_equals_until_god_name_or_order_differ()
    {
        var deck = Make(1, 2);
        var copy = deck.Copy();
        Assert.True(Deck.ContentEquals(deck, copy));
        Assert.Equal(deck.Id, copy.Id);
        // The copy keeps the identifier of the deck but has a card list of its own, so this
        // addition does not reach the first deck.
        copy.addCard(1);
        Assert.Equal(2, deck.CardGuids.Count);
        Assert.False(Deck.ContentEquals(deck, copy));
        Assert.False(Deck.ContentEquals(deck, Make(2, 1)));
    }

    [Fact]
    public void The_share_code_has_its_stated_form_and_reads_back()
    {
        Assert.Equal("0100000000", Hex(Deck.Custom(m_cards.Catalogue, God.Grask, "x").EncodeDeck()));

        var deck = Make(1, 2, 2, 3, 3, 3, 4, 4, 4, 4, 5);
        // Card 5 is added and taken out again so that the code has to deal with a count of 0.
        deck.removeCard(5);
        string code = deck.EncodeDeck();
        // After the god come four counts: cards held once, twice, three times, and any other
        // number of times. The numbers of the cards follow in that order, four bytes each with the
        // lowest first, and only the last group adds a byte for the copies: here 4 for card 4 and
        // 0 for card 5.
        Assert.Equal("01" + "01010102" + "01000000" + "02000000" + "03000000" + "0400000004" + "0500000000", Hex(code));

        var read = Deck.DecodeDeck(m_cards.Catalogue, code);
        // The name is not part of the code, and the deck that is read gets an identifier of its
        // own.
        Assert.Equal((God.Grask, "", true), (read.God, read.Name, read.IsCustom));
        Assert.Equal<TradingCardId>([1, 2, 2, 3, 3, 3, 4, 4, 4, 4], read.CardGuids);
        Assert.NotEqual(deck.Id, read.Id);

        static string Hex(string code) => Convert.ToHexString(Convert.FromBase64String(code));
    }

    /// <summary>
    /// Whatever is wrong with the text, the caller has to catch only FormatException.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("hello, here is my deck!")]
    [InlineData("AQAAAA==")] // shorter than a header
    [InlineData("AQEAAAABAAA=")] // the card is cut off
    [InlineData("AQAAAAAA")] // something follows
    [InlineData("AAAAAAA=")] // god 0
    [InlineData("CwAAAAA=")] // god 11
    [InlineData("AQEAAABNAAAA")] // card 77
    public void A_strangers_text_makes_no_deck(string code) => Assert.Throws<FormatException>(() => Deck.DecodeDeck(m_cards.Catalogue, code));

    [Fact]
    public void Random_bytes_make_a_deck_or_a_reason_and_nothing_else()
    {
        // A fixed seed gives the same 2000 texts in each run, so a failure can be repeated.
        var chance = new Random(1);
        for (int i = 0; i < 2000; i++)
        {
            byte[] bytes = new byte[chance.Next(40)];
            chance.NextBytes(bytes);
            // Small numbers get further than any would by chance.
            for (int at = 0; at < Math.Min(bytes.Length, 5); at++)
                bytes[at] %= 4;
            try
            {
                Assert.All(Deck.DecodeDeck(m_cards.Catalogue, Convert.ToBase64String(bytes)).CardGuids, id => Assert.NotNull(m_cards.Catalogue.GetCardData(id)));
            }
            catch (FormatException)
            {
            }
        }
    }

    [Fact]
    public void The_curve_counts_kinds_and_costs()
    {
        // The argument holds cards under consideration, which are not in the deck.
        var curve = Make(1, 1 + FOIL, 2, 6, 10).getManaCurve([1, 5]);

        Assert.Equal((5, 4, 2, 1, 1), (curve.nbTot, curve.nbSummon, curve.nbSpell, curve.nbEllundic, curve.nbInfinite));
        // The index is the cost. Cards 1 and its foil stand at 2, while the considered card 1 has
        // a list of its own.
        Assert.Equal([0, 1, 2, 0, 0, 0, 0, 0], curve.nbSummonByCost);
        Assert.Equal([0, 0, 1, 0, 0, 0, 0, 0], curve.nbSummonByCostPreview);
        // The last place also takes higher costs: the spell for 9 is counted at index 7.
        Assert.Equal([0, 0, 0, 0, 0, 0, 0, 1], curve.nbSpellByCost);
        // This list joins deck and considered cards: at cost 2 there are two from the deck and one
        // considered, which makes 3.
        Assert.Equal([0, 3, 3, 0, 0, 0, 0, 1], curve.nbCardByCost);
        Assert.Equal((0.8f, 3), (curve.NbSummonPercent, curve.nbMaxPerCost));
        // An empty deck gives 0 and not the result of dividing by zero.
        Assert.Equal(0, Make().getManaCurve().NbSpellPercent);
    }

    /// <summary>
    /// The order of the rules matters: card 4 is refused for its god although the deck is also
    /// full. Card 11 meets the general limit when three evolutive cards are in, and with only two
    /// the limit of one for each evolutive card, because 10 is there. Foil and plain copies count
    /// together for card 101.
    /// </summary>
    [Theory]
    [InlineData(99, CardValidity.CardUnknown, "")]
    [InlineData(4, CardValidity.InvalidGod, "1 1 1 2 2 2")]
    [InlineData(5, CardValidity.MaxEllundicCardCountReached, "3 3")]
    [InlineData(11, CardValidity.MaxEvolutiveCardCountReached, "10 12 13")]
    [InlineData(11, CardValidity.MaxSpecificEvolutiveCardCountReached, "10 12")]
    [InlineData(101, CardValidity.MaxTradingCardCountReached, "1 101 1")]
    [InlineData(1, CardValidity.DeckFull, "2 2 2 1 1 3")]
    [InlineData(2, CardValidity.Valid, "1 1 1 2 2")]
    public void The_first_rule_against_a_card_is_told(uint card, CardValidity expected, string deck)
        => Assert.Equal(expected, DeckValidator.CanAddCard(card, Make([.. deck.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(uint.Parse)])));

    [Theory]
    [InlineData(5, DeckValidity.NotEnoughcards)]
    [InlineData(6, DeckValidity.Valid)]
    [InlineData(7, DeckValidity.ToMuchCards)]
    public void A_deck_has_an_exact_size(int size, DeckValidity expected)
        => Assert.Equal(expected, DeckValidator.IsDeckValid(Make([.. Enumerable.Repeat(1u, size)])));

    [Fact]
    public void Prices_depend_on_rarity_and_foil_and_are_0_without_a_row()
    {
        var rules = m_cards.Records.DeckConfiguration;
        Assert.Equal((10, 40, 40, 160), (rules.GetSellingPrice(0, false), rules.GetBuyingPrice(0, false), rules.GetSellingPrice(0, true), rules.GetBuyingPrice(0, true)));
        Assert.Equal(0, rules.GetBuyingPrice(CardRarity.Gold, true));
        // For a rarity without a row the two methods differ: one falls back to 3, the other
        // answers 0.
        Assert.Equal((3, 0), (rules.GetMaxPerDeck((CardRarity)9), rules.MaxCardOccurence((CardRarity)9)));
    }
}
