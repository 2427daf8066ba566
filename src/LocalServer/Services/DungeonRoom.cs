using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Computers;
using static Corvane.ZEP.LocalServer.Services.Packets;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>Who waits in a room of the dungeon.</summary>
/// <param name="Boss">The god who lives there.</param>
/// <param name="Place">Where he receives his guests; <see cref="Scenery"/> has them.</param>
/// <param name="Deck">The name of his deck.</param>
/// <param name="Slips">See <see cref="ComputerSkill"/>.</param>
/// <param name="Rule">The hidden card of the house rule, as it holds for him.</param>
/// <param name="GuestRule">The same for the player; null where it is only for the boss.</param>
/// <param name="Packet">What the first win brings.</param>
internal sealed record DungeonRoom(God Boss, string Place, string Deck, int Slips, CardDataId Rule, CardDataId? GuestRule, uint Packet)
{
    private const int MERCY = 20, ALWAYS = 100;

    private static readonly TimeSpan s_pace = TimeSpan.FromSeconds(1.2);

    /// <summary>By their numbers in the records.</summary>
    public static IReadOnlyDictionary<DungeonRoomId, DungeonRoom> All { get; } = new Dictionary<DungeonRoomId, DungeonRoom>
    {
        [1] = new(God.Gorrim, Scenery.CELLAR, "DECK_NAME_COAL_HOLE", 60, 3051, null, PAPER),
        [2] = new(God.Gorrim, Scenery.CELLAR, "DECK_NAME_PANTRY", 0, 3052, 3052, SILVER),
        [3] = new(God.Gorrim, Scenery.CELLAR, "DECK_NAME_MAP_ROOM", 40, 3053, null, SILVER),
        [4] = new(God.Skarn, Scenery.CLOCKWORK, "DECK_NAME_WARDROBE", 25, 3054, 3054, SILVER),
        [5] = new(God.Tickord, Scenery.CLOCKWORK, "DECK_NAME_CLOCK_CASE", 20, 3055, 3055, SILVER),
        [6] = new(God.Gorrim, Scenery.CLOCKWORK, "DECK_NAME_BOX_OFFICE", 72, 3056, null, GOLDEN),
    };

    /// <summary>Nobody else plays it.</summary>
    public static bool IsBossDeck(DeckPresetData deck) => !deck.Selectable && All.Values.Any(r => r.Deck == deck.Name);

    /// <summary>The boss; null when he has no deck. With each defeat in a row he pays less attention.</summary>
    public FightEntrant? MakeBoss(GameRecords records, int defeats)
    {
        if (records.DeckPresets.Values.FirstOrDefault(d => d.Name == Deck) is not { } deck)
            return null;
        int slips = Slips + defeats * MERCY;
        return new(null, new() { NickName = new() { Nickname = $"{Boss}" }, Level = 1 }, Boss, $"{Boss}", deck.TradingCardIds)
        {
            Skill = new(Math.Min(slips, ALWAYS), slips > ALWAYS ? MERCY : 0, s_pace), HouseRule = Rule, Home = Place,
        };
    }
}
