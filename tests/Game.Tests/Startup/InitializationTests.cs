/*
 * Runs the loading of the game's data from the intro screen on, once with whole content and once
 * for each of several damaged archives. Both tests go through Start, which makes the bench, waits
 * for the intro and hands Initialize a callback that collects its reports in m_heard. The failing
 * cases work on a copy of the content, so the usual folder is only read. Content.Folder is static
 * and shared with whatever runs next, which is why Dispose puts it back.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.Decks;
using Corvane.ZEP.LocalServer.Fights;

namespace Game.Tests.Startup;

public sealed class InitializationTests : IDisposable
{
    /// <summary>
    /// Read while the instance is built, before a test can point Content.Folder elsewhere.
    /// </summary>
    private readonly string m_usual = Content.Folder;
    private readonly string m_own = Directory.CreateTempSubdirectory("initialization-").FullName;
    private readonly List<(float Progress, string Text)> m_heard = [];
    private GameBench? m_game;

    private static GameSingleton Game => GameSingleton.Instance;

    /// <summary>
    /// The bench goes first, while the folder it loaded from still exists. It is null where a test
    /// failed before Start.
    /// </summary>
    public void Dispose()
    {
        m_game?.Dispose();
        Content.Folder = m_usual;
        Directory.Delete(m_own, recursive: true);
    }

    [Fact]
    public void All_data_of_the_game_is_there()
    {
        var routine = Start();
        // A second call during the loading gets the routine that already runs, and its own
        // callback is dropped.
        Assert.Equal(routine, Game.Initialize((_, _) => Assert.Fail("The second caller hears of no progress.")));
        m_game!.Until(() => !routine.Running, "the data");

        Assert.True(GameSingleton.IsInitialized);
        int told = 0;
        // Once loaded, a call returns a finished routine and reports at once. The cast cuts
        // fractions to 0, so a sum of 1 means a single report of full progress.
        Assert.False(Game.Initialize((progress, _) => told += (int)progress).Running);
        Assert.Equal(1, told);
        Assert.False(PlayerPreferences.IsLoadingBundle);
        Assert.Equal(0, m_heard[0].Progress);
        Assert.Equal((1, GameSingleton.GetText(i18nBootKey.LOADING_END)), m_heard[^1]);
        // Progress may stand still but not fall: 0, 0.4, 0.4, 1 equals its sorted copy, 0, 0.6,
        // 0.4 does not.
        Assert.Equal(m_heard.Select(h => h.Progress).Order(), m_heard.Select(h => h.Progress));

        Assert.NotEmpty(Game.TradingCardDictionary);
        Assert.NotEmpty(Game.EvolutiveCardDictionary.GetEvolutiveCards());
        Assert.NotEmpty(Game.ExtensionsDictionary.GetSortedVisibleExtensionsInCollection());
        Assert.NotEmpty(Game.ShopCategoriesDictionary);
        Assert.NotEmpty(Game.DungeonDataDictionary);
        Assert.NotEmpty(ZepMain.QuestManager.GetQuests(_ => true));
        Assert.Equal(5, Game.BoostersDictionary.Select(b => b.Type).Distinct().Count());
        var customisations = ZepMain.CustomisationDictionary!;
        Assert.Equal(SlotsValidity.Valid, customisations.CheckSlotsValidity(customisations.DefaultCustomisations.GetCustos(God.Thornel)));
        Assert.NotEqual("", GameSingleton.GetText(i18nTextKey.OK));

        var decks = ZepMain.DeckConfiguration!.DeckPresets;
        // The client's presets and those the server reads from its files must have the same ids.
        // Both sides are sorted because only the set matters, not the order.
        Assert.Equal(decks.Select(d => d.Id.Value).Order(), FightCards.ReadBeside(Path.Combine(Content.Folder, "server")).PresetDecks.Select(d => d.Id.Value).Order());
        Assert.All(decks, d => Assert.Equal(DeckValidity.Valid, DeckValidator.IsDeckValid(d)));
        foreach (var god in Game.GodDataDictionary.Select(g => g.Type))
        {
            Assert.Equal(god, Game.GodUIAssetDictionnary[god].God);
            Assert.NotNull(Game.GodUIAssetDictionnary.GetCommonAsset(god, GodCommonUIAssetType.GodSelection));
            Assert.NotNull(ZepMain.DeckConfiguration.GetCardBack(god)!.BackSprite);
            Assert.NotNull(ZepMain.DeckConfiguration.GetSpellCardFront(god, foil: true)?.LoadImmediate(AssetBundleUtility.PrefabFactories));
        }
        foreach (var rarity in Enum.GetValues<CardRarity>())
            Assert.NotNull(ZepMain.DeckConfiguration.GetRarityGemData(rarity)!.Sprite);
    }

    [Theory]
    [InlineData("data/gods", null)]
    [InlineData("data/cards", "This is no archive.")]
    [InlineData("localized/language.fr", null)]
    [InlineData("localized/language.en", "This is no archive.")]
    [InlineData("summons/0", null)]
    [InlineData("Linux", "This is no archive.")]
    public void Without_an_archive_the_player_is_told_and_can_quit(string archive, string? text)
    {
        LoggedErrors.Expect("[Initialization]", "Failed to load AssetBundle");
        CopyContent();
        string path = Path.Combine(m_own, "streaming", "AssetBundles", archive);
        File.Delete(path);
        // Without a text the archive is missing; with one it exists but cannot be read as an
        // archive.
        if (text != null)
            File.WriteAllText(path, text);
        // Has to come before Start, or the loading would read the undamaged content.
        Content.Folder = m_own;

        var routine = Start();
        // The routine also ends when loading fails, so its end alone proves nothing and
        // IsInitialized is checked afterwards.
        m_game!.Until(() => !routine.Running, "the failure");

        Assert.False(GameSingleton.IsInitialized);
        var alert = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        Assert.False(Bench.Quitting);
        m_game.Click(alert.SceneObject.Below<Button>()!);
        m_game.Until(() => Bench.Quitting, "the end");
    }

    private Routine Start()
    {
        m_game = new(GraphicsMode.None);
        m_game.See<IntroUI>(UIMenu.IntroUI_Standard);
        return Game.Initialize((progress, what) => m_heard.Add((progress, what)));
    }

    private void CopyContent()
    {
        foreach (string file in Directory.EnumerateFiles(m_usual, "*", SearchOption.AllDirectories))
        {
            string path = Path.GetRelativePath(m_usual, file);
            // Only the first character of the relative path counts: ".x/a" is left out, "data/.x"
            // is copied.
            if (path[0] == '.')
                continue;
            Directory.CreateDirectory(Path.GetDirectoryName(Path.Combine(m_own, path))!);
            File.Copy(file, Path.Combine(m_own, path));
        }
    }
}
