using System.Diagnostics.CodeAnalysis;

namespace Engine;

/// <summary>What components and interfaces of components share.</summary>
public interface IComponent;

/// <summary>
/// Anything that the engine can destroy. The destroyed equals null; sets and dictionaries still find it, since they go by identity.
/// </summary>
public abstract class EngineObject
{
    private static int s_lastSerial;

    // Set while a tree is copied, so that references to this object inside the tree find its copy without a table.
    internal int CopyPass = 0;
    internal EngineObject? CopyOfPass = null;

    public virtual string Name { get; set; } = "";

    /// <summary>Unique in a run and never 0.</summary>
    public int Serial { get; } = Interlocked.Increment(ref s_lastSerial);

    internal bool IsDead { get; private protected set; }

    internal void MarkDead() => IsDead = true;

    /// <summary>Throws, naming the object, when it was destroyed.</summary>
    private protected void CheckAlive()
    {
        if (IsDead)
            throw new InvalidOperationException($"{GetType().Name} '{Name}' was destroyed.");
    }

    public static bool operator ==(EngineObject? a, EngineObject? b)
    {
        if (b is null || b.IsDead)
            return a is null || a.IsDead;
        return ReferenceEquals(a, b);
    }

    public static bool operator !=(EngineObject? a, EngineObject? b) => !(a == b);

    public sealed override bool Equals(object? obj) => ReferenceEquals(this, obj);
    public sealed override int GetHashCode() => Serial;
    public override string ToString() => $"{Name} ({GetType().Name})";
}

/// <summary>Something loaded from content: a picture, a mesh, a material, a clip, data. One asset is one object however often it is loaded.</summary>
public abstract class Asset : EngineObject
{
    /// <summary>Gives back what the asset holds outside managed memory.</summary>
    protected internal virtual void Release()
    {
    }
}

/// <summary>An asset whose fields are authored. It may be created and filled on any thread; the callbacks come on the main one.</summary>
public abstract class DataAsset : Asset
{
    /// <summary>Called by the content build before the asset is written.</summary>
    protected internal virtual void BeforeSave()
    {
    }

    /// <summary>Called once its fields have their values.</summary>
    protected internal virtual void AfterLoad()
    {
    }

    /// <summary>Called when the asset goes into use, after <see cref="AfterLoad"/>.</summary>
    protected internal virtual void WhenEnabled()
    {
    }
}

public static class EngineObjects
{
    /// <summary>True for null and for the destroyed, also behind an interface or an unbound type parameter.</summary>
    public static bool Gone([NotNullWhen(false)] this object? o) => o is null or EngineObject { IsDead: true };

    /// <summary>The object as another kind; false for null and for the destroyed.</summary>
    public static bool Is<T>(this object? o, [NotNullWhen(true)] out T? found)
    {
        found = default;
        if (o.Gone() || o is not T t)
            return false;
        found = t;
        return true;
    }

    public static void Free(this Asset? a)
    {
        if (a is null || a.IsDead)
            return;
        a.Release();
        a.MarkDead();
    }
}
