using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesDungeonPublicProtocol;
using static Corvane.ZEP.Games.GamesDungeonPublicProtocol.DungeonStatesEvent.Types;

namespace Corvane.ZEP.Dungeons;

/// <summary>Which part of the dungeon the player is in.</summary>
public enum DungeonStep { ShowIntro = 0, DungeonSelection = 1, RoomSelection = 2, RoomSelected = 3, DeckSelection = 4 }

/// <summary>How many of the cards that count the player owns.</summary>
public interface IDungeonCardCounter
{
    int MaxCardByDungeon { get; }
    int MaxCardByDungeonRoom { get; }

    int GetOwnedCardCountFor(DungeonConfigAsset dungeon);
    int GetOwnedCardCountFor(DungeonRoomId roomId);
}

/// <summary>How far the player has come in the dungeons, as the server last told it, and where he stands in them.</summary>
public sealed class DungeonStateModel(DungeonDataDictionary dungeonDico) : IDungeonCardCounter
{
    private readonly Dictionary<DungeonRoomId, Room> m_rooms = [];
    private DungeonRoomId? m_selectedRoom;

    public DungeonStep Step { get; set; }

    /// <summary>Of the last fight in a room, until the player has heard what its landlord thinks of it.</summary>
    public MatchSummary? LastMatchSummary { get; set; }

    /// <summary>The room whose entry is paid for; 0 for none.</summary>
    public DungeonRoomId BoughtRoom { get; set; }

    public IEnumerable<DungeonConfigAsset> AllDungeons => dungeonDico.OrderBy(static d => d.Order);

    public DungeonRoomId SelectedRoom
    {
        get => m_selectedRoom ?? DefaultRoom;
        set => m_selectedRoom = value;
    }

    public bool HasSelectedRoom => m_selectedRoom != null;

    public DungeonRoomId DefaultRoom => AllDungeons.SelectMany(d => d.Data!.Rooms).First().RoomId;

    public DungeonConfigAsset? SelectedDungeon => dungeonDico.GetDungeonFromRoom(SelectedRoom);

    /// <summary>The one that was last used here; null when it is gone.</summary>
    public Deck? SelectedDeck => ZepMain.PlayerProfile?.GetDeck(PlayerPreferences.LastDungeonDeckId);

    public int MaxCardByDungeon => 30;
    public int MaxCardByDungeonRoom => 10;

    /// <summary>The player has signed in again, and is where he was.</summary>
    public void GoOnFrom(DungeonStateModel former)
    {
        (Step, m_selectedRoom, BoughtRoom, LastMatchSummary) = (former.Step, former.m_selectedRoom, former.BoughtRoom, former.LastMatchSummary);
        foreach (var (id, room) in former.m_rooms)
            m_rooms[id] = room;
    }

    /// <summary>A room that is paid for is where the player stands.</summary>
    public void Update(DungeonStatesEvent message)
    {
        SetRooms(message.RoomsData, message.RoomsDone.Select(static r => (DungeonRoomId)r));
        // Whoever has an older game than the server may have paid for a room that isn't in it.
        BoughtRoom = message.BoughtRoomId is { } id && GetRoom(id)?.Data != null ? id : 0;
        if (BoughtRoom != 0)
            SelectedRoom = BoughtRoom;
    }

    /// <summary>What the server doesn't name has no state afterwards.</summary>
    public void SetRooms(RoomsData? roomsData, IEnumerable<DungeonRoomId> roomsDoneList)
    {
        var data = dungeonDico.SelectMany(d => d.Data!.Rooms).ToDictionary(r => r.RoomId);
        var done = roomsDoneList.ToHashSet();
        m_rooms.Clear();
        foreach (var told in roomsData?.Rooms ?? [])
        {
            m_rooms[told.RoomId] = new(data.GetValueOrDefault(told.RoomId), told.CostInZubels, told.CardsCostInZubels)
            {
                PreviousRoomId = dungeonDico.GetPreviousRoom(told.RoomId), IsDone = done.Contains(told.RoomId),
            };
        }
    }

    public Room? GetRoom(DungeonRoomId id) => m_rooms.GetValueOrDefault(id);

    public Room? GetSelectedRoom() => GetRoom(SelectedRoom);

    /// <summary>A room that has gone since then isn't chosen.</summary>
    public void ReturnTo(DungeonRoomId room)
    {
        if (dungeonDico.GetDungeonFromRoom(room) != null)
            SelectedRoom = room;
    }

    public void ResetSelectedRoom() => m_selectedRoom = null;

    /// <summary>Whether the player may pay for a room now: only one at a time, and in their order.</summary>
    public bool IsBuyable(Room room)
        => room.Data?.RoomId != BoughtRoom && (room.PreviousRoomId is not { } previous || GetRoom(previous)?.IsDone != false);

    public static int GetMaxCardCountFor(CardRarity rarity) => ZepMain.DeckConfiguration!.GetMaxPerDeck(rarity);

    /// <summary>Copies beyond this don't count.</summary>
    public static int GetMaxCardCountFor(TradingCardId id)
        => GameSingleton.Instance.GetTradingCard(id) is var card && card != null ? GetMaxCardCountFor(card.CardData!.Rarity) : 0;

    public int GetOwnedCardCountFor(DungeonRoomId roomId)
        => dungeonDico.SelectMany(d => d.Data!.Rooms).FirstOrDefault(r => r.RoomId == roomId) is { } room ? CountOwned(room) : 0;

    public int GetOwnedCardCountFor(DungeonConfigAsset dungeon) => dungeon.Data!.Rooms.Sum(CountOwned);

    private static int CountOwned(DungeonRoomData room)
        => room.TradingCards.Sum(c => Math.Min(GetMaxCardCountFor(c), ZepMain.PlayerProfile?.GetCardCount(c) ?? 0));

    /// <summary>A room as the server knows it.</summary>
    /// <param name="data">Null for a room that the game's data don't have.</param>
    public sealed class Room(DungeonRoomData? data, uint zubelCost, uint cardsCost)
    {
        public DungeonRoomData? Data => data;
        public uint ZubelCost => zubelCost;
        public uint CardsCost => cardsCost;

        /// <summary>It has to be done before; null for the first of a dungeon.</summary>
        public DungeonRoomId? PreviousRoomId { get; init; }

        public bool IsDone { get; set; }
    }
}
