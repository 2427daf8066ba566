using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>
/// Where the words beside a card of the hand lie. Below them are the other cards, and right above the hand the nearest row of the board: they find
/// the nearest place where they hide nobody there, or as few as can be.
/// </summary>
internal sealed class NotesPlace
{
    /// <summary>Seconds from when a card is lifted until they are seen.</summary>
    public const float DELAY = 1;

    // How high they may go, in units of the scene.
    private const float HIGHEST = 4;

    // Worse than any way, and than a way of this length.
    private const float HIDING = 100, HIDING_AREA = 2;

    private Vector2 m_aside;
    private double m_seenAt;

    /// <summary>The words are about another card now.</summary>
    public void Begin() => m_seenAt = Clock.Real + DELAY;

    /// <summary>Once they are seen they stay where they are while that hides nobody.</summary>
    /// <param name="notes">The words.</param>
    /// <param name="handTop">How high the other cards reach; so for the figures, in the world.</param>
    /// <param name="figures">Who stands on the board, with his numbers.</param>
    /// <param name="areas">What lies on its cells, which matters less.</param>
    public void Keep(CardCapacitiesTooltipUI notes, float handTop, IReadOnlyList<Rect> figures, IReadOnlyList<Rect> areas)
    {
        var usual = notes.MoveAside(default);
        var card = notes.CardView!;
        var (low, high) = (card.Visual.ToWorld(new(card.Shape.Min, 0)), card.Visual.ToWorld(new(card.Shape.Max, 0)));
        if (Clock.Real < m_seenAt || CountHidden(figures, m_aside) > 0 || usual.Y + m_aside.Y < GetFloor(m_aside.X))
            m_aside = FindPlaces().MinBy(way => HIDING * CountHidden(figures, way) + HIDING_AREA * CountHidden(areas, way) + way.Length());
        notes.MoveAside(m_aside);

        int CountHidden(IReadOnlyList<Rect> those, Vector2 way) => those.Count(f => f.Overlaps(new(usual.X + way.X, usual.Y + way.Y, usual.Width, usual.Height)));

        // The card itself must be read, too.
        float GetFloor(float aside) => usual.X + aside < high.X && usual.Max.X + aside > low.X ? Math.Max(handTop, high.Y) : handTop;

        IEnumerable<Vector2> FindPlaces()
        {
            // As far as the other side of the card, and beside each figure.
            float other = low.X + high.X - usual.X - usual.Max.X;
            var ways = figures.SelectMany(f => new[] { f.Max.X - usual.X, f.X - usual.Max.X }).Where(x => x > Math.Min(0, other) && x < Math.Max(0, other));
            foreach (float x in ways.Append(0).Append(other))
            {
                float floor = GetFloor(x);
                yield return new(x, Math.Max(0, floor - usual.Y));
                foreach (var figure in figures.Where(f => f.Max.Y > Math.Max(floor, usual.Y) && f.Max.Y < floor + HIGHEST))
                    yield return new(x, figure.Max.Y - usual.Y);
            }
        }
    }
}
