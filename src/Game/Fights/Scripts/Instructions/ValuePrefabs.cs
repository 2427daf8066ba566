using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Effects;
using Corvane.ZEP.Fights.GameEvents;

namespace Corvane.ZEP.Fights.Scripts.Instructions;

// Templates that show a value of the event: each kind exists for places of the scene and for cells. The value is found before anything
// is made, and handed to the copy before its first frame.

/// <summary>Finds what a kind of templates shows.</summary>
internal static class ShownValue
{
    private const string CARD_EFFECT_FAILED = "cardEffectFailed";

    /// <summary>How far a card has counted.</summary>
    public static Action<SceneObject>? Counter(string who, ScriptSequenceInstance run)
        => run.Context.Trigger is CardCounterChangedEvent changed
            ? Give<CardCounterFxValueHolder>(who, "a CardCounterFxValueHolder", h => h.Value = changed.Value.ValueAfter)
            : Miss(who, "context trigger is not a CardCounterChangedEvent", run);

    /// <summary>Whether a coin or a card has done what was hoped for.</summary>
    public static Action<SceneObject>? Coin(string who, ScriptSequenceInstance run)
        => InstructionCoinFlip.GetEventSuccess(run.Context.Trigger) is { } success
            ? Give<Animator>(who, "an animator", a => a.Set(CARD_EFFECT_FAILED, !success))
            : Miss(who, "context trigger is a DiceThrowEvent but ThrowType is not Coin", run);

    public static Action<SceneObject>? Dice(string who, ScriptSequenceInstance run)
        => run.GetFirstContextWithEvent<DiceThrowEvent>()?.Trigger is DiceThrowEvent thrown
            ? Give<TmbFxDiceValueHolder>(who, "a TmbFxDiceValueHolder", h => h.DiceValue = thrown.Value)
            : Miss(who, "Could not find any context matching a DiceThrowEvent", run);

    /// <summary>Whether who plays a card has saved enough action points.</summary>
    public static Action<SceneObject>? Tickord(string who, ScriptSequenceInstance run, int threshold)
    {
        if (run.GetFirstContextWithType<ScriptContextCardToBePlayed>()?.Trigger is not CardToBePlayedEvent played)
            return Miss(who, "Could not find any context of type ScriptContextCardToBePlayed", run);
        bool isReached = ZepMain.FightInfo!.GetFighter(played.ConcernedFighter) is { } fighter && fighter.ActionPointReserve >= threshold;
        return Give<TckoFXSwitch>(who, "a TckoFXSwitch", s => s.PaThresholdReached = isReached);
    }

    private static Action<SceneObject>? Miss(string who, string problem, ScriptSequenceInstance run)
    {
        EngineLog.Warning($"{who}: {problem} in sequence named '{run.Data.Name}'.");
        return null;
    }

    private static Action<SceneObject> Give<T>(string who, string holder, Action<T> give) where T : Component => made =>
    {
        var found = made.Get<T>();
        if (found != null)
            give(found);
        else
            EngineLog.Warning($"{who}: Called with a Prefab that does not contain {holder} component.");
    };
}

[Authored]
public sealed partial class InstructionPrefabCounterChanged : PlacePrefabInWorld
{
    protected override Action<SceneObject>? Prepare(ScriptSequenceInstance run) => ShownValue.Counter(GetType().Name, run);
}

[Authored]
public sealed partial class InstructionPrefabCounterChangedInBoard : PlacePrefabInBoard
{
    protected override Action<SceneObject>? Prepare(ScriptSequenceInstance run) => ShownValue.Counter(GetType().Name, run);
}

[Authored]
public sealed partial class InstructionPrefabCoinFlip : PlacePrefabInWorld
{
    protected override Action<SceneObject>? Prepare(ScriptSequenceInstance run) => ShownValue.Coin(GetType().Name, run);
}

[Authored]
public sealed partial class InstructionPrefabCoinFlipInBoard : PlacePrefabInBoard
{
    protected override Action<SceneObject>? Prepare(ScriptSequenceInstance run) => ShownValue.Coin(GetType().Name, run);

    // The creature that threw the coin has no cell of its own in the event.
    protected override IScriptContext? FindContext(ScriptSequenceInstance run)
        => base.FindContext(run) ?? GetContext<IScriptContextWithIsoObject>(run, Target);
}

[Authored]
public sealed partial class InstructionPrefabDiceRoll : PlacePrefabInWorld
{
    protected override Action<SceneObject>? Prepare(ScriptSequenceInstance run) => ShownValue.Dice(GetType().Name, run);
}

[Authored]
public sealed partial class InstructionPrefabDiceRollInBoard : PlacePrefabInBoard
{
    protected override Action<SceneObject>? Prepare(ScriptSequenceInstance run) => ShownValue.Dice(GetType().Name, run);
}

public sealed partial class InstructionPrefabTickord : PlacePrefabInWorld
{
    /// <summary>The reserve from which on it counts as enough.</summary>
    [Authored] public int PaThreshold { get; set; } = 5;

    protected override Action<SceneObject>? Prepare(ScriptSequenceInstance run) => ShownValue.Tickord(GetType().Name, run, PaThreshold);
}

public sealed partial class InstructionPrefabTickordInBoard : PlacePrefabInBoard
{
    /// <inheritdoc cref="InstructionPrefabTickord.PaThreshold"/>
    [Authored] public int PaThreshold { get; set; } = 5;

    protected override Action<SceneObject>? Prepare(ScriptSequenceInstance run) => ShownValue.Tickord(GetType().Name, run, PaThreshold);
}
