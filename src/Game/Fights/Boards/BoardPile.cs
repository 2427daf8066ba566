using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>A pile of cards beside the board, on its side: a back seen from above, and two edges as thick as there are cards.</summary>
public sealed partial class BoardPile : Component, WithCardTargetLocation, IPointerEnter, IPointerExit
{
    // The picture has the back in its lower left corner, the long edge right of it and the short edge above it.
    private const float BACK_WIDTH = 0.626953125f, BACK_HEIGHT = 0.8125f, EDGE = 0.1875f;

    // It lies as the board does: turned by 5 degrees and seen from 51 above.
    private static readonly Vector3 s_across = new(0.996f, 0.068f, 0), s_away = new(-0.087f, 0.774f, 0);

    private static readonly int s_color = Shader.Id("_Color"), s_texture = Shader.Id("_MainTex");
    private static readonly int[] s_triangles = [0, 1, 2, 2, 3, 0, 4, 5, 7, 7, 5, 6, 8, 9, 10, 10, 11, 8];

    private readonly Params m_values = new();

    [Authored] private MeshRenderer m_meshRenderer;

    /// <summary>With so many it is as thick as it gets.</summary>
    [Authored] private int m_cardCapacity = 40;

    /// <summary>The long side of the back, the short one, and the thickness of a full pile.</summary>
    [Authored] private Vector3 m_meshSize = Vector3.One;

    [Authored] private Colour m_colorModifier = Colour.White;

    public int Count { get; private set; }

    [Authored] public PileType Type { get; private set; }
    [Authored] public bool IsMine { get; private set; }

    /// <summary>Multiplied with its picture.</summary>
    public Colour ColorModifier
    {
        get => m_colorModifier;
        set
        {
            if (m_colorModifier == value)
                return;
            m_colorModifier = value;
            ShowColour();
        }
    }

    /// <summary>Empties the pile and gives it a player's card back; without one it can't be seen.</summary>
    public void Initialize(CardBackAsset? cardBack)
    {
        Count = 0;
        var texture = cardBack == null ? null : cardBack.DeckTexture;
        if (texture == null)
        {
            m_meshRenderer.Mesh = null;
            return;
        }
        m_values.Set(s_texture, texture);
        ShowColour();
        m_meshRenderer.Mesh = new() { Name = "BoardPileMesh" };
        GenerateMesh();
    }

    public void Fill(int count)
    {
        count = Math.Clamp(count, 0, m_cardCapacity);
        if (count == Count)
            return;
        Count = count;
        GenerateMesh();
    }

    public void AddCard() => Fill(Count + 1);
    public void AddCards(int count) => Fill(Count + count);
    public void RemoveCard() => Fill(Count - 1);
    public void RemoveCards(int count) => Fill(Count - count);

    public CardTargetLocation GetCardTargetLocation() => new CardTargetDeck(IsMine ? FightSide.Allied : FightSide.Opponent, Type);

    void IPointerEnter.PointerEnter(PointerEvent e)
    {
        var playground = ZepMain.Playground;
        if (playground != null)
            playground.Board.NotifyMouseEnter(this);
    }

    void IPointerExit.PointerExit(PointerEvent e)
    {
        var playground = ZepMain.Playground;
        if (playground != null)
            playground.Board.NotifyMouseExit(this);
    }

    protected override void WhenAnimated() => ShowColour();

    private void ShowColour()
    {
        m_values.Set(s_color, m_colorModifier);
        m_meshRenderer.Write(m_values);
    }

    private void GenerateMesh()
    {
        m_meshRenderer.Enabled = Count > 0;
        if (Count == 0 || m_meshRenderer.Mesh == null)
            return;
        float fullness = (Count - 1f) / (m_cardCapacity - 1);
        Vector3 across = m_meshSize.X / 2 * s_across, away = m_meshSize.Y / 2 * s_away, down = new(0, -m_meshSize.Z * fullness, 0);
        Vector3 nearLeft = -across - away, farLeft = away - across, farRight = across + away, nearRight = across - away;
        m_meshRenderer.Mesh.SetPositions([nearLeft, farLeft, farRight, nearRight,
            nearLeft, nearRight, nearRight + down, nearLeft + down,
            farLeft, nearLeft, nearLeft + down, farLeft + down]);
        // A thin pile shows the inner part of each edge.
        float longEdge = BACK_WIDTH + (1 - fullness) * EDGE, longEnd = BACK_WIDTH + EDGE, shortEdge = 1 - (1 - fullness) * EDGE;
        m_meshRenderer.Mesh.SetUvs(0, [Uv(BACK_WIDTH, 0), Uv(0, 0), Uv(0, BACK_HEIGHT), Uv(BACK_WIDTH, BACK_HEIGHT),
            Uv(longEnd, 0), Uv(longEnd, BACK_HEIGHT), Uv(longEdge, BACK_HEIGHT), Uv(longEdge, 0),
            Uv(0, BACK_HEIGHT), Uv(BACK_WIDTH, BACK_HEIGHT), Uv(BACK_WIDTH, shortEdge), Uv(0, shortEdge)]);
        m_meshRenderer.Mesh.SetIndices(s_triangles);
    }

    /// <summary>Textures count from the top.</summary>
    private static Vector4 Uv(float u, float v) => new(u, 1 - v, 0, 0);
}
