using System.Text;

namespace Corvane.ZEP.Core;

/// <summary>Searching in texts and writing numbers for players.</summary>
public static class StringUtility
{
    private static readonly NumberFormatInfo s_separated = new() { NumberGroupSeparator = " " };

    /// <summary>Each word begins with a capital; the rest is small.</summary>
    public static string ToTitleCase(this string value)
        => string.Create(value.Length, value, static (title, value) =>
        {
            for (int i = 0; i < title.Length; i++)
                title[i] = i == 0 || char.IsWhiteSpace(value[i - 1]) ? char.ToUpper(value[i], CultureInfo.CurrentCulture) : char.ToLower(value[i], CultureInfo.CurrentCulture);
        });

    /// <summary>Nothing is found everywhere.</summary>
    public static bool ContainsIgnoreCase(this string s, string? searched)
        => string.IsNullOrEmpty(searched) || s.Contains(searched, StringComparison.OrdinalIgnoreCase);

    /// <summary>Whether all words are somewhere in the text, whatever their case and accents.</summary>
    public static bool FuzzySearch(this string s, string searched)
    {
        foreach (var word in searched.AsSpan().Split(' '))
        {
            if (!ContainsIgnoreCaseAndAccent(s, searched[word]))
                return false;
        }
        return true;
    }

    public static bool ContainsIgnoreCaseAndAccent(this string text, string other)
        => CultureInfo.InvariantCulture.CompareInfo.IndexOf(text, other, CompareOptions.IgnoreCase | CompareOptions.IgnoreNonSpace) >= 0;

    /// <summary>Without the quotation marks around it, if it has both.</summary>
    public static string RemoveQuote(this string s) => s.Length >= 2 && s[0] == '"' && s[^1] == '"' ? s[1..^1] : s;

    public static string RemoveAccents(this string input)
    {
        var plain = new StringBuilder(input.Length);
        foreach (char c in input.Normalize(NormalizationForm.FormD))
        {
            if (CharUnicodeInfo.GetUnicodeCategory(c) != UnicodeCategory.NonSpacingMark)
                plain.Append(c);
        }
        return plain.ToString();
    }

    public static int CommonPrefixLength(string word1, string word2) => word1.AsSpan().CommonPrefixLength(word2);

    /// <summary>12 450 for 12450.</summary>
    public static string ToStringWithSeparators(this uint number) => number.ToString("#,0", s_separated);

    /// <summary>With a plus before what is more than nothing.</summary>
    public static string ToStringSigned(this int number) => number.ToString("+0;-0;0", CultureInfo.InvariantCulture);
}
