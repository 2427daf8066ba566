/*
 * Lays out the cards of dungeon rooms and keeps their counts, colours and effects in step with the
 * player's collection. DungeonRoomCards turns a room into sorted assets and fills its DungeonCards
 * slots, which take a pooled view per copy and draw the copies the player lacks with another
 * material. Its SetInfo must come before UpdateCardsCount, which reads the collection again and
 * sets the sum, the glow and IsComplete. CardsMenu is a base for screens of cards and puts off the
 * opening animation. Clicks travel from a slot's button through OnClick to OnCardClick of the
 * room.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Dungeons;

/// <summary>How the cards of a room look.</summary>
public sealed partial class DungeonCardResources : DataAsset
{
    [Authored] private SceneObject? m_commonFX, m_uncoFX, m_rareFX, m_ellundicFX;
    [Authored] private Colour m_secondCardColor = Colour.White, m_thirdCardColor = Colour.White;

    /// <summary>For a copy that the player lacks.</summary>
    [Authored] public Material? DesatMat { get; private set; }

    [Authored] public SceneObject? BuyFX { get; private set; }
    [Authored] public SceneObject? UnlockFX { get; private set; }
    [Authored] public SceneObject? TickFX { get; private set; }
    [Authored] public SceneObject? CounterFX { get; private set; }

    /// <summary>Of a room's count.</summary>
    [Authored] public Colour SomeLockedColor { get; private set; }
    [Authored] public Colour AllUnlockedColor { get; private set; }

    /// <summary>Lies behind a card that the player has as often as it counts.</summary>
    public SceneObject? GetCardTypeFX(CardRarity rarity)
    {
        switch (rarity)
        {
            case CardRarity.Common: return m_commonFX;
            case CardRarity.Silver: return m_uncoFX;
            case CardRarity.Gold: return m_rareFX;
            case CardRarity.Ellundic: return m_ellundicFX;
            default:
                EngineLog.Error($"[DungeonCardResources] no FX for rarity : {rarity}");
                return null;
        }
    }

    /// <summary>Those behind are darker.</summary>
    public Colour GetColorByPosition(int position) => position switch { 0 => Colour.White, 1 => m_secondCardColor, _ => m_thirdCardColor };
}

/// <summary>A card with as many copies as count, of which those in colour are the player's.</summary>
public abstract partial class AbstractDungeonCards : Component
{
    /// <summary>A place for each copy, the front one first.</summary>
    [Authored] private List<RectTransform> m_cardsDummies = [];
    [Authored] private RectTransform m_fxDummy;
    [Authored] private Text m_nbCardsText;
    [Authored] private Image m_tickImage;
    [Authored] private DungeonCardResources m_resources;

    private readonly List<CardView> m_cardViews = [];
    private SceneObject? m_fx;

    public TradingCardAsset? TradingCardAsset { get; private set; }

    protected DungeonCardResources Resources => m_resources;

    protected string CardCount
    {
        set => m_nbCardsText.Value = value;
    }

    /// <summary>
    /// The views of the previous card are forgotten and not handed back: the caller must have
    /// released them to the pool before, as DungeonCardsPreviewUI does with ReleaseAllItem.
    /// </summary>
    public virtual void SetInfo(TradingCardAsset asset, int nbUnlocked, int nbMax, CardViewPool pool)
    {
        TradingCardAsset = asset;
        m_cardViews.Clear();
        m_fx.Destroy();
        m_fx = null;
        if (nbMax > m_cardsDummies.Count)
            EngineLog.Error($"[DungeonCards] can handle maximum of {m_cardsDummies.Count} cards");
        // Copies beyond the authored places get no view, though the text still names the full
        // nbMax.
        for (int i = 0; i < Math.Min(nbMax, m_cardsDummies.Count); i++)
        {
            var view = pool.GetFreeItem(asset.CardType, out bool reused);
            view.LayInto(m_cardsDummies[i], asset, reused);
            view.SetColor(m_resources.GetColorByPosition(i));
            m_cardViews.Add(view);
        }
        UpdateCardsCount(nbUnlocked, nbMax);
    }

    public void UpdateCardsCount(int nbUnlocked, int nbMax)
    {
        ShowOwned(nbUnlocked);
        CardCount = $"{nbUnlocked.ToString(CultureInfo.InvariantCulture)}/{nbMax.ToString(CultureInfo.InvariantCulture)}";
        bool isComplete = nbUnlocked >= nbMax;
        m_nbCardsText.Transform.Parent!.SceneObject.Active = !isComplete;
        m_tickImage.SceneObject.Active = isComplete;
        // The effect is copied once and kept until the next SetInfo; without the null check a
        // further update would lay a second one over it.
        if (m_fx == null && isComplete && m_resources.GetCardTypeFX(TradingCardAsset!.CardData!.Rarity) is var template && template != null)
            m_fx = template.Copy(m_fxDummy);
    }

    protected void ShowOwned(int count)
    {
        // The front copies are coloured first: with 1 of 3 owned, index 0 gets no material, while
        // 1 and 2 get DesatMat. A surplus changes nothing, as the loop ends with the views.
        for (int i = 0; i < m_cardViews.Count; i++)
            m_cardViews[i].ApplyEffectMaterial(i < count ? null : m_resources.DesatMat);
    }
}

/// <summary>One of a room's cards, to look at.</summary>
public sealed partial class DungeonCards : AbstractDungeonCards
{
    [Authored] private RectTransform m_fxBuyDummy;
    [Authored] private Button m_button;

    public event Action<DungeonCards>? OnClick;

    public void UpdateCardsCount(int nbUnlocked, int nbMax, bool withFX)
    {
        if (withFX && Resources.BuyFX != null)
            Resources.BuyFX.Copy(m_fxBuyDummy);
        UpdateCardsCount(nbUnlocked, nbMax);
    }

    /// <summary>
    /// The slot hands itself over, so a listener to many slots can read TradingCardAsset from the
    /// one that was pressed.
    /// </summary>
    protected override void WhenCreated() => m_button.Click += () => OnClick?.Invoke(this);
}

/// <summary>The cards of a room.</summary>
public sealed partial class DungeonRoomCards : Component
{
    [Authored] private Text m_title;
    [Authored] private Text m_description;
    [Authored] private List<Image> m_bordersGlow = [];
    [Authored] private List<DungeonCards> m_dungeonCards = [];
    [Authored] private DungeonCardResources m_resources;

    /// <summary>
    /// m_used is the number of slots filled by the last SetInfo; those behind it may still hold the
    /// card of an earlier room and must not be counted.
    /// </summary>
    private int m_roomNumber, m_used;

    public event Action<DungeonCards>? OnCardClick;

    public DungeonRoomData? Room { get; private set; }

    /// <summary>The player has them all as often as they count.</summary>
    public bool IsComplete { get; private set; }

    /// <summary>The cards of a room as they are shown: the most frequent first.</summary>
    internal static List<TradingCardAsset> CardsOf(DungeonRoomData room)
        => [.. room.TradingCards.Select(c => GameSingleton.Instance.GetTradingCard(c)).Where(static c => c != null).Select(static c => c!).OrderBy(static c => c.CardData!.Rarity)];

    /// <param name="room">What lives there doesn't matter, only its cards.</param>
    /// <param name="roomNumber">Its place in the dungeon, from 1.</param>
    /// <param name="pool">Where the views come from.</param>
    public void SetInfo(DungeonRoomData room, int roomNumber, CardViewPool pool)
    {
        (Room, m_roomNumber) = (room, roomNumber);
        m_title.Value = GameSingleton.GetText(i18nTextKey.DUNGEON_CARD_PREVIEW_LEVEL, roomNumber);
        var cards = CardsOf(room);
        if (cards.Count > m_dungeonCards.Count)
            EngineLog.Error($"[DungeonCardsPreviewUI] can handle only : {m_dungeonCards.Count} cards");
        // Cards that find no slot are neither shown nor part of the sums and IsComplete.
        m_used = Math.Min(cards.Count, m_dungeonCards.Count);
        for (int i = 0; i < m_dungeonCards.Count; i++)
        {
            m_dungeonCards[i].SceneObject.Active = i < m_used;
            if (i < m_used)
                m_dungeonCards[i].SetInfo(cards[i], CountOwned(cards[i]), CountMax(cards[i]), pool);
        }
    }

    /// <summary>
    /// SetInfo of the room doesn't call this, so whoever fills a room must call it too, or
    /// description, glow and IsComplete stay as they were.
    /// </summary>
    public void UpdateCardsCount(bool withFx)
    {
        int sumMax = 0, sumOwned = 0;
        IsComplete = true;
        foreach (var slot in m_dungeonCards.Take(m_used))
        {
            int max = CountMax(slot.TradingCardAsset!), owned = CountOwned(slot.TradingCardAsset!);
            sumMax += max;
            // Capped so that a surplus of one card can't hide the lack of another: 5 of 3 and 1 of
            // 2 give 4/5 and not 6/5.
            sumOwned += Math.Min(owned, max);
            slot.UpdateCardsCount(owned, max, withFx);
            IsComplete &= owned >= max;
        }
        var colour = sumOwned < sumMax ? m_resources.SomeLockedColor : m_resources.AllUnlockedColor;
        m_description.Value = GameSingleton.GetText(i18nTextKey.DUNGEON_CARD_PREVIEW_DESCRIPTION, $"<b><color={(Colour32)colour}>{sumOwned}/{sumMax}</color></b>", m_roomNumber);
        // A room without cards sums to 0/0 and glows as complete.
        foreach (var glow in m_bordersGlow)
            glow.SceneObject.Active = sumOwned >= sumMax;
    }

    protected override void WhenCreated()
    {
        foreach (var slot in m_dungeonCards)
            slot.OnClick += card => OnCardClick?.Invoke(card);
    }

    private static int CountOwned(TradingCardAsset card) => ZepMain.PlayerProfile?.GetCardCount(card.Id) ?? 0;

    private static int CountMax(TradingCardAsset card) => DungeonStateModel.GetMaxCardCountFor(card.CardData!.Rarity);
}

/// <summary>A screen full of cards, which are drawn before anything moves.</summary>
public abstract partial class CardsMenu : AnimatedMenu
{
    private Routine m_delayOpenRoutine;

    public override void Open()
    {
        // The object is active at once so that the cards can be drawn, while the animation starts
        // two frames later. A second Open restarts the wait.
        SceneObject.Active = true;
        m_delayOpenRoutine.Stop();
        m_delayOpenRoutine = GameSingleton.Instance.Run(OpenLater());
    }

    public override void Close()
    {
        // A Close during the wait must cancel it, or the screen would open after it was closed. If
        // base.Open hasn't run, there is nothing to animate shut and the object is just switched
        // off.
        m_delayOpenRoutine.Stop();
        if (IsOpen)
            base.Close();
        else
            SceneObject.Active = false;
    }

    protected virtual void WhenOpening()
    {
    }

    /// <summary>
    /// The routine was started on GameSingleton and not on this component, so it has to be stopped
    /// here.
    /// </summary>
    protected override void WhenDestroyed() => m_delayOpenRoutine.Stop();

    private IEnumerator OpenLater()
    {
        yield return null;
        yield return null;
        if (this == null)
            yield break;
        base.Open();
        WhenOpening();
    }
}

internal static class DungeonCardViews
{
    /// <summary>Shows a card on a place that is as large as a card.</summary>
    public static void LayInto(this CardView view, Transform place, TradingCardAsset card, bool reused)
    {
        view.Transform.SetParent(place, default, Vector3.One);
        view.SceneObject.Active = true;
        view.SetCardInstance(new CardInstance(0, card));
        // A view from the pool keeps the two settings below from its first time here, so they are
        // made once. Views of one pool should therefore be laid by this method from the start.
        if (reused)
            return;
        view.EnableCollider(false);
        view.RttFadeDuration = 0.1f;
    }
}
