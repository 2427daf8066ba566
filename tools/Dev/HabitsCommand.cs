using System.Globalization;
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;

namespace Corvane.ZEP.Dev;

/// <summary>Lets computer players fight with the written decks and counts what a person would shake his head at.</summary>
internal sealed class HabitsCommand : ICommand
{
    private const int EXAMPLES = 5;

    public string Name => "habits";

    public string Summary => "counts silly plays of the computer: habits [FIGHTS, 1000 unless told] [--starters, only the decks with which players begin] [--slips 50, in 100 plays] [--tell 46, the fight with this seed] [--content FOLDER]";

    public int Run(string[] arguments)
    {
        int count = arguments.Count(1000);
        int slips = arguments.Number("--slips") ?? 0;
        var problems = new List<string>();
        var set = CardSet.Read(arguments.Option("--content") ?? "content", problems);
        problems.ForEach(Console.WriteLine);
        var cards = new FightCards(set.Records, set.Rules);
        var gods = cards.PresetDecks.Select(d => d.God).ToHashSet();
        var decks = set.Records.DeckPresets.Values.Where(d => gods.Contains(d.God) && !DungeonRoom.IsBossDeck(d) && (d.Selectable || !arguments.Contains("--starters")))
            .OrderBy(d => d.Name, StringComparer.Ordinal).ToList();
        LogOutput.Writer = TextWriter.Null;
        var names = CardTexts.Read(arguments.Option("--content") ?? "content");
        if (arguments.Option("--tell") is { } told)
        {
            Watch(cards, decks, ulong.Parse(told, CultureInfo.InvariantCulture), slips, p => names.GetValueOrDefault($"CARD_NAME_{cards.DataOf(p)?.Id}", $"card {p}"));
            return 0;
        }
        var all = Enumerable.Range(1, count).AsParallel().AsOrdered().Select(seed => Watch(cards, decks, (ulong)seed, slips)).ToList();

        int late = all.Sum(h => h.Late.All), wasted = all.Sum(h => h.Late.Wasted), idle = all.Sum(h => h.Late.Idle);
        Say($"{count} fights, {all.Sum(h => h.Turns)} turns, {late} of them after the eighth.");
        Say($"Creatures that died on an area of their own side: {all.Sum(h => h.Played.Count)} as they were played, {all.Sum(h => h.Walked.Count)} as they walked on without a wound.");
        Say($"Strength for a creature that can't strike while another could: {all.Sum(h => h.Wasted.Count)} of {all.Sum(h => h.Gifts)} gifts.");
        Say($"Late turns that ended with {LateTurns.MANY_POINTS} or more points: {100.0 * wasted / late:0.0} of 100; {100.0 * idle / late:0.0} with a card that could be played, {100.0 * (wasted - idle) / late:0.0} with one card at most. In {100.0 * all.Sum(h => h.Late.Won) / late:0.0} the fight was won by it.");
        Say($"In a hundred fights {100.0 * all.Sum(h => h.Strays.Count) / count:0} new creatures went where nothing is left, and {100.0 * all.Sum(h => h.Open.Count) / count:0} times a true relic stood open while somebody new went elsewhere.");
        Show("died as it was played", h => h.Played);
        Show("died as it walked", h => h.Walked);
        Show("can't strike", h => h.Wasted);
        Show("went where nothing is left", h => h.Strays);
        Show("left a relic open", h => h.Open);
        foreach (var card in all.SelectMany(h => h.Late.Kept).CountBy(c => c).OrderByDescending(c => c.Value).Take(3 * EXAMPLES))
            Say($"  kept {card.Value,5} times: {card.Key} {names[$"CARD_NAME_{card.Key}"]}");
        return 0;

        void Show(string what, Func<FightHabits, List<string>> of)
        {
            foreach (string example in all.SelectMany(of).Take(EXAMPLES))
                Say($"  {what}: {example}");
        }
    }

    private static FightHabits Watch(FightCards cards, List<DeckPresetData> decks, ulong seed, int slips, Func<TradingCardId, string>? tell = null)
    {
        var throws = new FightThrows(seed);
        var entrants = Enumerable.Range(0, 2).Select(_ => throws.OneOf(decks))
            .Select(d => new FightEntrant(null, new(), d.God, "", d.TradingCardIds) { Skill = new(slips, 0, TimeSpan.Zero) }).ToList();
        var room = new FightRoom(new() { ThinkingTime = TimeSpan.Zero }, GameType.IaVsIa, cards, throws, entrants, static () => TimeSpan.Zero, static (_, _) => { });
        var habits = new FightHabits(room.Fight, seed);
        room.Happened += habits.Watch;
        if (tell != null)
            room.Happened += new FightStory(room.Fight, tell, Console.Out).Tell;
        room.Start();
        room.Update();
        return habits;
    }

    private static void Say(FormattableString text) => Console.WriteLine(text.ToString(CultureInfo.InvariantCulture));
}
