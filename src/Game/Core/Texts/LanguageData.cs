namespace Corvane.ZEP.Core.Texts;

/// <summary>The texts of a language: those of the start, or all others.</summary>
public sealed class LanguageData
{
    private readonly Dictionary<string, string> m_texts = new(StringComparer.Ordinal);

    /// <param name="language">The language of the texts.</param>
    /// <param name="table">A line for each text: its key, a tab and the text with its special characters written out.</param>
    public LanguageData(SupportedLanguage language, string table)
    {
        Code = language.Code;
        Culture = CultureInfo.CreateSpecificCulture(language.Culture);
        foreach (var line in table.AsSpan().EnumerateLines())
        {
            int tab = line.IndexOf('\t');
            if (tab > 0)
                SetEntryText(line[..tab].ToString(), line[(tab + 1)..].ToString());
        }
    }

    public string Code { get; }

    /// <summary>Formats dates, and tells servers the language.</summary>
    public CultureInfo Culture { get; }

    public bool ContainsKey(string key) => m_texts.ContainsKey(key);

    /// <summary>A missing text shows its key, so that it is noticed.</summary>
    public string GetText(string key, bool logIfEmpty)
    {
        if (m_texts.TryGetValue(key, out string? text))
            return text;
        if (logIfEmpty)
            EngineLog.Error($"Unknown text for key={key}");
        return $"<{key}>";
    }

    public void SetEntryText(string key, string value) => m_texts[key] = SpecialCharacters.Deserialize(value);
}
