namespace Corvane.ZEP.Screens;

/// <summary>The base of every screen that the factory registers.</summary>
public abstract class ScreenBase : Component;

/// <summary>A screen that opens and closes with an animation, during which pointers go through it.</summary>
public partial class AnimatedMenu : ScreenBase, IFading
{
    public enum State
    {
        NONE = 0,
        OPENING = 1,
        IDLE = 2,
        CLOSING = 3,
    }

    private const string IS_OPEN = "IsOpen";

    /// <summary>Opens whenever it is enabled.</summary>
    [Authored]
    private bool m_openOnEnable;

    /// <summary>Takes pointers also while it opens and closes.</summary>
    [Authored]
    private bool m_interactableDuringAnimation;

    private Animator? m_animator;
    private CanvasGroup? m_canvasGroup;
    private bool m_originalBlockRaycastValue = true;

    /// <summary>Asked for while something above is inactive, or something isn't there yet.</summary>
    private bool m_delayOpenAfterInit;

    /// <summary>The animator has taken up the opening, and will tell how it ends.</summary>
    private bool m_isAnimated;

    public event Action? OnOpen;
    public event Action? OnClose;
    public event Action? OnOpenComplete;
    public event Action? OnCloseComplete;

    public State CurrentState { get; private set; }

    public Animator? Animator => m_animator == null ? m_animator = Get<Animator>() : m_animator;

    public bool IsOpen => SceneObject.ActiveInScene && CurrentState is State.OPENING or State.IDLE;

    /// <summary>A screen may be open all the time, and show a window now and then.</summary>
    public virtual bool IsSeen => IsOpen;

    public virtual bool IsFading => CurrentState == State.CLOSING;

    public virtual bool HasFinishedOpening => !SceneObject.ActiveInScene || CurrentState is State.IDLE or State.CLOSING;

    /// <summary>Whether it stops pointers while it is open and at rest. One that isn't open never does.</summary>
    public bool BlockRaycasts
    {
        set
        {
            m_originalBlockRaycastValue = value;
            UpdateBlocking();
        }
    }

    /// <summary>Out of sight only because something above it is.</summary>
    internal bool IsHiddenFromAbove => SceneObject.Active && !SceneObject.ActiveInScene;

    public virtual void Open()
    {
        SceneObject.Active = true;
        if (m_animator == null || !SceneObject.ActiveInScene)
        {
            AwaitOpening();
            return;
        }
        m_delayOpenAfterInit = false;
        m_animator.Set(IS_OPEN, true);
        m_animator.Speed = 1;
        Enter(State.OPENING);
        OnOpen?.Invoke();
    }

    /// <summary>For one that was asked to open, and waits for something: if it is closed meanwhile, it ends like any other.</summary>
    protected void AwaitOpening() => m_delayOpenAfterInit = true;

    /// <summary>A screen whose opening nobody has seen yet is closed within the call.</summary>
    public virtual void Close()
    {
        bool isAwaited = m_delayOpenAfterInit;
        m_delayOpenAfterInit = false;
        if (!IsOpen && !isAwaited)
            return;
        if (m_animator != null)
            m_animator.Set(IS_OPEN, false);
        Enter(State.CLOSING);
        OnClose?.Invoke();
        if ((isAwaited || !m_isAnimated) && CurrentState == State.CLOSING)
            OnCloseAnimationComplete();
    }

    /// <summary>Ends when the screen is open, or won't be.</summary>
    public IEnumerator OpenCoroutine()
    {
        Open();
        while (this != null && (m_delayOpenAfterInit || CurrentState == State.OPENING))
            yield return null;
    }

    public virtual IEnumerator CloseCoroutine()
    {
        Close();
        while (this != null && CurrentState != State.NONE)
            yield return null;
    }

    /// <summary>Brings the running animation to its end; false when there is none.</summary>
    public virtual bool CancelAnim()
    {
        var animator = Animator;
        if (animator == null || animator.State.Time >= 1)
            return false;
        animator.Advance((1 - animator.State.Time) * animator.State.Length);
        return true;
    }

    public void OnOpenAnimationUpdate(StateInfo info)
    {
        m_isAnimated = true;
        if (info.Time >= 1 && CurrentState == State.OPENING)
            OnOpenAnimationComplete();
    }

    public virtual void OnOpenAnimationComplete()
    {
        if (CurrentState != State.OPENING)
            return;
        Enter(State.IDLE);
        OnOpenComplete?.Invoke();
    }

    public virtual void OnCloseAnimationComplete()
    {
        Enter(State.NONE);
        SceneObject.Active = false;
        OnCloseComplete?.Invoke();
    }

    protected override void WhenCreated()
    {
        m_animator = Get<Animator>();
        m_canvasGroup = Get<CanvasGroup>();
        if (m_canvasGroup != null)
            m_originalBlockRaycastValue = m_canvasGroup.BlocksPointer;
        UpdateBlocking();
    }

    protected override void WhenEnabled()
    {
        if (m_animator == null)
            return;
        m_isAnimated = false;
        m_animator.Speed = 0;
        if (!m_openOnEnable && !m_delayOpenAfterInit)
            return;
        m_delayOpenAfterInit = false;
        Open();
    }

    /// <summary>A screen that is switched off without its animation still reports a whole closing.</summary>
    protected override void WhenDisabled()
    {
        if (CurrentState is State.OPENING or State.IDLE)
        {
            Enter(State.CLOSING);
            OnClose?.Invoke();
        }
        if (CurrentState != State.CLOSING)
            return;
        Enter(State.NONE);
        OnCloseComplete?.Invoke();
    }

    private void Enter(State state)
    {
        CurrentState = state;
        if (state is State.IDLE or State.CLOSING)
            Pointers.SkipEcho();
        UpdateBlocking();
    }

    private void UpdateBlocking()
    {
        if (m_canvasGroup != null)
            m_canvasGroup.BlocksPointer = m_originalBlockRaycastValue
                && (CurrentState == State.IDLE || (m_interactableDuringAnimation && CurrentState != State.NONE));
    }
}

/// <summary>Tells the screen that its opening has come to the end.</summary>
public sealed partial class AnimatedMenuOnOpenComplete : AnimatorBehaviour
{
    private AnimatedMenu? m_animatedMenu;

    public override void Update(Animator a, StateInfo s)
    {
        if (Find(a))
            m_animatedMenu!.OnOpenAnimationUpdate(s);
    }

    public override void Exit(Animator a, StateInfo s)
    {
        if (Find(a))
            m_animatedMenu!.OnOpenAnimationComplete();
    }

    private bool Find(Animator a)
    {
        if (m_animatedMenu == null)
            m_animatedMenu = a.Get<AnimatedMenu>();
        return m_animatedMenu != null;
    }
}

/// <summary>Tells the screen that it is closed.</summary>
public sealed partial class AnimatedMenuOnCloseComplete : AnimatorBehaviour
{
    public override void Enter(Animator a, StateInfo s)
    {
        if (a.Get<AnimatedMenu>().Is(out AnimatedMenu? menu))
            menu.OnCloseAnimationComplete();
        else
            EngineLog.Error($"pas d'animatedMenu sur {a.Name}");
    }
}

/// <summary>Opens a screen of the scene by itself, once the game is ready for it.</summary>
public sealed partial class AnimatedMenuForceOpenClose : Component
{
    private const double SECONDS = 1;

    [Authored] private AnimatedMenu? m_menu;
    [Authored] private bool m_waitGameSingletonInitialization = true, m_openOnStart = true;

    public void Open()
    {
        if (m_menu != null)
            m_menu.Open();
    }

    public void Close()
    {
        if (m_menu != null)
            m_menu.Close();
    }

    protected override void WhenCreated()
    {
        if (m_menu != null)
            m_menu.SceneObject.Active = false;
    }

    protected override void WhenStarted() => Run(Begin());

    private IEnumerator Begin()
    {
        double start = Clock.Now;
        while (m_waitGameSingletonInitialization ? !GameSingleton.IsInitialized : Clock.Now < start + SECONDS)
            yield return null;
        if (m_openOnStart)
            Open();
    }
}

/// <summary>What has come to this state is no longer needed.</summary>
public sealed partial class DestroyGameobjectState : AnimatorBehaviour
{
    public override void Enter(Animator a, StateInfo s)
    {
        a.SceneObject.Active = false;
        a.SceneObject.Destroy();
    }
}

/// <summary>What has come to this state rests.</summary>
public sealed partial class DisactiveGameObjectState : AnimatorBehaviour
{
    public override void Enter(Animator a, StateInfo s) => a.SceneObject.Active = false;
}
