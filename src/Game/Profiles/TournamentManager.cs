using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Profiles;

/// <summary>The tournaments of the signed-in player, as the server tells of them.</summary>
public sealed class TournamentManager
{
    private readonly Dictionary<TournamentId, Tournament> m_tournaments = [];

    public IReadOnlyCollection<Tournament> Tournaments => m_tournaments.Values;

    /// <summary>Null without any.</summary>
    public TournamentId? First => m_tournaments.Count == 0 ? null : m_tournaments.Keys.First();

    /// <summary>The player's decks that belong to any tournament.</summary>
    public IReadOnlySet<DeckPresetId> Decks => m_tournaments.Values.SelectMany(t => t.DeckIds).ToHashSet();

    public Tournament? Get(TournamentId id) => m_tournaments.GetValueOrDefault(id);

    /// <summary>Tournaments that the message doesn't name stay.</summary>
    public void SetTournamentsInfo(TournamentsInfoEvent message)
    {
        foreach (var info in message.Tournaments)
            m_tournaments[info.TournamentId.ToGuid()] = new(info, Get(info.TournamentId.ToGuid()));
    }

    public void RemoveTournamentInfo(TournamentId id) => m_tournaments.Remove(id);

    public void SetParticipantsInfo(ParticipantListEvent message) => Get(message.TournamentId.ToGuid())?.SetParticipantInfos(message.Participants);

    public void ChangeStatus(TournamentInfo info)
    {
        var status = Tournament.StatusOf(info);
        if (status == TournamentStatus.Deleted)
            RemoveTournamentInfo(info.TournamentId.ToGuid());
        else if (Get(info.TournamentId.ToGuid()) is { } tournament)
            tournament.Status = status;
    }

    /// <summary>False when the tournament or the participant is unknown.</summary>
    public bool ChangeParticipantStatus(TournamentId id, ParticipantInfo info)
    {
        if (Get(id)?.Participants.GetValueOrDefault(info.Nickname) is not { } participant)
            return false;
        participant.Status = (ParticipantStatus)info.Status;
        return true;
    }

    /// <summary>False when the tournament is unknown.</summary>
    public bool ParticipantRegistered(TournamentId id, ParticipantInfo info)
    {
        if (Get(id) is not { } tournament)
            return false;
        if (!ChangeParticipantStatus(id, info))
            tournament.Add(info);
        return true;
    }

    /// <summary>False when the tournament or the participant is unknown.</summary>
    public bool ParticipantUnregistered(TournamentId id, NicknameWithTag nickname) => Get(id)?.Remove(nickname) == true;
}
