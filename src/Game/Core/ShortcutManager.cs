namespace Corvane.ZEP.Core;

public enum Shortcut
{
    Cancel = 0,
    Submit = 1,
    NavigationForward = 2,
    NavigationBackward = 3,
    Up = 4,
    Down = 5,
    Left = 6,
    Right = 7,
}

/// <summary>
/// Hands each shortcut to whoever is writing, else to the newest screen that registered for it; one that declines lets the next older have
/// it. A screen that is gone, or out of sight, isn't asked.
/// </summary>
public sealed partial class ShortcutManager : Component
{
    /// <summary>True when it has handled the shortcut.</summary>
    public delegate bool Callback(Shortcut shortcut);

    private const float REST_SECONDS = 0.7f;

    private static ShortcutManager? s_instance;
    private static readonly Dictionary<Shortcut, List<Listener>> s_stacks = [];

    /// <summary>A key has done what a button does.</summary>
    [Authored] public event Action? OnPressed;

    public static ShortcutManager? Instance => s_instance;

    public static bool HasInstance => s_instance != null;

    /// <summary>Once for each callback: who registers again comes to the front.</summary>
    public static void Register(Shortcut shortcut, Callback callback) => Register(shortcut, callback, callback.Target as Component);

    /// <summary>The same for a callback that is no method of the screen that it belongs to.</summary>
    public static void Register(Shortcut shortcut, Callback callback, Component? screen)
    {
        if (!HasInstance)
            return;
        Unregister(shortcut, callback);
        s_stacks[shortcut].Add(new(callback, screen, screen != null));
    }

    public static void Unregister(Shortcut shortcut, Callback callback)
    {
        if (HasInstance)
            s_stacks[shortcut].RemoveAll(l => l.Callback == callback);
    }

    /// <summary>Both keys that answer a window, from when it asks until it has its answer.</summary>
    public static void ListenForAnswer(Callback callback, bool listens)
    {
        foreach (var shortcut in new[] { Shortcut.Submit, Shortcut.Cancel })
        {
            if (listens)
                Register(shortcut, callback);
            else
                Unregister(shortcut, callback);
        }
    }

    /// <summary>
    /// Keeps a shortcut from whoever registered before, until it is disposed of and a moment longer: who presses on through a row of
    /// windows presses once too often.
    /// </summary>
    public static IDisposable Shield(Shortcut shortcut) => new Shade(shortcut);

    public void Trigger(Shortcut shortcut)
    {
        var writer = Focus.Writer;
        // The key has ended the writing, or was for the line itself.
        if (writer != null && shortcut == Shortcut.Cancel)
            return;
        var stack = s_stacks[shortcut];
        stack.RemoveAll(static l => l.IsGone);
        foreach (var listener in stack.AsEnumerable().Reverse().ToArray())
        {
            bool isTaken = false;
            if (listener.CanHear(writer) && Errors.Catch($"{listener.Callback.Method.DeclaringType?.Name} on {shortcut}", () => isTaken = listener.Callback(shortcut)) && isTaken)
            {
                // Who goes through a form presses nothing, nor does who presses once too often.
                if (shortcut is Shortcut.Cancel or Shortcut.Submit && listener.Callback.Target is not Shade)
                    OnPressed?.Invoke();
                return;
            }
        }
    }

    protected override void WhenCreated()
    {
        s_instance = this;
        foreach (var shortcut in Enum.GetValues<Shortcut>())
            s_stacks[shortcut] = new(4);
    }

    protected override void EachFrame()
    {
        if (Keys.Down(Key.Escape))
            Trigger(Shortcut.Cancel);
        if (Keys.Down(Key.Return) || Keys.Down(Key.KeypadEnter))
            Trigger(Shortcut.Submit);
        if (Keys.Down(Key.Tab))
            Trigger(Keys.Held(Key.LeftShift) || Keys.Held(Key.RightShift) ? Shortcut.NavigationBackward : Shortcut.NavigationForward);
        if (Keys.Down(Key.UpArrow))
            Trigger(Shortcut.Up);
        if (Keys.Down(Key.DownArrow))
            Trigger(Shortcut.Down);
        if (Keys.Down(Key.LeftArrow))
            Trigger(Shortcut.Left);
        if (Keys.Down(Key.RightArrow))
            Trigger(Shortcut.Right);
    }

    private sealed record Listener(Callback Callback, Component? Screen, bool HasScreen)
    {
        public bool IsGone => HasScreen && Screen == null;

        /// <summary>While somebody writes, only the form is asked that he fills in.</summary>
        public bool CanHear(TextField? writer) => !HasScreen ? writer == null
            : Screen != null && Screen.SceneObject.ActiveInScene && (writer == null || writer.Transform.HasAncestor(Screen.Transform));
    }

    private sealed class Shade : IDisposable
    {
        private readonly Shortcut m_shortcut;

        public Shade(Shortcut shortcut) => Register(m_shortcut = shortcut, Swallow);

        public void Dispose()
        {
            if (HasInstance)
                s_instance!.Run(Lift());
        }

        private IEnumerator Lift()
        {
            yield return Waitable.Seconds(REST_SECONDS);
            Unregister(m_shortcut, Swallow);
        }

        private bool Swallow(Shortcut shortcut) => true;
    }
}
