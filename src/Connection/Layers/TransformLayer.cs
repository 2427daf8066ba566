/*
 * Links a layer to its child: derived classes convert in Write on the way down and in
 * OnDataReceived on the way up, while connecting, closing and disposal pass through to the child.
 */
namespace Corvane.Connection.Layers;

/// <summary>Turns the items of the layer below into its own, and back.</summary>
public abstract class TransformLayer<TUpper, TLower> : INetworkLayer<TUpper>
{
    protected readonly INetworkLayer<TLower> child;

    protected TransformLayer(INetworkLayer<TLower> child)
    {
        this.child = child;
        // Runs before the derived constructor's body, so the child must not deliver anything yet.
        child.OnData = OnDataReceived;
    }

    public Action<TUpper>? OnData { protected get; set; }

    public Action? OnConnectionClosed
    {
        set => child.OnConnectionClosed = value;
    }

    public virtual Task ConnectAsync(string host, int port, bool useSsl) => child.ConnectAsync(host, port, useSsl);

    public abstract bool Write(TUpper input);

    public void CloseAbruptly() => child.CloseAbruptly();

    public virtual void Dispose()
    {
        child.Dispose();
        GC.SuppressFinalize(this);
    }

    protected abstract void OnDataReceived(TLower input);
}
