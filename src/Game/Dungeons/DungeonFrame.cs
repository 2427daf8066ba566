/*
 * Turns what the player asks for in the dungeon into protocol messages and writes them to the
 * player service; the methods return nothing, so an answer has to be picked up elsewhere.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.GamesDungeonPublicProtocol;
using Corvane.ZEP.Network;
using Google.Protobuf;

namespace Corvane.ZEP.Dungeons;

/// <summary>Asks the server for what the player does in the dungeon.</summary>
public sealed class DungeonFrame(IStrell1LikeConnection connection) : ZepMessageFrame(connection)
{
    public void GetDungeonStatesCmd() => Tell(new GetDungeonStatesCmd());

    public void MarkDungeonVideoAsSeenCmd() => Tell(new MarkDungeonVideoAsSeenCmd());

    public void BuyDungeonRoomEntryCmd(DungeonRoomId id) => Tell(new BuyDungeonRoomEntryCmd { RoomId = id.Value });

    public void BuyDungeonRoomCardsCmd(DungeonRoomId id) => Tell(new BuyDungeonRoomCardsCmd { RoomId = id.Value });

    /// <summary>
    /// The commands above all pass through here, which keeps them on the same service id.
    /// </summary>
    private void Tell(IMessage command) => Write(command, ZepServerConnection.PLAYER_SERVICE_ID);
}
