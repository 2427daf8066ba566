/*
 * Sells entries and cards for dungeon rooms, supplies the boss for a paid fight and hands out the
 * chests afterwards. Progress lives in a DungeonLog per account, which is recalled for each
 * request and kept again after a change. BuyEntry sets Bought, FindRoom and FindBoss read it when
 * a fight is set up, and Finish clears it. The records give the order, prices and cards of the
 * rooms, while DungeonRoom.All gives the boss and the first-win packet; an entry is sold only for
 * a room that both know.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.GamesDungeonPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.DungeonRewardsEvent.Types;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;
using CardsError = Corvane.ZEP.Games.GamesDungeonPublicProtocol.DungeonRoomCardsBuyEvent.Types.BuyError;
using EntryError = Corvane.ZEP.Games.GamesDungeonPublicProtocol.DungeonRoomEntryBuyEvent.Types.BuyError;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>How far a player has come in the dungeons.</summary>
public sealed record DungeonLog : IKept
{
    public static string Kind => "DungeonLog";

    public bool HasSeenIntroduction { get; set; }

    /// <summary>The room whose entry is paid for and not yet played.</summary>
    public uint? Bought { get; set; }

    /// <summary>
    /// Rooms won at least once. Each opens the next one in its dungeon, and whether an id is new
    /// here decides on the first-win chest.
    /// </summary>
    public HashSet<uint> Done { get; init; } = [];

    /// <summary>Defeats in a row, by room.</summary>
    public Dictionary<uint, int> Defeats { get; init; } = [];
}

/// <summary>The rooms of the dungeons: entries, bosses and chests.</summary>
public sealed class DungeonService(Realm realm) : IGameService
{
    /// <summary>
    /// Zubels for a lost fight, and Fragments for a win when no card of the room is missing.
    /// </summary>
    private const int CONSOLATION = 10, INSTEAD_OF_CARD = 60;

    // With no more lost, a win brings a chest on top.
    private const int FEW_RELICS = 1;

    /// <summary>
    /// Each entry is equally likely, so repeating one raises its odds: 15 Zubels come in 2 of 10
    /// draws, a wheel token in 1 of 10.
    /// </summary>
    private static readonly Reward[] s_silver =
    [
        new() { Zubels = 10 }, new() { Zubels = 15 }, new() { Zubels = 15 }, new() { Zubels = 20 },
        new() { Fragments = 15 }, new() { Fragments = 20 }, new() { Fragments = 20 }, new() { Fragments = 25 }, new() { Fragments = 30 },
        new() { WheelTokens = 1 },
    ];

    private IEnumerable<DungeonRoomData> Rooms => realm.Records.Dungeons.Values.OrderBy(d => d.Id.Value).SelectMany(d => d.Rooms);

    public void Register(GameHandlers handlers)
    {
        handlers.On<GetDungeonStatesCmd>((client, _) => client.Send(Describe(Find(client.Account))));
        handlers.On<MarkDungeonVideoAsSeenCmd>((client, _) => Change(client.Account, log => log.HasSeenIntroduction = true));
        handlers.On<BuyDungeonRoomEntryCmd>((client, command) =>
        {
            var error = BuyEntry(client, command.RoomId);
            client.Send(new DungeonRoomEntryBuyEvent { Success = error == default, Error = error });
        });
        handlers.On<BuyDungeonRoomCardsCmd>(BuyCards);
    }

    /// <summary>
    /// An iterator: nothing is booked or paid until the caller enumerates the result.
    /// </summary>
    public IEnumerable<(ResultHandlerType Announced, IMessage Message)> Finish(Client client, FightOutcome outcome)
    {
        if (outcome.Room is not { Value: var id })
            yield break;
        var log = Find(client.Account);
        // The entry is used up however the fight ended, so another try must be paid for again.
        log.Bought = null;
        // Add runs only after a win and returns true only for a room not yet in the set.
        bool isFirst = outcome.HasWon && log.Done.Add(id);
        // MakeBoss adds 20 slips for each of these: a boss with 25 has 65 after two defeats in a
        // row, and 25 again after a win.
        log.Defeats[id] = outcome.HasWon ? 0 : log.Defeats.GetValueOrDefault(id) + 1;
        realm.Store.Keep(client.Account, log);
        // Giving up brings no chests, yet by now it has cost the entry and been booked.
        if (outcome.IsAbandoned || Rooms.FirstOrDefault(r => r.RoomId == id) is not { } room)
            yield break;

        int lost = outcome.Deeds.OwnTrueRelicsLost + outcome.Deeds.OwnFalseRelicsLost;
        var rewards = new DungeonRewardsEvent { Victory = outcome.HasWon, OwnOvrinDestroyed = lost };
        // FillChests draws lazily. Copying its chests into the event fixes the draws, so the loop
        // below gives exactly what the event lists.
        rewards.Chests.Add(outcome.HasWon ? FillChests(client.Account, room, isFirst, lost)
            : [new() { ChestType = ChestType.Silver, Reward = new() { Zubels = CONSOLATION } }]);
        foreach (var chest in rewards.Chests)
            realm.Purse.Give(client, chest.Reward, isShown: true);
        yield return (ResultHandlerType.DungeonChests, rewards);
    }

    /// <summary>The room that a player has paid for and not yet fought in.</summary>
    internal DungeonRoomId? FindBought(Account account) => Find(account).Bought;

    /// <summary>The room that a player may fight in; null when he hasn't paid for it.</summary>
    internal DungeonRoom? FindRoom(Account account, int? room)
        => Find(account).Bought is { } bought && (room == null || bought == room) ? DungeonRoom.All.GetValueOrDefault(bought) : null;

    /// <summary>Who waits in the room that a player has paid for.</summary>
    internal FightEntrant? FindBoss(Account account)
    {
        var log = Find(account);
        return log.Bought is { } room ? DungeonRoom.All.GetValueOrDefault(room)?.MakeBoss(realm.Records, log.Defeats.GetValueOrDefault(room)) : null;
    }

    /// <summary>
    /// Every read of the log goes through here. A cleared Bought isn't kept at this point, only
    /// when a caller keeps the log.
    /// </summary>
    private DungeonLog Find(Account account)
    {
        var log = realm.Store.Recall<DungeonLog>(account);
        // A room may have gone since it was paid for.
        if (log.Bought is { } room && !DungeonRoom.All.ContainsKey(room))
            log.Bought = null;
        return log;
    }

    private void Change(Account account, Action<DungeonLog> change)
    {
        var log = Find(account);
        change(log);
        realm.Store.Keep(account, log);
    }

    /// <summary>
    /// Done is a hash set without a dependable order, hence the sorting.
    /// </summary>
    private DungeonStatesEvent Describe(DungeonLog log) => new()
    {
        RoomsData = new()
        {
            Rooms =
            {
                Rooms.Select(static r => new DungeonStatesEvent.Types.RoomsData.Types.Room
                {
                    RoomId = r.RoomId.Value, CostInZubels = (uint)r.EntryZubelCost, CardsCostInZubels = (uint)r.CardsZubelCost,
                }),
            },
        },
        BoughtRoomId = log.Bought, IntroVideoSeen = log.HasSeenIntroduction, RoomsDone = { log.Done.Order() },
    };

    /// <summary>
    /// Payment comes after all the other checks, so a refusal costs nothing.
    /// </summary>
    private EntryError BuyEntry(Client client, uint id)
    {
        var log = Find(client.Account);
        if (Rooms.FirstOrDefault(r => r.RoomId == id) is not { } room || !DungeonRoom.All.ContainsKey(id))
            return EntryError.RoomUnknown;
        // Only one entry can be open at a time, whichever room it is for.
        if (log.Bought != null)
            return EntryError.RoomAlreadyBought;
        if (IsLocked(room, log))
            return EntryError.RoomBlocked;
        if (!realm.Purse.Pay(client, Money.Zubels, room.EntryZubelCost))
            return EntryError.NotEnoughCurrency;
        log.Bought = id;
        realm.Store.Keep(client.Account, log);
        return default;
    }

    /// <summary>One copy of each card that the player hasn't got often enough.</summary>
    private void BuyCards(Client client, BuyDungeonRoomCardsCmd command)
    {
        var log = Find(client.Account);
        var answer = new DungeonRoomCardsBuyEvent { RoomId = command.RoomId, RoomIsDone = log.Done.Contains(command.RoomId) };
        var room = Rooms.FirstOrDefault(r => r.RoomId == command.RoomId);
        // FindMissing repeats a card for each missing copy; Distinct cuts that to one. Who lacks
        // two copies gets the second with another purchase, at the full price.
        var missing = room == null ? [] : FindMissing(client.Account, room).Distinct().ToList();
        // The first failing test wins, and Pay is reached only when there is something to sell.
        answer.Error = room == null ? CardsError.RoomUnknown : IsLocked(room, log) ? CardsError.RoomBlocked
            : missing.Count == 0 ? CardsError.CardsAlreadyBought
            : !realm.Purse.Pay(client, Money.Zubels, room.CardsZubelCost) ? CardsError.NotEnoughCurrency : default;
        answer.Success = answer.Error == default;
        // A refusal also passes through here, with an empty reward, because the answer travels
        // with Give.
        realm.Purse.Give(client, new() { TradingCardIds = { answer.Success ? missing : [] } }, shownBy: answer);
    }

    /// <summary>A room opens when the one before it is done.</summary>
    private bool IsLocked(DungeonRoomData room, DungeonLog log)
    {
        // The room must come from Rooms, or First throws. Only its own dungeon counts, so the
        // first room of each dungeon is open from the start.
        var rooms = realm.Records.Dungeons.Values.First(d => d.Rooms.Contains(room)).Rooms;
        int place = rooms.IndexOf(room);
        return place > 0 && !log.Done.Contains(rooms[place - 1].RoomId.Value);
    }

    /// <summary>One entry for each copy that still counts.</summary>
    private IEnumerable<uint> FindMissing(Account account, DungeonRoomData room)
    {
        var owned = realm.Collections.Count(account);
        // With a limit of 3 and 1 owned, a card appears twice. Who owns 4 would get -1, which
        // Repeat rejects, hence the Max.
        return room.TradingCards.SelectMany(c => Enumerable.Repeat(c.Value,
            Math.Max(0, realm.Records.DeckConfiguration.GetMaxPerDeck(realm.Cards.DataOf(c)!.Rarity) - owned.GetValueOrDefault(c.Value))));
    }

    private IEnumerable<Chest> FillChests(Account account, DungeonRoomData room, bool isFirst, int lost)
    {
        // A card that lacks two copies stands here twice and is twice as likely to be drawn.
        uint[] missing = [.. FindMissing(account, room)];
        var card = missing.Length > 0 ? new Reward { TradingCardIds = { missing[realm.Chance.Next(missing.Length)] } } : new() { Fragments = INSTEAD_OF_CARD };
        yield return new() { ChestType = ChestType.Gold, Reward = card };
        // Losing 0 or 1 relics gives two silver chests, losing 2 gives one. The rewards are cloned
        // because s_silver is shared and messages can be changed.
        for (int i = lost <= FEW_RELICS ? 2 : 1; i > 0; i--)
            yield return new() { ChestType = ChestType.Silver, Reward = s_silver[realm.Chance.Next(s_silver.Length)].Clone() };
        if (isFirst)
            yield return new() { ChestType = ChestType.Gold, Reward = new() { BoosterUUID = { DungeonRoom.All[room.RoomId].Packet } } };
    }
}
