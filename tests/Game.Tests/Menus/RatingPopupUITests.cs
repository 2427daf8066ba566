/*
 * Checks when the player is asked for a rating, and which ways out of the popup count as an
 * answer. The constructor loads the bundles and texts the popup needs. Ask then starts the routine
 * and runs a frame, after which a routine that still runs means that the question is on the
 * screen.
 */
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights.Flow;

namespace Game.Tests.Menus;

public sealed class RatingPopupUITests : IDisposable
{
    private readonly GameBench m_game = new();

    public RatingPopupUITests()
    {
        m_game.See<IntroUI>(UIMenu.IntroUI_Standard);
        AssetBundleManager.Initialize();
        m_game.Until(() => AssetBundleManager.Initialized);
        var texts = GameSingleton.Instance.Run(GameSingleton.Instance.LoadMainLanguage("EN"));
        m_game.Until(() => !texts.Running);
    }

    public void Dispose() => m_game.Dispose();

    private Routine Ask()
    {
        var asking = GameSingleton.Instance.Run(RatingPopupUI.DisplayEnumerator());
        m_game.Bench.Frames();
        return asking;
    }

    [Fact]
    public void Who_answers_is_not_asked_again()
    {
        // Only "later" leaves the question open; Escape and Return count as answers. An empty name
        // means that the key is used.
        var ways = new (string Button, Key Key, bool IsAnswer)[]
        {
            ("buttonLater", Key.None, false), ("buttonNo", Key.None, true), ("buttonYes", Key.None, true), ("", Key.Escape, true), ("", Key.Return, true),
        };
        Assert.False(Ask().Running); // there is no page to say it on
        GameSingleton.CurrentServerInfo = new("a server", "") { Urls = new() { DownloadTessarkUrl = "https://example.org" } };
        foreach (var (button, key, isAnswer) in ways)
        {
            // An earlier answer would keep the popup from coming up again.
            PlayerPreferences.HasVoted = false;
            var asking = Ask();
            var popup = m_game.See<RatingPopupUI>(UIMenu.RatingUI);
            Assert.True(asking.Running);
            if (button.Length > 0)
                m_game.Click(Scene.All<Button>().Single(b => b.Name == button));
            else
                m_game.Bench.Key(key);
            m_game.Until(() => popup == null && !asking.Running);
            // Button and key are on both sides so that a failure names the way that went wrong.
            Assert.Equal((button, key, isAnswer), (button, key, PlayerPreferences.HasVoted));
        }
        Assert.False(Ask().Running);
    }
}
