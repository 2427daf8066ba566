namespace Corvane.ZEP.Screens;

/// <summary>Screens that live as long as who shows them, or until they close.</summary>
public static class Showing
{
    /// <summary>
    /// Shows what a state is about, and runs until the opening begins. With its owner, or before, the screen closes; then it is gone.
    /// </summary>
    /// <param name="owner">A state, or any component.</param>
    /// <param name="menu">The screen.</param>
    /// <param name="fill">Called once, when the screen is there and before anything of it is seen.</param>
    /// <param name="level">Where it comes to lie.</param>
    public static IEnumerator ShowPage<T>(this Component owner, UIMenu menu, Action<T> fill, CanvasLevel level = CanvasLevel.Standard)
        where T : AnimatedMenu => Show(owner, menu, fill, level, isWindow: false);

    /// <summary>The same for what lies over a page. It closes on Escape, the front one first.</summary>
    public static IEnumerator ShowWindow<T>(this Component owner, UIMenu menu, Action<T> fill, CanvasLevel level = CanvasLevel.Middle)
        where T : AnimatedMenu => Show(owner, menu, fill, level, isWindow: true);

    private static IEnumerator Show<T>(Component owner, UIMenu menu, Action<T> fill, CanvasLevel level, bool isWindow) where T : AnimatedMenu
    {
        T? screen = null;
        // A key that is pressed while a window loads is none for what it will cover.
        using var shield = isWindow ? ShortcutManager.Shield(UICreator.CanvasAt(level), rests: false) : null;
        yield return UICreator.Instance.MakeShown<T>(menu, level, made => screen = made);
        if (screen == null)
        {
            if (!isWindow && !Closes(owner) && MainStateMachine.Instance != null)
                MainStateMachine.Instance.MissPage();
            yield break;
        }
        bool isShown = false;
        try
        {
            yield return null; // what the screen does when it starts comes before what it is filled with
            if (screen == null || Closes(owner))
                yield break;
            owner.AtEnd(() => Leave(menu, screen));
            CloseWithOwner(owner, screen);
            DestroyWhenClosed(menu, screen);
            fill(screen);
            if (isWindow)
                CloseOnEscape(screen);
            screen.Open();
            isShown = true;
        }
        finally
        {
            if (!isShown)
                UICreator.Instance.Unload(menu, screen);
        }
    }

    private static bool Closes(Component owner)
        => owner.IsLeft() || (owner.Get<AnimatedMenu>().Is(out AnimatedMenu? screen) && screen.CurrentState == AnimatedMenu.State.CLOSING);

    private static IEnumerator Leave(UIMenu menu, AnimatedMenu screen)
    {
        if (screen != null)
            yield return screen.CloseCoroutine();
        UICreator.Instance.Unload(menu, screen);
    }

    /// <summary>What a screen shows doesn't wait for the end of its closing.</summary>
    internal static void CloseWithOwner(Component owner, AnimatedMenu screen)
    {
        if (!owner.Get<AnimatedMenu>().Is(out AnimatedMenu? below))
            return;
        below.OnClose += screen.Close;
        screen.AtEnd(() => below.OnClose -= screen.Close);
    }

    /// <summary>A screen that only vanishes with the canvas above it stays, and may be opened again.</summary>
    private static void DestroyWhenClosed(UIMenu menu, AnimatedMenu screen)
    {
        bool isHidden = false;
        screen.OnClose += () => isHidden = screen.IsHiddenFromAbove;
        screen.OnCloseComplete += () =>
        {
            if (!isHidden)
                UICreator.Instance.Unload(menu, screen);
        };
    }

    private static void CloseOnEscape(AnimatedMenu window)
    {
        bool isClosed = false;
        // Before it opens: what the window itself does on Escape comes first.
        Listen();
        window.OnOpen += () =>
        {
            if (isClosed)
                Listen();
        };
        window.OnClose += () =>
        {
            isClosed = true;
            ShortcutManager.Unregister(Shortcut.Cancel, Close);
        };

        void Listen()
        {
            isClosed = false;
            ShortcutManager.Register(Shortcut.Cancel, Close, window);
        }

        bool Close(Shortcut shortcut)
        {
            window.Close();
            return true;
        }
    }
}
