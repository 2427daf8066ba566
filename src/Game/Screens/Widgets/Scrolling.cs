/*
 * Holds two independent components for content that outgrows its view. ScrollRectAutoDown notes at
 * each scroll event whether the player is at the lower end, and returns there on a change of size
 * if so. ScrollingContent measures its line when a watched rectangle changes, and while the line
 * is wider than the viewport moves it left each frame, then in again from the right.
 */
namespace Corvane.ZEP.Screens.Widgets;

/// <summary>Keeps a scrolled list at its end while the player is there.</summary>
public sealed partial class ScrollRectAutoDown : Component
{
    private const float AT_BOTTOM = 0.001f;

    private ScrollView? m_scrollRect;
    private RectTransformChangeEvent? m_content;

    public bool ActiveAutoDown { get; private set; }

    protected override void WhenCreated()
    {
        m_scrollRect = Get<ScrollView>();
        if (m_scrollRect == null)
            return;
        m_scrollRect.Changed += FollowPlayer;
        // Called once by hand, so that the flag has a value before the first scroll event.
        FollowPlayer(m_scrollRect.Position);
        if (m_scrollRect.Content == null)
            return;
        m_content = m_scrollRect.Content.SceneObject.GetOrAdd<RectTransformChangeEvent>();
        m_content.OnRectChanged += ScrollDown;
    }

    protected override void WhenResized() => ScrollDown();

    protected override void WhenDestroyed()
    {
        if (m_scrollRect != null)
            m_scrollRect.Changed -= FollowPlayer;
        if (m_content != null)
            m_content.OnRectChanged -= ScrollDown;
        m_scrollRect = null;
        ActiveAutoDown = false;
    }

    private void FollowPlayer(System.Numerics.Vector2 position) => ActiveAutoDown = position.Y < AT_BOTTOM || !IsLonger;

    /// <summary>The view says that it is at the top while all of its content is seen.</summary>
    private bool IsLonger
    {
        get
        {
            var viewport = m_scrollRect!.Viewport == null ? (RectTransform)Transform : m_scrollRect.Viewport;
            return m_scrollRect.Content != null && m_scrollRect.Content.Rect.Height > viewport.Rect.Height;
        }
    }

    /// <summary>
    /// Goes by the flag from the last scroll event and doesn't work it out anew; 0 is the lower
    /// end.
    /// </summary>
    private void ScrollDown()
    {
        if (ActiveAutoDown && m_scrollRect != null)
            m_scrollRect.Vertical = 0;
    }
}

/// <summary>Lets a line that is too long for its place run through it.</summary>
public sealed partial class ScrollingContent : Component
{
    [Authored]
    private RectTransform m_contentRectTransform, m_viewportRectTransform;

    /// <summary>What may make the line longer or shorter.</summary>
    [Authored]
    private List<RectTransformChangeEvent> m_changingRectTransorm = [];

    /// <summary>Units a second.</summary>
    [Authored]
    private float m_scrollspeedFactor = 100;

    private bool m_scrolling;
    private float m_lastContentXpos, m_contentWidth;

    public void SetScroll()
    {
        float width = m_contentRectTransform.Rect.Width;
        // Events that leave the width as it was must not restart a running line.
        if (width == m_contentWidth)
            return;
        m_contentWidth = width;
        float room = m_viewportRectTransform.Rect.Width;
        m_scrolling = width > room;
        // With a centred pivot and a left anchor, a line of 300 in a room of 200 starts at 150,
        // left edges together; one of 120 rests at 100, in the middle.
        m_lastContentXpos = (m_scrolling ? width : room) / 2;
        Place();
    }

    protected override void WhenStarted()
    {
        foreach (var changing in m_changingRectTransorm)
            changing.OnRectChanged += SetScroll;
    }

    protected override void EachFrame()
    {
        if (!m_scrolling)
            return;
        m_lastContentXpos -= m_scrollspeedFactor * Clock.Delta;
        Place();
        // Below -150 the line of 300 has wholly left, and goes to 200 + 150 = 350, just beyond the
        // right edge. The next frame's Place shows it.
        if (m_lastContentXpos < -m_contentWidth / 2)
            m_lastContentXpos = m_viewportRectTransform.Rect.Width + m_contentWidth / 2;
    }

    private void Place()
        => m_contentRectTransform.AnchoredPosition = m_contentRectTransform.AnchoredPosition with { X = m_lastContentXpos };
}
