/*
 * Shows an area on the board being activated and being destroyed. Both steps take the area from
 * the first context whose trigger is the matching event, and end without effect when there is
 * none. Activation first reveals the real card of an opponent's trap, then plays the attack
 * animation, then spawns the particle. The steps share the area's IsActivated, which activation
 * sets and destruction reads.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Screens.Animations;

namespace Corvane.ZEP.Fights.Scripts.Instructions;

/// <summary>An area goes off.</summary>
public sealed partial class InstructionAoeActivated : BaseInstruction
{
    [Authored] public DynamicString DefaultAttackAnimationName { get; set; } = new DynamicStringValue();
    [Authored] public Vector3 DefaultActivatedByAllyOffset { get; set; }
    [Authored] public PrefabName? DefaultActivatedByAllyPrefab { get; set; }
    [Authored] public Vector3 DefaultActivatedByOpponentOffset { get; set; }
    [Authored] public PrefabName? DefaultActivatedByOpponentPrefab { get; set; }

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        if (Find(run) is not var (evt, area))
            yield break;
        // Set before the first wait, and also on reconnection, because InstructionAoeDestroyed
        // skips the destruction animation of an activated prism.
        area.IsActivated = true;
        yield return ShowWhatItIs(area, evt.TradingCardId);
        // Read only after ShowWhatItIs, which may have initialized the area with another
        // definition.
        var definition = area.Definition;
        bool byAlly = evt.ActivatedByAlly;
        // An ally's activation without AttackWhenActivatedByAlly skips only the animation; the
        // particle below can still appear.
        if (!byAlly || definition.AttackWhenActivatedByAlly)
        {
            string name = definition.UseDefaultAttackAnimationName ? DefaultAttackAnimationName.GetValue(run.Data) ?? ""
                : byAlly ? definition.ActivatedByAllyAnimationName : definition.ActivatedByOpponentAnimationName;
            yield return Waiting.For(definition.CanBeActivatedMultipleTimes ? AnimatedObjectUtility.PlayAnimAndGotoIdle(area, name)
                : AnimatedObjectUtility.PlayAnimAndWaitForCompletion(area, name, null));
        }
        // The area may have gone during the wait.
        if (area == null)
            yield break;
        // The definition's own particle wins and gets no offset. Without one, the step's default
        // prefab and its offset are used if UseDefaultParticle is set; otherwise nothing appears.
        var own = byAlly ? definition.ActivatedByAllyParticle : definition.ActivatedByOpponentParticle;
        var effect = own != null || !definition.UseDefaultParticle ? own : run.Data.GetPrefab(byAlly ? DefaultActivatedByAllyPrefab : DefaultActivatedByOpponentPrefab);
        if (effect != null)
            InstructionPrefabInBoard.Instantiate(effect, area.Coords, own != null ? default : byAlly ? DefaultActivatedByAllyOffset : DefaultActivatedByOpponentOffset);
    }

    public override IEnumerator ExecuteReconnection(ScriptSequenceInstance run)
    {
        if (Find(run) is var (_, area))
            area.IsActivated = true;
        return Nothing;
    }

    /// <summary>
    /// Null both without a context, which is logged, and when the context's object is not an
    /// AoeController, which is not.
    /// </summary>
    private (AOEActivatedEvent Event, AoeController Area)? Find(ScriptSequenceInstance run)
    {
        var context = run.GetFirstContextWithEvent<AOEActivatedEvent>();
        if (context == null)
            Warn(run, "Could not find a ScriptContextIsoObject context");
        return context is IScriptContextWithIsoObject c && c.IsoObject.Is(out AoeController? area) ? ((AOEActivatedEvent)context.Trigger!, area) : null;
    }

    /// <summary>The opponent's trap lay there as any trap.</summary>
    private static IEnumerator ShowWhatItIs(AoeController area, uint tradingCard)
    {
        // Only an opponent's trap that shows a card other than the event's needs revealing.
        if (area.IsMine || !area.Is(AoeType.Trap) || area.CardInstance.TradingCard.Id.Value == tradingCard)
            yield break;
        var card = ZepMain.FindTradingCard(tradingCard);
        if (card == null)
            yield break;
        if (card.CardDataAsset.ModelDefinition == null)
            yield return card.CardDataAsset.LoadModelDefinition();
        // Checked again, since loading takes time in which the area may go.
        if (area == null || !card.CardDataAsset.ModelDefinition.Is(out AoeDefinition? definition))
            yield break;
        area.Initialize(area.Id, area.IsMine, definition);
        // Holds the script back while the new definition loads, so that the attack animation
        // doesn't start before it is there.
        while (area != null && area.InitializationState == AoeController.InitilizationState.Loading)
            yield return null;
    }
}

/// <summary>An area goes away.</summary>
public sealed partial class InstructionAoeDestroyed : BaseInstruction
{
    [Authored] public DynamicString DestructionAnimationName { get; set; } = new DynamicStringValue();

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        var context = run.GetFirstContextWithEvent<FightObjectRemovedEvent>();
        if (context == null)
            Warn(run, "Could not find a ScriptContextIsoObject context");
        if (context is not IScriptContextWithIsoObject c || !c.IsoObject.Is(out AoeController? area) || (area.IsActivated && area.Is(AoeType.Prism)))
            return Nothing;
        return Waiting.For(AnimatedObjectUtility.PlayAnimAndWaitForCompletion(area, DestructionAnimationName.GetValue(run.Data) ?? "", null));
    }
}
