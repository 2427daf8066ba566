using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Fights.Frames;

/// <summary>Asks for all that is known of a running fight.</summary>
public sealed class PrepareToLoadRunningGameFrame : ZepMessageFrame
{
    public PrepareToLoadRunningGameFrame(IStrell1LikeConnection connection, Action<ReconnectionStateInfoEvent> onState) : base(connection)
    {
        WhenReceive(onState);
        Write(new GetReconnectionStateInfoCmd(), ZepServerConnection.GAME_SERVICE_ID);
    }
}
