namespace Corvane.ZEP.LocalServer.Accounts;

/// <summary>A player who is known here.</summary>
/// <param name="Nickname">Null until one was chosen.</param>
/// <param name="Tag">Tells players of the same nickname apart.</param>
public sealed record Account(long Id, string Login, string? Nickname, string Tag, string Language, bool IsGuest)
{
    /// <summary>How the program around the server knows him; without a nickname the second is empty.</summary>
    public (string Login, string Name) Names => (Login, Nickname ?? "");
}
