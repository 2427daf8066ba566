using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Sounds;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>Marks the cells that a summon will walk over, with a stop where each of its moves ends.</summary>
public sealed class MovementTooltip
{
    // They are used again and again.
    private readonly List<SpriteRenderer> m_objects = [];

    private int m_objectCount;
    private MovementTooltipDefinition? m_currentDefinition;
    private AudioEventLoop? m_audioEventLoop;

    /// <summary>Raised once.</summary>
    public event Action? OnClear;

    /// <param name="definition">The look of the marks.</param>
    /// <param name="start">Where the summon stands.</param>
    /// <param name="side">Whose it is.</param>
    /// <param name="movementPoints">The cells of one move.</param>
    /// <param name="untilOvrin">Up to the relics, not only one move.</param>
    public void Create(MovementTooltipDefinition definition, Coords start, FightSide side, int movementPoints, bool untilOvrin)
    {
        Clear(fade: movementPoints < 1);
        var playground = ZepMain.Playground;
        if (movementPoints < 1 || playground == null)
            return;
        playground.Board.ShowMovementTooltip(start, side, movementPoints, untilOvrin);
        m_currentDefinition = definition;
        int step = side.IsMine() != IsoWorld.Reversed ? 1 : -1;
        int last = untilOvrin ? step > 0 ? BoardHelper.COLUMNS - 2 : 1 : start.x + step * movementPoints;
        int length = (last - start.x) * step;
        for (int i = 0; i <= length && length > 0; i++)
        {
            var (name, sprite) = i == 0 ? ("start", definition.Start) : i == length ? ("end", definition.End)
                : i % movementPoints == 0 ? ("waypoint", definition.Waypoint) : ("path", definition.Path);
            AddToBoard(playground.Board, $"movement_tooltip_{name}", sprite, new(start.x + i * step, start.y));
        }
        PlaySound(definition);
    }

    public void Clear(bool fade)
    {
        var tell = OnClear;
        OnClear = null;
        tell?.Invoke();
        if (ZepMain.Playground != null)
            ZepMain.Playground.Board.HideMovementTooltip();
        for (int i = m_objectCount - 1; i >= 0; i--)
        {
            var mark = m_objects[i];
            Tween.CancelAll(mark.SceneObject);
            if (fade)
                Fade(mark, 0, (m_objectCount - 1 - i) * m_currentDefinition!.AlphaTweenDelay, () => mark.SceneObject.Active = false);
            else
                mark.SceneObject.Active = false;
        }
        m_objectCount = 0;
        if (m_audioEventLoop != null)
            m_audioEventLoop.Stop();
    }

    public void Release()
    {
        OnClear = null;
        foreach (var mark in m_objects)
        {
            if (mark != null)
                mark.SceneObject.Destroy();
        }
        m_objects.Clear();
        m_objectCount = 0;
        m_audioEventLoop = null;
    }

    private void AddToBoard(Board board, string name, Sprite? sprite, Coords coords)
    {
        var cell = board.GetBoardCell(coords);
        if (cell == null)
        {
            EngineLog.Warning($"MovementTooltip: Could not find board cell at coords {coords}.");
            return;
        }
        if (m_objectCount == m_objects.Count)
            m_objects.Add(new SceneObject(name).Add<SpriteRenderer>());
        var mark = m_objects[m_objectCount];
        mark.SceneObject.Active = true;
        mark.Name = name;
        mark.Sprite = sprite;
        mark.Order = 6; // over the cells, under what stands on them
        mark.Transform.SetParent(cell.Transform, keepWorld: false);
        mark.Transform.LocalPosition = new(0, 0, m_currentDefinition!.ZOffset);
        mark.Colour = m_currentDefinition.Colour.WithAlpha(0);
        Tween.CancelAll(mark.SceneObject);
        Fade(mark, 1, m_objectCount * m_currentDefinition.AlphaTweenDelay, null);
        m_objectCount++;
    }

    private void Fade(SpriteRenderer mark, float alpha, float delay, Action? done)
        => Tween.Value(mark.SceneObject, mark.Colour.A, alpha, m_currentDefinition!.AlphaTweenDuration, a => mark.Colour = mark.Colour.WithAlpha(a),
            new TweenOptions { Delay = delay, Done = done });

    private void PlaySound(MovementTooltipDefinition definition)
    {
        if (definition.AudioAsset.Length == 0 || m_objects.Count == 0)
            return;
        if (m_audioEventLoop == null)
            m_audioEventLoop = m_objects[0].SceneObject.GetOrAdd<AudioEventLoop>();
        m_audioEventLoop.Initialize(definition.AudioAsset, registerParameters: false, removeSpatialization: false, stopsAtOnce: false);
        m_audioEventLoop.Play();
    }
}
