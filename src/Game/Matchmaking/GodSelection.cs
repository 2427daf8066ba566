/*
 * Lets the player choose a god from a fixed set of buttons, and plays the effects when one is won.
 * GodSelection hands gods to its GodButtons in order and passes on what they raise. For an unlock,
 * SetGodWaitingForUnlock starts the waiting effect, SetGodsList may then set the new state, which
 * is held back, and ValidateUnlock reveals it. OnValidateGodFinished follows only if the button
 * stays visible until the effect is over.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Matchmaking;

/// <summary>A god among those to choose from.</summary>
public sealed partial class GodButton : Component
{
    // The effect of waiting begins anew each second, and ends with one of them.
    private const float WAIT_ROUND = 1, UNLOCK_SECONDS = 1.5f;

    private static readonly Colour s_asleep = new(0.467f, 0.439f, 0.604f);

    [Authored] private ToggleAnimated m_enableToggleAnimated;
    [Authored] private Button m_disableButton;
    [Authored] private Image m_godPicto;

    /// <summary>Seen on a god who can still be won.</summary>
    [Authored] private SceneObject m_lock;

    /// <summary>Seen while a god is about to become the player's, and when he does.</summary>
    [Authored] private SceneObject m_waitFx, m_unlockFx;

    private Routine m_loading, m_unlocking;
    private SceneObject? m_runningUnlockFx;
    /// <summary>
    /// While true, SetState only stores the state. CurrentState can't tell this, as it may already
    /// hold what comes after the wait.
    /// </summary>
    private bool m_waitUnlockValidation;

    public enum State
    {
        NONE = 0,
        PLAYABLE = 1,
        UNLOCKABLE = 2,
        WAITUNLOCK = 3,
        LOCKED = 4,
    }

    /// <summary>With whether it is on now.</summary>
    public event Action<bool>? OnValueChanged;

    public event Action? OnValidateGodFinished;

    public God God { get; private set; }

    public State CurrentState { get; private set; }

    public bool IsLoadingAssets => m_loading.Running;

    public bool Selected
    {
        get => m_enableToggleAnimated.IsOn;
        set => m_enableToggleAnimated.IsOn = value;
    }

    public ToggleGroup ToggleGroup
    {
        set => m_enableToggleAnimated.Group = value;
    }

    /// <summary>From <see cref="State.WAITUNLOCK"/> on it is only seen once <see cref="ValidateUnlock"/> was called.</summary>
    public void SetState(State state)
    {
        // Also keeps a second WAITUNLOCK from starting another waiting effect.
        if (state == CurrentState)
            return;
        CurrentState = state;
        if (!m_waitUnlockValidation)
            ShowState();
    }

    /// <summary>The god is the player's: ends the wait with its effect, and shows the state that was set meanwhile.</summary>
    public void ValidateUnlock()
    {
        // The effect runs on the button itself and needs it active in the scene.
        if (SceneObject.ActiveInScene)
            m_unlocking = Run(Unlock());
        else
            EndWait(); // nobody sees it
    }

    public void SetInfo(God god)
    {
        if (God == god)
            return;
        God = god;
        m_loading.Stop();
        m_loading = GameSingleton.Instance.Run(GameSingleton.Instance.GodUIAssetDictionnary.Load(god, GodCommonUIAssetType.GodSelection,
            picture => m_godPicto.Sprite = picture));
    }

    protected override void WhenStarted() => m_enableToggleAnimated.OnToggleReallyChanged += on => OnValueChanged?.Invoke(on);

    /// <summary>
    /// A button hidden during the effect goes straight to its final look, so that it isn't still
    /// waiting when it is shown again. OnValidateGodFinished is not raised then.
    /// </summary>
    protected override void WhenDisabled()
    {
        if (m_unlocking.Running)
            EndWait();
        m_unlocking.Stop();
    }

    protected override void WhenDestroyed() => m_loading.Stop();

    private void ShowState()
    {
        // A locked place shows the disabled button instead of the toggle. An unlockable god is
        // grey with a lock but keeps his toggle, so he can be chosen.
        m_enableToggleAnimated.SceneObject.Active = CurrentState != State.LOCKED;
        m_disableButton.SceneObject.Active = CurrentState == State.LOCKED;
        m_lock.Active = CurrentState is State.UNLOCKABLE or State.WAITUNLOCK;
        m_godPicto.Colour = CurrentState == State.PLAYABLE ? Colour.White : s_asleep;
        m_waitUnlockValidation = CurrentState == State.WAITUNLOCK;
        if (m_waitUnlockValidation)
            m_runningUnlockFx = m_waitFx.Copy(Transform);
    }

    private IEnumerator Unlock()
    {
        // Waits for the end of the current round: at 2.3 seconds the remainder is 0.3, so 0.7
        // seconds are left. Without particles the unlock effect starts at once.
        if (m_runningUnlockFx != null && m_runningUnlockFx.Below<Particles>() is var particles && particles != null)
            yield return Waitable.Seconds(WAIT_ROUND - (particles.Time % WAIT_ROUND));
        // Placed before the waiting effect is removed, so that there is no gap between the two.
        m_unlockFx.Copy(Transform);
        EndWait();
        yield return Waitable.Seconds(UNLOCK_SECONDS);
        OnValidateGodFinished?.Invoke();
    }

    /// <summary>
    /// Shows whatever CurrentState is by now. The new state has to be set before, because ShowState
    /// would begin the wait anew if it were still WAITUNLOCK.
    /// </summary>
    private void EndWait()
    {
        if (m_runningUnlockFx != null)
            m_runningUnlockFx.Destroy();
        m_runningUnlockFx = null;
        m_waitUnlockValidation = false;
        ShowState();
    }
}

/// <summary>The gods to choose from, of whom one is chosen.</summary>
public sealed partial class GodSelection : Component
{
    [Authored] private ToggleGroup m_toggleGroup;

    private List<GodButton>? m_godButtons;

    public event Action<God>? OnGodSelected;

    public event Action? OnValidateGodFinished;

    public God God { get; private set; }

    public bool IsLoadingAssets => Buttons.Exists(b => b.IsLoadingAssets);

    private List<GodButton> Buttons
    {
        get
        {
            if (m_godButtons == null)
                SceneObject.AllBelow(m_godButtons = []);
            return m_godButtons;
        }
    }

    /// <summary>
    /// With eight buttons, three gods leave the last five locked, while ten gods fill all eight and
    /// log an error for each of the other two. The selection is cleared without OnGodSelected, and
    /// God keeps its value until SetSelectedGod or a press.
    /// </summary>
    public void SetGodsList(IEnumerable<God> gods, Predicate<God> isPlayable)
    {
        int count = 0;
        foreach (var god in gods)
        {
            if (count == Buttons.Count)
            {
                EngineLog.Error("[GodSelection] not enought god button");
                continue;
            }
            var button = Buttons[count++];
            button.SetState(isPlayable(god) ? GodButton.State.PLAYABLE : GodButton.State.UNLOCKABLE);
            button.SetInfo(god);
            button.Selected = false;
        }
        foreach (var button in Buttons.Skip(count))
        {
            button.SetState(GodButton.State.LOCKED);
            button.Selected = false;
        }
    }

    public void SetSelectedGod(God god)
    {
        // Locked buttons are left out because they keep the god they had in an earlier list. A
        // button that turns on here raises OnGodSelected as a press does.
        foreach (var button in Buttons.Where(b => b.God == god && b.CurrentState != GodButton.State.LOCKED))
            button.Selected = true;
        // Set even if no button shows the god.
        God = god;
    }

    /// <summary>The god will be the player's. What is set from now on is seen after <see cref="ValidateUnlock"/>.</summary>
    public void SetGodWaitingForUnlock(God god)
    {
        foreach (var button in Buttons.Where(b => b.God == god))
        {
            // Only logged: the button is set to wait whatever its state was.
            if (button.CurrentState != GodButton.State.UNLOCKABLE)
                EngineLog.Warning($"[GodSelection.setWaitingForUnlockGod] is in wrong state :{button.CurrentState}");
            button.SetState(GodButton.State.WAITUNLOCK);
        }
    }

    public void ValidateUnlock(God god)
    {
        foreach (var button in Buttons.Where(b => b.God == god))
            button.ValidateUnlock();
    }

    protected override void WhenStarted()
    {
        foreach (var button in Buttons)
        {
            button.ToggleGroup = m_toggleGroup;
            button.OnValidateGodFinished += () => OnValidateGodFinished?.Invoke();
            button.OnValueChanged += on =>
            {
                if (!on)
                    return;
                // Read from the button at the time of the press, since SetGodsList may have given
                // it another god. God is set before the event, so listeners find it up to date.
                God = button.God;
                OnGodSelected?.Invoke(God);
            };
        }
    }
}
