/*
 * Checks how lessons shape a new account: the step it begins at, the gifts, the quests it is
 * given, and whether a later guest on the same machine may skip them. A test opens its own server
 * through Open, with the first lesson it needs, and signs guests in through SignInAtHome, which
 * marks them as players at the server's own window. Account and LoadAccount then show what the
 * server has kept. One test stands apart and only asks Replies about a line of chat.
 */
using com.corvane.zep.data;
using Corvane.Strell;
using Corvane.ZEP.Games.TutorialPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Quests.QuestsPublicProtocol;

namespace LocalServer.Tests;

/// <summary>What a server with lessons keeps of them.</summary>
public sealed class NewcomerTests : IDisposable
{
    private readonly CardBox m_box = new();
    /// <summary>
    /// Made for every test, used or not. A test's server is closed when its method ends, so these
    /// two are disposed after it.
    /// </summary>
    private readonly TestPeer m_ann = new(), m_bob = new();

    public void Dispose()
    {
        m_ann.Dispose();
        m_bob.Dispose();
    }

    [Fact]
    public async Task Only_who_has_learned_on_this_machine_goes_without_lessons_later()
    {
        using var server = Open(TutorialStep.Tuto3Complete);
        await SignInAtHome(m_ann, server);
        var ann = Account(m_ann);
        Assert.Equal(((int)TutorialStep.Tuto3Complete, 2), (ann.TutorialStep, ann.GodDecksUnlocked.Count));
        // The one block left is ValidateGuest.
        Assert.Equal((int)TutorialBlock.ValidateGuest, Assert.Single(ann.TutorialBlocks)); // asked for later
        // Telling of the last gift brings no more.
        for (int i = 0; i < 2; i++)
            m_ann.Send(new TutorialUpdateRequest { Step = (int)TutorialStep.Tuto3CompleteReward }, "zep-players");
        // Ann has finished the lessons at this window, so Bob, a new guest there, begins at
        // TutoDone. He starts with what the gifts would have brought, which makes him the measure
        // for Ann: equal Zubels and WheelTokens show that her second message paid nothing.
        await SignInAtHome(m_bob, server);
        var bob = Account(m_bob);
        Assert.Equal(((int)TutorialStep.TutoDone, 2), (bob.TutorialStep, bob.GodDecksUnlocked.Count));
        var later = Account(m_ann);
        Assert.Equal((bob.Zubels, bob.WheelTokens), (later.Zubels, later.WheelTokens));

        using var friend = new TestPeer();
        // Signs in without the home key, and so has to begin with the lessons although Ann is done
        // with them.
        await friend.SignIn(server);
        Assert.Equal((int)TutorialStep.Tuto3Complete, Account(friend).TutorialStep);
    }

    /// <summary>Whoever has made an account comes back by it, so the next guest is somebody else.</summary>
    [Fact]
    public async Task The_next_guest_begins_with_the_first_lesson_when_the_one_before_has_an_account()
    {
        using var server = Open(TutorialStep.Tuto1);
        await SignInAtHome(m_ann, server);
        var ann = server.Accounts.FindAtHome().Single();
        // Ann is marked as done before she gets her own login. Otherwise Bob would begin with the
        // first lesson merely because nobody had finished, and the test would show nothing.
        server.Accounts.Save(ann, new PlayerAccountLoadedEvent(Account(m_ann)) { TutorialStep = (int)TutorialStep.TutoDone });
        server.Accounts.Upgrade(ann, "ann@lantern.example", "moth", "Ann", "en");
        await SignInAtHome(m_bob, server);
        Assert.Equal((int)TutorialStep.Tuto1, Account(m_bob).TutorialStep);
    }

    [Fact]
    public async Task A_step_is_not_left_out()
    {
        using var server = Open(TutorialStep.Tuto1);
        await SignInAtHome(m_ann, server);
        // From Tuto1 neither the end nor the last gift is the next step, so both messages leave
        // the account where it was.
        m_ann.Send(new TutorialUpdateRequest { Step = (int)TutorialStep.TutoDone }, "zep-players");
        m_ann.Send(new TutorialUpdateRequest { Step = (int)TutorialStep.Tuto3CompleteReward }, "zep-players");
        Assert.Equal((int)TutorialStep.Tuto1, Account(m_ann).TutorialStep);
    }

    [Fact]
    public async Task Quests_for_later_wait_until_the_lessons_are_over()
    {
        // Two quests of every type go into the box before the server opens: one for all, one that
        // waits for the end of the lessons.
        foreach (var type in Enum.GetValues<QuestType>())
        {
            foreach (bool waits in new[] { false, true })
                m_box.Records.Quests.Add(Number(type, waits), new() { Id = Number(type, waits), Type = type, DontGiveBeforeTutoDone = waits });
        }
        using var server = Open(TutorialStep.Tuto3Complete);
        await SignInAtHome(m_ann, server);
        Assert.Equal(Enum.GetValues<QuestType>().Select(static t => Number(t, waits: false)), Quests(m_ann));
        m_ann.Send(new TutorialUpdateRequest { Step = (int)TutorialStep.Tuto3CompleteReward }, "zep-players");
        // Reading the account makes sure that Ann's last step has been booked before Bob signs in.
        Account(m_ann);
        await SignInAtHome(m_bob, server);
        // Bob begins after the lessons and gets both kinds. The keys were added in rising order,
        // which is the order Quests returns.
        Assert.Equal(m_box.Records.Quests.Keys.Select(static q => q.Value), Quests(m_bob));

        // Gives odd numbers to quests for all and even ones to those that wait: type 0 has 1 and
        // 2, type 1 has 3 and 4. No two collide, and none is 0.
        static uint Number(QuestType type, bool waits) => (uint)type * 2 + (waits ? 2u : 1);
        static IEnumerable<uint> Quests(TestPeer player) => player.LoadAccount().OfType<UpdatePlayerQuestEvent>().Single().QuestInfos.Select(static q => q.QuestId).Order();
    }

    /// <summary>
    /// Whole words count, in several languages: "both" in the last line holds the letters of "bot"
    /// but asks nothing.
    /// </summary>
    [Theory]
    [InlineData("are you a bot?", true)]
    [InlineData("T'es un robot ou une vraie personne ?", true)]
    [InlineData("Ты бот?", true)]
    [InlineData("¿Eres humano?", true)]
    [InlineData("Você é um robô?", true)]
    [InlineData("J'ai gagné, both of us did", false)]
    public void Who_asks_a_neighbour_whether_he_is_a_machine_gets_an_honest_answer(string question, bool isAsked)
        => Assert.Equal(isAsked, Replies.AsksWhoItIs(question));

    /// <summary>In the window that has started the server.</summary>
    private static async Task SignInAtHome(TestPeer player, ServerHost server)
    {
        // Every call makes a new guest, so two calls are two accounts. The home key takes the
        // place of the guest's password.
        await player.SignIn(server, server.Accounts.CreateGuest("en", null).Account.Login, server.HomeKey);
        Assert.True(player.Await<SessionCreationResult>().Success);
    }

    private static PlayerAccountLoadedEvent Account(TestPeer player) => player.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single();

    private ServerHost Open(TutorialStep first) => new(new() { Cards = m_box.Cards, HasGodsToWin = true, HasLessons = true, FirstLesson = first });
}
