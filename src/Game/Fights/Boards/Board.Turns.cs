using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Boards;

// Whose turn it is shows on the board itself.
public sealed partial class Board
{
    /// <summary>A wave crosses the board to the side that plays now, and takes the light along.</summary>
    public void PassTurn(bool isMine)
    {
        var effects = ZepMain.BoardCellEffectDictionary;
        if (!m_cellCollection.PassLight(isMine) || effects == null)
            return;
        var wave = effects.GetEffectParameters(isMine ? "Turn Back" : "Turn", BoardCellEffect.Type.LineWave);
        for (int line = 0; wave != null && line < BoardHelper.MAX_ROWS; line++)
            AddEffect(BoardCellEffect.Type.LineWave, wave, new(isMine ? BoardHelper.COLUMNS - 2 : 1, line));
    }
}

public sealed partial class BoardCellCollection
{
    // Of the whole way, and of one column on it; in seconds.
    private const float CROSSING = 0.45f, COLUMN = 0.12f;

    // The half that rests.
    private static readonly Colour s_shade = new(0.78f, 0.76f, 0.88f);

    // Without light or shade.
    private Colour[]? m_ownColours;
    private bool? m_isLitOnMySide;
    private Routine m_light;

    /// <returns>False when that side has the light already.</returns>
    public bool PassLight(bool toMe)
    {
        if (m_isLitOnMySide == toMe)
            return false;
        m_ownColours ??= [.. m_cells.Select(c => c.Renderer.Color)];
        m_light.Stop();
        m_light = Run(Cross(m_ownColours, toMe, before: m_isLitOnMySide));
        m_isLitOnMySide = toMe;
        return true;
    }

    private IEnumerator Cross(Colour[] own, bool toMe, bool? before)
    {
        for (float time = 0; ; time += Clock.Delta)
        {
            for (int x = 0; x < BoardHelper.COLUMNS; x++)
            {
                int passed = toMe ? BoardHelper.COLUMNS - 1 - x : x;
                float reached = Math.Clamp((time - passed * (CROSSING - COLUMN) / (BoardHelper.COLUMNS - 1)) / COLUMN, 0, 1);
                var light = Colour.Lerp(LightOf(x, before), LightOf(x, toMe), reached);
                for (int i = x * BoardHelper.MAX_ROWS; i < (x + 1) * BoardHelper.MAX_ROWS; i++)
                    m_cells[i].Renderer.Color = own[i] * light;
            }
            if (time >= CROSSING)
                yield break;
            yield return null;
        }
    }

    private static Colour LightOf(int column, bool? isLitOnMySide)
        => isLitOnMySide is not { } mine || mine == column < BoardHelper.COLUMNS / 2 ? Colour.White : s_shade;
}
