/*
 * Finds the command whose name equals the first argument, checks the other arguments and passes
 * them to its Run, whose result becomes the exit code. Without a match it prints the list of
 * tools. A UsageException, from the check or from the command itself, ends as a message and exit
 * code 2.
 */
using Corvane.ZEP.Dev;

// The list is printed in this order.
ICommand[] commands =
[
    new ContentCommand(),
    new MistakesCommand(),
    new ShotCommand(),
    new RunCommand(),
    new BenchmarkCommand(),
    new FightCommand(),
    new DuelCommand(),
    new TablesCommand(),
    new CardsCommand(),
    new BoardCommand(),
    new CrowdCommand(),
    new MomentCommand(),
    new FilmCommand(),
    new SceneCommand(),
    new FightsCommand(),
    new PaceCommand(),
    new DraftsCommand(),
    new DecksCommand(),
    new RoomsCommand(),
    new GlowCommand(),
    new WatchCommand(),
    new ClicksCommand(),
    new HabitsCommand(),
    new RanksCommand(),
    new ReturnsCommand(),
    new LinksCommand(),
    new FaultsCommand(),
    new FloodsCommand(),
    new BitsCommand(),
    new PackCommand(),
];

if (args.Length > 0 && Array.Find(commands, c => c.Name == args[0]) is { } command)
{
    try
    {
        // The benchmarks have options of their own.
        if (command is not BenchmarkCommand)
            Arguments.Check(command, args[1..]);
        return command.Run(args[1..]);
    }
    catch (UsageException e)
    {
        Console.WriteLine(e.Message);
        return 2;
    }
}
Console.WriteLine(args.Length > 0 ? $"There is no tool '{args[0]}'." : "The makers' tools:");
foreach (var one in commands)
    Console.WriteLine($"  ./dev {one.Name,-10} {one.Summary}");
// Asking for the list is no mistake and gives 0; an unknown name gives 2.
return args.Length > 0 ? 2 : 0;
