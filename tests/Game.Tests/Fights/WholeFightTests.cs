using Corvane.ZEP;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Screens;
using Engine;

namespace Game.Tests.Fights;

/// <summary>A ranked fight from its first turn to its last blow, and what it brings.</summary>
public sealed class WholeFightTests : IDisposable
{
    private readonly GameBench m_game = new(Environment.GetEnvironmentVariable("SHOTS") == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true, fights: new() { RelicLife = 1, ThinkingTime = TimeSpan.FromMilliseconds(20) });

    public void Dispose() => m_game.Dispose();

    private static FightState? Fight => MainStateMachine.Instance!.CurrentState.Is(out FightState? fight) ? fight : null;

    [Fact]
    public void WhoeverOnlyEndsHisTurnsLosesAndSeesWhatItBrought()
    {
        m_game.SignIn();
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "playButton");
        var choice = m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.Click(choice, "rightButton");
        m_game.Bench.Frames(2);
        m_game.Click(choice, "playButton");
        var hand = m_game.See<MulliganUI>(UIMenu.MulliganUI);
        m_game.Until(() => IsThere(hand, "confirmButton"), "the hand");
        m_game.Click(hand, "confirmButton");
        m_game.Until(() => Fight!.IsCurrentStateAfterMulligan, "the first turn");

        int turns = 0;
        while (ZepMain.Fight!.EndFight == null)
        {
            m_game.Until(() => ZepMain.Fight!.EndFight != null || IsThere(ZepMain.FrontGameUI!, "endOfTurnButton") && GameBench.Find<Button>(ZepMain.FrontGameUI!, "endOfTurnButton").IsInteractable, $"turn {turns}");
            if (ZepMain.Fight.EndFight != null)
                break;
            if (Environment.GetEnvironmentVariable("SHOTS") != null)
            {
                m_game.Bench.Frames(60);
                Bench.Screenshot($"/tmp/play/turn{turns}.png");
            }
            var button = GameBench.Find<Button>(ZepMain.FrontGameUI!, "endOfTurnButton");
            var at = GameSingleton.Instance.CameraBoard!.WorldToScreen(button.Transform.ToWorld(new(((RectTransform)button.Transform).Rect.Centre, 0)));
            m_game.Bench.Press(at.X, at.Y);
            m_game.Bench.Release();
            m_game.Bench.Frames(5);
            turns++;
            Console.WriteLine($"SAW turn {turns} at frame {Clock.Frame} {Clock.Now}");
        }
        m_game.Click(m_game.See<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI), "continueButton");
        var gains = m_game.See<RewardUI>(UIMenu.RewardUI);
        m_game.Bench.Frames(300);
        if (Environment.GetEnvironmentVariable("SHOTS") != null)
            Bench.Screenshot("/tmp/play/lost.png");
        m_game.Click(gains, "continueButton");
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        Assert.Equal(5, ZepMain.PlayerProfile!.PlayerRank!.Xp);
    }

    private static bool IsThere(ScreenBase screen, string button)
    {
        var buttons = new List<Button>();
        screen.SceneObject.AllBelow(buttons);
        return buttons.Exists(b => b.Name == button);
    }
}
