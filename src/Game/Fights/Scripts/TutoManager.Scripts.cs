/*
 * Holds two optional hooks, each given a card's movement event and the usual animation parameter
 * or script, and returning what to use, possibly null.
 */
using Corvane.ZEP.Fights.Flights;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Scripts;

namespace Corvane.ZEP.Tutorials;

/// <summary>May change how a card's way is shown.</summary>
public delegate T? EventOverride<T>(CardMovedEvent evt, T? usual) where T : class;

public static partial class TutoManager
{
    public static EventOverride<CardAnimationParameter>? OverrideCardMovementAnimParam { get; set; }
    public static EventOverride<ScriptSequence>? OverrideCardMovementScript { get; set; }
}
