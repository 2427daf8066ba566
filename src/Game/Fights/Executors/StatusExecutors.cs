/*
 * Writes silence, families and properties into the fight's model at once, without waiting for
 * anything to be seen. An executor finds the state by the number in the event, changes it, and
 * reports a number that leads nowhere instead of throwing. Properties go through Bearers, because
 * a fighter can have them as well as an object on the board; a change that bears on costs then
 * makes the hud refresh the cards. Bearers also gives the showing side its context for the same
 * numbers.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;

namespace Corvane.ZEP.Fights.Executors;

public sealed partial class FightObjectSilencedExecutor
{
    protected override void ExecuteImmediate(FightObjectSilencedEvent evt, GameEvent? parent)
    {
        // The board's state must exist by now; a missing object is merely logged.
        if (ZepMain.BoardSynchronizedState!.Get(evt.ConcernedFightObject) is { } state)
            state.IsSilenced = true;
        else
            Log.Info($"FightObjectSilencedExecutor: could not find FightObjectSynchronizedState #{evt.ConcernedFightObject}");
    }
}

public sealed partial class SummonFamiliesModifiedExecutor
{
    protected override void ExecuteImmediate(SummonFamiliesModifiedEvent evt, GameEvent? parent) => Change(evt, evt.Added);

    /// <summary>The end of an effect tells what the effect did, not what is to be done.</summary>
    protected override void StopImmediate(SummonFamiliesModifiedEvent evt, GameEvent? parent) => Change(evt, !evt.Added);

    /// <summary>
    /// The direction comes from the caller, as StopImmediate has to undo what evt.Added says.
    /// </summary>
    private static void Change(SummonFamiliesModifiedEvent evt, bool adds)
    {
        var family = (SummonFamily)evt.FamilyId;
        if (Summons.Find(evt.ConcernedFightObject) is not { } summon)
            Log.Info($"SummonFamiliesModifiedExecutor: Could not find SummonSynchronizedState #{evt.ConcernedFightObject}");
        else if (adds)
            summon.AddFamily(family);
        else
            summon.RemoveFamily(family);
    }
}

public sealed partial class PropertyAppliedExecutor
{
    protected override void ExecuteImmediate(PropertyAppliedEvent evt, GameEvent? parent)
    {
        if (Bearers.Find(evt.ConcernedFightObject, nameof(PropertyAppliedExecutor)) is not { } bearer)
            return;
        bearer.SetProperty((SummonProperty)evt.Property);
        // A summon that loses its movement also remembers which card holds it. HeldBy becomes null
        // if the event names no card.
        if (bearer is SummonSynchronizedState summon && (SummonProperty)evt.Property == SummonProperty.NoMovementPoints)
            summon.HeldBy = (uint?)evt.RelatedTradingCard;
        if (bearer is Fighter fighter)
            Bearers.RefreshCosts(fighter, evt.Property);
    }
}

public sealed partial class PropertyUnappliedExecutor
{
    protected override void ExecuteImmediate(PropertyUnappliedEvent evt, GameEvent? parent) => RemovePropertyImmediate(evt);

    protected override void StopImmediate(PropertyUnappliedEvent evt, GameEvent? parent) => RemovePropertyImmediate(evt);

    private static void RemovePropertyImmediate(PropertyUnappliedEvent evt)
    {
        if (Bearers.Find(evt.ConcernedFightObject, nameof(PropertyUnappliedExecutor)) is not { } bearer)
            return;
        bearer.UnsetProperty((SummonProperty)evt.Property);
        // Costs are refreshed here for the allied fighter alone, whereas applying a property does
        // it for either fighter.
        if (bearer is Fighter fighter && fighter == ZepMain.FightInfo!.Allied)
            Bearers.RefreshCosts(fighter, evt.Property);
    }
}

internal static class Bearers
{
    /// <summary>Some properties are a fighter's, who is named by the same kind of number.</summary>
    public static WithProperty? Find(int id, string executor)
    {
        // The board is asked first, and a fighter is looked for only if no object there has the
        // number. On a miss the caller gets null after the report, and has to stop.
        WithProperty? bearer = ZepMain.BoardSynchronizedState!.Get(id) is { } state ? state : ZepMain.FightInfo!.GetFighter(id);
        if (bearer == null)
            GameEventLogicExecutor.Miss($"{executor}: Could not find a FightObject or a Fighter #{id}", id);
        return bearer;
    }

    /// <summary>
    /// A fighter has no figure under his number, so the context is null and the property executors
    /// show nothing for him.
    /// </summary>
    public static ScriptContextIsoObject? ContextFor(GameEvent evt, int id)
        => ZepMain.GetFightObject<FightObject>(id) is var found && found != null ? new(evt, found) : null;

    /// <summary>Two properties decide what a fighter can pay for.</summary>
    public static void RefreshCosts(Fighter fighter, int property)
    {
        // The "or" belongs to the pattern, so the hud is needed for both properties. Any other
        // property, or a fight without a hud, changes nothing here.
        if ((SummonProperty)property is SummonProperty.DiscardFromGraveyardAsApCost or SummonProperty.CantCastSpells
            && ZepMain.FightHud.Is(out IFightHud? hud))
            hud.RefreshCardsActionPoints(ZepMain.FightInfo!.GetSide(fighter.Index));
    }
}
