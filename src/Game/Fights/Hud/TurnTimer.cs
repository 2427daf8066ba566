using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>Shows how much of the turn is left.</summary>
public sealed partial class TurnTimer : Component
{
    private const float HURRY = 5;

    /// <summary>In seconds; who has more left is in no hurry, and sees no clock.</summary>
    public const int CALM = 90;

    // A turn that is longer has no limit.
    private const int LONGEST = 999;

    /// <summary>The ring, and the one over it that blinks when time is short.</summary>
    [Authored] private Image m_handleImage;
    [Authored] private Image m_winkImage;

    /// <summary>Of the player, of his opponent, and when time is short.</summary>
    [Authored] private Sprite? m_blueHandleSprite;
    [Authored] private Sprite? m_pinkHandleSprite;
    [Authored] private Sprite? m_orangeHandleSprite;

    /// <summary>Heard as long as they are active.</summary>
    [Authored] private SceneObject? m_5SecondsRemainingSoundObject;
    [Authored] private SceneObject? m_alertEndTurnSoundObject;

    /// <summary>The seconds that are left.</summary>
    [Authored] private Text? m_secondsText;

    /// <summary>All of it; a clock without time is not seen.</summary>
    [Authored] private CanvasGroup? m_group;

    private bool m_showHandle = true, m_isPlaying;
    private float m_timeElapsed, m_maxTime, m_value;
    private int m_shownSeconds = -1;
    private Mode m_mode;
    private FightSide m_side = FightSide.Allied;

    private enum Mode { Normal, Alert }

    /// <summary>From 1 down to 0.</summary>
    public float Value
    {
        get => m_value;
        set => m_value = m_handleImage.FillAmount = m_winkImage.FillAmount = value;
    }

    public bool ShowHandle
    {
        set
        {
            m_showHandle = value;
            m_handleImage.Enabled = value;
            m_winkImage.Enabled = value;
        }
    }

    public void InitTimer(FightSide side)
    {
        m_side = side;
        SetMode(Mode.Normal);
        Value = 1;
        Play(false);
        ShowSeconds(-1);
    }

    public void StartTimer(float turnTime) => Begin(Mode.Normal, turnTime, turnTime);

    public void ChangeTimer(float timeRemaining, float turnTime) => Begin(Mode.Normal, timeRemaining, turnTime);

    /// <summary>The turn is about to end.</summary>
    public void StartCountdown(float timeRemaining, float turnTime)
    {
        Begin(Mode.Alert, timeRemaining, turnTime);
        SetActive(m_alertEndTurnSoundObject, true);
    }

    public void StopTimer()
    {
        Play(false);
        Silence();
        ShowSeconds(-1);
    }

    protected override void WhenCreated()
    {
        Silence();
        Play(false);
    }

    protected override void WhenStarted()
    {
        SetMode(m_mode);
        Value = m_value;
    }

    protected override void WhenDisabled() => Silence();

    protected override void EachFrame()
    {
        if (!m_isPlaying)
            return;
        // The clock of the server doesn't go faster when the fight is shown faster.
        m_timeElapsed += Clock.DeltaUnscaled;
        Value = m_maxTime <= 0 ? 0 : Math.Clamp(1 - m_timeElapsed / m_maxTime, 0, 1);
        ShowSeconds((int)MathF.Ceiling(Math.Max(m_maxTime - m_timeElapsed, 0)));
        Show();
        if (m_maxTime - m_timeElapsed < HURRY)
            SetActive(m_5SecondsRemainingSoundObject, true);
    }

    private static void SetActive(SceneObject? o, bool active)
    {
        if (o != null && o.Active != active)
            o.Active = active;
    }

    private void Begin(Mode mode, float timeRemaining, float turnTime)
    {
        SetMode(mode);
        (m_timeElapsed, m_maxTime) = (turnTime - timeRemaining, turnTime);
        Play(true);
        // Who is told again to hurry doesn't hear it begin anew.
        if (timeRemaining >= HURRY)
            SetActive(m_5SecondsRemainingSoundObject, false);
        SetActive(m_alertEndTurnSoundObject, false);
    }

    private void Play(bool plays)
    {
        m_isPlaying = plays;
        Show();
    }

    private void Show()
    {
        bool isSeen = m_isPlaying && m_maxTime is > 0 and <= LONGEST && m_maxTime - m_timeElapsed <= CALM;
        if (m_group != null && (m_group.Alpha, m_group.BlocksPointer) != (isSeen ? 1 : 0, isSeen))
            (m_group.Alpha, m_group.BlocksPointer) = (isSeen ? 1 : 0, isSeen);
    }

    private void Silence()
    {
        SetActive(m_5SecondsRemainingSoundObject, false);
        SetActive(m_alertEndTurnSoundObject, false);
    }

    private void SetMode(Mode mode)
    {
        m_mode = mode;
        m_winkImage.SceneObject.Active = mode == Mode.Alert && m_showHandle;
        m_handleImage.Sprite = m_winkImage.Sprite
            = mode == Mode.Alert ? m_orangeHandleSprite : m_side == FightSide.Allied ? m_blueHandleSprite : m_pinkHandleSprite;
    }

    private void ShowSeconds(int seconds)
    {
        if (seconds == m_shownSeconds || m_secondsText == null)
            return;
        m_shownSeconds = seconds;
        m_secondsText.Value = seconds is < 0 or > LONGEST ? "" : seconds.ToString(CultureInfo.InvariantCulture);
    }
}
