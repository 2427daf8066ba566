/*
 * Plays many computer fights against each row of rivals and prints a line for each row: the wins
 * of each kind of player in percent, the average turns, and how often the rival ended a turn with
 * something left to play. Run sets up the cards, a server in this process and one guest account.
 * For each row SetRank stores the rank in that account, which is then handed to Residents to find
 * the rivals. RoomTrial.Play runs the fights in parallel, with a RestingTurns watching each room.
 */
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

    // The rival of the next row, in the player's place.
    private const string NEXT = "next";

    public string Name => "ranks";
    public string Summary => "counts who wins against the rivals of all ranks, and how often these rest: ranks [FIGHTS each, 200 unless told] [--rank 15, of this row only] [--player casual, or next, the rival of the next row] [--slips 30] [--rests 40, both of the rival, instead of his own] [--content FOLDER]";

    public int Run(string[] arguments)
    {
        int fights = arguments.Count(200);
        // Only the last rank of a row is accepted, so 15 is fine and 12 is not.
        if (arguments.Number("--rank") is { } row && !Array.Exists(s_ranks, r => r.Rank == row))
            throw new UsageException($"No row ends with the rank {row}; there is {string.Join(", ", s_ranks.Select(static r => r.Rank))}.");
        string? only = arguments.Option("--player") is { } name ? Arguments.Known("player", name, [.. RoomTrial.Players.Select(static p => p.Name), NEXT]) : null;
        var problems = new List<string>();
        var set = CardSet.Read(arguments.Option("--content") ?? "content", problems);
        problems.ForEach(Console.WriteLine);
        var cards = new FightCards(set.Records, set.Rules);
        LogOutput.Writer = TextWriter.Null;
        // This seed is fixed, and the fights use 1 to their number, so that the figures of two
        // runs can be compared.
        using var server = new ServerHost(new() { Cards = cards, Seed = 1 });
        var account = server.Accounts.CreateGuest("en", "Ann").Account;
        var residents = new Residents(server.Realm);
        var players = RoomTrial.Players.Append((Name: NEXT, Slips: 0)).Where(p => only == null || only == p.Name).ToList();
        Console.WriteLine($"rank   {string.Join("  ", players.Select(p => $"{p.Name,8}"))}   turns   of his own: kept a creature   played nothing");
        foreach (var (rank, better) in s_ranks.Where(r => arguments.Number("--rank") is not { } wanted || wanted == r.Rank))
        {
            // Has to come before the rivals are looked up, since they are found for the account as
            // it is stored.
            SetRank(server, account, rank);
            // The inner ToList makes all entrants one after another before AsParallel begins, so
            // the server and its residents aren't asked by several threads at once. The outer one
            // finishes the row before the next rank is stored.
            var results = players.Select(p => Enumerable.Range(1, fights).Select(seed =>
            {
                // The seeds go through the preset decks by turns, and the same improved deck is
                // handed over for both sides.
                var preset = cards.PresetDecks[seed % cards.PresetDecks.Count];
                var deck = Improve(cards, preset, better);
                var player = p.Name == NEXT ? residents.Find(account, seed % Residents.COUNT, deck, GameType.RandomRanked, isHarder: true)!
                    : new FightEntrant(null, new(), preset.God, "", deck) { Skill = new(p.Slips, 0, TimeSpan.Zero) };
                return (Seed: seed, Player: player, Rival: Change(residents.Find(account, seed * 37 % Residents.COUNT, deck, GameType.RandomRanked)!));
            }).ToList().AsParallel().Select(f =>
            {
                // Filled by the callback, which gets the room of this fight. It watches f.Rival,
                // the entrant already changed by the options, as that is the one who sits in the
                // room.
                RestingTurns? rests = null;
                var (hasWon, turns) = RoomTrial.Play(cards, GameType.RandomRanked, f.Seed, f.Player, f.Rival, room => rests = new(room, f.Rival));
                return (HasWon: hasWon, Turns: turns, Rests: rests!);
            }).ToList()).ToList();
            var all = results.SelectMany(static r => r).ToList();
            // A hundredth of the rival's turns, so dividing by it gives percent: of 400 turns own
            // is 4, and 100 rested ones make 25 %.
            double own = all.Sum(static f => f.Rests.All) / 100.0;
            Console.WriteLine($"{rank,4}   {string.Join("  ", results.Select(r => $"{r.Count(f => f.HasWon) * 100.0 / fights,6:0} %"))}   {all.Average(static f => f.Turns),5:0.0}"
                + $"   {all.Sum(static f => f.Rests.Rested) / own,26:0} %   {all.Sum(static f => f.Rests.Idle) / own,12:0.0} %");
        }
        return 0;

        // An option that isn't given leaves the rival's own value.
        FightEntrant Change(FightEntrant rival)
            => rival with { Skill = rival.Skill! with { Slips = arguments.Number("--slips") ?? rival.Skill.Slips, Rests = arguments.Number("--rests") ?? rival.Skill.Rests } };
    }

    /// <summary>
    /// The whole SeasonRank is replaced, not just its level, and saved at once for later lookups.
    /// </summary>
    internal static void SetRank(ServerHost server, Account account, int rank)
    {
        var state = server.Realm.Accounts.Find(account);
        // Without points, since the first fight has no rank to which they would belong.
        state.SeasonRank = new() { Level = rank };
        server.Realm.Accounts.Save(account, state);
    }

    /// <summary>
    /// Takes the row in which the rank lies: 12 belongs to the row that ends with 15 and gives 2,
    /// while 10 still gives 0. A rank above 30 is in no row and throws.
    /// </summary>
    internal static int BetterCardsAt(int rank) => s_ranks.First(r => r.Rank >= rank).Better;

    /// <summary>A deck into which somebody has put the best that he has found.</summary>
    internal static List<TradingCardId> Improve(FightCards cards, DeckPresetData preset, int better)
    {
        // A new list of card data ids, which BetterCards changes in place; the preset, shared by
        // many fights, stays as it was. A card that the set doesn't know fails here.
        List<CardDataId> deck = [.. preset.TradingCardIds.Select(c => cards.DataOf(c)!.Id)];
        BetterCards.Add(cards, deck, preset.God, better);
        return [.. deck.Select(cards.PrintingOf)];
    }
}
