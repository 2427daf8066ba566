namespace com.corvane.zep.data;

/// <summary>All records of the game, each under the identifier that names its file.</summary>
public sealed class GameRecords
{
    // The folders as they are named in the archive; one line a kind.
    private static readonly Dictionary<string, Kind> s_folders = new()
    {
        ["abTests"] = Of(r => r.ABTests, (ABTestData t) => t.Id),
        ["boosters"] = Of(r => r.Boosters, (BoosterData b) => b.Id),
        ["cardBacks"] = Of(r => r.CardBacks, (CardBackData b) => b.Id),
        ["cards"] = Of(r => r.Cards, (CardData c) => c.Id),
        ["cardVariants"] = Of(r => r.CardVariants, (CardVariantData v) => v.Id),
        ["customisation"] = Of(r => r.Customisations, (CustomisationData c) => c.Id),
        ["deckPresets"] = Of(r => r.DeckPresets, (DeckPresetData d) => d.Id),
        ["dungeons"] = Of(r => r.Dungeons, (DungeonConfigData d) => d.Id),
        ["evolutiveCards"] = Of(r => r.EvolutiveCards, (EvolutiveCardData c) => c.Id),
        ["extension"] = Of(r => r.Extensions, (Extension e) => e.Id),
        ["gods"] = (records, name, text) =>
        {
            var god = Enum.TryParse<God>(name, out var known) && known.ToString() == name ? known : throw new RecordException($"{name} is no god");
            records.Gods[god] = RecordJson.Read<GodConfigData>(text);
        },
        ["offerings"] = Of(r => r.Offerings, (OfferingData o) => o.Id),
        ["offeringSheets"] = Of(r => r.OfferingSheets, (OfferingSheetData s) => s.Id),
        ["quests"] = Of(r => r.Quests, (QuestData q) => q.Id),
        ["seasons"] = Of(r => r.Seasons, (SeasonConfigData s) => s.Id),
        ["shopCategories"] = Of(r => r.ShopCategories, (ShopCategory c) => c.Id),
        ["shopEntries"] = Of(r => r.ShopEntries, (AbstractShopEntry e) => e.Id),
        ["tradingCards"] = Of(r => r.TradingCards, (TradingCard c) => c.Id),
        ["version"] = Of(r => r.Versions, (VersionData v) => v.Id),
        ["config"] = (records, name, text) =>
        {
            switch (name)
            {
                case "DeckConfiguration":
                    records.DeckConfiguration = RecordJson.Read<DeckConfigData>(text);
                    break;
                case "CardPoolConfiguration":
                    records.CardPoolConfiguration = RecordJson.Read<CardPoolConfigData>(text);
                    break;
                case "FastChatConfiguration":
                    records.FastChatConfiguration = RecordJson.Read<FastChatConfigData>(text);
                    break;
                default:
                    throw new RecordException("no such configuration");
            }
        },
    };

    private delegate void Kind(GameRecords records, string name, ReadOnlySpan<byte> text);

    public Dictionary<ABTestId, ABTestData> ABTests { get; } = [];
    public Dictionary<BoosterId, BoosterData> Boosters { get; } = [];
    public Dictionary<CardBackId, CardBackData> CardBacks { get; } = [];
    public Dictionary<CardDataId, CardData> Cards { get; } = [];
    public Dictionary<CardVariantId, CardVariantData> CardVariants { get; } = [];
    public Dictionary<CustomisationId, CustomisationData> Customisations { get; } = [];
    public Dictionary<DeckPresetId, DeckPresetData> DeckPresets { get; } = [];
    public Dictionary<DungeonId, DungeonConfigData> Dungeons { get; } = [];
    public Dictionary<EvolutiveCardId, EvolutiveCardData> EvolutiveCards { get; } = [];
    public Dictionary<ExtensionId, Extension> Extensions { get; } = [];
    public Dictionary<God, GodConfigData> Gods { get; } = [];
    public Dictionary<OfferingId, OfferingData> Offerings { get; } = [];
    public Dictionary<OfferingSheetId, OfferingSheetData> OfferingSheets { get; } = [];
    public Dictionary<QuestId, QuestData> Quests { get; } = [];
    public Dictionary<SeasonId, SeasonConfigData> Seasons { get; } = [];
    public Dictionary<ShopCategoryId, ShopCategory> ShopCategories { get; } = [];
    public Dictionary<ShopEntryId, AbstractShopEntry> ShopEntries { get; } = [];
    public Dictionary<TradingCardId, TradingCard> TradingCards { get; } = [];
    public Dictionary<VersionId, VersionData> Versions { get; } = [];
    public DeckConfigData DeckConfiguration { get; set; } = new();
    public CardPoolConfigData CardPoolConfiguration { get; set; } = new();
    public FastChatConfigData FastChatConfiguration { get; set; } = new();

    /// <summary>Reads the folder that holds <c>cards/</c>, <c>tradingCards/</c> and so on.</summary>
    /// <exception cref="RecordException">Names every file that is no record or has another record's name.</exception>
    public static GameRecords Read(string folder)
    {
        var problems = new List<string>();
        var records = Read(folder, problems);
        return problems.Count == 0 ? records : throw new RecordException(string.Join("\n", problems));
    }

    /// <summary>Reads what can be read and tells of the rest.</summary>
    public static GameRecords Read(string folder, ICollection<string> problems)
    {
        var records = new GameRecords();
        // In order of their names, so that a run is like the last one on any file system.
        foreach (string file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            string path = Path.GetRelativePath(folder, file).Replace('\\', '/');
            try
            {
                if (Path.GetExtension(path) != ".json" || !s_folders.TryGetValue(Path.GetDirectoryName(path)!, out var kind))
                    throw new RecordException("no record belongs here");
                kind(records, Path.GetFileNameWithoutExtension(path), File.ReadAllBytes(file));
            }
            catch (RecordException e)
            {
                problems.Add($"{path}> {e.Message}");
            }
        }
        return records;
    }

    private static Kind Of<TId, TRecord>(Func<GameRecords, Dictionary<TId, TRecord>> table, Func<TRecord, TId> id)
        where TId : struct
        where TRecord : class => (records, name, text) =>
    {
        var record = RecordJson.Read<TRecord>(text);
        if (id(record).ToString() != name)
            throw new RecordException($"holds the record {id(record)}");
        table(records).Add(id(record), record);
    };
}
