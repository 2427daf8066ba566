namespace Engine;

/// <summary>A pressed key or a typed character, for who edits text.</summary>
/// <param name="Repeats">The key is still held down from an earlier press.</param>
public readonly record struct KeyEvent(Key Key, char Character, Modifiers Modifiers, bool Repeats = false);

/// <summary>The keyboard in this frame.</summary>
public static class Keys
{
    private static readonly HashSet<Key> s_down = [], s_held = [], s_up = [];
    private static readonly List<KeyEvent> s_events = [];

    /// <summary>Pressed in this frame; a key held down doesn't count again.</summary>
    public static bool Down(Key k) => s_down.Contains(k);

    public static bool Held(Key k) => s_held.Contains(k);

    /// <summary>Released in this frame.</summary>
    public static bool Up(Key k) => s_up.Contains(k);

    /// <summary>Presses, repeated ones too, and typed characters in their order.</summary>
    internal static IReadOnlyList<KeyEvent> Events => s_events;

    /// <summary>What an input method is putting together, with the place of its caret.</summary>
    internal static (string Text, int Caret) Composition { get; private set; } = ("", 0);

    internal static void Reset()
    {
        Cancel();
        BeginFrame();
        Composition = ("", 0);
    }

    internal static void BeginFrame()
    {
        s_down.Clear();
        s_up.Clear();
        s_events.Clear();
    }

    internal static void Take(InputEvent e)
    {
        switch (e.Kind)
        {
            case InputKind.KeyDown:
                bool isNew = s_held.Add(e.Key);
                // The press itself may have been for somebody else, who is gone since.
                isNew &= !e.Repeats;
                if (isNew)
                    s_down.Add(e.Key);
                s_events.Add(new(e.Key, '\0', e.Modifiers, Repeats: !isNew));
                break;
            case InputKind.KeyUp:
                if (s_held.Remove(e.Key))
                    s_up.Add(e.Key);
                break;
            case InputKind.Text:
                foreach (char c in e.Text!)
                    s_events.Add(new(Key.None, c, e.Modifiers));
                break;
            default:
                Composition = (e.Text ?? "", e.Caret);
                break;
        }
    }

    internal static void Cancel()
    {
        s_up.UnionWith(s_held);
        s_held.Clear();
    }
}
