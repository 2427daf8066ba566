using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Dungeons;

/// <summary>The frame of the dungeon: dungeons, rooms and the chosen room take turns in it. What is pressed is only told.</summary>
public sealed partial class DungeonUI : AnimatedMenu
{
    [Authored] private Button m_returnButtonMobile;

    /// <summary>All that gives way to the choice of a deck.</summary>
    [Authored] private SceneObject m_topBar;

    [Authored] private SceneObject m_waitServerMessage;
    [Authored] private DungeonBackground m_background;
    [Authored] private DungeonTooltip m_tooltip;
    [Authored] private DungeonSelectionUI m_dungeonSelection;
    [Authored] private DungeonRoomSelectedUI m_roomSelected;
    [Authored] private DungeonRoomSelectionUI m_roomSelection;

    public event Action? OnReturnClick;
    public event Action<DungeonConfigAsset>? OnDungeonProgressionClick;

    /// <summary>With the room's place in its dungeon, from 0.</summary>
    public event Action<DungeonRoomData, int>? OnDungeonRoomProgressionClick;

    /// <inheritdoc cref="OnDungeonRoomProgressionClick"/>
    public event Action<DungeonRoomData, int>? OnDungeonSelectedProgressionClick;

    public event Action<DungeonRoomId>? OnDungeonRoomBuy;

    public DungeonSelectionUI DungeonSelection => m_dungeonSelection;
    public DungeonRoomSelectionUI RoomSelection => m_roomSelection;
    public DungeonRoomSelectedUI RoomSelected => m_roomSelected;
    public DungeonBackground Background => m_background;
    public DungeonTooltip Tooltip => m_tooltip;

    public bool HideReturnButton
    {
        set => m_returnButtonMobile.SceneObject.Active = !value;
    }

    /// <summary>The screen of gods and decks has a bar of its own.</summary>
    public void SetChoosingDeck(bool choosing) => m_topBar.Active = !choosing;

    public void Return() => OnReturnClick?.Invoke();

    /// <summary>Nothing can be pressed until the answer is there.</summary>
    public void WaitServerMessage() => Wait(true);

    public void StopWaitingServerMessage() => Wait(false);

    public override void Open()
    {
        base.Open();
        ShortcutManager.Register(Shortcut.Cancel, OnCancel);
    }

    public override void Close()
    {
        base.Close();
        ShortcutManager.Unregister(Shortcut.Cancel, OnCancel);
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_returnButtonMobile.Click += Return;
        m_dungeonSelection.OnProgressionClick += dungeon => OnDungeonProgressionClick?.Invoke(dungeon);
        m_roomSelection.OnProgressionClick += (room, index) => OnDungeonRoomProgressionClick?.Invoke(room, index);
        m_roomSelection.OnBuy += room => OnDungeonRoomBuy?.Invoke(room);
        m_roomSelected.OnProgressionClick += (room, index) => OnDungeonSelectedProgressionClick?.Invoke(room, index);
    }

    private bool OnCancel(Shortcut shortcut)
    {
        if (m_waitServerMessage.Active)
            return true;
        // Where there is no way back, like while the landlord has the word, the menu opens.
        bool leadsBack = m_returnButtonMobile.SceneObject.Active;
        if (leadsBack)
            Return();
        return leadsBack;
    }

    private void Wait(bool waiting)
    {
        m_waitServerMessage.Active = waiting;
        BlockRaycasts = !waiting;
    }
}
