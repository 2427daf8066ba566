using Corvane.ZEP.Screens;

namespace Corvane.ZEP;

public sealed partial class UICreator
{
    /// <summary>Above all screens, and below the pop-ups: one of them may ask what is waited for.</summary>
    private const int BLOCKER_ORDER = 3500;

    /// <summary>The newest last. One that asks is never superseded: it is there again when what came over it is answered.</summary>
    private readonly List<PopupInfoUI> m_popups = [];

    // Owners of the blocker; one may be listed more than once.
    private readonly List<IScreenBlocker> m_screenBlockers = [];
    private SceneObject? m_screenBocker;
    private IDisposable? m_blockedKeys;
    private SceneObject? m_popupPrefab;

    /// <summary>Somebody who lets the player wait. It keeps the blocker up until it gives back each of its calls.</summary>
    public interface IScreenBlocker;

    /// <summary>The player is being told that the game can't go on, and hasn't answered.</summary>
    public bool IsEndTold => GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) is var popup && popup != null && popup.IsLast && popup.IsOpen;

    /// <summary>A message box that isn't open yet. It takes the place of the last note, which closes, and lies over the last question.</summary>
    /// <param name="asks">The player has to answer it. A note is told beside an open question.</param>
    public PopupInfoUI CreatePopupInfo(bool asks = false)
    {
        if (IsEndTold)
            return CreateDropped();
        foreach (var note in m_popups.Where(static p => !p.Asks).ToList())
        {
            if (note.CurrentState == AnimatedMenu.State.NONE)
                DestroyPopup(note);
            else
                note.Close();
        }
        var popup = CopyPopup();
        popup.Asks = asks;
        m_popups.Add(popup);
        popup.OnClose += FindFrontPopup;
        popup.OnCloseComplete += () => DestroyPopup(popup);
        FindFrontPopup();
        return popup;
    }

    /// <summary>Takes back every question but one: after that there is nothing left to ask about. One that was dropped ends nothing.</summary>
    internal void CloseOtherPopups(PopupInfoUI last)
    {
        foreach (var popup in m_popups.Where(p => p != last && m_popups.Contains(last)).ToList())
            popup.Close();
    }

    private void DestroyPopup(PopupInfoUI popup)
    {
        m_popups.Remove(popup);
        if (popup != null)
            popup.SceneObject.Destroy();
        FindFrontPopup();
    }

    /// <summary>The newest question, or else the newest of all: one that closes is still known until something else is there.</summary>
    private void FindFrontPopup()
    {
        m_popups.RemoveAll(static p => p == null);
        m_uiInstances[UIMenu.PopupInfoUI] = m_popups.OrderBy(static p => p.Asks && !p.IsFading).LastOrDefault();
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

    /// <summary>Keeps all pointers and keys from the screens as long as anybody wants it.</summary>
    public void BlockScreen(bool value, IScreenBlocker by)
    {
        if (value)
            m_screenBlockers.Add(by);
        else
            m_screenBlockers.Remove(by);
        ShowBlocker();
    }

    /// <summary>Takes all blockers away.</summary>
    /// <returns>Whose they were; empty when there was none.</returns>
    public string Unblock()
    {
        string names = string.Join(", ", m_screenBlockers.Select(static b => b.GetType().Name));
        m_screenBlockers.Clear();
        ShowBlocker();
        return names;
    }

    private void ShowBlocker()
    {
        if (m_screenBocker == null)
            m_screenBocker = MakeBlocker();
        bool isBlocked = m_screenBlockers.Count > 0;
        if (m_screenBocker.Active == isBlocked)
            return;
        m_screenBocker.Active = isBlocked;
        m_blockedKeys?.Dispose();
        m_blockedKeys = isBlocked ? ShortcutManager.Shield((RectTransform)m_screenBocker.Transform, rests: false) : null;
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
