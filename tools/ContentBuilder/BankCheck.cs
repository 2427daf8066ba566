using System.Globalization;
using System.Xml;
using System.Xml.Linq;
using static System.FormattableString;

namespace Engine.ContentBuilder;

/// <summary>Finds what a bank says and no player would hear.</summary>
internal static class BankCheck
{
    private static readonly (string Name, string[] Values)[] s_values =
    [
        ("bus", ["musics", "sound_design"]), ("pick", ["first", "random", "next"]), ("loop", ["yes", "no"]),
    ];

    private static readonly Dictionary<string, string[]> s_attributes = new()
    {
        ["Bank"] = ["name"],
        ["Event"] = ["path", "bus", "loop", "pick", "fade", "volume", "pitch", "range", "files"],
        ["Snapshot"] = ["path", "bus", "volume", "fade"],
        ["Layer"] = ["file", "volume", "pitch"],
    };

    public const string SILENT = "Nobody hears this sound: all of it is silent, so raise its volumes";

    // Of a full swing; a thousandth is lost in any room.
    private const float FAINTEST = 0.001f;

    // Shorter than anybody hears, even after an hour.
    private const double SAME = 0.0005;

    // In seconds, for a part of a sound that is heard once.
    private const double LONGEST = 10;

    // For all of it: nobody waits until it is over.
    private const double WHOLE = 6;

    // A fade that goes on for longer is one in milliseconds.
    private const double SLOWEST = 20;

    // Of a tone that fills its sound. Beyond it all sounds like a rasp.
    private const double LOUDEST = 1.3;

    // Half of what the quietest sounds have, in music that is far away.
    private const double QUIETEST = 0.04;

    private static readonly string[] s_times = ["seconds", "at", "attack", "release", "fall"];

    public static IEnumerable<ContentProblem> Run(MarkupFile bank)
    {
        var paths = new Dictionary<string, XAttribute>();
        foreach (var e in bank.Root.DescendantsAndSelf())
        {
            if (!s_attributes.TryGetValue(e.Name.LocalName, out string[]? known))
                yield return ContentProblem.At(e, MarkupReader.Unknown($"A bank has no {e.Name}", e.Name.LocalName, s_attributes.Keys));
            else if (KnownNames.Find(e, known) is { } problem)
                yield return problem;
            if (e.Attribute("path") is { } path)
            {
                if (!path.Value.StartsWith("event:/", StringComparison.Ordinal) && !path.Value.StartsWith("snapshot:/", StringComparison.Ordinal))
                    yield return ContentProblem.At(path, $"A path begins with event:/ or snapshot:/, as event:/{path.Value.TrimStart('/')}");
                if (!paths.TryAdd(path.Value, path))
                {
                    yield return ContentProblem.At(path, $"{path.Value} stands in line {LineOf(paths[path.Value])} already,"
                        + " and only one of them would be heard; give this one a path of its own");
                }
            }
            var numbers = e.Name == "Snapshot" ? [] : e.Attributes().Where(static a => a.Name.LocalName is "volume" or "pitch");
            foreach (var never in numbers.Where(static n => IsNeverAbove0(n.Value)))
                yield return ContentProblem.At(never, $"Nobody hears this {e.Name}: its {never.Name} is never above 0");
            if (e.Name == "Event" && string.IsNullOrWhiteSpace(e.Attribute("files")?.Value) && e.Element("Layer") == null)
                yield return ContentProblem.At(e, "This Event plays nothing: name the sounds beside the bank in its files");
            if (e.Name == "Event" && FindUnheard(e) is { } unheard)
                yield return unheard;
            foreach (var (name, values) in s_values)
            {
                if (e.Attribute(name) is { } attribute && !values.Contains(attribute.Value))
                    yield return ContentProblem.At(attribute, MarkupReader.Unknown($"There is no {name} '{attribute.Value}'", attribute.Value, values));
            }
        }
    }

    /// <summary>What its author has thought of otherwise, and nobody is told of while it plays.</summary>
    private static ContentProblem? FindUnheard(XElement e)
    {
        // Music that is turned down with the sounds is told where states choose their tunes.
        string? path = (string?)e.Attribute("path");
        if (e.Attribute("bus") is { Value: "musics" } bus && path?.StartsWith("event:/music/", StringComparison.Ordinal) == false)
            return ContentProblem.At(bus, $"{path} would be turned down with the music; write bus=\"sound_design\"");
        if (EndsInFight(e))
        {
            return ContentProblem.At((XObject?)e.Attribute("loop") ?? e,
                $"{path} would end after the first round, and the fight go on without it; write loop=\"yes\"");
        }
        if (e.Attribute("files") is { } files && files.Value.Trim().Contains(' ') && e.Attribute("pick") == null)
            return ContentProblem.At(files, "Only the first of these would ever be heard; write pick=\"random\", or \"next\" for one after the other");
        return e.Attribute("fade") is { } fade && double.TryParse(fade.Value, CultureInfo.InvariantCulture, out double seconds) && seconds > SLOWEST
            ? ContentProblem.At(fade, Invariant($"fade is {seconds} seconds; {seconds} milliseconds are {seconds / 1000}")) : null;
    }

    /// <summary>The music and the air of a place are begun once.</summary>
    private static bool EndsInFight(XElement e)
        => (string?)e.Attribute("path") is "event:/music/fight" or "event:/air/fight" && (string?)e.Attribute("loop") is null or "no";

    private static int LineOf(IXmlLineInfo at) => at.LineNumber;

    /// <summary>The sounds that some attributes name: one, or several with blanks between.</summary>
    private static IEnumerable<string> NamesIn(IEnumerable<XAttribute> lists)
        => lists.SelectMany(static l => l.Value.Split(' ', StringSplitOptions.RemoveEmptyEntries));

    /// <summary>The recipes among these sounds.</summary>
    private static IEnumerable<(SourceFile File, XElement Root)> RecipesIn(IEnumerable<XAttribute> lists, Func<string, SourceFile?> find)
        => NamesIn(lists).Distinct().Select(find).OfType<SourceFile>().Where(static s => s.Extension == ContentScanner.RECIPE)
            .Select(static s => (s, MarkupFile.Parse(s.Shown, s.Bytes).Root));

    /// <summary>A plain number, or a curve over a parameter, "Arena 0:0 1:1".</summary>
    private static bool IsNeverAbove0(string curve)
    {
        var numbers = curve.Split(' ', StringSplitOptions.RemoveEmptyEntries)
            .Select(static w => float.TryParse(w.Split(':')[^1], CultureInfo.InvariantCulture, out float n) ? n : float.NaN)
            .Where(static n => !float.IsNaN(n)).ToList();
        return numbers.Count > 0 && numbers.TrueForAll(static n => n <= 0);
    }

    /// <summary>Layers that begin anew at other times than the rest of their loop, and so drift away from it.</summary>
    /// <param name="find">Gives a sound beside the bank; null for none.</param>
    public static IEnumerable<ContentProblem> FindDrifting(MarkupFile bank, Func<string, SourceFile?> find)
    {
        foreach (var loop in bank.Root.Elements("Event").Where(static e => (string?)e.Attribute("loop") == "yes" && e.Element("Layer") != null))
        {
            var layers = loop.Elements("Layer").Attributes("file").Prepend(loop.Attribute("files")).OfType<XAttribute>()
                .Where(static a => !a.Value.Contains(' '))
                .Select(a => (At: a, Seconds: find(a.Value) is { } sound ? Measure(sound) : 0)).Where(static l => l.Seconds > 0).ToList();
            if (layers.Count == 0)
                continue;
            double usual = layers.GroupBy(static l => Math.Round(l.Seconds, 3)).MaxBy(static g => (g.Count(), g.Key))!.First().Seconds;
            foreach (var (at, seconds) in layers)
            {
                double longer = Math.Max(seconds, usual), shorter = Math.Min(seconds, usual);
                if (Math.Abs(longer - Math.Round(longer / shorter) * shorter) > SAME)
                {
                    yield return ContentProblem.At(at, Invariant($"{at.Value} lasts {seconds:0.###} s and the other layers {usual:0.###},")
                        + " so it drifts away from them, more with each round");
                }
            }
        }
    }

    /// <summary>Numbers with a 0 too many, by which a sound hurts.</summary>
    /// <param name="bank">Its own sounds are looked at.</param>
    /// <param name="find">Gives a sound beside the bank; null for none.</param>
    public static IEnumerable<ContentProblem> FindExtreme(MarkupFile bank, Func<string, SourceFile?> find)
    {
        foreach (var (_, root) in RecipesIn(bank.Root.Descendants().Attributes().Where(static a => a.Name.LocalName is "files" or "file"), find))
        {
            double all = NumberOf(root, "volume", 1);
            var grows = root.Elements("Echo").Attributes("volume")
                .FirstOrDefault(static v => double.TryParse(v.Value, CultureInfo.InvariantCulture, out double back) && back >= 1);
            if (grows != null)
                yield return ContentProblem.At(grows, $"The echo comes back at {grows.Value} of its volume, and so never ends; 0.2 is usual");
            var tones = root.Elements().Where(static t => t.Name != "Echo").ToList();
            double loudest = all * tones.Select(static t => NumberOf(t, "volume", 0.5)).DefaultIfEmpty().Max();
            if (loudest is > 0 and < QUIETEST)
            {
                yield return ContentProblem.At((XObject?)root.Attribute("volume") ?? root, "Hardly anybody hears this sound:"
                    + Invariant($" its loudest tone has {loudest:0.###} of the full volume, and most have 0.1 to 0.6"));
            }
            else if (tones.Find(t => all * NumberOf(t, "volume", 0) > LOUDEST) is { } loud)
            {
                var volume = all > LOUDEST ? root.Attribute("volume")! : loud.Attribute("volume")!;
                yield return ContentProblem.At(volume, Invariant($"This is {all * NumberOf(loud, "volume", 0):0.#} times as loud as a sound can be,")
                    + " and would rasp; 1 is full, 0.5 half");
            }
        }
    }

    private static double NumberOf(XElement e, string name, double otherwise)
        => double.TryParse(e.Attribute(name)?.Value, NumberStyles.Float, CultureInfo.InvariantCulture, out double number) ? number : otherwise;

    /// <summary>Recipes whose last notes break off where their loop begins anew, or are heard at the beginning of a sound that doesn't loop.</summary>
    /// <param name="bank">Its own sounds are looked at.</param>
    /// <param name="find">Gives a sound beside the bank; null for none.</param>
    public static IEnumerable<ContentProblem> FindBroken(MarkupFile bank, Func<string, SourceFile?> find)
    {
        var told = new HashSet<string>();
        foreach (var e in bank.Root.Elements("Event").Where(static e => !EndsInFight(e)))
        {
            string? path = (string?)e.Attribute("path");
            bool loops = (string?)e.Attribute("loop") == "yes";
            if (!loops && e.Element("Layer") != null)
            {
                yield return ContentProblem.At(e, $"{path} has layers, and would end after the first round; write loop=\"yes\"");
                continue;
            }
            foreach (string name in NamesIn(e.Elements("Layer").Attributes("file").Concat(e.Attributes("files"))))
            {
                if (find(name) is not { Extension: ContentScanner.RECIPE } sound)
                    continue;
                var root = MarkupFile.Parse(sound.Shown, sound.Bytes).Root;
                bool isMeantSo = ((string?)root.Attribute("loops") == "yes") == loops;
                if (isMeantSo || !told.Add(name))
                    continue;
                yield return ContentProblem.At((XObject?)root.Attribute("loops") ?? root, loops
                    ? $"{path} goes round and round, and here the last notes would break off each time;"
                        + $" write <Sound loops=\"yes\">, or take loop away in {bank.Name}({LineOf(e)})"
                    : $"{path} is heard once, and its last notes would sound at its beginning; take loops away, or write loop=\"yes\" in the bank");
            }
        }
    }

    /// <summary>Tones and pauses of sounds that are heard once, which somebody has written in milliseconds.</summary>
    /// <param name="bank">Its own sounds are looked at.</param>
    /// <param name="find">Gives a sound beside the bank; null for none.</param>
    public static IEnumerable<ContentProblem> FindLong(MarkupFile bank, Func<string, SourceFile?> find)
    {
        var once = bank.Root.Elements("Event").Where(static e => (string?)e.Attribute("loop") != "yes" && (string?)e.Attribute("bus") != "musics");
        foreach (var (sound, root) in RecipesIn(once.Attributes("files"), find))
        {
            if ((string?)root.Attribute("loops") == "yes")
                continue;
            if (Measure(sound) is > WHOLE and < LONGEST and var whole)
            {
                yield return ContentProblem.At(root, Invariant($"This goes on for {whole:0.#} seconds,")
                    + " which is long for a sound that is heard once; is a tempo a 0 too small?");
            }
            foreach (var time in root.DescendantsAndSelf().Attributes().Where(static a => s_times.Contains(a.Name.LocalName)))
            {
                if (double.TryParse(time.Value, CultureInfo.InvariantCulture, out double seconds) && seconds is > LONGEST and < 100_000)
                {
                    yield return ContentProblem.At(time, Invariant($"{time.Name} is {seconds} seconds,")
                        + Invariant($" which is long for a sound that is heard once; {seconds} milliseconds are {seconds / 1000}"));
                }
            }
        }
    }

    /// <summary>In seconds; 0 for what can't be read, which is told elsewhere.</summary>
    private static double Measure(SourceFile sound)
    {
        try
        {
            if (sound.Extension == ContentScanner.RECIPE)
                return SoundRecipe.Measure(MarkupFile.Parse(sound.Shown, sound.Bytes));
            var clip = SoundClip.Read(sound.Bytes);
            return (double)clip.Frames / clip.Rate;
        }
        catch (Exception e) when (e is ContentException or InvalidDataException or FormatException or NotSupportedException or IOException or ArgumentException)
        {
            return 0;
        }
    }

    /// <summary>Why a sound that isn't a recipe can't be played; null when it can.</summary>
    public static ContentProblem? FindBroken(SourceFile sound)
    {
        try
        {
            return IsSilent(SoundClip.Read(sound.Bytes)) ? new(sound.Shown, 1, 1, SILENT) : null;
        }
        catch (Exception e) when (e is InvalidDataException or FormatException or NotSupportedException or IOException or ArgumentException)
        {
            return new(sound.Shown, 1, 1, "The game can't play this; sounds are recipes, .wav or .ogg");
        }
    }

    public static bool IsSilent(SoundClip sound)
    {
        float[] piece = new float[2 * (sound.PieceFrames + 1)];
        for (int i = 0; i * sound.PieceFrames < sound.Frames; i++)
        {
            sound.Unpack(i, loops: false, piece);
            if (piece.AsSpan().ContainsAnyExceptInRange(-FAINTEST, FAINTEST))
                return false;
        }
        return true;
    }
}
