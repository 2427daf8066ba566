using System.Collections;
using System.Numerics;
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews.TalkingGods;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Sounds;
using TooltipUISide = Corvane.ZEP.CardViews.TooltipFactory.TooltipUISide;

namespace Corvane.ZEP.Tutorials;

/// <summary>
/// The first lesson: put a creature on the board, let it walk, break relics. The screen begins empty, and each turn brings one thing more.
/// </summary>
public sealed partial class Tuto1Executor : TutoExecutor
{
    private const string FIRST_DRAW = "tutoFirstDraw", PLAY = "Play card turn 1", STRENGTHEN = "Grask draws the spell Jabs";

    // The step of the first card's flight before which it is read.
    private const int READ_STEP = 5;

    // Until the player has seen the mission.
    private const float AS_LONG_AS_HE_LIKES = 3600;

    // Milestones of newcomers, by turn.
    private static readonly Dictionary<int, int> s_dragSteps = new() { [1] = 1100, [2] = 1500, [3] = 1900, [4] = 2200, [5] = 2500 };
    private static readonly Dictionary<int, int> s_summonSteps = new() { [1] = 1200, [2] = 1600, [3] = 2000, [6] = 2900 };
    private static readonly Dictionary<int, int> s_cardSteps = new() { [7] = 3100, [9] = 3400, [10] = 3600 };
    private static readonly Dictionary<int, int> s_endSteps = new() { [1] = 1400, [2] = 1700, [3] = 2100, [4] = 2400, [5] = 2700, [6] = 3000, [7] = 3200, [9] = 3500, [10] = 3700 };

    // What the player is reminded of when he has waited so many seconds. Later he knows.
    private static readonly Dictionary<int, (string Context, float Delay)> s_advice = new()
    {
        [1] = (PLAY, 3), [2] = ("Play card turn 2", 3), [3] = (PLAY, 30), [4] = (STRENGTHEN, 1), [5] = ("Player draws the pie", 3), [6] = (PLAY, 30), [7] = (PLAY, 30),
    };

    // What came in which turn: the player's cards and creatures, and the rival's creatures.
    private readonly Dictionary<int, CardInstanceId> m_drawn = [];
    private readonly Dictionary<int, int> m_summons = [], m_rivals = [];

    private readonly LastRelic m_lastRelic;
    private int m_turn, m_playedCards, m_fakeOvrinDestructionTurn = -1;
    private bool m_alliedTurn, m_firstTimeSummonMove = true, m_triedToHitTheWrongAllied, m_hasSeenQueue, m_hasSeenReturn;
    private double m_turnStartTime;
    private PlayCardRoutine? m_playCardRoutine;
    private DialogRoutine? m_currentDialog;
    private TooltipRoutine? m_hint;

    public Tuto1Executor() => m_lastRelic = new(SayAsGods, "Defeat!", "Victory!", pause: 2) { OnBreaking = Report };

    private static TutoUI Ui => TutoManager.Ui;

    public override IEnumerator Initialize()
    {
        yield return base.Initialize();
        yield return LoadData("TutoData01");
        Subscribe();
        var tooltips = ZepMain.MatchTooltipFactory;
        if (tooltips != null)
        {
            (tooltips.ShowAoeTooltips, tooltips.ShowOvrinTooltips, tooltips.ShowSummonCardTooltips) = (true, true, true);
            (tooltips.ShowDeckTooltips, tooltips.ShowTrophyTooltips, tooltips.ShowGodTooltips, tooltips.ShowSummonMovementTooltips) = (false, false, false, false);
        }
        ZepMain.CardTargetValidator.RemoveAllFilters();
        (TutoManager.ActiveEndTurnButton, TutoManager.PAReserveHighlight) = (false, true);
        Ui.EnableSummonTooltip = Ui.EnableCardTooltip = true;
        var summon = Ui.SummonTooltip;
        (summon.ShowName, summon.ShowAttack, summon.ShowLife, summon.ShowArmor) = (false, false, false, false);
        Hud.ShowBonusPa = Hud.ShowGraveyards = Hud.ShowHistoryButtons = Hud.ShowTimer = Hud.ShowTurnFeedback = Hud.ShowPA = Hud.ShowTurnButton = false;
    }

    public override void Dispose()
    {
        m_playCardRoutine?.Stop();
        base.Dispose();
        Unsubscribe();
        ZepMain.CardTargetValidator.RemoveAllFilters();
    }

    private static void Send(int step, int detail) => TagHelper.SendFTUStep(step, detail);

    private static void Send(IReadOnlyDictionary<int, int> steps, int turn, int detail)
    {
        if (steps.TryGetValue(turn, out int step))
            Send(step, detail);
    }

    private string FirstSentence(string context) => TutoData.DialogsDictionary[context].FirstSentence;

    /// <summary>Starts a dialog in the place of the last one.</summary>
    private Routine Say(string context, bool isComment = false, bool disableDragging = true)
    {
        m_currentDialog?.Stop();
        m_hint?.ForceStop();
        m_currentDialog = new();
        return StartRoutine(m_currentDialog.Execute(TutoData.DialogsDictionary[context], background: false, isComment, disableDragging));
    }

    private IEnumerator SayAsGods(string context) => new GodDialogRoutine().Execute(TutoData.DialogsDictionary[context], minSentenceDuration: 1);

    private static IEnumerator Explain(string text, Vector3 place, SceneObject? illustration = null)
        => new TooltipRoutine().Execute(text, place, TooltipUISide.Top, TutoManager.TOOLTIP_DURATION, true, illustration);

    private void Subscribe()
    {
        TutoManager.OnAfterPreparePlayground = OnAfterPreparePlayground;
        TutoManager.OnBeforePrepareOvrin = OnBeforePrepareOvrin;
        TutoManager.OnAfterPrepareOvrin = static () => Pause(1);
        TutoManager.OnBeforeStartOfTurn = OnBeforeStartOfTurn;
        TutoManager.OnEndTurnClick = OnEndTurnClick;
        TutoManager.LockOnCardDragEnd = LockOnCardDragEnd;
        TutoManager.OverrideCardMovementAnimParam = OverrideCardMovementAnimParam;
        TutoManager.OverrideCardMovementScript = (evt, usual) => IsFirstDraw(evt) ? ZepMain.CardScriptDictionary!.Get(CardLocation.OwnPile, CardLocation.OwnHand, FIRST_DRAW) : usual;
        CardMovedExecutor.Instance.OnBeforeMove += OnBeforeCardMove;
        CardMovedExecutor.Instance.OnAfterMove += OnAfterCardMove;
        FightObjectMovedExecutor.Instance.OnBeforeMove += OnBeforeSummonMove;
        NewSummonExecutor.Instance.OnAfterSummon += OnAfterSummon;
        CardToBePlayedExecutor.Instance.OnBeforePlayed += OnBeforeCardPlayed;
        CardToBePlayedExecutor.Instance.OnAfterPlayed += OnAfterCardPlayed;
        m_lastRelic.Listen();
        FightObjectRemovedExecutor.Instance.OnAfterObjectRemoved += OnAfterObjectRemoved;
        TurnEndedExecutor.Instance.OnBeforeEnd += OnBeforeTurnEnd;
        ExternalScriptManager.Instance.OnScriptEvent += OnExternalScriptEvent;
        var game = GameSingleton.Instance;
        game.OnCardDragBegin += OnCardDragBegin;
        game.OnSecondaryTargetBegin += OnSecondaryTargetBegin;
        game.OnBeforeSecondaryTargetEnd += OnBeforeSecondaryTargetEnd;
    }

    private void Unsubscribe()
    {
        CardMovedExecutor.Instance.OnBeforeMove -= OnBeforeCardMove;
        CardMovedExecutor.Instance.OnAfterMove -= OnAfterCardMove;
        FightObjectMovedExecutor.Instance.OnBeforeMove -= OnBeforeSummonMove;
        NewSummonExecutor.Instance.OnAfterSummon -= OnAfterSummon;
        CardToBePlayedExecutor.Instance.OnBeforePlayed -= OnBeforeCardPlayed;
        CardToBePlayedExecutor.Instance.OnAfterPlayed -= OnAfterCardPlayed;
        m_lastRelic.Dispose();
        FightObjectRemovedExecutor.Instance.OnAfterObjectRemoved -= OnAfterObjectRemoved;
        TurnEndedExecutor.Instance.OnBeforeEnd -= OnBeforeTurnEnd;
        ExternalScriptManager.Instance.OnScriptEvent -= OnExternalScriptEvent;
        GameEventLogicExecutor.Current.OnAfterExecution -= OnExecutionTreeComplete;
        if (!GameSingleton.HasInstance)
            return;
        var game = GameSingleton.Instance;
        game.OnCardDragBegin -= OnCardDragBegin;
        game.OnSecondaryTargetBegin -= OnSecondaryTargetBegin;
        game.OnBeforeSecondaryTargetEnd -= OnBeforeSecondaryTargetEnd;
    }
}

// The opening, and how turns begin and end.
public sealed partial class Tuto1Executor
{
    private IEnumerator OnAfterPreparePlayground()
    {
        yield return Ui.GodDialogs.SetInfo(God.Gorrim, God.Grask, GodDialogType.TUTORIAL);
        yield return SayAsGods("Beginning");
        yield return Ui.FightText();
        yield return Waitable.Seconds(1);
    }

    private static IEnumerator OnBeforePrepareOvrin()
    {
        double begin = Clock.Real;
        yield return new MissionRoutine().Execute(Ui.Mission1, AS_LONG_AS_HE_LIKES);
        Send(1000, (int)(Clock.Real - begin));
    }

    private IEnumerator OnBeforeStartOfTurn(StartOfTurnEvent message)
    {
        if (m_currentDialog is { Blocks: false })
            m_currentDialog.Stop();
        while (m_currentDialog is { IsPlaying: true })
            yield return null;
        (m_playedCards, m_turn, m_turnStartTime, m_alliedTurn) = (0, message.Turn, Clock.Real, IsMine(message.PlayerIndex));
        ZepMain.CardTargetValidator.RemoveAllFilters();
        yield return DisplayTurnStart();
        var tooltips = ZepMain.MatchTooltipFactory!;
        if (!m_alliedTurn)
            yield break;
        if (m_turn == 2)
            tooltips.ShowSummonMovementTooltips = true;
        if (m_turn == 6)
        {
            double begin = Clock.Real;
            yield return new MissionRoutine().Execute(Ui.Mission2, TutoManager.MISSION_DURATION);
            Send(2800, Clock.Real - begin <= 9 ? 1 : 0);
        }
        if (m_turn != m_fakeOvrinDestructionTurn + 1)
            yield break;
        TutoManager.ActiveEndTurnButton = true;
        tooltips.ClearTargetHighlights(CardTargetHighlightType.Target);
        tooltips.CreateTargetHighlights(Enumerable.Range(0, BoardHelper.MAX_ROWS).Select(static y => new CardTargetCell(new(2, y))), CardTargetHighlightType.Target);
        yield return Explain(FirstSentence("Display added lane"), IsoWorld.IsoToWorld(new(2, 2, 0)));
        // The later lessons needn't say it again.
        PlayerPreferences.TutoShowExpandSpawnArea = false;
        tooltips.ClearTargetHighlights(CardTargetHighlightType.Target);
    }

    private IEnumerator DisplayTurnStart()
    {
        int points = Math.Min(10, m_turn);
        if (!m_alliedTurn)
        {
            yield return Ui.StartTurn(m_turn, points, God.Gorrim, durationOverride: m_turn == 1 ? 2 : 1);
            yield break;
        }
        if (m_turn == 1)
            yield break;
        // With the second turn come the points.
        Hud.ShowPA = true;
        yield return Ui.StartTurn(m_turn, points, God.Grask, withFx: m_turn == 2, durationOverride: m_turn == 2 ? 4 : 1.5f);
    }

    private IEnumerator OnBeforeTurnEnd(TurnEndedEvent evt)
    {
        m_playCardRoutine?.Stop();
        if (!IsMine(evt.ConcernedFighter) && m_turn != 5)
            yield return Pause(0.5f);
    }

    private bool OnEndTurnClick()
    {
        if (m_alliedTurn)
            Send(s_endSteps, m_turn, (int)(Clock.Real - m_turnStartTime));
        return true;
    }

    private IEnumerator OnExternalScriptEvent(int id)
    {
        switch (id)
        {
            case 1:
                yield return SayAsGods("Gorrim apocalypse 0");
                yield return Pause(1);
                ZepMain.Playground!.SetEvolutiveBackgroundLevel(EvolutiveBackgroundLevel.LEVEL_1);
                break;
            case 3:
                yield return Say("Gorrim apocalypse 3");
                break;
            case 4:
                Ui.EnableCardTooltip = false;
                break;
            case 9:
                yield return Say("Gorrim 2nd event 1");
                ZepMain.Playground!.SetEvolutiveBackgroundLevel(EvolutiveBackgroundLevel.LEVEL_2);
                break;
            case 10 or 11 or 12:
                yield return Pause(0.2f);
                break;
            case 13:
                yield return Pause(1);
                Hud.ShowBonusPa = true;
                yield return Explain(FirstSentence("Gorrim 2nd event 3"), IsoWorld.IsoToWorld(new(1, 2, 1)));
                m_fakeOvrinDestructionTurn = m_turn;
                yield return Pause(3);
                break;
        }
    }
}
