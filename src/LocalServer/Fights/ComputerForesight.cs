using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights;

public sealed record W
{
    public static readonly W[] Of = [new(), new()];
    public static readonly bool[] Old = [false, false];
    public static int Most = 400;

    public double[] Moments = [0.25, 0.3, 0.25, 0.2];
    public double True = 10, TrueLife = 2, Fake = 1.5, FakeLife = 0.3, Last = 10;
    public double Attack = 1, Life = 0.8, Ability = 1.2, Range = 1.5, Step = 0.25, Idle = 0.5;
    public double Card = 2.5, CardCost = 0.8, Reserve = 1.2, Cell = 1, Rich = 1, Trap = 1.5, Glyph = 0.5, Spare = 2.5, Thorns = 5;
    public double PerPoint = 0.6;
}

/// <summary>
/// What comes of a play, in points of attack and life: the fight is imagined with it, then both sides' creatures move as they stand. Only what
/// the player can know is looked at.
/// </summary>
internal sealed class ComputerForesight(Fight fight, FightPlayer player)
{
    private const ulong SEED = 20;

    private static readonly AoeCardData s_trapData = new() { AoeType = AoeType.Trap };
    private static readonly CardRule[] s_trapRules = [new() { When = RuleMoment.Entered, Do = RuleEffect.Damage, Value = new ConstIntegerValue(3) }];

    private readonly W m_w = W.Of[player.Number];

    /// <summary>Without an idea the turn ends at once.</summary>
    public double Of(Idea? idea)
    {
        var imagined = fight.Imagine(new(SEED));
        var me = player.In(imagined);
        double truth = Forget(imagined, me.Opponent);
        if (idea is { } play)
        {
            if (play.NeedsReserve)
                imagined.Plays.UseReserve(me);
            imagined.Plays.Carry(me, play.Card.In(imagined), play.Aim.In(imagined), play.SecondAim?.In(imagined));
        }
        double sum = 0;
        for (int i = 0; i < m_w.Moments.Length; i++)
        {
            var mover = i % 2 == 0 ? me : me.Opponent;
            if (imagined.End == null && i > 0)
                imagined.Turns.Start(mover, 0);
            if (imagined.End == null)
                imagined.Turns.Finish(mover);
            sum += m_w.Moments[i] * Weigh(imagined, me, truth);
        }
        return sum - m_w.Thorns * me.Mishaps;
    }

    /// <summary>
    /// Makes hidden relics and traps of the opponent such as anybody would expect. Returns how likely a hidden relic is a true one.
    /// </summary>
    private static double Forget(Fight imagined, FightPlayer opponent)
    {
        foreach (var trap in imagined.Objects.OfType<Area>().Where(a => a.Owner == opponent && a.Data.AoeType == AoeType.Trap))
            trap.Card = new(trap.Card!.Number, trap.Card.Printing, s_trapData, opponent, s_trapRules);
        var hidden = imagined.RelicsOf(opponent).Where(r => !r.IsRevealed && !r.IsGone && !imagined.BlockedRows.Contains(r.Cell.Y)).ToList();
        int truths = hidden.Count(r => r.IsTrue);
        if (truths > 0)
            hidden.ForEach(r => r.Type = (OvrinType)1);
        return hidden.Count > 0 ? truths / (double)hidden.Count : 0;
    }

    private double Weigh(Fight imagined, FightPlayer me, double truth)
    {
        if (imagined.End is { } end)
            return end.Winner == null ? 0 : end.Winner == me ? 1000 : -1000;
        return WeighSide(imagined, me, 1) - WeighSide(imagined, me.Opponent, truth);
    }

    private double WeighSide(Fight imagined, FightPlayer side, double truth)
    {
        double sum = 0;
        int trues = 0;
        foreach (var relic in imagined.RelicsOf(side))
        {
            if (relic.IsGone)
                continue;
            double isTrue = !relic.IsTrue ? 0 : side.Number == player.Number || fight.RelicsOf(player.Opponent)[relic.Cell.Y].IsRevealed ? 1 : truth;
            if (relic.IsTrue)
                trues++;
            sum += isTrue * (m_w.True + m_w.TrueLife * relic.Life) + (1 - isTrue) * (m_w.Fake + m_w.FakeLife * relic.Life);
        }
        if (trues == 1)
            sum -= m_w.Last;
        foreach (var o in imagined.Objects)
        {
            if (o is Summon s && s.Owner == side)
                sum += Weigh(imagined, s);
            else if (o is Area a && a.Owner == side)
                sum += a.Data.AoeType switch { AoeType.Trap => m_w.Trap, AoeType.Prism => 0, _ => m_w.Glyph };
        }
        sum += m_w.Reserve * side.Reserve;
        int cards = 0, cost = 0;
        double hand = 0;
        foreach (var card in side.Hand)
        {
            hand += ++cards > 8 ? 0 : side.Number == player.Number ? m_w.Card + m_w.CardCost * Math.Min(card.Cost, 6) : m_w.Card + 2.5 * m_w.CardCost;
            cost += card.Cost;
        }
        sum += side.Number == player.Number && cost <= side.TurnPoints ? m_w.Rich * hand : hand;
        int free = 0;
        for (int row = 0; row < imagined.Options.Rows; row++)
        {
            if (imagined.IsFree(new(side.RelicColumn + side.Forward, row)))
                free++;
        }
        return sum - (free == 0 ? 4 : free == 1 ? 2 : free == 2 ? 1 : 0) * m_w.Cell;
    }

    private double Weigh(Fight imagined, Summon s)
    {
        double worth = m_w.Life * (s.Life + s.Armor) + (s.Strikes ? m_w.Attack * s.Attack : 0);
        if (!s.IsSilenced && s.Card!.Rules.Count > 0 && s.Card.Rules.Any(r => r.When is not (RuleMoment.Played or RuleMoment.Arrives)))
            worth += m_w.Ability;
        if (s.Range != null)
            worth += m_w.Range;
        var goal = imagined.RelicsOf(s.Owner.Opponent)[s.Cell.Y];
        var home = imagined.RelicsOf(s.Owner)[s.Cell.Y];
        if (s.Walks && !goal.IsGone)
            worth += m_w.Step * s.Owner.StepsTo(s.Cell.X) * Math.Min(s.Attack, 4) / 2;
        else if (home.IsGone)
            worth *= m_w.Idle;
        return worth;
    }
}
