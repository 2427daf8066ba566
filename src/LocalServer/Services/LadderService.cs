/*
 * Keeps a log of ranked fights for each player and builds two ladders in which players and
 * residents stand together. Book alone writes the log; it must run after the fight has changed the
 * player's rank, since it reads that rank to decide which ratings move. Show and both PlaceOf
 * methods build their list anew on each call from the store and realm.Seasons, so no cached ladder
 * has to be refreshed. A stored log passes through Recall first, which starts the season's numbers
 * again when the season has changed.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Leaderboard.LeaderboardPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>The ranked fights of a player.</summary>
public sealed record LadderLog : IKept
{
    public static string Kind => "LadderLog";

    /// <summary>In which the next three were fought.</summary>
    public uint Season { get; set; }

    public int Wins { get; set; }
    public int Defeats { get; set; }

    /// <summary>Counts from the last rank on.</summary>
    public double Rating { get; set; } = ResidentSeasons.FIRST_RATING;

    /// <summary>
    /// These three run on through all seasons; Recall leaves them alone when it resets the others.
    /// </summary>
    public int AllWins { get; set; }
    public int AllDefeats { get; set; }
    public double AllRating { get; set; } = ResidentSeasons.FIRST_RATING;
}

/// <summary>Two ladders, on which players stand among the residents: one of the season by rank, one for ever by rating.</summary>
public sealed class LadderService(Realm realm) : IGameService
{
    /// <summary>
    /// A season entry needs level 6 to be listed, and a lifetime entry needs 20 wins and defeats
    /// together. LENGTH caps the entries sent, not the list in which places are counted.
    /// </summary>
    private const int FIRST_LEVEL = 6, FEWEST_FIGHTS = 20, LENGTH = 100;

    public void Register(GameHandlers handlers)
    {
        handlers.On<LeaderboardInfoCmd>((client, _) => client.Send(new LeaderboardInfoEvent
        {
            MinimumLevelInSeasonal = FIRST_LEVEL, MinimumMatchesInLifetime = FEWEST_FIGHTS, SeasonNumber = (int)realm.Seasons.Current,
        }));
        handlers.On<GetLeaderboardEntriesCmd>(Show);
    }

    /// <summary>The place of the season, from 0; null for who is too low.</summary>
    public long? PlaceOf(Account account) => Find(ListSeason(account), p => p.Account == account.Id && IsListed(p.Entry));

    /// <summary>The same for a resident.</summary>
    public long? PlaceOf(int resident) => Find(ListSeason(null), p => p.Account == null && p.Entry.Nickname == Residents.NameOf(resident).Nickname && IsListed(p.Entry));

    /// <summary>Counts a ranked fight of a player whose rank is booked already.</summary>
    public void Book(Account account, FightOutcome outcome)
    {
        var log = Recall(account);
        // A draw is neither a win nor a defeat, so it changes no count and no rating.
        bool hasLost = !outcome.HasWon && outcome.Result != Result.Draw;
        // Only residents bring a rating of their own; any other opponent counts with FIRST_RATING.
        double rival = RatingOf(outcome.Opponent);
        (log.Wins, log.AllWins) = (log.Wins + (outcome.HasWon ? 1 : 0), log.AllWins + (outcome.HasWon ? 1 : 0));
        (log.Defeats, log.AllDefeats) = (log.Defeats + (hasLost ? 1 : 0), log.AllDefeats + (hasLost ? 1 : 0));
        if (outcome.HasWon || hasLost)
        {
            // The lifetime rating moves with each decided fight, the season's only at the last
            // rank. As the rank is booked before, the fight that lifts a player to that rank
            // already moves his season rating.
            log.AllRating = ResidentSeasons.Rate(log.AllRating, rival, outcome.HasWon);
            if (realm.Accounts.Find(account).SeasonRank.Level >= RankService.LAST_RANK)
                log.Rating = ResidentSeasons.Rate(log.Rating, rival, outcome.HasWon);
        }
        realm.Store.Keep(account, log);
    }

    /// <summary>Who is too low sees his own place all the same, and nobody else does. On the other ladder there are no ranks.</summary>
    private static bool IsListed(LeaderboardEntryData entry) => entry.Level is not < FIRST_LEVEL;

    /// <summary>
    /// FindIndex gives -1 when nothing fits, which becomes null here, so that 0 can stand for the
    /// first place.
    /// </summary>
    private static long? Find<T>(List<T> places, Predicate<T> fits) => places.FindIndex(fits) is var place and >= 0 ? place : null;

    /// <summary>A new season begins at nought.</summary>
    private LadderLog Recall(Account account)
    {
        var log = realm.Store.Recall<LadderLog>(account);
        // The reset is made on the record alone and reaches the store only when Book keeps it.
        if (log.Season != realm.Seasons.Current)
            (log.Season, log.Wins, log.Defeats, log.Rating) = (realm.Seasons.Current, 0, 0, ResidentSeasons.FIRST_RATING);
        return log;
    }

    private double RatingOf(NicknameWithTag name)
        => Residents.Find(name.Nickname, name.Tag) is { } resident ? realm.Seasons.Now[resident].Rating : ResidentSeasons.FIRST_RATING;

    private void Show(Client client, GetLeaderboardEntriesCmd command)
    {
        // Any type other than Season is answered with the lifetime ladder.
        bool isSeason = command.LeaderboardType == (int)LeaderboardTypes.Season;
        var all = isSeason ? ListSeason(client.Account) : ListLifetime(client.Account);
        // Ranks are given before the filter, over the whole list and from 0, so an entry left out
        // below still has its true place.
        for (int i = 0; i < all.Count; i++)
            all[i].Entry.Rank = i;
        client.Send(new LeaderboardEntriesEvent { LeaderboardType = command.LeaderboardType, Entries = { all.Select(e => e.Entry).Where(IsListed).Take(LENGTH) } });
        // Taken from the unfiltered list, so a player of level 5 gets his entry too. Find gives an
        // empty pair when he isn't in the list, as with fewer than 20 lifetime fights, and the
        // entry then stays unset.
        client.Send(new LeaderboardPersonalEntryEvent
        {
            LeaderboardType = command.LeaderboardType, Entry = all.Find(e => e.Account == client.Account.Id).Entry,
        });
    }

    private List<(long? Account, LeaderboardEntryData Entry)> ListSeason(Account? asking)
    {
        var all = new List<(long? Account, string Name, Standing Standing)>();
        foreach (var (account, log) in ListPlayers(asking))
        {
            if (account.Id == asking?.Id || log.Season == realm.Seasons.Current)
                all.Add((account.Id, account.Nickname!, new(realm.Accounts.Find(account).SeasonRank, log.Wins, log.Defeats, log.Rating)));
        }
        all.AddRange(realm.Seasons.Now.Select(static (s, i) => ((long?)null, Residents.NameOf(i).Nickname, s)));
        // Among equals players come first, as at the season's end.
        var best = Comparer<Standing>.Create(static (a, b) => ResidentSeasons.Compare(b, a.Rank, a.Rating));
        // The comparer swaps its sides to put the best first. OrderBy is stable and players were
        // added before residents, which is what puts them first among equals. Elo is filled only
        // at the last rank, where Book begins to move it.
        return all.OrderBy(static p => p.Standing, best).Select(static p => (p.Account, new LeaderboardEntryData
        {
            Nickname = p.Name, Level = p.Standing.Rank.Level, Victory = p.Standing.Wins, Defeats = p.Standing.Defeats, Xp = p.Standing.Rank.Xp,
            NextLevelXp = p.Standing.Rank.CeilXPForLevel, Elo = p.Standing.Rank.Level >= RankService.LAST_RANK ? p.Standing.Rating : null,
        })).ToList();
    }

    private List<(long? Account, LeaderboardEntryData Entry)> ListLifetime(Account asking)
    {
        var all = Enumerable.Range(0, Residents.COUNT).Select(r => (Account: (long?)null, Entry: realm.Seasons.Remember(r))).ToList();
        all.AddRange(ListPlayers(asking).Select(static p => ((long?)p.Account.Id, new LeaderboardEntryData
        {
            Nickname = p.Account.Nickname, Victory = p.Log.AllWins, Defeats = p.Log.AllDefeats, Elo = p.Log.AllRating,
        })));
        // Applies to residents and to the asking player alike: 12 wins and 7 defeats make 19 and
        // drop out, one more of either stays.
        all.RemoveAll(static e => e.Entry.Victory + e.Entry.Defeats < FEWEST_FIGHTS);
        return [.. all.OrderByDescending(static e => e.Entry.Elo)];
    }

    /// <summary>All who have fought for a rank, and who asks.</summary>
    private IEnumerable<(Account Account, LadderLog Log)> ListPlayers(Account? asking)
        => realm.Store.Owners<LadderLog>().Append(asking).OfType<Account>().Where(static a => a.Nickname != null).DistinctBy(static a => a.Id).Select(a => (a, Recall(a)));
}
