using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Tutorials;

public static partial class TutoManager
{
    /// <summary>Gods talk in their bubbles.</summary>
    public static bool IsInDialog { get; set; }

    /// <summary>A window over the board tells what is to be done; what explains the board waits behind it.</summary>
    public static bool IsMissionShown { get; set; }

    /// <summary>What each god said last: whoever missed it reads it again at his portrait.</summary>
    public static Dictionary<FightSide, string> LastWords { get; } = [];

    public static bool ActiveEndTurnButton { get; set; } = true;

    /// <summary>The reserve rises while the player points at a prism that fills it.</summary>
    public static bool PAReserveHighlight { get; set; }
}
