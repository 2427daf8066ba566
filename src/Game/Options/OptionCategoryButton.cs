/*
 * Colours a button by what the pointer does and asks the OptionUI above it to open its page on a
 * click. The click doesn't set Active here; that is left to the code that switches the pages.
 * While the button is active, Tint does nothing, so the active colour stays under the pointer.
 */
namespace Corvane.ZEP.Options;

/// <summary>Leads to a page of the options, and shows which one is open.</summary>
public sealed partial class OptionCategoryButton : Component, IPointerEnter, IPointerExit, IPointerDown, IPointerUp, IPointerClick
{
    [Authored] private OptionCategory m_category;
    [Authored] private Image m_backgroundImage;
    [Authored] private Colour m_backgroundColor = new Colour32(29, 43, 86);
    [Authored] private Colour m_backgroundColorHover = new Colour32(42, 98, 136);
    [Authored] private Colour m_backgroundColorDown = new Colour32(55, 153, 186);
    [Authored] private Colour m_backgroundColorActive = new Colour32(68, 209, 236);

    private OptionUI? m_ui;
    private bool m_active;

    public OptionCategory Category => m_category;

    public bool Active
    {
        get => m_active;
        set
        {
            // Setting the same value again must not wipe out a hover or pressed colour.
            if (m_active == value)
                return;
            m_active = value;
            m_backgroundImage.Colour = value ? m_backgroundColorActive : m_backgroundColor;
        }
    }

    public void PointerEnter(PointerEvent e) => Tint(m_backgroundColorHover);

    public void PointerExit(PointerEvent e) => Untint(m_backgroundColorHover);

    public void PointerDown(PointerEvent e) => Tint(m_backgroundColorDown);

    public void PointerUp(PointerEvent e) => Untint(m_backgroundColorDown);

    public void PointerClick(PointerEvent e)
    {
        if (!m_active)
            m_ui!.ShowCategory(this);
    }

    protected override void WhenCreated()
    {
        m_ui = SceneObject.Above<OptionUI>();
        // Active may have been set before creation; its colour is kept then.
        if (!m_active)
            m_backgroundImage.Colour = m_backgroundColor;
    }

    private void Tint(Colour colour)
    {
        if (!m_active)
            m_backgroundImage.Colour = colour;
    }

    /// <summary>Another colour has come meanwhile? Then that one stays.</summary>
    private void Untint(Colour colour)
    {
        // Pressing and dragging off shows why: enter gives the hover colour, down the pressed one,
        // exit looks for the hover colour and changes nothing, and up finds the pressed one and
        // restores the background.
        if (m_backgroundImage.Colour == colour)
            m_backgroundImage.Colour = m_backgroundColor;
    }
}
