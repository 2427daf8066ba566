using System.Collections;
using Engine;

namespace Corvane.ZEP.CardViews;

public partial class CardView
{
    [Authored] private Image? m_shadow;
    [Authored] private Image? m_highlight;
    [Authored] private Curve m_highlightFading = new(new CurveKey(0, 0), new CurveKey(1, 1));
    [Authored] private SceneObject m_back;
    [Authored] private Image? m_cardBack;
    [Authored] private Material? m_foilMaterial;

    /// <summary>Tints the whole card but its highlight.</summary>
    public Colour Color { get; private set; } = Colour.White;

    public Image? CardBack => m_cardBack;
    public Image? HighlightImage => m_highlight;
    public Colour HighlightColor => m_highlight == null ? default : m_highlight.Colour;
    public float HighlightAlpha => HighlightColor.A;
    public Colour HighlightDefaultColor { get; private set; }

    public void SetColor(Colour value) => Color = value;

    public void SetAlpha(float alpha) => SetColor(Color.WithAlpha(alpha));

    /// <summary>Draws all of the card with a material, the texts with their own one if it is given; null ends it.</summary>
    public void ApplyEffectMaterial(Material? mat, Material? textMatVariant = null)
    {
    }

    /// <summary>Lights the card, or not, whether it can be played or not.</summary>
    public void Highlight(bool highlighted)
    {
    }

    /// <summary>Whether the card may light up when it can be played.</summary>
    public void SetHighlightEnabled(bool value)
    {
    }

    /// <summary>Lights the card if it can be played.</summary>
    public void RefreshHighlight()
    {
    }

    public void TweenHighlightAlpha(float value, float duration, bool cancelation)
    {
    }

    /// <summary>As transparent as before.</summary>
    public void SetHighlightColor(Colour color)
    {
    }

    public void SetHighlightColorToDefault() => SetHighlightColor(HighlightDefaultColor);

    public void SetHighlightAlpha(float alpha)
    {
    }

    /// <summary>Draws the card in a sorting layer of its own, until <see cref="RestoreSortingLayer"/>.</summary>
    public void OverrideSortingLayer(int layerId)
    {
    }

    public void RestoreSortingLayer()
    {
    }

    public void SetCardBack(CardBackAsset asset)
    {
    }

    /// <summary>Turns a card that shows its back once around, to another back.</summary>
    public IEnumerator ChangeCardBack(CardBackAsset asset)
    {
        SetCardBack(asset);
        yield break;
    }
}
