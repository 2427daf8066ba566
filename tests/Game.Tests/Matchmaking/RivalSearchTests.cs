/*
 * Plays the search for an opponent when the server's messages are lost, late or out of turn. The
 * tests set Server.Misbehaviour.Stranger, a function that turns each message into the list of
 * those to deliver: an empty list swallows it, a list with the message itself lets it pass. It has
 * to be set before the search starts, or the first messages slip through. FightWalk and DraftGame
 * lead the player to the point where the search begins.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Game.Tests.Drafts;
using static Corvane.ZEP.Games.GamesCreationPublicProtocol.GameCreationStatusEvent.Types;

namespace Game.Tests.Matchmaking;

public sealed class RivalSearchTests
{
    /// <summary>Where he can't cancel he is told; elsewhere he has pressed the button.</summary>
    [Theory]
    [InlineData("ranked")]
    [InlineData("god")]
    [InlineData("draft")]
    public void Whose_search_is_not_answered_comes_back(string kind)
    {
        // Just one of the two is made, as a draft brings its own game along. Disposing the one
        // that is null does nothing.
        using var draft = kind == "draft" ? new DraftGame() : null;
        using var own = draft == null ? new GameBench(GraphicsMode.None, cards: true) : null;
        var game = draft?.Game ?? own!;
        if (draft != null)
        {
            var run = draft.GoToRun();
            // In a draft the word that the search is on still arrives, and only the later statuses
            // are lost. The other two kinds get no status at all.
            Silence(isSought: true);
            draft.Click(run, "playButton");
        }
        else
        {
            game.SignIn();
            var walk = new FightWalk(game);
            walk.LeaveMainMenu();
            Silence(isSought: false);
            if (kind == "god")
            {
                var decks = MainStateMachine.Instance!.Goto<DeckSelectionState>();
                game.See<AnimatedMenu>(UIMenu.CollectionMenuUI);
                decks.UnlockGod(ZepMain.DeckConfiguration!.GetDeckPreset(God.Grask)!);
            }
            else
                walk.Play(Moment.Search);
        }
        // The screen is compared with != because one that has been closed still has a reference,
        // yet counts as null.
        game.Until(static () => FightWalk.Versus is var ui && ui != null && ui.HasFinishedOpening, "the search");
        Assert.True(UICreator.Instance.TopUI!.CurrencyCount.Hide); // the way to the shop
        // In the god's fight a notice comes up by itself and is confirmed; in the others the
        // player cancels.
        if (kind == "god")
            game.Click(game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
        else
            game.Click(FightWalk.Versus!, "cancelButton");
        // A draft returns to its progress page, the other two kinds to the choice of a deck.
        game.Until(() => draft == null ? FightWalk.IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI) : FightWalk.IsOpen<Corvane.ZEP.Drafts.DraftProgressionUI>(UIMenu.Draft_ProgressionUI), "the page");
        game.Server.Misbehaviour.Stranger = null;

        // Swallows status messages and passes everything else. With isSought true,
        // SearchingOpponent arrives but Created doesn't; with false, neither does.
        void Silence(bool isSought) => game.Server.Misbehaviour.Stranger
            = message => message is GameCreationStatusEvent { Status: var status } && !(isSought && status == CreationStatus.SearchingOpponent) ? [] : [new(message)];
    }

    [Fact]
    public void A_late_word_on_the_last_search_does_not_end_the_next()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        game.SignIn();
        new FightWalk(game).LeaveMainMenu();
        game.Click(game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "playButton");
        // Stands for the leftover of an earlier search: it is sent right after the press, and the
        // fight must come all the same.
        game.OnServer(static realm => realm.Online.Single().Send(new GameCreationStatusEvent { Status = CreationStatus.Cancelled }));
        game.Until(static () => FightWalk.Fight != null, "the fight");
    }

    /// <summary>He has been told that there is none.</summary>
    [Fact]
    public void A_fight_that_comes_late_lies_under_no_notice()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        game.SignIn();
        new FightWalk(game).LeaveMainMenu();
        var decks = MainStateMachine.Instance!.Goto<DeckSelectionState>();
        game.See<AnimatedMenu>(UIMenu.CollectionMenuUI);
        // Set before UnlockGod starts the search, so that it already applies to the search's own
        // messages.
        game.Server.Misbehaviour.Stranger = static message => [new(message, 24)];
        decks.UnlockGod(ZepMain.DeckConfiguration!.GetDeckPreset(God.Grask)!);
        game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        game.Until(static () => FightWalk.Fight is var fight && fight != null && fight.Machine != null, "the fight");
        // The notice was open when the fight arrived, and these frames give it time to go.
        game.Bench.Frames(60);
        Assert.Null(UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI));
    }

    /// <summary>Else the server would find him a fight to which nobody goes.</summary>
    [Fact]
    public void Who_leaves_a_draft_before_the_search_has_begun_is_not_sought()
    {
        using var draft = new DraftGame();
        var game = draft.Game;
        var run = draft.GoToRun();
        int found = 0;
        // Counts the fights that the server creates, and keeps from the client that its search has
        // begun, so that he leaves while he doesn't know of it yet.
        game.Server.Misbehaviour.Stranger = message =>
        {
            if (message is GameCreationStatusEvent { Status: CreationStatus.Created })
                Interlocked.Increment(ref found);
            return message is GameCreationStatusEvent { Status: CreationStatus.SearchingOpponent } ? [] : [new(message)];
        };
        draft.Click(run, "playButton");
        game.Until(static () => FightWalk.Versus is var ui && ui != null && ui.HasFinishedOpening, "the search");
        MainStateMachine.Instance!.Goto<MainMenuState>();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Server time runs with the frames, 60 to the second, so this is about 40 seconds in which
        // a search left running could find somebody.
        game.Bench.Frames(2400);
        Assert.Equal(0, found);
    }
}
