/*
 * Puts the hooks of TutoManager around the ordinary flow of a fight. The first frame handles what
 * the server reports: it holds turns back until earlier events have been executed, and runs the
 * script's routines before and after the base handling. The second handles the player's own input
 * and asks the script whether a turn may end or a dropped card must come back. Hooks may be null,
 * and each call site settles what that means.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Network;
using TooltipUISide = Corvane.ZEP.CardViews.TooltipFactory.TooltipUISide;

namespace Corvane.ZEP.Tutorials;

/// <summary>Turns of a lesson begin and end only when all before has been seen, and when its script has had its say.</summary>
public sealed class TutoFightFrame(IStrell1LikeConnection connection, FightStateMachine machine) : FightFrame(connection, machine)
{
    protected override IEnumerator PlaceRelics()
    {
        yield return TutoManager.Ask(TutoManager.OnBeforePrepareOvrin);
        yield return base.PlaceRelics();
        yield return TutoManager.Ask(TutoManager.OnAfterPrepareOvrin);
    }

    protected override IEnumerator OnStartOfTurn(StartOfTurnEvent message)
    {
        // Earlier events finish first, so the turn is neither announced nor explained while they
        // are still being shown.
        yield return GameEventLogicExecutor.EndOfAll;
        if (ZepMain.FrontGameUI != null && ZepMain.FightInfo is { } fight)
            ZepMain.FrontGameUI.AnnounceTurn(fight.GetSide(message.PlayerIndex));
        // Routine.Safe wraps the script's routine, as TutoManager.Ask does for hooks without an
        // argument; the base handling below starts only when it has ended.
        if (TutoManager.OnBeforeStartOfTurn is { } before)
            yield return Routine.Safe(before(message));
        yield return base.OnStartOfTurn(message);
        if (TutoManager.OnAfterStartOfTurn is { } after)
            yield return Routine.Safe(after(message));
    }

    protected override IEnumerator OnEndOfTurn(EndOfTurnEvent message)
    {
        yield return GameEventLogicExecutor.EndOfAll;
        yield return base.OnEndOfTurn(message);
    }
}

/// <summary>What the player does in a turn of a lesson, as far as its script lets him.</summary>
public sealed class TutoMyTurnFrame(IStrell1LikeConnection connection) : MyTurnFrame(connection)
{
    public override bool ActiveEndOfTurn => TutoManager.ActiveEndTurnButton;

    public override void EndOfTurnClick()
    {
        // A missing hook gives null, which isn't true, so the click does nothing unless a script
        // answers true.
        if (TutoManager.OnEndTurnClick?.Invoke() == true)
            base.EndOfTurnClick();
    }

    protected override void OnCardDragEnd(CardView card, Vector3 position, CardPlayingState state)
    {
        // Here a missing hook means the opposite of a lock: the card goes on to the base handling.
        // When locked, IsBeingPlayed is reset, because HasPlayableCardsInHand counts a card in
        // that state as playable.
        if (TutoManager.LockOnCardDragEnd?.Invoke(card) == true)
            card.IsBeingPlayed = false;
        else
            base.OnCardDragEnd(card, position, state);
    }

    protected override void OnCardDragError(CardView card, bool isDragEnabled)
    {
        if (!TutoManager.IsInDialog)
            base.OnCardDragError(card, isDragEnabled);
    }

    protected override bool IsSecondaryTargetOptionnal(CardData card) => base.IsSecondaryTargetOptionnal(card) && !TutoManager.ForceSecondaryTarget;

    /// <summary>Where somebody still seems to stand, that is said.</summary>
    protected override void PlayCardError(CardView card, Fighter fighter, CardTargetLocation? location, CardTargetLocation? secondaryLocation)
    {
        // The synchronized state may already count a cell as empty while a summon's view still has
        // its coordinates. Only then, and only for a summon card, is that view found; in other
        // cases this is null and the ordinary error is shown.
        var there = location is CardTargetCell { IsPlayable: true } cell && card.TradingCard!.CardType == CardType.Summon
            && ZepMain.BoardSynchronizedState!.GetEmptyAlliedSpawnCellLocations(initial: false).Contains(cell)
            ? ZepMain.Playground!.Board.Summons.FirstOrDefault(s => s.Coords == cell.Coords) : null;
        if (there == null)
        {
            base.PlayCardError(card, fighter, location, secondaryLocation);
            return;
        }
        GameSingleton.Instance.Run(new TooltipRoutine().Execute(GameSingleton.GetText(i18nTextKey.TUTO_BUSY_SPAWN), there, TooltipUISide.Top,
            TutoManager.TOOLTIP_DURATION, true));
    }
}
