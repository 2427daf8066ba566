using Corvane.Connection.Layers;

namespace Corvane.ZEP.LocalServer.Links;

/// <summary>Holds back, joins and cuts what is written, as networks do.</summary>
internal sealed class FaultyLayer(INetworkLayer<byte[]> child, Misbehaviour faults, TimeProvider clock) : TransformLayer<byte[], byte[]>(child)
{
    private readonly Lock m_lock = new();
    private readonly List<byte[]> m_held = [];
    private bool m_sending;

    public override bool Write(byte[] input)
    {
        lock (m_lock)
        {
            if (!m_sending && faults is { Delay.Ticks: 0, PieceSize: 0 })
                return child.Write(input);
            m_held.Add(input);
            if (!m_sending)
            {
                m_sending = true;
                _ = Send();
            }
            return true;
        }
    }

    protected override void OnDataReceived(byte[] input) => OnData?.Invoke(input);

    private async Task Send()
    {
        while (true)
        {
            // Counted by whoever ends the delay, before his clock goes on.
            await Task.Delay(faults.Delay, clock).ContinueWith(static _ => Traffic.Add(1), default, TaskContinuationOptions.ExecuteSynchronously, TaskScheduler.Default);
            byte[] bytes;
            lock (m_lock)
            {
                bytes = [.. m_held.SelectMany(static b => b)];
                m_held.Clear();
                if (bytes.Length == 0)
                {
                    m_sending = false;
                    Traffic.Add(-1);
                    return;
                }
            }
            foreach (byte[] piece in bytes.Chunk(faults.PieceSize > 0 ? faults.PieceSize : bytes.Length))
            {
                child.Write(piece);
                await Task.Yield();
            }
            Traffic.Add(-1);
        }
    }
}
