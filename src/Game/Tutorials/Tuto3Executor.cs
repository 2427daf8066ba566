/*
 * Runs a tutorial fight whose script turns on the arrival of the prisms. Initialize wires the
 * handlers and starts with the end-turn button locked and parts of the display off.
 * OnAfterTurnStarted highlights cells and, if prisms are on their way, stops card dragging.
 * OnAfterAOE counts the prisms through m_prismCount and, at the last one, explains them and gives
 * back dragging, turn feedback and the button. Dispose removes the handlers from the shared
 * executors.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Tutorials;

/// <summary>The third lesson, by all rules: prisms come, and with them the reserve.</summary>
public sealed class Tuto3Executor : TutoExecutor
{
    private const int ALL_PRISMS = 10;

    private readonly TutoExpandSpawnAreaHelper m_spawnAreaHelper = new();
    private readonly LastRelic m_lastRelic;
    /// <summary>
    /// Together with the flag below this tells the phase: 0 before the first prism, 1 to 9 while
    /// they arrive, and the flag goes false at the tenth.
    /// </summary>
    private int m_prismCount;
    private bool m_firstTimePrism = true;

    public Tuto3Executor() => m_lastRelic = new(hasWon => Say(hasWon ? ThirdWords.Win : ThirdWords.Loose));

    public override IEnumerator Initialize()
    {
        yield return base.Initialize();
        yield return LoadData("TutoData03");
        TutoManager.OnAfterPreparePlayground = () => Say(ThirdWords.Beginning);
        TutoManager.OnBeforePrepareOvrin = StandElsewhere;
        TutoManager.OnAfterPrepareOvrin = OnAfterPrepareOvrin;
        // Accepts each click, as the lock on the button is what holds the player back until the
        // prisms are explained.
        TutoManager.OnEndTurnClick = static () => true;
        TurnStartedExecutor.Instance.OnAfterStart += OnAfterTurnStarted;
        TurnEndedExecutor.Instance.OnBeforeEnd += OnBeforeTurnEnd;
        CardToBePlayedExecutor.Instance.OnAfterPlayed += OnAfterCardPlayed;
        NewAOEExecutor.Instance.OnAfterAOE += OnAfterAOE;
        APReserveModifiedExecutor.Instance.OnAfterAPReserveModified += OnAfterAPReserveModified;
        m_lastRelic.Listen();
        m_spawnAreaHelper.Init(TutoData);
        SetTooltips();
        TutoManager.ActiveEndTurnButton = false;
        TutoManager.Ui.EnableSummonTooltip = TutoManager.Ui.EnableCardTooltip = false;
        // OnAfterAOE turns the bonus points and the turn feedback on again; the timer isn't
        // touched there.
        Hud.ShowBonusPa = Hud.ShowTimer = Hud.ShowTurnFeedback = false;
    }

    public override void Dispose()
    {
        base.Dispose();
        TurnStartedExecutor.Instance.OnAfterStart -= OnAfterTurnStarted;
        TurnEndedExecutor.Instance.OnBeforeEnd -= OnBeforeTurnEnd;
        CardToBePlayedExecutor.Instance.OnAfterPlayed -= OnAfterCardPlayed;
        NewAOEExecutor.Instance.OnAfterAOE -= OnAfterAOE;
        APReserveModifiedExecutor.Instance.OnAfterAPReserveModified -= OnAfterAPReserveModified;
        m_lastRelic.Dispose();
        m_spawnAreaHelper.Dispose();
    }

    private IEnumerator OnAfterPrepareOvrin()
    {
        var (rival, own) = SplitRelics();
        yield return RevealOvrin(rival, ChooseShownRelics(rival, own));
        yield return Announce(ThirdWords.RelicsHide, lead: 3, HideAndShuffle(rival, own));
    }

    private IEnumerator OnAfterTurnStarted(TurnStartedEvent evt)
    {
        // Runs again at each turn start, of either side, until the first prism has been counted.
        if (!m_firstTimePrism || m_prismCount > 0)
            yield break;
        // A card played now would wait on the board, under the god who explains the prisms. But they may only come in a later turn.
        if (GameEventLogicExecutor.Hierarchy.GetEvents<NewAOEEvent>().Any(IsPrism))
            SetDragEnabled(false);
        ZepMain.MatchTooltipFactory!.CreateTargetHighlights(TutoExpandSpawnAreaHelper.CellsOf(1, 8), CardTargetHighlightType.Target);
        yield return Waitable.Seconds(1);
    }

    /// <summary>When the last prism lies there, the player learns what they are for, and his turn begins.</summary>
    private IEnumerator OnAfterAOE(NewAOEEvent evt)
    {
        // The order of the tests matters: the count rises only for prisms and only during the
        // first arrival. Nine prisms leave it at 9 and return here; the tenth makes it 10 and goes
        // on.
        if (!m_firstTimePrism || !IsPrism(evt) || ++m_prismCount < ALL_PRISMS)
            yield break;
        m_firstTimePrism = false;
        yield return Waitable.Seconds(1);
        Hud.ShowBonusPa = true;
        yield return Say(ThirdWords.PrismsCome);
        yield return Waitable.Seconds(0.7f); // the mission covers the prisms of which he has just heard
        ZepMain.MatchTooltipFactory!.ClearTargetHighlights(CardTargetHighlightType.Target);
        yield return new MissionRoutine().Execute(TutoManager.Ui.Mission3, TutoManager.MISSION_DURATION);
        // The prisms may come in the rival's turn, and then dragging stays off here.
        SetDragEnabled(Hud.AlliedTurn);
        // Has been off since Initialize, so it is set before the feedback for the player's turn is
        // played.
        Hud.ShowTurnFeedback = true;
        if (Hud.AlliedTurn)
        {
            yield return Hud.PlayTurnFeedback(FightSide.Allied);
            Hud.EndOfTurnButton.SetActive(true);
        }
        TutoManager.ActiveEndTurnButton = true;
    }

    private IEnumerator OnAfterAPReserveModified(APReserveModifiedEvent evt)
    {
        // Started on its own, so the event doesn't wait until the reserve has been explained.
        StartRoutine(ExplainReserve(evt));
        yield break;
    }

    /// <summary>
    /// The pattern is false for missing data, other kinds of card and other area types alike.
    /// </summary>
    private static bool IsPrism(NewAOEEvent evt) => ZepMain.FindCardData(evt.TradingCardId) is AoeCardData { AoeType: AoeType.Prism };

    private static void SetDragEnabled(bool value)
    {
        // A card already being dragged is let go too; otherwise it could still be dropped on the
        // board after the lock.
        foreach (var hand in Hud.OwnHands)
            hand.SetDragEnabled(value, cancelActiveDrag: true);
    }

    private static IEnumerator OnAfterCardPlayed(CardToBePlayedEvent evt) => PauseForRival(evt);

    private static IEnumerator OnBeforeTurnEnd(TurnEndedEvent evt) => PauseForRival(evt.ConcernedFighter);
}
