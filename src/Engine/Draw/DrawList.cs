using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>
/// Vertices in drawing order, gathered into as few draw calls as can be: a batch ends only where the material, the texture or the
/// parameters change. A list may be filled anew each frame, or kept and drawn again as it is.
/// </summary>
internal sealed unsafe class DrawList
{
    private static readonly int s_externalAlpha = Shader.Id("_EnableExternalAlpha");
    private static readonly Colour32 s_white = new(255, 255, 255);

    // Texels for a pixel. From there on a driver reads the picture of half the size: the processor's takes the nearer one, others mix both.
    private const float HALF_BY_PROCESSOR = 1.42f, HALF = 1.9f;

    // Below, even in the largest window, it is a glow or the plain middle of a frame, which has nothing to lose.
    private const float STRETCHED = 0.3f;

    // By how much the texels for a pixel may differ from one: less than a texel over a whole screen.
    private const float EXACT = 0.0005f;

    private readonly List<Batch> m_batches = [];

    // For lists that are compared: where the vertices of each shape begin, and the batch that it is in.
    private readonly List<(int Vertex, int Batch)>? m_shapes;
    private Vertex[] m_vertices = new Vertex[256];
    private int[] m_indices = new int[384];
    private int m_vertexCount, m_indexCount, m_generation;
    private uint m_array, m_vertexBuffer, m_indexBuffer;
    private bool m_changed, m_closed;

    /// <param name="isCompared">It is asked in what it differs from another one.</param>
    internal DrawList(bool isCompared = false) => m_shapes = isCompared ? [] : null;

    ~DrawList()
    {
        Gpu.Free(static (gl, id) => gl.DeleteVertexArray(id), m_array, m_generation);
        Gpu.Free(static (gl, id) => gl.DeleteBuffer(id), m_vertexBuffer, m_generation);
        Gpu.Free(static (gl, id) => gl.DeleteBuffer(id), m_indexBuffer, m_generation);
    }

    /// <summary>Ends the last batch, so that something else can be drawn here; answers how many there are.</summary>
    internal int CloseBatch()
    {
        m_closed = true;
        return m_batches.Count;
    }

    internal void Clear()
    {
        m_batches.Clear();
        m_shapes?.Clear();
        m_vertexCount = m_indexCount = 0;
        m_changed = true;
    }

    /// <summary>Room for a shape, to be filled by the caller: its vertices, and its triangles counted from the first of them.</summary>
    internal void Add(Material material, Texture texture, Params? values, int vertices, int indices, out Span<Vertex> shape, out Span<int> triangles, out int first)
    {
        if (m_vertexCount + vertices > m_vertices.Length)
            Array.Resize(ref m_vertices, Math.Max(2 * m_vertices.Length, m_vertexCount + vertices));
        if (m_indexCount + indices > m_indices.Length)
            Array.Resize(ref m_indices, Math.Max(2 * m_indices.Length, m_indexCount + indices));
        if (m_closed || m_batches.Count == 0 || !CollectionsMarshal.AsSpan(m_batches)[^1].Takes(material, texture, values))
            m_batches.Add(new Batch { Material = material, Texture = texture, Values = values, From = m_indexCount, FirstVertex = m_vertexCount, Changes = ChangesOf(material, values) });
        m_closed = false;
        m_shapes?.Add((m_vertexCount, m_batches.Count - 1));
        shape = m_vertices.AsSpan(m_vertexCount, vertices);
        triangles = m_indices.AsSpan(m_indexCount, indices);
        first = m_vertexCount;
        m_vertexCount += vertices;
        m_indexCount += indices;
        CollectionsMarshal.AsSpan(m_batches)[^1].Count += indices;
        m_changed = true;
    }

    internal void Add(Material material, Texture texture, Params? values, ReadOnlySpan<Vertex> vertices, ReadOnlySpan<int> indices)
    {
        Add(material, texture, values, vertices.Length, indices.Length, out var shape, out var triangles, out int first);
        vertices.CopyTo(shape);
        for (int i = 0; i < indices.Length; i++)
            triangles[i] = indices[i] + first;
    }

    /// <summary>The vertices so far, for who moves them without building them again.</summary>
    internal Span<Vertex> Vertices
    {
        get
        {
            m_changed = true;
            return m_vertices.AsSpan(0, m_vertexCount);
        }
    }

    /// <summary>Three numbers of vertices a triangle.</summary>
    internal ReadOnlySpan<int> Triangles => m_indices.AsSpan(0, m_indexCount);

    internal int VertexCount => m_vertexCount;

    /// <summary>
    /// Finds where it looks otherwise than a list that is shown. What differs too little to be seen goes back to the place that it has there, so
    /// that both fit together.
    /// </summary>
    /// <param name="shown">Compared, too.</param>
    /// <param name="way">How far a corner may have moved.</param>
    /// <param name="colour">How much a colour may have changed, of 255.</param>
    /// <param name="changed">Takes the boxes around what has come, gone or changed.</param>
    internal void Settle(DrawList shown, float way, int colour, List<Box> changed)
    {
        const int NEXT = 8;
        int old = 0;
        for (int i = 0; i < m_shapes!.Count; i++)
        {
            int like = old;
            while (like < shown.m_shapes!.Count && like < old + NEXT && !IsLike(i, shown, like))
                like++;
            if (like == shown.m_shapes.Count || like == old + NEXT)
            {
                changed.Add(BoxOf(i));
                continue;
            }
            while (old < like)
                changed.Add(shown.BoxOf(old++));
            var now = VerticesOf(i);
            var then = shown.VerticesOf(old++);
            if (shown.HasOtherValues(like) || Differ(now, then, way, colour))
                changed.Add(BoxOf(i).With(shown.BoxOf(like)));
            else
                then.CopyTo(now);
        }
        while (old < shown.m_shapes!.Count)
            changed.Add(shown.BoxOf(old++));
    }

    private bool IsLike(int shape, DrawList other, int otherShape)
    {
        const float NEAR = 1;
        var now = VerticesOf(shape);
        var then = other.VerticesOf(otherShape);
        var (batch, otherBatch) = (m_batches[m_shapes![shape].Batch], other.m_batches[other.m_shapes![otherShape].Batch]);
        return now.Length == then.Length && batch.Takes(otherBatch.Material, otherBatch.Texture, otherBatch.Values)
            && (now.Length == 0 || (now[0].Uv0 == then[0].Uv0 && Vector3.DistanceSquared(now[0].Place, then[0].Place) < NEAR));
    }

    /// <summary>Whether a shape would be drawn with other parameters than when it was added.</summary>
    private bool HasOtherValues(int shape)
    {
        ref readonly var batch = ref CollectionsMarshal.AsSpan(m_batches)[m_shapes![shape].Batch];
        return batch.Changes != ChangesOf(batch.Material, batch.Values);
    }

    /// <summary>Both only grow, so that none hides the other's.</summary>
    private static int ChangesOf(Material material, Params? values) => material.Changes + (values?.Changes ?? 0);

    private static bool Differ(ReadOnlySpan<Vertex> now, ReadOnlySpan<Vertex> then, float way, int colour)
    {
        for (int i = 0; i < now.Length; i++)
        {
            ref readonly var a = ref now[i];
            ref readonly var b = ref then[i];
            if (a.Uv0 != b.Uv0 || a.Uv1 != b.Uv1 || a.Clip != b.Clip || Vector3.DistanceSquared(a.Place, b.Place) > way * way
                || Between(a.Colour, b.Colour) > colour || Between(a.Tint, b.Tint) > colour)
                return true;
        }
        return false;

        static int Between(Colour32 a, Colour32 b)
            => a == b ? 0 : Math.Max(Math.Max(Math.Abs(a.R - b.R), Math.Abs(a.G - b.G)), Math.Max(Math.Abs(a.B - b.B), Math.Abs(a.A - b.A)));
    }

    private Span<Vertex> VerticesOf(int shape)
    {
        int from = m_shapes![shape].Vertex;
        return m_vertices.AsSpan(from, (shape + 1 < m_shapes.Count ? m_shapes[shape + 1].Vertex : m_vertexCount) - from);
    }

    private Box BoxOf(int shape)
    {
        var box = Box.Empty;
        foreach (ref readonly var vertex in VerticesOf(shape))
            box = box.With(new Vector2(vertex.Place.X, vertex.Place.Y));
        return box;
    }

    /// <summary>Whether what lies behind all else leaves nothing of a box open.</summary>
    internal bool Covers(Box box)
        => m_batches.Count > 0 && m_batches[0].Texture.IsOpaque && VerticesOf(0).Length == 4 && VerticesOf(0)[0].Colour.A == 255 && BoxOf(0).Contains(box);

    /// <summary>Draws what reaches into a box, and perhaps more.</summary>
    internal void DrawIn(Box box, in Matrix4x4 view)
    {
        int from = 0, to = 0;
        for (int i = 0; i < m_shapes!.Count; i++)
        {
            if (m_shapes[i].Batch < to || !BoxOf(i).Overlaps(box))
                continue;
            if (m_shapes[i].Batch > to)
            {
                Draw(view, from, to);
                from = m_shapes[i].Batch;
            }
            to = m_shapes[i].Batch + 1;
        }
        Draw(view, from, to);
    }

    /// <summary>What is seen without being drawn again needs its large pictures, too.</summary>
    internal void KeepLarge()
    {
        foreach (ref readonly var batch in CollectionsMarshal.AsSpan(m_batches))
        {
            if (batch.IsLarge)
                batch.Texture.NeedWhole();
        }
    }

    /// <summary>Draws everything, or the batches of a range.</summary>
    internal void Draw(in Matrix4x4 view, int from = 0, int to = int.MaxValue)
    {
        to = Math.Min(to, m_batches.Count);
        if (from >= to)
            return;
        Upload(view);
        var gl = Gpu.Gl;
        ShaderProgram? program = null;
        foreach (ref readonly var batch in CollectionsMarshal.AsSpan(m_batches)[from..to])
        {
            var material = batch.Material;
            var needs = batch.Needs;
            if (material.Has(s_externalAlpha) || batch.Values?.Has(s_externalAlpha) == true || Shader.Globals.ContainsKey(s_externalAlpha))
                needs |= ShaderNeeds.ExternalAlpha;
            program = material.Shader.Program(material.Pass, needs);
            program.Use(view);
            material.Apply(program);
            batch.Values?.Apply(program);
            if (batch.IsLarge)
                batch.Texture.NeedWhole();
            batch.Texture.Use(batch.IsExact);
            // What covers all behind it need not be mixed with that.
            bool isSolid = needs == ShaderNeeds.None && ReferenceEquals(material.Shader, Shader.Sprite) && batch.Texture.IsOpaque && batch.Values == null;
            SetState(gl, material, isSolid && material.Blending == Blending.Normal ? Blending.None : material.Blending);
            gl.DrawElements(PrimitiveType.Triangles, (uint)batch.Count, DrawElementsType.UnsignedInt, (void*)(batch.From * sizeof(int)));
            Gpu.Calls++;
        }
    }

    private static void SetState(GL gl, Material material, Blending blending)
    {
        Switch(gl, EnableCap.Blend, blending != Blending.None);
        gl.BlendFunc(BlendingFactor.One, blending == Blending.Add ? BlendingFactor.One : BlendingFactor.OneMinusSrcAlpha);
        if (material.DepthTest)
            Drawing.NeedDepth();
        Switch(gl, EnableCap.DepthTest, material.DepthTest);
        Switch(gl, EnableCap.CullFace, material.Culling != Culling.None);
        gl.CullFace(material.Culling == Culling.Front ? TriangleFace.Front : TriangleFace.Back);

        static void Switch(GL gl, EnableCap what, bool on)
        {
            if (on)
                gl.Enable(what);
            else
                gl.Disable(what);
        }
    }

    private void Upload(in Matrix4x4 view)
    {
        var gl = Gpu.Gl;
        if (m_array == 0 || m_generation != Gpu.Generation)
            Create(gl);
        gl.BindVertexArray(m_array);
        if (!m_changed)
            return;
        m_changed = false;
        FindNeeds();
        FindLarge(Math.Max(new Vector2(view.M11, view.M21).Length() * Gpu.TargetSize.X, new Vector2(view.M12, view.M22).Length() * Gpu.TargetSize.Y) / 2);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, m_vertexBuffer);
        gl.BufferData<Vertex>(BufferTargetARB.ArrayBuffer, m_vertices.AsSpan(0, m_vertexCount), BufferUsageARB.StreamDraw);
        gl.BufferData<int>(BufferTargetARB.ElementArrayBuffer, m_indices.AsSpan(0, m_indexCount), BufferUsageARB.StreamDraw);
    }

    private void FindNeeds()
    {
        int end = m_vertexCount;
        var batches = CollectionsMarshal.AsSpan(m_batches);
        for (int i = batches.Length - 1; i >= 0; i--)
        {
            ref var batch = ref batches[i];
            batch.Needs = ShaderNeeds.None;
            foreach (ref readonly var vertex in m_vertices.AsSpan(batch.FirstVertex, end - batch.FirstVertex))
            {
                if (vertex.Clip != Vertex.NoClip)
                    batch.Needs |= ShaderNeeds.Clipping;
                if (vertex.Colour != s_white)
                    batch.Needs |= ShaderNeeds.Colour;
                if (vertex.Tint.A != 0)
                    batch.Needs |= ShaderNeeds.Tint;
            }
            end = batch.FirstVertex;
        }
    }

    /// <summary>Finds the pictures that are drawn larger than half their size, and backgrounds of which each texel falls on a pixel.</summary>
    private void FindLarge(float pixelsAUnit)
    {
        foreach (ref var batch in CollectionsMarshal.AsSpan(m_batches))
        {
            batch.IsLarge = batch.IsExact = false;
            if (!batch.Texture.CanBeHalf)
                continue;
            batch.IsExact = Gpu.IsSoftware && batch.Texture.IsOpaque;
            var size = new Vector2(batch.Texture.Width, batch.Texture.Height);
            for (int i = batch.From; i < batch.From + batch.Count && (!batch.IsLarge || batch.IsExact); i += 3)
            {
                float texels = TexelsAUnit(m_vertices[m_indices[i]], m_vertices[m_indices[i + 1]], m_vertices[m_indices[i + 2]], size) / pixelsAUnit;
                batch.IsLarge |= texels > STRETCHED && texels < (Gpu.IsSoftware ? HALF_BY_PROCESSOR : HALF);
                batch.IsExact &= Math.Abs(texels - 1) < EXACT || Math.Abs(texels - 2) < 2 * EXACT;
            }
        }
    }

    /// <summary>How many texels lie along a unit of a triangle, in the direction that has most.</summary>
    private static float TexelsAUnit(in Vertex corner, in Vertex second, in Vertex third, Vector2 size)
    {
        var (a, b) = (second.Place - corner.Place, third.Place - corner.Place);
        var (ta, tb) = ((UvOf(second) - UvOf(corner)) * size, (UvOf(third) - UvOf(corner)) * size);
        return Math.Max((ta * b.Y - tb * a.Y).Length(), (tb * a.X - ta * b.X).Length()) / Math.Abs(a.X * b.Y - a.Y * b.X);

        static Vector2 UvOf(in Vertex vertex) => new(vertex.Uv0.X, vertex.Uv0.Y);
    }

    private void Create(GL gl)
    {
        m_generation = Gpu.Generation;
        m_array = gl.GenVertexArray();
        m_vertexBuffer = gl.GenBuffer();
        m_indexBuffer = gl.GenBuffer();
        gl.BindVertexArray(m_array);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, m_vertexBuffer);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, m_indexBuffer);
        Field(0, 3, VertexAttribPointerType.Float, nameof(Vertex.Place));
        Field(1, 4, VertexAttribPointerType.Float, nameof(Vertex.Uv0));
        Field(2, 4, VertexAttribPointerType.Float, nameof(Vertex.Uv1));
        Field(3, 4, VertexAttribPointerType.UnsignedByte, nameof(Vertex.Colour));
        Field(4, 4, VertexAttribPointerType.UnsignedByte, nameof(Vertex.Tint));
        Field(5, 4, VertexAttribPointerType.Float, nameof(Vertex.Clip));
        m_changed = true;

        void Field(uint place, int count, VertexAttribPointerType type, string name)
        {
            gl.EnableVertexAttribArray(place);
            gl.VertexAttribPointer(place, count, type, type == VertexAttribPointerType.UnsignedByte, (uint)sizeof(Vertex),
                Marshal.OffsetOf<Vertex>(name));
        }
    }

    private struct Batch
    {
        internal Material Material;
        internal Texture Texture;
        internal Params? Values;
        internal int From, Count, FirstVertex, Changes;
        internal ShaderNeeds Needs;
        internal bool IsLarge, IsExact;

        internal readonly bool Takes(Material material, Texture texture, Params? values)
            => ReferenceEquals(material, Material) && ReferenceEquals(texture, Texture) && Params.Same(values, Values);
    }
}
