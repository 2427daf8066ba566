using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Versions;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>Which fights the conditions of a quest leave.</summary>
internal static class QuestFights
{
    private const string GOD = "god", KIND = "kind", ROOM = "room";

    /// <summary>Whether a player can have such a fight and it counts for quests. Those against a hidden computer count as if it were a person.</summary>
    public static bool Counts(GameType type)
        => type is GameType.RandomRanked or GameType.RandomUnranked or GameType.VersusIa or GameType.Draft or GameType.Friendly or GameType.DungeonRoom || type.IsDeckUnlock();

    /// <summary>The first condition that no fight meets together with the trigger and the conditions before it; -1 for none.</summary>
    public static int FindExcluded(QuestTrigger trigger)
    {
        var left = new Leftover();
        if (KindOf(trigger) is { } kind)
            left.Narrow(KIND, [(int)kind]);
        for (int i = 0; i < trigger.Conditions.Count && !trigger.AnyConditionMayBeValid; i++)
        {
            // One that nobody meets even alone is told for itself.
            if (MetBy(trigger.Conditions[i]).Any(m => m.Allowed.Any() && !left.Narrow(m.About, m.Allowed)))
                return i;
        }
        return -1;
    }

    /// <summary>The gods with which they are fought; null for all.</summary>
    public static IReadOnlySet<int>? GodsOf(QuestTrigger trigger)
    {
        var gods = trigger.Conditions.ConvertAll(static c => MetBy(c).FirstOrDefault(static m => m.About == GOD).Allowed);
        if (trigger.AnyConditionMayBeValid)
            return gods.Count == 0 || gods.Contains(null!) ? null : gods.SelectMany(static g => g).ToHashSet();
        var left = new Leftover();
        foreach (var allowed in gods.OfType<IEnumerable<int>>())
            left.Narrow(GOD, allowed);
        return left.Find(GOD);
    }

    /// <summary>The only kind of fight in which it happens; null for any.</summary>
    public static GameType? KindOf(QuestTrigger trigger) => trigger switch
    {
        MatchVsFriendQuestTrigger => GameType.Friendly,
        DraftMatchEndTrigger => GameType.Draft,
        _ => null,
    };

    private static (string About, IEnumerable<int> Allowed)[] MetBy(AbstractCondition condition) => condition switch
    {
        UsingGodCondition c => [(GOD, [(int)c.God])],
        UsingGodOrGodCondition c => [(GOD, [(int)c.God1, (int)c.God2])],
        // Each of these fights is fought by the god whom it brings.
        GameTypeCondition { GameTypes: { Count: > 0 } types } when types.TrueForAll(GameTypeExtensions.IsDeckUnlock)
            => [(GOD, Enum.GetValues<God>().Where(g => types.Contains(g.UnlockGameType())).Select(static g => (int)g)), (KIND, types.Select(static t => (int)t))],
        GameTypeCondition c => [(KIND, c.GameTypes.Select(static t => (int)t))],
        InDungeonRoomCondition c => [(KIND, [(int)GameType.DungeonRoom]), (ROOM, [(int)c.DungeonRoomIds.Value])],
        DraftCondition => [(KIND, [(int)GameType.Draft])],
        UsingPresetDeck c => [("preset", [c.Used ? 1 : 0])],
        UsingXCard c => [($"cards {c.Spell} {c.Summon}", Leftover.Between(c.Min, c.Max))],
        UsingXFamilyCard c => [($"family {c.Family}", Leftover.Between(c.Min, c.Max))],
        UsingXVariantCard c => [($"variant {c.CardVariantId}", Leftover.Between(c.Min, c.Max))],
        UsingXTurn c => [("turns", Leftover.Between(c.Min, c.Max))],
        WithOwnOvrinDestroyed c => [("true relics", Leftover.Between(c.MinReal, c.MaxReal)), ("false relics", Leftover.Between(c.MinFake, c.MaxFake))],
        _ => [],
    };
}
