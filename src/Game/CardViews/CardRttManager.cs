using Engine;

namespace Corvane.ZEP.CardViews;

/// <summary>Draws the faces of cards into textures, a few in each frame, so that a page full of them costs next to nothing.</summary>
public sealed partial class CardRttManager : Component
{
    public enum DisplayMode
    {
        None = 0,
        ExeptInfinites = 1,
        All = 2,
    }

    public static CardRttManager? Instance { get; private set; }

    public DisplayMode Mode { get; private set; } = DisplayMode.ExeptInfinites;

    public void SetDisplayMode(DisplayMode mode) => Mode = mode;
}
