namespace Engine.ContentBuilder;

/// <summary>Lays pictures out on pages, highest first, in rows. A page is no larger than what lies on it.</summary>
internal static class AtlasPacker
{
    public const int SIZE = 2048;

    // A page is in memory as a whole when one of its pictures is, and at twice its size when one is shown large.
    private const int HEIGHT = SIZE / 4;

    // In pixels. Larger pictures are seldom shown together, so each gets a page for itself.
    private const int SHARING = 320 * 320;

    /// <summary>Round each picture, filled with its edge, so that smaller mipmaps don't mix neighbours.</summary>
    public const int MARGIN = 4;

    // Pictures begin at such places, so that the smaller mipmaps of one look the same wherever it lies.
    private const int STEP = 8;

    /// <summary>Larger pictures would waste a page and get a texture of their own.</summary>
    public static bool Fits(Picture p) => p.Width <= SIZE / 2 && Room(p.Height) <= SIZE / 2;

    /// <summary>The pages, and for each picture its page and place.</summary>
    public static (List<Picture> Pages, (int Page, int X, int Y)[] Places) Pack(IReadOnlyList<Picture> pictures)
    {
        var places = new (int Page, int X, int Y)[pictures.Count];
        var sizes = new List<(int Width, int Height)>();
        int shared = -1, x = SIZE, y = SIZE, row = 0;
        foreach (int i in Enumerable.Range(0, pictures.Count).OrderByDescending(i => pictures[i].Height).ThenByDescending(i => pictures[i].Width).ThenBy(i => i))
        {
            int width = Room(pictures[i].Width), height = Room(pictures[i].Height);
            if (pictures[i].Width * pictures[i].Height > SHARING)
            {
                places[i] = (sizes.Count, MARGIN, MARGIN);
                sizes.Add((width, height));
                continue;
            }
            if (x + width > SIZE)
            {
                (x, y, row) = (0, y + row, height);
                if (y + height > HEIGHT)
                {
                    (shared, y) = (sizes.Count, 0);
                    sizes.Add(default);
                }
            }
            places[i] = (shared, x + MARGIN, y + MARGIN);
            x += width;
            sizes[shared] = (Math.Max(sizes[shared].Width, x), Math.Max(sizes[shared].Height, y + height));
        }
        var pages = sizes.ConvertAll(s => new Picture(s.Width, s.Height, new byte[s.Width * s.Height * 4]));
        for (int i = 0; i < places.Length; i++)
            Place(pictures[i], pages[places[i].Page], places[i].X, places[i].Y);
        return (pages, places);
    }

    private static int Room(int length) => (length + 2 * MARGIN + STEP - 1) / STEP * STEP;

    private static void Place(Picture from, Picture to, int x, int y)
    {
        for (int row = -MARGIN; row < from.Height + MARGIN; row++)
        {
            var source = from.Pixels.Span.Slice(Math.Clamp(row, 0, from.Height - 1) * from.Width * 4, from.Width * 4);
            var target = to.Pixels.Span.Slice(((y + row) * to.Width + x - MARGIN) * 4, (from.Width + 2 * MARGIN) * 4);
            source.CopyTo(target[(MARGIN * 4)..]);
            for (int i = 0; i < MARGIN; i++)
            {
                source[..4].CopyTo(target[(i * 4)..]);
                source[^4..].CopyTo(target[^((i + 1) * 4)..]);
            }
        }
    }
}
