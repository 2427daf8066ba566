/*
 * Holds the dungeons under their identifiers and answers two questions about a room: which dungeon
 * it is in and which room comes before it. The inherited Initialize hands each asset to TryAdd,
 * which reads the dungeon's record and fills both room tables from the order of its rooms. An
 * asset itself keeps only paths, and its Load methods look them up in the archive named after that
 * asset.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

public partial class DungeonConfigAsset : SerializableData<DungeonConfigData>
{
    [Authored] private uint m_uuid;
    [Authored] private uint m_order;
    [Authored] private PrefabPath m_dungeonItemPrefab = new();
    [Authored] private PrefabPath m_dungeonRoomItemPrefab = new();
    [Authored] private PrefabPath m_dungeonRoomSelectedPrefab = new();
    [Authored] private List<SpritePath> m_illustrationRoom = [];
    [Authored] private SpritePath m_background = new();
    [Authored] private string m_menuEnterSound = "";

    public DungeonId Id => m_uuid;
    public uint Order => m_order;
    public PrefabPath DungeonItemPrefab => m_dungeonItemPrefab;
    public PrefabPath DungeonRoomItemPrefab => m_dungeonRoomItemPrefab;
    public PrefabPath DungeonRoomSelectedPrefab => m_dungeonRoomSelectedPrefab;

    /// <summary>One for each room.</summary>
    public IReadOnlyList<SpritePath> IllustrationRoom => m_illustrationRoom;

    /// <summary>The name of an audio event.</summary>
    public string MenuEnterSound => m_menuEnterSound;

    /// <summary>
    /// Made from the asset's Name and not from m_uuid, so renaming an asset changes the archive in
    /// which its pictures and templates are sought.
    /// </summary>
    private string Archive => AssetBundleUtility.GetDungeonBundleName(Name);

    public override string GetFileName() => $"dungeons/{m_uuid}.json";

    /// <summary>The list item stands on the template's root.</summary>
    public T? LoadDungeonItemImmediate<T>() where T : Component => m_dungeonItemPrefab.LoadImmediate<T>(Archive);

    public T? LoadDungeonRoomItemImmediate<T>() where T : Component => m_dungeonRoomItemPrefab.LoadImmediate<T>(Archive);
    public T? LoadDungeonRoomSelectedImmediate<T>() where T : Component => m_dungeonRoomSelectedPrefab.LoadImmediate<T>(Archive);

    /// <summary>Null for a dungeon that looks like the first one from outside.</summary>
    public Sprite? LoadBackgroundImmediate() => m_background.LoadImmediate(Archive);

    /// <summary>
    /// Counts rooms from 0, in the order of m_illustrationRoom; a number outside that list throws.
    /// </summary>
    public Sprite? LoadIllustrationRoomImmediate(int room) => m_illustrationRoom[room].LoadImmediate(Archive);
}

public sealed class DungeonDataDictionary : DataDictionary<DungeonId, DungeonConfigAsset>
{
    private readonly Dictionary<DungeonRoomId, DungeonId> m_dungeonsByRooms = [];
    private readonly Dictionary<DungeonRoomId, DungeonRoomId> m_previousRooms = [];

    public DungeonConfigAsset? GetDungeon(DungeonId id) => Find(id);
    /// <summary>
    /// Goes from room to dungeon identifier and then to the asset, so an unknown room gives null.
    /// </summary>
    public DungeonConfigAsset? GetDungeonFromRoom(DungeonRoomId room) => m_dungeonsByRooms.TryGetValue(room, out var dungeon) ? Find(dungeon) : null;

    /// <summary>Null for a first room and for an unknown one.</summary>
    public DungeonRoomId? GetPreviousRoom(DungeonRoomId room) => m_previousRooms.TryGetValue(room, out var previous) ? previous : null;

    private protected override bool TryAdd(DungeonConfigAsset asset)
    {
        // The record must be read first, since the loop below needs Data. A failure here leaves
        // the room tables untouched and makes Initialize stop at this asset.
        if (!TryLoad(asset, "dungeon") || !Add(asset.Id, asset))
            return false;
        // Starts anew for each dungeon, so a first room is never linked to the last room of
        // another dungeon. Rooms 11, 12 and 13 give the pairs 12 to 11 and 13 to 12, and no entry
        // for 11.
        DungeonRoomId? previous = null;
        foreach (var room in asset.Data!.Rooms)
        {
            m_dungeonsByRooms[room.RoomId] = asset.Id;
            if (previous is { } before)
                m_previousRooms[room.RoomId] = before;
            previous = room.RoomId;
        }
        return true;
    }
}
