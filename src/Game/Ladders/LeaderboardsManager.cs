using Corvane.ZEP.Leaderboard.LeaderboardPublicProtocol;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Ladders;

/// <summary>Asks for the ladders of the game. Nobody takes the answers yet.</summary>
public sealed class LeaderboardsManager
{
    /// <summary>Which season it is, and what it takes to be on a ladder.</summary>
    public void RequestLeaderboardInfo()
    {
        if (ZepMain.Connection != null)
            ZepMain.Connection.Write(new LeaderboardInfoCmd(), ZepServerConnection.PLAYER_SERVICE_ID);
    }
}
