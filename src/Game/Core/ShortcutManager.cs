using System.Collections;
using Corvane.Logging;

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

/// <summary>Hands each shortcut to the newest screen that registered for it; one that declines lets the next older have it.</summary>
public sealed partial class ShortcutManager : Component
{
    /// <summary>True when it has handled the shortcut.</summary>
    public delegate bool Callback(Shortcut shortcut);

    private const float REST_SECONDS = 0.7f;

    private static ShortcutManager? s_instance;
    private static readonly Dictionary<Shortcut, List<Callback>> s_stacks = [];

    public static ShortcutManager? Instance => s_instance;

    public static bool HasInstance => s_instance != null;

    public static void Register(Shortcut shortcut, Callback callback)
    {
        if (HasInstance)
            s_stacks[shortcut].Add(callback);
    }

    public static void Unregister(Shortcut shortcut, Callback callback)
    {
        if (!HasInstance)
            return;
        var stack = s_stacks[shortcut];
        int last = stack.LastIndexOf(callback);
        if (last >= 0)
            stack.RemoveAt(last);
        else if (stack.Count == 0)
            Log.Warning($"[ShortcutManager] Tried to unregister for shortcut {shortcut} but nothing is registered for this shortcut.");
        else
            Log.Warning($"[ShortcutManager] Tried to unregister a callback which is not registered for shortcut {shortcut}.");
    }

    /// <summary>
    /// Keeps a shortcut from whoever registered before, until it is disposed of and a moment longer: who presses on through a row of
    /// windows presses once too often.
    /// </summary>
    public static IDisposable Shield(Shortcut shortcut) => new Shade(shortcut);

    public void Trigger(Shortcut shortcut)
    {
        var stack = s_stacks[shortcut];
        foreach (var callback in stack.AsEnumerable().Reverse().ToArray())
        {
            if (callback(shortcut))
                return;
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
