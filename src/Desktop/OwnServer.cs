using System.Net.Sockets;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.WebApi;
using Corvane.ZEP.Network;
using Engine;

namespace Corvane.ZEP.Desktop;

/// <summary>The server of a player who plays on this machine.</summary>
internal static class OwnServer
{
    private static string DataFolder => Path.Combine(UserFolder.Path, "server");

    private static string CopyFolder => Path.Combine(UserFolder.Path, "copies");

    /// <summary>Whether the accounts were kept by a later version of the game. Nothing is altered.</summary>
    public static bool HasNewerAccounts => ServerHost.HasNewerAccounts(DataFolder, CopyFolder);

    public static ServerHost Start(CommandLineOptions options) => new(new()
    {
        DataFolder = DataFolder,
        CopyFolder = CopyFolder,
        NewsFolder = Path.Combine(Content.Folder, "news"),
        EventsFolder = Path.Combine(Content.Folder, "events"),
        CurrentEvent = Feasts.Find(DateTime.UtcNow), // not by the server itself: tests look the same on all days
        Cards = FightCards.ReadBeside(Path.Combine(Content.Folder, "server")),
        AddressPort = options.Port,
        Administrator = options.Admin,
        HasNeighbours = true,
        HasGodsToWin = true,
        HasLessons = true,
        FullAge = 0,
    });

    /// <summary>What the game has to know of it. Only this program gets the key.</summary>
    public static ServerInfo Describe(ServerHost host) => new("ZEP", host.Address)
    {
        HasVisitors = () => host.HasVisitors,
        IsStandIn = ServerList.IsShipped,
        Home = new(host.HomeKey, login => host.Accounts.FindGuest(login)?.Names, name => host.Accounts.FindForgetful(name)?.Names, host.Accounts.TrySetPassword, host.Accounts.LeaveHome),
    };

    /// <summary>Why it couldn't be started; gives the program's exit code.</summary>
    public static int Tell(Exception problem, CommandLineOptions options)
    {
        if (problem is SocketException && options.Port != 0)
            return StartProblem.Tell($"Port {options.Port} can't be used: {problem.Message}.\nStart the game without --port, or with another number.");
        if (AccountStore.IsFull(problem))
            return FolderProblem.TellOfFullDisk();
        // A file in the folder's place, a broken rules file.
        return StartProblem.Tell($"The game can't be started. Something is wrong in {UserFolder.Path}\nor with the game's own files:\n{problem.Message}");
    }
}
