using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.LocalServer.GameServices;

/// <summary>
/// A part of the game server that answers messages of its own kinds. Everything is called on the server's one thread, so that no
/// service needs locks; what takes long or waits goes through <see cref="ServerLoop"/>.
/// </summary>
public interface IGameService
{
    /// <summary>Called once, before any client is there.</summary>
    void Register(GameHandlers handlers);

    /// <summary>The names of what still runs of a player's last session, such as "Match"; any of them resumes that session.</summary>
    IEnumerable<string> FindRunning(Client client) => [];

    /// <summary>The client asks for its account: send what this service adds to it. The account itself has gone out before.</summary>
    void Load(Client client)
    {
    }

    /// <summary>
    /// Books the end of a fight for a player, whose link may be gone. The messages tell him of it when his client shows the end, which
    /// waits for each that was announced; what the <see cref="Purse"/> gives comes before them.
    /// </summary>
    IEnumerable<(ResultHandlerType Announced, IMessage Message)> Finish(Client client, FightOutcome outcome) => [];

    /// <summary>The link of a signed-in client is gone.</summary>
    void Leave(Client client)
    {
    }
}

/// <summary>Who answers which message.</summary>
public sealed class GameHandlers
{
    private readonly Dictionary<Type, Action<Client, IMessage>> m_handlers = [], m_refusals = [];

    /// <param name="handler">Answers.</param>
    /// <param name="refuse">
    /// Tells the client that nothing has come of it, when the handler has failed or the disk is full. Without it the client is sent away,
    /// since it would wait in vain.
    /// </param>
    public void On<T>(Action<Client, T> handler, Action<Client, T>? refuse = null) where T : IMessage
    {
        if (ServiceTable.Find(typeof(T).Name) == null)
            throw new InvalidOperationException($"No service is for {typeof(T).Name}: it needs its place in ServiceTable.");
        m_handlers.Add(typeof(T), (client, message) => handler(client, (T)message));
        if (refuse != null)
            m_refusals.Add(typeof(T), (client, message) => refuse(client, (T)message));
    }

    /// <summary>Accepts a message that needs no answer.</summary>
    public void Ignore<T>() where T : IMessage => On<T>(static (_, _) => { });

    /// <summary>
    /// A command for administrators, such as "player/addZubel", which gets its arguments and gives what to print. One that can't be
    /// followed throws an <see cref="ArgumentException"/> or a <see cref="FormatException"/>, and nothing has changed. The client only
    /// offers those of its own table.
    /// </summary>
    public void Command(string name, Func<Client, string[], string> run) => Commands.Add(name, run);

    internal SortedDictionary<string, Func<Client, string[], string>> Commands { get; } = new(StringComparer.Ordinal);

    internal Action<Client, IMessage>? Find(Type message) => m_handlers.GetValueOrDefault(message);

    internal Action<Client, IMessage>? FindRefusal(Type message) => m_refusals.GetValueOrDefault(message);
}
