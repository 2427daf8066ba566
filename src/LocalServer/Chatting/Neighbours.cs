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
        var name = Residents.NameOf(ResidentOf(id));
        return new() { UserId = id, Name = name.Nickname, Tag = name.Tag };
    }

    public static long? Find(string name, string tag) => FIRST + Residents.Find(name, tag);

    public static bool IsHere(int resident) => IdOf(resident) % ABSENT != 0;

    /// <summary>He doesn't want to be disturbed.</summary>
    public static bool IsBusy(int resident) => IdOf(resident) % BUSY == 1;

    /// <summary>He has a fight of his own now.</summary>
    public static bool IsFighting(Realm realm, int resident) => DoingOf(realm, resident) is "game" or "matchmaking";

    /// <summary>Another one who has a fight whenever this one has.</summary>
    public static int FindRival(int resident)
    {
        int rival = resident;
        do
            rival = rival + s_activities.Length < Residents.COUNT ? rival + s_activities.Length : rival % s_activities.Length;
        while (!IsHere(rival));
        return rival;
    }

    /// <summary>Tells a player how a neighbour is and what he does at this hour.</summary>
    public void Introduce(long id, long to)
    {
        int resident = ResidentOf(id);
        bool isHere = IsHere(resident);
        chat.Tell(to, new UserPresenceUpdatedEvt { UserId = id, Presence = isHere ? UserPresence.Online : UserPresence.Offline });
        if (!isHere)
            return;
        chat.Tell(to, new UserStatusUpdatedEvt { UserId = id, Status = IsBusy(resident) ? UserStatus.Busy : UserStatus.Available });
        string activity = DoingOf(realm, resident);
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
        if (!IsHere(ResidentOf(neighbour)) || realm.Store.Find(from) is not { } account)
            return;
        string answer = Replies.SmallTalk(account.Language, realm.Chance.Next());
        realm.Loop.After(TimeSpan.FromSeconds(1 + answer.Length / 30d), () => chat.Say(neighbour, from, answer));
    }

    private static long IdOf(int resident) => FIRST + resident;

    private static int ResidentOf(long id) => (int)(id - FIRST);

    private static string DoingOf(Realm realm, int resident)
        => s_activities[(IdOf(resident) + (realm.Clock.GetUtcNow().ToUnixTimeSeconds() / (long)s_walk.TotalSeconds)) % s_activities.Length];

    /// <summary>He isn't in the middle of something.</summary>
    private static bool IsUp(string? activity) => activity is "idle" or "collection" or "shop";

    private void Dare(long id, IEnumerable<long> friends)
    {
        int? friend = friends.Select(ResidentOf).Where(r => IsHere(r) && !IsBusy(r) && IsUp(DoingOf(realm, r))).Cast<int?>().FirstOrDefault();
        if (friend is { } resident && realm.Store.Find(id) is { } account)
            realm.Services.OfType<FriendlyService>().FirstOrDefault()?.Dare(resident, account);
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
