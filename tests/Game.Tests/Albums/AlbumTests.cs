using Corvane.ZEP;
using Corvane.ZEP.Albums;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Engine;
using Game.Tests.Shops;

namespace Game.Tests.Albums;

public sealed class AlbumTests
{
    [Fact]
    public void A_player_reads_a_new_story_and_is_paid_for_the_page()
    {
        using var player = new ShopGame(new Reward { Offerings = { 101, 102, 103 } });
        var game = player.Game;
        Assert.Equal(3, ZepMain.OfferingsManager.NewlyOwnedCount);
        game.Click(GameBench.Find<Button>(UICreator.Instance.TopUI!, "offeringButton"));
        var album = game.See<OfferingUI>(UIMenu.OfferingUI);
        game.Bench.Frames(40);
        Assert.Equal(OfferingType.Story, album.CurrentType);
        player.Picture("album-stories");

        game.Click(Scene.All<OfferingItemUI>().Single(i => i.Id == 101));
        game.Bench.Frames(20);
        Assert.Equal(2, ZepMain.OfferingsManager.NewlyOwnedCount);
        player.Picture("album-story");
        game.Click(album, "closeButton");
        game.Bench.Frames(10);

        uint zubels = (uint)ZepMain.PlayerProfile!.Zubels;
        game.Click(album, "sheetRewardButton");
        game.Until(() => ZepMain.OfferingsManager.GetSheetState(1) == OfferingSheetState.Rewarded, "the reward");
        game.Until(() => ZepMain.PlayerProfile!.Zubels == zubels + 100, "the money");

        game.Click(album, "btnQuest");
        game.Bench.Frames(20);
        Assert.Equal((OfferingType.Quest, 0), (album.CurrentType, ZepMain.OfferingsManager.NewlyOwnedCount));
        player.Picture("album-quests");
        game.Click(GameBench.Find<Button>(UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.CollectionMenuUI)!, "returnButton"));
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }
}
