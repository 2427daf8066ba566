using SkiaSharp;
using HbBlob = HarfBuzzSharp.Blob;
using HbFace = HarfBuzzSharp.Face;
using HbFont = HarfBuzzSharp.Font;

namespace Engine;

/// <summary>One face of letters. What it lacks is taken from its fallbacks, in order.</summary>
public sealed class Font : Asset
{
    /// <summary>Shaping works in these parts of the font size, so its results serve every size.</summary>
    internal const int EM = 1 << 16;

    private readonly byte[] m_data;
    private readonly SKTypeface m_typeface;

    /// <summary>Takes the bytes of a TrueType or OpenType file.</summary>
    public Font(string name, ReadOnlySpan<byte> file)
    {
        Name = name;
        // Both libraries read the file in place for as long as the font lives.
        m_data = GC.AllocateUninitializedArray<byte>(file.Length, pinned: true);
        file.CopyTo(m_data);
        nint start = System.Runtime.InteropServices.Marshal.UnsafeAddrOfPinnedArrayElement(m_data, 0);
        m_typeface = SKTypeface.FromData(SKData.Create(start, m_data.Length)) ?? throw new InvalidDataException($"'{name}' is no font.");
        using var face = new HbFace(new HbBlob(start, m_data.Length, HarfBuzzSharp.MemoryMode.ReadOnly), 0);
        Shaping = new HbFont(face);
        Shaping.SetScale(EM, EM);
        Shaping.SetFunctionsOpenType();
        using var em = new SKFont(m_typeface, 1000);
        Ascent = -em.Metrics.Ascent / 1000;
        Descent = em.Metrics.Descent / 1000;
    }

    /// <summary>Raised when glyphs lost their places in the texture: whoever keeps quads of a text makes them again.</summary>
    public static event Action? Rebuilt;

    /// <summary>The face for bold parts; without one the letters are thickened.</summary>
    public Font? Bold { get; set; }

    /// <summary>Fonts for characters that this one lacks.</summary>
    public IReadOnlyList<Font> Fallbacks { get; set; } = [];

    /// <summary>Height above and depth below the baseline, in parts of the font size.</summary>
    public float Ascent { get; }

    public float Descent { get; }

    internal HbFont Shaping { get; }

    internal SKTypeface Typeface => m_typeface;

    public bool Has(int character) => Shaping.TryGetNominalGlyph(character, out _);

    internal static void RaiseRebuilt() => Rebuilt?.Invoke();

    /// <summary>The font that draws a character: this one, else the first fallback that has it.</summary>
    internal Font For(int character)
    {
        if (Has(character))
            return this;
        for (int i = 0; i < Fallbacks.Count; i++)
        {
            if (Fallbacks[i].Has(character))
                return Fallbacks[i];
        }
        return this;
    }

    protected internal override void Release()
    {
        GlyphAtlas.Forget(this);
        Shaping.Dispose();
        m_typeface.Dispose();
    }
}
