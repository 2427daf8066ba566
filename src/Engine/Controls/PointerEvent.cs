namespace Engine;

/// <summary>The events of pointers and controls, with the numbers that templates store.</summary>
public enum PointerKind
{
    Enter = 0,
    Exit = 1,
    Down = 2,
    Up = 3,
    Click = 4,
    Drag = 5,
    Drop = 6,
    Scroll = 7,
    UpdateSelected = 8,
    Select = 9,
    Deselect = 10,
    Move = 11,
    PotentialDrag = 12,
    BeginDrag = 13,
    EndDrag = 14,
    Submit = 15,
    Cancel = 16,
}

/// <summary>A pointer as it is now. There is one record for each, updated in place, which routines may keep and read later.</summary>
public sealed class PointerEvent
{
    /// <summary>The mouse is -1 with its left button, -2 with the right and -3 with the middle one; fingers count from 0.</summary>
    public int Id { get; internal set; }

    /// <summary>In pixels from the lower left corner.</summary>
    public Vector2 Position { get; internal set; }

    /// <summary>Since the last frame.</summary>
    public Vector2 Delta { get; internal set; }

    public Vector2 PressPosition { get; internal set; }

    public Vector2 Scroll { get; internal set; }

    /// <summary>Real time since the start.</summary>
    public double PressTime { get; internal set; }

    /// <summary>The camera whose picture was pressed.</summary>
    public Camera? PressCamera { get; internal set; }

    public bool Dragging { get; internal set; }

    /// <summary>The front object under the pointer.</summary>
    public SceneObject? Hit { get; internal set; }

    /// <summary>What took the press.</summary>
    public SceneObject? Pressed { get; internal set; }

    /// <summary>What takes the drag.</summary>
    public SceneObject? Dragged { get; internal set; }

    /// <summary>Where a click may end.</summary>
    internal SceneObject? Clicked { get; set; }

    /// <summary>The objects that were told that the pointer is over them, the lowest first.</summary>
    internal List<SceneObject> Entered { get; } = [];

    public bool IsMouse => Id < 0;
}

public interface IPointerEnter : IComponent
{
    void PointerEnter(PointerEvent e);
}

public interface IPointerExit : IComponent
{
    void PointerExit(PointerEvent e);
}

public interface IPointerDown : IComponent
{
    void PointerDown(PointerEvent e);
}

public interface IPointerUp : IComponent
{
    void PointerUp(PointerEvent e);
}

public interface IPointerClick : IComponent
{
    void PointerClick(PointerEvent e);
}

/// <summary>A press that may become a drag.</summary>
public interface IPotentialDrag : IComponent
{
    void PotentialDrag(PointerEvent e);
}

public interface IBeginDrag : IComponent
{
    void BeginDrag(PointerEvent e);
}

public interface IDrag : IComponent
{
    void Drag(PointerEvent e);
}

public interface IEndDrag : IComponent
{
    void EndDrag(PointerEvent e);
}

/// <summary>Something that was dragged is let go here.</summary>
public interface IDrop : IComponent
{
    void Drop(PointerEvent e);
}

public interface IScroll : IComponent
{
    void Scroll(PointerEvent e);
}

public interface ISelect : IComponent
{
    void Select(PointerEvent e);
}

public interface IDeselect : IComponent
{
    void Deselect(PointerEvent e);
}

public interface ISubmit : IComponent
{
    void Submit(PointerEvent e);
}

/// <summary>A press ended without a release, as when the window lost the player.</summary>
public interface IPointerCancel : IComponent
{
    void PointerCancel(PointerEvent e);
}

/// <summary>Takes only some kinds of event, all by one operation; the others go on to what lies above.</summary>
public interface IPointerTaker : IComponent
{
    bool Takes(PointerKind kind);
    void Take(PointerKind kind, PointerEvent e);
}

internal static class PointerHandlers
{
    /// <summary>Hands an event to a component; false when it doesn't take this kind.</summary>
    internal static bool Call(Component to, PointerKind kind, PointerEvent e)
    {
        switch (kind, to)
        {
            case (_, IPointerTaker t) when t.Takes(kind): t.Take(kind, e); return true;
            case (PointerKind.Enter, IPointerEnter t): t.PointerEnter(e); return true;
            case (PointerKind.Exit, IPointerExit t): t.PointerExit(e); return true;
            case (PointerKind.Down, IPointerDown t): t.PointerDown(e); return true;
            case (PointerKind.Up, IPointerUp t): t.PointerUp(e); return true;
            case (PointerKind.Click, IPointerClick t): t.PointerClick(e); return true;
            case (PointerKind.Drag, IDrag t): t.Drag(e); return true;
            case (PointerKind.Drop, IDrop t): t.Drop(e); return true;
            case (PointerKind.Scroll, IScroll t): t.Scroll(e); return true;
            case (PointerKind.Select, ISelect t): t.Select(e); return true;
            case (PointerKind.Deselect, IDeselect t): t.Deselect(e); return true;
            case (PointerKind.PotentialDrag, IPotentialDrag t): t.PotentialDrag(e); return true;
            case (PointerKind.BeginDrag, IBeginDrag t): t.BeginDrag(e); return true;
            case (PointerKind.EndDrag, IEndDrag t): t.EndDrag(e); return true;
            case (PointerKind.Submit, ISubmit t): t.Submit(e); return true;
            case (PointerKind.Cancel, IPointerCancel t): t.PointerCancel(e); return true;
            default: return false;
        }
    }

    internal static bool Takes(Component to, PointerKind kind) => to is IPointerTaker taker && taker.Takes(kind) || kind switch
    {
        PointerKind.Enter => to is IPointerEnter,
        PointerKind.Exit => to is IPointerExit,
        PointerKind.Down => to is IPointerDown,
        PointerKind.Up => to is IPointerUp,
        PointerKind.Click => to is IPointerClick,
        PointerKind.Drag => to is IDrag,
        PointerKind.Drop => to is IDrop,
        PointerKind.Scroll => to is IScroll,
        PointerKind.Select => to is ISelect,
        PointerKind.Deselect => to is IDeselect,
        PointerKind.PotentialDrag => to is IPotentialDrag,
        PointerKind.BeginDrag => to is IBeginDrag,
        PointerKind.EndDrag => to is IEndDrag,
        PointerKind.Submit => to is ISubmit,
        PointerKind.Cancel => to is IPointerCancel,
        _ => false,
    };
}
