namespace Corvane.ZEP.CardViews.TalkingGods;

/// <summary>A mood over a god, which goes when its animation has ended.</summary>
public sealed partial class GodOverlay : Component
{
    /// <summary>What goes with it; without one, only its own object.</summary>
    [Authored] private SceneObject? m_parent;

    public event Action? OnAnimEnd;

    [Callable]
    public void OnAnimationEnd()
    {
        OnAnimEnd?.Invoke();
        Clean();
    }

    public void Clean() => (m_parent == null ? SceneObject : m_parent).Destroy();
}

/// <summary>For whoever has asked for a mood, which may still be loading.</summary>
public sealed class GodOverlayController
{
    private GodOverlay? m_overlay;
    private bool m_destroy;

    public event Action? OnAnimEnd;

    public bool AnimationFinished { get; private set; }

    /// <param name="overlay">Null when there is nothing to show: then it is over.</param>
    public void SetGodOverlay(GodOverlay? overlay)
    {
        if (overlay == null)
        {
            FinishAnim();
            return;
        }
        if (m_destroy)
        {
            overlay.Clean();
            return;
        }
        m_overlay = overlay;
        overlay.OnAnimEnd += FinishAnim;
    }

    public void DestroyOverlay()
    {
        if (m_overlay != null)
            m_overlay.Clean();
        else
            m_destroy = true;
        m_overlay = null;
    }

    private void FinishAnim()
    {
        AnimationFinished = true;
        OnAnimEnd?.Invoke();
    }
}
