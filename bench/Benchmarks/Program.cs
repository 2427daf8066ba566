using Benchmarks;
using Engine;

// Prints what the engine costs one core, without the graphics card's share; fails above twice a goal.
IFigure[] figures =
[
    new SpriteFigure(), new RoutineFigure(), new TweenFigure(), new AnimatorFigure(), new CopyFigure(), new ParticleFigure(),
    new CanvasFigure("canvas of 1,000 graphics, none changed", 0.05, 0), new CanvasFigure("  one changed", 0.2, 1),
    new CanvasFigure("  all changed", 3, 1000), new TextFigure(),
];
if (args is ["load", var folder])
{
    if (!Directory.Exists(folder))
        CardCopies.Build("content", folder);
    Content.Folder = Path.Combine(folder, "built");
    for (int i = 0; i < 8; i++)
    {
        Console.WriteLine(CardLoading.Run());
        Thread.Sleep(200);
    }
    return 0;
}
if (args is ["phase", var dir])
{
    AssetKinds.Register();
    for (int round = 0; round < 12; round++)
    {
        var line = new System.Text.StringBuilder();
        long at = System.Diagnostics.Stopwatch.GetTimestamp(); long alloc = GC.GetAllocatedBytesForCurrentThread();
        void Tell(string what)
        {
            line.Append($"{what} {System.Diagnostics.Stopwatch.GetElapsedTime(at).TotalMilliseconds:0.0} ({(GC.GetAllocatedBytesForCurrentThread() - alloc) / 1e6:0.0}M)  ");
            at = System.Diagnostics.Stopwatch.GetTimestamp(); alloc = GC.GetAllocatedBytesForCurrentThread();
        }
        var bin = new ArchiveFile(Path.Combine(dir, "built/streaming/AssetBundles/data/bin"));
        Tell("open");
        var cards = new ArchiveFile(Path.Combine(dir, "built/streaming/AssetBundles/data/cards"));
        Tell("open");
        foreach (var f in new[] { bin, cards }) { var index = new AssetIndex<ArchiveFile>(); foreach (var e in f.Assets) index.Add(e, f); }
        Tell("index");
        var bytes = bin.Assets.Select(e => (e, bin.Peek(e))).ToList();
        Tell("read bin");
        var xml = cards.Assets.Select(e => (e, cards.Read(e))).ToList();
        Tell("read cards");
        var read = xml.ConvertAll(e => AssetKind.Find(e.e.Kind)!.Prepare(e.Item2, e.e));
        Tell("members " + read.Count(r => r is PlainData));
        var records = bytes.Where(b => b.e.Path.Contains("/cards/")).Select(b => com.corvane.zep.data.RecordJson.Read<com.corvane.zep.data.CardData>(b.Item2.Span)).ToList();
        Tell($"records {records.Count}");
        var trading = bytes.Where(b => b.e.Path.Contains("/tradingCards/")).Select(b => com.corvane.zep.data.RecordJson.Read<com.corvane.zep.data.TradingCard>(b.Item2.Span)).ToList();
        Tell($"trading {trading.Count}");
        Console.WriteLine(line);
        Thread.Sleep(150);
    }
    return 0;
}
bool good = true;
foreach (var figure in figures.Where(f => args.Length == 0 || f.Name.Contains(args[0], StringComparison.OrdinalIgnoreCase)))
{
    var result = Measure.Median(figure);
    good &= result.Milliseconds <= 2 * figure.Goal;
    Console.WriteLine($"{figure.Name,-52} {result.Milliseconds,7:0.000} ms  goal {figure.Goal,5} ms  {result.Bytes,6} bytes a frame  {result.Calls,3} draw calls"
        + (result.Milliseconds > figure.Goal ? result.Milliseconds > 2 * figure.Goal ? "  TOO SLOW" : "  above its goal" : ""));
}
return good ? 0 : 1;
