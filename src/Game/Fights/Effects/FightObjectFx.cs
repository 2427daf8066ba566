namespace Corvane.ZEP.Fights.Effects;

/// <summary>What an effect is known by: a value of an enumeration. Equal numbers of two enumerations are two keys.</summary>
public sealed class FxKey(Type type, int value) : IEquatable<FxKey>
{
    public Type Type { get; } = type;
    public int Value { get; } = value;

    public bool Equals(FxKey? other) => other is not null && Type == other.Type && Value == other.Value;

    public override bool Equals(object? obj) => Equals(obj as FxKey);

    public override int GetHashCode() => Type.GetHashCode() + Value;
}

/// <summary>An effect that stays on a thing of the board until it is stopped.</summary>
public partial class FightObjectFx : Component
{
    /// <summary>Comes when the effect is made, and again when it is attached.</summary>
    public virtual void Spawn()
    {
    }

    public virtual void Stop() => SceneObject.Destroy();

    protected override void WhenCreated() => Spawn();
}

/// <summary>The lasting effects of one thing of the board.</summary>
public sealed class FightObjectFxHandler(SceneObject container)
{
    private readonly Dictionary<FxKey, FightObjectFx> m_instances = [];
    private readonly SceneObject m_container = container;

    /// <summary>Gives the live effect of the key, or makes one. The sorting layer 0 leaves the template's.</summary>
    public FightObjectFx Attach(FxKey key, FightObjectFx template, int sortingLayerId)
    {
        if (m_instances.TryGetValue(key, out var live) && live != null)
            return live;
        var effect = m_instances[key] = template.Copy(m_container.Transform);
        if (sortingLayerId != 0)
        {
            var renderers = new List<Renderer>();
            effect.SceneObject.AllBelow(renderers, inactive: true);
            foreach (var renderer in renderers)
                renderer.SortingLayer = sortingLayerId;
        }
        effect.Spawn();
        return effect;
    }

    /// <summary>The effect may have ended by itself.</summary>
    public FightObjectFx? GetInstance(FxKey key) => m_instances.GetValueOrDefault(key);

    /// <summary>Lets the effect end in its own way; false when there was none.</summary>
    public bool Remove(FxKey key)
    {
        if (!m_instances.Remove(key, out var effect) || effect == null)
            return false;
        effect.Stop();
        return true;
    }

    /// <summary>Destroys all at once.</summary>
    public void Clear()
    {
        foreach (var effect in m_instances.Values)
        {
            if (effect != null)
                effect.SceneObject.Destroy();
        }
        m_instances.Clear();
    }
}
