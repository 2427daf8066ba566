using Corvane.Strell;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Google.Protobuf;

namespace Trials;

/// <summary>
/// A server that loses or doubles a third of what it says, once the player is in. How he signs in, his account, and a fight from its beginning to
/// its results stay as they are: without them nobody could play.
/// </summary>
internal sealed class Mumbling(ServerHost server, int seed)
{
    /// <summary>In which all is said that belongs to a sign-in, or to the end of a fight.</summary>
    private static readonly TimeSpan s_whole = TimeSpan.FromSeconds(3);

    private readonly Random m_chance = new(seed);
    private TimeSpan m_clearUntil;
    private bool m_isFighting;

    public IEnumerable<Said> Say(IMessage message)
    {
        m_isFighting = message is GameStartedEvent || (m_isFighting && message is not (GameFinishedEvent or SessionCreationResult { Reconnection: not true }));
        if (m_isFighting || message is GameFinishedEvent or SessionCreationResult or PlayerAccountLoadedEvent or OptionEvent)
            m_clearUntil = server.Loop.Now + s_whole;
        return server.Loop.Now < m_clearUntil || message.Descriptor.File.Package.Contains("strell", StringComparison.Ordinal) ? [new(message)] : m_chance.Next(6) switch
        {
            0 => [],
            1 => [new(message), new(message)],
            _ => [new(message)],
        };
    }
}
