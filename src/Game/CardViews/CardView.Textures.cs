using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

/// <summary>Why a card is drawn anew.</summary>
public enum RttReason
{
    None = 0,
    ModeChanged = 1,
    CardInstanceChanged = 2,
    VisualPropertyChanged = 3,
    VisibilityChanged = 4,
    MaterialChanged = 5,
}

// Most cards show one flat picture of their face, which the manager draws when its turn has come.
public partial class CardView
{
    // How far a texture may be stretched.
    private const float BLUR = 1.2f;

    private CanvasGroup? m_rttFrontCanvasGroup;
    private RttReason m_waitingForRtt;

    // Loaded for a face that nobody sees yet, and kept until it is drawn.
    private readonly List<AssetBundleLoadAssetOperation?> m_pictures = [];

    /// <summary>Drawn in this very frame instead of waiting for its turn.</summary>
    public bool RttGenerateImmediate { get; set; }

    /// <summary>The seconds in which a newly drawn face appears.</summary>
    public float RttFadeDuration { private get; set; } = 0.2f;

    public RawImage? RttRenderImage { get; private set; }
    public Texture? Rtt => RttRenderImage == null ? null : RttRenderImage.Texture;
    public bool IsUsingRtt { get; private set; }
    public bool IsFrontRttVisible { get; private set; }

    /// <summary>False while the card is only drawn live.</summary>
    private bool IsRttEnabled => m_rttFrontCanvasGroup != null;

    public void SetRttEnable(bool enable)
    {
        if (enable == IsRttEnabled || m_rttableDisplay == null)
            return;
        if (enable)
            BeginRtt(m_rttableDisplay);
        else
            EndRtt(m_rttableDisplay);
    }

    /// <summary>Loads the face's pictures while the back is seen: then it is there when the card turns round.</summary>
    public void LoadFace()
    {
        if (TradingCard.Is(out TradingCardAsset? card) && !IsFrontRttVisible)
            m_pictures.AddRange([card.LoadIllustration(), LoadCardFront(card)]);
    }

    /// <summary>Something has changed that may decide whether the card is drawn from a texture.</summary>
    public void UpdateUseRttState(RttReason reason)
    {
        if (!IsRttEnabled)
            return;
        bool can = CanUseRtt();
        if (can == IsUsingRtt && reason != RttReason.CardInstanceChanged)
            return;
        if (IsUsingRtt && !can)
            RemoveFromManager(reason);
        IsUsingRtt = can;
        RequestRender(reason);
    }

    /// <summary>Takes a newly drawn face; null lets the card be drawn live.</summary>
    public void ApplyRttTexture(RenderTexture? texture, Vector2 rectSize)
    {
        if (!IsRttEnabled || RttRenderImage == null)
        {
            EngineLog.Error("[CardRttManager] Couldn't apply texture if Rtt is not enable, should not happend");
            return;
        }
        if (IsUsingRtt)
        {
            RttRenderImage.Rectangle.SizeDelta = rectSize;
            RttRenderImage.Texture = texture;
        }
        else
        {
            ReleaseTexture();
            Redraw();
        }
        ShowFace();
        FadeFrontIn();
        m_waitingForRtt = RttReason.None;
        m_pictures.Clear();
    }

    private void BeginRtt(CardViewRttableDisplay display)
    {
        var place = (RectTransform)display.Transform;
        var image = new SceneObject("Rtt", rect: true) { Active = false, Layer = display.SceneObject.Layer };
        image.Transform.SetParent(place.Parent, keepWorld: false);
        image.Transform.Index = place.Index + 1;
        image.Transform.LocalPosition = place.LocalPosition + place.GetChildrenLocalBounds().Centre;
        RttRenderImage = image.Add<RawImage>();
        RttRenderImage.TakesPointer = false;
        RttRenderImage.Material = m_material;
        RttRenderImage.Colour = Tint;
        m_rttFrontCanvasGroup = m_front.GetOrAdd<CanvasGroup>();
        IsUsingRtt = CanUseRtt();
        IsFrontRttVisible = m_front.ActiveInScene;
        m_waitingForRtt = RttReason.None;
        ShowFace();
        RequestRender(RttReason.ModeChanged);
    }

    private void EndRtt(CardViewRttableDisplay display)
    {
        RemoveFromManager(RttReason.ModeChanged);
        IsUsingRtt = IsFrontRttVisible = false;
        display.SceneObject.Active = true;
        Redraw();
        if (RttRenderImage != null)
            RttRenderImage.SceneObject.Destroy();
        RttRenderImage = null;
        Tween.CancelAll(m_front);
        m_rttFrontCanvasGroup!.Alpha = 1;
        m_rttFrontCanvasGroup.Remove();
        m_rttFrontCanvasGroup = null;
    }

    /// <summary>The live parts or their picture.</summary>
    private void ShowFace()
    {
        RttRenderImage!.SceneObject.Active = IsUsingRtt;
        m_rttableDisplay!.SceneObject.Active = !IsUsingRtt;
    }

    /// <summary>What shines or moves on a card is lost in a still picture.</summary>
    private bool CanUseRtt()
    {
        var mode = CardRttManager.Instance == null ? CardRttManager.DisplayMode.ExeptInfinites : CardRttManager.Instance.Mode;
        if (mode != CardRttManager.DisplayMode.ExeptInfinites)
            return mode == CardRttManager.DisplayMode.All;
        var card = TradingCard;
        return card != null && !IsLarge() && !card.Data!.IsFoil && (card.CardData is not SummonCardData { Rarity: CardRarity.Infinite } || m_material != null);
    }

    /// <summary>Whether a texture would be blurred: then the card is drawn as it is.</summary>
    private bool IsLarge()
    {
        var camera = GameSingleton.GetCameraForLayer(SceneObject);
        if (CardRttManager.Instance == null || camera == null)
            return false;
        float height = m_visual.Rect.Height * MathF.Abs(m_visual.WorldScale.Y) / (2 * camera.Size) * camera.PixelSize.Y;
        return height > CardRttManager.Instance.TextureHeight * BLUR;
    }

    /// <summary>The card has another size on the screen. What is seen of it stays until the new form is there.</summary>
    private void CheckSize()
    {
        if (!IsRttEnabled || !IsFrontRttVisible || m_waitingForRtt != RttReason.None || CanUseRtt() == IsUsingRtt)
            return;
        IsUsingRtt = !IsUsingRtt;
        if (IsUsingRtt)
            RequestRender(RttReason.VisualPropertyChanged);
        else
            ApplyRttTexture(null, Vector2.Zero);
    }

    private void CheckFrontVisibility()
    {
        if (!IsRttEnabled || m_front.ActiveInScene == IsFrontRttVisible)
            return;
        IsFrontRttVisible = !IsFrontRttVisible;
        if (IsFrontRttVisible)
        {
            RequestRender(RttReason.VisibilityChanged);
            return;
        }
        RemoveFromManager(RttReason.VisibilityChanged);
        // Card views wait in pools for long; they get their pictures again when they are seen.
        m_rttableDisplay!.DisposeImagesRef();
    }

    /// <summary>Small changes join a drawing that waits already; large ones hide the face until it is there.</summary>
    private void RequestRender(RttReason reason)
    {
        if (!IsRttEnabled || !IsFrontRttVisible || TradingCard == null)
            return;
        if (m_waitingForRtt is RttReason.ModeChanged or RttReason.CardInstanceChanged or RttReason.VisibilityChanged)
            return;
        if (m_waitingForRtt == RttReason.None && (CardRttManager.Instance == null || !CardRttManager.Instance.AddToRenderQueue(this)))
            return;
        m_waitingForRtt = reason;
        if (reason is RttReason.VisualPropertyChanged or RttReason.MaterialChanged)
            return;
        Tween.CancelAll(m_front);
        SetFaceAlpha(0);
    }

    private void RemoveFromManager(RttReason reason)
    {
        if (CardRttManager.Instance != null)
            CardRttManager.Instance.RemoveFromRenderQueue(this);
        if (reason != RttReason.MaterialChanged)
            ReleaseTexture();
        m_waitingForRtt = RttReason.None;
    }

    private void ReleaseTexture()
    {
        if (CardRttManager.Instance != null)
            CardRttManager.Instance.ReleaseRenderTexture(this);
    }

    private void FadeFrontIn()
    {
        Tween.CancelAll(m_front);
        if (m_rttFrontCanvasGroup!.Alpha < 1)
            Tween.Value(m_front, m_rttFrontCanvasGroup.Alpha, 1, RttFadeDuration, SetFaceAlpha);
    }

    private void SetFaceAlpha(float alpha)
    {
        m_rttFrontCanvasGroup!.Alpha = alpha;
        UpdateShadow();
    }
}
