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
        using var game = new GameBench(GraphicsMode.None);
        game.Click(game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "createGuestButton");
        var name = game.See<NicknameUI>(UIMenu.NicknameUI);
        game.Bench.Type("Mirabel");
        game.Click(name, "sendButton");
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }
}
