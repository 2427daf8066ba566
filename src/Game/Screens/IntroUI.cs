using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Screens;

/// <summary>The first screen of a run: behind it the player signs in and the game data is loaded.</summary>
public sealed partial class IntroUI : AnimatedMenu
{
    private const string SHOW_PROGRESS_BAR = "ShowProgressBar", SHOW_START_BUTTON = "ShowStartButton";

    private readonly int m_showProgressBarHash = Animator.Hash("IntroUI_Open_ProgressBar");

    [Authored] private Button m_startButton;
    [Authored] private AbstractLoadingBar m_loadingBar;
    [Authored] private Text m_loadingText;

    /// <summary>Templates play their sounds with these two.</summary>
    [Authored] public event Action? AnimOpenSound;
    [Authored] public event Action? ButtonStartShowSound;

    public event Action? OnStart;

    public bool IsIdle => CurrentState == State.IDLE;

    /// <param name="value">From 0 to 1.</param>
    /// <param name="text">What is being done.</param>
    public void UpdateProgressBar(float value, string text)
    {
        m_loadingBar.Value = value;
        m_loadingText.Value = text;
    }

    public void ShowProgressBar() => Animator!.Set(SHOW_PROGRESS_BAR, true);

    public void HideProgressBar() => Animator!.Set(SHOW_PROGRESS_BAR, false);

    /// <summary>Ends when the bar is in its place, or when the screen is closed before that.</summary>
    public IEnumerator ShowProgressBarCoroutine()
    {
        ShowProgressBar();
        bool isShown = false;
        while (!isShown && IsOpen)
        {
            var state = Animator!.State;
            isShown = state.Name == m_showProgressBarHash && state.Time > 1;
            yield return null;
        }
    }

    [Callable]
    public void ShowStartButton()
    {
        m_startButton.Click -= Begin;
        m_startButton.Click += Begin;
        Animator!.Set(SHOW_START_BUTTON, true);
        ButtonStartShowSound?.Invoke();
    }

    [Callable]
    public void AnimBegin() => AnimOpenSound?.Invoke();

    protected override void WhenStarted()
    {
        base.WhenStarted();
        UpdateProgressBar(0, GameSingleton.GetText(i18nBootKey.LOADING_INIT));
    }

    private void Begin()
    {
        m_startButton.Interactable = false;
        OnStart?.Invoke();
    }
}
