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

/// <summary>A screen that is seen a moment longer than it is needed.</summary>
public interface IFading
{
    bool IsFading { get; }
}

/// <summary>
/// Hands each shortcut to whoever is writing, else to what lies on top of the others that hear it; one that declines lets the next lower have
/// it. Escape and Return belong together: a screen that hears one of them keeps both from all below. A screen that is gone, or out of sight,
/// isn't asked. One that is closing does nothing more, but as long as it is seen a second press is for it.
/// </summary>
public sealed partial class ShortcutManager : Component
{
    /// <summary>True when it has handled the shortcut.</summary>
    public delegate bool Callback(Shortcut shortcut);

    private const float REST_SECONDS = 0.7f;

    private static ShortcutManager? s_instance;

    /// <summary>The newest last.</summary>
    private static readonly List<Listener> s_listeners = [];

    /// <summary>A key has done what a button does.</summary>
    [Authored] public event Action? OnPressed;

    public static ShortcutManager? Instance => s_instance;

    public static bool HasInstance => s_instance != null;

    /// <summary>Whoever is asked last can tell by it that a screen has another use for Escape or Return.</summary>
    public static bool IsCovered { get; private set; }

    /// <summary>Once for each callback.</summary>
    public static void Register(Shortcut shortcut, Callback callback) => Register(shortcut, callback, callback.Target as Component);

    /// <summary>The same for a callback that is no method of what it belongs to.</summary>
    /// <param name="shortcut">What is pressed.</param>
    /// <param name="callback">Does it.</param>
    /// <param name="screen">Decides by its place who is asked first. Null for what a key does wherever the player is: it is asked last.</param>
    public static void Register(Shortcut shortcut, Callback callback, Component? screen)
    {
        if (!HasInstance)
            return;
        s_listeners.RemoveAll(l => l.Is(shortcut, callback));
        s_listeners.Add(new(shortcut, callback, screen));
    }

    public static void Unregister(Shortcut shortcut, Callback callback)
    {
        if (s_listeners.Find(l => l.Is(shortcut, callback)) is { } listener)
            listener.IsOver = true;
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

    /// <summary>Keeps Escape and Return from what lies below a canvas, until it is disposed of.</summary>
    /// <param name="canvas">Where something is shown, or will be.</param>
    /// <param name="rests">And a moment longer: who presses on through a row of windows presses once too often.</param>
    public static IDisposable Shield(RectTransform? canvas, bool rests = true) => new Shade(canvas, rests);

    public void Trigger(Shortcut shortcut)
    {
        var writer = Focus.Writer;
        // The key has ended the writing, or was for the line itself.
        if (writer != null && shortcut == Shortcut.Cancel)
            return;
        bool isAnswer = IsAnswer(shortcut);
        IsCovered = false;
        Clean();
        var screens = s_listeners.AsEnumerable().Reverse().Where(l => (l.Shortcut == shortcut || (isAnswer && IsAnswer(l.Shortcut))) && l.CanHear(writer))
            .GroupBy(static l => l.Screen).OrderBy(static s => s.Key, Canvas.FrontFirst).ToList();
        foreach (var screen in screens.Where(s => !IsCovered || s.Key == null))
        {
            if (screen.Any(static l => l.IsFading))
                return;
            var asked = screen.Where(l => l.Shortcut == shortcut).ToList();
            if (asked.Exists(Takes))
            {
                // Who goes through a form presses nothing, nor does who presses once too often.
                if (isAnswer && !asked.Exists(static l => l.Callback.Target is Shade))
                    OnPressed?.Invoke();
                return;
            }
            IsCovered |= asked.Count == 0;
        }
    }

    protected override void WhenCreated()
    {
        s_instance = this;
        s_listeners.Clear();
    }

    protected override void EachFrame()
    {
        Clean();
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

    private static void Clean() => s_listeners.RemoveAll(static l => l.IsGone || (l.IsOver && !l.IsFading));

    private static bool IsAnswer(Shortcut shortcut) => shortcut is Shortcut.Cancel or Shortcut.Submit;

    private static bool Takes(Listener listener)
    {
        bool isTaken = false;
        return Errors.Catch($"{listener.Callback.Method.DeclaringType?.Name} on {listener.Shortcut}", () => isTaken = listener.Callback(listener.Shortcut)) && isTaken;
    }

    private sealed class Listener(Shortcut shortcut, Callback callback, Component? screen)
    {
        private readonly bool m_hasScreen = screen != null;

        public Shortcut Shortcut => shortcut;

        public Callback Callback => callback;

        public Component? Screen => screen;

        public bool IsGone => m_hasScreen && screen == null;

        /// <summary>It wants to hear no more.</summary>
        public bool IsOver { get; set; }

        public bool IsFading => screen.Is(out IFading? fading) && fading.IsFading;

        public bool Is(Shortcut other, Callback itsCallback) => shortcut == other && callback == itsCallback;

        /// <summary>While somebody writes, only the form is asked that he fills in.</summary>
        public bool CanHear(TextField? writer) => screen == null ? writer == null
            : screen.SceneObject.ActiveInScene && (writer == null || writer.Transform.HasAncestor(screen.Transform));
    }

    private sealed class Shade : IDisposable
    {
        private readonly bool m_rests;

        public Shade(RectTransform? canvas, bool rests)
        {
            m_rests = rests;
            Register(Shortcut.Cancel, Cover, canvas);
            Register(Shortcut.Submit, Cover, canvas);
        }

        public void Dispose()
        {
            if (!m_rests)
                ListenForAnswer(Cover, listens: false);
            else if (HasInstance)
                s_instance!.Run(Lift());
        }

        private IEnumerator Lift()
        {
            yield return Waitable.Seconds(REST_SECONDS);
            ListenForAnswer(Cover, listens: false);
        }

        private bool Cover(Shortcut shortcut) => true;
    }
}
