using System.Collections.Concurrent;
using System.Reflection;

namespace Engine;

/// <summary>
/// Marks a field, property or event that templates fill and clips may animate. A class needs it when authors name it although neither it
/// nor the class itself has such members; it holds for derived classes.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property | AttributeTargets.Event | AttributeTargets.Class)]
public sealed class AuthoredAttribute : Attribute;

/// <summary>Marks an operation that bound events and clips may call; it takes nothing or one value.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class CallableAttribute : Attribute;

/// <summary>A component that is made, on an object of its own, before the first scene.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class ServiceAttribute : Attribute;

/// <summary>A component whose late callback comes after those of all others: it collects their changes.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class LastAttribute : Attribute;

/// <summary>A component that needs a rectangle for its object, as all of a canvas do.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class NeedsRectAttribute : Attribute;

/// <summary>The callbacks that a class overrides, so that the frame visits nobody in vain.</summary>
[Flags]
public enum Callbacks
{
    None = 0,
    EachFrame = 1,
    LateFrame = 2,
    DrawGui = 4,
    WhenAnimated = 8,
    WhenResized = 16,
}

/// <summary>
/// What the engine knows of an authored class: how to make it, and its own members. The generator writes one for each
/// partial class that is a component or an asset, or that has authored members.
/// </summary>
public sealed class TypeRecord
{
    private const string MAKE = "MakeTypeRecord"; // the generator's name for the method that builds a record

    private static readonly ConcurrentDictionary<Type, Lazy<TypeRecord>> s_byType = [];
    private static readonly Dictionary<string, List<Type>> s_byName = new(StringComparer.Ordinal);
    private static readonly List<Type> s_services = [];

    private TypeRecord? m_base;
    private bool m_baseKnown;

    public required Type Type { get; init; }

    /// <summary>Null for abstract classes.</summary>
    public Func<object>? Create { get; init; }

    /// <summary>Members declared by the class itself; those of its bases stand in their records.</summary>
    public Member[] Members { get; init; } = [];
    public Callable[] Callables { get; init; } = [];
    public BoundEvent[] Events { get; init; } = [];

    /// <summary>Copies the authored members that the class itself declares, from the first to the second; inner references go through the map.</summary>
    public Action<object, object, CopyMap>? Copy { get; init; }

    public Callbacks Callbacks { get; init; }
    public bool IsService { get; init; }
    public bool IsLast { get; init; }
    public bool NeedsRect { get; init; }

    public string Name => Type.Name;

    /// <summary>The record of the nearest base class that has one.</summary>
    public TypeRecord? Base
    {
        get
        {
            if (!m_baseKnown)
            {
                for (var type = Type.BaseType; type != null && m_base == null; type = type.BaseType)
                    m_base = Known(type);
                m_baseKnown = true;
            }
            return m_base;
        }
    }

    /// <summary>The callbacks of the class with its bases.</summary>
    public Callbacks AllCallbacks => Callbacks | (Base?.AllCallbacks ?? Callbacks.None);

    /// <summary>The names of all authored classes, also of those whose record nobody has asked for yet.</summary>
    public static IEnumerable<string> Names => s_byName.Keys;

    /// <summary>The components to make before the first scene, by name.</summary>
    public static IEnumerable<TypeRecord> Services => s_services.OrderBy(t => t.Name, StringComparer.Ordinal).Select(Of);

    /// <summary>Called by generated code when its assembly is loaded. The record itself is made when it is first needed.</summary>
    public static void Register(Type type, Func<TypeRecord> make, bool isService = false)
    {
        s_byType[type] = new(make);
        lock (s_byName)
        {
            if (!s_byName.TryGetValue(type.Name, out var same))
                s_byName.Add(type.Name, same = new(1));
            same.Add(type);
            if (isService)
                s_services.Add(type);
        }
    }

    public static TypeRecord Of(Type type) => Known(type)
        ?? throw new InvalidOperationException($"{type} has no record: its project doesn't use the generator.");

    /// <summary>The record of an authored class, or null.</summary>
    public static TypeRecord? Known(Type type)
    {
        if (s_byType.TryGetValue(type, out var record))
            return record.Value;
        if (!type.IsConstructedGenericType || type.GetMethod(MAKE, BindingFlags.Static | BindingFlags.NonPublic | BindingFlags.DeclaredOnly) is not { } make)
            return null;
        return s_byType.GetOrAdd(type, new Lazy<TypeRecord>(make.CreateDelegate<Func<TypeRecord>>())).Value;
    }

    /// <summary>The class of a name. Of several, the one that isn't nested in another; null when that doesn't decide.</summary>
    public static TypeRecord? Find(string name)
    {
        Type? found;
        lock (s_byName)
        {
            if (!s_byName.TryGetValue(name, out var same))
                return null;
            found = same.Count == 1 ? same[0] : same.Where(t => !t.IsNested).Take(2).ToArray() is [var only] ? only : null;
        }
        return found == null ? null : Of(found);
    }

    /// <summary>Whether the class or one of its bases has a name.</summary>
    internal bool IsNamed(ReadOnlySpan<char> name) => name.SequenceEqual(Name) || Base?.IsNamed(name) == true;

    internal IEnumerable<string> CallableNames => Callables.Select(c => c.Name).Concat(Base?.CallableNames ?? []);

    /// <summary>A member by its authored name ("fadeDuration" for m_fadeDuration or FadeDuration), of the class or a base.</summary>
    public Member? Member(string name)
    {
        foreach (var member in Members)
        {
            if (member.Name == name)
                return member;
        }
        return Base?.Member(name);
    }

    public Callable? Callable(string name) => Array.Find(Callables, c => c.Name == name) ?? Base?.Callable(name);

    public BoundEvent? Event(string name) => Array.Find(Events, e => e.Name == name) ?? Base?.Event(name);
}

/// <summary>An authored field or property.</summary>
public abstract class Member(string name, Type type, bool required)
{
    public string Name { get; } = name;
    public Type Type { get; } = type;

    /// <summary>A reference that is not nullable and has no value of its own: a template must fill it.</summary>
    public bool Required { get; } = required;

    public abstract object? Read(object of);
    public abstract void Write(object of, object? value);
}

/// <summary>An authored field or property with typed access, which animation uses without boxing.</summary>
public sealed class Member<T>(string name, Func<object, T> get, Action<object, T> set, bool required = false) : Member(name, typeof(T), required)
{
    public Func<object, T> Get { get; } = get;
    public Action<object, T> Set { get; } = set;

    public override object? Read(object of) => Get(of);
    public override void Write(object of, object? value) => Set(of, (T)value!);
}

/// <summary>An operation that templates and clips may call, with its one argument's type or none.</summary>
public sealed record Callable(string Name, Type? Argument, Action<object, object?> Call);

/// <summary>An event that templates may bind; its argument, if it has one, is handed on.</summary>
public sealed record BoundEvent(string Name, Type? Argument, Action<object, Action<object?>> Add);
