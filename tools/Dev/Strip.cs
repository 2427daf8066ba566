using Engine;
using SkiaSharp;

namespace Corvane.ZEP.Dev;

/// <summary>Pictures of the window side by side, taken at certain times after the first.</summary>
/// <param name="times">In seconds.</param>
/// <param name="width">Of the window.</param>
/// <param name="height">Of the window.</param>
/// <param name="focus">The part of it that is shown; all when null.</param>
internal sealed class Strip(float[] times, int width, int height, SKRect? focus = null) : IDisposable
{
    private const int COLUMNS = 3, GAP = 4;

    private readonly SKSurface m_pictures = SKSurface.Create(new SKImageInfo(width / 2 * Math.Min(COLUMNS, times.Length), height / 2 * ((times.Length + COLUMNS - 1) / COLUMNS)));
    private Task m_work = Task.CompletedTask;
    private int m_taken;
    private double m_begin = double.NaN;

    public bool IsFull => m_taken == times.Length;

    /// <summary>Called after each frame; takes a picture if its time has come, and tells so.</summary>
    public bool Take()
    {
        if (double.IsNaN(m_begin))
            m_begin = Clock.Now;
        if (IsFull || Clock.Now < m_begin + times[m_taken])
            return false;
        var frame = Bench.Picture();
        frame.SetImmutable(); // or each picture would be copied once more
        int x = m_taken % COLUMNS * width / 2, y = m_taken / COLUMNS * height / 2;
        // Beside the next frames.
        m_work = m_work.ContinueWith(_ =>
        {
            using (frame)
            using (var picture = SKImage.FromBitmap(frame))
            {
                m_pictures.Canvas.DrawImage(picture, focus ?? new SKRect(0, 0, width, height), new SKRect(x, y, x + width / 2 - GAP, y + height / 2 - GAP),
                    new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
            }
        }, TaskScheduler.Default);
        m_taken++;
        return true;
    }

    public void Save(string file)
    {
        m_work.Wait();
        // A strip that ended early has no empty rows.
        using var used = m_pictures.Snapshot(new(0, 0, m_pictures.Canvas.DeviceClipBounds.Width, height / 2 * ((m_taken + COLUMNS - 1) / COLUMNS)));
        using var all = used.Encode();
        File.WriteAllBytes(file, all.ToArray());
    }

    public void Dispose()
    {
        m_work.Wait();
        m_pictures.Dispose();
    }
}
