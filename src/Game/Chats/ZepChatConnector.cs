/*
 * Turns two signals, a loaded profile and a session resumed by reconnection, into one routine that
 * brings up the chat. The routine waits frame by frame until server info and game are ready, gives
 * up if the configuration has no chat, loads the activities if need be, and connects unless the
 * player wants to be away.
 */
using Corvane.Strell;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Chats;

/// <summary>Opens the chat for each player who signs in, and again when his game goes on after a lost link.</summary>
public sealed partial class ZepChatConnector : Component
{
    private Routine m_connecting;
    private ZepMessageFrame? m_frame;

    protected override void WhenStarted()
    {
        ZepMain.OnPlayerProfileLoaded += Connect;
        if (ZepMain.Connection == null)
            return;
        m_frame = new(ZepMain.Connection);
        m_frame.WhenReceive<SessionCreationResult>(session =>
        {
            if (session is { Success: true, Reconnection: true } && ZepMain.PlayerProfile != null)
                Connect();
        });
    }

    protected override void WhenDestroyed()
    {
        ZepMain.OnPlayerProfileLoaded -= Connect;
        m_frame?.Dispose();
    }

    private void Connect()
    {
        // Ends a wait that is still going on, so two signals in quick succession leave one routine
        // at work.
        m_connecting.Stop();
        if (ZepMain.PlayerProfile != null)
            m_connecting = Run(ConnectWhenReady());
    }

    private IEnumerator ConnectWhenReady()
    {
        while (GameSingleton.CurrentServerInfo?.Urls == null || !GameSingleton.IsInitialized)
            yield return null;
        if (!ZepMain.Configuration.UseChat)
        {
            EngineLog.Info("chat deactivated in config!");
            yield break;
        }
        if (GameActivities.Instance is not { IsLoaded: true }) // a second sign-in stops the first one's reading
            yield return GameActivities.Initialize();
        var chat = ZepMain.Chat;
        if (chat != null && !chat.WantsToBeAway)
            chat.Connect();
    }
}
