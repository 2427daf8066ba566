/*
 * Checks how messages from the server reach the handlers of a ZepMessageFrame, and how a
 * connection treats questions and idle players. Listen makes a frame that notes each Uuid in
 * m_heard under its name, and Say broadcasts numbered ones, so the list shows who heard what in
 * which order. Frames on one connection hear the same message, the newest first. Messages are
 * handled while the bench runs frames, hence the waits before the checks.
 */
using System.Collections;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.ZepPublicProtocol;

namespace Game.Tests.Network;

public sealed class MessageFrameTests : IDisposable
{
    private readonly SessionBench m_client = new();
    private readonly List<string> m_heard = [];

    public MessageFrameTests() => m_client.Play();

    public void Dispose() => m_client.Dispose();

    private ZepMessageFrame Listen(string name)
    {
        var frame = new ZepMessageFrame(m_client.Connection);
        frame.WhenReceive<Uuid>(message => m_heard.Add($"{name}{message.HighBits}"));
        return frame;
    }

    private void Say(params ulong[] numbers)
    {
        foreach (ulong number in numbers)
            m_client.Server.Game.Broadcast(new Uuid { HighBits = number });
    }

    [Fact]
    public void Newer_frames_hear_first_and_a_failing_handler_harms_no_other()
    {
        LoggedErrors.Expect("ZepMessageFrame at Uuid failed");
        using var old = Listen("old");
        using var failing = new ZepMessageFrame(m_client.Connection);
        // A body that just throws fits delegates with and without a result, so the cast names the
        // one that is meant.
        failing.WhenReceive<Uuid>((Action<Uuid>)(_ => throw new InvalidOperationException()));
        // On the same frame as the failing handler, which must not keep the message from this one
        // either.
        failing.WhenReceive<Uuid>(message => m_heard.Add($"new{message.HighBits}"));
        Say(1);
        m_client.Until(() => m_heard.Count == 2);
        Assert.Equal(["new1", "old1"], m_heard);
    }

    [Fact]
    public void Routines_of_messages_run_one_after_the_other()
    {
        using var frame = new ZepMessageFrame(m_client.Connection);
        frame.WhenReceiveEnqueue<Uuid>(Handle);
        Say(1, 2);
        m_client.Until(() => m_heard.Count == 4);
        Assert.Equal(["begin1", "end1", "begin2", "end2"], m_heard);

        IEnumerator Handle(Uuid message)
        {
            m_heard.Add($"begin{message.HighBits}");
            // Without a queue the second message would begin during this pause, and "begin2" would
            // come before "end1".
            yield return Waitable.Seconds(0.2f);
            m_heard.Add($"end{message.HighBits}");
        }
    }

    [Fact]
    public void A_frame_can_hold_messages_back_until_its_user_is_ready()
    {
        using var other = Listen("other");
        var frame = Listen("");
        // Stashing twice equals stashing once, and the second UnstashAll below finds nothing left
        // to deliver.
        frame.Stash();
        frame.Stash();
        m_client.Server.Game.Broadcast(new ServiceId()); // which nobody handles
        Say(1, 2);
        m_client.Until(() => m_heard.Count == 2);
        // Delivers within the call: no frame passes before the list is checked.
        frame.UnstashAll();
        frame.UnstashAll();
        Assert.Equal(["other1", "other2", "1", "2"], m_heard);

        frame.Stash();
        Say(4);
        m_client.Until(() => m_heard.Count == 5);
        // Message 4 is still held back here and is dropped with the frame, so the last two entries
        // are the other frame's.
        frame.Dispose();
        frame.Dispose();
        Say(5);
        m_client.Until(() => m_heard.Count == 6);
        Assert.Equal(["other4", "other5"], m_heard[^2..]);
    }

    [Fact]
    public void A_question_gets_its_answer_or_an_end()
    {
        LoggedErrors.Expect("request timeout");
        var answered = m_client.Connection.Ask<UpdateClientPrefsEvent>(new UpdateClientPrefsCmd(), ZepServerConnection.PLAYER_SERVICE_ID,
            answer => m_heard.Add($"answer {answer.Success}"));
        // Sends nothing, so no answer comes, and the wait runs its full 15 seconds before it calls
        // its second argument.
        var never = m_client.Connection.ExecuteWhenReceive<FatalError>(_ => m_heard.Add("?"));
        var host = new SceneObject("host").Add<Corvane.ZEP.Core.Sequencer>();
        var waiting = host.Run(answered.Wait(15));
        m_client.Until(() => !waiting.Running);
        Assert.Equal(["answer True"], m_heard);

        double start = Clock.Real;
        waiting = host.Run(never.Wait(15, () => m_heard.Add("no answer")));
        while (waiting.Running)
            m_client.Frames();
        Assert.Equal("no answer", m_heard[^1]);
        Assert.InRange(Clock.Real - start, 15, 15.1);
    }

    [Fact]
    public void Who_does_nothing_for_long_is_disconnected_where_that_is_wanted()
    {
        Act(1300 * 2);
        Assert.Null(m_client.Stage.Alert);
        m_client.Connection.TestInactivity = true;
        // Setting KeepAlive starts the count anew. Twice 1190 seconds pass without an alert, then
        // 11 more make 1201 and bring it, so the limit lies between.
        m_client.Connection.KeepAlive = true;
        Act(1190 * 2);
        Assert.Null(m_client.Stage.Alert);
        m_client.Connection.KeepAlive = true;
        Act(1190 * 2);
        Assert.Null(m_client.Stage.Alert);
        Act(11 * 2);
        Assert.Equal("INACTIVITY_DISCONNECTION", m_client.Stage.Alert!.Description);
        Assert.Contains("chat off", m_client.Stage.Done);

        void Act(int halfSeconds)
        {
            for (int i = 0; i < halfSeconds; i++)
            {
                m_client.Frames(1, 0.5);
                m_client.Connection.CheckInactivity();
            }
        }
    }
}
