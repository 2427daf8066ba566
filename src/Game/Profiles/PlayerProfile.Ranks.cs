/*
 * Takes in server messages about rank, seasons, god statistics and tournaments, stores what they
 * say and then tells the listeners. Tournament data lives in TournamentManager; the handlers here
 * pass each message on to it and choose the event to raise. State is changed before an event goes
 * out, so a listener can read the new values straight from the profile.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Profiles;

/// <summary>How the player does against others.</summary>
public sealed partial class PlayerProfile
{
    private readonly Dictionary<God, GodStats> m_godStats = [];

    public event Action? OnRankUpdate;

    public event Action? OnSeasonsToRewardUpdate;

    /// <summary>The list of tournaments, or the state of one.</summary>
    public event Action? OnTournamentInfo;

    /// <summary>The participants of a tournament.</summary>
    public event Action<TournamentId>? OnParticipantInfo;

    /// <summary>Null until the server has told one.</summary>
    public PlayerRank? PlayerRank { get; set; }

    /// <summary>Past seasons whose reward the player has not claimed yet, the oldest first.</summary>
    public IReadOnlyList<SeasonId> SeasonsToReward { get; set; } = [];

    public TournamentManager TournamentManager { get; } = new();

    public void SetPlayerRank(PlayerRankInfo? rank)
    {
        // No rank in the message leaves the former one in place and raises nothing.
        if (rank == null)
            return;
        PlayerRank = PlayerRank.From(rank);
        OnRankUpdate?.Invoke();
    }

    public void SetSeasonToReward(IReadOnlyList<SeasonId> seasons)
    {
        SeasonsToReward = seasons;
        OnSeasonsToRewardUpdate?.Invoke();
    }

    /// <summary>
    /// A god without an entry gives the default value, not an error.
    /// </summary>
    public GodStats GetGodStats(God god) => m_godStats.GetValueOrDefault(god);

    /// <summary>
    /// Replaces the god's former figures instead of adding to them, and raises no event.
    /// </summary>
    public void SetGodStats(PlayerGodStatistics stats) => m_godStats[(God)stats.God] = new(stats.Victories, stats.GamesCount);

    public void OnTournamentInfoEvent(TournamentsInfoEvent message)
    {
        TournamentManager.SetTournamentsInfo(message);
        OnTournamentInfo?.Invoke();
    }

    public void OnTournamentStatusChanged(TournamentStatusChangedEvent message)
    {
        TournamentManager.ChangeStatus(message.Tournament);
        OnTournamentInfo?.Invoke();
    }

    public void OnParticipantListEvent(ParticipantListEvent message)
    {
        TournamentManager.SetParticipantsInfo(message);
        OnParticipantInfo?.Invoke(message.TournamentId.ToGuid());
    }

    public void OnParticipantStatusChanged(ParticipantStatusChangedEvent message)
    {
        TournamentId id = message.TournamentId.ToGuid();
        // Listeners hear of it only when the manager answers true for this tournament and
        // participant.
        if (TournamentManager.ChangeParticipantStatus(id, message.Participant))
            OnParticipantInfo?.Invoke(id);
    }

    public void OnParticipantRegistered(ParticipantRegisteredEvent message)
    {
        TournamentId id = message.TournamentId.ToGuid();
        if (TournamentManager.ParticipantRegistered(id, message.Participant))
            OnParticipantInfo?.Invoke(id);
    }

    public void OnParticipantUnregistered(ParticipantUnregisteredEvent message)
    {
        TournamentId id = message.TournamentId.ToGuid();
        // When the name is the player's own, the whole tournament is dropped from the manager and
        // the list event is raised. For anybody else only the participants are touched, and their
        // event depends on the manager's answer.
        if (message.Nickname.Equals(NickNameWithTag))
        {
            TournamentManager.RemoveTournamentInfo(id);
            OnTournamentInfo?.Invoke();
        }
        else if (TournamentManager.ParticipantUnregistered(id, message.Nickname))
            OnParticipantInfo?.Invoke(id);
    }
}
