using Corvane.ZEP.Screens;

namespace Corvane.ZEP;

public sealed partial class UICreator
{
    private const int BLOCKER_ORDER = 30000;

    // Owners of the blocker; one may be listed more than once.
    private readonly List<IScreenBlocker> m_screenBlockers = [];
    private SceneObject? m_screenBocker;
    private SceneObject? m_popupPrefab;

    /// <summary>Somebody who lets the player wait. It keeps the blocker up until it gives back each of its calls.</summary>
    public interface IScreenBlocker;

    /// <summary>The player is being told that the game can't go on, and hasn't answered.</summary>
    public bool IsEndTold => GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) is var popup && popup != null && popup.IsLast && popup.IsOpen;

    /// <summary>A message box that isn't open yet. It takes the place of the current one, which closes.</summary>
    public PopupInfoUI CreatePopupInfo()
    {
        if (IsEndTold)
            return CreateDropped();
        var superseded = GetUI<PopupInfoUI>(UIMenu.PopupInfoUI);
        if (superseded != null)
        {
            superseded.OnCloseComplete -= DestroyPopup;
            superseded.OnCloseComplete += () => superseded.SceneObject.Destroy();
            if (superseded.IsOpen)
                superseded.Close();
            else if (superseded.CurrentState == AnimatedMenu.State.NONE)
                superseded.SceneObject.Destroy();
        }
        var popup = CopyPopup();
        m_uiInstances[UIMenu.PopupInfoUI] = popup;
        popup.OnCloseComplete += DestroyPopup;
        return popup;
    }

    private PopupInfoUI CopyPopup()
    {
        if (m_popupPrefab == null)
            m_popupPrefab = ResourcesLoader.LoadUIMenu(GetPrefabName(UIMenu.PopupInfoUI), duplicated: true);
        var popup = InstantiateUI<PopupInfoUI>(CanvasLevel.OwnCanvas, m_popupPrefab);
        return popup != null ? popup : throw new InvalidOperationException("The program came without the template of its pop-ups.");
    }

    /// <summary>One that nobody sees. Who asked for it hears that it has closed.</summary>
    private PopupInfoUI CreateDropped()
    {
        var nowhere = new SceneObject("Dropped") { Active = false };
        var popup = CopyPopup();
        popup.Transform.SetParent(nowhere.Transform, keepWorld: false);
        GameSingleton.Instance.Run(Drop());
        return popup;

        IEnumerator Drop()
        {
            yield return null;
            if (popup != null)
                popup.Close();
            nowhere.Destroy();
        }
    }

    public void DestroyPopup() => DestroyScreen(UIMenu.PopupInfoUI);

    /// <summary>Keeps all pointers and keys from the screens as long as anybody wants it.</summary>
    public void BlockScreen(bool value, IScreenBlocker by)
    {
        if (value)
            m_screenBlockers.Add(by);
        else
            m_screenBlockers.Remove(by);
        if (m_screenBocker == null)
            m_screenBocker = MakeBlocker();
        m_screenBocker.Active = m_screenBlockers.Count > 0;
        if (ShortcutManager.HasInstance)
            ShortcutManager.Instance!.Enabled = m_screenBlockers.Count == 0;
    }

    private static SceneObject MakeBlocker()
    {
        var blocker = new SceneObject("ScreenBlocker", rect: true) { Active = false };
        blocker.Transform.SetParent(GameSingleton.Instance.CanvasUITop, keepWorld: false);
        var rect = (RectTransform)blocker.Transform;
        (rect.AnchorMin, rect.AnchorMax, rect.SizeDelta) = (Vector2.Zero, Vector2.One, Vector2.Zero);
        var canvas = blocker.Add<Canvas>();
        (canvas.OwnSorting, canvas.Order) = (true, BLOCKER_ORDER);
        blocker.Add<Image>().Colour = new(0, 0, 0, 0);
        return blocker;
    }
}
