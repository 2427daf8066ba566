/*
 * Runs a real ServerHost with signed-in TestPeers and checks how friends dare each other, how a
 * dare can fail, and what a watcher gets to see. Join makes a guest and records the full name by
 * which the others address that player. Dare opens a request, Duel takes two peers through the
 * choice of decks and into the fight, and Watch and LetIn play both sides of a request to watch.
 * Tests await a message before the next command wherever the server must already have reached that
 * state.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Games.GamesSpectatorPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Chatting;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Values;
using Corvane.ZEP.ZepPublicProtocol;
using static Corvane.ZEP.Games.Events.GameEventData.Types;
using static Corvane.ZEP.Games.GamesSpectatorPublicProtocol.WatchGameAbortEvent.Types;
using Reason = Corvane.ZEP.Games.GamesCreationPublicProtocol.FriendlyGameCreationAbortedEvent.Types.Reason;

namespace LocalServer.Tests;

/// <summary>Fights that friends agree on, and who may see what of them.</summary>
public sealed class FriendlyTests : IDisposable
{
    /// <summary>
    /// Dares and the answers to them go to FRIENDS; fights, resigning and watching go to GAMES.
    /// </summary>
    private const string GAMES = "zep-games", FRIENDS = "zep-friendly-games";
    private static readonly Guid s_deck = Guid.NewGuid();

    private readonly ServerHost m_server;
    private readonly List<TestPeer> m_peers = [];
    /// <summary>
    /// The tag is given out by the server, so a name can be used only after Join has stored it
    /// here.
    /// </summary>
    private readonly Dictionary<TestPeer, NicknameWithTag> m_names = [];

    public FriendlyTests()
    {
        var box = new CardBox();
        box.AddSummon(1, cost: 1, attack: 1, life: 2, movement: 4);
        box.Records.DeckPresets.Add(s_deck, new DeckPresetData(s_deck, "First", God.Skarn, true, true) { TradingCardIds = [.. Enumerable.Repeat((TradingCardId)1, 45)] });
        // The deck holds a single printing, 1, so a card that is shown has the id 1 and a hidden
        // one 0. The mulligan runs out after 50 ms, which keeps the tests short, and
        // PlayersInOrder settles who begins.
        m_server = new(new() { Cards = box.Cards, Seed = 1, Fights = new() { MulliganTime = TimeSpan.FromMilliseconds(50), PlayersInOrder = true } });
    }

    /// <summary>
    /// Peers go before the server they are connected to. Some tests dispose a peer themselves, so
    /// its Dispose can run twice.
    /// </summary>
    public void Dispose()
    {
        m_peers.ForEach(static p => p.Dispose());
        m_server.Dispose();
    }

    [Fact]
    public async Task Friends_agree_on_a_fight_and_on_another()
    {
        var (ann, bob) = (await Join("Ann"), await Join("Bob"));
        // The second round shows that a finished fight leaves both players free to dare each other
        // again.
        for (int round = 0; round < 2; round++)
        {
            Dare(ann, bob);
            Assert.Equal(m_names[ann], bob.Await<FriendlyGameRequestEvent>().FriendNickname);
            bob.Send(new FriendlyAcceptRequestCmd { FriendNickname = m_names[ann] }, FRIENDS);
            ChooseDecks(ann, bob);
            Assert.Equal(GameType.Friendly, bob.Await<GameStartedEvent>().GameType);
            ann.Await<GameStartedEvent>();
            bob.Send(new ResignCmd(), GAMES);
            ann.Await<GameFinishedEvent>();
            bob.Await<GameFinishedEvent>();
        }
    }

    /// <summary>Or he who watches one of them would see somebody who is in the shop.</summary>
    [Fact]
    public void Residents_who_fight_have_a_rival_who_does()
    {
        // The clock is set to a fixed moment, so who is fighting doesn't depend on when the test
        // runs.
        using var server = new ServerHost(new() { Clock = new TestClock { Now = new(2026, 12, 24, 20, 0, 0, TimeSpan.Zero) } });
        Assert.All(Enumerable.Range(0, Residents.COUNT), r
            => Assert.Equal(Neighbours.IsFighting(server.Realm, r), Neighbours.IsFighting(server.Realm, Neighbours.FindRival(r))));
    }

    [Fact]
    public async Task Who_dares_each_other_fights()
    {
        var (ann, bob) = (await Join("Ann"), await Join("Bob"));
        Dare(ann, bob);
        bob.Await<FriendlyGameRequestEvent>();
        // Bob sends no acceptance: his own dare to Ann, while hers is open, counts as one.
        Dare(bob, ann);
        ChooseDecks(ann, bob);
        ann.Await<GameStartedEvent>();
    }

    [Theory]
    [InlineData("nobody", Reason.OpponentNotFount)]
    [InlineData("herself", Reason.OpponentNotFount)]
    [InlineData("wrong tag", Reason.OpponentNotFount)]
    [InlineData("gone", Reason.OpponentNotFount)]
    [InlineData("fighting", Reason.OpponentAlreadyInGame)]
    [InlineData("declines", Reason.OpponentDecline)]
    [InlineData("leaves", Reason.OpponentGone)]
    [InlineData("thinks better of it", Reason.Cancel)]
    [InlineData("leaves while choosing", Reason.OpponentGone)]
    [InlineData("fights another", Reason.OpponentAlreadyInGame)]
    public async Task Nobody_waits_in_vain(string bobs, Reason reason)
    {
        var (ann, bob) = (await Join("Ann"), await Join("Bob"));
        // "wrong tag" changes a copy, so the entry in m_names stays right. It shows that the
        // nickname alone doesn't find a player.
        var name = bobs switch
        {
            "nobody" => new() { Nickname = "Zoe", Tag = "0001" },
            "herself" => m_names[ann],
            "wrong tag" => new(m_names[bob]) { Tag = "x" },
            _ => m_names[bob],
        };
        if (bobs == "gone")
        {
            bob.Dispose();
            // Gives the server time to notice that Bob has left. He must be unknown when the dare
            // arrives; leaving after it is the case "leaves", which has another reason.
            await Task.Delay(300);
        }
        if (bobs == "fighting")
        {
            bob.Send(new CreateGameCmd { Type = GameType.VersusIa, DeckId = s_deck.ToUuid() }, GAMES);
            // Only when the fight has started is Bob sure to count as busy.
            bob.Await<GameStartedEvent>();
        }
        ann.Send(new CreateFriendlyGameCmd { FriendName = name }, FRIENDS);
        // Bob hears of the dare unless it fails at once. "fights another" shares its reason with
        // "fighting", but there he is free when Ann asks, so it has to be named apart.
        if (reason is not (Reason.OpponentNotFount or Reason.OpponentAlreadyInGame) || bobs == "fights another")
            bob.Await<FriendlyGameRequestEvent>();
        switch (bobs)
        {
            case "declines":
                bob.Send(new FriendlyDeclineRequestCmd { FriendNickname = m_names[ann] }, FRIENDS);
                break;
            case "leaves":
                bob.Dispose();
                break;
            case "thinks better of it" or "leaves while choosing":
                bob.Send(new FriendlyAcceptRequestCmd { FriendNickname = m_names[ann] }, FRIENDS);
                // Being asked for a deck proves that the acceptance has arrived, so what Bob does
                // next falls into the choice of decks.
                ann.Await<GetFriendlyDeckEvent>();
                if (bobs == "thinks better of it")
                    bob.Send(new CancelFriendlyGameCreationCmd { FriendName = m_names[ann] }, FRIENDS);
                else
                    bob.Dispose();
                break;
            case "fights another":
                // Bob has two dares open and takes Cleo's, which must end Ann's.
                var cleo = await Join("Cleo");
                Dare(cleo, bob);
                bob.Await<FriendlyGameRequestEvent>();
                bob.Send(new FriendlyAcceptRequestCmd { FriendNickname = m_names[cleo] }, FRIENDS);
                break;
        }
        var aborted = ann.Await<FriendlyGameCreationAbortedEvent>();
        // The name comes back just as Ann sent it, even if no such player exists, so her client
        // can tell which dare is over.
        Assert.Equal((name, reason), (aborted.FriendName, aborted.Reason));
        if (reason == Reason.OpponentAlreadyInGame)
            Assert.Equal("CHALLENGE_BUSY", ann.Await<ServiceMessage>().TranslationKey);

        // She can do something else at once.
        ann.Send(new CreateGameCmd { Type = GameType.VersusIa, DeckId = s_deck.ToUuid() }, GAMES);
        ann.Await<GameStartedEvent>();
    }

    [Fact]
    public async Task An_answer_that_names_nobody_is_passed_over()
    {
        var ann = await Join("Ann");
        // Both commands leave FriendNickname unset, so the server gets null for it.
        ann.Send(new FriendlyAcceptRequestCmd(), FRIENDS);
        ann.Send(new FriendlyDeclineRequestCmd(), FRIENDS);
        // A dare to herself has a known answer, and getting it shows that the connection outlived
        // the two empty commands.
        Dare(ann, ann);
        Assert.Equal(Reason.OpponentNotFount, ann.Await<FriendlyGameCreationAbortedEvent>().Reason);
    }

    [Fact]
    public async Task Answers_to_what_is_over_lead_nowhere()
    {
        var (ann, bob) = (await Join("Ann"), await Join("Bob"));
        Dare(ann, bob);
        bob.Await<FriendlyGameRequestEvent>();
        ann.Send(new CancelFriendlyGameCreationCmd { FriendName = m_names[bob] }, FRIENDS);
        Assert.Equal(Reason.Cancel, bob.Await<FriendlyGameCreationAbortedEvent>().Reason);
        // The dare is already cancelled. Accepting it and sending a deck for it are each answered
        // with OpponentGone, so Bob isn't left waiting.
        bob.Send(new FriendlyAcceptRequestCmd { FriendNickname = m_names[ann] }, FRIENDS);
        Assert.Equal(Reason.OpponentGone, bob.Await<FriendlyGameCreationAbortedEvent>().Reason);
        bob.Send(new FriendlyDeckUsedCmd { FriendNickname = m_names[ann], DeckId = s_deck.ToUuid() }, FRIENDS);
        Assert.Equal(Reason.OpponentGone, bob.Await<FriendlyGameCreationAbortedEvent>().Reason);
    }

    /// <summary>Whoever watches hears what his friend hears, but for the cards if that friend hides them, and for what the fight brings.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task A_third_one_watches_is_sent_away_and_comes_back(bool showsAll)
    {
        var (ann, bob, cleo) = (await Join("Ann"), await Join("Bob"), await Join("Cleo"));
        // Ann isn't in a fight yet, so the request is turned down without asking her.
        cleo.Send(new WatchGameRequestCmd { Nickname = m_names[ann], SecondPlayer = false }, GAMES);
        Assert.Equal(WatchAbortReason.TargetNotInMatch, cleo.Await<WatchGameAbortEvent>().Reason);
        var duel = Between(ann, bob);
        duel.Begin();

        Watch(cleo, ann, showsAll);
        var state = cleo.Await<ReconnectionStateInfoEvent>();
        Assert.NotEmpty(state.OwnHand);
        // With showsAll false the cards are still counted in the hand, but their ids are 0, and
        // the list of her own relics is empty.
        Assert.All(state.OwnHand, c => Assert.Equal(showsAll ? 1u : 0, c.TradingCardId));
        Assert.Equal(showsAll ? 5 : 0, state.OvrinPlacementEvent.MyOvrins.Count);

        // The first player ends her turn, and the other one draws.
        duel.EndTurn(ann);
        cleo.Await<StartOfTurnEvent>();
        // Cleo watches Ann and so sees Bob's draw as Ann does, without its id, even if Ann shows
        // everything. Bob sees his own card.
        Assert.Equal([0u], Drawn(cleo));
        Assert.Equal([1u], Drawn(bob));

        // Both hands, if both players like.
        cleo.Send(new WatchGameRequestCmd { Nickname = m_names[bob], SecondPlayer = true }, GAMES);
        // Bob agrees to show everything, so Ann's earlier choice decides: with showsAll false the
        // second hand is refused.
        LetIn(cleo, bob, showsAll: true);
        if (showsAll)
            Assert.All(cleo.Await<SecondPlayerInformationEvent>().OpponentHand, static c => Assert.Equal(1u, c.TradingCardId));
        else
            Assert.Equal(WatchAbortReason.BothPlayerHaveToAllowFullWatch, cleo.Await<WatchGameAbortEvent>().Reason);

        ann.Send(new KickWatcherCmd { FriendNickname = m_names[cleo], Reason = Corvane.ZEP.Games.GamesSpectatorPublicProtocol.Reason.StopWatch }, GAMES);
        Assert.Equal(m_names[ann], cleo.Await<KickedFromWatchEvent>().WatchedName);
        // Being sent away doesn't bar her: the same request works again if Ann agrees.
        Watch(cleo, ann, showsAll);
        cleo.Await<ReconnectionStateInfoEvent>();
        bob.Send(new ResignCmd(), GAMES);
        Assert.Empty(cleo.Await<GameFinishedEvent>().ResultHandlers);

        // Nothing of what the fight has brought the players is told to her.
        cleo.Send(new WatchGameRequestCmd { Nickname = m_names[ann], SecondPlayer = false }, GAMES);
        // The fight is over, so the request is refused, and that refusal marks the end of what to
        // read. Single fails if anything else reached Cleo after GameFinishedEvent.
        Assert.IsType<WatchGameAbortEvent>(cleo.ReceiveUntil<WatchGameAbortEvent>().Single());
    }

    [Fact]
    public async Task Whoever_leaves_is_no_longer_told_of()
    {
        var (ann, bob, cleo) = (await Join("Ann"), await Join("Bob"), await Join("Cleo"));
        Between(ann, bob).Begin();
        Watch(cleo, ann, showsAll: true);
        cleo.Await<ReconnectionStateInfoEvent>();
        // Cleo drops her connection without a word, and Ann must still be told that she has
        // stopped watching.
        cleo.Dispose();
        Assert.Equal(m_names[cleo], ann.Await<WatchStopedByEvent>().FriendName);

        // A player is too busy to watch, and one who says no isn't watched.
        bob.Send(new WatchGameRequestCmd { Nickname = m_names[ann], SecondPlayer = false }, GAMES);
        Assert.Equal(WatchAbortReason.YouAreBusy, bob.Await<WatchGameAbortEvent>().Reason);
        var dot = await Join("Dot");
        dot.Send(new WatchGameRequestCmd { Nickname = m_names[bob], SecondPlayer = false }, GAMES);
        // Unlike Bob's request above, which the server refuses itself, Dot's is passed on, and
        // Bob's answer decides.
        bob.Await<WatchGameRequestCmd>();
        bob.Send(new WatchGameDeclineRequestCmd { FriendNickname = m_names[dot] }, GAMES);
        Assert.Equal(WatchAbortReason.Refused, dot.Await<WatchGameAbortEvent>().Reason);
    }

    /// <summary>
    /// Takes the next batch and gives the printing of each card moved in it, not only of draws. An
    /// absent id counts as 0, like a hidden one.
    /// </summary>
    private static IEnumerable<uint> Drawn(TestPeer peer) => peer.Await<GameEventsEvent>().Events.Where(static e => e.EventType == EventType.CardMoved).Select(static e => e.Uint1 ?? 0);

    /// <summary>
    /// The peer is listed before it signs in, so Dispose reaches it even if that fails. Waiting for
    /// the session makes sure that the server knows the player before a test uses the name.
    /// </summary>
    private async Task<TestPeer> Join(string name)
    {
        var peer = new TestPeer();
        m_peers.Add(peer);
        var (guest, password) = m_server.Accounts.CreateGuest("en", name);
        m_names[peer] = new() { Nickname = name, Tag = guest.Tag };
        await peer.SignIn(m_server, guest.Login, password);
        peer.Await<Corvane.Strell.SessionCreationResult>();
        return peer;
    }

    private void Dare(TestPeer one, TestPeer other) => one.Send(new CreateFriendlyGameCmd { FriendName = m_names[other] }, FRIENDS);

    private void ChooseDecks(TestPeer one, TestPeer other) => Between(one, other).ChooseDecks();

    /// <summary>
    /// The order matters: with PlayersInOrder the first one named, who also sent the dare, has the
    /// first turn.
    /// </summary>
    private Duel Between(TestPeer one, TestPeer other) => new(one, m_names[one], other, m_names[other], s_deck);

    /// <summary>
    /// The watcher asks for the state only after the global info has come. The
    /// ReconnectionStateInfoEvent that answers is left for the caller to await.
    /// </summary>
    private void Watch(TestPeer watcher, TestPeer player, bool showsAll)
    {
        watcher.Send(new WatchGameRequestCmd { Nickname = m_names[player], SecondPlayer = false }, GAMES);
        LetIn(watcher, player, showsAll);
        watcher.Await<ReconnectionGlobalInfoEvent>();
        watcher.Send(new GetReconnectionStateInfoCmd(), GAMES);
    }

    /// <summary>
    /// The player gets the request under the same type, now with the watcher's name in it. What may
    /// be seen is sent before the acceptance, so that it is settled when the watcher comes in.
    /// </summary>
    private void LetIn(TestPeer watcher, TestPeer player, bool showsAll)
    {
        Assert.Equal(m_names[watcher], player.Await<WatchGameRequestCmd>().Nickname);
        player.Send(new ShowAllToWatcherCmd { ShowAll = showsAll }, GAMES);
        player.Send(new WatchGameAcceptRequestCmd { FriendNickname = m_names[watcher] }, GAMES);
    }
}
