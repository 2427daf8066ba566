namespace Corvane.ZEP.Tutorials;

public static partial class TutoManager
{
    public static bool ActiveEndTurnButton { get; set; } = true;
}
