using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Values;
using Google.Protobuf;

namespace Corvane.ZEP.Chats;

/// <summary>How far two players are on their way to a fight.</summary>
public enum ChallengeState
{
    /// <summary>It is over, or there never was one.</summary>
    None = 0,

    /// <summary>The player has asked.</summary>
    Sent = 1,

    /// <summary>He was asked.</summary>
    Received = 2,

    /// <summary>Both want it, but the player is still asked whether he may leave what he is doing.</summary>
    Agreed = 3,

    /// <summary>He chooses his deck, fights, or has fought.</summary>
    Begun = 4,

    /// <summary>He has thought better of it. The other one may have agreed before he heard of that.</summary>
    CalledOff = 5,
}

/// <summary>A fight that one player has dared another to.</summary>
/// <param name="UserId">The other player, as he spells himself if he is a friend.</param>
/// <param name="TournamentId">Null for a fight just for fun.</param>
public sealed record Challenge(NicknameWithTag UserId, TournamentId? TournamentId, ChallengeState State) : INamedUser
{
    public NicknameWithTag NameUID => UserId;

    public string DisplayedName => UserId.Nickname;

    /// <summary>The other one has come or gone since: he may have forgotten it.</summary>
    public bool IsDoubtful { get; init; }

    /// <summary>The other player, whom nobody may know but by his name.</summary>
    public ChatUser User => (ZepMain.Chat is var chat && chat != null ? chat.GetFriend(UserId) : null) ?? new(-1, UserId);
}

/// <summary>Who has dared whom, on whatever screen. Notes, chat and menu only show it.</summary>
public sealed class DirectChallenge
{
    // What has changed last is the last.
    private readonly List<Challenge> m_all = [];

    /// <summary>With what has changed; with nothing when it is only whether this account may dare others.</summary>
    public event Action<Challenge?>? OnChanged;

    /// <summary>Whether this account may dare others by name.</summary>
    public bool Active
    {
        get;
        set
        {
            field = value;
            OnChanged?.Invoke(null);
        }
    }

    /// <summary>For whom the player waits.</summary>
    public Challenge? LastSent => m_all.FindLast(static c => c.State == ChallengeState.Sent);

    public bool Has(NicknameWithTag name, ChallengeState state) => m_all.Exists(c => c.State == state && !c.IsDoubtful && Chat.UserNameEquals(c.UserId, name));

    public ChallengeState GetState(NicknameWithTag name, TournamentId? tournament) => Find(name, tournament)?.State ?? ChallengeState.None;

    /// <summary>What the last fight with somebody belongs to, since the fight itself doesn't tell; null when it was just for fun.</summary>
    public TournamentId? TournamentWith(NicknameWithTag name)
        => m_all.FindLast(c => c.State == ChallengeState.Begun && Chat.UserNameEquals(c.UserId, name))?.TournamentId;

    public void ChallengeRequested(NicknameWithTag name, TournamentId? tournament)
    {
        var challenge = Set(name, tournament, ChallengeState.Sent);
        Send(new CreateFriendlyGameCmd { FriendName = challenge.UserId, TournamentId = Write(tournament) });
    }

    public void CallOff(Challenge challenge)
    {
        Set(challenge.UserId, challenge.TournamentId, ChallengeState.CalledOff);
        Send(new CancelFriendlyGameCreationCmd { FriendName = challenge.UserId, TournamentId = Write(challenge.TournamentId) });
    }

    public void Accept(Challenge challenge)
    {
        Set(challenge.UserId, challenge.TournamentId, ChallengeState.None);
        Send(new FriendlyAcceptRequestCmd { FriendNickname = challenge.UserId, TournamentId = Write(challenge.TournamentId) });
    }

    public void Decline(Challenge challenge)
    {
        Set(challenge.UserId, challenge.TournamentId, ChallengeState.None);
        Send(new FriendlyDeclineRequestCmd { FriendNickname = challenge.UserId, TournamentId = Write(challenge.TournamentId) });
    }

    /// <summary>The player does something in which he can't fight.</summary>
    public void CallOffSent()
    {
        while (LastSent is { } sent)
            CallOff(sent);
    }

    public Challenge Set(NicknameWithTag name, TournamentId? tournament, ChallengeState state)
    {
        var old = Find(name, tournament);
        if (old != null)
            m_all.Remove(old);
        var challenge = new Challenge(old?.UserId ?? new Challenge(name, tournament, state).User.NameUID, tournament, state);
        if (state != ChallengeState.None)
            m_all.Add(challenge);
        OnChanged?.Invoke(challenge);
        return challenge;
    }

    /// <summary>Somebody's program begins anew or ends. Nothing of what is shown changes, but he can be asked again.</summary>
    public void Doubt(NicknameWithTag name)
    {
        for (int i = 0; i < m_all.Count; i++)
        {
            if (m_all[i].State is ChallengeState.Sent or ChallengeState.Received && Chat.UserNameEquals(m_all[i].UserId, name))
                m_all[i] = m_all[i] with { IsDoubtful = true };
        }
    }

    /// <summary>Ends some; false when there were none.</summary>
    public bool End(Predicate<ChallengeState> which)
    {
        var over = m_all.FindAll(c => which(c.State));
        foreach (var challenge in over)
            Set(challenge.UserId, challenge.TournamentId, ChallengeState.None);
        return over.Count > 0;
    }

    private static Uuid? Write(TournamentId? id) => id?.Value.ToUuid();

    private static void Send(IMessage message) => ZepMain.Connection!.Write(message, ZepServerConnection.FRIEND_GAME_SERVICE_ID);

    private Challenge? Find(NicknameWithTag name, TournamentId? tournament) => m_all.Find(c => Equals(c.TournamentId, tournament) && Chat.UserNameEquals(c.UserId, name));
}
