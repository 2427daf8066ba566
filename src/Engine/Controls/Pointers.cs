namespace Engine;

/// <summary>Something under a point, with the camera that shows it; null for what lies above all cameras.</summary>
public readonly record struct Hit(SceneObject Object, Camera? Camera, Vector3 Place);

/// <summary>Turns the mouse and fingers into events on what they touch.</summary>
public static class Pointers
{
    private const float THRESHOLD_INCHES = 0.08f;

    /// <summary>Seconds within which a second click may still belong to the first.</summary>
    private const double DOUBLE_CLICK = 0.35;

    /// <summary>Seconds in which nobody has seen yet what has come.</summary>
    private const double HASTE = 0.35;

    private static readonly PointerEvent[] s_mouse = [new() { Id = -1 }, new() { Id = -2 }, new() { Id = -3 }];
    private static readonly Dictionary<int, PointerEvent> s_fingers = [];
    private static readonly List<Component> s_receivers = [];
    private static float? s_threshold;
    private static int s_locks;
    private static (Vector2 Place, double Time, SceneObject? Taker) s_lastClick;
    private static (double Until, Vector2 Place) s_echo;
    private static double s_haste;

    /// <summary>The mouse was used last, not a finger.</summary>
    public static bool MouseInUse { get; private set; } = true;

    /// <summary>Off while anybody wants it so.</summary>
    public static bool Enabled => s_locks == 0;

    /// <summary>The mouse, or the finger that was used last, is over a graphic.</summary>
    public static bool OverInterface { get; private set; }

    /// <summary>In pixels.</summary>
    public static float DragThreshold
    {
        get => s_threshold ?? THRESHOLD_INCHES * Platform.DotsPerInch;
        set => s_threshold = value;
    }

    /// <summary>Mouse buttons and fingers joined: the left button or first finger is 0, the right or second 1, the middle or third 2.</summary>
    public static ButtonState Button(int n)
    {
        if (n > 0 && Mouse.Button(n) is not ButtonState.Up and var state)
            return state;
        if (n >= Touches.Count)
            return ButtonState.Up;
        return Touches.At(n).Phase switch
        {
            TouchPhase.Began => ButtonState.WentDown,
            TouchPhase.Ended => ButtonState.WentUp,
            TouchPhase.Cancelled => ButtonState.Up,
            _ => ButtonState.Held,
        };
    }

    /// <summary>Until <see cref="Enable"/>, presses end without release, click or end of a drag, and nothing is hit.</summary>
    public static void Disable()
    {
        s_locks++;
        foreach (var pointer in s_mouse.Concat(s_fingers.Values))
            Forget(pointer);
    }

    /// <summary>
    /// Something comes or goes away, perhaps by the last click. Was that the first half of a double click, then the second half doesn't press
    /// what is new there.
    /// </summary>
    public static void SkipEcho()
    {
        if (s_lastClick.Time + DOUBLE_CLICK > s_echo.Until)
            s_echo = (s_lastClick.Time + DOUBLE_CLICK, s_lastClick.Place);
    }

    /// <summary>
    /// Something goes away by itself while the player may still press it. For so long, what comes in its place isn't pressed by a pointer that
    /// hasn't moved.
    /// </summary>
    public static void SkipEcho(double seconds)
    {
        s_echo = (Clock.Real + seconds, MouseInUse ? Mouse.Position : s_lastClick.Place);
        SkipHaste();
    }

    /// <summary>
    /// Something has just come by itself, or goes on to its next page. What is pressed right now, wherever it lies, was meant for what stood there
    /// before.
    /// </summary>
    public static void SkipHaste() => s_haste = Clock.Real + HASTE;

    /// <summary>A press is too early, also one of a key.</summary>
    public static bool IsHasty => Clock.Real < s_haste;

    /// <summary>Once for each <see cref="Disable"/>.</summary>
    public static void Enable() => s_locks = Math.Max(0, s_locks - 1);

    /// <summary>Everything under a point, the front first.</summary>
    public static void HitsAt(Vector2 p, List<Hit> into) => Raycasts.All(p, into);

    /// <summary>Hands an event to every receiver on an object, inside the call.</summary>
    public static bool Send(SceneObject to, PointerKind kind, PointerEvent e)
    {
        if (to == null || !to.ActiveInScene)
            return false;
        int first = s_receivers.Count; // receivers may send further events
        foreach (var component in to.Components)
        {
            if (component.Working && PointerHandlers.Takes(component, kind))
                s_receivers.Add(component);
        }
        int last = s_receivers.Count;
        for (int i = first; i < last; i++)
        {
            var receiver = s_receivers[i];
            if (receiver.Doomed)
                continue;
            try
            {
                PointerHandlers.Call(receiver, kind, e);
            }
            catch (Exception failure)
            {
                EngineLog.Error($"{receiver.GetType().Name} on '{receiver.Name}' failed at {kind}", failure);
            }
        }
        s_receivers.RemoveRange(first, last - first);
        return last > first;
    }

    internal static void Reset()
    {
        foreach (var pointer in s_mouse)
        {
            Forget(pointer);
            pointer.Entered.Clear();
            pointer.Position = default;
        }
        s_fingers.Clear();
        s_threshold = null;
        s_locks = 0;
        s_echo = default;
        s_haste = 0;
        s_lastClick = default;
        MouseInUse = true;
        OverInterface = false;
    }

    /// <summary>The frame's step, before anything else of the frame.</summary>
    internal static void Step()
    {
        if (Touches.Used)
            MouseInUse = false;
        else if (Mouse.Used)
            MouseInUse = true;
        // Something destroyed equals null, but would keep its whole screen in memory.
        if (s_lastClick.Taker == null)
            s_lastClick.Taker = null;
        if (!Enabled)
            return;
        if (MouseInUse)
            StepMouse();
        for (int i = 0; i < Touches.Count; i++)
        {
            if (!Touches.At(i).IsMouse)
                StepFinger(Touches.At(i));
        }
    }

    private static void StepMouse()
    {
        var front = Raycasts.Front(Mouse.Position, out var camera, out bool onGraphic);
        if (!Mouse.Inside && s_mouse[0].Pressed == null)
            (front, onGraphic) = (null, false);
        OverInterface = onGraphic;
        for (int button = 0; button < s_mouse.Length; button++)
        {
            var pointer = s_mouse[button];
            Move(pointer, Mouse.Position, front);
            if (button == 0)
            {
                Enter(pointer, front);
                pointer.Scroll = Mouse.Scroll;
                if (Mouse.Scroll != default && front != null)
                    SendUp(front, PointerKind.Scroll, pointer);
            }
            var state = Mouse.Button(button);
            if (state == ButtonState.WentDown)
                Press(pointer, camera);
            Drag(pointer);
            if (state == ButtonState.WentUp)
                Release(pointer);
            else if (Mouse.Cancelled)
                Cancel(pointer);
        }
    }

    private static void StepFinger(Touch touch)
    {
        if (!s_fingers.TryGetValue(touch.Finger, out var pointer))
            s_fingers.Add(touch.Finger, pointer = new() { Id = touch.Finger, Position = touch.Position });
        var front = Raycasts.Front(touch.Position, out var camera, out bool onGraphic);
        OverInterface = onGraphic;
        if (touch.Phase == TouchPhase.Began)
            pointer.Position = touch.Position;
        Move(pointer, touch.Position, front);
        Enter(pointer, front);
        if (touch.Phase == TouchPhase.Began)
            Press(pointer, camera);
        Drag(pointer);
        if (touch.Phase == TouchPhase.Ended)
            Release(pointer);
        else if (touch.Phase == TouchPhase.Cancelled)
            Cancel(pointer);
        else
            return;
        Enter(pointer, null);
        pointer.Hit = null;
    }

    private static void Move(PointerEvent pointer, Vector2 to, SceneObject? front)
    {
        pointer.Delta = to - pointer.Position;
        pointer.Position = to;
        pointer.Hit = front;
    }

    /// <summary>Tells what the pointer has left, from below upwards, then what it has come to.</summary>
    private static void Enter(PointerEvent pointer, SceneObject? front)
    {
        var entered = pointer.Entered;
        if (entered.Count > 0 ? ReferenceEquals(entered[0], front) : front == null)
            return;
        var now = new List<SceneObject>();
        for (var at = front?.Transform; at != null; at = at.Parent)
            now.Add(at.SceneObject);
        foreach (var old in entered.ToArray())
        {
            if (!now.Contains(old))
                Send(old, PointerKind.Exit, pointer);
        }
        var before = entered.ToArray();
        entered.Clear();
        entered.AddRange(now);
        foreach (var next in now)
        {
            if (!before.Contains(next))
                Send(next, PointerKind.Enter, pointer);
        }
    }

    private static void Press(PointerEvent pointer, Camera? camera)
    {
        pointer.PressPosition = pointer.Position;
        pointer.PressTime = Clock.Real;
        pointer.PressCamera = camera;
        pointer.Dragging = false;
        var front = pointer.Hit;
        if (pointer.Id is -1 or >= 0)
            Focus.Selected = Taker(front, PointerKind.Select);
        pointer.Clicked = Taker(front, PointerKind.Click);
        // What took the first half was there all along.
        if (IsHasty || (Clock.Real < s_echo.Until && pointer.Clicked != s_lastClick.Taker && Vector2.Distance(pointer.Position, s_echo.Place) < DragThreshold))
            pointer.Clicked = null;
        pointer.Pressed = SendUp(front, PointerKind.Down, pointer) ?? pointer.Clicked;
        pointer.Dragged = Taker(front, PointerKind.Drag);
        if (pointer.Dragged != null)
            Send(pointer.Dragged, PointerKind.PotentialDrag, pointer);
    }

    private static void Drag(PointerEvent pointer)
    {
        if (pointer.Dragged == null || pointer.Delta == default)
            return;
        if (!pointer.Dragging)
        {
            if (Vector2.Distance(pointer.Position, pointer.PressPosition) < DragThreshold)
                return;
            pointer.Dragging = true;
            Send(pointer.Dragged, PointerKind.BeginDrag, pointer);

            // A button in a list gives the press up to the list.
            if (pointer.Pressed != null && pointer.Pressed != pointer.Dragged)
            {
                Send(pointer.Pressed, PointerKind.Up, pointer);
                pointer.Pressed = pointer.Clicked = null;
            }
        }
        if (pointer.Dragged != null)
            Send(pointer.Dragged, PointerKind.Drag, pointer);
    }

    private static void Release(PointerEvent pointer)
    {
        if (pointer.Pressed != null)
            Send(pointer.Pressed, PointerKind.Up, pointer);
        if (pointer.Clicked != null && pointer.Clicked == Taker(pointer.Hit, PointerKind.Click))
        {
            s_lastClick = (pointer.PressPosition, Clock.Real, pointer.Clicked);
            Send(pointer.Clicked, PointerKind.Click, pointer);
        }
        if (pointer.Dragging && pointer.Hit != null)
            SendUp(pointer.Hit, PointerKind.Drop, pointer);
        if (pointer.Dragging && pointer.Dragged != null)
            Send(pointer.Dragged, PointerKind.EndDrag, pointer);
        Forget(pointer);
    }

    /// <summary>Nothing stays pressed or held when the player turns to another window; nothing is clicked or dropped either.</summary>
    private static void Cancel(PointerEvent pointer)
    {
        if (pointer.Pressed != null)
        {
            Send(pointer.Pressed, PointerKind.Cancel, pointer);
            Send(pointer.Pressed, PointerKind.Up, pointer);
        }
        if (pointer.Dragging && pointer.Dragged != null)
            Send(pointer.Dragged, PointerKind.EndDrag, pointer);
        Forget(pointer);
    }

    private static void Forget(PointerEvent pointer)
    {
        pointer.Pressed = pointer.Clicked = pointer.Dragged = null;
        pointer.Dragging = false;
    }

    /// <summary>The nearest object upwards that takes an event.</summary>
    public static SceneObject? Taker(SceneObject? from, PointerKind kind)
    {
        for (var at = from?.Transform; at != null; at = at.Parent)
        {
            foreach (var component in at.SceneObject.Components)
            {
                if (component.Working && PointerHandlers.Takes(component, kind))
                    return at.SceneObject;
            }
        }
        return null;
    }

    private static SceneObject? SendUp(SceneObject? from, PointerKind kind, PointerEvent e)
    {
        var taker = Taker(from, kind);
        if (taker != null)
            Send(taker, kind, e);
        return taker;
    }
}

/// <summary>The control that keys go to.</summary>
public static class Focus
{
    private static readonly PointerEvent s_event = new();
    private static SceneObject? s_selected;

    /// <summary>Null when none is selected, or its object is gone.</summary>
    public static SceneObject? Selected
    {
        get => s_selected == null ? null : s_selected;
        set
        {
            if (s_selected == value)
                return;
            var old = s_selected;
            s_selected = value;
            if (old != null)
                Pointers.Send(old, PointerKind.Deselect, s_event);
            if (value != null && s_selected == value)
                Pointers.Send(value, PointerKind.Select, s_event);
        }
    }

    /// <summary>The player is typing; who acts on keys asks this first.</summary>
    public static bool Editing { get; internal set; }

    /// <summary>Whose text this frame's keys were for, also when one of them has ended the editing. The same key means nothing else.</summary>
    public static TextField? Writer { get; internal set; }

    internal static void Reset()
    {
        s_selected = null;
        Writer = null;
        Editing = false;
    }
}
