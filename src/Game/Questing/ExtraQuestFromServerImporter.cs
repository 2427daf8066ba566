using com.corvane.zep.data;

namespace Corvane.ZEP.Questing;

/// <summary>The quests that this version of the game doesn't know. Nobody fetches their descriptions yet.</summary>
public static class ExtraQuestFromServerImporter
{
    private static readonly HashSet<QuestId> s_wanted = [];

    /// <summary>Those whose descriptions are still to be fetched.</summary>
    public static IReadOnlySet<QuestId> Wanted => s_wanted;

    public static void ImportQuests(IEnumerable<QuestId> quests) => s_wanted.UnionWith(quests);
}
