using Corvane.Logging;
using Corvane.ZEP;
using Corvane.ZEP.Consoles;
using Corvane.ZEP.Screens;
using Engine;
using Game.Tests.Fights;

namespace Game.Tests.Consoles;

/// <summary>The makers' windows, by keys and clicks. With ZEP_PICTURES each step leaves a picture.</summary>
public sealed class ConsoleTests : IDisposable
{
    private const string NAME = "Mirabel";

    private readonly List<string> m_problems = [];
    private GameBench m_game = null!;
    private int m_pictures;

    private static GameConsoleUI Console => Scene.All<GameConsoleUI>(inactive: true).Single();

    public ConsoleTests() => LogOutput.OnLine += Listen;

    public void Dispose()
    {
        LogOutput.OnLine -= Listen;
        m_game.Dispose();
        if (FightPointer.Pictures != null)
            File.WriteAllLines(Path.Combine(FightPointer.Pictures, "problems.txt"), m_problems);
    }

    [Fact]
    public void AnAdministratorsLineReachesTheServerAndItsAnswerIsPrinted()
    {
        Begin(NAME);
        m_game.Bench.Key(Key.F1);
        Assert.True(Console.Activated);
        Run("player/setZubel 1234", "Zubels: 1234");
        m_game.Until(() => ZepMain.PlayerProfile!.Zubels == 1234, "the coins");
        Look("answer");
        m_game.Bench.Key(Key.Escape);
        Assert.False(Console.Activated);
        Assert.True(Pointers.Enabled);
    }

    [Fact]
    public void TheDropperBringsACardIntoTheHandOfARunningFight()
    {
        Begin(NAME);
        var player = new FightWalk(m_game);
        player.LeaveMainMenu();
        player.Play(Moment.Turn);
        m_game.Until(() => FightPointer.IsMyTurn, "the own turn");
        m_game.Bench.Frames(100);
        int cards = ZepMain.FrontGameUI!.PlayerHandView.CardCount;
        m_game.Bench.Key(Key.F2);
        m_game.Bench.Type("moth");
        m_game.Bench.Frames(3);
        Look("dropper");
        Click(200, 148 + 44 + 16 + 44 + 20);
        Assert.False(FightPointer.IsOver);
        m_game.Until(() => ZepMain.FrontGameUI.PlayerHandView.CardCount == cards + 1, "the card");
        m_game.Bench.Frames(100);
        Look("dropped");
    }

    private void Listen(LogLevel level, string line)
    {
        if (level <= LogLevel.Error)
            m_problems.Add(line);
    }

    private void Begin(string? administrator)
    {
        m_game = new(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true, administrator: administrator,
            fights: new() { PlayersInOrder = true, ThinkingTime = TimeSpan.FromMilliseconds(20) });
        m_game.SignIn(NAME);
        m_game.See<Corvane.ZEP.Menus.MainMenuUI>(UIMenu.MainMenuUI);
    }

    private void Run(string line, string answer)
    {
        m_game.Bench.Type(line);
        m_game.Bench.Key(Key.Return);
        m_game.Until(() => Console.Logs.Count > 0 && Console.Logs[Console.Logs.Count - 1].Contains(answer, StringComparison.Ordinal), answer);
    }

    /// <summary>In canvas units from the upper left corner.</summary>
    private void Click(float x, float y)
    {
        m_game.Bench.Press(x / 2, 768 - y / 2);
        m_game.Bench.Release();
    }

    private void Look(string name)
    {
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, $"console-{++m_pictures}-{name}.png"));
    }
}
