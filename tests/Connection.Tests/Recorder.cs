using Corvane.Connection.Layers;

namespace Connection.Tests;

/// <summary>A layer that keeps what is written to it and hands up what a test gives it.</summary>
internal sealed class Recorder : INetworkLayer<byte[]>
{
    public List<byte[]> Written { get; } = [];

    public Action<byte[]>? OnData { get; set; }

    public Action? OnConnectionClosed { get; set; }

    public Task ConnectAsync(string host, int port, bool useSsl) => Task.CompletedTask;

    public bool Write(byte[] input)
    {
        Written.Add(input);
        return true;
    }

    public void CloseAbruptly()
    {
    }

    public void Dispose()
    {
    }
}
