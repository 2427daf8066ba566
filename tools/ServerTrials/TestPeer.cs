using System.Collections.Concurrent;
using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Corvane.Connection;
using Corvane.Connection.Layers;
using Corvane.Strell;
using Corvane.Strell.Auth;
using Corvane.Strell.Sessions;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Protocol;
using Google.Protobuf;
using static Corvane.Connection.StrellProtocol;

namespace ServerTrials;

/// <summary>A client without a game: it says what a test tells it to say.</summary>
internal sealed class TestPeer : IDisposable
{
    private static readonly TimeSpan s_patience = TimeSpan.FromSeconds(10);

    private readonly StrellTransportLayer m_stack;
    private readonly BlockingCollection<byte[]> m_received = [];

    private EncryptionDetails? m_details;

    /// <param name="line">In place of a usual one.</param>
    public TestPeer(INetworkLayer<byte[]>? line = null)
    {
        m_stack = new(new FrameDelimiter(line ?? new TcpConnectionLayer("test"), 65536, 4, true, 8092, true));
        m_stack.OnData = message => m_received.Add(message.payload);
        m_stack.OnConnectionClosed = m_received.CompleteAdding;
    }

    public async Task Connect(int port) => await m_stack.ConnectAsync("127.0.0.1", port, false);

    public void Send(IMessage message, string service = "strell:authentication")
        => m_stack.Write(new RawApplicationMessage(Envelope.Write(message, new ServiceId { Id = service })!));

    public bool SendBytes(byte[] payload) => m_stack.Write(new RawApplicationMessage(payload));

    public void Ping(byte[] payload) => m_stack.Write(new PingMessage(payload));

    public byte[] ReceiveBytes() => m_received.TryTake(out byte[]? payload, s_patience) ? payload : throw new TimeoutException();

    /// <summary>The next message, which must be of this kind.</summary>
    public T Receive<T>() where T : IMessage => Assert.IsType<T>(Envelope.Read(ReceiveBytes(), out _));

    /// <summary>What has come already; null when there is nothing.</summary>
    public IMessage? Poll() => m_received.TryTake(out byte[]? payload) ? Envelope.Read(payload, out _) : null;

    /// <summary>The next message of this kind, whatever comes before it.</summary>
    public T Await<T>() where T : class, IMessage => (T)ReceiveUntil<T>()[^1];

    /// <summary>All that comes up to the next message of this kind.</summary>
    public List<IMessage> ReceiveUntil<T>() where T : class, IMessage
    {
        var received = new List<IMessage>();
        while (received.LastOrDefault() is not T)
            received.Add(Envelope.Read(ReceiveBytes(), out _)!);
        return received;
    }

    /// <summary>Asks for the account, and gives all that belongs to it.</summary>
    public List<IMessage> LoadAccount()
    {
        Send(new GetPlayerInitialDataCmd(), "zep-players");
        return ReceiveUntil<OptionEvent>();
    }

    /// <summary>Whether the server hangs up, whatever it says before.</summary>
    public bool IsHungUp()
    {
        var limit = DateTime.UtcNow + s_patience;
        while (!m_received.IsCompleted && DateTime.UtcNow < limit)
            m_received.TryTake(out _, 10);
        return m_received.IsCompleted;
    }

    /// <summary>Comes as far as the credentials.</summary>
    public async Task<EncryptionDetails> Greet(ServerHost server)
    {
        await Connect(server.Game.Port);
        Send(new VersionsUsed { Strell = new() { Major = 2 } }, "strell:proxy");
        Assert.Equal("corvane-login-password", Receive<Start>().Schemes[^1]);
        Send(new SelectScheme { Scheme = "corvane-login-password" });
        Send(new EncryptionDetailsRequest());
        return Receive<EncryptionDetails>();
    }

    public async Task SignIn(ServerHost server, string login, string password)
    {
        m_details = await Greet(server);
        SendCredentials(login, password);
    }

    /// <summary>Once more, over the same link.</summary>
    public void SendCredentials(string login, string password) => Send(new Corvane.Strell.Sessions.Credentials
    {
        Login = Encrypt(m_details!, login),
        Password = Encrypt(m_details!, password),
        Encrypted = true,
    });

    /// <summary>Signs a new guest in.</summary>
    public async Task SignIn(ServerHost server)
    {
        var (guest, password) = server.Accounts.CreateGuest("en", null);
        await SignIn(server, guest.Login, password);
        Receive<AuthSuccess>();
        Assert.True(Receive<SessionCreationResult>().Success);
    }

    public void Dispose()
    {
        m_stack.Dispose();
        m_received.Dispose();
    }

    private static ByteString Encrypt(EncryptionDetails details, string text)
    {
        using var key = RSA.Create();
        key.ImportSubjectPublicKeyInfo(details.Cert.Span, out _);
        byte[] block = Encoding.UTF8.GetBytes(details.Salt.ToString(CultureInfo.InvariantCulture) + text);
        return ByteString.CopyFrom(key.Encrypt(block, RSAEncryptionPadding.Pkcs1));
    }
}
