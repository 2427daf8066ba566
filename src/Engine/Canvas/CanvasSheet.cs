using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// What a canvas with a sorting of its own draws: its graphics in tree order, their vertices in the world. Each frame only what
/// changed is built or moved again.
/// </summary>
internal sealed class CanvasSheet(Canvas canvas)
{
    /// <summary>How many batches a graphic looks through for one that it can join.</summary>
    private const int FAR = 24;

    /// <summary>Looks at single graphics for each that is drawn; beyond that, batches count as full rectangles.</summary>
    private const int CARE = 64;

    private readonly List<Entry> m_entries = [];
    private readonly List<Group> m_groups = [];
    private float m_density;
    private int m_letters;

    /// <summary>Set when graphics came, went or changed places.</summary>
    public bool OrderDirty { get; set; } = true;

    public DrawList List { get; } = new();

    /// <summary>Brings everything up to date. The density is that of the screen, in pixels a canvas unit.</summary>
    public void Update(float density)
    {
        bool repack = OrderDirty, replace = false;
        if (OrderDirty)
            Collect();
        bool all = density != m_density;
        m_density = density;
        // Letters that lost their places in the texture are looked up again.
        bool letters = m_letters != GlyphAtlas.Generation;
        m_letters = GlyphAtlas.Generation;
        foreach (ref var entry in CollectionsMarshal.AsSpan(m_entries))
        {
            if (!entry.Graphic.Working)
            {
                // Destroyed in this frame: out of the picture at once.
                OrderDirty = true;
                Update(density);
                return;
            }
            if (letters && entry.Graphic is Text)
                entry.Graphic.Dirty(Dirt.Vertices | Dirt.Material);
            Check(ref entry, all, ref repack, ref replace);
        }
        if (repack)
            Repack();
        else if (replace)
            PlaceChanged();
    }

    /// <summary>The next graphic behind a place in the order, which moves on to it.</summary>
    public Graphic? Hit(Ray ray, ref int before)
    {
        for (before = Math.Min(before, m_entries.Count) - 1; before >= 0; before--)
        {
            var entry = m_entries[before];
            if (entry.Graphic is { Working: true, TakesPointer: true } && entry.Group is not { TotalBlocksPointer: false }
                && entry.Graphic.Canvas is { TakesPointer: true } && Meets(entry, ray))
                return entry.Graphic;
        }
        return null;
    }

    private static bool Meets(in Entry entry, Ray ray)
    {
        var toLocal = entry.Place.WorldToLocal;
        var from = Vector3.Transform(ray.Origin, toLocal);
        var way = Vector3.TransformNormal(ray.Direction, toLocal);
        if (way.Z == 0)
            return false;
        var point = from - way * (from.Z / way.Z);
        if (!entry.Graphic.Hits(new(point.X, point.Y)))
            return false;
        if (entry.Mask is not { } mask)
            return true;
        var world = entry.Place.ToWorld(point);
        var clip = mask.Clip;
        return world.X >= clip.X && world.Y >= clip.Y && world.X < clip.Z && world.Y < clip.W;
    }

    private void Collect()
    {
        OrderDirty = false;
        m_entries.Clear();
        var o = canvas.SceneObject;
        Collect(o, CanvasGroup.Over(o), RectMask.Over(o), first: true);
    }

    private void Collect(SceneObject o, CanvasGroup? group, RectMask? mask, bool first)
    {
        int from = m_entries.Count;
        foreach (var component in o.Components)
        {
            switch (component)
            {
                case Canvas other when !first && (!other.Working || other.SortsItself):
                    m_entries.RemoveRange(from, m_entries.Count - from);
                    return;
                case CanvasGroup { Working: true } own:
                    group = own;
                    break;
                case RectMask { Working: true } own:
                    mask = own;
                    break;
                case Graphic { Working: true } graphic when o.Transform is RectTransform:
                    m_entries.Add(new() { Graphic = graphic, Place = graphic.Rectangle });
                    break;
            }
        }
        foreach (ref var entry in CollectionsMarshal.AsSpan(m_entries)[from..])
            (entry.Group, entry.Mask) = (group, entry.Graphic.Maskable ? mask : null);
        var place = o.Transform;
        for (int i = 0; i < place.Count; i++)
        {
            if (place[i].Owner! is { ActiveInScene: true } child)
                Collect(child, group, mask, first: false);
        }
    }

    /// <summary>Builds a graphic that is dirty, and notes whether its vertices are to be placed anew.</summary>
    private void Check(ref Entry entry, bool all, ref bool repack, ref bool replace)
    {
        var graphic = entry.Graphic;
        uint version = entry.Place.Version;
        bool moved = all || version != entry.Version;
        if (moved)
        {
            entry.Version = version;
            graphic.SeeFrom(canvas, m_density);
        }
        else if (graphic.Settling)
        {
            graphic.Settle(canvas);
            moved = true;
        }
        float alpha = entry.Group is { } group ? group.TotalAlpha : 1;
        var clip = entry.Mask is { } mask ? mask.Clip : Vertex.NoClip;
        moved |= alpha != entry.Alpha || clip != entry.Clip;
        (entry.Alpha, entry.Clip) = (alpha, clip);
        if (graphic.NeedsBuild)
        {
            graphic.Rebuild();
            moved = true;

            // A text of the same length may have its blanks elsewhere.
            int shape = graphic.Mesh.Shape;
            repack |= shape != entry.Shape;
            entry.Shape = shape;
        }
        repack |= entry.Vertices != graphic.Mesh.VertexCount || entry.Indices != graphic.Mesh.IndexCount || (graphic.Dirt & Dirt.Material) != 0;
        graphic.Clean();
        entry.Moved = moved;
        if (!moved)
            return;
        replace = true;
        entry.Box = entry.FindBox();
        repack |= !entry.Claim.Contains(entry.Box);
    }

    private void PlaceChanged()
    {
        var vertices = List.Vertices;
        foreach (ref var entry in CollectionsMarshal.AsSpan(m_entries))
        {
            if (entry.Moved && entry.Shown)
                entry.Put(vertices.Slice(entry.First, entry.Vertices));
        }
    }

    /// <summary>
    /// Gives every graphic its stretch of the vertices anew. Letters and pictures take turns in the tree, and each turn would be a
    /// draw call; so a graphic joins an earlier batch of its kind when it lies over nothing that is drawn between.
    /// </summary>
    private void Repack()
    {
        var entries = CollectionsMarshal.AsSpan(m_entries);
        m_groups.Clear();
        int looks = CARE * entries.Length;
        for (int i = 0; i < entries.Length; i++)
        {
            ref var entry = ref entries[i];
            (entry.Vertices, entry.Indices) = (entry.Graphic.Mesh.VertexCount, entry.Graphic.Mesh.IndexCount);
            entry.Claim = entry.Box;
            entry.Shown = entry.Indices > 0 && !entry.Box.IsEmpty;
            entry.Next = -1;
            if (!entry.Shown)
                continue;
            ref var group = ref GroupFor(entry, i, ref looks);
            group.Box = group.Box.With(entry.Box);
            if (group.Last != i)
                entries[group.Last].Next = i;
            group.Last = i;
        }
        List.Clear();
        foreach (ref readonly var group in CollectionsMarshal.AsSpan(m_groups))
        {
            for (int i = group.First; i >= 0; i = entries[i].Next)
                Add(ref entries[i], group);
        }
    }

    private ref Group GroupFor(in Entry entry, int index, ref int looks)
    {
        var material = entry.Graphic.DrawnMaterial;
        var texture = entry.Graphic.DrawnTexture;
        var groups = CollectionsMarshal.AsSpan(m_groups);
        for (int i = groups.Length - 1; i >= Math.Max(0, groups.Length - FAR); i--)
        {
            if (ReferenceEquals(groups[i].Material, material) && ReferenceEquals(groups[i].Texture, texture))
                return ref groups[i];
            if (groups[i].Box.Overlaps(entry.Box) && IsOver(entry.Box, groups[i], ref looks))
                break;
        }
        m_groups.Add(new() { Material = material, Texture = texture, Box = Box.Empty, First = index, Last = index });
        return ref CollectionsMarshal.AsSpan(m_groups)[^1];
    }

    private bool IsOver(Box box, in Group group, ref int looks)
    {
        var entries = CollectionsMarshal.AsSpan(m_entries);
        for (int i = group.First; i >= 0; i = entries[i].Next)
        {
            if (--looks < 0 || entries[i].Box.Overlaps(box))
                return true;
        }
        return false;
    }

    private void Add(ref Entry entry, in Group group)
    {
        List.Add(group.Material, group.Texture, null, entry.Vertices, entry.Indices, out var shape, out var triangles, out entry.First);
        entry.Put(shape);
        var own = entry.Graphic.Mesh.Triangles;
        for (int i = 0; i < own.Length; i++)
            triangles[i] = own[i] + entry.First;
    }

    /// <summary>Graphics that are drawn in one go, in a chain.</summary>
    private struct Group
    {
        public Material Material;
        public Texture Texture;
        public Box Box;
        public int Shape, First, Last;
    }

    private struct Entry
    {
        public Graphic Graphic;
        public RectTransform Place;
        public CanvasGroup? Group;
        public RectMask? Mask;
        public uint Version;
        public float Alpha;
        public Vector4 Clip;
        public bool Moved, Shown;
        public int First, Vertices, Indices, Shape, Next;

        /// <summary>What it covers now, and what it covered when the order of drawing was found.</summary>
        public Box Box, Claim;

        /// <summary>What can be seen of it in the world.</summary>
        public readonly Box FindBox()
        {
            if (Alpha <= 0 || Graphic.Invisible)
                return Box.Empty;
            var own = Graphic.MeshBox;
            if (own.IsEmpty)
                return own;
            ref readonly var toWorld = ref Place.World;
            var box = Box.Empty.With(At(own.Min, toWorld)).With(At(own.Max, toWorld))
                .With(At(new Vector2(own.Min.X, own.Max.Y), toWorld)).With(At(new Vector2(own.Max.X, own.Min.Y), toWorld));
            return box.Within(Clip);

            static Vector2 At(Vector2 p, in Matrix4x4 m) => Vector2.Transform(p, m);
        }

        /// <summary>Writes the graphic's vertices into its stretch: in the world, faded and cut.</summary>
        public readonly void Put(Span<Vertex> to)
        {
            if (Box.IsEmpty)
            {
                to.Clear(); // triangles without an area cost no pixels
                return;
            }
            var toWorld = Place.World;
            toWorld.Translation += Graphic.Nudge;
            var from = Graphic.Mesh.Vertices;
            for (int i = 0; i < to.Length; i++)
            {
                ref var vertex = ref to[i];
                vertex = from[i];
                vertex.Place = Vector3.Transform(vertex.Place, toWorld);
                vertex.Clip = Clip;
                if (Alpha < 1)
                    vertex.Colour = vertex.Colour with { A = (byte)(vertex.Colour.A * Alpha + 0.5f) };
            }
        }
    }
}
