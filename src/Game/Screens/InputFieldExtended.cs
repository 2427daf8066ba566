namespace Corvane.ZEP.Screens;

/// <summary>A text field whose placeholder goes when it is selected, and whose surroundings are laid out again when a line is submitted.</summary>
public sealed partial class InputFieldExtended : TextField
{
    public InputFieldExtended() => HidePlaceholderOnSelect = true;

    protected override void WhenCreated()
    {
        base.WhenCreated();
        this.AddReturnKeyListener(this.RebuildSurroundings);
    }
}

/// <inheritdoc cref="InputFieldExtended"/>
public sealed partial class CorvaneInputFieldExtended : CorvaneInputField
{
    public CorvaneInputFieldExtended() => HidePlaceholderOnSelect = true;

    protected override void WhenCreated()
    {
        base.WhenCreated();
        this.AddReturnKeyListener(this.RebuildSurroundings);
    }
}

public static class InputFieldExtension
{
    private static bool ReturnWentDown => Keys.Down(Key.Return) || Keys.Down(Key.KeypadEnter);

    /// <summary>Runs an action when the return key ends the editing.</summary>
    public static void AddReturnKeyListener(this TextField field, Action action) => field.Ended += _ =>
    {
        if (ReturnWentDown)
            action();
    };

    /// <summary>Runs an action when a line is submitted: by the return key, or as a text that ends with a line break. An empty one isn't.</summary>
    public static void AddReturnKeyListener(this CorvaneInputField field, Action action) => field.Ended += text =>
    {
        if (!field.Cancelled && text.Length > 0 && (ReturnWentDown || text[^1] is '\n' or '\r'))
            action();
    };

    internal static void RebuildSurroundings(this TextField field)
    {
        if (field.Transform.Parent.Is(out RectTransform? parent))
            parent.RebuildLayout();
    }
}
