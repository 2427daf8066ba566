namespace Corvane.ZEP.Fights.Boards;

// Whoever is pointed at is seen whole.
public sealed partial class Board
{
    private readonly List<BoardObject> m_pointedAt = [];

    /// <summary>A figure begins or ends to stand out. What others have before it fades as long as it does.</summary>
    /// <param name="figure">The figure.</param>
    /// <param name="standsOut">The pointer is on it.</param>
    /// <param name="seconds">So long the others take to fade.</param>
    internal void ClearViewOf(BoardObject figure, bool standsOut, float seconds)
    {
        m_pointedAt.RemoveAll(f => f == null || f == figure);
        if (standsOut)
            m_pointedAt.Add(figure);
        foreach (var other in m_summons.Concat<BoardObject>(m_ovrins).Concat(m_aoes))
        {
            if (other != null)
                other.StepBack(!m_pointedAt.Contains(other) && m_pointedAt.Exists(other.IsBefore), seconds);
        }
    }

    /// <summary>It has gone while it was pointed at.</summary>
    private void ForgetPointedAt(BoardObject figure)
    {
        if (m_pointedAt.Contains(figure))
            ClearViewOf(figure, standsOut: false, seconds: 0);
    }
}
