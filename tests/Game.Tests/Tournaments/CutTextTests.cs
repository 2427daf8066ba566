/*
 * Leads one game through the offer, the ladders, the cup, the decks and the challenges, and looks
 * in five languages for texts that FirstRunTests calls cut off or lying beside their place. The
 * local Read does this for the screen that is open and adds what it finds to one list, which is
 * judged only at the end, so a failure names all places at once. Dare and Tell are handed to Read
 * to fill a screen anew in each language.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Ladders;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Shops;
using Corvane.ZEP.Tournaments;
using Game.Tests.Startup;

namespace Game.Tests.Tournaments;

/// <summary>The ladder and the cup in all languages. With ZEP_PICTURES it leaves a picture of each.</summary>
public sealed class CutTextTests
{
    private static readonly NicknameWithTag s_friend = new() { Nickname = "Candlethimble", Tag = "1053" };
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    private static NotificationUI Notes => UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI)!;

    [Theory]
    [InlineData(1366, 768)]
    [InlineData(1024, 768)]
    public void No_text_is_cut_off(int width, int height)
    {
        // The check needs no graphics; they are turned on only when pictures are wanted.
        using var game = new GameBench(s_pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, width, height, cards: true, administrator: "Mirabel");
        var cut = new List<string>();
        game.SignIn();
        var menu = game.See<MainMenuUI>(UIMenu.MainMenuUI);
        game.Until(() => GameBench.Has(menu, "packDetailButton"), "the first offer");
        ShopItemDetailUI? offer = null;
        Read("offer", LookInside);
        CloseOffer();
        game.Click(GameBench.Find<Button>(UICreator.Instance.TopUI!, "ladderButton"));
        var ladder = game.See<LadderUI>(UIMenu.LadderUI);
        Read("ladder");
        game.Click(ladder, "tabRight");
        game.Until(() => !GameBench.Has(ladder, "waitServerBlocker"), "the other ladder");
        Read("ladder-all");
        game.Click(ladder, "closeButton");
        GameBench.Command("player/seasonRank 12");
        GameBench.Command("tournament/next");
        game.Until(() => ZepMain.PlayerProfile!.TournamentManager.First != null, "the cup");
        MainStateMachine.Instance!.Goto<TournamentState>();
        game.See<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI);
        game.Until(() => ZepMain.PlayerProfile!.TournamentManager.Tournaments.Single().Participants.Count == 8, "the others");
        Read("cup");
        GameBench.Command("tournament/next");
        game.Until(() => ZepMain.PlayerProfile!.TournamentManager.Tournaments.Single().Status == TournamentStatus.InPlay, "the fights");
        Read("cup-late");
        game.Click(UICreator.Instance.GetUI<TournamentDetailsUI>(UIMenu.Tournament_TournamentDetailsUI)!, "editDecksButton");
        game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        Read("cup-decks");
        // As many decks as a player may have, set on the client's side, so that the next two
        // screens show what they say when there is no room.
        ZepMain.PlayerProfile!.SetCustomDecks([.. Enumerable.Repeat(God.Wardel, ZepMain.DeckConfiguration!.MaxDeck).Select(static g => Deck.Custom(ZepMain.DeckConfiguration.Cards!, g, "Tide"))]);
        Read("cup-no-place");
        MainStateMachine.Instance!.Goto<DeckSelectionState>();
        game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        Read("decks-no-place");
        MainStateMachine.Instance!.Goto<MainMenuState>();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Read("dared", Dare);
        Read("challenge-notes", Tell);
        Assert.True(cut.Count == 0, string.Join("\n", cut));

        // What is in it is written when it opens.
        void LookInside()
        {
            CloseOffer();
            game.Click(menu, "packDetailButton");
            offer = game.See<ShopItemDetailUI>(UIMenu.Shop_ShopItemDetailUI);
        }

        // Before the first offer this does nothing, as both tests find null. Later `offer` still
        // holds the old screen, and the wait ends because the engine's == takes a closed one for
        // null.
        void CloseOffer()
        {
            if (offer != null)
                game.Bench.Key(Key.Escape);
            game.Until(() => offer == null, "the end of the offer");
        }

        // The order matters: `make` writes texts in the language of the moment, so it runs after
        // the change, and the frames let the layout settle before it is judged. English comes last
        // and is what the next screen starts with.
        void Read(string screen, Action? make = null)
        {
            foreach (string language in new[] { "FR", "RU", "ES", "BR", "EN" })
            {
                GameSingleton.Instance.ChangeLanguage(language);
                game.Until(() => GameSingleton.Instance.Language == null || GameSingleton.Instance.Language.Code == language, language);
                make?.Invoke();
                game.Bench.Frames(40);
                // An entry reads like "ladder 1366 FR parent/name: words", which is enough to find
                // the text without a picture.
                cut.AddRange(Scene.All<Text>().Where(static t => FirstRunTests.IsCut(t) || FirstRunTests.LiesBeside(t)).Select(t => $"{screen} {width} {language} {t.Transform.Parent!.Name}/{t.Name}: {t.Value}"));
                if (s_pictures != null)
                    Bench.Screenshot(Path.Combine(s_pictures, $"{screen}-{width}-{language}.png"));
            }
        }
    }

    /// <summary>One friend waits for an answer, and another one lets wait.</summary>
    private static void Dare()
    {
        // Runs once for each language, so what the last round left is removed first; otherwise
        // challenges and notes would pile up.
        Notes.Clear();
        ZepMain.Challenge.End(static _ => true);
        ZepMain.Challenge.Set(s_friend, null, ChallengeState.Sent);
        ZepMain.Challenge.Set(new() { Nickname = "Buttonwhisker", Tag = "1030" }, null, ChallengeState.Received);
    }

    private static void Tell()
    {
        // Ends the challenges that Dare has left, so that only the notes made here are on the
        // screen.
        ZepMain.Challenge.End(static _ => true);
        Notes.Clear();
        var friend = new ChatUser(-1, s_friend);
        Notes.AddSendDefy(friend, static () => { });
        Notes.AddReDefyProposal(friend, static () => { }, static () => { });
        Notes.AddInvitationToWatch(friend, static () => { });
        // GetText takes the words of the present language at once, so these notes have to be made
        // anew after each change.
        foreach (string key in new[] { "CHALLENGE_DECLINED", "CHALLENGE_UNANSWERED", "CHALLENGE_BUSY", "CHALLENGE_GONE", "CHALLENGE_TOO_LATE" })
            Notes.AddServerMessage(GameSingleton.GetText(key, s_friend.Nickname), default, null);
    }
}
