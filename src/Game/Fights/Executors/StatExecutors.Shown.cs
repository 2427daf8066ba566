/*
 * Shows on the board and in the hand what changed in numbers and marks. CreateScriptContext finds
 * the view when an event's turn comes, and Execute or Stop later fetches that context with
 * ContextOf to play a sign, count a number or set a mark. Where no context could be made, Count
 * and Play end at once, so an event without a view holds nothing up. Numbers with a simple before
 * and after go through Shown.Count, whose ended flag tells the end of an effect from its start.
 * PlayerDamagesBoostExecutor also changes the model here, in its immediate methods.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;
using static Corvane.ZEP.Fights.Executors.Shown;

namespace Corvane.ZEP.Fights.Executors;

// How changed numbers and marks are seen. The views follow the value that holds after the event.

public sealed partial class AttackGainedExecutor
{
    /// <summary>
    /// Null as long as nobody has subscribed; Hook then goes on without waiting a frame.
    /// </summary>
    public event Func<AttackGainedEvent, IEnumerator>? OnBeforeAttackGain, OnAfterAttackGain;

    /// <summary>
    /// On logs a warning and gives null if no such view is found, and Count then shows nothing.
    /// </summary>
    protected override ScriptContext? CreateScriptContext(AttackGainedEvent evt) => On<WithAttack>(evt, evt.ConcernedFightObject);

    protected override IEnumerator Execute(AttackGainedEvent evt, GameEvent? parent)
    {
        // Each step is waited for before the next begins. The hooks run even when Show has nothing
        // to count.
        yield return Hook(OnBeforeAttackGain, evt);
        yield return Show(evt, ended: false);
        yield return Hook(OnAfterAttackGain, evt);
    }

    /// <summary>
    /// No hooks here. With ended set, counting starts from the number on the view: if it shows 5
    /// and the event ends at 3, AttackMalus plays and 5 counts down to 3, whatever ValueBefore
    /// says.
    /// </summary>
    protected override IEnumerator Stop(AttackGainedEvent evt, GameEvent? parent) => Show(evt, ended: true);

    /// <summary>
    /// From 2 to 5 the bonus sign plays first and AnimateAttack(5) follows. Equal numbers give
    /// neither sign nor animation.
    /// </summary>
    private static IEnumerator Show(AttackGainedEvent evt, bool ended)
        => Count<WithAttack>(evt, evt.Value, ended, v => v.Attack, (v, to) => v.AnimateAttack(to), FightObjectEventEffect.AttackBonus, FightObjectEventEffect.AttackMalus);
}

public sealed partial class ArmorGainedExecutor
{
    protected override ScriptContext? CreateScriptContext(ArmorGainedEvent evt) => On<WithArmor>(evt, evt.ConcernedFightObject);
    protected override IEnumerator Execute(ArmorGainedEvent evt, GameEvent? parent) => Show(evt, ended: false);
    protected override IEnumerator Stop(ArmorGainedEvent evt, GameEvent? parent) => Show(evt, ended: true);

    /// <summary>
    /// Works as for attack, with the armor number of the view as the start when an effect ends.
    /// </summary>
    private static IEnumerator Show(ArmorGainedEvent evt, bool ended)
        => Count<WithArmor>(evt, evt.Value, ended, v => v.Armor, (v, to) => v.AnimateArmor(to), FightObjectEventEffect.ArmorBonus, FightObjectEventEffect.ArmorMalus);
}

public sealed partial class LifeHealedExecutor
{
    protected override ScriptContext? CreateScriptContext(LifeHealedEvent evt) => On<WithLife>(evt, evt.ConcernedFightObject);
    /// <summary>
    /// Both signs are Heal, so the direction of the change doesn't matter, but an unchanged life
    /// still shows nothing.
    /// </summary>
    protected override IEnumerator Execute(LifeHealedEvent evt, GameEvent? parent) 
        => Count<WithLife>(evt, evt.Value, ended: false, v => v.Life, (v, to) => v.AnimateLife(to), FightObjectEventEffect.Heal, FightObjectEventEffect.Heal);
}

public sealed partial class MovementPointBoostExecutor
{
    protected override ScriptContext? CreateScriptContext(MovementPointBoostEvent evt) => On<SummonController>(evt, evt.ConcernedFightObject);
    protected override IEnumerator Execute(MovementPointBoostEvent evt, GameEvent? parent) => Show(evt, ended: false);
    protected override IEnumerator Stop(MovementPointBoostEvent evt, GameEvent? parent) => Show(evt, ended: true);

    /// <summary>
    /// Set returns null, so Count has no animation to wait for: the sign plays to its end, then the
    /// number jumps to its new value.
    /// </summary>
    private static IEnumerator Show(MovementPointBoostEvent evt, bool ended)
        => Count<SummonController>(evt, evt.Value, ended, v => v.MovementPoints, (v, to) => Set(() => v.MovementPoints = to), FightObjectEventEffect.MovementBonus, FightObjectEventEffect.MovementMalus);
}

public sealed partial class DamageGainedExecutor
{
    protected override ScriptContext? CreateScriptContext(DamageGainedEvent evt) => On<WithDamageBoost>(evt, evt.ConcernedFightObject);
    protected override IEnumerator Execute(DamageGainedEvent evt, GameEvent? parent) => Show(evt, ended: false);
    protected override IEnumerator Stop(DamageGainedEvent evt, GameEvent? parent) => Show(evt, ended: true);

    /// <summary>
    /// No signs are given, so a changed boost is simply written to the view.
    /// </summary>
    private static IEnumerator Show(DamageGainedEvent evt, bool ended)
        => Count<WithDamageBoost>(evt, evt.Value, ended, v => v.DamageBoost, (v, to) => Set(() => v.DamageBoost = to));
}

public sealed partial class ShooterRangeExecutor
{
    protected override ScriptContext? CreateScriptContext(ShooterRangeEvent evt) => On<SummonController>(evt, evt.ConcernedFightObject);

    /// <summary>
    /// Start and end need no distinction, because the event brings the range that holds now and the
    /// change of its upper limit.
    /// </summary>
    protected override IEnumerator Execute(ShooterRangeEvent evt, GameEvent? parent) => Show(evt);
    protected override IEnumerator Stop(ShooterRangeEvent evt, GameEvent? parent) => Show(evt);

    private static IEnumerator Show(ShooterRangeEvent evt)
    {
        if (ContextOf<ScriptContextIsoObject>(evt) is not { } context || !context.IsoObject.Is(out SummonController? summon))
            yield break;
        // Only the upper limit decides on a sign: 3 to 2 plays RangeMalus, 2 to 3 RangeBonus. A
        // change of RangeMin alone plays none.
        if (evt.RangeMax.ValueBefore != evt.RangeMax.ValueAfter)
            yield return Play(Book.Get(evt.RangeMax.ValueAfter < evt.RangeMax.ValueBefore ? FightObjectEventEffect.RangeMalus : FightObjectEventEffect.RangeBonus), context);
        // Also called when the upper limit stayed the same, since the range may have appeared or
        // gone. It isn't waited for.
        summon.AnimateRange(evt.HasRange);
    }
}

public sealed partial class ResistanceExecutor
{
    protected override ScriptContext? CreateScriptContext(ResistanceEvent evt) => On<SummonController>(evt, evt.ConcernedFightObject);

    /// <summary>
    /// Execute and Stop are alike, as the sign depends on the remaining value and not on which of
    /// them runs.
    /// </summary>
    protected override IEnumerator Execute(ResistanceEvent evt, GameEvent? parent) => Show(evt);
    protected override IEnumerator Stop(ResistanceEvent evt, GameEvent? parent) => Show(evt);

    /// <summary>Some of it may be left from elsewhere, and then the sign stays.</summary>
    private static IEnumerator Show(ResistanceEvent evt)
    {
        if (ContextOf<ScriptContextIsoObject>(evt) is not { } context || !context.IsoObject.Is(out SummonController? summon))
            yield break;
        // The number is set before the sign plays, so it is right while the script runs.
        summon.Resistance = evt.Modif.ValueAfter;
        // If an effect ends with 1 left, added is true and the sign is kept; at 0 it is taken
        // away.
        yield return Play(Book.Get(FightObjectCapacity.Resistance, added: evt.Modif.ValueAfter > 0), context);
    }
}

public sealed partial class MovementPoisonExecutor
{
    /// <summary>
    /// Asks for any FightObject, not only a summon, because just the sign is shown and no number of
    /// the view is touched.
    /// </summary>
    protected override ScriptContext? CreateScriptContext(MovementPoisonEvent evt) => On<FightObject>(evt, evt.ConcernedFightObject);

    protected override IEnumerator Execute(MovementPoisonEvent evt, GameEvent? parent) => Show(evt);
    protected override IEnumerator Stop(MovementPoisonEvent evt, GameEvent? parent) => Show(evt);

    /// <summary>
    /// The remaining value decides here too: above 0 the mark is put on, otherwise taken off. Play
    /// accepts a null context and then does nothing.
    /// </summary>
    private static IEnumerator Show(MovementPoisonEvent evt)
        => Play(Book.Get(FightObjectCapacity.MovementPoison, added: evt.Modif.ValueAfter > 0), ContextOf<ScriptContextIsoObject>(evt));
}

public sealed partial class HitBoostedExecutor
{
    protected override ScriptContext? CreateScriptContext(HitBoostedEvent evt) => On<SummonController>(evt, evt.ConcernedFightObject);

    /// <summary>
    /// The mark is played only if the value really changed; otherwise the base class handles the
    /// event.
    /// </summary>
    protected override IEnumerator Execute(HitBoostedEvent evt, GameEvent? parent) => evt.Value.ValueBefore == evt.Value.ValueAfter
        ? base.Execute(evt, parent) : Play(Book.Get(FightObjectCapacity.Vulnerability, added: true), ContextOf<ScriptContextIsoObject>(evt));

    /// <summary>
    /// The mark goes only when nothing is left. From 2 to 1 it stays and the base class takes over;
    /// from 1 to 0 it is removed.
    /// </summary>
    protected override IEnumerator Stop(HitBoostedEvent evt, GameEvent? parent)
        => evt.Value.ValueAfter != 0 ? base.Stop(evt, parent) : Play(Book.Get(FightObjectCapacity.Vulnerability, added: false), ContextOf<ScriptContextIsoObject>(evt));
}

public sealed partial class SetHitLimitExecutor
{
    /// <summary>
    /// The number may belong to something on the board or to a player, so there are three outcomes:
    /// a context for the board object, one for the player's avatar, or null if neither is known. On
    /// isn't used, as it would warn about each player.
    /// </summary>
    protected override ScriptContext? CreateScriptContext(SetHitLimitEvent evt)
    {
        if (ZepMain.GetFightObject<FightObject>(evt.ConcernedFightObject) is var found && found != null)
            return new ScriptContextIsoObject(evt, found);
        // The fighter is checked first, so that no avatar is asked for with an unknown number.
        return ZepMain.FightInfo!.GetFighter(evt.ConcernedFightObject) == null ? null
            : new ScriptContextGodView(evt, ZepMain.FrontGameUI!.GetAvatar(evt.ConcernedFightObject));
    }

    protected override IEnumerator Execute(SetHitLimitEvent evt, GameEvent? parent) => Show(evt, added: true);
    /// <summary>
    /// A start puts the sign on whatever the limit is. An end takes it off only if no limit above 0
    /// remains.
    /// </summary>
    protected override IEnumerator Stop(SetHitLimitEvent evt, GameEvent? parent) => Show(evt, added: evt.Limit.ValueAfter > 0);

    private static IEnumerator Show(SetHitLimitEvent evt, bool added)
    {
        // There is no sign for a player.
        var context = ContextOf<ScriptContext>(evt) as ScriptContextIsoObject;
        // The context is fetched by its base type because either kind may have been made. For a
        // player the cast gives null, so no number is set and Play does nothing. Only a relic
        // shows the limit itself.
        if (context != null && context.IsoObject.Is(out OvrinView? relic))
            relic.HitLimit = evt.Limit.ValueAfter;
        return Play(Book.Get(FightObjectCapacity.Other, added), context);
    }
}

public sealed partial class PlayerDamagesBoostExecutor
{
    // The model has it at once, since cards tell their damage from it; what the hand shows follows here.
    protected override void ExecuteImmediate(PlayerDamagesBoostEvent evt, GameEvent? parent)
    {
        // Find has already reported the miss, so leaving is enough.
        if (Players.Find(evt.ConcernedPlayer, nameof(PlayerDamagesBoostExecutor)) is not { } fighter)
            return;
        try
        {
            // The boost is stored under evt.Id, by which StopImmediate removes it again. The
            // filter is read before the call, so a RecordException from reading it leaves the
            // fighter without this boost.
            fighter.AddDamageBoost(evt.Id, evt.Value, CardsFilterHelper.Read(evt.Filter));
        }
        catch (RecordException e)
        {
            // As with costs, the fight goes on without it.
            Log.Error($"PlayerDamagesBoostExecutor: Could not add damage boost {e}");
        }
    }

    /// <summary>
    /// Takes the boost out by the id of the event, so the id must be the one it was added with.
    /// With no fighter there is nothing to remove.
    /// </summary>
    protected override void StopImmediate(PlayerDamagesBoostEvent evt, GameEvent? parent)
        => Players.Find(evt.ConcernedPlayer, nameof(PlayerDamagesBoostExecutor))?.RemoveDamageBoost(evt.Id);

    protected override IEnumerator Execute(PlayerDamagesBoostEvent evt, GameEvent? parent) => Refresh(evt);
    protected override IEnumerator Stop(PlayerDamagesBoostEvent evt, GameEvent? parent) => Refresh(evt);

    /// <summary>
    /// Being an iterator, this does nothing until it is run. The hand is therefore redrawn when the
    /// event's turn comes, and not when the model changes. The yield break makes it an iterator and
    /// ends it without a wait.
    /// </summary>
    private static IEnumerator Refresh(PlayerDamagesBoostEvent evt)
    {
        ZepMain.FrontGameUI!.RefreshCardsDamageBoosts(ZepMain.FightInfo!.GetSide(evt.ConcernedPlayer));
        yield break;
    }
}

public sealed partial class DamageExecutor
{
    /// <summary>
    /// Both are raised for each damage event shown, even when the thing hit has no view and only
    /// the hooks have something to do.
    /// </summary>
    public event Func<DamageEvent, IEnumerator>? OnBeforeDamage, OnAfterDamage;

    /// <summary>Whom it hits, and who did it, if that can be seen.</summary>
    public static ScriptContextDamage? ContextFor(DamageEvent evt)
        => On<FightObject>(evt, evt.ConcernedFightObject) is { } hit ? new(evt, hit.IsoObject, ZepMain.GetFightObject<FightObject>(evt.Damager)) : null;

    protected override ScriptContext? CreateScriptContext(DamageEvent evt) => ContextFor(evt);

    protected override IEnumerator Execute(DamageEvent evt, GameEvent? parent)
    {
        // Show is skipped without a context, the hooks are not. The parent tells whether the
        // damage belongs to an attack, whose blow must not be shown twice.
        yield return Hook(OnBeforeDamage, evt);
        if (ContextOf<ScriptContextDamage>(evt) is { } context)
            yield return Show(evt, context, isBlow: parent is FightAttackEvent);
        yield return Hook(OnAfterDamage, evt);
    }

    /// <summary>
    /// Handles a summon or a relic; for anything else nothing is shown. Silent events and
    /// reconnection set the numbers without scripts or counting.
    /// </summary>
    private static IEnumerator Show(DamageEvent evt, ScriptContextDamage context, bool isBlow)
    {
        // Despite the names these are the amounts left, not the amounts lost: a hit that takes
        // life from 7 to 4 gives 4. For a summon they are lowered further down to what the view
        // shows, so if a later blow has already brought it to 2, an earlier one with 4 left keeps
        // 2 and the number doesn't rise again.
        int life = evt.LifeLoss.ValueAfter, armor = evt.ArmorLoss.ValueAfter;
        bool atOnce = evt.Silent || ScriptManager.Reconnection;
        if (context.IsoObject.Is(out SummonController? summon))
        {
            if (atOnce)
            {
                (summon.Armor, summon.Life) = (armor, life);
                // The numbers are taken as they come, without comparing them to the view.
                yield break;
            }
            // An attack has shown its blow already.
            if (!isBlow)
                yield return Play(Book.Get(FightObjectEventScript.SummonHit), context);
            // Of two blows at once the later one may be shown first.
            (armor, life) = (Math.Min(armor, summon.Armor), Math.Min(life, summon.Life));
            // Tested after the lowering, so a summon whose view already stands at 0 also takes
            // this path.
            if (life == 0)
            {
                // It falls while the numbers still run.
                summon.StartAnimateArmor(armor);
                // Neither count is waited for. Show ends here, and OnAfterDamage can run while the
                // numbers still change.
                summon.StartAnimateLife(life);
                yield break;
            }
            // Armor counts to its end before life starts.
            yield return summon.AnimateArmor(armor);
            yield return summon.AnimateLife(life);
        }
        else if (context.IsoObject.Is(out OvrinView? relic))
        {
            // Happens before the check for atOnce, so the board is cleared for a silent loss as
            // well.
            if (relic.IsMine)
                ClearBoard();
            if (atOnce)
            {
                relic.Life = life;
                yield break;
            }
            if (!isBlow)
                yield return Play(Book.Get(FightObjectEventScript.OvrinHit), context);
            // A relic has no armor here, and its life isn't compared with what the view shows.
            yield return relic.AnimateLife(life);
        }
    }
}

public sealed partial class DamageDodgedExecutor
{
    protected override ScriptContext? CreateScriptContext(DamageDodgedEvent evt) => On<FightObject>(evt, evt.ConcernedFightObject);

    protected override IEnumerator Execute(DamageDodgedEvent evt, GameEvent? parent)
    {
        var context = ContextOf<ScriptContextIsoObject>(evt);
        // A null context picks the summon script, but Play then shows nothing, so the choice has
        // no effect.
        return Play(Book.Get(context != null && context.IsoObject.Is(out OvrinView? _) ? FightObjectEventScript.OvrinHitCanceled
            : FightObjectEventScript.SummonHitCanceled), context);
    }
}

public sealed partial class DamageReflectedExecutor
{
    /// <summary>
    /// The context is made whatever the lookups give, and without the warning that On would log.
    /// The receiver comes first, the source second.
    /// </summary>
    protected override ScriptContext? CreateScriptContext(DamageReflectedEvent evt) => new ScriptContextBodyGuard(evt,
        ZepMain.GetFightObject<FightObject>(evt.FightObjectTo), ZepMain.GetFightObject<FightObject>(evt.FightObjectFrom));

    protected override IEnumerator Execute(DamageReflectedEvent evt, GameEvent? parent)
        => Play(Book.Get(FightObjectEventEffect.DamageReflected), ContextOf<ScriptContextBodyGuard>(evt));
}

public sealed partial class DamageReflectionRegistrationExecutor
{
    /// <summary>
    /// The guard comes first and must be a summon; what it guards may be any board object.
    /// </summary>
    protected override ScriptContext? CreateScriptContext(DamageReflectionRegistrationEvent evt) => new ScriptContextBodyGuard(evt,
        ZepMain.GetFightObject<SummonController>(evt.FightObjectProtecting), ZepMain.GetFightObject<FightObject>(evt.FightObjectProtected));

    protected override IEnumerator Execute(DamageReflectionRegistrationEvent evt, GameEvent? parent)
        => Show(evt, evt.FightObjectProtected, evt.FightObjectProtecting, added: true);

    /// <summary>
    /// Nulls clear both ends of the link, and added: false takes the sign away.
    /// </summary>
    protected override IEnumerator Stop(DamageReflectionRegistrationEvent evt, GameEvent? parent) => Show(evt, null, null, added: false);

    /// <summary>
    /// The event's numbers find the views, while guarded and guard are only the values written to
    /// them. If 12 guards 30, view 12 gets 30 and view 30 gets 12; at the end both get null. Each
    /// end is handled by itself, so a missing view doesn't keep the other from being set.
    /// </summary>
    private static IEnumerator Show(DamageReflectionRegistrationEvent evt, int? guarded, int? guard, bool added)
    {
        var summon = ZepMain.GetFightObject<SummonController>(evt.FightObjectProtecting);
        if (summon != null)
            summon.FightObjectProtected = guarded;
        if (ZepMain.GetFightObject<WithProtectable>(evt.FightObjectProtected) is { } view)
            view.FightObjectProtecting = guard;
        return Play(Book.Get(FightObjectCapacity.BodyGuard, added), ContextOf<ScriptContextBodyGuard>(evt));
    }
}
