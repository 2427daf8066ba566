/*
 * Turns the engine's touches or mouse into pointers with press edges, positions and timers. The
 * first read of InputsManager.Instance also creates a scene object with an InputsDriver, which
 * calls Update once a frame. Update feeds either the mouse or the touches into InputScreen
 * objects, and readers then take InputScreen0 and InputScreen1. Edges such as OnDown compare two
 * successive updates, so they hold until the next one. When the driver is destroyed the manager is
 * dropped, and the next read builds a new pair.
 */
namespace Corvane.ZEP.Core;

/// <summary>A finger or the mouse, with the times of its presses.</summary>
public sealed class InputScreen
{
    private const float DOUBLECLIC_DURATION = 0.2f;

    private bool m_lastIsDown, m_resetting;

    public bool IsDown { get; private set; }
    public bool OnDown => IsDown && !m_lastIsDown;
    public bool OnUp => !IsDown && m_lastIsDown;
    public bool OnDoubleClick => OnDown && LastClicTimer < DOUBLECLIC_DURATION;
    /// <summary>
    /// Still true in the frame of the release, so that OnUp can be handled before the pointer
    /// counts as idle.
    /// </summary>
    public bool IsUsed => IsDown || m_lastIsDown;

    public Vector2 Position { get; private set; }
    public Vector2 PressedPosition { get; private set; }

    /// <summary>Seconds of the current press.</summary>
    public float PressedTimer { get; private set; }

    /// <summary>Seconds since the last release.</summary>
    public float UnPressedTimer { get; private set; } = float.MaxValue;

    /// <summary>Seconds between the release before the current press and that press.</summary>
    public float LastClicTimer { get; private set; } = float.MaxValue;

    public void Update(bool isDown, Vector2 position)
    {
        if (m_resetting)
            return;
        (m_lastIsDown, IsDown, Position) = (IsDown, isDown, position);
        if (isDown)
            PressedTimer += Clock.Delta;
        else
            UnPressedTimer += Clock.Delta;
        // The timers must have advanced before this. With frames of 0.05 s, a release sets
        // UnPressedTimer to 0, two more frames without a press make it 0.1, and the next press
        // copies that to LastClicTimer: 0.1 < 0.2 is a double click.
        if (OnDown)
            (LastClicTimer, PressedTimer, PressedPosition) = (UnPressedTimer, 0, position);
        if (OnUp)
            UnPressedTimer = 0;
    }

    /// <summary>Ignores what goes on until a new press begins.</summary>
    public void Reset()
    {
        // Clearing both flags keeps OnUp from firing for the press that is dropped.
        IsDown = m_lastIsDown = false;
        PressedTimer = 0;
        // As large as before any press, so the next press can't count as a double click, and
        // Choose ranks this screen last among lifted ones.
        UnPressedTimer = float.MaxValue;
        m_resetting = true;
    }

    public void StopReset() => m_resetting = false;
}

/// <summary>Names a primary and a secondary pointer among all fingers; with a mouse, a held key stands for the second finger.</summary>
public sealed class InputsManager
{
    public const Key SECOND_TOUCH_EMULATION_KEY = Key.LeftControl;

    private readonly List<(int Finger, InputScreen Screen)> m_inputScreens = [];

    public static InputsManager Instance
    {
        get
        {
            if (field != null)
                return field;
            // Set before the driver is added, so that a read of Instance during that call finds
            // this manager and doesn't make another.
            field = new();
            new SceneObject("Inputs").Add<InputsDriver>();
            return field;
        }
        private set;
    }

    public InputScreen InputScreen0 { get; private set; } = new();
    public InputScreen InputScreen1 { get; private set; } = new();

    /// <summary>Fingers that lie on the screen since an earlier frame.</summary>
    public static int GetInputCount() => Count(TouchPhase.Moved, TouchPhase.Stationary);

    public static int GetRealTouchCount() => Count(TouchPhase.Began, TouchPhase.Moved, TouchPhase.Stationary);

    public void Update()
    {
        if (Pointers.MouseInUse)
            UpdateMouseInput();
        else
            UpdateTouchInput();
    }

    public void UpdateTouchInput()
    {
        for (int i = 0; i < Touches.Count; i++)
        {
            int finger = Touches.At(i).Finger;
            if (!m_inputScreens.Exists(s => s.Finger == finger))
                m_inputScreens.Add((finger, new()));
        }
        // Fingers stay listed after they are lifted. One without a touch is updated as up at its
        // last position, which gives its OnUp and keeps its release timer running.
        foreach (var (finger, screen) in m_inputScreens)
        {
            if (Find(finger) is not { } touch)
            {
                screen.Update(false, screen.Position);
                continue;
            }
            // Must come before Update, which would otherwise ignore the new press and miss its
            // OnDown.
            if (touch.Phase == TouchPhase.Began)
                screen.StopReset();
            screen.Update(touch.Phase is TouchPhase.Began or TouchPhase.Moved or TouchPhase.Stationary, touch.Position);
        }
        // The roles may pass to other screens. If A has pressed for 0.5 s and B for 0.2 s, A is
        // primary; once A is lifted, B is, and A's OnUp shows on InputScreen1.
        InputScreen0 = Choose(null, InputScreen0);
        InputScreen1 = Choose(InputScreen0, InputScreen1);
    }

    public void UpdateMouseInput()
    {
        if (InputUtility.GetPointerDown)
        {
            InputScreen0.StopReset();
            InputScreen1.StopReset();
        }
        bool isDown = InputUtility.GetPointerDown || InputUtility.IsPointerDown;
        bool emulates = Keys.Held(SECOND_TOUCH_EMULATION_KEY);
        // While the key is held the primary stays where it was and the secondary follows the
        // mouse: held at X 100 and dragged to 300, they are 200 apart. The frame of the key's
        // release still keeps the primary in place.
        InputScreen0.Update(isDown, emulates || Keys.Up(SECOND_TOUCH_EMULATION_KEY) ? InputScreen0.Position : InputUtility.PointerPosition);
        InputScreen1.Update(emulates && isDown, InputUtility.PointerPosition);
    }

    internal static void Forget() => Instance = null!;

    private static Touch? Find(int finger)
    {
        for (int i = 0; i < Touches.Count; i++)
        {
            if (Touches.At(i).Finger == finger)
                return Touches.At(i);
        }
        return null;
    }

    private static int Count(params ReadOnlySpan<TouchPhase> phases)
    {
        int count = 0;
        for (int i = 0; i < Touches.Count; i++)
        {
            if (phases.Contains(Touches.At(i).Phase))
                count++;
        }
        return count;
    }

    /// <summary>The finger that has pressed longest; of none, the one that was lifted last.</summary>
    private InputScreen Choose(InputScreen? except, InputScreen otherwise)
    {
        var others = m_inputScreens.Select(s => s.Screen).Where(s => s != except).ToList();
        // MaxBy and MinBy give null for an empty list, so with no other finger known the role
        // keeps its present screen.
        return others.Where(s => s.IsDown).MaxBy(s => s.PressedTimer) ?? others.MinBy(s => s.UnPressedTimer) ?? otherwise;
    }
}

internal sealed partial class InputsDriver : Component
{
    protected override void EachFrame() => InputsManager.Instance.Update();

    protected override void WhenDestroyed() => InputsManager.Forget();
}
