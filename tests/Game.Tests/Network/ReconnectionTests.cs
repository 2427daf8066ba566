/*
 * Checks that a client which loses its link gets a working session back, or that the player learns
 * why not. The bench runs a server and a client together; a test breaks the link with DropAll or
 * CloseAbruptly, or bends the server through Misbehaviour, then runs frames until the stage shows
 * the outcome. The stage records alerts in Alerts, with the open one in Alert, and the steps taken
 * in Done. Counter is the server's game service: it says what is still running and answers
 * numbered commands, which lets the long test trace lost and doubled messages.
 */
using System.Collections.Concurrent;
using System.Diagnostics;
using Corvane.Strell;
using Corvane.Strell.Auth;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.ZepPublicProtocol;

namespace Game.Tests.Network;

public sealed class ReconnectionTests : IDisposable
{
    private readonly Counter m_counter = new();
    private readonly SessionBench m_client;
    private readonly TestStage m_stage;

    public ReconnectionTests()
    {
        // The counter goes to the server at its creation, but a test can still set Running later,
        // since FindRunning reads it at each call.
        m_client = new(m_counter);
        m_stage = m_client.Stage;
        m_client.Play();
    }

    /// <summary>
    /// The link can be Connected while the alert about its loss still stands, so both are asked.
    /// </summary>
    private bool IsPlaying => m_client.Connection.Status == Status.Connected && m_stage.Alert == null;

    [Fact]
    public void A_lost_link_is_replaced_and_the_account_loaded_again()
    {
        var account = m_stage.Account;
        m_client.Server.Game.DropAll();
        // The loss is noticed some frames later. Without this wait IsPlaying would still be true
        // from the old link, and the next wait would end at once.
        m_client.Until(() => m_stage.Alert != null);
        Assert.Equal(("RETRING_TO_CONNECT (1)", "GAME_DISCONNECT"), (m_stage.Alert!.Description, m_stage.Alert.Buttons));
        m_client.Until(() => IsPlaying);
        Assert.NotSame(account, m_stage.Account);
        Assert.Equal(["frames"], m_stage.Done);
        // One alert serves the whole loss; the number of the try changes in its text.
        Assert.Single(m_stage.Alerts);
    }

    /// <summary>The answer to a purchase may have gone with the link.</summary>
    [Fact]
    public void A_session_that_is_resumed_in_the_menus_gets_its_account_again()
    {
        // With something running on the server, the session is resumed rather than begun afresh.
        m_counter.Running = "Menu";
        var account = m_stage.Account;
        m_client.Server.Game.DropAll();
        m_client.Until(() => m_stage.Alert != null);
        m_client.Until(() => IsPlaying);
        Assert.NotSame(account, m_stage.Account);
    }

    [Fact]
    public void A_session_that_is_resumed_without_its_account_goes_on_with_the_one_that_is_known()
    {
        m_counter.Running = "Menu";
        // Stranger gives the messages to send in place of one. The empty list withholds the
        // account, and the others pass unchanged.
        m_client.Server.Misbehaviour.Stranger = static message => message is PlayerAccountLoadedEvent ? [] : [new(message)];
        m_client.Server.Game.DropAll();
        m_client.Until(() => m_stage.Alert != null);
        m_client.Until(() => IsPlaying);
        // Leaves time for a late failure over the missing account to show.
        m_client.Frames(31 * 60);
        Assert.True(IsPlaying);
    }

    [Fact]
    public void A_server_that_is_away_is_tried_again_every_three_seconds()
    {
        m_client.Server.Game.Close();
        m_client.Server.Game.DropAll();
        m_client.Until(() => m_stage.Alert?.Description == "RETRING_TO_CONNECT (2)");
        double second = Clock.Now;
        m_client.Until(() => m_stage.Alert?.Description == "RETRING_TO_CONNECT (3)");
        // Three seconds between two tries, and up to one more for the try itself and the frames
        // around it.
        Assert.InRange(Clock.Now - second, 3, 4);
        m_client.Server.Game.Reopen();
        m_client.Until(() => IsPlaying);
        Assert.Single(m_stage.Alerts);
    }

    /// <summary>Whatever becomes of a try, the next one comes, or the player is told.</summary>
    [Theory]
    [InlineData(SignInStep.Accepted)]
    [InlineData(SignInStep.SchemesOffered)]
    [InlineData(SignInStep.CredentialsReceived)]
    [InlineData(SignInStep.SessionCreated)]
    public void A_link_that_is_lost_again_during_a_try_is_replaced_too(SignInStep step)
    {
        // Stays set, so the tries break at the same step until it is cleared. The text with (3)
        // shows that the client went on after two of them.
        m_client.Server.Misbehaviour.HangsUpAt = step;
        m_client.Server.Game.DropAll();
        m_client.Until(() => m_stage.Alert?.Description == "RETRING_TO_CONNECT (3)");
        m_client.Server.Misbehaviour.HangsUpAt = null;
        m_client.Until(() => IsPlaying);
    }

    [Fact]
    public void A_link_that_has_gone_silent_is_replaced()
    {
        m_client.Until(() => m_client.Connection.GetLastPingDuration() != null); // this server answers pings
        // The link stays open but nothing arrives any more, so the client can't learn of it from a
        // closing and has to notice the silence.
        m_client.Server.Misbehaviour.Delay = TimeSpan.FromHours(10);
        m_client.Frames(16, seconds: 1);
        m_client.Until(() => m_stage.Alert != null);
        // A try that nobody answers is given up as well.
        m_client.Until(() => m_client.Connection.Status == Status.Connected);
        m_client.Frames(31 * 60);
        m_client.Until(() => m_stage.Alert?.Description == "RETRING_TO_CONNECT (2)");
        m_client.Server.Misbehaviour.Delay = default;
        m_client.Until(() => IsPlaying);
    }

    /// <summary>Some servers refuse him before they send him away.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Another_session_of_the_player_is_asked_about_once_at_once_and_then_every_three_seconds(bool isRefused)
    {
        int links = 0;
        m_client.Connection.OnConnectionOpened += () => links++;
        if (isRefused)
        {
            // In place of the session's result the client gets the refusal and then the reason for
            // being sent away, in that order. Other messages pass.
            m_client.Server.Misbehaviour.Stranger = static message => message is not SessionCreationResult ? [new(message)]
                : [new(new SessionCreationResult { Error = AuthenticationError.DuplicateUser }), new(new Disconnection { Reason = DisconnectionReason.ConnectionWithThisUserAlreadyExists })];
        }
        else
        {
            m_client.Server.Misbehaviour.SendsAway = DisconnectionReason.ConnectionWithThisUserAlreadyExists;
        }
        m_client.Server.Game.DropAll();
        // The second link follows the first at once. From there to the fourth lie two pauses of
        // three seconds, hence 6, with 2 to spare.
        m_client.Until(() => links == 2);
        double second = Clock.Now;
        m_client.Until(() => links == 4);
        Assert.InRange(Clock.Now - second, 6, 8);
        (m_client.Server.Misbehaviour.SendsAway, m_client.Server.Misbehaviour.Stranger) = (null, null);
        m_client.Until(() => IsPlaying);
    }

    [Fact]
    public void The_player_can_give_up_and_sign_in_again()
    {
        m_client.Server.Game.Close();
        m_client.Server.Game.DropAll();
        m_client.Until(() => m_stage.Alert != null);
        m_stage.Alert!.Press("GAME_DISCONNECT");
        // Enough frames for a further try to show, had giving up not ended them.
        m_client.Frames(500);
        Assert.Equal(["login"], m_stage.Done);
        Assert.Equal((false, Status.Disconnected), (m_stage.AutoLogin, m_client.Connection.Status));
        Assert.Null(m_stage.Alert);

        m_client.Server.Game.Reopen();
        // Forgets the account of the first sign-in, which would satisfy the wait below at once.
        m_client.Heard.Clear();
        m_client.OpenLogin();
        m_client.Until(() => m_client.Heard.Contains("account"));
    }

    [Fact]
    public void Who_is_sent_away_during_a_try_learns_why_and_later_losses_are_mended_again()
    {
        m_client.Server.Misbehaviour.SendsAway = DisconnectionReason.ClosedByServer;
        m_client.Server.Game.DropAll();
        m_client.Until(() => m_stage.Alert?.Description == "SERVER_DISCONNECT");
        // Alerts also keeps those that were closed, so the open ones are counted: the one about
        // the tries must be gone.
        Assert.Equal(1, m_stage.Alerts.Count(a => a.IsOpen));
        m_stage.Alert!.Press("OK");
        Assert.Equal("login", m_stage.Done[^1]);

        m_client.Server.Misbehaviour.SendsAway = null;
        // A new sign-in by hand. The loss after it shows that being sent away has not turned
        // reconnection off for good.
        m_client.Play();
        m_client.Server.Game.DropAll();
        m_client.Until(() => m_stage.Alert != null);
        m_client.Until(() => IsPlaying);
    }

    [Fact]
    public void A_refusal_during_a_try_is_told()
    {
        m_client.Server.Misbehaviour.Refuses = AuthenticationError.AccountBanned;
        // The link breaks right after the refusal. That loss must not start another try and cover
        // the reason, which the 400 frames below would reveal.
        m_client.Server.Misbehaviour.HangsUpOnRefusal = true;
        m_client.Server.Game.DropAll();
        m_client.Until(() => m_stage.Alert?.Description == "ACCOUNT_BANNED");
        m_client.Frames(400);
        Assert.Equal("ACCOUNT_BANNED", m_stage.Alert!.Description);
    }

    /// <summary>
    /// A soft strategy resumes a running match directly, and with nothing running "frames" comes
    /// first. ReturnToLogin leads to the login alone.
    /// </summary>
    [Theory]
    [InlineData(DisconnectionStrategy.SoftReconnection, "Match", new[] { "resumed True" })]
    [InlineData(DisconnectionStrategy.SoftReconnection, null, new[] { "frames", "resumed " })]
    [InlineData(DisconnectionStrategy.ReturnToLogin, null, new[] { "login" })]
    public void A_fight_decides_what_follows_a_loss(DisconnectionStrategy strategy, string? running, string[] done)
    {
        m_counter.Running = running;
        m_stage.Strategy = strategy;
        m_client.Server.Game.DropAll();
        m_client.Until(() => m_stage.Done.Count == done.Length && m_stage.Alert == null);
        Assert.Equal(done, m_stage.Done);
    }

    [Fact]
    public void The_server_can_speak_to_the_player_at_any_time()
    {
        LoggedErrors.Expect("out of cards");
        const ServiceMessage.Types.MessageType ALERT = ServiceMessage.Types.MessageType.Alert;
        m_client.Server.Game.Broadcast(new ServiceMessage { TranslationKey = "SOON", TranslationArgs = { "5" }, MessageType = ALERT });
        // English is taken before French, and French when it is alone. A text also wins over a
        // key, as with NEWER, while a bare key is translated with its arguments. The empty message
        // leaves no note, so five messages give four.
        m_client.Server.Game.Broadcast(new ServiceMessage { TextFr = "Bonjour", TextEn = "Hello" });
        m_client.Server.Game.Broadcast(new ServiceMessage { TextFr = "Oui" });
        m_client.Server.Game.Broadcast(new ServiceMessage { TranslationKey = "NEWER", TextEn = "News" });
        m_client.Server.Game.Broadcast(new ServiceMessage());
        // Comes last because it ends the connection, and what follows it might not be heard.
        m_client.Server.Game.Broadcast(new FatalError { Id = "out of cards" });
        m_client.Until(() => m_stage.Alert != null);
        Assert.Equal(["Alert SOON: SOON(5)", "0 : Hello", "0 : Oui", "0 NEWER: News"], m_stage.Notes);
        Assert.Equal(("SERVER_DISCONNECT", "OK GAME_QUIT"), (m_stage.Alert!.Description, m_stage.Alert.Buttons));
        Assert.Equal(Status.Disconnected, m_client.Connection.Status);
        m_client.Play();
    }

    [Fact]
    public void Many_losses_in_a_short_time_are_noticed()
    {
        for (int i = 0; i < 4; i++)
        {
            // Still false after three losses and true after the fourth. The quiet frames after the
            // loop let them be forgotten.
            Assert.False(m_client.Connection.CheckConnectionInstability());
            m_client.Connection.CloseAbruptly();
            m_client.Until(() => m_stage.Alert != null);
            m_client.Until(() => IsPlaying);
        }
        Assert.True(m_client.Connection.CheckConnectionInstability());
        m_client.Frames(120 * 60);
        Assert.False(m_client.Connection.CheckConnectionInstability());
    }

    [Fact]
    public void Ten_thousand_messages_at_once_are_handled_one_a_frame()
    {
        const ulong COUNT = 10_000;
        ulong received = 0;
        using var frame = new ZepMessageFrame(m_client.Connection);
        // Compares with the count before it goes up, so the numbers must come in order from 0
        // without a gap.
        frame.WhenReceive<Uuid>(message => Assert.Equal(received++, message.HighBits));
        for (ulong i = 0; i < COUNT; i++)
            m_client.Server.Game.Broadcast(new Uuid { HighBits = i });
        m_client.Until(() => received > 0);
        while (received < COUNT)
        {
            ulong before = received;
            m_client.Frames();
            // None is allowed as well, since the next message may still be on its way.
            Assert.InRange(received - before, 0ul, 1ul);
        }
    }

    /// <summary>A busy player whose network fails again and again, at any moment of a session or of a sign-in.</summary>
    [Fact]
    public void A_hundred_drops_leave_a_working_session_and_nothing_behind()
    {
        m_client.Clock.RunsAhead = true;
        // The fixed seed makes the same choices in each run.
        var chance = new Random(6);
        uint sent = 0;
        HashSet<uint> answered = [];
        ZepMessageFrame? frame = null;
        (int Threads, int Handles, long Memory) before = default;
        for (int drop = -5; drop < 100; drop++)
        {
            // What the runtime itself needs is there after the first ones.
            if (drop == 0)
                before = Use();
            // The link breaks from the server's side or from the client's.
            if (chance.Next(2) == 0)
                m_client.Server.Game.DropAll();
            else
                m_client.Connection.CloseAbruptly();
            // Every other time the next drop comes before the session is back.
            for (int i = chance.Next(100); i > 0; i--)
                Play();
            if (chance.Next(2) == 0)
                WaitForAnswer($"the session after drop {drop}");
        }
        WaitForAnswer("the last session");
        frame?.Dispose();

        uint[] received = [.. m_counter.Received]; // more may still come in
        // No command may be handled twice, even if the link broke while it was under way.
        Assert.Equal(received.Distinct(), received);
        // An answer needs a command that arrived. The reverse need not hold, as answers get lost
        // with a link.
        Assert.Subset(m_counter.Received.ToHashSet(), answered);
        // Guards against a run in which hardly anything got through and the other checks prove
        // little.
        Assert.InRange(answered.Count, 500, int.MaxValue);
        // Threads end some time after their link, so this is waited for rather than checked once.
        m_client.Until(() => Use().Threads <= before.Threads + 3);
        var after = Use();
        // The runtime opens some libraries of its own when a link first breaks in a certain way.
        Assert.InRange(after.Handles, 0, before.Handles + 25);
        Assert.InRange(after.Memory, 0, before.Memory + 1_000_000);

        void WaitForAnswer(string what)
        {
            // An answer to an older command would not prove that the present session works. With
            // 40 sent, it takes an answer to 41 or later.
            uint last = sent;
            m_client.Until(() =>
            {
                // Keeps asking while it waits, as a command lost with its link is not sent again
                // here.
                Play();
                return answered.Any(a => a > last);
            }, what);
        }

        void Play()
        {
            if (frame == null)
            {
                // Made once and kept through all the drops, so it also shows that handlers outlive
                // a lost link.
                frame = new(m_client.Connection);
                // Add returns false for a number already there, so a second answer to the same
                // command fails.
                frame.WhenReceive<SelectCardBackEvent>(answer => Assert.True(answered.Add(answer.SelectedCardBack!.Value)));
            }
            // Numbers are used up only while connected. One lost on the way leaves a gap, which
            // the checks allow.
            if (m_client.Connection.Status == Status.Connected)
                m_client.Connection.Write(new CheatingDrawCardCmd { TradingCardId = ++sent }, ZepServerConnection.GAME_SERVICE_ID);
            m_client.Frames();
        }

        static (int Threads, int Handles, long Memory) Use()
        {
            using var process = Process.GetCurrentProcess();
            // Counts open file descriptors where /proc exists, and the handles of the process
            // elsewhere.
            int handles = Directory.Exists("/proc/self/fd") ? Directory.GetFiles("/proc/self/fd").Length : process.HandleCount;
            // The first collection finds objects with finalizers, and the second frees them once
            // those have run. Free gaps in the heap are subtracted below, so that what is left is
            // memory in use.
            GC.Collect();
            GC.WaitForPendingFinalizers();
            GC.Collect();
            var memory = GC.GetGCMemoryInfo(GCKind.FullBlocking);
            return (process.Threads.Count, handles, memory.HeapSizeBytes - memory.FragmentedBytes);
        }
    }

    public void Dispose() => m_client.Dispose();

    /// <summary>Answers numbered commands and keeps their numbers.</summary>
    private sealed class Counter : IGameService
    {
        /// <summary>
        /// Concurrent because commands may still come in while the test reads it.
        /// </summary>
        public ConcurrentQueue<uint> Received { get; } = [];

        public string? Running { get; set; }

        /// <summary>
        /// The number is kept before the answer goes out, so an answered number is already in
        /// Received when the test compares the two.
        /// </summary>
        public void Register(GameHandlers handlers) => handlers.On<CheatingDrawCardCmd>((client, command) =>
        {
            Received.Enqueue(command.TradingCardId);
            client.Send(new SelectCardBackEvent { SelectedCardBack = command.TradingCardId });
        });

        public IEnumerable<string> FindRunning(Client client) => Running == null ? [] : [Running];
    }
}
