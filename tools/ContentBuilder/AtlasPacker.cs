namespace Engine.ContentBuilder;

/// <summary>Lays pictures out on pages, highest first, in rows.</summary>
internal static class AtlasPacker
{
    public const int SIZE = 2048;

    // A page is in memory as a whole when one of its pictures is, and at twice its size when one is shown large.
    private const int HEIGHT = SIZE / 2;

    /// <summary>Round each picture, filled with its edge, so that smaller mipmaps don't mix neighbours.</summary>
    public const int MARGIN = 4;

    // Pictures begin at such places, so that the smaller mipmaps of one look the same wherever it lies.
    private const int STEP = 8;

    /// <summary>Larger pictures would waste a page and get a texture of their own.</summary>
    public static bool Fits(Picture p) => p.Width <= SIZE / 2 && Room(p.Height) <= HEIGHT;

    /// <summary>The pages, and for each picture its page and place.</summary>
    public static (List<Picture> Pages, (int Page, int X, int Y)[] Places) Pack(IReadOnlyList<Picture> pictures)
    {
        var places = new (int Page, int X, int Y)[pictures.Count];
        var heights = new List<int>();
        int x = SIZE, y = SIZE, row = 0;
        foreach (int i in Enumerable.Range(0, pictures.Count).OrderByDescending(i => pictures[i].Height).ThenByDescending(i => pictures[i].Width).ThenBy(i => i))
        {
            int width = Room(pictures[i].Width), height = Room(pictures[i].Height);
            if (x + width > SIZE)
            {
                (x, y, row) = (0, y + row, height);
                if (y + height > HEIGHT || heights.Count == 0)
                {
                    heights.Add(0);
                    y = 0;
                }
            }
            places[i] = (heights.Count - 1, x + MARGIN, y + MARGIN);
            heights[^1] = Math.Max(heights[^1], y + height);
            x += width;
        }
        var pages = heights.ConvertAll(h => new Picture(SIZE, h, new byte[SIZE * h * 4]));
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
