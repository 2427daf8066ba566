using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Menus;

/// <summary>Leads to the news, and counts those that the player hasn't seen.</summary>
public sealed partial class NewsButton : Component
{
    [Authored] private Button m_button;
    [Authored] private Counter m_counter;

    private NewsManager? m_news;

    [Authored]
    public event Action? OnClick;

    protected override void WhenStarted()
    {
        m_button.Click += () => OnClick?.Invoke();
        ZepMain.OnNewsManagerChanged += Follow;
        Follow();
        GameSingleton.FollowLanguage(this, Translate);
        Translate();
    }

    protected override void WhenDestroyed()
    {
        ZepMain.OnNewsManagerChanged -= Follow;
        Leave();
    }

    /// <summary>Another account, or the same one loaded again, has news of its own.</summary>
    private void Follow()
    {
        Leave();
        m_news = ZepMain.NewsManager;
        if (m_news != null)
        {
            m_news.OnInitializationComplete += UpdateButtonState;
            m_news.OnUpdateSeenCounter += UpdateButtonState;
        }
        UpdateButtonState();
    }

    /// <summary>Asks for the news again when the language is another one, also since the button was there last.</summary>
    private static void Translate()
    {
        if (ZepMain.NewsManager is { IsOfAnotherLanguage: true })
            ZepMain.SetupNewsManager();
    }

    private void Leave()
    {
        if (m_news == null)
            return;
        m_news.OnInitializationComplete -= UpdateButtonState;
        m_news.OnUpdateSeenCounter -= UpdateButtonState;
    }

    private void UpdateButtonState()
    {
        m_counter.SetValue(m_news?.UnseenNewsCount ?? 0);
        m_button.Interactable = m_news is { IsInitialized: true, HasNewsToShow: true };
    }
}
