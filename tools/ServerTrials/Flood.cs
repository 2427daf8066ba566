using System.Collections;
using System.Diagnostics;
using System.Net.Sockets;
using System.Text;
using Corvane.Connection.Layers;
using Corvane.Strell;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesDungeonPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Protocol;
using Corvane.ZEP.Values;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Transport;
using User;
using static FriendInvite.DeleteFriendInviteCmd.Types;
using static Transport.Frame.Types;

namespace ServerTrials;

/// <summary>What came of a flood: seconds that the other player had to wait at most, messages that reached him, and the size of the process.</summary>
internal sealed record FloodResult(double Game, double Chat, double Web, int Heard, long Megabytes)
{
    public double Wait => Math.Max(Game, Math.Max(Chat, Web));
}

/// <summary>A guest whose program says one thing as fast as the line takes it, and reads nothing. Another player only wants to play.</summary>
internal sealed class Flood
{
    private const string API = "/json/Corvane/v5/Account/", ACCEPTED = " HTTP/1.1\r\nAccept: application/json\r\n";

    // One player has one link to the game, and any number of others.
    private const int LINKS = 8, VARIANTS = 5;

    /// <summary>In which the other player's program handles one message of the game.</summary>
    private const double FRAME = 1 / 60.0;

    private static readonly string s_head = string.Concat(Enumerable.Range(0, 99).Select(static i => $"{i}: {new string('a', 60_000)}\r\n"));

    private static readonly Dictionary<string, (bool IsWeb, string Call)> s_calls = new()
    {
        ["GET /"] = (false, "GET /?" + new string('a', 1 << 16)), // a line without an end
        ["GET /urls"] = (false, "GET /urls HTTP/1.1\r\n\r\n"),
        ["GET / of the web API"] = (true, "GET /" + new string('a', 1 << 16)),
        ["a head without an end"] = (false, $"GET /urls HTTP/1.1\r\n{s_head}"),
        ["a head without an end to the web API"] = (true, $"GET /urls HTTP/1.1\r\n{s_head}"),
        ["a large body"] = (true, $"POST {API}CreateTokenWithPassword{ACCEPTED}Content-Length: 1000000\r\n\r\n"),
        ["CreateGuest"] = (true, $"GET {API}CreateGuest?game=1&lang=en&web_params=&captcha_token=&nickname={ACCEPTED}\r\n"),
        ["CreateTokenWithPassword"] = (true, $"POST {API}CreateTokenWithPassword{ACCEPTED}Content-Length: 31\r\n\r\nlogin=Ann&password=wrong&game=1"),
    };

    private readonly ServerHost m_server;
    private readonly string m_kind;
    private readonly (Account Account, string Password) m_guest, m_other;
    private readonly CancellationTokenSource m_end = new();

    private Flood(ServerHost server, string kind)
    {
        (m_server, m_kind) = (server, kind);
        (m_guest, m_other) = (server.Accounts.CreateGuest("en", "Rival"), server.Accounts.CreateGuest("en", "Ann"));
    }

    /// <summary>Each message of game and chat, what belongs together in turn, and what needs no login.</summary>
    public static IReadOnlyList<string> Kinds { get; } =
    [
        .. ProtocolMap.identifiers.Keys.Where(static t => ServiceTable.Find(t.Name) != null || IsOfChat(t)).Select(static t => t.Name).Order(StringComparer.Ordinal),
        "CreateFriendlyGameCmd CancelFriendlyGameCreationCmd", "WatchGameRequestCmd StopWatchingCmd", "CreateFriendInviteCmd DeleteFriendInviteCmd",
        "sign in", .. s_calls.Keys,
    ];

    private static double Now => Stopwatch.GetTimestamp() / (double)Stopwatch.Frequency;

    public static async Task<FloodResult> Try(ServerHost server, string kind, TimeSpan time) => await new Flood(server, kind).Run(time);

    private static bool IsOfChat(Type message) => message.Namespace is "User" or "Channel" or "FriendInvite" && message.Name.EndsWith("Cmd", StringComparison.Ordinal);

    private async Task<FloodResult> Run(TimeSpan time)
    {
        m_server.Loop.Post(() =>
        {
            m_server.Chat.Invite(m_guest.Account.Id, m_other.Account.Id);
            m_server.Chat.EndInvite(m_guest.Account.Id, m_other.Account.Id, m_kind.Contains("FriendInvite") ? Reason.Canceled : Reason.Accepted);
        });
        using var peer = new TestPeer();
        await Enter(peer, m_other);
        await BeginFight(peer);
        int heard = 0;
        long size = 0;
        double shown = 0;
        Task<double>[] waits = [Measure(AskGame), Measure(await AskChat()), Measure(AskWeb)];
        var floods = Enumerable.Range(0, IsGame() ? 1 : LINKS).Select(_ => Task.Factory.StartNew(Say, TaskCreationOptions.LongRunning)).ToList();
        for (double end = Now + time.TotalSeconds; Now < end; await Task.Delay(20))
            size = Math.Max(size, Environment.WorkingSet >> 20);
        await m_end.CancelAsync();
        double[] longest = await Task.WhenAll(waits);
        await Task.WhenAll(floods);
        return new(longest[0], longest[1], longest[2], heard, size);

        // His program takes one message a frame.
        double AskGame()
        {
            double sent = Now;
            peer.Send(new GetDungeonStatesCmd(), "zep-players");
            while (true)
            {
                var message = Envelope.Read(peer.ReceiveBytes(), out _);
                shown = Math.Max(shown, Now) + FRAME;
                if (message is DungeonStatesEvent)
                    return shown - sent;
                heard++;
            }
        }

        async Task<Func<double>> AskChat()
        {
            var chat = new TestPeer();
            await EnterChat(chat, m_other.Account);
            byte[] request = new Frame { Request = new() { CorrelationId = 7, Payload = Wrap(new ListUserBlockedUsersCmd()) } }.ToByteArray();
            return () =>
            {
                double sent = Now;
                chat.SendBytes(request);
                while (Frame.Parser.ParseFrom(chat.ReceiveBytes()).Response?.CorrelationId != 7)
                    heard++;
                return Now - sent;
            };
        }

        double AskWeb()
        {
            double sent = Now;
            foreach (var (address, call) in new[] { (m_server.Texts.Address, s_calls["GET /urls"].Call), (m_server.WebApi.Address, $"GET /none{ACCEPTED}Connection: close\r\n\r\n") })
            {
                using var client = new TcpClient("127.0.0.1", new Uri(address).Port);
                client.GetStream().Write(Encoding.Latin1.GetBytes(call));
                using var reader = new StreamReader(client.GetStream());
                reader.ReadToEnd();
            }
            return Now - sent;
        }
    }

    /// <summary>The longest time that an answer took, until all is over.</summary>
    private Task<double> Measure(Func<double> ask) => Task.Factory.StartNew(() =>
    {
        double longest = 0;
        while (!m_end.IsCancellationRequested)
        {
            double begin = Now;
            try
            {
                longest = Math.Max(longest, ask());
            }
            catch (Exception e) when (e is TimeoutException or InvalidOperationException or IOException or SocketException)
            {
                return Math.Max(longest, Math.Max(Now - begin, 10)); // he has lost his link
            }
            Thread.Sleep(10);
        }
        return longest;
    }, TaskCreationOptions.LongRunning);

    private bool IsGame() => ServiceTable.Find(m_kind.Split(' ')[0]) != null;

    /// <summary>Who is watched fights a computer, and what belongs to fights is said to a rival.</summary>
    private async Task BeginFight(TestPeer peer)
    {
        if (ServiceTable.Find(m_kind.Split(' ')[0]) != "zep-games" || m_server.Realm.Cards.PresetDecks.Count == 0)
            return;
        bool isWatched = m_kind.StartsWith("Watch", StringComparison.Ordinal);
        var request = new CreateGameCmd { Type = isWatched ? GameType.VersusIa : GameType.RandomRanked, DeckId = DeckId };
        peer.Send(request, "zep-games");
        using var rival = new TestPeer();
        if (!isWatched)
        {
            await Enter(rival, m_guest);
            rival.Send(request, "zep-games");
        }
        peer.Await<GameStartedEvent>();
    }

    private Uuid DeckId => ((Guid)m_server.Realm.Cards.PresetDecks[0].Id).ToUuid();

    private async Task Enter(TestPeer peer, (Account Account, string Password) who)
    {
        await peer.SignIn(m_server, who.Account.Login, who.Password);
        peer.Await<SessionCreationResult>();
    }

    private async Task EnterChat(TestPeer peer, Account who)
    {
        await peer.Connect(m_server.Chat.Port);
        peer.SendBytes(Encoding.UTF8.GetBytes($"{{\"token\":\"{m_server.Accounts.IssueToken(who.Id)}\"}}"));
        peer.ReceiveBytes();
    }

    /// <summary>Whoever is cut off comes again. On a thread of its own: the servers share this process.</summary>
    private void Say()
    {
        byte[][] words = s_calls.TryGetValue(m_kind, out var call) ? [Encoding.Latin1.GetBytes(call.Call)]
            : m_kind == "sign in" ? [] : [.. Enumerable.Range(0, VARIANTS).SelectMany(v => m_kind.Split(' ').Select(name => Write(name, v)))];
        while (!m_end.IsCancellationRequested)
        {
            var line = new DeafLayer();
            using var stop = m_end.Token.Register(line.Dispose);
            try
            {
                using var peer = new TestPeer(line);
                var entry = call.Call != null ? line.ConnectAsync("127.0.0.1", new Uri(call.IsWeb ? m_server.WebApi.Address : m_server.Texts.Address).Port, false)
                    : m_kind == "sign in" ? peer.SignIn(m_server, m_guest.Account.Login, "wrong")
                    : IsGame() ? Enter(peer, m_guest) : EnterChat(peer, m_guest.Account);
                entry.GetAwaiter().GetResult();
                line.IsDeaf = true;
                for (int i = 0; words.Length > 0 && !m_end.IsCancellationRequested; i++)
                {
                    if (!(call.Call != null ? line.Write(words[0]) : peer.SendBytes(words[i % words.Length])))
                        break;
                }
            }
            catch (Exception e) when (e is not NullReferenceException)
            {
                Thread.Sleep(10); // cut off while he came
            }
        }
    }

    private byte[] Write(string name, int variant)
    {
        var type = ProtocolMap.identifiers.Keys.First(t => t.Name == name);
        var message = Fill(ProtocolMap.parsers[ProtocolMap.identifiers[type]].ParseFrom(ByteString.Empty), variant);
        return ServiceTable.Find(name) is { } service ? Envelope.Write(message, new() { Id = service })!
            : new Frame { Request = new() { CorrelationId = 1, Payload = Wrap(message) } }.ToByteArray();
    }

    private static Payload Wrap(IMessage message) => new() { Id = ProtocolMap.identifiers[message.GetType()], Data = message.ToByteString() };

    /// <summary>Sensible contents, which name the other player where one is named; the first variant is empty.</summary>
    private IMessage Fill(IMessage message, int variant)
    {
        foreach (var field in variant == 0 ? [] : message.Descriptor.Fields.InFieldNumberOrder().Where(static f => !f.IsMap))
        {
            if (ValueOf(field, variant) is not { } value)
                continue;
            if (field.IsRepeated)
                ((IList)field.Accessor.GetValue(message)).Add(value);
            else if (field.ContainingOneof == null || field.ContainingOneof.Fields[variant % field.ContainingOneof.Fields.Count] == field)
                field.Accessor.SetValue(message, value);
        }
        return message;
    }

    private object? ValueOf(FieldDescriptor field, int variant)
    {
        long other = m_other.Account.Id, own = m_guest.Account.Id;
        return field.FieldType switch
        {
            FieldType.String => field.Name switch
            {
                "tag" => m_other.Account.Tag,
                "channel_id" => $"DM_{Math.Min(own, other)}_{Math.Max(own, other)}",
                _ => m_other.Account.Nickname,
            },
            FieldType.Message when field.MessageType == Uuid.Descriptor => variant % 2 == 0 ? DeckId : null,
            FieldType.Message when field.MessageType.File.Package != "google.protobuf" => Fill(field.MessageType.Parser.ParseFrom(ByteString.Empty), variant),
            FieldType.Bool => variant % 2 == 0,
            FieldType.Enum => field.EnumType.Values[variant % field.EnumType.Values.Count].Number,
            FieldType.Int64 => field.Name is "user_id" or "inviter_user_id" or "author_user_id" ? own : other,
            FieldType.Int32 or FieldType.SInt32 or FieldType.SFixed32 => variant,
            FieldType.UInt32 or FieldType.Fixed32 => (uint)variant,
            _ => null,
        };
    }

    /// <summary>A connection without patience or manners: it stops reading, and waits for as long as it takes to write.</summary>
    private sealed class DeafLayer : INetworkLayer<byte[]>
    {
        private readonly Socket m_socket = new(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);

        public volatile bool IsDeaf;

        public Action<byte[]>? OnData { private get; set; }

        public Action? OnConnectionClosed { private get; set; }

        public async Task ConnectAsync(string host, int port, bool useSsl)
        {
            await m_socket.ConnectAsync(host, port);
            _ = Task.Factory.StartNew(Read, TaskCreationOptions.LongRunning);
        }

        public bool Write(byte[] input)
        {
            try
            {
                return m_socket.Send(input) > 0;
            }
            catch (Exception e) when (e is SocketException or ObjectDisposedException)
            {
                return false;
            }
        }

        public void CloseAbruptly() => Dispose();

        public void Dispose() => m_socket.Dispose();

        private void Read()
        {
            byte[] buffer = new byte[1 << 16];
            try
            {
                for (int read; !IsDeaf && (read = m_socket.Receive(buffer)) > 0;)
                    OnData?.Invoke(buffer[..read]);
            }
            catch (Exception e) when (e is SocketException or ObjectDisposedException or InvalidOperationException)
            {
                // Closed.
            }
        }
    }
}
