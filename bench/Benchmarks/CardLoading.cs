using System.Collections;
using System.Diagnostics;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Engine;

namespace Benchmarks;

/// <summary>What it took to load all cards of a start.</summary>
/// <param name="Work">Of all threads together: what one core alone would need.</param>
/// <param name="LongestFrame">On a real clock, while frames came at their usual pace.</param>
internal readonly record struct LoadResult(double Work, double Time, double LongestFrame);

/// <summary>Loads a large card set in the way that the game starts, while frames run.</summary>
internal static class CardLoading
{
    private static string s_stage = "";
    private const double FRAME = 1000 / 60.0;

    internal static LoadResult Run()
    {
        if (!MainLoop.Open(new() { Mode = GraphicsMode.None }, null))
            throw new InvalidOperationException("The loop doesn't open.");
        try
        {
            var host = new SceneObject("host").Add<Idle>();
            var list = AssetBundleManager.Initialize()!;
            while (!list.isDone)
                MainLoop.Frame();
            for (int i = 0; i < 30; i++)
                MainLoop.Frame();
            GC.Collect();

            var process = Process.GetCurrentProcess();
            var cards = new TradingCardDictionary();
            var evolutive = new EvolutiveCardDictionary();
            double longest = 0;
            int g0 = GC.CollectionCount(0), g1 = GC.CollectionCount(1), g2 = GC.CollectionCount(2), f0 = Clock.Frame; var p0 = GC.GetTotalPauseDuration(); long a0 = GC.GetTotalAllocatedBytes();
            var before = process.TotalProcessorTime;
            long start = Stopwatch.GetTimestamp();
            if (Environment.GetEnvironmentVariable("NOGC") is { } mb)
            {
                long s1 = Stopwatch.GetTimestamp();
                bool ok = GC.TryStartNoGCRegion(long.Parse(mb) << 20);
                Console.Write($"nogc {ok} {Stopwatch.GetElapsedTime(s1).TotalMilliseconds:0.0} ");
            }
            var loading = host.Run(Load(cards, evolutive));
            while (loading.Running)
            {
                long begun = Stopwatch.GetTimestamp();
                var pp = GC.GetTotalPauseDuration(); var jj = System.Runtime.JitInfo.GetCompilationTime(true);
                MainLoop.Frame();
                double frame = Stopwatch.GetElapsedTime(begun).TotalMilliseconds;
                longest = Math.Max(longest, frame);
                if (frame > 5)
                    Console.Write($"[{Clock.Frame - f0}: {frame:0.0} gc {(GC.GetTotalPauseDuration() - pp).TotalMilliseconds:0.0} jit {(System.Runtime.JitInfo.GetCompilationTime(true) - jj).TotalMilliseconds:0.0} {s_stage}]");
                if (frame < FRAME)
                    Thread.Sleep(TimeSpan.FromMilliseconds(FRAME - frame));
            }
            Console.Write($"frames {Clock.Frame - f0} gc {GC.CollectionCount(0) - g0} {GC.CollectionCount(1) - g1} {GC.CollectionCount(2) - g2} pause {(GC.GetTotalPauseDuration() - p0).TotalMilliseconds:0.0} alloc {(GC.GetTotalAllocatedBytes() - a0) / 1e6:0.0} ");
            double time = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            process.Refresh();
            if (System.Runtime.GCSettings.LatencyMode == System.Runtime.GCLatencyMode.NoGCRegion)
                GC.EndNoGCRegion();
            var p1 = GC.GetTotalPauseDuration();
            process.Refresh(); var c1 = process.TotalProcessorTime;
            GC.Collect(0);
            process.Refresh(); Console.Write($"gc cpu {(process.TotalProcessorTime - c1).TotalMilliseconds} ");
            Console.Write($"after {(GC.GetTotalPauseDuration() - p1).TotalMilliseconds:0.0} promoted {GC.GetGCMemoryInfo(GCKind.Any).PromotedBytes / 1e6:0.0} ");
            p1 = GC.GetTotalPauseDuration();
            GC.Collect(1);
            Console.Write($"after {(GC.GetTotalPauseDuration() - p1).TotalMilliseconds:0.0} promoted {GC.GetGCMemoryInfo(GCKind.Any).PromotedBytes / 1e6:0.0} ");
            double work = (process.TotalProcessorTime - before).TotalMilliseconds;
            if (cards.initializationFailed || !evolutive.Initialized || cards.GetCardDatas().Count() < CardCopies.CARDS)
                throw new InvalidOperationException("Not every card was loaded.");
            return new(work, time, longest);
        }
        finally
        {
            MainLoop.Close();
        }
    }

    private static IEnumerator Load(TradingCardDictionary cards, EvolutiveCardDictionary evolutive)
    {
        yield return AssetBundleManager.LoadAssetBundle(AssetBundleUtility.BinBundleName);
        s_stage = "cards";
        yield return AssetBundleManager.LoadAssetBundle(AssetBundleUtility.CardDataBundle, false);
        s_stage = "init";
        yield return cards.InitializeCardAsync(AssetBundleUtility.CardDataBundle);
        s_stage = "evolutive";
        yield return evolutive.InitializeAsync(AssetBundleUtility.CardDataBundle);
        s_stage = "unload";
        AssetBundleManager.UnloadAssetBundle(AssetBundleUtility.CardDataBundle, false, false);
    }
}
