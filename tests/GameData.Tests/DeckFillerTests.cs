using com.corvane.zep.data;
using Corvane.ZEP.Decks;

namespace GameData.Tests;

/// <summary>Decks have six cards here, and at most three copies of a card.</summary>
public sealed class DeckFillerTests
{
    private const uint FOIL = TestCards.FOIL, CHEAP = 1, MIDDLE = 2, DEAR = 3, OTHER = 4, FOREIGN = 5;

    private readonly TestCards m_cards = new();

    public DeckFillerTests()
    {
        m_cards.Add<SummonCardData>(CHEAP, cost: 1);
        m_cards.Add<SummonCardData>(MIDDLE, cost: 3);
        m_cards.Add<SpellCardData>(DEAR, cost: 9);
        m_cards.Add<SummonCardData>(OTHER, cost: 3);
        m_cards.Add<SummonCardData>(FOREIGN, god: God.Yarrin, cost: 1);
    }

    [Theory]
    [InlineData("", "1x3 2x3 3x3 4x3 5x3", "1 1 2 2 2 3")] // the model itself
    [InlineData("4 4 4", "1x3 2x3 3x3 4x3", "1 1 3 4 4 4")] // what the player chose stays, and the costs are those of the model
    [InlineData("", "1x1 101x1 2x3 3x3", "1 101 2 2 2 3")] // a foil copy is as good
    [InlineData("", "3x3 4x2", "3 3 3 4 4")] // nothing else fits
    [InlineData("1 1 1 2 2 2 3 3 3", "1x3 2x3 3x3", "1 1 2 2 2 3")] // the surplus goes
    [InlineData("4 4 4 4 1 1 3", "1x3", "1 1 3 4 4 4")]
    [InlineData("1 1 2 2 2 3", "3x3 4x3", "1 1 2 2 2 3")]
    public void A_deck_comes_to_its_size_and_spreads_like_the_model(string cards, string owned, string expected)
    {
        var deck = Make(cards);
        DeckFiller.Complete(deck, owned.Split(' ').Select(static o => o.Split('x')).ToDictionary(static o => (TradingCardId)uint.Parse(o[0]), static o => int.Parse(o[1])), Make("1 1 2 2 2 3"));
        Assert.Equal(expected, string.Join(' ', deck.CardGuids.Select(static c => c.Value % FOIL * FOIL + c.Value / FOIL).Order().Select(static c => c / FOIL + c % FOIL * FOIL)));
    }

    private Deck Make(string cards) => Deck.Custom(m_cards.Catalogue, God.Grask, "", cards.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(static c => (TradingCardId)uint.Parse(c)));
}
