using Corvane.ZEP.Fights.Model;
using Engine;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>A pile of cards beside the board.</summary>
public sealed partial class BoardPile : Component, WithCardTargetLocation
{
    public int Count { get; private set; }

    [Authored] public PileType Type { get; private set; }
    [Authored] public bool IsMine { get; private set; }

    /// <summary>Multiplied with its picture.</summary>
    [Authored] public Colour ColorModifier { get; set; } = Colour.White;

    public void Fill(int count) => Count = count;
    public void AddCard() => Fill(Count + 1);
    public void AddCards(int count) => Fill(Count + count);
    public void RemoveCard() => Fill(Count - 1);
    public void RemoveCards(int count) => Fill(Count - count);

    public CardTargetLocation GetCardTargetLocation() => new CardTargetDeck(IsMine ? FightSide.Allied : FightSide.Opponent, Type);
}
