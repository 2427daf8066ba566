namespace Corvane.ZEP.Core.Texts;

/// <summary>
/// Puts arguments into texts. "{0:?no cards|one card|# cards}" chooses by number, "{0:~#st|#nd}" by position; "#" is the number.
/// Dates take patterns: "{0:d MMMM}". These are the rules of French; other languages have their own.
/// </summary>
public class i18nFormatProvider(string culture) : IFormatProvider, ICustomFormatter
{
    private readonly CultureInfo m_culture = CultureInfo.CreateSpecificCulture(culture);

    public object GetFormat(Type? formatType) => this;

    public string Format(string? format, object? arg, IFormatProvider? formatProvider)
    {
        if (arg is DateTime date)
            return date.ToString(format, m_culture);
        string text = Convert.ToString(arg, m_culture) ?? "";
        if (format == null)
            return text;
        var rule = format.AsSpan();
        int end = rule.IndexOf(':');
        if (end >= 0)
            rule = rule[..end];
        if (rule.Count('?') == 1)
            return Choose(rule[(rule.IndexOf('?') + 1)..], text, isPosition: false);
        if (rule.Count('~') == 1)
            return Choose(rule[(rule.IndexOf('~') + 1)..], text, isPosition: true);
        return text;
    }

    /// <summary>Which of so many forms goes with a number.</summary>
    protected virtual int FormOfNumber(long n, int forms)
    {
        if (forms <= 2)
            return n <= 1 ? 0 : 1;
        return n < 1 ? 0 : n == 1 ? 1 : 2;
    }

    /// <summary>Which of so many forms goes with a place in a row.</summary>
    protected virtual int FormOfPosition(long n, int forms) => n == 1 ? 0 : 1;

    private string Choose(ReadOnlySpan<char> forms, string argument, bool isPosition)
    {
        if (!long.TryParse(argument, NumberStyles.AllowLeadingSign, m_culture, out long n))
            throw new FormatException($"'{argument}' is no whole number.");
        int count = forms.Count('|') + 1;
        int chosen = isPosition ? FormOfPosition(n, count) : FormOfNumber(n, count);
        for (chosen = Math.Min(chosen, count - 1); chosen > 0; chosen--)
            forms = forms[(forms.IndexOf('|') + 1)..];
        int end = forms.IndexOf('|');
        return (end < 0 ? forms : forms[..end]).ToString().Replace("#", argument, StringComparison.Ordinal);
    }
}

/// <summary>1st, 2nd, 3rd, 4th.</summary>
public sealed class EnglishFormatProvider(string culture) : i18nFormatProvider(culture)
{
    protected override int FormOfPosition(long n, int forms)
    {
        if (forms < 4 || n < 1)
            return 0;
        return n % 100 is >= 11 and <= 13 || n % 10 is 0 or > 3 ? 3 : (int)(n % 10) - 1;
    }
}

/// <summary>None, then as with 1, as with 2 to 4, as with 5; one form for positions.</summary>
public sealed class RussianFormatProvider(string culture) : i18nFormatProvider(culture)
{
    protected override int FormOfNumber(long n, int forms)
    {
        if (forms < 4 || n < 1)
            return 0;
        if (n % 100 is >= 11 and <= 14)
            return 3;
        return (n % 10) switch
        {
            1 => 1,
            2 or 3 or 4 => 2,
            _ => 3,
        };
    }

    protected override int FormOfPosition(long n, int forms) => 0;
}

/// <summary>Spanish and Portuguese: one form for positions.</summary>
public sealed class OneOrdinalFormatProvider(string culture) : i18nFormatProvider(culture)
{
    protected override int FormOfPosition(long n, int forms) => 0;
}
