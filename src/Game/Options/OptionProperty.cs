namespace Corvane.ZEP.Options;

/// <summary>A setting with its name and its control; it lights up under the mouse.</summary>
public sealed partial class OptionProperty : Component, IPointerEnter, IPointerExit
{
    /// <summary>The kinds of machine that a setting makes sense on.</summary>
    [Flags]
    public enum BuildOption
    {
        None = 0,
        Standalone = 1,
        Mobile = 2,
        All = 3,
    }

    [Authored] private BuildOption m_buildOption = BuildOption.All;
    [Authored] private Image m_backgroundImage;
    [Authored] private Colour m_backgroundColor = new Colour32(84, 104, 255, 0);
    [Authored] private Colour m_backgroundColorHover = new Colour32(84, 104, 255, 38);

    /// <summary>The layout is that of phones, the machine is a desktop.</summary>
    public bool Supported => m_buildOption.HasFlag(BuildOption.Standalone);

    public void PointerEnter(PointerEvent e) => m_backgroundImage.Colour = m_backgroundColorHover;

    public void PointerExit(PointerEvent e) => m_backgroundImage.Colour = m_backgroundColor;

    protected override void WhenCreated() => m_backgroundImage.Colour = m_backgroundColor;
}
