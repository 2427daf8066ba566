/*
 * Holds the sprites that dress one half of the board, as authored data with private setters.
 * Callers read a sprite from its property, or let GetOvrin choose a relic's picture by type and
 * visibility. Each sprite may be null, so whoever draws one has to allow for that.
 */
using com.corvane.zep.data;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>How a side's half of the board looks: its cells, its relics, and the decor around them. What is left out isn't there.</summary>
public sealed partial class EnvironmentDefinition : DataAsset
{
    [Authored] public Sprite? CardPoolDeck { get; private set; }
    [Authored] public Sprite? CardPoolDeckBaseBack { get; private set; }
    [Authored] public Sprite? CardPoolDeckBaseFront { get; private set; }
    [Authored] public Sprite? CardPoolDeckFront { get; private set; }
    [Authored] public Sprite? CardPoolEnd { get; private set; }
    [Authored] public Sprite? CardPoolStart { get; private set; }
    [Authored] public Sprite? CardPoolStartShadow { get; private set; }
    [Authored] public Sprite? CardPoolTrophy { get; private set; }
    [Authored] public Sprite? CardPoolTrophyBase { get; private set; }
    [Authored] public Sprite? Cell { get; private set; }
    [Authored] public Sprite? CellSpawn { get; private set; }
    [Authored] public Sprite? CellSpawnIndicator { get; private set; }

    /// <summary>Of columns that opened later.</summary>
    [Authored] public Sprite? CellSpawnIndicatorBonus { get; private set; }

    [Authored] public Sprite? OvrinCardinalRed { get; private set; }
    [Authored] public Sprite? OvrinEbony { get; private set; }
    [Authored] public Sprite? OvrinEmerald { get; private set; }
    [Authored] public Sprite? OvrinFake { get; private set; }
    /// <summary>
    /// Stands for a relic of whatever type while GetOvrin is asked with visible false, so the
    /// picture doesn't tell the type.
    /// </summary>
    [Authored] public Sprite? OvrinHidden { get; private set; }
    [Authored] public Sprite? OvrinIvory { get; private set; }
    [Authored] public Sprite? OvrinLifeAllyBackground { get; private set; }
    [Authored] public Sprite? OvrinLifeAllySquare { get; private set; }
    [Authored] public Sprite? OvrinLifeOpponentBackground { get; private set; }
    [Authored] public Sprite? OvrinLifeOpponentSquare { get; private set; }
    [Authored] public Sprite? OvrinOchre { get; private set; }
    [Authored] public Sprite? OvrinShadow { get; private set; }

    /// <summary>Over an own relic that the other player doesn't know yet.</summary>
    [Authored] public Sprite? OvrinShellPlayer { get; private set; }

    [Authored] public Sprite? OvrinTurquoise { get; private set; }
    [Authored] public Sprite? OvrinWallBase { get; private set; }
    [Authored] public Sprite? OvrinWallEnd { get; private set; }
    [Authored] public Sprite? OvrinWallPicto { get; private set; }
    [Authored] public Sprite? OvrinWallRepeat { get; private set; }
    [Authored] public Sprite? OvrinWallStart { get; private set; }
    [Authored] public Sprite? SideSeparatorLeft { get; private set; }
    [Authored] public Sprite? SideSeparatorRight { get; private set; }

    /// <summary>
    /// Read from Name at each call and not stored, so a changed Name changes the id too.
    /// </summary>
    public string GetId => Name;

    /// <summary>
    /// Visibility is checked before the type: Ebony with visible false gives OvrinHidden, with
    /// visible true OvrinEbony. Fake is hidden in the same way. Null means either that the type has
    /// no arm here or that its sprite was left out, and the caller can't tell which. A new type
    /// needs its own property and arm, or it comes out as null once visible.
    /// </summary>
    public Sprite? GetOvrin(OvrinType type, bool visible) => !visible ? OvrinHidden : type switch
    {
        OvrinType.Fake => OvrinFake,
        OvrinType.Ebony => OvrinEbony,
        OvrinType.Emerald => OvrinEmerald,
        OvrinType.Ivory => OvrinIvory,
        OvrinType.Ochre => OvrinOchre,
        OvrinType.CardinalRed => OvrinCardinalRed,
        OvrinType.Turquoise => OvrinTurquoise,
        _ => null,
    };
}
