namespace Corvane.Connection.Layers;

/// <summary>One layer of a connection's stack. It carries items of one type up and takes them for writing.</summary>
public interface INetworkLayer<T> : IDisposable
{
    /// <summary>Ends when this layer and all below it are connected, or fails with the reason.</summary>
    Task ConnectAsync(string host, int port, bool useSsl);

    /// <summary>True when the item was handed on to the layer below, or to the socket.</summary>
    bool Write(T input);

    /// <summary>Gets each item that comes up, on the receive thread.</summary>
    Action<T>? OnData { set; }

    /// <summary>Called on the receive thread when the connection has ended by itself; never after a disposal.</summary>
    Action? OnConnectionClosed { set; }

    /// <summary>Closes the socket as if the network had failed.</summary>
    void CloseAbruptly();
}
