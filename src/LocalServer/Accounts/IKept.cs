namespace Corvane.ZEP.LocalServer.Accounts;

/// <summary>What <see cref="AccountStore.Keep"/> keeps for an account, beside what messages tell.</summary>
public interface IKept
{
    /// <summary>Its name in players' files. It stays, whatever the class is called: under another one nobody would find what he has.</summary>
    static abstract string Kind { get; }
}
