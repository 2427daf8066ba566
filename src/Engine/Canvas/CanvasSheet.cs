using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// What a canvas with a sorting of its own draws: its graphics in tree order, their vertices in the world, and the batches that
/// they make. Each frame only what changed is built or moved again.
/// </summary>
internal sealed class CanvasSheet(Canvas canvas)
{
    private readonly List<Entry> m_entries = [];
    private readonly List<CanvasBatch> m_batches = [];
    private Vertex[] m_vertices = [], m_spare = [];
    private int[] m_indices = [];
    private int m_vertexCount, m_indexCount;
    private float m_density;

    /// <summary>Set when graphics came, went or changed places.</summary>
    public bool OrderDirty { get; set; } = true;

    public Canvas Canvas { get; } = canvas;

    public ReadOnlySpan<Vertex> Vertices => m_vertices.AsSpan(0, m_vertexCount);

    public ReadOnlySpan<int> Indices => m_indices.AsSpan(0, m_indexCount);

    public ReadOnlySpan<CanvasBatch> Batches => CollectionsMarshal.AsSpan(m_batches);

    /// <summary>Brings everything up to date. The density is that of the screen, in pixels a canvas unit.</summary>
    public void Update(float density)
    {
        bool moved = OrderDirty, changed = OrderDirty;
        if (OrderDirty)
            Collect();
        bool all = density != m_density;
        m_density = density;
        foreach (ref var entry in CollectionsMarshal.AsSpan(m_entries))
        {
            if (!entry.Graphic.Working)
            {
                // Destroyed in this frame: out of the picture at once.
                OrderDirty = true;
                Update(density);
                return;
            }
            Check(ref entry, all, ref moved, ref changed);
        }
        if (moved)
            Repack();
        else
            PlaceChanged();
        if (changed || moved)
            MakeBatches();
    }

    /// <summary>The front graphic at a point, seen along a ray.</summary>
    public Graphic? Hit(Ray ray)
    {
        if (!Canvas.TakesPointer)
            return null;
        for (int i = m_entries.Count - 1; i >= 0; i--)
        {
            var entry = m_entries[i];
            if (entry.Graphic is { Working: true, TakesPointer: true } && entry.Group is not { TotalBlocksPointer: false } && Hits(entry, ray))
                return entry.Graphic;
        }
        return null;
    }

    private static bool Hits(in Entry entry, Ray ray)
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
        var o = Canvas.SceneObject;
        Collect(o, CanvasGroup.Over(o), RectMask.Over(o), first: true);
    }

    private void Collect(SceneObject o, CanvasGroup? group, RectMask? mask, bool first)
    {
        int from = m_entries.Count;
        foreach (var component in o.Components)
        {
            switch (component)
            {
                case Canvas canvas when !first && (!canvas.Working || canvas.SortsItself):
                    m_entries.RemoveRange(from, m_entries.Count - from);
                    return;
                case CanvasGroup { Working: true } own:
                    group = own;
                    break;
                case RectMask { Working: true } own:
                    mask = own;
                    break;
                case Graphic { Working: true } graphic:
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
    private void Check(ref Entry entry, bool all, ref bool moved, ref bool changed)
    {
        var graphic = entry.Graphic;
        var place = entry.Place;
        uint version = place.Version;
        bool replace = all || version != entry.Version;
        if (replace)
        {
            entry.Version = version;
            graphic.SeeFrom(Canvas, m_density);
        }
        float alpha = entry.Group is { } group ? group.TotalAlpha : 1;
        var clip = entry.Mask is { } mask ? mask.Clip : RectMask.NO_CLIP;
        replace |= alpha != entry.Alpha || clip != entry.Clip;
        (entry.Alpha, entry.Clip) = (alpha, clip);
        if (graphic.NeedsBuild)
        {
            graphic.Rebuild();
            replace = true;
        }
        if (entry.Vertices != graphic.Mesh.Count || entry.Indices != graphic.Mesh.Indices.Length)
            moved = true;
        if ((graphic.Dirt & Dirt.Material) != 0)
            changed = true;
        graphic.Clean();
        entry.Replace = replace;
    }

    private void PlaceChanged()
    {
        foreach (ref var entry in CollectionsMarshal.AsSpan(m_entries))
        {
            if (entry.Replace)
                entry.Put(m_vertices);
        }
    }

    /// <summary>Gives every graphic its stretch of the vertices anew, taking along those that didn't change.</summary>
    private void Repack()
    {
        int vertices = 0, indices = 0;
        var entries = CollectionsMarshal.AsSpan(m_entries);
        foreach (ref var entry in entries)
        {
            vertices += entry.Graphic.Mesh.Count;
            indices += entry.Graphic.Mesh.Indices.Length;
        }
        if (m_spare.Length < vertices)
            m_spare = new Vertex[(int)BitOperations.RoundUpToPowerOf2((uint)vertices)];
        if (m_indices.Length < indices)
            m_indices = new int[(int)BitOperations.RoundUpToPowerOf2((uint)indices)];
        int at = 0;
        foreach (ref var entry in entries)
        {
            int count = entry.Graphic.Mesh.Count;
            bool kept = !entry.Replace && entry.Vertices == count;
            if (kept)
                m_vertices.AsSpan(entry.First, count).CopyTo(m_spare.AsSpan(at));
            (entry.First, entry.Vertices, entry.Indices) = (at, count, entry.Graphic.Mesh.Indices.Length);
            if (!kept)
                entry.Put(m_spare);
            at += count;
        }
        (m_vertices, m_spare) = (m_spare, m_vertices);
        (m_vertexCount, m_indexCount) = (vertices, indices);
    }

    private void MakeBatches()
    {
        m_batches.Clear();
        int at = 0;
        foreach (ref readonly var entry in CollectionsMarshal.AsSpan(m_entries))
        {
            var indices = entry.Graphic.Mesh.Indices;
            if (indices.Length == 0)
                continue;
            for (int i = 0; i < indices.Length; i++)
                m_indices[at + i] = indices[i] + entry.First;
            var material = entry.Graphic.DrawnMaterial;
            var texture = entry.Graphic.DrawnTexture;
            if (m_batches.Count > 0 && ReferenceEquals(m_batches[^1].Material, material) && ReferenceEquals(m_batches[^1].Texture, texture))
                m_batches[^1] = m_batches[^1] with { Count = m_batches[^1].Count + indices.Length };
            else
                m_batches.Add(new(material, texture, at, indices.Length));
            at += indices.Length;
        }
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
        public bool Replace;
        public int First, Vertices, Indices;

        /// <summary>Writes the graphic's vertices into its stretch: in the world, faded and cut.</summary>
        public readonly void Put(Vertex[] into)
        {
            var toWorld = Place.LocalToWorld;
            toWorld.Translation += Graphic.Nudge;
            var from = Graphic.Mesh.Vertices;
            var to = into.AsSpan(First, from.Length);
            for (int i = 0; i < from.Length; i++)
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

/// <summary>Triangles of one material and texture: a stretch of a sheet's indices.</summary>
internal readonly record struct CanvasBatch(Material Material, Texture Texture, int First, int Count);
