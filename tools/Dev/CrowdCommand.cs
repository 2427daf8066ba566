/*
 * Stages fights on a board off screen and measures how much of each figure is covered by others.
 * Run builds the content, loads the board, then measures one full board and a number of usual
 * moments. Each goes through the local Measure, which shows the fight, lets it settle, takes the
 * shares and clears the board for the next. Run returns 1 if either average is above its limit.
 */
using System.Collections;
using Corvane.ZEP.Checks;
using Corvane.ZEP.LocalServer.Fights;
using Engine;

namespace Corvane.ZEP.Dev;

/// <summary>Measures whether one can tell who stands on a crowded board.</summary>
internal sealed class CrowdCommand : ICommand
{
    // In per cent, on average; and of a single figure that is named.
    private const float MOST_FULL = 8, MOST_USUAL = 3, NOTICED = 15;
    private const int MOMENTS = 20, SETTLED = 30;

    public string Name => "crowd";

    public string Summary => $"measures how much of the figures on a board others cover, and fails above {MOST_FULL} % on a full one or {MOST_USUAL} % in usual moments: "
        + "crowd [--moments 20] [--player 1] [--size 1366x768] [FOLDER, for the pictures]";

    public int Run(string[] arguments)
    {
        if (new ContentCommand().Run([]) != 0)
            return 1;
        var authored = CardSet.Read("content", []);
        var cards = new FightCards(authored.Records, authored.Rules);
        // Players are 1 and 2 for the user but 0 and 1 inside, hence the subtraction.
        int player = (arguments.Number("--player", 1, 2) ?? 1) - 1, moments = arguments.Number("--moments") ?? MOMENTS;
        var (width, height) = Arguments.Size(arguments.Option("--size") ?? "1366x768");
        // The last argument counts as the folder only if such a directory exists; otherwise no
        // pictures are saved.
        string? folder = arguments is [.., var last] && Directory.Exists(last) ? last : null;

        UserFolder.Path = Directory.CreateTempSubdirectory("dev-").FullName;
        using var bench = new Bench(GraphicsMode.Offscreen, width, height);
        var stage = new BoardStage();
        Wait(stage.Load());
        float full = Tell("The full board", Measure(ToldFight.Tell(cards, authored.Records, 7, 5, 12, player, []), "full", isFull: true));
        // From early to late, on all places.
        var usual = Enumerable.Range(1, moments)
            .SelectMany(i => Measure(ToldFight.Tell(cards, authored.Records, (ulong)i, 5, 6 + i, player, []), $"moment-{i}", isFull: false)).ToList();
        // No moments means no figures, and Average would throw on an empty list; 0 then passes the
        // limit. The average is over the figures of all moments together, so a moment with more
        // figures weighs more.
        float often = moments == 0 ? 0 : Tell($"{moments} usual moments", usual);
        return full <= MOST_FULL && often <= MOST_USUAL ? 0 : 1;

        // Starts the work as a routine on the stage and runs frames until it ends, as it only gets
        // on while frames run.
        void Wait(IEnumerator work)
        {
            var routine = stage.Host.Run(work);
            bench.Until(() => !routine.Running, seconds: 60);
        }

        List<float> Measure(ToldFight told, string name, bool isFull)
        {
            // Has to come before Show, which puts up the state that is filled here.
            if (isFull)
                Crowd.Fill(told.State, told.Start.BoardRowsCount, 0, isFull);
            Wait(BoardStage.Show(told.Start, told.State, intro: false));
            if (isFull)
                Crowd.Mark(isFull);
            // Lets the figures come to rest before the picture and the measuring.
            bench.Frames(SETTLED);
            if (folder != null)
                Bench.Screenshot(Path.Combine(folder, name + ".png"));
            // Shares run from 0 to 1, hence the 100 when they are compared: 0.2 is 20 and above
            // NOTICED, so that figure is named.
            var shares = Crowd.Measure(bench);
            foreach (var (one, share) in shares.Where(s => s.Value * 100 > NOTICED).OrderByDescending(s => s.Value))
                Console.WriteLine($"{name}: of {one.Name} at {one.Coords} {share:0 %} is covered.");
            BoardStage.Clear();
            bench.Frames();
            return [.. shares.Values];
        }

        static float Tell(string what, List<float> shares)
        {
            // The average is turned into per cent by hand, to be compared with the limits; the
            // worst share is left as it is, since the % in its format multiplies by 100 itself.
            float average = shares.Average() * 100;
            Console.WriteLine($"{what}: {average:0.0} % of a figure is covered, {shares.Max():0 %} of the worst of {shares.Count}.");
            return average;
        }
    }
}
