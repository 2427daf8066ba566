using Corvane.Connection;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using FriendInvite;
using Google.Protobuf;
using User;

namespace Corvane.ZEP.Chats;

/// <summary>
/// Friends, invitations and messages of the signed-in player, as the chat server tells of them. Each new link begins with the lists of
/// friends and invitations; what the server says before they are there waits for them.
/// </summary>
public sealed partial class Chat : Component
{
    private const float RECONNECT_INTERVAL = 2;
    private const int FIRST_RETRIES = 5, SLOWER = 10;

    private readonly List<IChatUI> m_uis = [];
    private ChatServerConnection? m_connection;
    private ChatConnectionHandler? m_connectionHandler;

    /// <summary>Made anew for each link, so that nothing of the last one waits in it.</summary>
    private ChatMessageFrame? m_frame;

    private Routine m_reconnectRoutine;
    private double m_lastConnectionTime = double.NegativeInfinity;
    private int m_reconnectionTry;
    private FriendList? m_friendList;
    private FriendInviteList? m_friendInviteList;

    /// <summary>The server that the player signs in to may have none.</summary>
    public static bool Exists => ZepMain.Configuration.UseChat && GameSingleton.CurrentServerInfo?.Urls?.Chat?.Host != null;

    public bool IsConnected => m_connectionHandler?.CurrentStatus == ChatConnectionHandler.Status.Connected;

    /// <summary>The lists are there, so all can be used.</summary>
    public bool IsReady { get; private set; }

    /// <summary>The player wants to be away.</summary>
    public bool DoNotTryToReconnect { get; set; }

    /// <summary>The player's own entry; null before the first link.</summary>
    public ChatUser? MyUser { get; private set; }

    /// <summary>Who signs in.</summary>
    internal Func<(long AccountId, NicknameWithTag Name)?> Player { get; set; }
        = static () => ZepMain.PlayerProfile is { } player ? (player.AccountId, player.NickNameWithTag) : null;

    internal IStrellCredentialsProvider Credentials { get; set; } = CredentialProvider.ChatCredentialProvider;

    /// <summary>What the player is doing; null for what nobody can tell.</summary>
    internal Func<ChatOccupation?> FindOccupation { get; set; } = static () => MainStateMachine.Instance is var states && states != null
        && states.CurrentState is var state && state != null ? state.ChatOccupation : null;

    public void AddUI(IChatUI ui)
    {
        m_uis.Add(ui);
        ui.ChatIsActive(IsConnected);
        if (!IsReady)
            return;
        ui.BeginEdit();
        foreach (var friend in m_friends.Skip(1))
            ui.AddFriend(friend);
        foreach (var from in m_receiveInvitationsFrom)
            ui.AddInvitation(from);
        foreach (var to in m_sentInvitationsTo)
            ui.AddInvitationSent(to);
        foreach (var (name, isAI) in m_opponents)
            ShowOpponent(ui, name, isAI);
        ui.EndEdit();
        ui.SetUser(MyUser!.NameUID, MyUser.ChatStatus);
        foreach (var name in m_watchers)
            ui.MarkFriendAsWatching(name, true);
    }

    public void RemoveUI(IChatUI ui) => m_uis.Remove(ui);

    /// <summary>Signs in to the server of this session; a link that is open is replaced.</summary>
    public void Connect()
    {
        if (m_connectionHandler == null || Player() == null || GameSingleton.CurrentServerInfo?.Urls?.Chat is not { Host: not null } server)
            return;
        m_reconnectRoutine.Stop();
        DoNotTryToReconnect = false;
        m_lastConnectionTime = Clock.Real;
        Clear();
        m_connectionHandler.Connect(server);
    }

    /// <summary>It stays away until somebody connects again.</summary>
    public void Disconnect()
    {
        m_reconnectRoutine.Stop();
        m_connectionHandler?.Disconnect();
    }

    /// <summary>Connects, but not more often than every few seconds.</summary>
    public void TryReconnect()
    {
        m_reconnectRoutine.Stop();
        if (IsConnected || DoNotTryToReconnect)
            return;
        if (Clock.Real < m_lastConnectionTime + RECONNECT_INTERVAL)
        {
            m_reconnectRoutine = Run(DelayedTryReconnect());
            return;
        }
        EngineLog.Info("Chat try reconnection!");
        Connect();
    }

    protected override void WhenCreated()
    {
        if (ZepMain.Chat == null)
            ZepMain.Chat = this;
    }

    protected override void WhenStarted()
    {
        m_connection = new(Credentials);
        m_connectionHandler = new(m_connection);
        m_connectionHandler.OnConnectionStatusChanged += OnConnectionStatusChanged;
        m_connectionHandler.OnNetworkLost += TryReconnect;
    }

    protected override void EachFrame()
    {
        if (m_connection != null)
            m_connection.Update();
        if (IsReady && FindOccupation() is { } occupation)
            SetMyOccupation(occupation);
    }

    protected override void WhenQuitting() => End();

    protected override void WhenDestroyed() => End();

    private void End()
    {
        if (ReferenceEquals(ZepMain.Chat, this))
            ZepMain.Chat = null;
        m_frame?.Dispose();
        m_frame = null;
        if (m_connection != null)
            m_connection.Close();
        m_connection = null;
        m_connectionHandler = null;
    }

    private void Tell(Action<IChatUI> what)
    {
        foreach (var ui in m_uis.ToArray())
            Core.Errors.Catch(ui.GetType().Name, () => what(ui));
    }

    private System.Collections.IEnumerator DelayedTryReconnect()
    {
        m_reconnectionTry++;
        yield return Waitable.Seconds(m_reconnectionTry <= FIRST_RETRIES ? RECONNECT_INTERVAL : SLOWER * RECONNECT_INTERVAL);
        m_reconnectRoutine = default;
        TryReconnect();
    }

    /// <summary>What was said stays, as long as it is the same player.</summary>
    private void Clear()
    {
        Tell(static ui => ui.Clear());
        ForgetFriends();
        if (MyUser != null && Player()?.AccountId != MyUser.AccountId)
        {
            ForgetMessages();
            m_opponents.Clear();
        }
    }

    private void OnConnectionStatusChanged(ChatConnectionHandler.Status from, ChatConnectionHandler.Status to)
    {
        if (to == ChatConnectionHandler.Status.Connected)
            Begin();
        else if (to == ChatConnectionHandler.Status.Disconnected)
        {
            IsReady = false;
            m_frame?.Dispose();
            m_frame = null;
            Tell(static ui => ui.Clear());
            Tell(static ui => ui.ChatIsActive(false));
        }
    }

    private void Begin()
    {
        if (Player() is not { } player)
        {
            m_connectionHandler!.Disconnect();
            return;
        }
        (m_friendList, m_friendInviteList) = (null, null);
        m_hasChosenStatus &= MyUser?.AccountId == player.AccountId;
        var status = MyUser?.AccountId == player.AccountId ? MyUser.Status : UserStatus.Available;
        MyUser = new(player.AccountId, player.Name) { Presence = UserPresence.Online, Status = status };
        Tell(static ui => ui.ChatIsActive(true));
        m_frame = new(m_connection!, player.AccountId);
        m_frame.WhenReceive<FriendInviteCreatedEvt>(OnInviteCreated);
        m_frame.WhenReceive<FriendInviteDeletedEvt>(OnInviteDeleted);
        m_frame.WhenReceive<UserFriendDeletedEvt>(OnFriendRemoved);
        m_frame.WhenReceive<UserStatusUpdatedEvt>(OnUserStatusUpdated);
        m_frame.WhenReceive<UserPresenceUpdatedEvt>(OnUserPresenceUpdated);
        m_frame.WhenReceive<UserEndpointPropertiesUpdatedEvt>(OnUserEndpointPropertiesUpdated);
        m_frame.WhenReceive<Channel.ChannelMessageCreatedEvt>(OnUserMessage);
        m_frame.Stash();
        m_early.Clear();
        Run(AskForLists(m_frame));
    }

    /// <summary>Without them there are no friends, so a server that fails is asked again.</summary>
    private System.Collections.IEnumerator AskForLists(ChatMessageFrame frame)
    {
        while (frame == m_frame && !IsReady)
        {
            if (m_friendList == null)
            {
                frame.ListFriends(response =>
                {
                    m_friendList ??= Read<FriendList>(response, "friend");
                    Merge(frame);
                });
            }
            if (m_friendInviteList == null)
            {
                frame.ListInvites(response =>
                {
                    m_friendInviteList ??= Read<FriendInviteList>(response, "invite");
                    Merge(frame);
                });
            }
            yield return Waitable.Seconds(Patience.ANSWER);
        }
    }

    /// <summary>An answer without a list means an empty one.</summary>
    private static T? Read<T>(ChatResponse response, string what) where T : class, IMessage, new()
    {
        if (response.Status == Transport.Frame.Types.Response.Types.Status.Success)
            return response.Data as T ?? new();
        EngineLog.Error($"Error while receiving {what} list");
        return null;
    }

    private void Merge(ChatMessageFrame frame)
    {
        if (IsReady || m_friendList == null || m_friendInviteList == null || frame != m_frame)
            return;
        Tell(static ui => ui.BeginEdit());
        Tell(static ui => ui.ClearRoster());
        ForgetFriends();
        Enlist(MyUser!);
        foreach (var friend in m_friendList.Values)
            AddFriend(new(friend.User, friend.Group?.Name ?? ""));
        foreach (var invite in m_friendInviteList.Values)
            AddInvite(new(invite.Inviter), new(invite.Recipient));
        (m_friendList, m_friendInviteList) = (null, null);
        foreach (var (name, isAI) in m_opponents)
            Tell(ui => ShowOpponent(ui, name, isAI));
        IsReady = true;
        // Else the server's memory of an earlier choice stands.
        if (m_hasChosenStatus || MyUser!.Status != UserStatus.Available)
            frame.UpdateUserStatus(MyUser!.Status);
        if (FindOccupation() is { } occupation)
            SetMyOccupation(occupation);
        CatchUp();
        var status = MyUser!.Status;
        frame.UnstashAll();
        // What the server says there may be older, and of a change it may only tell friends.
        if (m_hasChosenStatus)
            MyUser.Status = status;
        Tell(static ui => ui.EndEdit());
        Tell(ui => ui.SetUser(MyUser.NameUID, MyUser.ChatStatus));
    }
}
