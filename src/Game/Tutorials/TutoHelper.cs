using com.corvane.zep.data;
using Corvane.ZEP.Games.TutorialPublicProtocol;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Tutorials;

public static partial class TutoHelper
{
    /// <summary>The levels from which on the two modes are open.</summary>
    public const int UNLOCK_DUNGEON_LEVEL = 6, UNLOCK_DRAFT_LEVEL = 6;

    /// <summary>The player has come so far, and never goes back.</summary>
    public static void UpdateTutoState(TutorialStep step)
    {
        if (ZepMain.PlayerProfile is not { } profile || profile.TutoStep >= step)
            return;
        profile.TutoStep = step;
        if (ZepMain.Connection != null)
            ZepMain.Connection.Write(new TutorialUpdateRequest { Step = (int)step }, ZepServerConnection.PLAYER_SERVICE_ID);
        if (step == TutorialStep.Tuto3CompleteReward)
            TaggingManager.SendEvent(TagEvent.Of(Tags.tutorial_end));
    }
}
