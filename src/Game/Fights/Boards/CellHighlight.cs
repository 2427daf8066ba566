using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>Marks the cell that a card would go to.</summary>
public sealed partial class CellHighlight : Component
{
    [Authored] private float m_zOffset = -0.15f;

    /// <summary>The pointer has come to a cell.</summary>
    [Authored] public event Action? OnDisplay;

    /// <summary>It lies only between the relics.</summary>
    public void Display(Coords coords)
    {
        OnDisplay?.Invoke();
        var playground = ZepMain.Playground;
        var cell = coords.x is < 1 or >= BoardHelper.COLUMNS - 1 || playground == null ? null : playground.Board.GetBoardCell(coords);
        if (cell == null)
            return;
        Transform.SetParent(cell.Transform, keepWorld: false);
        SceneObject.Active = true;
    }

    public void Hide() => SceneObject.Active = false;

    protected override void WhenCreated()
    {
        var playground = ZepMain.Playground;
        if (playground != null)
            Transform.SetParent(playground.InstantiationTransform, keepWorld: false);
        Transform.LocalPosition = new(0, 0, m_zOffset);
        Hide();
    }
}

/// <summary>How the way of a summon is marked on its cells.</summary>
public sealed partial class MovementTooltipDefinition : DataAsset
{
    [Authored] public Sprite? Start { get; private set; }
    [Authored] public Sprite? Path { get; private set; }

    /// <summary>Where one of its moves ends.</summary>
    [Authored] public Sprite? Waypoint { get; private set; }

    [Authored] public Sprite? End { get; private set; }

    /// <summary>Where something happens to it, after which nobody knows its way.</summary>
    [Authored] public Sprite? Halt { get; private set; }

    /// <summary>The marks are white.</summary>
    [Authored] public Colour Colour { get; private set; } = Colour.White;

    [Authored] public float ZOffset { get; private set; } = -0.15f;

    /// <summary>Heard as long as the way is shown.</summary>
    [Authored] public string AudioAsset { get; private set; } = "";

    [Authored] public float AlphaTweenDuration { get; private set; } = 0.06667f;

    /// <summary>From one mark to the next.</summary>
    [Authored] public float AlphaTweenDelay { get; private set; } = 0.03333f;
}
