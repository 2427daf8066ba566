/*
 * Opens the news window only when there are articles, fills it, and then marks them as seen, which
 * also tells the listeners of the counter.
 */
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Menus;

/// <summary>The screen around the window of news.</summary>
public sealed partial class NewsUI : AnimatedMenu
{
    [Authored] private NewsWindow m_window;

    public override void Open()
    {
        if (ZepMain.NewsManager is not { HasNewsToShow: true } news)
        {
            EngineLog.Error("[NewsUI] No news to display, open should not be called");
            return;
        }
        base.Open();
        m_window.SetupBeforeOpen();
        news.ResetSeenCounter();
    }

    protected override void WhenStarted() => m_window.OnCloseClick += Close;

    protected override void EachFrame()
    {
        if (!PlayerPreferences.UseMobileUI && IsOpen)
            EventsUtils.ClickAnyWhereExcept(m_window.Transform, Close);
    }

    /// <summary>
    /// NewsElement requests its pictures under this same menu key, so the key must match there for
    /// them to be released.
    /// </summary>
    protected override void WhenDestroyed() => HttpImageManager.Instance.ReleaseTextures(UIMenu.NewsUI);
}
