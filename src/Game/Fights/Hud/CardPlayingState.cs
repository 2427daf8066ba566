namespace Corvane.ZEP.Fights.Hud;

/// <summary>What came of a card that was dropped.</summary>
/// <param name="deferredAction">For whoever decides later.</param>
public sealed class CardPlayingState(Action deferredAction)
{
    public bool Played { get; private set; }

    /// <summary>Somebody will decide later: a second target is being chosen.</summary>
    public bool Deferred { get; private set; }

    public Action DeferredAction { get; } = deferredAction;

    public void SetPlayed() => Played = true;
    public void SetDeferred() => Deferred = true;
}
