using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens.Widgets;
using Engine;

namespace Corvane.ZEP.Matchmaking;

/// <summary>A god among those to choose from.</summary>
public sealed partial class GodButton : Component
{
    private static readonly Colour s_asleep = new(0.467f, 0.439f, 0.604f);

    [Authored] private ToggleAnimated m_enableToggleAnimated;
    [Authored] private Button m_disableButton;
    [Authored] private Image m_godPicto;

    /// <summary>Seen on a god who can still be won.</summary>
    [Authored] private SceneObject m_lock;

    private Routine m_loading;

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

    public void SetState(State state)
    {
        CurrentState = state;
        m_enableToggleAnimated.SceneObject.Active = state != State.LOCKED;
        m_disableButton.SceneObject.Active = state == State.LOCKED;
        m_lock.Active = state == State.UNLOCKABLE;
        m_godPicto.Colour = state == State.PLAYABLE ? Colour.White : s_asleep;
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

    protected override void WhenDestroyed() => m_loading.Stop();
}

/// <summary>The gods to choose from, of whom one is chosen.</summary>
public sealed partial class GodSelection : Component
{
    [Authored] private ToggleGroup m_toggleGroup;

    private List<GodButton>? m_godButtons;

    public event Action<God>? OnGodSelected;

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
        foreach (var button in Buttons.Where(b => b.God == god && b.CurrentState != GodButton.State.LOCKED))
            button.Selected = true;
        God = god;
    }

    protected override void WhenStarted()
    {
        foreach (var button in Buttons)
        {
            button.ToggleGroup = m_toggleGroup;
            button.OnValueChanged += on =>
            {
                if (!on)
                    return;
                God = button.God;
                OnGodSelected?.Invoke(God);
            };
        }
    }
}
