using System.Globalization;
using System.Xml.Linq;

namespace Engine.ContentBuilder;

/// <summary>Finds what is never played: keys behind a clip's end, and clips of templates that no state of their animators names.</summary>
internal static class ClipCheck
{
    public static void Run(IEnumerable<(AssetPlan Plan, EngineObject Asset)> made, Action<ContentProblem> report)
    {
        foreach (var (plan, asset) in made)
        {
            if (asset is Clip && plan.Markup is { } alone)
                CheckKeys(alone.Root, report);
            if (asset is not SceneObject template || plan.Markup is not { PartElements.Count: > 0 } file)
                continue;
            foreach (var clip in file.PartElements.Where(static c => c.Name == "Clip"))
                CheckKeys(clip, report);
            foreach (var copy in file.PartElements.Where(static p => p.Attribute("name") != null).GroupBy(static p => (p.Name, p.Attribute("name")!.Value)).SelectMany(static same => same.Skip(1)))
                report(ContentProblem.At(copy.Attribute("name")!, $"There is another {copy.Name} '{copy.Attribute("name")!.Value}' above, and only one of them would be used"));
            var played = new HashSet<string>();
            Collect(template, played);
            foreach (var clip in played.Count == 0 ? [] : file.PartElements.Where(c => c.Name == "Clip" && c.Attribute("name") is { } name && !played.Contains(name.Value)))
            {
                string name = clip.Attribute("name")!.Value;
                report(ContentProblem.At(clip.Attribute("name")!, MarkupReader.Unknown($"No state of the controller plays the clip {name}", name, played)));
            }
        }
    }

    private static void CheckKeys(XElement clip, Action<ContentProblem> report)
    {
        if (!TryTime(clip.Attribute("seconds")?.Value, out float end))
            return;
        foreach (var track in clip.Elements("Track"))
        {
            var keys = (track.Attribute("keys")?.Value ?? "").Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries).Select(k => (Time: k.Split(':')[0], At: (XObject)track.Attribute("keys")!))
                .Concat(track.Elements("Key").Select(static k => (Time: k.Attribute("at")?.Value ?? "", At: (XObject)k)));
            if (keys.FirstOrDefault(k => TryTime(k.Time, out float time) && time > end) is { At: { } at } late)
                report(ContentProblem.At(at, $"The key at {late.Time} is never reached: the clip ends after {clip.Attribute("seconds")!.Value} seconds"));
        }
    }

    private static bool TryTime(string? text, out float time) => float.TryParse(text, CultureInfo.InvariantCulture, out time);

    private static void Collect(SceneObject o, HashSet<string> played)
    {
        foreach (var animator in o.Components.OfType<Animator>())
            played.UnionWith(animator.Controller is { } controller ? controller.States.Select(static s => s.Clip).OfType<string>() : []);
        for (int i = 0; i < o.Transform.Count; i++)
            Collect(o.Transform[i].SceneObject, played);
    }
}
