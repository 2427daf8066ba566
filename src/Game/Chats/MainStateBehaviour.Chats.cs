using com.corvane.zep.data;
using Corvane.ZEP.Chats;

namespace Corvane.ZEP.Screens;

public abstract partial class MainStateBehaviour
{
    /// <summary>What friends see the player doing meanwhile.</summary>
    public virtual ChatOccupation ChatOccupation
        => ZepMain.PlayerProfile?.TutoStep > TutorialStep.Tuto3 ? ChatOccupation.Idle : ChatOccupation.InTutorial;
}
