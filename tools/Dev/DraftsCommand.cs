/*
 * Plays drafts between computer players in parallel and prints what their decks are like and how
 * many wins they reach. Run reads the cards, lets DraftTrial play each draft to its end, and draws
 * all its figures from the finished list. The exit code tells only whether all decks are full, not
 * how well they did.
 */
using System.Globalization;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.LocalServer.Fights;

namespace Corvane.ZEP.Dev;

/// <summary>Lets computer players draft, and tells how their decks are and how far they come with them.</summary>
internal sealed class DraftsCommand : ICommand
{
    public string Name => "drafts";

    public string Summary => "plays whole drafts between computer players: drafts [COUNT] [--slips 30, in 100 plays of the player] [--content FOLDER]";

    public int Run(string[] arguments)
    {
        int count = arguments.Count(1000);
        int slips = arguments.Number("--slips") ?? 35;
        var problems = new List<string>();
        var set = CardSet.Read(arguments.Option("--content") ?? "content", problems);
        problems.ForEach(Console.WriteLine);
        var cards = new FightCards(set.Records, set.Rules);
        var gods = DraftTrial.PlayableGods(cards);
        // Gods take turns by the draft's number, so each gets the same count of drafts, give or
        // take one: with 8 gods, drafts 0 and 8 have the same. AsOrdered keeps the list in the
        // order of the numbers.
        var drafts = Enumerable.Range(0, count).AsParallel().AsOrdered().Select(i => DraftTrial.Play(cards, gods[i % gods.Count], slips, i)).ToList();

        int size = set.Records.DeckConfiguration.MaxCardPerDeck;
        Say($"{count} drafts, {drafts.Sum(d => d.Fights.Count)} fights. {drafts.Count(d => d.Deck.Count != size)} decks aren't full; the smallest offer had {drafts.Min(d => d.FewestOffered)} cards.");
        // Each figure is taken for one deck first and then averaged over the decks, so the cost is
        // a mean of means.
        Say($"A deck has {drafts.Average(d => d.Deck.Count(c => cards.DataOf(c) is SummonCardData)):0.0} creatures, {drafts.Average(d => d.Deck.Count(c => cards.DataOf(c)!.GodType == d.God)):0.0} cards of its god, {drafts.Average(d => d.Deck.Distinct().Count()):0.0} kinds, costs of {drafts.Average(d => d.Deck.Average(c => cards.DataOf(c)!.CostAP)):0.00}.");
        Say($"Wins: {drafts.Average(d => d.Wins):0.0}. Tokens: {drafts.Average(d => d.Tokens):0}.");
        // Only numbers of wins that some draft reached get a line.
        foreach (var wins in drafts.GroupBy(d => d.Wins).OrderBy(g => g.Key))
            Say($"  {wins.Key,2} wins: {100.0 * wins.Count() / count,5:0.0} %");
        // A phase is three fights in a row, so phase 2 has the fights 4 to 6 of each draft. Drafts
        // that ended before add none, which is why the count of fights is told along with the
        // share.
        for (int phase = 0; phase < 4; phase++)
        {
            var fights = drafts.SelectMany(d => d.Fights.Skip(phase * 3).Take(3)).ToList();
            if (fights.Count > 0)
                Say($"  phase {phase + 1}: {100.0 * fights.Count(f => f) / fights.Count:0} % of {fights.Count} won");
        }
        foreach (var god in drafts.GroupBy(d => d.God).OrderByDescending(g => g.Average(d => d.Wins)))
            Say($"  {god.Key,-8} {god.Average(d => d.Wins):0.0} wins");
        // One deck of another size than the configuration asks for is enough to return 1.
        return drafts.TrueForAll(d => d.Deck.Count == size) ? 0 : 1;
    }

    private static void Say(FormattableString text) => Console.WriteLine(text.ToString(CultureInfo.InvariantCulture));
}
