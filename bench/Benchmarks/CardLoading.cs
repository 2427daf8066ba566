/*
 * Times how long the card dictionaries take to fill from a large built card set. Measure has
 * CardCopies build that set in a temporary folder, runs Load several times and judges only the
 * last rounds. Each Load opens the main loop afresh, runs the loading routine beside paced frames
 * and closes the loop again. Content.Folder is shared with the rest of the program, so it is
 * restored at the end even when a round throws.
 */
using System.Collections;
using System.Diagnostics;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Engine;

namespace Benchmarks;

/// <summary>What it took to load all cards, in milliseconds.</summary>
/// <param name="Work">Of all threads together: what one core alone needs.</param>
/// <param name="LongestFrame">Of those that ran meanwhile, on a real clock and at their usual pace.</param>
internal readonly record struct LoadResult(double Work, double LongestFrame);

/// <summary>Loads a large card set as the start of the game does, from the opening of its archives on.</summary>
internal static class CardLoading
{
    private const string NAME = "5,000 cards with all their printings";
    private const double WORK = 250, LONGEST_FRAME = 8;
    private const double FRAME = 1000 / 60.0;

    // After some of them the runtime has compiled the best form of the code.
    private static readonly int s_rounds = Benchmarks.Measure.Once ? 1 : 12, s_last = Benchmarks.Measure.Once ? 1 : 5;

    /// <summary>Prints both figures; false when one is above twice its goal.</summary>
    internal static bool Measure(string filter)
    {
        // A filter that doesn't match counts as passed and skips the costly build.
        if (!NAME.Contains(filter, StringComparison.OrdinalIgnoreCase))
            return true;
        // Read before CardCopies.Build changes it.
        string before = Content.Folder;
        string folder = Directory.CreateTempSubdirectory("cards-").FullName;
        try
        {
            CardCopies.Build("content", folder);
            var results = new LoadResult[s_rounds];
            for (int i = 0; i < s_rounds; i++)
            {
                results[i] = Load();
                Thread.Sleep(150);
            }
            // Work is the median of the last five rounds, index 2 once ordered; with a single
            // round it is index 0. The longest frame is instead the worst of those rounds, as one
            // slow frame is what a player notices.
            double work = results[^s_last..].Select(r => r.Work).Order().ElementAt(s_last / 2);
            double longest = results[^s_last..].Max(r => r.LongestFrame);
            Console.WriteLine($"{NAME,-52} {work,7:0.0} ms  goal {WORK,5} ms  {results[0].Work,5:0} ms the first time");
            Console.WriteLine($"{"  longest frame meanwhile",-52} {longest,7:0.0} ms  goal {LONGEST_FRAME,5} ms  {results[0].LongestFrame,5:0.0} ms the first time");
            // At twice the goals, up to 500 ms of work and 16 ms for a frame still pass.
            return work <= 2 * WORK && longest <= 2 * LONGEST_FRAME;
        }
        finally
        {
            Content.Folder = before;
            Directory.Delete(folder, recursive: true);
        }
    }

    private static LoadResult Load()
    {
        if (!MainLoop.Open(new() { Mode = GraphicsMode.None }, null))
            throw new InvalidOperationException("The loop doesn't open.");
        try
        {
            var host = new SceneObject("host").Add<Idle>();
            var list = AssetBundleManager.Initialize()!;
            // The bundle manager gets ready over several frames, and those are left out of the
            // figures.
            while (!list.IsDone)
                MainLoop.Frame();
            // Clears away what earlier rounds left, so that less of its collection falls into this
            // one.
            GC.Collect();

            var cards = new TradingCardDictionary();
            var evolutive = new EvolutiveCardDictionary();
            double longest = 0;
            // Processor time of the whole process. The sleeps below add next to nothing to it,
            // while the frames themselves do count.
            var before = Environment.CpuUsage.TotalTime;
            var loading = host.Run(Load(cards, evolutive));
            while (loading.Running)
            {
                long begun = Stopwatch.GetTimestamp();
                MainLoop.Frame();
                double frame = Stopwatch.GetElapsedTime(begun).TotalMilliseconds;
                longest = Math.Max(longest, frame);
                // A frame of 5 ms sleeps for about 11.7 more, which gives the loading threads the
                // time they would have in the game.
                if (frame < FRAME)
                    Thread.Sleep(TimeSpan.FromMilliseconds(FRAME - frame));
            }
            double work = (Environment.CpuUsage.TotalTime - before).TotalMilliseconds;
            // Guards against a good figure for a load that failed or stopped early.
            if (cards.InitializationFailed || !evolutive.Initialized || cards.GetCardDatas().Count() < CardCopies.CARDS || cards.Count() < CardCopies.CARDS)
                throw new InvalidOperationException("Not every card was loaded.");
            return new(work, longest);
        }
        finally
        {
            MainLoop.Close();
        }
    }

    /// <summary>
    /// The order matters: both bundles come first, then the two dictionaries read the card data one
    /// after the other, and only then is its bundle unloaded.
    /// </summary>
    private static IEnumerator Load(TradingCardDictionary cards, EvolutiveCardDictionary evolutive)
    {
        yield return AssetBundleManager.LoadAssetBundle(AssetBundleUtility.BinBundleName);
        yield return AssetBundleManager.LoadAssetBundle(AssetBundleUtility.CardDataBundle, false);
        yield return cards.InitializeCardAsync(AssetBundleUtility.CardDataBundle);
        yield return evolutive.InitializeAsync(AssetBundleUtility.CardDataBundle);
        AssetBundleManager.UnloadAssetBundle(AssetBundleUtility.CardDataBundle, false, false);
    }
}
