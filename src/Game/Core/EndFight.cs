namespace Corvane.ZEP;

/// <summary>How a fight ended for the player.</summary>
public enum EndFight { Lose, Win, Cancelled, Draw }
