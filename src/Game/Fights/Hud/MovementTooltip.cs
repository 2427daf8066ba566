/*
 * Foretells a summon's walk along its row and lays sprites on the cells, with a looped sound.
 * Create clears the former marks, gathers the row in Foretell, has RowWalk work out the way, then
 * places the marks through AddToBoard and starts the sound. Marks are pooled: the first
 * m_objectCount entries of m_objects are in use, the rest wait. Clear ends a showing but keeps the
 * pool, while Release destroys it.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Sounds;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>Marks the cells that a summon will walk over, with a stop where each of its moves ends.</summary>
public sealed class MovementTooltip
{
    // Of the way that somebody bars.
    private const float BARRED = 0.22f;

    // They are used again and again.
    private readonly List<SpriteRenderer> m_objects = [];

    /// <summary>
    /// Clear sets this to 0 without removing entries, so a showing of 5 marks after one of 3 makes
    /// only 2 new objects.
    /// </summary>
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
        // With no movement the old marks fade out and nothing follows. Otherwise they go at once,
        // as the same objects are needed again below. Clear also drops the handlers of OnClear, so
        // whoever waits for the end of this showing must subscribe after Create.
        Clear(fade: movementPoints < 1);
        var playground = ZepMain.Playground;
        if (movementPoints < 1 || playground == null)
            return;
        m_currentDefinition = definition;
        // Places are counted from the walker's own edge, so that forward is upwards for both
        // sides: place = (x - own) * step, and back x = own + place * step. If COLUMNS were 9,
        // column 6 would be place 2 from the far edge.
        int step = side.IsMine() != IsoWorld.Reversed ? 1 : -1, own = step > 0 ? 0 : BoardHelper.COLUMNS - 1;
        int first = (start.x - own) * step, last = untilOvrin ? BoardHelper.COLUMNS - 2 : first + movementPoints;
        var way = Foretell(playground.Board, start, side, movementPoints, c => (c.x - own) * step, untilOvrin);
        playground.Board.ShowMovementTooltip(start, side, movementPoints, untilOvrin, way.Stops.Select(i => own + i * step).ToHashSet());
        // The way may begin below first, so the marks start at the lower of the two. From place 2
        // with 3 points last is 5, and places up to there that the way doesn't reach are drawn
        // faint.
        for (int i = Math.Min(first, way.Cells.Min); i <= last && first < last; i++)
        {
            bool isReached = way.Cells.Contains(i);
            // The star is where it will stand and strike.
            var (name, sprite) = i == way.End && way.IsHalted ? ("halt", definition.Halt)
                : i == way.End && i != first ? ("end", definition.End)
                : i == first ? ("start", definition.Start)
                : way.Stops.Contains(i) ? ("waypoint", definition.Waypoint) : ("path", definition.Path);
            AddToBoard(playground.Board, $"movement_tooltip_{name}", sprite, new(own + i * step, start.y), isReached ? 1 : BARRED);
        }
        PlaySound(definition);
    }

    /// <summary>All of its side in the row walk with it, and areas do with them what they do.</summary>
    private static RowWalk Foretell(Board board, Coords start, FightSide side, int movementPoints, Func<Coords, int> placeOf, bool untilOvrin)
    {
        var inRow = board.Summons.Where(s => s.Coords.y == start.y).ToList();
        var rivals = inRow.Where(s => s.IsMine != side.IsMine()).Select(s => placeOf(s.Coords)).ToHashSet();
        // The side's own traps are left out. Each place may hold only one of the areas kept, since
        // ToDictionary throws on a second with the same key.
        var areas = board.Aoes.Where(a => a.Coords.y == start.y && (a.Type != AoeType.Trap || a.IsMine != side.IsMine()))
            .ToDictionary(a => placeOf(a.Coords), a => new RowArea(a.Definition.Throws, a.Definition.Halts, a.Type == AoeType.Glyph));
        var walkers = inRow.Where(s => s.IsMine == side.IsMine()).Select(Make).ToList();
        // If none of its side stands at start, a walker is added as though it had just come, so a
        // way can be shown for a summon that isn't on the board yet.
        var whose = walkers.Find(w => w.Place == placeOf(start));
        if (whose == null)
            walkers.Add(whose = new() { Place = placeOf(start), Movement = movementPoints, HasJustCome = true, IsNew = true });
        else if (whose.Movement > 0) // who is held stays where he is
            whose.Movement = movementPoints;
        return new(walkers, rivals, areas, whose, untilOvrin ? int.MaxValue : 1);

        RowWalker Make(SummonController summon)
        {
            var state = ZepMain.BoardSynchronizedState?.Get<SummonSynchronizedState>(summon.Id);
            return new()
            {
                Place = placeOf(summon.Coords), Range = summon.ShootingRange, HasJustCome = summon.HasSummoningSickness,
                Movement = state is { CanCharge: false } || state?.HasProperty(SummonProperty.NoMovementPoints) == true ? 0 : summon.MovementPoints,
            };
        }
    }

    public void Clear(bool fade)
    {
        // The handlers are dropped before they are called, so a handler that calls Clear isn't
        // raised again, and one that subscribes anew is kept.
        var tell = OnClear;
        OnClear = null;
        tell?.Invoke();
        if (ZepMain.Playground != null)
            ZepMain.Playground.Board.HideMovementTooltip();
        for (int i = m_objectCount - 1; i >= 0; i--)
        {
            var mark = m_objects[i];
            if (mark == null)
                continue; // the board has gone first
            Tween.CancelAll(mark.SceneObject);
            // The last mark goes first: of 4, index 3 waits 0 delays and index 0 waits 3.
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
        // The loop sits on the first mark and goes with it, so the next PlaySound has to get
        // another.
        m_audioEventLoop = null;
    }

    private void AddToBoard(Board board, string name, Sprite? sprite, Coords coords, float alpha)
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
        // Fade starts from the alpha the colour has now, so this must be 0 before it is called.
        mark.Colour = m_currentDefinition.Colour.WithAlpha(0);
        // A reused mark may still be fading out from an earlier Clear, and the end of that fade
        // would switch it off.
        Tween.CancelAll(mark.SceneObject);
        Fade(mark, alpha, m_objectCount * m_currentDefinition.AlphaTweenDelay, null);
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
