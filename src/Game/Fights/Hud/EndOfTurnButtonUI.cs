namespace Corvane.ZEP.Fights.Hud;

/// <summary>Ends the player's turn. It glows when that is urgent, or when there is nothing else to do.</summary>
public sealed partial class EndOfTurnButtonUI : Component, IPointerClick
{
    [Authored] private Button m_button;
    [Authored] private Text m_text;
    [Authored] private Particles? m_enableParticles;
    [Authored] private Image? m_glowPulseImage;

    /// <summary>The button as usual and when the turn is about to end: at rest, under the pointer, pressed.</summary>
    [Authored] private Sprite? m_blueNormal;
    [Authored] private Sprite? m_blueHighlight;
    [Authored] private Sprite? m_bluePressed;
    [Authored] private Sprite? m_orangeNormal;
    [Authored] private Sprite? m_orangeHighlight;
    [Authored] private Sprite? m_orangePressed;

    private bool m_isAlert, m_isWaitingForClick, m_goesOn;
    private string? m_words;

    [Authored] public event Action? ParticleSound;
    [Authored] public event Action? AlertSound;

    /// <summary>Somebody presses it while it doesn't work.</summary>
    public event Action? PressedEarly;

    /// <summary>The turn is about to end.</summary>
    public bool IsAlert
    {
        get => m_isAlert;
        set
        {
            m_isAlert = value;
            m_button.HoverSprite = value ? m_orangeHighlight : m_blueHighlight;
            m_button.DownSprite = value ? m_orangePressed : m_bluePressed;
            if (value && SceneObject.ActiveInScene)
                AlertSound?.Invoke();
            UpdateGlow();
        }
    }

    /// <summary>No card can be played.</summary>
    public bool IsWaitingForClick
    {
        get => m_isWaitingForClick;
        set
        {
            m_isWaitingForClick = value;
            UpdateGlow();
        }
    }

    public bool Interactable
    {
        get => m_button.Interactable;
        set
        {
            m_button.Interactable = value;
            UpdateGlow();
            Write();
        }
    }

    public string Text
    {
        set
        {
            m_words = value;
            Write();
        }
    }

    /// <summary>The fight waits for a press anywhere. While the button can't end the turn, it says that.</summary>
    public bool GoesOn
    {
        set
        {
            m_goesOn = value;
            Write();
        }
    }

    public void AddListener(Action onClick) => m_button.Click += onClick;
    public void RemoveListener(Action onClick) => m_button.Click -= onClick;
    public void RemoveAllListeners() => m_button.ClearClicks();

    public void PointerClick(PointerEvent e)
    {
        if (e.Id is -1 or >= 0 && !e.Dragging && !m_button.IsInteractable)
            PressedEarly?.Invoke();
    }

    public void SetActive(bool value)
    {
        IsAlert = false;
        IsWaitingForClick = false;
        Interactable = value;
        if (!value)
            return;
        if (m_enableParticles != null)
            m_enableParticles.Play();
        ParticleSound?.Invoke();
    }

    protected override void WhenEnabled() => UpdateGlow();

    /// <summary>The button only knows one picture for itself at rest.</summary>
    protected override void LateFrame()
    {
        var look = m_isAlert ? m_orangeNormal : m_blueNormal;
        if (m_button.State is SelectionState.Normal or SelectionState.Selected && m_button.Get<Image>().Is(out Image? face) && face.Sprite != look)
            face.Sprite = look;
    }

    private void Write()
    {
        m_words ??= m_text.Value;
        m_text.Value = m_goesOn && !Interactable ? GameSingleton.GetText(i18nTextKey.CONTINUE) : m_words;
    }

    private void UpdateGlow()
    {
        if (m_glowPulseImage != null)
            m_glowPulseImage.SceneObject.Active = m_button.Interactable && (m_isAlert || m_isWaitingForClick);
    }
}
