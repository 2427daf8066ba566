using Benchmarks;

// --once runs everything a single time, whatever it takes.
// Prints what the engine and the board cost one core, without the graphics card's share; fails above twice a goal.
IFigure[] figures =
[
    new SpriteFigure(), new BoardFigure(), new RoutineFigure(), new TweenFigure(), new AnimatorFigure(), new CopyFigure(), new ParticleFigure(),
    new CanvasFigure("canvas of 1,000 graphics, none changed", 0.05, 0), new CanvasFigure("  one changed", 0.2, 1),
    new CanvasFigure("  all changed", 3, 1000), new TextFigure(), new HandFigure(),
];
string filter = args.FirstOrDefault(a => a != "--once", "");
bool good = true;
foreach (var figure in figures.Where(f => f.Name.Contains(filter, StringComparison.OrdinalIgnoreCase)))
{
    var result = Measure.Median(figure);
    good &= result.Milliseconds <= 2 * figure.Goal;
    Console.WriteLine($"{figure.Name,-52} {result.Milliseconds,7:0.000} ms  goal {figure.Goal,5} ms  {result.Bytes,6} bytes a frame  {result.Calls,3} draw calls"
        + (result.Milliseconds > figure.Goal ? result.Milliseconds > 2 * figure.Goal ? "  TOO SLOW" : "  above its goal" : ""));
}
good &= CardPages.Measure(filter);
good &= CardLoading.Measure(filter);
good &= FightBoard.Measure(filter);
good &= FightScripts.Measure(filter);
return good || Measure.Once ? 0 : 1;
