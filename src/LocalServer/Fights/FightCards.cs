using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>What fights ask about cards: their records, and the rules that only the server reads.</summary>
public sealed class FightCards
{
    private static readonly IReadOnlyList<CardRule> s_noRules = [];

    // "A Trap", which clients show in place of any.
    private static readonly CardDataId s_anyTrap = 3067;

    private readonly Task<Tables> m_tables;

    public FightCards(GameRecords records, IReadOnlyDictionary<CardDataId, IReadOnlyList<CardRule>> rules, IReadOnlyDictionary<int, Lesson>? lessons = null)
        : this(Task.FromResult(new Tables(records, rules) { Lessons = lessons ?? new Dictionary<int, Lesson>() }))
    {
    }

    private FightCards(Task<Tables> tables)
    {
        m_tables = tables;
    }

    /// <summary>Reads the files of a <see cref="CardSet"/> on another thread; who first asks for a card waits for the rest.</summary>
    public static FightCards ReadBeside(string folder) => new(Task.Run(() =>
    {
        var problems = new List<string>();
        var set = Read(folder, problems);
        foreach (string problem in problems)
            Log.Error(problem);
        if (set.Records.Cards.Count == 0)
            Log.Error($"There are no cards in {folder}, so nobody can fight.");
        return new Tables(set.Records, set.Rules) { Lessons = ReadLessons(Path.Combine(folder, "lessons")) };
    }));

    /// <summary>For a server on which nobody fights.</summary>
    public static FightCards None { get; } = new(new(), new Dictionary<CardDataId, IReadOnlyList<CardRule>>());

    public GameRecords Records => All.Records;

    /// <summary>The decks that come with the gods.</summary>
    public IReadOnlyList<DeckPresetData> PresetDecks => All.PresetDecks;

    /// <summary>By their numbers, from 1; none where fights are only tried.</summary>
    public IReadOnlyDictionary<int, Lesson> Lessons => All.Lessons;

    /// <summary>The summons that chance may bring, in a fixed order.</summary>
    public IReadOnlyList<SummonCardData> Summons => All.Summons;

    private Tables All => m_tables.Result;

    public CardData? DataOf(TradingCardId id) => All.DataOf(id);

    public CardData? DataOf(CardDataId id) => All.Records.Cards.GetValueOrDefault(id);

    /// <summary>The ordinary printing of a card.</summary>
    public TradingCardId PrintingOf(CardDataId id) => All.Printings.GetValueOrDefault(id);

    /// <summary>What the other player may know of a card that lies on the board, or is on its way there.</summary>
    public uint Hide(uint printing) => DataOf((TradingCardId)printing) is AoeCardData { AoeType: AoeType.Trap, HiddenForOpponent: true }
        && PrintingOf(s_anyTrap) is { Value: > 0 } any ? any.Value : printing;

    public bool IsFoil(TradingCardId id) => All.Records.TradingCards.GetValueOrDefault(id)?.IsFoil == true;

    public TradingCardId RelicOf(OvrinType type) => All.Relics.GetValueOrDefault(type);

    public IReadOnlyList<CardRule> RulesOf(CardDataId id) => All.Rules.GetValueOrDefault(id) ?? s_noRules;

    /// <summary>Its maker may take a file away in this moment; without cards nobody could even sign in.</summary>
    private static CardSet Read(string folder, List<string> problems)
    {
        const int TRIES = 20;
        for (int i = 1; ; i++)
        {
            try
            {
                return CardSet.Read(folder, problems);
            }
            catch (IOException e) when (i < TRIES)
            {
                Log.Warning(nameof(FightCards), $"The cards are read again: {e.Message}");
                problems.Clear();
            }
        }
    }

    /// <summary>One that can't be read costs only the lessons.</summary>
    private static Dictionary<int, Lesson> ReadLessons(string folder)
    {
        try
        {
            return Lesson.ReadAll(folder);
        }
        catch (Exception e) when (e is FormatException or IOException)
        {
            Log.Error(e.Message);
            return [];
        }
    }

    private sealed class Tables
    {
        public Tables(GameRecords records, IReadOnlyDictionary<CardDataId, IReadOnlyList<CardRule>> rules)
        {
            Records = records;
            Rules = rules;
            foreach (var printing in records.TradingCards.Values.OrderBy(p => p.Id.Value))
            {
                if (printing.IsMain || !Printings.ContainsKey(printing.DataId))
                    Printings[printing.DataId] = printing.Id;
            }
            foreach (var relic in records.Cards.Values.OfType<OvrinCardData>().OrderByDescending(c => c.Id.Value))
                Relics[relic.OvrinType] = Printings.GetValueOrDefault(relic.Id);
            PresetDecks = [.. records.DeckPresets.Values.Where(d => d.Selectable && d.TradingCardIds.TrueForAll(c => DataOf(c) != null))
                .OrderBy(d => d.Id.Value)];
            Summons = [.. records.Cards.Values.OfType<SummonCardData>().Where(c => c.IsDropable && !c.IsToken && !c.IsDebugCard)
                .OrderBy(c => c.Id.Value)];
        }

        public GameRecords Records { get; }
        public IReadOnlyDictionary<CardDataId, IReadOnlyList<CardRule>> Rules { get; }
        public IReadOnlyDictionary<int, Lesson> Lessons { get; init; } = new Dictionary<int, Lesson>();
        public Dictionary<CardDataId, TradingCardId> Printings { get; } = [];
        public Dictionary<OvrinType, TradingCardId> Relics { get; } = [];
        public IReadOnlyList<DeckPresetData> PresetDecks { get; }
        public IReadOnlyList<SummonCardData> Summons { get; }

        public CardData? DataOf(TradingCardId id)
            => Records.TradingCards.TryGetValue(id, out var printing) ? Records.Cards.GetValueOrDefault(printing.DataId) : null;
    }
}
