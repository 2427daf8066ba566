using System.Net;
using System.Net.Sockets;

namespace Corvane.Connection.Layers;

/// <summary>
/// What is under way inside this process: bytes on connections to a server that runs in it, and whatever else is added. Who drives the
/// clocks of both sides waits until nothing is, so that neither runs ahead. Connections to elsewhere don't count.
/// </summary>
public static class Traffic
{
    private static readonly Lock s_lock = new();
    private static readonly HashSet<int> s_served = [];

    // Both ways of each connection, by the port where it begins and the one where it ends.
    private static readonly Dictionary<(int From, int To), Way> s_ways = [];
    private static long s_underWay;

    public static bool IsNone => Interlocked.Read(ref s_underWay) == 0;

    /// <summary>What follows from a thing is added before the thing is taken away: so the sum is 0 only when all is over.</summary>
    public static void Add(long amount) => Interlocked.Add(ref s_underWay, amount);

    /// <summary>A port is served in this process from now on.</summary>
    public static void Serve(int port)
    {
        lock (s_lock)
            s_served.Add(port);
    }

    /// <summary>The port is closed, and who waits there will never be let in.</summary>
    public static void Close(int port)
    {
        lock (s_lock)
        {
            s_served.Remove(port);
            foreach (var ((from, to), way) in s_ways.Where(w => w.Key.To == port && !w.Value.IsRead).ToList())
            {
                way.Close();
                s_ways.Remove((from, to));
                s_ways.Remove((to, from));
            }
        }
    }

    /// <summary>Begins to follow one end of a connection; null when the other one isn't here.</summary>
    internal static End? Follow(Socket socket, bool isServer)
    {
        try
        {
            int here = ((IPEndPoint)socket.LocalEndPoint!).Port, there = ((IPEndPoint)socket.RemoteEndPoint!).Port;
            lock (s_lock)
            {
                if (!s_served.Contains(isServer ? here : there))
                    return null;
                // A client that gave up while it connected never came to read, and another one has got its port.
                if (isServer && s_ways.TryGetValue((there, here), out var former) && !former.IsOpen)
                {
                    s_ways.Remove((there, here));
                    s_ways.Remove((here, there));
                }
                var end = new End(Find((there, here)), Find((here, there)));
                end.Incoming.BeginReading();
                if (!isServer)
                    end.Outgoing.AwaitReader();
                return end;
            }
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            return null; // gone already
        }
    }

    private static Way Find((int From, int To) ports)
    {
        if (!s_ways.TryGetValue(ports, out var way))
            s_ways.Add(ports, way = new(ports));
        return way;
    }

    /// <summary>One end of a connection.</summary>
    internal sealed class End(Way incoming, Way outgoing)
    {
        private int m_hasClosed;

        public Way Incoming => incoming;

        public Way Outgoing => outgoing;

        public void Sends(int bytes) => outgoing.Add(bytes);

        public void HasHandled(int bytes) => incoming.Add(-bytes);

        /// <summary>That too has to reach the other end.</summary>
        public void Closes()
        {
            if (Interlocked.Exchange(ref m_hasClosed, 1) == 0)
                outgoing.Add(1);
        }

        /// <summary>Nobody reads here any more.</summary>
        public void IsOver()
        {
            lock (s_lock)
            {
                incoming.Close();
                if (!outgoing.IsOpen)
                {
                    s_ways.Remove(incoming.Ports);
                    s_ways.Remove(outgoing.Ports);
                }
            }
        }
    }

    /// <summary>One direction of a connection. It counts once somebody reads there, or is sure to.</summary>
    internal sealed class Way((int From, int To) ports)
    {
        private readonly Lock m_lock = new();
        private long m_underWay;
        private bool m_isAwaited;

        public (int From, int To) Ports => ports;

        public bool IsOpen { get; private set; } = true;

        public bool IsRead { get; private set; }

        private bool Counts => IsRead || m_isAwaited;

        public void Add(long bytes)
        {
            lock (m_lock)
            {
                if (!IsOpen)
                    return;
                m_underWay += bytes;
                if (Counts)
                    Traffic.Add(bytes);
            }
        }

        /// <summary>The other end is open only once the server has let it in.</summary>
        public void AwaitReader()
        {
            lock (m_lock)
            {
                if (IsRead || m_isAwaited)
                    return;
                m_isAwaited = true;
                Add(1);
            }
        }

        public void BeginReading()
        {
            lock (m_lock)
            {
                if (IsOpen && !Counts)
                    Traffic.Add(m_underWay);
                IsRead = true;
                if (m_isAwaited)
                    Add(-1);
            }
        }

        /// <summary>What hasn't been read never will be.</summary>
        public void Close()
        {
            lock (m_lock)
            {
                if (IsOpen && Counts)
                    Traffic.Add(-m_underWay);
                IsOpen = false;
            }
        }
    }
}
