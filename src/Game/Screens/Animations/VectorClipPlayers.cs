namespace Corvane.ZEP.Screens.Animations;

/// <summary>Plays what is asked for once, and an idle animation for the rest of the time.</summary>
public sealed partial class VectorClipPlayerController : Component
{
    [Authored]
    private string? m_nextAnimation;

    [Authored]
    private string? m_idleAnimation;

    private VectorClip? m_clip;
    private bool m_isProcessing, m_initialized;
    private Routine m_initCoroutine;

    public bool IsIdle { get; private set; }

    public VectorClip? BaseClip => m_clip;

    /// <summary>Plays a symbol once.</summary>
    [Callable]
    public void SetAnimation(string name) => m_nextAnimation = name;

    [Callable]
    public void SetIdleAnimation(string? name) => m_idleAnimation = name;

    public void SetSortingOrder(int order)
    {
        if (m_clip != null)
            m_clip.Order = order;
    }

    public void IncreaseSortingOrder()
    {
        if (m_clip != null)
            m_clip.Order++;
    }

    protected override void WhenCreated() => m_clip = Get<VectorClip>();

    protected override void WhenEnabled()
    {
        if (!m_initialized && !m_initCoroutine.Running && m_clip != null)
            m_initCoroutine = Run(Initialize());
    }

    protected override void EachFrame()
    {
        if (!m_initialized || m_clip == null)
            return;
        if (!string.IsNullOrEmpty(m_nextAnimation))
        {
            // An unknown symbol leaves the clip as it is, and the idle animation goes on.
            m_isProcessing = m_clip.SetSymbolName(m_nextAnimation, loop: false);
            IsIdle &= !m_isProcessing;
            m_nextAnimation = null;
        }
        if (m_clip.Playing)
            m_isProcessing = false;
        else if (!m_isProcessing && !string.IsNullOrEmpty(m_idleAnimation))
        {
            if (m_clip.SetSymbolName(m_idleAnimation, loop: true))
                IsIdle = true;
            else
                m_idleAnimation = null; // told once, not in every frame
        }
    }

    /// <summary>The clip plays by itself once it is loaded.</summary>
    private IEnumerator Initialize()
    {
        while (!m_clip!.Playing)
            yield return null;
        m_clip.Stop();
        IsIdle = m_initialized = true;
    }
}

/// <summary>Plays an animation again and again, with pauses of random length in real time.</summary>
public abstract partial class AbstractVectorClipRandomPlayer : Component
{
    [Authored]
    private float m_startInterval;

    [Authored]
    private float m_startMaxInterval;

    [Authored]
    private float m_minimumInterval;

    [Authored]
    private float m_maximumInterval = 15;

    private double m_nextPlayDate;

    public void SetParams(float startMinInterval, float startMaxInterval, float minInterval, float maxInterval)
        => (m_startInterval, m_startMaxInterval, m_minimumInterval, m_maximumInterval) = (startMinInterval, startMaxInterval, minInterval, maxInterval);

    /// <summary>Begins anew with the pause before the first time.</summary>
    public void Launch()
    {
        m_startMaxInterval = Math.Max(m_startMaxInterval, m_startInterval);
        m_nextPlayDate = Clock.Real + Chance.Between(m_startInterval, m_startMaxInterval);
    }

    protected virtual float GetClipDuration() => 0;

    protected virtual void PlayAnimation()
    {
    }

    protected override void EachFrame()
    {
        double now = Clock.Real;
        if (now <= m_nextPlayDate)
            return;
        PlayAnimation();
        m_nextPlayDate = now + GetClipDuration() + Chance.Between(m_minimumInterval, m_maximumInterval);
    }
}

/// <summary>Plays the clip of its own object.</summary>
public sealed partial class VectorClipRandomPlayer : AbstractVectorClipRandomPlayer
{
    private VectorClip? m_clip;

    protected override void WhenCreated()
    {
        m_clip = Get<VectorClip>();
        if (m_clip != null)
            m_clip.Wrap = Wrap.Once;
        Launch();
    }

    protected override float GetClipDuration() => m_clip == null ? 0 : m_clip.Seconds;

    protected override void PlayAnimation()
    {
        if (m_clip == null)
            return;
        m_clip.GoTo(1);
        m_clip.Play();
    }
}

/// <summary>Asks the controller of its own object for an animation whenever that is idle.</summary>
public sealed partial class VectorClipPlayerControllerRandomPlayer : AbstractVectorClipRandomPlayer
{
    [Authored]
    private string? m_animName;

    private VectorClipPlayerController? m_playerController;

    public void SetAnimName(string? name)
    {
        m_animName = name;
        Launch();
    }

    protected override void WhenCreated() => m_playerController = Get<VectorClipPlayerController>();

    protected override float GetClipDuration()
    {
        var clip = m_playerController == null ? null : m_playerController.BaseClip;
        return string.IsNullOrEmpty(m_animName) || clip == null ? 0 : clip.Seconds;
    }

    protected override void PlayAnimation()
    {
        if (!string.IsNullOrEmpty(m_animName) && m_playerController != null && m_playerController.IsIdle)
            m_playerController.SetAnimation(m_animName);
    }
}
