/*
 * Turns a markup file of puppets into a VectorClipAsset. Prepare parses the bytes, and Make takes
 * that result and reads it in passes: the timelines first, then their parts, then a search for
 * symbols that contain themselves. A mistake in the content is reported through the MarkupReader
 * and reading goes on with a substitute or without the faulty piece, so one load can show several
 * mistakes and still give an asset.
 */
using System.Xml.Linq;

namespace Engine;

/// <summary>
/// Puppets: Symbol (name, frames) with Sequence (name, from, to) and Part (a sprite or a symbol, its pose, and a Track for what moves).
/// </summary>
internal sealed class VectorClipKind() : AssetKind("VectorClip", typeof(VectorClipAsset))
{
    // Hours of them; more is a slip of the hand, and would be counted one by one.
    private const int MOST_FRAMES = 100_000;

    /// <summary>
    /// Must name whatever ReadPart reads, or a valid attribute is reported as unknown.
    /// </summary>
    private static readonly string[] s_partAttributes = ["name", "sprite", "symbol", "object", "at", "scale", "turn", "colour", "visible"];

    /// <summary>
    /// For each field that a Track can move, the type its keys are read as and the slot of the part
    /// that takes them. The names are also offered when a field is unknown.
    /// </summary>
    private static readonly Dictionary<string, (Type Type, Action<VectorPart, NumberTrack> Set)> s_fields = new()
    {
        ["at"] = (typeof(Vector2), static (p, t) => p.AtTrack = t),
        ["scale"] = (typeof(Vector2), static (p, t) => p.ScaleTrack = t),
        ["turn"] = (typeof(float), static (p, t) => p.TurnTrack = t),
        ["colour"] = (typeof(Colour), static (p, t) => p.ColourTrack = t),
        ["visible"] = (typeof(bool), static (p, t) => p.VisibleTrack = t),
    };

    internal override object Prepare(byte[] file, AssetEntry entry) => MarkupFile.Parse(entry.File, file);

    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
    {
        var root = ((MarkupFile)prepared).Root;
        var reader = new MarkupReader(scope, report);
        CheckAttributes(root, reader, "rate");
        CheckElements(root, reader, "Symbol");
        var symbols = root.Elements("Symbol").ToList();
        var timelines = symbols.ConvertAll(e => ReadTimeline(e, reader));
        // Parts wait until all timelines exist, since a part may name a symbol that stands further
        // down. Both lists have the same order, so one index serves both.
        for (int i = 0; i < symbols.Count; i++)
        {
            foreach (var e in symbols[i].Elements("Part"))
                timelines[i].Parts.Add(ReadPart(e, timelines, reader));
        }
        // A clip places inner timelines by recursion, which would never end in a ring. Emptying
        // one symbol breaks its ring: if A holds B and B holds A, A is reported and emptied, and B
        // then passes and keeps its parts.
        for (int i = 0; i < symbols.Count; i++)
        {
            if (Holds(timelines[i], timelines[i], timelines.Count))
            {
                reader.Report(symbols[i], $"The symbol {timelines[i].Symbol} is a part of itself");
                timelines[i].Parts.Clear();
            }
        }
        if (timelines.Count == 0)
            reader.Report(root, "A VectorClip needs a Symbol");
        float rate = reader.Value(root, "rate", 30f);
        // Written as a negation so that NaN is caught too. The default of 30 passes, so the
        // attribute exists when this reports.
        if (!(rate > 0))
            reader.Report(root.Attribute("rate")!, "The rate is frames a second, more than 0");
        return new VectorClipAsset(entry.Name, rate, timelines);
    }

    private static VectorTimeline ReadTimeline(XElement e, MarkupReader reader)
    {
        CheckAttributes(e, reader, "name", "frames");
        CheckElements(e, reader, "Sequence", "Part");
        int frames = reader.Value(e, "frames", 1);
        if (frames is < 1 or > MOST_FRAMES)
        {
            reader.Report(e.Attribute("frames")!, $"A symbol has 1 to {MOST_FRAMES} frames");
            frames = 1;
        }
        var sequences = new List<VectorSequence>();
        foreach (var sequence in e.Elements("Sequence"))
        {
            CheckAttributes(sequence, reader, "name", "from", "to");
            // Without "to" a sequence is a single frame: from 5 alone gives 5 to 5. One that is
            // out of range is left out, and those after it move up a place.
            int from = reader.Value(sequence, "from", 1), to = reader.Value(sequence, "to", from);
            if (from < 1 || to < from || to > frames)
                reader.Report(sequence, $"A sequence lies within the frames 1 to {frames}");
            else
                sequences.Add(new(NameOf(sequence, reader), (uint)from, (uint)to));
        }
        return new(NameOf(e, reader), (uint)Math.Max(frames, 1), sequences);
    }

    private static VectorPart ReadPart(XElement e, List<VectorTimeline> timelines, MarkupReader reader)
    {
        CheckAttributes(e, reader, s_partAttributes);
        CheckElements(e, reader, "Track");
        var part = new VectorPart
        {
            Name = e.Attribute("name")?.Value ?? "",
            Sprite = reader.Value<Sprite?>(e, "sprite", null),
            IsObject = reader.Value(e, "object", false),
            At = reader.Value(e, "at", Vector2.Zero),
            Scale = reader.Value(e, "scale", Vector2.One),
            Turn = reader.Value(e, "turn", 0f),
            Colour = reader.Value(e, "colour", Colour.White),
            Visible = reader.Value(e, "visible", true),
        };
        if (e.Attribute("symbol") is { } symbol)
        {
            // The first symbol of that name wins, as in VectorClipAsset.Find.
            part.Timeline = timelines.Find(t => t.Symbol == symbol.Value);
            if (part.Timeline == null)
                reader.Report(symbol, MarkupReader.Unknown($"This file has no symbol {symbol.Value}", symbol.Value, timelines.Select(t => t.Symbol)));
        }
        // True when both are given or neither is. A part with an object is exempt, so it may be a
        // bare place to hang things on.
        if (e.Attribute("sprite") != null == (e.Attribute("symbol") != null) && !part.IsObject)
            reader.Report(e, "A Part shows a sprite or a symbol");
        // The clip finds or makes the scene object by this name.
        if (part.IsObject && part.Name.Length == 0)
            reader.Report(e, "A Part with an object needs a name");
        foreach (var track in e.Elements("Track"))
            ReadTrack(track, part, reader);
        return part;
    }

    /// <summary>
    /// Gives the part a track, which then counts instead of the fixed value. A second track for the
    /// same field replaces the first; one without keys leaves the part as it was.
    /// </summary>
    private static void ReadTrack(XElement e, VectorPart part, MarkupReader reader)
    {
        CheckAttributes(e, reader, "field", "keys", "ease");
        string name = e.Attribute("field")?.Value ?? "";
        if (!s_fields.TryGetValue(name, out var field))
        {
            reader.Report((XObject?)e.Attribute("field") ?? e, MarkupReader.Unknown($"A Part has no '{name}' to move", name, s_fields.Keys));
            return;
        }
        float end = 0;
        var keys = ClipKind.ReadNumbers(e, field.Type, reader, ref end);
        if (keys.Count == 0)
            reader.Report(e, "A Track needs keys, written as frame:value");
        else
            field.Set(part, new(null, name, keys, reader.Value(e, "ease", Ease.Linear)));
    }

    /// <summary>
    /// Looks for a timeline among the parts of another, at any level. The depth ends the walk when
    /// it runs into a ring that the looked-for timeline isn't in; the number of timelines is
    /// enough, as no ring is longer.
    /// </summary>
    private static bool Holds(VectorTimeline at, VectorTimeline looked, int depth)
        => depth >= 0 && at.Parts.Exists(p => p.Timeline is { } inner && (ReferenceEquals(inner, looked) || Holds(inner, looked, depth - 1)));

    private static string NameOf(XElement e, MarkupReader reader)
    {
        string name = e.Attribute("name")?.Value ?? "";
        if (name.Length == 0)
            reader.Report(e, $"A {e.Name} needs a name");
        return name;
    }

    private static void CheckAttributes(XElement e, MarkupReader reader, params string[] known)
    {
        foreach (var attribute in e.Attributes().Where(a => !known.Contains(a.Name.LocalName)))
            reader.Report(attribute, MarkupReader.Unknown($"A {e.Name} has no {attribute.Name}", attribute.Name.LocalName, known));
    }

    private static void CheckElements(XElement e, MarkupReader reader, params string[] known)
    {
        foreach (var child in e.Elements().Where(c => !known.Contains(c.Name.LocalName)))
            reader.Report(child, $"A {e.Name} holds {string.Join(" and ", known)}");
    }
}
