using Corvane.Strell;
using Corvane.ZEP.Games.AdminPublicProtocol;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.ZepPublicProtocol;

namespace Corvane.ZEP.Network;

/// <summary>Where the network finds the client around it.</summary>
public static class ClientStage
{
    /// <summary>Set by the start-up, before there is a connection.</summary>
    public static IClientStage Current { get; set; } = null!;
}

/// <summary>What signing in and staying connected need of the client around them.</summary>
public interface IClientStage
{
    /// <summary>The settings of this machine that belong to signing in.</summary>
    ISignInSettings Settings { get; }

    /// <summary>The server that the player has chosen.</summary>
    UrlsConf.ServerData? GameServer { get; }

    /// <summary>The current state of the game, if it has a say in what follows a lost link: during fights.</summary>
    StateDisconnectionHandlable? CurrentState { get; }

    /// <summary>Another account has been loaded.</summary>
    event Action? OnPlayerProfileLoaded;

    /// <summary>A text that is there from the first frame on.</summary>
    string GetBootText(string key);

    /// <summary>A text of the game in the player's language.</summary>
    string GetText(string key, params object[] args);

    /// <summary>A newer server may know texts that this client doesn't.</summary>
    bool HasText(string key);

    /// <summary>Whether the game speaks French.</summary>
    bool IsFrench { get; }

    /// <summary>What an error of the server's catalogue means.</summary>
    string GetErrorMessage(Uuid error);

    /// <summary>Opens a pop-up with one or two buttons. Each closes it first; keys only press the first of an end or a message.</summary>
    IAlert Alert(AlertKind kind, string title, string message, params (string Label, Action Press)[] buttons);

    /// <summary>Shows a note of the server; a later one with the same key replaces it. Lost while there is no place for notes.</summary>
    void Notify(string text, ServiceMessage.Types.MessageType type, string? key);

    /// <summary>Does something at once, or as soon as the player has left the login screens, where there are neither texts nor notes yet.</summary>
    void WhenInGame(Action action);

    void ReturnToLogin();

    /// <summary>Brings a player who has signed in to where he belongs: back into his fight, or to the menu.</summary>
    void EnterGame(SessionCreationResult session);

    void QuitApplication();

    /// <summary>Lets the frames of all features listen to a new session.</summary>
    void AttachFramesTo(IStrell1LikeConnection connection);

    /// <param name="forGood">It does not come back by itself.</param>
    void DisconnectChat(bool forGood);

    void SetAvailableCommands(IEnumerable<ListAllCommandsEvent.Types.CommandGroup> groups);

    /// <summary>A token of the web API for signing in to another service.</summary>
    Task<string> CreateToken(int game);
}

/// <summary>What a pop-up is there for.</summary>
public enum AlertKind
{
    /// <summary>To be read.</summary>
    Message = 0,

    /// <summary>Something goes on meanwhile; its button gives that up, and no key presses it.</summary>
    Waiting = 1,

    /// <summary>The session is over: it stays until it is answered, whatever else there is to say.</summary>
    End = 2,
}

/// <summary>An open pop-up.</summary>
public interface IAlert
{
    string Description { set; }

    /// <summary>False as soon as it begins to close.</summary>
    bool IsOpen { get; }

    void Close();
}

/// <summary>What this machine remembers of its players.</summary>
public interface ISignInSettings
{
    /// <summary>Sign in with the guest account rather than with the last one.</summary>
    bool UseGuest { get; }

    /// <summary>The guest account is one.</summary>
    bool IsGuest { get; }

    string GuestLogin { get; }
    string GuestPassword { get; }
    string LastLogin { get; }
    string LastPassword { get; set; }
    bool RememberPassword { get; }

    /// <summary>Sign in without asking; for this run only.</summary>
    bool AutoLogin { get; set; }

    void Save();

    /// <summary>The server doesn't know the guest. He isn't forgotten for that, but may begin anew.</summary>
    bool IsGuestRefused { set; }

    /// <summary>The guest is unknown: if he was turning into an account, that one signs in from now on. False if he wasn't.</summary>
    bool TakeUpgrade();
}

/// <summary>What a state wants when the link is lost.</summary>
public enum DisconnectionStrategy
{
    SoftReconnection = 0,
    ReturnToLogin = 1,
}

/// <summary>A state of the game that can be resumed after a loss of the link.</summary>
public interface StateDisconnectionHandlable
{
    DisconnectionStrategy GetReconnectionStrategy();

    void OnSessionSuccessfullyCreated(SessionCreationResult result);
}
