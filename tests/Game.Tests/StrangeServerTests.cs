using com.corvane.zep.data;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Shops;
using Game.Tests.Drafts;
using Game.Tests.Shops;
using Game.Tests.Tutorials;

namespace Game.Tests;

/// <summary>Whole ways through the game on a server that keeps the protocol and has other habits than ours.</summary>
public sealed class StrangeServerTests
{
    [Fact]
    public void The_first_evening_up_to_the_menu()
    {
        using var game = FightPointer.Open(new() { ThinkingTime = TimeSpan.FromMilliseconds(20) }, lesson: TutorialStep.Tuto1);
        StrangeServer.Make(game.Server);
        var player = new Pupil(game);
        game.SignIn();
        foreach (var (lesson, until) in new[] { (1, TutorialStep.Tuto2), (2, TutorialStep.Tuto3), (3, TutorialStep.Tuto3Complete) })
        {
            player.Begin();
            player.Learn(lesson, () => ZepMain.PlayerProfile?.TutoStep == until);
        }
        player.Learn(3, static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI));
    }

    [Fact]
    public void A_purchase_with_its_packet()
    {
        using var shop = new ShopGame(new() { Zubels = 100 });
        StrangeServer.Make(shop.Game.Server);
        shop.Game.Restart();
        shop.Game.Click(shop.Game.See<MainMenuUI>(UIMenu.MainMenuUI), "shopButton");
        var page = shop.Game.See<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI);
        shop.Bench.Frames(40);
        shop.Game.Click(page, "buyButton");
        shop.Game.Until(static () => ZepMain.PlayerProfile!.TotalBoosters == 1, "the packet");
        shop.Bench.Frames(90);
        shop.Game.Click(Scene.All<Button>().First(static b => b.Name == "openBoostersButton"));
        shop.Game.See<OpenBoosterUI>(UIMenu.Shop_ShopOpenBoostersUI);
        shop.Bench.Frames(30);
        int cards = ZepMain.PlayerProfile!.Cards.Values.Sum();
        shop.Bench.Key(Key.Return);
        shop.Game.Until(() => Scene.All<BoosterCard>().Count() == 5 && ZepMain.PlayerProfile.Cards.Values.Sum() == cards + 5, "the cards");
    }

    [Fact]
    public void A_run_of_the_draft()
    {
        using var draft = new DraftGame();
        StrangeServer.Make(draft.Game.Server);
        draft.Restart();
        var run = draft.GoToRun();
        var player = new FightWalk(draft.Game);
        for (int defeats = 0; defeats < 3; defeats++)
        {
            draft.Click(run, "playButton");
            player.ChooseHand();
            player.GiveUp();
            player.GoOn(isBack: static () => FightWalk.IsOpen<Corvane.ZEP.Drafts.DraftProgressionUI>(UIMenu.Draft_ProgressionUI));
            run = draft.Game.See<Corvane.ZEP.Drafts.DraftProgressionUI>(UIMenu.Draft_ProgressionUI);
            draft.Bench.Frames(400);
        }
        int packets = ZepMain.PlayerProfile!.TotalBoosters;
        draft.Click(run, "gainsButton");
        draft.Game.Until(() => ZepMain.PlayerProfile!.TotalBoosters == packets + 1, "the packet");
    }
}
