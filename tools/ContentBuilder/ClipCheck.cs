namespace Engine.ContentBuilder;

/// <summary>Finds clips of templates that no state of their animators plays, such as one whose name is misspelt.</summary>
internal static class ClipCheck
{
    public static void Run(IEnumerable<(AssetPlan Plan, EngineObject Asset)> made, Action<ContentProblem> report)
    {
        foreach (var (plan, asset) in made)
        {
            if (asset is not SceneObject template || plan.Markup is not { PartElements.Count: > 0 } file)
                continue;
            var played = new HashSet<string>();
            Collect(template, played);
            foreach (var clip in played.Count == 0 ? [] : file.PartElements.Where(c => c.Name == "Clip" && c.Attribute("name") is { } name && !played.Contains(name.Value)))
            {
                string name = clip.Attribute("name")!.Value;
                report(ContentProblem.At(clip.Attribute("name")!, MarkupReader.Unknown($"No state of the controller plays the clip {name}", name, played)));
            }
        }
    }

    private static void Collect(SceneObject o, HashSet<string> played)
    {
        foreach (var animator in o.Components.OfType<Animator>())
            played.UnionWith(animator.Controller is { } controller ? controller.States.Select(static s => s.Clip).OfType<string>() : []);
        for (int i = 0; i < o.Transform.Count; i++)
            Collect(o.Transform[i].SceneObject, played);
    }
}
