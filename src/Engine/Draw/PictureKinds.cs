using System.Collections.Concurrent;
using System.Globalization;

namespace Engine;

/// <summary>Pictures on the graphics card: pages with many sprites, and single ones.</summary>
internal sealed class TextureKind() : AssetKind("Texture", typeof(Texture))
{
    /// <summary>The setting of a picture that goes on beyond its edges.</summary>
    internal const string REPEATS = "repeats";

    /// <summary>The setting of a page of sprites.</summary>
    internal const string PAGE = "page";

    // In pixels. Smaller ones save little; among them are those of cards, which are looked at closely.
    private const int SMALL = 1 << 19;

    // In pixels. Up to there a window shows nearly all sprites at half their size, so that small pages are held so, too: a board has dozens.
    private const int LOW_WINDOW = 800;

    // Pictures that were drawn larger than that, by their files' names and lengths: they needn't be read twice again.
    private static readonly ConcurrentDictionary<(string File, int Length), bool> s_large = [];

    // Seconds for which a picture stays whole without being needed so, as usual and while pictures are spared.
    private const double UNNEEDED = 30, UNNEEDED_SPARING = 10;
    private const double BETWEEN_LOOKS = 0.3;

    // Whole pictures that are on their way.
    private static readonly List<Operation> s_awaited = [];

    // All that can be held at half their size.
    private static readonly List<WeakReference<Texture>> s_all = [];
    private static double s_looked;

    /// <summary>Whether large pictures are held at half their size until they are drawn larger: for players, whose frames go on meanwhile.</summary>
    internal static bool HoldsHalves { get; set; }

    internal static bool AwaitsWhole
    {
        get
        {
            if (s_awaited.Count > 0)
                s_awaited.RemoveAll(static o => o.Done);
            return s_awaited.Count > 0;
        }
    }

    /// <summary>Whether pictures that aren't drawn larger go back to half their size sooner. Those that were whole before are so again afterwards.</summary>
    internal static bool Spares
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            foreach (var known in s_all)
            {
                if (!known.TryGetTarget(out var texture))
                    continue;
                if (value)
                    texture.WasWhole = !texture.IsHalf;
                else if (texture.WasSpared && texture.IsHeld && texture.WasWhole)
                    texture.NeedWhole();
                texture.WasSpared = false;
            }
        }
    }

    /// <summary>Looks now and then for a picture that is whole for nothing. Each is spared once, so that none goes back and forth.</summary>
    internal static void Step()
    {
        if (Clock.Real - s_looked < BETWEEN_LOOKS)
            return;
        s_looked = Clock.Real;
        double since = Clock.Real - (Spares ? UNNEEDED_SPARING : UNNEEDED);
        s_all.RemoveAll(static known => !known.TryGetTarget(out _));
        foreach (var known in s_all)
        {
            if (!known.TryGetTarget(out var texture) || texture.IsHalf || !texture.IsHeld || texture.LastLarge > since || texture.WasSpared)
                continue;
            texture.WasSpared = true;
            texture.Hold(half: true);
            return;
        }
    }

    /// <summary>Gives a texture its whole picture, or half of it, in place of what it holds.</summary>
    internal static void ReadAgain(Texture texture, byte[] file, bool half)
    {
        var operation = new Operation();
        if (!half)
        {
            s_large[(texture.Name, file.Length)] = true;
            s_awaited.Add(operation);
        }
        LoadQueue.RunBeside(operation, () =>
        {
            var picture = Picture.DecodeBriefly(file);
            var smaller = picture.MakeSmaller();
            if (half)
            {
                picture.Free();
                (picture, smaller) = (smaller[0], smaller[1..]);
            }
            var fresh = new Handover(new(picture.Width, picture.Height, mipmaps: true) { Repeats = texture.Repeats }, picture, smaller);
            LoadQueue.AddRow(operation, () =>
            {
                // It may have been needed otherwise meanwhile.
                if (texture.IsHalf == half)
                {
                    if (!fresh.Advance())
                        return false;
                    texture.TakeOver(fresh.Texture);
                }
                operation.End();
                return true;
            });
        });
    }

    internal override object Prepare(byte[] file, AssetEntry entry)
    {
        // Most pictures are never seen by a program that doesn't draw.
        if (Window.Mode == GraphicsMode.None)
            return file;
        // Where the processor draws, a driver takes several frames to make the smaller ones, however small the picture is.
        var picture = Picture.DecodeBriefly(file);
        var smaller = picture.MakeSmaller();
        bool repeats = entry.Settings == REPEATS;
        bool isWorthIt = picture.Width * picture.Height > SMALL || (entry.Settings == PAGE && Window.Height <= LOW_WINDOW);
        if (!HoldsHalves || !isWorthIt)
            return new Handover(new(picture.Width, picture.Height, mipmaps: true) { Name = entry.Name, Repeats = repeats }, picture, smaller);
        var (width, height) = (picture.Width, picture.Height);
        if (!s_large.ContainsKey((entry.Name, file.Length)))
        {
            picture.Free();
            (picture, smaller) = (smaller[0], smaller[1..]);
        }
        return new Handover(new(width, height, picture, file) { Name = entry.Name, Repeats = repeats }, picture, smaller);
    }

    internal override bool Advance(object prepared, AssetEntry entry) => prepared is not Handover handover || handover.Advance();

    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
    {
        if (prepared is byte[] file)
            return new Texture(file) { Name = entry.Name, Repeats = entry.Settings == REPEATS };
        var handover = (Handover)prepared;
        while (!handover.Advance())
        {
        }
        if (handover.Texture.CanBeHalf)
            s_all.Add(new(handover.Texture));
        return handover.Texture;
    }

    /// <summary>A texture whose pixels are handed over little by little: a large picture takes a processor that draws several frames.</summary>
    private sealed class Handover(Texture texture, Picture picture, List<Picture> smaller)
    {
        private const int PIXELS_AT_ONCE = 1 << 18;

        private int m_rows, m_levels;

        internal Texture Texture => texture;

        /// <summary>Writes some more; true when all is there.</summary>
        internal bool Advance()
        {
            if (m_rows < picture.Height)
            {
                int count = Math.Min(Math.Max(PIXELS_AT_ONCE / picture.Width, 1), picture.Height - m_rows);
                texture.Write(0, m_rows, picture.Width, count, picture.Pixels.Span[(m_rows * picture.Width * 4)..]);
                m_rows += count;
                return false;
            }
            if (m_levels < smaller.Count)
            {
                if (m_levels == 0)
                    picture.Free();
                var next = smaller[m_levels];
                texture.WriteSmaller(next, ++m_levels, isLast: m_levels == smaller.Count);
                next.Free();
                return false;
            }
            texture.IsOpaque = picture.IsOpaque;
            return true;
        }
    }
}

/// <summary>
/// Sprites; their settings are numbers: x, y from the top, width and height on the page, the pivot's two shares, pixels a unit and
/// the borders left, bottom, right, top.
/// </summary>
internal sealed class SpriteKind() : AssetKind("Sprite", typeof(Sprite))
{
    internal override bool ReadsFile => false;

    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
    {
        if (!scope.TryFind(typeof(Texture), entry.File, out var found, out string? problem) || found is not Texture page)
            throw new InvalidDataException(problem ?? $"There is no page {entry.File}.");
        float[] s = Array.ConvertAll(entry.Settings.Split(' '), n => float.Parse(n, CultureInfo.InvariantCulture));
        var place = new Rect(s[0], page.Height - s[1] - s[3], s[2], s[3]);
        bool shares = place.Width != page.Width || place.Height != page.Height;
        return new Sprite(page, place, new(s[4], s[5]), s[6], new Vector4(s[7], s[8], s[9], s[10]))
        {
            Name = entry.Name,
            Packing = shares ? Packing.Rectangle : Packing.None,
        };
    }
}
