namespace Engine;

/// <summary>The one tree of the run, and how objects are copied and destroyed.</summary>
public static class Scene
{
    private static int s_copyPass, s_numbered;

    /// <summary>For the development run, which writes changes of templates into their copies.</summary>
    internal static bool RemembersOrigins { get; set; }

    /// <summary>Above everything; never destroyed, and never seen by the game.</summary>
    internal static Transform Root { get; private set; } = new SceneObject().Transform;

    /// <summary>All of a kind in the whole scene, in tree order.</summary>
    public static IEnumerable<T> All<T>(bool inactive = false)
    {
        var found = new List<T>();
        Root.Owner!.AllBelow(found, inactive);
        return found;
    }

    /// <summary>Numbers all transforms in tree order, if the tree has changed since.</summary>
    internal static void Number()
    {
        if (s_numbered == Transform.Structure)
            return;
        s_numbered = Transform.Structure;
        int next = 0;
        Count(Root);

        void Count(Transform at)
        {
            at.Number = next++;
            for (int i = 0; i < at.Count; i++)
                Count(at[i]);
        }
    }

    internal static void Reset()
    {
        Lifecycle.Reset();
        RectTransform.Reset();
        Root = new SceneObject().Transform;
    }

    /// <summary>
    /// Copies an object with all below it, from a template or live, and wakes the copy; of a component, its object, answering the
    /// component's copy. Without a parent the copy stands at the top of the scene.
    /// </summary>
    public static T Copy<T>(this T of, Transform? under = null, bool keepWorld = false) where T : EngineObject
    {
        var source = of switch
        {
            SceneObject o => o,
            Component c => c.SceneObject,
            _ => throw new ArgumentException($"{of} is no scene object and no component.", nameof(of)),
        };
        var copy = CopyTree(source);
        var answer = (T)of.CopyOfPass!;
        Unlink(source);
        copy.Transform.Adopt(under ?? Root);
        if (keepWorld)
            copy.Transform.StandLike(source.Transform);
        Lifecycle.RefreshActive(copy);
        return answer;
    }

    /// <summary>A copy outside the scene, which sleeps until it gets a parent.</summary>
    internal static SceneObject CopyTree(SceneObject source)
    {
        var map = new CopyMap(++s_copyPass);
        var copy = MakeTree(source, null);
        Fill(source, map);
        return copy;
    }

    private static SceneObject MakeTree(SceneObject source, Transform? parent)
    {
        var copy = new SceneObject(source.Name, source.Transform is RectTransform, null) { Layer = source.Layer };
        copy.SetActiveSilently(source.Active);
        if (RemembersOrigins)
            copy.Origin = source;
        Link(source, copy);
        foreach (var component in source.Components)
        {
            if (component is Transform)
                Link(component, copy.Transform);
            else if (!component.Doomed)
                Link(component, copy.AddSilently(component.Record!));
        }
        if (parent is { })
            copy.Transform.Adopt(parent);
        for (int i = 0; i < source.Transform.Count; i++)
            MakeTree(source.Transform[i].Owner!, copy.Transform);
        return copy;
    }

    private static void Link(EngineObject source, EngineObject copy)
    {
        source.CopyPass = s_copyPass;
        source.CopyOfPass = copy;
    }

    /// <summary>A template lives long and must not keep what its last copy used.</summary>
    private static void Unlink(SceneObject source)
    {
        source.CopyOfPass = null;
        foreach (var component in source.Components)
            component.CopyOfPass = null;
        for (int i = 0; i < source.Transform.Count; i++)
            Unlink(source.Transform[i].Owner!);
    }

    private static void Fill(SceneObject source, CopyMap map)
    {
        foreach (var component in source.Components)
        {
            if (component.CopyPass != s_copyPass || component.CopyOfPass is not Component copy)
                continue;
            if (component is Transform place)
            {
                ((Transform)copy).CopyPose(place);
                continue;
            }
            copy.SetEnabledSilently(component.Enabled);
            for (var record = component.Record; record != null; record = record.Base)
                record.Copy?.Invoke(component, copy, map);
        }
        if (source.Bindings is { } bindings)
        {
            var target = (SceneObject)source.CopyOfPass!;
            target.Bindings = new(bindings.Count);
            foreach (var binding in bindings)
            {
                var bound = binding.For(map);
                bound.Attach();
                target.Bindings.Add(bound);
            }
        }
        for (int i = 0; i < source.Transform.Count; i++)
            Fill(source.Transform[i].Owner!, map);
    }

    /// <summary>Out of the scene at once, or after some seconds of game time; ended with the frame.</summary>
    public static void Destroy(this SceneObject? o, float after = 0)
    {
        if (o == null)
            return;
        if (after > 0)
            Lifecycle.DoomLater(o, after);
        else
            Lifecycle.Doom(o);
    }

    /// <summary>Destroys in the call, callbacks included.</summary>
    public static void DestroyNow(this SceneObject? o)
    {
        if (o != null)
            Lifecycle.End(o);
    }

    /// <summary>Destroys one component.</summary>
    public static void Remove(this Component? c)
    {
        if (c != null)
            Lifecycle.Doom(c);
    }
}
