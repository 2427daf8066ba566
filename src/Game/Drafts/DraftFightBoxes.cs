/*
 * Drives the boxes of the draft's progress view: the next fight, the fights behind it, the fights
 * that are over, and the token count of the run. An owner first fills a box through its Set or
 * Prepare methods; the animated ones are then put in their starting look and played by a coroutine
 * that the owner waits for. The boxes decide nothing about the run: the next fight only raises
 * events when a button is pressed, and keeps its buttons locked until the owner says that an
 * all-in request was cancelled. Animators stay off until an animation is prepared, except in the
 * token bar, which uses its animator for two switches.
 */
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Drafts;

/// <summary>The fight that comes next.</summary>
public sealed partial class DraftNextFight : Component
{
    [Authored] private Animator m_animator;
    [Authored] private CanvasGroup m_group;
    [Authored] private Text m_stepText;
    [Authored] private Text m_tokenText;
    [Authored] private SceneObject m_normalButtonContainer;
    [Authored] private Button m_playButton;

    /// <summary>In place of the button above, where all can be put at stake.</summary>
    [Authored] private SceneObject m_allInButtonsContainer;
    [Authored] private Button m_allInPlayButton, m_allInAllInButton;
    [Authored] private SceneObject m_closedPanel;
    [Authored] private Text m_nextOpeningDateTime;

    /// <summary>
    /// Kept from SetInfos, since a later change between open and closed must choose the right
    /// buttons without being told again.
    /// </summary>
    private bool m_allIn;

    public event Action? OnPlayRequested;
    public event Action? OnAllInPlayRequested;
    public event Action? OnAllInMouseOver;
    public event Action? OnAllInMouseOut;

    public void SetInfos(int step, uint tokenModification, bool allIn, bool opened, string nextOpening)
    {
        m_allIn = allIn;
        m_stepText.Value = $"{step}/{DraftState.FIGHTS_PER_PHASE}";
        m_tokenText.Value = GameSingleton.GetText("DRAFT_PROGRESSION_BET", tokenModification);
        OnDraftOpenedStateChanged(opened, nextOpening);
    }

    /// <summary>
    /// Exactly one of the three panels is on: closed shows only the closed panel, open shows the
    /// normal button or, when all can be put at stake, the pair of all-in buttons.
    /// </summary>
    public void OnDraftOpenedStateChanged(bool opened, string nextOpening)
    {
        m_normalButtonContainer.Active = opened && !m_allIn;
        m_allInButtonsContainer.Active = opened && m_allIn;
        m_closedPanel.Active = !opened;
        m_nextOpeningDateTime.Value = nextOpening;
    }

    /// <summary>
    /// Undoes the lock set by Request. It frees all three buttons, not only the all-in one.
    /// </summary>
    public void NotifyAllInPlayRequestCancelled() => SetInteractable(true);

    /// <summary>It is seen, and can be pressed, when its turn has come.</summary>
    public void PrepareForAnimation()
    {
        // WhenCreated switched the animator off, so it must be on before "Hidden" can play.
        m_animator.Enabled = true;
        m_animator.Play("Hidden");
        m_group.BlocksPointer = false;
    }

    public IEnumerator LaunchAnimation()
    {
        yield return m_animator.PlayOnce("Show");
        // The box may have been destroyed while the animation ran, and its fields must not be
        // touched then.
        if (this == null)
            yield break;
        Pointers.SkipHaste();
        // Given back only at the end, so the box takes no pointer while it is still appearing.
        m_group.BlocksPointer = true;
    }

    protected override void WhenCreated()
    {
        m_animator.Enabled = false;
        // The play button beside the all-in one asks for an ordinary fight too. The lambdas read
        // the event at the moment of the click, so handlers added after creation are heard as
        // well.
        foreach (var button in new[] { m_playButton, m_allInPlayButton })
            button.Click += () => Request(OnPlayRequested);
        m_allInAllInButton.Click += () => Request(OnAllInPlayRequested);
        var listener = m_allInAllInButton.SceneObject.GetOrAdd<EventListener>();
        listener.OnPointerEnter += _ => OnAllInMouseOver?.Invoke();
        listener.OnPointerExit += _ => OnAllInMouseOut?.Invoke();
    }

    private void Request(Action? what)
    {
        // Locks before it tells anyone: a second click can't send a second request, and a handler
        // that cancels at once still leaves the buttons free.
        SetInteractable(false);
        what?.Invoke();
    }

    private void SetInteractable(bool interactable) => m_playButton.Interactable = m_allInPlayButton.Interactable = m_allInAllInButton.Interactable = interactable;
}

/// <summary>A fight behind the next one.</summary>
public sealed partial class DraftPendingFight : Component
{
    [Authored] private Text m_stepText;

    public void SetInfos(int step) => m_stepText.Value = $"{step}/{DraftState.FIGHTS_PER_PHASE}";
}

/// <summary>A fight that is over.</summary>
public sealed partial class DraftFightResult : Component
{
    [Authored] private Animator m_animator;
    [Authored] private Text m_stepText, m_victoryText, m_opponentText, m_fightStatsText;

    /// <summary>Behind the step.</summary>
    [Authored] private Image m_resultLeftBackground;

    [Authored] private SceneObject m_victoryPicto, m_defeatPicto;

    /// <summary>On a victory for which all was at stake.</summary>
    [Authored] private SceneObject m_allInPicto;

    /// <summary>What the victory has brought.</summary>
    [Authored] private SceneObject m_tokens;
    [Authored] private Text m_tokenText;
    [Authored] private Colour m_positiveColor, m_negativeColor, m_victoryBackground, m_defeatBackground;

    /// <summary>
    /// Chosen by SetResult and read by LaunchAnimation, so the result has to be set before the
    /// animation is launched.
    /// </summary>
    private bool m_win = true, m_allIn;

    public float Height => ((RectTransform)Transform).Rect.Height;

    public void SetResult(int step, FightResult fight)
    {
        (m_win, m_allIn) = (fight.Win, fight.AllIn);
        m_stepText.Value = $"{step}/{DraftState.FIGHTS_PER_PHASE}";
        m_resultLeftBackground.Colour = m_win ? m_victoryBackground : m_defeatBackground;
        m_victoryText.Value = GameSingleton.GetText(m_win ? i18nTextKey.DRAFT_PROGRESSION_VICTORY : i18nTextKey.DRAFT_PROGRESSION_DEFEAT);
        m_victoryText.Colour = m_win ? m_positiveColor : m_negativeColor;
        m_opponentText.Value = $"{GameSingleton.GetText(i18nTextKey.DRAFT_PROGRESSION_VERSUS)} {fight.Opponent.Nickname}";
        m_fightStatsText.Value = GameSingleton.GetText(i18nTextKey.DRAFT_PROGRESSION_FIGHT_STATS, fight.Turns, fight.Duration / 60);
        // A defeat hides the tokens, even though their text is filled in below in both cases.
        m_victoryPicto.Active = m_tokens.Active = m_win;
        m_defeatPicto.Active = !m_win;
        m_allInPicto.Active = m_allIn;
        // The sign is always written: 5 gives "+5", -3 gives "-3" and 0 gives "+0".
        m_tokenText.Value = fight.TokensModification.ToString("+0;-0;+0", CultureInfo.InvariantCulture);
    }

    public void PrepareForAnimation()
    {
        m_animator.Enabled = true;
        m_animator.Play("Hidden");
    }

    /// <summary>
    /// Defeat is tested first, so a lost all-in fight plays "Defeat" and not an animation of its
    /// own.
    /// </summary>
    public IEnumerator LaunchAnimation() => m_animator.PlayOnce(!m_win ? "Defeat" : m_allIn ? "VictoryAllIn" : "Victory");

    protected override void WhenCreated() => m_animator.Enabled = false;
}

/// <summary>The tokens of the run, and what they are worth.</summary>
public sealed partial class DraftTokenBar : Component
{
    private const float SECONDS = 1;

    [Authored] private Animator m_animator;
    [Authored] private Button m_infoButton;
    [Authored] private Text m_zubelText, m_tokenText;

    /// <summary>
    /// The number in view and the number to count to. When they are equal there is nothing to
    /// animate.
    /// </summary>
    private uint m_previousTokens, m_tokens;

    [Authored] public event Action? TokenAudiodEvent;

    public void SetInfo(uint currentTokens, uint tokenCountPerZubel) => PrepareInfo(currentTokens, currentTokens, tokenCountPerZubel);

    /// <summary>Shows the tokens as before, until they are counted.</summary>
    public void PrepareInfo(uint previousTokens, uint currentTokens, uint tokenCountPerZubel)
    {
        (m_previousTokens, m_tokens) = (previousTokens, currentTokens);
        // A count still running would otherwise go on writing its own numbers over the one shown
        // next.
        Tween.CancelAll(SceneObject);
        Show(previousTokens);
        // Whole zubels only: 250 tokens at 100 each are worth 2. A rate of 0 gives 0 instead of a
        // division by zero. The worth is that of the new count, even while the old tokens are
        // still shown.
        uint worth = tokenCountPerZubel == 0 ? 0 : currentTokens / tokenCountPerZubel;
        m_zubelText.Value = worth.ToString(CultureInfo.InvariantCulture);
    }

    public void ShowAllIn(bool value) => m_animator.Set("AllIn", value);

    public void ShowConversion(bool value) => m_animator.Set("Zubels", value);

    public IEnumerator LaunchTokenAnim()
    {
        if (m_previousTokens == m_tokens)
            yield break;
        TokenAudiodEvent?.Invoke();
        // The difference is taken as a signed long because tokens can also fall, which would wrap
        // around in uint. From 100 to 40, halfway: 100 + floor(-60 * 0.5) = 70. The end writes the
        // exact target.
        Tween.Value(SceneObject, 0, 1, SECONDS, t => Show((uint)(m_previousTokens + (long)Math.Floor(((long)m_tokens - m_previousTokens) * (double)t))),
            new() { Done = () => Show(m_tokens) });
        yield return Waitable.Seconds(SECONDS);
        // From here on a second launch finds equal numbers and does nothing.
        m_previousTokens = m_tokens;
    }

    protected override void WhenCreated()
    {
        var listener = m_infoButton.SceneObject.GetOrAdd<EventListener>();
        listener.OnPointerEnter += _ => ShowConversion(true);
        listener.OnPointerExit += _ => ShowConversion(false);
    }

    private void Show(uint tokens) => m_tokenText.Value = tokens.ToString(CultureInfo.InvariantCulture);
}
