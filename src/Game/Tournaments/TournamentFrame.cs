/*
 * Turns the tournament's id into a UUID and writes it in a command to the player service, with no
 * result for the caller to wait on.
 */
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Tournaments;

/// <summary>Asks about a tournament; the answer changes the profile.</summary>
public sealed class TournamentFrame(IStrell1LikeConnection connection) : ZepMessageFrame(connection)
{
    public void RequestParticipantList(TournamentId id)
        => Write(new ParticipantListCmd { TournamentId = id.Value.ToUuid() }, ZepServerConnection.PLAYER_SERVICE_ID);
}
