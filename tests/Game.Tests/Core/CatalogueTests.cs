/*
 * Checks two lookup tables: AppErrors, which turns error identifiers into messages and translation
 * keys, and GodUIAssetDictionnary, which holds the data and pictures of gods. For the second, a
 * small "ui/gods" archive is built and opened, its assets are registered, and Load then runs as a
 * coroutine that hands the picture to a callback.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core;
using Corvane.ZEP.Core.Archives;

namespace Game.Tests.Core;

public sealed class CatalogueTests
{
    [Fact]
    public void Server_errors_are_known_by_their_identifiers()
    {
        var closing = new Guid("6501a499-af19-41cb-b8fc-d099f5f7f765");
        Assert.Equal("Can't create a game when server is closing", AppErrors.GetMessage(closing));
        Assert.Equal("GAME_CREATION_ERROR_SERVER_CLOSING", AppErrors.GetI18nKey(closing));
        var session = new Guid("90740e0a-ffd9-42ff-9356-742634d43c70");
        // A known error may lack a key: HasI18nKey is true here while GetI18nKey gives null, so a
        // caller must still expect null. An unknown identifier gets a placeholder message instead
        // of an exception.
        Assert.Null(AppErrors.GetI18nKey(session));
        Assert.True(AppErrors.HasI18nKey(session));
        Assert.Equal("PLAY_CARD_ERROR_SECONDARY_COST_OwnGraveyard", AppErrors.GetI18nKey(new("370487d3-c77b-4ed9-a875-286fe6f8871a")));
        Assert.Equal("<unknown error: 00000000-0000-0000-0000-000000000000>", AppErrors.GetMessage(Guid.Empty));
        Assert.False(AppErrors.HasI18nKey(Guid.Empty));
    }

    [Fact]
    public void Gods_have_their_pictures()
    {
        using var content = new TestContent();
        content["archives/ui/gods/thornel.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="4" height="4"/>""";
        content["archives/ui/gods/CommonGodAssets.xml"] = """
            <GodUICommonAssets> <deckSelectionDictionnary> <Item key="Thornel" value="thornel"/> </deckSelectionDictionnary> </GodUICommonAssets>
            """;
        content["archives/ui/gods/godData_thornel.xml"] = """<GodDataUI god="Thornel"/>""";
        content.Build();
        content.Wait(AssetBundleManager.Initialize()!);
        content.Wait(AssetBundleManager.LoadAssetBundle("ui/gods")!);
        var gods = new GodUIAssetDictionnary();
        var data = AssetBundleManager.LoadAssetImmediate<GodDataUI>("ui/gods", "godData_thornel.asset")!;
        gods.AddGodAssets(data);
        Assert.Same(data, gods[God.Thornel]);
        // A god can be added only once; a second time throws instead of replacing.
        Assert.Throws<ArgumentException>(() => gods.AddGodAssets(data));

        var common = AssetBundleManager.LoadAssetImmediate<GodUICommonAssets>("ui/gods", "CommonGodAssets.asset")!;
        gods.SetCommonAssets(common);
        var told = new List<string?>();
        var host = new SceneObject("host", rect: true).Add<CanvasGroup>();
        foreach (var god in new[] { God.Thornel, God.Grask })
            host.Run(gods.Load(god, GodCommonUIAssetType.DeckSelection, s => told.Add(s == null ? null : s.Name)));
        content.Bench.Frames(5);
        // Thornel was started first but needs time to load its picture. Grask has no entry, so its
        // callback gets null earlier.
        Assert.Equal([null, "thornel"], told);
        Assert.Null(gods.GetCommonAsset(God.Thornel, GodCommonUIAssetType.GodSelection));
        // A kind without an entry gives null, but a value outside the enum throws.
        Assert.Contains("unknown GodCommonUIAssetType : 3", Assert.Throws<ArgumentOutOfRangeException>(() => common.GetPath(God.Thornel, (GodCommonUIAssetType)3)).Message);
    }
}
