using Corvane.Strell;
using Corvane.Strell.Auth;
using Corvane.ZEP.Games.CommonMessages;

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

    /// <summary>Whatever goes out is cut into pieces of so many bytes; 0 for none.</summary>
    public int PieceSize { get; set; }
}
