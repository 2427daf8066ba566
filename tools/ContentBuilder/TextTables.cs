using System.Text;
using System.Text.RegularExpressions;

namespace Engine.ContentBuilder;

/// <summary>
/// Turns the tables of texts into one list of texts a language. A table has a row for each key and a column for each language; what
/// nobody has translated yet is shown in English.
/// </summary>
internal sealed partial class TextTables(Action<ContentProblem> report)
{
    /// <summary>The language that has every text.</summary>
    public const string BASE = "EN";

    private const string KEY = "key", BOOT = "boot.tsv", RUSSIAN = "RU";
    private const string BOLD = "<b>";

    // Shorter texts are alike by chance.
    private const int LONG = 25, FEW = 12;

    /// <summary>Letters and small words by which languages with the same alphabet show themselves.</summary>
    private static readonly Dictionary<string, HashSet<string>> s_marks = new()
    {
        ["FR"] = [.. ("le la les un une de des du ton ta tes et dans avec quand il elle est pas ne que en tu te se au aux ce cette ces qui sur"
            + " sont plus leur chaque pour par on son sa è ê ë î œ ç à â ù ' \\_").Split(' ')],
        ["ES"] = [.. "el la los las un una de del tu tus te se y en con cuando no es al que su sus más uno cada por para lo a ha o e ¿ ¡ ñ á í ó ú".Split(' ')],
        ["BR"] = [.. "o a os as um uma de do da dos das seu sua seus e em com quando é não no na ao que mais você cada por para se foi ã õ ç á í ó ú ê â à".Split(' ')],
    };

    /// <summary>The numbers that a text may have as words, in every language.</summary>
    private static readonly Dictionary<string, string[]> s_numbers = new()
    {
        ["2"] = "two both twice pair deux double два две двух двум двумя двое оба обе обоих дважды dos ambos ambas doble dois duas dobro".Split(' '),
        ["3"] = "three trois три трёх трем трём тремя трое трижды tres três triple triplo".Split(' '),
        ["4"] = "four quatre четыре четырёх четырём cuatro quatro".Split(' '),
        ["5"] = "five cinq пять пяти cinco".Split(' '),
    };

    private static readonly UTF8Encoding s_strict = new(false, throwOnInvalidBytes: true);

    private readonly Dictionary<string, string> m_places = new(StringComparer.Ordinal);
    private readonly Dictionary<string, Row> m_rows = new(StringComparer.Ordinal);
    private readonly Dictionary<string, Row> m_translations = new(StringComparer.Ordinal);
    private readonly HashSet<string> m_doubted = new(StringComparer.Ordinal);
    private readonly SortedDictionary<string, List<(string Key, string Place)>> m_missing = new(StringComparer.Ordinal);

    /// <summary>A language's texts as the game reads them, once for the start and once for all else.</summary>
    public Dictionary<(string Language, bool IsBoot), StringBuilder> Texts { get; } = [];

    /// <summary>One line about all that languages lack; null when they lack nothing.</summary>
    public string? Note => m_missing.Count == 0 ? null
        : $"Texts that are still shown in English: {string.Join(", ", m_missing.Select(static m => $"{m.Value.Count} in {m.Key}"))};"
            + " see artifacts/content/missing-texts.txt.";

    public string MissingKeys => string.Concat(m_missing.SelectMany(m => m.Value.Select(t => $"{m.Key}\t{t.Key}\t{t.Place}\n")));

    public IReadOnlyCollection<string> Languages => [.. Texts.Keys.Select(t => t.Language).Distinct()];

    /// <summary>False when rows couldn't be read, so that keys may only seem to be missing.</summary>
    public bool IsWhole { get; private set; } = true;

    /// <summary>Those that the game can be set to; null for a trial without a list of them.</summary>
    public IReadOnlyCollection<string>? Supported { get; init; }

    /// <summary>Those that have four forms by number, as Russian.</summary>
    public IReadOnlyCollection<string> FourForms { get; init; } = [];

    public IReadOnlyCollection<string> Keys => m_rows.Keys;

    /// <summary>Tells of a row what may be meant as it stands; of each row only the first, since one mistake makes others seem likely.</summary>
    public void Doubt(string key, string text) => Doubt(m_rows[key], 0, text);

    private void Doubt(Row row, int column, string text)
    {
        if (m_doubted.Add(row.Cells[0]))
            report(row.At(column, text) with { IsDoubt = true });
    }

    public void Report(string key, string text) => report(m_rows[key].At(0, text));

    /// <summary>Whether a text seems wrong by itself, so that nothing follows from it.</summary>
    public bool IsDoubted(string key) => m_doubted.Contains(key);

    /// <summary>Whether a key has its row.</summary>
    public bool Has(string key) => m_places.ContainsKey(key);

    /// <summary>The table with others of a kind, such as all names of cards; null when there is none yet.</summary>
    public string? FindTable(string key)
    {
        string kind = key[..(key.LastIndexOf('_') + 1)];
        return kind.Length > 1 ? m_rows.FirstOrDefault(r => r.Key.StartsWith(kind, StringComparison.Ordinal)).Value?.File : null;
    }

    /// <summary>Null where nobody has translated it, or nobody can have.</summary>
    public string? Find(string key, string language)
    {
        if (!m_rows.TryGetValue(key, out var row))
            return null;
        int at = Array.IndexOf(row.Columns, language);
        return at > 0 && at < row.Cells.Length && row.Cells[at].Length > 0 ? row.Cells[at] : null;
    }

    /// <summary>Lets somebody look at a text in each language.</summary>
    /// <param name="findFault">Gets language and text, and gives what is wrong with it, or null.</param>
    /// <param name="isGuessed">Whether that may be meant so.</param>
    public void Check(string key, Func<string, string, string?> findFault, bool isGuessed = false)
    {
        if (!m_rows.TryGetValue(key, out var row))
            return;
        var told = Enumerable.Range(1, Math.Min(row.Cells.Length, row.Columns.Length) - 1).Where(i => row.Cells[i].Length > 0)
            .Select(i => (Column: i, Fault: findFault(row.Columns[i], row.Cells[i]))).ToList();
        // What is wrong everywhere has one cause.
        if (told.Count > 1 && told[0].Fault is { } common && told.TrueForAll(t => t.Fault == common))
            Tell(told[0].Column, $"{key} {common}, in every language");
        else
        {
            foreach (var (column, fault) in told.Where(static t => t.Fault != null))
                Tell(column, $"{key} {fault}, in {row.Columns[column]}");
        }

        void Tell(int column, string text)
        {
            if (isGuessed)
                Doubt(row, column, text);
            else
                report(row.At(column, text));
        }
    }

    /// <param name="table">The file.</param>
    /// <param name="nameKey">Turns what stands in the column of keys into a key.</param>
    public void Read(SourceFile table, Func<string, string>? nameKey = null)
    {
        bool isBoot = Path.GetFileName(table.Path) == BOOT;
        if (Decode(table) is not { } text)
            return;
        string[] lines = text.Split('\n');
        string[] columns = lines[0].TrimEnd('\r').Split('\t');
        int english = Array.IndexOf(columns, BASE);
        if (columns[0] != KEY || english < 1 || columns.Distinct().Count() != columns.Length)
        {
            IsWhole = false;
            report(new(table.Shown, 1, 1, $"The first line names the columns: {KEY}, {BASE} and the other languages, with tabs between"));
            return;
        }
        if (columns.Skip(1).FirstOrDefault(c => Supported?.Contains(c) == false) is { } unknown)
        {
            IsWhole = false;
            int column = columns.TakeWhile(c => c != unknown).Sum(static c => c.Length + 1) + 1;
            report(new(table.Shown, 1, column,
                $"There is no language {unknown}; builtin/i18n/SupportedLanguageList.xml has {string.Join(", ", Supported!)}"));
            return;
        }
        for (int i = 1; i < lines.Length; i++)
        {
            string line = lines[i].TrimEnd('\r');
            if (line.Length == 0)
                continue;
            if (line.LastIndexOf('\t') + 1 is var last && line.AsSpan(last) is ['"', ..] && line.AsSpan(last).Count('"') % 2 == 1)
            {
                IsWhole = false;
                report(new(table.Shown, i + 1, last + 1, "This text goes on in another line; write \\n for a line break"));
                while (++i < lines.Length && lines[i].Count(static c => c == '"') % 2 == 0)
                    continue;
                continue;
            }
            string[] cells = [.. line.Split('\t').Select(Unquote)];
            string written = cells[0];
            cells[0] = nameKey?.Invoke(written) ?? written;
            ReadRow(table.Shown, i + 1, cells, columns, english, isBoot, written);
        }
    }

    /// <summary>Spreadsheets like to store tables as their system always has; players would read question marks.</summary>
    private string? Decode(SourceFile table)
    {
        int wrong = 0;
        if (table.Bytes is not ([0xFF, 0xFE, ..] or [0xFE, 0xFF, ..]))
        {
            try
            {
                return s_strict.GetString(table.Bytes).TrimStart('\uFEFF');
            }
            catch (DecoderFallbackException e)
            {
                wrong = e.Index;
            }
        }
        IsWhole = false;
        int line = table.Bytes.AsSpan(0, wrong).Count((byte)'\n') + 1;
        report(new(table.Shown, line, 1, "These letters aren't UTF-8; store the table in that encoding, as text with tabs"));
        return null;
    }

    /// <summary>Some spreadsheets put a cell that holds quotes into quotes, and double its own.</summary>
    private static string Unquote(string cell)
        => cell is ['"', .. var inner, '"'] && !inner.Replace("\"\"", "").Contains('"') ? inner.Replace("\"\"", "\"") : cell;

    private void ReadRow(string file, int line, string[] cells, string[] columns, int english, bool isBoot, string written)
    {
        string key = cells[0];
        var row = new Row(file, line, cells, columns);
        string id = isBoot ? $"{BOOT}:{key}" : key;
        if (cells.Length > columns.Length)
        {
            int empty = Array.IndexOf(cells, "");
            Report(empty > 0 ? empty : columns.Length,
                $"{key} has more texts than there are languages{(empty < 0 ? "" : "; here is a tab too many")}");
        }
        else if (key.Length == 0 || key.Any(char.IsWhiteSpace))
            Report(0, $"A row begins with its key and a tab, and '{key}' isn't a key");
        else if (!m_places.TryAdd(id, $"{file}({line})"))
            Report(0, $"{written} has a text already in {m_places[id]}{(written != key ? "; number them one after the other" : "")}");
        else if (cells.Length <= english || cells[english].Length == 0)
            Report(0, $"{key} has no text in {BASE}");
        else if (ArgumentsOf(cells[english]) is not { } arguments)
            Report(english, $"{key} has a broken placeholder in {BASE}; a brace that is meant as such is written twice");
        else if (cells.Length > english + 1 && cells.Length > 2 && cells.Length < columns.Length)
        {
            var lost = FindLost(cells, columns);
            Report(Array.IndexOf(columns, lost[0]),
                $"{key} has {cells.Length - 1} texts for {columns.Length - 1} languages, and lacks {string.Join(" or ", lost)};"
                + " a language without a text still has its tab");
        }
        else if (FindMisplaced(cells, columns) is { } misplaced)
            Report(misplaced.Column, $"{key} {misplaced.Fault}");
        else if (FindForgotten(cells, columns, english) is { } forgotten)
            Report(english, $"{key} lacks {forgotten}}} in {BASE}, and all other languages have it");
        else
        {
            m_rows[id] = row;
            var doubt = FindSwapped(cells, columns) ?? FindUntranslated(cells, columns, english) ?? FindSlip(cells, columns)
                ?? FindCopied(row, english) ?? FindOtherNumber(cells, columns, english);
            if (doubt is var (odd, fault))
                Doubt(row, odd, $"{key} {fault}");
            // A language that the table lacks is one that nobody has begun to translate.
            string[] languages = [.. columns, .. Supported?.Except(columns) ?? []];
            for (int i = 1; i < languages.Length; i++)
                AddText(i, languages[i], arguments);
            // Once, since the English text may be the wrong one.
            var known = NumbersIn(cells[english]);
            int strange = Array.FindIndex(cells, 1, c => ArgumentsOf(c) <= arguments && !NumbersIn(c).IsSubsetOf(known));
            if (strange > 0)
            {
                Report(strange, $"{key} has {NumbersIn(cells[strange]).Except(known).First()}}} in {columns[strange]}, but not in {BASE};"
                    + " one of them is wrong");
            }
        }

        void AddText(int column, string language, int arguments)
        {
            string text = column < cells.Length ? cells[column] : "";
            if (text.Length == 0)
            {
                if (!m_missing.TryGetValue(language, out var missing))
                    m_missing[language] = missing = [];
                missing.Add((key, $"{file}({line})"));
                text = FourForms.Contains(language) ? EnglishForms().Replace(cells[english], "$1$2$2}") : cells[english];
            }
            else if (ArgumentsOf(text) is not { } used)
                Report(column, $"{key} has a broken placeholder in {language}");
            else if (used > arguments)
                Report(column, $"{key} has {{{used - 1}}} in {language}, but not in {BASE}, so nothing fills it");
            else if (FindOpen(text) is { } tag)
                Report(column, $"{key} has <{tag}> and </{tag}> not equally often in {language}");
            else if (FindShown(key, text, language) is { } fault)
                Report(column, $"{key} {fault}, in {language}");
            else if (key.StartsWith("CARD_DESC_", StringComparison.Ordinal)
                && Regex.Count(cells[english], BOLD) is var bold && Regex.Count(text, BOLD) < bold)
            {
                Doubt(row, column, $"{key} has fewer bold words in {language} than in {BASE},"
                    + $" where there {(bold == 1 ? "is one" : $"are {bold}")}");
            }
            if (!Texts.TryGetValue((language, isBoot), out var texts))
                Texts[(language, isBoot)] = texts = new();
            texts.Append(key).Append('\t').Append(text).Append('\n');
        }

        void Report(int column, string message)
        {
            IsWhole = false;
            report(row.At(column, message));
        }
    }

    /// <summary>The languages of which one was left out with its tab, so that all behind it stand in a wrong column.</summary>
    private static List<string> FindLost(string[] cells, string[] columns)
    {
        int russian = Array.IndexOf(columns, RUSSIAN), cyrillic = Array.FindIndex(cells, 1, static c => Cyrillic().IsMatch(c));
        var lost = columns.Where((c, i) => i > 0 && c != BASE && MayLack(i)).ToList();
        return lost.Count > 0 ? lost : [columns[^1]];

        // Russian has moved to the left when one before it is missing.
        bool MayLack(int column) => russian < 0
            || (cyrillic < 0 ? column == russian : cyrillic < russian ? column < russian : column > russian);
    }

    /// <summary>What all other languages have filled and English hasn't, as "{1"; null for nothing.</summary>
    private static string? FindForgotten(string[] cells, string[] columns, int english)
    {
        if (columns.Length <= 3 || cells.Length < columns.Length)
            return null;
        string[] others = [.. cells.Where((_, i) => i > 0 && i != english)];
        int? arguments = ArgumentsOf(cells[english]);
        return Array.TrueForAll(others, o => ArgumentsOf(o) > arguments)
            ? NumbersIn(others[0]).Except(NumbersIn(cells[english])).First() : null;
    }

    /// <summary>Of the game's own languages only Russian has letters of its own, by which texts in a wrong column show themselves.</summary>
    private static (int Column, string Fault)? FindMisplaced(string[] cells, string[] columns)
    {
        int russian = Array.IndexOf(columns, RUSSIAN);
        int other = Enumerable.Range(1, cells.Length - 1).FirstOrDefault(i => (columns[i] == BASE || s_marks.ContainsKey(columns[i])) && Cyrillic().IsMatch(cells[i]));
        if (other == 0)
            return null;
        bool isSwapped = russian > 0 && russian < cells.Length && !Cyrillic().IsMatch(cells[russian]);
        return (other, $"is Russian in {columns[other]}{(isSwapped ? $"; it has changed places with {RUSSIAN}" : "")}");
    }

    /// <summary>A row that somebody has copied and changed in English alone, so that other languages still tell of something else.</summary>
    private (int Column, string Fault)? FindCopied(Row row, int english)
    {
        string[] cells = row.Cells;
        for (int i = 1; i < cells.Length; i++)
        {
            string id = $"{row.Columns[i]}:{cells[i]}";
            if (i == english || cells[i].Length < LONG || cells[i] == cells[english] || m_translations.TryAdd(id, row))
                continue;
            string[] earlier = m_translations[id].Cells;
            var (own, other) = (MarksIn(cells[english]), MarksIn(earlier[english]));
            if (own.Count(other.Contains) * 2 < Math.Max(own.Count, other.Count))
                return (i, $"says the same as {earlier[0]} in {row.Columns[i]}, and something else in {BASE}");
        }
        return null;
    }

    private static (int Column, string Fault)? FindSlip(string[] cells, string[] columns)
    {
        for (int i = 1; i < cells.Length; i++)
        {
            if (columns[i] == BASE && cells[i].Contains("TODO", StringComparison.Ordinal))
                return (i, "says \"TODO\"");
            if (Slip().Match(Filled().Replace(cells[i], "#")) is { Success: true } slip)
                return (i, string.IsNullOrWhiteSpace(slip.Value) ? $"has a blank too many in {columns[i]}" : $"says \"{slip.Value}\" in {columns[i]}");
        }
        return null;
    }

    /// <summary>A translation that somebody wanted to write later. Names and short words may be the same everywhere.</summary>
    private static (int Column, string Fault)? FindUntranslated(string[] cells, string[] columns, int english)
    {
        string text = Filled().Replace(cells[english], "").Trim();
        if (text.Length <= FEW || !text.Contains(' '))
            return null;
        int other = Enumerable.Range(1, cells.Length - 1).FirstOrDefault(i => i != english && cells[i] == cells[english]);
        return other == 0 ? null : (other, $"is still English in {columns[other]}; a cell that nobody has translated may be empty");
    }

    /// <summary>Two languages of which each has what looks like the other one's text.</summary>
    private static (int Column, string Fault)? FindSwapped(string[] cells, string[] columns)
    {
        var marked = Enumerable.Range(1, cells.Length - 1).Where(i => s_marks.ContainsKey(columns[i]))
            .Select(i => (Column: i, Own: s_marks[columns[i]], Marks: MarksIn(cells[i]))).ToList();
        for (int i = 0; i < marked.Count; i++)
        {
            foreach (var other in marked.Skip(i + 1))
            {
                if (IsLike(marked[i].Marks, marked[i].Own, other.Own) && IsLike(other.Marks, other.Own, marked[i].Own))
                    return (marked[i].Column, $"has the texts of {columns[marked[i].Column]} and {columns[other.Column]} in each other's place");
            }
        }
        return null;

        static bool IsLike(HashSet<string> marks, HashSet<string> own, HashSet<string> others)
            => marks.Count(others.Contains) > marks.Count(own.Contains);
    }

    /// <summary>Its words, and those of their letters that English lacks.</summary>
    private static HashSet<string> MarksIn(string text)
    {
        var words = Mark().Matches(Filled().Replace(text, " ")).Select(static m => m.Value.ToLowerInvariant()).ToList();
        return [.. words, .. words.SelectMany(static w => w.Where(static c => c > 127)).Select(static c => $"{c}")];
    }

    /// <summary>Words and signs, as "¿", "dónde", "l" and "'".</summary>
    [GeneratedRegex(@"\\_|[¿¡']|[^\W\d_]+")]
    private static partial Regex Mark();

    /// <summary>A language that gives another number, or one where English has none. Where all of them do so against English, that is told.</summary>
    private static (int Column, string Fault)? FindOtherNumber(string[] cells, string[] columns, int english)
    {
        var right = FiguresIn(cells[english]);
        var others = Enumerable.Range(1, cells.Length - 1).Where(i => i != english && cells[i].Length > 0)
            .Select(i => (Column: i, Figures: FiguresIn(cells[i]))).ToList();
        var wrong = others.FindAll(o => Lacks(english, o.Figures) || Lacks(o.Column, right));
        if (wrong.Count == 0)
            return null;
        string? own = right.Except(wrong[0].Figures).FirstOrDefault(), other = wrong[0].Figures.Except(right).FirstOrDefault();
        bool isEnglish = wrong.Count > 1 && wrong.Count == others.Count;
        string where = isEnglish ? "all other languages" : columns[wrong[0].Column];
        string fault = own == null ? $"says {other} in {where}, and not in {BASE}"
            : other == null ? $"says {own} in {BASE}, and not in {where}"
            : isEnglish ? $"says {own} in {BASE}, and {other} in {where}"
            : $"says {other} in {where}, and {own} in {BASE}";
        return (isEnglish ? english : wrong[0].Column, fault);

        // "Both" and "deux" are numbers, too.
        bool Lacks(int column, List<string> figures) => figures.Exists(f => !FiguresIn(cells[column]).Contains(f)
            && !(s_numbers.TryGetValue(f, out var words) && MarksIn(cells[column]).Overlaps(words)));
    }

    /// <summary>Those that are written as such everywhere: one and none may be words.</summary>
    private static List<string> FiguresIn(string text)
        => [.. Figure().Matches(Filled().Replace(text, " ")).Select(static m => m.Value).Where(static f => f is not ("0" or "1"))];

    [GeneratedRegex(@"\d+")]
    private static partial Regex Figure();

    /// <summary>What the game puts in, as "{0}" or "@damage@", and tags.</summary>
    [GeneratedRegex(@"\{[^{}]*\}|@[^@]*@|<[^<>]*>")]
    private static partial Regex Filled();

    [GeneratedRegex(@"\p{IsCyrillic}")]
    private static partial Regex Cyrillic();

    /// <summary>The end of "{0:?no card|one card|# cards}". Russian has four forms, so that the last English one must stand for two.</summary>
    [GeneratedRegex(@"(:\?[^|{}]*\|[^|{}]*)(\|[^|{}]*)\}")]
    private static partial Regex EnglishForms();

    /// <summary>A tag that goes on to the end of the text, or ends without having begun.</summary>
    private static string? FindOpen(string text)
        => Tag().Matches(text).GroupBy(t => t.Groups[2].Value).FirstOrDefault(g => g.Sum(t => t.Groups[1].Length == 0 ? 1 : -1) != 0)?.Key;

    [GeneratedRegex(@"<(/?)(b|i|size|color)(?:=[^<>]*)?>")]
    private static partial Regex Tag();

    /// <summary>What players would read as it stands, or not at all.</summary>
    private string? FindShown(string key, string text, string language)
    {
        if (Plain().IsMatch(key) && Tag().Match(text) is { Success: true } tag)
            return $"shows {tag.Value} as it stands: only descriptions of cards have bold words";
        if (Foreign().Match(text) is { Success: true } foreign)
        {
            return $"shows {foreign.Value} as it stands; there is "
                + (foreign.Value[0] is '<' or '*' ? "<b> for bold, in descriptions of cards" : "\\n for a new line and \\_ for a blank that never breaks");
        }
        if (FourForms.Contains(language) && Forms().Matches(text).FirstOrDefault(static f => f.Value.Count(static c => c == '|') is 1 or 2) is { } forms)
            return $"needs four forms in {forms.Value}: for none, for 1, for 2 and for 5";
        var sign = text.EnumerateRunes().FirstOrDefault(static r => !Rune.IsControl(r) && !FontFiles.Knows(r));
        return sign.Value > 0 ? $"has the sign {sign}, which no font of the game has" : null;
    }

    /// <summary>Tags and signs of other systems, as "**" or "\t", "/n" between sentences, and tags like "strong".</summary>
    [GeneratedRegex(@"</?(?!(b|i|size|color)[=>])[A-Za-z]+[^<>]*>|\\[^n_]|/n(?=\p{Lu})|(?<=[.,:!?…])/n|&(#\d+|nbsp|amp|quot|apos|lt|gt);|\*\*")]
    private static partial Regex Foreign();

    /// <summary>A word or blank that stands there twice, and what somebody meant to write later: "into the the hand", "TBD".</summary>
    [GeneratedRegex(@"^ | $|  |(?<!\w)(\w{2,}) \1(?!\w)|(?<!\w)(TBD|FIXME|XXX|Lorem ipsum)(?!\w)")]
    private static partial Regex Slip();

    /// <summary>Texts that screens show as they stand.</summary>
    [GeneratedRegex("^(CARD_NAME|QUEST|SHOP|DUNGEON|DECK_NAME)_")]
    private static partial Regex Plain();

    /// <summary>A choice by number, as "{0:?none|one|two|#}".</summary>
    [GeneratedRegex(@"\{\d+:\?[^{}]*\}")]
    private static partial Regex Forms();

    /// <summary>How many arguments a text takes; null when it can't be formatted.</summary>
    private static int? ArgumentsOf(string text)
    {
        try
        {
            return CompositeFormat.Parse(text).MinimumArgumentCount;
        }
        catch (FormatException)
        {
            return null;
        }
    }

    /// <summary>What the game fills, as "{0".</summary>
    private static HashSet<string> NumbersIn(string text) => [.. Number().Matches(text).Select(static m => m.Value)];

    [GeneratedRegex(@"(?<!\{)\{\d+")]
    private static partial Regex Number();

    private sealed record Row(string File, int Line, string[] Cells, string[] Columns)
    {
        public ContentProblem At(int column, string message) => new(File, Line, Cells.Take(column).Sum(c => c.Length + 1) + 1, message);
    }
}
