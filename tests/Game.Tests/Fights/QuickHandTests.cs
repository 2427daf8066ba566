using System.Numerics;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using static Game.Tests.Fights.FightPointer;

namespace Game.Tests.Fights;

/// <summary>A hand goes far within one frame of a slow computer. What it lets go lands where it was let go.</summary>
public sealed class QuickHandTests : IDisposable
{
    private const uint CREATURE = 3001, ASKS = 3023;

    private readonly GameBench m_game = new(GraphicsMode.None, cards: true, deck: [CREATURE, ASKS], slow: true,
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
            var card = Await(CREATURE);
            var targets = Targets(card);
            var (other, target) = (targets[drop % targets.Count], (CardTargetCell)targets[(drop * 7 + 3) % targets.Count]);
            var id = card.CardInstanceId;
            if (drop % 2 == 0)
            {
                // By way of another cell, over which it has rested.
                m_pointer.Carry(card, other);
                m_game.Bench.DropAtOnce(At(PlaceOf(target)));
            }
            else
            {
                m_game.Bench.DragAtOnce(At(Edge(card)), At(PlaceOf(target)));
            }
            m_pointer.Finish(id);
            Assert.True(FightPointer.Board.Summons.Any(s => s.IsMine && s.Coords == target.Coords),
                $"Drop {drop} on {target} went elsewhere: {string.Join(", ", FightPointer.Board.Summons.Select(static s => $"{s.Coords}"))}");
        }
    }

    [Fact]
    public void The_second_target_is_who_is_clicked()
    {
        m_pointer.Begin();
        for (int i = 0; i < 2; i++)
        {
            var creature = Await(CREATURE);
            m_pointer.Play(creature, Targets(creature)[i]);
        }
        var card = Await(ASKS);
        m_pointer.Carry(card, Targets(card)[0]);
        m_pointer.Release();
        CardTargetLocation? chosen = null;
        GameSingleton.Instance.OnSecondaryTargetEnd += (_, _, second, _) => chosen = second;
        var wanted = SecondTargets(card)[^1];
        var at = At(PlaceOf(wanted));
        m_game.Bench.DragAtOnce(at, at);
        m_game.Until(static () => SecondaryTargetSelector.Current == null, "the choice");
        Assert.Equal(wanted, chosen);
    }

    private CardView Await(uint number)
    {
        CardView? found = null;
        m_game.Until(() =>
        {
            found = IsMyTurn ? Hand.Cards.FirstOrDefault(c => c.Usable && c.TradingCard!.CardData!.Id.Value == number && Targets(c).Count > 0) : null;
            if (found == null && IsMyTurn)
                m_pointer.EndTurn();
            return found != null;
        }, $"card {number}");
        return found!;
    }

    private static Vector2 At(Vector3 place)
    {
        var at = GameSingleton.Instance.CameraBoard!.WorldToScreen(place);
        return new(at.X, at.Y);
    }
}
