using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using static Corvane.ZEP.LocalServer.Fights.Computers.Seeing.Counts;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Weighing;

/// <summary>What an imagined fight is worth to a player, in points of attack and life.</summary>
/// <remarks>The numbers, also those of the other scales, were found by fights of the computer against itself with others.</remarks>
internal sealed class FightScales(Fight fight, FightPlayer player)
{
    // What makes one defence of a fight that seems lost better than another: each point of those who come for the last true relics.
    private const double ATTACKER = 3;

    // Of a large reserve most lapses in the turn in which it is used.
    private const double RESERVE = 1.2, HOARD = 0.3;
    private const int USEFUL_RESERVE = 5;

    private const double TRAP = 1, TRAP_COST = 0.6, BUSH = 1.5, AREA = 0.5;

    // What it costs to have so many free cells left in the first column.
    private static readonly double[] s_crowded = [4, 2, 1, 0];

    private readonly List<Relic> m_truths = FindTruths(fight, player);
    private readonly RelicScales m_relics = new(fight, player);
    private readonly CreatureScales m_creatures = new(fight, player);
    private readonly CardScales m_cards = new(fight, player);

    /// <param name="me">The player in it.</param>
    /// <param name="truth">How likely a hidden relic of the other side is a true one.</param>
    /// <param name="won">What a victory counts for.</param>
    public double Weigh(Fight imagined, FightPlayer me, double truth, double won)
    {
        if (imagined.End is not { } end)
            return OfSide(imagined, me, 1) - OfSide(imagined, me.Opponent, truth);
        if (end.Winner == null)
            return 0;
        return end.Winner == me ? won : -won - ATTACKER * m_truths.Sum(r => StrengthIn(imagined, me.Opponent, r.Cell.Y));
    }

    private double OfSide(Fight imagined, FightPlayer side, double truth)
    {
        double sum = m_relics.Of(imagined, side, truth) + m_cards.OfHand(side) + CardScales.OfPile(side)
            + HOARD * side.Reserve + (RESERVE - HOARD) * Math.Min(side.Reserve, USEFUL_RESERVE);
        Span<int> inRows = stackalloc int[imagined.Options.Rows];
        for (int i = 0; i < imagined.Objects.Count; i++)
        {
            var o = imagined.Objects[i];
            if (o.Owner == side)
                sum += o is Summon s ? m_creatures.Of(imagined, s, others: inRows[s.Cell.Y]++) : OfArea(o);
        }
        return sum + m_relics.OfGuards(imagined, side) - s_crowded[Math.Min(CountFree(imagined, side), s_crowded.Length - 1)];
    }

    private static double OfArea(FightObject o) => o switch
    {
        Area { Data.AoeType: AoeType.Trap } a => TRAP + TRAP_COST * a.Card!.Cost,
        Area { Data.AoeType: AoeType.Bush } => BUSH,
        Area { Data.AoeType: not AoeType.Prism } => AREA,
        _ => 0,
    };

    private static int CountFree(Fight imagined, FightPlayer side)
    {
        int free = 0;
        for (int row = 0; row < imagined.Options.Rows; row++)
            free += imagined.IsFree(side.DoorIn(row)) ? 1 : 0;
        return free;
    }
}
