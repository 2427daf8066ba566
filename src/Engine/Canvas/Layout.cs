namespace Engine;

/// <summary>
/// The layout step: groups measure and place their children, fitters follow, rectangles tell of new sizes; all of it only
/// where something changed, until nothing does.
/// </summary>
public static class Layout
{
    private const int ROUNDS = 8;

    private static readonly HashSet<RectTransform> s_marked = [], s_roots = [];
    private static readonly List<RectTransform> s_now = [];
    private static bool s_running;

    /// <summary>Lays out at once what is due, this rectangle included, so that places and sizes can be read.</summary>
    public static void RebuildLayout(this RectTransform rect)
    {
        s_marked.Add(rect);
        if (!s_running)
            Run();
    }

    /// <summary>The wishes of a component's object changed, or what it does with its children.</summary>
    internal static void Mark(Component component)
    {
        // What sleeps is laid out when it wakes.
        if (component.Owner is { ActiveInScene: true, Transform: RectTransform rect })
            s_marked.Add(rect);
    }

    internal static void Reset()
    {
        RectTransform.Toggled = static rect =>
        {
            if (rect.Parent is RectTransform { Owner.ActiveInScene: true } parent && GroupOf(parent) != null)
                s_marked.Add(parent);
        };
        s_marked.Clear();
        s_running = false;
    }

    internal static void Run()
    {
        s_running = true;
        try
        {
            for (int round = 0; RectTransform.TellResized() | s_marked.Count > 0; round++)
            {
                if (round == ROUNDS)
                {
                    EngineLog.Warning($"The layout doesn't come to rest: {s_marked.FirstOrDefault()}");
                    return;
                }
                LayOutMarked();
            }
        }
        finally
        {
            s_running = false;
        }
    }

    private static void LayOutMarked()
    {
        s_roots.Clear();
        s_now.Clear();
        foreach (var rect in s_marked)
        {
            if (!rect.IsDead && rect.Owner!.ActiveInScene && RootOf(rect) is { } root && s_roots.Add(root))
                s_now.Add(root);
        }
        s_marked.Clear();
        foreach (var root in s_now)
        {
            try
            {
                for (int axis = 0; axis < 2; axis++)
                {
                    Measure(root, axis);
                    Place(root, axis);
                }
            }
            catch (Exception e)
            {
                EngineLog.Error($"'{root.Name}' can't be laid out", e);
            }
        }
    }

    /// <summary>The highest of the unbroken line of groups above; null when nothing here arranges anything.</summary>
    private static RectTransform? RootOf(RectTransform rect)
    {
        var root = rect;
        while (root.Parent is RectTransform above && GroupOf(above) != null)
            root = above;
        return !ReferenceEquals(root, rect) || Arranges(rect) ? root : null;
    }

    internal static LayoutGroup? GroupOf(RectTransform rect)
    {
        foreach (var component in rect.Owner!.Components)
        {
            if (component is LayoutGroup { Working: true } group)
                return group;
        }
        return null;
    }

    private static bool Arranges(RectTransform rect)
    {
        foreach (var component in rect.Owner!.Components)
        {
            if (component is LayoutGroup or Fitter && component.Working)
                return true;
        }
        return false;
    }

    // Children first: a group's wishes are made of theirs.
    private static void Measure(RectTransform rect, int axis)
    {
        if (GroupOf(rect) is not { } group)
            return;
        group.CollectChildren();
        foreach (var child in group.ChildList)
            Measure(child, axis);
        group.MeasureNow(axis);
    }

    // The parent first: children divide what it has.
    private static void Place(RectTransform rect, int axis)
    {
        foreach (var component in rect.Owner!.Components)
        {
            if (component is Fitter { Working: true } fitter)
                fitter.Apply(axis);
        }
        if (GroupOf(rect) is not { } group)
            return;
        group.PlaceNow(axis);
        foreach (var child in group.ChildList)
            Place(child, axis);
    }
}
