using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Google.Protobuf;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>The seasons of a player: the one in which his rank counts, and how he left others.</summary>
public sealed record SeasonLog : IKept
{
    public static string Kind => "SeasonLog";

    /// <summary>0 before the first one.</summary>
    public uint Current { get; set; }

    /// <summary>The best rank of the season before.</summary>
    public int LastBest { get; set; }

    /// <summary>Those that he wasn't paid for yet.</summary>
    public Dictionary<uint, SeasonEnd> Ended { get; init; } = [];

    /// <summary>Null in accounts from when nobody kept that.</summary>
    public SortedDictionary<uint, LeftSeason>? Left { get; set; }

    /// <summary>So many an administrator has ended before their time.</summary>
    public uint Ahead { get; set; }
}

/// <param name="Rank">A <see cref="PlayerRankInfo"/>.</param>
/// <param name="IsDoubtful">The player went back to an earlier one: the date was wrong here, or it was there.</param>
public sealed record LeftSeason(byte[] Rank, bool IsPaid, bool IsDoubtful = false);

/// <param name="Level">The best rank.</param>
/// <param name="Place">Among all residents, from 1.</param>
public sealed record SeasonEnd(int Level, int Place);

/// <summary>Each month, in UTC, is a season. Its end halves the rank, and pays for the best one when the player asks for it.</summary>
public sealed class SeasonService(Realm realm) : IGameService
{
    private const uint MOST_LEFT = 24, GUESSED = 12;

    private uint Current => realm.Seasons.Current;

    public void Register(GameHandlers handlers)
    {
        handlers.On<ClaimRewardForSeasonCmd>(Claim);
        handlers.Command("season/end", (client, _) =>
        {
            var log = Recall(client.Account);
            uint ended = log.Current;
            log.Ahead++;
            Enter(client.Account, log, ended + 1);
            Tell(client);
            return $"Season {ended} is over.";
        });
        realm.WatchDays(() =>
        {
            foreach (var client in realm.Online.Where(c => Follow(c.Account)))
                Tell(client);
        });
    }

    /// <summary>Stands before the account, which tells of the season.</summary>
    public void Load(Client client) => Follow(client.Account);

    /// <summary>Whether another season has begun for the player.</summary>
    private bool Follow(Account account)
    {
        var log = Recall(account);
        // Before the first season there was no game: a computer that has lost its date shows such a day.
        if (log.Current == Current + log.Ahead || realm.Now < ResidentSeasons.BeginningOf(1))
            return false;
        Enter(account, log, Current + log.Ahead);
        return true;
    }

    private SeasonLog Recall(Account account)
    {
        var log = realm.Store.Recall<SeasonLog>(account);
        if (log.Left != null)
            return log;
        log.Left = [];
        // Of older seasons it is only known which of them wait to be paid.
        for (uint season = Math.Max(log.Current, GUESSED) - GUESSED + 1; season < log.Current; season++)
            log.Left[season] = new(RankService.Begin(Math.Max(1, log.LastBest)).ToByteArray(), IsPaid: !log.Ended.ContainsKey(season));
        if (log.Current == 0)
            log.Current = Current;
        realm.Store.Keep(account, log);
        return log;
    }

    /// <summary>
    /// Goes over to a season, usually the next one. But a computer's date may be wrong for a while, ahead or behind: whoever comes back to a
    /// season where he has been goes on there, and none is paid twice.
    /// </summary>
    private void Enter(Account account, SeasonLog log, uint season)
    {
        var state = realm.Accounts.Find(account);
        var rank = state.SeasonRank;
        var all = log.Left!;
        bool isPaid = all.GetValueOrDefault(log.Current)?.IsPaid == true;
        all[log.Current] = new(rank.ToByteArray(), isPaid, IsDoubtful: season < log.Current);
        if (log.Current < season && !isPaid)
            log.Ended[log.Current] = new(rank.BestLevel, realm.Seasons.PlaceOf(rank, realm.Store.Recall<LadderLog>(account).Rating, log.Current));
        log.Ended.Remove(season); // it goes on

        // The season before, or a doubtful one after it in which he did better.
        uint before = all.LastOrDefault(l => l.Key < season && !l.Value.IsDoubtful).Key;
        if (all.Where(l => before <= l.Key && l.Key < season).Select(static l => RankOf(l.Value).BestLevel).DefaultIfEmpty().Max() is > 0 and var best)
        {
            log.LastBest = best;
            rank = RankService.Begin(Math.Max(1, log.LastBest / 2));
        }
        if (all.TryGetValue(season, out var left) && RankOf(left) is var known && (known.Level, known.Xp).CompareTo((rank.Level, rank.Xp)) > 0)
            rank = known;
        if (all.Count > MOST_LEFT)
            all.Remove(all.Keys.First(s => s != log.Current)); // the one just left may be the right one
        log.Current = season;
        state.SeasonRank = rank;
        state.SeasonsToReward.Clear();
        state.SeasonsToReward.Add(log.Ended.Keys.Order().Select(static s => (int)s));
        realm.Store.Keep(account, log);
        realm.Accounts.Save(account, state);

        static PlayerRankInfo RankOf(LeftSeason left) => PlayerRankInfo.Parser.ParseFrom(left.Rank);
    }

    private void Tell(Client client)
    {
        var state = realm.Accounts.Find(client.Account);
        client.Send(new SeasonUpdatedEvent { SeasonId = Recall(client.Account).Current, SeasonsToReward = { state.SeasonsToReward }, SeasonRank = state.SeasonRank });
    }

    /// <summary>Each season is paid once.</summary>
    private void Claim(Client client, ClaimRewardForSeasonCmd command)
    {
        var log = Recall(client.Account);
        if (!log.Ended.Remove(command.SeasonId, out var end))
        {
            client.Send(new RewardForSeasonErrorEvent());
            return;
        }
        if (log.Left?.TryGetValue(command.SeasonId, out var left) == true)
            log.Left[command.SeasonId] = left with { IsPaid = true };
        realm.Store.Keep(client.Account, log);
        var state = realm.Accounts.Find(client.Account);
        state.SeasonsToReward.Remove((int)command.SeasonId);
        realm.Accounts.Save(client.Account, state);
        var reward = Reckon(command.SeasonId, end);
        realm.Purse.Give(client, reward, new RewardsForSeasonEvent { SeasonId = command.SeasonId, Level = (uint)end.Level, Reward = reward });
    }

    /// <summary>All ranks up to the best one bring something, and so does the place.</summary>
    private Reward Reckon(uint season, SeasonEnd end)
    {
        var rules = realm.Records.Seasons.Values.FirstOrDefault(s => s.MinSeason.Value <= season && season <= s.MaxSeason.Value);
        return Rewards.Draw(rules == null ? [] :
        [
            .. rules.CommonRewards,
            .. rules.RankRewards.Where(r => r.Level <= end.Level).SelectMany(r => r.Items),
            .. rules.RankingRewards.Where(r => r.MinRank <= end.Place && end.Place <= r.MaxRank).SelectMany(r => r.Items),
        ], realm);
    }
}
