namespace Corvane.ZEP.Core;

/// <summary>Hands on what pointers do to its object.</summary>
public sealed partial class MouseHandler : Component, IPointerEnter, IPointerExit, IPointerDown, IPointerUp, IPointerClick, IPointerCancel, IBeginDrag, IDrag, IEndDrag
{
    public event Action<PointerEvent>? PointerEnter;
    public event Action<PointerEvent>? PointerExit;
    public event Action<PointerEvent>? PointerDown;
    public event Action<PointerEvent>? PointerUp;
    public event Action<PointerEvent>? PointerClick;

    /// <summary>The player has turned to another window; what ends now was not meant.</summary>
    public event Action<PointerEvent>? PointerCancel;

    public event Action<PointerEvent>? BeginDrag;
    public event Action<PointerEvent>? Drag;
    public event Action<PointerEvent>? EndDrag;

    public bool MouseOver { get; private set; }

    void IPointerEnter.PointerEnter(PointerEvent e)
    {
        MouseOver = true;
        PointerEnter?.Invoke(e);
    }

    void IPointerExit.PointerExit(PointerEvent e)
    {
        MouseOver = false;
        PointerExit?.Invoke(e);
    }

    void IPointerDown.PointerDown(PointerEvent e) => PointerDown?.Invoke(e);
    void IPointerUp.PointerUp(PointerEvent e) => PointerUp?.Invoke(e);
    void IPointerClick.PointerClick(PointerEvent e) => PointerClick?.Invoke(e);
    void IPointerCancel.PointerCancel(PointerEvent e) => PointerCancel?.Invoke(e);
    void IBeginDrag.BeginDrag(PointerEvent e) => BeginDrag?.Invoke(e);
    void IDrag.Drag(PointerEvent e) => Drag?.Invoke(e);
    void IEndDrag.EndDrag(PointerEvent e) => EndDrag?.Invoke(e);
}

/// <summary>Switches all pointers off and on. They are on again when all have said so who switched them off.</summary>
public sealed partial class CursorManager : Component
{
    public static CursorManager? Instance { get; private set; }

    public static bool HasInstance => Instance != null;

    public static bool IsEnabled => Pointers.Enabled;

    public static void Enable() => Pointers.Enable();

    public static void Disable() => Pointers.Disable();

    protected override void WhenCreated() => Instance = this;

    protected override void WhenDestroyed()
    {
        if (ReferenceEquals(Instance, this))
            Instance = null;
    }
}

/// <summary>Whether keys lead from one control to the next; not while the player writes to somebody.</summary>
public sealed partial class StandaloneNavigation : Component
{
    public bool Active { get; set; } = true;
}
