/*
 * Shows one card back to choose from and reports what the pointer does to it. Init comes first: it
 * sets picture and name and notes the scale that ScaleTo later multiplies. The pointer methods
 * resize the button and raise events, but a click selects nothing by itself; that is up to the
 * caller, through SetSelected.
 */
using com.corvane.zep.data;

namespace Corvane.ZEP.CardViews;

/// <summary>One of the card backs that a player can choose from.</summary>
public sealed partial class CardBackUI : Component, IPointerEnter, IPointerExit, IPointerDown, IPointerUp, IPointerClick
{
    // Of the picture to the panel with its name.
    private const float NAME_DISTANCE = 50;

    [Authored] private Text? m_nameText;
    [Authored] private RectTransform m_cardViewDummy;
    [Authored] private RectTransform? m_panelDummy;
    [Authored] private RectTransform m_buttonScaleDummy;
    [Authored] private Image m_cardBackView;
    [Authored] private SceneObject? m_selection;

    private Vector3 m_originalScale = Vector3.One;
    private int m_scaleTweenId;

    public event Action? OnClick;
    public event Action<PointerEvent>? OnMouseEnter;
    public event Action<PointerEvent>? OnMouseExit;

    /// <summary>Of the picture at scale 1.</summary>
    [Authored] public Vector2 OriginalCardSize { get; private set; }

    public bool IsActive { get; set; } = true;
    public bool MouseOver { get; private set; }
    public CardBackAsset? CardBackAsset { get; private set; }

    public void Init(CardBackAsset cardBackAsset, CardBackId selected)
    {
        CardBackAsset = cardBackAsset;
        m_cardBackView.Sprite = cardBackAsset.BackSprite;
        if (m_nameText != null)
            m_nameText.Value = GameSingleton.GetText($"{LanguageConstants.PREFIX_CARDBACK_NAME}{cardBackAsset.Id}");
        m_cardBackView.Transform.SetParent(m_cardViewDummy, keepWorld: false);
        m_cardBackView.Rectangle.AnchoredPosition = Vector2.Zero;
        // The size at rest, from which ScaleTo reckons each factor, so that repeated presses do
        // not add up. Init must therefore not run while the button is scaled by the pointer.
        m_originalScale = m_buttonScaleDummy.LocalScale;
        SetSelected(cardBackAsset.Id == selected);
    }

    public void SetSelected(bool value)
    {
        if (m_selection != null)
            m_selection.Active = value;
    }

    public void SetCardScale(float scale)
    {
        var picture = m_cardBackView.Transform;
        picture.LocalScale = new(scale);
        // Moves down by half the scaled height: a height of 400 at scale 0.5 gives -100, and the
        // panel with the name then lies at -50.
        picture.LocalPosition = new(0, -0.5f * OriginalCardSize.Y * scale, 0);
        if (m_panelDummy != null)
            m_panelDummy.LocalPosition = picture.LocalPosition + new Vector3(0, NAME_DISTANCE, 0);
    }

    public void PointerDown(PointerEvent e) => ScaleTo(0.98f, 0.1f);

    public void PointerUp(PointerEvent e) => ScaleTo(1.1f, 0.1f);

    public void PointerEnter(PointerEvent e)
    {
        MouseOver = true;
        ScaleTo(1.1f, 0.15f);
        OnMouseEnter?.Invoke(e);
    }

    public void PointerExit(PointerEvent e)
    {
        MouseOver = false;
        ScaleTo(1, 0.15f);
        OnMouseExit?.Invoke(e);
    }

    public void PointerClick(PointerEvent e)
    {
        // A click that ends a drag is not a choice.
        if (!e.Dragging)
            OnClick?.Invoke();
    }

    private void ScaleTo(float factor, float seconds)
    {
        // Otherwise the earlier tween would go on writing the same scale against the new one.
        Tween.Cancel(m_scaleTweenId);
        m_scaleTweenId = Tween.Scale(m_buttonScaleDummy, m_originalScale * factor, seconds);
    }
}
