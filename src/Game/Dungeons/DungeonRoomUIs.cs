/*
 * Shows a dungeon's rooms, first as a list with prices and then the chosen one alone with its
 * enter button. Both menus copy a DungeonRoomItem from a template of the dungeon, fill it from the
 * DungeonStateModel and pass its clicks on as events of their own. In the list, BuyRoomItemUI
 * wraps the item and adds the price and the lock. An item needs Initialize before its counts or
 * IsBuyable are read, and a wrapper needs SetDungeonRoomItem before SetBuyable. After that,
 * UpdateCardCounts and UpdateRoomInfos refresh the numbers without building anything again.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Drawing;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Dungeons;

/// <summary>The rooms of a dungeon, each with the price of its entry.</summary>
public sealed partial class DungeonRoomSelectionUI : AnimatedMenu
{
    [Authored] private Transform m_grid;
    [Authored] private BuyRoomItemUI m_itemTemplate;
    [Authored] private Text m_title;

    private readonly List<BuyRoomItemUI> m_roomItemUIList = [];

    [Authored] public event Action? OnOpenSound;

    public event Action<DungeonRoomId>? OnBuy;

    /// <summary>With the room's place in its dungeon, from 0.</summary>
    public event Action<DungeonRoomData, int>? OnProgressionClick;

    public override void Open()
    {
        base.Open();
        OnOpenSound?.Invoke();
    }

    /// <summary>A room that the server doesn't know isn't shown.</summary>
    public void SetRoomsFrom(DungeonStateModel stateModel)
    {
        // The objects and the list go together, or UpdateCardCounts would reach for entries that
        // have been destroyed. With no dungeon selected the grid stays empty.
        m_grid.DestroyChildren();
        m_roomItemUIList.Clear();
        if (stateModel.SelectedDungeon is var dungeon && dungeon == null)
            return;
        m_title.Value = i18n.DisplayedName(dungeon.Id).ToUpper(CultureInfo.InvariantCulture);
        var template = dungeon.LoadDungeonRoomItemImmediate<DungeonRoomItem>();
        // Without a template the loop doesn't start, so the title stands over an empty grid.
        for (int i = 0; i < dungeon.Data!.Rooms.Count && template != null; i++)
        {
            // The handlers below outlive this pass. They need variables of their own, because all
            // of them would share i and find it at its final value when clicked.
            var (record, index) = (dungeon.Data.Rooms[i], i);
            // A skipped room still uses up its number: if the second of three is unknown, the
            // others are shown as 1 and 3.
            if (stateModel.GetRoom(record.RoomId) is not { } state)
                continue;
            var entry = m_itemTemplate.CopyInto(m_grid);
            entry.OnBuy += () => OnBuy?.Invoke(record.RoomId);
            var room = template.Copy();
            room.Initialize(stateModel, state, i + 1, dungeon.LoadIllustrationRoomImmediate(i));
            room.OnProgressionClick += () => OnProgressionClick?.Invoke(record, index);
            // This must come before SetBuyable, which locks or unlocks the item that is handed
            // over here.
            entry.SetDungeonRoomItem(room, i + 1, state.ZubelCost);
            entry.SetBuyable(stateModel.IsBuyable(state));
            m_roomItemUIList.Add(entry);
        }
    }

    public void UpdateCardCounts()
    {
        foreach (var entry in m_roomItemUIList)
            entry.RefreshCardCount();
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_itemTemplate.SceneObject.Active = false;
    }
}

/// <summary>A room in the list, and what it costs to go in.</summary>
public sealed partial class BuyRoomItemUI : Component
{
    [Authored] private Transform m_dummyNode;
    [Authored] private Button m_buyButton;
    [Authored] private SceneObject m_buyFx;
    [Authored] private Text m_priceText;
    [Authored] private Text m_unlockText;
    [Authored] private SceneObject m_unlockObject;

    private DungeonRoomItem? m_dungeonRoomItem;

    public event Action? OnBuy;

    /// <summary>Asked anew each time.</summary>
    public Func<bool> HasEnoughZubel { get; private set; } = static () => false;

    public void SetDungeonRoomItem(DungeonRoomItem item, int roomNumber, uint zubelCost)
    {
        m_dungeonRoomItem = item;
        // Reads the profile at each call, so a changed balance counts at once. Without a profile
        // the comparison with null is false, which means not enough.
        HasEnoughZubel = () => ZepMain.PlayerProfile?.Zubels >= zubelCost;
        m_priceText.Value = zubelCost.ToString(CultureInfo.InvariantCulture);
        item.Transform.SetParent(m_dummyNode, default, System.Numerics.Vector3.One);
        item.SceneObject.Active = true;
        // The text gets the number of the room before this one, so room 3 names room 2.
        m_unlockText.Value = GameSingleton.GetText(i18nTextKey.DUNGEON_SELECT_UNLOCK_INFO, roomNumber - 1);
    }

    /// <summary>
    /// Whether the room is open to buying decides if the button is seen, and the player's Zubels
    /// decide if it can be pressed. A room that is unlocked but too dear thus shows its price on a
    /// dead button.
    /// </summary>
    public void SetBuyable(bool buyable)
    {
        m_dungeonRoomItem!.SetLocked(!buyable);
        m_buyButton.SceneObject.Active = buyable;
        m_buyButton.Interactable = buyable && HasEnoughZubel();
        m_unlockObject.Active = !buyable;
    }

    public void RefreshCardCount()
    {
        m_dungeonRoomItem!.UpdateCardCount();
        // Asks the state model again, and so also gives the button back after a click has turned
        // it off, provided the room can still be bought and paid for.
        SetBuyable(m_dungeonRoomItem.IsBuyable);
    }

    protected override void WhenCreated()
    {
        m_buyFx.Active = false;
        m_buyButton.Click += () =>
        {
            m_buyFx.Active = true;
            // Turned off before the event goes out, so a second click can't buy again. If a
            // listener refreshes the entry during OnBuy, the refreshed state is what remains.
            m_buyButton.Interactable = false;
            OnBuy?.Invoke();
        };
    }
}

/// <summary>The room that is paid for, with its door open.</summary>
public sealed partial class DungeonRoomSelectedUI : AnimatedMenu
{
    [Authored] private Button m_enterButton;
    [Authored] private Transform m_dummy;

    private DungeonRoomItem? m_roomItemUI;

    [Authored] public event Action? OnOpenSound;
    [Authored] public event Action? OnEnterSound;

    public event Action? OnEnterClick;

    /// <summary>With the room's place in its dungeon, from 0.</summary>
    public event Action<DungeonRoomData, int>? OnProgressionClick;

    public override void Open()
    {
        base.Open();
        OnOpenSound?.Invoke();
    }

    public void SetSelectedRoom(DungeonStateModel stateModel)
    {
        m_dummy.DestroyChildren();
        // Forgotten along with the destroyed copy, so that UpdateRoomInfos does nothing if one of
        // the returns below leaves the place empty.
        m_roomItemUI = null;
        if (stateModel.SelectedDungeon is var dungeon && (dungeon == null || stateModel.GetSelectedRoom() is not { } state))
            return;
        var template = dungeon.LoadDungeonRoomSelectedImmediate<DungeonRoomItem>();
        if (template == null)
            return;
        // The index counts from 0 for the picture and the event; the number shown to the player is
        // one higher.
        int index = dungeon.Data!.Rooms.FindIndex(r => r.RoomId == stateModel.SelectedRoom);
        m_roomItemUI = template.CopyInto(m_dummy);
        m_roomItemUI.Initialize(stateModel, state, index + 1, dungeon.LoadIllustrationRoomImmediate(index));
        m_roomItemUI.SetDungeonName(i18n.DisplayedName(dungeon.Id));
        m_roomItemUI.OnProgressionClick += () => OnProgressionClick?.Invoke(dungeon.Data.Rooms[index], index);
    }

    public void UpdateRoomInfos()
    {
        if (m_roomItemUI != null)
            m_roomItemUI.UpdateCardCount();
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_enterButton.Click += () =>
        {
            OnEnterClick?.Invoke();
            OnEnterSound?.Invoke();
        };
    }
}

/// <summary>A room: its picture, its rules, and how many of its cards the player has.</summary>
public sealed partial class DungeonRoomItem : Component
{
    private static readonly Colour s_behindRules = new(0.3f, 0.27f, 0.45f);

    [Authored] private Text? m_dungeonNameText;
    [Authored] private Text m_roomNameText;
    [Authored] private Text m_roomIdText;
    [Authored] private Image m_roomImage;
    [Authored] private Image? m_lockedImage;
    [Authored] private Material? m_lockMaterial;
    [Authored] private Button? m_progressionButton;
    [Authored] private Button? m_rulesButton;
    [Authored] private Text m_rulesText;

    /// <summary>What a glance at the room tells of its rules.</summary>
    [Authored] private Text? m_firstRule;

    /// <summary>The rules have a place of their own, where they are always seen.</summary>
    [Authored] private bool m_alwaysShowsRules;
    [Authored] private SceneObject m_rulesObject;
    [Authored] private SceneObject m_rulesContentObject;
    [Authored] private DungeonCardProgression m_cardProgression;

    /// <summary>
    /// Filled on the first SetLocked and kept, so graphics added below the item later aren't
    /// affected.
    /// </summary>
    private readonly List<AffectedGraphicMaterial> m_affectedMaterials = [];
    /// <summary>
    /// The colours as they were before the first tint, from which both the tinted and the normal
    /// look are set.
    /// </summary>
    private readonly List<(Graphic Graphic, Colour Colour)> m_graphics = [];
    private DungeonStateModel? m_stateModel;

    [Authored] public event Action? OnRulesOpen;
    [Authored] public event Action? OnRulesClose;

    public event Action? OnProgressionClick;

    public DungeonStateModel.Room? Room { get; private set; }

    /// <summary>
    /// Needs Initialize to have run, which sets both the model and the room.
    /// </summary>
    public bool IsBuyable => m_stateModel!.IsBuyable(Room!);

    public bool RulesOpened
    {
        get => m_rulesContentObject.Active;
        set
        {
            // Setting the same value again does nothing, so the sounds and the shortcut
            // registration follow real changes.
            if (value != RulesOpened)
                SetRulesVisibles(value);
        }
    }

    public void Initialize(DungeonStateModel stateModel, DungeonStateModel.Room room, int roomNumber, Sprite? sprite)
    {
        (m_stateModel, Room) = (stateModel, room);
        var id = room.Data!.RoomId;
        m_roomIdText.Value = GameSingleton.GetText(i18nTextKey.UI_DUNGEON_LEVEL, roomNumber);
        m_roomNameText.Value = i18n.DisplayedName(id);
        m_rulesText.Value = GameSingleton.GetText(i18nTextKey.DUNGEON_RULES_INFOS, i18n.DisplayedRules(id));
        if (m_firstRule != null)
            m_firstRule.Value = i18n.DisplayedRules(id).Split('\n')[0];
        m_roomImage.Sprite = sprite;
        // Comes last because it reads the model and the room stored at the top.
        UpdateCardCount();
    }

    public void SetDungeonName(string name)
    {
        if (m_dungeonNameText != null)
            m_dungeonNameText.Value = name.ToUpper(CultureInfo.InvariantCulture);
    }

    public void SetLocked(bool locked)
    {
        if (Get<CanvasGroup>().Is(out CanvasGroup? group))
            group.Interactable = !locked;
        foreach (var button in new[] { m_progressionButton, m_rulesButton })
        {
            if (button != null)
                button.SceneObject.Active = !locked;
        }
        if (m_lockedImage != null)
            m_lockedImage.SceneObject.Active = locked;
        // Inactive objects are included, so that a part that is hidden now has the right material
        // when it appears.
        if (m_affectedMaterials.Count == 0)
            SceneObject.AllBelow(m_affectedMaterials, inactive: true);
        foreach (var affected in m_affectedMaterials)
        {
            // Without a lock material a locked room takes the second branch, which clears any
            // effect still applied.
            if (locked && m_lockMaterial != null)
                affected.Apply(m_lockMaterial);
            else if (affected.HasEffect)
                affected.ResetMaterial();
        }
    }

    public void UpdateCardCount()
        => m_cardProgression.SetInfo(m_stateModel!.GetOwnedCardCountFor(Room!.Data!.RoomId), m_stateModel.MaxCardByDungeonRoom);

    public void SetRulesVisibles(bool visible)
    {
        m_rulesContentObject.Active = visible;
        // Gathered before the first tint. What lies under m_rulesObject is left out, so the rules
        // stay bright while the rest of the room darkens behind them.
        if (m_graphics.Count == 0)
        {
            var all = new List<Graphic>();
            SceneObject.AllBelow(all, inactive: true);
            m_graphics.AddRange(all.Where(g => !g.Transform.HasAncestor(m_rulesObject.Transform)).Select(g => (g, g.Colour)));
        }
        // Each tint starts from the stored colour, so opening the rules repeatedly doesn't darken
        // the room further. Graphics destroyed since the gathering are passed over.
        foreach (var (graphic, colour) in m_graphics.Where(static g => g.Graphic != null))
            graphic.Colour = visible ? colour * s_behindRules : colour;
        m_cardProgression.PlayParticle(!visible);
        // While the rules are open, Cancel closes them; closing takes the handler off again.
        if (visible)
            ShortcutManager.Register(Shortcut.Cancel, CloseRules);
        else
            ShortcutManager.Unregister(Shortcut.Cancel, CloseRules);
        (visible ? OnRulesOpen : OnRulesClose)?.Invoke();
    }

    protected override void WhenCreated()
    {
        // Set directly rather than through RulesOpened, so the starting state makes no sound,
        // tints nothing and registers no shortcut.
        m_rulesContentObject.Active = m_alwaysShowsRules;
        if (m_progressionButton != null)
            m_progressionButton.Click += () => OnProgressionClick?.Invoke();
        if (m_rulesButton != null)
            m_rulesButton.Click += () => RulesOpened = !RulesOpened;
    }

    protected override void EachFrame()
    {
        // The rules button is excepted because its own click already toggles: otherwise one click
        // could close the rules here and open them again there.
        if (RulesOpened && !m_alwaysShowsRules)
            EventsUtils.ClickAnyWhereExcept(m_rulesButton == null ? null : m_rulesButton.Transform, () => RulesOpened = false);
    }

    /// <summary>
    /// An item can be disabled with its rules open, and Cancel must not go on reaching it then.
    /// </summary>
    protected override void WhenDisabled() => ShortcutManager.Unregister(Shortcut.Cancel, CloseRules);

    private bool CloseRules(Shortcut shortcut)
    {
        // Goes through the property, so the colours, the particles and the registration are all
        // put back.
        RulesOpened = false;
        return true;
    }
}
