using System.Numerics;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>A pile of cards beside the board: a back seen from above, and two edges as thick as there are cards.</summary>
public sealed partial class BoardPile : Component, WithCardTargetLocation, IPointerEnter, IPointerExit
{
    // How much higher than wide the back looks.
    private const float HEIGHT = 1.2959502f;

    // The picture has the back in its lower left corner, the long edge right of it and the short edge above it.
    private const float BACK_WIDTH = 0.626953125f, BACK_HEIGHT = 0.8125f, EDGE = 0.1875f;

    private static readonly int s_color = Shader.Id("_Color"), s_texture = Shader.Id("_MainTex");
    private static readonly int[] s_triangles = [0, 1, 2, 2, 3, 0, 4, 5, 7, 7, 5, 6, 8, 9, 10, 10, 11, 8];

    private readonly Params m_values = new();

    [Authored] private MeshRenderer m_meshRenderer;

    /// <summary>With so many it is as thick as it gets.</summary>
    [Authored] private int m_cardCapacity = 40;

    /// <summary>The width of the back, its depth, and the thickness of a full pile.</summary>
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
        float right = m_meshSize.X / 2, slope = m_meshSize.X / 4, up = m_meshSize.X * m_meshSize.Y / 2 * HEIGHT;
        float fullness = (Count - 1f) / (m_cardCapacity - 1), thickness = m_meshSize.Z * fullness;
        Vector3 lowerLeft = new(-right, -up - slope, 0), upperLeft = new(-right, up - slope, 0), upperRight = new(right, up + slope, 0),
            lowerRight = new(right, slope - up, 0), down = new(-thickness, thickness / 2, 0);
        m_meshRenderer.Mesh.SetPositions([lowerLeft, upperLeft, upperRight, lowerRight,
            lowerLeft, lowerLeft + down, upperLeft + down, upperLeft,
            upperLeft, upperLeft + down, upperRight + down, upperRight]);
        // A thin pile shows the inner part of each edge.
        float longEdge = BACK_WIDTH + (1 - fullness) * EDGE, longEnd = BACK_WIDTH + EDGE, shortEdge = 1 - (1 - fullness) * EDGE;
        m_meshRenderer.Mesh.SetUvs(0, [Uv(0, 0), Uv(0, BACK_HEIGHT), Uv(BACK_WIDTH, BACK_HEIGHT), Uv(BACK_WIDTH, 0),
            Uv(longEnd, 0), Uv(longEdge, 0), Uv(longEdge, BACK_HEIGHT), Uv(longEnd, BACK_HEIGHT),
            Uv(0, BACK_HEIGHT), Uv(0, shortEdge), Uv(BACK_WIDTH, shortEdge), Uv(BACK_WIDTH, BACK_HEIGHT)]);
        m_meshRenderer.Mesh.SetIndices(s_triangles);
    }

    /// <summary>Textures count from the top.</summary>
    private static Vector4 Uv(float u, float v) => new(u, 1 - v, 0, 0);
}
