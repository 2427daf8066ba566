namespace Engine;

/// <summary>Something that a routine waits for. Never an iterator, so that running steps without frames can ignore it.</summary>
public abstract class Waitable
{
    public abstract bool KeepWaiting { get; }

    /// <summary>Goes on in this frame after drawing; yielded there, in the next frame's.</summary>
    public static Waitable EndOfFrame { get; } = new EndOfFrameWait();

    /// <summary>At least the next frame, and as many seconds of game time; may be kept and used again.</summary>
    public static Waitable Seconds(float s) => new SecondsWait(s);

    internal sealed class SecondsWait(float seconds) : Waitable
    {
        internal float Length { get; } = seconds;

        // The routine keeps the moment that it waits for, since one object may serve many waits.
        public override bool KeepWaiting => false;
    }

    internal sealed class EndOfFrameWait : Waitable
    {
        public override bool KeepWaiting => false;
    }
}

/// <summary>Waits as long as a condition holds.</summary>
public sealed class WaitWhile(Func<bool> condition) : Waitable
{
    public override bool KeepWaiting => condition();
}

/// <summary>Waits until a condition holds.</summary>
public sealed class WaitUntil(Func<bool> condition) : Waitable
{
    public override bool KeepWaiting => !condition();
}
