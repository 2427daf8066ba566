namespace Corvane.ZEP.Core.Texts;

public enum Formatter
{
    French = 0,
    English = 1,
    Russian = 2,
    Spanish = 3,
    Portuguese = 4,
}

/// <summary>A language that the game speaks.</summary>
public sealed partial class SupportedLanguage
{
    /// <summary>Also the name of its column in the tables of texts.</summary>
    [Authored] public string Code { get; private set; } = "";

    /// <summary>What it calls itself.</summary>
    [Authored] public string Name { get; private set; } = "";

    [Authored] public Sprite? Flag { get; private set; }

    /// <summary>Such as "en-GB".</summary>
    [Authored] public string Culture { get; private set; } = "";

    [Authored] public Formatter Formatter { get; private set; }
}

/// <summary>The languages in the order in which players see them.</summary>
public sealed partial class SupportedLanguageList : DataAsset
{
    [Authored] private SupportedLanguage[] m_data = [];

    public IReadOnlyList<SupportedLanguage> Languages => m_data;

    public bool IsSupported(string code) => GetIndex(code) >= 0;

    /// <summary>-1 for an unknown language.</summary>
    public int GetIndex(string code) => Array.FindIndex(m_data, l => l.Code == code);

    /// <summary>What puts arguments into the language's texts.</summary>
    public i18nFormatProvider GetFormatter(string code)
    {
        var language = m_data.FirstOrDefault(l => l.Code == code);
        return language?.Formatter switch
        {
            Formatter.English => new EnglishFormatProvider(language.Culture),
            Formatter.Russian => new RussianFormatProvider(language.Culture),
            Formatter.Spanish or Formatter.Portuguese => new OneOrdinalFormatProvider(language.Culture),
            _ => new i18nFormatProvider(language?.Culture ?? ""),
        };
    }
}
