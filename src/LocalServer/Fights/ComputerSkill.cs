namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>What makes the computer play like a person.</summary>
/// <param name="Slips">How often in 100 it takes any sensible play in place of the best.</param>
/// <param name="Rests">How often in 100 it ends its turn before a play.</param>
/// <param name="Pace">What it waits before each play.</param>
public sealed record ComputerSkill(int Slips, int Rests, TimeSpan Pace);
