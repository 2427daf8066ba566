namespace Engine.ContentBuilder;

/// <summary>What a tone is made of.</summary>
internal enum Timbre
{
    Sine,
    Triangle,
    Square,
    Saw,
    Noise,

    /// <summary>A plucked string.</summary>
    Pluck,

    /// <summary>A small bell, whose overtones fade first.</summary>
    Bell,
}

/// <summary>One tone: where it begins, its pitch in hertz at both ends, and its envelope in seconds.</summary>
internal sealed record Note
{
    internal Timbre Wave { get; init; }
    internal double At { get; init; }
    internal double From { get; init; }
    internal double To { get; init; }
    internal double Seconds { get; init; }
    internal double Volume { get; init; }
    internal double Attack { get; init; }
    internal double Release { get; init; }

    /// <summary>Seconds in which it loses half its loudness while it is held; 0 holds it.</summary>
    internal double Fall { get; init; }

    /// <summary>How far the pitch sways, as a share of it.</summary>
    internal double Vibrato { get; init; }

    /// <summary>From 0, dull, to 1.</summary>
    internal double Bright { get; init; }

    /// <summary>From -1, left, to 1.</summary>
    internal double Side { get; init; }
}

internal static class Instruments
{
    /// <summary>Adds a tone to two interleaved channels; what goes past the end is cut off, or wrapped round.</summary>
    internal static void Play(Note note, float[] mix, int rate, bool wraps)
    {
        int count = (int)((note.Seconds + note.Release) * rate), first = (int)(note.At * rate), frames = mix.Length / 2;
        var plucked = note.Wave == Timbre.Pluck ? new PluckedString(note.From, rate, note.Bright) : null;
        var chance = new Random(17); // the same sound in every build
        double phase = 0, dull = 0, smoothing = Math.Pow(Math.Clamp(note.Bright, 0, 1), 2);
        for (int i = 0; i < count; i++)
        {
            int at = first + i;
            if (at >= frames)
            {
                if (!wraps || frames == 0)
                    return;
                at %= frames;
            }
            double t = (double)i / rate, share = note.Seconds > 0 ? Math.Min(t / note.Seconds, 1) : 1;
            double hertz = note.From * Math.Pow(note.To / note.From, share) * (1 + note.Vibrato * Math.Sin(Math.Tau * 5.5 * t));
            phase += hertz / rate;
            double sample = plucked?.Next() ?? Sample(note.Wave, phase, hertz / rate, t, chance);
            if (smoothing < 1 && plucked == null)
                sample = dull += (sample - dull) * Math.Max(smoothing, 0.01);
            sample *= note.Volume * Envelope(note, t);
            mix[2 * at] += (float)(sample * Math.Min(1, 1 - note.Side));
            mix[2 * at + 1] += (float)(sample * Math.Min(1, 1 + note.Side));
        }
    }

    private static double Envelope(Note note, double t)
    {
        double level = note.Attack > 0 ? Math.Min(1, t / note.Attack) : 1;
        if (note.Fall > 0)
            level *= Math.Pow(0.5, t / note.Fall);
        if (t > note.Seconds)
            level *= Math.Pow(1 - (t - note.Seconds) / note.Release, 2);
        return level;
    }

    private static double Sample(Timbre wave, double phase, double step, double t, Random chance)
    {
        double p = phase - Math.Floor(phase);
        return wave switch
        {
            Timbre.Triangle => 4 * Math.Abs(p - 0.5) - 1,
            Timbre.Square => (p < 0.5 ? 1 : -1) + Smooth(p, step) - Smooth((p + 0.5) % 1, step),
            Timbre.Saw => 2 * p - 1 - Smooth(p, step),
            Timbre.Noise => 2 * chance.NextDouble() - 1,
            Timbre.Bell => Math.Sin(Math.Tau * phase + 2.5 * Math.Exp(-6 * t) * Math.Sin(Math.Tau * 3.51 * phase)),
            _ => Math.Sin(Math.Tau * phase),
        };
    }

    /// <summary>Rounds the jump of a wave, which would sound harsh.</summary>
    private static double Smooth(double p, double step)
    {
        if (p < step)
        {
            p /= step;
            return p + p - p * p - 1;
        }
        if (p > 1 - step)
        {
            p = (p - 1) / step;
            return p * p + p + p + 1;
        }
        return 0;
    }

    /// <summary>A string that was pulled near its end and let go; what runs round and round loses its edge.</summary>
    private sealed class PluckedString
    {
        private readonly double[] m_string;
        private readonly double m_keeps, m_speed;
        private double m_part, m_last, m_now;
        private int m_at;

        internal PluckedString(double hertz, int rate, double bright)
        {
            m_string = new double[Math.Max(2, (int)Math.Round(rate / hertz))];
            m_speed = (m_string.Length - 0.5) * hertz / rate; // a round takes half a sample less than the string is long
            m_keeps = 0.985 + 0.013 * Math.Clamp(bright, 0, 1);
            var chance = new Random(5);
            for (int i = 0; i < m_string.Length; i++)
            {
                const double PULLED = 0.2, SCRATCH = 0.35;
                double place = (double)i / m_string.Length;
                m_string[i] = 2 * Math.Min(place / PULLED, (1 - place) / (1 - PULLED)) + SCRATCH * (2 * chance.NextDouble() - 1);
            }
            double middle = m_string.Average(); // it would be heard as a thump
            for (int i = 0; i < m_string.Length; i++)
                m_string[i] -= middle;
        }

        /// <summary>Reads between the samples, since a string of whole samples is out of tune.</summary>
        internal double Next()
        {
            for (m_part += m_speed; m_part >= 1; m_part--)
                (m_last, m_now) = (m_now, Turn());
            return m_last + (m_now - m_last) * m_part;
        }

        private double Turn()
        {
            double now = m_string[m_at];
            int next = (m_at + 1) % m_string.Length;
            m_string[m_at] = m_keeps * (now + m_string[next]) / 2;
            m_at = next;
            return now;
        }
    }
}
