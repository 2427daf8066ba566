using com.corvane.zep.data;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Matchmaking;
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
        using var draft = kind == "draft" ? new DraftGame() : null;
        using var own = draft == null ? new GameBench(GraphicsMode.None, cards: true) : null;
        var game = draft?.Game ?? own!;
        if (draft != null)
        {
            var run = draft.GoToRun();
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
        game.Until(static () => FightWalk.Versus is var ui && ui != null && ui.HasFinishedOpening, "the search");
        Assert.True(UICreator.Instance.TopUI!.CurrencyCount.Hide); // the way to the shop
        if (kind == "god")
            game.Click(game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
        else
            game.Click(FightWalk.Versus!, "cancelButton");
        game.Until(() => draft == null ? FightWalk.IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI) : FightWalk.IsOpen<Corvane.ZEP.Drafts.DraftProgressionUI>(UIMenu.Draft_ProgressionUI), "the page");
        game.Server.Misbehaviour.Stranger = null;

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
        game.OnServer(static realm => realm.Online.Single().Send(new GameCreationStatusEvent { Status = CreationStatus.Cancelled }));
        game.Until(static () => FightWalk.Fight != null, "the fight");
    }
}
