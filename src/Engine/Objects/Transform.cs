using System.Buffers;

namespace Engine;

/// <summary>Place, turn and scale of an object, and its place in the tree.</summary>
public partial class Transform : Component
{
    private readonly List<Transform> m_children = [];
    private Transform? m_parent;
    private Vector3 m_localPosition;
    private Quaternion m_localRotation = Quaternion.Identity;
    private Vector3 m_localScale = Vector3.One;
    private Matrix4x4 m_toWorld = Matrix4x4.Identity;
    private uint m_version = 1;

    // While set, everything below is marked too; whoever reads the pose clears it.
    private bool m_moved = true;

    /// <summary>Counts changes of the tree's shape.</summary>
    internal static int Structure { get; private set; }

    /// <summary>The place in the order of the whole tree, as last counted by the scene.</summary>
    internal int Number { get; set; }

    /// <summary>Null at the top of the scene.</summary>
    public Transform? Parent => ReferenceEquals(m_parent, Scene.Root) ? null : m_parent;

    /// <summary>The parent, the scene's root included; null for a template.</summary>
    internal Transform? Above => m_parent;

    public int Count => m_children.Count;

    public Transform this[int i] => m_children[i];

    /// <summary>The place among the siblings; values outside are clamped, so the smallest number means first.</summary>
    public int Index
    {
        get => m_parent is { } parent ? parent.m_children.IndexOf(this) : 0;
        set
        {
            CheckAlive();
            if (m_parent is not { } parent || SceneObject.Doomed)
                return;
            int now = parent.m_children.IndexOf(this);
            int next = Math.Clamp(value, 0, parent.m_children.Count - 1);
            if (now == next)
                return;
            parent.m_children.RemoveAt(now);
            parent.m_children.Insert(next, this);
            Structure++;
            parent.TellChildrenChanged();
        }
    }

    [Authored]
    public virtual Vector3 LocalPosition
    {
        get => m_localPosition;
        set
        {
            CheckAlive();
            if (m_localPosition == value)
                return;
            m_localPosition = value;
            MarkMoved();
        }
    }

    public Quaternion LocalRotation
    {
        get => m_localRotation;
        set
        {
            CheckAlive();
            if (m_localRotation == value)
                return;
            m_localRotation = value;
            MarkMoved();
        }
    }

    [Authored]
    public Vector3 LocalScale
    {
        get => m_localScale;
        set
        {
            CheckAlive();
            if (m_localScale == value)
                return;
            m_localScale = value;
            MarkMoved();
        }
    }

    /// <summary>Degrees from 0 to 360; turned about z, then x, then y.</summary>
    [Authored]
    public Vector3 LocalEuler
    {
        get => Angles.ToEuler(m_localRotation);
        set => LocalRotation = Angles.FromEuler(value);
    }

    public Vector3 Position
    {
        get => LocalToWorld.Translation;
        set => LocalPosition = m_parent is { } parent ? parent.ToLocal(value) : value;
    }

    public Quaternion Rotation
    {
        get => m_parent is { } parent ? parent.Rotation * m_localRotation : m_localRotation;
        set => LocalRotation = m_parent is { } parent ? Quaternion.Normalize(Quaternion.Inverse(parent.Rotation) * value) : value;
    }

    public Vector3 Euler
    {
        get => Angles.ToEuler(Rotation);
        set => Rotation = Angles.FromEuler(value);
    }

    /// <summary>The scale along the object's own axes as seen in the world; exact unless a turned object lies under an uneven scale.</summary>
    public Vector3 WorldScale
    {
        get
        {
            var unturned = WithoutPlace(LocalToWorld) * Matrix4x4.CreateFromQuaternion(Quaternion.Inverse(Rotation));
            return new(unturned.M11, unturned.M22, unturned.M33);
        }
    }

    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);
    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);
    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    public Matrix4x4 LocalToWorld
    {
        get
        {
            Settle();
            return m_toWorld;
        }
    }

    /// <summary>The same without a copy, for who draws thousands.</summary>
    internal ref readonly Matrix4x4 World
    {
        get
        {
            Settle();
            return ref m_toWorld;
        }
    }

    public Matrix4x4 WorldToLocal => Matrix4x4.Invert(LocalToWorld, out var inverse) ? inverse : default;

    /// <summary>Another number each time that the world pose changed; a reader remembers the last one it saw.</summary>
    public uint Version
    {
        get
        {
            Settle();
            return m_version;
        }
    }

    public Vector3 ToWorld(Vector3 point) => Vector3.Transform(point, LocalToWorld);

    public Vector3 ToLocal(Vector3 point) => Vector3.Transform(point, WorldToLocal);

    public Vector3 VectorToWorld(Vector3 vector) => Vector3.TransformNormal(vector, LocalToWorld);

    public Vector3 VectorToLocal(Vector3 vector) => Vector3.TransformNormal(vector, WorldToLocal);

    /// <summary>Moves below another object, or to the top of the scene; the pose in the world or the local one stays.</summary>
    public void SetParent(Transform? p, bool keepWorld)
    {
        CheckAlive();
        if (SceneObject.Doomed)
            return; // it ends with the frame, and must not stay behind in another tree
        var to = p ?? Scene.Root;
        if (ReferenceEquals(to, m_parent))
            return;
        for (var at = to; at is { }; at = at.m_parent)
        {
            if (ReferenceEquals(at, this))
                throw new InvalidOperationException($"'{Name}' can't be moved below itself.");
        }
        var (position, rotation, scale) = keepWorld ? (Position, Rotation, WorldScale) : default;
        var old = m_parent;
        old?.m_children.Remove(this);
        Adopt(to);
        if (keepWorld)
            Stand(position, rotation, scale);
        old?.TellChildrenChanged();
        to.TellChildrenChanged();
        Lifecycle.RefreshActive(SceneObject);
        Lifecycle.TellBelow(SceneObject, static c => c.WhenParentChanged());
    }

    public void DestroyChildren()
    {
        for (int i = Count - 1; i >= 0; i--)
            m_children[i].SceneObject.Destroy();
    }

    /// <summary>Goes through the children as they are now; they may be moved or destroyed meanwhile.</summary>
    public ChildEnumerator GetEnumerator() => new(m_children);

    /// <summary>Called when children came, went or changed places: canvases draw in their order.</summary>
    internal static Action<Transform>? ChildrenChanged { get; set; }

    protected internal override void WhenChildrenChanged() => ChildrenChanged?.Invoke(this);

    internal void Adopt(Transform parent)
    {
        m_parent = parent;
        parent.m_children.Add(this);
        Structure++;
        MarkMoved();
        ParentRectChanged();
    }

    /// <summary>Leaves the list of the parent, which is still known until the end of the frame.</summary>
    internal void Leave()
    {
        if (m_parent is { } parent && parent.m_children.Remove(this))
            parent.TellChildrenChanged();
    }

    internal virtual void CopyPose(Transform from)
    {
        m_localPosition = from.m_localPosition;
        m_localRotation = from.m_localRotation;
        m_localScale = from.m_localScale;
    }

    /// <summary>Takes the world pose of another object.</summary>
    internal void StandLike(Transform other) => Stand(other.Position, other.Rotation, other.WorldScale);

    private protected void MarkMoved()
    {
        if (m_moved)
            return;
        m_moved = true;
        foreach (var child in m_children)
            child.MarkMoved();
    }

    /// <summary>A rectangle above has another size or pivot.</summary>
    internal virtual void ParentRectChanged()
    {
    }

    private protected void TellRectChanged()
    {
        foreach (var child in m_children)
            child.ParentRectChanged();
    }

    private void Settle()
    {
        if (!m_moved)
            return;
        var local = Matrix4x4.CreateFromQuaternion(m_localRotation);
        local.M11 *= m_localScale.X;
        local.M12 *= m_localScale.X;
        local.M13 *= m_localScale.X;
        local.M21 *= m_localScale.Y;
        local.M22 *= m_localScale.Y;
        local.M23 *= m_localScale.Y;
        local.M31 *= m_localScale.Z;
        local.M32 *= m_localScale.Z;
        local.M33 *= m_localScale.Z;
        local.Translation = LocalPosition;
        m_toWorld = m_parent is { } parent && !ReferenceEquals(parent, Scene.Root) ? local * parent.LocalToWorld : local;
        m_moved = false;
        m_version++;
    }

    private void Stand(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        Position = position;
        Rotation = rotation;
        LocalScale = Vector3.One;
        var unit = WorldScale;
        LocalScale = new(Divide(scale.X, unit.X), Divide(scale.Y, unit.Y), Divide(scale.Z, unit.Z));
        static float Divide(float a, float b) => b == 0 ? 0 : a / b;
    }

    private void TellChildrenChanged()
    {
        if (!ReferenceEquals(this, Scene.Root) && !SceneObject.Doomed)
            Lifecycle.Tell(SceneObject, static c => c.WhenChildrenChanged());
    }

    private static Matrix4x4 WithoutPlace(Matrix4x4 m)
    {
        m.Translation = default;
        return m;
    }

    public struct ChildEnumerator : IDisposable
    {
        private readonly Transform[] m_items;
        private readonly int m_count;
        private int m_next;

        internal ChildEnumerator(List<Transform> children)
        {
            m_count = children.Count;
            m_items = ArrayPool<Transform>.Shared.Rent(m_count);
            children.CopyTo(m_items);
        }

        public readonly Transform Current => m_items[m_next - 1];

        public bool MoveNext()
        {
            while (m_next < m_count)
            {
                var child = m_items[m_next++];
                if (!child.IsDead && !child.Owner!.Doomed)
                    return true;
            }
            return false;
        }

        public readonly void Dispose() => ArrayPool<Transform>.Shared.Return(m_items, clearArray: true);
    }
}
