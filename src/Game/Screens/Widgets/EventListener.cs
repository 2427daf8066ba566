/*
 * Carries pointer input from an object to whoever needs it, or keeps the object's graphics out of
 * it. The components work independently of each other. Some answer a pointer call at once, by
 * raising an event, sending the call on to a scroll view or setting off an animation. The one that
 * forwards drags depends on a view it looked up earlier, on creation or at a change of parent. The
 * one that lets pointers through handles no pointer calls and only switches a flag on graphics
 * when it is enabled or disabled.
 */
namespace Corvane.ZEP.Screens.Widgets;

/// <summary>Hands on what pointers do to its object.</summary>
public sealed partial class EventListener : Component, IPointerEnter, IPointerExit, IPointerClick, IPointerUp, IPointerDown
{
    public event Action<PointerEvent>? OnPointerEnter;
    public event Action<PointerEvent>? OnPointerExit;
    public event Action<PointerEvent>? OnPointerClick;
    public event Action<PointerEvent>? OnPointerUp;
    public event Action<PointerEvent>? OnPointerDown;

    public void PointerEnter(PointerEvent e) => OnPointerEnter?.Invoke(e);

    public void PointerExit(PointerEvent e) => OnPointerExit?.Invoke(e);

    public void PointerClick(PointerEvent e) => OnPointerClick?.Invoke(e);

    public void PointerUp(PointerEvent e) => OnPointerUp?.Invoke(e);

    public void PointerDown(PointerEvent e) => OnPointerDown?.Invoke(e);
}

/// <summary>Lets a control that takes drags itself stand in a scrolled list: the list gets them too.</summary>
public sealed partial class DispatchEventsToParentScrollRect : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag, IScroll
{
    private ScrollView? m_scrollRect;

    public bool HasScrolRect => m_scrollRect != null;

    public void PotentialDrag(PointerEvent e) => HandOn(PointerKind.PotentialDrag, e);

    public void BeginDrag(PointerEvent e) => HandOn(PointerKind.BeginDrag, e);

    public void Drag(PointerEvent e) => HandOn(PointerKind.Drag, e);

    public void EndDrag(PointerEvent e) => HandOn(PointerKind.EndDrag, e);

    public void Scroll(PointerEvent e) => HandOn(PointerKind.Scroll, e);

    protected override void WhenCreated() => Find();

    /// <summary>
    /// A control can be created before it is put into its list, so a new parent means a new search.
    /// </summary>
    protected override void WhenParentChanged() => Find();

    private void Find()
    {
        if (SceneObject.Above<ScrollView>(inactive: true).Is(out ScrollView? found))
            m_scrollRect = found;
    }

    /// <summary>
    /// Passes the same event object on under its own kind; without a view nothing is sent.
    /// </summary>
    private void HandOn(PointerKind kind, PointerEvent e)
    {
        // A view on the same object has the event already.
        if (m_scrollRect != null && m_scrollRect.SceneObject != SceneObject)
            Pointers.Send(m_scrollRect.SceneObject, kind, e);
    }
}

/// <summary>Something of the world that moves when it is clicked.</summary>
public sealed partial class InteractiveElement : Component, IPointerClick
{
    private const string PLAY = "play";

    [Authored]
    private Animator m_animator;

    public void PointerClick(PointerEvent e)
    {
        // Lets -1 and everything from 0 up through; -2, which Clickable takes for the right mouse
        // button, does nothing.
        if (e.Id is -1 or >= 0)
            m_animator.Trigger(PLAY);
    }
}

/// <summary>Lets pointers through the graphics of its object.</summary>
public sealed partial class IgnoreRaycast : Component
{
    protected override void WhenEnabled() => SetTakesPointer(false);

    protected override void WhenDisabled() => SetTakesPointer(true);

    private void SetTakesPointer(bool takes)
    {
        // Gathered afresh on each switch, so graphics added since the last one are included.
        var graphics = new List<Graphic>();
        SceneObject.All(graphics);
        foreach (var graphic in graphics)
            graphic.TakesPointer = takes;
    }
}
