using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Model;
using static Trials.FightPointer;

namespace Game.Tests.Fights;

/// <summary>A hand goes far within one frame of a slow computer. What it lets go lands where it was let go.</summary>
public sealed class QuickHandTests : IDisposable
{
    private const uint CREATURE = 3001;

    private readonly GameBench m_game = new(GraphicsMode.None, cards: true, deck: [CREATURE], slow: true,
        fights: new() { ThinkingTime = TimeSpan.FromMilliseconds(20), TurnTime = null, ReadyTime = TimeSpan.FromHours(1) });

    private readonly FightPointer m_pointer;

    public QuickHandTests() => m_pointer = new(m_game);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void A_card_lands_where_it_is_let_go()
    {
        m_pointer.Begin();
        for (int drop = 0; drop < 8; drop++)
        {
            var card = Await();
            var targets = Targets(card);
            var (other, target) = (targets[drop % targets.Count], (CardTargetCell)targets[(drop * 7 + 3) % targets.Count]);
            var id = card.CardInstanceId;
            if (drop % 2 == 0)
            {
                // By way of another cell, over which it has rested.
                m_pointer.Carry(card, other);
                m_game.Bench.DropAtOnce(ScreenPlace(PlaceOf(target)));
            }
            else
            {
                m_game.Bench.DragAtOnce(ScreenPlace(Edge(card)), ScreenPlace(PlaceOf(target)));
            }
            m_pointer.Finish(id);
            Assert.True(FightPointer.Board.Summons.Any(s => s.IsMine && s.Coords == target.Coords),
                $"Drop {drop} on {target} went elsewhere: {string.Join(", ", FightPointer.Board.Summons.Select(static s => $"{s.Coords}"))}");
        }
    }

    /// <summary>Prisms give other cards, too.</summary>
    private CardView Await()
    {
        CardView? found = null;
        m_game.Until(() =>
        {
            found = IsMyTurn ? Hand.Cards.FirstOrDefault(c => c.Usable && c.TradingCard!.CardData!.Id.Value == CREATURE && Targets(c).Count > 0) : null;
            if (found == null && IsMyTurn)
                m_pointer.EndTurn();
            return found != null;
        }, "a creature in the hand");
        return found!;
    }
}
