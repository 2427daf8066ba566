using com.corvane.zep.data;
using Corvane.ZEP.Games.TutorialPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using LocalServer.Tests.Fights;

namespace LocalServer.Tests;

/// <summary>What a server with lessons keeps of them.</summary>
public sealed class NewcomerTests : IDisposable
{
    private readonly CardBox m_box = new();
    private readonly TestPeer m_ann = new(), m_bob = new();

    public void Dispose()
    {
        m_ann.Dispose();
        m_bob.Dispose();
    }

    [Fact]
    public async Task Only_the_first_player_of_a_machine_has_to_learn()
    {
        using var server = Open(TutorialStep.Tuto3Complete);
        await m_ann.SignIn(server);
        var ann = Account(m_ann);
        Assert.Equal(((int)TutorialStep.Tuto3Complete, 0, 2), (ann.TutorialStep, ann.TutorialBlocks.Count, ann.GodDecksUnlocked.Count));
        // The last gift is there once.
        for (int i = 0; i < 2; i++)
            m_ann.Send(new TutorialUpdateRequest { Step = (int)TutorialStep.Tuto3CompleteReward }, "zep-players");
        await m_bob.SignIn(server);
        var bob = Account(m_bob);
        Assert.Equal(((int)TutorialStep.TutoDone, 2), (bob.TutorialStep, bob.GodDecksUnlocked.Count));
        var later = Account(m_ann);
        Assert.Equal((bob.Zubels, bob.WheelTokens), (later.Zubels, later.WheelTokens));
    }

    [Fact]
    public async Task A_step_is_not_left_out()
    {
        using var server = Open(TutorialStep.Tuto1);
        await m_ann.SignIn(server);
        m_ann.Send(new TutorialUpdateRequest { Step = (int)TutorialStep.TutoDone }, "zep-players");
        m_ann.Send(new TutorialUpdateRequest { Step = (int)TutorialStep.Tuto3CompleteReward }, "zep-players");
        Assert.Equal((int)TutorialStep.Tuto1, Account(m_ann).TutorialStep);
    }

    private static PlayerAccountLoadedEvent Account(TestPeer player) => player.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single();

    private ServerHost Open(TutorialStep first) => new(new() { Cards = m_box.Cards, HasGodsToWin = true, HasLessons = true, FirstLesson = first });
}
