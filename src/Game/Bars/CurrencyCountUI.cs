using com.corvane.zep.data;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Tutorials;
using Corvane.ZEP.Versions;

namespace Corvane.ZEP.Bars;

/// <summary>
/// What the player owns of the game's currencies. A change that comes from a reward waits until the reward's screen asks for it, so
/// that the number rolls while the coins fly.
/// </summary>
public sealed partial class CurrencyCountUI : ScreenBase
{
    private const float TWEEN_DURATION = 2;

    /// <summary>After so many seconds no reward will ask for a change any more.</summary>
    private const float PATIENCE = 20;

    [Authored] private Button? m_shopButton;
    [Authored] private Text m_zubels;
    [Authored] private Text m_fragments;
    [Authored] private SceneObject m_fragmentsContainer;
    [Authored] private RectTransform m_fragmentsIconContainer;
    [Authored] private RectTransform m_zubelIconContainer;

    private readonly Queue<(uint Current, uint Previous)> m_zubelModifications = [], m_fragmentsModifications = [];
    private AnimatedMenu? m_animatedMenu;
    private Routine m_forgotten;
    private bool m_hide, m_dataReceived, m_displayFragments, m_freeze;

    /// <summary>Rewards that need the counter now, and those that will ask for the changes that wait.</summary>
    private int m_borrowed, m_kept;

    public event Action? OnShopClick;

    /// <summary>The one in the top bar, once there is one.</summary>
    public static CurrencyCountUI? Current { get; private set; }

    public RectTransform FragmentIconContainer => m_fragmentsIconContainer;

    public RectTransform ZubelIconContainer => m_zubelIconContainer;

    /// <summary>The state's own decision.</summary>
    public bool Hide
    {
        get => m_hide;
        set
        {
            m_hide = value;
            if (m_dataReceived)
                ShowOrHide();
        }
    }

    /// <summary>Somebody will ask for the changes that wait.</summary>
    public bool IsKept => m_kept > 0;

    public bool DisplayFragments
    {
        get => m_displayFragments;
        set
        {
            m_displayFragments = value;
            m_fragmentsContainer.Active = value;
        }
    }

    /// <summary>The shop can't be reached meanwhile.</summary>
    public bool Freeze
    {
        set
        {
            if (m_freeze == value)
                return;
            m_freeze = value;
            UpdateShopButton();
        }
    }

    /// <summary>Not before the first fight, nor while the player signs in.</summary>
    private static bool IsReady => ZepMain.PlayerProfile?.TutoStep >= TutorialStep.Tuto2 && !MainStateMachine.IsBeforeGame;

    /// <summary>Shows the counter until the end of the loan, also where the state hides it.</summary>
    public IDisposable Borrow() => new Loan(by =>
    {
        m_borrowed += by;
        if (this != null && m_hide && m_dataReceived)
            ShowOrHide();
    });

    /// <summary>Keeps the changes that wait until the end of the loan, also while the counter is hidden.</summary>
    public IDisposable Keep() => new Loan(by =>
    {
        m_kept += by;
        if (this != null && m_kept == 0 && m_hide)
            CleanAllQueuedUpdates();
    });

    /// <summary>Shows the oldest change that waits; false when none does.</summary>
    public bool ExecuteFirstZubelsUpdate() => ExecuteFirst(m_zubelModifications, m_zubels);

    public bool ExecuteFirstFragmentUpdate() => ExecuteFirst(m_fragmentsModifications, m_fragments);

    public void CleanAllQueuedUpdates()
    {
        m_zubelModifications.Clear();
        m_fragmentsModifications.Clear();
        ShowNow();
    }

    protected override void WhenCreated()
    {
        Current = this;
        m_animatedMenu = Get<AnimatedMenu>();
    }

    protected override void WhenStarted()
    {
        if (m_shopButton != null)
            m_shopButton.Click += () => OnShopClick?.Invoke();
        m_fragmentsContainer.Active = m_displayFragments;
        ZepMain.FollowPlayer(this, ListenTo, player =>
        {
            player.OnBalanceReceived -= TakeBalance;
            player.OnZubelsUpdate -= ChangeZubels;
            player.OnFragmentsUpdate -= ChangeFragments;
            player.OnTutorialStepUpdate -= SetShopButtonByTutorial;
            m_zubelModifications.Clear();
            m_fragmentsModifications.Clear();
        });
    }

    private void ListenTo(PlayerProfile player)
    {
        player.OnBalanceReceived += TakeBalance;
        player.OnZubelsUpdate += ChangeZubels;
        player.OnFragmentsUpdate += ChangeFragments;
        player.OnTutorialStepUpdate += SetShopButtonByTutorial;
        UpdateShopButton();
        if (player.BalanceReceived)
            TakeBalance();
    }

    /// <summary>Only the first balance is shown at once; what follows are changes.</summary>
    private void TakeBalance()
    {
        ZepMain.PlayerProfile!.OnBalanceReceived -= TakeBalance;
        m_dataReceived = true;
        ShowNow();
        if (!m_hide)
            ShowOrHide();
    }

    private void ShowOrHide()
    {
        if (m_hide && m_borrowed == 0)
        {
            if (m_animatedMenu != null)
                m_animatedMenu.Close();
            if (!IsKept)
                CleanAllQueuedUpdates();
        }
        else if (IsReady && m_animatedMenu != null && !m_animatedMenu.IsOpen)
            m_animatedMenu.Open();
    }

    private void ShowNow()
    {
        if (ZepMain.PlayerProfile is not { } profile)
            return;
        SetNow(m_zubels, profile.Zubels);
        SetNow(m_fragments, profile.Fragments);
    }

    private void ChangeZubels(uint current, uint previous, bool fromReward) => Change(m_zubelModifications, m_zubels, (current, previous), fromReward);

    private void ChangeFragments(uint current, uint previous, bool fromReward)
    {
        if (current != 0)
            TutoHelper.UnlockTutoBlock(TutorialBlock.FirstFragments);
        Change(m_fragmentsModifications, m_fragments, (current, previous), fromReward);
    }

    private void Change(Queue<(uint, uint)> waiting, Text text, (uint Current, uint Previous) change, bool fromReward)
    {
        if (!fromReward)
        {
            Roll(text, change);
            return;
        }
        waiting.Enqueue(change);
        m_forgotten.Stop();
        m_forgotten = GameSingleton.Instance.Run(ShowForgotten());
    }

    /// <summary>Some rewards have no screen, and others are paid after it has closed.</summary>
    private IEnumerator ShowForgotten()
    {
        yield return Waitable.Seconds(PATIENCE);
        while (this != null && (m_hide || IsKept || m_borrowed > 0))
            yield return null;
        if (this != null && m_zubelModifications.Count + m_fragmentsModifications.Count > 0)
            CleanAllQueuedUpdates();
    }

    private bool ExecuteFirst(Queue<(uint, uint)> waiting, Text text)
    {
        if (!waiting.TryDequeue(out var change))
            return false;
        Roll(text, change);
        return true;
    }

    /// <summary>A number that still rolls would end at an amount of before.</summary>
    private static void SetNow(Text text, uint amount)
    {
        Tween.CancelAll(text.SceneObject);
        text.Value = Format(amount);
    }

    private static void Roll(Text text, (uint Current, uint Previous) change)
    {
        Tween.CancelAll(text.SceneObject); // of two changes at once the later one counts
        long difference = (long)change.Current - change.Previous;
        Tween.Value(text.SceneObject, 0, 1, TWEEN_DURATION, f => text.Value = Format((uint)(change.Previous + (long)Math.Round(difference * (double)f))),
            new() { Ease = Ease.InOutQuad });
    }

    private static string Format(uint amount) => amount.ToStringWithSeparators();

    private void SetShopButtonByTutorial(TutorialStep step) => UpdateShopButton();

    private void UpdateShopButton()
    {
        if (m_shopButton != null)
            m_shopButton.Interactable = !m_freeze && ZepMain.PlayerProfile?.TutoStep.IsAfterMatchTutorial() == true;
    }

    /// <summary>Counts one more, and at its end one less.</summary>
    private sealed class Loan : IDisposable
    {
        private Action<int>? m_count;

        public Loan(Action<int> count)
        {
            m_count = count;
            count(1);
        }

        public void Dispose()
        {
            m_count?.Invoke(-1);
            m_count = null;
        }
    }
}
