using Corvane.ZEP.Accounts;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Startup;
using Engine;

namespace Game.Tests.Startup;

/// <summary>From the first screen to a loaded account, as players go.</summary>
public sealed class SigningInTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None);

    public void Dispose() => m_game.Dispose();

    private void Write(ScreenBase screen, string field, string text)
    {
        m_game.Click(screen, field);
        m_game.Bench.Key(Key.A, Modifiers.Control);
        m_game.Bench.Type(text);
    }

    private void ChooseName(string name)
    {
        var screen = m_game.See<NicknameUI>(UIMenu.NicknameUI);
        Write(screen, "nicknameInput", name);
        m_game.Click(screen, "sendButton");
    }

    private void SeeAccount(string name)
    {
        m_game.Until(() => ZepMain.PlayerProfile != null, "an account");
        Assert.Equal(name, ZepMain.PlayerProfile!.NickNameWithTag.Nickname);
    }

    [Fact]
    public void AGuestPlaysWithOneClickAndIsKnownTheNextTime()
    {
        m_game.Click(m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "createGuestButton");
        ChooseName("Mirabel");
        SeeAccount("Mirabel");
        Assert.True(ZepMain.PlayerProfile!.IsGuest);

        m_game.Restart();
        SeeAccount("Mirabel");
        Assert.False(UICreator.Instance.HasUI(UIMenu.SelectLoginUI));
    }
}
