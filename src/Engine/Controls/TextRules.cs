using System.Globalization;
using System.Text;

namespace Engine;

/// <summary>What a text field is for; it decides which characters it takes and whether they are shown.</summary>
public enum ContentType
{
    Standard = 0,
    Autocorrected = 1,
    IntegerNumber = 2,
    DecimalNumber = 3,
    Alphanumeric = 4,
    Name = 5,
    EmailAddress = 6,
    Password = 7,
    Pin = 8,
    Custom = 9,
}

public enum LineType
{
    SingleLine = 0,

    /// <summary>Wraps; the return key submits.</summary>
    MultiLineSubmit = 1,
    MultiLineNewline = 2,
}

/// <summary>Which characters a kind of field takes, and how a text is divided into what a person sees as one character or word.</summary>
internal static class TextRules
{
    /// <summary>The character to insert, which may be another one; 0 refuses.</summary>
    internal static char Take(ContentType kind, string text, int at, char c) => kind switch
    {
        ContentType.IntegerNumber => char.IsAsciiDigit(c) || (c == '-' && at == 0 && !text.StartsWith('-')) ? c : '\0',
        ContentType.DecimalNumber => char.IsAsciiDigit(c) || (c == '-' && at == 0 && !text.StartsWith('-')) ? c
            : c is '.' or ',' && !text.Contains('.') ? '.' : '\0',
        ContentType.Pin => char.IsAsciiDigit(c) ? c : '\0',
        ContentType.Alphanumeric => char.IsAsciiLetterOrDigit(c) ? c : '\0',
        ContentType.Name => TakeName(text, at, c),
        ContentType.EmailAddress => char.IsAsciiLetterOrDigit(c) || (c == '@' && !text.Contains('@')) || "!#$%&'*+-/=?^_`{|}~.".Contains(c) ? c : '\0',
        _ => c,
    };

    /// <summary>Each word of a name begins with a capital; single blanks and apostrophes stand between them.</summary>
    private static char TakeName(string text, int at, char c)
    {
        char before = at > 0 ? text[at - 1] : ' ';
        if (char.IsLetter(c))
            return before is ' ' or '-' ? char.ToUpper(c, CultureInfo.CurrentCulture) : c;
        return c is ' ' or '\'' or '-' && char.IsLetter(before) ? c : '\0';
    }

    /// <summary>Halves of surrogate pairs show nothing and break what reads them, so they go.</summary>
    internal static string WithoutHalves(string text)
    {
        if (!text.AsSpan().ContainsAnyInRange('\uD800', '\uDFFF'))
            return text;
        var whole = new StringBuilder(text.Length);
        foreach (var rune in text.EnumerateRunes())
        {
            if (rune != Rune.ReplacementChar)
                whole.Append(rune.ToString());
        }
        return whole.ToString();
    }

    /// <summary>The place after the character that begins here, with all that belongs to it.</summary>
    internal static int Next(string text, int at)
        => at >= text.Length ? text.Length : at + Math.Max(1, StringInfo.GetNextTextElementLength(text.AsSpan(at, Math.Min(64, text.Length - at))));

    internal static int Previous(string text, int at)
    {
        if (at <= 0)
            return 0;
        int start = Math.Max(0, at - 64); // no character is longer
        while (start > 0 && char.IsLowSurrogate(text[start]))
            start--;
        int last = start;
        for (int next = start; next < at; next = Next(text, next))
            last = next;
        return last;
    }

    /// <summary>The place itself, or the end of the character that it would divide.</summary>
    internal static int Whole(string text, int at) => at <= 0 ? 0 : Next(text, Previous(text, Math.Min(at, text.Length)));

    internal static int NextWord(string text, int at)
    {
        while (at < text.Length && IsOfWord(text[at]))
            at++;
        while (at < text.Length && !IsOfWord(text[at]))
            at++;
        return at;
    }

    internal static int PreviousWord(string text, int at)
    {
        while (at > 0 && !IsOfWord(text[at - 1]))
            at--;
        while (at > 0 && IsOfWord(text[at - 1]))
            at--;
        return at;
    }

    internal static bool IsOfWord(char c) => char.IsLetterOrDigit(c) || char.IsSurrogate(c) || c is '_' or '\'';
}
