namespace Corvane.ZEP.Rewarding;

/// <summary>Shows one kind of gain. Its animator opens and closes it by the flag "IsOpen"; the clips call the panel's moments.</summary>
public abstract partial class AbstractRewardUI : Component, IPointerEnter, IPointerExit, IPointerClick
{
    private const string IS_OPEN = "IsOpen";
    private const float HOVER_SCALE = 1.05f, HOVER_SECONDS = 0.1f;

    /// <summary>The panel's caption: a long one if it is alone, a short one beside others.</summary>
    [Authored] private Text? m_text;

    private readonly List<Particles> m_particles = [];
    private Animator? m_animator;
    private BoxCollider? m_collider;
    private Vector3 m_originalScale = Vector3.One;
    private bool m_interactable = true;

    public event Action<AbstractRewardUI>? OnClick;
    public event Action<AbstractRewardUI>? OnEnter;
    public event Action<AbstractRewardUI>? OnExit;

    [Authored] public event Action? OnOpenSound;

    public Animator? Animator => m_animator == null ? m_animator = Get<Animator>() : m_animator;

    public bool Interactable
    {
        set
        {
            m_interactable = value;
            if (m_collider == null)
                m_collider = Get<BoxCollider>();
            if (m_collider != null)
                m_collider.Enabled = value;
        }
    }

    public bool FullText
    {
        set
        {
            if (m_text != null)
                m_text.Value = value ? LongText : ShortText;
        }
    }

    protected string LongText { get; private set; } = "";
    protected string ShortText { get; private set; } = "";

    public void Open()
    {
        SceneObject.Active = true;
        if (Animator != null)
            Animator.Set(IS_OPEN, true);
        PlayOpenSound();
    }

    public void Close()
    {
        OnClose();
        if (Animator == null)
            OnCloseAnimationEnd();
        else
            Animator.Set(IS_OPEN, false);
    }

    [Callable]
    public void OnOpenAnimationEnd() => WhenOpened();

    /// <summary>A panel that nobody sees any more needn't be closed again.</summary>
    [Callable]
    public void OnCloseAnimationEnd() => SceneObject.Active = false;

    /// <summary>Brings the panel to its end state at once; false when it was there already.</summary>
    public virtual bool CancelAnim()
    {
        bool isCutShort = false;
        if (Animator is var animator && animator != null && animator.State is { Time: < 1 } state)
        {
            animator.Advance((1 - state.Time) * state.Length);
            isCutShort = true;
        }
        foreach (var particles in m_particles.Where(p => p != null && p.Alive(below: false)))
        {
            isCutShort |= particles.Playing;
            particles.Stop(below: false);
            particles.Write([]);
        }
        return isCutShort;
    }

    public void PointerEnter(PointerEvent e)
    {
        if (Hover(HOVER_SCALE))
            OnEnter?.Invoke(this);
    }

    public void PointerExit(PointerEvent e)
    {
        if (Hover(1))
            OnExit?.Invoke(this);
    }

    public void PointerClick(PointerEvent e)
    {
        if (m_interactable)
            OnClick?.Invoke(this);
    }

    /// <param name="shortText">Beside other panels.</param>
    /// <param name="longText">Alone on a page.</param>
    /// <param name="full">Which of them is shown first.</param>
    protected void SetTexts(string shortText, string longText, bool full = false)
    {
        (ShortText, LongText) = (shortText, longText);
        FullText = full;
    }

    protected virtual void PlayOpenSound() => OnOpenSound?.Invoke();

    /// <summary>Whatever still runs ends, and what it would have done is done.</summary>
    protected virtual void OnClose()
    {
    }

    protected virtual void WhenOpened()
    {
    }

    protected override void WhenStarted()
    {
        SceneObject.AllBelow(m_particles, inactive: true);
        m_originalScale = Transform.LocalScale;
    }

    private bool Hover(float scale)
    {
        if (!m_interactable)
            return false;
        Tween.CancelAll(SceneObject);
        Tween.Scale(Transform, m_originalScale * scale, HOVER_SECONDS);
        return true;
    }
}
