namespace Corvane.ZEP.Fights.Model;

/// <summary>How far a fight has come, in order. What is due on the screen follows from it.</summary>
public enum FightPhase
{
    /// <summary>It runs already, and its state is still to come.</summary>
    Unknown,

    Beginning,

    /// <summary>The opening hands are dealt, and the players choose.</summary>
    Hands,

    /// <summary>They stand, and nobody has begun yet.</summary>
    Relics,

    Turn,

    /// <summary>The creatures of who was on turn walk.</summary>
    Movement,

    Over,
}
