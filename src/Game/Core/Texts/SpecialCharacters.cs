/*
 * Turns line breaks and non-breaking spaces into visible marks and back with plain replacements;
 * LanguageData passes each text through Deserialize before storing it.
 */
namespace Corvane.ZEP.Core.Texts;

/// <summary>Characters that tables can't hold or nobody would see there, and how they are written instead.</summary>
public static class SpecialCharacters
{
    public const string BREAK_LINE = "\n";
    public const string SERIALIZED_BREAK_LINE = "\\n";
    public const string PRETTY_BREAK_LINE = "\r\n";
    public const string SERIALIZED_PRETTY_BREAK_LINE = "|_";
    public const string NON_BREAKABLE_SPACE = "\u00A0";
    public const string SERIALIZED_NON_BREAKABLE_SPACE = "\\_";

    /// <summary>
    /// Drops carriage returns, so a "\r\n" is written like a bare "\n" and reads back as one. Null
    /// becomes an empty text.
    /// </summary>
    public static string Serialized(string? text)
        => (text ?? "").Replace(BREAK_LINE, SERIALIZED_BREAK_LINE, StringComparison.Ordinal)
            .Replace(NON_BREAKABLE_SPACE, SERIALIZED_NON_BREAKABLE_SPACE, StringComparison.Ordinal)
            .Replace("\r", "", StringComparison.Ordinal);

    /// <summary>
    /// The marks have no escape of their own: a backslash followed by n always becomes a line
    /// break.
    /// </summary>
    public static string Deserialize(string text)
        => text.Replace(SERIALIZED_BREAK_LINE, BREAK_LINE, StringComparison.Ordinal)
            .Replace(SERIALIZED_PRETTY_BREAK_LINE, PRETTY_BREAK_LINE, StringComparison.Ordinal)
            .Replace(SERIALIZED_NON_BREAKABLE_SPACE, NON_BREAKABLE_SPACE, StringComparison.Ordinal);
}
