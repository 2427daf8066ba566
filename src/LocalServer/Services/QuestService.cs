using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Google.Protobuf.WellKnownTypes;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>
/// Gives every player the quests that are for once, those of events, and three new ones a day, one of which can be exchanged. Nobody
/// counts yet how far they are.
/// </summary>
public sealed class QuestService(AccountStore store, FightCards? cards, Random chance, TimeProvider clock) : IGameService
{
    private const int DAILY_QUESTS = 3;

    // A few that every client knows, for a server without records.
    private static readonly uint[] s_usualDailies = [1, 2, 3, 4, 5, 6, 7], s_usualOthers = [9, 10, 11, 12, 13, 14, 15];

    private readonly uint[] m_dailies = cards == null ? s_usualDailies : Find(cards, QuestType.Daily);
    private readonly uint[] m_others = cards == null ? s_usualOthers : [.. Find(cards, QuestType.Once), .. Find(cards, QuestType.Event)];

    public void Register(GameHandlers handlers)
    {
        handlers.On<MarkQuestAsSeenCmd>(MarkAsSeen);
        handlers.On<ResetQuestCmd>(Exchange);
    }

    /// <summary>Only keeps them: they go out with all else that was kept. The day begins at midnight, UTC.</summary>
    public void Load(Client client)
    {
        var today = clock.GetUtcNow().UtcDateTime.Date;
        if (store.Load<Timestamp>(client.Account).ToDateTime() == today)
            return;
        var quests = store.Load<UpdatePlayerQuestEvent>(client.Account);
        var kept = quests.QuestInfos.Where(q => !m_dailies.Contains(q.QuestId) || q.State == QuestState.Running).ToList();
        quests.QuestInfos.Clear();
        quests.QuestInfos.Add(kept);
        quests.QuestInfos.Add(m_others.Except(kept.Select(q => q.QuestId)).Select(MakeNew));
        for (int left = DAILY_QUESTS - kept.Count(q => m_dailies.Contains(q.QuestId)); left > 0 && Draw(quests) is { } drawn; left--)
            quests.QuestInfos.Add(drawn);
        quests.DailyResetAvailable = true;
        store.Save(client.Account, quests);
        store.Save(client.Account, Timestamp.FromDateTime(today));
    }

    private static uint[] Find(FightCards cards, QuestType type)
        => [.. cards.Quests.Values.Where(q => q.Type == type && !q.Disabled).Select(q => q.Id.Value).Order()];

    private static QuestInfo MakeNew(uint quest) => new() { QuestId = quest, State = QuestState.Running };

    /// <summary>A daily quest that the player hasn't got; null when he has them all.</summary>
    private QuestInfo? Draw(UpdatePlayerQuestEvent quests)
    {
        uint[] free = [.. m_dailies.Except(quests.QuestInfos.Select(q => q.QuestId))];
        return free.Length == 0 ? null : MakeNew(free[chance.Next(free.Length)]);
    }

    private void MarkAsSeen(Client client, MarkQuestAsSeenCmd command)
    {
        var quests = store.Load<UpdatePlayerQuestEvent>(client.Account);
        var seen = quests.QuestInfos.Where(q => command.QuestsUuid.Contains(q.QuestId)).ToList();
        seen.ForEach(q => q.Seen = true);
        store.Save(client.Account, quests);
        client.Send(new UpdatePlayerQuestEvent { Reason = UpdateReason.MarkSeen, QuestInfos = { seen }, DailyResetAvailable = quests.DailyResetAvailable });
    }

    private void Exchange(Client client, ResetQuestCmd command)
    {
        var quests = store.Load<UpdatePlayerQuestEvent>(client.Account);
        var old = quests.QuestInfos.FirstOrDefault(q => q.QuestId == command.QuestUuid && q.State == QuestState.Running && m_dailies.Contains(q.QuestId));
        if (old == null || !quests.DailyResetAvailable || Draw(quests) is not { } drawn)
            return;
        quests.QuestInfos[quests.QuestInfos.IndexOf(old)] = drawn;
        quests.DailyResetAvailable = false;
        store.Save(client.Account, quests);
        client.Send(new RemoveQuestEvent { QuestUuid = { old.QuestId } });
        client.Send(new UpdatePlayerQuestEvent { Reason = UpdateReason.Update, QuestInfos = { drawn } });
    }
}
