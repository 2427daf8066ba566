/*
 * Turns a fight's outcome into statistics and rewards. Finish counts the fight for the god played,
 * then, for a win outside friendly games, gives the god that the game type unlocks, if there is
 * one, and the daily reward. Statistics and daily wins are loaded, changed and saved again within
 * each call; the class itself keeps no state between fights.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.TutorialPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Versions;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>The wins of a day.</summary>
public sealed record DailyWins : IKept
{
    public static string Kind => "DailyWins";

    public DateTime Day { get; init; }
    public int Count { get; set; }
}

/// <summary>Counts fights by god, rewards the first wins of each day and gives the god of a fight that unlocks one.</summary>
public sealed class VictoryService(Realm realm) : IGameService
{
    // The first wins of a day bring so many Zubels.
    private static readonly int[] s_zubels = [15, 15, 30];

    public void Register(GameHandlers handlers)
    {
    }

    public void Load(Client client) => client.Send(realm.Store.Load<PlayerGodStatisticsLoadedEvent>(client.Account));

    /// <summary>
    /// Runs lazily: nothing is counted or given until the caller enumerates, and enumerating twice
    /// would count the fight twice.
    /// </summary>
    public IEnumerable<(ResultHandlerType Announced, IMessage Message)> Finish(Client client, FightOutcome outcome)
    {
        if (outcome.IsLesson)
            yield break;
        yield return (ResultHandlerType.GodStat, new PlayerGodStatisticsUpdateEvent { GodStat = Count(client, outcome) });
        if (!outcome.HasWon || outcome.Type == GameType.Friendly)
            yield break;
        if (Array.Find(Enum.GetValues<God>(), g => outcome.Type.IsDeckUnlock() && g.UnlockGameType() == outcome.Type) is var god and not God.None)
            realm.Purse.Give(client, new() { GodUnlocked = { (int)god } });
        yield return (ResultHandlerType.Winning, Reward(client));
    }

    private PlayerGodStatistics Count(Client client, FightOutcome outcome)
    {
        var all = realm.Store.Load<PlayerGodStatisticsLoadedEvent>(client.Account);
        int god = (int)outcome.Deeds.God;
        var own = all.AllGodStats.FirstOrDefault(s => s.God == god);
        // The new entry goes into the list and into own at once, so the counts below end up in
        // what is saved.
        if (own == null)
            all.AllGodStats.Add(own = new() { God = god });
        own.GamesCount++;
        own.Victories += outcome.HasWon ? 1 : 0;
        // Equality sends the message just on the win that brings the sum over all gods to the
        // limit, not on later ones.
        if (outcome.HasWon && all.AllGodStats.Sum(static g => g.Victories) == AccountService.WINS_TO_KEEP)
            client.Send(new TutorialBlockEvent { Block = { realm.Accounts.Find(client.Account).TutorialBlocks } });
        realm.Store.Save(client.Account, all);
        return own;
    }

    private WinningUpdateEvent Reward(Client client)
    {
        var wins = realm.Store.Recall<DailyWins>(client.Account);
        if (wins.Day != realm.Now.Date)
            wins = new() { Day = realm.Now.Date };
        // The wins already counted today pick the entry: 0 and 1 give 15, 2 gives 30, and from 3
        // on it is null and nothing is given.
        int? zubels = wins.Count < s_zubels.Length ? s_zubels[wins.Count] : null;
        wins.Count++;
        realm.Store.Keep(client.Account, wins);
        if (zubels != null)
            realm.Purse.Give(client, new() { Zubels = zubels }, isShown: true);
        // Count goes on past the table, but the client is told at most 3 of 3.
        return new() { DailyWins = Math.Min(wins.Count, s_zubels.Length), MaxDailyWinsCount = s_zubels.Length, Zubels = zubels };
    }
}
