using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Profiles;
using User;
using static Corvane.ZEP.Chats.ChatMessage;

namespace Corvane.ZEP.Chats;

/// <summary>A fight that one player has asked another for.</summary>
/// <param name="UserId">The other player.</param>
/// <param name="TournamentId">Null for a friendly fight.</param>
public sealed record Challenge(NicknameWithTag UserId, TournamentId? TournamentId) : INamedUser
{
    public NicknameWithTag NameUID => UserId;

    public string DisplayedName => UserId.Nickname;
}

/// <summary>Who has asked whom for a fight. The asking itself goes over the game's own connection.</summary>
public sealed partial class Chat
{
    private readonly HashSet<Challenge> m_challengeSentTo = [], m_challengeReceivedFrom = [];
    private readonly Dictionary<Challenge, Action<NicknameWithTag, TournamentId?>> m_cancelActions = [];

    /// <summary>The player wants to fight a friend.</summary>
    public event Action<NicknameWithTag, TournamentId?>? OnChallengeRequested;

    /// <summary>Somebody sends the player's challenges to friends.</summary>
    public bool CanChallenge => OnChallengeRequested != null;

    public void ChallengeRequested(NicknameWithTag name) => OnChallengeRequested?.Invoke(name, null);

    public bool IsDefiable(NicknameWithTag name) => GetFriend(name) is { Presence: not UserPresence.Offline } friend && MyUser != null
        && !m_challengeSentTo.Any(c => c.UserId.Equals(name)) && MyUser.ChatOccupation?.CanBeChallenged == true && friend.ChatOccupation?.CanBeChallenged == true;

    /// <summary>He has asked, and waits for an answer.</summary>
    public bool IsChallengedBy(NicknameWithTag name) => m_challengeReceivedFrom.Any(c => c.UserId.Equals(name));

    /// <summary>The player has asked.</summary>
    public void ChallengeWith(NicknameWithTag name, TournamentId? tournamentId, Action<NicknameWithTag, TournamentId?> cancelAction)
    {
        var challenge = new Challenge(name, tournamentId);
        if (!m_challengeSentTo.Add(challenge))
            return;
        m_cancelActions[challenge] = cancelAction;
        if (GetFriend(name) is { } friend)
            Tell(ui => ui.AddMessage(name, new(null, friend, GameSingleton.GetText("UI_CHAT_DEFI_SOMEONE", friend.DisplayedName), Direction.ChallengeSent)));
    }

    /// <summary>The player was asked.</summary>
    public void OnChallengeReceived(NicknameWithTag name, TournamentId? tournamentId)
    {
        if (m_challengeReceivedFrom.Add(new(name, tournamentId)) && GetFriend(name) is { } friend)
            Tell(ui => ui.AddMessage(name, new(friend, null, GameSingleton.GetText("UI_CHAT_DEFI_BY_SOMEONE", friend.DisplayedName), Direction.ChallengeReceived)));
    }

    /// <summary>Accepted, declined or withdrawn: it is over.</summary>
    public void EndChallenge(NicknameWithTag name, TournamentId? tournamentId)
    {
        var challenge = new Challenge(name, tournamentId);
        m_cancelActions.Remove(challenge);
        m_challengeSentTo.Remove(challenge);
        m_challengeReceivedFrom.Remove(challenge);
        // Even if it was forgotten in the meantime, its marks are there.
        Tell(ui => ui.RemoveMessage(name, Direction.ChallengeSent));
        Tell(ui => ui.RemoveMessage(name, Direction.ChallengeReceived));
    }

    /// <summary>Forgets what was between two players, without a word.</summary>
    public void CleanChallengeInvitation(NicknameWithTag name)
    {
        m_challengeSentTo.RemoveWhere(c => c.UserId.Equals(name));
        m_challengeReceivedFrom.RemoveWhere(c => c.UserId.Equals(name));
    }

    /// <summary>The player does something in which he can't fight.</summary>
    private void CancelChallenges()
    {
        foreach (var challenge in m_challengeSentTo.ToList())
        {
            var cancel = m_cancelActions.GetValueOrDefault(challenge);
            EndChallenge(challenge.UserId, challenge.TournamentId);
            cancel?.Invoke(challenge.UserId, challenge.TournamentId);
        }
    }
}
