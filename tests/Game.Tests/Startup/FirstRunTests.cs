using Corvane.ZEP.Accounts;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Engine;

namespace Game.Tests.Startup;

public sealed class FirstRunTests
{
    /// <summary>One click, a name, and the newcomer stands in the main menu.</summary>
    [Fact]
    public void ANewcomerComesToTheMainMenu()
    {
        using var game = new GameBench();
        game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        Bench.Screenshot("/tmp/choice.png");
        game.Click(Find("createGuestButton"));
        game.Bench.Frames(30);
        Bench.Screenshot("/tmp/signin.png");
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        game.Bench.Frames(120);
        Bench.Screenshot("/tmp/menu.png");
    }

    private static Button Find(string name) => Scene.All<Button>().Single(b => b.Name == name);
}
