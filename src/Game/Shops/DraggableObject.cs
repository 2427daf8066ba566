/*
 * Decides whether a drag scrolls the list around the object or moves the object itself. BeginDrag
 * gives the drag to the scroll view above, and Drag feeds that view until the pointer leaves it or
 * has gone far enough sideways. Only the sideways way raises the subclass's begin event, after
 * which the subclass gets every move. With no scroll view above, the subclass gets everything
 * directly.
 */
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Shops;

/// <summary>Something that can be dragged out of a list that is itself scrolled by dragging: sideways it goes with the pointer.</summary>
public partial class DraggableObject : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag
{
    /// <summary>How far sideways the pointer must have gone, in the object's own units.</summary>
    [Authored] private float m_dragInScrollThreashold = 40;

    private ScrollView? m_parentScrollRect;
    /// <summary>
    /// Never both true. Both are false during a drag when the pointer has left the list but not yet
    /// gone far enough sideways.
    /// </summary>
    private bool m_draggingScrollRect, m_draggingElementInScrollRect;
    private Vector2 m_startDraggingPos;

    public void PotentialDrag(PointerEvent e)
    {
        if (m_parentScrollRect != null)
            m_parentScrollRect.PotentialDrag(e);
    }

    public void BeginDrag(PointerEvent e)
    {
        m_draggingElementInScrollRect = false;
        if (m_parentScrollRect == null)
        {
            DispatchOnBeginDragEvent(e);
            return;
        }
        m_parentScrollRect.BeginDrag(e);
        m_draggingScrollRect = true;
        // Measured from where the button went down, so the way covered before the drag was noticed
        // counts too.
        m_startDraggingPos = ((RectTransform)Transform).FromScreen(e.PressPosition);
    }

    public void Drag(PointerEvent e)
    {
        if (m_parentScrollRect == null)
        {
            DispatchOnDragEvent(e);
            return;
        }
        if (m_draggingScrollRect)
        {
            if (IsOver(m_parentScrollRect, e))
                m_parentScrollRect.Drag(e);
            else
                EndScrolling(e);
        }
        if (!m_draggingElementInScrollRect)
        {
            // Up and down don't count. With a threshold of 40, going from 10 to -35 gives -45,
            // which is enough.
            float distance = ((RectTransform)Transform).FromScreen(e.Position).X - m_startDraggingPos.X;
            if (MathF.Abs(distance) < m_dragInScrollThreashold)
                return;
            // The list must let go before the object is taken, or both would follow the pointer.
            EndScrolling(e);
            m_draggingElementInScrollRect = true;
            DispatchOnBeginDragEvent(e);
        }
        // The move that starts the drag goes out twice, as begin and as drag, so the object
        // follows at once.
        DispatchOnDragEvent(e);
    }

    public void EndDrag(PointerEvent e)
    {
        EndScrolling(e);
        // A drag that only scrolled had no begin event, so it gets no end event either.
        if (m_parentScrollRect == null || m_draggingElementInScrollRect)
            DispatchOnEndDragEvent(e);
        m_draggingElementInScrollRect = false;
    }

    protected virtual void DispatchOnBeginDragEvent(PointerEvent e)
    {
    }

    protected virtual void DispatchOnEndDragEvent(PointerEvent e)
    {
    }

    protected virtual void DispatchOnDragEvent(PointerEvent e)
    {
    }

    protected override void WhenCreated() => WhenParentChanged();

    protected override void WhenParentChanged() => m_parentScrollRect = SceneObject.Above<ScrollView>(inactive: true);

    private static bool IsOver(ScrollView view, PointerEvent e)
    {
        var area = (RectTransform)view.Transform;
        return area.Rect.Contains(area.FromScreen(e.Position));
    }

    private void EndScrolling(PointerEvent e)
    {
        // Does nothing unless BeginDrag's scrolling still goes on, so it can be called from
        // several places and the list hears of one end only.
        if (m_draggingScrollRect && m_parentScrollRect != null)
            m_parentScrollRect.EndDrag(e);
        m_draggingScrollRect = false;
    }
}
