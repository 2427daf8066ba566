using Corvane.ZEP;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;

using Corvane.ZEP.Screens;
using Engine;

namespace Game.Tests.Fights;

/// <summary>From the main menu into a fight and back, by clicks.</summary>
public sealed class PlayTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.Offscreen, cards: true);

    public void Dispose() => m_game.Dispose();

    private static MainStateBehaviour State => MainStateMachine.Instance!.CurrentState!;

    private static FightState? Fight => State.Is(out FightState? fight) ? fight : null;

    [Fact]
    public void PlayLeadsIntoAFightAndBack()
    {
        m_game.SignIn();
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
        var choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.Bench.Frames(60);
        Shot("matchmaking");
        m_game.Click(choice, "rightButton");
        m_game.Bench.Frames(30);
        m_game.Click(choice, "playButton");
        m_game.Until(() => UICreator.Instance.GetUI<WaitOpponentVersusUI>(UIMenu.WaitOpponentVersusUI) is var ui && ui != null && ui.HasFinishedOpening, "the search");
        Shot("waiting");
        m_game.Until(() => Fight != null, "the fight");
        m_game.Until(() => UICreator.Instance.GetUI<WaitOpponentVersusUI>(UIMenu.WaitOpponentVersusUI) is var ui && ui != null && ui.HasFinishedVersus, "the rival");
        Shot("versus");
        var hand = m_game.See<MulliganUI>(UIMenu.MulliganUI);
        m_game.Until(() => CanConfirm(hand), "the hand");
        m_game.Bench.Frames(30);
        m_game.Click(GameBench.Find<Button>(hand, "keepButton"));
        m_game.Bench.Frames(30);
        Shot("mulligan");
        m_game.Click(hand, "confirmButton");
        m_game.Bench.Frames(70);
        Shot("swapped");
        m_game.Until(() => Fight!.IsCurrentStateAfterMulligan, "the first turn");
        m_game.Bench.Frames(60);
        Shot("fight");

        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Frames(40);
        Shot("menu");
        m_game.Click(UICreator.Instance.TopUI!, "giveUpButton");
        m_game.Bench.Frames(40);
        Shot("sure");
        m_game.Click(GameBench.Find<Button>(Scene.All<PopupInfoUI>().First(p => p.IsOpen), "buttonYes"));
        var end = m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI);
        m_game.Bench.Frames(40);
        Shot("defeat");
        m_game.Click(end, "continueButton");
        m_game.Until(() => UICreator.Instance.HasUI(UIMenu.EndFightLoadingUI), "the curtain");
        m_game.Bench.Frames(40);
        Shot("curtain");
        choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.Bench.Frames(40);
        Shot("again");
        Assert.Null(ZepMain.Fight);
        m_game.Click(choice, "returnButton");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    private static bool CanConfirm(MulliganUI hand)
    {
        var buttons = new List<Button>();
        hand.SceneObject.AllBelow(buttons);
        return buttons.Exists(b => b.Name == "confirmButton");
    }

    private static void Shot(string name) => Bench.Screenshot($"/tmp/play/{name}.png");
}
