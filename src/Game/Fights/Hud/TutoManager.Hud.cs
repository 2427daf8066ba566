namespace Corvane.ZEP.Tutorials;

public static partial class TutoManager
{
    /// <summary>Gods talk in their bubbles.</summary>
    public static bool IsInDialog { get; set; }

    public static bool ActiveEndTurnButton { get; set; } = true;

    /// <summary>The reserve rises while the player points at a prism that fills it.</summary>
    public static bool PAReserveHighlight { get; set; }
}
