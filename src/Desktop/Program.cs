using System.Net.Sockets;
using System.Runtime.CompilerServices;
using Corvane.Logging;
using Corvane.ZEP;
using Corvane.ZEP.Desktop;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Network;
using Engine;

StartProblem.OpenTerminal();
if (CommandLineOptions.ParseCommandLine(args) is not { } options)
    return 2;
if (options.ShowsHelp)
    return 0;
if (options.Folder != null)
    UserFolder.Path = Path.Combine(UserFolder.Path, options.Folder);
if (!UserFolder.Take())
    return SecondStart.Refuse();
// The terminal only hears of failures; a log file has it all.
LogOutput.Writer = TextWriter.Null;
LogOutput.OnLine += static (level, line) =>
{
    if (level is LogLevel.Exception or LogLevel.Assert or LogLevel.Error)
        Console.Error.WriteLine(line);
};
using var log = options.LogPath == null ? null : LogFile.Begin(options.LogPath);

if (!Content.IsThere)
    return StartProblem.Tell($"The game's files are missing: {Content.Folder}\nUnpack the whole archive, and leave the program in its folder.");

// Who names no server, and whose program came without a list of them, plays on this machine.
ServerHost? host = null;
if (options.WantsOwnServer || (options.Server == null && !ServerList.IsShipped))
{
    try
    {
        host = new(new()
        {
            DataFolder = Path.Combine(UserFolder.Path, "server"),
            NewsFolder = Path.Combine(Content.Folder, "news"),
            EventsFolder = Path.Combine(Content.Folder, "events"),
            Cards = FightCards.ReadBeside(Path.Combine(Content.Folder, "server")),
            AddressPort = options.Port,
            Administrator = options.Admin,
            HasNeighbours = true,
            HasGodsToWin = true,
            HasLessons = true,
        });
    }
    catch (SocketException e)
    {
        Console.Error.WriteLine($"Port {options.Port} can't be used: {e.Message}");
        return 2;
    }
    catch (Exception e)
    {
        // A full disk, a file in the folder's place, a broken rules file.
        return StartProblem.Tell($"The game can't be started. Something is wrong in {UserFolder.Path}\nor with the game's own files:\n{e.Message}");
    }
}
using var running = host;
if ((options.Server ?? host?.Address) is { } address)
    ServerList.Given = [new(host == null ? new Uri(address).Host : "ZEP", address) { Identity = options.Server == null ? "own" : "" }];

// Templates name the game's components, which are only known once its assembly has been asked for something.
RuntimeHelpers.RunModuleConstructor(typeof(GameSingleton).Module.ModuleHandle);
return MainLoop.Run(new LoopOptions { Title = "ZEP", Icon = Path.Combine(Content.Folder, "icon.png"), Begin = GameSingleton.Begin }) ? 0 : 1;
