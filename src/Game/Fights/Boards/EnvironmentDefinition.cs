using com.corvane.zep.data;
using Engine;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>How a side's half of the board looks.</summary>
public sealed partial class EnvironmentDefinition : DataAsset
{
    [Authored] public Sprite? Cell { get; private set; }
    [Authored] public Sprite? CellSpawn { get; private set; }
    [Authored] public Sprite? CellSpawnIndicator { get; private set; }
    [Authored] public Sprite? CellSpawnIndicatorBonus { get; private set; }
    [Authored] public Sprite? OvrinHidden { get; private set; }
    [Authored] public Sprite? OvrinShadow { get; private set; }
    [Authored] public Sprite? OvrinShellPlayer { get; private set; }
    [Authored] public Sprite? OvrinLifeAllyBackground { get; private set; }
    [Authored] public Sprite? OvrinLifeAllySquare { get; private set; }
    [Authored] public Sprite? OvrinLifeOpponentBackground { get; private set; }
    [Authored] public Sprite? OvrinLifeOpponentSquare { get; private set; }

    public Sprite? GetOvrin(OvrinType type, bool visible) => null;
}

/// <summary>How a place looks and sounds behind the board.</summary>
public sealed partial class EnvironmentBackgroundDefinition : DataAsset
{
    [Authored] public string AudioBankName { get; private set; } = "";
}
