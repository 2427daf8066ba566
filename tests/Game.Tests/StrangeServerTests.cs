/*
 * Plays lessons, fights, shop visits, deck building, a friendship and a draft through the real
 * screens while StrangeServer alters what the local server says. Each test opens a bench, calls
 * StrangeServer.Make and only then signs in or restarts, so that the session it checks gets the
 * altered messages. Until waits for a condition, and a check put into Meanwhile, such as SeeFight,
 * watches while the test goes on. The assertions mostly aim at places where a client could lean on
 * the usual server's order, names or completeness.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Accounts;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Shops;
using Corvane.ZEP.Values;
using Game.Tests.Challenges;
using Game.Tests.Decks;
using Game.Tests.Drafts;
using Game.Tests.Shops;
using Game.Tests.Tutorials;

namespace Game.Tests;

/// <summary>Whole ways through the game on a server that keeps the protocol and has other habits than ours.</summary>
public sealed class StrangeServerTests
{
    /// <summary>
    /// One life for a relic and short times for thinking and searching keep whole fights brief
    /// enough to play out here.
    /// </summary>
    private static readonly FightOptions s_fights = new() { RelicLife = 1, ThinkingTime = TimeSpan.FromMilliseconds(20), SearchTime = TimeSpan.FromSeconds(1) };

    [Fact]
    public void The_first_evening_up_to_the_menu()
    {
        using var game = FightPointer.Open(new() { ThinkingTime = TimeSpan.FromMilliseconds(20) }, lesson: TutorialStep.Tuto1);
        StrangeServer.Make(game.Server);
        // The strange server takes Wardel out of the unlocked gods, so after the last lesson no
        // screen may present a god as won.
        var player = new Pupil(game)
        {
            Reads = static () => Assert.False(ZepMain.PlayerProfile?.TutoStep == TutorialStep.Tuto3Complete && Scene.All<DeckUnlockRewardUI>().Any(), "Nobody has given him a god."),
        };
        game.SignIn();
        foreach (var (lesson, until) in new[] { (1, TutorialStep.Tuto2), (2, TutorialStep.Tuto3), (3, TutorialStep.Tuto3Complete) })
        {
            player.Begin();
            player.Learn(lesson, () => ZepMain.PlayerProfile?.TutoStep == until);
        }
        // No Begin here: the third lesson has already brought the step to Tuto3Complete, and this
        // goes on from there to the main menu.
        player.Learn(3, static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI));
    }

    [Fact]
    public void A_fight_whose_link_is_lost_during_the_opening_hand_and_during_a_turn()
    {
        using var game = FightPointer.Open(s_fights);
        StrangeServer.Make(game.Server);
        var player = new FightWalk(game);
        game.SignIn();
        player.LeaveMainMenu();
        game.Meanwhile = SeeFight;
        player.Play(Moment.Hand);
        game.LoseLink();
        game.Until(static () => ZepMain.FrontGameUI != null && FightPointer.IsMyTurn, "the first turn");
        // All of it has come, and can be seen.
        Assert.False(ZepMain.Fight!.IsIncomplete);
        Assert.NotEqual(0, FightPointer.Me.ActionPoints);
        // The server names the background and both halves of the board in its own way. Each cell
        // of this row must have a picture all the same.
        Assert.All(Enumerable.Range(0, BoardHelper.COLUMNS), static x => Assert.NotNull(ZepMain.Playground!.Board.GetBoardCell(new Coords(x, 2))!.Renderer.Sprite));
        // The server clears the cardBack field wherever it finds it, so the client needs a card
        // back of its own for both fighters.
        Assert.All(new Fighter[] { ZepMain.FightInfo!.Allied, ZepMain.FightInfo.Opponent }, static f => Assert.True(f.Customisations.CardBack != null));
        // The first loss fell into the choice of the opening hand, where the server also tells the
        // rival's hand. This one falls into a running turn, which must come back as the same turn.
        game.LoseLink();
        game.Until(static () => ZepMain.FrontGameUI != null && FightPointer.IsMyTurn, "the same turn");
        player.PlayOut();
        player.GoOn();
    }

    [Fact]
    public void A_link_that_is_lost_in_the_main_menu_and_another_sign_in()
    {
        using var shop = new ShopGame(new() { BoosterUUID = { 1, 1 } });
        StrangeServer.Make(shop.Game.Server);
        shop.Game.Restart();
        shop.Game.See<MainMenuUI>(UIMenu.MainMenuUI);
        var owned = Count();
        // With a count of 0, the comparisons below would also hold for an account that came back
        // empty.
        Assert.All(new[] { owned.Cards, owned.Packets, owned.Shelves, owned.Quests }, static count => Assert.NotEqual(0, count));
        // The account comes in one way and in the other.
        foreach (var lose in new[] { shop.Game.LoseLink, SignInAgain, shop.Game.LoseLink })
        {
            var before = ZepMain.PlayerProfile;
            lose();
            shop.Game.Until(() => ZepMain.PlayerProfile != before, "the account", minutes: 0.1);
            // Leaves time for the second copy of the account. If it were added to the first
            // instead of replacing it, the counts would differ from owned.
            shop.Bench.Frames(180);
            Assert.False(AccountLoading.IsGoingOn);
            Assert.Equal(owned, Count());
        }

        static (int Cards, int Packets, int Shelves, int Quests) Count()
            => (ZepMain.PlayerProfile!.Cards.Values.Sum(), ZepMain.PlayerProfile.TotalBoosters, ZepMain.PlayerProfile.ShopItems.Count, MainMenuUI.GetDisplayableQuests(seen: true).Count);

        void SignInAgain()
        {
            // Has to be off before the link is cut, as the way back in is to lead through the
            // login choice and its guest button.
            PlayerPreferences.AutoLogin = false;
            ZepMain.Connection!.ManualDisconnect();
            shop.Game.Click(shop.Game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "createGuestButton");
        }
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
        // Counted before the key opens the packet, so that the five cards shown can be compared
        // with five more owned.
        int cards = ZepMain.PlayerProfile!.Cards.Values.Sum();
        shop.Bench.Key(Key.Return);
        shop.Game.Until(() => Scene.All<BoosterCard>().Count() == 5 && ZepMain.PlayerProfile.Cards.Values.Sum() == cards + 5, "the cards");
    }

    /// <summary>
    /// Here each category begins with an empty offer and one with an unknown packet, and offers
    /// with gods have their numbers raised by 4000. The list must open all the same and show the
    /// expected name.
    /// </summary>
    [Fact]
    public void The_names_of_offers()
    {
        using var shop = new ShopGame(new());
        StrangeServer.Make(shop.Game.Server);
        shop.Game.Restart();
        shop.Game.Click(shop.Game.See<MainMenuUI>(UIMenu.MainMenuUI), "shopButton");
        shop.Game.See<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI);
        GameBench.Find<ToggleAnimated>(shop.Game.See<ShopUI>(UIMenu.Shop_ShopUI), "packsButton").IsOn = true;
        shop.Game.See<ShopArticleListUI>(UIMenu.Shop_ShopArticlesListUI);
        shop.Game.Bench.Frames(60);
        shop.Picture("foreign-offers");
        Assert.Contains(Scene.All<Text>(), static t => t.Value == "Yarrin, Paper Packet");
    }

    [Fact]
    public void A_deck_that_is_built_by_hand()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        StrangeServer.Make(game.Server);
        game.SignIn();
        game.Click(LeavingTests.BeginDeck(game), "saveButton");
        game.Click(game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonSure");
        game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        // The server tells a deck with another id and its name in capitals. A client that kept its
        // own copy beside that one would have two decks here.
        Assert.Single(ZepMain.PlayerProfile!.DeckProvider.GetCustomDecks());
    }

    [Fact]
    public void Two_friends_meet_talk_and_fight()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true, fights: s_fights);
        StrangeServer.Make(game.Server);
        string? name = null;
        var other = new SecondPlayer(PlayFriend, game.Server.Address, new Action<string>(own => name = own));
        game.Meanwhile = other.Check;
        game.SignInForFriends("Mirabel");
        game.Until(() => name != null, "the other's name");

        // As somebody types it.
        var friend = NicknameWithTagExtensions.Parse(name!.ToLowerInvariant())!;
        // The name is in small letters from here on, while the server writes it as its owner does.
        // Finding the friend must therefore not depend on the case.
        ZepMain.Chat!.SendInviteTo(friend.Serialize(), null);
        game.Until(() => ZepMain.Chat.IsDefiable(friend), "the friend");
        var known = ZepMain.Chat.GetFriend(friend)!;
        Assert.True(ZepMain.Chat.TellUser(new(null, known, "Hello", ChatMessage.Direction.Send), known));
        game.Until(static () => ZepMain.Chat.Messages.Any(static m => m.Text == "Hello yourself"), "the answer");
        ZepMain.Challenge.ChallengeRequested(friend, null);
        Fight(game);
        game.Until(() => other.IsOver, "the other's way back");
        other.Join();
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
            bool isToldToWait = false;
            // The server holds back the results of the opening hand, so the notice to wait must
            // appear at some time. The flag keeps a single sighting, and each fight starts with a
            // new one.
            draft.Game.Meanwhile = () => isToldToWait |= ZepMain.Fight is { Chooses: true } && UICreator.Instance.GetUI<MulliganUI>(UIMenu.MulliganUI) is var swap && swap != null && GameBench.Has(swap, "waitingOpponentPopup");
            player.ChooseHand();
            Assert.True(isToldToWait);
            draft.Game.Meanwhile = SeeFight;
            SeeHand();
            player.GiveUp();
            player.GoOn(isBack: static () => FightWalk.IsOpen<Corvane.ZEP.Drafts.DraftProgressionUI>(UIMenu.Draft_ProgressionUI));
            run = draft.Game.See<Corvane.ZEP.Drafts.DraftProgressionUI>(UIMenu.Draft_ProgressionUI);
            draft.Bench.Frames(400);
        }
        int packets = ZepMain.PlayerProfile!.TotalBoosters;
        draft.Click(run, "gainsButton");
        draft.Game.Until(() => ZepMain.PlayerProfile!.TotalBoosters == packets + 1, "the packet");
        draft.Game.See<Corvane.ZEP.Drafts.DraftResultUI>(UIMenu.Draft_ResultUI);
        draft.Bench.Frames(60);
        // Right behind the result the server sends the state of the next run, which is open for
        // purchase. That must not take the result page away.
        Assert.True(FightWalk.IsOpen<Corvane.ZEP.Drafts.DraftResultUI>(UIMenu.Draft_ResultUI));
    }

    /// <summary>The first card was swapped.</summary>
    private static void SeeHand()
    {
        Assert.DoesNotContain(ZepMain.Fight!.Offer![0].Id.Value, FightPointer.Me.HandCardInstanceIds);
        var seen = FightPointer.Hand.Cards.Select(static c => c.CardInstanceId.Value).ToList();
        Assert.Distinct(seen);
        Assert.Distinct(FightPointer.Me.HandCardInstanceIds);
        // The server may also list cards that were kept, or name one twice, so both lists were
        // first checked for doubles, which the sets would hide. The hand on show may lag behind
        // the known one, but may hold nothing else.
        Assert.Subset(FightPointer.Me.HandCardInstanceIds.ToHashSet(), seen.ToHashSet());
    }

    /// <summary>Nothing was lost, each fallen relic is shown as what it was, and each card that was open has its name.</summary>
    private static void SeeFight()
    {
        if (ZepMain.Fight is not { } fight)
            return;
        Assert.False(fight.IsOutOfStep);
        Assert.All(FightPointer.Me.GraveyardCards.Concat(fight.Info.Opponent.GraveyardCards), static c => Assert.True(c.HasTradingCard));
        // The server tells a relic's kind only behind its fall, so the one on the board has to
        // take it over after it is dead.
        if (ZepMain.Playground is var place && place != null)
            Assert.All(place.Board.Ovrins.Where(static r => r.IsDead), r => Assert.Equal(fight.Board.Get<OvrinSynchronizedState>(r.Id)!.Type, r.Type));
    }

    private static void PlayFriend(string address, Action<string> tellName)
    {
        using var game = new GameBench(GraphicsMode.None, serverAddress: address, cards: true);
        game.SignInForFriends("Tobias");
        tellName(ZepMain.PlayerProfile!.NickNameWithTag.Serialize());
        game.Until(static () => NoteButtons.Find(NoteKind.Invitation) != null, "the invitation");
        game.Click(NoteButtons.Find(NoteKind.Invitation)!);
        game.Until(static () => ZepMain.Chat!.Messages.Any(static m => m.Text == "Hello") && ZepMain.Chat.Friends.Count > 1, "a word");
        // The wait above asks for more than one friend because the new one is taken from the
        // second place.
        var friend = ZepMain.Chat!.Friends[1];
        Assert.True(ZepMain.Chat.TellUser(new(null, friend, "Hello yourself", ChatMessage.Direction.Send), friend));
        game.Click(game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonJoin");
        Fight(game);
    }

    private static void Fight(GameBench game)
    {
        game.Click(game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "playButton");
        // Added, not assigned: in the friends' test the check on the other player has to go on
        // during the fight.
        game.Meanwhile += SeeFight;
        var walk = new FightWalk(game);
        walk.ChooseHand();
        walk.PlayOut();
        walk.GoOn(isBack: static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI));
    }
}
