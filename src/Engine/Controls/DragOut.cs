namespace Engine;

/// <summary>
/// Something that can be dragged, also out of a scrolling list: there the list scrolls first, and the thing takes the drag over once
/// the pointer has gone far enough to the side. Derive from it, or listen to its events; leave it on the thing itself and copy what
/// shall follow the pointer.
/// </summary>
public partial class DragOut : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag
{
    private ScrollView? m_list, m_scrolled;
    private Vector2 m_begun;
    private bool m_isTaken;

    /// <summary>How far to the side, in units of the thing, before it leaves its list.</summary>
    [Authored]
    public float Threshold { get; set; } = 30;

    /// <summary>The drag is the thing's own now.</summary>
    public event Action<PointerEvent>? Taken;

    public event Action<PointerEvent>? Moved;

    /// <summary>Only after <see cref="Taken"/>.</summary>
    public event Action<PointerEvent>? LetGo;

    public void PotentialDrag(PointerEvent e)
    {
        if (m_list != null)
            m_list.PotentialDrag(e);
    }

    public void BeginDrag(PointerEvent e)
    {
        m_isTaken = false;
        if (m_list == null)
        {
            Take(e);
            return;
        }
        m_begun = Raycasts.OnPlane((RectTransform)Transform, e);
        m_scrolled = m_list;
        m_scrolled.BeginDrag(e);
    }

    public void Drag(PointerEvent e)
    {
        if (m_scrolled != null)
        {
            if (m_scrolled.Sees(e))
                m_scrolled.Drag(e);
            else
                EndScrolling(e);
        }
        if (!m_isTaken)
        {
            if (MathF.Abs(Raycasts.OnPlane((RectTransform)Transform, e).X - m_begun.X) < Threshold)
                return;
            EndScrolling(e);
            Take(e);
        }
        WhenMoved(e);
    }

    public void EndDrag(PointerEvent e)
    {
        EndScrolling(e);
        if (!m_isTaken)
            return;
        m_isTaken = false;
        WhenLetGo(e);
    }

    protected virtual void WhenTaken(PointerEvent e) => Taken?.Invoke(e);

    protected virtual void WhenMoved(PointerEvent e) => Moved?.Invoke(e);

    protected virtual void WhenLetGo(PointerEvent e) => LetGo?.Invoke(e);

    protected internal override void WhenEnabled() => m_list = SceneObject.Above<ScrollView>();

    protected internal override void WhenParentChanged() => m_list = SceneObject.Above<ScrollView>();

    private void Take(PointerEvent e)
    {
        m_isTaken = true;
        WhenTaken(e);
    }

    private void EndScrolling(PointerEvent e)
    {
        if (m_scrolled != null)
            m_scrolled.EndDrag(e);
        m_scrolled = null;
    }
}
