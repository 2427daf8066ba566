/*
 * Describes to a script the event it shows and the objects, views and cells around it.
 * Instructions and conditions mostly ask a run for one of the small interfaces rather than for a
 * class, so a context is found by what it implements. The trigger and the surrounding values are
 * fixed when a context is made, while Parent and Sequence are filled in later.
 * ScriptContextStack.Push sets Parent and thereby links the contexts of nested events. Adding an
 * interface to a context therefore changes which scripts find it.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;

namespace Corvane.ZEP.Fights.Scripts;

public interface IScriptContext
{
    GameEvent? Trigger { get; }

    /// <summary>Of what led to this.</summary>
    ScriptContext? Parent { get; set; }

    /// <summary>The latest run with this context.</summary>
    ScriptSequenceInstance? Sequence { get; set; }
}

/// <summary>What a script is about: the event that it shows, and what surrounds it.</summary>
public class ScriptContext(GameEvent? trigger) : IScriptContext
{
    /// <summary>
    /// ScriptContextStack uses this as its key, so a context without a trigger cannot be pushed
    /// there.
    /// </summary>
    public GameEvent? Trigger { get; } = trigger;
    /// <summary>
    /// Push takes the latest context of the parent event. A further context for the same event gets
    /// the parent of the one before it, so the two are siblings. It stays null if the parent event
    /// has no context on the stack.
    /// </summary>
    public ScriptContext? Parent { get; set; }
    public ScriptSequenceInstance? Sequence { get; set; }
}

// What scripts can ask of a context, whatever it is.

public interface IScriptContextWithTarget : IScriptContext { Component? Target { get; } }
/// <summary>
/// Finding a context by this interface does not promise an object: the property may still be null
/// and has to be checked.
/// </summary>
public interface IScriptContextWithIsoObject : IScriptContext { IsoObject? IsoObject { get; } }
public interface IScriptContextWithCardView : IScriptContext { CardView? CardView { get; } }
public interface IScriptContextWithGodView : IScriptContext { GodViewBase? GodView { get; } }
/// <summary>
/// Not nullable, so a context should implement this only if it really has a cell; otherwise scripts
/// would take a default position for a target.
/// </summary>
public interface IScriptContextWithTargetCell : IScriptContext { Vector3 TargetedCell { get; } }
public interface IScriptContextWithSecondaryIsoObject : IScriptContext { IsoObject? SecondaryIsoObject { get; } }
/// <summary>
/// Nullable, unlike the first cell, because a card may be played without a second one.
/// </summary>
public interface IScriptContextWithSecondaryTargetCell : IScriptContext { Vector3? SecondaryTargetedCell { get; } }
public interface IScriptContextWithSourceIsoObject : IScriptContext { IsoObject? SourceIsoObject { get; } }

public class ScriptContextIsoObject(GameEvent? trigger, IsoObject isoObject)
    : ScriptContext(trigger), IScriptContextWithIsoObject, IScriptContextWithTarget
{
    public IsoObject IsoObject { get; } = isoObject;
    /// <summary>
    /// Answers those who ask through the interface, where null is allowed, with the same object
    /// that the class itself promises to have.
    /// </summary>
    IsoObject? IScriptContextWithIsoObject.IsoObject => IsoObject;
    public Component Target => IsoObject;
}

/// <summary>With the cell that it goes to.</summary>
public sealed class ScriptContextIsoObjectMovement(GameEvent? trigger, IsoObject isoObject, Vector3 destination)
    : ScriptContextIsoObject(trigger, isoObject), IScriptContextWithTargetCell
{
    /// <summary>
    /// The object is also a Target. InstructionPlaySound tests for a target before a cell when it
    /// looks into a context, so there the object gives the place and not this destination.
    /// </summary>
    public Vector3 TargetedCell { get; } = destination;
}

/// <summary>
/// The object that is hit is the main one and the target, so ConditionWithLifeValue reads its life
/// and not that of the source.
/// </summary>
public sealed class ScriptContextDamage(GameEvent? trigger, IsoObject hit, IsoObject? source)
    : ScriptContextIsoObject(trigger, hit), IScriptContextWithSourceIsoObject
{
    /// <summary>
    /// Null when no source on the board is known.
    /// </summary>
    public IsoObject? SourceIsoObject { get; } = source;
}

/// <summary>Of two objects one acts for the other, such as a guard; either may be unknown.</summary>
public class ScriptContextPair(GameEvent? trigger, IsoObject? first, IsoObject? second)
    : ScriptContext(trigger), IScriptContextWithIsoObject, IScriptContextWithTarget, IScriptContextWithSecondaryIsoObject
{
    public IsoObject? IsoObject { get; } = first;
    /// <summary>
    /// Follows the first object only. If that is null there is no target, even when the second is
    /// known.
    /// </summary>
    public Component? Target => IsoObject;
    public IsoObject? SecondaryIsoObject { get; } = second;
}

/// <summary>The guard, and whom it protects.</summary>
public sealed class ScriptContextBodyGuard(GameEvent? trigger, IsoObject? guard, IsoObject? guarded) : ScriptContextPair(trigger, guard, guarded);

/// <summary>What transforms, and what it becomes.</summary>
public sealed class ScriptContextDrevrager(GameEvent? trigger, IsoObject? from, IsoObject? to) : ScriptContextPair(trigger, from, to);

public sealed class ScriptContextCardView(GameEvent? trigger, CardView? card) : ScriptContext(trigger), IScriptContextWithCardView, IScriptContextWithTarget
{
    public CardView? CardView { get; } = card;
    /// <summary>
    /// The card view is the target, but no board object is offered, so conditions that need one do
    /// not find it here.
    /// </summary>
    public Component? Target => CardView;
}

public sealed class ScriptContextGodView(GameEvent? trigger, GodViewBase? god) : ScriptContext(trigger), IScriptContextWithGodView, IScriptContextWithTarget
{
    public GodViewBase? GodView { get; } = god;
    public Component? Target => GodView;
}

/// <summary>A card on its way from the hand to what it does.</summary>
public class ScriptContextCardToBePlayed(GameEvent? trigger, CardView? card, GodViewBase? god, Vector3? secondaryTarget)
    : ScriptContext(trigger), IScriptContextWithCardView, IScriptContextWithGodView, IScriptContextWithSecondaryTargetCell
{
    /// <summary>
    /// This class offers neither a target nor a target cell; the two classes below each add one of
    /// them.
    /// </summary>
    public CardView? CardView { get; } = card;
    public GodViewBase? GodView { get; } = god;
    public Vector3? SecondaryTargetedCell { get; } = secondaryTarget;
}

/// <summary>
/// The secondary cell is null, as the aim is a god and not a place.
/// </summary>
public sealed class ScriptContextCardToBePlayedOnGod(GameEvent? trigger, CardView? card, GodViewBase? god, GodViewBase aim)
    : ScriptContextCardToBePlayed(trigger, card, god, null), IScriptContextWithTarget
{
    /// <summary>
    /// The god aimed at, which can be another than GodView: that one is handed over separately.
    /// </summary>
    public Component Target => aim;
}

/// <summary>
/// Offers the cell but no Target, so an instruction that asks for a context with a target passes
/// this one over.
/// </summary>
public sealed class ScriptContextCardToBePlayedOnCell(GameEvent? trigger, CardView? card, GodViewBase? god, Vector3 cell, Vector3? secondaryTarget)
    : ScriptContextCardToBePlayed(trigger, card, god, secondaryTarget), IScriptContextWithTargetCell
{
    public Vector3 TargetedCell { get; } = cell;
}

/// <summary>A counter has changed on a card, which may stand on the board by now.</summary>
public sealed class ScriptContextCardCounter(CardCounterChangedEvent trigger, TradingCardAsset? tradingCard, CardView? card, IsoObject? isoObject, GodViewBase? god)
    : ScriptContext(trigger), IScriptContextWithCardView, IScriptContextWithIsoObject, IScriptContextWithGodView, IScriptContextWithTarget
{
    public CardInstanceId CardInstanceId { get; } = trigger.Card;
    public TradingCardAsset? TradingCard { get; } = tradingCard;
    public CardView? CardView { get; } = card;
    public IsoObject? IsoObject { get; } = isoObject;
    public GodViewBase? GodView { get; } = god;
    /// <summary>
    /// An object on the board goes before the god. The card view is not used as a target, so with
    /// neither of the two this is null even if CardView is set.
    /// </summary>
    public Component? Target => IsoObject != null ? IsoObject : GodView;
}

public class ScriptContextTargetCell(GameEvent? trigger, Vector3 cell) : ScriptContext(trigger), IScriptContextWithTargetCell
{
    public Vector3 TargetedCell { get; } = cell;
    /// <summary>
    /// The cast cuts toward zero and does not round: 3 stays 3, but 2.9 becomes 2.
    /// InstructionSpawnOvrin places the relic by these whole numbers.
    /// </summary>
    public int X => (int)TargetedCell.X;
    public int Y => (int)TargetedCell.Y;
}

/// <summary>A relic that is about to appear. At the start of a fight no event tells of it.</summary>
public sealed class ScriptContextOvrinSpawn(GameEvent? trigger, int id, OvrinType type, Vector3 cell, bool isMine, int life, int damageBoost)
    : ScriptContextTargetCell(trigger, cell)
{
    /// <summary>
    /// InstructionSpawnOvrin passes these values on to the relic without looking at the trigger,
    /// which may be null, so they have to be complete here.
    /// </summary>
    public int Id { get; } = id;
    public OvrinType Type { get; } = type;
    public bool IsMine { get; } = isMine;
    public int Life { get; } = life;
    public int DamageBoost { get; } = damageBoost;
}
