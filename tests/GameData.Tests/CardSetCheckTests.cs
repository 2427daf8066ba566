/*
 * Checks that CardSetCheck and the readers of card sets name each kind of mistake an author can
 * make, with the file and the place in it. WholeSet builds a small set without faults, and a test
 * spoils one thing in it or writes a broken file beside it. Some tests check the records in
 * memory; others go through Save and CheckSaved, which write them to m_folder and read them back
 * strictly. A new demand in the checks must therefore be met by WholeSet too, or tests that expect
 * a single problem or none will fail.
 */
using System.Text;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;

namespace GameData.Tests;

public sealed class CardSetCheckTests : IDisposable
{
    /// <summary>
    /// Fixed, because the expected messages in Faults contain the name of the deck's file, which is
    /// made from this id.
    /// </summary>
    private static readonly DeckPresetId s_preset = Guid.Parse("0f8fad5b-d9cb-469f-a165-70867728950e");

    /// <summary>
    /// xUnit makes a new object for each case, so each has a folder of its own and no rules file
    /// leaks from one case into the next.
    /// </summary>
    private readonly string m_folder = Directory.CreateTempSubdirectory().FullName;

    /// <summary>
    /// Pairs the beginning of a message with the change to WholeSet that must cause it. The numbers
    /// come from that set: its deck has 6 cards, so taking one away gives "holds 5 cards"; its
    /// evolutive card has 9 levels, so removing index 8 leaves 8. The relic 204 is 200 plus the
    /// value of its type, so changing it leaves no Ochre. The chat entry at place 10 is the
    /// customisation 12, as ids there are the place plus 2. Paths begin with "cards/" once only,
    /// because these records are never saved under a folder.
    /// </summary>
    public static TheoryData<string, Action<GameRecords>> Faults => new()
    {
        { "cards/1.json> ExtensionId: there is no Extension 9", r => r.Cards[1].ExtensionId = 9 },
        { "cards/1.json> VersionModifications[0].VersionId: there is no Version 3", r => r.Cards[1].VersionModifications.Add(new() { VersionId = 3 }) },
        { "cards/1.json> GodType: God has no value 12", r => r.Cards[1].GodType = (God)12 },
        { "cards/1.json> UniversalAvailableTime: there is no such date", r => r.Cards[1].UniversalAvailableTime = new() { Year = 2027, Month = 2, Day = 30 } },
        { "dungeons> the game doesn't start without one", r => r.Dungeons.Clear() },
        { "cards/1.json> has no target; spells without one name the own god, 10 AlliedGod", r => r.Cards[1].CastTarget = 0 },
        { "cards/3.json> a creature needs a cell as its target: 2 EmptyCell, 12 EmptyAlliedSpawnCells", r => r.Cards[3].CastTarget = CastTarget.AlliedGod },
        { "cards/3.json> a creature needs a cell as its target: 2 EmptyCell, 12 EmptyAlliedSpawnCells", r => r.Cards[3].CastTarget = CastTarget.Cell },
        { "cards/45.json> an area needs a cell as its target: 1 Cell, 2 EmptyCell", r => r.Cards[45].CastTarget = CastTarget.AnyRow },
        { "cards/3.json> needs life", r => ((SummonCardData)r.Cards[3]).Life = 0 },
        { "cards/1.json> costs less than nothing", r => r.Cards[1].CostAP = -2 },
        { "cards/1.json> nobody can ever pay this", r => r.Cards[1].SecondaryCosts.Add(new CardCost { Quantity = 1 }) },
        { "cards/1.json> this costs nothing", r => r.Cards[1].SecondaryCosts.Add(new ApReserveCost()) },
        { "cards/1.json> nobody can recycle this card, so the change needs \"Recyclable\": false", r => r.Cards[1].VersionModifications.Add(new() { VersionId = 1 }) },
        { "cards/1.json> needs one main trading card", r => r.TradingCards[1].IsMain = false },
        { "cards/1.json> has no price: there is none for Gold", r => r.Cards[1].Rarity = CardRarity.Gold },
        { "cards> there is no trading card 1187; the game needs it", r => r.TradingCards.Remove(1187) },
        { "cards> there is no relic card of the type Ochre", r => ((OvrinCardData)r.Cards[204]).OvrinType = OvrinType.Fake },
        { $"deckPresets/{s_preset}.json> the card 1 may not go in: it is one of Skarn, and the deck is for Grask", r => r.Cards[1].GodType = God.Skarn },
        { $"deckPresets/{s_preset}.json> the deck is for Grask, but has cards of Skarn; write \"God\": {(int)God.Skarn}", r => r.Cards[1].GodType = r.Cards[2].GodType = God.Skarn },
        { $"deckPresets/{s_preset}.json> holds 5 cards, and a deck has 6", r => r.DeckPresets[s_preset].TradingCardIds.RemoveAt(0) },
        { $"deckPresets/{s_preset}.json> Grask has no other deck to begin with; write \"Selectable\": true", r => r.DeckPresets[s_preset].Selectable = false },
        { "cardBacks/2.json> Grask has a card back already, cardBacks/1.json, and fights show only one; take \"ForGod\" away here", r => r.CardBacks.Add(2, new(2, isDefault: false, God.Grask)) },
        { "gods/Grask.json> has no card back", r => r.CardBacks[1].ForGod = God.Skarn },
        { $"gods/Grask.json> players begin with a deck of Grask, deckPresets/{s_preset}.json, and can't choose him", r => r.Gods[God.Grask].Availability = GodAvailability.AiOnly },
        { $"deckPresets/{s_preset}.json> players can't choose Grask, but would meet this deck everywhere", r => (r.Gods[God.Grask].Availability, r.DeckPresets[s_preset].UnlockedDeck) = (GodAvailability.AiOnly, false) },
        { "customisation/4.json> the place 1 is taken by customisation/3.json; 2 is free", r => r.Customisations[4].Unlock = new ChatUnlockedByDefault(FastChatEntry.TEXT_1) },
        { "customisations> nobody has anything at the place 10 of the quick chat", r => r.Customisations[12].Unlock = new UnlockWithQuestData() },
        { "evolutiveCards/1.json> has 8 levels", r => r.EvolutiveCards[1].Levels.RemoveAt(8) },
        { "evolutiveCards/1.json> its cards need a variant that lists them all", r => r.CardVariants[1].CardIds.Clear() },
        { "evolutiveCards/1.json> these are the levels 1 to 9 in their order, so this one needs \"Level\": 9", r => r.EvolutiveCards[1].Levels[8].Level = 8 },
        { "offeringSheets/1.json> 1 stands here already", r => r.OfferingSheets[1].Offerings.Add(1) },
        { "offeringSheets/1.json> the page has no Offerings, so nobody ever fills it", r => r.OfferingSheets[1].Offerings.Clear() },
        { "config/DeckConfiguration.json> no player could keep a deck", r => r.DeckConfiguration.MaxDeck = 0 },
        { "config/FastChatConfiguration.json> nobody could say anything", r => r.FastChatConfiguration.MessagesLimit.Treshold = 0 },
        { "quests/1.json> Rewards[0]: gives nothing: its TradingCardIds are empty", r => r.Quests.Add(1, new() { Id = 1, Rewards = [new CardListRewardItemData()] }) },
        { "offerings/1.json> no level of an evolutive card gives it", r => r.EvolutiveCards[1].Levels[1].Offerings.Clear() },
        { "offerings/2.json> 2 lies on no page of the album; it belongs among the Offerings of offeringSheets/1.json", r => r.Offerings.Add(2, new(2, new BookOfferingDetailsData())) },
        { "offerings/1.json> its reward needs a fixed amount", r => r.Offerings[1].Details = new TreasureOfferingDetailsData(new ZubelRewardItemData(1, 2)) },
        { "offeringSheets/1.json> the album can't show a FragmentRewardItemData; it shows ", r => r.OfferingSheets[1].CompletionReward = new FragmentRewardItemData() },
        { "quests/1.json> Rewards[0].AvailableItems[0].BoosterId: there is no Booster 5", r => r.Quests.Add(1, new() { Id = 1, Rewards = [new RandomRewardItemData { AvailableItems = [new BoosterRewardItemData(5, 1)] }] }) },
    };

    /// <summary>
    /// Recursive, since the folder is full of records by now and a plain delete would fail.
    /// </summary>
    public void Dispose() => Directory.Delete(m_folder, recursive: true);

    [Fact]
    public void A_whole_set_reads_back_from_its_files_without_a_problem()
    {
        // The first "cards" is the folder of the set, the second that of the card records in it.
        // Effects are counted from 1 here: the creature 3 has a single effect, so 1 finds it,
        // while 2 is refused in the rules cases below. The rules are written first, because
        // CheckSaved reads the folder as soon as it has saved the records, and saving leaves this
        // file alone.
        Write("cards/cards/3.rules.json", """[{"When":"Arrives","On":["NotCasterFilterData"],"Do":"Damage","Value":{"Effect":1}}]""");
        Assert.Empty(CheckSaved(WholeSet()));
    }

    [Theory]
    [MemberData(nameof(Faults))]
    public void Each_fault_is_named(string expected, Action<GameRecords> fault)
    {
        // Built anew for each case, since the fault changes the records in place.
        var records = WholeSet();
        fault(records);
        // One fault may bring others with it, so it is enough that the expected message is among
        // the problems. Only its beginning is compared, which lets a row leave out the end of a
        // long message.
        Assert.Contains(CardSetCheck.Run(records), p => p.ToString().StartsWith(expected, StringComparison.Ordinal));
    }

    /// <summary>
    /// Each row replaces a sound piece of the card 1 with a broken one: a text for a truth value, a
    /// number among the effects, an unknown class, and a lost comma. The comma makes the whole file
    /// unreadable, so that row has an empty place and is told by its line instead.
    /// </summary>
    [Theory]
    [InlineData("\"IsToken\": false", "\"IsToken\": \"false\"", "IsToken", "IsToken: the text \"false\" in place of true or false; write it without quotes")]
    [InlineData("\"Effects\": [", "\"Effects\": [7, ", "Effects[0]", "Effects[0]: 7 in place of an object for EffectData")]
    [InlineData("data.SpellCardData", "data.SpelCardData", "$type", "$type: there is no class SpelCardData")]
    [InlineData("\"IsToken\": false,", "\"IsToken\": false", "", "line ")]
    public void A_card_that_cant_be_read_is_told_once_though_decks_need_it(string sound, string broken, string place, string expected)
    {
        var records = WholeSet();
        records.TradingCards.Clear();
        Save(records, "cards");
        string card = File.ReadAllText(Path.Combine(m_folder, "cards/cards/1.json"));
        // If the written form of a card ever changes, Replace would find nothing and leave the
        // card sound. This line then shows the true cause, rather than a missing problem further
        // down.
        Assert.Contains(sound, card);
        Write("cards/cards/1.json", card.Replace(sound, broken));
        // Rules for the unreadable card, which must not be reported as well.
        Write("cards/cards/1.rules.json", """[{"Do":"Draw"}]""");

        var problems = new List<RecordProblem>();
        var set = CardSet.ReadStrictly(m_folder, problems.Add);
        // The reader's problems and those of the check go into one list. The deck of WholeSet
        // holds the card 1 three times, so a check that complained about the card it can't find
        // would break the Single below.
        problems.AddRange(CardSetCheck.Run(set, _ => true, _ => true));

        var problem = Assert.Single(problems);
        Assert.Equal(place, problem.Place);
        Assert.StartsWith($"cards/cards/1.json> {expected}", problem.ToString());
    }

    /// <summary>
    /// The two functions deny just the named texts and pictures and grant the rest. The keys they
    /// get have no ending: "cards/2" is asked for, and the message speaks of pictures/cards/2.svg.
    /// Order counts in this comparison, with the missing texts before the pictures. CheckSaved also
    /// demands that the problems have no place, since they concern a card or god as a whole.
    /// </summary>
    [Fact]
    public void Missing_texts_and_pictures_are_named()
        => Assert.Equal(
        [
            "cards/cards/1.json> the text CARD_NAME_1 is missing", "cards/gods/Grask.json> the text GOD_Grask is missing",
            "cards/cards/2.json> the card has no picture pictures/cards/2.svg", "cards/cards/3.json> the creature has no picture for the board, pictures/summons/3.svg",
        ], CheckSaved(WholeSet(), key => key is not "CARD_NAME_1" and not "GOD_Grask", picture => picture is not "cards/2" and not "summons/3"));

    [Fact]
    public void A_spell_that_does_nothing_is_told()
    {
        var records = WholeSet();
        records.Cards[2].Effects = [];
        Assert.Equal(["cards/cards/2.json> the spell does nothing: it has neither Effects nor rules, cards/cards/2.rules.json"], CheckSaved(records));
        // Rules alone are enough for a spell. The second CheckSaved writes the same records over
        // the old ones and leaves this file where it is, so the complaint must vanish although
        // Effects is still empty.
        Write("cards/cards/2.rules.json", """[{"Do":"Draw"}]""");
        Assert.Empty(CheckSaved(records));
    }

    [Fact]
    public void What_a_card_asks_for_or_says_in_vain_is_told()
    {
        var records = WholeSet();
        records.Cards[2].SecondaryTarget = [CastTarget.AlliedSummon];
        // Only RangeMin is set, and RangeMax stays at its default of 2, as the Range case among
        // the rules shows. A minimum of 3 is thus above the maximum, and the problem is placed at
        // RangeMax.
        records.Cards[3].Effects = [new ShooterRangeData { RangeMin = new ConstIntegerValue(3) }, new DamageData(), new CreateCardCounterData()];
        records.Cards[1].CastTarget = CastTarget.AlliedGod;
        records.Cards.Add(7, new AoeCardData { Id = 7, ExtensionId = 1, CastTarget = CastTarget.Cell });
        // Compares places, not messages. A problem that concerns a whole file has no place and
        // becomes "", and others get the number of their card in front. Sorting by ordinal value
        // makes the order of the checks irrelevant, but the count still matters: a seventh problem
        // fails the test.
        Assert.Equal(["", "1: CastTarget", "2: SecondaryTarget", "3: Effects[0].RangeMax", "3: Effects[1]", "3: Effects[2]"],
            CardSetCheck.Run(Saved(records)).Select(static p => p.Place.Length == 0 ? "" : $"{Path.GetFileNameWithoutExtension(p.File)}: {p.Place}").Order(StringComparer.Ordinal));
    }

    [Fact]
    public void Files_that_are_no_records_are_named_and_the_rest_is_read()
    {
        // The sound set goes first, as the lines below overwrite two of its cards and add two
        // strays. In the other order, saving would repair the cards again.
        Save(WholeSet(), "data");
        Write("data/cards/2.json", "{");
        // A readable record under the wrong name: the file says 1 and the record says 7.
        Write("data/cards/1.json", RecordJson.Write(new SpellCardData { Id = 7 }));
        // An empty object is valid JSON, but its god stays None, which doesn't fit the name Zeus.
        Write("data/gods/Zeus.json", "{}");
        Write("data/card/1.json", "{}");

        var problems = new List<string>();
        var records = GameRecords.Read(Path.Combine(m_folder, "data"), problems);

        // The cut at ": Exp" drops the JSON parser's own explanation, so the test doesn't depend
        // on its wording.
        Assert.Equal(["card/1.json> no record belongs here", "cards/1.json> holds the record 7", "cards/2.json> line 1: not JSON", "gods/Zeus.json> holds the record None"], problems.Select(p => p.Split(": Exp")[0]));
        // The deck is still read, although neither of the two cards it is made of could be taken
        // from its file.
        Assert.Single(records.DeckPresets);
        // Without a list to fill, Read throws instead, and the message of the exception holds the
        // problems.
        Assert.Contains("cards/1.json> holds the record 7", Assert.Throws<RecordException>(() => GameRecords.Read(Path.Combine(m_folder, "data"))).Message);
    }

    // The card 3 is a creature with one effect, 1 a spell and 45 an area.
    [Theory]
    [InlineData(3, """{"Do":"Damage"}""", "", "a rules file is a list of rules")]
    [InlineData(3, """[{"Do":"Damage"},{"Do":"Explode"}]""", "[1].Do", "rule 2: Do can't be Explode")]
    [InlineData(3, """[{"Do":"3"}]""", "[0].Do", "rule 1: Do can't be 3")]
    [InlineData(3, """[{"When":"Sometimes","Do":"Draw"}]""", "[0].When", "rule 1: When can't be Sometimes")]
    [InlineData(3, """[{"When":"Dies"}]""", "[0]", "rule 1: a rule must say what it does")]
    [InlineData(3, """[{"Do":"Draw","Untill":"TurnEnd"}]""", "[0].Untill", "rule 1: a rule has no part Untill")]
    [InlineData(3, """[{"Do":"Damage","On":["SideFilterData","NoSuchFilterData"]}]""", "[0].On[1]", "rule 1: NoSuchFilterData is no filter")]
    [InlineData(3, """[{"Do":"Damage","On":[{"$type":"com.corvane.zep.data.DamageData"}]}]""", "[0].On[0]", "is no filter")]
    [InlineData(3, """[{"Do":"Damage","On":["\ud800"]}]""", "[0].On[0]", "rule 1: not a text")]
    [InlineData(3, """[{"Do":"Damage","On":[{"$type":"com.corvane.zep.data.SideFilterData","Valeu":1}]}]""", "[0].On[0].Valeu", "SideFilterData has no member Valeu")]
    [InlineData(3, """[{"Do":"Damage","Value":{"Effect":2}}]""", "[0].Value", "rule 1: the card has no such effect")]
    [InlineData(3, """[{"Do":"Cost","On":[{"$type":"com.corvane.zep.data.NegateCardsFilter","Filter":{"$type":"com.corvane.zep.data.FoilCardFilter"}}],"Value":-1}]""", "[0].On", "rule 1: the client can't apply")]
    [InlineData(3, """[{"Do":"Cost","On":[{"$type":"com.corvane.zep.data.SpellCardsFilter","Rarity":1}],"Value":-1}]""", "[0].On", "rule 1: the client can't apply")]
    [InlineData(3, """[{"Do":"Cost","On":["SummonCardsFilter","AllCardsFilter"],"Value":-1}]""", "[0].On", "rule 1: the client is told a single filter")]
    [InlineData(3, """[{"Do":"Summon","Value":{"$type":"com.corvane.zep.data.SpecificSummonCardFilter","CardDataId":999}}]""", "[0].Value.CardDataId", "there is no CardData 999")]
    [InlineData(3, """[{"Do":"Give","Value":999}]""", "[0].Value", "rule 1: Give needs a card as its value; there is no card 999")]
    [InlineData(3, """[{"Do":"Summon","Value":1}]""", "[0].Value", "rule 1: the card 1 is no creature")]
    [InlineData(3, """[{"Do":"Area","Value":3}]""", "[0].Value", "rule 1: the card 3 is no area")]
    [InlineData(3, """[{"When":"Entered","Do":"Draw"}]""", "[0].When", "rule 1: Entered never comes for this kind of card")]
    [InlineData(1, """[{"When":"Dies","Do":"Draw"}]""", "[0].When", "rule 1: Dies never comes for this kind of card; there is Played")]
    [InlineData(1, """[{"If":"Success","Do":"Draw"}]""", "[0].If", "rule 1: no line above it throws a coin")]
    [InlineData(3, """[{"Do":"Coin"},{"When":"Dies","If":"Failure","Do":"Draw"}]""", "[1].If", "put {\"When\": \"Dies\", \"Do\": \"Coin\"} before it")]
    [InlineData(3, """[{"When":"Always","Do":"Damage","Value":1}]""", "[0].Do", "rule 1: Damage happens once, and Always takes what lasts: Attack, ")]
    [InlineData(3, """[{"When":"CounterFull","Do":"Draw"}]""", "[0].When", "rule 1: the card has no counter, so CounterFull never comes; put a CreateCardCounterData among its Effects")]
    [InlineData(3, """[{"When":"EnemyDies","Do":"Count"}]""", "[0].Do", "rule 1: the card has no counter, so Count does nothing")]
    [InlineData(3, """[{"Do":"Damage","On":["SideFilterData","WoundsFilterData",{"$type":"com.corvane.zep.data.SideFilterData","Value":1}]}]""", "[0].On[2]", "rule 1: Damage reaches nobody: nothing is left behind SideFilterData, which excludes what stands before it")]
    [InlineData(3, """[{"Do":"Damage","Value":1,"On":["SideFilterData",{"$type":"com.corvane.zep.data.IsOneOfFilterData","Aoe":true}]}]""", "[0].On[1]", "rule 1: Damage reaches only creatures and relics, and IsOneOfFilterData leaves none of them")]
    [InlineData(3, """[{"Do":"Draw","On":["OnSameRowFilterData"]}]""", "[0].On[0]", "rule 1: Draw reaches only players, and OnSameRowFilterData leaves none of them")]
    [InlineData(1, """[{"Do":"Reveal"}]""", "[0].Do", "rule 1: the spell is aimed at a creature, and Reveal reaches only relics; say which with \"On\", or give the card another CastTarget")]
    [InlineData(3, """[{"When":"Always","Do":"Attack","Value":1}]""", "[0].Until", "rule 1: Always holds as long as the card stands; write \"Until\": \"Source\"")]
    [InlineData(3, """[{"Do":"Draw","If":[{"$type":"com.corvane.zep.data.IsOneOfFilterData"}]}]""", "[0].If[0]", "rule 1: this never holds: nothing is left behind IsOneOfFilterData")]
    [InlineData(45, """[{"Do":"Draw"}]""", "[0].When", "rule 1: Played never comes for this kind of card; there is Entered")]
    [InlineData(3, """[{"When":"Arrives","Do":"Summon","Value":3}]""", "[0].Do", "rule 1: Summon needs a free cell, and without On it is the one where the creature itself stands; say where with")]
    [InlineData(1, """[{"Do":"UnblockRow"}]""", "[0].Do", "rule 1: nobody aims at a closed row or stands in it; say where with")]
    [InlineData(3, """[{"When":"Arrives","On":["KillerFilterData"],"Do":"Kill"}]""", "[0].On[0]", "rule 1: KillerFilterData leaves nobody but at the moment Dies")]
    [InlineData(3, """[{"When":"Arrives","On":["CellsAroundTriggererFilterData"],"Do":"Kill"}]""", "[0].On[0]", "rule 1: nobody sets off the moment Arrives")]
    [InlineData(3, """[{"On":[{"$type":"com.corvane.zep.data.ManhattanDistanceFilterData","Min":3,"Max":2}],"Do":"Kill"}]""", "[0].On[0].Max", "rule 1: Max is 2, less than Min, 3")]
    [InlineData(3, """[{"Do":"Property","Value":999}]""", "[0].Value", "rule 1: SummonProperty has no value 999; ./dev tables properties has all")]
    [InlineData(3, """[{"Do":"Recall","Value":7}]""", "[0].Value", "rule 1: MoveCardSourceLocation has no value 7; there is 0 Top, 1 Random, 2 Bottom")]
    [InlineData(3, """[{"Do":"Family","Value":87}]""", "[0].Value", "rule 1: Family needs a SpecificSummonFamilyFilterData as its Value, with the Family 87")]
    [InlineData(3, """[{"Do":"Armor","Value":0}]""", "[0].Value", "rule 1: Armor does nothing with 0")]
    [InlineData(3, """[{"When":"Wounded","Do":"Shoot"}]""", "[0].Do", "rule 1: without On the creature itself is meant, and Shoot takes another one; say whom with")]
    [InlineData(3, """[{"When":"Dies","Do":"Heal","Value":2}]""", "[0].Do", "rule 1: without On the creature itself is meant, which is gone when it Dies")]
    [InlineData(3, """[{"When":"TurnEnds","Do":"Attack","Value":2,"Until":"TurnEnd"}]""", "[0].Until", "rule 1: TurnEnds is the last moment of the turn, so Attack ends as it begins")]
    [InlineData(1, """[{"Do":"Property","Value":36,"Until":"TurnEnd"}]""", "[0].Until", "rule 1: the rival's creatures walk in his turn, and Rooted ends before it; write \"Until\": \"NextTurn\"")]
    [InlineData(3, """[{"When":"Arrives","On":[{"$type":"com.corvane.zep.data.SideFilterData","Value":1}],"Do":"Movement","Value":-1,"Until":"TurnEnd"}]""", "[0].Until", "rule 1: the rival's creatures walk in his turn, and Movement ends before it")]
    [InlineData(3, """[{"Do":"Draw","Until":"TurnEnd"}]""", "[0].Until", "rule 1: Draw happens once and never ends")]
    [InlineData(3, """[{"Do":"Silence","Value":2}]""", "[0].Value", "rule 1: Silence never reads a Value")]
    [InlineData(3, """[{"Do":"Property"}]""", "[0].Do", "rule 1: Property needs a Value that says which")]
    [InlineData(3, """[{"Do":"Coin","On":["SideFilterData"]}]""", "[0].On", "rule 1: Coin reaches nobody")]
    [InlineData(1, """[{"On":["SideFilterData"],"Do":"Shoot"}]""", "[0].Do", "rule 1: only a creature can do Shoot")]
    [InlineData(45, """[{"When":"TurnStarts","Do":"Attack","Value":1}]""", "[0].Do", "rule 1: at this moment nobody has entered the area, and Attack reaches only creatures")]
    [InlineData(3, """[{"Do":"Attack","Value":{"$type":"com.corvane.zep.data.SecondaryTargetCurrentAttackValue"}}]""", "[0].Value", "rule 1: the card has no second target, so SecondaryTargetCurrentAttackValue is always 0")]
    [InlineData(3, """[{"Do":"Attack","Value":{"$type":"com.corvane.zep.data.TriggeringDiceValue"}}]""", "[0].Value", "rule 1: nothing has thrown a die, so TriggeringDiceValue is 0; put {\"Do\": \"Die\"} before this line")]
    [InlineData(3, """[{"Do":"Attack","Value":{"$type":"com.corvane.zep.data.DiceValue","DiceCount":1}}]""", "[0].Value", "rule 1: DiceValue throws nothing")]
    [InlineData(3, """[{"Do":"Attack","Value":{"$type":"com.corvane.zep.data.NumberOfSummonValue"}}]""", "[0].Value", "rule 1: NumberOfSummonValue counts for nothing: its ValuePerSummon is 0")]
    [InlineData(3, """[{"Do":"Range","Value":{"$type":"com.corvane.zep.data.ShooterRangeData","RangeMin":{"$type":"com.corvane.zep.data.ConstIntegerValue","Value":3}}}]""", "[0].Value.RangeMax", "rule 1: RangeMax is 2, less than RangeMin, 3")]
    public void Rules_that_nobody_could_follow_are_named(uint card, string rules, string place, string expected)
    {
        // Must be written before CheckSaved, which reads the folder. The records saved there don't
        // touch this name.
        Write($"cards/cards/{card}.rules.json", rules);
        // A single problem is allowed for each row, so a mistake must not set off a second
        // complaint. CheckSaved compares the place, which counts from 0, while messages count
        // rules from 1: an unknown Do in the second rule is at [1].Do and is told as "rule 2".
        string problem = Assert.Single(CheckSaved(WholeSet(), place: place));
        Assert.StartsWith($"cards/cards/{card}.rules.json> ", problem);
        // Looks anywhere in the message, because some rows give only a piece from its middle, such
        // as "is no filter" or the advice at its end.
        Assert.Contains(expected, problem);
    }

    [Fact]
    public void Bytes_that_are_no_text_are_told_with_their_rule()
    {
        // In Latin-1 the é is the single byte E9. In UTF-8 that byte opens a sequence of three,
        // and the quotation mark after it can't continue one, so the text of the second rule is
        // broken while the first stays readable.
        byte[] rules = Encoding.Latin1.GetBytes("""[{"Do":"Draw"},{"Do":"Dé"}]""");
        // Write makes the folder, which WriteAllBytes wouldn't do; the empty text is replaced at
        // once.
        Write("cards/cards/3.rules.json", "");
        File.WriteAllBytes(Path.Combine(m_folder, "cards/cards/3.rules.json"), rules);
        Assert.StartsWith("cards/cards/3.rules.json> rule 2: not a text", Assert.Single(CheckSaved(WholeSet(), place: "[1].Do")));
    }

    /// <summary>The smallest set with which the game starts: one god, its deck, and the cards that the game knows by number.</summary>
    private static GameRecords WholeSet()
    {
        var cards = new TestCards();
        var records = cards.Records;
        // Of the deck's two cards, this one is given to Grask by name. The fault cases turn it, or
        // both, over to Skarn, and the check words the two situations differently.
        cards.Add<SpellCardData>(1, god: God.Grask).Effects = [new DamageData()];
        cards.Add<SpellCardData>(2).Effects = [new DamageData()];
        var creature = cards.Add<SummonCardData>(3, CardRarity.Infinite);
        (creature.Life, creature.MovementPoint) = (1, 1);
        // The only effect of the creature. The rules cases count on that when they ask for effect
        // 2 and expect to be refused.
        creature.Effects = [new ShooterRangeData()];
        // Nine levels, all with the creature 3: one without offerings, one that gives the offering
        // 1, and seven more without. The second is the only source of that offering, so clearing
        // it makes the check say that no level gives it.
        cards.AddEvolutive(1, [(3, []), (3, [1]), .. Enumerable.Repeat((3u, Array.Empty<OfferingId>()), 7)]);
        cards.AddOffering(1, new BookOfferingDetailsData());
        // An offering must lie on a page of the album, and a page must have offerings, so the two
        // are added together.
        records.OfferingSheets.Add(1, new() { Id = 1, Offerings = [1] });
        // The check asks for these numbers; without 1187, for instance, it says that the game
        // needs it. The 45 also serves the rules cases as their area.
        foreach (uint id in new uint[] { 45, 190, 555, 589, 876, 1187, 1565, 1648 })
            cards.Add<AoeCardData>(id);
        // One relic for each type, at 200 plus its value, because the check misses a type that has
        // no card.
        foreach (var type in Enum.GetValues<OvrinType>())
            cards.Add<OvrinCardData>(200 + (uint)type).OvrinType = type;
        // Runs after the last card is added, so that none is left without a target. Creatures and
        // areas need a cell, and EmptyAlliedSpawnCells suits both. Spells are aimed at an opposing
        // creature, and rules cases rest on that: Reveal, which reaches only relics, is refused
        // for the card 1 for this reason.
        foreach (var card in records.Cards.Values)
            card.CastTarget = card is SpellCardData ? CastTarget.OpponentSummon : CastTarget.EmptyAlliedSpawnCells;

        // The one version and the one extension that cards may refer to. A case with VersionId 3
        // or ExtensionId 9 finds nothing here.
        records.Versions.Add(1, new() { Id = 1 });
        records.Extensions.Add(1, new() { Id = 1 });
        records.Gods.Add(God.Grask, new());
        records.ShopCategories.Add(1, new() { Id = 1 });
        records.Dungeons.Add(1, new() { Id = 1 });
        // Grask needs exactly one card back: with none he is reported, and with a second one
        // fights couldn't show both.
        records.CardBacks.Add(1, new(1, isDefault: true, God.Grask));
        // Exactly six cards, the size the check demands. As Grask's only deck it must be
        // selectable, or he would have none to begin with.
        records.DeckPresets.Add(s_preset, new(s_preset, "First", God.Grask, selectable: true, unlockedDeck: true) { TradingCardIds = [1, 1, 1, 2, 2, 2] });
        records.Customisations.Add(1, new(1, CustomisationType.Pedestal, God.None, new UnlockedByDefault()));
        records.Customisations.Add(2, new(2, CustomisationType.Trophy, God.None, new UnlockedByDefault()));
        foreach (var entry in Enum.GetValues<FastChatEntry>())
        {
            // The ids 1 and 2 are taken by the pedestal and the trophy, so chat entries are moved
            // up by 2: the entry 1 gets the id 3, and the entry 10 the id 12. The fault cases name
            // these ids.
            uint id = 2 + (uint)entry;
            // Relies on the order of the enum, in which the texts stand before EMOTE_1 and the
            // emotes begin with it.
            var kind = entry < FastChatEntry.EMOTE_1 ? CustomisationType.ChatDialog : CustomisationType.ChatEmote;
            records.Customisations.Add(id, new(id, kind, God.None, new ChatUnlockedByDefault(entry)));
        }
        return records;
    }

    /// <summary>Lets authors keep the set, and gives what is wrong with it.</summary>
    private List<string> CheckSaved(GameRecords records, Func<string, bool>? hasText = null, Func<string, bool>? hasPicture = null, string place = "")
    {
        // Called for the files it writes; its result is dropped because it was read without noting
        // problems. The next lines read the folder again and keep them.
        Saved(records);
        var problems = new List<RecordProblem>();
        var set = CardSet.ReadStrictly(m_folder, problems.Add);
        // A test that passes no function has all its texts and pictures, so none is reported
        // missing.
        problems.AddRange(CardSetCheck.Run(set, hasText ?? (_ => true), hasPicture ?? (_ => true)));
        // Each problem must be at the given place. The default is the empty place, so a test that
        // expects a problem inside a record has to say where.
        Assert.All(problems, p => Assert.Equal(place, p.Place));
        return problems.ConvertAll(p => p.ToString());
    }

    private CardSet Saved(GameRecords records)
    {
        // Authors write no printings.
        records.TradingCards.Clear();
        Save(records, "cards");
        // Problems met while reading are ignored here; callers of this method look at what
        // CardSetCheck finds afterwards.
        return CardSet.ReadStrictly(m_folder, static _ => { });
    }

    private void Save(GameRecords records, string folder)
    {
        // All gives each record with its path inside the set, such as cards/1.json, and the folder
        // goes in front. Files that are already there and belong to no record stay, which is how
        // rules written earlier survive.
        foreach (var (file, record) in records.All())
            Write($"{folder}/{file}", RecordJson.Write(record, indented: true));
    }

    private void Write(string file, string text)
    {
        string path = Path.Combine(m_folder, file);
        // Folders such as cards/gods don't exist at first, and WriteAllText wouldn't make them.
        // For a folder that is already there this does nothing.
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
    }
}
