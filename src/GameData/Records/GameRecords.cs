/*
 * Loads a folder of JSON records into typed dictionaries, and works out which file a record in
 * memory belongs in. s_folders ties a folder name to a Kind, which knows the record class and the
 * place in GameRecords where such records are kept. Reading goes from file to record: the folder
 * picks the Kind, which parses the bytes and checks the file name. Adding goes from record to
 * file: the Kinds are asked in turn until one takes the record. The Kinds are static and are
 * handed the GameRecords to work on, so they serve any number of instances.
 */
namespace com.corvane.zep.data;

/// <summary>All records of the game, each under the identifier that names its file.</summary>
public sealed class GameRecords
{
    // The folders as they are named in the archive; one line a kind.
    private static readonly Dictionary<string, Kind> s_folders = new()
    {
        ["abTests"] = new Table<ABTestId, ABTestData>(r => r.ABTests, t => t.Id),
        ["boosters"] = new Table<BoosterId, BoosterData>(r => r.Boosters, b => b.Id),
        ["cardBacks"] = new Table<CardBackId, CardBackData>(r => r.CardBacks, b => b.Id),
        ["cards"] = new Table<CardDataId, CardData>(r => r.Cards, c => c.Id),
        ["cardVariants"] = new Table<CardVariantId, CardVariantData>(r => r.CardVariants, v => v.Id),
        ["customisation"] = new Table<CustomisationId, CustomisationData>(r => r.Customisations, c => c.Id),
        ["deckPresets"] = new Table<DeckPresetId, DeckPresetData>(r => r.DeckPresets, d => d.Id),
        ["dungeons"] = new Table<DungeonId, DungeonConfigData>(r => r.Dungeons, d => d.Id),
        ["evolutiveCards"] = new Table<EvolutiveCardId, EvolutiveCardData>(r => r.EvolutiveCards, c => c.Id),
        ["extension"] = new Table<ExtensionId, Extension>(r => r.Extensions, e => e.Id),
        ["gods"] = new Table<God, GodConfigData>(r => r.Gods, null),
        ["offerings"] = new Table<OfferingId, OfferingData>(r => r.Offerings, o => o.Id),
        ["offeringSheets"] = new Table<OfferingSheetId, OfferingSheetData>(r => r.OfferingSheets, s => s.Id),
        ["quests"] = new Table<QuestId, QuestData>(r => r.Quests, q => q.Id),
        ["seasons"] = new Table<SeasonId, SeasonConfigData>(r => r.Seasons, s => s.Id),
        ["shopCategories"] = new Table<ShopCategoryId, ShopCategory>(r => r.ShopCategories, c => c.Id),
        ["shopEntries"] = new Table<ShopEntryId, AbstractShopEntry>(r => r.ShopEntries, e => e.Id),
        ["tradingCards"] = new Table<TradingCardId, TradingCard>(r => r.TradingCards, c => c.Id),
        ["version"] = new Table<VersionId, VersionData>(r => r.Versions, v => v.Id),
        ["config"] = new Configurations(),
    };

    /// <summary>
    /// Read and All reach these dictionaries only through s_folders; a new one without an entry
    /// there would stay empty after Read and be missing from All.
    /// </summary>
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
    /// <summary>
    /// These have setters because Configurations puts in a whole new object; without a file in
    /// config/ the default one stays.
    /// </summary>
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
                // The folder must match as a whole: cards/old/5.json and a file at the top level
                // both miss the keys of s_folders and are reported. The extension is compared with
                // its case, so 5.JSON is reported too.
                if (Path.GetExtension(path) != ".json" || !s_folders.TryGetValue(Path.GetDirectoryName(path)!, out var kind))
                    throw new RecordException("no record belongs here");
                kind.Add(records, Path.GetFileNameWithoutExtension(path), File.ReadAllBytes(file));
            }
            catch (RecordException e)
            {
                // Only a RecordException lets the walk go on to the next file; a file that can't
                // be opened raises another exception, which ends the reading.
                problems.Add($"{path}> {e.Message}");
            }
        }
        return records;
    }

    /// <summary>Adds a record and gives the file that it belongs in.</summary>
    /// <param name="name">Of the record, if it has no identifier of its own.</param>
    /// <exception cref="RecordException">The record has no place here, or another one has it.</exception>
    public string Add(string name, object record)
    {
        foreach (var (folder, kind) in s_folders)
        {
            // Null sends the search on to the next kind. False is an answer too: it passes this
            // test and leads to the exception below.
            if (kind.Add(this, ref name, record) is not { } isNew)
                continue;
            // The kind has overwritten name with the record's own, so a DeckConfigData gives
            // config/DeckConfiguration.json whatever the caller passed.
            string file = $"{folder}/{name}.json";
            return isNew ? file : throw new RecordException($"there is another {record.GetType().Name} {name}") { Place = "Id", Taken = file };
        }
        throw new RecordException($"a {record.GetType().Name} belongs in no file of its own");
    }

    /// <summary>Every record with its file.</summary>
    public IEnumerable<(string File, object Record)> All()
        => s_folders.SelectMany(kind => kind.Value.All(this).Select(r => ($"{kind.Key}/{r.Name}.json", r.Record)));

    /// <summary>
    /// Holds no records itself; what differs between kinds is how a record gets its name and what
    /// happens when its place is taken.
    /// </summary>
    private abstract class Kind
    {
        /// <summary>
        /// Stores the record of one file, or throws a RecordException if the text is no such record
        /// or doesn't belong under this name.
        /// </summary>
        public abstract void Add(GameRecords records, string name, ReadOnlySpan<byte> text);

        /// <summary>Null when the record is of another kind, false when another one has its place.</summary>
        public abstract bool? Add(GameRecords records, ref string name, object record);
        public abstract IEnumerable<(string Name, object Record)> All(GameRecords records);
    }

    /// <summary>
    /// The table function picks the dictionary out of the GameRecords at hand. Leave idOf null only
    /// if TId is an enum, because IdOf then parses the file name with Enum.TryParse, which throws
    /// for other types.
    /// </summary>
    private sealed class Table<TId, TRecord>(Func<GameRecords, Dictionary<TId, TRecord>> table, Func<TRecord, TId>? idOf) : Kind
        where TId : struct
        where TRecord : class
    {
        public override void Add(GameRecords records, string name, ReadOnlySpan<byte> text)
        {
            var record = RecordJson.Read<TRecord>(text);
            var id = IdOf(name, record);
            // This also catches a god's file with an unknown name: IdOf falls back to the default
            // value, whose text can't equal a name that failed to parse.
            if (id.ToString() != name)
                throw new RecordException($"holds the record {id}");
            // Add would throw on a duplicate, but Read starts with empty tables, and two files
            // with the same id would have to share one name in one folder.
            table(records).Add(id, record);
        }

        public override bool? Add(GameRecords records, ref string name, object record)
        {
            if (record is not TRecord own)
                return null;
            var id = IdOf(name, own);
            // Set even when the add below fails, since the caller builds the path of the taken
            // file from it.
            name = id.ToString()!;
            // On a duplicate the record already in the table stays and the new one is dropped.
            return table(records).TryAdd(id, own);
        }

        // A god's record has no id: the file is named like the god.
        private TId IdOf(string name, TRecord record) => idOf != null ? idOf(record) : Enum.TryParse(name, out TId known) ? known : default;

        /// <summary>
        /// Walks the live dictionary, so adding a record to it during the enumeration makes the
        /// enumeration throw.
        /// </summary>
        public override IEnumerable<(string Name, object Record)> All(GameRecords records) => table(records).Select(r => (r.Key.ToString()!, (object)r.Value));
    }

    /// <summary>
    /// Keeps one object per class instead of a table, and names it after the property that holds
    /// it.
    /// </summary>
    private sealed class Configurations : Kind
    {
        public override void Add(GameRecords records, string name, ReadOnlySpan<byte> text)
        {
            // The overload below overwrites its ref argument, so it gets a copy and the file's
            // name is left to compare with.
            string place = name;
            // Read<object> accepts any record class, so this check does the sorting: a CardData
            // gives null, and a DeckConfigData passes only from DeckConfiguration.json.
            if (Add(records, ref place, RecordJson.Read<object>(text)) != true || place != name)
                throw new RecordException("no record belongs here");
        }

        /// <summary>
        /// Never gives false: a second configuration of the same class replaces the first, where a
        /// table would refuse it.
        /// </summary>
        public override bool? Add(GameRecords records, ref string name, object record)
        {
            switch (record)
            {
                case DeckConfigData decks:
                    records.DeckConfiguration = decks;
                    name = nameof(DeckConfiguration);
                    return true;
                case CardPoolConfigData pool:
                    records.CardPoolConfiguration = pool;
                    name = nameof(CardPoolConfiguration);
                    return true;
                case FastChatConfigData chat:
                    records.FastChatConfiguration = chat;
                    name = nameof(FastChatConfiguration);
                    return true;
                default:
                    return null;
            }
        }

        /// <summary>
        /// Gives three entries even when nothing was read, because the defaults count as records
        /// here.
        /// </summary>
        public override IEnumerable<(string Name, object Record)> All(GameRecords records) =>
        [
            (nameof(DeckConfiguration), records.DeckConfiguration),
            (nameof(CardPoolConfiguration), records.CardPoolConfiguration),
            (nameof(FastChatConfiguration), records.FastChatConfiguration),
        ];
    }
}
