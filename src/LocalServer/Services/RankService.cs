using System.Globalization;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>How a player fares in ranked fights.</summary>
public sealed record RankedForm : IKept
{
    public static string Kind => "RankedForm";

    public int Wins { get; set; }

    /// <summary>In a row, like the wins.</summary>
    public int Defeats { get; set; }
}

/// <summary>
/// Ranks from 1 to 30, and wins in a row. A rank once reached isn't lost, and a fight brings one at most; to a newcomer two, for whom the
/// other ways to play open within his first evening.
/// </summary>
public sealed class RankService(Realm realm) : IGameService
{
    public const int LAST_RANK = 30;

    /// <summary>From here on clients let the player into draft and dungeons.</summary>
    public const int ALL_MODES = 6;

    private const int VICTORY = 20, TRUE_RELIC = 3, FALSE_RELIC = 2, NEW_RANK = 10, STREAK = 3, LONGEST_STREAK = 5;

    // From here on lost relics cost points, from the next a defeat gives none, and from the last it takes some.
    private const int RELICS_COUNT = 10, DEFEATS_COUNT = 20, DEFEAT = 5, LATE_DEFEAT = -10;

    // Who is more ranks than that below his last season's best gets there faster.
    private const int CATCHING_UP = 3;

    // From here on there is one rank a fight.
    private const int SETTLED = 5;
    private const float FASTER = 1.5f;

    // The points between two ranks, and up to which rank they hold.
    private static readonly (int Last, int Size)[] s_sizes = [(5, 20), (9, 50), (14, 80), (19, 110), (24, 140), (LAST_RANK, 170)];

    public static bool IsRanked(GameType type) => type is GameType.RandomRanked or GameType.RandomRankedVsHiddenAi;

    public void Register(GameHandlers handlers) => handlers.Command("player/seasonRank", (client, args) =>
    {
        int level = int.Parse(args[0], CultureInfo.InvariantCulture);
        if (level is < 1 or > LAST_RANK)
            throw new ArgumentException($"Ranks go from 1 to {LAST_RANK}.");
        var state = realm.Accounts.Find(client.Account);
        var previous = state.SeasonRank.Clone();
        Place(state.SeasonRank, level, Floor(level));
        // Nobody has a rating below the last rank.
        if (level == LAST_RANK && args.Length > 1)
            realm.Store.Keep(client.Account, realm.Store.Recall<LadderLog>(client.Account) with { Season = realm.Seasons.Current, Rating = int.Parse(args[1], NumberStyles.None, CultureInfo.InvariantCulture) });
        realm.Accounts.Save(client.Account, state);
        state.SeasonRank.Rank = realm.Ladder.PlaceOf(client.Account);
        client.Send(new PlayerSeasonalRankUpdateEvent { PreviousRank = previous, NewRank = state.SeasonRank, Modifications = new() { Ratio = 1 } });
        return $"Rank {level}";
    });

    public IEnumerable<(ResultHandlerType Announced, IMessage Message)> Finish(Client client, FightOutcome outcome)
    {
        if (!IsRanked(outcome.Type))
            yield break;
        var form = realm.Store.Recall<RankedForm>(client.Account);
        var streak = new WinningStreakUpdateEvent { OldStreak = form.Wins, NewStreak = outcome.HasWon ? form.Wins + 1 : 0 };
        (form.Wins, form.Defeats) = (streak.NewStreak, outcome.HasWon ? 0 : form.Defeats + 1);
        realm.Store.Keep(client.Account, form);

        var state = realm.Accounts.Find(client.Account);
        bool isBehind = state.SeasonRank.Level < realm.Store.Recall<SeasonLog>(client.Account).LastBest - CATCHING_UP;
        var news = Book(state.SeasonRank, outcome, form.Wins, isBehind ? FASTER : 1);
        realm.Accounts.Save(client.Account, state);
        realm.Ladder.Book(client.Account, outcome);
        state.SeasonRank.Rank = realm.Ladder.PlaceOf(client.Account);
        realm.Accounts.Save(client.Account, state);
        yield return (ResultHandlerType.Rank, news);
        yield return (ResultHandlerType.WinningStreak, streak);
    }

    /// <summary>Where a player stands when a season begins.</summary>
    public static PlayerRankInfo Begin(int level)
    {
        var rank = new PlayerRankInfo();
        Place(rank, level, Floor(level));
        return rank;
    }

    /// <summary>An account may have been kept when the ranks had other sizes: it stays as far between the two as it was.</summary>
    internal static void Renew(PlayerRankInfo rank)
    {
        int floor = Floor(rank.Level), size = Floor(rank.Level + 1) - floor, before = rank.CeilXPForLevel - rank.FloorXpForLevel;
        if (before > 0 && (rank.FloorXpForLevel != floor || before != size))
            Place(rank, rank.Level, floor + (rank.Xp - rank.FloorXpForLevel) * size / before);
    }

    /// <summary>The points at which a rank begins.</summary>
    private static int Floor(int level)
    {
        int points = 0;
        for (int rank = 1; rank < level; rank++)
            points += Array.Find(s_sizes, s => rank <= s.Last).Size;
        return points;
    }

    private static void Place(PlayerRankInfo rank, int level, int points)
    {
        (rank.Level, rank.BestLevel) = (level, Math.Max(rank.BestLevel, level));
        (rank.FloorXpForLevel, rank.CeilXPForLevel) = (Floor(level), Floor(level + 1));
        // On the last one they go on growing: clients tell of a rank only when its points change.
        rank.Xp = Math.Clamp(points, rank.FloorXpForLevel, level == LAST_RANK ? int.MaxValue : rank.CeilXPForLevel - 1);
    }

    internal static PlayerSeasonalRankUpdateEvent Book(PlayerRankInfo rank, FightOutcome outcome, int wins, float ratio)
    {
        var deeds = outcome.Deeds;
        var previous = rank.Clone();
        var points = new XpModification
        {
            Ratio = ratio, OvrinDestroyed = deeds.TrueRelicsDestroyed, FakeOvrinDestroyed = deeds.FalseRelicsDestroyed,
            OwnOvrinDestroyed = deeds.OwnTrueRelicsLost + deeds.OwnFalseRelicsLost,
        };
        int defeat = rank.Level < RELICS_COUNT ? DEFEAT : rank.Level < DEFEATS_COUNT ? 0 : LATE_DEFEAT;
        // A draw takes nothing, and who runs away early gets nothing.
        points.MatchResultXp = outcome.HasWon ? VICTORY : outcome.Result == Result.Draw ? Math.Max(defeat, 0)
            : outcome.IsAbandoned ? Math.Min(defeat, 0) : defeat;
        if (!outcome.IsAbandoned)
        {
            points.OvrinDestroyedXp = TRUE_RELIC * points.OvrinDestroyed;
            points.FakeOvrinDestroyedXp = FALSE_RELIC * points.FakeOvrinDestroyed;
        }
        points.OwnOvrinDestroyedXp = rank.Level >= RELICS_COUNT ? -points.OwnOvrinDestroyed : 0;
        points.WinningStreak = STREAK * Math.Clamp(wins - 1, 0, LONGEST_STREAK);

        int sum = rank.Xp + Scale(points.MatchResultXp) + Scale(points.OvrinDestroyedXp) + Scale(points.FakeOvrinDestroyedXp) + Scale(points.OwnOvrinDestroyedXp) + points.WinningStreak;
        int level = rank.Level, highest = Math.Min(LAST_RANK, rank.Level < SETTLED ? rank.Level + 2 : rank.Level + 1);
        Rise();
        bool isBest = level > rank.Level && level > rank.BestLevel;
        points.NewRankBonusXp = isBest ? NEW_RANK : 0;
        sum += Scale(points.NewRankBonusXp);
        Rise(); // else the bar would be full, and nothing come of it
        Place(rank, level, sum);
        return new() { PreviousRank = previous, NewRank = rank, Modifications = points, NewBestRank = isBest };

        void Rise()
        {
            while (level < highest && sum >= Floor(level + 1))
                level++;
        }

        // As the client reckons.
        int Scale(int value) => (int)(value * ratio);
    }
}
