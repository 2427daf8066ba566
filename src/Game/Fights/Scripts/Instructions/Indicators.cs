/*
 * Shows numbers over figures on the board and, in the last class, picks steps by the outcome of a
 * coin or card effect. For a number, Execute asks the subclass's Find for an id and a text, looks
 * the figure up on the board, and places the effect and then the number. The subclasses mostly
 * just name their event type and how to read it. Nothing waits for a number to fade, so several
 * can be visible together, and FindRoom stacks them.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Fights.Scripts.Instructions;

/// <summary>A number over something on the board, with an effect in its cell.</summary>
[Authored]
public abstract partial class IndicatorInstruction : BaseInstruction
{
    // In units of the world: what a number needs for itself, with its star.
    private const float WIDE = 1, HIGH = 1.1f;

    /// <summary>
    /// Added to the effect's cell, while the two offsets further down start from the figure's own
    /// position and move the number.
    /// </summary>
    [Authored] public Vector3 DefaultFxOffset { get; set; }
    [Authored] public PrefabName? DefaultFxPrefab { get; set; }
    [Authored] public Vector3 HitIndicatorAllyOffset { get; set; }
    [Authored] public Vector3 HitIndicatorOpponentOffset { get; set; }

    /// <summary>With a <see cref="FlyingText"/>.</summary>
    [Authored] public PrefabName? HitIndicatorPrefab { get; set; }

    /// <summary>
    /// Effect and number do not depend on each other: without an effect the number still appears,
    /// and without a number prefab the effect has already been placed.
    /// </summary>
    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        // Null means that Find has no event to show, and the generic helper has already warned
        // about it.
        if (Find(run) is not var (id, text))
            return Nothing;
        // The event may name nobody, or somebody who has left the board; both end the step without
        // a warning.
        var found = id is { } known ? ZepMain.Playground!.Board.GetFightObject(known) : null;
        if (found == null)
            return Nothing;
        var effect = FindEffect(run, found);
        if (effect != null)
            InstructionPrefabInBoard.Instantiate(effect, found.Coords, DefaultFxOffset);
        var indicator = run.Data.GetPrefab(HitIndicatorPrefab);
        if (indicator == null)
            return Nothing;
        var offset = found.IsMine ? HitIndicatorAllyOffset : HitIndicatorOpponentOffset;
        // The text is set in the callback, since the FlyingText exists only once the prefab has
        // been made. A prefab without one appears as it is.
        InstructionPrefab.Instantiate(indicator, FindRoom(found.Position + offset), Vector3.One, 0, made =>
        {
            var shown = made.Get<FlyingText>();
            if (shown != null)
                shown.SetText(text);
        });
        return Nothing;
    }

    /// <summary>A number stands above those that are there already: -1 on -2 would read -12.</summary>
    private static Vector3 FindRoom(Vector3 wanted)
    {
        // From the lowest up, so that one pass is enough. With numbers at 2 and 3 and 1.5 wanted,
        // the first lifts it to 3.1 and the second to 4.1. The other way round, 3 would be passed
        // as far enough off and 2 would then lift the new one to 3.1, right onto it.
        foreach (var other in Scene.All<FlyingText>().Select(static t => t.Transform.Position).OrderBy(static p => p.Y))
        {
            // Both distances must be too small; a number a full unit to the side is no hindrance
            // at any height.
            if (MathF.Abs(other.X - wanted.X) < WIDE && MathF.Abs(other.Y - wanted.Y) < HIGH)
                wanted.Y = other.Y + HIGH;
        }
        return wanted;
    }

    /// <summary>Over what it appears, and what it says; null when the script is about something else.</summary>
    protected abstract (int? Id, string Text)? Find(ScriptSequenceInstance run);

    /// <summary>
    /// Overridden where the figure can bring an effect of its own; null leaves the effect out.
    /// </summary>
    protected virtual SceneObject? FindEffect(ScriptSequenceInstance run, FightObject on) => run.Data.GetPrefab(DefaultFxPrefab);

    /// <summary>
    /// Finds the nearest matching event in the run's contexts and lets the subclass read id and
    /// text from it. The type's name goes into the warning, so subclasses need none of their own.
    /// </summary>
    private protected (int? Id, string Text)? Find<T>(ScriptSequenceInstance run, Func<T, (int?, string)> read) where T : GameEvent
    {
        if (run.GetFirstContextWithEvent<T>()?.Trigger is T evt)
            return read(evt);
        Warn(run, $"Could not find a context matching a {typeof(T).Name}");
        return null;
    }

    /// <summary>
    /// Keeps digits and minus sign the same whatever the device's language.
    /// </summary>
    private protected static string Text(int number) => number.ToString(CultureInfo.InvariantCulture);
}

/// <summary>What a blow was worth, even if less was left to lose.</summary>
[Authored]
public sealed partial class InstructionDamageIndicator : IndicatorInstruction
{
    /// <summary>
    /// Life and armour are summed into one number: changes of -2 and -1 read -3.
    /// </summary>
    protected override (int? Id, string Text)? Find(ScriptSequenceInstance run)
        => Find<DamageEvent>(run, e => (e.ConcernedFightObject, Text(e.LifeLoss.Modification + e.ArmorLoss.Modification)));

    /// <summary>
    /// A summon's own hit particle goes before the authored one; other figures, and summons without
    /// one, get the default.
    /// </summary>
    protected override SceneObject? FindEffect(ScriptSequenceInstance run, FightObject on)
        => on.Is(out SummonController? summon) && summon.Definition.HitParticle is var own && own != null ? own : base.FindEffect(run, on);
}

[Authored]
public sealed partial class InstructionZubelGainIndicator : IndicatorInstruction
{
    /// <summary>
    /// The number stands over the one who triggered the gain, not over a concerned object as in the
    /// other two.
    /// </summary>
    protected override (int? Id, string Text)? Find(ScriptSequenceInstance run) => Find<ZubelReceivedEvent>(run, e => (e.Triggerer, Text(e.Amount)));
}

[Authored]
public sealed partial class InstructionXpGainIndicator : IndicatorInstruction
{
    /// <summary>
    /// A gain of 3 reads 3x.
    /// </summary>
    protected override (int? Id, string Text)? Find(ScriptSequenceInstance run)
        => Find<EvolutiveCardXpGainedEvent>(run, e => (e.ConcernedFightObject, $"{Text(e.XpGain)}x"));
}

/// <summary>Plays on as a coin has fallen, or as a card's effect went.</summary>
public sealed partial class InstructionCoinFlip : BaseInstruction
{
    /// <summary>
    /// The coin value that counts as failure; any other value is a success.
    /// </summary>
    private const int LOST = 2;

    /// <summary>
    /// Played when GetEventSuccess gives false, so for a coin value of 2; a value of 1 plays the
    /// list below.
    /// </summary>
    [Authored] public List<BaseInstruction> HeadsInstructions { get; set; } = [];
    [Authored] public List<BaseInstruction> TailsInstructions { get; set; } = [];

    /// <summary>Null for a die.</summary>
    public static bool? GetEventSuccess(GameEvent? evt) => evt switch
    {
        DiceThrowEvent thrown => (DiceThrowType)thrown.ThrowType == DiceThrowType.Coin ? thrown.Value != LOST : null,
        null => true,
        _ => GameEventLogicExecutor.Hierarchy.GetParentEvent<CardEffectFailedEvent>(evt) == null,
    };

    /// <summary>
    /// Events other than a throw also get here. They count as a success unless a
    /// CardEffectFailedEvent stands above them, and so does a missing trigger. Only a throw that is
    /// no coin gives null and plays neither list.
    /// </summary>
    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        if (GetEventSuccess(run.Context.Trigger) is { } success)
            return Play(success ? TailsInstructions : HeadsInstructions, run);
        Warn(run, "context trigger is a DiceThrowEvent but ThrowType is not Coin");
        return Nothing;
    }
}
