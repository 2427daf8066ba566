namespace Engine.ContentBuilder;

/// <summary>Finds what a bank says and no player would hear.</summary>
internal static class BankCheck
{
    private static readonly (string Name, string[] Values)[] s_values = [("bus", ["musics", "sound_design"]), ("pick", ["first", "random", "next"]), ("loop", ["yes", "no"])];

    private static readonly Dictionary<string, string[]> s_attributes = new()
    {
        ["Bank"] = ["name"],
        ["Event"] = ["path", "bus", "loop", "pick", "fade", "volume", "pitch", "range", "files"],
        ["Snapshot"] = ["path", "bus", "volume", "fade"],
        ["Layer"] = ["file", "volume", "pitch"],
    };

    public static IEnumerable<ContentProblem> Run(MarkupFile bank)
    {
        foreach (var e in bank.Root.DescendantsAndSelf())
        {
            if (!s_attributes.TryGetValue(e.Name.LocalName, out string[]? known))
                yield return ContentProblem.At(e, MarkupReader.Unknown($"A bank has no {e.Name}", e.Name.LocalName, s_attributes.Keys));
            else if (KnownNames.Find(e, known) is { } problem)
                yield return problem;
            if (e.Attribute("path") is { } path && !path.Value.StartsWith("event:/", StringComparison.Ordinal) && !path.Value.StartsWith("snapshot:/", StringComparison.Ordinal))
                yield return ContentProblem.At(path, $"A path begins with event:/ or snapshot:/, as event:/{path.Value.TrimStart('/')}");
            foreach (var (name, values) in s_values)
            {
                if (e.Attribute(name) is { } attribute && !values.Contains(attribute.Value))
                    yield return ContentProblem.At(attribute, MarkupReader.Unknown($"There is no {name} '{attribute.Value}'", attribute.Value, values));
            }
        }
    }

    /// <summary>Why a sound that isn't a recipe can't be played; null when it can.</summary>
    public static ContentProblem? FindBroken(SourceFile sound)
    {
        try
        {
            SoundClip.Read(sound.Bytes);
            return null;
        }
        catch (Exception e) when (e is InvalidDataException or FormatException or NotSupportedException or IOException or ArgumentException)
        {
            return new(sound.Shown, 1, 1, "The game can't play this; sounds are recipes, .wav or .ogg");
        }
    }
}
