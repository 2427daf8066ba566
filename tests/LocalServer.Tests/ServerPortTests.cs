/*
 * Checks that a ServerPort goes on accepting when its callback throws for one link: the first
 * connection fails, and the second must still arrive within ten seconds.
 */
using System.Net;
using System.Net.Sockets;
using Corvane.ZEP.LocalServer.Links;

namespace LocalServer.Tests;

public sealed class ServerPortTests
{
    [Fact]
    public async Task A_link_that_fails_closes_no_port()
    {
        int links = 0;
        var another = new TaskCompletionSource();
        // Port 0 lets the system choose a free one; port.Number tells which.
        using var port = new ServerPort(0, link =>
        {
            link.Dispose();
            if (++links == 1)
                throw new SocketException((int)SocketError.TooManyOpenSockets);
            another.SetResult();
        });
        using TcpClient first = new(), second = new();
        await first.ConnectAsync(IPAddress.Loopback, port.Number);
        await second.ConnectAsync(IPAddress.Loopback, port.Number);
        await another.Task.WaitAsync(TimeSpan.FromSeconds(10));
    }
}
