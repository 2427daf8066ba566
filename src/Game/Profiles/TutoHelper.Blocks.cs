using com.corvane.zep.data;
using Corvane.ZEP.Games.TutorialPublicProtocol;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Tutorials;

public static partial class TutoHelper
{
    /// <summary>The player has seen a part of the game for the first time; the server is told once.</summary>
    public static void UnlockTutoBlock(TutorialBlock block)
    {
        if (ZepMain.PlayerProfile is not { } profile || profile.IsTutorialBlockDone(block))
            return;
        profile.UnlockTutoBlock(block);
        if (ZepMain.Connection != null)
            ZepMain.Connection.Write(new TutorialBlockUnlockRequest { Block = (int)block }, ZepServerConnection.PLAYER_SERVICE_ID);
    }
}
