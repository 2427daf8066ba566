namespace Engine;

/// <summary>
/// What an object asks for along one axis; a number below 0 says nothing. What fills takes all the room across its row or column.
/// </summary>
public readonly record struct LayoutSizes(float Min, float Preferred, float Flexible = -1, bool Fills = false)
{
    public static LayoutSizes None => new(-1, -1);

    /// <summary>What the components of an object ask for together; false when they say nothing.</summary>
    public static bool Of(RectTransform rect, int axis, out LayoutSizes sizes)
    {
        sizes = None;
        int minRank = int.MinValue, preferredRank = int.MinValue, flexibleRank = int.MinValue;
        foreach (var component in rect.SceneObject.Components)
        {
            if (component is not ILayoutSized sized || !component.Working)
                continue;
            var asked = sized.Sizes(axis);
            int rank = sized.LayoutPriority;
            if (Better(asked.Min, sizes.Min, rank, ref minRank))
                sizes = sizes with { Min = asked.Min };
            if (Better(asked.Preferred, sizes.Preferred, rank, ref preferredRank))
                sizes = sizes with { Preferred = asked.Preferred, Fills = asked.Fills };
            if (Better(asked.Flexible, sizes.Flexible, rank, ref flexibleRank))
                sizes = sizes with { Flexible = asked.Flexible };
        }
        if (sizes is { Min: < 0, Preferred: < 0, Flexible: < 0 })
            return false;
        float min = Math.Max(0, sizes.Min);
        sizes = new(min, Math.Max(min, sizes.Preferred), Math.Max(0, sizes.Flexible), sizes.Fills);
        return true;
    }

    // The higher priority decides; of equals, the larger wish.
    private static bool Better(float asked, float now, int rank, ref int bestRank)
    {
        if (asked < 0 || rank < bestRank || rank == bestRank && asked <= now)
            return false;
        bestRank = rank;
        return true;
    }
}

/// <summary>A component that knows how large its object should be.</summary>
public interface ILayoutSized : IComponent
{
    int LayoutPriority { get; }

    /// <summary>Along 0, the width, or 1, the height, when the width stands.</summary>
    LayoutSizes Sizes(int axis);
}

/// <summary>Says how large its object should be, over what its other components say.</summary>
[NeedsRect]
public sealed partial class LayoutSize : Component, ILayoutSized
{
    private float m_minWidth = -1, m_minHeight = -1, m_preferredWidth = -1, m_preferredHeight = -1, m_flexibleWidth = -1, m_flexibleHeight = -1;
    private int m_priority = 1;
    private bool m_ignore;

    [Authored]
    public float MinWidth
    {
        get => m_minWidth;
        set => Set(ref m_minWidth, value);
    }

    [Authored]
    public float MinHeight
    {
        get => m_minHeight;
        set => Set(ref m_minHeight, value);
    }

    [Authored]
    public float PreferredWidth
    {
        get => m_preferredWidth;
        set => Set(ref m_preferredWidth, value);
    }

    [Authored]
    public float PreferredHeight
    {
        get => m_preferredHeight;
        set => Set(ref m_preferredHeight, value);
    }

    /// <summary>Its share of the room that is left over.</summary>
    [Authored]
    public float FlexibleWidth
    {
        get => m_flexibleWidth;
        set => Set(ref m_flexibleWidth, value);
    }

    [Authored]
    public float FlexibleHeight
    {
        get => m_flexibleHeight;
        set => Set(ref m_flexibleHeight, value);
    }

    [Authored]
    public int Priority
    {
        get => m_priority;
        set => Set(ref m_priority, value);
    }

    /// <summary>The group above leaves the object where it is.</summary>
    [Authored]
    public bool Ignore
    {
        get => m_ignore;
        set => Set(ref m_ignore, value);
    }

    int ILayoutSized.LayoutPriority => m_priority;

    public LayoutSizes Sizes(int axis) => axis == 0
        ? new(m_minWidth, m_preferredWidth, m_flexibleWidth)
        : new(m_minHeight, m_preferredHeight, m_flexibleHeight);

    protected internal override void WhenEnabled() => Layout.Mark(this);

    protected internal override void WhenDisabled() => Layout.Mark(this);

    private void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Layout.Mark(this);
    }
}
