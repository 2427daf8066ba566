/*
 * Puts the views of summons, areas and relics on the board once the model knows them. For summons
 * and areas, Execute and ExecuteReconnection both go to Run and differ in whether an effect is
 * shown. Run finds the event and card, loads the model definition and sound bank, creates and
 * initializes the view, waits for it and hands it to Playground.Board. A missing event or card
 * ends the step before anything is created. InstructionSpawnOvrin needs no card: its context
 * carries all values, and Spawn does the work for both ways in.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts.Targets;
using Corvane.ZEP.Screens.Animations;
using Corvane.ZEP.Sounds;

namespace Corvane.ZEP.Fights.Scripts.Instructions;

/// <summary>Brings something new onto the board, with an effect. The model has it already.</summary>
[Authored]
public abstract partial class SpawnInstruction : BaseInstruction
{
    /// <summary>
    /// Turning this off drops the delay together with the effect, since ShowEffect does both.
    /// </summary>
    [Authored] public bool InstantiateFx { get; set; } = true;

    // For cards that bring no effect or delay of their own.
    [Authored] public Vector3 DefaultSpawnParticleOffset { get; set; }
    [Authored] public PrefabName? DefaultSpawnParticlePrefab { get; set; }
    [Authored] public DynamicFloat DefaultWaitDelay { get; set; } = 0;

    public override IEnumerator Execute(ScriptSequenceInstance run) => Run(run, InstantiateFx);

    /// <summary>
    /// InstantiateFx is not consulted here: after a reconnection the view is made without effect or
    /// delay.
    /// </summary>
    public override IEnumerator ExecuteReconnection(ScriptSequenceInstance run) => Run(run, withEffect: false);

    protected abstract IEnumerator Run(ScriptSequenceInstance run, bool withEffect);

    /// <summary>The event with its cell; null, with a warning, when the script is about something else.</summary>
    protected (T Event, Vector3 Cell)? Find<T>(ScriptSequenceInstance run) where T : GameEvent
    {
        // Just one context is asked, and its trigger must be a T. Its cell is returned with the
        // event so that both come from the same context.
        var context = run.GetFirstContext<IScriptContextWithTargetCell>();
        if (context?.Trigger is T evt)
            return (evt, context.TargetedCell);
        Warn(run, context == null ? "Could not find a ScriptContextTargetCell context" : $"Context trigger is not a {typeof(T).Name}");
        return null;
    }

    /// <summary>
    /// Callers must stop on null; the warning has already been logged here.
    /// </summary>
    protected TradingCardAsset? FindCard(ScriptSequenceInstance run, uint tradingCard)
    {
        var card = ZepMain.FindTradingCard(tradingCard);
        if (card == null)
            Warn(run, $"There is no card {tradingCard} to show");
        return card;
    }

    /// <summary>What has just come may be a target of the card that the player holds.</summary>
    protected static void RefreshTargetHighlights()
    {
        var tooltips = ZepMain.MatchTooltipFactory;
        if (tooltips != null)
            tooltips.RefreshTargetHighlights();
    }

    /// <summary>Loads how the card looks on the board, if nobody has yet. Without it the view shows a place-holder.</summary>
    protected static IEnumerator LoadModel(TradingCardAsset card)
    {
        // Loading may still leave no definition, or one of another type, so the callers read
        // ModelDefinition again afterwards and check its type.
        if (card.CardDataAsset.ModelDefinition == null)
            yield return card.CardDataAsset.LoadModelDefinition();
    }

    /// <summary>
    /// Without a name or a ready audio manager this ends at once, and the spawning goes on without
    /// the bank.
    /// </summary>
    protected static IEnumerator LoadBank(AudioConfiguration.Category category, string? name)
    {
        var audio = ZepMain.AudioManager;
        if (!string.IsNullOrEmpty(name) && audio != null && audio.Initialized)
            yield return Waiting.For(audio.LoadBank(category, name));
    }

    /// <summary>
    /// The card's own effect comes first, and the default is used only if orDefault allows it. With
    /// no effect there is no delay either. The card's delay wins if it is zero or more; null or a
    /// negative one falls back to DefaultWaitDelay, which counts only above zero. So 0.5 waits half
    /// a second, -1 with a default of 0.3 waits 0.3, and null with a default of 0 does not wait.
    /// </summary>
    protected IEnumerator ShowEffect(ScriptSequenceInstance run, SceneObject? own, bool orDefault, Vector3 cell, float? delay)
    {
        var effect = own != null || !orDefault ? own : run.Data.GetPrefab(DefaultSpawnParticlePrefab);
        if (effect == null)
            yield break;
        InstructionPrefabInBoard.Instantiate(effect, cell.ToCoords(), DefaultSpawnParticleOffset);
        if (delay is >= 0 and var given)
            yield return Waitable.Seconds(given);
        else if (DefaultWaitDelay.GetValue(run.Data) is > 0 and var seconds)
            yield return Waitable.Seconds(seconds);
    }
}

[Authored]
public sealed partial class InstructionSpawnSummon : SpawnInstruction
{
    protected override IEnumerator Run(ScriptSequenceInstance run, bool withEffect)
    {
        // The pattern fails on null, so this line both leaves when Find found nothing and unpacks
        // the event and its cell.
        if (Find<NewSummonEvent>(run) is not var (evt, cell))
            yield break;
        var card = FindCard(run, evt.TradingCardId);
        if (card == null)
            yield break;
        yield return LoadModel(card);
        var definition = card.CardDataAsset.ModelDefinition.Is(out SummonDefinition? found) ? found : null;
        yield return LoadBank(AudioConfiguration.Category.Summon, definition == null ? null : definition.AudioBankName);

        var summon = GameSingleton.CreateSummon(cell);
        summon.SceneObject.Name = $"{evt.ConcernedFightObject}";
        summon.Initialize(evt.ConcernedFightObject, ZepMain.FightInfo!.GetSide(evt.OwnerFighter).IsMine(), new CardInstance(evt.CardInstanceId, card));
        // A failed initialization must end the wait too, or the script would hang here. The summon
        // is then put on the board all the same.
        while (!summon.IsInitialized && !summon.InitializationHasFailed)
            yield return null;
        ZepMain.Playground!.Board.AddSummon(summon);
        RefreshTargetHighlights();
        // The range is taken from the synchronized state of the object. If there is no such state,
        // HasRange keeps what it had.
        if (ZepMain.BoardSynchronizedState!.Get<SummonSynchronizedState>(evt.ConcernedFightObject) is { } state)
            summon.HasRange = state.Range != null;
        // The summon is on the board already, but the effect's delay passes before FadeIn, so the
        // effect leads and the figure follows.
        if (withEffect)
            yield return ShowEffect(run, definition == null ? null : definition.SpawnParticle, orDefault: true, cell, definition == null ? null : definition.SpawnDelay);
        summon.FadeIn();
        if (evt.HasSummoningSickness)
            summon.HasSummoningSickness = true;
        summon.StartIdle();
    }
}

public sealed partial class InstructionSpawnAoe : SpawnInstruction
{
    [Authored] public DynamicString SpawnAnimationName { get; set; } = new DynamicStringValue();

    protected override IEnumerator Run(ScriptSequenceInstance run, bool withEffect)
    {
        if (Find<NewAOEEvent>(run) is not var (evt, cell))
            yield break;
        var card = FindCard(run, evt.TradingCardId);
        if (card == null)
            yield break;
        yield return LoadModel(card);
        // Plain stands in for a missing definition or one of another type, so the lines below need
        // no null checks, unlike those for a summon.
        var definition = card.CardDataAsset.ModelDefinition.Is(out AoeDefinition? found) ? found : AoeDefinition.Plain;
        yield return LoadBank(AudioConfiguration.Category.Aoe, definition.AudioBankName);
        // The effect and its delay come before the area is even created, whereas a summon is
        // created first.
        if (withEffect)
            yield return ShowEffect(run, definition.SpawnParticle, definition.UseDefaultParticle, cell, definition.SpawnDelay);

        var area = GameSingleton.CreateAoe(cell, definition.PrefabType);
        area.SceneObject.Name = $"{evt.ConcernedFightObject}";
        area.Initialize(evt.ConcernedFightObject, ZepMain.FightInfo!.GetSide(evt.OwnerFighter).IsMine(), new CardInstance(evt.CardInstanceId, card));
        while (area.InitializationState == AoeController.InitilizationState.Loading)
            yield return null;
        // The area is added even if loading failed, so that the board knows of it. Only the
        // highlights and the animation are kept for one that has loaded.
        ZepMain.Playground!.Board.AddAoe(area);
        if (area.InitializationState != AoeController.InitilizationState.Loaded)
            yield break;
        RefreshTargetHighlights();
        // This does not depend on withEffect, so the animation is played after a reconnection as
        // well. A null or empty name leaves it out.
        if (SpawnAnimationName.GetValue(run.Data) is { Length: > 0 } animation)
            AnimatedObjectUtility.PlayAnimAndGotoIdle(area, animation);
    }
}

/// <summary>Lets a relic stand where its context says.</summary>
[Authored]
public sealed partial class InstructionSpawnOvrin : BaseInstruction
{
    /// <summary>
    /// A new relic plays its spawn animation and then idles. On null, Spawn has already logged the
    /// reason.
    /// </summary>
    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        var relic = Spawn(run);
        if (relic != null)
            AnimatedObjectUtility.PlayAnimAndGotoIdle(relic, "spawn");
        return Nothing;
    }

    /// <summary>
    /// The relic was there before the connection was lost, so it starts idling directly.
    /// </summary>
    public override IEnumerator ExecuteReconnection(ScriptSequenceInstance run)
    {
        var relic = Spawn(run);
        if (relic != null)
            relic.StartIdle();
        return Nothing;
    }

    /// <summary>
    /// Works without a trigger, because id, type, owner, life and damage boost are read from the
    /// context itself. The relic is placed and initialized before the board receives it.
    /// </summary>
    private OvrinView? Spawn(ScriptSequenceInstance run)
    {
        if (run.GetFirstContext<ScriptContextOvrinSpawn>() is not { } context)
        {
            Warn(run, "Could not find a ScriptContextOvrinSpawn context");
            return null;
        }
        var relic = ZepMain.MatchPrefabsFactory!.OvrinPrefab.Copy();
        // X and Y are the cell's coordinates cut to whole numbers, and the height is 0.
        relic.LocalIsoPosition = new(context.X, context.Y, 0);
        relic.Initialize(context.Id, context.Type, context.IsMine, context.Life, context.DamageBoost);
        ZepMain.Playground!.Board.AddOvrin(relic);
        return relic;
    }
}
