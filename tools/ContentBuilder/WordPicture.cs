using System.Globalization;
using System.Text;
using SkiaSharp;

namespace Engine.ContentBuilder;

/// <summary>Words that are pictures, as outlines in our own frame: pictures/words/word.svg.</summary>
internal sealed class WordPicture : IDisposable
{
    public const string FRAME = "pictures/words/word.svg";

    private const int SIZE = 110, MARGIN = 24;

    private readonly SKTypeface m_typeface = SKTypeface.FromData(SKData.CreateCopy(FontFiles.Find("Inter-Bold")));
    private readonly SKFont m_font;

    public WordPicture()
    {
        m_font = new(m_typeface, SIZE);
    }

    /// <summary>The frame says where the outlines go, {word}, and is as wide as they need, {width}.</summary>
    public byte[] Draw(byte[] frame, string word)
    {
        using var path = m_font.GetTextPath(word, new SKPoint(MARGIN, SIZE + MARGIN));
        string width = MathF.Ceiling(path.Bounds.Right + MARGIN).ToString(CultureInfo.InvariantCulture);
        return Encoding.UTF8.GetBytes(Encoding.UTF8.GetString(frame).Replace("{word}", path.ToSvgPathData()).Replace("{width}", width));
    }

    public void Dispose()
    {
        m_font.Dispose();
        m_typeface.Dispose();
    }
}
