/*
 * Reads a recipe in markup and makes a wave file of it. Cook checks the attributes, turns each
 * Tone and Tune into Notes, takes the length from them or from the root, and lets Instruments play
 * them into one mix of left and right in turn. Echoes are laid over the finished mix, and Wave
 * bends it into 16 bits and gives it to SoundPacker. Measure goes only as far as the length. A
 * mistake in the recipe ends the work with a ContentException that points to its place.
 */
using System.Globalization;
using System.Xml.Linq;

namespace Engine.ContentBuilder;

/// <summary>
/// Cooks a sound from its recipe: tones with waves and envelopes, tunes of notes, and an echo. A sound that loops has its tails
/// wrapped round to its start.
/// </summary>
internal static class SoundRecipe
{
    private const int RATE = 32000;

    // How far the seconds of a loop may be from those of its beats.
    private const double ROUNDED = 0.01;

    // A recipe of faint tones may be lifted as a whole.
    private const double LOUDEST = 10;

    /// <summary>
    /// What Tone and Tune have in common, and what Model reads apart from their pitches and times.
    /// A new attribute must be added here or below, or Cook refuses it as unknown.
    /// </summary>
    private static readonly string[] s_note = ["wave", "at", "volume", "attack", "release", "fall", "vibrato", "bright", "side"];
    private static readonly Dictionary<string, string[]> s_attributes = new()
    {
        ["Sound"] = ["loops", "seconds", "volume"],
        ["Tone"] = ["note", "to", "seconds", .. s_note],
        ["Tune"] = ["notes", "tempo", "length", "repeat", .. s_note],
        ["Echo"] = ["seconds", "volume"],
    };

    // In seconds; a film's music takes less.
    private const double LONGEST = 1200;

    // In hertz. Lower ones are felt at most, higher ones have no room in the rate.
    private const double LOWEST = 8, HIGHEST = RATE / 2;

    /// <summary>
    /// Limits are inclusive and apply to an attribute of that name on any element. The least tempo
    /// of 1 also keeps the division by it from zero. Volume isn't here because Number refuses it
    /// with a text of its own.
    /// </summary>
    private static readonly Dictionary<string, (double Least, double Most)> s_limits = new()
    {
        ["at"] = (0, LONGEST), ["seconds"] = (0, LONGEST), ["attack"] = (0, LONGEST), ["release"] = (0, LONGEST), ["fall"] = (0, LONGEST),
        ["tempo"] = (1, 10_000), ["length"] = (0, 100), ["repeat"] = (1, 1000), ["vibrato"] = (0, 1), ["bright"] = (0, 1), ["side"] = (-1, 1),
    };

    /// <summary>
    /// The index is the number of half tones above C, so the order matters: Pitch counts on A being
    /// 9.
    /// </summary>
    private static readonly string[] s_names = ["C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"];

    /// <summary>A wave file.</summary>
    internal static byte[] Cook(MarkupFile recipe)
    {
        var root = recipe.Root;
        foreach (var e in root.DescendantsAndSelf().Where(static e => s_attributes.ContainsKey(e.Name.LocalName)))
        {
            if (KnownNames.Find(e, s_attributes[e.Name.LocalName]) is { } problem)
                throw new ContentException(problem);
        }
        if (root.Attribute("loops") is { Value: not ("yes" or "no") } wrong)
            throw new ContentException(ContentProblem.At(wrong, $"'{wrong.Value}' is not yes or no"));
        // Read to the end here, so mistakes in notes come to light before the mix is allocated.
        var notes = ReadNotes(root);
        double end = EndOf(root, notes);
        // Less than one frame would give an empty mix.
        if (end * RATE < 1)
            throw new ContentException(ContentProblem.At((XObject?)root.Attribute("seconds") ?? root, "The sound lasts no time; give it seconds, or a Tone or Tune"));
        if (end > LONGEST)
            throw new ContentException(ContentProblem.At(root, string.Create(CultureInfo.InvariantCulture, $"The sound takes {end:0.##} s; the longest may take {LONGEST}")));
        bool loops = (string?)root.Attribute("loops") == "yes";
        // What goes beyond the end of a loop is wrapped onto its start, so a tune that doesn't fit
        // would play over itself. In a loop of 8 s, a tune of 7 s that begins at 2 is refused, as
        // it ends at 9. One of 8 s that begins at 2 passes, because it fills the loop exactly.
        foreach (var tune in loops ? root.Elements("Tune") : [])
        {
            double at = Number(tune, "at", 0), length = LengthOf(tune);
            // One that takes the whole loop goes round wherever it begins.
            if (at + length > end + ROUNDED && Math.Abs(length - end) > ROUNDED)
                throw new ContentException(ContentProblem.At((XObject?)root.Attribute("seconds") ?? root, string.Create(CultureInfo.InvariantCulture, $"The loop begins anew after {end:0.##} s, but a tune that begins at {at:0.##} takes {length:0.##}")));
        }
        // Two floats a frame, for a whole number of frames. Echo relies on this even length.
        var mix = new float[2 * (int)(end * RATE)];
        foreach (var note in notes)
            Instruments.Play(note, mix, RATE, loops);
        // Runs after all notes, so it repeats the whole sound. With several echoes, each also
        // repeats what those before it added.
        foreach (var echo in root.Elements("Echo"))
            Echo(mix, Number(echo, "seconds", 0.3), (float)Number(echo, "volume", 0.3), loops);
        return Wave(mix, (float)Number(root, "volume", 1));
    }

    /// <summary>How many seconds it lasts.</summary>
    internal static double Measure(MarkupFile recipe) => EndOf(recipe.Root, ReadNotes(recipe.Root));

    private static List<Note> ReadNotes(XElement root) => [.. root.Elements().Where(static e => e.Name != "Echo").SelectMany(Read)];

    /// <summary>
    /// Seconds on the root win, even if notes last longer. The default is worked out in either
    /// case, and Max throws on an empty list, hence the test for no notes.
    /// </summary>
    private static double EndOf(XElement root, List<Note> notes) => Number(root, "seconds", notes.Count == 0 ? 0 : notes.Max(static n => n.At + n.Seconds + n.Release));

    private static IEnumerable<Note> Read(XElement e)
    {
        switch (e.Name.LocalName)
        {
            case "Tone":
                double start = Pitch(e, (string?)e.Attribute("note") ?? "A4");
                // Without "to" both pitches are equal, and the tone doesn't glide.
                yield return Model(e) with { From = start, To = e.Attribute("to") is { } to ? Pitch(e, to.Value) : start, Seconds = Number(e, "seconds", 0.1) };
                break;
            case "Tune":
                foreach (var note in ReadTune(e))
                    yield return note;
                break;
            default:
                throw new ContentException(ContentProblem.At(e, $"A sound has Tone, Tune and Echo, but no {e.Name}"));
        }
    }

    /// <summary>Notes with their length in beats, "C4:2"; "-" is a rest, "C4/E4" a chord.</summary>
    private static IEnumerable<Note> ReadTune(XElement e)
    {
        var model = Model(e);
        // At the default tempo of 100 a beat is 0.6 s. A note sounds for 0.9 of its time, 0.54 s,
        // but the next still begins after the full 0.6.
        double beat = 60 / Number(e, "tempo", 100), at = model.At, length = Number(e, "length", 0.9);
        var words = ((string?)e.Attribute("notes") ?? "").Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
        // A fraction is cut off, so 2.5 plays twice. LengthOf must cut it in the same way, or the
        // check of loops would measure another length than is played.
        for (int round = 0; round < (int)Number(e, "repeat", 1); round++)
        {
            foreach (string word in words)
            {
                string pitch = word.Split(':')[0];
                double seconds = beat * Beats(e, word);
                if (pitch != "-")
                {
                    // The names of a chord share one start; time moves on only after the whole
                    // word, and for a rest as well.
                    foreach (string name in pitch.Split('/'))
                        yield return model with { At = at, From = Pitch(e, name), To = Pitch(e, name), Seconds = seconds * length };
                }
                at += seconds;
            }
        }
    }

    /// <summary>With its rests, since they belong to its beat.</summary>
    private static double LengthOf(XElement tune) => 60 / Number(tune, "tempo", 100) * (int)Number(tune, "repeat", 1)
        * ((string?)tune.Attribute("notes") ?? "").Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries).Sum(w => Beats(tune, w));

    private static double Beats(XElement tune, string note)
    {
        // Without a colon a note takes one beat.
        double beats = note.Split(':') is [_, var written, ..] ? Parse(tune, written) : 1;
        // Zero and less are refused, so time in a tune only moves forward.
        return beats is > 0 and <= LONGEST ? beats : throw new ContentException(ContentProblem.At(tune, $"'{note}' lasts no beats; write 'C4:2' for two, 'C4:0.5' for half a one"));
    }

    /// <summary>
    /// Pitch and seconds are left to the callers, which fill them in with "with".
    /// </summary>
    private static Note Model(XElement e) => new()
    {
        Wave = (string?)e.Attribute("wave") is not { } wave ? Timbre.Sine
            : Enum.TryParse<Timbre>(wave, ignoreCase: true, out var known) ? known
            : throw new ContentException(ContentProblem.At(e.Attribute("wave")!, $"There is no wave {wave}; there are {string.Join(", ", Enum.GetNames<Timbre>()).ToLowerInvariant()}")),
        At = Number(e, "at", 0),
        Volume = Number(e, "volume", 0.5),
        Attack = Number(e, "attack", 0.005),
        Release = Number(e, "release", 0.1),
        Fall = Number(e, "fall", 0),
        Vibrato = Number(e, "vibrato", 0),
        Bright = Number(e, "bright", 1),
        Side = Number(e, "side", 0),
    };

    private static void Echo(float[] mix, double seconds, float volume, bool loops)
    {
        // Counted in floats, two a frame, so it is even and a step back by it stays on the same
        // side: 0.25 s gives 16000. An echo of no delay, or of one as long as the sound, adds
        // nothing.
        int delay = 2 * (int)(seconds * RATE);
        if (delay <= 0 || delay >= mix.Length)
            return;
        // The first round reads samples that already hold their echo, so echoes repeat, each
        // weaker as long as the volume is below 1. In a loop the second round fills the start,
        // which the first left out, with what comes from the end.
        for (int round = 0; round < (loops ? 2 : 1); round++)
        {
            for (int i = round == 0 ? delay : 0; i < (round == 0 ? mix.Length : delay); i++)
            {
                int from = i - delay;
                mix[i] += volume * mix[(from < 0 ? from + mix.Length : from) ^ 1]; // it comes back from the other side
            }
        }
    }

    private static double Pitch(XElement e, string name)
    {
        // Numbers are tried first, so "440" is hertz and never a note.
        if (double.TryParse(name, CultureInfo.InvariantCulture, out double hertz))
        {
            return hertz is >= LOWEST and <= HIGHEST ? hertz
                : throw new ContentException(ContentProblem.At(e, $"'{name}' can't be heard; a tone has {LOWEST} to {HIGHEST} hertz"));
        }
        int digit = name.AsSpan().IndexOfAnyInRange('0', '9');
        // The octave is a single digit at the very end. The name before it must match s_names
        // exactly, so "c4" and "Bb4" are refused, and so is "C10".
        int step = digit > 0 && digit == name.Length - 1 ? Array.IndexOf(s_names, name[..digit]) : -1;
        if (step < 0)
            throw new ContentException(ContentProblem.At(e, $"'{name}' is no note; write C4, F#5 or a number of hertz"));
        // Half tones from A4, twelve to the octave. A4 gives 440; C5 gives 0 - 9 + 12 = 3 half
        // tones, about 523.25. From C0 at about 16 to B9 at about 15804, names stay within LOWEST
        // and HIGHEST, so they need no test.
        return 440 * Math.Pow(2, (step - 9 + 12 * (name[digit] - '0' - 4)) / 12.0);
    }

    private static double Number(XElement e, string name, double otherwise)
    {
        // The default isn't checked against the limits.
        if (e.Attribute(name) is not { } attribute)
            return otherwise;
        double number = Parse(attribute, attribute.Value);
        if (name == "volume" && number is < 0 or > LOUDEST)
            throw new ContentException(ContentProblem.At(attribute, $"The volume is {attribute.Value}; 1 is full, 0.5 half"));
        if (s_limits.TryGetValue(name, out var limit) && (number < limit.Least || number > limit.Most))
            throw new ContentException(ContentProblem.At(attribute, string.Create(CultureInfo.InvariantCulture, $"{name} is {attribute.Value}, but goes from {limit.Least} to {limit.Most}")));
        return number;
    }

    /// <summary>
    /// The style allows no thousands separators, so "0,5" is refused and not read as 5. Infinite
    /// values and NaN are refused too, since they would slip through later comparisons or spoil the
    /// mix.
    /// </summary>
    private static double Parse(XObject at, string text) => double.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out double value) && double.IsFinite(value)
        ? value
        : throw new ContentException(ContentProblem.At(at, $"'{text}' is no number{(text.Contains(',') ? "; write a point in place of the comma" : "")}"));

    /// <summary>
    /// Tanh keeps each sample between -1 and 1 however many tones add up, so the cast to short
    /// can't overflow. Loud parts are bent rather than cut: a sum of 1 becomes 0.76, or 24955.
    /// </summary>
    private static byte[] Wave(float[] mix, float volume)
        => SoundPacker.Pack(Array.ConvertAll(mix, sample => (short)(32767 * MathF.Tanh(sample * volume))), RATE);
}
