using System.Net;

namespace Corvane.Http;

/// <summary>The system's proxy for all but this machine itself, which a proxy elsewhere can't reach.</summary>
internal sealed class OutwardProxy : IWebProxy
{
    private static IWebProxy System => HttpClient.DefaultProxy;

    public ICredentials? Credentials { get => System.Credentials; set => System.Credentials = value; }

    public Uri? GetProxy(Uri destination) => IsBypassed(destination) ? null : System.GetProxy(destination);

    public bool IsBypassed(Uri host) => host.IsLoopback || System.IsBypassed(host);
}
