namespace Corvane.ZEP.LocalServer.Fights.Computers;

/// <summary>What makes the computer play like a person.</summary>
/// <param name="Slips">
/// Above 50, how often in 100 it takes another sensible play than the best. Up to there it only overlooks cards of its hand, half as often.
/// </param>
/// <param name="Rests">How often in 100 it ends its turn before a further play. One it always makes, if it can.</param>
/// <param name="Pace">What it waits before each play.</param>
public sealed record ComputerSkill(int Slips, int Rests, TimeSpan Pace)
{
    /// <summary>Only its first play of a turn is a good one; then come its cheapest creatures. So it is weak, but doesn't look asleep.</summary>
    public bool IsModest { get; init; }

    /// <summary>All chances are out of so many.</summary>
    public const int ALWAYS = 100;

    /// <summary>Up to so many slips nobody sees one.</summary>
    public const int CAREFUL = 50;
}
