/*
 * Shows how turns begin and end, how simultaneous blows fall, and what happens to points,
 * reserves, dice, decks and hands. Where a script needs a place, CreateScriptContext picks a
 * figure, a cell or an avatar, and Execute reads that back with ContextOf. Several executors look
 * through GameEventLogicExecutor.Hierarchy for the events that this one triggered, or for the card
 * that led to it. The model is already ahead of what is seen, so amounts are mostly taken from the
 * event itself. FightStartedExecutor leaves the defender's running blow in BlowBack for others to
 * wait on.
 */
using com.corvane.zep.data;
using Corvane.ZEP.EvolutiveCards;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Values;
using static Corvane.ZEP.Fights.Executors.Shown;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;

namespace Corvane.ZEP.Fights.Executors;

// How turns go by, and what players get beside the board.

public sealed partial class TurnStartedExecutor
{
    /// <summary>
    /// Handlers are coroutines, and Execute yields on them, so a slow handler holds up the start of
    /// the turn or whatever follows it.
    /// </summary>
    public event Func<TurnStartedEvent, IEnumerator>? OnBeforeStart, OnAfterStart;

    protected override IEnumerator Execute(TurnStartedEvent evt, GameEvent? parent)
    {
        yield return Hook(OnBeforeStart, evt);
        var fighter = ZepMain.FightInfo!.GetFighter(evt.ConcernedFighter)!;
        var side = ZepMain.FightInfo.GetSide(fighter.Index);
        var screen = ZepMain.FrontGameUI!;
        screen.SetTurnStart(side);
        // The gain triggered by this turn start carries the value that belongs to this moment,
        // while fighter.ActionPoints may already include later events. The model's value is
        // therefore the second choice, and it is written for the rival alone; the player's own
        // points are set by FightSession when the turn's message arrives.
        if (GameEventLogicExecutor.Hierarchy.GetTriggeredEvents<ActionPointsGainedForTurnEvent>(evt).FirstOrDefault() is { } gain)
            yield return ShowRivalsPoints(fighter.Index, gain.Modif);
        else if (!side.IsMine())
            screen.SetActionPoint(side, fighter.ActionPoints); // as the turn's own word has told
        screen.StartTimer(evt.TurnDurationMs / 1000);
        // The player may act before the turn's feedback has finished, so cards are enabled and the
        // speed is brought back first. With 7 groups and 1 batch waiting, Tempo would run at 1 +
        // 0.08 * 3 + 0.2 = 1.44 times the usual speed.
        if (side.IsMine())
        {
            screen.SetPlayCardEnable(true);
            Tempo.Rest();
        }
        yield return screen.PlayTurnFeedback(side);
        ZepMain.Playground!.Board.ClearSummoningSickness(fighter);
        yield return Hook(OnAfterStart, evt);
    }
}

public sealed partial class ActionPointsLostExecutor
{
    /// <summary>
    /// Points lost, gained and used are shown alike, from the change that the event carries and not
    /// from the model.
    /// </summary>
    protected override IEnumerator Execute(ActionPointsLostEvent evt, GameEvent? parent) => ShowRivalsPoints(evt.ConcernedFighter, evt.Modif);
}

public sealed partial class ActionPointsGainedExecutor
{
    protected override IEnumerator Execute(ActionPointsGainedEvent evt, GameEvent? parent) => ShowRivalsPoints(evt.ConcernedFighter, evt.Modif);
}

public sealed partial class ActionPointsUsedExecutor
{
    protected override IEnumerator Execute(ActionPointsUsedEvent evt, GameEvent? parent) => ShowRivalsPoints(evt.ConcernedFighter, evt.Modif);
}

public sealed partial class TurnEndedExecutor
{
    public event Func<TurnEndedEvent, IEnumerator>? OnBeforeEnd, OnAfterEnd;

    protected override IEnumerator Execute(TurnEndedEvent evt, GameEvent? parent)
    {
        yield return Hook(OnBeforeEnd, evt);
        // Unlike at the start of a turn, an unknown fighter is tolerated here: the board is left
        // as it is and both hooks still run.
        if (ZepMain.FightInfo!.GetFighter(evt.ConcernedFighter) is { } fighter)
            ZepMain.Playground!.Board.ClearSummoningSickness(fighter);
        yield return Hook(OnAfterEnd, evt);
    }
}

public sealed partial class MovementPhaseEndedExecutor
{
    /// <summary>The server waits until both players have seen the creatures walk.</summary>
    protected override IEnumerator Execute(MovementPhaseEndedEvent evt, GameEvent? parent)
    {
        // The answer is sent when the show reaches this event, not when the message arrives. A
        // spectator is neither of the two players and sends nothing, and the pattern also fails if
        // there is no fight any more.
        if (ZepMain.FightInfo is { IsSpectator: false })
            ZepMain.Connection!.Write(new PlayerReadyCmd { Phase = PhaseDone.SummoningsMovement }, ZepServerConnection.GAME_SERVICE_ID);
        yield break;
    }
}

public sealed partial class FightStartedExecutor
{
    public event Func<FightStartedEvent, IEnumerator>? OnFightStart;

    /// <summary>
    /// This context has no object, since two figures take part; Execute makes one for each blow.
    /// </summary>
    protected override ScriptContext? CreateScriptContext(FightStartedEvent evt) => new(evt);

    /// <summary>Whoever is struck strikes back while the blow is still felt; his own attack waits for that.</summary>
    internal static Routine BlowBack { get; private set; }

    /// <summary>Blows that fall at the same time are seen together; all others are shown with their attacks.</summary>
    protected override IEnumerator Execute(FightStartedEvent evt, GameEvent? parent)
    {
        yield return Hook(OnFightStart, evt);
        if (!evt.SimultaneousAttacks)
            yield break;
        Routine first = default;
        // Cleared before the loop, because the loop sets it only if the defender has a blow to
        // show. Otherwise the routine of an earlier fight would stay here and be waited for.
        BlowBack = default;
        foreach (var attack in GameEventLogicExecutor.Hierarchy.GetTriggeredEvents<FightAttackEvent>(evt, a => a.Attacker == evt.Attacker || a.Attacker == evt.Defender))
        {
            // A fighter without a figure on the board can't be shown striking, but the other one's
            // blow is still played.
            if (On<FightObject>(evt, attack.Attacker) is not { } context)
                continue;
            GameEventLogicExecutor.ContextStack.Push(context, evt);
            // The blow is started and not yielded on, which lets both run at the same time.
            // Yielding here would show them one after the other.
            var blow = GameSingleton.Instance.Run(Play(Book.Get(FightObjectEventScript.SummonFightSimultaneous), context));
            if (attack.Attacker == evt.Attacker)
                first = blow;
            else
                BlowBack = blow;
        }
        // Only the attacker's blow is waited for. The defender's may still be running when this
        // ends, and stays within reach through BlowBack.
        yield return first;
    }
}

public sealed partial class ExternalScriptExecutor
{
    protected override ScriptContext? CreateScriptContext(ExternalScriptEvent evt) => new(evt);

    protected override IEnumerator Execute(ExternalScriptEvent evt, GameEvent? parent)
    {
        yield return Play(Book.Get(FightObjectEventScript.ExternalScript), ContextOf<ScriptContext>(evt));
        // The general script comes first, then the one for this kind of event. The second gets a
        // context made from the parent event, so it sees what caused this event and not the event
        // itself.
        yield return Play(Book.Get((ExternalScriptEnum)evt.EventTypeEnum), new ScriptContext(parent));
    }
}

public sealed partial class SeedReserveModifiedExecutor
{
    public event Func<SeedReserveModifiedEvent, IEnumerator>? OnAfterSeedReserveModified;

    protected override IEnumerator Execute(SeedReserveModifiedEvent evt, GameEvent? parent)
    {
        // Despite the hook's name, its handlers finish before the reserve on the screen changes.
        // The new number is the event's ValueAfter, and an unknown fighter is passed over.
        yield return Hook(OnAfterSeedReserveModified, evt);
        ZepMain.FightInfo!.GetFighter(evt.FightObject)?.UpdateSeedReserveUI(evt.Value.ValueAfter);
    }
}

public sealed partial class APReserveModifiedExecutor
{
    public event Func<APReserveModifiedEvent, IEnumerator>? OnAfterAPReserveModified;

    protected override IEnumerator Execute(APReserveModifiedEvent evt, GameEvent? parent)
    {
        // The order is the same as for seeds: handlers first, then the display.
        yield return Hook(OnAfterAPReserveModified, evt);
        ZepMain.FightInfo!.GetFighter(evt.FightObject)?.UpdateActionPointReserveUI(evt.Value.ValueAfter);
    }
}

public sealed partial class APReserveUsedExecutor
{
    /// <summary>Otherwise the rival seems to play more than he can pay for.</summary>
    protected override IEnumerator Execute(APReserveUsedEvent evt, GameEvent? parent)
    {
        var fight = ZepMain.FightInfo!;
        // The player is told how much the rival got out of his reserve, which is the difference in
        // the triggered gain: from 3 to 5 points the text says 2. Without such a gain, or on the
        // player's own side, nothing is told.
        if (!fight.GetSide(evt.FightObject).IsMine() && GameEventLogicExecutor.Hierarchy.GetTriggeredEvents<ActionPointsGainedEvent>(evt).FirstOrDefault() is { } gain)
            ZepMain.FrontGameUI!.Tell(GameSingleton.GetText("RESERVE_USED_OPPONENT", gain.Modif.ValueAfter - gain.Modif.ValueBefore));
        yield break;
    }
}

public sealed partial class SeedPlantedExecutor
{
    public event Func<SeedPlantedEvent, IEnumerator>? OnAfterSeedPlanted;

    protected override IEnumerator Execute(SeedPlantedEvent evt, GameEvent? parent)
    {
        // The display of the reserve is emptied after the handlers are done, so they can still
        // work with the old one in view.
        yield return Hook(OnAfterSeedPlanted, evt);
        ZepMain.FightInfo!.GetFighter(evt.FightObject)?.ResetSeedReserveUI();
    }
}

public sealed partial class ZubelReceivedExecutor
{
    protected override ScriptContext? CreateScriptContext(ZubelReceivedEvent evt) => evt.Triggerer is { } by ? On<FightObject>(evt, by) : null;

    /// <summary>
    /// An amount of 0 selects no script, and without a triggerer there is no context either.
    /// </summary>
    protected override IEnumerator Execute(ZubelReceivedEvent evt, GameEvent? parent)
        => Play(evt.Amount == 0 ? null : Book.Get(FightObjectEventEffect.ZubelGain), ContextOf<ScriptContextIsoObject>(evt));
}

public sealed partial class EvolutiveCardXpGainedExecutor
{
    protected override ScriptContext? CreateScriptContext(EvolutiveCardXpGainedEvent evt) => On<FightObject>(evt, evt.ConcernedFightObject);

    protected override IEnumerator Execute(EvolutiveCardXpGainedEvent evt, GameEvent? parent)
    {
        // The levels before and after the gain are compared, not counted, so a gain that crosses
        // two levels still shows one LevelUp. A gain of 0 selects no script at all.
        bool isNewLevel = EvolutiveCardsHelper.GetLevelAtXp(evt.XpBefore) != EvolutiveCardsHelper.GetLevelAtXp(evt.XpBefore + evt.XpGain);
        return Play(evt.XpGain == 0 ? null : Book.Get(isNewLevel ? FightObjectEventEffect.LevelUp : FightObjectEventEffect.XpGain),
            ContextOf<ScriptContextIsoObject>(evt));
    }
}

public sealed partial class DiceThrowExecutor
{
    protected override ScriptContext? CreateScriptContext(DiceThrowEvent evt)
    {
        // The place of a throw is sought in steps: the thrower's figure, then the cell where the
        // model has the thrower, then the target of the played card, then the middle of the board.
        // If no cell is found there, a context without an object remains, which is why Execute
        // asks for the general ScriptContext.
        var thrower = ZepMain.GetFightObject<FightObject>(evt.ConcernedFightObject);
        if (thrower != null)
            return new ScriptContextIsoObject(evt, thrower);
        var cell = ZepMain.Playground!.Board.GetBoardCell(ZepMain.BoardSynchronizedState!.Get(evt.ConcernedFightObject) is { } state ? state.Coords : PlaceOfCard(evt));
        return cell == null ? new ScriptContext(evt) : new ScriptContextIsoObject(evt, cell.IsoObject);
    }

    protected override IEnumerator Execute(DiceThrowEvent evt, GameEvent? parent)
    {
        // The script of a spell shows its own throw, if it has one.
        if (!evt.TriggeredByProperty && CardToBePlayedExecutor.HasOwnScript && IsRelatedToSpellCardPlayed(evt))
            return base.Execute(evt, parent);
        return Play((DiceThrowType)evt.ThrowType switch
        {
            DiceThrowType.Die6 => Book.Get(FightObjectEventScript.DiceRolled),
            DiceThrowType.Coin => Book.Get(FightObjectEventScript.DiceThrown),
            _ => null,
        }, ContextOf<ScriptContext>(evt));
    }

    /// <summary>Where a player's own throw is seen: on the card's target, or in the middle.</summary>
    private static Coords PlaceOfCard(DiceThrowEvent evt)
        => GameEventLogicExecutor.Hierarchy.GetParentEvent<CardToBePlayedEvent>(evt) is { } played
            && CardToBePlayedExecutor.PlaceOf(played.Location, ZepMain.FightInfo!.GetSide(played.ConcernedFighter)) is { } target ? new((int)target.X, (int)target.Y)
                : new(BoardHelper.COLUMNS / 2 - 1, BoardHelper.GetCenterRow(ZepMain.BoardSynchronizedState!.BlockedRows));

    /// <summary>
    /// A throw belongs to the spell if the card played above it is a spell and the throw names
    /// either no card or that very card. A throw that another card makes in answer to the spell
    /// fails the last test and is shown with its own dice.
    /// </summary>
    private static bool IsRelatedToSpellCardPlayed(DiceThrowEvent evt)
        => GameEventLogicExecutor.Hierarchy.GetParentEvent<CardToBePlayedEvent>(evt) is { } played
            && ZepMain.FindCardData(played.TradingCardId) is SpellCardData
            && (evt.RelatedCardInstance is not { } card || card == played.Card);
}

public sealed partial class NoMoreCardToDrawExecutor
{
    /// <summary>
    /// An empty deck concerns a player and not an object on the board, so the script is placed at
    /// his avatar.
    /// </summary>
    protected override ScriptContext? CreateScriptContext(NoMoreCardToDrawEvent evt)
        => new ScriptContextGodView(evt, ZepMain.FrontGameUI!.GetAvatar(evt.ConcernedPlayer));

    protected override IEnumerator Execute(NoMoreCardToDrawEvent evt, GameEvent? parent)
    {
        var fight = ZepMain.FightInfo!;
        // This method isn't an iterator: the text is told as soon as Execute is called, before the
        // returned script takes its first step. Adding a yield here would delay the text until the
        // routine runs.
        ZepMain.FrontGameUI!.Tell(GameSingleton.GetText("DECK_LAST_TURN", fight.GetSide(evt.ConcernedPlayer).IsMine() ? fight.Nickname : fight.OpponentNickname));
        return Play(Book.Get(FightObjectEventScript.NoMoreCardToDraw), ContextOf<ScriptContextGodView>(evt));
    }
}

public sealed partial class BanishedCardEventExecutor
{
    protected override ScriptContext? CreateScriptContext(BanishedCardEventEvent evt)
        => new ScriptContextGodView(evt, ZepMain.FrontGameUI!.GetAvatar(evt.ConcernedFighter));

    protected override IEnumerator Execute(BanishedCardEventEvent evt, GameEvent? parent)
        => Play(Book.Get(FightObjectEventScript.CardBanished), ContextOf<ScriptContextGodView>(evt));
}

public sealed partial class HandFullExecutor
{
    protected override IEnumerator Execute(HandFullEvent evt, GameEvent? parent)
    {
        bool isMine = ZepMain.FightInfo!.GetSide(evt.ConcernedPlayer).IsMine();
        // A creature that goes home was seen a moment ago, and must not seem to vanish.
        var creature = GameEventLogicExecutor.Hierarchy.GetTriggeredEvents<CardMovedEvent>(evt, static m => (CardLocation)m.CardLocationFrom == CardLocation.Playground).FirstOrDefault();
        // A creature sent back from the playground is named to the player whichever side it
        // belongs to, with a text for each side. In other cases, or if the card can't be found,
        // the general text appears for the player's own hand, and a full hand of the rival passes
        // without a word.
        if (creature != null && ZepMain.FindTradingCard(creature.TradingCard) is var card && card != null)
            ZepMain.FrontGameUI!.Tell(GameSingleton.GetText(isMine ? "CREATURE_FINDS_NO_ROOM" : "CARD_LIMIT_OPPONENT", card.CardDataAsset.DisplayName));
        else if (isMine)
            ZepMain.FrontGameUI!.Tell(GameSingleton.GetText(i18nTextKey.CARD_LIMIT_IN_HAND));
        yield break;
    }
}
