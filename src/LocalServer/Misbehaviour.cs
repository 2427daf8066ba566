using Corvane.Strell;
using Corvane.Strell.Auth;
using Corvane.ZEP.Games.CommonMessages;
using Google.Protobuf;

namespace Corvane.ZEP.LocalServer;

/// <summary>How far a sign-in has come.</summary>
public enum SignInStep
{
    /// <summary>The socket is open, nothing was said.</summary>
    Accepted,
    VersionsReceived,
    SchemesOffered,
    KeySent,
    CredentialsReceived,
    SessionCreated,
}

/// <summary>A message that goes out in place of another one.</summary>
/// <param name="Message">What is said.</param>
/// <param name="Later">Seconds by which it comes later than what is said behind it; with 0 it only comes behind what else is said in the same moment.</param>
public readonly record struct Said(IMessage Message, double? Later = null);

/// <summary>Faults that a server can be asked for at any moment; more are on <see cref="GameServices.GameServer"/>.</summary>
public sealed class Misbehaviour
{
    /// <summary>The server hangs up without a word when a sign-in has come this far.</summary>
    public SignInStep? HangsUpAt { get; set; }

    /// <summary>Offers a sign-in with nothing but a password. Every program of the machine reaches the port, so only a test may ask for it.</summary>
    public bool TakesPasswordAlone { get; set; }

    /// <summary>Everybody is refused with this error.</summary>
    public AuthenticationError? Refuses { get; set; }

    /// <summary>The server closes in the moment after it has refused somebody, rather than waiting for the client to do it.</summary>
    public bool HangsUpOnRefusal { get; set; }

    /// <summary>A new client is sent away with this reason, before any sign-in.</summary>
    public DisconnectionReason? SendsAway { get; set; }

    /// <summary>The account can't be loaded; this is the error's identifier.</summary>
    public Uuid? AccountError { get; set; }

    /// <summary>The link is a bad one, both ways: 0.2 seconds late each, and 10 kB a second.</summary>
    public bool IsSlow { get; set; }

    /// <summary>Nothing passes, either way; all of it comes when this is over.</summary>
    public bool IsSilent { get; set; }

    /// <summary>What the server says waits for so long; the frames of that time go out in one piece.</summary>
    public TimeSpan Delay { get; set; }

    /// <summary>
    /// Makes a stranger of the server, whose habits are others. It is given a copy of each message of game and chat before that goes out,
    /// and answers what is said in its place: nothing, the same twice, later, or with another value.
    /// </summary>
    public Func<IMessage, IEnumerable<Said>>? Stranger { get; set; }

    /// <summary>Whatever goes out is cut into pieces of so many bytes; 0 for none.</summary>
    public int PieceSize { get; set; }

    /// <summary>Says a message as the stranger would, if there is one.</summary>
    internal void Say(IMessage message, ServerLoop loop, Action<IMessage> write)
    {
        if (Stranger is not { } stranger)
        {
            write(message);
            return;
        }
        foreach (var said in stranger(message.Descriptor.Parser.ParseFrom(message.ToByteString())).ToList())
        {
            if (said.Later is not { } seconds)
                write(said.Message);
            else
                loop.Post(() => loop.After(TimeSpan.FromSeconds(seconds), () => write(said.Message)));
        }
    }
}
