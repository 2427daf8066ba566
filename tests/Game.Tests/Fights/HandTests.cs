using Corvane.Logging;
using Corvane.ZEP;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Engine;

namespace Game.Tests.Fights;

/// <summary>What the player's pointer does in a fight, against the local server's computer player.</summary>
public sealed class HandTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.Offscreen, cards: true);

    private readonly List<string> m_lines = [];

    public HandTests() => LogOutput.OnLine += Log;

    public void Dispose()
    {
        LogOutput.OnLine -= Log;
        File.WriteAllLines("/tmp/hands/log.txt", m_lines);
        m_game.Dispose();
    }

    private void Log(LogLevel level, string line)
    {
        if (level <= LogLevel.Warning)
            m_lines.Add(line);
    }

    private static FrontGameUI Screen => ZepMain.FrontGameUI!;

    private static bool IsMyTurn => ZepMain.FightInfo is { TurnState: FightInfo.FightTurnState.MyTurn } && Screen.PlayerHandView.IsDragEnabled;

    [Fact]
    public void Look()
    {
        PlayerPreferences.StartInDebugMatch = true;
        m_game.SignIn();
        m_game.Until(() => ZepMain.Fight != null && ZepMain.FrontGameUI != null && IsMyTurn, "the first turn");
        Directory.CreateDirectory("/tmp/hands");
        m_game.Bench.Frames(20);
        Bench.Screenshot("/tmp/hands/1.png");
        m_game.Bench.Frames(80);
        Bench.Screenshot("/tmp/hands/2.png");
        File.WriteAllText("/tmp/hands/tree.txt", Bench.Tree());
        var c = Screen.SceneObject.Get<Canvas>()!;
        c.Camera = GameSingleton.Instance.CameraUI;
        m_game.Bench.Frames(3);
        Bench.Screenshot("/tmp/hands/3.png");
        c.Camera = GameSingleton.Instance.CameraBoard;
        Screen.PlayerHandView.SceneObject.Active = false;
        Screen.OpponentHandView.SceneObject.Active = false;
        m_game.Bench.Frames(3);
        Bench.Screenshot("/tmp/hands/4.png");
    }
}
