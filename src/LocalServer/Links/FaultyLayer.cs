/*
 * Sits between a link and the layer below it and disturbs the bytes as the settings in
 * Misbehaviour ask. Each direction has a Way of its own, with its own queue: Write goes through
 * m_out to the child, and received data through m_in to OnData. While nothing is wrong a Way hands
 * bytes straight on; otherwise it holds them, and one Send loop passes them on until the queue is
 * empty.
 */
using Corvane.Connection.Layers;

namespace Corvane.ZEP.LocalServer.Links;

/// <summary>Holds back, joins and cuts what passes, as networks do.</summary>
internal sealed class FaultyLayer : TransformLayer<byte[], byte[]>
{
    // A bad link's, each way; the last is bytes a second.
    private static readonly TimeSpan s_delay = TimeSpan.FromSeconds(0.2), s_step = TimeSpan.FromSeconds(0.1);
    private const int RATE = 10_000;

    private readonly Way m_out, m_in;
    /// <summary>
    /// Volatile, as a Send loop may read it on another thread than the one that disposes.
    /// </summary>
    private volatile bool m_isOver;

    public FaultyLayer(INetworkLayer<byte[]> child, Misbehaviour faults, TimeProvider clock) : base(child)
    {
        m_out = new(faults, clock, child.Write) { IsOut = true };
        m_in = new(faults, clock, Take);
    }

    public override bool Write(byte[] input) => m_out.Pass(input);

    public override void Dispose()
    {
        // Set before the base goes, so that held input that comes due meanwhile is dropped.
        m_isOver = true;
        base.Dispose();
    }

    protected override void OnDataReceived(byte[] input) => m_in.Pass(input);

    /// <summary>Who has gone says nothing more.</summary>
    private bool Take(byte[] input)
    {
        if (!m_isOver)
            OnData?.Invoke(input);
        return true;
    }

    private sealed class Way(Misbehaviour faults, TimeProvider clock, Func<byte[], bool> pass)
    {
        private readonly Lock m_lock = new();
        private readonly List<byte[]> m_held = [];
        private bool m_sending;

        /// <summary>From the server to the client.</summary>
        public bool IsOut { get; init; }

        /// <summary>
        /// With a delay of 1 second and a slow link, 1.2 seconds out and 0.2 in. It is read anew
        /// each time, so a change of the faults works on open links.
        /// </summary>
        private TimeSpan Delay => (IsOut ? faults.Delay : default) + (faults.IsSlow ? s_delay : default);

        private int PieceSize => IsOut ? faults.PieceSize : 0;

        public bool Pass(byte[] input)
        {
            lock (m_lock)
            {
                // While a loop is sending, new bytes must queue as well, or they would overtake
                // those held. Held bytes return true before they are delivered.
                if (!m_sending && !faults.IsSilent && Delay == default && PieceSize == 0)
                    return pass(input);
                m_held.Add(input);
                if (!m_sending)
                {
                    m_sending = true;
                    Traffic.Add(1);
                    // Runs on this thread, within the lock, up to its first real wait; the same
                    // thread may enter the lock again there.
                    _ = Send();
                }
                return true;
            }
        }

        private async Task Send()
        {
            while (true)
            {
                await Rest(Delay);
                while (faults.IsSilent)
                    await Rest(s_step);
                byte[] bytes;
                lock (m_lock)
                {
                    // Joins all that is held, so three writes of 10 bytes leave as one of 30.
                    bytes = [.. m_held.SelectMany(static b => b)];
                    m_held.Clear();
                    // Decided within the lock, so Pass either finds the loop still running or
                    // starts a new one, and no bytes are left behind.
                    if (bytes.Length == 0)
                    {
                        m_sending = false;
                        Traffic.Add(-1);
                        return;
                    }
                }
                // 5,000 bytes take half a second.
                if (faults.IsSlow)
                    await Rest(TimeSpan.FromSeconds((double)bytes.Length / RATE));
                // 10 bytes in pieces of 4 go as 4, 4 and 2.
                foreach (byte[] piece in bytes.Chunk(PieceSize > 0 ? PieceSize : bytes.Length))
                {
                    pass(piece);
                    await Task.Yield();
                }
            }
        }

        /// <summary>Nothing is under way meanwhile. Whoever ends the rest counts it again, before his clock goes on.</summary>
        private async Task Rest(TimeSpan time)
        {
            // The continuation is attached before the count goes down, and runs as part of the
            // timer's end, so a clock moved on by hand sees the work counted again at once.
            var rest = Task.Delay(time, clock).ContinueWith(static _ => Traffic.Add(1), default, TaskContinuationOptions.ExecuteSynchronously, TaskScheduler.Default);
            Traffic.Add(-1);
            await rest;
        }
    }
}
