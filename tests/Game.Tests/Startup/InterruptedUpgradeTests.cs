/*
 * Takes a guest through the form that makes him a full account, while answers are delayed, dropped
 * or doubled, or the link breaks. Tests start with Enter, then open the window with Ask or open
 * and complete it with FillIn. The trouble comes from the server's Misbehaviour: Delay holds
 * messages back, and Stranger decides for each message what is sent in its place, an empty list
 * meaning nothing. Success is read from PlayerProfile, which says whether he is still a guest, and
 * from the login kept in PlayerPreferences.
 */
using Corvane.Strell;
using Corvane.Strell.Sessions;
using Corvane.ZEP.Accounts;
using Corvane.ZEP.Guest.GuestPublicProtocol;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Game.Tests.Startup;

/// <summary>A guest turns into an account, and something comes between.</summary>
public sealed class InterruptedUpgradeTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None);

    public void Dispose() => m_game.Dispose();

    private void Enter()
    {
        m_game.SignIn();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        m_game.Bench.Frames(120);
    }

    /// <summary>
    /// Goes by way of the top bar, as a player would, so it also shows that the menu entry works.
    /// The frames between the clicks give the menu and the window time to open.
    /// </summary>
    private ValidateGuestUI Ask()
    {
        m_game.Click(UICreator.Instance.TopUI!, "gameMenuButton");
        m_game.Bench.Frames(30);
        m_game.Click(UICreator.Instance.TopUI!, "validateGuestButton");
        m_game.Bench.Frames(60);
        return m_game.See<ValidateGuestUI>(UIMenu.ValidateGuestUI);
    }

    private ValidateGuestUI FillIn()
    {
        var screen = Ask();
        m_game.Click(screen, "nicknameInput");
        // Tab leads from field to field, so the texts must stand in the order of the fields. The
        // password comes twice because the form wants it repeated.
        foreach (string text in new[] { "Mira", "mira@lantern.example", "moth", "moth", "29", "2", "2000" })
        {
            // Selects what the field holds already, so that typing replaces it instead of adding
            // to it.
            m_game.Bench.Key(Key.A, Modifiers.Control);
            m_game.Bench.Type(text);
            m_game.Bench.Key(Key.Tab);
        }
        // The button can be pressed only once the form accepts all entries, so this wait also
        // checks the input.
        m_game.Until(() => GameBench.Find<Button>(screen, "sendButton").IsInteractable, "a complete form");
        return screen;
    }

    [Fact]
    public void The_account_is_remembered_though_the_window_was_reopened()
    {
        Enter();
        var screen = FillIn();
        // Slows the answer down, so that the window can be closed and opened again after the form
        // was sent.
        m_game.Server.Misbehaviour.Delay = TimeSpan.FromMilliseconds(500);
        m_game.Click(screen, "sendButton");
        m_game.Bench.Frames(30);
        m_game.Click(screen, "laterButton");
        m_game.Bench.Frames(60);
        screen.OpenWindow();
        m_game.Until(() => !ZepMain.PlayerProfile!.IsGuest, "the answer");
        // The login must come from the form that was sent, although the window has been opened
        // anew since.
        Assert.Equal("mira@lantern.example", PlayerPreferences.LastLogin);
        Assert.Equal("moth", PlayerPreferences.LastPassword);
    }

    /// <summary>The server has made the account, and the client never heard of it.</summary>
    [Fact]
    public void An_account_whose_news_was_lost_is_found()
    {
        Enter();
        var screen = FillIn();
        long account = ZepMain.PlayerProfile!.AccountId;
        // An hour is far longer than the test, so the server makes the account but its answer does
        // not arrive.
        m_game.Server.Misbehaviour.Delay = TimeSpan.FromHours(1);
        m_game.Click(screen, "sendButton");
        m_game.Until(() => m_game.Server.Accounts.FindByLogin("mira@lantern.example") != null, "the account");
        // The delay must end before the links are dropped, or the new sign-in would wait just as
        // long for its answers.
        m_game.Server.Misbehaviour.Delay = default;
        m_game.Server.Game.DropAll();
        m_game.Until(() => ZepMain.PlayerProfile is { IsGuest: false }, "the new sign-in");
        // The account id is the guest's own: he was turned into an account and not given a second
        // one.
        Assert.Equal((account, "mira@lantern.example", "moth", ""),
            (ZepMain.PlayerProfile!.AccountId, PlayerPreferences.LastLogin, PlayerPreferences.LastPassword, PlayerPreferences.GuestLogin));
    }

    /// <summary>Nothing was heard of the first form, whether the server has made its account or not; the second one has another address.</summary>
    [Theory]
    [InlineData(true, "mira@lantern.example")]
    [InlineData(false, "mirabel@lantern.example")]
    public void Whoever_corrects_a_form_without_an_answer_has_the_account_that_was_made(bool isMade, string login)
    {
        // The address is taken before the form is sent, so the server cannot make an account with
        // it.
        if (!isMade)
            m_game.Server.Accounts.Create("mira@lantern.example", "else", nickname: "Taken");
        Enter();
        long account = ZepMain.PlayerProfile!.AccountId;
        var screen = FillIn();
        // Holds back only the result of the form. If the account was made, the result comes 45
        // seconds late; if not, it is dropped altogether.
        m_game.Server.Misbehaviour.Stranger = message => message is not NicknameResult ? [new(message)] : isMade ? [new(message, 45)] : [];
        m_game.Click(screen, "sendButton");
        // 320 frames of 0.1 seconds are 32 seconds, so the result that is 45 late is still under
        // way when he corrects the address.
        m_game.Bench.Frames(320, seconds: 0.1);
        m_game.Server.Misbehaviour.Stranger = null;
        m_game.Click(screen, "emailInput");
        m_game.Bench.Key(Key.A, Modifiers.Control);
        m_game.Bench.Type("mirabel@lantern.example");
        // The condition acts as well as asks: while he is a guest, the link stands and the button
        // is ready, it sends the form again.
        m_game.Until(() =>
        {
            // Again where he is still a guest.
            if (!ZepMain.Connection!.IsReconnecting && screen != null && GameBench.Has(screen, "sendButton") && GameBench.Find<Button>(screen, "sendButton").IsInteractable)
            {
                m_game.Click(screen, "sendButton");
                m_game.Bench.Frames(120);
            }
            return !ZepMain.PlayerProfile!.IsGuest;
        }, "the account");
        // Another 20 seconds bring the time past 45 (32 + 20 = 52), so the late result of the
        // first form has arrived before the login is compared.
        m_game.Bench.Frames(200, seconds: 0.1);
        // If the first form made the account, its address stays and the correction is void. If it
        // was refused, the corrected address counts.
        Assert.Equal(login, PlayerPreferences.LastLogin);
        // The new start signs in with what was stored, which shows that the remembered login fits
        // the account on the server.
        m_game.Restart();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Assert.Equal((account, false), (ZepMain.PlayerProfile!.AccountId, ZepMain.PlayerProfile.IsGuest));
    }

    [Fact]
    public void An_answer_counts_though_the_account_was_told_again_before_it()
    {
        PlayerAccountLoadedEvent? account = null;
        m_game.Server.Misbehaviour.Stranger = message =>
        {
            // Keeps the latest account message that passed by. The sign-in in Enter has sent one
            // before the form is answered, so it is there when it is repeated.
            account = message as PlayerAccountLoadedEvent ?? account;
            return message is NicknameResult { Nickname.Nickname: "Mira" } ? [new(account!), new(message, 3)] : [new(message)];
        };
        Enter();
        m_game.Click(FillIn(), "sendButton");
        m_game.Until(static () => PlayerPreferences.LastLogin == "mira@lantern.example", "the answer");
    }

    [Fact]
    public void What_is_written_outlasts_a_lost_word_and_a_lost_link()
    {
        Enter();
        bool isLost = false;
        // Drops the first ValidateGuestInitEvent only. The assignment inside the condition sets
        // isLost with that message, and from then on the first operand lets everything through.
        m_game.Server.Misbehaviour.Stranger = message => !isLost && (isLost = message is ValidateGuestInitEvent) ? [] : [new(message)];
        var screen = FillIn();
        // FillIn has got through although the event was lost, so the form does not depend on it.
        Assert.True(isLost);
        var player = ZepMain.PlayerProfile;
        m_game.Server.Game.DropAll();
        m_game.Until(() => ZepMain.PlayerProfile != player, "the new sign-in");
        m_game.Bench.Frames(120);
        // The window may have closed with the link. The form is then opened again but not filled
        // in again: the button must become ready with the old entries.
        if (!screen.IsWindowOpen)
            Ask();
        m_game.Until(() => GameBench.Find<Button>(screen, "sendButton").IsInteractable, "the form as it was");
        m_game.Click(screen, "sendButton");
        m_game.Until(() => !ZepMain.PlayerProfile!.IsGuest, "the account");
    }

    [Fact]
    public void The_window_goes_with_the_session()
    {
        Enter();
        Ask();
        m_game.Server.Game.DisconnectAll(DisconnectionReason.Inactivity);
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonSure");
        m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        m_game.Bench.Frames(90);
        // Text fields stand for the window here: if one is left in the scene, the form has
        // outlived its session.
        Assert.Empty(Scene.All<TextField>());
    }

    [Fact]
    public void The_menu_entry_works_again_after_a_failed_start()
    {
        Enter();
        Ask();
        // Tells the client that the start failed while the window is open. The second Ask finds
        // its way only if the client has cleaned up after the first.
        m_game.Server.Game.Broadcast(new ValidateGuestInitErrorEvent());
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonOk");
        m_game.Bench.Frames(60);
        Ask();
        Assert.NotEmpty(Scene.All<TextField>());
    }
}
