using com.corvane.zep.data;
using Corvane.ZEP.Cards;

namespace Corvane.ZEP.Decks;

/// <summary>How the cards of a deck spread over their costs, with cards shown in preview apart. The last column holds all dearer cards.</summary>
public sealed class ManaCurve
{
    private const int COLUMNS = 8;

    private readonly CardCatalogue m_cards;

    public ManaCurve(CardCatalogue cards, IReadOnlyCollection<TradingCardId> deck, IReadOnlyCollection<TradingCardId> preview)
    {
        m_cards = cards;
        nbTot = deck.Count;
        AddCards(deck, preview: false);
        AddCards(preview, preview: true);
    }

    /// <summary>Cards of the deck itself, those in preview left out.</summary>
    public int nbTot { get; }

    public int nbSummon { get; private set; }
    public int nbSpell { get; private set; }
    public int nbEllundic { get; private set; }
    public int nbInfinite { get; private set; }
    public int[] nbSummonByCost { get; } = new int[COLUMNS];
    public int[] nbSummonByCostPreview { get; } = new int[COLUMNS];
    public int[] nbSpellByCost { get; } = new int[COLUMNS];
    public int[] nbSpellByCostPreview { get; } = new int[COLUMNS];
    public int[] nbCardByCost { get; } = new int[COLUMNS];

    public int nbMaxPerCost => nbCardByCost.Max();

    // Of the deck's own number of cards, so a preview can pass 1.
    public float NbSummonPercent => nbTot == 0 ? 0 : (float)nbSummon / nbTot;
    public float NbSpellPercent => nbTot == 0 ? 0 : (float)nbSpell / nbTot;

    public void AddCards(IEnumerable<TradingCardId> cards, bool preview)
    {
        foreach (var card in cards.Select(m_cards.GetCardData).OfType<CardData>())
        {
            int column = Math.Clamp(card.CostAP, 0, COLUMNS - 1);
            if (card is SummonCardData)
            {
                nbSummon++;
                (preview ? nbSummonByCostPreview : nbSummonByCost)[column]++;
            }
            else if (card is SpellCardData or AoeCardData)
            {
                nbSpell++;
                (preview ? nbSpellByCostPreview : nbSpellByCost)[column]++;
            }
            nbEllundic += card.Rarity == CardRarity.Ellundic ? 1 : 0;
            nbInfinite += card.Rarity == CardRarity.Infinite ? 1 : 0;
            nbCardByCost[column]++;
        }
    }
}
