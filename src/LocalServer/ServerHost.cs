using System.Net;
using System.Net.Sockets;
using System.Text.Json;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Chatting;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.LocalServer.Links;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.LocalServer.WebApi;

namespace Corvane.ZEP.LocalServer;

/// <summary>A game, a chat and a web server for the players of this machine, all in this process and on the loopback address.</summary>
public sealed class ServerHost : IDisposable
{
    public ServerHost(ServerOptions? options = null)
    {
        options ??= new();
        Misbehaviour = options.Misbehaviour;
        Loop = new(options.Clock);
        Accounts = new(FileIn(options.DataFolder), FileIn(options.CopyFolder));
        Realm = new(Loop, Accounts, options);
        WebApi = new(Accounts, PortOf(options.WebApiPort, options, 3), options.Clock);
        Realm.Services = [.. MakeServices(Realm, options, WebApi), .. options.MoreServices];
        Game = new(Realm, Misbehaviour, PortOf(options.GamePort, options, 1));
        Chat = new(Realm, Misbehaviour, PortOf(options.ChatPort, options, 2), options.HasNeighbours);
        if (Directory.Exists(options.NewsFolder))
            NewsFolder.Publish(options.NewsFolder, WebApi);
        if (Directory.Exists(options.EventsFolder))
            Realm.Quests.Extra = EventsFolder.Publish(options.EventsFolder, WebApi, options.Clock);
        Texts = new(options.AddressPort, options.Clock);
        // Who leaves the path out is understood, too.
        Texts.Texts["/urls"] = Texts.Texts["/"] = (200, DescribeAddresses(options.CurrentEvent));
    }

    /// <summary>What a client is told to find all the servers.</summary>
    public string Address => Texts.Address + "/urls";

    /// <summary>
    /// Lets guests in without their passwords, as long as this server lives. Only for who started it and reads its files anyway: it must not
    /// be written down anywhere.
    /// </summary>
    public string HomeKey => Game.HomeKey;

    /// <summary>Somebody is signed in beside the one player for whom it was started.</summary>
    public bool HasVisitors => Realm.Online.Count > 1;

    public Misbehaviour Misbehaviour { get; }

    public AccountStore Accounts { get; }

    public GameServer Game { get; }

    public ChatServer Chat { get; }

    /// <summary>Knows the same accounts and tokens.</summary>
    public WebApiService WebApi { get; }

    /// <summary>The address provider, and other small texts that clients download.</summary>
    public TextServer Texts { get; }

    internal ServerLoop Loop { get; }

    internal Realm Realm { get; }

    /// <summary>Whether a later version of the game has kept accounts in these folders, which a server of today refuses. Nothing is altered.</summary>
    public static bool HasNewerAccounts(string folder, string copyFolder) => AccountFile.IsNewer(FileIn(folder)!, FileIn(copyFolder)!);

    public void Dispose()
    {
        Texts.Dispose();
        WebApi.Dispose();
        Chat.Dispose();
        Game.Dispose();
        Loop.Dispose();
        Accounts.Dispose();
    }

    private static string? FileIn(string? folder) => folder == null ? null : Path.Combine(folder, "accounts.db");

    private static int PortOf(int given, ServerOptions options, int step)
    {
        int port = options.AddressPort + step;
        if (given != 0 || options.AddressPort == 0 || port > IPEndPoint.MaxPort)
            return given;
        try
        {
            using var probe = new TcpListener(IPAddress.Loopback, port);
            probe.Start();
            return port;
        }
        catch (SocketException)
        {
            return 0; // taken
        }
    }

    /// <summary>
    /// One line for each. The account comes before what belongs to it, and <see cref="StandingService"/> ends it. After a fight quests
    /// look at what the others have booked.
    /// </summary>
    private static List<IGameService> MakeServices(Realm realm, ServerOptions options, WebApiService web)
    {
        var collections = new CollectionService(realm);
        var experience = new ExperienceService(realm);
        var drafts = new DraftService(realm);
        var dungeons = new DungeonService(realm);
        var matches = options.Cards == null ? null : new MatchService(realm, options) { FindDeck = collections.FindDeck, Drafts = drafts, Dungeons = dungeons };
        realm.Cups.FindDeck = collections.FindDeck;
        realm.Cups.IsBusy = account => matches?.IsBusy(account) == true;
        return
        [
            new SeasonService(realm),
            realm.Accounts,
            collections,
            new RankService(realm),
            new VictoryService(realm),
            realm.Ladder,
            new TutorialService(realm),
            experience,
            dungeons,
            drafts,
            new CraftingService(realm, collections, experience),
            realm.Cups,
            realm.Quests,
            new ShopService(realm, web),
            new PacketService(realm),
            new WheelService(realm),
            new GiftService(realm, web),
            new StandingService(realm),
            new ApiKeyService(realm),
            new GuestService(realm),
            new CommandService(realm),
            new OperatorService(realm),
            .. matches == null ? [] : new IGameService[] { matches, new FriendlyService(realm, matches, options.Fights) },
        ];
    }

    private string DescribeAddresses(string? currentEvent) => JsonSerializer.Serialize(new
    {
        ServerProfile = "dev",
        ServerName = Accounts.FindName(),
        CurrentVersionUrl = "",
        VelorUrl = WebApi.Address,
        UserActivitiesUrl = Activities.Publish(Texts),
        ExtraQuestUrl = WebApi.Address + EventsFolder.PATH,
        CurrentEvent = currentEvent,
        Server = new { Host = "${dyn.ip}", Game.Port, UseSSL = false },
        Chat = new { Host = "${dyn.ip}", Chat.Port, UseSSL = false, ServiceName = "chat", UseNicknameWithTag = true },
    });
}
