using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Leaderboard.LeaderboardPublicProtocol;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>How a player, of whichever kind, has fared up to now.</summary>
/// <param name="Rank">Of the season, as are the fights.</param>
/// <param name="Rating">Counts only at the last rank.</param>
public sealed record Standing(PlayerRankInfo Rank, int Wins, int Defeats, double Rating);

/// <summary>
/// The computer players go on fighting each other, every night. All follows from the season, the day and who it is, so nothing is kept.
/// </summary>
public sealed class ResidentSeasons(Realm realm)
{
    public const double FIRST_RATING = 1500;

    private const int STEP = 24;
    private const double SPREAD = 400;

    // Fights a night: the eager ones have many.
    private const double FEWEST = 0.5, MORE = 6.5;
    private const double LEAST_SKILL = 0.36, MORE_SKILL = 0.26;

    private const double LAZY = 0.25;
    private const int LATEST_DAY = 50;

    private const uint YEAR = 12, LAST_NEW = 2 * YEAR;

    private readonly Dictionary<(uint Season, int Days), Standing[]> m_known = [];

    public static DateTime BeginningOf(uint season) => new DateTime(2026, 12, 1, 0, 0, 0, DateTimeKind.Utc).AddMonths((int)season - 1);

    /// <summary>The season of this month; the first one until it is over.</summary>
    public uint Current
    {
        get
        {
            var first = BeginningOf(1);
            return (uint)Math.Max(1, (realm.Now.Year - first.Year) * 12 + realm.Now.Month - first.Month + 1);
        }
    }

    /// <summary>All residents as they stand today.</summary>
    public IReadOnlyList<Standing> Now => At(Current);

    /// <summary>As they stand today, or stood at the end. The first night is over when the season's first player wakes up.</summary>
    public IReadOnlyList<Standing> At(uint season)
    {
        int all = (BeginningOf(season + 1) - BeginningOf(season)).Days;
        return Find(season, season == Current ? Math.Clamp((realm.Now - BeginningOf(season)).Days + 1, 0, all) : all);
    }

    /// <summary>The place of a player among them, from 1.</summary>
    public int PlaceOf(PlayerRankInfo rank, double rating, uint season) => 1 + At(season).Count(s => Compare(s, rank, rating) > 0);

    /// <summary>All the fights of a resident since the first season, and some before it.</summary>
    public LeaderboardEntryData Remember(int resident)
    {
        var all = Enumerable.Range(0, (int)Current + 1).Select(s => At((uint)s)[resident]).ToList();
        var (wins, defeats) = (all.Sum(static s => s.Wins), all.Sum(static s => s.Defeats));
        return new()
        {
            Nickname = Residents.NameOf(resident).Nickname, Victory = wins, Defeats = defeats,
            // The rating at which one wins as often.
            Elo = FIRST_RATING + SPREAD * Math.Log10((wins + 1.0) / (defeats + 1)),
        };
    }

    /// <summary>What a fight does to a rating.</summary>
    public static double Rate(double rating, double rival, bool hasWon)
        => rating + STEP * ((hasWon ? 1 : 0) - 1 / (1 + Math.Pow(10, (rival - rating) / SPREAD)));

    /// <summary>Positive when the first one stands above.</summary>
    public static int Compare(Standing one, PlayerRankInfo rank, double rating)
    {
        if (one.Rank.Level != rank.Level)
            return one.Rank.Level.CompareTo(rank.Level);
        return rank.Level >= RankService.LAST_RANK && one.Rating != rating ? one.Rating.CompareTo(rating) : one.Rank.Xp.CompareTo(rank.Xp);
    }

    private Standing[] Find(uint season, int days)
    {
        // From the third year on they fare as in the same month of the second: each season follows from the one before, and whoever signs in
        // on a date decades ahead would wait for all of them.
        if (season > LAST_NEW)
            season = YEAR + 1 + (season - 1) % YEAR;
        if (!m_known.TryGetValue((season, days), out var found))
            m_known[(season, days)] = found = [.. Enumerable.Range(0, Residents.COUNT).Select(r => Play(season, days, r))];
        return found;
    }

    private Standing Play(uint season, int days, int resident)
    {
        // The first season begins as new as its players.
        var rank = RankService.Begin(season <= 1 ? 1 : Math.Max(1, At(season - 1)[resident].Rank.BestLevel / 2));
        var character = new Random(resident);
        double zeal = character.NextDouble(), skill = LEAST_SKILL + MORE_SKILL * character.NextDouble();
        var lot = new Random(HashOf(season, resident));
        var (wins, defeats, streak, rating) = (0, 0, 0, FIRST_RATING);
        // The lazy ones begin late or never: so newcomers find rivals of their rank all month.
        for (int day = zeal < LAZY ? lot.Next(LATEST_DAY) : 0; day < days; day++)
        {
            for (int left = (int)(FEWEST + MORE * zeal * zeal + lot.NextDouble()); left > 0; left--)
            {
                bool hasWon = lot.NextDouble() < skill;
                (wins, defeats, streak) = hasWon ? (wins + 1, defeats, streak + 1) : (wins, defeats + 1, 0);
                if (rank.Level >= RankService.LAST_RANK)
                    rating = Rate(rating, FIRST_RATING, hasWon);
                RankService.Book(rank, Fight(hasWon, lot), streak, 1);
            }
        }
        return new(rank, wins, defeats, rating);
    }

    /// <summary>As many relics fall as in an ordinary fight.</summary>
    private static FightOutcome Fight(bool hasWon, Random lot)
    {
        return new(GameType.RandomRanked, Result.WinLose, hasWon, default, 18, true, new(God.None, [])
        {
            TrueRelicsDestroyed = hasWon ? Few(1.9) : Few(0.4), FalseRelicsDestroyed = hasWon ? Few(1.9) : Few(1.2),
            OwnTrueRelicsLost = hasWon ? Few(0.4) : Few(1.9), OwnFalseRelicsLost = hasWon ? Few(1.2) : Few(1.9),
        });

        int Few(double average) => (int)(average + lot.NextDouble());
    }

    /// <summary>The same in every run of the program.</summary>
    private static int HashOf(uint season, int resident) => unchecked((int)(season * 7919 + (uint)resident * 104729));
}
