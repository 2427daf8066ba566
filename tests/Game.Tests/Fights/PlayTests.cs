using Corvane.ZEP;
using Corvane.ZEP.Fights;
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

    [Fact]
    public void PlayLeadsIntoAFight()
    {
        m_game.SignIn();
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
        var choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.Bench.Frames(60);
        Bench.Screenshot("/tmp/play/matchmaking.png");
        m_game.Click(choice, "rightButton");
        m_game.Bench.Frames(30);
        Bench.Screenshot("/tmp/play/ranked.png");
        m_game.Click(choice, "playButton");
        m_game.Until(() => UICreator.Instance.GetUI<WaitOpponentVersusUI>(UIMenu.WaitOpponentVersusUI) is var ui && ui != null && ui.HasFinishedOpening, "the search");
        Bench.Screenshot("/tmp/play/waiting.png");
        m_game.Until(() => State.Is(out FightState? _), "the fight");
    }
}
