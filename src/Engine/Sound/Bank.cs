using System.Globalization;
using System.IO.Compression;
using System.Security.Cryptography;
using System.Text;
using System.Xml.Linq;

namespace Engine;

public enum BankState
{
    Loading,
    Loaded,
    Error,
}

/// <summary>A set of events with their sounds, packed into one file: the bank's text as "bank.xml" and the sounds beside it.</summary>
public sealed class Bank
{
    // In bytes. Shorter sounds are played by many at a time, and at once.
    internal const int LONG = 1 << 17;

    internal Bank(Func<Stream> open)
    {
        Reading = LoadQueue.RunBeside(() =>
        {
            try
            {
                using var data = open();
                Read(data);
                State = BankState.Loaded;
            }
            catch (Exception e) when (e is InvalidDataException or System.Xml.XmlException or FormatException or NotSupportedException or IOException
                or ObjectDisposedException) // the archive was closed first
            {
                Error = e.Message;
                State = BankState.Error;
            }
        });
    }

    public string Name { get; private set; } = "";

    public BankState State { get; private set; }

    /// <summary>Why it could not be loaded.</summary>
    public string? Error { get; private set; }

    internal Task Reading { get; }

    /// <summary>The sound system has taken over its events.</summary>
    internal bool Known { get; set; }

    internal List<EventDefinition> Events { get; } = [];

    /// <summary>An event's id in braces, as assets hold it; the same for the same path everywhere.</summary>
    public static string IdOf(string path) => new Guid(MD5.HashData(Encoding.UTF8.GetBytes(path))).ToString("B");

    private void Read(Stream data)
    {
        using var zip = new ZipArchive(data);
        XElement root;
        using (var text = (zip.GetEntry("bank.xml") ?? throw new InvalidDataException("It holds no bank.xml.")).Open())
            root = XElement.Load(text);
        Name = (string?)root.Attribute("name") ?? "";
        var sounds = new Dictionary<string, SoundClip>();
        foreach (var element in root.Elements())
            Events.Add(ReadEvent(element, Sound));

        SoundClip Sound(string name)
        {
            if (sounds.TryGetValue(name, out var sound))
                return sound;
            var entry = zip.GetEntry(name) ?? throw new InvalidDataException($"The sound {name} is missing.");
            if (entry.Length > LONG && data is FilePart file && FilePart.Find(entry, data) is var (start, length))
                return sounds[name] = SoundClip.Read(file.Part(start, length));
            using var stream = entry.Open();
            byte[] content = new byte[entry.Length];
            stream.ReadExactly(content);
            return sounds[name] = SoundClip.Read(content);
        }
    }

    private static EventDefinition ReadEvent(XElement e, Func<string, SoundClip> sound)
    {
        string path = (string?)e.Attribute("path") ?? throw new InvalidDataException($"A {e.Name} has no path.");
        var parameters = new List<string>();
        var layers = new List<LayerDefinition>();
        if (e.Attribute("files") is { } files)
            layers.Add(new([.. files.Value.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(sound)], Level(e, "volume", 1), Level(e, "pitch", 1)));
        foreach (var layer in e.Elements("Layer"))
            layers.Add(new([sound(layer.Attribute("file")!.Value)], Level(layer, "volume", 1), Level(layer, "pitch", 1)));
        var range = e.Attribute("range")?.Value.Split(' ').Select(Number).ToArray();
        return new()
        {
            Path = path,
            IsSnapshot = e.Name == "Snapshot",
            Bus = (string?)e.Attribute("bus") ?? "",
            Loops = (string?)e.Attribute("loop") == "yes",
            Picks = (string?)e.Attribute("pick") ?? "first",
            Fade = Number((string?)e.Attribute("fade") ?? "0.3"),
            BusVolume = e.Name == "Snapshot" ? Number((string?)e.Attribute("volume") ?? "1") : 1,
            Range = range is { Length: 2 } ? (range[0], range[1]) : null,
            Layers = [.. layers],
            Parameters = [.. parameters],
        };

        // "0.8", or a parameter's name and a curve.
        Level Level(XElement of, string name, float otherwise)
        {
            if (of.Attribute(name)?.Value is not { } text || e.Name == "Snapshot")
                return new(otherwise);
            var words = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            if (words.Length == 1)
                return new(Number(words[0]));
            int index = parameters.IndexOf(words[0]);
            if (index < 0)
            {
                index = parameters.Count;
                parameters.Add(words[0]);
            }
            return new(1, index, new Curve([.. words.Skip(1).Select(Key)]));
        }

        static CurveKey Key(string text)
        {
            int colon = text.IndexOf(':');
            return new(Number(text[..colon]), Number(text[(colon + 1)..]));
        }

        static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
    }
}

/// <summary>A volume or pitch: a number, or a curve over one of the event's parameters.</summary>
internal readonly record struct Level(float Value, int Parameter = -1, Curve? Curve = null)
{
    internal float At(float[] parameters) => Curve == null ? Value : Curve.At(parameters[Parameter]);
}

/// <summary>Sounds that play together with the event's others; of several files one is chosen at each start.</summary>
internal sealed record LayerDefinition(SoundClip[] Sounds, Level Volume, Level Pitch);

/// <summary>An event or a snapshot as its bank describes it.</summary>
internal sealed class EventDefinition
{
    internal required string Path { get; init; }
    internal bool IsSnapshot { get; init; }
    internal required string Bus { get; init; }
    internal bool Loops { get; init; }
    internal required string Picks { get; init; }
    internal float Fade { get; init; }

    /// <summary>What a snapshot makes of its bus.</summary>
    internal float BusVolume { get; init; }

    /// <summary>Distances from which the sound fades and beyond which it is silent; null for sounds without a place.</summary>
    internal (float Near, float Far)? Range { get; init; }
    internal required LayerDefinition[] Layers { get; init; }
    internal required string[] Parameters { get; init; }

    /// <summary>The next file of an event that plays its files in turn.</summary>
    internal int Turn { get; set; }
}
