/*
 * Resolves script targets that are views off the board grid into a component, a world position or
 * a sorting layer id. The card and god targets pick a fitting context out of the running sequence,
 * and the lookups then cast the context they are given back to that interface. Nothing is cached:
 * each call reads the current state of ZepMain again. What can't be found comes back as null, or
 * as layer 0.
 */
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Scripts.Targets;

// What isn't on the board: cards, gods, piles and the screen. "PlayerGod" is the local player's here, whoever's turn it is.

[Authored]
public sealed partial class TargetCardView : BaseTarget, IBaseTargetWithContext, IBaseTargetWithTarget, IBaseTargetWithWorldPosition
{
    public IScriptContext? GetContext(ScriptSequenceInstance run) => run.GetFirstContext<IScriptContextWithCardView>();

    /// <summary>
    /// A null context, or one of another kind, gives null here and so no position either.
    /// </summary>
    public Component? GetTarget(IScriptContext? context) => (context as IScriptContextWithCardView)?.CardView;

    public Vector3? GetWorldPosition(IScriptContext? context)
    {
        var card = GetTarget(context);
        return card == null ? null : card.Transform.Position;
    }
}

public sealed partial class TargetGodView : BaseTarget, IBaseTargetWithContext, IBaseTargetWithTarget, IBaseTargetWithWorldPosition, IBaseTargetWithSortingLayerId
{
    /// <summary>
    /// The first two ignore the context; the last two need a god in it and give null without one.
    /// </summary>
    public enum God { PlayerGod, OpponentGod, ContextValue, OppositeContextValue }

    [Authored] public God GodTarget { get; set; }
    /// <summary>
    /// When off, the layer is 0, just as when no god is found.
    /// </summary>
    [Authored] public bool UseGodSortingLayer { get; set; } = true;

    public IScriptContext? GetContext(ScriptSequenceInstance run) => run.GetFirstContext<IScriptContextWithGodView>();

    public Component? GetTarget(IScriptContext? context) => Find(context);

    public Vector3? GetWorldPosition(IScriptContext? context)
    {
        // The place belongs to the god's side of the screen and the offset to the god, so both
        // must be there.
        var (god, screen) = (Find(context), ZepMain.FrontGameUI);
        // A portrait's own place is a corner of it.
        return god == null || screen == null ? null : screen.GetGodPosition(god.FightSide) + god.OffsetFX;
    }

    public int GetSortingLayerId(IScriptContext? context)
    {
        var god = UseGodSortingLayer ? Find(context) : null;
        return god == null ? 0 : god.IsMine ? ZepMain.MatchPrefabsFactory!.PlayerSortingLayerId : ZepMain.MatchPrefabsFactory!.OpponentSortingLayerId;
    }

    private GodViewBase? Find(IScriptContext? context)
    {
        // The last arm takes the avatar across from the context's god: if that one is mine, the
        // opponent's is returned.
        var own = (context as IScriptContextWithGodView)?.GodView;
        return GodTarget switch
        {
            God.PlayerGod => GodOf(isMine: true),
            God.OpponentGod => GodOf(isMine: false),
            God.ContextValue => own,
            _ => own == null ? null : GodOf(!own.IsMine),
        };
    }

    private static GodViewBase? GodOf(bool isMine)
    {
        // The fight info is only read once the screen is known to exist.
        var (screen, info) = (ZepMain.FrontGameUI, ZepMain.FightInfo!);
        return screen == null ? null : screen.GetAvatar((isMine ? info.Allied : info.Opponent).Index);
    }
}

public sealed partial class TargetDeckView : BaseTarget, IBaseTargetWithTarget, IBaseTargetWithWorldPosition, IBaseTargetWithSortingLayerId
{
    public enum God { PlayerGod, OpponentGod, Current, Opposite, Context }

    [Authored] public PileType Type { get; set; }
    [Authored] public God GodTarget { get; set; }

    public Component? GetTarget(IScriptContext? context) => Find(context);

    public Vector3? GetWorldPosition(IScriptContext? context)
    {
        var pile = Find(context);
        if (pile != null)
            return pile.Transform.Position;
        // With a missing context this follows the warning of Find, so one call logs twice.
        EngineLog.Warning($"[TargetDeckView] Could not find requested board pile: {GodTarget}, {Type}");
        return null;
    }

    public int GetSortingLayerId(IScriptContext? context)
    {
        var looks = ZepMain.MatchPrefabsFactory!;
        // A fixed side is answered without looking for the pile, so its layer doesn't depend on
        // the pile being found.
        if (GodTarget is God.PlayerGod or God.OpponentGod)
            return GodTarget == God.PlayerGod ? looks.PlayerSortingLayerId : looks.OpponentSortingLayerId;
        var pile = Find(context);
        return pile == null ? 0 : pile.IsMine ? looks.PlayerSortingLayerId : looks.OpponentSortingLayerId;
    }

    private BoardPile? Find(IScriptContext? context)
    {
        // The cast to a nullable side keeps "no god in the context" apart from a real side.
        var side = GodTarget switch
        {
            God.PlayerGod => FightSide.Allied,
            God.OpponentGod => FightSide.Opponent,
            God.Current => Acting.Side,
            God.Opposite => Acting.Side.Swap(),
            _ => (context as IScriptContextWithGodView)?.GodView is var god && god != null ? god.FightSide : (FightSide?)null,
        };
        if (side is { } known)
            return ZepMain.Playground!.Board.GetPile(known, Type);
        EngineLog.Warning("[TargetDeckView] context not found. Expected : IScriptContextWithGodView.");
        return null;
    }
}

public sealed partial class TargetScreenCenter : BaseTarget, IBaseTargetWithWorldPosition, IBaseTargetWithSortingLayerId
{
    /// <summary>In the scene.</summary>
    [Authored] public Vector3 Offset { get; set; }
    [Authored] public MatchPrefabsFactory.Layer Layer { get; set; } = MatchPrefabsFactory.Layer.Default;

    /// <summary>
    /// The offset is the position itself; neither screen nor camera is asked.
    /// </summary>
    public Vector3? GetWorldPosition(IScriptContext? context) => Offset;
    public int GetSortingLayerId(IScriptContext? context) => ZepMain.MatchPrefabsFactory!.GetSortingLayerId(Layer);
}
