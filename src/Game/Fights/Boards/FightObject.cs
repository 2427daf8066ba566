using com.corvane.zep.data;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>What belongs to one side of a fight.</summary>
public interface TeamMembership
{
    FightSide FightSide { get; }
}

/// <summary>What the pointer can find, and what a card then aims at.</summary>
public interface WithCardTargetLocation
{
    CardTargetLocation GetCardTargetLocation();
}

/// <summary>How a thing of the board stands out while it is pointed at.</summary>
public sealed partial class FightObjectTooltipParameters : DataAsset
{
    [Authored] public System.Numerics.Vector3 HighlightScaleValue { get; private set; } = System.Numerics.Vector3.One;
    [Authored] public Curve ScaleCurve { get; private set; } = new(new(0, 0), new(1, 1));
    [Authored] public float ScaleDuration { get; private set; }
}

/// <summary>A creature, an area or a relic as it is shown.</summary>
public abstract partial class FightObject : IsoObject, TeamMembership, WithProperty, WithCardTargetLocation
{
    // One property may be there more than once.
    private readonly List<SummonProperty> m_properties = [];

    /// <summary>As the server counts.</summary>
    public int Id { get; protected set; }

    /// <summary>It belongs to the local player.</summary>
    public bool IsMine { get; protected set; }

    public bool IsSilenced { get; set; }

    /// <summary>What a card does to it as long as it lasts.</summary>
    public FightObjectPersistentFx? AttachedPersistentFx { get; private set; }

    public virtual FightSide FightSide => IsMine ? FightSide.Allied : FightSide.Opponent;

    public virtual void SetProperty(SummonProperty property) => m_properties.Add(property);

    public virtual bool HasProperty(SummonProperty property) => m_properties.Contains(property);

    public virtual void UnsetProperty(SummonProperty property) => m_properties.RemoveAll(p => p == property);

    public virtual CardTargetLocation GetCardTargetLocation() => new CardTargetCell(Coords);

    /// <summary>Shows whether a card that is about to be played reaches it.</summary>
    /// <param name="target">The card can be aimed at it.</param>
    public abstract void SetTargetHighlight(Colour color, bool target);

    /// <summary>Lets it stand out because the pointer rests on it.</summary>
    public abstract void Highlight(bool value, FightObjectTooltipParameters parameters);

    /// <summary>There is room for one; a second is dropped.</summary>
    public void AttachPersistentFx(FightObjectPersistentFx fx)
    {
        if (AttachedPersistentFx != null)
            EngineLog.Info($"FightObject already contains a persistent fx: {AttachedPersistentFx.Effect}");
        else
            AttachedPersistentFx = fx;
    }

    public void DetachPersistentFx(FightObjectPersistentFxEffect effect)
    {
        if (AttachedPersistentFx == null)
            EngineLog.Warning("Tried to detach a PersistentFx effect but the fight object has none.");
        else if (AttachedPersistentFx.Effect != effect)
            EngineLog.Warning($"FightObject attached PersistentFx effect ({AttachedPersistentFx.Effect}) does not match effect to detach: {effect}");
        else
            AttachedPersistentFx = null;
    }
}
