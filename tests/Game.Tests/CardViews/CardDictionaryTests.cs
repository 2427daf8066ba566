/*
 * Builds small card archives through a CardContent, loads them into the card and evolutive card
 * dictionaries, and checks what can be looked up afterwards and what makes the loading fail. Each
 * test adds or writes its assets and records first, then calls Build, and loads last, so content
 * written after Build would come too late. AddCard writes a card together with a main printing of
 * the same number, and Load runs the loading coroutine to its end before it hands the dictionary
 * back. xUnit makes a new instance for each test, so m_content starts empty and is disposed with
 * it.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Decks;

namespace Game.Tests.CardViews;

public sealed class CardDictionaryTests : IDisposable
{
    private const string CARDS = "data/cards";
    private static readonly Guid s_preset = Guid.Parse("0f8fad5b-d9cb-469f-a165-70867728950e");

    private readonly CardContent m_content = new();

    public void Dispose() => m_content.Dispose();

    [Fact]
    public void Cards_are_found_by_their_numbers_with_their_records()
    {
        AddCard(new SummonCardData { Id = 1, GodType = God.Grask, VersionModifications = [new() { VersionId = 4 }] });
        AddCard(new SpellCardData { Id = 2 });
        // A second printing of card 1, foil and not main. Card 1 now has printings 1 and 9, while
        // card 2 has just its main one, which is why GetFoil(2) gives null below.
        m_content.Add("tradingCards/9", new TradingCard(9, 1, isMain: false, isFoil: true), CARDS, """<TradingCardAsset uuid="9" cardDataAsset="1"/>""");
        m_content.Build("data/bin", CARDS);

        var cards = Load();

        Assert.False(cards.InitializationFailed);
        Assert.Equal((CardType.Summon, CardType.Spell), (cards.Get(1)!.CardType, cards.GetMain(2)!.CardType));
        Assert.Same(cards.GetCardData(1), cards.GetFoil(1)!.CardDataAsset);
        // The printings are sorted by their value first, so the order in which the dictionary
        // returns them isn't part of the check.
        Assert.Equal<TradingCardId>([1, 9], cards.GetAllTradingCards(1)!.Select(c => c.Id).Order(Comparer<TradingCardId>.Create((a, b) => a.Value.CompareTo(b.Value))));
        Assert.Equal<CardDataId>([1], cards.GetVersionModifications(4));
        // The two lookups differ for an unknown number: Get answers null, GetCardData throws.
        Assert.True(cards.Get(77) == null && cards.GetFoil(2) == null);
        Assert.Throws<KeyNotFoundException>(() => cards.GetCardData(77));
    }

    /// <summary>
    /// The first record is cut off and isn't JSON at all. The second is well-formed, so its $type
    /// is what makes it fail.
    /// </summary>
    [Theory]
    [InlineData("{")]
    [InlineData("""{"$type":"com.corvane.zep.data.DragonCardData, Corvane.ZEP.Data"}""")]
    public void A_card_without_a_good_record_stops_the_start(string record)
    {
        // Card 1 is whole, and the one bad record of card 2 is enough to fail the whole loading.
        // The errors are announced before the loading that logs them.
        LoggedErrors.Expect("cards/2.json", "data '2'");
        AddCard(new SpellCardData { Id = 1 });
        m_content.Write("archives/data/cards/Assets/cards/2.xml", """<CardDataAsset uuid="2"/>""");
        m_content.Write("archives/data/bin/Assets/Data/bindata/cards/2.json", record);
        m_content.Build("data/bin", CARDS);
        Assert.True(Load().InitializationFailed);
    }

    [Fact]
    public void Two_cards_of_one_number_stop_the_start()
    {
        LoggedErrors.Expect("'twin'");
        AddCard(new SpellCardData { Id = 1 });
        // The file has a name of its own but carries number 1 like the card before it, so the
        // clash is between the numbers and not the file names.
        m_content.Write("archives/data/cards/Assets/cards/twin.xml", """<CardDataAsset uuid="1"/>""");
        m_content.Build("data/bin", CARDS);
        Assert.True(Load().InitializationFailed);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)] // the variant's record is broken
    public void Evolutive_cards_load_while_the_frames_go_on(bool isWhole)
    {
        LoggedErrors.Expect("cardVariants/2.json", "named '2'");
        // Evolutive card 1 has card 7 at its one level, and variant 2 lists card 7 too. Both
        // lookups below therefore start from 7, though no card of that number is in the archive.
        m_content.Add("evolutiveCards/1", new EvolutiveCardData(1) { Levels = [new(0, 7)] }, CARDS, """<EvolutiveCardAsset uuid="1"/>""");
        m_content.Add("cardVariants/2", new CardVariantData(2) { CardIds = [7] }, CARDS, """<CardVariantAsset uuid="2"/>""");
        // Overwrites the record that Add has just written, so it has to stand after Add and before
        // Build.
        if (!isWhole)
            m_content.Write("archives/data/bin/Assets/Data/bindata/cardVariants/2.json", "{");
        m_content.Build("data/bin", CARDS);
        var evolutive = new EvolutiveCardDictionary();
        var loading = GameSingleton.Instance.Run(evolutive.InitializeAsync(CARDS));
        m_content.Bench.Until(() => !loading.Running);
        // A broken variant leaves the dictionary uninitialised and the variant unknown, but the
        // loading still ends, or the wait above would never be over.
        Assert.Equal((isWhole, isWhole), (evolutive.Initialized, evolutive.GetCardVariantByCardId(7) != null));
        Assert.Same(evolutive.GetCard(1), evolutive.GetCardByTradingCard(7));
    }

    [Fact]
    public void Presets_become_decks_of_the_cards_that_were_loaded()
    {
        AddCard(new SummonCardData { Id = 1, GodType = God.Grask });
        m_content.Add("evolutiveCards/1", new EvolutiveCardData(1) { Levels = [new(0, 1)] }, CARDS, """<EvolutiveCardAsset uuid="1"/>""");
        m_content.Add("cardVariants/1", new CardVariantData(1) { CardIds = [1] }, CARDS, """<CardVariantAsset uuid="1"/>""");
        // The preset holds card 1 twice and the configuration below allows two cards in a deck, so
        // the deck is exactly full and counts as valid. The difficulty is in the asset and not in
        // the record.
        m_content.Add($"deckPresets/{s_preset}", new DeckPresetData(s_preset, "First", God.Grask, true, false) { TradingCardIds = [1, 1] }, "factories/prefab_factories", $"""<DeckPreset uuid="{s_preset}" difficulty="2"/>""");
        m_content.Add("cardBacks/5", new CardBackData(5, true, God.Grask), "factories/prefab_factories", """<CardBackAsset uuid="5"/>""");
        m_content.Add("config/DeckConfiguration", new DeckConfigData { MaxCardPerDeck = 2 }, "factories/prefab_factories", $"""<DeckConfiguration deckPresets="{s_preset}" cardBacks="5"/>""");
        m_content.Build("data/bin", CARDS, "factories/prefab_factories");
        var cards = Load();
        var evolutive = new EvolutiveCardDictionary();
        // Loads at once, without frames in between. Both dictionaries have to be filled before
        // MakeCatalogue gets them.
        Assert.True(evolutive.Initialize(CARDS));
        var configuration = AssetBundleManager.LoadAssetImmediate<DeckConfiguration>("factories/prefab_factories", "DeckConfiguration")!;
        configuration.LoadData();

        var catalogue = configuration.MakeCatalogue(cards, evolutive, [], []);

        var deck = configuration.GetDeckPreset(God.Grask)!;
        Assert.Equal((DeckValidity.Valid, 2, true), (DeckValidator.IsDeckValid(deck), deck.GetCardVariantCount(), configuration.IsDeckPreset(s_preset)));
        Assert.Empty(configuration.DeckPresetsUnlockable);
        Assert.Equal(2, configuration.GetDeckPresetDifficulty(God.Grask));
        // Card back 5 is found by its god as well as by its number. No card back belongs to Skarn,
        // so that lookup gives null.
        Assert.True(configuration.GetCardBack(God.Grask) == configuration.GetCardBack(5u) && configuration.GetCardBack(God.Skarn) == null);
        Assert.Contains(1, catalogue.BaseTradingCards.Select(c => (int)c.Value));
    }

    [Fact]
    public void Cards_of_a_fight_are_known_by_their_numbers()
    {
        LoggedErrors.Expect("carte inconnue 77");
        AddCard(new SpellCardData { Id = 1 });
        m_content.Build("data/bin", CARDS);
        var cards = Load();

        // Number 77 isn't in the dictionary. It is logged and still takes its place in the deck as
        // a card without a printing, so the deck keeps its length. Instances are numbered by
        // position: card 1 becomes instance 0 and the unknown one instance 1.
        var deck = DeckInstance.Create(cards, [1, 77]);
        Assert.Equal([true, false], deck.Select(c => c.HasTradingCard));
        Assert.Throws<NotImplementedException>(() => deck.GetCard(1)!.TradingCard);

        // An instance with number 0 is there already. The new one takes its place but goes to the
        // end, so the order changes from 0, 1 to 1, 0.
        deck.AddCard(new CardInstance(0, cards.Get(1)!));
        Assert.Equal([1, 0], deck.Select(c => c.Id.Value));
        Assert.Null(deck.GetCard(5));
        // Two instances are equal when number and card agree, even if they are different objects.
        // An unknown card of the same number isn't equal to a known one.
        Assert.Equal(new CardInstance(3, cards.Get(1)!), new CardInstance(3, cards.Get(1)!));
        Assert.False(new CardInstance(3, cards.Get(1)!).Equals(new UnknownCardInstance(3)));
    }

    /// <summary>
    /// Gives the card and its main printing the same number, so a test can use one number for both.
    /// Has to be called before Build.
    /// </summary>
    private void AddCard(CardData card)
    {
        m_content.Add($"cards/{card.Id}", card, CARDS, $"""<CardDataAsset uuid="{card.Id}"/>""");
        m_content.Add($"tradingCards/{card.Id}", new TradingCard(card.Id.Value, card.Id, isMain: true, isFoil: false), CARDS, $"""<TradingCardAsset uuid="{card.Id}" cardDataAsset="{card.Id}"/>""");
    }

    /// <summary>
    /// Needs a finished Build. The dictionary is returned after a failed loading too, so callers
    /// have to look at InitializationFailed themselves.
    /// </summary>
    private TradingCardDictionary Load()
    {
        var cards = new TradingCardDictionary();
        var loading = GameSingleton.Instance.Run(cards.InitializeCardAsync(CARDS));
        m_content.Bench.Until(() => !loading.Running);
        return cards;
    }
}
