using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Services;
using User;
using static FriendInvite.DeleteFriendInviteCmd.Types;

namespace Corvane.ZEP.LocalServer.Chatting;

/// <summary>The computer players as friends: they accept invitations, do this and that, and have an answer for everything.</summary>
internal sealed class Neighbours(Realm realm, ChatServer chat)
{
    private const long FIRST = 1_000_000_000;
    private const int ABSENT = 5, BUSY = 7;

    // Of so many walks one leads to a friend who has time for a fight.
    private const int DARING = 8;
    private const int GAME = 17;

    private static readonly TimeSpan s_walk = TimeSpan.FromSeconds(45);
    private static readonly string[] s_activities = ["idle", "collection", "shop", "idle", "game", "matchmaking"];

    private bool m_walking;

    public static bool IsOne(long id) => id is >= FIRST and < FIRST + Residents.COUNT;

    public static User.User Describe(long id)
    {
        var name = Residents.NameOf((int)(id - FIRST));
        return new() { UserId = id, Name = name.Nickname, Tag = name.Tag };
    }

    public static long? Find(string name, string tag) => FIRST + Residents.Find(name, tag);

    public static bool IsHere(int resident) => IsHere(FIRST + resident);

    /// <summary>He doesn't want to be disturbed.</summary>
    public static bool IsBusy(int resident) => IsBusy(FIRST + resident);

    /// <summary>He has a fight of his own now.</summary>
    public static bool IsFighting(Realm realm, int resident) => DoingOf(realm, FIRST + resident) is "game" or "matchmaking";

    /// <summary>Another one who has a fight whenever this one has.</summary>
    public static int FindRival(int resident)
        => Enumerable.Range(1, Residents.COUNT).Select(i => (resident + (i * s_activities.Length)) % Residents.COUNT).First(static r => IsHere(r));

    /// <summary>Tells a player how a neighbour is and what he does at this hour.</summary>
    public void Introduce(long id, long to)
    {
        bool isHere = IsHere(id);
        chat.Tell(to, new UserPresenceUpdatedEvt { UserId = id, Presence = isHere ? UserPresence.Online : UserPresence.Offline });
        if (!isHere)
            return;
        chat.Tell(to, new UserStatusUpdatedEvt { UserId = id, Status = IsBusy(id) ? UserStatus.Busy : UserStatus.Available });
        string activity = DoingOf(realm, id);
        chat.Tell(to, new UserEndpointPropertiesUpdatedEvt { UserId = id, Properties = { new EndpointProperties { ApplicationId = GAME, Activities = { activity } } } });
    }

    /// <summary>Somebody new doesn't stay alone for long: a neighbour would like to be his friend.</summary>
    public void Welcome(long id, Friendships friendships)
    {
        if (!m_walking)
        {
            m_walking = true;
            realm.Loop.After(s_walk, () => Walk(friendships));
        }
        // Who still has his lessons reads enough as it is.
        if (friendships.Of(id).IsWelcomed || realm.Store.Find(id) is not { } account || realm.Accounts.Find(account).TutorialStep < (int)TutorialStep.TutoDone)
            return;
        friendships.Change(id, static t => t.IsWelcomed = true);
        long neighbour = FIRST + realm.Chance.Next(Residents.COUNT / ABSENT) * ABSENT + 2;
        realm.Loop.After(TimeSpan.FromSeconds(60), () => chat.Invite(neighbour, id));
    }

    /// <summary>Nobody here refuses a friend.</summary>
    public void Consider(long from, long to)
    {
        if (IsOne(to))
            realm.Loop.After(TimeSpan.FromSeconds(2), () => chat.EndInvite(from, to, Reason.Accepted));
    }

    /// <summary>Answers after a while, in the other one's language; who isn't here says nothing.</summary>
    public void Hear(long from, long neighbour)
    {
        if (!IsHere(neighbour) || realm.Store.Find(from) is not { } account)
            return;
        string answer = Replies.SmallTalk(account.Language, realm.Chance.Next());
        realm.Loop.After(TimeSpan.FromSeconds(1 + answer.Length / 30d), () => chat.Say(neighbour, from, answer));
    }

    private static string DoingOf(Realm realm, long id)
        => s_activities[(id + (realm.Clock.GetUtcNow().ToUnixTimeSeconds() / (long)s_walk.TotalSeconds)) % s_activities.Length];

    private static bool IsHere(long id) => id % ABSENT != 0;

    private static bool IsBusy(long id) => id % BUSY == 1;

    /// <summary>He isn't in the middle of something.</summary>
    private static bool IsUp(string? activity) => activity is "idle" or "collection" or "shop";

    private void Dare(long id, IEnumerable<long> friends)
    {
        long friend = friends.FirstOrDefault(f => IsHere(f) && !IsBusy(f) && IsUp(DoingOf(realm, f)));
        if (friend != 0 && realm.Store.Find(id) is { } account)
            realm.Services.OfType<FriendlyService>().FirstOrDefault()?.Dare((int)(friend - FIRST), account);
    }

    /// <summary>Now and then all of them do something else.</summary>
    private void Walk(Friendships friendships)
    {
        foreach (long id in chat.Present.ToList())
        {
            Welcome(id, friendships);
            var friends = friendships.Of(id).Friends.Where(IsOne).ToList();
            foreach (long friend in friends)
                Introduce(friend, id);
            if (IsUp(chat.DoingOf(id)) && realm.Chance.Next(DARING) == 0)
                Dare(id, friends);
        }
        realm.Loop.After(s_walk, () => Walk(friendships));
    }
}
