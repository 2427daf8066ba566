using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens.Drawing;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>
/// The cells of the board. In the scene they lie as the local player sees them, his relics in column 0; the server counts the same for
/// both players. Only the columns between the relics ever move or change their colour.
/// </summary>
public sealed partial class BoardCellCollection : Component
{
    private const int FIRST_PLAYING = BoardHelper.MAX_ROWS, LAST_PLAYING = FIRST_PLAYING * (BoardHelper.COLUMNS - 1) - 1;

    // Of summons on each side.
    private const int MOST_SPAWN_COLUMNS = 4;

    // Out of sight, until the intro raises them.
    private const float SUNK = -25;

    private const string SPAWN_INDICATOR = "spawn_indicator", SEPARATOR_LEFT = "side_separator_left", SEPARATOR_RIGHT = "side_separator_right", CLOSED = "closed", SIDE = "side";

    // Every other line, so that lines can be told apart.
    private static readonly Colour s_alternate = new(0.9f, 0.9f, 0.9f);

    private readonly BoardCell[] m_cells = new BoardCell[BoardHelper.COLUMNS * BoardHelper.MAX_ROWS];
    private readonly List<BoardCell> m_movementTooltipActiveCells = new(8);
    private readonly List<BoardCell> m_affectedTooltipActiveCells = [];
    private readonly List<BoardCellEffect> m_activeEffects = [];
    private readonly List<BoardCellEffect> m_activeBaseHeightEffects = [];

    [Authored] private SceneObject m_cell;

    /// <summary>Under the relics.</summary>
    [Authored] private Sprite m_relicCell;

    /// <summary>Of lines that the fight leaves out.</summary>
    [Authored] private Sprite m_blockedCell;

    /// <summary>Over the cells of each half, whatever its god's colours are: those of the discs under creatures.</summary>
    [Authored] private Colour m_ownSide = Colour.Clear, m_rivalSide = Colour.Clear;

    [Authored] private float m_movementTooltipHeight = 0.2f;
    [Authored] private float m_movementTooltipWaypointHeight = 0.35f;
    [Authored] private float m_movementTooltipTweebDuration = 0.06666667f;
    [Authored] private float m_movementTooltipTweenDelta = 0.05f;
    [Authored] private float m_affectedTooltipHeight = 0.3f;
    [Authored] private float m_affectedTweenDuration = 0.06666667f;
    [Authored] private float m_ovrinAttackerHeight;
    [Authored] private float m_ovrinAttackerDuration;
    [Authored] private float m_trapHeight = -0.3f;
    [Authored] private float m_trapDuration = 0.25f;

    /// <summary>How far what is lit up comes forward.</summary>
    [Authored] private float m_cellHighlightContentOffset;

    private int m_allySpawnLineCount = 1, m_opponentSpawnLineCount = 1;
    private Routine m_effectsCoroutine, m_baseHeightEffectsCoroutine;

    private static int Lines => BoardHelper.MAX_ROWS - IsoWorld.LineCountOffset;

    private ReadOnlySpan<BoardCell> PlayingCells => m_cells.AsSpan(FIRST_PLAYING..(LAST_PLAYING + 1));

    /// <summary>Dresses the cells.</summary>
    public void Initialize(EnvironmentDefinition? ally, EnvironmentDefinition? opponent, EnvironmentBackgroundDefinition? background)
    {
        var colour = background == null ? Colour.White : background.BoardColorModifier;
        for (int x = 0; x < BoardHelper.COLUMNS; x++)
        {
            bool isMine = x < BoardHelper.COLUMNS / 2;
            int distance = isMine ? x : BoardHelper.COLUMNS - 1 - x;
            var look = isMine ? ally : opponent;
            if (distance == 0)
                SetupLine(x, m_relicCell, null, false, colour);
            else if (look == null)
                SetupLine(x, null, null, false, colour);
            else
            {
                bool isOpen = distance <= (isMine ? m_allySpawnLineCount : m_opponentSpawnLineCount);
                SetupLine(x, isOpen && look.CellSpawn != null ? look.CellSpawn : look.Cell,
                    distance == 1 ? look.CellSpawnIndicator : look.CellSpawnIndicatorBonus, isOpen, colour);
            }
        }
    }

    /// <summary>By the server's count; null off the board.</summary>
    public BoardCell? GetCell(Coords cell)
    {
        if (cell.x is < 0 or >= BoardHelper.COLUMNS || cell.y < 0 || cell.y >= Lines)
            return null;
        return GetCell(GetCellLocation(new(cell.x, cell.y)));
    }

    /// <summary>By its place in the scene; null off the board.</summary>
    public BoardCell? GetCell(Vector2 location)
    {
        var (x, y) = ((int)location.X, (int)location.Y);
        return x is < 0 or >= BoardHelper.COLUMNS || y is < 0 or >= BoardHelper.MAX_ROWS ? null : m_cells[x * BoardHelper.MAX_ROWS + y];
    }

    /// <summary>From the server's count to the place in the scene.</summary>
    public static Vector2 GetCellLocation(Vector2 server) => IsoWorld.Reversed
        ? new(BoardHelper.COLUMNS - 1 - server.X, BoardHelper.MAX_ROWS - 1 - (server.Y + (IsoWorld.LineCountOffset >> 1)))
        : new(server.X, server.Y + IsoWorld.LineOffset);

    /// <summary>And back.</summary>
    public static Vector2 GetServerLocation(Vector2 scene) => IsoWorld.Reversed ? GetCellLocation(scene) : new(scene.X, scene.Y - IsoWorld.LineOffset);

    /// <summary>The server's row that lies in a line of the scene; null for a line that the fight leaves out.</summary>
    public static int? GetRow(int sceneLine)
    {
        for (int row = 0; row < Lines; row++)
        {
            if ((int)GetCellLocation(new(0, row)).Y == sceneLine)
                return row;
        }
        return null;
    }

    /// <summary>How many columns the player can summon in.</summary>
    public void SetAllySpawnLineCount(int value, EnvironmentDefinition? look)
        => SetSpawnLineCount(ref m_allySpawnLineCount, value, look, static distance => distance);

    public void SetOpponentSpawnLineCount(int value, EnvironmentDefinition? look)
        => SetSpawnLineCount(ref m_opponentSpawnLineCount, value, look, static distance => BoardHelper.COLUMNS - 1 - distance);

    /// <summary>Sinks the cells out of sight; the waves of the intro give them their heights.</summary>
    public void InitCellPositions()
    {
        foreach (var cell in PlayingCells)
            cell.IsoObject.LocalIsoPosition = cell.IsoObject.LocalIsoPosition with { Z = SUNK };
    }

    /// <summary>Takes effect with <see cref="ApplyTargetHighlights"/>. The cells of the relics, too, are darker than those that can be chosen.</summary>
    public void PrepareTargetHighlights(Colour color)
    {
        foreach (var cell in m_cells)
            cell.TintGroup.Color = color;
    }

    public void ApplyTargetHighlights()
    {
        foreach (var cell in m_cells)
        {
            if (cell.TintGroup.IsDirty)
                cell.TintGroup.UpdateRenderers();
        }
    }

    public void SetTargetHighlights(Colour color)
    {
        PrepareTargetHighlights(color);
        ApplyTargetHighlights();
    }

    /// <summary>Raises the way of a summon, a little higher where each of its moves ends.</summary>
    /// <param name="direction">1 up the columns, -1 down.</param>
    /// <param name="untilOvrin">Further than one move, up to the relics.</param>
    /// <param name="stops">The columns where its moves end; without them each is as long as it can be.</param>
    public void ShowMovementTooltip(Coords start, int direction, int movementPoints, bool untilOvrin, IReadOnlySet<int>? stops = null)
    {
        HideMovementTooltip();
        int count = direction > 0 ? BoardHelper.COLUMNS - 1 - start.x : start.x, started = 0;
        for (int i = 0; i < count; i++)
        {
            var cell = GetCell(new Coords(start.x + i * direction, start.y));
            if (cell == null)
                return;
            bool isWaypoint = stops?.Contains(start.x + i * direction) ?? (i > 0 && movementPoints > 0 && i % movementPoints == 0);
            if (Raise(cell, isWaypoint ? m_movementTooltipWaypointHeight : m_movementTooltipHeight, m_movementTooltipTweebDuration,
                m_movementTooltipTweenDelta * started))
                started++;
            m_movementTooltipActiveCells.Add(cell);
            if (i == movementPoints && !untilOvrin)
                return;
        }
    }

    public void HideMovementTooltip() => Lower(m_movementTooltipActiveCells, m_movementTooltipTweebDuration, m_movementTooltipTweenDelta);

    public void ShowAffectedTooltip(IEnumerable<CardTargetLocationPlayable> targets)
    {
        HideAffectedTooltip();
        foreach (var target in targets.OfType<CardTargetCell>())
        {
            var cell = GetCell(target.Coords);
            if (cell == null)
                continue;
            Raise(cell, m_affectedTooltipHeight, m_affectedTweenDuration, 0);
            m_affectedTooltipActiveCells.Add(cell);
        }
    }

    public void HideAffectedTooltip() => Lower(m_affectedTooltipActiveCells, m_affectedTweenDuration, 0);

    /// <summary>Marks the cell of a summon that strikes relics from there.</summary>
    public void ShowOvrinAttacker(BoardCell cell) => Shift(cell, m_ovrinAttackerHeight, m_ovrinAttackerDuration, BoardCell.HeightAnimationType.ToBaseValue);

    public void HideOvrinAttacker(BoardCell cell) => Shift(cell, -m_ovrinAttackerHeight, m_ovrinAttackerDuration, BoardCell.HeightAnimationType.ToTargetValue);

    /// <summary>A trap lies lower.</summary>
    public void ShowTrap(BoardCell cell) => Shift(cell, m_trapHeight, m_trapDuration, BoardCell.HeightAnimationType.ToBaseValue);

    public void HideTrap(BoardCell cell) => Shift(cell, -m_trapHeight, m_trapDuration, BoardCell.HeightAnimationType.ToTargetValue);

    /// <summary>Gives every cell the height that suits what stands on it, whoever has come or gone without a word.</summary>
    /// <param name="attackers">The cells of summons that strike relics from there.</param>
    /// <param name="traps">Those where traps lie.</param>
    /// <returns>How many lay too high or too low.</returns>
    public int Settle(IReadOnlyCollection<BoardCell> attackers, IReadOnlyCollection<BoardCell> traps)
    {
        int wrong = 0;
        foreach (var cell in PlayingCells)
        {
            float lift = attackers.Count(a => a == cell) * m_ovrinAttackerHeight + traps.Count(t => t == cell) * m_trapHeight;
            if (MathF.Abs(lift - cell.Lift) < 1e-4f)
                continue;
            Shift(cell, lift - cell.Lift, m_trapDuration, BoardCell.HeightAnimationType.ToTargetValue);
            wrong++;
        }
        return wrong;
    }

    public void HighlightCellContent(BoardCell cell, bool value) => cell.SetTransformOffset(value ? m_cellHighlightContentOffset : 0);

    public void AddEffect(BoardCellEffect effect)
    {
        if (effect.IsBaseHeightEffect || !TryBuild(effect))
            return;
        if (!m_effectsCoroutine.Running)
            m_effectsCoroutine = Run(RunEffects());
        Begin(effect, m_activeEffects);
    }

    public void AddBaseHeightEffect(BoardCellEffect effect)
    {
        if (!effect.IsBaseHeightEffect || !TryBuild(effect))
            return;
        if (!m_baseHeightEffectsCoroutine.Running)
            m_baseHeightEffectsCoroutine = Run(RunBaseHeightEffects());
        Begin(effect, m_activeBaseHeightEffects);
        ShowClosed(effect);
    }

    protected override void WhenCreated()
    {
        for (int i = 0; i < m_cells.Length; i++)
        {
            var (x, y) = Math.DivRem(i, BoardHelper.MAX_ROWS);
            var made = m_cell.Copy(Transform);
            made.Name = $"cell {x} {y}";
            m_cells[i] = new(made);
            m_cells[i].IsoObject.LocalIsoPosition = new(x, y, 0);
        }
    }

    protected override void EachFrame()
    {
        foreach (var cell in m_cells)
            cell.OnUpdate();
    }

    private static bool Raise(BoardCell cell, float height, float duration, float delay)
    {
        cell.OverrideBaseHeight(height);
        return cell.AnimateHeight(height, duration, delay, null, null, BoardCell.HeightAnimationType.MovementTooltip);
    }

    /// <summary>The last cell first.</summary>
    private static void Lower(List<BoardCell> cells, float duration, float step)
    {
        int started = 0;
        for (int i = cells.Count - 1; i >= 0; i--)
        {
            cells[i].ClearBaseHeightOverride();
            if (cells[i].AnimateHeight(cells[i].BaseHeight, duration, step * started, null, null, BoardCell.HeightAnimationType.MovementTooltip))
                started++;
        }
        cells.Clear();
    }

    private static void Shift(BoardCell cell, float by, float duration, BoardCell.HeightAnimationType type)
    {
        cell.LiftBy(by);
        cell.AnimateHeight(cell.TargetHeight, duration, 0, null, null, type);
    }

    private static void ShowSpawnIndicator(BoardCell cell, bool spawnable, EnvironmentDefinition? look)
    {
        if (look != null && look.CellSpawn != null)
            cell.Renderer.Sprite = spawnable ? look.CellSpawn : look.Cell;
        foreach (var child in cell.Transform)
        {
            if (!child.Name.StartsWith(SPAWN_INDICATOR, StringComparison.Ordinal))
                continue;
            child.SceneObject.Active = spawnable;
            return;
        }
    }

    private void SetSpawnLineCount(ref int count, int value, EnvironmentDefinition? look, Func<int, int> columnAt)
    {
        if (count == value)
            return;
        count = value;
        for (int distance = 1; distance <= MOST_SPAWN_COLUMNS; distance++)
        {
            for (int line = 0; line < Lines; line++)
                ShowSpawnIndicator(GetCell(new Vector2(columnAt(distance), IsoWorld.LineOffset + line))!, distance <= value, look);
        }
    }

    /// <summary>All cells of a column of the scene.</summary>
    private void SetupLine(int x, Sprite? sprite, Sprite? indicator, bool spawnable, Colour colour)
    {
        var (first, end) = (IsoWorld.LineOffset, IsoWorld.LineOffset + Lines);
        var side = sprite == null ? Colour.Clear : x < BoardHelper.COLUMNS / 2 ? m_ownSide : m_rivalSide;
        for (int y = 0; y < BoardHelper.MAX_ROWS; y++)
        {
            var cell = m_cells[x * BoardHelper.MAX_ROWS + y];
            if (y < first || y >= end)
                SetupCell(cell, sprite == null ? null : m_blockedCell, null, false, false, false, colour, colour, Colour.Clear);
            else
                SetupCell(cell, sprite, indicator, spawnable, y < end - 1, y > first, y % 2 == 0 ? colour : s_alternate * colour, colour, side * colour);
        }
    }

    private static void SetupCell(BoardCell cell, Sprite? sprite, Sprite? indicator, bool spawnable, bool left, bool right, Colour own, Colour all, Colour side)
    {
        cell.TintGroup.SetSpriteColors(all);
        cell.Renderer.Sprite = sprite;
        cell.Renderer.Color = own;
        foreach (var child in cell.Transform)
        {
            if (child.Name.StartsWith(SPAWN_INDICATOR, StringComparison.Ordinal))
            {
                var shown = child.SceneObject.Get<TintedSpriteRenderer>();
                if (shown != null)
                    shown.Sprite = indicator;
                child.SceneObject.Active = spawnable;
            }
            else if (child.Name is SEPARATOR_LEFT or SEPARATOR_RIGHT)
            {
                child.SceneObject.Active = child.Name == SEPARATOR_LEFT ? left : right;
            }
            else if (child.Name == SIDE && child.SceneObject.Get<TintedSpriteRenderer>() is var wash && wash != null)
            {
                wash.Color = side;
            }
        }
    }

    private bool TryBuild(BoardCellEffect effect)
    {
        if (effect.Parameters.Duration <= 0)
            return false;
        effect.Build(PlayingCells);
        return !effect.IsEmpty;
    }

    private void Begin(BoardCellEffect effect, List<BoardCellEffect> active)
    {
        var origin = GetCell(effect.Origin);
        effect.Start(origin == null ? null : origin.Transform);
        active.Add(effect);
    }

    /// <summary>What effects add lasts for a frame, so nothing is left when they end.</summary>
    private IEnumerator RunEffects()
    {
        do
        {
            foreach (var effect in m_activeEffects)
                effect.Run();
            UpdatePositions();
            Advance(m_activeEffects);
            yield return null;
        }
        while (m_activeEffects.Count > 0);
        UpdatePositions();
    }

    private IEnumerator RunBaseHeightEffects()
    {
        yield return null;
        while (m_activeBaseHeightEffects.Count > 0)
        {
            foreach (var effect in m_activeBaseHeightEffects)
                effect.Run();
            Advance(m_activeBaseHeightEffects);
            yield return null;
        }
        UpdatePositions();
        foreach (var cell in PlayingCells)
            cell.ResetHeightCoroutine();
    }

    /// <summary>A row that stays sunk takes no summons; a sign on its first cell says so.</summary>
    private void ShowClosed(BoardCellEffect wave)
    {
        var first = GetCell(wave.Origin with { X = 1 });
        if (first == null)
            return;
        foreach (var child in first.Transform)
        {
            if (child.Name == CLOSED)
                child.SceneObject.Active = wave.Parameters.Curve.At(1) is < 0 and > SUNK;
        }
    }

    private void UpdatePositions()
    {
        foreach (var cell in PlayingCells)
            cell.UpdatePosition();
    }

    /// <summary>An effect runs last at its very end, so that lines come to rest where they should.</summary>
    private static void Advance(List<BoardCellEffect> effects)
    {
        effects.RemoveAll(static e => e.IsDone);
        foreach (var effect in effects)
            effect.Advance(Clock.Delta);
    }
}
