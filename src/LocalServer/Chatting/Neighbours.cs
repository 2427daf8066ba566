using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using User;
using static FriendInvite.DeleteFriendInviteCmd.Types;

namespace Corvane.ZEP.LocalServer.Chatting;

/// <summary>The computer players as friends: they accept invitations, do this and that, and have an answer for everything.</summary>
internal sealed class Neighbours(Realm realm, ChatServer chat)
{
    private const long FIRST = 1_000_000_000;
    private const int ABSENT = 5, BUSY = 7;

    // Of so many looks at somebody who has time one ends with a challenge.
    private const int DARING = 10;

    // Who is newer than that has enough to discover.
    private const int FIRST_FIGHTS = 3;
    private const int GAME = 17;

    private static readonly TimeSpan s_walk = TimeSpan.FromSeconds(45), s_look = TimeSpan.FromSeconds(10), s_calm = TimeSpan.FromSeconds(20), s_peace = TimeSpan.FromHours(1);
    private static readonly string[] s_activities = ["idle", "collection", "shop", "idle", "game", "matchmaking"];

    // What each player had done last when somebody called: who is away from his machine isn't called on again and again.
    private readonly Dictionary<long, DateTime> m_visits = [];

    // When somebody was last asked for a fight.
    private readonly Dictionary<long, DateTime> m_dares = [];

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

    /// <summary>From the first player on they do this and that, and look who has time for them.</summary>
    public void GoAbout(Friendships friendships)
    {
        if (m_walking)
            return;
        m_walking = true;
        realm.Loop.After(s_walk, () => Walk(friendships));
        realm.Loop.After(s_look, () => Look(friendships));
    }

    /// <summary>
    /// Comes to somebody who stands in the menu and has done nothing for a moment, and never in his first fights: somebody new is asked to
    /// be friends, and a friend now and then for a fight.
    /// </summary>
    public void Visit(long id, Friendships friendships)
    {
        if (chat.DoingOf(id) != "idle" || realm.Store.Find(id) is not { } account || realm.FindClient(account) is not { } client
            || realm.Now - client.LastWord < s_calm || m_visits.GetValueOrDefault(id) == client.LastWord || IsDrafting(account) || realm.Accounts.Find(account).TutorialStep < (int)TutorialStep.TutoDone
            || realm.Store.Load<PlayerGodStatisticsLoadedEvent>(account).AllGodStats.Sum(static g => g.GamesCount) < FIRST_FIGHTS)
            return;
        if (!friendships.Of(id).IsWelcomed)
        {
            m_visits[id] = client.LastWord;
            friendships.Change(id, static t => t.IsWelcomed = true);
            chat.Invite(FIRST + realm.Chance.Next(Residents.COUNT / ABSENT) * ABSENT + 2, id);
        }
        else if (realm.Now - m_dares.GetValueOrDefault(id) > s_peace && realm.Chance.Next(DARING) == 0)
        {
            m_visits[id] = client.LastWord;
            m_dares[id] = realm.Now;
            Dare(account, friendships.Of(id).Friends.Where(IsOne));
        }
    }

    /// <summary>Nobody here refuses a friend.</summary>
    public void Consider(long from, long to)
    {
        if (IsOne(to))
            realm.Loop.After(TimeSpan.FromSeconds(2), () => chat.EndInvite(from, to, Reason.Accepted));
    }

    /// <summary>Answers after a while, in the other one's language; who isn't here says nothing.</summary>
    public void Hear(long from, long neighbour, string text)
    {
        if (!IsHere(ResidentOf(neighbour)) || realm.Store.Find(from) is not { } account)
            return;
        string answer = Replies.AsksWhoItIs(text) ? Replies.WhoItIs(account.Language) : Replies.SmallTalk(account.Language, realm.Chance.Next());
        realm.Loop.After(TimeSpan.FromSeconds(1 + answer.Length / 30d), () => chat.Say(neighbour, from, answer));
    }

    private static long IdOf(int resident) => FIRST + resident;

    private static int ResidentOf(long id) => (int)(id - FIRST);

    private static string DoingOf(Realm realm, int resident)
        => s_activities[(IdOf(resident) + (realm.Clock.GetUtcNow().ToUnixTimeSeconds() / (long)s_walk.TotalSeconds)) % s_activities.Length];

    /// <summary>The draft's screens count as the menu, and a card may be thought over for long.</summary>
    private bool IsDrafting(Account account) => realm.Store.Recall<DraftRun>(account).Step is DraftStep.GodChoice or DraftStep.DeckBuilding;

    /// <summary>He isn't in the middle of something.</summary>
    private static bool IsUp(string? activity) => activity is "idle" or "collection" or "shop";

    private void Dare(Account account, IEnumerable<long> friends)
    {
        int? friend = friends.Select(ResidentOf).Where(r => IsHere(r) && !IsBusy(r) && IsUp(DoingOf(realm, r))).Cast<int?>().FirstOrDefault();
        if (friend is { } resident)
            realm.Services.OfType<FriendlyService>().FirstOrDefault()?.Dare(resident, account);
    }

    /// <summary>Now and then all of them do something else.</summary>
    private void Walk(Friendships friendships)
    {
        foreach (long id in chat.Present.ToList())
        {
            foreach (long friend in friendships.Of(id).Friends.Where(IsOne).ToList())
                Introduce(friend, id);
        }
        realm.Loop.After(s_walk, () => Walk(friendships));
    }

    private void Look(Friendships friendships)
    {
        foreach (long id in chat.Present.ToList())
            Visit(id, friendships);
        realm.Loop.After(s_look, () => Look(friendships));
    }
}
