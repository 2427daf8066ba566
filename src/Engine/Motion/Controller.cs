using System.Globalization;

namespace Engine;

public enum ParameterKind
{
    Flag,
    Trigger,
    Level,
    Number,
}

/// <summary>A named value that steers an animator; a trigger and a flag may share a name.</summary>
public sealed record Parameter(string Name, ParameterKind Kind, float Start = 0);

/// <summary>States, each with a clip, and the ways between them. Serves any number of animators.</summary>
public sealed class Controller : Asset
{
    public Controller(string name, IEnumerable<Parameter> parameters, IEnumerable<ControllerState> states, IEnumerable<Transition>? any = null)
    {
        Name = name;
        Parameters = [.. parameters];
        States = [.. states];
        Any = [.. any ?? []];
    }

    public IReadOnlyList<Parameter> Parameters { get; }

    /// <summary>The first is the start.</summary>
    public IReadOnlyList<ControllerState> States { get; }

    /// <summary>Ways that are open from every state.</summary>
    public IReadOnlyList<Transition> Any { get; }
}

/// <summary>A state: its clip by name, which each animator finds among its own clips first.</summary>
public sealed record ControllerState(string Name, string? Clip = null, float Speed = 1)
{
    /// <summary>The clip of that name among the assets, for animators without one of their own.</summary>
    public Clip? Shared { get; init; }

    public IReadOnlyList<Transition> Ways { get; init; } = [];

    /// <summary>Models; each animator works with copies of its own.</summary>
    public IReadOnlyList<AnimatorBehaviour> Behaviours { get; init; } = [];

    internal int Hash { get; } = Animator.Hash(Name);
}

/// <summary>A way to another state, open when all conditions hold and the clip has played long enough.</summary>
public sealed record Transition(string To, IReadOnlyList<Condition> If, float? After = null, float Blend = 0);

/// <summary>"IsOpen", "!IsOpen", "level>=2".</summary>
public readonly record struct Condition(string Name, Comparison Comparison, float Value)
{
    private static readonly (string Sign, Comparison Comparison)[] s_signs =
    [
        (">=", Comparison.AtLeast), ("<=", Comparison.AtMost), ("!=", Comparison.Other), ("=", Comparison.Same), (">", Comparison.Above),
        ("<", Comparison.Below),
    ];

    /// <summary>Reads conditions joined by "&amp;".</summary>
    public static Condition[] Parse(string text) => Array.ConvertAll(text.Split('&', StringSplitOptions.TrimEntries), ParseOne);

    private static Condition ParseOne(string text)
    {
        foreach (var (sign, comparison) in s_signs)
        {
            int at = text.IndexOf(sign, StringComparison.Ordinal);
            if (at > 0)
                return new(text[..at].Trim(), comparison, float.Parse(text.AsSpan(at + sign.Length), CultureInfo.InvariantCulture));
        }
        return text.StartsWith('!') ? new(text[1..].Trim(), Comparison.Off, 0) : new(text, Comparison.On, 0);
    }
}

public enum Comparison
{
    On,
    Off,
    Same,
    Other,
    Above,
    AtLeast,
    Below,
    AtMost,
}

/// <summary>Code that belongs to a state of a controller.</summary>
public abstract class AnimatorBehaviour
{
    public virtual void Enter(Animator a, StateInfo s)
    {
    }

    public virtual void Update(Animator a, StateInfo s)
    {
    }

    public virtual void Exit(Animator a, StateInfo s)
    {
    }
}
