using System.Reflection;

namespace Engine;

/// <summary>
/// Brings rebuilt content into a running program. Assets keep their identity and get new contents; of a changed template only the
/// changed values are written into its live copies, so that what code has set stays. Added and removed objects show at the next copy.
/// </summary>
public static class HotReload
{
    /// <summary>Copies remember what they were made from. Set before anything is copied.</summary>
    public static bool Enabled
    {
        get => Scene.RemembersOrigins;
        set => Scene.RemembersOrigins = value;
    }

    /// <summary>Reads all open archives again; answers whether a template has another shape than before.</summary>
    public static bool Apply()
    {
        bool reshaped = false;
        foreach (var archive in Archive.AllOpen.ToList())
        {
            archive.Reread(TakeOver, (old, fresh) =>
            {
                bool same = Update(old, fresh);
                reshaped |= !same;
                return same;
            });
        }
        Animator.ForgetBindings();
        return reshaped;
    }

    /// <summary>Gives an asset the contents of another one of its kind.</summary>
    private static void TakeOver(Asset old, Asset fresh)
    {
        old.Release();
        for (var type = old.GetType(); type != null && type != typeof(Asset); type = type.BaseType)
        {
            foreach (var field in type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                field.SetValue(old, field.GetValue(fresh));
        }
        GC.SuppressFinalize(fresh); // what it held belongs to the other now
    }

    /// <summary>Writes the differences into a template and its live copies; false when the trees have different shapes.</summary>
    private static bool Update(SceneObject old, SceneObject fresh)
    {
        if (old.Name != fresh.Name || old.Transform.Count != fresh.Transform.Count
            || !old.Components.Select(c => c.GetType()).SequenceEqual(fresh.Components.Select(c => c.GetType())))
            return false;
        bool same = true;
        for (int i = 0; i < old.Transform.Count; i++)
            same &= Update(old.Transform[i].Owner!, fresh.Transform[i].Owner!);
        List<SceneObject>? copies = null;
        if (old.Active != fresh.Active)
        {
            old.SetActiveSilently(fresh.Active);
            foreach (var copy in copies ??= CopiesOf(old))
                copy.Active = fresh.Active;
        }
        for (int i = 0; i < old.Components.Count; i++)
        {
            foreach (var member in MembersOf(old.Components[i].Record!))
            {
                object? now = member.Read(fresh.Components[i]);
                if (!IsPlain(now) || Equals(now, member.Read(old.Components[i])))
                    continue;
                member.Write(old.Components[i], now);
                foreach (var copy in copies ??= CopiesOf(old))
                {
                    if (i < copy.Components.Count && copy.Components[i].GetType() == old.Components[i].GetType())
                        member.Write(copy.Components[i], now);
                }
            }
        }
        return same;
    }

    /// <summary>References into the template's own tree differ in every reading and mean the same.</summary>
    private static bool IsPlain(object? value) => value is null or ValueType or string or Asset;

    private static IEnumerable<Member> MembersOf(TypeRecord record)
    {
        for (var at = record; at != null; at = at.Base)
        {
            foreach (var member in at.Members)
                yield return member;
        }
    }

    private static List<SceneObject> CopiesOf(SceneObject template)
    {
        var copies = new List<SceneObject>();
        Find(Scene.Root);
        return copies;

        void Find(Transform at)
        {
            for (var origin = at.Owner!.Origin; origin is { }; origin = origin.Origin)
            {
                if (ReferenceEquals(origin, template))
                    copies.Add(at.Owner);
            }
            for (int i = 0; i < at.Count; i++)
                Find(at[i]);
        }
    }
}
