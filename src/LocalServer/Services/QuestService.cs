using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Google.Protobuf.WellKnownTypes;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>
/// Gives every player the quests that are for once, those of events, and three new ones a day, one of which can be exchanged. The day
/// begins at midnight, UTC.
/// </summary>
public sealed class QuestService : IGameService
{
    private const int DAILY_QUESTS = 3;

    // A few that every client knows, for a server without records.
    private static readonly uint[] s_usualDailies = [1, 2, 3, 4, 5, 6, 7], s_usualOthers = [9, 10, 11, 12, 13, 14, 15];

    // The computer's clock may be set, and a sleeping computer counts no time.
    private static readonly TimeSpan s_look = TimeSpan.FromMinutes(1);

    private readonly Realm m_realm;
    private readonly Lazy<(uint[] Dailies, uint[] Others)> m_known;

    public QuestService(Realm realm)
    {
        m_realm = realm;
        m_known = new(() => realm.Records.Quests.Count == 0 ? (s_usualDailies, s_usualOthers)
            : ([.. Find(QuestType.Daily)], [.. Find(QuestType.Once), .. Find(QuestType.Event)]));
        realm.Loop.Post(AwaitMidnight);
    }

    public void Register(GameHandlers handlers)
    {
        handlers.On<MarkQuestAsSeenCmd>(MarkAsSeen);
        handlers.On<ResetQuestCmd>(Exchange);
    }

    public void Load(Client client)
    {
        Deal(client.Account);
        SendAll(client);
    }

    private void SendAll(Client client)
    {
        var quests = m_realm.Store.Load<UpdatePlayerQuestEvent>(client.Account);
        quests.Reason = UpdateReason.Init;
        client.Send(quests);
    }

    /// <summary>Nobody has to sign in anew for the quests of the new day.</summary>
    private void AwaitMidnight()
    {
        var left = m_realm.Now.Date.AddDays(1) - m_realm.Now;
        m_realm.Loop.After(left < s_look ? left : s_look, () =>
        {
            foreach (var client in m_realm.Online.Where(c => Deal(c.Account)))
                SendAll(client);
            AwaitMidnight();
        });
    }

    /// <summary>Whether a new day has brought new ones.</summary>
    private bool Deal(Account account)
    {
        var today = m_realm.Now.Date;
        if (m_realm.Store.Load<Timestamp>(account).ToDateTime() == today)
            return false;
        var (dailies, others) = m_known.Value;
        var quests = m_realm.Store.Load<UpdatePlayerQuestEvent>(account);
        var kept = quests.QuestInfos.Where(q => !dailies.Contains(q.QuestId) || q.State == QuestState.Running).ToList();
        quests.QuestInfos.Clear();
        quests.QuestInfos.Add(kept);
        quests.QuestInfos.Add(others.Except(kept.Select(q => q.QuestId)).Select(MakeNew));
        for (int left = DAILY_QUESTS - kept.Count(q => dailies.Contains(q.QuestId)); left > 0 && Draw(quests) is { } drawn; left--)
            quests.QuestInfos.Add(drawn);
        quests.DailyResetAvailable = true;
        m_realm.Store.Save(account, quests);
        m_realm.Store.Save(account, Timestamp.FromDateTime(today));
        return true;
    }

    private IEnumerable<uint> Find(QuestType type)
        => m_realm.Records.Quests.Values.Where(q => q.Type == type && !q.Disabled).Select(q => q.Id.Value).Order();

    private static QuestInfo MakeNew(uint quest) => new() { QuestId = quest, State = QuestState.Running };

    /// <summary>A daily quest that the player hasn't got; null when he has them all.</summary>
    private QuestInfo? Draw(UpdatePlayerQuestEvent quests)
    {
        uint[] free = [.. m_known.Value.Dailies.Except(quests.QuestInfos.Select(q => q.QuestId))];
        return free.Length == 0 ? null : MakeNew(free[m_realm.Chance.Next(free.Length)]);
    }

    private void MarkAsSeen(Client client, MarkQuestAsSeenCmd command)
    {
        var quests = m_realm.Store.Load<UpdatePlayerQuestEvent>(client.Account);
        var seen = quests.QuestInfos.Where(q => command.QuestsUuid.Contains(q.QuestId)).ToList();
        seen.ForEach(q => q.Seen = true);
        m_realm.Store.Save(client.Account, quests);
        client.Send(new UpdatePlayerQuestEvent { Reason = UpdateReason.MarkSeen, QuestInfos = { seen }, DailyResetAvailable = quests.DailyResetAvailable });
    }

    private void Exchange(Client client, ResetQuestCmd command)
    {
        var quests = m_realm.Store.Load<UpdatePlayerQuestEvent>(client.Account);
        var old = quests.QuestInfos.FirstOrDefault(q => q.QuestId == command.QuestUuid && q.State == QuestState.Running && m_known.Value.Dailies.Contains(q.QuestId));
        if (old == null || !quests.DailyResetAvailable || Draw(quests) is not { } drawn)
            return;
        quests.QuestInfos[quests.QuestInfos.IndexOf(old)] = drawn;
        quests.DailyResetAvailable = false;
        m_realm.Store.Save(client.Account, quests);
        client.Send(new RemoveQuestEvent { QuestUuid = { old.QuestId } });
        client.Send(new UpdatePlayerQuestEvent { Reason = UpdateReason.Update, QuestInfos = { drawn } });
    }
}
