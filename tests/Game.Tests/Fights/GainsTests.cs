/*
 * Shows the reward screen with made-up gains, without playing a fight, and checks its numbers
 * before and after the bar passes into a new rank.
 */
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Screens;
using Engine;

namespace Game.Tests.Fights;

/// <summary>What a player sees of the points and coins of a fight.</summary>
public sealed class GainsTests : IDisposable
{
    private readonly GameBench m_game = new();

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void AWinThatBringsANewRankFillsTheBarAndBeginsTheNext()
    {
        m_game.SignIn();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        var gains = new EndOfGameGains();
        // The bar counts from the start of a rank: 270 between 200 and 300 is "70 / 100", and 332
        // between 300 and 380 is "32 / 80". The gain is 332 - 270 = 62, which is also 20 + 9 - 2 +
        // 25 + 10.
        gains.SetPlayerRank(new(Xp: 270, 200, 300, Level: 8, 0, 8), new(Xp: 332, 300, 380, Level: 9, 0, 9),
            new() { Ratio = 1, MatchResultXp = 20, OvrinDestroyed = 3, OvrinDestroyedXp = 9, OwnOvrinDestroyed = 1, OwnOvrinDestroyedXp = -2, WinningStreak = 25, NewRankBonusXp = 10 }, isNewRank: true);
        // These 15 appear as a value of their own but are not part of the +62.
        gains.SetDailyWins(15, 1, 3);
        var state = MainStateMachine.Instance!.CurrentState!;
        state.Run(state.ShowPage<RewardUI>(UIMenu.RewardUI, ui => ui.SetInfo(gains, i18nTextKey.VICTORY_REWARD_TITLE, hasWon: true)));
        var screen = m_game.See<RewardUI>(UIMenu.RewardUI);
        Assert.Equal("70 / 100", GameBench.Find<Text>(screen, "progressBarXpText").Value);
        // The bar fills over several frames, so the end is awaited and not read at once.
        m_game.Until(() => GameBench.Find<Text>(screen, "progressBarXpText").Value == "32 / 80", "the new rank");
        Assert.Equal(["+20", "+9", "-2", "+25", "+10", "+15"], Shown(screen, "value"));
        Assert.Equal("+62", GameBench.Find<Text>(screen, "deltaXp").Value);
        m_game.Bench.Frames(60);
    }

    /// <summary>
    /// Collects the texts of that name in the order in which the scene yields them, and the
    /// expected list relies on that order.
    /// </summary>
    private static IEnumerable<string> Shown(RewardUI screen, string name)
    {
        var texts = new List<Text>();
        screen.SceneObject.AllBelow(texts);
        return texts.Where(t => t.Name == name).Select(t => t.Value);
    }
}
