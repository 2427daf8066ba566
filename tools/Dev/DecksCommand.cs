/*
 * Plays many fights between two computer players and prints how often the first player, each god,
 * each deck and each card wins. Run chooses or makes two decks for each fight, and Play carries
 * the fight through and returns a Fought with its counts. Fights run in parallel and share the
 * cards and the catalogue, while throws, room and counts belong to one fight. Once all are done,
 * Run adds up the counts and prints them through Rank and Say.
 */
using System.Globalization;
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.Dev;

/// <summary>Lets computer players fight with many decks, and tells what gods, decks and cards are worth.</summary>
internal sealed class DecksCommand : ICommand
{
    /// <summary>
    /// With no time to think, a whole fight can be played in a single update of its room.
    /// </summary>
    private static readonly FightOptions s_options = new() { ThinkingTime = TimeSpan.Zero };

    public string Name => "decks";

    public string Summary => "counts who wins with random legal decks: decks [FIGHTS, 6000 unless told] [--own 22, of 45 cards the god's own] [--written, the further decks of the gods] [--starter, those that come with them] [--god Grubble, who is in every fight] [--cards, tells of each] [--content FOLDER]";

    /// <summary>
    /// Winner is the index of the side in Decks and Gods, or -1 for a draw, and DrawnByWinner is
    /// then empty. Drawn and Played count the copies of both sides together.
    /// </summary>
    private sealed record Fought(string[] Decks, God[] Gods, int Winner, int Turns, Dictionary<CardDataId, int> Drawn, Dictionary<CardDataId, int> Played, Dictionary<CardDataId, int> DrawnByWinner, LateTurns Late);

    private sealed record NamedDeck(string Name, God God, IReadOnlyList<TradingCardId> Cards);

    public int Run(string[] arguments)
    {
        int count = arguments.Count(6000);
        int own = arguments.Number("--own") ?? 22;
        string content = arguments.Option("--content") ?? "content";
        var problems = new List<string>();
        var set = CardSet.Read(content, problems);
        problems.ForEach(Console.WriteLine);
        var cards = new FightCards(set.Records, set.Rules);
        var catalogue = new CardCatalogue(set.Records);
        var gods = cards.PresetDecks.Select(d => d.God).Distinct().ToList();
        // These are presets that can't be selected, aren't a boss's deck and belong to a god who
        // also has one of the preset decks. Sorting them by name makes a throw pick the same deck
        // in each run.
        var written = set.Records.DeckPresets.Values.Where(d => !d.Selectable && gods.Contains(d.God) && !DungeonRoom.IsBossDeck(d)).OrderBy(d => d.Name, StringComparer.Ordinal)
            .Select(d => new NamedDeck(d.Name ?? "", d.God, d.TradingCardIds)).ToList();
        if (arguments.Contains("--starter"))
            written = [.. cards.PresetDecks.Select(d => new NamedDeck(d.Name ?? "", d.God, d.TradingCardIds))];
        bool isWritten = arguments.Contains("--written") || arguments.Contains("--starter");
        God? always = arguments.Option("--god") is { } name ? Enum.Parse<God>(Arguments.Known("god", name, [.. gods.Select(static g => $"{g}")])) : null;
        LogOutput.Writer = TextWriter.Null;
        // The result comes in no fixed order, so what follows may only count, sum or sort it.
        var fights = Enumerable.Range(1, count).AsParallel().Select(i =>
        {
            // The number of the fight is its seed, so its decks and its course don't depend on the
            // thread that plays it.
            var throws = new FightThrows((ulong)i);
            // With --god, side 0 gets that god in fight 2 and side 1 in fight 3, while the other
            // side draws from the remaining gods. Without it both sides may get the same god.
            // ToArray settles side 0 first, which keeps the throws in order.
            var decks = Enumerable.Range(0, 2).Select(side =>
            {
                // He begins by turns, and never meets himself.
                var some = always == null ? gods : gods.FindAll(g => g == always == (side == i % 2));
                return isWritten ? throws.OneOf(written.FindAll(d => some.Contains(d.God))) : MakeDeck(catalogue, throws.OneOf(some), own, throws);
            }).ToArray();
            return Play(cards, decks, throws);
        }).ToList();

        var decided = fights.Where(f => f.Winner >= 0).ToList();
        var turns = fights.Select(f => f.Turns).Order().ToList();
        // The turns are sorted, so of 6000 fights the median is at index 3000, and index 5400 is
        // the length within which nine of ten end. Draws don't count for the first player's share.
        Say($"{count} fights, {count - decided.Count} draws. The first player wins {Share(decided.Count(f => f.Winner == 0), decided.Count):0.0} of 100. Turns of each: median {turns[count / 2]}, 9 of 10 end by {turns[count * 9 / 10]}.");
        // A double, so that the divisions below keep their fractions.
        double late = fights.Sum(f => f.Late.All);
        Say($"Of 100 turns after the eighth {100 * fights.Sum(f => f.Late.Wasted) / late:0.0} end with 6 points or more and a use for them or hardly a card: {100 * fights.Sum(f => f.Late.Idle) / late:0.0} with a card to play, {100 * fights.Sum(f => f.Late.Starved) / late:0.0} with one card at most.");
        Rank(decided, f => f.Gods.Select(g => $"{g}").ToArray());
        if (arguments.Contains("--written"))
            Rank(decided, f => f.Decks);
        var names = CardTexts.Read(content);
        var drawn = Sum(fights.Select(f => f.Drawn));
        var played = Sum(fights.Select(f => f.Played));
        var won = Sum(decided.Select(f => f.DrawnByWinner));
        // Leaves out drawn cards that are neither dropable nor have an exclusivity.
        foreach (var (card, copies) in drawn.OrderBy(d => d.Key.Value).Where(d => set.Records.Cards[d.Key].IsDropable || set.Records.Cards[d.Key].Exclusivity != default))
        {
            // Both counts are of single copies: 30 played out of 120 drawn gives 25.
            double share = Share(played.GetValueOrDefault(card), copies);
            // Without --cards only the striking ones are told: those played in fewer than 10 of
            // 100 draws, or in nearly all. The winning share also divides by copies from drawn
            // fights, which have no winner.
            if (arguments.Contains("--cards") || share is < 10 or > 99.5)
                Say($"  {card.Value} {names[$"CARD_NAME_{card}"],-24} played {share,5:0.0} of 100 drawn, wins {Share(won.GetValueOrDefault(card), copies),5:0.0}");
        }
        return 0;
    }

    private static void Rank(List<Fought> fights, Func<Fought, string[]> sides)
    {
        // Each fight gives two entries, and the place of a name in the array is its side, to be
        // compared with Winner. If both sides bear the same name, it gets one win and one loss.
        var results = fights.SelectMany(f => sides(f).Select((name, i) => (Name: name, HasWon: f.Winner == i))).GroupBy(r => r.Name);
        foreach (var side in results.Select(r => (Name: r.Key, Wins: 100 * r.Average(x => x.HasWon ? 1.0 : 0), Count: r.Count())).OrderByDescending(r => r.Wins))
            Say($"  {side.Name,-28} {side.Wins,5:0.0} of 100 ({side.Count})");
    }

    private static Fought Play(FightCards cards, NamedDeck[] decks, FightThrows throws)
    {
        var entrants = decks.Select(d => new FightEntrant(null, new(), d.God, "", d.Cards)).ToList();
        // PlayersInOrder keeps decks[0] as player 0, on which the winner's number and the drawn
        // sets rely.
        var room = new FightRoom(s_options with { PlayersInOrder = true }, GameType.IaVsIa, cards, throws, entrants, static () => TimeSpan.Zero, static (_, _) => { });
        // One set for each player. A card stays in hand over many batches, but its number and kind
        // enter the set once.
        var drawn = new[] { new HashSet<(int, CardDataId)>(), new HashSet<(int, CardDataId)>() };
        var played = new HashSet<(int, CardDataId)>();
        var late = new LateTurns();
        // Hooked up before Start, so that the first batches are seen as well.
        room.Happened += batch =>
        {
            if (batch.Any(e => e.EventType == EventType.TurnEnded))
            {
                late.Look(room.Fight, room.Fight.Current);
                late.End(room.Fight.Current, room.Fight.End?.Winner == room.Fight.Current);
            }
            foreach (var player in room.Fight.Players)
                drawn[player.Number].UnionWith(player.Hand.Select(c => (c.Number, c.Data.Id)));
            // The event names a printing, which is led back to its kind; the number keeps copies
            // of the same kind apart.
            foreach (var e in batch.Where(e => e.EventType == EventType.CardToBePlayed))
                played.Add((e.Int3 ?? 0, cards.DataOf((TradingCardId)(e.Uint1 ?? 0))!.Id));
        };
        room.Start();
        // This one update has to bring the fight to its end, as the next line takes End for
        // granted.
        room.Update();
        int winner = room.Fight.End!.Winner?.Number ?? -1;
        return new([.. decks.Select(d => d.Name)], [.. decks.Select(d => d.God)], winner, room.Fight.Players.Max(p => p.Turn),
            CountKinds(drawn[0].Concat(drawn[1])), CountKinds(played), winner < 0 ? [] : CountKinds(drawn[winner]), late);
    }

    /// <summary>Three copies of each card, as far as the rules of decks allow them.</summary>
    private static NamedDeck MakeDeck(CardCatalogue cards, God god, int own, FightThrows throws)
    {
        var deck = Deck.Preset(cards, Guid.Empty, god, "", []);
        int size = cards.Configuration.MaxCardPerDeck;
        // Three passes: the god's cards up to own, neutral ones up to the full size, then the
        // god's again if the neutral ones didn't suffice. With own 22 and a size of 45 that is 22
        // of the god and up to 23 neutral.
        foreach (var (from, until) in new[] { (god, own), (God.None, size), (god, size) })
        {
            // Sorted before the shuffle, so that the same seed gives the same deck whatever order
            // the catalogue has.
            var kinds = cards.Cards.Where(c => c.ExtensionId == 1 && c.IsDropable && !c.IsToken && c.Exclusivity == ExclusivityType.None && c.GodType == from)
                .Select(c => cards.GetMainTradingCard(c.Id)!.Id).OrderBy(c => c.Value).ToList();
            throws.Shuffle(kinds);
            // Copies of a kind follow one another: with 22 places and three copies allowed, seven
            // kinds fill 21 and the eighth gets one copy. The validator refuses what goes beyond
            // the rules, also in the third pass, which meets the god's cards again.
            foreach (var card in kinds.SelectMany(k => Enumerable.Repeat(k, 3)))
            {
                if (deck.CardGuids.Count < until && DeckValidator.CanAddCard(card, deck) == CardValidity.Valid)
                    deck.addCard(card);
            }
        }
        return new("", god, deck.CardGuids);
    }

    /// <summary>
    /// The pairs are distinct by card number, so two copies of a kind count as 2.
    /// </summary>
    private static Dictionary<CardDataId, int> CountKinds(IEnumerable<(int Number, CardDataId Card)> cards) => cards.CountBy(c => c.Card).ToDictionary();

    private static Dictionary<CardDataId, int> Sum(IEnumerable<Dictionary<CardDataId, int>> counts)
        => counts.SelectMany(c => c).GroupBy(c => c.Key, c => c.Value).ToDictionary(g => g.Key, g => g.Sum());

    /// <summary>
    /// A whole of 0 is divided as 1, which gives 0 instead of NaN for a card or side that never
    /// occurred.
    /// </summary>
    private static double Share(int part, int whole) => 100.0 * part / Math.Max(whole, 1);

    /// <summary>
    /// Takes the text unformatted, so that numbers get a decimal point whatever the culture of the
    /// machine.
    /// </summary>
    private static void Say(FormattableString text) => Console.WriteLine(text.ToString(CultureInfo.InvariantCulture));
}
