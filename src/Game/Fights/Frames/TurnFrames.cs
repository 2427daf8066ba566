using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Fights.Frames;

/// <summary>What the player does in his turn.</summary>
public class MyTurnFrame(IStrell1LikeConnection connection) : ZepMessageFrame(connection)
{
    public void EndTurn() => Write(new EndOfTurnCmd(), ZepServerConnection.GAME_SERVICE_ID);
}

/// <summary>What is seen of the opponent in his turn.</summary>
public sealed class OpponentTurnFrame(IStrell1LikeConnection connection) : ZepMessageFrame(connection);
