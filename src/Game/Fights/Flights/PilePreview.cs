using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Engine;

namespace Corvane.ZEP.Fights.Flights;

/// <summary>The cards of a pile, side by side.</summary>
public sealed partial class PilePreview : Component
{
    public int ElementCount { get; private set; }

    public void SetCards(IReadOnlyList<ICardInstance> cards) => ElementCount = cards.Count;
    public void AddCard(ICardInstance card) => ElementCount++;
    public void InsertCard(ICardInstance card, int index) => ElementCount++;
    public void RemoveCard(CardInstanceId card) => ElementCount--;
}
