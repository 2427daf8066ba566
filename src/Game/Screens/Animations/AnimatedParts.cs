namespace Corvane.ZEP.Screens.Animations;

/// <summary>An object that an animation switches on and off by a field, also after it was switched off.</summary>
public sealed partial class AnimatedGameObject : Component
{
    [Authored]
    private bool m_gameObjectActive = true;

    private bool m_previousGameObjectActive;

    /// <summary>Called by the parent, since an inactive object has no frames of its own.</summary>
    public void UpdateAll()
    {
        if (m_gameObjectActive == m_previousGameObjectActive)
            return;
        SceneObject.Active = m_gameObjectActive;
        m_previousGameObjectActive = m_gameObjectActive;
    }

    protected override void WhenEnabled() => m_previousGameObjectActive = true;

    protected override void WhenDisabled() => m_previousGameObjectActive = false;
}

/// <summary>Keeps the animated objects below it in step with their fields.</summary>
public sealed partial class AnimatedGameObjectParent : Component
{
    private readonly List<AnimatedGameObject> m_gameObjects = [];

    protected override void WhenEnabled()
    {
        m_gameObjects.Clear();
        SceneObject.AllBelow(m_gameObjects, inactive: true);
    }

    protected override void EachFrame()
    {
        foreach (var animated in m_gameObjects)
        {
            if (animated != null)
                animated.UpdateAll();
        }
    }
}

/// <summary>An image that takes the colour of the <see cref="AnimatedImageColorParent"/> above it.</summary>
public sealed partial class AnimatedImageColor : Component
{
    private AnimatedImageColorParent? m_parent;

    [Authored]
    private Image? m_image;

    public void UpdateColor(Colour c)
    {
        if (m_image != null)
            m_image.Colour = c;
    }

    protected override void WhenEnabled()
    {
        m_parent = SceneObject.Above<AnimatedImageColorParent>(inactive: true);
        if (m_parent != null)
            m_parent.Register(this);
    }

    protected override void WhenDisabled()
    {
        if (m_parent != null)
            m_parent.Unregister(this);
        m_parent = null;
    }
}

/// <summary>One colour, which an animation writes, for many images.</summary>
public sealed partial class AnimatedImageColorParent : Component
{
    private readonly List<AnimatedImageColor> m_animatedImageColor = [];

    [Authored]
    private Colour m_color = Colour.White;

    internal void Register(AnimatedImageColor image) => m_animatedImageColor.Add(image);

    internal void Unregister(AnimatedImageColor image) => m_animatedImageColor.Remove(image);

    protected override void WhenAnimated()
    {
        foreach (var image in m_animatedImageColor)
        {
            if (image != null)
                image.UpdateColor(m_color);
        }
    }
}

/// <summary>An animator that stands still, for an outer animation to move through its state "Open".</summary>
public sealed partial class AnimableAnimator : Component
{
    private const string OPEN = "Open";

    [Authored]
    private float m_normalizedTime;

    private Animator? m_animator;

    protected override void WhenEnabled()
    {
        if (!Find())
            return;
        m_animator!.Speed = 0;
        m_animator.Play(OPEN);
    }

    protected override void WhenAnimated()
    {
        if (Find())
            m_animator!.Play(OPEN, m_normalizedTime);
    }

    private bool Find()
    {
        if (m_animator == null)
            m_animator = Get<Animator>();
        return m_animator != null;
    }
}

/// <summary>What animations of the board call on its view.</summary>
public interface IOvrinActivation : IComponent
{
    void AnimationTrigger_ActivateOvrin(int rowIndex, bool enable);
}

/// <summary>Switches a row of relics when a state of the board's animator begins or ends.</summary>
public sealed partial class EnableOvrinStateMachineBehaviour : AnimatorBehaviour
{
    /// <summary>At the state's beginning, else at its end.</summary>
    [Authored]
    private bool m_onEnter;

    [Authored]
    private bool m_enable;

    [Authored]
    private int m_row;

    private IOvrinActivation? m_playground;

    public override void Enter(Animator a, StateInfo s)
    {
        if (m_onEnter)
            Activate(a);
    }

    public override void Exit(Animator a, StateInfo s)
    {
        if (!m_onEnter)
            Activate(a);
    }

    private void Activate(Animator a)
    {
        if (m_playground.Gone())
            m_playground = a.Get<IOvrinActivation>();
        if (!m_playground.Gone())
            m_playground!.AnimationTrigger_ActivateOvrin(m_row, m_enable);
    }
}
