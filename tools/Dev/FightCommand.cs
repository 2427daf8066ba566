/*
 * Plays a whole fight between two computer players and prints it. Run reads the cards,
 * MakeEntrants draws two decks and puts the wanted cards into the first, and Tell hooks the
 * writers to the room before starting it. Chance comes from one FightThrows made from --seed,
 * which the drawing of decks and the room share.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Fights;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.Dev;

/// <summary>Lets two computer players fight and tells of it, so that who writes a card sees what it does.</summary>
internal sealed class FightCommand : ICommand
{
    public string Name => "fight";
    public string Summary => "tells a fight in words: fight [--seed 7] [--rows 5] [--hands, with what each holds and sees in his turns] [--cards 12,34] [--content FOLDER]";

    public int Run(string[] arguments)
    {
        int seed = arguments.Number("--seed", 0) ?? 7, rows = arguments.Number("--rows", 1, 5) ?? 5;
        var problems = new List<string>();
        string content = arguments.Option("--content") ?? "content";
        var authored = CardSet.Read(content, problems);
        problems.ForEach(Console.WriteLine);
        var read = authored.Records;
        var set = new FightCards(read, authored.Rules);
        // The decks are drawn from this before the room gets it, so a draw added or moved in
        // MakeEntrants changes the whole fight that a seed stands for.
        var throws = new FightThrows((ulong)seed);
        if (MakeEntrants(set, read, arguments.Option("--cards"), throws) is not { } entrants)
        {
            Console.WriteLine("There is no deck to fight with.");
            return 1;
        }
        var names = CardTexts.Read(content);
        var room = new FightRoom(new() { Rows = rows, ThinkingTime = TimeSpan.Zero }, GameType.IaVsIa, set, throws, entrants, () => TimeSpan.Zero, (_, _) => { });
        // Who begins is drawn by lot.
        foreach (var seat in room.Seats)
            Console.WriteLine($"{FightStory.NameOf(seat.Player)} plays {seat.Entrant.God}{(ReferenceEquals(seat.Entrant, entrants[0]) && arguments.Option("--cards") is { } cards ? $", with three copies of {cards}" : "")}.");
        Tell(room, printing => names.GetValueOrDefault($"CARD_NAME_{set.DataOf(printing)?.Id}", $"card {printing}"), arguments.Contains("--hands"));
        return 0;
    }

    /// <summary>Two preset decks; the cards that were asked for take the place of others in the first.</summary>
    internal static List<FightEntrant>? MakeEntrants(FightCards set, GameRecords records, string? wanted, FightThrows throws)
    {
        var decks = set.PresetDecks.Select(d => (d.God, Cards: d.TradingCardIds)).ToList();
        if (decks.Count == 0)
        {
            // Sorted by id, so that a seed draws the same cards whatever order the dictionary
            // gives them in.
            var all = records.TradingCards.Values
                .Where(c => c.IsMain && set.DataOf(c.DataId) is SummonCardData or SpellCardData { CostAP: > 0 }).Select(c => c.Id)
                .OrderBy(c => c.Value).ToList();
            if (all.Count == 0)
                return null;
            // Forty-five draws, with repeats, make the only deck in the list, so both players get
            // it.
            decks.Add((God.None, [.. Enumerable.Range(0, 45).Select(_ => throws.OneOf(all))]));
        }
        var first = throws.OneOf(decks);
        var second = throws.OneOf(decks);
        // A copy, since the second draw may have hit the same deck, which must not get the wanted
        // cards as well.
        var cards = first.Cards.ToList();
        int place = 0;
        foreach (string number in wanted?.Split(',') ?? [])
        {
            if (!uint.TryParse(number, out uint id) || set.PrintingOf(id) is not { Value: > 0 } printing)
                throw new UsageException($"There is no card {number}; ./dev cards lists them all.");
            // Three places for each number: "12,34" puts 12 in places 0 to 2 and 34 in places 3 to
            // 5. Copies beyond the end of the deck are left out silently, though their numbers are
            // still checked above.
            for (int copy = 0; copy < 3 && place < cards.Count; copy++)
                cards[place++] = printing;
        }
        // The changed deck must stay at index 0: Run finds its seat by reference to that entrant,
        // because the seats are drawn by lot.
        return [new(null, new(), first.God, "", cards), new(null, new(), second.God, "", second.Cards)];
    }

    private static void Tell(FightRoom room, Func<TradingCardId, string> cardName, bool withHands)
    {
        var story = new FightStory(room.Fight, cardName, Console.Out);
        var sight = new FightSight(room.Fight, cardName, Console.Out);
        // Hooked up before Start, so that the first batch is heard, too. The story comes first,
        // then the sight of the player whose turn has just begun.
        room.Happened += batch =>
        {
            story.Tell(batch);
            if (withHands && room.Fight.End == null && batch.Any(static e => e.EventType == EventType.TurnStartedReady))
                sight.Tell(room.Fight.Current);
        };
        room.Start();
        room.Update();
        // Relies on the one Update above having played the fight to its end.
        var end = room.Fight.End!;
        Console.WriteLine(end.Winner == null ? $"\nNobody wins: {end.Reason}." : $"\n{FightStory.NameOf(end.Winner)} wins: {end.Reason}.");
    }
}
