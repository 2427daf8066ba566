namespace Engine;

/// <summary>Where a text stands in its block.</summary>
public enum Align
{
    UpperLeft,
    UpperCentre,
    UpperRight,
    MiddleLeft,
    Middle,
    MiddleRight,
    LowerLeft,
    LowerCentre,
    LowerRight,
}

/// <summary>All that decides how a text is laid out, but for its block.</summary>
public readonly record struct TextStyle(Font Font, int FontSize)
{
    /// <summary>Takes the largest size from <see cref="MinSize"/> to <see cref="MaxSize"/> that fits the block.</summary>
    public bool BestFit { get; init; }

    public int MinSize { get; init; } = 10;
    public int MaxSize { get; init; } = 40;

    /// <summary>Breaks lines at the block's width.</summary>
    public bool Wrap { get; init; }

    /// <summary>Obeys the tags b, i, size and color; never for texts that other players wrote.</summary>
    public bool Rich { get; init; }

    public Align Align { get; init; }

    /// <summary>A factor of the font's own line height.</summary>
    public float LineSpacing { get; init; } = 1;

    /// <summary>Room after each character, as a share of its size.</summary>
    public float LetterSpacing { get; init; }
}
