/*
 * Hands a settable time and zone to code that asks a TimeProvider; timers and timestamps keep the
 * base behaviour.
 */
namespace LocalServer.Tests;

/// <summary>Stands still until it is set.</summary>
internal sealed class TestClock : TimeProvider
{
    public DateTimeOffset Now { get; set; }

    public TimeZoneInfo Zone { get; set; } = TimeZoneInfo.Utc;

    public override TimeZoneInfo LocalTimeZone => Zone;

    public override DateTimeOffset GetUtcNow() => Now;
}
