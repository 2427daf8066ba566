using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Games.GamesSpectatorPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Chatting;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Values;
using Corvane.ZEP.Versions;
using Corvane.ZEP.ZepPublicProtocol;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>What a player must still hear of his last fight, should the program end before.</summary>
public sealed record OpenFight : IKept
{
    public static string Kind => "OpenFight";

    /// <summary>It ends with the program.</summary>
    public bool IsRunning { get; init; }

    /// <summary>He has left it, which counts as a defeat.</summary>
    public bool IsLost { get; init; }
}

/// <summary>Lets the players who are signed in fight each other and the computer.</summary>
public sealed partial class MatchService : IGameService, IFightHost
{
    private static readonly TimeSpan s_shortSearch = TimeSpan.FromSeconds(1);

    // From the account to the main menu, where notes can be read.
    private static readonly TimeSpan s_arrival = TimeSpan.FromSeconds(6);

    // Whoever is still there then has seen how his fight ended.
    private static readonly TimeSpan s_end = TimeSpan.FromSeconds(5);

    private readonly Realm m_realm;
    private readonly Residents m_residents;
    private readonly Wardrobe m_wardrobe;
    private readonly FightService m_fights;

    // Also those who have lost their link in a fight.
    private readonly Dictionary<string, Client> m_clients = [];
    private TimeSpan? m_alarm;

    public MatchService(Realm realm, ServerOptions options)
    {
        m_realm = realm;
        m_wardrobe = new(realm);
        m_residents = new(realm);
        m_fights = new(realm.Cards, this, () => realm.Loop.Now, (ulong)(uint)options.Seed, options.Fights);
    }

    /// <summary>Finds a deck that a player has made.</summary>
    public Func<Account, Guid, DeckPresetData?> FindDeck { get; init; } = (_, _) => null;

    /// <summary>Has the decks and the rivals of the draft.</summary>
    public DraftService? Drafts { get; init; }

    /// <summary>Knows who waits in the rooms of the dungeons, and for whom.</summary>
    public required DungeonService Dungeons { get; init; }

    internal Residents Residents => m_residents;

    /// <summary>He has left his last fight's results.</summary>
    public void NoteLeft(Account account) => m_fights.Dismiss(KeyOf(account));

    /// <summary>In a fight, or looking for one.</summary>
    public bool IsBusy(Account account) => m_fights.IsBusy(KeyOf(account));

    /// <summary>The player with the deck of his choice; null when he may not enter with it.</summary>
    public FightEntrant? FindEntrant(Account account, CreateGameCmd request) => m_fights.Check(((IFightHost)this).FindEntrant(KeyOf(account), request));

    /// <summary>Begins a fight of players who have found each other in another way.</summary>
    public void Start(GameType type, FightEntrant one, FightEntrant other)
    {
        Remember(one);
        Remember(other);
        Do(() => m_fights.Start(type, one, other));
    }

    public void Register(GameHandlers handlers)
    {
        Take<CreateGameCmd>();
        Take<CancelGameCreationCmd>();
        Take<PlayerReadyCmd>();
        Take<MulliganChoiceCmd>();
        Take<PlayCardCmd>();
        Take<PlaySeedCmd>();
        Take<UseAPReserveCmd>();
        Take<EndOfTurnCmd>();
        Take<FastChatCmd>();
        Take<ResignCmd>();
        Take<RecoInMatchCmd>();
        Take<RecoInMatchSoftCmd>();
        Take<GetReconnectionStateInfoCmd>();
        Take<WatchGameRequestCmd>();
        Take<WatchGameAcceptRequestCmd>();
        Take<WatchGameDeclineRequestCmd>();
        Take<StopWatchingCmd>();
        Take<KickWatcherCmd>();
        Take<KickAllWatcherCmd>();
        Take<ShowAllToWatcherCmd>();
        TakeCheat<CheatingDrawCardCmd>();
        TakeCheat<CheatingPlayCardCmd>();
        RegisterCommands(handlers);

        void Take<T>() where T : IMessage => handlers.On<T>((client, command) => Do(() => m_fights.Receive(KeyOf(client), command)));

        void TakeCheat<T>() where T : IMessage => handlers.On<T>((client, command) =>
        {
            if (!m_realm.IsAdministrator(client.Account))
                Log.Warning(nameof(MatchService), $"{client} is no administrator, but sent {typeof(T).Name}.");
            else if (Cheat(client, command) is { } obstacle)
                Log.Info(nameof(MatchService), $"{client} can't cheat: {obstacle}");
        });
    }

    private string? Cheat(Client client, IMessage command)
    {
        string? obstacle = null;
        Do(() => obstacle = m_fights.Cheat(KeyOf(client), command));
        return obstacle;
    }

    public IEnumerable<string> FindRunning(Client client)
    {
        m_clients[KeyOf(client)] = client;
        // A lesson goes on only in the program that began it, which knows what it has said. Another one gives it up and begins it anew.
        return m_fights.IsLearning(KeyOf(client)) ? ["MatchSoft"] : m_fights.IsFighting(KeyOf(client)) ? ["Match"] : [];
    }

    public void Load(Client client)
    {
        var last = m_realm.Store.Recall<OpenFight>(client.Account);
        if (last == new OpenFight() || (last.IsRunning && m_fights.IsFighting(KeyOf(client))))
            return;
        m_realm.Store.Keep(client.Account, new OpenFight());
        if (m_fights.IsFighting(KeyOf(client)))
            return; // he comes back to its end
        m_realm.Loop.After(s_arrival, () =>
        {
            if (last.IsLost)
                Tell(client, "FIGHT_LEFT", "You left your last fight. Your rival won it.");
            else
                Tell(client, "FIGHT_BROKEN_OFF", "Your last fight broke off with the game. It doesn't count.");
        });
    }

    private static void Tell(Client client, string key, string text)
        => client.Send(new ServiceMessage { TranslationKey = key, TextEn = text, MessageType = ServiceMessage.Types.MessageType.Info });

    public void Leave(Client client)
    {
        Do(() => m_fights.Leave(KeyOf(client)));
        // Whoever may come back to a fight has its end booked all the same.
        if (!m_fights.IsFighting(KeyOf(client)))
            m_clients.Remove(KeyOf(client));
    }

    void IFightHost.Send(string player, IMessage message)
    {
        if (m_clients.GetValueOrDefault(player) is not { } client)
            return;
        if (message is GameStartedEvent && !m_fights.IsLearning(player))
            m_realm.Store.Keep(client.Account, new OpenFight { IsRunning = true });
        client.Send(message);
    }

    FightEntrant? IFightHost.FindEntrant(string player, CreateGameCmd request)
    {
        var account = m_clients[player].Account;
        if (request.Type == GameType.Draft)
            return Drafts?.FindDeck(account, request) is { } drafted ? Introduce(player, account, drafted, request) with { Stake = Drafts.FindStake(account) } : null;
        var id = request.DeckId.ToGuid();
        if ((FindDeck(account, id) ?? m_realm.Cards.PresetDecks.FirstOrDefault(d => d.Id == id)) is not { } deck)
            return null;
        if (!MayPlay(m_realm.Accounts.Find(account), deck.God, request.Type))
            return null;
        var room = request.Type == GameType.DungeonRoom ? Dungeons.FindRoom(account, request.SubType) : null;
        if (request.Type == GameType.DungeonRoom && room == null)
            return null;
        return Introduce(player, account, deck, request) with { HouseRule = room?.GuestRule };
    }

    /// <summary>Whoever is alone here waits for nobody.</summary>
    TimeSpan? IFightHost.SearchTime => m_realm.Online.Count > 1 ? null : s_shortSearch;

    FightEntrant? IFightHost.FindOpponent(FightEntrant player, CreateGameCmd request)
    {
        var account = m_clients[player.Key!].Account;
        var found = request.Type switch
        {
            GameType.Draft => Drafts?.FindOpponent(account),
            GameType.DungeonRoom => Dungeons.FindBoss(account),
            _ => m_residents.Find(account, request.Type, player.God, player.Deck),
        };
        Remember(found);
        return found;
    }

    NicknameWithTag IFightHost.NameOf(string player)
        => m_clients.GetValueOrDefault(player) is { Account: var account } ? new() { Nickname = account.Nickname ?? "", Tag = account.Tag } : new();

    (FightEntrant One, FightEntrant Other)? IFightHost.FindShow(string watcher, NicknameWithTag name)
    {
        if (Residents.Find(name.Nickname, name.Tag) is not { } resident)
            return null;
        var account = m_clients[watcher].Account;
        var (one, other) = (m_residents.Find(account, resident, []), m_residents.Find(account, Neighbours.FindRival(resident), []));
        Remember(one);
        Remember(other);
        return one == null || other == null ? null : (one, other);
    }

    IReadOnlyList<(ResultHandlerType Announced, IMessage Message)> IFightHost.Finish(string player, FightOutcome outcome)
    {
        if (!m_clients.TryGetValue(player, out var client))
            return [];
        if (outcome.Type == GameType.DungeonRoom)
            outcome = outcome with { Room = Dungeons.FindBought(client.Account) };
        if (outcome.Type == GameType.Friendly)
            outcome = outcome with { IsOfCup = m_realm.Cups.TakeFight(client.Account) };
        List<(ResultHandlerType, IMessage)> results = [];
        IReadOnlyList<IMessage> gifts;
        try
        {
            // Who has no link just now hears of all this together, and in this order.
            gifts = client.Hold(() => m_realm.Store.Together(() =>
            {
                m_realm.Store.Keep(client.Account, new OpenFight { IsLost = IsLostByLeaving(outcome) });
                results = outcome.Result == Result.Cancelled ? [] : [.. m_realm.Services.SelectMany(s => s.Finish(client, outcome))];
            }));
        }
        catch (Exception e)
        {
            // The fight has to end for both, whatever becomes of its results.
            Log.Error(nameof(MatchService), $"The end of a fight can't be booked for {client}: {e}");
            Tell(client, "FIGHT_NOT_KEPT", "The server couldn't write down how your fight ended. It doesn't count.");
            return [];
        }
        m_realm.Loop.Post(m_realm.Store.Settle);
        if (!m_realm.Online.Contains(client))
            m_clients.Remove(player);
        else if (IsLostByLeaving(outcome))
            m_realm.Loop.After(s_end, () => ForgetLost(client));
        return [.. gifts.Select(static g => (default(ResultHandlerType), g)), .. results];
    }

    /// <summary>Where a defeat costs something.</summary>
    private static bool IsLostByLeaving(FightOutcome outcome)
        => outcome.IsLeft && (outcome.IsOfCup || outcome.Type is GameType.RandomRanked or GameType.Draft or GameType.DungeonRoom);

    private void ForgetLost(Client client)
    {
        if (m_realm.Online.Contains(client) && m_realm.Store.Recall<OpenFight>(client.Account).IsLost)
            m_realm.Store.Keep(client.Account, new OpenFight());
    }

    private FightEntrant Introduce(string player, Account account, DeckPresetData deck, CreateGameCmd request)
    {
        var state = m_realm.Accounts.Find(account);
        var fights = m_realm.Store.Load<PlayerGodStatisticsLoadedEvent>(account).AllGodStats;
        int wins = fights.Sum(static g => g.Victories);
        return new(player, new()
        {
            NickName = state.NickName, Level = state.SeasonRank.Level, Ranking = m_realm.Ladder.PlaceOf(account), VictoryCount = wins,
            DefeatCount = fights.Sum(static g => g.GamesCount) - wins, CardBack = state.SelectedCardBack, Custom = { m_wardrobe.Check(account, deck.God, request.Custom) },
        }, deck.God, deck.God.ToString(), deck.TradingCardIds);
    }

    /// <summary>Residents tell of all their fights, as players do.</summary>
    private void Remember(FightEntrant? entrant)
    {
        if (entrant is not { Key: null, Profile: { NickName: { } name } profile } || Residents.Find(name.Nickname, name.Tag) is not { } resident)
            return;
        var all = m_realm.Seasons.Remember(resident);
        (profile.VictoryCount, profile.DefeatCount) = (all.Victory, all.Defeats);
        profile.Ranking = m_realm.Ladder.PlaceOf(resident);
    }

    /// <summary>A god who isn't the player's yet fights only for himself.</summary>
    private static bool MayPlay(PlayerAccountLoadedEvent state, God god, GameType type) => type.IsDeckUnlock() ? god.UnlockGameType() == type
        : type is not (GameType.RandomRanked or GameType.RandomUnranked or GameType.VersusIa or GameType.Friendly or GameType.DungeonRoom) || state.GodDecksUnlocked.Contains((int)god);

    /// <summary>The fight that somebody plays or watches.</summary>
    internal FightRoom? FindRoom(Account account) => m_fights.FindRoom(KeyOf(account)) ?? m_fights.FindWatched(KeyOf(account));

    /// <summary>Has the computer play at once there.</summary>
    internal void Hurry(Account account) => Do(() => FindRoom(account)?.Hurry());

    private static string KeyOf(Client client) => KeyOf(client.Account);

    private static string KeyOf(Account account) => $"{account.Id}";

    private void Do(Action action)
    {
        try
        {
            action();
        }
        finally
        {
            SetAlarm();
        }
    }

    /// <summary>Has the fights go on by themselves when something is due. An alarm that is set too early does no harm.</summary>
    private void SetAlarm()
    {
        if (m_fights.NextDue is not { } due || due >= m_alarm)
            return;
        m_alarm = due;
        m_realm.Loop.After(due - m_realm.Loop.Now, () =>
        {
            if (m_alarm == due)
                m_alarm = null;
            Do(m_fights.Update);
        });
    }
}
