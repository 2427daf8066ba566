using System.Net;

namespace Corvane.Http;

/// <summary>The system's proxy for all but this machine itself, which a proxy elsewhere can't reach.</summary>
internal sealed class OutwardProxy : IWebProxy
{
    private static IWebProxy System => HttpClient.DefaultProxy;

    public ICredentials? Credentials { get => System.Credentials; set => System.Credentials = value; }

    /// <summary>Without the user's password, since errors name the address; Credentials have it as well.</summary>
    public Uri? GetProxy(Uri destination) => !IsBypassed(destination) && System.GetProxy(destination) is { } proxy ? new UriBuilder(proxy) { UserName = "", Password = "" }.Uri : null;

    public bool IsBypassed(Uri host) => host.IsLoopback || System.IsBypassed(host);
}
