/*
 * Leads a newcomer through his first match, hiding most of the Hud at first and giving it back
 * piece by piece. Initialize loads the lesson's data and then hooks the handlers into the fight;
 * Dispose takes the event handlers off again. OnBeforeStartOfTurn sets m_turn and m_alliedTurn, on
 * which nearly every handler's choice rests: Is compares m_turn with the turn that TutoData gives
 * for a named moment. Words go through Say, which keeps one dialog at a time, or through Remark,
 * which also holds the fight. Numbered script events bring the lessons that no turn or card sets
 * off.
 */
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
using Corvane.ZEP.Values;
using TooltipUISide = Corvane.ZEP.CardViews.TooltipFactory.TooltipUISide;

namespace Corvane.ZEP.Tutorials;

/// <summary>
/// The first lesson: put a creature on the board, let it walk, break relics. The screen begins empty, and each turn brings one thing more.
/// </summary>
public sealed partial class Tuto1Executor : TutoExecutor
{
    /// <summary>
    /// FIRST_DRAW ties three things together: the flight's parameters, the listener that lets the
    /// card be read, and the script fetched in Subscribe. They find each other only while they use
    /// the same key.
    /// </summary>
    private const string FIRST_DRAW = "tutoFirstDraw", RIVAL_CREATURE = "tutoRival";

    // The step of the first card's flight before which it is read.
    private const int READ_STEP = 5;

    // So long the fight waits for a remark, which then goes: banners and cards come to where it hangs.
    private const float REMARK = 3.5f;

    // Until the player has seen the mission.
    private const float AS_LONG_AS_HE_LIKES = 3600;

    // Milestones of newcomers.
    private static readonly Dictionary<FirstMoment, int> s_dragSteps = new()
    {
        [FirstMoment.Match] = 1100, [FirstMoment.Goose] = 1500, [FirstMoment.Touche] = 1900, [FirstMoment.Rag] = 2200, [FirstMoment.Pie] = 2500,
    };
    /// <summary>
    /// Sent with the row of the new creature as detail. A moment without an entry, such as Rag
    /// here, sends nothing.
    /// </summary>
    private static readonly Dictionary<FirstMoment, int> s_summonSteps = new()
    {
        [FirstMoment.Match] = 1200, [FirstMoment.Goose] = 1600, [FirstMoment.Touche] = 2000, [FirstMoment.Wickling] = 2900,
    };
    /// <summary>
    /// Sent for the first card of the turn, with its TradingCardId as detail.
    /// </summary>
    private static readonly Dictionary<FirstMoment, int> s_cardSteps = new() { [FirstMoment.Trunk] = 3100, [FirstMoment.Comet] = 3400, [FirstMoment.Finale] = 3600 };
    /// <summary>
    /// Sent when the player clicks to end his turn, with the time he took as detail.
    /// </summary>
    private static readonly Dictionary<FirstMoment, int> s_endSteps = new()
    {
        [FirstMoment.Match] = 1400, [FirstMoment.Goose] = 1700, [FirstMoment.Touche] = 2100, [FirstMoment.Rag] = 2400, [FirstMoment.Pie] = 2700,
        [FirstMoment.Wickling] = 3000, [FirstMoment.Trunk] = 3200, [FirstMoment.Comet] = 3500, [FirstMoment.Finale] = 3700,
    };

    // What the player is reminded of when he has waited so many seconds. Later he knows.
    private static readonly Dictionary<FirstMoment, (FirstWords Words, float Delay)> s_advice = new()
    {
        [FirstMoment.Match] = (FirstWords.PlayCard, 3), [FirstMoment.Goose] = (FirstWords.PlayAnotherCard, 3), [FirstMoment.Touche] = (FirstWords.PlayCard, 30),
        [FirstMoment.Rag] = (FirstWords.PlaySpell, 1), [FirstMoment.Pie] = (FirstWords.PlayPie, 3), [FirstMoment.Wickling] = (FirstWords.PlayCard, 30),
        [FirstMoment.Trunk] = (FirstWords.PlayCard, 30),
    };

    // What came in which turn: the player's cards and creatures, and the rival's creatures.
    private readonly Dictionary<int, CardInstanceId> m_drawn = [];
    /// <summary>
    /// Both map a turn to the id of the first creature that came in it. The creature may have died
    /// since, so whoever looks it up by its id must reckon with null.
    /// </summary>
    private readonly Dictionary<int, int> m_summons = [], m_rivals = [];

    // Who has struck in this turn, and whom first.
    private readonly Dictionary<int, int> m_blows = [];

    private readonly LastRelic m_lastRelic;
    /// <summary>
    /// m_turn is 0 until the first turn starts, while m_playedCards goes back to 0 with each one.
    /// </summary>
    private int m_turn, m_playedCards;
    /// <summary>
    /// Apart from m_alliedTurn, these last for the whole match and change once at most, so each
    /// lesson is told a single time. m_firstTimeSummonMove is the one that starts true and falls;
    /// the others start false and rise.
    /// </summary>
    private bool m_alliedTurn, m_firstTimeSummonMove = true, m_triedToHitTheWrongAllied, m_hasSeenQueue, m_hasSeenReturn, m_hasSeenBlowBack, m_hasSeenSecondBlow, m_hasSeenPrisms;
    private double m_turnStartTime;
    private PlayCardRoutine? m_playCardRoutine;
    /// <summary>
    /// Holds the last dialog even when it is over, which is why a new turn asks for IsPlaying
    /// before it waits.
    /// </summary>
    private DialogRoutine? m_currentDialog;
    private TooltipRoutine? m_hint;

    /// <summary>
    /// m_lastRelic gets the closing words as a function and chooses them by whether the player has
    /// won. It listens from Subscribe until Unsubscribe disposes of it.
    /// </summary>
    public Tuto1Executor() => m_lastRelic = new(hasWon => SayAsGods(hasWon ? FirstWords.Win : FirstWords.Loose), pause: 2) { OnBreaking = Report };

    private static TutoUI Ui => TutoManager.Ui;

    public override IEnumerator Initialize()
    {
        yield return base.Initialize();
        yield return LoadData("TutoData01");
        // Comes after LoadData because the handlers look up their turns and texts in TutoData.
        Subscribe();
        var tooltips = ZepMain.MatchTooltipFactory;
        if (tooltips != null)
        {
            (tooltips.ShowAoeTooltips, tooltips.ShowOvrinTooltips, tooltips.ShowSummonCardTooltips) = (true, true, true);
            (tooltips.ShowDeckTooltips, tooltips.ShowTrophyTooltips, tooltips.ShowSummonMovementTooltips) = (false, false, false);
            // What the numbers mean lies there.
            tooltips.ShowCapacityTooltips = false;
        }
        // Done here, at the start of each turn and in Dispose, so no filter outlives the turn or
        // the lesson it was meant for.
        ZepMain.CardTargetValidator.RemoveAllFilters();
        (TutoManager.ActiveEndTurnButton, TutoManager.PAReserveHighlight) = (false, true);
        Ui.EnableSummonTooltip = Ui.EnableCardTooltip = true;
        // Below a card in the hand is no room for it.
        Ui.CardTooltip.ShowMovement = false;
        var summon = Ui.SummonTooltip;
        (summon.ShowName, summon.ShowAttack, summon.ShowLife, summon.ShowArmor) = (false, false, false, false);
        // Some of these come back on the way: the turn button when it is first pointed out, ShowPA
        // from Points' turn on, and ShowBonusPa with script event 13.
        Hud.ShowBonusPa = Hud.ShowGraveyards = Hud.ShowHistoryButtons = Hud.ShowTimer = Hud.ShowTurnFeedback = Hud.ShowPA = Hud.ShowTurnButton = false;
    }

    public override void Dispose()
    {
        // The reminder runs on its own beside the fight, so it has to be stopped by hand.
        m_playCardRoutine?.Stop();
        base.Dispose();
        Unsubscribe();
        ZepMain.CardTargetValidator.RemoveAllFilters();
    }

    private static void Send(int step, int detail) => TagHelper.SendFTUStep(step, detail);

    /// <summary>
    /// The tables are keyed by moment, so the entry is found by comparing turns: a drag with
    /// Match's turn sends 1100. If no moment of the table falls on that turn, nothing is sent.
    /// </summary>
    private void Send(IReadOnlyDictionary<FirstMoment, int> steps, int turn, int detail)
    {
        foreach (var (_, step) in steps.Where(s => TurnOf(s.Key) == turn))
            Send(step, detail);
    }

    private int TurnOf(FirstMoment moment) => TutoData.TurnOf(moment);

    /// <summary>
    /// The number doesn't tell whose turn it is, for both fighters have a turn of the same number.
    /// Pie's, for one, is asked about for the player's cards and for the rival's, so where the side
    /// matters m_alliedTurn or IsMine must be tested too.
    /// </summary>
    private bool Is(FirstMoment moment) => m_turn == TurnOf(moment);

    /// <summary>The player's first creature of that moment's turn; 0 for none.</summary>
    private int OwnOf(FirstMoment moment) => m_summons.GetValueOrDefault(TurnOf(moment));

    private string FirstSentence(FirstWords words) => TutoData.Find(words).FirstSentence;

    /// <summary>Starts a dialog in the place of the last one.</summary>
    private Routine Say(FirstWords words, bool isComment = false, bool disableDragging = true)
    {
        // The old dialog and the hint go first, so that two texts never compete. The caller may
        // yield the returned routine to wait for the end of the words, or ignore it and let them
        // run on.
        m_currentDialog?.Stop();
        m_hint?.ForceStop();
        m_currentDialog = new();
        return StartRoutine(m_currentDialog.Execute(TutoData.Find(words), background: false, isComment, disableDragging));
    }

    /// <summary>Tells what has just happened. Nothing has to be done about it.</summary>
    private IEnumerator Remark(FirstWords words)
    {
        Say(words);
        // Held apart from the field, because another Say during the pause may put a newer dialog
        // there, and that one must not be cut off.
        var remark = m_currentDialog!;
        yield return Pause(REMARK);
        remark.Stop();
    }

    /// <summary>
    /// Merely prepares the routine. The gods speak once the caller yields it or gives it to
    /// StartRoutine.
    /// </summary>
    private IEnumerator SayAsGods(FirstWords words) => new GodDialogRoutine().Execute(TutoData.Find(words), minSentenceDuration: 1);

    private static IEnumerator Explain(string text, Vector3 place, SceneObject? illustration = null, Vector3? foot = null)
        => new TooltipRoutine().Execute(text, place, TooltipUISide.Top, TutoManager.TOOLTIP_DURATION, true, illustration, foot);

    private void Subscribe()
    {
        // These hooks are set with =, so each holds this one function. The events from
        // CardMovedExecutor on are added to instead, and whoever adds one there must add its
        // counterpart in Unsubscribe.
        TutoManager.OnAfterPreparePlayground = OnAfterPreparePlayground;
        TutoManager.OnBeforePrepareOvrin = OnBeforePrepareOvrin;
        TutoManager.OnAfterPrepareOvrin = static () => Pause(1);
        TutoManager.OnBeforeStartOfTurn = OnBeforeStartOfTurn;
        TutoManager.OnEndTurnClick = OnEndTurnClick;
        TutoManager.LockOnCardDragEnd = LockOnCardDragEnd;
        TutoManager.OverrideCardMovementAnimParam = OverrideCardMovementAnimParam;
        // The script belongs to the key that OverrideCardMovementAnimParam gives the flight, and
        // both ask IsFirstDraw. Other moves keep their usual script.
        TutoManager.OverrideCardMovementScript = (evt, usual) => IsFirstDraw(evt) ? ZepMain.CardScriptDictionary!.Get(CardLocation.OwnPile, CardLocation.OwnHand, FIRST_DRAW) : usual;
        CardMovedExecutor.Instance.OnBeforeMove += OnBeforeCardMove;
        CardMovedExecutor.Instance.OnAfterMove += OnAfterCardMove;
        FightObjectMovedExecutor.Instance.OnBeforeMove += OnBeforeSummonMove;
        NewSummonExecutor.Instance.OnAfterSummon += OnAfterSummon;
        CardToBePlayedExecutor.Instance.OnBeforePlayed += OnBeforeCardPlayed;
        CardToBePlayedExecutor.Instance.OnAfterPlayed += OnAfterCardPlayed;
        DamageExecutor.Instance.OnAfterDamage += OnAfterDamage;
        APReserveModifiedExecutor.Instance.OnAfterAPReserveModified += ExplainReserve;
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
        DamageExecutor.Instance.OnAfterDamage -= OnAfterDamage;
        APReserveModifiedExecutor.Instance.OnAfterAPReserveModified -= ExplainReserve;
        m_lastRelic.Dispose();
        FightObjectRemovedExecutor.Instance.OnAfterObjectRemoved -= OnAfterObjectRemoved;
        TurnEndedExecutor.Instance.OnBeforeEnd -= OnBeforeTurnEnd;
        ExternalScriptManager.Instance.OnScriptEvent -= OnExternalScriptEvent;
        // Attached by OnAfterCardPlayed and not by Subscribe. It may still be waiting if the match
        // is left in the middle of a chain; if it isn't, removing it does nothing.
        GameEventLogicExecutor.Current.OnAfterExecution -= OnExecutionTreeComplete;
        // When the game itself is being torn down its singleton may already be gone, so its events
        // come last and are skipped then. Whatever must be undone in any case belongs above this.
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
        // Each step is yielded, so they follow one another: the gods are set up before they speak,
        // and the fight's text waits for their last word.
        yield return Ui.GodDialogs.SetInfo(God.Grask, God.Gorrim, GodDialogType.TUTORIAL);
        yield return SayAsGods(FirstWords.Beginning);
        yield return Ui.FightText();
        yield return Waitable.Seconds(1);
    }

    private static IEnumerator OnBeforePrepareOvrin()
    {
        double begin = Clock.Real;
        yield return new MissionRoutine().Execute(Ui.Mission1, AS_LONG_AS_HE_LIKES);
        // The time spent on the mission, cut to a whole number: 12.8 is sent as 12.
        Send(1000, (int)(Clock.Real - begin));
    }

    private IEnumerator OnBeforeStartOfTurn(StartOfTurnEvent message)
    {
        // A dialog that doesn't block is cut off, while one that blocks is waited for below. Until
        // that is over the fields still describe the last turn, so handlers that run meanwhile
        // judge by the old one.
        if (m_currentDialog is { Blocks: false })
            m_currentDialog.Stop();
        while (m_currentDialog is { IsPlaying: true })
            yield return null;
        (m_playedCards, m_turn, m_turnStartTime, m_alliedTurn) = (0, message.Turn, Clock.Real, IsMine(message.PlayerIndex));
        // Who struck whom first counts within one turn; left standing, an old entry would make an
        // ordinary first blow look like a second.
        m_blows.Clear();
        ZepMain.CardTargetValidator.RemoveAllFilters();
        Hud.AnnounceTurn(m_alliedTurn);
        // Reads m_turn and m_alliedTurn, so it has to come after they are set.
        yield return DisplayTurnStart();
        var tooltips = ZepMain.MatchTooltipFactory!;
        if (!m_alliedTurn)
            yield break;
        if (Is(FirstMoment.Points))
            tooltips.ShowSummonMovementTooltips = true;
        if (Is(FirstMoment.Mission))
        {
            double begin = Clock.Real;
            yield return new MissionRoutine().Execute(Ui.Mission2, TutoManager.MISSION_DURATION);
            Send(2800, Clock.Real - begin <= 9 ? 1 : 0);
        }
        // The prisms are explained by script event 13, so this comes at the start of the player's
        // next turn. Waking the button also makes the condition false, so the words aren't
        // repeated.
        if (m_hasSeenPrisms && !TutoManager.ActiveEndTurnButton)
        {
            // Until now the button only woke when all was done.
            TutoManager.ActiveEndTurnButton = true;
            Say(FirstWords.YouDecide);
        }
    }

    /// <summary>Before anything else comes onto the board, which would be taken for the relic's doing.</summary>
    private IEnumerator ExplainFalseRelic()
    {
        // Nothing to explain unless a fake relic of the rival's is already broken.
        if (!ZepMain.Playground!.Board.Ovrins.Any(static o => !o.IsMine && o.IsDead && o.Type == OvrinType.Fake))
            yield break;
        yield return Remark(FirstWords.OnlyCardboard);
        var tooltips = ZepMain.MatchTooltipFactory!;
        tooltips.ClearTargetHighlights(CardTargetHighlightType.Target);
        // Marks the whole column at x 2, from row 0 to MAX_ROWS - 1. Older highlights are cleared
        // first so that this column stands out alone.
        tooltips.CreateTargetHighlights(Enumerable.Range(0, BoardHelper.MAX_ROWS).Select(static y => new CardTargetCell(new(2, y))), CardTargetHighlightType.Target);
        yield return Explain(FirstSentence(FirstWords.MoreRoom), IsoWorld.IsoToWorld(new(2, 0, 0.5f)));
        // The later lessons needn't say it again.
        PlayerPreferences.TutoShowExpandSpawnArea = false;
        tooltips.ClearTargetHighlights(CardTargetHighlightType.Target);
    }

    /// <summary>One that can be seen, best on the player's side: nobody stands on it nor before it, nor behind it, where the words lie.</summary>
    private static Coords FindPrism()
    {
        // False sorts before true, so the free places come first, and each later key only settles
        // a tie. With a creature at (1, 3), prisms at (1, 3) and (1, 2) both count as hidden, the
        // second because the row after it is taken, and one at (2, 1) wins in spite of its larger
        // x. Without any prism the answer is (1, 0).
        var board = ZepMain.Playground!.Board;
        return board.Aoes.Select(static a => a.Coords).OrderBy(at => IsAnybody(at, 0, 1)).ThenBy(static at => at.x).ThenBy(at => IsAnybody(at, -2, -1)).ThenBy(static at => at.y)
            .FirstOrDefault(new Coords(1, 0));

        // Both ends are included: -2 and -1 look at the two rows before the place, 0 and 1 at the
        // place itself and the next.
        bool IsAnybody(Coords at, int from, int to) => board.Summons.Any(s => s.Coords.x == at.x && s.Coords.y >= at.y + from && s.Coords.y <= at.y + to);
    }

    private IEnumerator DisplayTurnStart()
    {
        // As many points as the turn's number, up to 10: turn 3 gives 3, turn 12 still 10.
        int points = Math.Min(10, m_turn);
        if (!m_alliedTurn)
        {
            yield return Ui.StartTurn(m_turn, points, God.Gorrim, durationOverride: Is(FirstMoment.Match) ? 2 : 1);
            yield break;
        }
        // The player's turn in Match's round goes without this banner.
        if (Is(FirstMoment.Match))
            yield break;
        // In the turn in which the points first appear the banner stays 4 instead of 1.5, so that
        // they can be noticed.
        bool areNew = Is(FirstMoment.Points);
        Hud.ShowPA = m_turn >= TurnOf(FirstMoment.Points);
        yield return Ui.StartTurn(m_turn, points, God.Grask, areNew, areNew ? 4 : 1.5f);
    }

    private IEnumerator OnBeforeTurnEnd(TurnEndedEvent evt)
    {
        // The advice to play a card mustn't come when the turn is already ending.
        m_playCardRoutine?.Stop();
        if (!IsMine(evt.ConcernedFighter) && !Is(FirstMoment.Pie))
            yield return Pause(0.5f);
    }

    /// <summary>
    /// The click is reported only in the player's own turn. m_turnStartTime is taken before the
    /// banner and the mission, so the time spent on them is part of what is sent.
    /// </summary>
    private bool OnEndTurnClick()
    {
        if (m_alliedTurn)
            Send(s_endSteps, m_turn, (int)(Clock.Real - m_turnStartTime));
        return true;
    }

    /// <summary>
    /// The ids come from the fight's script, and one without a case does nothing. What is yielded
    /// here is waited for before the script's event is done.
    /// </summary>
    private IEnumerator OnExternalScriptEvent(int id)
    {
        switch (id)
        {
            case 1:
                // Started first and yielded later, so the light changes while the god is still
                // speaking, and the creature is announced only when he has finished.
                var order = StartRoutine(SayAsGods(FirstWords.LightsOut));
                yield return Pause(1);
                ZepMain.Playground!.SetEvolutiveBackgroundLevel(EvolutiveBackgroundLevel.LEVEL_1);
                yield return order;
                yield return Pause(0.5f);
                // The creature comes while he calls it. It is put there, not played, so no card tells of it beforehand.
                Say(FirstWords.AHorrorRises);
                yield return Pause(2.5f);
                break;
            case 3:
                // Yielded, unlike the words in the case above, so this dialog is heard to its end.
                yield return Say(FirstWords.ThatIsAMouse);
                break;
            case 4:
                // From here on the capacity tooltips, which Initialize had switched off, take the
                // place of the card tooltip.
                Ui.EnableCardTooltip = false;
                if (ZepMain.MatchTooltipFactory != null)
                    ZepMain.MatchTooltipFactory.ShowCapacityTooltips = true;
                break;
            case 9:
                // The background changes only after the explanation is over.
                yield return ExplainFalseRelic();
                ZepMain.Playground!.SetEvolutiveBackgroundLevel(EvolutiveBackgroundLevel.LEVEL_2);
                break;
            case 10 or 11 or 12:
                yield return Pause(0.2f);
                break;
            case 13:
                yield return Pause(1);
                // He sees the reserve while he reads of it.
                Hud.ShowBonusPa = true;
                var prism = FindPrism();
                yield return Explain(FirstSentence(FirstWords.PrismsCome), IsoWorld.IsoToWorld(new(prism.x, prism.y, 0.6f)));
                // Raised after the player has closed the explanation; the start of his next turn
                // then gives him the button.
                m_hasSeenPrisms = true;
                yield return Pause(0.5f);
                break;
        }
    }
}
