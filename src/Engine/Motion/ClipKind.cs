/*
 * Turns clip markup into Clip objects, for asset files and for clips written inside a template.
 * Either way leads to Read, and the difference is the root object: with one, targets, members and
 * operations are checked against it; without one, a field is looked up by its class name and call
 * values stay text. Faulty tracks, keys and attributes are reported through the reader while the
 * rest of the clip is still built. Key times push up a shared end, which becomes the clip's length
 * unless the markup states one.
 */
using System.Globalization;
using System.Xml.Linq;

namespace Engine;

/// <summary>
/// Clips of their own and those in templates: tracks with keys "time:value" (numbers of one value joined by commas, slopes as
/// "time:value:in:out") and calls.
/// </summary>
internal sealed class ClipKind() : AssetKind("Clip", typeof(Clip))
{
    internal override bool HasParts => true;

    /// <summary>
    /// Make casts this result back to MarkupFile, so the two must agree on its type.
    /// </summary>
    internal override object Prepare(byte[] file, AssetEntry entry) => MarkupFile.Parse(entry.File, file);

    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
        => Read(((MarkupFile)prepared).Root, entry.Name, null, new(scope, report));

    internal override Asset? ReadPart(XElement e, SceneObject root, MarkupReader reader)
        => Read(e, e.Attribute("name")?.Value ?? "", root, reader);

    private static Clip Read(XElement e, string name, SceneObject? root, MarkupReader reader)
    {
        var tracks = new List<Track>();
        var calls = new List<ClipCall>();
        // Grows with key times but not with calls: a clip of calls alone has length 0 unless it
        // states its seconds, and the animator then reaches no call after 0.
        float end = 0;
        foreach (var child in e.Elements())
        {
            // A Track or Call that comes back null has been reported by its own reader; the last
            // branch tests the names again so that it isn't reported twice.
            if (child.Name == "Track" && ReadTrack(child, root, reader, ref end) is { } track)
                tracks.Add(track);
            else if (child.Name == "Call" && ReadCall(child, root, reader) is { } call)
                calls.Add(call);
            else if (child.Name != "Track" && child.Name != "Call")
                reader.Report(child, "A Clip holds Track (on, field, keys, ease) and Call (at, to, with)");
        }
        foreach (var attribute in e.Attributes())
        {
            if (attribute.Name.LocalName is not ("name" or "seconds" or "loop" or "rate"))
                reader.Report(attribute, $"A Clip has no {attribute.Name}; there is name, seconds, loop, rate");
        }
        // Must follow the loop over the elements, since end is the default length. Keys at 0 and
        // 1.5 without seconds give 1.5.
        return new(name, reader.Value(e, "seconds", end), tracks, calls, reader.Value(e, "loop", false), reader.Value(e, "rate", 60f));
    }

    private static Track? ReadTrack(XElement e, SceneObject? root, MarkupReader reader, ref float end)
    {
        string? on = e.Attribute("on")?.Value, field = e.Attribute("field")?.Value;
        if (field == null)
        {
            reader.Report(e, "A Track needs a field");
            return null;
        }
        // Asks the track itself what it will write, so that reading and playing agree.
        string? problem = null;
        var probe = new NumberTrack(on, field, []);
        // The object's own flag is no member of a component, so its type is settled here. If the
        // target is missing in a template, TypeOf runs instead to supply the problem.
        var type = field == "active" && (root == null || probe.FindTarget(root) != null) ? typeof(bool) : TypeOf(probe, root, field, out problem);
        if (type == null)
        {
            // A missing target implies that 'on' is there and not empty, because without it the
            // target is the root itself.
            if (root != null && probe.FindTarget(root) == null)
                reader.ReportMissing(e.Attribute("on")!, on!, MarkupReader.Near($"The track finds nothing to change: {problem}", on!, NamesBelow(root.Transform)));
            else
                reader.Report((XObject?)e.Attribute("field") ?? e, $"The track finds nothing to change: {problem}");
            return null;
        }
        if (IsNumbers(type))
            return new NumberTrack(on, field, ReadNumbers(e, type, reader, ref end), reader.Value(e, "ease", Ease.Linear));
        var objects = new List<(float, object?)>();
        foreach (var (time, value, _, at) in Keys(e, reader))
        {
            end = Math.Max(end, time);
            reader.Read(type, value, at, v => objects.Add((time, v)));
        }
        return new ObjectTrack(on, field, objects);
    }

    /// <summary>
    /// Yields names from all depths, since a step of a track's path may also match an object
    /// further down.
    /// </summary>
    private static IEnumerable<string> NamesBelow(Transform above)
    {
        foreach (var child in above)
        {
            yield return child.Name;
            foreach (string name in NamesBelow(child))
                yield return name;
        }
    }

    /// <summary>
    /// Keep in step with the cases of NumberTrack.BindMember: a type listed only here would load
    /// but fail to bind when played.
    /// </summary>
    private static bool IsNumbers(Type type)
        => type == typeof(float) || type == typeof(int) || type == typeof(bool) || type == typeof(Vector2) || type == typeof(Vector3)
            || type == typeof(Vector4) || type == typeof(Colour);

    /// <summary>Reads the keys of a track of numbers; the end is moved to its last one.</summary>
    internal static List<TrackKey> ReadNumbers(XElement e, Type type, MarkupReader reader, ref float end)
    {
        var keys = new List<TrackKey>();
        foreach (var (time, value, slopes, at) in Keys(e, reader))
        {
            // Moves before the value is parsed, so a rejected key still counts towards the length.
            end = Math.Max(end, time);
            // Keys without slopes get NaN slopes and follow the track's ease. With slopes the
            // incoming one stands first: "0.5:1:0:2" is value 1 at 0.5, in 0, out 2.
            if (!TryNumber(type, value, out var number))
                reader.Report(at, $"'{value}' is not {Values.Form(type)}");
            else if (slopes.Length == 0)
                keys.Add(new(time, number));
            else if (TryNumber(type, slopes[0], out var before) && TryNumber(type, slopes[1], out var after))
                keys.Add(new(time, number, before, after));
            else
                reader.Report(at, $"'{string.Join(':', slopes)}' are no slopes");
        }
        return keys;
    }

    private static Type? TypeOf(Track track, SceneObject? root, string field, out string? problem)
    {
        if (root != null)
            return track.FindMember(root, out problem)?.Type;
        int dot = field.IndexOf('.');
        // Set even when the type is found; it has meaning only beside a null result.
        problem = dot < 0 ? $"outside a template write Class.{field}" : $"there is no {field}";
        return dot < 0 ? null : TypeRecord.Find(field[..dot])?.Member(field[(dot + 1)..])?.Type;
    }

    /// <summary>Keys stand in an attribute, set apart by blanks, or as elements where their values hold blanks.</summary>
    private static IEnumerable<(float Time, string Value, string[] Slopes, XObject At)> Keys(XElement e, MarkupReader reader)
    {
        // Both forms may stand in one track; their order doesn't matter, as the tracks sort by
        // time.
        if (e.Attribute("keys") is { } keys)
        {
            foreach (string word in keys.Value.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries))
            {
                string[] parts = word.Split(':');
                // Three parts are refused, so a value with a colon of its own needs a Key element.
                // The invariant culture keeps the decimal point the same on every machine.
                if (parts.Length is 2 or 4 && float.TryParse(parts[0], CultureInfo.InvariantCulture, out float time))
                    yield return (time, parts[1], parts[2..], keys);
                else
                    reader.Report(keys, $"'{word}' is no key; write time:value or time:value:in:out");
            }
        }
        foreach (var key in e.Elements("Key"))
            yield return (reader.Value(key, "at", 0f), key.Attribute("value")?.Value ?? "", [], key);
    }

    private static bool TryNumber(Type type, string text, out Vector4 number)
    {
        number = default;
        if (type == typeof(bool))
        {
            // Flags become 1 or 0 because NumberTrack writes true from 0.5 upwards.
            number = new(text is "yes" or "true" ? 1 : 0);
            return text is "yes" or "true" or "no" or "false";
        }
        // Text that isn't a colour falls through and may still be read as plain numbers, which
        // slopes of a colour track can use.
        if (type == typeof(Colour) && Colour.TryParse(text, out var colour))
        {
            number = colour.ToVector();
            return true;
        }
        Span<float> parts = stackalloc float[4];
        if (!Values.TryNumbers(text, parts, 1))
            return false;
        number = text.Contains(',') ? new(parts) : new(parts[0]); // one number stands for all, as in a scale
        return true;
    }

    private static ClipCall? ReadCall(XElement e, SceneObject? root, MarkupReader reader)
    {
        string? to = e.Attribute("to")?.Value;
        if (to == null)
        {
            reader.Report(e, "A Call needs the operation in 'to'");
            return null;
        }
        var with = e.Attribute("with");
        // Stays text without a root; ClipCall.ValueFor converts it once the called operation is
        // known.
        object? value = with?.Value;
        if (root != null)
        {
            // The first component with the operation decides the type of the value. An unknown
            // operation is reported, yet the call is kept.
            var operation = root.Components.Select(c => c.Record!.Callable(to)).FirstOrDefault(c => c != null);
            // The second test is true when just one of the two is missing: a value nobody takes,
            // or an argument without its value.
            if (operation == null)
                reader.Report(e.Attribute("to")!, $"'{root.Name}' has no operation {to}");
            else if (operation.Argument == null != (with == null))
                reader.Report((XObject?)with ?? e, operation.Argument == null ? $"{to} takes no value" : $"{to} needs a value ({operation.Argument.Name})");
            else if (with != null)
                reader.Read(operation.Argument!, with.Value, with, v => value = v);
        }
        return new(reader.Value(e, "at", 0f), to, value);
    }
}
