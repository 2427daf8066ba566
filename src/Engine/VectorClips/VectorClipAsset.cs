namespace Engine;

/// <summary>A range of frames with a name; both ends belong to it.</summary>
public sealed record VectorSequence(string Name, uint From, uint To);

/// <summary>A puppet's parts and how they move. Its symbols are timelines; a clip plays one of them.</summary>
public sealed class VectorClipAsset : Asset
{
    public VectorClipAsset(string name, float frameRate, IEnumerable<VectorTimeline> timelines)
    {
        Name = name;
        FrameRate = frameRate;
        Timelines = [.. timelines];
    }

    /// <summary>Frames a second.</summary>
    public float FrameRate { get; }

    /// <summary>In the order of the file; a timeline's id is its place here.</summary>
    public IReadOnlyList<VectorTimeline> Timelines { get; }

    /// <summary>The id of the first timeline with a name, or -1.</summary>
    public int Find(string symbol)
    {
        for (int i = 0; i < Timelines.Count; i++)
        {
            if (Timelines[i].Symbol == symbol)
                return i;
        }
        return -1;
    }
}

/// <summary>One animation: frames counted from 1, named sequences of them, and the parts that it moves.</summary>
public sealed class VectorTimeline(string symbol, uint frameCount, IReadOnlyList<VectorSequence> sequences)
{
    public string Symbol { get; } = symbol;
    public uint FrameCount { get; } = frameCount;
    public IReadOnlyList<VectorSequence> Sequences { get; } = sequences;

    /// <summary>From the farthest to the nearest.</summary>
    internal List<VectorPart> Parts { get; } = [];
}

/// <summary>A picture, or a whole timeline, that is moved as one. Tracks stand instead of the values that never change.</summary>
internal sealed class VectorPart
{
    internal string Name = "";
    internal Sprite? Sprite;
    internal VectorTimeline? Timeline;

    /// <summary>Has a scene object, below which other things can hang or stand in for it.</summary>
    internal bool IsObject;

    internal Vector2 At;
    internal Vector2 Scale = Vector2.One;
    internal float Turn;
    internal Colour Colour = Colour.White;
    internal bool Visible = true;

    internal NumberTrack? AtTrack, ScaleTrack, TurnTrack, ColourTrack, VisibleTrack;

    /// <summary>Where the part stands at a moment of its timeline, which may lie between two frames.</summary>
    internal PartPose PoseAt(float frame)
    {
        var at = AtTrack?.At(frame) ?? new(At, 0, 0);
        var scale = ScaleTrack?.At(frame) ?? new(Scale, 0, 0);
        var colour = ColourTrack is { } coloured ? Colour.From(coloured.At(frame)) : Colour;
        bool visible = VisibleTrack is { } shown ? shown.Last(frame).X >= 0.5f : Visible;
        return new(new(at.X, at.Y), new(scale.X, scale.Y), TurnTrack?.At(frame).X ?? Turn, colour, visible);
    }
}

internal readonly record struct PartPose(Vector2 At, Vector2 Scale, float Turn, Colour Colour, bool Visible)
{
    internal Matrix3x2 Matrix => Matrix3x2.CreateScale(Scale) * Matrix3x2.CreateRotation(Turn * MathF.PI / 180) * Matrix3x2.CreateTranslation(At);
}
