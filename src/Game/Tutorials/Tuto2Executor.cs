/*
 * Scripts a tutorial fight by hanging coroutines on the hooks of TutoManager and on the events of
 * shared executor instances. Initialize loads the lesson's data and then wires the handlers;
 * Dispose takes the event handlers off again. OnBeforeStartOfTurn stores the turn number, its
 * points and a zeroed move count, which later handlers read. An own turn then shows the points
 * and, up to the second-target turn, points at a playable card. In that turn the end-turn button
 * stays locked until an attack gain has followed the played card, which two self-removing handlers
 * watch for.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using TooltipUISide = Corvane.ZEP.CardViews.TooltipFactory.TooltipUISide;

namespace Corvane.ZEP.Tutorials;

/// <summary>The second lesson: true and false relics, all points of a turn, a second target, and somebody to defend against.</summary>
public sealed class Tuto2Executor : TutoExecutor
{
    private readonly TutoExpandSpawnAreaHelper m_spawnAreaHelper = new();
    private readonly LastRelic m_lastRelic;
    private IReadOnlyList<ICardInstance> m_playerCardList = [];
    private IReadOnlyList<UnknownCardInstance> m_opponentCardList = [];
    private TooltipRoutine? m_secondaryTargetTooltip;
    /// <summary>
    /// Overwritten at the start of both sides' turns. The draw count goes up with each card move,
    /// whoever's card it is.
    /// </summary>
    private int m_turn, m_turnDrawCount, m_actionPointsForTurn;
    /// <summary>
    /// Each hint is given while its flag is true. The one for the second target is cleared only by
    /// a card really played, so calling it off keeps the hint alive.
    /// </summary>
    private bool m_firstTimeApRefresh = true, m_firstTimeSecondaryTarget = true, m_firstTimeMyOvrinHit = true;

    public Tuto2Executor() => m_lastRelic = new(hasWon => Say(hasWon ? SecondWords.Win : SecondWords.Loose));

    /// <summary>In this turn a card asks for a second target.</summary>
    private int SecondTargetTurn => TutoData.TurnOf(SecondMoment.Prompter);

    /// <summary>
    /// The data has to be loaded before the handlers can run, because SecondTargetTurn, the dialogs
    /// and the spawn area helper read TutoData.
    /// </summary>
    public override IEnumerator Initialize()
    {
        yield return base.Initialize();
        yield return LoadData("TutoData02");
        TutoManager.OnAfterPreparePlayground = () => Say(SecondWords.Beginning);
        // The cards are only kept here; OnAfterPrepareOvrin puts them into the hands once the
        // relics are hidden.
        TutoManager.OnMulliganTerminated = (own, opponent) => (m_playerCardList, m_opponentCardList) = (own, opponent);
        TutoManager.OnBeforePrepareOvrin = StandElsewhere;
        TutoManager.OnAfterPrepareOvrin = OnAfterPrepareOvrin;
        TutoManager.OnBeforeStartOfTurn = OnBeforeStartOfTurn;
        TutoManager.OnAfterStartOfTurn = OnAfterStartOfTurn;
        // A click counts only if a card has moved this turn or no events are executing, so the
        // turn can't end before its draw. Up to and including the Batnip turn CheckEndTurn must
        // agree too: were that turn 3, turns 1 to 3 would ask it and turn 4 would not.
        TutoManager.OnEndTurnClick = () => (m_turnDrawCount > 0 || !GameEventLogicExecutor.IsExecuting) && (m_turn > TutoData.TurnOf(SecondMoment.Batnip) || CheckEndTurn());
        TurnStartedExecutor.Instance.OnBeforeStart += OnBeforeTurnStart;
        TurnEndedExecutor.Instance.OnBeforeEnd += OnBeforeTurnEnd;
        CardMovedExecutor.Instance.OnAfterMove += OnAfterCardMove;
        CardToBePlayedExecutor.Instance.OnAfterPlayed += OnAfterCardPlayed;
        FightObjectMovedExecutor.Instance.OnBeforeMove += OnBeforeFightObjectMove;
        DamageExecutor.Instance.OnAfterDamage += OnAfterDamage;
        GameSingleton.Instance.OnSecondaryTargetBegin += OnSecondaryTargetBegin;
        GameSingleton.Instance.OnSecondaryTargetEnd += OnSecondaryTargetEnd;
        m_lastRelic.Listen();
        m_spawnAreaHelper.Init(TutoData);

        SetTooltips();
        TutoManager.ActiveEndTurnButton = true;
        var ui = TutoManager.Ui;
        (ui.EnableSummonTooltip, ui.EnableCardTooltip) = (false, true);
        var card = ui.CardTooltip;
        (card.ShowCost, card.ShowAttack, card.ShowLife, card.ShowMovement) = (true, false, false, false);
        Hud.ShowBonusPa = Hud.ShowGraveyards = Hud.ShowHistoryButtons = Hud.ShowTimer = false;
    }

    /// <summary>
    /// With a count of 0, clicks on the end-turn button would be refused for as long as events
    /// execute.
    /// </summary>
    public override void Resume()
    {
        base.Resume();
        // The card of this turn has come.
        m_turnDrawCount = 1;
    }

    /// <summary>
    /// The executors are reached through shared instances, so a handler left on them would go on
    /// running for a lesson that is over. Whatever Initialize or a later handler subscribes needs
    /// its counterpart here.
    /// </summary>
    public override void Dispose()
    {
        base.Dispose();
        TurnStartedExecutor.Instance.OnBeforeStart -= OnBeforeTurnStart;
        TurnEndedExecutor.Instance.OnBeforeEnd -= OnBeforeTurnEnd;
        CardMovedExecutor.Instance.OnAfterMove -= OnAfterCardMove;
        CardToBePlayedExecutor.Instance.OnAfterPlayed -= OnAfterCardPlayed;
        FightObjectMovedExecutor.Instance.OnBeforeMove -= OnBeforeFightObjectMove;
        DamageExecutor.Instance.OnAfterDamage -= OnAfterDamage;
        // These two and the next are subscribed only after a played card and take themselves off
        // when they fire. If the lesson ends in between they are still attached; removing one that
        // isn't there does nothing.
        AttackGainedExecutor.Instance.OnBeforeAttackGain -= PreAppearanceAttackGain;
        AttackGainedExecutor.Instance.OnAfterAttackGain -= PostAppearanceAttackGain;
        GameEventLogicExecutor.Current.OnAfterExecution -= OnExecutionTreeComplete;
        if (GameSingleton.HasInstance)
        {
            GameSingleton.Instance.OnSecondaryTargetBegin -= OnSecondaryTargetBegin;
            GameSingleton.Instance.OnSecondaryTargetEnd -= OnSecondaryTargetEnd;
        }
        m_lastRelic.Dispose();
        m_spawnAreaHelper.Dispose();
    }

    /// <summary>Shows the rival's relics with faces, two false ones marked, and then lets all of them hide.</summary>
    private IEnumerator OnAfterPrepareOvrin()
    {
        yield return Waitable.Seconds(0.5f);
        var (rival, own) = SplitRelics();
        // Runs parallel to the rival's relics: the type at index i is the face shown on relic i.
        var types = ChooseShownRelics(rival, own);
        yield return RevealOvrin(rival, types);
        // Started without waiting, so that the marks stand on the relics while the words are
        // spoken; the wait for its end comes after them.
        var words = StartRoutine(new DialogRoutine().Execute(TutoData.Find(SecondWords.RelicsShow), background: true, isComment: true, disableDragging: true));
        SetRelicsInFocus(true);
        // Marks one false relic on each side. The own one is found by its real type, the rival's
        // by the face chosen for it. Without a false face IndexOf gives -1, ElementAtOrDefault
        // turns that into null, and Mark returns null. ToList makes the marks now instead of at
        // the loop that destroys them.
        var marks = new[] { own.Find(static o => o.Type == OvrinType.Fake), rival.ElementAtOrDefault(types.IndexOf(OvrinType.Fake)) }.Select(Mark).ToList();
        yield return words;
        marks.ForEach(static m => m.Destroy());
        SetRelicsInFocus(false);
        yield return Announce(SecondWords.RelicsHide, lead: 1, HideAndShuffle(rival, own));
        yield return Waitable.Seconds(1);
        // Only now do the cards kept since the mulligan reach the hands, so they don't distract
        // from the relics.
        PushMulliganCardsToHands(m_playerCardList, m_opponentCardList);
    }

    private static void SetRelicsInFocus(bool value)
    {
        var states = TutoManager.DialogUi.FocusGodBackground.Animator;
        if (states != null)
            states.Set("Ovrins", value);
    }

    /// <summary>Null where there is no such relic.</summary>
    private static SceneObject? Mark(OvrinView? relic)
    {
        var template = TutoManager.Ui.OvrinHighlight;
        if (relic == null || template == null)
            return null;
        var mark = template.Copy(Hud.TooltipParent); // what only the board's camera shows
        mark.SetLayerRecursively(Hud.SceneObject.Layer);
        // Lifted by a quarter of the relic's height: with a height of 2 the mark sits 0.5 above
        // its position.
        mark.Transform.Position = relic.Transform.Position + new Vector3(0, relic.Height / 4, 0);
        return mark;
    }

    /// <summary>
    /// Must run before the turn's other handlers, which rely on these three values. The button is
    /// locked only in the player's own second-target turn; PostAppearanceAttackGain unlocks it.
    /// </summary>
    private IEnumerator OnBeforeStartOfTurn(StartOfTurnEvent message)
    {
        (m_turnDrawCount, m_turn, m_actionPointsForTurn) = (0, message.Turn, message.MaxActionPointsForTurn);
        if (IsMine(message.PlayerIndex) && m_turn == SecondTargetTurn)
            TutoManager.ActiveEndTurnButton = false;
        yield break;
    }

    /// <summary>
    /// Uses the points stored by OnBeforeStartOfTurn. The animation runs on its own, so the event
    /// doesn't wait for it.
    /// </summary>
    private IEnumerator OnBeforeTurnStart(TurnStartedEvent evt)
    {
        if (IsMine(evt.ConcernedFighter))
            StartRoutine(Hud.PlayActionPointGainedForTurnInfo(m_actionPointsForTurn));
        yield break;
    }

    private IEnumerator OnAfterStartOfTurn(StartOfTurnEvent message)
    {
        if (!IsMine(message.PlayerIndex))
            yield break;
        StartRoutine(ShowPoints(message.RealActionPoints));
        // In the first turns one card can be paid, and has to be.
        if (m_turn <= SecondTargetTurn)
            StartRoutine(PointAtCard(m_turn));
    }

    /// <summary>
    /// Looks again each frame until a card is playable, and gives up if the turn has changed while
    /// none was. The passed turn is compared with m_turn for that, since this routine can outlive
    /// its turn. The first delay is 1 in the second-target turn, 15 in the Batnip turn and 5
    /// otherwise; if both moments fell on one turn, 1 would win, being tested first.
    /// </summary>
    private IEnumerator PointAtCard(int turn)
    {
        CardView? card;
        while ((card = Hud.PlayerHandView.Cards.FirstOrDefault(IsPlayable)) == null)
        {
            if (m_turn != turn)
                yield break;
            yield return null;
        }
        // While the turn can't be ended, he is told at once what to do.
        yield return new PlayCardRoutine().Execute(card.CardInstanceId, TutoData.Find(turn == SecondTargetTurn ? SecondWords.PlayCardForAFriend : SecondWords.PlayCard),
            firstDelay: turn == SecondTargetTurn ? 1 : turn == TutoData.TurnOf(SecondMoment.Batnip) ? 15 : 5, waitTime: 30);
    }

    private IEnumerator ShowPoints(int points)
    {
        yield return ShowTooltipAp(points);
        if (!m_firstTimeApRefresh)
            yield break;
        // Cleared before the waits, so a later turn can't start the explanation of the gauge a
        // second time.
        m_firstTimeApRefresh = false;
        yield return Waitable.Seconds(0.5f);
        yield return new TooltipRoutine().Execute(GameSingleton.GetText(i18nTextKey.TUTO_02_ACTION_POINT_GAUGE), PlaceOfPoint(1), TooltipUISide.Top, 3, false);
    }

    private IEnumerator OnAfterCardMove(CardMovedEvent evt)
    {
        m_turnDrawCount++;
        yield break;
    }

    private static IEnumerator OnBeforeTurnEnd(TurnEndedEvent evt) => PauseForRival(evt.ConcernedFighter);

    private IEnumerator OnAfterCardPlayed(CardToBePlayedEvent evt)
    {
        yield return PauseForRival(evt);
        if (!IsMine(evt.ConcernedFighter))
            yield break;
        // Only in this turn is the attack gain part of the lesson; in others the event passes
        // without a tooltip.
        if (m_turn == SecondTargetTurn)
        {
            AttackGainedExecutor.Instance.OnBeforeAttackGain += PreAppearanceAttackGain;
            AttackGainedExecutor.Instance.OnAfterAttackGain += PostAppearanceAttackGain;
        }
        GameEventLogicExecutor.Current.OnAfterExecution += OnExecutionTreeComplete;
    }

    private IEnumerator PreAppearanceAttackGain(AttackGainedEvent evt)
    {
        // Taken off before the null check, so only the first gain after the card is looked at,
        // even when no summon is found for it.
        AttackGainedExecutor.Instance.OnBeforeAttackGain -= PreAppearanceAttackGain;
        var summon = ZepMain.GetFightObject<SummonController>(evt.ConcernedFightObject);
        if (summon == null)
            yield break;
        m_secondaryTargetTooltip = new();
        StartRoutine(m_secondaryTargetTooltip.Execute(GameSingleton.GetText(i18nTextKey.TUTO_02_SECONDARY_TARGET_EFFECT), summon, TooltipUISide.Top, 4, false));
        // Holds the gain back for a moment so that the tooltip is already there when the attack
        // rises. The tooltip itself runs on; OnBeforeFightObjectMove waits for its end.
        yield return Waitable.Seconds(1.5f);
    }

    private IEnumerator PostAppearanceAttackGain(AttackGainedEvent evt)
    {
        AttackGainedExecutor.Instance.OnAfterAttackGain -= PostAppearanceAttackGain;
        Hud.EndOfTurnButton.SetActive(true);
        TutoManager.ActiveEndTurnButton = true;
        yield break;
    }

    /// <summary>
    /// Keeps a figure from walking away under the tooltip that points at it. With no tooltip the
    /// pattern fails at once and the move isn't delayed.
    /// </summary>
    private IEnumerator OnBeforeFightObjectMove(FightObjectMovedEvent evt)
    {
        while (m_secondaryTargetTooltip is { IsRunning: true })
            yield return null;
        m_secondaryTargetTooltip = null;
    }

    private IEnumerator OnExecutionTreeComplete()
    {
        GameEventLogicExecutor.Current.OnAfterExecution -= OnExecutionTreeComplete;
        // Suggests ending the turn only when nothing is left to play, no events are waiting and
        // the button is unlocked. While the second-target turn is still locked, the player isn't
        // sent to a button that wouldn't work.
        if (!HasPlayableCardsInHand() && !HasPendingEvents && TutoManager.ActiveEndTurnButton)
            StartRoutine(new EndTurnRoutine().Execute());
        yield break;
    }

    /// <summary>Points at somebody who can be chosen.</summary>
    private void OnSecondaryTargetBegin(CardView card)
    {
        var friend = m_firstTimeSecondaryTarget ? FindFriend() : null;
        if (friend != null)
            PutHandOnSummon(friend);
    }

    /// <summary>
    /// Takes the first own summon in the board's order, or null if the player has none; both
    /// callers then show nothing.
    /// </summary>
    private static SummonController? FindFriend() => ZepMain.Playground!.Board.Summons.FirstOrDefault(static s => s.IsMine);

    /// <summary>Tells who calls a second target off what it would have been good for.</summary>
    private void OnSecondaryTargetEnd(CardView card, CardTargetLocation? target, CardTargetLocation? second, CardPlayingState state)
    {
        if (!m_firstTimeSecondaryTarget)
            return;
        // Calling off twice shows the tooltip twice, if there is a friend to show it on; once the
        // card is played, both hints for the second target stop.
        m_firstTimeSecondaryTarget = !state.Played;
        var friend = FindFriend();
        if (!state.Played && friend != null)
            StartRoutine(new TooltipRoutine().Execute(GameSingleton.GetText(i18nTextKey.TUTO_02_SECONDARY_TARGET_NULL), friend, TooltipUISide.Top, 3, false));
    }

    private IEnumerator OnAfterDamage(DamageEvent evt)
    {
        // The relic is looked up only while the hint is still due. Damage to a rival's relic or to
        // anything else leaves the flag set, so the hint waits for the first hit on an own relic.
        var relic = m_firstTimeMyOvrinHit ? ZepMain.GetFightObject<OvrinView>(evt.ConcernedFightObject) : null;
        if (relic == null || !relic.IsMine)
            yield break;
        m_firstTimeMyOvrinHit = false;
        yield return new TooltipRoutine().Execute(GameSingleton.GetText(i18nTextKey.TUTO_02_OPPONENT_HIT_OVRIN), relic, TooltipUISide.Top, TutoManager.TOOLTIP_DURATION, true);
    }
}
