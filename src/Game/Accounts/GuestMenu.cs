using Corvane.ZEP.Bars;

namespace Corvane.ZEP.Accounts;

/// <summary>Lets a guest open the form for an account of his own from the small menu. It is made when he first asks for it.</summary>
public sealed class GuestMenu
{
    private readonly GameMenuUI m_menu;
    private ValidateGuest? m_validateGuest;

    public GuestMenu(GameMenuUI menu)
    {
        m_menu = menu;
        menu.OnValidateGuest += OpenWindow;
        // With the session goes what he was filling in.
        menu.OnSignedOut += End;
        menu.OnCalledAway += () => m_validateGuest?.CloseWindow();
        ZepMain.FollowPlayer(menu, player =>
        {
            // After a lost link he is the same, and keeps what he has written.
            if (player.IsGuestOrExternal && m_validateGuest is { HasFailed: false })
                m_validateGuest.Renew();
            else
                End();
        }, static _ => { });
    }

    private void OpenWindow()
    {
        if (m_validateGuest is null or { HasFailed: true })
            Begin();
        m_validateGuest?.OpenWindow();
    }

    private void Begin()
    {
        End();
        if (ZepMain.PlayerProfile is not { IsGuestOrExternal: true } profile)
            return;
        m_validateGuest = new();
        m_validateGuest.Execute(profile.IsExternal, withButton: false, withLaterButton: true, profile.ParentalConfirmationStatusIsPending, Close);
    }

    private void End()
    {
        if (m_validateGuest != null)
            GameSingleton.Instance.Run(m_validateGuest.Dispose(transition: false));
        m_validateGuest = null;
    }

    private void Close(bool success)
    {
        if (!success)
            return;
        m_menu.ShowValidateGuest(false);
        GameSingleton.Instance.Run(m_validateGuest!.Dispose(transition: true));
        m_validateGuest = null;
    }
}
