using System.Buffers.Binary;
using System.Diagnostics;

namespace Corvane.ZEP.Network;

/// <summary>Makes pings and measures how long their echoes take. Echoes come on the receive thread.</summary>
internal sealed class PingStatistics
{
    private const int PAYLOAD_SIZE = 56, SAMPLES = 200;

    private readonly Lock m_lock = new();
    private readonly Stopwatch m_stopwatch = new();

    // A ring; the newest sample is the one before the next place.
    private readonly int[] m_samples = new int[SAMPLES];
    private int m_count;
    private int? m_maximum;
    private long m_nextId, m_lastReceivedId;

    /// <summary>The server answers pings at all. Links come and go meanwhile.</summary>
    public bool IsAnswered { get; set; }

    public int? Maximum
    {
        get
        {
            lock (m_lock)
                return m_maximum;
        }
    }

    /// <summary>Begins again for a new connection.</summary>
    public void Restart()
    {
        lock (m_lock)
        {
            m_count = 0;
            m_maximum = null;
            m_nextId = 0;
            m_lastReceivedId = -1;
            m_stopwatch.Restart();
        }
    }

    public byte[] MakePing()
    {
        byte[] payload = new byte[PAYLOAD_SIZE];
        lock (m_lock)
        {
            BinaryPrimitives.WriteInt64LittleEndian(payload, m_nextId++);
            BinaryPrimitives.WriteInt64LittleEndian(payload.AsSpan(8), m_stopwatch.ElapsedMilliseconds);
        }
        return payload;
    }

    /// <summary>The time that a ping took, or none for what is no echo of one.</summary>
    public int? Record(byte[] payload)
    {
        if (payload.Length != PAYLOAD_SIZE)
            return null;
        long id = BinaryPrimitives.ReadInt64LittleEndian(payload);
        lock (m_lock)
        {
            int duration = (int)(m_stopwatch.ElapsedMilliseconds - BinaryPrimitives.ReadInt64LittleEndian(payload.AsSpan(8)));
            if (id != m_lastReceivedId + 1)
            {
                long missing = id - m_lastReceivedId - 1;
                EngineLog.Warning($"{missing} ping(s) missing. Last received was {m_lastReceivedId}, current one is {id}.");
            }
            m_lastReceivedId = Math.Max(m_lastReceivedId, id);
            m_samples[m_count++ % SAMPLES] = duration;
            IsAnswered = true;
            m_maximum = Math.Max(duration, m_maximum ?? duration);
            return duration;
        }
    }

    /// <summary>The mean of the newest samples; none without any.</summary>
    public int? Average(int samplesCount)
    {
        lock (m_lock)
        {
            int count = Math.Min(Math.Min(SAMPLES, m_count), samplesCount);
            if (count <= 0)
                return null;
            long sum = 0;
            for (int i = 1; i <= count; i++)
                sum += m_samples[(m_count - i) % SAMPLES];
            return (int)(sum / count);
        }
    }
}
