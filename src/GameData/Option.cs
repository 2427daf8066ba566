namespace Corvane.Core;

/// <summary>A value that may be absent; an option made from a null reference is empty.</summary>
public readonly struct Option<T> : IEquatable<Option<T>>
{
    public static readonly Option<T> None;

    private readonly T m_value;
    private readonly bool m_hasValue;

    public Option(T value)
    {
        m_value = value;
        m_hasValue = value is not null;
    }

    /// <summary>The held value; the type's default when empty.</summary>
    public T Value => m_value;
    public bool HasValue => m_hasValue;
    public bool IsEmpty => !m_hasValue;

    public void Foreach(Action<T> action)
    {
        if (m_hasValue)
            action(m_value);
    }

    public Option<T> OrElse(Func<Option<T>> producer) => m_hasValue ? this : producer();

    public bool Equals(Option<T> other)
        => m_hasValue == other.m_hasValue && (!m_hasValue || EqualityComparer<T>.Default.Equals(m_value, other.m_value));

    public override bool Equals(object? obj) => obj switch
    {
        null => IsEmpty,
        Option<T> other => Equals(other),
        _ => obj.Equals(m_value),
    };

    public override int GetHashCode() => m_hasValue ? m_value!.GetHashCode() : 0;

    public override string ToString() => m_hasValue ? $"Value: {m_value}" : "No Value";

    public static implicit operator Option<T>(T value) => new(value);

    public static bool operator ==(Option<T> a, Option<T> b) => a.Equals(b);
    public static bool operator !=(Option<T> a, Option<T> b) => !a.Equals(b);

    /// <summary>Null equals an empty option; any other bare value is compared with the held one, which is the default when empty.</summary>
    public static bool operator ==(Option<T> a, T b) => b is null ? a.IsEmpty : EqualityComparer<T>.Default.Equals(a.m_value, b);
    public static bool operator !=(Option<T> a, T b) => !(a == b);
}

/// <summary>Builds options.</summary>
public static class Option
{
    public static Option<T> None<T>() => Option<T>.None;

    public static Option<T> Some<T>(T value) => new(value);

    public static Option<T> FirstOption<T>(this IEnumerable<T> items)
    {
        foreach (var item in items)
            return item;
        return Option<T>.None;
    }

    public static Option<T> FirstOption<T>(this IEnumerable<T> items, Func<T, bool> predicate) => items.Where(predicate).FirstOption();
}
