using com.corvane.zep.data;
using Corvane.ZEP.Checks;

namespace GameData.Tests;

public sealed class CardSetCheckTests : IDisposable
{
    private static readonly DeckPresetId s_preset = Guid.Parse("0f8fad5b-d9cb-469f-a165-70867728950e");

    private readonly string m_folder = Directory.CreateTempSubdirectory().FullName;

    public static TheoryData<string, Action<GameRecords>> Faults => new()
    {
        { "cards/1.json> ExtensionId: there is no Extension 9", r => r.Cards[1].ExtensionId = 9 },
        { "cards/1.json> VersionModifications[0].VersionId: there is no Version 3", r => r.Cards[1].VersionModifications.Add(new() { VersionId = 3 }) },
        { "cards/1.json> GodType: God has no value 12", r => r.Cards[1].GodType = (God)12 },
        { "cards/1.json> has no target; cards without one name the own god", r => r.Cards[1].CastTarget = 0 },
        { "cards/1.json> needs one main trading card", r => r.TradingCards[1].IsMain = false },
        { "cards/1.json> has no price: there is none for Gold", r => r.Cards[1].Rarity = CardRarity.Gold },
        { "tradingCards/1187.json> is missing; the game needs it", r => r.TradingCards.Remove(1187) },
        { "cards> there is no relic card of the type Ochre", r => ((OvrinCardData)r.Cards[204]).OvrinType = OvrinType.Fake },
        { $"deckPresets/{s_preset}.json> the card 1 may not go in: InvalidGod", r => r.Cards[1].GodType = God.Skarn },
        { $"deckPresets/{s_preset}.json> holds 5 cards: NotEnoughcards", r => r.DeckPresets[s_preset].TradingCardIds.RemoveAt(0) },
        { "gods/Grask.json> has no preset deck to choose", r => r.DeckPresets[s_preset].Selectable = false },
        { "gods/Grask.json> has no card back", r => r.CardBacks[1].ForGod = God.Skarn },
        { "gods/Grask.json> the default customisations don't do: EmoteSlotEmpty", r => r.Customisations[12].Unlock = new UnlockWithQuestData() },
        { "evolutiveCards/1.json> has 8 levels", r => r.EvolutiveCards[1].Levels.RemoveAt(8) },
        { "evolutiveCards/1.json> its cards need a variant that lists them all", r => r.CardVariants[1].CardIds.Clear() },
        { "offerings/1.json> no level of an evolutive card gives it", r => r.EvolutiveCards[1].Levels[1].Offerings.Clear() },
        { "offerings/1.json> its reward needs a fixed amount", r => r.Offerings[1].Details = new TreasureOfferingDetailsData(new ZubelRewardItemData(1, 2)) },
        { "quests/1.json> Rewards[0].AvailableItems[0].BoosterId: there is no Booster 5", r => r.Quests.Add(1, new() { Id = 1, Rewards = [new RandomRewardItemData { AvailableItems = [new BoosterRewardItemData(5, 1)] }] }) },
    };

    public void Dispose() => Directory.Delete(m_folder, recursive: true);

    [Fact]
    public void A_whole_set_reads_back_from_its_files_without_a_problem()
    {
        Save(WholeSet());
        Write("rules/1.json", """[{"When":"Arrives","On":["NotCasterFilterData"],"Do":"Damage","Value":{"Effect":1}}]""");
        Assert.Empty(CardSetCheck.Run(Path.Combine(m_folder, "data"), Path.Combine(m_folder, "rules"), _ => true, _ => true));
    }

    [Theory]
    [MemberData(nameof(Faults))]
    public void Each_fault_is_named(string expected, Action<GameRecords> fault)
    {
        var records = WholeSet();
        fault(records);
        Assert.Contains(expected, CardSetCheck.Run(records));
    }

    [Fact]
    public void Missing_texts_and_pictures_are_named()
    {
        var problems = CardSetCheck.Run(WholeSet(), key => key is not "CARD_NAME_1" and not "GOD_Grask", card => card != 101);
        Assert.Equal(["cards/1.json> the text CARD_NAME_1 is missing", "gods/Grask.json> the text GOD_Grask is missing", "tradingCards/101.json> the card has no illustration"], problems);
    }

    [Fact]
    public void Files_that_are_no_records_are_named_and_the_rest_is_read()
    {
        Save(WholeSet());
        Write("data/cards/2.json", "{");
        Write("data/cards/1.json", RecordJson.Write(new SpellCardData { Id = 7 }));
        Write("data/gods/Zeus.json", "{}");
        Write("data/card/1.json", "{}");

        var problems = new List<string>();
        var records = GameRecords.Read(Path.Combine(m_folder, "data"), problems);

        Assert.Equal(["card/1.json> no record belongs here", "cards/1.json> holds the record 7", "cards/2.json> line 1: not JSON", "gods/Zeus.json> holds the record None"], problems.Select(p => p.Split(": Exp")[0]));
        Assert.Single(records.DeckPresets);
        Assert.Contains("cards/1.json> holds the record 7", Assert.Throws<RecordException>(() => GameRecords.Read(Path.Combine(m_folder, "data"))).Message);
    }

    [Theory]
    [InlineData("""{"Do":"Damage"}""", "a rules file is a list of rules")]
    [InlineData("""[{"Do":"Damage"},{"Do":"Explode"}]""", "rule 2: Do can't be Explode")]
    [InlineData("""[{"Do":"3"}]""", "rule 1: Do can't be 3")]
    [InlineData("""[{"When":"Sometimes","Do":"Draw"}]""", "rule 1: When can't be Sometimes")]
    [InlineData("""[{"When":"Dies"}]""", "rule 1: a rule must say what it does")]
    [InlineData("""[{"Do":"Draw","Untill":"TurnEnd"}]""", "rule 1: a rule has no part Untill")]
    [InlineData("""[{"Do":"Damage","On":["NoSuchFilterData"]}]""", "rule 1: NoSuchFilterData is no filter")]
    [InlineData("""[{"Do":"Damage","On":[{"$type":"com.corvane.zep.data.DamageData"}]}]""", "is no filter")]
    [InlineData("""[{"Do":"Damage","Value":{"Effect":2}}]""", "rule 1: the card has no such effect")]
    [InlineData("""[{"Do":"Summon","Value":{"$type":"com.corvane.zep.data.SpecificSummonCardFilter","CardDataId":999}}]""", "CardDataId: there is no CardData 999")]
    public void Rules_that_nobody_could_follow_are_named(string rules, string expected)
    {
        Save(WholeSet());
        Write("rules/1.json", rules);
        string problem = Assert.Single(CardSetCheck.Run(Path.Combine(m_folder, "data"), Path.Combine(m_folder, "rules")));
        Assert.StartsWith("rules/1.json> ", problem);
        Assert.Contains(expected, problem);
    }

    /// <summary>The smallest set with which the game starts: one god, its deck, and the cards that the game knows by number.</summary>
    private static GameRecords WholeSet()
    {
        var cards = new TestCards();
        var records = cards.Records;
        cards.Add<SpellCardData>(1, god: God.Grask).Effects = [new DamageData()];
        cards.Add<SpellCardData>(2);
        cards.Add<SummonCardData>(3, CardRarity.Infinite);
        cards.AddEvolutive(1, [(3, []), (3, [1]), .. Enumerable.Repeat((3u, Array.Empty<OfferingId>()), 7)]);
        cards.AddOffering(1, new BookOfferingDetailsData());
        foreach (uint id in new uint[] { 45, 190, 555, 589, 876, 1187, 1565, 1648 })
            cards.Add<AoeCardData>(id);
        foreach (var type in Enum.GetValues<OvrinType>())
            cards.Add<OvrinCardData>(200 + (uint)type).OvrinType = type;
        foreach (var card in records.Cards.Values)
            card.CastTarget = CastTarget.AlliedGod;

        records.Extensions.Add(1, new() { Id = 1 });
        records.Gods.Add(God.Grask, new());
        records.CardBacks.Add(1, new(1, isDefault: true, God.Grask));
        records.DeckPresets.Add(s_preset, new(s_preset, "First", God.Grask, selectable: true, unlockedDeck: true) { TradingCardIds = [1, 1, 1, 2, 2, 2] });
        records.Customisations.Add(1, new(1, CustomisationType.Pedestal, God.None, new UnlockedByDefault()));
        records.Customisations.Add(2, new(2, CustomisationType.Trophy, God.None, new UnlockedByDefault()));
        foreach (var entry in Enum.GetValues<FastChatEntry>())
        {
            uint id = 2 + (uint)entry;
            var kind = entry < FastChatEntry.EMOTE_1 ? CustomisationType.ChatDialog : CustomisationType.ChatEmote;
            records.Customisations.Add(id, new(id, kind, God.None, new ChatUnlockedByDefault(entry)));
        }
        return records;
    }

    private void Save(GameRecords records)
    {
        foreach (var (file, record) in records.All())
            Write("data/" + file, RecordJson.Write(record, indented: true));
    }

    private void Write(string file, string text)
    {
        string path = Path.Combine(m_folder, file);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
    }
}
