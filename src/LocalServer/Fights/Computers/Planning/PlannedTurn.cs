using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Judging;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Planning;

/// <summary>Several plays of one turn, and what they bring together.</summary>
/// <param name="Plays">In their order.</param>
/// <param name="Saved">See <see cref="Judge.CountSaved"/>.</param>
/// <param name="Taken">How many rival relics that are known to be true it breaks at once. They may be guarded tomorrow.</param>
/// <param name="Outlook">What comes of all of them.</param>
/// <param name="Worth">What it brings, without what is wrong with its plays.</param>
/// <param name="Left">The points that are left.</param>
internal sealed record PlannedTurn(List<Judged> Plays, int Saved, int Taken, Outlook Outlook, double Worth, int Left)
{
    public Judged First => Plays[0];

    public Judged Last => Plays[^1];

    /// <summary>What follows the first play.</summary>
    public Idea[] Next => [.. Plays.Skip(1).Select(static p => p.Idea)];

    public bool Uses(FightCard card) => Plays.Exists(p => p.Card == card);

    /// <summary>The plays without one of them.</summary>
    public IEnumerable<Judged> Without(int index) => Plays.Where((_, at) => at != index);
}
