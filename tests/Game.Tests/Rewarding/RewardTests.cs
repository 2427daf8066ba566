using Corvane.ZEP;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Screens;
using Engine;

namespace Game.Tests.Rewarding;

/// <summary>What a player sees of all that he earns. With ZEP_PICTURES it leaves pictures in that folder.</summary>
public sealed class RewardTests : IDisposable
{
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    private readonly GameBench m_game = new(cards: true);

    public RewardTests()
    {
        m_game.SignIn();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    private static RewardUI Window => UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI)!;

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void AWinThatBringsANewRankFillsTheBarAndBeginsTheNext()
    {
        var gains = new EndOfGameGains();
        gains.SetPlayerRank(new(Xp: 270, 200, 300, Level: 8, 0, 8), new(Xp: 332, 300, 380, Level: 9, 0, 9),
            new() { Ratio = 1, MatchResultXp = 20, OvrinDestroyed = 3, OvrinDestroyedXp = 9, OwnOvrinDestroyed = 1, OwnOvrinDestroyedXp = -2, WinningStreak = 25, NewRankBonusXp = 10 }, isNewRank: true);
        gains.SetDailyWins(15, 1, 3);
        GameSingleton.Instance.Run(new RewardWindow(CanvasLevel.Standard).Show(gains, EndFight.Win, panels: 1));
        var screen = m_game.See<RewardUI>(UIMenu.RewardUI);
        Picture("victory-coins");
        m_game.Click(screen, "continueButton");
        m_game.Until(() => GameBench.Has(screen, "progressBarXpText"), "the rank");
        Assert.Equal("70 / 100", GameBench.Find<Text>(screen, "progressBarXpText").Value);
        m_game.Bench.Frames(100);
        Picture("rank-bar");
        m_game.Until(() => GameBench.Find<Text>(screen, "progressBarXpText").Value == "32 / 80", "the new rank");
        Assert.Equal(["+20", "+9", "-2", "+25", "+10"], Shown(screen, "value"));
        Assert.Equal("+62", GameBench.Find<Text>(screen, "deltaXp").Value);
        Picture("rank-up");
        m_game.Click(screen, "continueButton");
        m_game.Bench.Frames(60);
        Picture("season-chest");
    }

    private static IEnumerable<string> Shown(RewardUI screen, string name)
    {
        var texts = new List<Text>();
        screen.SceneObject.AllBelow(texts);
        return texts.Where(t => t.Name == name).Select(t => t.Value);
    }

    private void Picture(string name)
    {
        if (s_pictures != null)
            Bench.Screenshot(Path.Combine(s_pictures, $"{name}.png"));
    }
}
