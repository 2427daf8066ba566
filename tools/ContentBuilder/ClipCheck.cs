/*
 * Compares clips with the animators and moods that should play them, and hands what doesn't match
 * to a callback; it changes no asset. Run first has the moods checked against the states of their
 * figures, then goes through the made assets. A clip with a file of its own only has its keys
 * checked. A template also has its clips compared with each other, and their names with the states
 * that its own and its children's animators hold.
 */
using System.Globalization;
using System.Xml.Linq;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Hud;

namespace Engine.ContentBuilder;

/// <summary>Finds what is never played: keys behind a clip's end, clips of templates that no state of their animators names, and moods without a state.</summary>
internal static class ClipCheck
{
    // A clip that others wait for, and nobody watches.
    private const float LONG = 2, FAR = 5;

    public static void Run(IEnumerable<(AssetPlan Plan, EngineObject Asset)> made, Action<ContentProblem> report)
    {
        // This reads the whole sequence and the loop below reads it again, so it must be one that
        // can be gone through twice.
        CheckMoods([.. made], report);
        foreach (var (plan, asset) in made)
        {
            if (asset is Clip && plan.Markup is { } alone)
                CheckKeys(alone.Root, report);
            if (asset is not SceneObject template || plan.Markup is not { PartElements.Count: > 0 } file)
                continue;
            var clips = file.PartElements.Where(static c => c.Name == "Clip").ToList();
            foreach (var clip in clips)
                CheckKeys(clip, report);
            // Grouped by element and name together, so a clip may share its name with another kind
            // of part. Three clips of one name give two reports, since the first is passed over.
            var names = file.PartElements.Attributes("name").GroupBy(static n => (n.Parent!.Name, n.Value));
            foreach (var copy in names.SelectMany(static same => same.Skip(1)))
                report(ContentProblem.At(copy, $"There is another {copy.Parent!.Name} '{copy.Value}' above, and only one of them would be used"));
            foreach (var copy in clips)
            {
                // Find gives the first clip that matches, which for the first of its kind is
                // itself and so stays quiet. When A, B and C are alike, B and C are both told
                // against A.
                if (clips.Find(c => IsSame(c, copy)) is { } original && original != copy)
                    report(ContentProblem.At(copy, $"{NameOf(copy)} does the same as {NameOf(original)}; is it still a copy?"));
            }
            var played = new HashSet<string>();
            Collect(template, played);
            // With no state that names a clip there is nothing to compare with, so no clip is
            // called unplayed. Clips without a name are left out, on which the loop below relies.
            var unplayed = played.Count == 0 ? [] : clips.FindAll(c => c.Attribute("name") is { } name && !played.Contains(name.Value));
            // A slip in its name is told once.
            foreach (var lacking in unplayed.Count > 0 ? [] : template.Components.OfType<Animator>().SelectMany(FindLacking))
            {
                report(ContentProblem.At(file.Root,
                    $"The template has no clip {lacking.Clip}, which the state {lacking.Name} of its controller plays"));
            }
            foreach (var clip in unplayed)
            {
                string name = clip.Attribute("name")!.Value;
                report(ContentProblem.At(clip.Attribute("name")!, MarkupReader.Unknown($"No state of the controller plays the clip {name}", name, played)));
            }
        }
    }

    /// <summary>Moods of the quick chat that their figure can't show, since it moves by a state of the same name.</summary>
    private static void CheckMoods(List<(AssetPlan Plan, EngineObject Asset)> made, Action<ContentProblem> report)
    {
        foreach (var (plan, asset) in made)
        {
            // When no template has the name, Find gives an empty pair whose Asset is null, and the
            // mood is skipped like one whose figure has no Emote or controller. The member is
            // looked up by its name as text, so renaming it means changing this too.
            if (asset is not ChatEmoteCustomisation mood || made.Find(m => m.Asset is SceneObject && m.Plan.Entry.Name == mood.EmotePrefab.Asset).Asset is not SceneObject figure
                || figure.Get<Emote>() is not { } emote || emote.Record!.Member("visualAnimator")!.Read(emote) is not Animator { Controller: { } controller })
                continue;
            if (!controller.States.Any(s => s.Name == mood.AnimationName))
            {
                report(ContentProblem.At(plan.Markup!.Root, $"Nobody would see this mood: {controller.Name}.xml has no state {mood.AnimationName}, which the game plays;"
                    + " give it one, and its picture and clip to the template beside it"));
            }
        }
    }

    private static string? NameOf(XElement clip) => clip.Attribute("name")?.Value;

    /// <summary>But for their names.</summary>
    private static bool IsSame(XElement clip, XElement other)
        => clip.HasElements && clip.Attribute("seconds")?.Value == other.Attribute("seconds")?.Value
            && clip.Elements().SequenceEqual(other.Elements(), XNode.EqualityComparer);

    private static IEnumerable<ControllerState> FindLacking(Animator animator) => (animator.Controller?.States ?? [])
        .Where(s => s is { Clip: not null, Shared: null } && !animator.Clips.Any(c => c.Name == s.Clip));

    private static void CheckKeys(XElement clip, Action<ContentProblem> report)
    {
        if (!TryTime(clip.Attribute("seconds")?.Value, out float end))
            return;
        float last = 0;
        foreach (var track in clip.Elements("Track"))
        {
            string[] written = (track.Attribute("keys")?.Value ?? "").Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
            // Both ways of writing keys become one sequence: "0.5:1" in the attribute gives the
            // time 0.5, a Key element its "at". At remembers where to point a report.
            var keys = written.Select(k => (Time: k.Split(':')[0], At: (XObject)track.Attribute("keys")!))
                .Concat(track.Elements("Key").Select(static k => (Time: k.Attribute("at")?.Value ?? "", At: (XObject)k)));
            // Appending the maximum so far carries it from track to track, and keeps Max from
            // failing on a track without keys. Unreadable times count as 0.
            last = keys.Select(static k => TryTime(k.Time, out float time) ? time : 0).Append(last).Max();
            // Only the first late key of a track is told; one exactly at the end is in time.
            if (keys.FirstOrDefault(k => TryTime(k.Time, out float time) && time > end) is { At: { } at } late)
                report(ContentProblem.At(at, $"The key at {late.Time} is never reached: the clip ends after {clip.Attribute("seconds")!.Value} seconds"));
        }
        // With the last key at 0.5, a clip of 3 seconds is told (3 > 2.5), one of 2.5 is not.
        // Clips whose keys all stand at 0 are left alone, as are loops.
        if (last > 0 && end > LONG && end > FAR * last && (string?)clip.Attribute("loop") != "yes")
        {
            report(ContentProblem.At(clip.Attribute("seconds")!,
                FormattableString.Invariant($"The clip goes on for {end} seconds, and nothing moves after {last}")));
        }
    }

    private static bool TryTime(string? text, out float time) => float.TryParse(text, CultureInfo.InvariantCulture, out time);

    /// <summary>
    /// Goes down through all children, since an animator below the root may play a clip too.
    /// </summary>
    private static void Collect(SceneObject o, HashSet<string> played)
    {
        foreach (var animator in o.Components.OfType<Animator>())
            played.UnionWith(animator.Controller is { } controller ? controller.States.Select(static s => s.Clip).OfType<string>() : []);
        for (int i = 0; i < o.Transform.Count; i++)
            Collect(o.Transform[i].SceneObject, played);
    }
}
