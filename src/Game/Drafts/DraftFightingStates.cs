/*
 * Holds three steps of a run in the draft: waiting between fights, looking for an opponent, and
 * showing the final result. Server messages reach a state through Initialize, which copies what it
 * needs into fields; Show then creates the UI and fills it from those fields, and Terminate closes
 * it. Button events go back to MainState, which sends commands, starts the search or leaves the
 * draft. The waiting state can also be updated while it is in view, so its fields keep earlier
 * values, whereas the result state is computed from a single message.
 */
using Corvane.ZEP.Bars;
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesDraftPublicProtocol;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Drafts;

/// <summary>Between two fights: the player sees how his run goes, and plays on, puts all at stake, or leaves with what he has won.</summary>
public sealed partial class DraftReadyToFightState : DraftSubState
{
    /// <summary>
    /// Null until Show has created the UI, so whatever can run earlier has to check it.
    /// </summary>
    private DraftProgressionUI? m_ui;
    private uint m_bet, m_tokens, m_tokenCountPerZubel;
    private God m_currentGod;
    private List<TradingCardId> m_deckTradingCards = [];
    private List<FightResult> m_doneFights = [];
    private bool m_lastResultSeen;

    private bool IsDraftOver => DraftState.IsOver(m_doneFights);

    /// <summary>What a message leaves out stays as it was.</summary>
    public override void Initialize(DraftStateEvent message)
    {
        m_bet = message.Bet ?? m_bet;
        m_tokens = message.Tokens ?? m_tokens;
        m_tokenCountPerZubel = message.TokensCountPerZubel ?? m_tokenCountPerZubel;
        m_currentGod = (God?)message.CurrentGod ?? m_currentGod;
        m_lastResultSeen = message.LastResultSeen ?? m_lastResultSeen;
        // A list can't be marked as left out, so an empty one is taken as such: a message can
        // replace the deck or the fights, but not clear them.
        if (message.DeckTradingCards.Count > 0)
            m_deckTradingCards = [.. message.DeckTradingCards.Select(c => (TradingCardId)c)];
        if (message.FightsDone.Count > 0)
            m_doneFights = [.. message.FightsDone.Select(f => new FightResult(f))];
        // Before the first fight there is nothing to be seen.
        m_lastResultSeen |= m_doneFights.Count == 0;
    }

    public override IEnumerator UpdateState(DraftStateEvent message)
    {
        Initialize(message);
        // The message is already stored, and Show will read it from the fields once the UI exists.
        if (m_ui == null)
            yield break;
        SetInfos();
        yield return m_ui.SetGodAndDeckTradingCards(m_currentGod, m_deckTradingCards);
        // Comes after SetInfos, which has to hand over the flag while it still says that the
        // result is unseen.
        TellLastFight();
    }

    protected override IEnumerator Show()
    {
        TopUI.ShowCurrencies(false);
        DraftProgressionUI? ui = null;
        yield return Create<DraftProgressionUI>(UIMenu.Draft_ProgressionUI, CanvasLevel.OwnCanvas, made => ui = made);
        // The callback was never given a UI. The state then stays without one, and no handler has
        // been attached.
        if (ui == null)
            yield break;
        m_ui = ui;
        ui.Initialize();
        SetInfos();
        ui.OnPlayRequested += () => Play(allIn: false);
        ui.OnAllInPlayRequested += () => Play(allIn: true);
        ui.OnResignRequested += () => MainState.Ask(static frame => frame.ResignDraftCmd());
        ui.OnGainsRequested += () => MainState.Ask(static frame => frame.GetDraftRewardsCmd());
        ui.OnExitRequested += MainState.ExitDraft;
        // Taken off again in Terminate, as MainState would otherwise keep calling a state that has
        // ended. Taking it off does no harm if Show stopped before this line.
        MainState.OnDraftOpenedStateChanged += OnDraftOpenedStateChanged;
        yield return ui.SetGodAndDeckTradingCards(m_currentGod, m_deckTradingCards);
        yield return ui.OpenCoroutine();
        TellLastFight();
    }

    protected override IEnumerator Terminate(bool transition, DraftSubState? nextState)
    {
        MainState.OnDraftOpenedStateChanged -= OnDraftOpenedStateChanged;
        yield return CloseUI(m_ui, transition);
    }

    /// <summary>
    /// Needs m_ui: both callers make sure of it first.
    /// </summary>
    private void SetInfos() => m_ui!.SetInfos(m_tokens, m_doneFights, m_lastResultSeen, IsDraftOver, m_bet, m_tokenCountPerZubel, MainState.Opened, MainState.GetNextOpeningText());

    private void TellLastFight()
    {
        if (m_lastResultSeen || m_ui == null)
            return;
        // Set before the telling, so that a later update doesn't tell the same fight again, unless
        // a message sets the flag back to false.
        m_lastResultSeen = true;
        m_ui.TellLastFight(m_doneFights, IsDraftOver);
    }

    /// <summary>
    /// The phase counts from 1 by whole division: no fight done gives phase 1, and exactly
    /// FIGHTS_PER_PHASE fights done give phase 2.
    /// </summary>
    private void Play(bool allIn) => MainState.StartMatchMaking(m_currentGod, m_doneFights.Count / DraftState.FIGHTS_PER_PHASE + 1, allIn);

    private void OnDraftOpenedStateChanged(bool opened)
    {
        if (m_ui != null)
            m_ui.OnDraftOpenedStateChanged(opened, MainState.GetNextOpeningText());
    }
}

/// <summary>Looks for an opponent, and hands over to the fight.</summary>
public sealed partial class DraftMatchMakingState : DraftSubState
{
    public bool AllIn { get; set; }

    /// <summary>From 1 to 4.</summary>
    public int Phase { get; set; }
    public God God { get; set; }

    protected override IEnumerator Show()
    {
        // The lambda reads God and AllIn when it is called, not here. Without a frame no command
        // is sent.
        MainState.Search!.Begin(GameType.Draft, God, () => MainState.Frame?.CreateGameCmd(God, AllIn));
        yield break;
    }

    protected override IEnumerator Terminate(bool transition, DraftSubState? nextState) => MainState.Search!.Leave(transition);
}

/// <summary>The run is over, and the player gets what he has won.</summary>
public sealed partial class DraftResultState : DraftSubState
{
    private DraftResultUI? m_ui;
    private int m_matchCount, m_victoryCount, m_allInCount;
    private uint m_tokens, m_zubels, m_rewardedZubels;
    private List<BoosterId> m_rewardedBoosters = [];

    /// <summary>
    /// Here a missing value counts as 0 or as none, unlike in the waiting state, which keeps the
    /// old one.
    /// </summary>
    public override void Initialize(DraftStateEvent message)
    {
        m_matchCount = message.FightsDone.Count;
        m_victoryCount = message.FightsDone.Count(f => f.Win);
        // AllIn may be absent from a fight, which then doesn't count.
        m_allInCount = message.FightsDone.Count(f => f.AllIn == true);
        m_tokens = message.Tokens ?? 0;
        uint rate = message.TokensCountPerZubel ?? 0;
        m_zubels = rate == 0 ? 0 : m_tokens / rate;
        m_rewardedBoosters = [.. message.DraftReward?.BoosterUUID.Select(static b => (BoosterId)b) ?? []];
        // What the reward holds beyond the worth of the tokens, so the two can be shown apart: a
        // reward of 12 with tokens worth 10 leaves 2.
        m_rewardedZubels = (uint)Math.Max(0, (message.DraftReward?.Zubels ?? 0) - m_zubels);
    }

    protected override IEnumerator Show()
    {
        DraftResultUI? ui = null;
        yield return Create<DraftResultUI>(UIMenu.Draft_ResultUI, CanvasLevel.Standard, made => ui = made);
        if (ui == null)
            yield break;
        m_ui = ui;
        ui.Initialize(m_rewardedBoosters);
        ui.OnExitRequested += MainState.ExitDraft;
        yield return ui.OpenCoroutine();
        ui.Run(ui.ShowResult(m_matchCount, m_victoryCount, m_allInCount, m_tokens, m_zubels, m_rewardedZubels)); // nobody waits for its end who wants to leave
    }

    protected override IEnumerator Terminate(bool transition, DraftSubState? nextState) => CloseUI(m_ui, transition);
}
