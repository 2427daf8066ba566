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
    private int m_taken;
    private double m_begin = double.NaN;

    public bool IsFull => m_taken == times.Length;

    /// <summary>Called after each frame; takes a picture if its time has come.</summary>
    public void Take()
    {
        if (double.IsNaN(m_begin))
            m_begin = Clock.Now;
        if (IsFull || Clock.Now < m_begin + times[m_taken])
            return;
        using var frame = Bench.Picture();
        using var picture = SKImage.FromBitmap(frame);
        int x = m_taken % COLUMNS * width / 2, y = m_taken / COLUMNS * height / 2;
        m_pictures.Canvas.DrawImage(picture, focus ?? new SKRect(0, 0, width, height), new SKRect(x, y, x + width / 2 - GAP, y + height / 2 - GAP),
            new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        m_taken++;
    }

    public void Save(string file)
    {
        using var all = m_pictures.Snapshot().Encode();
        File.WriteAllBytes(file, all.ToArray());
    }

    public void Dispose() => m_pictures.Dispose();
}
