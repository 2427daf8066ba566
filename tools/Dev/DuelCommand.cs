/*
 * Plays a saved fight one step per call: the file holds the steps as lines of text, first the "new
 * RANK GOD SEED" line, and nothing of the fight's own state. Run reads them, Begin builds the duel
 * from the first line and Repeat plays the others again; only then is a new step done and the file
 * written. This rests on the same lines leading to the same fight. Where a step is refused by now,
 * Repeat cuts the list there.
 */
using System.Globalization;
using Corvane.Logging;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;

namespace Corvane.ZEP.Dev;

/// <summary>Lets a person fight in words against a rival of any rank. The file keeps what he has done; the fight is played anew up to there each time.</summary>
internal sealed class DuelCommand : ICommand
{
    private const string NEW = "new", UNDO = "undo", RIVAL = "rival";
    /// <summary>
    /// Keeps seed * 37 in Begin at 37,000,000 or less, well within an int.
    /// </summary>
    private const int MOST_SEED = 1_000_000;

    public string Name => "duel";
    public string Summary => "fights with you in words: duel FILE new RANK GOD SEED; then duel FILE swap [CARD,CARD] | play CARD [TARGET [TARGET]] | reserve | end | undo; duel FILE alone tells all again; after the end, duel FILE rival [TURN] tells what he held";

    public int Run(string[] arguments)
    {
        if (arguments is not [var file, .. var words])
            throw new UsageException(Summary);
        LogOutput.Writer = TextWriter.Null;
        string step = string.Join(' ', words);
        var steps = ReadSteps(file, isNew: words is [NEW, ..]);
        if (words is [NEW, ..])
            steps = [step];
        else if (step == UNDO)
            steps = steps.Count > 1 ? steps[..^1] : throw new UsageException("There is nothing to take back.");
        var duel = Begin(steps[0].Split(' '));
        bool isAsBefore = Repeat(duel, steps);
        // Returns before the file is written, so a look at the rival leaves the saved steps as
        // they were. With two or more words behind it, "rival" doesn't match here and goes on as a
        // step.
        if (words is [RIVAL, .. { Length: <= 1 } turn])
        {
            Console.WriteLine(duel.ShowRival(turn is [var number] ? Number("The turn", number, int.MaxValue) : null));
            return 0;
        }
        // Drops what the replay has told, so that only the new step is told below; without a step
        // the whole story stays to be printed.
        if (step.Length > 0)
            duel.TakeStory();
        // After a cut replay the new step isn't done, since the position it was typed for didn't
        // come about. A step that Do refuses throws past the writing below, so the file keeps its
        // old content.
        if (isAsBefore && step.Length > 0 && step != UNDO && words[0] != NEW)
        {
            duel.Do(step);
            steps.Add(step);
        }
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(file))!);
        File.WriteAllLines(file, steps);
        Console.WriteLine(duel.TakeStory());
        duel.Show();
        return 0;
    }

    /// <summary>What was done until now. No other file is taken for a fight, or lost to a new one.</summary>
    private static List<string> ReadSteps(string file, bool isNew)
    {
        if (isNew && File.Exists(file))
            throw new UsageException($"{file} exists already; a new fight needs a name of its own.");
        if (Directory.Exists(file))
            throw new UsageException($"{file} is a folder.");
        if (!File.Exists(file))
            return isNew ? [] : throw new UsageException($"There is no fight {file} yet; ./dev duel {file} {NEW} 15 Grask 1 begins one.");
        var steps = File.ReadAllLines(file).ToList();
        return steps.Count > 0 && steps[0].StartsWith($"{NEW} ", StringComparison.Ordinal) ? steps : throw new UsageException($"{file} holds something else than a fight.");
    }

    /// <summary>False when the fight goes another way by now; then the steps end where they lead nowhere.</summary>
    private static bool Repeat(Duel duel, List<string> steps)
    {
        for (int i = 1; i < steps.Count; i++)
        {
            try
            {
                duel.Do(steps[i]);
            }
            catch (UsageException e)
            {
                Console.WriteLine($"The cards or the rival have changed since: '{steps[i]}' isn't possible any more. {e.Message} The fight goes on from there.");
                steps.RemoveRange(i, steps.Count - i);
                return false;
            }
        }
        return true;
    }

    private static Duel Begin(string[] words)
    {
        if (words is not [_, var rankText, var godText, var seedText])
            throw new UsageException($"A new fight needs the rival's rank, your god and a number for its throws: {NEW} 15 Grask 1.");
        int rank = Number("The rank", rankText, RankService.LAST_RANK), seed = Number("The seed", seedText, MOST_SEED);
        var problems = new List<string>();
        var set = CardSet.Read("content", problems);
        problems.ForEach(Console.WriteLine);
        var cards = new FightCards(set.Records, set.Rules);
        string god = Arguments.Known("god", godText, [.. cards.PresetDecks.Select(static d => d.God.ToString()).Distinct()]);
        var preset = cards.PresetDecks.First(d => d.God.ToString() == god);
        var deck = RanksCommand.Improve(cards, preset, RanksCommand.BetterCardsAt(rank));
        using var server = new ServerHost(new() { Cards = cards, Seed = 1 });
        var account = server.Accounts.CreateGuest("en", "Ann").Account;
        RanksCommand.SetRank(server, account, rank);
        var rival = new Residents(server.Realm).Find(account, seed * 37 % Residents.COUNT, deck, GameType.RandomRanked)!;
        return new(cards, CardTexts.Read("content"), seed, new(Duel.ME, new(), preset.God, "", deck), rival);
    }

    /// <summary>
    /// NumberStyles.None takes digits alone, so "-1", "+1" and " 1" fail, and 0 is the lower bound
    /// without a test of its own. A number too large for an int fails in the same way.
    /// </summary>
    private static int Number(string what, string text, int most)
        => int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out int number) && number <= most
            ? number : throw new UsageException($"{what} is a whole number from 0 to {most}, not {text}.");
}
