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
    public string Summary => "counts who wins against the rivals of all ranks: ranks [FIGHTS each, 200 unless told] [--rank 15, of this row only] [--slips 30] [--rests 40, both of the rival, instead of his own] [--content FOLDER]";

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
        Console.WriteLine($"rank   {string.Join("  ", RoomTrial.Players.Select(p => $"{p.Name,8}"))}   turns  next rival   he rests  and has played nothing");
        foreach (var (rank, better) in s_ranks.Where(r => arguments.Number("--rank") is not { } wanted || wanted == r.Rank))
        {
            SetRank(server, account, rank);
            var results = RoomTrial.Players.Select(p => Enumerable.Range(1, fights).Select(seed =>
            {
                var preset = cards.PresetDecks[seed % cards.PresetDecks.Count];
                var deck = Improve(cards, preset, better);
                var player = new FightEntrant(null, new(), preset.God, "", deck) { Skill = new(p.Slips, 0, TimeSpan.Zero) };
                var rival = residents.Find(account, seed * 37 % Residents.COUNT, deck, GameType.RandomRanked)!;
                return (Seed: seed, Player: player, Rival: Change(rival));
            }).ToList().AsParallel().Select(f => RoomTrial.Play(cards, GameType.RandomRanked, f.Seed, f.Player, f.Rival)).ToList()).ToList();

            // A rival of the next row in the player's place; and how the turns of this one end.
            RestingTurns[] turns = new RestingTurns[fights];
            int next = Enumerable.Range(1, fights).Select(seed =>
            {
                var deck = Improve(cards, cards.PresetDecks[seed % cards.PresetDecks.Count], better);
                return (Seed: seed, Player: residents.Find(account, seed % Residents.COUNT, deck, GameType.RandomRanked, isHarder: true)!,
                    Rival: Change(residents.Find(account, seed * 37 % Residents.COUNT, deck, GameType.RandomRanked)!));
            }).ToList().AsParallel().Count(f => RoomTrial.Play(cards, GameType.RandomRanked, f.Seed, f.Player, f.Rival, room => turns[f.Seed - 1] = new(room, f.Rival)).HasWon);
            double all = turns.Sum(static t => t.All) / 100.0;
            Console.WriteLine($"{rank,4}   {string.Join("  ", results.Select(r => $"{r.Count(f => f.HasWon) * 100.0 / fights,6:0} %"))}   {results.Average(r => r.Average(f => f.Turns)),5:0.0}"
                + $"  {next * 100.0 / fights,8:0} %   {turns.Sum(static t => t.Rested) / all,6:0} %  {turns.Sum(static t => t.Idle) / all,6:0.0} %");
        }
        return 0;

        FightEntrant Change(FightEntrant rival)
            => rival with { Skill = rival.Skill! with { Slips = arguments.Number("--slips") ?? rival.Skill.Slips, Rests = arguments.Number("--rests") ?? rival.Skill.Rests } };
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
