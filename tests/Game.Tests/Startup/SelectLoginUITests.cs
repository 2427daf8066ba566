/*
 * Opens the page for choosing a login on a bare canvas and compares it with a stored picture.
 */
using Corvane.ZEP.Accounts;

namespace Game.Tests.Startup;

public sealed class SelectLoginUITests : IDisposable
{
    private readonly ScreenBench m_screens;

    public SelectLoginUITests()
    {
        PlayerPreferences.DeleteAll();
        m_screens = new(width: 683, height: 384);
        // The picture holds text, so size and language are fixed.
        GameSingleton.Instance.ChangeLanguage("EN");
    }

    public void Dispose() => m_screens.Dispose();

    [Fact]
    public void The_first_choice_looks_as_it_should()
    {
        var canvas = new SceneObject("CanvasUI", rect: true).Add<Canvas>();
        var choice = ResourcesLoader.LoadUIMenu(UICreator.GetPrefabName(UIMenu.SelectLoginUI), duplicated: false)!.Copy(canvas.Transform).Get<SelectLoginUI>()!;
        choice.Open();
        // Lets the opening run its course before the comparison.
        m_screens.Bench.Frames(60);
        ScreenBench.SameAs("sign-in.png");
    }
}
