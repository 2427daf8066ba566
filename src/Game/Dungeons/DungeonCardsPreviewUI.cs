/*
 * Shows the cards of one room, with a box to buy them, or of all rooms of a dungeon, and enlarges
 * a card on a click. One of the two SetInfo overloads fills the panels and picks the opening
 * sound; Open then shows the screen. Buy raises a blocker, starts a wait and fires OnBuyClick;
 * BuyCardUpdate, which is handed to the wait and can be called from outside, ends this and
 * refreshes counts and button. DungeonCardPreviewZoom borrows its view from the same pool as the
 * panels, so releasing that pool takes the zoomed card back too.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Dungeons;

/// <summary>The cards that hide in one room, which can be bought there, or in all rooms of a dungeon.</summary>
public sealed partial class DungeonCardsPreviewUI : CardsMenu
{
    private const float BOX_DISTANCE = 20;

    /// <summary>A room that is shown alone and can't be bought stands in the middle.</summary>
    private const int MIDDLE = 1;

    [Authored] private Text m_title;
    [Authored] private Button m_returnButtonMobile;

    /// <summary>A press on it closes the screen.</summary>
    [Authored] private Button m_background;
    [Authored] private SceneObject? m_buyFxButtonTemplate;
    [Authored] private SceneObject m_waitServerBlocker;

    /// <summary>From left to right.</summary>
    [Authored] private List<DungeonRoomCards> m_dungeonRooms = [];
    [Authored] private RectTransform m_buyInfoDummy;
    [Authored] private Button m_buyButton;
    [Authored] private Text m_buyInfoText, m_buyCostText;

    /// <summary>The arrow to the room, by the side on which the box stands.</summary>
    [Authored] private Image m_buyLeftImage, m_buyRightImage;
    [Authored] private DungeonCardPreviewZoom m_cardZoom;

    private Mode m_mode;
    private int m_roomIndex;
    private CardViewPool? m_cardViewPool;
    private Action? m_openSound;
    private Routine m_waiting;

    private enum Mode { None = 0, One = 1, Multiple = 2 }

    [Authored] public event Action? OnOpenLeftSound;
    [Authored] public event Action? OnOpenCenterSound;
    [Authored] public event Action? OnOpenRightSound;
    [Authored] public event Action? OnCloseSound;

    public event Action<DungeonRoomData>? OnBuyClick;

    private CardViewPool Pool => m_cardViewPool ??= new("DungeonCardPreviewPool_cardView");

    /// <param name="room">Its cards are shown.</param>
    /// <param name="roomIndex">Its place in its dungeon, from 0.</param>
    /// <param name="roomSelection">The player stands before all rooms, and can buy.</param>
    public void SetInfo(DungeonRoomData room, int roomIndex, bool roomSelection)
    {
        m_mode = Mode.One;
        // The panels forget their old views when they are filled, so those have to go back to the
        // pool first.
        Pool.ReleaseAllItem();
        // Clamp throws if the upper bound is below 0, so at least one panel must be authored. With
        // three panels, room 2 uses panel 2 if it can be bought, and panel 1 if it is shown alone.
        m_roomIndex = Math.Clamp(roomSelection ? roomIndex : MIDDLE, 0, m_dungeonRooms.Count - 1);
        m_buyCostText.Value = room.CardsZubelCost.ToString(CultureInfo.InvariantCulture);
        m_buyInfoDummy.SceneObject.Active = roomSelection;
        m_title.SceneObject.Active = false;
        for (int i = 0; i < m_dungeonRooms.Count; i++)
            m_dungeonRooms[i].SceneObject.Active = i == m_roomIndex;
        var panel = m_dungeonRooms[m_roomIndex];
        panel.SetInfo(room, roomIndex + 1, Pool);

        // The box stands to the right of panels 0 and 1 and to the left of later ones. It becomes
        // a child of the panel first, as its position is relative to its parent.
        bool isRight = m_roomIndex < 2;
        m_buyInfoDummy.SetParent(panel.Transform, keepWorld: false);
        // Half of each width plus the gap: a box of 200 and a panel of 300 give 100 + 20 + 150 =
        // 270, and -270 on the left.
        float distance = m_buyInfoDummy.Rect.Size.X / 2 + BOX_DISTANCE + ((RectTransform)panel.Transform).Rect.Size.X / 2;
        m_buyInfoDummy.AnchoredPosition = m_buyInfoDummy.AnchoredPosition with { X = isRight ? distance : -distance };
        m_buyLeftImage.SceneObject.Active = isRight;
        m_buyRightImage.SceneObject.Active = !isRight;
        // The counts come first, as the button reads the IsComplete that they set.
        UpdateCardCount(withFx: false);
        UpdateBuyButtonState();
        // The sound follows the room's real place and not the panel used: with three panels half
        // is 1, so room 0 sounds left, 1 centre and 2 right, even when shown in the middle. The
        // handlers are taken as they are now; one added later isn't heard until the next SetInfo.
        int half = m_dungeonRooms.Count / 2;
        m_openSound = roomIndex < half ? OnOpenLeftSound : roomIndex > half ? OnOpenRightSound : OnOpenCenterSound;
    }

    public void SetInfo(IReadOnlyList<DungeonRoomData> rooms)
    {
        m_mode = Mode.Multiple;
        Pool.ReleaseAllItem();
        m_buyInfoDummy.SceneObject.Active = false;
        m_title.SceneObject.Active = true;
        m_title.Value = GameSingleton.GetText(i18nTextKey.DUNGEON_CARD_PREVIEW_TITLE);
        if (rooms.Count > m_dungeonRooms.Count)
            EngineLog.Error($"[DungeonCardsPreviewUI] can handle only : {m_dungeonRooms.Count} room");
        for (int i = 0; i < m_dungeonRooms.Count; i++)
        {
            m_dungeonRooms[i].SceneObject.Active = i < rooms.Count;
            if (i < rooms.Count)
                m_dungeonRooms[i].SetInfo(rooms[i], i + 1, Pool);
        }
        UpdateCardCount(withFx: false);
        m_openSound = OnOpenCenterSound;
    }

    public override void Open()
    {
        base.Open();
        m_openSound?.Invoke();
    }

    public override void Close()
    {
        // Read before base.Close can change it. The shortcut is registered in WhenOpening, so a
        // screen closed during the wait has nothing to unregister and makes no sound.
        bool wasOpen = IsOpen;
        base.Close();
        if (!wasOpen)
            return;
        ShortcutManager.Unregister(Shortcut.Cancel, OnCancel);
        OnCloseSound?.Invoke();
    }

    public void UpdateCardCount(bool withFx)
    {
        // Hidden panels may still hold the room of an earlier SetInfo, and one that was never
        // filled has none.
        foreach (var panel in m_dungeonRooms.Where(static p => p.SceneObject.Active && p.Room != null))
            panel.UpdateCardsCount(withFx);
    }

    public void UpdateBuyButtonState()
    {
        if (m_mode != Mode.One)
            return;
        var panel = m_dungeonRooms[m_roomIndex];
        m_buyInfoText.Value = GameSingleton.GetText(panel.IsComplete ? i18nTextKey.DUNGEON_CARD_PREVIEW_ALREADY_OWN_CARDS : i18nTextKey.DUNGEON_CARD_PREVIEW_BUY);
        m_buyButton.Interactable = !panel.IsComplete && ZepMain.PlayerProfile?.Zubels >= panel.Room!.CardsZubelCost;
    }

    /// <summary>The answer to a purchase is there, or the collection has changed in another way.</summary>
    public void BuyCardUpdate()
    {
        if (m_mode == Mode.None)
            return;
        if (m_waitServerBlocker.Active)
            Pointers.SkipHaste(); // a double click is one purchase
        // An active blocker means that a purchase is pending, so the effects play for it and not
        // for other changes of the collection. It has to be read before it is switched off below.
        UpdateCardCount(withFx: m_waitServerBlocker.Active);
        UpdateBuyButtonState();
        m_waiting.Stop();
        m_waitServerBlocker.Active = false;
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_waitServerBlocker.Active = m_cardZoom.SceneObject.Active = false;
        m_background.Click += Close;
        m_returnButtonMobile.Click += Close;
        m_buyButton.Click += Buy;
        foreach (var panel in m_dungeonRooms)
        {
            panel.OnCardClick += card =>
            {
                m_cardZoom.SetInfo(card.TradingCardAsset!, Pool);
                m_cardZoom.Open();
            };
        }
    }

    protected override void WhenOpening() => ShortcutManager.Register(Shortcut.Cancel, OnCancel);

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        m_waiting.Stop();
        // The field and not Pool, which would create a pool just to destroy it.
        m_cardViewPool?.Destroy();
    }

    private void Buy()
    {
        if (m_mode != Mode.One)
            return;
        if (m_buyFxButtonTemplate != null)
            m_buyFxButtonTemplate.Copy(m_buyButton.Transform);
        // All is ready before the event is raised, so a listener that answers at once through
        // BuyCardUpdate finds the blocker up and a wait to stop.
        m_waitServerBlocker.Active = true;
        m_buyButton.Interactable = false;
        m_waiting = GameSingleton.Instance.Run(Patience.Wait(BuyCardUpdate)); // also while this is closed
        OnBuyClick?.Invoke(m_dungeonRooms[m_roomIndex].Room!);
    }

    private bool OnCancel(Shortcut shortcut)
    {
        // An open zoom closes first; a second press then closes the screen itself.
        if (m_cardZoom.IsOpen)
            m_cardZoom.Close();
        else
            Close();
        return true;
    }
}

/// <summary>One card, large, with what explains it.</summary>
public sealed partial class DungeonCardPreviewZoom : AnimatedMenu
{
    [Authored] private Material? m_desatMat;
    [Authored] private Button m_returnButton;

    /// <summary>A press on it closes the zoom.</summary>
    [Authored] private Button m_background;
    [Authored] private RectTransform m_cardDummy;
    [Authored] private float m_cardDummyScale = 0.9f;

    private CardViewPool? m_pool;
    private CardView? m_cardView;
    private CardCapacitiesTooltipUI? m_cardCapacityTooltip;

    [Authored] public event Action? OnOpenSound;
    [Authored] public event Action? OnCloseSound;

    public void SetInfo(TradingCardAsset card, CardViewPool pool)
    {
        Release();
        m_pool = pool;
        m_cardView = pool.GetFreeItem(card.CardType, out bool reused);
        m_cardView.LayInto(m_cardDummy, card, reused);
        m_cardView.SetColor(Colour.White);
        // One copy is enough for colour. No profile counts as no copy, since null > 0 is false.
        m_cardView.ApplyEffectMaterial(ZepMain.PlayerProfile?.GetCardCount(card.Id) > 0 ? null : m_desatMat);
    }

    public override void Open()
    {
        base.Open();
        if (m_cardCapacityTooltip == null && ZepMain.TooltipFactory is var tooltips && tooltips != null && tooltips.CardCapacityTooltip is var template && template != null)
            m_cardCapacityTooltip = template.Copy(Transform);
        if (m_cardCapacityTooltip != null && m_cardView != null)
        {
            m_cardCapacityTooltip.SceneObject.Active = true;
            m_cardCapacityTooltip.AttachToCard(m_cardView, HorizontalAlignement.RIGHT, VerticalAlignement.MIDDLE);
            m_cardCapacityTooltip.Open(0, 0.1f, 0);
        }
        OnOpenSound?.Invoke();
    }

    public override void Close()
    {
        base.Close();
        OnCloseSound?.Invoke();
    }

    /// <summary>
    /// The view is kept through the closing animation, or the card would vanish while the zoom is
    /// still closing.
    /// </summary>
    public override void OnCloseAnimationComplete()
    {
        Release();
        base.OnCloseAnimationComplete();
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_cardDummy.LocalScale = new(m_cardDummyScale);
        m_returnButton.Click += Close;
        m_background.Click += Close;
    }

    private void Release()
    {
        if (m_cardCapacityTooltip != null)
        {
            // Taken back under the zoom before the view is released, so that it doesn't go along
            // with it.
            m_cardCapacityTooltip.Transform.SetParent(Transform, keepWorld: false);
            m_cardCapacityTooltip.SceneObject.Active = false;
        }
        if (m_cardView == null)
            return;
        // The pool may give this view to another card next, which must not inherit m_desatMat.
        m_cardView.ApplyEffectMaterial(null);
        // ReleaseAllItem of the preview may have taken the view back already; the check keeps it
        // from being handed in twice. m_pool is set whenever m_cardView is.
        if (m_pool!.BusyPoolToList.Contains(m_cardView))
            m_pool.ReleaseItem(m_cardView);
        m_cardView = null;
    }
}
