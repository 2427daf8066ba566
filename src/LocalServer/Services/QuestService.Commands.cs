/*
 * Removes, swaps or restarts a player's quests by text command. The handlers look up held quests
 * and known ids first, so an unknown id throws before anything changes. All then go through
 * Replace, which edits the stored list, saves it and tells the client.
 */
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

// What administrators may do to their own quests.
public sealed partial class QuestService
{
    private void RegisterCommands(GameHandlers handlers)
    {
        handlers.Command("quest/remove", (client, args) => Replace(client, [FindOwn(client, args[0])], []));
        handlers.Command("quest/removeAll", (client, _) => Replace(client, [.. Load(client.Account).QuestInfos], []));
        handlers.Command("quest/replaceQuest", (client, args) => Replace(client, [FindOwn(client, args[0])], [FindKnown(args[1])]));
        // A quest the player doesn't hold gives an empty old list, so restart then simply adds it.
        handlers.Command("quest/restart", (client, args) => Replace(client, [.. Load(client.Account).QuestInfos.Where(q => $"{q.QuestId}" == args[0])], [FindKnown(args[0])]));
    }

    private QuestInfo FindOwn(Client client, string id)
        => Load(client.Account).QuestInfos.FirstOrDefault(q => $"{q.QuestId}" == id) ?? throw new ArgumentException($"The player has no quest {id}.");

    /// <summary>
    /// FirstOrDefault gives 0 when nothing matches, so 0 counts as not found.
    /// </summary>
    private uint FindKnown(string id)
        => Known.Keys.FirstOrDefault(q => $"{q}" == id) is > 0 and var known ? known : throw new ArgumentException($"There is no quest {id}, only {string.Join(", ", Known.Keys.Order())}.");

    private string Replace(Client client, List<QuestInfo> old, List<uint> by)
    {
        var quests = Load(client.Account);
        // Restarting 5 passes, as 5 is also in old; replacing 3 by a held 5 throws.
        if (by.Exists(q => quests.QuestInfos.Any(i => i.QuestId == q) && !old.Exists(i => i.QuestId == q)))
            throw new ArgumentException("The player has that quest already.");
        // Remove compares messages by value, so entries from an earlier Load match too.
        old.ForEach(q => quests.QuestInfos.Remove(q));
        var begun = by.ConvertAll(MakeNew);
        quests.QuestInfos.Add(begun);
        m_realm.Store.Save(client.Account, quests);
        // Removal goes first, because a restart names the same id in both messages.
        if (old.Count > 0)
            client.Send(new RemoveQuestEvent { QuestUuid = { old.Select(q => q.QuestId) } });
        if (begun.Count > 0)
            client.Send(Describe(client.Account, begun));
        return $"{quests.QuestInfos.Count} quests.";
    }
}
