/*
 * Follows cards and creatures through the first lesson: the handlers here run on the fight's
 * events, choose by the current turn what to do, and then report a milestone, speak, or hold the
 * fight while the player reads. A draw fills m_drawn and starts the reminder to play, and a drag
 * is looked up there. A summon fills m_summons or m_rivals, from which later turns find the
 * creatures they speak of. After a card of the player's, OnExecutionTreeComplete waits for the
 * pending events and then leads on to the end of the turn. What a handler yields is waited for,
 * while StartRoutine lets a routine run beside it.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Flights;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Values;
using TooltipUISide = Corvane.ZEP.CardViews.TooltipFactory.TooltipUISide;

namespace Corvane.ZEP.Tutorials;

// Cards, from the pile to what becomes of them.
public sealed partial class Tuto1Executor
{
    /// <summary>
    /// The mask, the flight's parameters and the script override set in Subscribe ask the same
    /// question here, so they agree on which card gets the special flight. A second card drawn in
    /// that turn would count too.
    /// </summary>
    private bool IsFirstDraw(CardMovedEvent evt) => Is(FirstMoment.Match) && ComesToHand(evt, CardLocation.OwnPile);

    /// <summary>
    /// Both ends of the move are translated to the player's point of view before they are compared.
    /// From OwnPile it is a draw, from Playground a return.
    /// </summary>
    private static bool ComesToHand(CardMovedEvent evt, CardLocation from) => IsMine(evt.ConcernedFighter)
        && ZepMain.FightInfo!.RelativeToMe(evt.CardLocationFrom, evt.ConcernedFighter) == from
        && ZepMain.FightInfo!.RelativeToMe(evt.CardLocationTo, evt.ConcernedFighter) == CardLocation.OwnHand;

    /// <summary>
    /// The first card stays before the player until he has seen what is on it. The rival's creatures don't keep to the rules for places, so their cards
    /// are seen longer: nobody shall think that they came from nowhere.
    /// </summary>
    private CardAnimationParameter? OverrideCardMovementAnimParam(CardMovedEvent evt, CardAnimationParameter? way)
    {
        // The parameters are changed in place, and the same object goes on to the checks below.
        // The group flag is handed back as it was, so only key and animation differ.
        if (way is { Start: CardLocation.OpponentHand, End: CardLocation.Playground, DoAnimation: true })
            way.OverrideKeyParams(RIVAL_CREATURE, doAnimation: true, way.CardIsFirstOfAGroup);
        if (way == null || !IsFirstDraw(evt))
            return way;
        way.OverrideKeyParams(FIRST_DRAW, doAnimation: true, cardIsFirstOfAGroup: true);
        way.OnStep += static (_, _) => TutoManager.Wait();
        var flights = Hud.CardAnimationController;
        // This runs again for another draw in that turn, so the listener under the key is taken
        // off before ReadFirstCard is added.
        flights.RemoveListener(CardLocation.OwnPile, CardLocation.OwnHand, READ_STEP, null, FIRST_DRAW);
        flights.AddListener(CardLocation.OwnPile, CardLocation.OwnHand, READ_STEP, ReadFirstCard, FIRST_DRAW);
        return way;
    }

    /// <summary>
    /// Called by the card's flight at READ_STEP. A click that counts, leaving the tutorial or the
    /// end of TOOLTIP_DURATION breaks the loop, so an idle player isn't held for ever. Afterwards
    /// the blocker, its handler and the preview are undone, and so is the mask that
    /// OnBeforeCardMove put up.
    /// </summary>
    private static IEnumerator ReadFirstCard(CardView card)
    {
        bool isRead = false;
        double begin = Clock.Real;
        Ui.ForceCardPreview(card, start: true);
        Ui.Blocker.Click += GoOn;
        Ui.Blocker.SceneObject.Active = true;
        while (!isRead && !TutoManager.IsLeaving && Clock.Real < begin + TutoManager.TOOLTIP_DURATION)
        {
            TutoManager.Wait();
            yield return null;
        }
        Ui.Blocker.SceneObject.Active = false;
        Ui.Blocker.Click -= GoOn;
        Ui.ForceCardPreview(card, start: false);
        Ui.HideCardMask();

        // A click before UNTIL_SEEN has passed is ignored, and the player has to click again. Once
        // true, isRead stays true.
        void GoOn() => isRead = isRead || Clock.Real > begin + TooltipRoutine.UNTIL_SEEN;
    }

    private IEnumerator OnBeforeCardMove(CardMovedEvent evt)
    {
        if (!IsFirstDraw(evt))
            yield break;
        yield return Pause(1);
        Ui.DisplayCardMask();
    }

    private IEnumerator OnAfterCardMove(CardMovedEvent evt)
    {
        // The flag goes up before the wait, so another return during the remark doesn't start a
        // second one.
        if (!m_hasSeenReturn && ComesToHand(evt, CardLocation.Playground))
        {
            m_hasSeenReturn = true;
            yield return Remark(FirstWords.CreatureComesBack);
        }
        if (!ComesToHand(evt, CardLocation.OwnPile))
            yield break;
        var card = new CardInstanceId(evt.Card);
        // TryAdd keeps the first card drawn in a turn; later draws of that turn leave the entry
        // alone.
        m_drawn.TryAdd(m_turn, card);
        // The var pattern matches null as well, so the second test decides: in turns without an
        // aim no hand is shown.
        if (FindAim() is var aim && aim != null)
            PutHandOnSummon(aim);
        // The cast to a nullable tuple makes a missing entry come out as null. Without it
        // FirstOrDefault would give a default tuple, which looks like real advice with a delay of
        // 0. Comet's turn, for one, has no entry.
        if (s_advice.Where(a => Is(a.Key)).Select(static a => ((FirstWords Words, float Delay)?)a.Value).FirstOrDefault() is not { } advice)
            yield break;
        // The reminder for an earlier card gives way to the new one. It is started and not
        // yielded, so the draw doesn't wait for it.
        m_playCardRoutine?.Stop();
        m_playCardRoutine = new();
        StartRoutine(m_playCardRoutine.Execute(card, TutoData.Find(advice.Words), advice.Delay, waitTime: 30));
    }

    /// <summary>The only creature for which this turn's spell is meant; null in other turns.</summary>
    private SummonController? FindAim()
        => Is(FirstMoment.Rag) ? ZepMain.GetFightObject<SummonController>(OwnOf(FirstMoment.Goose))
        : Is(FirstMoment.Pie) ? ZepMain.GetFightObject<SummonController>(m_rivals.GetValueOrDefault(TurnOf(FirstMoment.Bunny)))
        : null;

    /// <summary>
    /// Reports by the turn in which the card was drawn, not the present one: Match's card, dragged
    /// only in Goose's turn, still sends 1100. Cards that weren't the first of their turn aren't in
    /// m_drawn and send nothing.
    /// </summary>
    private void OnCardDragBegin(CardView card)
    {
        foreach (var (turn, drawn) in m_drawn)
        {
            if (drawn == card.CardInstanceId)
                Send(s_dragSteps, turn, 0);
        }
    }

    /// <summary>In the turns of the spells only one creature is right, and later only rows that still have a relic.</summary>
    private bool LockOnCardDragEnd(CardView card)
    {
        // True refuses the drop and false lets it pass. Without a cell under the mouse there is
        // nothing to judge.
        if (ZepMain.Playground!.Board.CurrentMouseTarget is not CardTargetCell cell)
            return false;
        // Only the row counts: if the rival's relic at y 2 is dead, a drop on any cell with y 2 is
        // refused. This turn is settled here, and the rules for spells below aren't reached.
        if (Is(FirstMoment.Wickling))
            return ZepMain.Playground.Board.Ovrins.Any(o => !o.IsMine && o.IsDead && o.Coords.y == cell.Coords.y) && Refuse(FirstWords.NoRelicThere);
        // Rag's spell is for a friend, Pie's for a rival. In other turns, or on a cell where no
        // creature stands, the drop passes.
        bool strengthens = Is(FirstMoment.Rag);
        if ((!strengthens && !Is(FirstMoment.Pie)) || ZepMain.Playground.Board.Summons.FirstOrDefault(s => s.Coords == cell.Coords) is var there && there == null)
            return false;
        // After a return nobody knows it any more, and any will do.
        if (FindAim() is var aim && (aim == null || ReferenceEquals(there, aim)))
            return false;
        // Stays true once set, and goes out as the detail of step 2300.
        m_triedToHitTheWrongAllied |= strengthens && there.IsMine;
        return Refuse((strengthens, there.IsMine) switch
        {
            (true, true) => FirstWords.NotThatFriend,
            (true, false) => FirstWords.NotTheRival,
            (false, true) => FirstWords.NotAtFriends,
            _ => FirstWords.NotAtThatRival,
        });

        // Returns true so that it can stand as the answer itself: whoever refuses also says why.
        bool Refuse(FirstWords words)
        {
            Say(words, isComment: true);
            return true;
        }
    }

    private IEnumerator OnBeforeCardPlayed(CardToBePlayedEvent evt)
    {
        // Counts the cards of both fighters and is set back to 0 when a turn starts. So 1 means
        // the first card of the turn, and s_cardSteps are sent for that one alone.
        m_playedCards++;
        if (IsMine(evt.ConcernedFighter))
        {
            // What was wrong with the last try is over.
            if (m_currentDialog is { Blocks: false })
                m_currentDialog.Stop();
            if (m_playedCards == 1)
                Send(s_cardSteps, m_turn, (int)evt.TradingCardId);
            yield break;
        }
        // Previews are off while the rival's card is played in this turn; OnAfterCardPlayed
        // switches them on again under the same condition, so the two must be changed together.
        if (Is(FirstMoment.Pie))
            ZepMain.MatchTooltipFactory!.ShowCardPreviewTooltips = false;
    }

    private IEnumerator OnAfterCardPlayed(CardToBePlayedEvent evt)
    {
        // A card can set off a chain of events, so what follows it is left to
        // OnExecutionTreeComplete. Taking the handler off before adding it leaves exactly one; two
        // would send the milestones twice.
        if (IsMine(evt.ConcernedFighter))
        {
            GameEventLogicExecutor.Current.OnAfterExecution -= OnExecutionTreeComplete; // it may still wait since the last card
            GameEventLogicExecutor.Current.OnAfterExecution += OnExecutionTreeComplete;
            yield break;
        }
        if (Is(FirstMoment.Pie))
            ZepMain.MatchTooltipFactory!.ShowCardPreviewTooltips = true;
        // A creature's card is still to be seen, and then itself.
        if (ZepMain.FindCardData(evt.TradingCardId) is SpellCardData)
            yield return Pause(1);
    }

    private IEnumerator OnExecutionTreeComplete()
    {
        // It goes on when all has been seen.
        if (HasPendingEvents && m_alliedTurn)
            yield break;
        // Taken off before anything is said, so that it can't start again during the waits below.
        // The player's next card attaches it anew.
        GameEventLogicExecutor.Current.OnAfterExecution -= OnExecutionTreeComplete;
        if ((m_playedCards == 0 && HasPlayableCardsInHand()) || !m_alliedTurn)
            yield break;
        if (Is(FirstMoment.Rag))
            Send(2300, m_triedToHitTheWrongAllied ? 1 : 0);
        if (Is(FirstMoment.Pie))
        {
            Say(FirstWords.TheWayIsFree);
            Send(2600, 0);
        }
        if (Is(FirstMoment.Goose))
        {
            // The hint speaks of ending the turn, so the button works under it.
            Hud.ShowTurnButton = true;
            // Runs beside the explanation of the walk, which is waited for.
            StartRoutine(new EndTurnRoutine().Execute());
            yield return ExplainFirstWalk();
        }
        else if (m_turn <= TurnOf(FirstMoment.Pie))
        {
            // Up to Pie's turn the button is pointed out; after that it is merely made active,
            // unless the end has already been sent.
            StartRoutine(PointAtButton());
        }
        else if (!Hud.IsEndSent)
        {
            Hud.EndOfTurnButton.SetActive(true);
        }
    }

    /// <summary>Before the player ends the turn in which his first creature walks, he hears what will happen.</summary>
    private IEnumerator ExplainFirstWalk()
    {
        // Shares m_firstTimeSummonMove with OnBeforeSummonMove: whichever comes first explains,
        // and the other keeps quiet. If Match's creature is gone the flag stays up, and the next
        // creature to move is explained instead.
        var walker = ZepMain.GetFightObject<SummonController>(OwnOf(FirstMoment.Match));
        if (!m_firstTimeSummonMove || walker == null)
            yield break;
        m_firstTimeSummonMove = false;
        yield return ExplainMovementTooltip(walker.Coords);
    }

    private static IEnumerator PointAtButton()
    {
        yield return Waitable.Seconds(1);
        Hud.ShowTurnButton = true;
        yield return new EndTurnRoutine().Execute();
    }

    private IEnumerator OnAfterSummon(NewSummonEvent evt)
    {
        if (!IsMine(evt.OwnerFighter))
        {
            // FindAim reads the entry of Bunny's turn when Pie's turn comes. The first creature of
            // a turn is the one that stays recorded.
            m_rivals.TryAdd(m_turn, evt.ConcernedFightObject);
            yield break;
        }
        m_summons.TryAdd(m_turn, evt.ConcernedFightObject);
        Send(s_summonSteps, m_turn, evt.Where.y);
        var summon = ZepMain.GetFightObject<SummonController>(evt.ConcernedFightObject);
        if (summon == null)
            yield break;
        // It still drops.
        if (Is(FirstMoment.Match) || Is(FirstMoment.Wickling) || !m_hasSeenQueue)
            yield return Pause(1);
        if (Is(FirstMoment.Match))
        {
            // The time spent on the tooltip becomes a yes or no: 5 sends 1, 9 sends 0.
            double begin = Clock.Real;
            yield return new TooltipRoutine().Execute(GameSingleton.GetText(i18nTextKey.TUTO_01_SUMMON_SICKNESS), summon, TooltipUISide.Top, TutoManager.TOOLTIP_DURATION, true,
                CopyOf(Ui.ZzZIllustration));
            Send(1300, Clock.Real - begin <= 7 ? 1 : 0);
        }
        else if (!m_hasSeenQueue && ZepMain.Playground!.Board.Summons.Any(s => s.IsMine && s.Coords.y == summon.Coords.y && s.Coords.x > summon.Coords.x))
        {
            // The new creature stands behind one of the player's own. At (1, 2) with a friend at
            // (3, 2), the row is the same and 3 is greater than 1; a friend in another row or at a
            // smaller x doesn't count.
            m_hasSeenQueue = true;
            yield return new TooltipRoutine().Execute(FirstSentence(FirstWords.CreaturesQueue), summon, TooltipUISide.Top, TutoManager.TOOLTIP_DURATION, true);
        }
        else if (Is(FirstMoment.Wickling) && OwnOf(FirstMoment.Wickling) == summon.Id)
        {
            // Kept in a field so that Say can stop it when other words come.
            m_hint = new();
            yield return m_hint.Execute(FirstSentence(FirstWords.GoodRow), summon, TooltipUISide.Top, TutoManager.HINT_DURATION, false);
        }
    }

    private IEnumerator OnAfterDamage(DamageEvent evt)
    {
        if (!m_alliedTurn)
            yield break;
        // In his own turn only those hurt the player's creature whom it has struck.
        if (!m_hasSeenBlowBack && IsSummon(evt.ConcernedFightObject, isMine: true) && IsSummon(evt.Damager, isMine: false))
        {
            m_hasSeenBlowBack = true;
            yield return Remark(FirstWords.StrikesBack);
        }
        // Only who has beaten somebody strikes another in the same turn.
        if (m_hasSeenSecondBlow || GameEventLogicExecutor.Hierarchy.GetParentEvent<FightAttackEvent>(evt) is not { } blow || blow.Defender != evt.ConcernedFightObject
            || !IsSummon(blow.Attacker, isMine: true) || m_blows.TryAdd(blow.Attacker, blow.Defender) || m_blows[blow.Attacker] == blow.Defender)
            yield break;
        // Say creature 5 strikes 7 and then 9. The first blow adds 5 with 7 to m_blows and ends
        // above; at the second TryAdd fails, the stored 7 isn't 9, and the remark comes. Striking
        // 7 again would not count, nor does damage to anyone but the blow's defender.
        m_hasSeenSecondBlow = true;
        yield return Remark(FirstWords.StrikesAgain);

        // An id for which no creature is found gives false for either side, so false doesn't mean
        // that it belongs to the other.
        static bool IsSummon(int id, bool isMine) => ZepMain.GetFightObject<SummonController>(id) is var summon && summon != null && summon.IsMine == isMine;
    }

    private IEnumerator OnAfterObjectRemoved(FightObjectRemovedEvent evt)
    {
        if (evt.ConcernedFightObject == OwnOf(FirstMoment.Match))
            yield return Remark(FirstWords.MatchBurnsOut);
    }

    private IEnumerator OnBeforeSummonMove(FightObjectMovedEvent evt)
    {
        if (m_firstTimeSummonMove)
        {
            m_firstTimeSummonMove = false;
            // The move hasn't been carried out yet, so the explanation hangs where the creature
            // starts from.
            yield return ExplainMovementTooltip(evt.From);
        }
        yield return Pause(0.2f);
    }

    private static IEnumerator ExplainMovementTooltip(Coords from)
    {
        const int STEPS = 3;
        var tooltips = ZepMain.MatchTooltipFactory!;
        // Remembered because it may have been either on or off, and put back when the explanation
        // is over.
        bool showsTooltips = tooltips.ShowTooltips;
        (tooltips.ShowTooltips, tooltips.ShowSummonMovementTooltips) = (false, true);
        tooltips.DisplayMovementTooltip(STEPS, FightSide.Allied, from, untilOvrin: false);
        // Range takes a start and a count, so with STEPS at 3 it yields x 1 to 4 in the creature's
        // row: for one standing at x 1, its own cell and three steps.
        tooltips.CreateTargetHighlights(Enumerable.Range(1, STEPS + 1).Select(x => new CardTargetCell(new(x, from.y))), CardTargetHighlightType.Target);
        double begin = Clock.Real;
        var place = IsoWorld.IsoToWorld(new(from.x, from.y, 0));
        yield return Explain(GameSingleton.GetText(i18nTextKey.TUTO_01_SUMMON_MOVEMENT), place + new System.Numerics.Vector3(0, 1.7f, 0),
            CopyOf(Ui.MovementIllustration), place - new System.Numerics.Vector3(0, 0.75f, 0));
        Send(1800, Clock.Real - begin <= 7 ? 1 : 0);
        tooltips.ClearTargetHighlights(CardTargetHighlightType.Target);
        tooltips.RemoveMovementTooltip();
        tooltips.ShowTooltips = showsTooltips;
    }

    /// <summary>
    /// The tooltip gets a copy, so the template stays with Ui for the next use.
    /// </summary>
    private static SceneObject? CopyOf(SceneObject? template) => template == null ? null : template.Copy();

    /// <summary>
    /// Called by m_lastRelic through OnBreaking. A fake relic sends 3300 even if it is the last, a
    /// real one 3800 and only as the last; the player's own send nothing. The detail is the height
    /// cut to a whole number, so 2.9 becomes 2.
    /// </summary>
    private static void Report(OvrinView relic, bool isLast)
    {
        if (!relic.IsMine && (relic.Type == OvrinType.Fake || isLast))
            Send(relic.Type == OvrinType.Fake ? 3300 : 3800, (int)relic.Transform.Position.Y);
    }

    private void OnSecondaryTargetBegin(CardView card)
    {
        // The god says it himself, in the same place.
        Hud.HideHelp();
        StartRoutine(new SecondaryTargetRoutine().Execute(TutoData.Find(FirstWords.ChooseFriend)));
    }

    /// <summary>
    /// Judges the second target alone: it must be a cell with a creature or an area that isn't
    /// empty. False turns the choice down, and dragging stays enabled under the words so that the
    /// player can try again.
    /// </summary>
    private bool OnBeforeSecondaryTargetEnd(CardView card, CardTargetLocation target, CardTargetLocation second)
    {
        var board = ZepMain.Playground!.Board;
        if (second is CardTargetCell cell && (board.Summons.Any(s => s.Coords == cell.Coords) || ZepMain.BoardSynchronizedState!.GetAoeAt(cell.Coords) is { IsEmpty: false }))
            return true;
        Say(FirstWords.ChooseAgain, isComment: true, disableDragging: false);
        return false;
    }
}
