using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Google.Protobuf;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>When a player was last here, and the last time that weeks lay between two days of his.</summary>
public sealed record CalendarLog
{
    public DateTime Last { get; set; }
    public Leap? Leap { get; set; }
}

/// <summary>How his season and his cup stood before it.</summary>
public sealed record Leap(DateTime From, DateTime To, SeasonLog Season, byte[] Rank, CupLog Cup);

/// <summary>
/// A computer's date may be wrong for an evening. If it was ahead, season and cup have ended long before their time; once the date is right
/// again, they go on where they were, and nothing is paid twice.
/// </summary>
public sealed class CalendarService(Realm realm) : IGameService
{
    private static readonly TimeSpan s_long = TimeSpan.FromDays(7), s_evening = TimeSpan.FromDays(2), s_day = TimeSpan.FromDays(1);

    public void Register(GameHandlers handlers) => realm.WatchDays(() =>
    {
        foreach (var client in realm.Online)
            Follow(client.Account);
    });

    /// <summary>Stands before season and cup, which follow the calendar.</summary>
    public void Load(Client client) => Follow(client.Account);

    private void Follow(Account account)
    {
        var log = realm.Store.Recall<CalendarLog>(account);
        var now = realm.Now;
        if (now.Date == log.Last.Date)
            return;
        if (log.Leap is { } leap && now < leap.To - s_day && now > leap.From - s_day)
        {
            TurnBack(account, leap);
            log.Leap = null;
        }
        else if (now < log.Last)
            return; // a computer that has forgotten the date begins far back
        else if (now > log.Leap?.To + s_evening)
            log.Leap = null; // he has gone on from there
        if (log.Last != default && now - log.Last > s_long)
        {
            log.Leap ??= new(log.Last, now, realm.Store.Recall<SeasonLog>(account), realm.Accounts.Find(account).SeasonRank.ToByteArray(),
                realm.Store.Recall<CupLog>(account));
        }
        log.Last = now;
        realm.Store.Keep(account, log);
    }

    private void TurnBack(Account account, Leap leap)
    {
        var (season, cup, paid) = (leap.Season, leap.Cup, realm.Store.Recall<SeasonLog>(account).Ended);
        foreach (uint ended in season.Ended.Keys.Where(s => !paid.ContainsKey(s)).ToList())
            season.Ended.Remove(ended);
        if (!paid.ContainsKey(season.Current))
            season.Paid = season.Current;
        realm.Store.Keep(account, season);
        // A cup that was worth a prize has brought it.
        realm.Store.Keep(account, cup.Stage == CupStage.Play && TournamentService.IsWorthPrize(cup) ? cup with { Stage = CupStage.Over } : cup);

        var state = realm.Accounts.Find(account);
        state.SeasonRank = PlayerRankInfo.Parser.ParseFrom(leap.Rank);
        state.SeasonsToReward.Clear();
        state.SeasonsToReward.Add(season.Ended.Keys.Select(static s => (int)s));
        realm.Accounts.Save(account, state);
    }
}
