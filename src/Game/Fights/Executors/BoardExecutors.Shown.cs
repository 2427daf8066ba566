/*
 * Shows board events on the screen, one executor for each kind of event. CreateScriptContext wraps
 * the cell or view that an event is about, and Execute fetches that context by the event and hands
 * it to a script from the Book. Execute is a coroutine, so what it yields is waited for, and
 * statements behind a script see what the script left. Several executors rely on this: they look
 * up views that the script has just made, or put place, life and board right afterwards. The
 * parent event often decides which script is played, as in fights and transformations.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Effects;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Values;
using static Corvane.ZEP.Fights.Executors.Shown;

namespace Corvane.ZEP.Fights.Executors;

// How what comes onto the board, moves there and leaves it is seen. Scripts make and remove the views.

public sealed partial class NewSummonExecutor
{
    /// <summary>For lessons, like the others of its kind.</summary>
    public event Func<NewSummonEvent, IEnumerator>? OnBeforeSummon, OnAfterSummon;

    /// <summary>
    /// The context holds a cell and not a view, because the summon has no view until the spawn
    /// script has made it.
    /// </summary>
    protected override ScriptContext? CreateScriptContext(NewSummonEvent evt) => new ScriptContextTargetCell(evt, Places.Of(evt.Where));

    protected override IEnumerator Execute(NewSummonEvent evt, GameEvent? parent)
    {
        yield return Hook(OnBeforeSummon, evt);
        // A summon that comes out of a transformation is told by its parent event; the summon's
        // own event is not asked.
        var spawn = parent is FightObjectTransformedEvent ? FightObjectEventScript.SummonTransformed : FightObjectEventScript.SummonSpawn;
        yield return Play(Book.Get(spawn), ContextOf<ScriptContextTargetCell>(evt));
        var card = ZepMain.FindTradingCard(evt.TradingCardId);
        // This has to stay behind the spawn script: looked up earlier, the view would not be there
        // yet and the appearance effect would be skipped.
        var summon = ZepMain.GetFightObject<SummonController>(evt.ConcernedFightObject);
        if (card != null && card.CardDataAsset.Capacities.Contains(CardCapacity.Appearance) && summon != null)
        {
            // The event's first context knows only the cell, but this effect plays on the summon
            // itself, so a second context is pushed for the same event.
            var context = new ScriptContextIsoObject(evt, summon);
            GameEventLogicExecutor.ContextStack.Push(context, evt);
            yield return Play(Book.Get(FightObjectEventEffect.Appearance), context);
        }
        yield return Hook(OnAfterSummon, evt);
    }
}

public sealed partial class NewAOEExecutor
{
    public event Func<NewAOEEvent, IEnumerator>? OnBeforeAOE, OnAfterAOE;

    protected override ScriptContext? CreateScriptContext(NewAOEEvent evt) => new ScriptContextTargetCell(evt, Places.Of(evt.Where));

    protected override IEnumerator Execute(NewAOEEvent evt, GameEvent? parent)
    {
        yield return Hook(OnBeforeAOE, evt);
        // A hidden trap of the opponent lies there as any trap.
        evt.TradingCardId = DisplayedCards.GetTradingCardIdToDisplay(ZepMain.FightInfo!.GetSide(evt.OwnerFighter), evt.TradingCardId);
        // The id was replaced in the event itself, so the script and OnAfterAOE find the card to
        // display, while OnBeforeAOE was still called with the id as it came.
        yield return Play(Book.Get(FightObjectEventScript.AoeSpawn), ContextOf<ScriptContextTargetCell>(evt));
        yield return Hook(OnAfterAOE, evt);
    }
}

public sealed partial class AOEActivatedExecutor
{
    protected override ScriptContext? CreateScriptContext(AOEActivatedEvent evt) => On<AoeController>(evt, evt.ConcernedFightObject);

    protected override IEnumerator Execute(AOEActivatedEvent evt, GameEvent? parent)
        => Play(Book.Get(FightObjectEventScript.AoeActivated), ContextOf<ScriptContextIsoObject>(evt));
}

public sealed partial class FightObjectMovedExecutor
{
    public event Func<FightObjectMovedEvent, IEnumerator>? OnBeforeMove, OnAfterMove;

    /// <summary>
    /// Null when the object has no view; Execute then leaves at once, and neither hook is called.
    /// </summary>
    protected override ScriptContext? CreateScriptContext(FightObjectMovedEvent evt)
        => On<FightObject>(evt, evt.ConcernedFightObject) is { } found ? new ScriptContextIsoObjectMovement(evt, found.IsoObject, Places.Of(evt.To)) : null;

    protected override IEnumerator Execute(FightObjectMovedEvent evt, GameEvent? parent)
    {
        if (ContextOf<ScriptContextIsoObjectMovement>(evt) is not { } context)
            yield break;
        yield return Hook(OnBeforeMove, evt);
        // The script decides and not the type: a missing type or one that ScriptOf does not list
        // also falls to Move, and so clears the board too. Charge, teleport, slide and rally leave
        // it as it is.
        if (ScriptOf(evt.MoveType) == FightObjectEventScript.Move)
            ClearBoard();
        // The script starts from the cell the event names, wherever the view stood before.
        context.IsoObject.LocalIsoPosition = Places.Of(evt.From);
        // Without a script the object simply jumps, since Arrive sets the target place anyway.
        if (Book.Get(ScriptOf(evt.MoveType)) is var script && script != null)
            yield return Play(script, context);
        Arrive(context.IsoObject, Places.Of(evt.To));
        yield return Hook(OnAfterMove, evt);
    }

    private static FightObjectEventScript ScriptOf(MovementType? type) => type switch
    {
        MovementType.Run => FightObjectEventScript.Charge,
        MovementType.Teleport => FightObjectEventScript.Teleport,
        MovementType.Slide => FightObjectEventScript.Slide,
        MovementType.Rally => FightObjectEventScript.Rally,
        _ => FightObjectEventScript.Move,
    };

    /// <summary>Whatever became of the script, it stands where it belongs.</summary>
    private static void Arrive(IsoObject moved, Vector3 place)
    {
        // A view that is gone is left alone, and so is one that the script brought exactly to its
        // place. In that second case the container cell is not updated here either; that happens
        // only when the place had to be corrected.
        if (moved == null || moved.LocalIsoPosition == place)
            return;
        moved.LocalIsoPosition = place;
        // Only board objects are entered in a cell, and the update must follow the new position
        // set above.
        if (moved.Is(out BoardObject? o))
            ZepMain.Playground!.Board.UpdateContainerCell(o);
    }
}

public sealed partial class FightObjectRemovedExecutor
{
    public event Func<FightObjectRemovedEvent, IEnumerator>? OnBeforeObjectRemoved, OnAfterObjectRemoved;

    protected override ScriptContext? CreateScriptContext(FightObjectRemovedEvent evt) => On<FightObject>(evt, evt.ConcernedFightObject);

    /// <summary>
    /// Summons and areas play their script first, then leave the board, and only then is the view
    /// destroyed, as the script still needs it. A relic is not taken off the board here: it is
    /// marked dead before its script and stays among the board's relics.
    /// </summary>
    protected override IEnumerator Execute(FightObjectRemovedEvent evt, GameEvent? parent)
    {
        if (ContextOf<ScriptContextIsoObject>(evt) is not { } context)
            yield break;
        yield return Hook(OnBeforeObjectRemoved, evt);
        var board = ZepMain.Playground!.Board;
        if (context.IsoObject.Is(out SummonController? summon))
        {
            var tooltips = ZepMain.MatchTooltipFactory;
            if (tooltips != null)
                tooltips.DisableSummonHighlight(summon);
            yield return Play(Book.Get(ScriptOfSummon(evt, parent)), context);
            // Asked after the script and before the summon is taken away. FrontGameUI is needed
            // only if the answer is yes.
            if (IsFelledByMine(evt))
                ZepMain.FrontGameUI!.ExplainBlow();
            board.RemoveSummon(summon);
            Destroy(summon);
        }
        else if (context.IsoObject.Is(out AoeController? area))
        {
            // Being killed goes before a transformation: an area killed under a
            // FightObjectTransformedEvent still plays AoeDestroyed. Without either it counts as
            // recalled.
            yield return Play(Book.Get(evt.Killed ? FightObjectEventScript.AoeDestroyed
                : parent is FightObjectTransformedEvent ? FightObjectEventScript.AoeTransforming : FightObjectEventScript.AoeRecalled), context);
            board.RemoveAoe(area);
            Destroy(area);
        }
        else if (context.IsoObject.Is(out OvrinView? relic))
        {
            (relic.Life, relic.IsDead) = (0, true);
            // Servers may tell its kind only behind its fall.
            if (ZepMain.BoardSynchronizedState!.Get<OvrinSynchronizedState>(evt.ConcernedFightObject) is { Revealed: true } known && relic.Type != known.Type)
                relic.Type = known.Type;
            // This relic is already marked dead and its kind corrected, so the count covers only
            // what is left. With three real relics, the first fall leaves 2 and says nothing, the
            // second leaves 1 and gives the message, the third leaves 0 and is silent again. Fakes
            // neither count nor trigger it.
            if (relic.IsMine && relic.Type != OvrinType.Fake && !ZepMain.FightInfo!.IsSpectator
                && board.Ovrins.Count(static o => o.IsMine && !o.IsDead && o.Type != OvrinType.Fake) == 1)
                ZepMain.FrontGameUI!.Tell(GameSingleton.GetText("OVRIN_LAST_ONE"));
            GodGestures.Tremble(relic.FightSide);
            GodGestures.Swell(relic.FightSide.Swap());
            // Uses the kind as corrected above; with the old one, a fake could fall with the
            // script of a real relic.
            yield return Play(Book.Get(relic.Type == OvrinType.Fake ? FightObjectEventScript.OvrinFakeDestroyed : FightObjectEventScript.OvrinDestroyed), context);
            // Nothing when the script has done it.
            relic.InstantiateDestroyedFx();
        }
        yield return Hook(OnAfterObjectRemoved, evt);
    }

    /// <summary>
    /// The order of the cases matters. A Drevver taken by its transformation plays its own script
    /// even if the event says killed, and killed goes before transforming. SummonTransforming also
    /// needs the parent to concern this very object: a summon removed because another one
    /// transforms is recalled.
    /// </summary>
    private static FightObjectEventScript ScriptOfSummon(FightObjectRemovedEvent evt, GameEvent? parent) => parent switch
    {
        DrevragerTransformationEvent t when t.Drevver == evt.ConcernedFightObject => FightObjectEventScript.DrevragerRecallDrevver,
        _ when evt.Killed => FightObjectEventScript.SummonDestroyed,
        FightObjectTransformedEvent t when t.ConcernedFightObject == evt.ConcernedFightObject => FightObjectEventScript.SummonTransforming,
        _ => FightObjectEventScript.SummonRecalled,
    };

    /// <summary>By a creature of the player on its way, which was struck back and is still there.</summary>
    private static bool IsFelledByMine(FightObjectRemovedEvent evt)
    {
        var hierarchy = GameEventLogicExecutor.Hierarchy;
        // True only if the removed one was the defender of a fight with simultaneous attacks, the
        // attacker is a summon of the player that still has a view, and nothing the fight
        // triggered, at whatever depth, removes that attacker. If both fall in the same fight, the
        // answer is no.
        return evt.Killed && hierarchy.GetParentEvent<FightStartedEvent>(evt) is { SimultaneousAttacks: true } blow && evt.ConcernedFightObject == blow.Defender
            && ZepMain.GetFightObject<SummonController>(blow.Attacker) is var winner && winner != null && winner.IsMine
            && !hierarchy.GetTriggeredEventsRecursive<FightObjectRemovedEvent>(blow).Any(e => e.ConcernedFightObject == blow.Attacker);
    }

    /// <summary>A script that failed may have left it there.</summary>
    private static void Destroy(FightObject removed)
    {
        if (removed != null)
            removed.SceneObject.Destroy();
    }
}

public sealed partial class SummoningChangedTeamExecutor
{
    protected override ScriptContext? CreateScriptContext(SummoningChangedTeamEvent evt) => On<SummonController>(evt, evt.ConcernedFightObject);

    protected override IEnumerator Execute(SummoningChangedTeamEvent evt, GameEvent? parent) => SetTeam(evt);

    /// <summary>
    /// Ends like Execute with the summon on the side of NewOwnerFighter; it does not go back to the
    /// former owner.
    /// </summary>
    protected override IEnumerator Stop(SummoningChangedTeamEvent evt, GameEvent? parent) => SetTeam(evt);

    private static IEnumerator SetTeam(SummoningChangedTeamEvent evt)
    {
        var summon = ZepMain.GetFightObject<SummonController>(evt.ConcernedFightObject);
        if (summon == null)
            yield break;
        var board = ZepMain.Playground!.Board;
        bool isMine = ZepMain.FightInfo!.GetSide(evt.NewOwnerFighter).IsMine();
        // Whoever strikes relics from his cell stands raised.
        if (summon.Parent is var cell && cell != null)
        {
            // summon.IsMine still tells the old side here, which is why ChangeTeam comes last;
            // called earlier, both tests would ask for the same column. A summon in the old side's
            // front column is lowered, one in the new side's is raised, and elsewhere the cell
            // stays as it is.
            if (summon.Coords.x == BoardHelper.GetInFrontOfOvrinColumn(summon.IsMine))
                board.HideOvrinAttacker(cell);
            else if (summon.Coords.x == BoardHelper.GetInFrontOfOvrinColumn(isMine))
                board.ShowOvrinAttacker(cell);
        }
        summon.ChangeTeam(isMine);
    }
}

public sealed partial class FightAttackExecutor
{
    protected override ScriptContext? CreateScriptContext(FightAttackEvent evt) => On<FightObject>(evt, evt.Attacker);

    protected override IEnumerator Execute(FightAttackEvent evt, GameEvent? parent)
    {
        if (ContextOf<ScriptContextIsoObject>(evt) is not { } context)
            yield break;
        ClearBoard();
        // Those who strike at the same time are shown with their fight.
        bool strikesBack = false;
        // If A attacks B and both strike at once, two of these events share the fight as parent.
        // For A's blow nothing is played here, and strikesBack stays false. For B's blow the
        // single = sets strikesBack to true on purpose, and BlowBack is waited for. Any other
        // parent, or none, plays the single attack.
        if (parent is not FightStartedEvent { SimultaneousAttacks: true } fight)
            yield return Play(Book.Get(FightObjectEventScript.SummonFightSingle), context);
        else if (strikesBack = evt.Attacker == fight.Defender)
            yield return FightStartedExecutor.BlowBack;
        var defender = ZepMain.GetFightObject<FightObject>(evt.Defender);
        // Only damage that this attack triggered on its own defender counts. Without it there is
        // no hit to show.
        var damage = GameEventLogicExecutor.Hierarchy.GetTriggeredEvents<DamageEvent>(evt, d => d.ConcernedFightObject == evt.Defender).FirstOrDefault();
        if (defender == null || damage == null)
            yield break;
        // The routine is kept and not yielded yet, because the branch below decides whether the
        // executor waits for it. Its context comes from the damage, not from the attack.
        var hit = Play(Book.Get(defender.Is(out OvrinView? _) ? FightObjectEventScript.OvrinHit : FightObjectEventScript.SummonHit), DamageExecutor.ContextFor(damage));
        // The fight takes no longer for it: what it did is felt while the numbers count.
        if (strikesBack)
            GameSingleton.Instance.Run(hit);
        else
            yield return hit;
    }
}

public sealed partial class OvrinRevealedExecutor
{
    protected override ScriptContext? CreateScriptContext(OvrinRevealedEvent evt) => On<OvrinView>(evt, evt.ConcernedFightObject);

    protected override IEnumerator Execute(OvrinRevealedEvent evt, GameEvent? parent)
    {
        if (ContextOf<ScriptContextIsoObject>(evt) is { } context && context.IsoObject.Is(out OvrinView? relic))
            yield return Reveal(relic, (OvrinType)evt.OvrinType, context);
    }

    /// <summary>Turns a relic round without an event, as lessons do.</summary>
    public static IEnumerator RevealOvrin(OvrinView relic, OvrinType type) => Reveal(relic, type, new(null, relic));

    private static IEnumerator Reveal(OvrinView relic, OvrinType type, ScriptContextIsoObject context)
    {
        // Set before the check, so a dead or already revealed relic still learns its kind, only
        // without a script.
        relic.Type = type;
        if (relic.Life < 1 || relic.Revealed)
            yield break;
        yield return Play(Book.Get(FightObjectEventScript.OvrinRevealed), context);
        // Changes only when the script is over, so during the turning the relic still counts as
        // hidden.
        relic.Revealed = true;
    }
}

public sealed partial class OvrinHiddenExecutor
{
    protected override ScriptContext? CreateScriptContext(OvrinHiddenEvent evt) => On<OvrinView>(evt, evt.ConcernedFightObject);

    protected override IEnumerator Execute(OvrinHiddenEvent evt, GameEvent? parent)
    {
        // The reverse of Reveal: dead relics and those already hidden are passed over. The relic
        // keeps its Type.
        if (ContextOf<ScriptContextIsoObject>(evt) is not { } context || !context.IsoObject.Is(out OvrinView? relic) || relic.Life < 1 || !relic.Revealed)
            yield break;
        yield return Play(Book.Get(FightObjectEventScript.OvrinHidden), context);
        relic.Revealed = false;
    }
}

public sealed partial class BlockedOvrinExecutor
{
    protected override ScriptContext? CreateScriptContext(BlockedOvrinEvent evt) => new(evt);

    protected override IEnumerator Execute(BlockedOvrinEvent evt, GameEvent? parent)
    {
        yield return Play(Book.Get(FightObjectEventScript.BlockedOvrin), ContextOf<ScriptContext>(evt));
        // Looked up only now, so a relic that the script has already removed is not taken off the
        // board a second time.
        if (ZepMain.GetFightObject<OvrinView>(evt.ConcernedFightObject) is var relic && relic != null)
            ZepMain.Playground!.Board.RemoveOvrin(relic);
    }
}

public sealed partial class UnblockedOvrinExecutor
{
    /// <summary>
    /// The relic rises with the base life and no boost; Execute corrects the life afterwards. If
    /// the synchronized state does not know the object, it counts as the opponent's.
    /// </summary>
    protected override ScriptContext? CreateScriptContext(UnblockedOvrinEvent evt) => new ScriptContextOvrinSpawn(evt, evt.ConcernedFightObject,
        (OvrinType)evt.OvrinType, new(evt.Column, evt.Row, 0), ZepMain.BoardSynchronizedState!.Get(evt.ConcernedFightObject)?.IsMine == true,
        ZepMain.FightInfo!.FightConfig.OvrinBaseLife, damageBoost: 0);

    protected override IEnumerator Execute(UnblockedOvrinEvent evt, GameEvent? parent)
    {
        // A relic that still has a view is not spawned again, but its state is set below all the
        // same.
        if (ZepMain.GetFightObject<OvrinView>(evt.ConcernedFightObject) == null)
            yield return Play(Book.Get(FightObjectEventScript.OvrinSpawn), ContextOf<ScriptContextOvrinSpawn>(evt));
        // Looked up again because the script may just have made it.
        var relic = ZepMain.GetFightObject<OvrinView>(evt.ConcernedFightObject);
        if (relic == null)
            yield break;
        // It rose as a new one; what had happened to it before still holds.
        relic.Revealed = ZepMain.BoardSynchronizedState!.Get<OvrinSynchronizedState>(evt.ConcernedFightObject)?.Revealed == true;
        // Replaces the base life from the context: with a base of 20 and an evt.Life of 7, the
        // relic ends at 7.
        relic.Life = evt.Life;
    }
}

public sealed partial class BlockedRowExecutor
{
    protected override ScriptContext? CreateScriptContext(BlockedRowEvent evt) => new(evt);

    protected override IEnumerator Execute(BlockedRowEvent evt, GameEvent? parent)
        => Play(Book.Get(FightObjectEventScript.BlockedRow), ContextOf<ScriptContext>(evt));
}

public sealed partial class UnblockedRowExecutor
{
    protected override ScriptContext? CreateScriptContext(UnblockedRowEvent evt) => new(evt);

    protected override IEnumerator Execute(UnblockedRowEvent evt, GameEvent? parent)
        => Play(Book.Get(FightObjectEventScript.UnblockedRow), ContextOf<ScriptContext>(evt));
}

public sealed partial class SpawnAreaExpandedExecutor
{
    public event Func<SpawnAreaExpandedEvent, IEnumerator>? OnBeforeExpand, OnAfterExpand;

    protected override IEnumerator Execute(SpawnAreaExpandedEvent evt, GameEvent? parent)
    {
        yield return Hook(OnBeforeExpand, evt);
        // ValueAfter is the resulting value and not the difference. For an unknown player nothing
        // expands, but both hooks still run.
        if (ZepMain.FightInfo!.GetFighter(evt.ConcernedPlayer) is { } fighter)
            ZepMain.Playground!.ExpandSpawnArea(fighter, evt.Modif.ValueAfter);
        yield return Hook(OnAfterExpand, evt);
    }
}

public sealed partial class FightObjectTransformedExecutor
{
    /// <summary>
    /// NewSummonExecutor and FightObjectRemovedExecutor recognise this event as the parent of
    /// theirs and choose the transformation scripts by it.
    /// </summary>
    protected override ScriptContext? CreateScriptContext(FightObjectTransformedEvent evt) => On<FightObject>(evt, evt.ConcernedFightObject);
}

public sealed partial class DrevragerTransformationExecutor
{
    /// <summary>
    /// Needs both views; if either is missing there is no context at all.
    /// </summary>
    protected override ScriptContext? CreateScriptContext(DrevragerTransformationEvent evt)
        => On<FightObject>(evt, evt.ConcernedFightObject) is { } from && On<FightObject>(evt, evt.Drevver) is { } to
            ? new ScriptContextDrevrager(evt, from.IsoObject, to.IsoObject) : null;
}

public sealed partial class SkellishShotExecutor
{
    protected override ScriptContext? CreateScriptContext(SkellishShotEvent evt) => On<FightObject>(evt, evt.Skellish);

    protected override IEnumerator Execute(SkellishShotEvent evt, GameEvent? parent)
        => Play(Book.Get(FightObjectEventScript.SkellishShot), ContextOf<ScriptContextIsoObject>(evt));
}

public sealed partial class RalliedExecutor
{
    /// <summary>
    /// A rally that nothing triggered has no object to play on, and so no context.
    /// </summary>
    protected override ScriptContext? CreateScriptContext(RalliedEvent evt) => evt.Triggerer is { } by ? On<FightObject>(evt, by) : null;
}

public sealed partial class AddSummoningSicknessExecutor
{
    protected override ScriptContext? CreateScriptContext(AddSummoningSicknessEvent evt) => On<FightObject>(evt, evt.ConcernedFightObject);

    protected override IEnumerator Execute(AddSummoningSicknessEvent evt, GameEvent? parent) => Set(evt, true);

    /// <summary>
    /// Stop takes back what Execute set, so the sickness lasts from one to the other.
    /// </summary>
    protected override IEnumerator Stop(AddSummoningSicknessEvent evt, GameEvent? parent) => Set(evt, false);

    private static IEnumerator Set(AddSummoningSicknessEvent evt, bool isSick)
    {
        var summon = ZepMain.GetFightObject<SummonController>(evt.ConcernedFightObject);
        if (summon != null)
            summon.HasSummoningSickness = isSick;
        // Nothing is waited for, but a yield is what makes this method an iterator. Its body runs
        // when the routine is advanced, not when Set is called.
        yield break;
    }
}

public sealed partial class LastOvrinDestroyedExecutor
{
    // The relic's script waits for it.
    protected override ScriptContext? CreateScriptContext(LastOvrinDestroyedEvent evt) => new(evt);
}

internal static class Places
{
    /// <summary>
    /// Column becomes x and row becomes y, with z at 0: cell (3, 2) gives (3, 2, 0). Arrive
    /// compares positions with this exact value, so every place on the board should be made here.
    /// </summary>
    public static Vector3 Of(Coords cell) => new(cell.x, cell.y, 0);
}
