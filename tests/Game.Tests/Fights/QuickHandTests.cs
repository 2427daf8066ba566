/*
 * Drops cards on the board on a bench that is told to be slow, and checks that a creature of the
 * player stands on the very cell where the button was released. Await supplies a card that can be
 * played and ends turns until there is one. The pointer's Begin must come first and its Finish
 * after each drop, before the board is read.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Model;
using static Trials.FightPointer;

namespace Game.Tests.Fights;

/// <summary>A hand goes far within one frame of a slow computer. What it lets go lands where it was let go.</summary>
public sealed class QuickHandTests : IDisposable
{
    private const uint CREATURE = 3001;

    /// <summary>
    /// One kind of creature in the deck makes a playable card likely, and without a limit on turns
    /// slow frames can't cost the player his turn.
    /// </summary>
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
            // The two formulas spread the drops over the board. With 20 targets, drops 0 to 3 rest
            // on cells 0 to 3 and go to cells 3, 10, 17 and 4 (24 less 20).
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
                // Odd drops press, move and release in one go, without any cell on the way.
                m_game.Bench.DragAtOnce(ScreenPlace(Edge(card)), ScreenPlace(PlaceOf(target)));
            }
            m_pointer.Finish(id);
            Assert.True(FightPointer.Board.Summons.Any(s => s.IsMine && s.Coords == target.Coords),
                $"Drop {drop} on {target} went elsewhere: {string.Join(", ", FightPointer.Board.Summons.Select(static s => $"{s.Coords}"))}");
        }
    }

    /// <summary>The server's answer to the card before isn't there yet, and the pointer has gone on to the next one.</summary>
    [Fact]
    public void So_does_one_that_has_to_wait()
    {
        m_pointer.Begin();
        var card = Await();
        var (id, target) = (card.CardInstanceId, (CardTargetCell)Targets(card)[^1]);
        // Dragging is off, but nothing under way is cancelled, so the card stays in hand after its
        // release until dragging is allowed again.
        Hand.SetDragEnabled(false, cancelActiveDrag: false);
        m_game.Bench.DragAtOnce(ScreenPlace(Edge(card)), ScreenPlace(PlaceOf(target)));
        var next = ScreenPlace(Edge(Hand.Cards.First(c => c != card)));
        m_game.Bench.Move(next.X, next.Y);
        m_game.Bench.Frames(2);
        // The pointer is over another card by now; the one that waits must still be the current
        // one, or the wrong card would be played.
        Assert.Same(card, Hand.HandViewCardController!.CurrentCardView);
        Hand.SetDragEnabled(true, cancelActiveDrag: false);
        m_pointer.Finish(id);
        Assert.Contains(FightPointer.Board.Summons, s => s.IsMine && s.Coords == target.Coords);
    }

    /// <summary>Prisms give other cards, too.</summary>
    private CardView Await()
    {
        CardView? found = null;
        m_game.Until(() =>
        {
            // Cards without a target are passed over too, as on a board without room. If nothing
            // fits, the turn is ended and the next call looks again.
            found = IsMyTurn ? Hand.Cards.FirstOrDefault(c => c.Usable && c.TradingCard!.CardData!.Id.Value == CREATURE && Targets(c).Count > 0) : null;
            if (found == null && IsMyTurn)
                m_pointer.EndTurn();
            return found != null;
        }, "a creature in the hand");
        return found!;
    }
}
