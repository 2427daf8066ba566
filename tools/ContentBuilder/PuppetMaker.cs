/*
 * Turns a picture and a puppet's markup into one SVG for each drawn group below the root, plus
 * packed markup that moves them. The outer Make asks the kept files first; when it has to work,
 * the inner Make reads the puppet and its chain of rigs into levels, nearest first, cuts the
 * picture, checks names and places, and lets Clip lay the motions onto the pieces. FindRing has to
 * come before Clip.Make, whose climbing from part to part wouldn't end in a ring. Problems go
 * through Report, whose count decides whether a finished puppet is offered for keeping.
 */
using System.Globalization;
using System.Numerics;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Xml.Linq;
using SkiaSharp;
using Svg.Skia;

namespace Engine.ContentBuilder;

/// <summary>
/// Makes a moving puppet of a still picture: cuts it at its groups, hangs each part on another one, and moves them as a rig says that
/// many puppets share.
/// </summary>
/// <param name="rigs">The folder with the rigs.</param>
/// <param name="kept">Keeps whole puppets, since cutting them takes long.</param>
/// <param name="shown">The path of a file as messages show it.</param>
internal sealed class PuppetMaker(string rigs, KeptFiles kept, Func<string, string> shown, Action<ContentProblem> report)
{
    /// <summary>What every puppet has besides the parts of its picture: its way over the ground, and all of it but its shadow.</summary>
    private const string PATH = "path", FIGURE = "figure";

    // Where parts hang that no rig knows.
    private const string BODY = "body";

    /// <summary>
    /// The one motion whose length the tempo changes; the others keep the frames of their rig.
    /// </summary>
    private const string IDLE = "idle";

    /// <summary>Of tempo and spring; more is a point or a per cent that somebody forgot.</summary>
    private const float MOST = 10;

    /// <summary>
    /// The first is the id of a group in the picture, the second the name of a rig. DoubtPlaces
    /// compares it with the puppet's own rig attribute, so a rig that goes on from the flyer
    /// doesn't count as one.
    /// </summary>
    private const string SHADOW = "shadow", FLYER = "flyer";

    /// <summary>How far above the ground the feet may be; what flies hangs higher.</summary>
    private const int STANDS = 15, FLIES = 60;

    /// <summary>Units of a picture to one of the world, and how high above its lower edge the feet stand.</summary>
    private const float UNITS = 100, FEET = 0.07f;

    private static readonly XNamespace s_svg = "http://www.w3.org/2000/svg";
    private static readonly string[] s_partAttributes = ["name", "on", "as", "joint", "pivot", "sprite"], s_fields = ["at", "turn", "scale", "colour", "visible"];

    /// <summary>
    /// Rigs by name, each read once for all puppets. A null stands for a rig that doesn't exist, so
    /// that it is reported once, or for one that is still being read.
    /// </summary>
    private readonly Dictionary<string, Rig?> m_rigs = [];
    /// <summary>
    /// The rigs whose reading has begun and not ended; meeting one of them again means that the
    /// chain of rigs runs in a circle.
    /// </summary>
    private readonly HashSet<string> m_reading = [];
    /// <summary>
    /// Part of the key of every kept puppet. It holds the path and the hash of each rig file, so a
    /// rig that is changed, added, renamed or removed gives all puppets new keys, even those that
    /// don't use it.
    /// </summary>
    private readonly string m_recipe = Recipes.Version("PuppetMaker.cs")
        + (Directory.Exists(rigs) ? string.Concat(Directory.EnumerateFiles(rigs, "*.xml").Order(StringComparer.Ordinal).Select(f => f + Convert.ToHexString(SHA256.HashData(File.ReadAllBytes(f))))) : "");
    private int m_problems;

    /// <summary>The parts as pictures, named after the puppet, and the file that moves them.</summary>
    public Puppet Make(SourceFile source, MarkupFile puppet, SourceFile picture)
    {
        // Taken before the first check, so that a problem in the attributes of the root counts,
        // too. That check stands outside of the kept work and runs on every call.
        int before = m_problems;
        Check(puppet.Root, "rig", "tempo", "spring");
        Puppet? made = null;
        // The function gives null instead of bytes when anything was reported meanwhile, doubts
        // included. The puppet itself is still returned through made. When made stays null, the
        // function wasn't run, and the puppet comes from the kept bytes.
        byte[]? file = kept.Get(KeptFiles.Key(m_recipe, source.PathWithoutExtension, source.Hash, picture.Hash), () =>
        {
            made = Make(puppet, picture, source.PathWithoutExtension);
            return m_problems == before ? JsonSerializer.SerializeToUtf8Bytes(made) : null;
        });
        return made ?? JsonSerializer.Deserialize<Puppet>(file)!;
    }

    private Puppet Make(MarkupFile puppet, SourceFile picture, string name)
    {
        // The puppet's own file stands first and the rig furthest down last. All lookups below
        // take the first level that has an answer, so a puppet overrides its rig, and a rig the
        // one it goes on from.
        var levels = new List<Rig>();
        for (var rig = Read(puppet); rig != null; rig = rig.Base)
            levels.Add(rig);
        // Comes before the cutting, because parts inside a layer would all be cut as the one piece
        // that the layer is.
        CheckLayers(picture, [.. levels.SelectMany(static l => l.Parts.Keys), BODY]);
        var parts = Cut(picture, out string[] groups);
        // The puppet's own Part elements must name groups of the picture. The ids of empty groups
        // are among them, so a group that Cut has reported as empty isn't called unknown as well.
        foreach (var part in puppet.Root.Elements("Part").Where(p => !groups.Contains(p.Attribute("name")?.Value)))
            Report(ContentProblem.At(part, MarkupReader.Unknown($"{picture.Shown} has no group '{part.Attribute("name")?.Value}'", part.Attribute("name")?.Value ?? "", groups)));
        CheckNames(puppet.Root, levels, parts, groups);
        DoubtPlaces(puppet.Root, picture, parts);
        var clip = new Clip(levels, parts, name, Number(puppet.Root, "tempo", 1), Number(puppet.Root, "spring", 1));
        if (clip.FindRing() is { Length: > 0 } ring)
        {
            // Points at the last Part of the puppet's own file that belongs to the ring and says
            // what it hangs on. When the ring comes from the rigs alone there is none, and the
            // message points at the root.
            var on = puppet.Root.Elements("Part").Where(p => ring.Contains(p.Attribute("name")?.Value)).Select(p => p.Attribute("on")).LastOrDefault(o => o != null);
            throw new ContentException(ContentProblem.At((XObject?)on ?? puppet.Root, $"{string.Join(", ", ring[..^1])} and {ring[^1]} hang on each other; one of them must hang on another part, such as {BODY}"));
        }
        // Must come before the next line: Make sets the pivot of each piece, and the parts are
        // written with it.
        var (moves, sounds) = (clip.Make(), clip.MakeSounds());
        return new([.. parts.Select(p => new PuppetPart(p.Name, p.Svg, [p.Pivot.X, p.Pivot.Y]))], PackedMarkup.Write(moves), sounds == null ? null : PackedMarkup.Write(sounds));
    }

    /// <summary>Each part would be missed by itself when an editor has put them into a layer, and be cut off when it has scaled them.</summary>
    private static void CheckLayers(SourceFile picture, HashSet<string> known)
    {
        var root = MarkupFile.Parse(picture.Shown, picture.Bytes).Root;
        // A single known name inside a group is let pass, since a part may well hold one; two or
        // more make the group a layer, unless its own id is known.
        if (root.Elements().FirstOrDefault(e => !IsKnown(e) && e.Elements().Count(IsKnown) > 1) is { } layer)
            throw new ContentException(ContentProblem.At(layer, $"The parts lie in the layer '{layer.Attribute("id")?.Value}'; they belong right below the root, so ungroup it"));
        // Cut measures a part in drawn units and writes them back as its viewBox, which fits only
        // when both scales are the same. A viewBox of "0 0 200 300" with a width of 400 is
        // refused; a width such as "200px" isn't compared, because it doesn't parse as a number.
        string[] box = (root.Attribute("viewBox")?.Value ?? "").Split([' ', ','], StringSplitOptions.RemoveEmptyEntries);
        if (box.Length == 4 && root.Attribute("width") is { } width && root.Attribute("height") is { } height && (Differ(box[2], width.Value) || Differ(box[3], height.Value)))
            throw new ContentException(ContentProblem.At(root.Attribute("viewBox")!, $"The viewBox shows {box[2]} by {box[3]}, and the picture is {width.Value} by {height.Value}; for a puppet both are the same"));

        // "ear-2" moves like "ear".
        bool IsKnown(XElement e) => e.Attribute("id") is { } id && known.Contains(id.Value.Split('-')[0]);

        static bool Differ(string one, string other)
            => float.TryParse(one, CultureInfo.InvariantCulture, out float a) && float.TryParse(other, CultureInfo.InvariantCulture, out float b) && a != b;
    }

    /// <summary>What a puppet says of parts and motions that aren't there would be left out without a word.</summary>
    /// <param name="groups">All of the picture, those that turned out to be empty, too.</param>
    private void CheckNames(XElement puppet, List<Rig> levels, List<Piece> parts, string[] groups)
    {
        var rigs = levels.Skip(1).ToList();
        // From the rigs alone, without the puppet's own. When they have no motions, as without a
        // rig, the loop over motions below is skipped, and the puppet may name its motions freely.
        string[] motions = [.. rigs.SelectMany(r => r.Motions.Keys).Distinct()];
        // Those of the rigs, too: what hangs on a missing one hangs on the next below it.
        string[] known = [.. groups, PATH, FIGURE, BODY, .. rigs.SelectMany(r => r.Parts.Keys)];
        // A motion may also move "ear" for the groups "ear-1" and "ear-2", or a name that some
        // part gives in its "as"; these mirror the names that Called tries.
        string[] moved = [.. known, .. groups.Select(g => g.Split('-')[0]), .. puppet.Elements("Part").Select(p => p.Attribute("as")?.Value).OfType<string>()];
        foreach (var part in puppet.Elements("Part"))
        {
            Know(part.Attribute("on"), known, "There is no part '{0}' to hang on");
            // Any piece would do for this question: they are cut from the same sheet, so their
            // feet agree.
            if (parts.Count > 0 && PairOf(part, "joint") is { } joint && !parts[0].Has(joint))
                Report(ContentProblem.At(part.Attribute("joint")!, "This joint lies outside of the picture; it is a point of it, from the upper left corner"));
        }
        foreach (var motion in motions.Length == 0 ? [] : puppet.Elements("Motion"))
        {
            Know(motion.Attribute("name"), motions, "The rig has no motion '{0}', so the game never plays it");
            foreach (var part in motion.Elements("Part"))
                Know(part.Attribute("name"), moved, "There is no part '{0}' to move");
            string name = motion.Attribute("name")?.Value ?? "";
            // With frames of its own, the motion had its sounds checked in ReadMotion already.
            // Without them the length comes from the nearest rig that gives one.
            if (motion.Attribute("frames") == null)
                CheckSounds(motion, rigs.Select(r => r.Motions.GetValueOrDefault(name)?.Frames ?? 0).FirstOrDefault(static f => f > 0));
        }

        void Know(XAttribute? name, string[] all, string text)
        {
            if (name != null && !all.Contains(name.Value))
                Report(ContentProblem.At(name, MarkupReader.Unknown(string.Format(CultureInfo.InvariantCulture, text, name.Value), name.Value, all)));
        }
    }

    /// <summary>Tells what was moved in the picture, or drawn anew, without what belongs to it.</summary>
    private void DoubtPlaces(XElement puppet, SourceFile picture, List<Piece> parts)
    {
        foreach (var part in puppet.Elements("Part"))
        {
            // The distance runs from the joint to the edge of the part's box. For a part of 40 by
            // 20, a joint up to 40 away is accepted.
            if (part.Attribute("joint") is { } joint && PairOf(part, joint.Name.LocalName) is { } point && parts.Find(p => p.Name == part.Attribute("name")?.Value) is { } piece
                && piece.DistanceTo(point) > Math.Max(piece.Box.Width, piece.Box.Height))
                Report(ContentProblem.At(joint, FormattableString.Invariant($"The part '{piece.Name}' would swing about a point {piece.DistanceTo(point):0} away from it; it lies between {piece.Box.Left} {piece.Box.Top} and {piece.Box.Right} {piece.Box.Bottom}")) with { IsDoubt = true });
        }
        var figure = parts.FindAll(static p => p.Name != SHADOW);
        if (figure.Count == 0 || parts.Find(static p => p.Name == SHADOW) is not { } shadow)
            return;
        // Heights grow downwards here, so the largest Bottom is the lowest point of the figure.
        // With that at 250 and the shadow's top at 270 the gap is 20, too much for what stands and
        // fine for a flyer. An overlap gives a negative number and no doubt.
        int above = shadow.Box.Top - figure.Max(static p => p.Box.Bottom);
        if (above > (puppet.Attribute("rig")?.Value == FLYER ? FLIES : STANDS))
        {
            var drawn = MarkupFile.Parse(picture.Shown, picture.Bytes).Root.Elements().First(static e => e.Attribute("id")?.Value == SHADOW);
            Report(ContentProblem.At(drawn, $"The feet are {above} above the shadow, as if the creature hung in the air; both belong at the height {shadow.Feet.Y:0}") with { IsDoubt = true });
        }
    }

    /// <param name="frames">How many the motion has; 0 when nobody knows.</param>
    private void CheckSounds(XElement motion, int frames)
    {
        foreach (var frame in motion.Elements("Sound").Select(s => s.Attribute("frame")).OfType<XAttribute>())
        {
            if (frames > 0 && float.TryParse(frame.Value, CultureInfo.InvariantCulture, out float at) && at > frames)
                Report(ContentProblem.At(frame, $"Frame {at} is never reached, so nobody hears this sound: there are {frames}"));
        }
    }

    private void Report(ContentProblem what)
    {
        // The outer Make compares this count, so problems found here must go through this method;
        // one given straight to report would let the faulty puppet be offered for keeping.
        m_problems++;
        report(what);
    }

    private Rig Read(MarkupFile file)
    {
        // The rig below is read to its end before this file's own elements are. Puppets and rigs
        // share this method, and Find calls it again for each step down the chain.
        var rig = new Rig(file.Root.Attribute("rig") is { } name ? Find(name) : null);
        foreach (var e in file.Root.Elements())
        {
            if (e.Name == "Part")
            {
                Check(e, s_partAttributes);
                // Only reported; the entry is added all the same, and Above passes over a part
                // that names itself.
                if (e.Attribute("on") is { } on && on.Value == e.Attribute("name")?.Value)
                    Report(ContentProblem.At(on, $"The part {on.Value} hangs on itself; it must hang on another one, such as {BODY}"));
                Add(rig.Parts, e, new(e.Attribute("on")?.Value, e.Attribute("as")?.Value, e.Attribute("sprite")?.Value, PairOf(e, "joint"), PairOf(e, "pivot")));
            }
            else if (e.Name == "Motion")
            {
                Add(rig.Motions, e, ReadMotion(e));
            }
            else
            {
                Report(ContentProblem.At(e, $"A {file.Root.Name} holds Part and Motion"));
            }
        }
        return rig;
    }

    private Rig? Find(XAttribute name)
    {
        if (m_reading.Contains(name.Value))
            Report(ContentProblem.At(name, $"The rig {name.Value} would go on from itself here"));
        if (m_rigs.TryGetValue(name.Value, out var rig))
            return rig;
        // Set before the file is read, so that a rig that leads back to itself finds this null and
        // the chain ends there instead of recursing without end.
        m_rigs[name.Value] = null;
        string path = Path.Combine(rigs, name.Value + ".xml");
        if (File.Exists(path))
        {
            var file = MarkupFile.Parse(shown(path), File.ReadAllBytes(path));
            m_reading.Add(name.Value);
            m_rigs[name.Value] = rig = Read(file);
            m_reading.Remove(name.Value);
            return rig;
        }
        string[] known = Directory.Exists(rigs) ? [.. Directory.GetFiles(rigs, "*.xml").Select(f => Path.GetFileNameWithoutExtension(f)).Order()] : [];
        Report(ContentProblem.At(name, MarkupReader.Unknown($"There is no rig '{name.Value}'", name.Value, known)));
        return null;
    }

    private Motion ReadMotion(XElement e)
    {
        Check(e, "name", "frames");
        foreach (var other in e.Elements().Where(static o => o.Name.LocalName is not ("Part" or "Sequence" or "Sound")))
            Report(ContentProblem.At(other, $"A Motion holds Part, Sequence and Sound, but no {other.Name}"));
        // Frames of 0 mean that this level doesn't say, and the length is then looked up in the
        // levels below.
        var motion = new Motion((int)Number(e, "frames", 0), [.. e.Elements("Sequence")], []);
        foreach (var sound in e.Elements("Sound"))
        {
            Check(sound, "frame", "event");
            // Number gives 0 for a missing or unreadable frame, so such a sound is left out as
            // well. MakeSounds relies on that: it parses the frame and takes the event without
            // testing them again.
            if (Number(sound, "frame", 0) < 1 || sound.Attribute("event") == null)
                Report(ContentProblem.At(sound, "A Sound says in which frame it is heard, and which event it is"));
            else
                motion.Sounds.Add(sound);
        }
        CheckSounds(e, motion.Frames);
        foreach (var part in e.Elements("Part"))
        {
            Check(part, "name", "frames");
            foreach (var other in part.Elements().Where(static o => o.Name != "Track"))
                Report(ContentProblem.At(other, $"A Part of a Motion holds Track, but no {other.Name}"));
            var tracks = new List<Movement>();
            // The limit for the keys of this part: its own loop if it has one, else the motion's
            // length. At 0 the length is unknown, and the test of the last key is skipped.
            float frames = Number(part, "frames", motion.Frames);
            foreach (var track in part.Elements("Track"))
            {
                Check(track, "field", "keys", "ease");
                var ease = track.Attribute("ease");
                // Compares with the exact names, so another case or a number isn't accepted. The
                // track then stays, without an ease.
                if (ease != null && !Enum.GetNames<Ease>().Contains(ease.Value))
                {
                    Report(ContentProblem.At(ease, $"There is no ease '{ease.Value}', only {string.Join(", ", Enum.GetNames<Ease>())}"));
                    ease = null;
                }
                string field = track.Attribute("field")?.Value ?? "";
                if (!s_fields.Contains(field))
                    Report(ContentProblem.At(track, MarkupReader.Unknown($"A Part has no '{field}' to move", field, s_fields)));
                else
                    tracks.Add(new(field, [.. Keys(track, field)], ease?.Value));
                // One frame past the end is allowed: with 30 frames a last key at 31 passes and
                // one at 32 is reported.
                if (frames > 0 && tracks.Count > 0 && tracks[^1].Keys is [.., var last] && last.Frame > frames + 1)
                    Report(ContentProblem.At(track.Attribute("keys")!, $"Frame {last.Frame} is never reached: there are {frames}"));
            }
            // Stores 0 unless the part has frames of its own, since Place takes any number above 0
            // as a loop that runs apart from the motion.
            Add(motion.Parts, part, new(part.Attribute("frames") == null ? 0 : (int)frames, tracks));
        }
        return motion;
    }

    private IEnumerable<(float Frame, Vector2 Value, string Text)> Keys(XElement track, string field)
    {
        var keys = track.Attribute("keys");
        float last = 0;
        foreach (string word in (keys?.Value ?? "").Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries))
        {
            string[] sides = word.Split(':');
            if (sides.Length != 2 || !float.TryParse(sides[0], NumberStyles.Float, CultureInfo.InvariantCulture, out float frame))
            {
                Report(ContentProblem.At(keys!, $"'{word}' is no key; write frame:value"));
                // An unreadable key is left out. One that is merely out of order is reported and
                // kept, and the next is compared with it.
                continue;
            }
            if (frame <= last)
                Report(ContentProblem.At(keys!, $"The key '{word}' comes after that of frame {last}; keys stand in the order of their frames, from 1"));
            last = frame;
            // Fields that aren't numbers keep their text alone. A turn is one number, so ",0"
            // makes a pair of it: "30" becomes "30,0" and the angle lands in X. The other fields
            // need both numbers, as "1.5,2".
            yield return (frame, field is "colour" or "visible" ? default : Pair(keys!, field == "turn" ? sides[1] + ",0" : sides[1], ','), sides[1]);
        }
    }

    /// <summary>The groups of a picture that stand right below its root, each as a picture of its own that is no larger than it must be.</summary>
    private List<Piece> Cut(SourceFile picture, out string[] names)
    {
        var file = MarkupFile.Parse(picture.Shown, picture.Bytes);
        if (PictureFaults.Find(picture.Shown, picture.Bytes) is { } fault)
            Report(fault);
        // The definitions go into every piece, since a group may refer to them; whatever else
        // stands below the root counts as a part.
        var (shared, groups) = (file.Root.Elements(s_svg + "defs").ToList(), file.Root.Elements().Where(e => e.Name != s_svg + "defs").ToList());
        names = [.. groups.Select(e => e.Attribute("id")?.Value).OfType<string>()];
        foreach (var e in groups.Where(e => e.Attribute("id") == null))
            Report(ContentProblem.At(e, "Each part of a puppet is a group with an id"));
        foreach (var same in groups.GroupBy(e => e.Attribute("id")?.Value).Where(g => g.Key != null && g.Count() > 1))
            Report(ContentProblem.At(same.Last(), $"There are two parts '{same.Key}'"));
        // AsOrdered keeps the order of the picture, in which later groups cover earlier ones,
        // although the groups are drawn in parallel.
        return [.. groups.Where(e => e.Attribute("id") != null).AsParallel().AsOrdered().Select(e => Cut(file, shared, e)).OfType<Piece>()];
    }

    private Piece? Cut(MarkupFile file, List<XElement> shared, XElement group)
    {
        // XElement copies content that already has a parent, so the group and the definitions stay
        // in their picture, and the changes below touch the copy alone. The root's attributes come
        // along, so the group is drawn where it lies in the whole picture.
        var alone = new XElement(file.Root.Name, file.Root.Attributes(), shared, group);
        using var svg = new SKSvg();
        using var drawn = svg.FromSvg(alone.ToString(SaveOptions.DisableFormatting));
        if (drawn == null || Bounds(drawn) is not { IsEmpty: false } box)
        {
            Report(ContentProblem.At(group, "This part is empty, or all of it lies outside of the picture"));
            return null;
        }
        // The area of the whole picture, not of the part, so the feet come out the same for every
        // piece.
        var sheet = drawn.CullRect;
        // Width, height and viewBox shrink together to the box. One unit stays one unit, and only
        // the empty margin goes.
        alone.SetAttributeValue("width", box.Width);
        alone.SetAttributeValue("height", box.Height);
        alone.SetAttributeValue("viewBox", $"{box.Left} {box.Top} {box.Width} {box.Height}");
        // For a picture of 200 by 300 the feet are at 100, 279: the middle, and 7 per cent of the
        // height above the lower edge.
        var feet = new Vector2(sheet.MidX, sheet.Bottom - sheet.Height * FEET);
        return new(group.Attribute("id")!.Value, Encoding.UTF8.GetBytes(alone.ToString(SaveOptions.DisableFormatting)), box, feet);
    }

    /// <summary>The smallest box of whole units around what is drawn.</summary>
    private static SKRectI Bounds(SKPicture drawn)
    {
        var sheet = SKRectI.Ceiling(drawn.CullRect);
        // One byte of alpha for each pixel, so a byte other than 0 is a spot where something was
        // drawn, whatever its colour.
        using var bitmap = new SKBitmap(new SKImageInfo(sheet.Width, sheet.Height, SKColorType.Alpha8, SKAlphaType.Premul));
        using (var canvas = new SKCanvas(bitmap))
        {
            canvas.Translate(-sheet.Left, -sheet.Top);
            canvas.DrawPicture(drawn);
        }
        var pixels = bitmap.GetPixelSpan();
        var box = SKRectI.Empty;
        for (int y = 0; y < sheet.Height; y++)
        {
            // Rows lie RowBytes apart, which may be more than the width; the slice leaves such
            // padding out.
            var row = pixels.Slice(y * bitmap.RowBytes, sheet.Width);
            int first = row.IndexOfAnyExcept((byte)0);
            if (first < 0)
                continue;
            // Right and bottom are exclusive, hence the + 1: bytes set from 3 to 7 in row 5 give
            // the box 3, 5, 8, 6, which is 5 wide and 1 high.
            var line = new SKRectI(first, y, row.LastIndexOfAnyExcept((byte)0) + 1, y + 1);
            // The first line is taken as it is, because a union with the empty rectangle would
            // stretch the box to the point 0, 0.
            box = box.IsEmpty ? line : SKRectI.Union(box, line);
        }
        // Undoes the shift of the canvas, so that the box is in units of the picture again.
        box.Offset(sheet.Left, sheet.Top);
        return box;
    }

    private void Add<T>(Dictionary<string, T> to, XElement e, T value)
    {
        string name = e.Attribute("name")?.Value ?? "";
        // Of two entries with the same name the first stays. One without a name is reported and
        // left out.
        if (name.Length == 0)
            Report(ContentProblem.At(e, $"A {e.Name} needs a name"));
        else if (!to.TryAdd(name, value))
            Report(ContentProblem.At(e, $"There is another {e.Name} '{name}' above"));
    }

    private float Number(XElement e, string name, float otherwise)
    {
        // A missing attribute is no problem and gives the fallback quietly; a value that is
        // unreadable or not above 0 gives it with a report. A tempo or spring above the limit is
        // reported, yet used.
        if (e.Attribute(name) is not { } attribute)
            return otherwise;
        if (float.TryParse(attribute.Value, NumberStyles.Float, CultureInfo.InvariantCulture, out float number) && number > 0)
        {
            if (name is "tempo" or "spring" && number > MOST)
                Report(ContentProblem.At(attribute, $"The {name} {attribute.Value} is far too much: 1 is as the rig has it, 0.5 half of that"));
            return number;
        }
        Report(ContentProblem.At(attribute, $"'{attribute.Value}' is no number above 0"));
        return otherwise;
    }

    /// <summary>
    /// Null means that the attribute is missing. A malformed one is reported and counts as the
    /// point 0, 0.
    /// </summary>
    private Vector2? PairOf(XElement e, string name) => e.Attribute(name) is { } attribute ? Pair(attribute, attribute.Value, ' ') : null;

    private Vector2 Pair(XObject at, string text, char between)
    {
        string[] numbers = text.Split(between);
        if (numbers.Length == 2 && float.TryParse(numbers[0], CultureInfo.InvariantCulture, out float x) && float.TryParse(numbers[1], CultureInfo.InvariantCulture, out float y))
            return new(x, y);
        Report(ContentProblem.At(at, $"'{text}' are no two numbers"));
        return default;
    }

    private void Check(XElement e, params string[] known)
    {
        foreach (var attribute in e.Attributes().Where(a => !known.Contains(a.Name.LocalName)))
            Report(ContentProblem.At(attribute, MarkupReader.Unknown($"A {e.Name} has no {attribute.Name}", attribute.Name.LocalName, known)));
    }

    /// <summary>A puppet's own file, or one that it goes on from.</summary>
    private sealed class Rig(Rig? below)
    {
        public Rig? Base { get; } = below;
        public Dictionary<string, Joint> Parts { get; } = [];
        public Dictionary<string, Motion> Motions { get; } = [];
    }

    /// <summary>How a part hangs on another one; null is what the rig below says.</summary>
    /// <param name="As">The part whose motions it shares.</param>
    /// <param name="Sprite">For what isn't in the picture: a picture of the looks, seen only in the motions that move it.</param>
    /// <param name="At">What it turns about, as a point of the picture.</param>
    /// <param name="Pivot">The same from the part's lower left corner, in parts of its size.</param>
    private sealed record Joint(string? On, string? As, string? Sprite, Vector2? At, Vector2? Pivot);

    private sealed record Motion(int Frames, List<XElement> Sequences, List<XElement> Sounds)
    {
        public Dictionary<string, Movements> Parts { get; } = [];
    }

    /// <param name="Frames">Of its own loop; 0 is the motion's.</param>
    private sealed record Movements(int Frames, List<Movement> Tracks);

    private sealed record Movement(string Field, List<(float Frame, Vector2 Value, string Text)> Keys, string? Ease);

    /// <summary>A group of the picture.</summary>
    private sealed record Piece(string Name, byte[] Svg, SKRectI Box, Vector2 Feet)
    {
        /// <summary>
        /// In parts of the box from its lower left corner, at first the middle. Joint follows from
        /// it: with feet at 100, 279 and a box from 80, 179 to 120, 279, the middle is 50 units
        /// above the feet, which makes 0, 0.5 in the clip. Heights grow upwards there.
        /// </summary>
        public Vector2 Pivot { get; set; } = new(0.5f, 0.5f);

        /// <summary>In units of the clip, whose origin is between the feet.</summary>
        public Vector2 Joint => new Vector2(Box.Left + Pivot.X * Box.Width - Feet.X, Feet.Y - Box.Bottom + Pivot.Y * Box.Height) / UNITS;

        /// <summary>Whether a point lies in the whole picture, in whose middle the feet stand.</summary>
        public bool Has(Vector2 point) => point.X >= 0 && point.Y >= 0 && point.X <= 2 * Feet.X && point.Y <= Feet.Y / (1 - FEET);

        /// <summary>0 for a point within the part.</summary>
        public float DistanceTo(Vector2 point)
            => Vector2.Distance(point, Vector2.Clamp(point, new(Box.Left, Box.Top), new(Box.Right, Box.Bottom)));

        /// <summary>
        /// Turns a point of the picture, whose heights run down, into a pivot, whose heights run
        /// up: in a box from 80, 179 to 120, 279 the point 100, 179 becomes 0.5, 1. A point outside
        /// of the box gives numbers below 0 or above 1.
        /// </summary>
        public void TurnAbout(Vector2 point) => Pivot = new((point.X - Box.Left) / Box.Width, (Box.Bottom - point.Y) / Box.Height);
    }

    /// <summary>Lays the motions of the rigs onto the parts of a picture.</summary>
    private sealed class Clip(List<Rig> levels, List<Piece> parts, string name, float tempo, float spring)
    {
        private readonly Dictionary<string, string> m_symbols = []; // by what they hold
        /// <summary>
        /// Symbols that others refer to, in the order of their making; Lay works from the inside
        /// out, so a symbol stands after those it holds.
        /// </summary>
        private readonly List<XElement> m_inner = [];

        /// <summary>What the rigs add behind the picture.</summary>
        private readonly string[] m_extras = [.. levels.SelectMany(l => l.Parts).Where(p => p.Value.Sprite != null).Select(p => p.Key).Distinct()];

        /// <summary>Parts of which each hangs on the next and the last on the first; empty for none.</summary>
        public string[] FindRing()
        {
            // Climbs from each part until nothing is above it. Meeting a name again closes a ring,
            // and the steps before it are dropped: for a hat on an arm, with arm and hand on each
            // other, the answer is arm and hand.
            foreach (string part in m_extras.Concat(parts.Select(p => p.Name)))
            {
                var way = new List<string>();
                for (string on = part; on.Length > 0; on = Above(on))
                {
                    if (way.IndexOf(on) is >= 0 and var first)
                        return [.. way.Skip(first)];
                    way.Add(on);
                }
            }
            return [];
        }

        public XElement Make()
        {
            // All pivots are set before anything is laid, because Lay places parts by the
            // difference of their joints. Where one entry has both, the joint wins over the pivot.
            foreach (var part in parts)
            {
                var joint = Joints(part.Name).FirstOrDefault(j => j.At != null || j.Pivot != null);
                if (joint?.At is { } point)
                    part.TurnAbout(point);
                else if (joint?.Pivot is { } pivot)
                    part.Pivot = pivot;
            }
            var played = new List<XElement>();
            foreach (string motion in levels.SelectMany(l => l.Motions.Keys).Distinct().Order(StringComparer.Ordinal))
            {
                // The nearest level that gives a length decides; when none does, the motion has
                // one frame.
                int frames = levels.Select(l => l.Motions.GetValueOrDefault(motion)?.Frames ?? 0).FirstOrDefault(f => f > 0, 1);
                // An idle of 60 frames takes 30 at a tempo of 2 and 120 at 0.5. The quotient of
                // both lengths goes into the scene as Stretch, by which Track moves the keys.
                int shown = motion == IDLE ? (int)MathF.Round(frames / tempo) : frames;
                // Taken whole from the nearest level that has any; sequences of several levels
                // aren't mixed.
                var sequences = levels.Select(l => l.Motions.GetValueOrDefault(motion)?.Sequences).FirstOrDefault(s => s?.Count > 0);
                foreach (bool isRival in (bool[])[false, true])
                {
                    // Each motion is laid twice, the second time for the rival's side under its
                    // name with a 1 behind it. Extras come first in the run, which puts them
                    // behind the picture, and only those that this motion moves.
                    played.Add(new("Symbol", new XAttribute("name", isRival ? motion + "1" : motion), new XAttribute("frames", shown), sequences,
                        Lay(new(motion, (float)shown / frames, shown, isRival), [.. m_extras.Where(e => Movements(motion, e) != null), .. parts.Select(p => p.Name)], "")));
                }
            }
            return new("VectorClip", played, m_inner);
        }

        /// <summary>The sounds of all motions by symbol and frame; null for a silent puppet.</summary>
        public XElement? MakeSounds()
        {
            var tracks = new List<(string Name, List<XElement> Sounds)>();
            foreach (string motion in levels.SelectMany(l => l.Motions.Keys).Distinct().Order(StringComparer.Ordinal))
            {
                // A level that has sounds for this motion replaces those of the levels below it;
                // they aren't added up.
                var sounds = levels.Select(l => l.Motions.GetValueOrDefault(motion)?.Sounds).FirstOrDefault(s => s?.Count > 0);
                if (sounds == null)
                    continue;
                // Positions run from 0 to 1 over the motion: with 31 frames, frame 1 is at 0,
                // frame 16 at 0.5 and frame 31 at 1. The lower limit of 1 keeps a motion of one
                // frame from dividing by 0.
                int last = Math.Max(1, levels.Select(l => l.Motions.GetValueOrDefault(motion)?.Frames ?? 0).FirstOrDefault(f => f > 0, 1) - 1);
                List<XElement> heard = [.. sounds.OrderBy(FrameOf).Select(s => new XElement("Item",
                    new XAttribute("position", FormattableString.Invariant($"{(FrameOf(s) - 1) / last}")), new XAttribute("assetId", s.Attribute("event")!.Value)))];
                tracks.AddRange([(motion, heard), (motion + "1", heard)]);
            }
            // All sounds stand in one flat list, and valueCounts says how many of them belong to
            // each name in turn: two motions with 2 and 1 sounds give "2 2 1 1", since each is
            // there for both sides. Names and values must keep the same order.
            return tracks.Count == 0 ? null : new("AudioTimelineData", new XAttribute("valueCounts", string.Join(' ', tracks.Select(t => t.Sounds.Count))),
                new XElement("keys", tracks.Select(t => new XElement("Item", new XAttribute("value", t.Name)))), new XElement("values", tracks.SelectMany(t => t.Sounds)));

            static float FrameOf(XElement sound) => float.Parse(sound.Attribute("frame")!.Value, CultureInfo.InvariantCulture);
        }

        /// <summary>Neighbours that hang on the same part move with it, as a symbol of their own.</summary>
        private List<XElement> Lay(Scene scene, string[] run, string above)
        {
            var laid = new List<XElement>();
            for (int i = 0, next; i < run.Length; i = next)
            {
                next = i + 1;
                // The part's own picture within its symbol. It needs no place, as the symbol
                // itself is put at the joint.
                if (run[i] == above)
                {
                    laid.Add(new("Part", SpriteOf(above)));
                    continue;
                }
                string below = Below(above, run[i]);
                // Gathers neighbours alone, so the order of drawing stays. For body, shadow, arm,
                // with the shadow on the path, the figure is laid twice, once before the shadow
                // and once after it, and both take the same tracks.
                while (next < run.Length && run[next] != above && Below(above, run[next]) == below)
                    next++;
                // A part that carries nothing is shown directly as its picture. Otherwise the run
                // becomes a symbol, laid by the same method one step further out.
                var shown = next == i + 1 && run[i] == below ? SpriteOf(below) : new("symbol", Symbol(below, scene.Frames, Lay(scene, run[i..next], below)));
                laid.Add(Place(scene, below, JointOf(below) - JointOf(above), shown));
            }
            return laid;
        }

        /// <summary>
        /// What isn't in the picture shows the sprite that a rig names; a part of the picture is
        /// found under the puppet's name, as PuppetPart has it.
        /// </summary>
        private XAttribute SpriteOf(string part) => new("sprite", Joints(part).Select(j => j.Sprite).FirstOrDefault(s => s != null) ?? $"{name}/{part}");

        private XElement Place(Scene scene, string part, Vector2 at, XAttribute shown)
        {
            var movements = Movements(scene.Motion, part);
            // A loop of its own goes into a symbol of that length, where the keys aren't stretched
            // and start from 0, 0; the place is given once, to the Part that shows the symbol.
            if (movements is { Frames: > 0 })
            {
                var inner = new XElement("Part", shown, movements.Tracks.Select(t => Track(scene with { Stretch = 1 }, t, part, default)));
                return new("Part", new XAttribute("symbol", Symbol(part, movements.Frames, [inner])), At(at));
            }
            // Keys for "at" already contain the place, since Track adds it to each of them, so the
            // fixed one is written only when no such track exists.
            return new("Part", shown, movements?.Tracks.Exists(t => t.Field == "at") == true ? null : At(at), movements?.Tracks.Select(t => Track(scene, t, part, at)));
        }

        private XElement Track(Scene scene, Movement track, string part, Vector2 at)
        {
            // Where rows run up for one side, they run down for the other, which the game mirrors.
            float side = part == PATH && scene.IsRival ? -1 : 1, give = part == FIGURE ? spring : 1;
            // Keys are stretched from frame 1, which stays where it is: at a stretch of 0.5, frame
            // 31 becomes 16. The spring changes how far a scale is from 1, so at 0.5 a scale of
            // 1.2 becomes 1.1. It acts on turns and scales of the figure, not on its places.
            string keys = string.Join(' ', track.Keys.Select(k => FormattableString.Invariant($"{Round(1 + (k.Frame - 1) * scene.Stretch)}:{track.Field switch
            {
                "at" => Text(k.Value * new Vector2(1, side) + at),
                "turn" => FormattableString.Invariant($"{Round(k.Value.X * side * give)}"),
                "scale" => Text(Vector2.One + (k.Value - Vector2.One) * give),
                _ => k.Text,
            }}")));
            return new("Track", new XAttribute("field", track.Field), new XAttribute("keys", keys), track.Ease is { } ease ? new XAttribute("ease", ease) : null);
        }

        /// <summary>One that looks like another is that one. What never moves needs but one frame.</summary>
        private string Symbol(string part, int frames, List<XElement> holds)
        {
            // A part moves when it holds tracks or shows a symbol of more than one frame. That
            // symbol is looked up in m_inner, so inner symbols have to be made before the outer
            // ones.
            bool moves = holds.Exists(p => p.HasElements || (p.Attribute("symbol") is { } s && m_inner.Exists(i => i.Attribute("name")!.Value == s.Value && i.Attribute("frames")!.Value != "1")));
            var symbol = new XElement("Symbol", new XAttribute("frames", moves ? frames : 1), holds);
            // Taken before the symbol gets its name; with a name in the text, no two symbols would
            // ever match. The count in the name keeps it unique even when a part has several
            // symbols.
            string text = symbol.ToString(SaveOptions.DisableFormatting);
            if (!m_symbols.TryGetValue(text, out string? known))
            {
                m_symbols.Add(text, known = $"{part}.{m_symbols.Count}");
                symbol.SetAttributeValue("name", known);
                m_inner.Add(symbol);
            }
            return known;
        }

        /// <summary>The part right below another one on the way to a third.</summary>
        private string Below(string above, string part)
        {
            // With the arm on the body and the body on the figure, the arm seen from the figure
            // gives body, and seen from the body it gives arm itself. The climb ends because
            // FindRing has ruled out rings.
            for (string on = Above(part); on != above && on.Length > 0; on = Above(part))
                part = on;
            return part;
        }

        private string Above(string part)
        {
            if (part == PATH)
                return "";
            if (part == FIGURE)
                return PATH;
            string on = part;
            for (int steps = 0; steps < parts.Count; steps++)
            {
                // A part of which no level says anything hangs on the body, and the body on the
                // figure. Parts that the picture lacks are climbed over: a claw on a missing hand
                // that hangs on the arm ends up on the arm.
                on = Joints(on).Select(j => j.On).FirstOrDefault(o => o != null) ?? (on == BODY ? FIGURE : BODY);
                if (on is PATH or FIGURE || (on != part && parts.Exists(p => p.Name == on)))
                    return on;
            }
            // Reached when the climb through missing parts finds nothing within the allowed steps,
            // for instance when they hang on each other.
            return FIGURE;
        }

        /// <summary>
        /// The path, the figure and names without a piece have their joint at the origin between
        /// the feet. An extra takes the joint of what it hangs on, so it lies right on it.
        /// </summary>
        private Vector2 JointOf(string part)
            => parts.Find(p => p.Name == part) is { } piece ? piece.Joint : m_extras.Contains(part) ? JointOf(Above(part)) : default;

        /// <summary>
        /// The name weighs more than the level: for "ear-2", what the lowest rig says of "ear-2"
        /// comes before what the puppet says of "ear".
        /// </summary>
        private IEnumerable<Joint> Joints(string part)
            => from called in Called(part) from level in levels where level.Parts.ContainsKey(called) select level.Parts[called];

        /// <summary>
        /// The first find is taken whole, so a level that moves a part replaces all of its tracks
        /// from the levels below, not just those of the same field.
        /// </summary>
        private Movements? Movements(string motion, string part)
            => (from called in Called(part) from level in levels let found = level.Motions.GetValueOrDefault(motion)?.Parts.GetValueOrDefault(called) where found != null select found).FirstOrDefault();

        /// <summary>What a part may be called in a rig: its own name, that of the part it acts as, and each of them without a number.</summary>
        private IEnumerable<string> Called(string part)
        {
            // The "as" is looked up under the full name alone. A part "ear-2" that acts as
            // "tail-1" is tried as ear-2, ear, tail-1 and tail, in this order.
            string? acts = levels.Select(l => l.Parts.GetValueOrDefault(part)?.As).FirstOrDefault(a => a != null);
            string[] names = acts == null ? [part] : [part, acts];
            return names.SelectMany(n => new[] { n, n.Split('-')[0] }).Distinct();
        }

        /// <summary>
        /// Null leaves the attribute out, because XElement passes over null content; a part at the
        /// origin needs no place.
        /// </summary>
        private static XAttribute? At(Vector2 at) => at == default ? null : new("at", Text(at).Replace(',', ' '));

        private static string Text(Vector2 value) => FormattableString.Invariant($"{Round(value.X)},{Round(value.Y)}");

        /// <summary>
        /// Adding 0 turns a negative zero into a plain one. Otherwise "-0" and "0" would make two
        /// symbols of what looks the same.
        /// </summary>
        private static float Round(float value) => MathF.Round(value, 3) + 0f;
    }

    /// <param name="Stretch">How much longer the puppet takes than its rig says.</param>
    /// <param name="IsRival">Seen on the board's other side.</param>
    private sealed record Scene(string Motion, float Stretch, int Frames, bool IsRival);
}

/// <summary>A puppet as the archive gets it.</summary>
/// <param name="Clip">What moves it, packed like all markup.</param>
/// <param name="Sounds">Null for a silent one.</param>
internal sealed record Puppet(PuppetPart[] Parts, byte[] Clip, byte[]? Sounds);

/// <summary>
/// The pivot is an array because JsonSerializer passes over fields by default, and X and Y of a
/// Vector2 are fields; a kept puppet would lose them.
/// </summary>
internal sealed record PuppetPart(string Name, byte[] Svg, float[] Pivot);
