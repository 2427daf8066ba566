namespace Corvane.ZEP.Fights.Boards;

/// <summary>Which way a wave runs along a line or a column.</summary>
public enum BoardCellEffectDirection { Positive = 0, Negative = 1 }

/// <summary>How a shape of cells moves. Each shape reads what it needs of it.</summary>
public sealed partial class BoardCellEffectParameters
{
    /// <summary>Of one cell, in seconds.</summary>
    [Authored] public float Duration { get; private set; } = 1;

    /// <summary>Heard when it starts.</summary>
    [Authored] public string AudioAsset { get; private set; } = "";

    [Authored] public BoardCellEffectDirection Direction { get; private set; }
    [Authored] public float Radius { get; private set; }
    [Authored] public float InnerRadius { get; private set; }
    [Authored] public float OuterRadius { get; private set; }

    /// <summary>Across the lines; the length runs along them, but for columns.</summary>
    [Authored] public float Width { get; private set; }
    [Authored] public float Length { get; private set; }
    [Authored] public float Expand { get; private set; }

    /// <summary>The height over the duration.</summary>
    [Authored] public Curve Curve { get; private set; } = new(new(0, 0, 0, 0), new(1, 1, 0, 0));

    /// <summary>What is left of it from the origin to the edge.</summary>
    [Authored] public Curve Attenuation { get; private set; } = new(new(0, 1), new(1, 0));

    [Authored] public float PropagationDistance { get; private set; } = 1;

    /// <summary>In cells a second; 0 lets all cells move at once.</summary>
    [Authored] public float PropagationSpeed { get; private set; } = 1;

    /// <summary>It changes where the cells rest.</summary>
    public bool IsBaseHeight { get; internal set; }
}

/// <summary>A shape of cells that moves, around a place of the scene.</summary>
public sealed class BoardCellEffect
{
    private readonly Type m_type;
    private readonly BoardCellEffectParameters m_parameters;
    private readonly Vector2 m_origin;
    private readonly List<BoardCell> m_affectedCells = [];

    // How long the movement is on its way to the last cell; 0 when all move at once.
    private readonly float m_propagationDuration;

    private float m_time;

    public BoardCellEffect(Type type, BoardCellEffectParameters parameters, Vector2 origin)
    {
        (m_type, m_parameters, m_origin) = (type, parameters, origin);
        if (IsWave && parameters.PropagationSpeed > 0)
            m_propagationDuration = PropagationDistance / parameters.PropagationSpeed;
    }

    public enum Type
    {
        Circle = 0,
        Disc = 1,
        Rectangle = 16,
        Area = 17,
        CrossWave = 32,
        Cross = 33,
        ColumnWave = 48,
        Column = 49,
        LineWave = 64,
        Line = 65,
        LineWaveBaseHeight = 66,
    }

    public BoardCellEffectParameters Parameters => m_parameters;
    public Vector2 Origin => m_origin;

    public bool IsBaseHeightEffect => m_parameters.IsBaseHeight;

    /// <summary>It moves none of the cells that it was built with.</summary>
    public bool IsEmpty => m_affectedCells.Count == 0;

    public bool IsDone => m_time >= m_parameters.Duration + m_propagationDuration;

    private bool IsWave => m_type is Type.Circle or Type.Rectangle or Type.CrossWave or Type.ColumnWave or Type.LineWave or Type.LineWaveBaseHeight;

    private float PropagationDistance => m_type switch
    {
        Type.Circle or Type.Rectangle => m_parameters.PropagationDistance,
        Type.CrossWave => Math.Max(m_parameters.Width, m_parameters.Length) / 2,
        _ => m_parameters.Length,
    };

    /// <summary>Chooses the cells that it moves, once and for all.</summary>
    public void Build(ReadOnlySpan<BoardCell> cells)
    {
        foreach (var cell in cells)
        {
            if (TryReach(Place(cell), out _))
                m_affectedCells.Add(cell);
        }
    }

    /// <summary>Lets it be heard where it begins.</summary>
    public void Start(Transform? origin)
    {
        var audio = ZepMain.AudioManager;
        if (m_parameters.AudioAsset.Length > 0 && audio != null)
            audio.PlayAsset(m_parameters.AudioAsset, origin, oneShot: true);
    }

    public void Run()
    {
        foreach (var cell in m_affectedCells)
        {
            if (!IsBaseHeightEffect)
            {
                cell.DeltaHeight += GetEffect(Place(cell));
                continue;
            }
            cell.BaseHeight = GetEffect(Place(cell)) + cell.Lift;
            cell.SetHeight(cell.TargetHeight, BoardCell.HeightAnimationType.FullBaseHeight);
        }
    }

    public void Advance(float seconds) => m_time += seconds;

    /// <summary>How high a cell is now.</summary>
    public float GetEffect(Vector2 cell)
    {
        if (!TryReach(cell, out var reach))
            return 0;
        var p = m_parameters;
        if (!IsWave)
            return p.Curve.At(Math.Min(m_time / p.Duration, 1)) * reach.Strength;
        if (m_propagationDuration <= 0)
            return p.Curve.At(m_time / p.Duration);
        float time = m_time - reach.Distance / p.PropagationSpeed;
        if (IsBaseHeightEffect)
            return p.Curve.At(Math.Clamp(time / p.Duration, 0, 1));
        return time < 0 ? 0 : p.Curve.At(Math.Min(time / p.Duration, 1)) * reach.Strength;
    }

    private static Vector2 Place(BoardCell cell) => new(cell.IsoObject.LocalIsoPosition.X, cell.IsoObject.LocalIsoPosition.Y);

    /// <summary>Whether a cell belongs to the shape; then also how far the movement goes to it, and what is left of it there.</summary>
    private bool TryReach(Vector2 cell, out (float Distance, float Strength) reach)
    {
        var p = m_parameters;
        var d = cell - m_origin;
        float across = MathF.Abs(d.Y), along = MathF.Abs(d.X), distance = 0, whole = 0;
        bool isIn;
        switch (m_type)
        {
            case Type.Circle:
                (distance, whole) = (d.Length() - p.Radius, p.PropagationDistance);
                isIn = distance >= 0 && distance <= whole;
                break;
            case Type.Disc:
                (distance, whole) = (d.Length() - p.InnerRadius, p.OuterRadius - p.InnerRadius);
                isIn = distance >= 0 && distance <= whole;
                break;
            case Type.Rectangle or Type.Area:
                distance = Math.Max(MathF.Ceiling(across - p.Width / 2), MathF.Ceiling(along - p.Length / 2));
                whole = m_type == Type.Area ? p.Expand : p.PropagationDistance;
                isIn = distance >= 0 && distance <= whole;
                break;
            case Type.CrossWave:
                (across, along) = (MathF.Floor(across), MathF.Floor(along));
                isIn = along <= p.Length / 2 && across <= p.Width / 2 && (along <= 0 || across <= 0);
                (distance, whole) = (Math.Max(along, across), along > across ? p.Length / 2 : p.Width / 2);
                break;
            case Type.Cross:
                (across, along) = (MathF.Floor(across), MathF.Floor(along));
                var (halfWidth, halfLength) = (p.Expand + p.Width / 2, p.Expand + p.Length / 2);
                isIn = along <= halfLength && across <= halfWidth && (along <= p.Expand || across <= p.Expand);
                (distance, whole) = (Math.Min(along - halfLength, across - halfWidth), p.Expand);
                break;
            default:
                bool isColumn = m_type is Type.Column or Type.ColumnWave;
                var (off, way) = isColumn ? (d.X, d.Y) : (d.Y, d.X);
                distance = p.Direction == BoardCellEffectDirection.Positive ? way : -way;
                whole = p.Length;
                isIn = MathF.Floor(off) == 0 && distance >= 0 && distance <= whole;
                break;
        }
        reach = (distance, whole > 0 ? p.Attenuation.At(distance / whole) : 1);
        return isIn;
    }
}
