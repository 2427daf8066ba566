using System.Runtime.CompilerServices;
using Corvane.Logging;
using Corvane.ZEP;
using Corvane.ZEP.Core;
using Corvane.ZEP.Desktop;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Network;
using Corvane.ZEP.Startup;
using Engine;

StartProblem.OpenTerminal();
if (CommandLineOptions.ParseCommandLine(args) is not { } options)
    return 2;
if (options.ShowsHelp)
    return 0;
if (options.Folder != null)
    UserFolder.Path = Path.Combine(UserFolder.Path, options.Folder);
if (!UserFolder.Take())
    return FolderProblem.TellOfOtherRun();
// Reading the settings may mend them, and a newer version may keep them otherwise.
if (OwnServer.HasNewerAccounts)
    return FolderProblem.TellOfNewerVersion();
// The terminal only hears of failures; a log file has it all.
LogOutput.Writer = TextWriter.Null;
LogOutput.OnLine += static (level, line) =>
{
    if (level is LogLevel.Exception or LogLevel.Assert or LogLevel.Error)
        Console.Error.WriteLine(line);
};
using var log = LogFile.Begin(options.LogPath);

if (!Prefs.TryRead() || !Secrets.TryRead())
    return StartProblem.Tell($"The game's settings can't be read: {UserFolder.Path}\nAnother program holds them, or they belong to another user.");
if (!Content.IsThere)
    return FolderProblem.TellOfMissingFiles();

// Who names no server, and whose program came without a list of them, plays on this machine. The server stands up while the window opens.
var starting = options.WantsOwnServer || (options.Server == null && !ServerList.IsShipped) ? Task.Run(() => OwnServer.Start(options)) : null;
Exception? problem = null;

// Templates name the game's components, which are only known once its assembly has been asked for something.
RuntimeHelpers.RunModuleConstructor(typeof(GameSingleton).Module.ModuleHandle);
bool hasRun = MainLoop.Run(new LoopOptions { Title = "ZEP", Icon = Path.Combine(Content.Folder, "icon.png"), SeenFirst = IntroState.SeenFirst, Begin = Begin });
using var host = HostOrNull();
return problem == null ? hasRun ? 0 : 1 : OwnServer.Tell(problem, options);

void Begin()
{
    if (HostOrNull() is { } host)
        ServerList.Given = [OwnServer.Describe(host)];
    else if (options.Server is { } address)
        ServerList.Given = [new(new Uri(address).Host, address) { IsStandIn = ServerList.IsShipped }];
    if (problem != null)
    {
        MainLoop.Quit();
        return;
    }
    ActionsDelaying.WhenDataLoaded.Execute(static () => Task.Run(FightCode.Compile));
    GameSingleton.Begin();
}

ServerHost? HostOrNull()
{
    try
    {
        return starting?.GetAwaiter().GetResult();
    }
    catch (Exception e)
    {
        if (problem == null)
            Log.Warning(nameof(ServerHost), $"The server can't be started: {e}");
        problem = e;
        return null;
    }
}
