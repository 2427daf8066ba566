using com.corvane.zep.data;

namespace Corvane.ZEP.Tutorials;

// How a profile reads the server's numbers.
public static partial class TutoManager
{
    /// <summary>The step of a server's number; the first one for a number without a step.</summary>
    public static TutorialStep Step(int number) => Enum.IsDefined((TutorialStep)number) ? (TutorialStep)number : TutorialStep.Tuto1;

    /// <summary>Likewise for the blocks.</summary>
    public static TutorialBlock Block(int number) => Enum.IsDefined((TutorialBlock)number) ? (TutorialBlock)number : TutorialBlock.TrainingFight;
}
