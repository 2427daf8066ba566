/*
 * Lays copies of one template in a row and slides the row, so that one article is in view.
 * DisplayNews fills the copies; the buttons and the timer merely choose m_nextIndex through Step.
 * EachFrame compares it with m_index and starts the slide, unless one is still running.
 */
using Com.Corvane.Velor.Client.Corvane.Model;

namespace Corvane.ZEP.Menus;

/// <summary>A few articles side by side, of which one is seen; it moves on by itself.</summary>
public sealed partial class NewsWindow : Component
{
    private const int MAX_DISPLAYED_NEWS = 3;
    private const float SCROLL_SECONDS = 0.5f;

    [Authored] private CanvasGroup m_noContentText;
    [Authored] private Button? m_closeButtonMobile;
    [Authored] private Button m_previousButton;
    [Authored] private Button m_nextButton;
    [Authored] private float m_autoScrollInterval = 10;
    [Authored] private RectTransform m_newsContainer;

    /// <summary>Never shown itself.</summary>
    [Authored] private NewsElement m_newsElement;

    [Authored] private int m_newsElementWidth;

    private readonly List<NewsElement> m_newsList = [];
    /// <summary>
    /// m_index is where the row rests and m_nextIndex where it should go; they differ from the
    /// choice until the slide is done.
    /// </summary>
    private int m_shown, m_index, m_nextIndex, m_currentTween;
    private double m_nextScroll;

    public event Action? OnCloseClick;

    public void SetupBeforeOpen() => DisplayNews(ExtractItems());

    /// <summary>What has changed comes first.</summary>
    public static List<CmsArticle> ExtractItems() => ZepMain.NewsManager is { } news ? [.. news.ChangeLogss, .. news.News] : [];

    public void DisplayNews(List<CmsArticle> items)
    {
        m_shown = Math.Min(MAX_DISPLAYED_NEWS, items.Count);
        m_previousButton.Interactable = m_nextButton.Interactable = m_shown > 1;
        m_noContentText.SceneObject.Active = items.Count == 0;
        // Copies are made once and used again; with fewer articles than before, the surplus ones
        // are only hidden.
        while (m_newsList.Count < m_shown)
            m_newsList.Add(MakeElement());
        for (int i = 0; i < m_newsList.Count; i++)
        {
            m_newsList[i].SceneObject.Active = i < m_shown;
            if (i < m_shown)
                m_newsList[i].SetInfo(items[i]);
        }
        // A shorter list may have lost the chosen place, so the row goes back to the first.
        if (m_nextIndex >= m_shown)
            m_nextIndex = 0;
        m_nextScroll = Clock.Real + m_autoScrollInterval;
    }

    public void Next() => Step(1);

    public void Previous() => Step(-1);

    public void ScrollTo(int index)
    {
        var from = m_newsContainer.AnchoredPosition;
        // The row moves left to bring a later article into view: with a width of 400, index 2 lies
        // at -800.
        float to = -index * m_newsElementWidth;
        // m_index changes only at the end, so a press during the slide still counts from the old
        // place.
        m_currentTween = Tween.Value(SceneObject, from.X, to, SCROLL_SECONDS, x => m_newsContainer.AnchoredPosition = new(x, from.Y),
            new TweenOptions { Ease = Ease.InOutCubic, Done = () => m_index = index });
        m_nextScroll = Clock.Real + m_autoScrollInterval;
    }

    protected override void WhenStarted()
    {
        m_previousButton.Click += Previous;
        m_nextButton.Click += Next;
        if (m_closeButtonMobile != null)
            m_closeButtonMobile.Click += () => OnCloseClick?.Invoke();
    }

    protected override void EachFrame()
    {
        if (Tween.Running(m_currentTween))
            return;
        // Comes before the comparison, so that a step due now starts its slide in the same frame.
        if (Clock.Real > m_nextScroll)
            Next();
        if (m_index != m_nextIndex)
            ScrollTo(m_nextIndex);
    }

    private void Step(int by)
    {
        // Adding m_shown keeps the sum from going below zero: of three, one back from 0 gives (0 +
        // 3 - 1) % 3 = 2, and one on from 2 gives 0.
        if (m_shown > 1)
            m_nextIndex = (m_index + m_shown + by) % m_shown;
    }

    private NewsElement MakeElement()
    {
        var element = m_newsElement.Copy(m_newsContainer);
        var rect = (RectTransform)element.Transform;
        // The new copy isn't in the list yet, so Count is its own index: the first stays at the
        // template's place, the second lies one width to the right.
        rect.AnchoredPosition += new Vector2(m_newsList.Count * m_newsElementWidth, 0);
        element.OnLinkClick += OnNewsLinkClick;
        return element;
    }

    private static void OnNewsLinkClick(string url)
    {
        if (url.Length > 0)
            GameSingleton.OpenPage(url);
    }
}
