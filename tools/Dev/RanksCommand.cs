using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;

namespace Corvane.ZEP.Dev;

/// <summary>Counts how often computer players of three kinds win against the rivals of all ranks.</summary>
internal sealed class RanksCommand : ICommand
{
    // The last of each row of rivals, and how many better cards one has by then.
    private static readonly (int Rank, int Better)[] s_ranks = [(0, 0), (3, 0), (6, 0), (10, 0), (15, 2), (20, 4), (25, 6), (30, 8)];

    public string Name => "ranks";
    public string Summary => "counts who wins against the rivals of all ranks: ranks [FIGHTS each, 200 unless told] [--rank 15, of this row only] [--slips 30, of the rival, instead of his own] [--content FOLDER]";

    public int Run(string[] arguments)
    {
        int fights = arguments.Count(200);
        var problems = new List<string>();
        var set = CardSet.Read(arguments.Option("--content") ?? "content", problems);
        problems.ForEach(Console.WriteLine);
        var cards = new FightCards(set.Records, set.Rules);
        LogOutput.Writer = TextWriter.Null;
        using var server = new ServerHost(new() { Cards = cards, Seed = 1 });
        var account = server.Accounts.CreateGuest("en", "Ann").Account;
        var residents = new Residents(server.Realm);
        Console.WriteLine($"rank   {string.Join("  ", RoomTrial.Players.Select(p => $"{p.Name,8}"))}   turns");
        foreach (var (rank, better) in s_ranks.Where(r => arguments.Number("--rank") is not { } wanted || wanted == r.Rank))
        {
            SetRank(server, account, rank);
            var results = RoomTrial.Players.Select(p => Enumerable.Range(1, fights).Select(seed =>
            {
                var preset = cards.PresetDecks[seed % cards.PresetDecks.Count];
                var deck = Improve(cards, preset, better);
                var player = new FightEntrant(null, new(), preset.God, "", deck) { Skill = new(p.Slips, 0, TimeSpan.Zero) };
                var rival = residents.Find(account, seed * 37 % Residents.COUNT, deck, GameType.RandomRanked)!;
                return (Seed: seed, Player: player, Rival: arguments.Number("--slips") is { } slips ? rival with { Skill = rival.Skill! with { Slips = slips } } : rival);
            }).ToList().AsParallel().Select(f => RoomTrial.Play(cards, GameType.RandomRanked, f.Seed, f.Player, f.Rival)).ToList()).ToList();
            Console.WriteLine($"{rank,4}   {string.Join("  ", results.Select(r => $"{r.Count(f => f.HasWon) * 100.0 / fights,6:0} %"))}   {results.Average(r => r.Average(f => f.Turns)),5:0.0}");
        }
        return 0;
    }

    internal static void SetRank(ServerHost server, Account account, int rank)
    {
        var state = server.Realm.Accounts.Find(account);
        // Without points, since the first fight has no rank to which they would belong.
        state.SeasonRank = new() { Level = rank };
        server.Realm.Accounts.Save(account, state);
    }

    internal static int BetterCardsAt(int rank) => s_ranks.First(r => r.Rank >= rank).Better;

    /// <summary>A deck into which somebody has put the best that he has found.</summary>
    internal static List<TradingCardId> Improve(FightCards cards, DeckPresetData preset, int better)
    {
        List<CardDataId> deck = [.. preset.TradingCardIds.Select(c => cards.DataOf(c)!.Id)];
        BetterCards.Add(cards, deck, preset.God, better);
        return [.. deck.Select(cards.PrintingOf)];
    }
}
