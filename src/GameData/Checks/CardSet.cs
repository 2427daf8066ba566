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
    private readonly Dictionary<CardDataId, IReadOnlyList<CardRule>> m_rules = [];

    /// <summary>Those of the folder "content" that hold records.</summary>
    public static IReadOnlyList<string> Folders { get; } = ["album", "cards", "customisations", "decks", "dungeons", "gods", "quests", "seasons", "shop"];

    private CardSet()
    {
    }

    public GameRecords Records { get; } = new();
    public IReadOnlyDictionary<CardDataId, IReadOnlyList<CardRule>> Rules => m_rules;

    /// <summary>The file that an author wrote, for one of <see cref="GameRecords.All"/>; null for what is made from others.</summary>
    public string? SourceOf(string file) => m_sources.GetValueOrDefault(file);

    /// <summary>Reads what can be read and tells of the rest.</summary>
    /// <param name="content">The folder "content".</param>
    public static CardSet Read(string content, ICollection<string> problems)
    {
        var set = new CardSet();
        var files = Folders.Select(f => Path.Combine(content, f)).Where(Directory.Exists)
            .SelectMany(f => Directory.EnumerateFiles(f, "*.json", SearchOption.AllDirectories)).Order(StringComparer.Ordinal).ToList();
        foreach (string file in files)
        {
            string shown = Path.GetRelativePath(content, file).Replace('\\', '/');
            try
            {
                if (file.EndsWith(RULES, StringComparison.Ordinal))
                    set.AddRules(file);
                else
                    set.m_sources.Add(set.Records.Add(Path.GetFileNameWithoutExtension(file), RecordJson.Read<object>(File.ReadAllBytes(file))), shown);
            }
            catch (RecordException e)
            {
                problems.Add($"{shown}> {e.Message}");
            }
        }
        set.AddPrintings();
        return set;
    }

    private void AddRules(string file)
    {
        string card = file[..^RULES.Length] + ".json";
        if (!File.Exists(card) || RecordJson.Read<object>(File.ReadAllBytes(card)) is not CardData data)
            throw new RecordException("there is no card of this name beside it");
        m_rules[data.Id] = CardRuleReader.Read(File.ReadAllBytes(file));
    }

    /// <summary>Each card is printed under its own number, and those that players craft in foil as well.</summary>
    private void AddPrintings()
    {
        foreach (var card in Records.Cards.Values)
        {
            Records.TradingCards.TryAdd(card.Id.Value, new(card.Id.Value, card.Id, isMain: true, isFoil: false));
            if (card.ExtensionId == 1 && card.Exclusivity == default)
                Records.TradingCards.TryAdd(card.Id.Value + FOIL, new(card.Id.Value + FOIL, card.Id, isMain: false, isFoil: true));
        }
    }
}
