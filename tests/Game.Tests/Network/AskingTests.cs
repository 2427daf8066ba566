/*
 * Checks what becomes of a question that a sequencer puts to the server: its callback hears one
 * answer, hears null when time runs out, or hears nothing if the asker goes first. The constructor
 * starts a session and a screen with a Sequencer; Ask runs a question there as a routine, Answer
 * has the server broadcast a Uuid, and the callback writes to m_heard. Nothing arrives until Until
 * or Frames moves the client on, so the tests let frames pass before they look at the list.
 */
using Corvane.ZEP.Core;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Game.Tests.Network;

/// <summary>Who asks the server gets an answer, or hears that none comes, unless he has gone.</summary>
public sealed class AskingTests : IDisposable
{
    private readonly SessionBench m_client = new();
    private readonly List<string> m_heard = [];
    private readonly SceneObject m_screen;

    public AskingTests()
    {
        m_client.Play();
        m_screen = new("screen");
        m_screen.Add<Sequencer>();
    }

    public void Dispose() => m_client.Dispose();

    /// <summary>Nobody but the test gives such an answer.</summary>
    private Routine Ask(string name = "") => m_screen.Get<Sequencer>()!.AskServer<Uuid>(new UpdateClientPrefsCmd(), ZepServerConnection.PLAYER_SERVICE_ID,
        answer => m_heard.Add(name + (answer == null ? "none" : $"{answer.HighBits}")));

    private void Answer(ulong number) => m_client.Server.Game.Broadcast(new Uuid { HighBits = number });

    [Fact]
    public void One_answer_is_heard_and_of_two_questions_the_one_that_counts()
    {
        // Stopping the routine withdraws the question, so answer 1 goes to the second one, and
        // answer 2 finds nobody asking.
        Ask("first ").Stop();
        var asking = Ask("second ");
        Answer(1);
        Answer(2);
        m_client.Until(() => !asking.Running, "the answer");
        // Gives a surplus answer time to show up before the list is checked.
        m_client.Frames(10);
        Assert.Equal(["second 1"], m_heard);
    }

    /// <summary>A state that is left still lives while its screens close.</summary>
    [Theory]
    [InlineData("closed before")]
    [InlineData("closed after")]
    [InlineData("left")]
    public void Who_goes_in_the_frame_of_the_answer_is_not_told(string how)
    {
        bool hasCome = false;
        var older = new ZepMessageFrame(m_client.Connection); // hears after whoever asks now
        if (how != "closed before")
            older.WhenReceive<Uuid>(Go);
        var asking = Ask();
        // Newer frames hear first, so a frame made after the question runs Go before the asker
        // hears the answer.
        if (how == "closed before")
            new ZepMessageFrame(m_client.Connection).WhenReceive<Uuid>(Go);
        Answer(1);
        m_client.Until(() => hasCome && !asking.Running, "the answer");
        m_client.Frames(10);
        Assert.Empty(m_heard);

        void Go(Uuid answer)
        {
            hasCome = true;
            if (how != "left")
            {
                m_screen.Destroy();
                return;
            }
            var screen = m_screen.Get<Sequencer>()!;
            screen.AtEnd(static () => Wait());
            screen.Run(m_screen.Get<Endings>()!.RunAll());
        }

        static System.Collections.IEnumerator Wait()
        {
            yield return Waitable.Seconds(1);
        }
    }

    [Fact]
    public void Time_without_a_link_does_not_count()
    {
        LoggedErrors.Expect("request timeout");
        var asking = Ask();
        // The question spends 15 seconds with a link here and 15 after the loss. It must then last
        // another 3 to 7, so the 30 without a link were not counted.
        m_client.Frames(15, seconds: 1);
        LoseLink();
        m_client.Until(() => !m_client.Connection.IsReconnecting, "another link");
        m_client.Frames(15, seconds: 1);
        Assert.True(asking.Running);
        double begin = Clock.Real;
        m_client.Until(() => !asking.Running, "the end");
        Assert.Equal(["none"], m_heard);
        Assert.InRange(Clock.Real - begin, 3, 7);
    }

    [Fact]
    public void What_is_asked_without_a_link_goes_out_with_the_next()
    {
        LoseLink();
        // Stays null on a null answer too, so a timeout can't end the wait below.
        bool? isSaved = null;
        m_screen.Get<Sequencer>()!.AskServer<UpdateClientPrefsEvent>(new UpdateClientPrefsCmd(), ZepServerConnection.PLAYER_SERVICE_ID, answer => isSaved = answer?.Success);
        m_client.Until(() => isSaved != null, "the answer");
        Assert.True(isSaved);
    }

    /// <summary>For longer than anybody waits for an answer.</summary>
    private void LoseLink()
    {
        // Closed before the links are dropped, or the client could be back at once.
        m_client.Server.Game.Close();
        m_client.Server.Game.DropAll();
        m_client.Until(() => m_client.Connection.IsReconnecting, "the loss");
        m_client.Frames(30, seconds: 1);
        m_client.Server.Game.Reopen();
    }
}
