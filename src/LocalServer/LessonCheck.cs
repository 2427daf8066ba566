/*
 * Checks the text files of the lessons that newcomers play, and reports what is missing, can't be
 * played or can't be won. CheckAll compares the files with the numbers that are played and gives
 * each of those to Check, which reads the lesson and passes it through the Find methods. These
 * yield the beginning of the faulty line, a word in it and the message, and Says uses the first
 * two to find the line's number. Wrong cards come first, and while there are any, the other
 * searches wait.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;

namespace Corvane.ZEP.LocalServer;

/// <summary>Finds what a lesson's text names and isn't there, and what nobody could win. Tests play the lessons themselves.</summary>
/// <param name="given">Cards that others bring into a hand.</param>
internal sealed class LessonCheck(GameRecords records, IReadOnlySet<CardDataId> given, Action<RecordProblem> report)
{
    // As many turns as most fights take.
    private const int LONG = 15;

    /// <summary>
    /// They stand in the messages and are also what Says looks for in the file, so they must stay
    /// as lessons write them.
    /// </summary>
    private const string OWN_DECK = "deck you", RIVAL_DECK = "deck rival";

    public void CheckAll(string folder)
    {
        string[] files = Directory.GetFiles(folder, "*.txt");
        // With LESSONS at 3 the files played are 1.txt, 2.txt and 3.txt, and the names must match
        // exactly.
        string[] played = [.. Enumerable.Range(1, TutorialService.LESSONS).Select(static n => $"{n}.txt")], there = Array.ConvertAll(files, static f => Path.GetFileName(f));
        foreach (string file in files.Where(f => played.Contains(Path.GetFileName(f))))
            Check(file);
        // A folder without any text file reports nothing missing.
        foreach (string missing in files.Length > 0 ? played.Except(there) : [])
            report(new($"lessons/{missing}", "", $"newcomers learn in {played.Length} fights, and this one is missing"));
        foreach (string unplayed in there.Except(played))
            report(new($"lessons/{unplayed}", "", $"nobody plays this lesson; there are {string.Join(", ", played)}"));
    }

    /// <summary>The server goes on without lessons that it can't read, and newcomers then have none.</summary>
    private void Check(string file)
    {
        string shown = $"lessons/{Path.GetFileName(file)}";
        try
        {
            // Read throws a FormatException on what it can't understand; its Data holds the
            // reason, the line and the misspelt word for the report below.
            var lesson = Lesson.Read(file);
            // What is missing makes the rest wrong as well.
            var faults = FindWrongCards(lesson).ToList();
            string[] lines = File.ReadAllLines(file);
            foreach (var (start, word, text) in faults.Count > 0 ? faults : FindLost(lesson))
                report(new(shown, "", text) { Line = LineOf(start, word) });
            // These are only doubts, as the reserve may pay, and are reported as such.
            foreach (var (start, word, text) in faults.Count > 0 ? [] : FindDear(lesson))
                report(new(shown, "", text) { Line = LineOf(start, word), IsDoubt = true });

            int LineOf(string start, string word) => 1 + Math.Max(0, Array.FindIndex(lines, l => Says(l, start, word)));
        }
        catch (FormatException e)
        {
            report(new(shown, "", e.Data[Lesson.REASON] as string ?? "this isn't understood; docs/lessons.md says what a lesson can hold")
            {
                Line = e.Data[Lesson.LINE] as int? ?? 1, Misspelt = e.Data[Lesson.MISSPELT] as string, Known = Lesson.Beginnings,
            });
        }
    }

    /// <summary>
    /// Spaces are evened out first, and what follows a star in a word is ignored: the line "rival
    /// play 12*2" fits the beginning "rival play" and the word "12". An empty beginning fits every
    /// line, an empty word asks for nothing more.
    /// </summary>
    private static bool Says(string line, string start, string word)
    {
        string[] words = line.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
        return string.Join(' ', words).StartsWith(start, StringComparison.Ordinal) && (word.Length == 0 || Array.Exists(words, w => w.Split('*')[0] == word));
    }

    /// <summary>With how the line begins that is wrong, and a word in it.</summary>
    private IEnumerable<(string Start, string Word, string Text)> FindWrongCards(Lesson lesson)
    {
        // Cards without a record are told once each and then left out of the searches below, which
        // would only repeat it.
        var unknown = lesson.Cards.Distinct().Where(c => !records.Cards.ContainsKey(c)).ToList();
        foreach (var card in unknown)
            yield return ("", $"{card}", $"there is no card {card}");
        foreach (var card in lesson.Undealt.Except(unknown).Where(c => !given.Contains(c)))
            yield return ("you play", $"{card}", $"the player never draws the card {card}: his deck, in the line \"{OWN_DECK}\", lacks it");
        foreach (var line in lesson.Lines.Where(static l => l is { IsAdvice: false, Deed: LessonDeed.Play }))
        {
            var card = new CardDataId((uint)line.Number);
            // The first place of the card in the rival's deck, counted from 0, or -1 if it isn't
            // there.
            int at = lesson.RivalDeck.ToList().IndexOf(card);
            if (given.Contains(card) || unknown.Contains(card))
                continue;
            // In an unshuffled deck, the opening hand, the bonus cards and one card a turn have
            // been drawn. With 4, 1 and turn 2 that makes 7, the places 0 to 6, so a card at 7
            // comes too late. In a shuffled deck the place says nothing.
            if (at < 0)
                yield return ("rival play", $"{card}", $"the rival never draws the card {card}: his deck, in the line \"{RIVAL_DECK}\", lacks it");
            else if (!lesson.IsShuffled && at >= lesson.OpeningHand + lesson.BonusCards + line.Turn)
                yield return ("rival play", $"{card}", $"the rival hasn't drawn the card {card} by turn {line.Turn}: put it further to the front in the line \"{RIVAL_DECK}\"");
        }
        foreach (var line in lesson.Lines.Where(l => !unknown.Contains(new((uint)l.Number))))
        {
            // Only plays and prisms can give a text here, so the beginning has to name no other
            // deed.
            if (FindImpossible(lesson, line) is { } text)
                yield return ($"{(line.IsAdvice ? "you" : "rival")} {(line.Deed == LessonDeed.Prism ? "prism" : "play")}", $"{line.Number}", text);
        }
    }

    /// <summary>
    /// Cards that cost more than their turn brings. The reserve may pay for them. What the rival puts on a cell costs him nothing, and a card that nobody can
    /// ever pay is told itself.
    /// </summary>
    private IEnumerable<(string Start, string Word, string Text)> FindDear(Lesson lesson)
        => from line in lesson.Lines
            where line is { Deed: LessonDeed.Play, Column: null }
            let cost = records.Cards.GetValueOrDefault(new((uint)line.Number))?.CostAP
            where cost > line.Turn && cost <= new FightOptions().MaxActionPoints
            select (line.IsAdvice ? "you play" : "rival play", $"{line.Number}", $"the card {line.Number} costs {cost}, and in turn {line.Turn} {(line.IsAdvice ? "the player" : "the rival")} has {line.Turn}, and what is in his reserve");

    /// <summary>Why a card can't be played as its line says; the fight would wait for it for good.</summary>
    private string? FindImpossible(Lesson lesson, LessonLine line)
    {
        var card = records.Cards.GetValueOrDefault(new((uint)line.Number));
        if (line.Deed == LessonDeed.Prism)
            return card is AoeCardData { AoeType: AoeType.Prism } ? null : $"the card {line.Number} is no prism";
        if (line.Deed != LessonDeed.Play || card == null)
            return null;
        // A column means that the card is put on a cell, which only creatures and the AoeCardData
        // kind can be.
        if (line.Column != null && card is not (SummonCardData or AoeCardData))
            return $"the card {line.Number} is no creature, and only they stand on a cell; write \"rival play {line.Number}\"";
        // Only the player's lines that aim at a creature by its turn go on from here, such as "T3"
        // for the one that came in turn 3.
        if (!line.IsAdvice || !line.Place.StartsWith('T'))
            return null;
        int turn = int.Parse(line.Place[1..], System.Globalization.CultureInfo.InvariantCulture);
        // Creatures of both sides that come in that turn.
        var there = lesson.Lines.Where(l => l.Turn == turn && l.Deed == LessonDeed.Play && records.Cards.GetValueOrDefault(new((uint)l.Number)) is SummonCardData).ToList();
        // In turn 3, "T3" fails if only the rival has a creature then, as he moves after the
        // player; in turn 4 the same aim is fine.
        return there.Count == 0 ? $"this is aimed at the creature of turn {turn}, and none comes in that turn"
            : turn == line.Turn && there.TrueForAll(static l => !l.IsAdvice) ? $"this is aimed at the rival's creature of turn {turn}, which comes after the player's turn {turn}" : null;
    }

    /// <summary>What would let a fight end at once, or never.</summary>
    private IEnumerable<(string Start, string Word, string Text)> FindLost(Lesson lesson)
    {
        int rows = new FightOptions().Rows, most = new FightOptions().HandLimit;
        foreach (var (line, relics) in new[] { ("relics you", lesson.OwnRelics), ("relics rival", lesson.RivalRelics) })
        {
            // A side without relics in the lesson is null and passes both tests. The number is
            // tested first, so one side gets one report.
            if (relics != null && relics.Count != rows)
                yield return (line, "", $"there are {relics.Count} relics, and the board has {rows} rows");
            else if (relics?.All(static r => r == OvrinType.Fake) == true)
                yield return (line, "", $"all relics are false, so the lesson {(relics == lesson.OwnRelics ? "is lost" : "ends")} at once; one or two must be true, as Ochre");
        }
        if (lesson.OpeningHand < 0 || lesson.OpeningHand + lesson.BonusCards > most)
            yield return ("hand", "", $"a hand holds 0 to {most} cards");
        else if (lesson.OwnDeck is { } deck)
        {
            // Counts at least LONG turns, or more if the lesson names a later one. With a hand of
            // 4 and a last line in turn 9 that is 15 turns and 19 cards; with turn 20 it is 24. A
            // lesson without lines counts as turn 0.
            int turns = Math.Max(LONG, lesson.Lines.Select(static l => l.Turn).DefaultIfEmpty().Max()), needed = lesson.OpeningHand + turns;
            // Each creature is counted as striking once, and other cards as 0. If the lesson
            // doesn't set the rival's relics, half the rows count as true, rounded down: 2 of 5.
            int damage = deck.Sum(c => records.Cards.GetValueOrDefault(c) is SummonCardData s ? s.Attack : 0), trueOnes = lesson.RivalRelics?.Count(static r => r != OvrinType.Fake) ?? rows / 2;
            // With 2 true relics of 10 life, creatures that strike for 18 together are too few. A
            // deck that is too small is told first, and alone.
            if (deck.Count < needed)
                yield return (OWN_DECK, "", $"the player has {deck.Count} cards for the whole fight; {turns} turns need {needed}, and \"preset\" at the end adds the rest of his god's deck");
            else if (lesson.RelicLife < 1 || lesson.RelicLife * trueOnes > damage)
                yield return ("relic life", "", lesson.RelicLife < 1 ? "relics need life" : $"nobody breaks {trueOnes} relics of {lesson.RelicLife}: all creatures of his deck together strike for {damage}. Ordinary ones have {new FightOptions().RelicLife}");
        }
    }
}
