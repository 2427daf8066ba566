using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>The seasons of a player: the one in which his rank counts, and how those ended that he wasn't paid for yet.</summary>
public sealed record SeasonLog
{
    /// <summary>0 before the first one.</summary>
    public uint Current { get; set; }

    /// <summary>The best rank of the season before.</summary>
    public int LastBest { get; set; }

    public Dictionary<uint, SeasonEnd> Ended { get; init; } = [];

    /// <summary>Goes on though it was paid, since the date had been wrong.</summary>
    public uint Paid { get; set; }
}

/// <param name="Level">The best rank.</param>
/// <param name="Place">Among all residents, from 1.</param>
public sealed record SeasonEnd(int Level, int Place);

/// <summary>Each month, in UTC, is a season. Its end halves the rank, and pays for the best one when the player asks for it.</summary>
public sealed class SeasonService(Realm realm) : IGameService
{
    private uint Current => realm.Seasons.Current;

    public void Register(GameHandlers handlers)
    {
        handlers.On<ClaimRewardForSeasonCmd>(Claim);
        handlers.Command("season/end", (client, _) =>
        {
            uint ended = Recall(client.Account).Current;
            End(client.Account, ended + 1);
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

    /// <summary>Whether a season of the player has ended.</summary>
    private bool Follow(Account account)
    {
        if (Recall(account).Current >= Current)
            return false;
        End(account, Current);
        return true;
    }

    private SeasonLog Recall(Account account)
    {
        var log = realm.Store.Recall<SeasonLog>(account);
        if (log.Current != 0)
            return log;
        log.Current = Current;
        realm.Store.Keep(account, log);
        return log;
    }

    private void End(Account account, uint next)
    {
        var log = Recall(account);
        var state = realm.Accounts.Find(account);
        var rank = state.SeasonRank;
        if (log.Current != log.Paid)
        {
            log.Ended[log.Current] = new(rank.BestLevel, realm.Seasons.PlaceOf(rank, realm.Store.Recall<LadderLog>(account).Rating, log.Current));
            state.SeasonsToReward.Add((int)log.Current);
        }
        (log.LastBest, log.Current) = (rank.BestLevel, next);
        state.SeasonRank = RankService.Begin(Math.Max(1, rank.BestLevel / 2));
        realm.Store.Keep(account, log);
        realm.Accounts.Save(account, state);
    }

    private void Tell(Client client)
    {
        var state = realm.Accounts.Find(client.Account);
        client.Send(new SeasonUpdatedEvent { SeasonId = Recall(client.Account).Current, SeasonsToReward = { state.SeasonsToReward }, SeasonRank = state.SeasonRank });
    }

    /// <summary>Each season is paid once.</summary>
    private void Claim(Client client, ClaimRewardForSeasonCmd command)
    {
        var log = realm.Store.Recall<SeasonLog>(client.Account);
        if (!log.Ended.Remove(command.SeasonId, out var end))
        {
            client.Send(new RewardForSeasonErrorEvent());
            return;
        }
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
