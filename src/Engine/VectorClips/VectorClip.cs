using System.Runtime.InteropServices;

namespace Engine;

/// <summary>What comes after the last frame.</summary>
public enum Wrap
{
    Once,
    Loop,
}

/// <summary>
/// Plays a timeline of a puppet, drawn as one mesh. Settings (wrap, rate, colours, sorting) outlast a change of the timeline.
/// </summary>
public sealed partial class VectorClip : Renderer
{
    private static readonly List<VectorClip> s_working = [], s_stepping = [];

    private readonly List<Piece> m_pieces = [];
    private readonly List<VectorClipSymbol> m_symbols = [];

    // Authored: what is played when nobody has said otherwise.
    [Authored]
    private VectorClipAsset? m_asset;

    [Authored]
    private string m_symbol = "";

    /// <summary>Drawn when the asset can't be had.</summary>
    [Authored]
    private Sprite? m_placeholder;

    /// <summary>Frames a second; 0 is the asset's own rate.</summary>
    [Authored]
    private float m_frameRate;

    private VectorTimeline? m_shown;
    private Wrap m_wrap = Wrap.Loop;
    private double m_time; // in frames; goes on growing while it loops, so that symbols inside don't jump
    private bool m_isNew, m_posed;

    /// <summary>Begins to play when it gets a timeline.</summary>
    [Authored]
    public bool AutoPlay { get; set; } = true;

    [Authored]
    public Wrap Wrap
    {
        get => m_wrap;
        set
        {
            m_wrap = value;
            if (Timeline is { } timeline && m_time > timeline.FrameCount)
                m_time %= timeline.FrameCount;
        }
    }

    /// <summary>Multiplies the colours of all parts.</summary>
    [Authored]
    public Colour Multiplier { get; set; } = Colour.White;

    /// <summary>Light that is added to all parts: white makes a white figure. Its alpha doesn't count.</summary>
    [Authored]
    public Colour Offset { get; set; } = Colour.Clear;

    /// <summary>Frames a second; may change while it plays.</summary>
    public float FrameRate
    {
        get => m_frameRate > 0 ? m_frameRate : m_asset == null ? 0 : m_asset.FrameRate;
        set => m_frameRate = value;
    }

    /// <summary>Has an asset and one of its timelines.</summary>
    public bool Initialised => Timeline != null;

    /// <summary>Can be played; assets come whole, so this is the same.</summary>
    public bool Loaded => Initialised;

    /// <summary>Draws a placeholder, since its asset can't be had.</summary>
    public bool Placeholder { get; private set; }

    public bool Playing { get; private set; }

    public VectorClipAsset? Asset => m_asset;

    /// <summary>The place of the timeline in its asset, or -1.</summary>
    public int TimelineId { get; private set; } = -1;

    public string Symbol => Timeline?.Symbol ?? "";

    /// <summary>From 1; 0 without a timeline.</summary>
    public uint Frame => Timeline is { } timeline ? Math.Min((uint)FrameAt(timeline), timeline.FrameCount) : 0;

    /// <summary>The same with the share of the frame that has passed, as it is drawn.</summary>
    public float Moment => Timeline is { } timeline ? FrameAt(timeline) : 0;

    public uint FrameCount => Timeline?.FrameCount ?? 0;

    /// <summary>The length of the timeline at the current rate.</summary>
    public float Seconds => FrameRate > 0 ? FrameCount / FrameRate : 0;

    public override Bounds Bounds
    {
        get
        {
            ShowPose();
            var toWorld = Transform.LocalToWorld;
            Bounds? box = null;
            foreach (ref readonly var piece in CollectionsMarshal.AsSpan(m_pieces))
            {
                if (piece.Sprite is not { } sprite)
                    continue;
                foreach (var corner in sprite.Vertices)
                {
                    var at = Vector3.Transform(new(Vector2.Transform(corner, piece.Matrix), 0), toWorld);
                    box = box?.With(at) ?? new(at, default);
                }
            }
            return box ?? new(Transform.Position, default);
        }
    }

    /// <summary>For symbols inside. What is played once stays at its last frame, also there.</summary>
    private double InnerTime => Wrap == Wrap.Once ? Math.Min(m_time, FrameCount - 1.0) : m_time;

    /// <summary>Read anew each time, since the asset's contents change while content is edited.</summary>
    private VectorTimeline? Timeline
        => m_asset is { IsDead: false } asset && TimelineId >= 0 && TimelineId < asset.Timelines.Count ? asset.Timelines[TimelineId] : null;

    /// <summary>Shows nothing; the settings stay.</summary>
    public void Clear()
    {
        m_asset = null;
        TimelineId = -1;
        Playing = Placeholder = false;
        m_time = 0;
        m_posed = false;
    }

    /// <summary>Shows the first frame of a timeline.</summary>
    public void Initialise(VectorClipAsset asset, int timeline)
    {
        if (timeline < 0 || timeline >= asset.Timelines.Count)
            throw new ArgumentOutOfRangeException(nameof(timeline), $"{asset.Name} has no timeline {timeline}.");
        Clear();
        m_asset = asset;
        TimelineId = timeline;
        m_isNew = true;
        if (AutoPlay)
            Play();
    }

    /// <summary>Says that the asset can't be had.</summary>
    public void ShowPlaceholder()
    {
        Clear();
        Placeholder = true;
    }

    /// <summary>Builds the picture anew, at the same frame.</summary>
    public void Reload() => m_posed = false;

    /// <summary>Goes on, or begins again after the end.</summary>
    public void Play()
    {
        if (Timeline is not { } timeline)
            return;
        if (Wrap == Wrap.Once && m_time >= timeline.FrameCount)
            GoTo(1);
        Playing = true;
    }

    public void Pause() => Playing = false;

    /// <summary>Ends, back at the first frame.</summary>
    public void Stop()
    {
        Playing = false;
        GoTo(1);
    }

    /// <summary>Shows a frame, counted from 1, and plays on from there if it plays.</summary>
    public void GoTo(uint frame)
    {
        m_time = Math.Clamp(frame, 1, Math.Max(FrameCount, 1)) - 1;
        m_isNew = true;
        m_posed = false;
    }

    /// <summary>The place of a sequence in the timeline's list, or -1.</summary>
    public int Sequence(string name)
    {
        var sequences = Sequences;
        for (int i = 0; i < sequences.Count; i++)
        {
            if (sequences[i].Name == name)
                return i;
        }
        return -1;
    }

    /// <summary>Those of the current timeline.</summary>
    public IReadOnlyList<VectorSequence> Sequences => Timeline?.Sequences ?? [];

    internal static void Reset() => s_working.Clear();

    internal static void StepAll()
    {
        // Symbols' objects are switched on and off, and other clips may hang below them.
        s_stepping.AddRange(s_working);
        foreach (var clip in s_stepping)
        {
            if (clip.Working)
                Lifecycle.Guard(clip, static c => ((VectorClip)c).Step(Clock.Delta));
        }
        s_stepping.Clear();
    }

    /// <summary>Clips that were changed after the frame's animation step show it.</summary>
    internal static void ShowNew()
    {
        // Not by a copy: drawing may be asked for in the middle of the step above.
        for (int i = 0; i < s_working.Count; i++)
            Lifecycle.Guard(s_working[i], static c => ((VectorClip)c).ShowPose());
    }

    protected internal override void WhenEnabled()
    {
        base.WhenEnabled();
        s_working.Add(this);
        if (m_asset != null && TimelineId < 0 && m_asset.Timelines.Count > 0)
            Begin(m_asset);
    }

    protected internal override void WhenDisabled()
    {
        base.WhenDisabled();
        s_working.Remove(this);
    }

    private protected override void Draw(DrawList into)
    {
        ref readonly var toWorld = ref Owner!.Transform.World;
        var added = Vector4.Clamp(Offset.ToVector(), Vector4.Zero, Vector4.One);
        float light = MathF.Max(added.X, MathF.Max(added.Y, added.Z));
        // The colour to blend towards and how far: that adds the light, and never goes beyond white.
        var tint = TintParameter.A > 0 || light == 0 ? TintParameter : new Colour(added.X / light, added.Y / light, added.Z / light, light);
        var colour = Multiplier * ColourParameter;
        foreach (ref readonly var piece in CollectionsMarshal.AsSpan(m_pieces))
        {
            if (piece.Sprite is not { IsDead: false } sprite)
                continue;
            var (middle, half) = ((sprite.Min + sprite.Max) / 2, (sprite.Max - sprite.Min) / 2);
            var place = Vector3.Transform(new(Vector2.Transform(middle, piece.Matrix), 0), toWorld);
            var x = Vector3.TransformNormal(new(Vector2.TransformNormal(new(half.X, 0), piece.Matrix), 0), toWorld);
            var y = Vector3.TransformNormal(new(Vector2.TransformNormal(new(0, half.Y), piece.Matrix), 0), toWorld);
            Quads.Add(into, Used, TextureParameter ?? sprite.Texture, Values, place, x, y, sprite.UvMin, sprite.UvMax, piece.Colour * colour, tint, Clip);
        }
    }

    private void Begin(VectorClipAsset asset)
    {
        int timeline = m_symbol.Length == 0 ? 0 : asset.Find(m_symbol);
        if (timeline < 0)
            EngineLog.Warning($"{asset.Name} has no symbol '{m_symbol}' for '{Name}'.");
        Initialise(asset, Math.Max(timeline, 0));
    }

    /// <summary>The moment in a timeline, which may lie between two frames; the last frame lasts as long as the others.</summary>
    private float FrameAt(VectorTimeline timeline)
        => Wrap == Wrap.Loop ? (float)(m_time % timeline.FrameCount) + 1 : (float)Math.Min(m_time + 1, timeline.FrameCount);

    private void Step(float seconds)
    {
        if (Playing && Timeline is { } timeline)
        {
            // A timeline that was just begun first shows its start.
            if (!m_isNew)
                m_time += seconds * FrameRate;
            m_isNew = false;
            m_posed = false;
            if (Wrap == Wrap.Once && m_time >= timeline.FrameCount)
            {
                m_time = timeline.FrameCount;
                Playing = false;
            }
        }
        ShowPose();
    }

    private void ShowPose()
    {
        var timeline = Timeline;
        if (m_posed && ReferenceEquals(timeline, m_shown))
            return;
        m_posed = true;
        if (!ReferenceEquals(timeline, m_shown))
        {
            m_shown = timeline;
            FindSymbols(timeline);
        }
        m_pieces.Clear();
        if (timeline is { })
            Place(timeline, FrameAt(timeline), Matrix3x2.Identity, Colour.White, isInner: false);
        else if (Placeholder)
            m_pieces.Add(new(m_placeholder, Matrix3x2.Identity, Colour.White));
    }

    private void Place(VectorTimeline timeline, float frame, in Matrix3x2 above, Colour colour, bool isInner)
    {
        int symbol = 0;
        foreach (var part in timeline.Parts)
        {
            var pose = part.PoseAt(frame);
            bool visible = pose.Visible;
            if (part.IsObject && !isInner)
            {
                if (m_symbols[symbol] == null)
                    m_symbols[symbol] = SymbolOf(part.Name); // somebody has destroyed its object
                visible &= m_symbols[symbol++].Follow(pose);
            }
            if (!visible)
                continue;
            var matrix = pose.Matrix * above;
            if (part.Timeline is { } inner)
                Place(inner, (float)(InnerTime % inner.FrameCount) + 1, matrix, pose.Colour * colour, isInner: true);
            else
                m_pieces.Add(new(part.Sprite, matrix, pose.Colour * colour));
        }
    }

    /// <summary>Gives each part that asks for it an object: the one of its name below this, or a new one.</summary>
    private void FindSymbols(VectorTimeline? timeline)
    {
        var old = m_symbols.ToArray();
        m_symbols.Clear();
        foreach (var part in timeline?.Parts ?? [])
        {
            if (part.IsObject)
                m_symbols.Add(SymbolOf(part.Name));
        }
        foreach (var symbol in old)
        {
            // What hangs below a part that this timeline lacks isn't seen either.
            if (symbol != null && !m_symbols.Contains(symbol))
                symbol.SceneObject.Active = false;
        }
    }

    private VectorClipSymbol SymbolOf(string name)
    {
        foreach (var child in Transform)
        {
            if (child.Name == name)
                return Join(child.SceneObject.GetOrAdd<VectorClipSymbol>());
        }
        var made = new SceneObject(name);
        made.Transform.SetParent(Transform, keepWorld: false);
        return Join(made.Add<VectorClipSymbol>());

        VectorClipSymbol Join(VectorClipSymbol symbol)
        {
            symbol.PartOf = this;
            return symbol;
        }
    }

    private readonly record struct Piece(Sprite? Sprite, Matrix3x2 Matrix, Colour Colour);
}

/// <summary>A part of a clip as a scene object. It moves with the part, so that other things can hang on it or stand in for it.</summary>
public sealed partial class VectorClipSymbol : Component
{
    private bool m_visible = true;

    internal VectorClip? PartOf { get; set; }

    /// <summary>The part's own, without the clip's.</summary>
    public Colour Multiplier { get; private set; } = Colour.White;

    /// <summary>Whether the clip draws the part.</summary>
    [Authored]
    public bool Visible
    {
        get => m_visible;
        set
        {
            m_visible = value;
            if (PartOf != null)
                PartOf.Reload();
        }
    }

    internal bool Follow(in PartPose pose)
    {
        SceneObject.Active = pose.Visible;
        Transform.LocalPosition = new(pose.At, 0);
        Transform.LocalScale = new(pose.Scale, 1);
        Transform.LocalEuler = new(0, 0, pose.Turn);
        Multiplier = pose.Colour;
        return Visible;
    }
}
