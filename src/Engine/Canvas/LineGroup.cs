namespace Engine;

/// <summary>
/// Children one after another. Those that know their size, such as texts, groups and objects with a <see cref="LayoutSize"/>,
/// get it; all others keep the one that they have.
/// </summary>
public abstract partial class LineGroup : LayoutGroup
{
    private float m_spacing;
    private bool m_expand;

    private protected LineGroup(int along) => Along = along;

    [Authored]
    public float Spacing
    {
        get => m_spacing;
        set => Set(ref m_spacing, value);
    }

    /// <summary>Spreads the children over the whole length.</summary>
    [Authored]
    public bool Expand
    {
        get => m_expand;
        set => Set(ref m_expand, value);
    }

    private int Along { get; }

    protected override void Measure(int axis)
    {
        float min = 0, preferred = 0, flexible = 0;
        foreach (var child in ChildList)
        {
            var sizes = SizesOf(child, axis, out _);
            if (axis == Along)
            {
                min += sizes.Min + m_spacing;
                preferred += sizes.Preferred + m_spacing;
                flexible += sizes.Flexible;
            }
            else
            {
                min = Math.Max(min, sizes.Min);
                preferred = Math.Max(preferred, sizes.Preferred);
                flexible = Math.Max(flexible, sizes.Flexible);
            }
        }
        float around = PaddingOf(axis) - (axis == Along && ChildList.Count > 0 ? m_spacing : 0);
        Ask(axis, min + around, preferred + around, flexible);
    }

    protected override void Place(int axis)
    {
        if (axis == Along)
            PlaceAlong(axis);
        else
            PlaceAcross(axis);
    }

    private void PlaceAcross(int axis)
    {
        float inside = Inside(axis);
        foreach (var child in ChildList)
        {
            var sizes = SizesOf(child, axis, out bool sized);
            float size = sizes.Fills || sizes.Flexible > 0 ? Math.Max(inside, sizes.Min) : Math.Clamp(sizes.Preferred, sizes.Min, Math.Max(sizes.Min, inside));
            if (!sized)
                size = sizes.Preferred;
            PlaceChild(child, axis, Start(axis, inside - size), sized ? size : null);
        }
    }

    private void PlaceAlong(int axis)
    {
        var all = Sizes(axis);
        float inside = Inside(axis);
        float preferred = all.Preferred - PaddingOf(axis), min = all.Min - PaddingOf(axis);
        float left = inside - preferred;
        // With too little room everyone gives way, down to what it needs at least.
        float part = left >= 0 || preferred <= min ? 1 : Math.Clamp((inside - min) / (preferred - min), 0, 1);
        float share = left > 0 && all.Flexible > 0 ? left / all.Flexible : 0;
        float gap = m_spacing;
        float at = Start(axis, share > 0 ? 0 : inside - (min + (preferred - min) * part));
        if (m_expand && share == 0 && left > 0 && ChildList.Count > 0)
        {
            // Each child in the middle of an equal share of the room.
            float room = left / ChildList.Count;
            gap += room;
            at = Start(axis, 0) + room / 2;
        }
        foreach (var child in ChildList)
        {
            var sizes = SizesOf(child, axis, out bool sized);
            float size = sized ? sizes.Min + (sizes.Preferred - sizes.Min) * part + sizes.Flexible * share : sizes.Preferred;
            PlaceChild(child, axis, at, sized ? size : null);
            at += size + gap;
        }
    }
}

/// <summary>Children side by side, from the left.</summary>
public sealed partial class Row() : LineGroup(0);

/// <summary>Children below one another, from the top.</summary>
public sealed partial class Column() : LineGroup(1);
