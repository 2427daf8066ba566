using System.Globalization;
using System.Text.Json;
using Corvane.Files;

namespace Engine;

/// <summary>Small values by key that outlive the run: whole numbers, numbers and texts.</summary>
public static class Prefs
{
    private const string FILE = "preferences.json";

    private const int FIRST_PAUSE = 1000;

    private static Dictionary<string, object>? s_values;
    private static bool s_changed;

    /// <summary>When what couldn't be written is tried again, in milliseconds, and how long after that.</summary>
    private static long s_next = long.MaxValue, s_pause = FIRST_PAUSE;

    private static Dictionary<string, object> Values => s_values ??= UserFolder.Read(FILE, ReadValues) ?? [];

    /// <summary>
    /// False when there are some that can't be read. Whoever went on without them would replace them with the first save, and a guest's login,
    /// which stands nowhere else, would be gone.
    /// </summary>
    public static bool TryRead()
    {
        s_values = UserFolder.Read(FILE, ReadValues);
        return s_values != null || !UserFolder.Has(FILE);
    }

    public static int Int(string key, int otherwise = 0) => Values.GetValueOrDefault(key) is int i ? i : otherwise;

    public static float Float(string key, float otherwise = 0) => Values.GetValueOrDefault(key) is float f ? f : otherwise;

    public static string Text(string key, string otherwise = "") => Values.GetValueOrDefault(key) as string ?? otherwise;

    public static bool Has(string key) => Values.ContainsKey(key);

    public static void Set(string key, int value) => Put(key, value);

    public static void Set(string key, float value) => Put(key, value);

    public static void Set(string key, string value) => Put(key, value);

    public static void Delete(string key) => s_changed |= Values.Remove(key);

    public static void DeleteAll()
    {
        s_changed |= Values.Count > 0;
        Values.Clear();
    }

    /// <summary>Writes what has changed. False for a failure, which is logged; the values stay, and it is tried again by and by.</summary>
    public static bool Save() => Save(TimeSpan.Zero);

    /// <summary>Another program may have been looking at the new file, for which no frame waits.</summary>
    internal static void Step()
    {
        if (Environment.TickCount64 >= s_next)
            Save();
    }

    /// <summary>The last chance for what couldn't be written.</summary>
    internal static void Close()
    {
        if (s_next != long.MaxValue)
            Save(PatientFile.Patience);
    }

    /// <summary>Forgets what is not saved and reads the file again when next asked.</summary>
    internal static void Reset()
    {
        s_values = null;
        s_changed = false;
        s_next = long.MaxValue;
    }

    private static bool Save(TimeSpan patience)
    {
        if (!s_changed)
            return true;
        try
        {
            UserFolder.Replace(FILE, WriteValues(Values), patience);
            s_changed = false;
            (s_next, s_pause) = (long.MaxValue, FIRST_PAUSE);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            if (patience == TimeSpan.Zero && PatientFile.IsHeld(e))
                EngineLog.Warning($"The preferences can't be saved yet: {e.Message}");
            else
                EngineLog.Error("The preferences can't be saved", e);
            s_next = Environment.TickCount64 + s_pause;
            s_pause *= 2;
        }
        return !s_changed;
    }

    private static void Put(string key, object value)
    {
        if (Values.TryGetValue(key, out var old) && old.Equals(value))
            return;
        Values[key] = value;
        s_changed = true;
    }

    // A whole number is written without a point and a number always with one, so that each comes back as what it was.
    private static byte[] WriteValues(Dictionary<string, object> values)
    {
        using var text = new MemoryStream();
        using (var writer = new Utf8JsonWriter(text, new JsonWriterOptions { Indented = true }))
        {
            writer.WriteStartObject();
            foreach (var (key, value) in values.OrderBy(v => v.Key, StringComparer.Ordinal))
            {
                writer.WritePropertyName(key);
                switch (value)
                {
                    case int i:
                        writer.WriteNumberValue(i);
                        break;
                    case float f:
                        writer.WriteRawValue(WithPoint(float.IsFinite(f) ? f : 0));
                        break;
                    default:
                        writer.WriteStringValue((string)value);
                        break;
                }
            }
            writer.WriteEndObject();
        }
        return text.ToArray();
    }

    private static string WithPoint(float f)
    {
        string text = f.ToString("R", CultureInfo.InvariantCulture);
        return IsWhole(text) ? text + ".0" : text;
    }

    private static bool IsWhole(string number) => !number.AsSpan().ContainsAny('.', 'E');

    private static Dictionary<string, object>? ReadValues(Stream file)
    {
        using var json = JsonDocument.Parse(file);
        var values = new Dictionary<string, object>();
        foreach (var entry in json.RootElement.EnumerateObject())
        {
            values[entry.Name] = entry.Value.ValueKind switch
            {
                JsonValueKind.String => entry.Value.GetString()!,
                JsonValueKind.Number when IsWhole(entry.Value.GetRawText()) => entry.Value.GetInt32(),
                JsonValueKind.Number => entry.Value.GetSingle(),
                _ => throw new FormatException($"{entry.Name} is neither a number nor a text."),
            };
        }
        return values;
    }
}
