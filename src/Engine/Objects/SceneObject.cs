using System.Diagnostics.CodeAnalysis;

namespace Engine;

/// <summary>A node of the one tree: a name, a place and components.</summary>
public sealed class SceneObject : EngineObject
{
    internal readonly List<Component> Components = new(4);
    private bool m_active = true;

    /// <summary>Made at the scene's root and active. Objects for a canvas need a rectangle.</summary>
    public SceneObject(string name, bool rect = false) : this(name, rect, Scene.Root)
    {
    }

    /// <summary>Without a parent the object is the root of a template: never active.</summary>
    internal SceneObject(string name, bool rect, Transform? parent)
    {
        Name = name;
        Transform = rect ? new RectTransform() : new Transform();
        Transform.Attach(this, TypeRecord.Of(Transform.GetType()));
        Components.Add(Transform);
        if (parent is { })
        {
            Transform.Adopt(parent);
            ActiveInScene = parent.SceneObject.ActiveInScene;
            if (ActiveInScene)
                Lifecycle.Activate(this);
        }
    }

    /// <summary>The scene's root, above everything.</summary>
    internal SceneObject()
    {
        Name = "Scene";
        Transform = new Transform();
        Transform.Attach(this, TypeRecord.Of(typeof(Transform)));
        Components.Add(Transform);
        ActiveInScene = true;
    }

    public Transform Transform { get; }

    /// <summary>Which cameras draw the object; see <see cref="Component"/>s that draw.</summary>
    public int Layer { get; set; }

    /// <summary>The object's own flag; it counts only while everything above is active too.</summary>
    public bool Active
    {
        get => m_active;
        set
        {
            CheckAlive();
            if (m_active == value)
                return;
            m_active = value;
            Lifecycle.RefreshActive(this);
        }
    }

    public bool ActiveInScene { get; internal set; }

    /// <summary>Destroyed in this frame: out of the scene, but its members still answer.</summary>
    internal bool Doomed { get; set; }

    /// <summary>What the object was copied from; only known while content is edited.</summary>
    internal SceneObject? Origin { get; set; }

    /// <summary>Events that the template bound; a copy binds them to its own parts.</summary>
    internal List<Binding>? Bindings { get; set; }

    public T Add<T>() where T : Component, new() => (T)Add(TypeRecord.Of(typeof(T)));

    internal Component Add(TypeRecord record)
    {
        CheckAlive();
        var component = AddSilently(record);
        if (ActiveInScene)
            Lifecycle.Activate(component);
        return component;
    }

    /// <summary>Adds without waking: its values are still to be written.</summary>
    internal Component AddSilently(TypeRecord record)
    {
        if (record.Create?.Invoke() is not Component component)
            throw new InvalidOperationException($"{record.Name} can't be added to '{Name}': it is abstract or no component.");
        component.Attach(this, record);
        Components.Add(component);
        return component;
    }

    public T? Get<T>()
    {
        CheckAlive();
        foreach (var component in Components)
        {
            if (component is T found && !component.Doomed)
                return found;
        }
        return default;
    }

    public void All<T>(List<T> into)
    {
        CheckAlive();
        foreach (var component in Components)
        {
            if (component is T found && !component.Doomed)
                into.Add(found);
        }
    }

    public T GetOrAdd<T>() where T : Component, new() => Get<T>().Is(out T? found) ? found : Add<T>();

    /// <summary>The first of its kind here or below, in tree order.</summary>
    public T? Below<T>(bool inactive = false)
    {
        TryBelow(inactive, out T? found);
        return found;
    }

    private bool TryBelow<T>(bool inactive, [MaybeNullWhen(false)] out T found)
    {
        found = Get<T>();
        if (found is { } && (inactive || ActiveInScene))
            return true;
        for (int i = 0; i < Transform.Count; i++)
        {
            var child = Transform[i].SceneObject;
            if ((inactive || child.m_active) && child.TryBelow(inactive, out found))
                return true;
        }
        found = default;
        return false;
    }

    /// <summary>The nearest of its kind here or above.</summary>
    public T? Above<T>(bool inactive = false)
    {
        for (var at = Transform; at is { }; at = at.Parent)
        {
            if ((inactive || at.SceneObject.ActiveInScene) && at.SceneObject.Get<T>() is { } found)
                return found;
        }
        return default;
    }

    /// <summary>All of a kind here and below, in tree order.</summary>
    public void AllBelow<T>(List<T> into, bool inactive = false)
    {
        if (inactive || ActiveInScene)
            All(into);
        for (int i = 0; i < Transform.Count; i++)
        {
            var child = Transform[i].SceneObject;
            if (inactive || child.m_active)
                child.AllBelow(into, inactive);
        }
    }

    /// <summary>Sets the own flag of an object that is still being built.</summary>
    internal void SetActiveSilently(bool active) => m_active = active;
}

/// <summary>What a template bound to an event: operations of its objects, each with a value of its own or the event's.</summary>
internal sealed record Binding(Component Source, BoundEvent Event, Binding.Step[] Steps)
{
    internal readonly record struct Step(EngineObject Target, Callable Operation, bool HandsOn, object? Value);

    /// <summary>Set while a template's listener is added, for events that tell them from those of code.</summary>
    internal static bool Attaching { get; private set; }

    internal void Attach()
    {
        Attaching = true;
        try
        {
            Event.Add(Source, Call);
        }
        finally
        {
            Attaching = false;
        }
    }

    private void Call(object? argument)
    {
        foreach (var step in Steps)
        {
            if (!step.Target.Gone())
                step.Operation.Call(step.Target, step.HandsOn ? argument : step.Value);
        }
    }

    internal Binding For(CopyMap map)
        => new(map.Of(Source), Event, Array.ConvertAll(Steps, s => s with { Target = map.Of(s.Target), Value = map.Of(s.Value) }));
}
