using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using static Corvane.ZEP.Shops.OpenBoosterAnimationController;

namespace Corvane.ZEP.Shops;

/// <summary>Where packets are opened, one at a time. It asks the state for what is inside.</summary>
public sealed partial class OpenBoosterUI : AnimatedMenu
{
    /// <summary>Seconds in which the menu comes and is noticed.</summary>
    private const double LEAVING = 2.5;

    private const float BESIDE_STARS = 350;

    [Authored] private OpenBoosterAnimationController m_openBoosteranimationController;
    [Authored] private BoosterController m_boosterController;
    [Authored] private Button? m_returnButton;
    [Authored] private Button m_returnButtonMobile;
    [Authored] private Button m_collectionButton, m_shopButton;
    [Authored] private Particles m_dragFx;

    /// <summary>What to do next, and a star for each touch.</summary>
    [Authored] private Text m_hint;
    [Authored] private SceneObject m_hintPanel;
    [Authored] private List<Image> m_clicks = [];
    [Authored] private SceneObject m_clicksPanel;

    /// <summary>Seconds between two packets while the key is held.</summary>
    [Authored] private float m_holdTimeWaitToAuto = 0.5f;

    private float m_waitHoldAutoOpenBooster;
    private bool m_isSubmitHeld, m_isExplained, m_hasOpened;
    private Routine m_waiting;

    public event Action? OnOpeningComplete;
    public event Action<BoosterId>? OnOpenBooster;
    public event Action<CardView>? OnCardRevealed;
    public event Action? OnReturn;
    public event Action? OnCollection;
    public event Action? OnShop;
    public event Action<OpenBoosterState>? OnOpenBoosterStateChange;

    public BoosterController Booster => m_boosterController;

    /// <summary>The cards that lie open stay there.</summary>
    public bool LockDestruction
    {
        get => m_boosterController.LockDestruction;
        set => m_boosterController.LockDestruction = value;
    }

    /// <summary>Somebody else tells the player how to begin.</summary>
    public bool IsExplained
    {
        set
        {
            m_isExplained = value;
            ShowHint(m_openBoosteranimationController.State);
        }
    }

    /// <summary>A packet was asked for, and hasn't come yet.</summary>
    public bool IsWaiting => m_waiting.Running;

    public override void Open()
    {
        base.Open();
        ShortcutManager.Register(Shortcut.Cancel, CallShortCut);
        ShortcutManager.Register(Shortcut.Submit, CallShortCut);
    }

    public override void Close()
    {
        if (IsOpen)
        {
            ShortcutManager.Unregister(Shortcut.Cancel, CallShortCut);
            ShortcutManager.Unregister(Shortcut.Submit, CallShortCut);
            // A packet that is still on its way to the altar would be opened behind the next page, and nobody would see its cards.
            m_isSubmitHeld = false;
            if (!IsWaiting && m_boosterController.GetBoosterObj == null)
                m_openBoosteranimationController.Finish();
        }
        base.Close();
    }

    public void UpdateBoosterCount()
    {
        m_openBoosteranimationController.UpdateBoosterCount();
        ShowHint(m_openBoosteranimationController.State);
    }

    public RectTransform GetBoosterPileContainer() => m_openBoosteranimationController.GetBoosterPileContainer();

    /// <summary>Also for an answer that comes when nobody waits for it any more: the cards are the player's.</summary>
    public void DisplayBoosterContent(IReadOnlyList<TradingCardAsset> cards)
    {
        m_waiting.Stop();
        BlockRaycasts = false;
        if (m_openBoosteranimationController.State != OpenBoosterState.CLICK_3)
            m_openBoosteranimationController.State = OpenBoosterState.CLICK_3;
        m_boosterController.InitBooster(cards);
        m_openBoosteranimationController.OnContentCardReceived();
    }

    /// <summary>There won't be an answer: packets and pointer are the player's again.</summary>
    public void GiveUpWaiting(string message)
    {
        if (!IsWaiting)
            return;
        m_waiting.Stop();
        BlockRaycasts = true;
        m_openBoosteranimationController.Finish();
        UpdateBoosterCount();
        PopupInfoUI.Tell(GameSingleton.GetText(i18nTextKey.SHOP_ERROR_TITLE), message);
    }

    protected override void WhenStarted()
    {
        m_openBoosteranimationController.OnBoosterOpen += OnBoosterOpenClick;
        m_openBoosteranimationController.OnExploding += () =>
        {
            m_hintPanel.Active = false; // the cards have words of their own
            m_boosterController.DisplayBooster();
        };
        m_openBoosteranimationController.OnStateChange += OnStateChange;
        m_boosterController.OnOpenFinished += OnOpenFinished;
        m_boosterController.OnCardRevealed += card => OnCardRevealed?.Invoke(card);
        if (m_returnButton != null)
        {
            m_returnButton.Click += () => OnReturn?.Invoke();
            m_returnButton.SceneObject.Active = !PlayerPreferences.UseMobileUI;
        }
        m_returnButtonMobile.Click += () => OnReturn?.Invoke();
        m_returnButtonMobile.SceneObject.Active = PlayerPreferences.UseMobileUI || m_returnButton == null;
        m_collectionButton.Click += () => OnCollection?.Invoke();
        m_shopButton.Click += () => OnShop?.Invoke();
        UpdateBoosterCount();
        m_dragFx.Stop();
        m_dragFx.SceneObject.Active = false;
    }

    protected override void EachFrame()
    {
        m_waitHoldAutoOpenBooster -= Clock.Delta;
        m_isSubmitHeld &= Keys.Held(Key.Return) || Keys.Held(Key.KeypadEnter);
        if (m_isSubmitHeld && m_waitHoldAutoOpenBooster < 0 && UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.RewardUI) == null)
            NextAutoOpenBooster(isHeld: true);
    }

    private bool CallShortCut(Shortcut shortcut)
    {
        m_isSubmitHeld = shortcut == Shortcut.Submit;
        // As long as its cards come or lie there, there is no way back.
        if (m_isSubmitHeld || IsWaiting || m_boosterController.GetBoosterObj != null)
            NextAutoOpenBooster(isHeld: false);
        else
            OnReturn?.Invoke();
        return true;
    }

    private void NextAutoOpenBooster(bool isHeld)
    {
        m_waitHoldAutoOpenBooster = m_holdTimeWaitToAuto;
        if (m_boosterController.GetBoosterObj != null)
            m_boosterController.ForceAllCardDisplay(isHeld);
        else if (m_openBoosteranimationController.State == OpenBoosterState.IDLE)
            m_openBoosteranimationController.ForceDragOpenBooster();
        else
            m_openBoosteranimationController.OnSacrificeClick();
    }

    private void OnBoosterOpenClick(BoosterId booster)
    {
        BlockRaycasts = false;
        m_waiting = Run(Patience.Wait(() => GiveUpWaiting(GameSingleton.GetText("UI_SHOP_OPENING_LOST"))));
        OnOpenBooster?.Invoke(booster);
    }

    private void OnOpenFinished()
    {
        OnOpeningComplete?.Invoke();
        m_hasOpened = true;
        BlockRaycasts = true;
        m_openBoosteranimationController.Finish();
        UpdateBoosterCount();
        if (ZepMain.PlayerProfile!.TotalBoosters > 0)
            return;
        Pointers.SkipEcho(LEAVING); // the last presses were for the cards
        GameSingleton.Instance.Run(SkipHaste());
        OnReturn?.Invoke();
    }

    /// <summary>Who is on his way to a button of this page reaches nothing of the menu that comes instead.</summary>
    private static IEnumerator SkipHaste()
    {
        for (double end = Clock.Real + LEAVING; Clock.Real < end;)
        {
            Pointers.SkipHaste();
            yield return null;
            var menu = UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.MainMenuUI);
            if (menu != null && menu.CurrentState == State.IDLE)
                yield break;
        }
    }

    private void OnStateChange(OpenBoosterState state)
    {
        ShowHint(state);
        if (state is OpenBoosterState.IDLE or OpenBoosterState.CLICK_3)
        {
            m_dragFx.Stop();
        }
        else if (state == OpenBoosterState.DRAG)
        {
            m_dragFx.SceneObject.Active = true;
            m_dragFx.Play();
        }
        OnOpenBoosterStateChange?.Invoke(state);
    }

    private void ShowHint(OpenBoosterState state)
    {
        if (state != OpenBoosterState.CLICK_3)
            m_hintPanel.Active = !m_isExplained;
        bool isTouched = state > OpenBoosterState.DRAG;
        m_clicksPanel.Active = isTouched;
        m_hint.Align = isTouched ? Align.MiddleLeft : Align.Middle;
        var place = (RectTransform)m_hint.Transform;
        place.OffsetMin = place.OffsetMin with { X = isTouched ? BESIDE_STARS : -place.OffsetMax.X };
        m_hint.Value = GameSingleton.GetText(isTouched ? nameof(i18nTextKey.TUTO_STATE_CLICK_ON_YOUR_BOOSTER_TO_OPEN)
            : !m_openBoosteranimationController.HasPiles ? "UI_SHOP_OPENING_NONE" : m_hasOpened ? "UI_SHOP_OPENING_NEXT" : "UI_SHOP_OPENING_DRAG");
        for (int i = 0; i < m_clicks.Count; i++)
            m_clicks[i].Colour = m_clicks[i].Colour.WithAlpha(state > OpenBoosterState.DROP + i ? 1 : 0.3f);
    }
}
