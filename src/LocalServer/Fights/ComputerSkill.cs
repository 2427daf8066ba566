namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>What makes the computer play like a person.</summary>
/// <param name="Slips">How often in 100 it takes another sensible play than the best; who does so seldom also chooses among better ones.</param>
/// <param name="Rests">How often in 100 it ends its turn before a further play. One it always makes, if it can.</param>
/// <param name="Pace">What it waits before each play.</param>
public sealed record ComputerSkill(int Slips, int Rests, TimeSpan Pace);
