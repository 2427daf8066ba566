using Corvane.ZEP.Screens;
using Engine;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    // The same object may hold several locks.
    private static readonly List<SceneObject> s_boardInputDisableBy = new(2);

    /// <summary>The screen around the board; there during a fight.</summary>
    public static AnimatedMenu? FrontGameUI => Fight?.FrontGameUI;

    /// <summary>The board's view; fills itself in when created, and out when destroyed.</summary>
    public static Component? Playground { get; set; }

    /// <summary>The board takes no input while this is above 0.</summary>
    public static int DisableBoardInputCount => s_boardInputDisableBy.Count;

    public static bool BoardInputDisableByContains(SceneObject by) => s_boardInputDisableBy.Contains(by);

    /// <summary>Locks the board's input for an object, or gives one of its locks back.</summary>
    public static void DisableBoardInput(bool disable, SceneObject by)
    {
        if (disable)
            s_boardInputDisableBy.Add(by);
        else
            s_boardInputDisableBy.Remove(by);
        if (FrontGameUI is { } screen)
            screen.BlockRaycasts = DisableBoardInputCount == 0;
    }
}
