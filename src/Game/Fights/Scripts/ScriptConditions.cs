/*
 * Decides whether a script applies to a run. Conditions are authored as text, which Parse turns
 * into objects, and are then asked through IsValid. A FlagCondition compares what Holds finds with
 * IsTrue, a ValueCondition compares a number from Find with Value, and
 * ConditionTransformationCause judges the trigger itself. The answers come from the contexts of
 * the run and, for some, from shared state such as ZepMain.FightInfo, PlayerPreferences or the
 * event hierarchy, so they can change from one moment to the next.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;

namespace Corvane.ZEP.Fights.Scripts;

/// <summary>Lets one script serve several situations.</summary>
[Authored]
public abstract partial class BaseScriptCondition
{
    /// <summary>
    /// Belongs to the class names and is left out in authored text: "IsPlayersTurn" means
    /// ConditionIsPlayersTurn. A new condition has to be named to match.
    /// </summary>
    private const string PREFIX = "Condition";

    /// <summary>As "IsPlayersTurn", or "WithLifeValue(comparator=GreaterThan,value=3)".</summary>
    public static BaseScriptCondition Parse(string text, IFormatProvider culture) => AuthoredText.Parse<BaseScriptCondition>(PREFIX, text);

    public abstract bool IsValid(ScriptSequenceInstance run);
}

/// <summary>Something that is so or not.</summary>
[Authored]
public abstract partial class FlagCondition : BaseScriptCondition
{
    [Authored] public bool IsTrue { get; set; } = true;

    /// <summary>
    /// With IsTrue set to false the answer is turned round, so a run in which Holds finds no
    /// context at all passes.
    /// </summary>
    public override bool IsValid(ScriptSequenceInstance run) => Holds(run) == IsTrue;

    protected abstract bool Holds(ScriptSequenceInstance run);
}

[Authored]
public sealed partial class ConditionConcernedOvrin : FlagCondition
{
    /// <summary>
    /// Without a board object context this is false whichever way IsTrue is set, unlike other
    /// flags. The check must come first, as Holds relies on that context being there.
    /// </summary>
    public override bool IsValid(ScriptSequenceInstance run) => run.GetFirstContext<IScriptContextWithIsoObject>() != null && base.IsValid(run);

    protected override bool Holds(ScriptSequenceInstance run) => run.GetFirstContext<IScriptContextWithIsoObject>()!.IsoObject.Is(out OvrinView? _);
}

[Authored]
public sealed partial class ConditionIsExecutingFight : FlagCondition
{
    protected override bool Holds(ScriptSequenceInstance run) => run.GetFirstContextWithEvent<FightStartedEvent>() != null;
}

/// <summary>It is struck, but its own blow is still to land.</summary>
[Authored]
public sealed partial class ConditionIsStriking : FlagCondition
{
    /// <summary>
    /// False as well when there is no board object or when it is not a summon.
    /// </summary>
    protected override bool Holds(ScriptSequenceInstance run)
        => run.GetFirstContext<IScriptContextWithIsoObject>() is { } context && context.IsoObject.Is(out SummonController? summon) && summon.IsStriking;
}

/// <summary>In a fight in which both strike, it is the one that was struck first.</summary>
[Authored]
public sealed partial class ConditionIsStrikingBack : FlagCondition
{
    /// <summary>
    /// The context of the fight must itself have a board object, whose id is compared with the
    /// defender's. If the defender is 12, a context about object 12 holds and one about the
    /// attacker 7 does not.
    /// </summary>
    protected override bool Holds(ScriptSequenceInstance run) => run.GetFirstContextWithEvent<FightStartedEvent>() is IScriptContextWithIsoObject { Trigger: FightStartedEvent fight } context
        && context.IsoObject.Is(out FightObject? striker) && striker.Id == fight.Defender;
}

/// <summary>The event comes of the spell that is being played.</summary>
[Authored]
public sealed partial class ConditionIsExecutingSpell : FlagCondition
{
    /// <summary>
    /// Three things must agree: the root event is the playing of a card, the run's trigger relates
    /// to that same card instance, and the card's data is that of a spell. A summon card being
    /// played fails the last test.
    /// </summary>
    protected override bool Holds(ScriptSequenceInstance run)
        => GameEventLogicExecutor.Hierarchy.GetRootEvent<CardToBePlayedEvent>() is { } played && run.Context.Trigger?.RelatedCardInstance == played.Card
            && ZepMain.FindCardData(played.TradingCardId) is SpellCardData;
}

[Authored]
public sealed partial class ConditionIsMobileUI : FlagCondition
{
    protected override bool Holds(ScriptSequenceInstance run) => PlayerPreferences.UseMobileUI;
}

[Authored]
public sealed partial class ConditionIsPlayersTurn : FlagCondition
{
    /// <summary>
    /// Needs FightInfo to be set, so it is to be asked during a fight.
    /// </summary>
    protected override bool Holds(ScriptSequenceInstance run) => ZepMain.FightInfo!.IsMyTurn;
}

/// <summary>Why something leaves the board.</summary>
public sealed partial class ConditionTransformationCause : BaseScriptCondition
{
    public enum Reason { Normal, Drevrager }

    [Authored] public Reason Cause { get; set; }

    public override bool IsValid(ScriptSequenceInstance run)
    {
        // Another kind of trigger gives false for both causes, so Normal does not serve as a
        // catch-all.
        if (run.Context.Trigger is not FightObjectRemovedEvent removed)
        {
            EngineLog.Error("ConditionTransformationCause must be use on a FightObjectRemovedEvent");
            return false;
        }
        // The transformation must concern the very object that is removed. If object 8 goes, a
        // parent transformation of 8 makes the cause Drevrager; one of object 5, or none, makes it
        // Normal.
        bool isDrevrager = GameEventLogicExecutor.Hierarchy.GetParentEvent<DrevragerTransformationEvent>(removed)?.ConcernedFightObject == removed.ConcernedFightObject;
        return Cause == (isDrevrager ? Reason.Drevrager : Reason.Normal);
    }
}

/// <summary>Compares a number of the object as it is after the event, which the view may not show yet.</summary>
[Authored]
public abstract partial class ValueCondition : BaseScriptCondition
{
    public enum Operator { EqualTo, NotEqualTo, GreaterThan, LessThan }

    [Authored] public Operator Comparator { get; set; }
    [Authored] public int Value { get; set; }

    public override bool IsValid(ScriptSequenceInstance run)
    {
        // Without an object or a number this is false for every operator, NotEqualTo included.
        if (run.GetFirstContext<IScriptContextWithIsoObject>() is not { } context || Find(context) is not { } value)
            return false;
        // The object's number stands on the left: GreaterThan with a Value of 3 passes for 4 but
        // not for 3.
        return Comparator switch
        {
            Operator.EqualTo => value == Value,
            Operator.NotEqualTo => value != Value,
            Operator.GreaterThan => value > Value,
            Operator.LessThan => value < Value,
            _ => false,
        };
    }

    /// <summary>Null when the object has no such number.</summary>
    protected abstract int? Find(IScriptContextWithIsoObject context);
}

[Authored]
public sealed partial class ConditionWithLifeValue : ValueCondition
{
    /// <summary>
    /// The event's number goes before the view's. If the view still shows 5 life and the damage
    /// leaves 2, the comparison uses 2; for a trigger other than damage it uses the 5.
    /// </summary>
    protected override int? Find(IScriptContextWithIsoObject context)
        => !context.IsoObject.Is(out WithLife? holder) ? null : context.Trigger is DamageEvent damage ? damage.LifeLoss.ValueAfter : holder.Life;
}

[Authored]
public sealed partial class ConditionWithResistanceValue : ValueCondition
{
    /// <summary>
    /// Works as for life, but only a ResistanceEvent replaces the view's number; damage does not.
    /// </summary>
    protected override int? Find(IScriptContextWithIsoObject context)
        => !context.IsoObject.Is(out WithResistance? holder) ? null : context.Trigger is ResistanceEvent change ? change.Modif.ValueAfter : holder.Resistance;
}
