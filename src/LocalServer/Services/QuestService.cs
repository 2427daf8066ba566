using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesDraftPublicProtocol;
using Corvane.ZEP.Games.GamesDungeonPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.LocalServer.WebApi;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>How far a player is with quests that he hasn't got: those for once count from the first day.</summary>
public sealed record QuestLog : IKept
{
    public static string Kind => "QuestLog";

    public Dictionary<uint, int> Counts { get; init; } = [];

    /// <summary>Those of events that are over. A date may have been wrong, and the event come back.</summary>
    public HashSet<uint> Paid { get; init; } = [];

    /// <summary>When the events began to which these counts and payments belong.</summary>
    public Dictionary<uint, DateTime> Begun { get; init; } = [];

    /// <summary>The same of other years: today's date may be wrong, and that year come back.</summary>
    public Dictionary<uint, List<EventYear>> Years { get; init; } = [];

    /// <summary>The last one that has brought quests; null in accounts from when a message told it.</summary>
    public DateTime? Day { get; set; }
}

/// <summary>How far a player came with an event that began then.</summary>
public sealed record EventYear(DateTime Begun, int Count, bool IsPaid);

/// <summary>
/// Gives every player three new quests a day, one of which can be exchanged, those of events, and those for once, three at a time. Hidden
/// ones, as on the album's page, all run from the first day.
/// Counts how far he is and pays the rewards. The day begins at midnight, UTC.
/// </summary>
public sealed partial class QuestService : IGameService
{
    private const int DAILY_QUESTS = 3, ONCE_QUESTS = 3;

    // An event whose beginning is corrected by a few days is still the same one.
    private const int CORRECTED_DAYS = 14;

    // A few that every client knows, for a server without records.
    private static readonly Dictionary<uint, QuestData> s_usual = Enumerable.Range(1, 14).Where(static q => q != 8).Select(static q => new QuestData
    {
        Id = (uint)q, Type = q < 8 ? QuestType.Daily : QuestType.Event, Trigger = new NullQuestTrigger(),
    }).ToDictionary(static q => q.Id.Value);

    private readonly Realm m_realm;
    private readonly QuestCounting m_counting;
    private readonly Lazy<Dictionary<uint, QuestData>> m_quests;
    private GameHandlers? m_handlers;

    public QuestService(Realm realm)
    {
        m_realm = realm;
        m_counting = new(realm);
        // The records may still be read while the server starts.
        m_quests = new(() => realm.Records.Quests.Count == 0 ? s_usual
            : realm.Records.Quests.Values.Where(q => !q.Disabled).Concat(Extra).ToDictionary(q => q.Id.Value));
    }

    /// <summary>Those that clients have to fetch. They come back every year.</summary>
    internal IReadOnlyList<QuestData> Extra { get; set; } = [];

    private Dictionary<uint, QuestData> Known => m_quests.Value;

    public void Register(GameHandlers handlers)
    {
        m_handlers = handlers;
        handlers.On<MarkQuestAsSeenCmd>(MarkAsSeen);
        handlers.On<ResetQuestCmd>(Exchange);
        handlers.On<ClaimRewardForQuestCmd>(Claim);
        handlers.Command("quest/listCurrent", (client, _) => string.Join("\n", Load(client.Account).QuestInfos
            .Select(q => $"{q.QuestId}: {q.State} {q.Value} of {(Known.TryGetValue(q.QuestId, out var quest) ? m_counting.GoalOf(quest) : 0)}")));
        handlers.Command("quest/setValue", SetValue);
        RegisterCommands(handlers);
        // Nobody has to sign in anew for the quests of the new day.
        m_realm.WatchDays(() =>
        {
            foreach (var client in m_realm.Online.Where(c => Deal(c.Account)))
                Greet(client);
        });
    }

    public void Load(Client client)
    {
        Deal(client.Account);
        Greet(client);
    }

    public IEnumerable<(ResultHandlerType Announced, IMessage Message)> Finish(Client client, FightOutcome outcome)
    {
        if (outcome.IsLesson || outcome.IsAbandoned)
            return [];
        return [(ResultHandlerType.Quest, Describe(client.Account, Count(client.Account, quest => m_counting.Count(quest.Trigger, outcome, client.Account))))];
    }

    /// <summary>Something happened outside fights that quests ask for, such as <see cref="CreateCardQuestTrigger"/>.</summary>
    /// <param name="fits">Whether it is what a quest wants; always, if not given.</param>
    public void Advance<T>(Client client, int amount = 1, Func<T, bool>? fits = null) where T : QuestTrigger
    {
        var changed = CountDeed(client.Account, amount, fits);
        if (changed.Count > 0)
            client.Send(Describe(client.Account, changed));
    }

    /// <summary>Gives a quest that is done, for its reward's sake.</summary>
    internal void Award(Client client, uint quest)
    {
        var quests = Load(client.Account);
        if (quests.QuestInfos.FirstOrDefault(q => q.QuestId == quest) is { } last)
        {
            quests.QuestInfos.Remove(last);
            client.Send(new RemoveQuestEvent { QuestUuid = { quest } });
        }
        var won = new QuestInfo { QuestId = quest, State = QuestState.Done, Value = 1, Seen = true };
        quests.QuestInfos.Add(won);
        m_realm.Store.Save(client.Account, quests);
        client.Send(Describe(client.Account, [won]));
    }

    private UpdatePlayerQuestEvent Load(Account account) => m_realm.Store.Load<UpdatePlayerQuestEvent>(account);

    /// <summary>Tells a player who is there of all his quests, one of which asks for no more than that.</summary>
    private void Greet(Client client)
    {
        CountDeed<SessionOpenedTrigger>(client.Account);
        var quests = Load(client.Account);
        quests.Reason = UpdateReason.Init;
        quests.NewQuestIds.Clear();
        quests.NewQuestIds.Add(Extra.Select(q => (int)q.Id.Value).Where(id => quests.QuestInfos.Any(q => q.QuestId == id)));
        client.Send(quests);
    }

    private UpdatePlayerQuestEvent Describe(Account account, IEnumerable<QuestInfo> changed, UpdateReason reason = UpdateReason.Update)
        => new() { Reason = reason, QuestInfos = { changed }, DailyResetAvailable = Load(account).DailyResetAvailable };

    /// <summary>Whether a new day has brought new ones.</summary>
    private bool Deal(Account account)
    {
        var today = m_realm.Now.Date;
        var log = m_realm.Store.Recall<QuestLog>(account);
        var last = log.Day ?? m_realm.Store.Load<Timestamp>(account).ToDateTime();
        if (last == today)
            return false;
        log.Day = today;
        var quests = Load(account);
        TurnToThisYear(log, quests, last);
        // What was done and not paid yet stays, too; what can't be done any more goes.
        var kept = quests.QuestInfos.Where(q => Known.TryGetValue(q.QuestId, out var quest) && (IsOpen(quest) || q.State == QuestState.Done)
            && (quest.Type is QuestType.Once or QuestType.Event || q.State != QuestState.Rewarded)
            && (q.State != QuestState.Running || CanBeDone(quest, account, log, q.Value))).ToList();
        foreach (var gone in quests.QuestInfos.Except(kept).Where(q => TypeOf(q) == QuestType.Event))
        {
            log.Counts[gone.QuestId] = gone.Value;
            if (gone.State == QuestState.Rewarded)
                log.Paid.Add(gone.QuestId);
        }
        m_realm.Store.Keep(account, log);
        quests.QuestInfos.Clear();
        quests.QuestInfos.Add(kept);
        quests.QuestInfos.Add(ListFor(account).Where(q => q.Type is QuestType.Event or QuestType.EveryDay && IsOpen(q)).OrderBy(q => q.Id.Value)
            .ExceptBy(kept.Select(q => q.QuestId), q => q.Id.Value).Select(MakeDaily));
        AddOnce(account, quests);
        for (int left = DAILY_QUESTS - kept.Count(q => TypeOf(q) == QuestType.Daily); left > 0 && Draw(account, quests) is { } drawn; left--)
            quests.QuestInfos.Add(drawn);
        quests.DailyResetAvailable = true;
        m_realm.Store.Save(account, quests);
        return true;

        QuestInfo MakeDaily(QuestData quest)
        {
            var info = MakeNew(quest.Id.Value);
            if (quest.Type == QuestType.Event)
                (info.Value, info.State) = (log.Counts.GetValueOrDefault(info.QuestId), log.Paid.Contains(info.QuestId) ? QuestState.Rewarded : QuestState.Running);
            return info;
        }
    }

    /// <summary>An event that comes again, as every winter, begins anew; but first the player takes what he has earned in the last one.</summary>
    private void TurnToThisYear(QuestLog log, UpdatePlayerQuestEvent quests, DateTime lastDay)
    {
        foreach (var quest in Known.Values.Where(static q => q is { Type: QuestType.Event, StartDate.Year: > 1 }))
        {
            uint id = quest.Id.Value;
            var start = DatesOf(quest).Start;
            var last = quests.QuestInfos.FirstOrDefault(q => q.QuestId == id);
            // Older versions didn't note it; then his count belongs to an event that had begun by the player's last day.
            bool isKnown = log.Counts.ContainsKey(id) || log.Paid.Contains(id) || last != null;
            log.Begun.TryAdd(id, isKnown ? lastDay.AddDays(1 - CORRECTED_DAYS) : start);
            if (IsSame(log.Begun[id], start) || last?.State == QuestState.Done)
                continue;
            var years = log.Years.TryGetValue(id, out var kept) ? kept : log.Years[id] = [];
            if (isKnown)
                years.Add(new(log.Begun[id], last?.Value ?? log.Counts.GetValueOrDefault(id), last?.State == QuestState.Rewarded || log.Paid.Contains(id)));
            if (last != null)
                quests.QuestInfos.Remove(last);
            log.Begun[id] = start;
            log.Counts.Remove(id);
            log.Paid.Remove(id);
            if (years.Find(y => IsSame(y.Begun, start)) is not { } before)
                continue;
            years.Remove(before);
            log.Counts[id] = before.Count;
            if (before.IsPaid)
                log.Paid.Add(id);
        }

        static bool IsSame(DateTime begun, DateTime start) => start < begun.AddDays(CORRECTED_DAYS) && begun < start.AddMonths(6);
    }

    /// <summary>Some wait until the player has finished his lessons.</summary>
    private IEnumerable<QuestData> ListFor(Account account)
    {
        bool learns = m_realm.Accounts.Find(account).TutorialStep < (int)TutorialStep.TutoDone;
        return Known.Values.Where(q => !(learns && q.DontGiveBeforeTutoDone));
    }

    private QuestType TypeOf(QuestInfo quest) => Known.GetValueOrDefault(quest.QuestId)?.Type ?? QuestType.Event;

    private static QuestInfo MakeNew(uint quest) => new() { QuestId = quest, State = QuestState.Running };

    private bool IsOpen(QuestData quest) => IsOpen(quest, DatesOf(quest).Start.Date); // quests come once a day, also to who signs in before the hour

    private bool IsOpen(QuestData quest, DateTime from)
    {
        const int FIRST_YEAR = 2017;
        return quest.EndDate.Year < FIRST_YEAR || (from <= m_realm.Now && m_realm.Now < DatesOf(quest).End);
    }

    private (DateTime Start, DateTime End) DatesOf(QuestData quest)
        => Extra.Contains(quest) ? EventsFolder.FindDates(quest, m_realm.Now) : (quest.StartDate.ToUtc(), quest.EndDate.ToUtc());

    /// <summary>Fills the places of those that are given once; some may be done when they appear.</summary>
    private List<QuestInfo> AddOnce(Account account, UpdatePlayerQuestEvent quests, int places = ONCE_QUESTS)
    {
        var added = new List<QuestInfo>();
        var log = m_realm.Store.Recall<QuestLog>(account);
        int left = places - quests.QuestInfos.Count(q => q.State != QuestState.Rewarded && Known.TryGetValue(q.QuestId, out var quest)
            && quest is { Type: QuestType.Once, Hidden: false } && CanBeDone(quest, account, log, q.Value));
        bool hasAllModes = m_realm.Accounts.Find(account).SeasonRank.BestLevel >= RankService.ALL_MODES;
        var free = ListFor(account).Where(q => q.Type == QuestType.Once && q.Trigger is not NullQuestTrigger && CanBeDone(q, account, log) && (hasAllModes || !LeadsToLateMode(q)))
            .OrderByDescending(q => q.Weight).ThenBy(q => q.Id.Value).ExceptBy(quests.QuestInfos.Select(q => q.QuestId), q => q.Id.Value).ToLookup(q => q.Hidden);
        foreach (var quest in free[true].Concat(free[false].Take(Math.Max(left, 0))))
        {
            var info = MakeNew(quest.Id.Value);
            Set(account, info, quest, m_counting.FindState(quest.Trigger, account) ?? log.Counts.GetValueOrDefault(info.QuestId));
            added.Add(info);
        }
        quests.QuestInfos.Add(added);
        return added;
    }

    /// <summary>In the list it would point at a locked door.</summary>
    private static bool LeadsToLateMode(QuestData quest)
        => !quest.Hidden && (quest.Trigger is DraftMatchEndTrigger || quest.Trigger.Conditions.Exists(static c => c is InDungeonRoomCondition or DraftCondition));

    /// <summary>A quest for which there is no way yet would hold a place for good.</summary>
    private bool CanBeDone(QuestData quest, Account account, QuestLog log, int value = 0)
    {
        if (QuestCounting.IsForNewGods(quest.Trigger))
            return value > 0 || log.Counts.ContainsKey(quest.Id.Value) || m_counting.LacksGods(account);
        return quest.Trigger switch
        {
            MatchVsFriendQuestTrigger => Answers<CreateFriendlyGameCmd>(),
            DraftMatchEndTrigger => Answers<PurchaseDraftEntranceCmd>(),
            var trigger => !trigger.Conditions.Exists(c => c is InDungeonRoomCondition) || Answers<BuyDungeonRoomEntryCmd>(),
        };

        bool Answers<T>() where T : IMessage => m_handlers?.Find(typeof(T)) != null;
    }

    /// <summary>A daily quest that the player hasn't got and can do; null when he has them all.</summary>
    private QuestInfo? Draw(Account account, UpdatePlayerQuestEvent quests)
    {
        var gods = m_realm.Accounts.Find(account).GodDecksUnlocked;
        uint[] free = [.. ListFor(account).Where(q => q.Type == QuestType.Daily && q.Trigger.Conditions.TrueForAll(c => c switch
            {
                UsingGodCondition one => gods.Contains((int)one.God),
                UsingGodOrGodCondition two => gods.Contains((int)two.God1) || gods.Contains((int)two.God2),
                _ => true,
            })).Select(q => q.Id.Value).Order().Except(quests.QuestInfos.Select(q => q.QuestId))];
        return free.Length == 0 ? null : MakeNew(free[m_realm.Chance.Next(free.Length)]);
    }

    private void Set(Account account, QuestInfo info, QuestData quest, int value)
    {
        int goal = m_counting.GoalOf(quest);
        // Whoever has bought the last gods finds no more such fights.
        if (value > 0 && QuestCounting.IsForNewGods(quest.Trigger) && !m_counting.LacksGods(account))
            value = goal;
        info.Value = Math.Clamp(value, 0, goal);
        info.State = info.Value >= goal && quest.Trigger is not NullQuestTrigger ? QuestState.Done : QuestState.Running;
    }

    private List<QuestInfo> CountDeed<T>(Account account, int amount = 1, Func<T, bool>? fits = null) where T : QuestTrigger
        => Count(account, quest => quest.Trigger is T trigger && QuestCounting.HoldsOutsideFights(trigger) && fits?.Invoke(trigger) != false ? amount : 0);

    /// <summary>Books progress and gives the quests that have changed.</summary>
    private List<QuestInfo> Count(Account account, Func<QuestData, int> progress)
    {
        var quests = Load(account);
        var log = m_realm.Store.Recall<QuestLog>(account);
        // Nobody waits for the next day to see how far he is with the hidden ones.
        var changed = AddOnce(account, quests, places: 0);
        // A newcomer's first steps take places in the list; quests of the day that wait behind them count once he has seen them.
        bool isNewcomer = !m_realm.Accounts.Find(account).TutorialBlocks.Contains((int)TutorialBlock.DailyQuests);
        foreach (var quest in Known.Values.Where(q => IsOpen(q, DatesOf(q).Start)))
        {
            var info = quests.QuestInfos.FirstOrDefault(q => q.QuestId == quest.Id.Value);
            int more = progress(quest);
            if (info == null && quest.Type == QuestType.Once && more > 0)
                log.Counts[quest.Id.Value] = log.Counts.GetValueOrDefault(quest.Id.Value) + more;
            if (info is not { State: QuestState.Running } || (isNewcomer && quest.Type == QuestType.Daily && !info.Seen))
                continue;
            int before = info.Value;
            Set(account, info, quest, m_counting.FindState(quest.Trigger, account) ?? (quest.Trigger.SetInsteadOfInc && more > 0 ? more : before + more));
            if ((info.Value != before || info.State != QuestState.Running) && !changed.Contains(info))
                changed.Add(info);
        }
        m_realm.Store.Save(account, quests);
        m_realm.Store.Keep(account, log);
        return changed;
    }

    private void MarkAsSeen(Client client, MarkQuestAsSeenCmd command)
    {
        var quests = Load(client.Account);
        var seen = quests.QuestInfos.Where(q => command.QuestsUuid.Contains(q.QuestId)).ToList();
        seen.ForEach(q => q.Seen = true);
        m_realm.Store.Save(client.Account, quests);
        client.Send(Describe(client.Account, seen, UpdateReason.MarkSeen));
    }

    private void Exchange(Client client, ResetQuestCmd command)
    {
        var quests = Load(client.Account);
        var old = quests.QuestInfos.FirstOrDefault(q => q.QuestId == command.QuestUuid && q.State == QuestState.Running && TypeOf(q) == QuestType.Daily);
        if (old == null || !quests.DailyResetAvailable || Draw(client.Account, quests) is not { } drawn)
            return;
        quests.QuestInfos[quests.QuestInfos.IndexOf(old)] = drawn;
        quests.DailyResetAvailable = false;
        m_realm.Store.Save(client.Account, quests);
        // Between the two messages a free place in the list would bring news of another one.
        client.Send(new UpdatePlayerQuestEvent { Reason = UpdateReason.Update, QuestInfos = { drawn } });
        client.Send(new RemoveQuestEvent { QuestUuid = { old.QuestId } });
    }

    /// <summary>Pays for quests that are done; the client shows the rewards one after the other, and then the quests that follow.</summary>
    private void Claim(Client client, ClaimRewardForQuestCmd command)
    {
        var quests = Load(client.Account);
        var done = quests.QuestInfos.Where(q => q.State == QuestState.Done && command.QuestsUuid.Contains(q.QuestId)).ToList();
        done.ForEach(q => q.State = QuestState.Rewarded);
        var next = AddOnce(client.Account, quests);
        m_realm.Store.Save(client.Account, quests);
        var paid = done.ConvertAll(q => new QuestInfo(q) { Reward = Rewards.Draw(Known[q.QuestId].Rewards, m_realm) });
        m_realm.Purse.GiveAll(client, paid.Select(q => q.Reward), Describe(client.Account, paid, UpdateReason.ClaimReward));
        if (next.Count > 0)
            client.Send(Describe(client.Account, next));
    }

    private string SetValue(Client client, string[] args)
    {
        var quests = Load(client.Account);
        if (quests.QuestInfos.FirstOrDefault(q => $"{q.QuestId}" == args[0]) is not { } info || !Known.TryGetValue(info.QuestId, out var quest))
            throw new ArgumentException($"The player has no quest {args[0]}.");
        Set(client.Account, info, quest, int.Parse(args[1], System.Globalization.CultureInfo.InvariantCulture));
        m_realm.Store.Save(client.Account, quests);
        client.Send(Describe(client.Account, [info]));
        return $"{info.State}, {info.Value} of {m_counting.GoalOf(quest)}";
    }
}
