using Corvane.ZEP;
using Corvane.ZEP.Ladders;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Tournaments;
using Engine;
using Game.Tests.Startup;

namespace Game.Tests.Tournaments;

/// <summary>The ladder and the cup in all languages. With ZEP_PICTURES it leaves a picture of each.</summary>
public sealed class CutTextTests
{
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    [Theory]
    [InlineData(1366, 768)]
    [InlineData(1024, 768)]
    public void NoTextIsCutOff(int width, int height)
    {
        using var game = new GameBench(s_pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, width, height, cards: true, administrator: "Mirabel");
        var cut = new List<string>();
        game.SignIn();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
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
        Assert.True(cut.Count == 0, string.Join("\n", cut));

        void Read(string screen)
        {
            foreach (string language in new[] { "FR", "RU", "ES", "BR", "EN" })
            {
                GameSingleton.Instance.ChangeLanguage(language);
                game.Until(() => GameSingleton.Instance.Language == null || GameSingleton.Instance.Language.Code == language, language);
                game.Bench.Frames(40);
                cut.AddRange(Scene.All<Text>().Where(FirstRunTests.IsCut).Select(t => $"{screen} {width} {language} {t.Transform.Parent!.Name}/{t.Name}: {t.Value}"));
                if (s_pictures != null)
                    Bench.Screenshot(Path.Combine(s_pictures, $"{screen}-{width}-{language}.png"));
            }
        }
    }
}
