using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Model;
using Xunit.Abstractions;
using static Trials.FightPointer;

namespace Game.Tests.Fights;

/// <summary>Whole fights through the real screen, by pointer alone, against the computer: with every kind of target there is.</summary>
public sealed class WholeFightTests(ITestOutputHelper output) : IDisposable
{
    // Creatures, and a card for each kind of target: row, column, creature or relic, god, own, rival's and any creature, free cell, second targets.
    // They are drawn in this order, so that all of them come while the relics stand.
    private static readonly uint[] s_deck = [3001, 3042, 3018, 3023, 3015, 3105, 3704, 3002, 3003, 3103, 3021, 3005, 3901, 3019, 3004];

    private readonly GameBench m_game = Open(new() { RelicLife = 3, DecksInOrder = true, ThinkingTime = TimeSpan.FromMilliseconds(20), Prisms = [190, 190, 190, 190, 190] }, s_deck);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Every_kind_of_target_is_chosen_by_pointer_until_the_fight_is_over()
    {
        var pointer = new FightPointer(m_game);
        var left = new HashSet<string> { "cell", "row", "column", "creature", "relic", "god", "second", "reserve" };
        try
        {
            pointer.Begin();
            Clock.Scale = 4; // it is a long fight
            while (!IsOver)
            {
                while (!IsOver && Choose(left) is var (card, target, kind))
                {
                    pointer.Note($"plays for a {kind}");
                    pointer.Play(card, target);
                    left.Remove(kind);
                    if (card.TradingCard!.CardData!.SecondaryTarget.Count > 0)
                        left.Remove("second");
                }
                if (!IsOver && UseReserve(pointer))
                {
                    left.Remove("reserve");
                    continue;
                }
                if (IsOver)
                    break;
                pointer.EndTurn();
                m_game.Until(() => IsMyTurn || IsOver, "the next turn");
            }
            Assert.Empty(left);
        }
        catch
        {
            output.WriteLine(pointer.Record);
            throw;
        }
    }

    /// <summary>A card with a kind of target that there wasn't yet; else any.</summary>
    private static (CardView Card, CardTargetLocationPlayable Target, string Kind)? Choose(HashSet<string> left)
    {
        var all = Hand.Cards.Where(c => c.Usable).SelectMany(c => Targets(c).Select(t => (Card: c, Target: t, Kind: KindOf(c, t))))
            .Where(p => p.Kind != "god" || left.Contains("god")).ToList();
        return all.Count == 0 ? null : all.OrderByDescending(p => left.Contains(p.Kind) || (left.Contains("second") && p.Card.TradingCard!.CardData!.SecondaryTarget.Count > 0))
            .ThenByDescending(p => p.Kind == "cell").First();
    }

    private static string KindOf(CardView card, CardTargetLocationPlayable target) => (card.TradingCard!.CardData!.CastTarget, target) switch
    {
        (CastTarget.AnyRow, _) => "row",
        (CastTarget.AnyColumn, _) => "column",
        (_, CardTargetGod) => "god",
        (_, CardTargetCell cell) when cell.Coords.x is 0 or BoardHelper.COLUMNS - 1 => "relic",
        (CastTarget.EmptyAlliedSpawnCells or CastTarget.EmptyAlliedCellsWithNoAOE, _) => "cell",
        _ => "creature",
    };

    private bool UseReserve(FightPointer pointer)
    {
        if (Me.ActionPointReserve == 0)
            return false;
        // What a prism gives is seen a little later.
        m_game.Until(() => Screen.AlliedInfo.PaReserveCardView!.Usable, "the reserve");
        pointer.Carry(Screen.AlliedInfo.PaReserveCardView!, new CardTargetCell(new(4, 2)));
        pointer.Picture("reserve");
        pointer.Release();
        m_game.Until(() => Me.ActionPointReserve == 0, "the reserve's use");
        m_game.Until(() => IsMyTurn && !Screen.PlayerHandViewReservePA!.IsDraggingCard, "the reserve card's return");
        m_game.Bench.Frames(30);
        return true;
    }
}
