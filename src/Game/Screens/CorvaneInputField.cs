namespace Corvane.ZEP.Screens;

/// <summary>A text field whose keys can be given another meaning, and whose text can be kept in a form as a whole.</summary>
public partial class CorvaneInputField : TextField
{
    /// <summary>Keys with another meaning, each with the character that it would type (0 for none), in order of registration.</summary>
    private readonly List<(string Key, string Character, Action Action)> m_overridenAction = [];

    /// <summary>Judges the whole text that a deletion would leave; typed characters are judged by <see cref="TextField.Check"/>.</summary>
    public Func<string, bool>? OnValidateText { get; set; }

    /// <summary>Whether changes of the text are told.</summary>
    [Authored]
    public bool ActiveOnValueChanged { get; set; }

    protected override bool EndsAtRefused => true;

    /// <summary>Has a key, and the character that it types, run an action instead.</summary>
    public void OverrideAction(Action action, Key primaryKey, bool ctrl, bool alt, bool shift, char character = '\0')
    {
        string typed = character == '\0' ? "" : Combination(character.ToString(), ctrl, alt, shift);
        var added = (Combination(primaryKey.ToString(), ctrl, alt, shift), typed, action);
        if (!m_overridenAction.Contains(added))
            m_overridenAction.Add(added);
    }

    /// <summary>Gives the key, and the character registered with it, their own meaning back.</summary>
    public void RemoveOverridenAction(Action action, Key primaryKey, bool ctrl, bool alt, bool shift)
    {
        string key = Combination(primaryKey.ToString(), ctrl, alt, shift);
        m_overridenAction.RemoveAll(o => o.Key == key && o.Action == action);
    }

    /// <summary>What runs instead of a key, by its name, or of a character; null when it has its own meaning.</summary>
    public IReadOnlyList<Action>? GetOverridenAction(string key, bool ctrl, bool alt, bool shift)
    {
        if (m_overridenAction.Count == 0)
            return null;
        key = Combination(key, ctrl, alt, shift);
        Action[] actions = [.. m_overridenAction.Where(o => o.Key == key || o.Character == key).Select(o => o.Action).Distinct()];
        return actions.Length > 0 ? actions : null;
    }

    /// <summary>The lower right corner of a character on show, in the space of the letters.</summary>
    public System.Numerics.Vector2 GetBottomRightPositionFromCharaterIndex(int index)
    {
        const float below = 2;
        var layout = Shown.Layout;
        if (index < 0 || index >= layout.Characters.Length - 1) // the last one is the end
            return default;
        var character = layout.Characters[index];
        return new(character.Place.X + character.Width, character.Place.Y - layout.Lines[0].Height - below);
    }

    public override void Stop()
    {
        if (Editing)
            Caret = 0;
        base.Stop();
    }

    protected override EditStep Handle(KeyEvent e)
    {
        bool ctrl = (e.Modifiers & (OperatingSystem.IsMacOS() ? Modifiers.Command : Modifiers.Control)) != 0;
        bool alt = (e.Modifiers & Modifiers.Alt) != 0, shift = (e.Modifiers & Modifiers.Shift) != 0;
        var actions = GetOverridenAction(e.Key == Key.None ? e.Character.ToString() : e.Key.ToString(), ctrl, alt, shift);
        if (actions == null)
            return base.Handle(e);
        foreach (var action in actions)
            action();
        return EditStep.Continue;
    }

    protected override bool Replace(int from, int to, string by)
    {
        bool isDeletion = by.Length == 0 && from < to && !ReadOnly;
        if (!isDeletion || OnValidateText == null || OnValidateText(Value.Remove(from, to - from)))
            return base.Replace(from, to, by);

        // A refused backspace still steps back, so that the player gets into what is kept.
        if (Caret == Anchor && Caret == to)
            Caret = from;
        return false;
    }

    protected override void RaiseChanged()
    {
        if (ActiveOnValueChanged)
            base.RaiseChanged();
    }

    /// <summary>Tabshift, Return, @ctrl.</summary>
    private static string Combination(string key, bool ctrl, bool alt, bool shift)
        => key + (ctrl ? "ctrl" : "") + (alt ? "alt" : "") + (shift ? "shift" : "");
}
