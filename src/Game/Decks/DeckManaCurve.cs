using com.corvane.zep.data;

namespace Corvane.ZEP.Decks;

/// <summary>How a deck spreads over the costs of its cards: a gauge for each cost, the last one for all that is dearer.</summary>
public sealed partial class DeckManaCurve : Component
{
    [Authored] private Text m_summonCount, m_spellCount, m_ellundicCount, m_infiniteCount;
    [Authored] private List<DeckManaCurveJauge> m_jauges;

    /// <param name="deck">The deck.</param>
    /// <param name="tween">Whether the bars grow to their new heights.</param>
    /// <param name="preview">Cards that the player only thinks of.</param>
    public void SetCurves(Deck deck, bool tween, IReadOnlyCollection<TradingCardId>? preview)
    {
        var curve = deck.getManaCurve(preview);
        foreach (var (text, count) in new[]
        {
            (m_summonCount, curve.nbSummon), (m_spellCount, curve.nbSpell), (m_ellundicCount, curve.nbEllundic), (m_infiniteCount, curve.nbInfinite),
        })
            text.Value = string.Create(CultureInfo.InvariantCulture, $"X {count}");
        for (int i = 0; i < m_jauges.Count; i++)
        {
            m_jauges[i].SetValues([curve.nbSummonByCost[i], curve.nbSummonByCostPreview[i], curve.nbSpellByCost[i], curve.nbSpellByCostPreview[i]],
                curve.nbMaxPerCost, tween);
        }
    }
}

/// <summary>The cards of one cost as bars upon one another: creatures, those in preview, spells, those in preview.</summary>
public sealed partial class DeckManaCurveJauge : Component
{
    private const int BARS = 4;
    private const float SECONDS = 0.2f;

    [Authored] private RectTransform m_contentContainer;
    [Authored] private List<DeckManaCurveJaugeElement> m_sliders;

    /// <summary>So that the number on a bar can be read.</summary>
    [Authored] private float m_sliderMinHeight = 35;

    private bool m_init;
    private int[] m_values = new int[BARS];
    private int m_nbMax;

    /// <summary>The heights of bars that share a gauge; the fullest column of the deck fills it.</summary>
    public static float[] HeightsOf(IReadOnlyList<int> values, int most, float room, float least)
    {
        int scale = Math.Max(most, 1);
        float[] heights = [.. values.Select(v => v == 0 ? 0 : Math.Max(room * v / scale, least))];
        float overflow = heights.Sum() - room;
        if (overflow <= 0)
            return heights;
        float spare = heights.Sum(h => Math.Max(0, h - least));
        // A gauge too low for its bars' least heights shrinks them all.
        return spare >= overflow
            ? [.. heights.Select(h => h - overflow * Math.Max(0, h - least) / spare)]
            : [.. heights.Select(h => h * room / (room + overflow))];
    }

    public void SetValues(int[] values, int nbMax, bool tween)
    {
        m_init = true;
        Tween.CancelAll(SceneObject);
        (m_values, m_nbMax) = (values, nbMax);
        float[] heights = HeightsOf(values, nbMax, m_contentContainer.Rect.Height, m_sliderMinHeight);
        var before = m_sliders.Select(s => (s.TextQuantity, s.Height)).ToArray();
        if (!tween)
        {
            Show(1);
            return;
        }
        Tween.Value(SceneObject, 0, 1, SECONDS, Show, new() { Done = () => Show(1) });

        void Show(float t)
        {
            for (int i = 0; i < m_sliders.Count; i++)
            {
                m_sliders[i].SetTextQuantity(t == 1 ? values[i] : (int)MathF.Floor(float.Lerp(before[i].TextQuantity, values[i], t)));
                m_sliders[i].SetRectHeight(t == 1 ? heights[i] : float.Lerp(before[i].Height, heights[i], t));
            }
        }
    }

    protected override void WhenResized()
    {
        if (m_init)
            SetValues(m_values, m_nbMax, tween: false);
    }
}

/// <summary>A bar with the number that it stands for.</summary>
public sealed partial class DeckManaCurveJaugeElement : Component
{
    [Authored] private RectTransform m_rect;
    [Authored] private RectTransform m_backgroundImage;
    [Authored] private Text m_quantityText;

    public int TextQuantity { get; private set; }

    public float Height => m_rect.Rect.Height;

    public void SetTextQuantity(int value)
    {
        TextQuantity = value;
        m_quantityText.Value = value.ToString(CultureInfo.InvariantCulture);
    }

    public void SetRectHeight(float height)
    {
        m_rect.SizeDelta = m_rect.SizeDelta with { Y = height };
        m_backgroundImage.SceneObject.Active = height > float.Epsilon;
    }
}

/// <summary>Keeps the god's border as wide as what it stands in, whatever its own scale.</summary>
public sealed partial class DeckGodBorderScaler : Component
{
    private int m_lastWidth;

    protected override void WhenResized()
    {
        int width = (int)(((RectTransform)Transform.Parent!).Rect.Width / Transform.LocalScale.X);
        if (width == m_lastWidth)
            return;
        m_lastWidth = width;
        var own = (RectTransform)Transform;
        own.SizeDelta = own.SizeDelta with { X = width };
    }
}
