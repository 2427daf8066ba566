using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Fights;

/// <summary>Gives up a fight that the server still holds for the player, and goes with it.</summary>
public sealed class MatchForfeitFrame : ZepMessageFrame
{
    public MatchForfeitFrame(IStrell1LikeConnection connection) : base(connection)
    {
        WhenReceive<GameFinishedEvent>(_ => Dispose());
        Write(new ResignCmd(), ZepServerConnection.GAME_SERVICE_ID);
    }
}
