namespace Corvane.ZEP.Screens.Animations;

/// <summary>Lets an animator begin after a random time and at a random speed, so that equal things don't move as one.</summary>
public sealed partial class RandomDelayAnimator : Component
{
    /// <summary>The least and the most, in seconds.</summary>
    [Authored]
    private Vector2 m_delay;

    [Authored]
    private Vector2 m_speed = Vector2.One;

    private Animator? m_animator;
    private float m_randomDelay, m_randomSpeed;

    /// <summary>The least and the most. A new range waits as long again as the first did.</summary>
    public Vector2 Speed
    {
        get => m_speed;
        set
        {
            m_speed = value;
            m_randomSpeed = Chance.Between(value.X, value.Y);
            if (Working)
                Begin();
        }
    }

    protected override void WhenEnabled()
    {
        if (m_animator == null)
            m_animator = Get<Animator>();
        if (m_animator == null)
            return;
        m_animator.Speed = 0;
        m_randomDelay = Chance.Between(m_delay.X, m_delay.Y);
        m_randomSpeed = Chance.Between(m_speed.X, m_speed.Y);
        Begin();
    }

    private void Begin()
    {
        StopAll();
        Run(Delay());
    }

    private IEnumerator Delay()
    {
        yield return Waitable.Seconds(m_randomDelay);
        if (m_animator != null)
            m_animator.Speed = m_randomSpeed;
    }
}

/// <summary>Holds an animator back for some seconds.</summary>
public sealed partial class AnimationStartDelay : Component
{
    [Authored]
    private float m_delay;

    [Authored]
    private Animator? m_animator;

    protected override void WhenStarted()
    {
        if (m_delay > 0 && m_animator != null)
            Run(Delay());
    }

    private IEnumerator Delay()
    {
        m_animator!.Enabled = false;
        yield return Waitable.Seconds(m_delay);
        if (m_animator == null)
            yield break;
        m_animator.Enabled = true;
        m_animator.Replay(0);
    }
}

/// <summary>Begins an animation somewhere in its round.</summary>
public sealed partial class AnimationDelay : Component
{
    /// <summary>From 0, the start, to 1, the end.</summary>
    [Authored]
    private float m_delay;

    [Authored]
    private Animator? m_animator;

    protected override void WhenStarted()
    {
        if (m_animator != null)
            m_animator.Replay(m_delay);
    }
}

internal static class AnimatorExtension
{
    /// <summary>Plays the current state from a share of its length.</summary>
    internal static void Replay(this Animator animator, float at)
    {
        if (!animator.Ready)
            return;
        int now = animator.State.Name;
        foreach (var state in animator.Controller.States)
        {
            if (Animator.Hash(state.Name) == now)
            {
                animator.Play(state.Name, at);
                return;
            }
        }
    }
}

/// <summary>Shows its children after some seconds.</summary>
public sealed partial class EnablerDelay : Component
{
    [Authored]
    private float m_delay;

    protected override void WhenStarted() => Run(Delay());

    private IEnumerator Delay()
    {
        Switch(false);
        yield return Waitable.Seconds(m_delay);
        Switch(true);
    }

    private void Switch(bool on)
    {
        foreach (var child in Transform)
            child.SceneObject.Active = on;
    }
}

/// <summary>For what is only there while a template is edited.</summary>
public sealed partial class DisableOnStart : Component
{
    protected override void WhenStarted() => SceneObject.Active = false;
}
