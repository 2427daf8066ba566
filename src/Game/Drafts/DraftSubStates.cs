/*
 * Holds the steps of a draft run in which the player pays, draws a god and builds a deck, together
 * with their common base. DraftState goes to a step and hands it the server's message through
 * Initialize; later messages naming the same step come through UpdateState. Both store what they
 * are given in fields, and Show reads those fields once the screen has been made. What the player
 * does is sent as a command through MainState.Ask, and the step changes when the server's answer
 * reaches DraftState. The entrance and the god choice share one DraftEntranceUI, so the first
 * leaves it open for the second.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Games.GamesDraftPublicProtocol;
using Corvane.ZEP.Screens;
using static Corvane.ZEP.Games.GamesDraftPublicProtocol.DraftPurchasedEvent.Types;

namespace Corvane.ZEP.Drafts;

/// <summary>
/// A step of the draft. It is told how things stand before it shows anything, and again whenever the server says so while it is the
/// current one, which may be before its screen is there.
/// </summary>
public abstract partial class DraftSubState : SubStateBehaviour<DraftSubState>
{
    protected DraftState MainState { get; private set; } = null!;

    /// <summary>
    /// Sealed, so that no step can skip the frame of waiting; steps put their own work into Show.
    /// </summary>
    public sealed override IEnumerator Enter()
    {
        yield return null; // it is told right after it was asked for
        yield return Show();
    }

    /// <summary>
    /// Not called when a successful purchase leads to the god choice: DraftState then counts the
    /// step as told, and the next message goes to UpdateState. Fields must therefore have usable
    /// starting values.
    /// </summary>
    public virtual void Initialize(DraftStateEvent message)
    {
    }

    /// <summary>
    /// DraftState yields on this, so its handling of the message goes on only when this has ended.
    /// </summary>
    public virtual IEnumerator UpdateState(DraftStateEvent message)
    {
        yield break;
    }

    protected abstract IEnumerator Show();

    protected override void WhenCreated()
    {
        base.WhenCreated();
        // The sub-state must lie below the DraftState in the scene; until this has run, MainState
        // is null.
        MainState = SceneObject.Above<DraftState>(inactive: true)!;
    }

    /// <summary>Makes a screen, which stays closed, and hands it over. Without it there is no draft.</summary>
    protected IEnumerator Create<T>(UIMenu menu, CanvasLevel level, Action<T> made) where T : AnimatedMenu
    {
        yield return UICreator.Instance.CreateUIAsync<T>(menu, level);
        var ui = UICreator.Instance.GetUI<T>(menu);
        // The callback is not called here, so the caller's own variable stays null; callers must
        // test it after the yield and stop.
        if (ui == null)
        {
            MainState.ExitDraft();
            yield break;
        }
        // Handed over before the frame of waiting, so a caller that stores it in m_ui lets an
        // UpdateState in that frame reach the screen already.
        made(ui);
        yield return null; // what the screen does when it starts comes first
    }
}

/// <summary>The player buys his way in.</summary>
public sealed partial class DraftEntrancePurchaseState : DraftSubState
{
    private DraftEntranceUI? m_ui;
    private uint m_entrancePrice;

    /// <summary>The first draft is free.</summary>
    public uint EntrancePriceForPlayer => ZepMain.PlayerProfile!.FirstDraft ? 0 : m_entrancePrice;

    /// <summary>
    /// A message without a price keeps the last one: after 100, a null leaves 100. Before the first
    /// price it is 0.
    /// </summary>
    public override void Initialize(DraftStateEvent message) => m_entrancePrice = message.EntrancePrice ?? m_entrancePrice;

    public override IEnumerator UpdateState(DraftStateEvent message)
    {
        Initialize(message);
        Refresh(MainState.Opened);
        yield break;
    }

    /// <summary>
    /// DraftState filters out the empty error and stops its wait before this call, so a refused
    /// purchase brings no further question to the server unless a case here asks one.
    /// </summary>
    public void OnDraftPurchaseError(PurchaseError error)
    {
        switch (error)
        {
            case PurchaseError.NotEnoughCurrency:
                DraftEntranceUI.DisplayNotEnoughCurrencyErrorMessage();
                break;
            case PurchaseError.DraftClosed:
                DraftEntranceUI.DisplayDraftClosedErrorMessage();
                break;
            case PurchaseError.InconsistentState: // perhaps he has paid already
                // The answer names the step at which the run really is; if that is another one,
                // DraftState leaves the entrance.
                MainState.Ask(static frame => frame.GetDraftStateCmd());
                break;
            default:
                Log.Error($"[DraftEntrancePurchaseState] Unhandled PurchaseError {error}.");
                break;
        }
        Refresh(MainState.Opened);
    }

    protected override IEnumerator Show()
    {
        TopUI.ShowCurrencies(true);
        yield return Create<DraftEntranceUI>(UIMenu.Draft_EntranceUI, CanvasLevel.Standard, ui => m_ui = ui);
        if (m_ui == null)
            yield break;
        m_ui.OnExitRequested += MainState.ExitDraft;
        m_ui.OnEntranceRequested += OnEntranceRequested;
        // DraftState outlives this step, so the handler has to be taken off again in Terminate.
        MainState.OnDraftOpenedStateChanged += Refresh;
        ZepMain.FollowPlayer(this, player => player.OnZubelsUpdate += OnZubels, player => player.OnZubelsUpdate -= OnZubels);
        // Whoever leaves while it opens has seen it, too.
        (bool isFirst, DraftState.FirstTime) = (DraftState.FirstTime, false);
        yield return m_ui.GotoEntrance(EntrancePriceForPlayer, MainState.Opened, MainState.GetNextOpeningText(), isFirst);
    }

    protected override IEnumerator Terminate(bool transition, DraftSubState? nextState)
    {
        // Comes before the test of m_ui so that it happens without a screen too; removing a
        // handler that was not added does nothing.
        MainState.OnDraftOpenedStateChanged -= Refresh;
        if (m_ui == null)
            yield break;
        // The screen may live on into the god choice, which adds ExitDraft itself; left here, it
        // would be called twice for one request.
        m_ui.OnExitRequested -= MainState.ExitDraft;
        m_ui.OnEntranceRequested -= OnEntranceRequested;
        // The god is chosen on the same screen.
        if (!nextState.Is(out DraftGodChoiceState? _))
            yield return CloseUI(m_ui, transition);
    }

    /// <summary>
    /// Success comes back as a purchase event that moves DraftState to the god choice, a refusal
    /// through OnDraftPurchaseError.
    /// </summary>
    private void OnEntranceRequested() => MainState.Ask(static frame => frame.PurchaseDraftEntranceCmd());

    private void OnZubels(uint now, uint before, bool fromReward) => Refresh(MainState.Opened);

    private void Refresh(bool opened)
    {
        // Messages and opening times may come before the screen is made; nothing is lost, since
        // Show reads the current values itself.
        if (m_ui != null)
            m_ui.OnDraftOpenedStateChanged(EntrancePriceForPlayer, opened, MainState.GetNextOpeningText());
    }
}

/// <summary>The player draws the god with whom he will play.</summary>
public sealed partial class DraftGodChoiceState : DraftSubState
{
    private readonly List<God> m_discardedGods = new(3);
    private DraftEntranceUI? m_ui;
    private God m_currentGod;

    public override void Initialize(DraftStateEvent message)
    {
        // The message brings the whole list of refused gods, so adding without clearing would
        // repeat them and spoil the count in UpdateUI.
        m_discardedGods.Clear();
        m_discardedGods.AddRange(message.GodsRefused.Select(g => (God)g));
        m_currentGod = (God?)message.CurrentGod ?? m_currentGod;
    }

    public override IEnumerator UpdateState(DraftStateEvent message)
    {
        Initialize(message);
        if (m_ui != null)
            yield return UpdateUI(immediate: false);
    }

    protected override IEnumerator Show()
    {
        TopUI.ShowCurrencies(true);
        DraftEntranceUI? ui = null;
        yield return Create<DraftEntranceUI>(UIMenu.Draft_EntranceUI, CanvasLevel.Standard, made => ui = made);
        if (ui == null)
            yield break;
        // Set only after Create has ended, so until then UpdateState changes just the fields, and
        // the next line shows their latest values at once.
        m_ui = ui;
        yield return UpdateUI(immediate: true);
        ui.OnExitRequested += MainState.ExitDraft;
        ui.OnGodChoiceRequested += DrawGod;
        ui.OnGodValidationRequested += TakeGod;
        yield return ui.GotoGodChoice();
    }

    protected override IEnumerator Terminate(bool transition, DraftSubState? nextState)
    {
        if (m_ui == null)
            yield break;
        m_ui.OnExitRequested -= MainState.ExitDraft;
        m_ui.OnGodChoiceRequested -= DrawGod;
        m_ui.OnGodValidationRequested -= TakeGod;
        yield return null;
        yield return CloseUI(m_ui, transition);
    }

    /// <summary>
    /// The god drawn comes back in a state message of the same step, thus through UpdateState.
    /// </summary>
    private void DrawGod() => MainState.Ask(static frame => frame.GetRandomDraftGodCmd());

    private void TakeGod() => MainState.Ask(static frame => frame.ValidateDraftGodCmd());

    private IEnumerator UpdateUI(bool immediate)
    {
        // The screen gets a copy, because a later message clears and refills the list in place.
        yield return m_ui!.SetChosenGods([.. m_discardedGods], m_currentGod, immediate);
        // Three equal draws: refused A and A with A current is a jackpot, refused A and B is not.
        // The count is needed because TrueForAll is true for an empty list. m_ui is tested again
        // as the screen may have gone during the yield.
        if (m_ui != null && m_currentGod != God.None && m_discardedGods.Count == 2 && m_discardedGods.TrueForAll(g => g == m_currentGod))
            yield return m_ui.Jackpot(immediate);
    }
}

/// <summary>The player makes his deck of what he is offered.</summary>
public sealed partial class DraftDeckBuildingState : DraftSubState
{
    /// <summary>Cards that an offer has, and how many of them are taken.</summary>
    public const int CARD_TO_CHOOSE_FROM_COUNT = 8, CARD_TO_CHOOSE_COUNT = 3;

    /// <summary>
    /// 45 is only the capacity to begin with, not a limit that is kept here.
    /// </summary>
    private readonly List<TradingCardId> m_tradingCardIdsToChooseFrom = new(CARD_TO_CHOOSE_FROM_COUNT), m_deckTradingCardIds = new(45);
    private DraftDeckBuildingUI? m_ui;
    private God m_god;

    /// <summary>
    /// Cards are replaced as a whole, while a missing god keeps the one before. The god reaches the
    /// screen only in Show; updates pass on just the cards.
    /// </summary>
    public override void Initialize(DraftStateEvent message)
    {
        m_god = (God?)message.CurrentGod ?? m_god;
        Replace(m_tradingCardIdsToChooseFrom, message.PendingCards);
        Replace(m_deckTradingCardIds, message.DeckTradingCards);
    }

    public override IEnumerator UpdateState(DraftStateEvent message)
    {
        Initialize(message);
        if (m_ui != null)
            m_ui.SetCards(m_tradingCardIdsToChooseFrom, m_deckTradingCardIds);
        yield break;
    }

    protected override IEnumerator Show()
    {
        TopUI.ShowCurrencies(false);
        yield return Create<DraftDeckBuildingUI>(UIMenu.Draft_DeckBuildingUI, CanvasLevel.Standard, ui => m_ui = ui);
        if (m_ui == null)
            yield break;
        m_ui.Initialize(m_god, m_deckTradingCardIds);
        m_ui.SetCards(m_tradingCardIdsToChooseFrom, m_deckTradingCardIds);
        // The chosen cards are not added to the deck here: both lists change only when the
        // server's next message arrives.
        m_ui.OnAddCardsToDeckRequested += cards => MainState.Ask(frame => frame.SelectDraftCardsCmd(cards));
        m_ui.OnExitRequested += MainState.ExitDraft;
        yield return null;
        yield return m_ui.OpenCoroutine();
    }

    protected override IEnumerator Terminate(bool transition, DraftSubState? nextState) => CloseUI(m_ui, transition);

    /// <summary>
    /// The source is read after the clearing, so it must not be drawn from the same list, or
    /// nothing would be left to add.
    /// </summary>
    private static void Replace(List<TradingCardId> cards, IEnumerable<uint> by)
    {
        cards.Clear();
        cards.AddRange(by.Select(c => (TradingCardId)c));
    }
}
