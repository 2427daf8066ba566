/*
 * Holds the colours and measures that Gui reads from its Skin whenever a control is drawn; as they
 * can only be set at creation, another look means giving Gui.Skin a new record.
 */
namespace Engine;

/// <summary>How makers' windows look, in canvas units.</summary>
public sealed record GuiSkin
{
    public Colour Back { get; init; } = new Colour32(0x14, 0x12, 0x30, 0xF2);
    public Colour Edge { get; init; } = new Colour32(0x56, 0x4A, 0x8C);
    public Colour Lit { get; init; } = new Colour32(0x6F, 0x61, 0xB0);
    public Colour Well { get; init; } = new Colour32(0x0F, 0x0C, 0x26);
    public Colour Head { get; init; } = new Colour32(0x2B, 0x26, 0x55);
    public Colour Text { get; init; } = new Colour32(0xE0, 0xD9, 0xF7);
    public Colour Dim { get; init; } = new Colour32(0x6F, 0x67, 0x9A);
    public Colour Accent { get; init; } = new Colour32(0xF2, 0xB8, 0x4B);
    public Colour Selection { get; init; } = new Colour32(0x4E, 0x9B, 0xEA, 0x80);

    public int FontSize { get; init; } = 30;

    /// <summary>A corner's radius, a line's width, and the room beside letters.</summary>
    public float Corner { get; init; } = 12;
    /// <summary>
    /// Also how wide the caret of an edited field is.
    /// </summary>
    public float Line { get; init; } = 4;
    /// <summary>
    /// Half of it is the width of a scroll bar.
    /// </summary>
    public float Space { get; init; } = 20;
}
