using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP.Chats;

/// <summary>Fights that one player dares another to, whatever screen he does it on. What carries them to the server listens here.</summary>
public sealed class DirectChallenge
{
    private DirectChallengeUI? m_ui;
    private (NicknameWithTag Name, TournamentId? TournamentId)? m_agreed;

    public event Action<NicknameWithTag, TournamentId?>? OnChallengeRequested;
    public event Action<NicknameWithTag, TournamentId?>? OnCancelChallengeRequested;

    /// <summary>Whether this account may dare others by name.</summary>
    public bool Active
    {
        get;
        set
        {
            field = value;
            if (m_ui != null)
                m_ui.Allow(value);
        }
    }

    public void ChallengeRequested(NicknameWithTag name, TournamentId? tournamentId) => OnChallengeRequested?.Invoke(name, tournamentId);

    public void CancelChallengeRequested(NicknameWithTag name, TournamentId? tournamentId) => OnCancelChallengeRequested?.Invoke(name, tournamentId);

    /// <summary>The player has asked somebody, and waits.</summary>
    public void ChallengeSent(NicknameWithTag name, TournamentId? tournamentId)
    {
        if (m_ui != null)
            m_ui.ShowWaiting(name, tournamentId);
    }

    public void ChallengeReceived(NicknameWithTag name, TournamentId? tournamentId, Action accept, Action reject)
    {
        if (m_ui != null)
            m_ui.ChallengeReceived(name, accept, reject);
    }

    /// <summary>Both want to fight.</summary>
    public void Agreed(NicknameWithTag name, TournamentId? tournamentId) => m_agreed = (name, tournamentId);

    /// <summary>What the last fight with somebody belongs to, since the fight itself doesn't tell; null when it was just for fun.</summary>
    public TournamentId? TournamentWith(NicknameWithTag name) => m_agreed is var (last, tournament) && last.Equals(name) ? tournament : null;

    /// <summary>It is over, however it went.</summary>
    public void CancelChallengeWith(NicknameWithTag name, TournamentId? tournamentId)
    {
        if (m_ui != null)
            m_ui.CancelChallengeWith(name);
    }

    /// <summary>A newer one takes the place of the last.</summary>
    public void AddUI(DirectChallengeUI ui)
    {
        m_ui = ui;
        ui.Allow(Active);
    }

    /// <summary>Its screen has gone, which would stay in memory with all its pictures.</summary>
    public void RemoveUI(DirectChallengeUI ui)
    {
        if (ReferenceEquals(m_ui, ui))
            m_ui = null;
    }
}
