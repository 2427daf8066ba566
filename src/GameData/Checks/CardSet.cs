using com.corvane.zep.data;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.Checks;

/// <summary>
/// The records and rules as their authors keep them: in folders by subject and under names of their own. What a file holds shows in
/// it; <c>NAME.rules.json</c> belongs to the card beside it.
/// </summary>
public sealed class CardSet
{
    private const string RULES = ".rules.json";
    private const uint FOIL = 10000;

    private readonly Dictionary<string, string> m_sources = [];
    private readonly Dictionary<string, CardDataId> m_cards = [];
    private readonly HashSet<string> m_unread = [], m_contested = [];
    private readonly List<(string File, string Taken, string Reason)> m_clashes = [];
    private readonly Dictionary<CardDataId, IReadOnlyList<CardRule>> m_rules = [];

    /// <summary>Those of the folder "content" that hold records.</summary>
    public static IReadOnlyList<string> Folders { get; } = ["album", "cards", "customisations", "decks", "dungeons", "gods", "quests", "seasons", "shop"];

    private readonly string m_content;

    private CardSet(string content) => m_content = content;

    public GameRecords Records { get; } = new();
    public IReadOnlyDictionary<CardDataId, IReadOnlyList<CardRule>> Rules => m_rules;

    /// <summary>Whether every record could be read. Otherwise what seems to be missing may only be unreadable.</summary>
    public bool IsWhole => m_unread.All(f => f.EndsWith(RULES, StringComparison.Ordinal));

    /// <summary>Whether the rules of every card could be read, too.</summary>
    public bool HasAllRules => m_unread.Count == 0;

    /// <summary>Whether two files claim the number of a record, so that nobody can tell which of them its texts are about.</summary>
    /// <param name="file">One of <see cref="GameRecords.All"/>.</param>
    public bool IsContested(string file) => m_contested.Contains(file);

    /// <summary>
    /// The file that an author wrote, for one of <see cref="GameRecords.All"/> or for the rules of a card, "rules/12.json"; null for
    /// what isn't there.
    /// </summary>
    public string? SourceOf(string file) => m_sources.GetValueOrDefault(file);

    /// <summary>Reads what can be read and tells of the rest. Members that no record has are skipped.</summary>
    /// <param name="content">The folder "content".</param>
    public static CardSet Read(string content, ICollection<string> problems) => Read(content, p => problems.Add(p.ToString()), isStrict: false);

    /// <summary>Reads for an author, who wants to know of each member that no record has.</summary>
    /// <param name="content">The folder "content".</param>
    public static CardSet ReadStrictly(string content, Action<RecordProblem> report) => Read(content, report, isStrict: true);

    private static CardSet Read(string content, Action<RecordProblem> report, bool isStrict)
    {
        var set = new CardSet(content);
        var packed = new PackedFiles(Path.Combine(content, ".."));
        var files = Folders.Select(f => Path.Combine(content, f)).Where(Directory.Exists)
            .SelectMany(f => Directory.EnumerateFiles(f, "*.json", SearchOption.AllDirectories)).Where(packed.Has).Order(StringComparer.Ordinal).ToList();
        foreach (string file in files)
        {
            string shown = Path.GetRelativePath(content, file).Replace('\\', '/');
            try
            {
                byte[] text = File.ReadAllBytes(file);
                if (file.EndsWith(RULES, StringComparison.Ordinal))
                    set.AddRules(text, shown);
                else
                    set.AddRecord(file, text, shown);
                if (isStrict)
                {
                    foreach (var skipped in new RecordLayout(text).FindSkipped(shown))
                        report(skipped);
                }
            }
            catch (RecordException e)
            {
                set.m_unread.Add(shown);
                report(Describe(shown, File.ReadAllBytes(file), e));
            }
        }
        foreach (var (file, taken, reason) in set.m_clashes)
            report(set.DescribeClash(file, taken, reason));
        set.AddPrintings();
        return set;
    }

    /// <summary>Whether a file was written after another one. Of two that don't go together, who has just written one hears of it.</summary>
    /// <param name="file">As its author knows it.</param>
    public bool IsNewer(string file, string other)
        => File.GetLastWriteTimeUtc(Path.Combine(m_content, file)) > File.GetLastWriteTimeUtc(Path.Combine(m_content, other));

    /// <summary>Of two that don't go together one is told: who was written last or, when nobody knows that, who comes later.</summary>
    public bool IsAtFault(string file, string other) => IsNewer(file, other) || (!IsNewer(other, file) && string.CompareOrdinal(file, other) > 0);

    private RecordProblem DescribeClash(string file, string taken, string reason)
    {
        string other = m_sources[taken];
        if (IsNewer(other, file))
            (file, other) = (other, file);
        string text = $"{reason}, in {other}", folder = taken.Split('/')[0];
        if (!uint.TryParse(Path.GetFileNameWithoutExtension(taken), out uint free))
            return new(file, "Id", text);
        while (m_sources.ContainsKey($"{folder}/{free}.json"))
            free++;
        return new(file, "Id", $"{text}; {free} is free");
    }

    /// <summary>What an author is told of a text that is no record.</summary>
    public static RecordProblem Describe(string shown, byte[] text, RecordException e)
    {
        string place = e.Place.Length == 0 && e.At >= 0 ? new RecordLayout(text).PlaceAt(e.At) : e.Place;
        return new(shown, place, e.Place.Length == 0 && place.Length > 0 ? $"{place}: {e.Reason}" : e.Reason)
        {
            Line = place.Length > 0 ? 0 : e.Line, Column = Math.Max(e.Column, 1), Misspelt = e.Misspelt, Known = e.Known, Table = e.Table,
        };
    }

    private void AddRecord(string file, byte[] text, string shown)
    {
        if (text.AsSpan().TrimStart(" \r\n\t"u8) is [(byte)'[', ..])
            throw new RecordException("a record stands between { and }; the rules of a card, which are a list, stand in a file NAME.rules.json");
        object record = RecordJson.Read<object>(text);
        if (record.GetType().GetProperty("Id") is { } id && Equals(id.GetValue(record), Activator.CreateInstance(id.PropertyType)))
            throw new RecordException($"a {record.GetType().Name} needs its Id, which no other one has");
        try
        {
            m_sources.Add(Records.Add(Path.GetFileNameWithoutExtension(file), record), shown);
        }
        catch (RecordException e) when (e.Taken is { } taken)
        {
            m_clashes.Add((shown, taken, e.Reason));
            m_contested.Add(taken);
            m_unread.Add(shown);
            return;
        }
        if (record is CardData card)
            m_cards.Add(shown, card.Id);
    }

    /// <summary>The card has been read before, since its name comes first.</summary>
    private void AddRules(byte[] text, string shown)
    {
        string printed = shown[..^RULES.Length] + ".json";
        if (!m_cards.TryGetValue(printed, out var card) && !m_unread.Contains(printed))
            throw new RecordException("there is no card of this name beside it");
        var rules = CardRuleReader.Read(text);
        if (m_unread.Contains(printed))
            return;
        m_rules[card] = rules;
        m_sources[$"rules/{card}.json"] = shown;
    }

    /// <summary>Each card is printed under its own number, and those that players craft in foil as well.</summary>
    private void AddPrintings()
    {
        foreach (var card in Records.Cards.Values)
        {
            Add(card.Id.Value, isFoil: false);
            if (card.ExtensionId == 1 && card.Exclusivity == default)
                Add(card.Id.Value + FOIL, isFoil: true);

            void Add(uint printing, bool isFoil)
            {
                if (Records.TradingCards.TryAdd(printing, new(printing, card.Id, isMain: !isFoil, isFoil)))
                    m_sources.Add($"tradingCards/{printing}.json", m_sources[$"cards/{card.Id}.json"]);
            }
        }
    }
}
