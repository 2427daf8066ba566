using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Services;
using FriendInvite;
using User;

namespace Corvane.ZEP.LocalServer.Chatting;

/// <summary>What an account keeps of others; both sides keep the same.</summary>
internal sealed record Ties : IKept
{
    public static string Kind => "Ties";

    public List<long> Friends { get; init; } = [];

    /// <summary>Whom the player has asked to be friends.</summary>
    public List<long> Invited { get; init; } = [];

    /// <summary>Who has asked him.</summary>
    public List<long> InvitedBy { get; init; } = [];

    public UserStatus Status { get; set; }

    /// <summary>A neighbour has come to see who is new.</summary>
    public bool IsWelcomed { get; set; }
}

/// <summary>Who is whose friend, and who would like to be. Computer players have no account: their side isn't kept.</summary>
internal sealed class Friendships(Realm realm)
{
    public Ties Of(long id) => realm.Store.Find(id) is { } account ? realm.Store.Recall<Ties>(account) : new();

    public void Change(long id, Action<Ties> change)
    {
        if (realm.Store.Find(id) is not { } account)
            return;
        var ties = realm.Store.Recall<Ties>(account);
        change(ties);
        realm.Store.Keep(account, ties);
    }

    /// <summary>Null for nobody.</summary>
    public User.User? Describe(long id)
    {
        if (Neighbours.IsOne(id))
            return Neighbours.Describe(id);
        return realm.Store.Find(id) is { } account ? new() { UserId = id, Name = account.Nickname ?? "", Tag = account.Tag } : null;
    }

    /// <summary>By nickname, and by tag if one is given.</summary>
    public long? Find(CreateFriendInviteCmd command)
    {
        var (name, tag) = command.RecipientCase switch
        {
            CreateFriendInviteCmd.RecipientOneofCase.RecipientUserNameAndTag => (command.RecipientUserNameAndTag.Name, command.RecipientUserNameAndTag.Tag),
            CreateFriendInviteCmd.RecipientOneofCase.RecipientUserName => (command.RecipientUserName, ""),
            _ => (Describe(command.RecipientUserId)?.Name ?? "", ""),
        };
        if (name.Length == 0)
            return null;
        if (realm.Store.FindByNickname(name) is { } account)
            return tag.Length == 0 || tag == account.Tag ? account.Id : null;
        return Neighbours.Find(name, tag);
    }

    public void Invite(long from, long to)
    {
        Change(from, t => Add(t.Invited, to));
        Change(to, t => Add(t.InvitedBy, from));
    }

    /// <summary>False when there was no such invitation.</summary>
    public bool EndInvite(long from, long to, bool accepted)
    {
        bool existed = Of(from).Invited.Contains(to) || Of(to).InvitedBy.Contains(from);
        if (!existed)
            return false;
        End(from, to);
        End(to, from);
        return true;

        void End(long one, long other) => Change(one, t =>
        {
            t.Invited.Remove(other);
            t.InvitedBy.Remove(other);
            if (accepted)
                Add(t.Friends, other);
        });
    }

    /// <summary>False when they were no friends.</summary>
    public bool Part(long one, long other)
    {
        if (!Of(one).Friends.Contains(other))
            return false;
        Change(one, t => t.Friends.Remove(other));
        Change(other, t => t.Friends.Remove(one));
        return true;
    }

    private static void Add(List<long> list, long id)
    {
        if (!list.Contains(id))
            list.Add(id);
    }
}
