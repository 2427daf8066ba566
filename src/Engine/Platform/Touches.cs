/*
 * Keeps one list of touches that lasts from frame to frame. BeginFrame drops the touches that are
 * over and marks the others as resting; then Take enters finger events and FollowMouse the mouse
 * button, both through Begin and Move. BeginFrame has to come before the frame's events, or it
 * would wipe out the phases and deltas they set.
 */
namespace Engine;

public enum TouchPhase
{
    Began,
    Moved,
    Stationary,
    Ended,
    Cancelled,
}

/// <summary>A finger on the screen, or the left mouse button.</summary>
/// <param name="Finger">The lowest number that was free when the touch began.</param>
public readonly record struct Touch(int Finger, TouchPhase Phase, Vector2 Position, Vector2 Delta, bool IsMouse);

/// <summary>The touches of this frame. The pressed left mouse button is one of them.</summary>
public static class Touches
{
    private const long MOUSE = long.MinValue;

    private static readonly List<(long Id, Touch Touch)> s_touches = [];

    public static int Count => s_touches.Count;

    /// <summary>
    /// The index is a place in the list, which shifts as touches leave; only Finger stays the same
    /// for a touch.
    /// </summary>
    public static Touch At(int i) => s_touches[i].Touch;

    /// <summary>A finger did something in this frame.</summary>
    internal static bool Used { get; private set; }

    internal static void Reset() => s_touches.Clear();

    internal static void BeginFrame()
    {
        Used = false;
        // Goes before the loop, which would otherwise turn ended touches into stationary ones that
        // stay.
        s_touches.RemoveAll(static t => t.Touch.Phase is TouchPhase.Ended or TouchPhase.Cancelled);
        for (int i = 0; i < s_touches.Count; i++)
            s_touches[i] = (s_touches[i].Id, s_touches[i].Touch with { Phase = TouchPhase.Stationary, Delta = default });
    }

    /// <summary>Follows the left mouse button, once the frame's events are known.</summary>
    internal static void FollowMouse()
    {
        switch (Mouse.Button(0))
        {
            case ButtonState.WentDown:
                Begin(MOUSE, Mouse.Position);
                break;
            case ButtonState.Held:
                Move(MOUSE, Mouse.Position, TouchPhase.Moved);
                break;
            case ButtonState.WentUp:
                Move(MOUSE, Mouse.Position, TouchPhase.Ended);
                break;
            default:
                if (Mouse.Cancelled)
                    Move(MOUSE, Mouse.Position, TouchPhase.Cancelled);
                break;
        }
    }

    internal static void Take(InputEvent e)
    {
        Used = true;
        switch (e.Kind)
        {
            case InputKind.TouchDown:
                Begin(e.Id, e.At);
                break;
            case InputKind.TouchMove:
                Move(e.Id, e.At, TouchPhase.Moved);
                break;
            default:
                Move(e.Id, e.At, e.Kind == InputKind.TouchUp ? TouchPhase.Ended : TouchPhase.Cancelled);
                break;
        }
    }

    /// <summary>
    /// The touches stay listed as cancelled until the next BeginFrame, so that readers can see it.
    /// </summary>
    internal static void Cancel()
    {
        for (int i = 0; i < s_touches.Count; i++)
            s_touches[i] = (s_touches[i].Id, s_touches[i].Touch with { Phase = TouchPhase.Cancelled });
    }

    private static void Begin(long id, Vector2 at)
    {
        int finger = 0;
        // With fingers 0 and 2 down, the new one becomes 1. An ended touch holds its number until
        // BeginFrame removes it.
        while (s_touches.Exists(t => t.Touch.Finger == finger))
            finger++;
        s_touches.Add((id, new(finger, TouchPhase.Began, at, default, id == MOUSE)));
    }

    private static void Move(long id, Vector2 at, TouchPhase phase)
    {
        int i = 0;
        while (i < s_touches.Count && s_touches[i].Id != id)
            i++;
        if (i == s_touches.Count)
            return;
        var touch = s_touches[i].Touch;
        // Cancelled is final within the frame. A move to the same place changes nothing, so a
        // resting touch stays Stationary.
        if (touch.Phase == TouchPhase.Cancelled || (phase == TouchPhase.Moved && at == touch.Position))
            return;
        // A touch that begins and moves in one frame still shows Began, but an end replaces it.
        var shown = phase == TouchPhase.Moved && touch.Phase == TouchPhase.Began ? TouchPhase.Began : phase;
        // Adds up several moves in a frame: from x 10 to 13 to 15 gives 3, then 5.
        s_touches[i] = (id, touch with { Phase = shown, Position = at, Delta = touch.Delta + at - touch.Position });
    }
}
