using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Screens.Drawing;

namespace Corvane.ZEP.CardViews;

public partial class CardView
{
    private const float HIGHLIGHT_SECONDS = 0.1f;

    // Of one half of the turn to another back.
    private const float BACK_SECONDS = 0.3f;

    // Dark enough to be told from its neighbours, and still to be read.
    private static readonly Colour s_dimmed = new(0.6f, 0.58f, 0.7f, 1);

    private readonly List<GraphicColor> m_graphicsModifiers = [], m_reserveModifiers = [];

    [Authored] private Image? m_shadow;
    [Authored] private Image? m_highlight;
    [Authored] private Curve m_highlightFading = new(new CurveKey(0, 0, 0, 0), new CurveKey(1, 1, 0, 0));
    [Authored] private SceneObject m_back;
    [Authored] private Image? m_cardBack;
    [Authored] private Material? m_foilMaterial;

    /// <summary>The cost in the reserve's colours.</summary>
    [Authored] private Image? m_reserveMark;
    [Authored] private UISpriteTextRenderer? m_reserveCost;

    private GraphicColor? m_shadowGraphicModifier;
    private Material? m_material;
    private bool m_highlighted, m_highlightEnabled = true;
    private uint m_seenVersion;
    private System.Numerics.Vector2? m_reserveMarkAt;

    /// <summary>Tints the whole card but its highlight.</summary>
    public Colour Color { get; private set; } = Colour.White;

    /// <summary>It lies in the hand of who is on turn, and he can't play it. Lifted to be read, it is as bright as any.</summary>
    public bool IsDimmed { get; private set; }

    private Colour Tint => IsDimmed ? Color * s_dimmed : Color;

    public Image? CardBack => m_cardBack;
    public Image? HighlightImage => m_highlight;
    public Colour HighlightColor => m_highlight == null ? default : m_highlight.Colour;
    public float HighlightAlpha => HighlightColor.A;
    public Colour HighlightDefaultColor { get; private set; }

    public void SetColor(Colour value)
    {
        if (value == Color)
            return;
        Color = value;
        ApplyTint();
    }

    public void SetAlpha(float alpha) => SetColor(Color.WithAlpha(alpha));

    /// <summary>Draws all of the card with a material; null ends it.</summary>
    /// <param name="mat">For pictures.</param>
    /// <param name="textMatVariant">For texts, whose letters need a material of their own kind; without one they stay as they are.</param>
    public void ApplyEffectMaterial(Material? mat, Material? textMatVariant = null)
    {
        if (ReferenceEquals(mat, m_material))
            return;
        m_material = mat;
        UpdateUseRttState(RttReason.MaterialChanged);
        foreach (var graphic in m_graphicsModifiers.Concat(m_reserveModifiers))
            graphic.SetEffect(mat, textMatVariant);
        if (RttRenderImage != null)
            RttRenderImage.Material = mat;
    }

    /// <summary>It shines, since it can be played.</summary>
    public bool IsLit => m_highlighted;

    /// <summary>Lights the card, or not, whether it can be played or not.</summary>
    public void Highlight(bool highlighted)
    {
        if (highlighted == m_highlighted)
            return;
        m_highlighted = highlighted;
        TweenHighlightAlpha(highlighted ? 1 : 0, HIGHLIGHT_SECONDS, cancelation: true);
    }

    /// <summary>Whether the card may light up when it can be played.</summary>
    public void SetHighlightEnabled(bool value)
    {
        if (value == m_highlightEnabled)
            return;
        m_highlightEnabled = value;
        RefreshHighlight();
    }

    /// <summary>Lights the card if it can be played, and dims it if only others can.</summary>
    public void RefreshHighlight()
    {
        Highlight(m_highlightEnabled && Usable && HasTarget);
        RefreshDimming();
    }

    public void TweenHighlightAlpha(float value, float duration, bool cancelation)
    {
        if (m_highlight == null)
            return;
        if (cancelation)
            Tween.CancelAll(m_highlight.SceneObject);
        Tween.Value(m_highlight.SceneObject, HighlightAlpha, value, duration, SetHighlightAlpha, m_highlightFading);
    }

    /// <summary>As transparent as before.</summary>
    public void SetHighlightColor(Colour color)
    {
        if (m_highlight != null)
            m_highlight.WithRGB(color);
    }

    public void SetHighlightColorToDefault() => SetHighlightColor(HighlightDefaultColor);

    /// <summary>The shadow gives way to the light.</summary>
    public void SetHighlightAlpha(float alpha)
    {
        if (m_highlight == null)
            return;
        m_highlight.WithAlpha(alpha);
        m_highlight.SceneObject.Active = IsSeen(alpha);
        UpdateShadow();
    }

    /// <summary>Draws the card in a sorting layer of its own, until <see cref="RestoreSortingLayer"/>.</summary>
    public void OverrideSortingLayer(int layerId)
    {
        if (m_canvas == null)
            return;
        m_canvas.OwnSorting = true;
        m_canvas.SortingLayer = layerId;
    }

    public void RestoreSortingLayer()
    {
        if (m_canvas == null)
            return;
        m_canvas.SortingLayer = ZepMain.CardFight?.Looks?.DefaultSortingLayerId ?? 0;
        m_canvas.OwnSorting = false;
    }

    public void SetCardBack(CardBackAsset asset)
    {
        if (m_cardBack == null)
            EngineLog.Error("m_cardBack is null");
        else
            m_cardBack.Sprite = asset.BackSprite;
    }

    /// <summary>Turns a card that shows its back once around, to another back.</summary>
    public IEnumerator ChangeCardBack(CardBackAsset asset)
    {
        if (!m_back.Active)
        {
            SetCardBack(asset);
            yield break;
        }
        try
        {
            yield return Turn(90, Ease.InCubic);
            SetCardBack(asset);
            yield return Turn(180, Ease.OutCubic);
        }
        finally
        {
            if (m_visual != null)
                m_visual.LocalEuler = m_visual.LocalEuler with { Y = 0 }; // nobody sees it, since a back is the same on both sides
        }

        IEnumerator Turn(float to, Ease ease)
        {
            int tween = Tween.TurnLocal(m_visual, m_visual.LocalEuler with { Y = to }, BACK_SECONDS, ease);
            while (Tween.Running(tween))
                yield return null;
        }
    }

    /// <summary>The frame of a card. Kinds without one of their own look like spells.</summary>
    public static Sprite? GetCardFrontSprite(TradingCardAsset tradingCard) => FindFront(tradingCard)?.LoadImmediate(AssetBundleUtility.PrefabFactories);

    /// <summary>The same beside the frames; null when there is nothing to load.</summary>
    public static AssetBundleLoadAssetOperation? LoadCardFront(TradingCardAsset tradingCard) => FindFront(tradingCard)?.Load(AssetBundleUtility.PrefabFactories);

    /// <summary>The name and the pictures of a card.</summary>
    public static void SetSprites(TradingCardAsset tradingCard, CardViewRttableDisplay display)
    {
        display.SetName(tradingCard.CardDataAsset.DisplayName);
        display.SetIllustrationSprite(tradingCard.LoadIllustrationImmediate());
        display.SetCardRarity(tradingCard.CardData!.Rarity, tradingCard.CardData.GodType, tradingCard.Data!.IsFoil);
        display.SetBackgroundFrontSprite(GetCardFrontSprite(tradingCard));
    }

    /// <summary>From 1 to 3, by how far an evolutive card has come; -1 for a card that is none of its levels.</summary>
    public static int GetEvolutiveCardRank(CardDataId cardDataId)
    {
        var evolutive = GameSingleton.Instance.GetEvolutiveCardByCardId(cardDataId);
        if (evolutive == null)
        {
            EngineLog.Error($"CardView: EvolutiveCard not found for CardDataId {cardDataId} (bundle config missing ??)");
            return 1;
        }
        int level = evolutive.Data!.Levels.FindIndex(l => l.RelatedCardId == cardDataId);
        if (level >= 0)
            return (evolutive.Data.Levels[level].Level + 2) / 3;
        EngineLog.Error($"CardView: Level not found in evolutive card {evolutive.Id} for CardDataId {cardDataId}");
        return -1;
    }

    /// <summary>The outline of the light and of the shadow.</summary>
    private protected void SetShape(Sprite? mask)
    {
        if (m_highlight != null)
            m_highlight.Sprite = mask;
        if (m_shadow != null)
            m_shadow.Sprite = mask;
    }

    private static SpritePath? FindFront(TradingCardAsset tradingCard)
    {
        var looks = ZepMain.DeckConfiguration;
        if (looks == null || tradingCard.CardData is not { } card)
            return null;
        bool isFoil = tradingCard.Data!.IsFoil;
        switch (card)
        {
            case AoeCardData:
                return looks.GetAoeCardFront(card.GodType, isFoil);
            case OvrinCardData:
                return looks.GetOvrinCardFront(card.GodType, isFoil);
            case SpellCardData { SpellType: SpellType.ActiveTrap }:
                return looks.GetActiveTrapCardFront(isFoil);
            case SummonCardData:
                var variant = GameSingleton.Instance.GetCardVariantByCardId(card.Id);
                return looks.GetSummonCardFront(
                    card.Rarity == CardRarity.Infinite ? God.None : card.GodType, card.Rarity, tradingCard, variant == null ? null : variant.Data, isFoil);
            default:
                return looks.GetSpellCardFront(card.GodType, isFoil);
        }
    }

    private static bool IsSeen(float alpha) => MathF.Abs(alpha) > float.Epsilon;

    private void RefreshDimming()
    {
        bool isDimmed = IsSmall && m_fighter != null && TradingCard != null && m_highlightEnabled && !m_forceDisable && !(Playable && HasTarget);
        ShowReserveMark();
        if (isDimmed == IsDimmed)
            return;
        IsDimmed = isDimmed;
        ApplyTint();
    }

    /// <summary>It is seen on a dim card, too, and comes down with the cost of a short one.</summary>
    private void ShowReserveMark()
    {
        if (m_reserveMark == null)
            return;
        bool isShown = IsWithinReserve && m_fighter != null && TradingCard != null && m_highlightEnabled && !m_forceDisable;
        m_reserveMark.SceneObject.Active = isShown;
        if (!isShown)
            return;
        m_reserveMarkAt ??= m_reserveMark.Rectangle.AnchoredPosition;
        m_reserveMark.Rectangle.AnchoredPosition = m_reserveMarkAt.Value - new System.Numerics.Vector2(0, IsShort ? CardFold.HEIGHT : 0);
        if (m_reserveCost != null)
            m_reserveCost.Text = Ap.ToString(CultureInfo.InstalledUICulture);
    }

    private void ApplyTint()
    {
        foreach (var graphic in m_graphicsModifiers)
            graphic.SetTint(Tint);
        foreach (var graphic in m_reserveModifiers)
            graphic.SetTint(Color);
        UpdateShadow();
        if (RttRenderImage != null)
            RttRenderImage.Colour = Tint;
    }

    /// <summary>What rare printings shine with. Others get the usual materials back, since their view may have shown a rare one before.</summary>
    private void SetCardMaterials(TradingCardAsset card)
    {
        bool isFoil = card.Data!.IsFoil, isInfinite = card.CardData is SummonCardData { Rarity: CardRarity.Infinite };
        Material? background = null, illustration = null;
        var factory = ZepMain.PrefabFactory;
        if (isInfinite && factory != null)
            background = factory.MaterialInfinite(GetEvolutiveCardRank(card.CardData!.Id), isFoil);
        else if (isFoil && card.CardData is SpellCardData { SpellType: SpellType.ActiveTrap } && factory != null)
            background = factory.MaterialActiveTrap;
        else if (isFoil)
            background = m_foilMaterial;
        if (isFoil)
            illustration = card.LoadFoilMaterialImmediate();
        else if (isInfinite)
            illustration = card.LoadInfiniteMaterialImmediate();
        OverrideMaterial(m_rttableDisplay!.Background, background);
        OverrideMaterial(m_rttableDisplay.Illustration, illustration);
    }

    private void OverrideMaterial(Graphic? graphic, Material? material)
    {
        if (graphic != null && m_graphicsModifiers.Find(g => ReferenceEquals(g.Graphic, graphic)) is { } entry)
            entry.SetMaterial(material, m_material != null);
    }

    /// <summary>Takes the colours and materials of all parts as those that tints and effects begin with.</summary>
    private void RememberColours()
    {
        var graphics = new List<Graphic>();
        SceneObject.AllBelow(graphics, inactive: true);
        foreach (var graphic in graphics)
        {
            if (graphic == m_shadow)
                m_shadowGraphicModifier = new(graphic, isEffectAllowed: false);
            else if (graphic == m_reserveMark || graphic == m_reserveCost)
                m_reserveModifiers.Add(new(graphic, isEffectAllowed: true));
            else if (graphic != m_highlight)
                m_graphicsModifiers.Add(new(graphic, isEffectAllowed: true));
        }
        HighlightDefaultColor = HighlightColor;
        bool isLit = HighlightAlpha > float.Epsilon;
        if (m_highlight != null)
            m_highlight.SceneObject.Active = isLit;
        if (m_shadow != null)
            m_shadow.SceneObject.Active = !isLit;
    }

    /// <summary>A part has a new colour of its own, which the tint comes over.</summary>
    private void RememberColour(Graphic? graphic)
    {
        if (graphic != null)
            m_graphicsModifiers.Find(g => ReferenceEquals(g.Graphic, graphic))?.Recapture(Tint);
    }

    /// <summary>A card whose face isn't there yet has no shadow either.</summary>
    private void UpdateShadow()
    {
        float alpha = Color.A * (1 - HighlightAlpha) * (IsFrontRttVisible ? m_rttFrontCanvasGroup!.Alpha : 1);
        m_shadowGraphicModifier?.SetTint(Colour.White.WithAlpha(alpha));
        if (m_shadow != null)
            m_shadow.SceneObject.Active = alpha > float.Epsilon;
    }

    /// <summary>A card that is turned away, or hidden, shows its back.</summary>
    private void UpdateFaceOrBack()
    {
        m_seenVersion = Transform.Version;
        var camera = GameSingleton.GetCameraForLayer(SceneObject);
        if (camera == null)
            return;
        bool isFront = TradingCard != null && System.Numerics.Vector3.Dot(camera.Transform.Forward, Transform.Forward) >= 0;
        m_front.Active = isFront;
        m_back.Active = !isFront;
        CheckFrontVisibility();
        UpdateShadow();
    }

    /// <summary>A part of the card, with the colour and the material that it has without tints and effects.</summary>
    private sealed class GraphicColor(Graphic graphic, bool isEffectAllowed)
    {
        private Colour m_originalColor = graphic.Colour;
        private Material? m_originalMaterial = graphic.Material;

        public Graphic Graphic => graphic;

        public void SetTint(Colour color) => graphic.Colour = m_originalColor * color;

        public void Recapture(Colour tint)
        {
            m_originalColor = graphic.Colour;
            SetTint(tint);
        }

        public void SetMaterial(Material? material, bool hasEffect)
        {
            m_originalMaterial = material;
            if (!hasEffect)
                graphic.Material = material;
        }

        public void SetEffect(Material? material, Material? forTexts)
        {
            var effect = material != null && graphic.Is(out Text? _) ? forTexts : material;
            if (isEffectAllowed)
                graphic.Material = effect == null ? m_originalMaterial : effect;
        }
    }
}
