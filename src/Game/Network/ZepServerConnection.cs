using Corvane.Connection.Layers;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Google.Protobuf;

namespace Corvane.ZEP.Network;

/// <summary>The connection to the game server; one for the whole run.</summary>
public partial class ZepServerConnection : StrellConnection<MessageAndServiceId, IMessage>, IStrell1LikeConnection
{
    public static readonly ServiceId FRIEND_GAME_SERVICE_ID = new() { Id = "zep-friendly-games" };
    public static readonly ServiceId GAME_SERVICE_ID = new() { Id = "zep-games" };
    public static readonly ServiceId PLAYER_SERVICE_ID = new() { Id = "zep-players" };
    public static readonly ServiceId ADMIN_SERVICE_ID = new() { Id = "zep-admin" };
    public static readonly ServiceId PROXY_SERVICE_ID = new() { Id = "strell:proxy" };
    public static readonly ServiceId AUTH_SERVICE_ID = new() { Id = "strell:authentication" };

    private static readonly ConnectionSettings s_settings = new()
    {
        Label = "game",
        MaximumMessageSize = 65536,
        GatherPingStatistics = true,
        MaxMessagePerFrame = 1,
        StashUnprocessedMessages = true,
    };

    /// <summary>The preferred way of signing in, if the credentials know it.</summary>
    [Authored]
    private string m_scheme = UserPasswordCredentials.LOGIN_PASSWORD;

    /// <summary>In seconds.</summary>
    [Authored]
    private float m_inactivityDuration = 1200;

    private GlobalFrame? m_globalFrame;
    private double m_lastActivity;

    public ZepServerConnection() : base(new TcpConnectionLayer(s_settings.Label), ZepServerCodec.Instance, null, s_settings)
    {
    }

    public event Action? OnInactivity;

    /// <summary>Whether a player who does nothing for long is disconnected.</summary>
    [Authored]
    public bool TestInactivity { get; set; }

    /// <summary>The player did something in this frame.</summary>
    public bool KeepAlive { get; set; }

    public string Scheme => m_scheme;

    public LoginFrame? LoginFrame { get; set; }

    /// <summary>The account that is there is the one of a lost link: a new session tells it anew.</summary>
    public bool IsReconnecting => m_globalFrame is { IsReconnecting: true };

    public void Write(IMessage message, ServiceId serviceId) => Write(new MessageAndServiceId(message, serviceId));

    public void ManualDisconnect() => m_globalFrame?.ManualDisconnect();

    public void Close()
    {
        m_globalFrame?.Dispose();
        m_globalFrame = null;
    }

    /// <summary>Whether the link was lost again and again of late.</summary>
    public bool CheckConnectionInstability() => m_globalFrame?.CheckConnectionInstability() ?? false;

    /// <summary>Takes note of the frame's activity; called once a frame.</summary>
    public virtual void CheckInactivity()
    {
        if (TestInactivity)
        {
            if (KeepAlive)
                m_lastActivity = Clock.Real;
            if (Status == Status.Connected && Clock.Real > m_lastActivity + m_inactivityDuration)
                OnInactivity?.Invoke();
        }
        KeepAlive = false;
    }

    /// <summary>A fight may begin, go on and end before there is anybody to show it. What else comes too late or too early is of no use any more.</summary>
    protected override bool Keeps(IMessage message) => message is GameStartedEvent or ReconnectionGlobalInfoEvent or ReconnectionStateInfoEvent
        or MulliganStartEvent or MulliganDoneEvent or MulliganDoneByOpponentEvent or OvrinPlacementEvent or StartOfTurnEvent or EndOfTurnEvent
        or GameEventsEvent or GameFinishedEvent or GetFriendlyDeckEvent;

    protected override void WhenCreated() => ZepMain.Connection = this;

    protected override void WhenStarted() => m_globalFrame = new(this);

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        if (ReferenceEquals(ZepMain.Connection, this))
            ZepMain.Connection = null;
    }
}
