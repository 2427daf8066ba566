/*
 * Opens the shipped bundles through AssetBundleManager with no graphics, then checks card records,
 * card pictures and one glyph with its definition. Initialize comes first, and a bundle has to be
 * open before anything is read from it, so the Open calls stand ahead of the loads that need them.
 * Work is started and then awaited through the bench's Until.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;

namespace Game.Tests.CardViews;

public sealed class ShippedCardsTests
{
    [Fact]
    public void Every_card_of_the_game_loads_with_its_record_and_picture()
    {
        using var screens = new ScreenBench(GraphicsMode.None);
        var list = AssetBundleManager.Initialize()!;
        screens.Bench.Until(() => list.IsDone);
        Open(AssetBundleUtility.BinBundleName);
        Open(AssetBundleUtility.CardDataBundle);
        var cards = new TradingCardDictionary();
        var loading = GameSingleton.Instance.Run(cards.InitializeCardAsync(AssetBundleUtility.CardDataBundle));
        screens.Bench.Until(() => !loading.Running);

        Assert.False(cards.InitializationFailed);
        Assert.True(cards.Count() > 100);
        // LoadIllustrationImmediate isn't awaited below, so the archives cards/0 to cards/9 are
        // opened beforehand.
        for (int i = 0; i < 10; i++)
            Open($"cards/{i}");
        // Names are collected instead of counted, so that a failure tells which cards lack a
        // picture.
        Assert.Empty(cards.Where(c => c.LoadIllustrationImmediate() == null).Select(c => c.Name));
        var capling = cards.GetMain(3001)!.CardDataAsset;
        Assert.Equal([CardCapacity.Death], capling.Capacities);
        Assert.Equal([3001u], capling.LinkedCardCapacityDico[LinkedCardCapacity.Draw]);

        // A sign of its own tells a glyph from others.
        Open("aoes/glyph");
        var well = Load<AoeDefinition>("wishing-well");
        Assert.Equal("glyph-wishing-well", well.PrefabName);
        Assert.NotNull(Load<VectorClipAsset>(well.PrefabName));
        // The board foretells with it where creatures will stop.
        Assert.Equal((3, 0), (Load<AoeDefinition>("trampoline").Throws, well.Throws));

        T Load<T>(string name) where T : Asset
        {
            // Reads from aoes/glyph without opening it; Open must have run for that archive.
            var operation = AssetBundleManager.LoadAsset<T>("aoes/glyph", name);
            screens.Bench.Until(() => operation.IsDone);
            return operation.GetAsset<T>()!;
        }

        void Open(string archive)
        {
            var operation = AssetBundleManager.LoadAssetBundle(archive, true)!;
            screens.Bench.Until(() => operation.IsDone);
            Assert.Null(operation.Error);
        }
    }
}
