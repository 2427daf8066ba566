/*
 * Fills the dictionaries of dungeons, quests, expansions, boosters, gods and customisations from
 * small archives and checks their lookups, their order and their answers to missing, broken or
 * doubled data. A test pairs each asset with a record of the same number, or writes one of them by
 * hand to break it, and then calls Build before Initialize or LoadData. Settings are split between
 * the two: a forced game mode or a booster's type is in the asset, rewards and rooms are in the
 * record.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Customisations;

namespace Game.Tests.CardViews;

public sealed class DataDictionaryTests : IDisposable
{
    private const string ARCHIVE = "data/all";

    private readonly CardContent m_content = new();
    /// <summary>
    /// Never initialised from an archive. It serves to show that quests can be added to an empty
    /// dictionary.
    /// </summary>
    private readonly QuestDictionnary m_quests = new();

    public void Dispose() => m_content.Dispose();

    [Fact]
    public void Rooms_are_chained_within_their_dungeon()
    {
        AddDungeon(1, 10, 11);
        AddDungeon(2, 20, 21);
        m_content.Build("data/bin", ARCHIVE);
        var dungeons = new DungeonDataDictionary();

        Assert.True(dungeons.Initialize(ARCHIVE));
        // The first room of a dungeon has no predecessor: 20 doesn't follow 11, which belongs to
        // the other dungeon. The unknown room 99 gives null as well.
        Assert.Equal<DungeonRoomId?>([null, 10, null, 20, null], new DungeonRoomId[] { 10, 11, 20, 21, 99 }.Select(dungeons.GetPreviousRoom));
        Assert.Same(dungeons.GetDungeon(2), dungeons.GetDungeonFromRoom(21));
        Assert.Null(dungeons.GetDungeonFromRoom(99));
    }

    [Fact]
    public void Disabled_quests_are_left_out_and_later_ones_found()
    {
        // Shared by three quests. The first is disabled and passed over, so the offering leads to
        // quest 2, the first of those that remain.
        var reward = new OfferingRewardItemData(7);
        foreach (var quest in new QuestData[] { new() { Id = 1, Disabled = true, Rewards = [reward] }, new() { Id = 2, Rewards = [reward] }, new() { Id = 3, Rewards = [reward] } })
            m_content.Add($"quests/{quest.Id}", quest, ARCHIVE, $"""<Quest uuid="{quest.Id}" forceGameMode="{(quest.Id == 3 ? "Dungeon" : "Auto")}"/>""");
        m_content.Build("data/bin", ARCHIVE);
        var quests = new QuestDictionnary();

        Assert.True(quests.Initialize(ARCHIVE));
        // Added after the loading and without an asset, yet found by its number like the others.
        quests.AddQuest(Quest.CreateQuestFromQuestData(new() { Id = 4 }, null));

        Assert.Equal([false, true, true, true], new QuestId[] { 1, 2, 3, 4 }.Select(id => quests.GetQuest(id) != null));
        Assert.Same(quests.GetQuest(2), quests.GetQuestDataForOffering(7));
        // Quest 2 leaves the mode open and asks once. A second question would be answered with
        // Dungeon, so getting Default in both rounds shows that the answer was kept. Quest 3 has a
        // forced mode and must not ask, or the exception would end the test.
        int asked = 0;
        for (int i = 0; i < 2; i++)
        {
            Assert.Equal(Quest.GameMode.Default, quests.GetQuest(2)!.GetGameMode(_ => asked++ == 0 ? Quest.GameMode.Default : Quest.GameMode.Dungeon));
            Assert.Equal(Quest.GameMode.Dungeon, quests.GetQuest(3)!.GetGameMode(_ => throw new InvalidOperationException()));
        }
    }

    [Fact]
    public void Expansions_stand_in_their_order_where_they_are_shown()
    {
        // The two flags stand for the collection and the shop, and the last number is the place.
        // The collection shows 3 at place 2 and then 1 at place 3. The shop shows 2 at place 1 and
        // then 1.
        foreach (var extension in new Extension[] { new(1, 0, true, true, 3), new(2, 0, false, true, 1), new(3, 0, true, false, 2) })
            m_content.Add($"extension/{extension.Id}", extension, ARCHIVE, $"""<ExtensionAsset uuid="{extension.Id}"/>""");
        m_content.Build("data/bin", ARCHIVE);
        var extensions = new ExtensionsDictionary();

        Assert.True(extensions.Initialize(ARCHIVE));
        Assert.Equal<ExtensionId>([3, 1], extensions.GetSortedVisibleExtensionsInCollection().Select(e => e.Id));
        Assert.Equal<ExtensionId>([2, 1], extensions.GetSortedVisibleExtensionsInShop().Select(e => e.Id));
    }

    [Fact]
    public void What_the_game_must_have_and_lacks_is_told()
    {
        LoggedErrors.Expect("Could not find any", "shopCategories/1.json", "named '1'", "data/closed");
        m_content.Add("boosters/1", new BoosterData(1), ARCHIVE, """<BoosterAsset uuid="1" type="GOLD"/>""");
        m_content.Write("archives/data/all/Assets/shopCategories/1.xml", """<ShopCategoryAsset uuid="1"/>""");
        m_content.Write("archives/data/bin/Assets/Data/bindata/shopCategories/1.json", "{");
        m_content.Build("data/bin", ARCHIVE);

        // No god is in the archive, and the game can't do without them. The same goes for
        // evolutive cards below, while an archive without quests is accepted.
        Assert.False(new GodDataDictionary().Initialize(ARCHIVE));
        Assert.False(new ShopCategoriesDictionary().Initialize(ARCHIVE)); // its record is broken
        Assert.True(new QuestDictionnary().Initialize(ARCHIVE));
        // This archive wasn't built. That is a failure even for quests, which may otherwise be
        // missing.
        Assert.False(new QuestDictionnary().Initialize("data/closed"));
        Assert.False(new EvolutiveCardDictionary().Initialize(ARCHIVE));
        var boosters = new BoostersDictionary();
        Assert.True(boosters.Initialize(ARCHIVE));
        Assert.Equal(BoosterType.GOLD, boosters.GetBooster(1)!.Type);
    }

    [Fact]
    public void Two_of_one_number_are_a_failure()
    {
        LoggedErrors.Expect("Two assets have the identifier");
        m_content.Add("boosters/1", new BoosterData(1), ARCHIVE, """<BoosterAsset uuid="1" type="GOLD"/>""");
        m_content.Write("archives/data/all/Assets/boosters/twin.xml", """<BoosterAsset uuid="1"/>""");
        m_content.Build("data/bin", ARCHIVE);
        var boosters = new BoostersDictionary();

        Assert.False(boosters.Initialize(ARCHIVE));
        // The first of the two stays in place: its name is 1 and not twin. So a failed dictionary
        // can still hold entries.
        Assert.Equal("1", boosters.GetBooster(1)!.Name);
        // The same number is added twice. AddQuest reports the second attempt with false and
        // doesn't throw.
        Assert.Equal([true, false], new[] { 1, 2 }.Select(_ => m_quests.AddQuest(Quest.CreateQuestFromQuestData(new() { Id = 4 }, null))));
    }

    [Fact]
    public void Gods_have_a_sound_for_a_mood()
    {
        // Happy is listed twice and the first sound is taken. Sad isn't listed and gives null.
        m_content.Add("gods/Grask", new GodConfigData(), ARCHIVE, """
            <GodDataAsset type="Grask" man="true"> <emotionSounds> <Item emotion="Happy" sound="a"/> <Item emotion="Happy" sound="b"/> </emotionSounds> </GodDataAsset>
            """);
        m_content.Build("data/bin", ARCHIVE);
        var gods = new GodDataDictionary();

        Assert.True(gods.Initialize(ARCHIVE));
        var grask = gods.GetGodData(God.Grask)!;
        Assert.Equal(("a", null, true), (grask.GetEmotionSound(GodEmotion.Happy), grask.GetEmotionSound(GodEmotion.Sad), grask.IsMan));
        grask.LoadData();
        Assert.Equal(GodAvailability.AllUsers, grask.Data!.Availability);
    }

    [Fact]
    public void Customisations_are_found_by_number_and_kind()
    {
        // Number 6 exists but is a chat line, so asking for it as a pedestal is an error, as is
        // the unknown 7. Number 0 also gives null, but no error is announced for it.
        LoggedErrors.Expect("pedestal customisation: 6", "customisation: 7");
        m_content.Add("customisation/5", new CustomisationData(5, CustomisationType.Pedestal, God.None, new UnlockedByDefault()), ARCHIVE, """<PedestalCustomisation uuid="5"/>""");
        m_content.Add("customisation/6", new CustomisationData(6, CustomisationType.ChatDialog, God.None, new ChatUnlockedByDefault(FastChatEntry.TEXT_2)), ARCHIVE, """<ChatDialogCustomisation uuid="6" emotion="Proud"/>""");
        m_content.Write("archives/data/all/Assets/CustomisationDictionary.xml", """<CustomisationDictionary custoDictionary="5 6"/>""");
        m_content.Build("data/bin", ARCHIVE);
        var customisations = AssetBundleManager.LoadAssetImmediate<CustomisationDictionary>(ARCHIVE, "CustomisationDictionary.asset")!;

        Assert.True(customisations.LoadData());
        Assert.Equal(GodEmotion.Proud, customisations.GetChatDialog(6)!.GetEmotion());
        Assert.True(customisations.GetPedestal(6) == null && customisations.GetCustomisation(0) == null && customisations.GetCustomisation(7) == null);
        // Both customisations are unlocked by default and belong to no god, so Skarn gets them
        // too. The chat entry decides the slot of the line.
        var defaults = customisations.DefaultCustomisations.GetCustos(God.Skarn);
        Assert.Equal(new() { [CustomisationSlotType.Pedestal] = 5, [CustomisationSlotType.Chat1] = 6 }, defaults);
        // Just two slots are filled, so the set as a whole isn't complete.
        Assert.Equal(SlotsValidity.SlotNotSet, customisations.CheckSlotsValidity(defaults));
    }

    [Fact]
    public void The_look_of_a_card_comes_and_goes_with_a_fight()
    {
        m_content.Add("cards/1", new AoeCardData { Id = 1, AoeType = AoeType.Glyph }, ARCHIVE, """<CardDataAsset uuid="1" modelName="Rune"/>""");
        m_content.Write("archives/aoes/glyph/Rune.xml", "<TestDefinition/>");
        m_content.Build("data/bin", ARCHIVE);
        var card = AssetBundleManager.LoadAssetImmediate<CardDataAsset>(ARCHIVE, "1")!;
        // The kind of area is in the record and the name of the model in the asset. Both are
        // needed to find Rune among the glyphs, so the data is loaded before the model.
        card.LoadData();

        var loading = GameSingleton.Instance.Run(card.LoadModelDefinition());
        m_content.Bench.Until(() => !loading.Running);

        Assert.Equal("Rune", card.ModelDefinition!.Name);
        card.UnloadModelDefinition();
        Assert.True(card.ModelDefinition == null);
    }

    /// <summary>
    /// The rooms keep the order in which they are given, and this order is the chain that
    /// GetPreviousRoom follows.
    /// </summary>
    private void AddDungeon(uint id, params uint[] rooms)
        => m_content.Add($"dungeons/{id}", new DungeonConfigData(id) { Rooms = [.. rooms.Select(r => new DungeonRoomData { RoomId = r })] }, ARCHIVE, $"""<DungeonConfigAsset uuid="{id}"/>""");
}

public partial class TestDefinition : CardModelDefinition;
