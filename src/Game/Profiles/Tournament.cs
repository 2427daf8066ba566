using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Profiles;

public readonly record struct TournamentId(Guid Value)
{
    public static implicit operator TournamentId(Guid value) => new(value);

    public override string ToString() => Value.ToString();
}

public enum TournamentStatus { Registration, InPlay, Finished, Deleted }

public enum ParticipantStatus { Registration, Ready, InPlay, Eliminated }

public sealed class Participant(ParticipantInfo info)
{
    public NicknameWithTag Nickname { get; } = info.Nickname;
    public ParticipantStatus Status { get; set; } = (ParticipantStatus)info.Status;
}

/// <summary>A tournament that the player takes part in.</summary>
public sealed class Tournament
{
    private readonly Dictionary<NicknameWithTag, Participant> m_participants;

    /// <param name="info">What the server tells; start and status must be there.</param>
    /// <param name="known">What was known of the tournament before: its participants stay.</param>
    /// <exception cref="FormatException">The start or the status is missing.</exception>
    public Tournament(TournamentInfo info, Tournament? known)
    {
        Id = info.TournamentId.ToGuid();
        Name = info.Name;
        StartDate = DateTime.UnixEpoch.AddMilliseconds(info.StartDate ?? throw new FormatException("A tournament without a start."));
        Status = StatusOf(info);
        DeckIds = [.. info.Decks.Select(d => (DeckPresetId)d.ToGuid())];
        m_participants = known?.m_participants ?? [];
    }

    public TournamentId Id { get; }
    public string? Name { get; }

    /// <summary>The player's decks for this tournament.</summary>
    public IReadOnlyList<DeckPresetId> DeckIds { get; }

    public DateTime StartDate { get; }
    public TournamentStatus Status { get; set; }
    public IReadOnlyDictionary<NicknameWithTag, Participant> Participants => m_participants;

    /// <summary>Whether a player may still bring decks. Once he fights, those that he has rest; who comes late fights with his first one.</summary>
    /// <param name="player">Who asks.</param>
    /// <param name="place">How many he would have before.</param>
    public bool TakesDecksOf(NicknameWithTag player, int place = 0)
        => Status != TournamentStatus.Finished && (place == 0 || Status != TournamentStatus.InPlay) && Participants.GetValueOrDefault(player)?.Status is null or ParticipantStatus.Registration or ParticipantStatus.Ready;

    /// <summary>The key of a text about it. Of our own cup the days are known, of any other tournament only when it begins.</summary>
    public string TextKey(string what) => Name == "TOURNAMENT_SATURDAY_CUP" ? $"TOURNAMENT_{what}" : $"TOURNAMENT_OTHER_{what}";

    internal static TournamentStatus StatusOf(TournamentInfo info)
        => (TournamentStatus)(info.Status ?? throw new FormatException("A tournament without a status."));

    internal void SetParticipantInfos(IEnumerable<ParticipantInfo> participants)
    {
        m_participants.Clear();
        foreach (var participant in participants)
            Add(participant); // one may be named twice
    }

    internal void Add(ParticipantInfo participant) => m_participants[participant.Nickname] = new(participant);

    internal bool Remove(NicknameWithTag nickname) => m_participants.Remove(nickname);
}
