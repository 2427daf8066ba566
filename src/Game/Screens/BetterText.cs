namespace Corvane.ZEP.Screens;

/// <summary>A text that stands on whole pixels also while it moves, and can have another size in the layout for fingers.</summary>
public partial class BetterText : Text
{
    public BetterText() => PixelPerfect = true;

    /// <summary>0 keeps the usual size.</summary>
    [Authored]
    public int MobileFontSize { get; set; }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        if (MobileFontSize > 0 && PlayerPreferences.UseMobileUI)
            FontSize = MobileFontSize;
    }
}
