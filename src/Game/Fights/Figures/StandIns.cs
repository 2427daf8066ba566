/*
 * Gives the board bare figure types to work with: creatures, areas of effect, relics and their
 * trophy places. The members answer with fixed values, and the highlight methods have empty
 * bodies. Callers get no signs from Capacities and no match from HasFamily or Is.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Engine;

namespace Corvane.ZEP.Fights.Figures;

// Until the figures are there: what the board needs of them.

public sealed partial class SummonCapacitiesContainer : Component;

/// <summary>Where the trophies of fallen relics stand.</summary>
public sealed partial class TrophySlots
{
    [Authored] private List<Transform> m_slots = [];
}

public sealed partial class SummonController : BoardObjectWithCapacityContainer, WithCardInstance
{
    public override SummonCapacitiesContainer? Capacities => null;
    /// <summary>
    /// Null until it is assigned, in spite of its type, so it must be set before anyone reads it.
    /// </summary>
    public CardInstance CardInstance { get; private set; } = null!;
    public DataAsset? Definition { get; private set; }
    public bool HasSummoningSickness { get; set; }

    public bool HasFamily(SummonFamily family) => false;

    public override void SetTargetHighlight(Colour color, bool target)
    {
    }
}

public partial class AoeController : BoardObject, WithCardInstance
{
    public CardInstance CardInstance { get; private set; } = null!;
    public DataAsset? Definition { get; private set; }

    public bool Is(AoeType type) => false;

    public override void SetTargetHighlight(Colour color, bool target)
    {
    }
}

public sealed partial class OvrinView : BoardObjectWithCapacityContainer
{
    /// <summary>
    /// Null means that there is no container, so callers have to check before they add signs.
    /// </summary>
    public override SummonCapacitiesContainer? Capacities => null;

    public override void SetTargetHighlight(Colour color, bool target)
    {
    }
}
