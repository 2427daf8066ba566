/*
 * Lets card views show one texture instead of their many live parts. Views are registered when
 * they are created, and a request to draw one either is met at once or starts the loading of its
 * pictures and puts it in a queue. EachFrame takes cards from that queue as their loads end.
 * Render fills the hidden face for the card's type, has a private camera draw it into a pooled
 * texture and hands that to the card. Hidden faces and textures are made on first need;
 * DestroyAllRtt drops them together, and later draws build them again.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

/// <summary>
/// Draws the faces of cards into textures, a few in each frame, so that a page full of them costs next to nothing. It fills one hidden
/// face for each kind of card, again and again.
/// </summary>
public sealed partial class CardRttManager : Component
{
    private const string LAYER = "CardRtt";

    private readonly List<CardView> m_cards = [];

    // With the pictures that are loaded for them, beside the frames.
    private readonly List<(CardView Card, AssetBundleLoadAssetOperation? Picture, AssetBundleLoadAssetOperation? Front)> m_waitingList = [];
    /// <summary>
    /// Filled by GetCardToRender on the first draw of a type and emptied by DestroyAllRtt.
    /// </summary>
    private readonly Dictionary<CardType, CardForRender> m_cardsForRender = [];

    // Drawn before all their pictures were there in full.
    private readonly HashSet<CardView> m_softCards = [];

    // By size: cards of all kinds share them.
    private readonly Dictionary<Vector2, ObjectPool<RenderTexture>> m_rttPools = [];

    /// <summary>The height of each card's texture in pixels, at full texture quality.</summary>
    [Authored] private int m_textureSize = 512;
    [Authored] private int m_maxRenderByFrame = 1;

    private Camera m_camera = null!; // made when the component is, like the canvas
    private Canvas m_canvas = null!;
    /// <summary>
    /// Stands for all textures in the test for lost content, so it must be null whenever its
    /// texture has been freed on purpose.
    /// </summary>
    private RenderTexture? m_lastRenderedRtt;
    private int m_rttCount, m_lastTextureQualitySettings;

    /// <summary>Which cards are drawn from textures.</summary>
    public enum DisplayMode
    {
        None = 0,

        /// <summary>All but those that move by themselves.</summary>
        ExeptInfinites = 1,

        All = 2,
    }

    public static CardRttManager? Instance { get; private set; }

    /// <summary>
    /// A negative number is raised to 0, because the camera's mask shifts a bit by it.
    /// </summary>
    public static int Layer => Math.Max(0, Layers.Drawing(LAYER));

    public DisplayMode Mode { get; private set; } = DisplayMode.ExeptInfinites;

    public IReadOnlyList<CardView> Cards => m_cards;

    /// <summary>Of the textures, in pixels.</summary>
    public int TextureHeight => m_textureSize / (Displays.TextureQuality + 1);

    /// <summary>The content of the texture that was drawn last is gone, and so is that of all others.</summary>
    public bool IsRttLost => m_lastRenderedRtt != null && !m_lastRenderedRtt.Created;

    /// <summary>A card view was created.</summary>
    public bool AddCreatedCard(CardView card)
    {
        if (m_cards.Contains(card))
        {
            EngineLog.Error($"[CardRttManager] trying to add a card twice: {card.Name}");
            return false;
        }
        // In mode None the card isn't told anything; SetDisplayMode enables it when the mode
        // changes later.
        if (Mode != DisplayMode.None)
            card.SetRttEnable(true);
        m_cards.Add(card);
        return true;
    }

    /// <summary>A card view is destroyed; without any, neither textures nor hidden faces are kept.</summary>
    public bool RemoveDestroyedCard(CardView card)
    {
        if (!m_cards.Remove(card))
        {
            EngineLog.Error($"[CardRttManager] trying to remove non added card: {card.Name}");
            return false;
        }
        // The card has already left m_cards, so DestroyAllRtt won't reach it. Its place in the
        // queue, its soft mark and its texture have to be given up here, or a later frame would
        // draw a destroyed card.
        RemoveFromRenderQueue(card);
        m_softCards.Remove(card);
        ReleaseRenderTexture(card);
        if (m_cards.Count == 0)
            DestroyAllRtt();
        return true;
    }

    /// <summary>False when there is nothing to wait for: no card, or one that was drawn at once.</summary>
    public bool AddToRenderQueue(CardView card)
    {
        if (card.TradingCard == null)
            return false;
        if (card.RttGenerateImmediate)
        {
            Render(card);
            return false;
        }
        // One entry is enough: Fill reads the card's values only when its turn comes, so changes
        // made while it waits are drawn too.
        if (m_waitingList.Exists(w => w.Card == card))
            return false;
        // Both loads start now, so that Render finds the pictures ready. A null load means that
        // there is nothing to wait for.
        m_waitingList.Add((card, card.TradingCard.LoadIllustration(), CardView.LoadCardFront(card.TradingCard)));
        return true;
    }

    public bool RemoveFromRenderQueue(CardView card) => m_waitingList.RemoveAll(w => w.Card == card) > 0;

    /// <summary>Takes a card's texture back, for the next one.</summary>
    public void ReleaseRenderTexture(CardView card)
    {
        if (!card.Rtt.Is(out RenderTexture? texture))
            return;
        // The image lets go first; otherwise it would show the face of whichever card gets the
        // texture next.
        card.RttRenderImage!.Texture = null;
        foreach (var pool in m_rttPools.Values)
            pool.ReleaseItem(texture);
    }

    public void SetDisplayMode(DisplayMode mode)
    {
        if (mode == Mode)
            return;
        var old = Mode;
        Mode = mode; // who waits goes on waiting
        foreach (var card in m_cards.ToArray())
        {
            // From or to None, cards are switched on or off as a whole. Between ExeptInfinites and
            // All they stay enabled, and each one decides anew whether it uses a texture.
            if (mode == DisplayMode.None)
                card.SetRttEnable(false);
            else if (old == DisplayMode.None)
                card.SetRttEnable(true);
            else
                card.UpdateUseRttState(RttReason.ModeChanged);
        }
        if (mode == DisplayMode.None)
            DestroyAllRtt();
    }

    /// <summary>Draws a card now.</summary>
    public void Render(CardView card)
    {
        if (card.CardInstance == null)
        {
            EngineLog.Warning($"[CardImposterManager] cannot Rtt, card has no cardInstance: {card.Name}");
            return;
        }
        // A card may have stopped using a texture while it waited, since a change of mode doesn't
        // empty the queue.
        if (!card.IsUsingRtt)
        {
            card.ApplyRttTexture(null, Vector2.Zero);
            return;
        }
        var model = GetCardToRender(card.CardInstance.CardType);
        Fill(model.CardRttableDisplay, card);
        if (!card.Rtt.Is(out RenderTexture? texture))
            texture = model.RttPool.GetFreeItem(out _)!;
        // A texture can lose its content while it lies in a pool or on a card, so this is tested
        // before each draw.
        if (!texture.Created)
        {
            EngineLog.Info($"[CardRttManager] Render texture is not in created state, re-create it: {texture.Name}");
            texture.Create();
        }
        // All hidden faces lie in the middle of the same canvas. Just the one being drawn may be
        // visible, so it is shown here and hidden again after the draw.
        model.CanvasGroup.Alpha = 1;
        m_canvas.Reference = model.Size;
        m_lastRenderedRtt = m_camera.Target = texture;
        m_camera.Render();
        // The flag is for all textures, not for this card's, so a card can be noted because of
        // another's picture. That costs one more draw at most once the flag falls.
        if (Texture.AreSomeSoft)
            m_softCards.Add(card);
        card.ApplyRttTexture(texture, model.Size);
        model.CanvasGroup.Alpha = 0;
        model.CardRttableDisplay.DisposeImagesRef();
    }

    /// <summary>
    /// Keeps to no limit by frame and doesn't wait for loads, so its cost grows with the number of
    /// visible cards.
    /// </summary>
    public void ReRenderAllInstantly()
    {
        m_waitingList.Clear();
        foreach (var card in m_cards)
        {
            if (card.IsFrontRttVisible)
                Render(card);
        }
    }

    protected override void WhenCreated()
    {
        Instance = this;
        // The camera's object is inactive, and drawing happens through the call in Render, not in
        // each frame.
        m_camera = new SceneObject("CardImposterCamera") { Active = false, Layer = Layer }.Add<Camera>();
        m_camera.Transform.SetParent(Transform, keepWorld: false);
        m_camera.ClearColour = Colour.Clear;
        m_camera.Mask = 1 << Layer;
        m_canvas = new SceneObject("CardImposterCanvas", rect: true) { Layer = Layer }.Add<Canvas>();
        m_canvas.Transform.SetParent(Transform, keepWorld: false);
        // Only its camera sees such a canvas, and letters are made for the size of the texture.
        m_canvas.Kind = CanvasKind.Screen;
        m_canvas.Camera = m_camera;
        // Noted here so that the first frame doesn't take the present quality for a change.
        m_lastTextureQualitySettings = Displays.TextureQuality;
        GameSingleton.FollowLanguage(this, Translate);
    }

    protected override void EachFrame()
    {
        // Comes before the test of the mode, since cards that are drawn without textures shine as
        // well.
        CardShine.Move();
        if (Mode == DisplayMode.None)
            return;
        if (m_lastTextureQualitySettings != Displays.TextureQuality)
        {
            EngineLog.Warning($"[CardRttManager] Texture quality changed, force recreate; frame: {Clock.Frame}");
            m_lastTextureQualitySettings = Displays.TextureQuality;
            // Textures get their size when they are made, so the old ones must go before the cards
            // are drawn again.
            DestroyAllRtt();
            ReRenderAllInstantly();
        }
        if (IsRttLost)
        {
            EngineLog.Warning($"[CardRttManager] lost Rtt, force recreate; frame: {Clock.Frame}");
            // If no card is visible, nothing sets this again, and the loss would otherwise be
            // reported in each frame.
            m_lastRenderedRtt = null;
            ReRenderAllInstantly();
        }
        if (m_softCards.Count > 0 && !Texture.AreSomeSoft)
        {
            foreach (var card in m_softCards.Where(static c => c.Rtt != null))
                AddToRenderQueue(card);
            m_softCards.Clear();
        }
        // Takes the first entry without an unfinished load, not simply the first, so a slow
        // picture doesn't hold up those behind it. With a limit of 1 and A still loading before B
        // and C, B is drawn now; the next frame draws A if it is done by then, else C.
        for (int i = 0; i < m_maxRenderByFrame && m_waitingList.FindIndex(static w => w is not { Picture.IsDone: false } and not { Front.IsDone: false }) is var next and >= 0; i++)
        {
            var card = m_waitingList[next].Card;
            // Removed before the draw, so that the index still fits and a new request for the same
            // card isn't refused as a double.
            m_waitingList.RemoveAt(next);
            Render(card);
        }
    }

    protected override void WhenDestroyed()
    {
        SetDisplayMode(DisplayMode.None);
        // Another manager may have taken the place since; it must stay.
        if (ReferenceEquals(Instance, this))
            Instance = null;
    }

    /// <summary>
    /// The face still holds the values of the last card of its type, so whatever can differ between
    /// two cards has to be set here. Needs a card with both a CardInstance and a TradingCard.
    /// </summary>
    private static void Fill(CardViewRttableDisplay face, CardView card)
    {
        var printed = ZepMain.GetCardCharac(card.CardInstance!);
        var trading = card.TradingCard!;
        face.SetCardInstance(trading);
        face.SetSmall(card.IsSmall, card.SeenWidth);
        face.SetShort(card.IsShort);
        face.SetDescription(card.Description);
        face.SetActionPoints(card.Ap, printed);
        face.SetCounter(ZepMain.GetCounterValue(card.CardInstance!), card.Visual);
        if (trading.CardData is not SummonCardData summon)
            return;
        face.SetMovementPoints(card.Mp, printed, summon.HasMovement());
        face.SetAttackPoints(card.At, printed);
        face.SetLifePoints(card.Hp, printed);
        face.SetSilenced(card.IsSilenced);
        face.SetFamilies(card.Families);
        face.SetPropertyIcon(trading.CardDataAsset.Capacities);
    }

    private void Translate()
    {
        foreach (var card in m_cards.ToArray())
            card.Translate();
    }

    private CardForRender GetCardToRender(CardType type)
    {
        if (m_cardsForRender.TryGetValue(type, out var known))
            return known;
        var template = ZepMain.PrefabFactory!.GetCardPrefab(type).RttableDisplay!;
        var face = template.Copy(m_canvas.Transform);
        face.SceneObject.SetLayerRecursively(Layer);
        face.SceneObject.Active = true;
        var place = (RectTransform)face.Transform;
        // With both anchors in one point the size no longer depends on the parent, so the
        // template's measured size can be set as it is.
        place.AnchorMin = place.AnchorMax = new(0.5f);
        place.SizeDelta = ((RectTransform)template.Transform).Rect.Size;
        var bounds = place.GetChildrenLocalBounds();
        // Parts may reach beyond the card's own rectangle, so the bounds of all children count.
        // Rounded up, 300.2 by 419.5 becomes 301 by 420, which cuts nothing off and serves as the
        // key of the pool.
        var size = new Vector2(MathF.Ceiling(bounds.Size.X), MathF.Ceiling(bounds.Size.Y));
        // Brings the middle of the bounds to the middle of the canvas: a centre at (0, 10) puts
        // the face at (0, -10).
        place.LocalPosition = -bounds.Centre;
        if (!m_rttPools.TryGetValue(size, out var pool))
            m_rttPools.Add(size, pool = new() { CreateItem = () => CreateRtt((int)(size.X / size.Y * m_textureSize), m_textureSize) });
        var model = new CardForRender(face, face.SceneObject.GetOrAdd<CanvasGroup>(), size, pool);
        model.CanvasGroup.Alpha = 0;
        return m_cardsForRender[type] = model;
    }

    /// <summary>
    /// Reads the quality at each call, so a pool that outlives a change makes textures of the new
    /// size. A face of 300 by 400 at a texture size of 512 asks for 384 by 512; quality 1 halves
    /// that to 192 by 256.
    /// </summary>
    private RenderTexture CreateRtt(int width, int height)
    {
        float divisor = Displays.TextureQuality + 1;
        var texture = new RenderTexture((int)MathF.Round(width / divisor), (int)MathF.Round(height / divisor)) { Name = $"Rtt {m_rttCount++}" };
        texture.Create();
        return texture;
    }

    private void DestroyAllRtt()
    {
        EngineLog.Info("[CardRttManager] destroy all Rtt");
        foreach (var card in m_cards)
        {
            if (card.RttRenderImage != null)
                card.RttRenderImage.Texture = null;
        }
        // A freed texture left here would look like a lost one in the next frame.
        m_camera.Target = m_lastRenderedRtt = null;
        foreach (var pool in m_rttPools.Values)
        {
            // Brings the textures that cards still hold into FreeList, so that the loop frees
            // those too. Clearing comes last, so that no freed texture is handed out again.
            pool.ReleaseAllItem();
            foreach (var texture in pool.FreeList)
                texture.Free();
            pool.Clear();
        }
        m_rttCount = 0;
        foreach (var model in m_cardsForRender.Values)
            model.CardRttableDisplay.SceneObject.Destroy();
        m_cardsForRender.Clear();
    }

    /// <summary>The hidden face for one kind of card, and the textures that show such cards.</summary>
    private sealed record CardForRender(CardViewRttableDisplay CardRttableDisplay, CanvasGroup CanvasGroup, Vector2 Size, ObjectPool<RenderTexture> RttPool);
}
