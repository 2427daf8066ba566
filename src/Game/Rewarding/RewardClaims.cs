using Corvane.ZEP.Bars;
using com.corvane.zep.data;
using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Questing;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Corvane.ZEP.Screens;
using Google.Protobuf;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Corvane.ZEP.Rewarding;

/// <summary>Asks the server for rewards that are due, and shows what it gives.</summary>
public static class RewardClaims
{
    // A quest that the server doesn't pay, or says nothing of, is asked for once in a session, or it would be asked for without an end.
    private static readonly HashSet<PlayerQuest> s_refused = [];

    /// <summary>Nobody knows yet what will be paid.</summary>
    public static bool IsAsking { get; private set; }

    /// <summary>Those that can be paid.</summary>
    public static List<PlayerQuest> DueQuests => [.. ZepMain.QuestManager.GetSucceedPlayerQuests().Where(q => !s_refused.Contains(q))];

    /// <summary>Quests with one gain share pages; others follow one another, in the same window. Without an answer in time the next session asks again.</summary>
    /// <param name="quests">All are claimed at once.</param>
    /// <param name="isTuto">The quests themselves aren't shown.</param>
    /// <param name="window">Has shown something else before, and stays open afterwards.</param>
    /// <param name="win">The coins of the fight that has finished them; they stand first.</param>
    public static IEnumerator ShowQuests(IReadOnlyList<PlayerQuest> quests, bool isTuto = false, RewardWindow? window = null, EndOfGameGains? win = null)
    {
        if (quests.Count == 0)
            yield break;
        if (window != null && win == null && CurrencyCountUI.Current is var purse && purse != null)
            purse.CleanAllQueuedUpdates();
        UpdatePlayerQuestEvent? answer = null;
        using (var frame = new ClaimFrame())
        {
            frame.WhenReceive<UpdatePlayerQuestEvent>(message => answer ??= message.Reason == UpdateReason.ClaimReward ? message : null);
            yield return frame.Ask(new ClaimRewardForQuestCmd { QuestsUuid = { quests.Select(q => q.Uuid.Value) } }, () => answer != null);
        }
        if (answer == null)
        {
            EngineLog.Error($"Claim rewards timeout for quests: {string.Join(",", quests.Select(q => q.Uuid))}");
            s_refused.UnionWith(quests);
            yield break;
        }
        var claimed = quests.ToDictionary(q => q.Uuid);
        yield return Show(window, shown => ShowAll(shown, answer.QuestInfos, claimed, isTuto, win));
        if (claimed.Count == 0)
            yield break;
        EngineLog.Error($"quest not rewarded: {string.Join(",", claimed.Keys)}");
        s_refused.UnionWith(claimed.Values);
    }

    /// <summary>The reward of a season that is over.</summary>
    public static IEnumerator ShowSeason(SeasonId season)
    {
        RewardsForSeasonEvent? answer = null;
        bool isRefused = false;
        using (var frame = new ClaimFrame())
        {
            // The answer to an earlier claim may come only now. Not every server says which season it means.
            frame.WhenReceive<RewardsForSeasonEvent>(message => answer ??= message.SeasonId == season.Value || message.SeasonId == 0 ? message : null);
            frame.WhenReceive<RewardForSeasonErrorEvent>(_ => isRefused = true);
            yield return frame.Ask(new ClaimRewardForSeasonCmd { SeasonId = season.Value }, () => answer != null || isRefused);
        }
        if (answer == null && !isRefused)
            EngineLog.Error($"Claim rewards timeout for season : {season}");
        // It is paid already: whoever ends the program now has lost nothing but the sight of it. Else the next session's account names it again.
        if (ZepMain.PlayerProfile is { } player)
            player.SeasonsToReward = [.. player.SeasonsToReward.Where(s => s != season)];
        if (answer == null)
            yield break;
        var gains = EndOfGamesHelper.CreateEndOfGameGains(answer.Reward ?? new());
        gains.SetEndOfSeason((int)answer.Level);
        yield return Show(null, window => window.Show(gains, stays: true));
    }

    /// <summary>A new session may ask for everything again.</summary>
    internal static void Forget() => s_refused.Clear();

    private static IEnumerator ShowAll(RewardWindow window, IEnumerable<QuestInfo> paid, Dictionary<QuestId, PlayerQuest> claimed, bool isTuto, EndOfGameGains? win)
    {
        List<(PlayerQuest?, EndOfGameGains)> page = win == null ? [] : [(null, win)];
        foreach (var info in paid)
        {
            if (!claimed.Remove(info.QuestId, out var quest))
            {
                EngineLog.Error($"reward for unknown quest: {info.QuestId}");
                continue;
            }
            var reward = info.Reward ?? new Reward();
            var gains = EndOfGamesHelper.CreateEndOfGameGains(reward);
            EndOfGamesHelper.AddOfferingGains(gains, reward.Offerings.Select(o => (OfferingId)o));
            bool shares = !isTuto && gains.IsSingle;
            if (page.Count > 0 && (!shares || page.Count == RewardUI.MAX_DISPLAYED_REWARDS))
            {
                yield return window.Show(page, stays: true);
                page.Clear();
            }
            if (shares)
                page.Add((quest, gains));
            else
                yield return window.Show(gains, quest: isTuto || gains.HasGodUnlocked ? null : quest, stays: true); // a god needs the whole stage
        }
        if (page.Count > 0)
            yield return window.Show(page, stays: true);
    }

    /// <summary>What is won waits in the counter until its panel is there.</summary>
    private static IEnumerator Show(RewardWindow? window, Func<RewardWindow, IEnumerator> show)
    {
        // After a late answer he may be in a fight, which wouldn't wait for him.
        while (window == null && !QuestManagerUI.IsInMenus && !MainStateMachine.IsBeforeGame)
            yield return null;
        var counter = CurrencyCountUI.Current;
        var own = window == null ? new RewardWindow(CanvasLevel.Middle) : null;
        var kept = counter == null ? null : counter.Keep();
        try
        {
            yield return show(window ?? own!);
            if (own != null)
                yield return own.Close();
        }
        finally
        {
            own?.Dispose();
            kept?.Dispose();
            if (counter != null)
                counter.CleanAllQueuedUpdates();
        }
    }

    /// <summary>Listens beside the session's own frames, for one answer.</summary>
    private sealed class ClaimFrame() : ZepMessageFrame(ZepMain.Connection!)
    {
        public IEnumerator Ask(IMessage command, Func<bool> isAnswered)
        {
            IsAsking = true;
            try
            {
                // The last words of a lost link may have brought it here. The new one's account tells what is still due.
                while (Patience.IsLinkLost)
                    yield return null;
                Write(command, ZepServerConnection.PLAYER_SERVICE_ID);
                yield return Patience.Wait(null, isAnswered);
            }
            finally
            {
                IsAsking = false;
            }
        }
    }
}
