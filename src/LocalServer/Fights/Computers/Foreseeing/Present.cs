using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using static Corvane.ZEP.LocalServer.Fights.Computers.Seeing.Counts;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;

/// <summary>The fight as it stands, with which imagined ones are compared.</summary>
internal sealed class Present(Fight fight, FightPlayer player)
{
    public Fight Fight => fight;

    public FightPlayer Player => player;

    /// <summary>The player's creatures.</summary>
    public List<Summon> Own { get; } = fight.SummonsOf(player);

    /// <summary>The opponent's creatures.</summary>
    public List<Summon> Rivals { get; } = fight.SummonsOf(player.Opponent);

    /// <summary>The numbers of their cards.</summary>
    public HashSet<int> RivalCards { get; } = [.. fight.SummonsOf(player.Opponent).Select(static s => s.Card!.Number)];

    /// <summary>The own true relics that still stand.</summary>
    public List<Relic> Truths { get; } = FindTruths(fight, player);

    /// <summary>How many traps the opponent has laid.</summary>
    public int Traps { get; } = CountTraps(fight, player.Opponent);

    public bool HasTraps => Traps > 0;

    public bool HasOneLeft => Truths.Count == 1;

    /// <summary>What an imagined fight leaves of the own true relics: how many, or how much life of the last one.</summary>
    public int CountKept(Fight imagined)
    {
        var left = FindTruths(imagined, player.In(imagined));
        return HasOneLeft ? left.Sum(static r => r.Life) : left.Count;
    }

    public static int CountTraps(Fight some, FightPlayer side) => some.Objects.Count(o => o.IsTrapOf(side));
}
