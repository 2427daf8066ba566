/*
 * Lays out a scrolling strip whose elements are squeezed into a pile at either end once they pass
 * its edge. Adding, removing, scrolling and resizing only raise two dirty flags; the next frame
 * sets the content's width and then places the elements. Placing drives each element's state and
 * visibility, whose setters raise events on a real change, so a derived class can react there.
 * Sizes come from UpdateGridSize, which runs at the start and on resizing.
 */
namespace Corvane.ZEP.Fights.Flights;

/// <summary>Something in a strip: side by side with others, or piled up at an end.</summary>
public partial class PileLayoutElement : Component
{
    private State m_state;
    /// <summary>
    /// Starts false, so the first placement within reach raises the event.
    /// </summary>
    private bool m_visible;

    public event Action<bool>? OnVisiblityChanged;
    public event Action<State, State>? OnStateChanged;

    /// <summary>
    /// None holds before the first placement and after removal; Preview is the stretch between the
    /// piles.
    /// </summary>
    public enum State { None, RightPiled, Preview, LeftPiled }

    public State CurrentState
    {
        get => m_state;
        set
        {
            if (m_state == value)
                return;
            var old = m_state;
            m_state = value;
            // Raised after the field is set, so handlers already read the new state.
            OnStateChanged?.Invoke(old, value);
        }
    }

    public bool Visible
    {
        get => m_visible;
        set
        {
            if (m_visible == value)
                return;
            m_visible = value;
            OnVisiblityChanged?.Invoke(value);
        }
    }

    /// <summary>From 0 at the pile to 1 away from it.</summary>
    public virtual void SetFadeToPile(float value)
    {
    }

    /// <summary>From 0 on the pile's edge to 1 deep within.</summary>
    public virtual void SetFadeInPile(float value)
    {
    }
}

/// <summary>
/// A strip that scrolls. What doesn't fit lies in a pile at either end, squeezed together. Things are placed only when something has
/// changed.
/// </summary>
public abstract partial class PileLayout : Component
{
    /// <summary>
    /// The end of the list lies at the side where the strip begins; index 0 is farthest from it.
    /// </summary>
    private readonly List<PileLayoutElement> m_elements = [];

    /// <summary>The room between the piles.</summary>
    [Authored] private RectTransform m_resizableContent;
    [Authored] private ScrollView m_scrollRect;
    [Authored] private RectTransform m_rightDummy;
    [Authored] private RectTransform m_leftDummy;
    [Authored] private float m_space;

    /// <summary>The oldest, which is the first, lies on the left.</summary>
    [Authored] private bool m_leftToRight = true;
    /// <summary>
    /// In local units: how far before the pile's edge an element already counts as piled.
    /// </summary>
    [Authored] private float m_deltaDistanceToBePiled;

    /// <summary>The width of a pile.</summary>
    [Authored] private float m_pileOffset;
    /// <summary>
    /// Past the edge, the squeeze reaches its full depth after this many pitches; one pitch
    /// further, elements are hidden.
    /// </summary>
    [Authored] private int m_nbElementVisibleInPile = 3;
    [Authored] private float m_fadeToPileDistanceFactor = 1;
    [Authored] private float m_fadeInPileDistanceFactor = 1;

    private float m_elementScale = 1, m_canvasScale = 0.01f;
    private Vector2 m_elementSize;
    private bool m_scrollContentDirty, m_elementPositionDirty;

    protected abstract Vector2 OriginalElementSize { get; }

    public int ElementCount => m_elements.Count;

    protected IReadOnlyList<PileLayoutElement> Elements => m_elements;

    protected bool LeftToRight => m_leftToRight;

    /// <summary>
    /// From one element's centre to the next, in local units. It is only the space until
    /// UpdateGridSize has found a size.
    /// </summary>
    private float Pitch => m_elementSize.X + m_space;

    protected void AddElement(PileLayoutElement element) => InsertElement(element, m_elements.Count);

    protected virtual void InsertElement(PileLayoutElement element, int index)
    {
        m_elements.Insert(index, element);
        // A provisional parent; Place picks the pile on the proper side once the element is
        // visible.
        element.Transform.SetParent(m_rightDummy, keepWorld: false);
        element.Transform.LocalScale = new(m_elementScale);
        m_scrollContentDirty = m_elementPositionDirty = true;
    }

    protected virtual void RemoveElement(PileLayoutElement element)
    {
        m_elements.Remove(element);
        // Tells listeners that it has left its pile. The list is already shorter by then, so they
        // read the new count.
        element.CurrentState = PileLayoutElement.State.None;
        m_scrollContentDirty = m_elementPositionDirty = true;
    }

    protected override void WhenCreated()
    {
        m_scrollRect.Changed += _ => m_elementPositionDirty = true;
        var content = m_scrollRect.Content!;
        // Pins the content to the side of the newest element, so that a longer strip grows towards
        // the older ones.
        float x = m_leftToRight ? 1 : 0;
        (content.Pivot, content.AnchorMin, content.AnchorMax) = (new(x, 0.5f), new(x, 0), new(x, 1));
        content.AnchoredPosition = default;
    }

    protected override void WhenStarted() => UpdateGridSize();

    protected override void WhenResized() => UpdateGridSize();

    protected override void EachFrame()
    {
        if (m_scrollContentDirty)
            m_scrollRect.Content!.SizeDelta = m_scrollRect.Content.SizeDelta with { X = Pitch * m_elements.Count };
        m_scrollContentDirty = false;
        if (!m_elementPositionDirty)
            return;
        // Cleared before placing, so a change made by a handler meanwhile counts for the next
        // frame.
        m_elementPositionDirty = false;
        PlaceElements();
    }

    private void UpdateGridSize()
    {
        if (m_scrollRect == null)
            return;
        float height = ((RectTransform)m_scrollRect.Transform).Rect.Height;
        // Without a height the scale would be zero, so the former sizes stay until a later call.
        if (height <= 0)
            return;
        m_elementScale = height / OriginalElementSize.Y;
        m_elementSize = OriginalElementSize * m_elementScale;
        // Only whole elements fit between the piles, but at least one: width 1000, piles of 100
        // and a pitch of 150 give 800 / 150, so 5, and a content width of 750.
        int count = Math.Max(1, (int)((((RectTransform)Transform).Rect.Width - 2 * m_pileOffset) / Pitch));
        m_resizableContent.SetWidth(Pitch * count);
        foreach (var pile in new[] { m_leftDummy, m_rightDummy })
            pile.SizeDelta = m_elementSize;
        // Half an element inwards, because Place compares the elements' centres with these
        // positions.
        m_rightDummy.AnchoredPosition = new(-m_elementSize.X / 2, 0);
        m_leftDummy.AnchoredPosition = new(m_elementSize.X / 2, 0);
        foreach (var element in m_elements)
            element.Transform.LocalScale = new(m_elementScale);
        m_scrollContentDirty = m_elementPositionDirty = true;
    }

    /// <summary>The newest first, away from the side where the strip begins.</summary>
    private void PlaceElements()
    {
        // Taken anew each time: the window grows while it opens.
        m_canvasScale = Transform.WorldScale.X;
        float direction = m_leftToRight ? -1 : 1, pitch = Pitch * m_canvasScale;
        // Half a pitch in from the content's pivot is the first centre. Left to right, with a
        // pivot at 10 and a pitch of 2, the centres are 9, 7, 5.
        var place = m_scrollRect.Content!.Position + new Vector3(direction * pitch / 2, 0, 0);
        for (int i = m_elements.Count - 1; i >= 0; i--)
        {
            Place(m_elements[i], place);
            place.X += direction * pitch;
        }
    }

    private void Place(PileLayoutElement element, Vector3 place)
    {
        float right = m_rightDummy.Position.X, left = m_leftDummy.Position.X, pitch = Pitch * m_canvasScale, x = place.X;
        float near = m_canvasScale * m_deltaDistanceToBePiled, beyond = pitch * (m_nbElementVisibleInPile + 1);
        element.CurrentState = x > right - near ? PileLayoutElement.State.RightPiled : x < left + near ? PileLayoutElement.State.LeftPiled : PileLayoutElement.State.Preview;
        // Must come before the fades, since its event may create what they act upon. With a pitch
        // of 2 and 3 visible in the pile, elements more than 8 past the edge are hidden.
        element.Visible = x <= right + beyond && x >= left - beyond;
        if (!element.Visible)
            return;
        bool isLeft = x < (right + left) / 2;
        // The index counts among the new parent's children, so the parent comes first. Elements
        // arrive from the newest on: those approaching the middle go on top of the former, those
        // leaving it go beneath.
        element.Transform.SetParent(isLeft ? m_leftDummy : m_rightDummy, keepWorld: false);
        // Whatever is nearer to the middle lies above.
        element.Transform.Index = isLeft == m_leftToRight ? 0 : int.MaxValue;
        // Positive towards the middle, negative once past the pile's edge.
        float inside = isLeft ? x - left : right - x, width = m_elementSize.X * m_canvasScale;
        element.SetFadeToPile(Math.Clamp(inside / (width * m_fadeToPileDistanceFactor), 0, 1));
        element.SetFadeInPile(Math.Clamp(-inside / (width * m_fadeInPileDistanceFactor), 0, 1));
        if (inside < 0)
        {
            // Grows evenly, then stops at the pile's width. With a pitch of 2, 3 visible and a
            // width of 1.5, an element 3 past the edge lies 0.75 deep, and from 6 on 1.5.
            float depth = Math.Min(1, -inside / (pitch * m_nbElementVisibleInPile)) * m_pileOffset * m_canvasScale;
            x = isLeft ? left - depth : right + depth;
        }
        element.Transform.Position = place with { X = x };
    }
}
