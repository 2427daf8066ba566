/*
 * Signs a client in to a server run by the test and follows what becomes of the account over
 * further sign-ins, lost links, resumed sessions and account messages that are told again. The
 * constructor builds the card catalogue and the server, fills the static ZepMain state and starts
 * play. The tests then run frames until a condition holds and compare ZepMain.PlayerProfile with
 * the one they kept before. That state outlives a test, so Dispose takes it back. LastingFight
 * decides whether a dropped link resumes the session or loads the account anew.
 */
using System.Collections;
using System.Collections.Concurrent;
using Corvane.Logging;
using com.corvane.zep.data;
using Corvane.ZEP.Core;
using Corvane.ZEP.Decks;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Game.Tests.Network;

namespace Game.Tests.Profiles;

/// <summary>The account by way of a server.</summary>
public sealed class AccountTests : IDisposable
{
    /// <summary>
    /// The preset deck below holds CARD twice and OTHER once, which gives the counts of 2 and 1 and
    /// the sum of 3 that the tests look for.
    /// </summary>
    private const uint CARD = 1, OTHER = 2;

    private readonly LastingFight m_fight = new();
    private readonly SessionBench m_client;

    /// <summary>
    /// xUnit makes an instance for each test, so each one starts with a server and an account of
    /// its own.
    /// </summary>
    public AccountTests()
    {
        var box = new CardBox();
        box.AddSummon(CARD, cost: 1, attack: 1, life: 2, movement: 4);
        box.AddSummon(OTHER, cost: 1, attack: 1, life: 2, movement: 4);
        var preset = Guid.NewGuid();
        box.Records.DeckPresets.Add(preset, new DeckPresetData(preset, "First", God.Skarn, true, true) { TradingCardIds = [CARD, CARD, OTHER] });
        box.Records.DeckConfiguration = new() { MaxCardPerDeck = 3, MaxCardOccurences = new(3, 3, 3, 3, 3) };

        // What an earlier test left in these statics would end the waits for the account before it
        // has come.
        ZepMain.PlayerProfile = null;
        ZepMain.Challenge.Active = false;
        m_client = new(new ServerOptions { Cards = box.Cards, MoreServices = [m_fight] });
        m_client.Stage.KeepsProfile = true;
        // Built from the same records as the server's cards, so decks made from this catalogue
        // name ids that the server knows.
        ZepMain.DeckConfiguration = new() { Data = box.Records.DeckConfiguration, Cards = new(box.Records) };
        ZepMain.CustomisationDictionary = new();
        ActionsDelaying.WhenDataLoaded.StopDelaying();
        // Comes last, as the sign-in it leads to brings messages that are read against the statics
        // set above.
        m_client.Play();
    }

    /// <summary>
    /// Read anew at each use. A reload puts another object here, so a test that wants to compare
    /// has to keep the old one in a local.
    /// </summary>
    private static PlayerProfile Player => ZepMain.PlayerProfile!;

    private static PlayerProfileSynchronizationFrame Account => ZepMain.PlayerProfileSynchroFrame!;

    [Fact]
    public void Cards_decks_and_choices_are_there_again_at_the_next_sign_in()
    {
        m_client.Until(() => ZepMain.Challenge.Active, "the last of the account");
        Assert.Equal((true, true, 500u, 200u, true), (Player.IsGuest, Player.BalanceReceived, Player.Zubels, Player.Fragments, Player.VersionManager.IsUpToDate));
        Assert.Equal((2, 1), (Player.GetCardCount((TradingCardId)CARD), Player.GetCardCount((TradingCardId)OTHER)));

        Player.OnCustomDeckAdded += PlayerPreferences.SetLastSelectedDeck;
        var catalogue = ZepMain.DeckConfiguration!.Cards!;
        var deck = Deck.Custom(catalogue, God.Skarn, "Mine", [OTHER, CARD, CARD]);
        Account.SaveDeckCmd(deck);
        Account.SaveDeckCmd(Deck.Custom(catalogue, God.Grask, "Gone", []));
        m_client.Until(() => Player.DeckProvider.GetCustomDecks().Count == 2, "the decks");
        Account.RemoveDeckCmd(Player.DeckProvider.GetCustomDecks()[1]);
        m_client.Until(() => Player.DeckProvider.GetCustomDecks().Count == 1, "the deck that is left");
        // The handler above has made the later deck, Gone, the last selected one, so the choice is
        // put back to the deck that must be found after the second sign-in.
        PlayerPreferences.SetLastSelectedDeck(deck);
        bool refused = false;
        Player.OnErrorOnSavingCustomDeck += () => refused = true;
        Account.SaveDeckCmd(Deck.Custom(catalogue, God.None, "No god's", []));
        m_client.Until(() => refused, "the refusal");

        var before = Player;
        m_client.Connection.Disconnect();
        // The first sign-in has left its own "account" here, which would end the wait below at
        // once.
        m_client.Heard.Clear();
        m_client.OpenLogin();
        m_client.Until(() => m_client.Heard.Contains("account"), "the second sign-in");
        m_client.Until(() => Player.BalanceReceived, "the balance");
        Assert.NotSame(before, Player);
        Assert.Equal(deck.Id, PlayerPreferences.LastSelectedDeckId.DeckId);
        // The order counts: a deck that came back sorted by id would fail here.
        Assert.Equal<TradingCardId>([OTHER, CARD, CARD], Player.GetDeck(PlayerPreferences.GetLastSelectedDeck(God.Skarn))!.CardGuids);
    }

    /// <summary>Half of him would be shown as poor, without cards and decks.</summary>
    [Fact]
    public void Everybody_hears_of_a_player_when_his_account_is_whole()
    {
        m_client.Until(() => ZepMain.Challenge.Active, "the last of the account");
        var known = Player;
        var heard = new List<(PlayerProfile, int, uint, bool)>();
        ZepMain.OnPlayerProfileLoaded += Hear;
        // In the second round the profile that gets replaced is itself a replacement. Each round
        // waits for one more call of Hear: more than 0, then more than 1.
        for (int i = 0; i < 2; i++)
        {
            m_client.Server.Game.DropAll();
            m_client.Until(() => heard.Count > i, "the account");
        }
        ZepMain.OnPlayerProfileLoaded -= Hear;
        Assert.DoesNotContain(known, heard.Select(static h => h.Item1));
        Assert.All(heard, static h => Assert.Equal((3, 200u, true), (h.Item2, h.Item3, h.Item4)));

        // Copies the values during the event, so the assertion sees the account as it was when
        // announced and not as it was completed later.
        void Hear() => heard.Add((Player, Player.Cards.Values.Sum(), Player.Fragments, Player.BalanceReceived));
    }

    [Fact]
    public void A_link_that_is_lost_while_the_account_waits_its_turn_is_replaced_too()
    {
        m_client.Until(() => ZepMain.Challenge.Active, "the last of the account");
        var before = Player;
        int losses = 0, accounts = 0;
        // Takes lines from threads other than the test's as well.
        var errors = new ConcurrentQueue<string>();
        LogOutput.OnLine += Listen;
        m_client.Connection.OnConnectionClosed += _ => losses++;
        // A frame of the test's own on the same connection counts the account when it arrives,
        // even while the profile has yet to be replaced.
        using var frame = new ZepMessageFrame(m_client.Connection);
        frame.WhenReceive<PlayerAccountLoadedEvent>(_ => accounts++);
        m_client.Server.Game.DropAll();
        m_client.Until(() => m_client.Stage.Done.Contains("frames"), "the new session");
        // Holds the sequencer until the second loss, so the account that comes over the new link
        // has to wait behind it. Without this the profile could be replaced before the link is
        // closed.
        GameSingleton.Instance.Sequencer.Enqueue(WaitForLoss());
        m_client.Until(() => accounts == 1, "the account");
        m_client.Connection.CloseAbruptly();
        m_client.Until(() => losses == 2, "the second loss");
        m_client.Frames(30);
        // The queue is free again after the second loss, but the account that waited in it belongs
        // to a dead link and must not be taken, even 30 frames later.
        Assert.Same(before, Player);
        Assert.NotNull(m_client.Stage.Alert);
        m_client.Until(() => Player != before && m_client.Connection.Status == Status.Connected && m_client.Stage.Alert == null, "another link");
        LogOutput.OnLine -= Listen;
        Assert.Empty(errors);

        void Listen(LogLevel level, string line)
        {
            if (level <= LogLevel.Error)
                errors.Enqueue(line);
        }

        IEnumerator WaitForLoss()
        {
            while (losses < 2)
                yield return null;
        }
    }

    [Fact]
    public void A_resumed_session_outside_a_fight_goes_on_with_the_player()
    {
        m_client.Until(() => ZepMain.Challenge.Active, "the last of the account");
        var before = Player;
        m_fight.IsRunning = true;
        m_client.Server.Game.DropAll();
        m_client.Until(() => m_client.Stage.Done.Contains("frames"), "the new session");
        // Serves as a probe: the 7 has to arrive in the very profile that was there before the
        // link was dropped.
        m_client.Server.Game.Broadcast(new PlayerZubelsEvent { Zubels = 7 });
        m_client.Until(() => Player.Zubels == 7, "the change");
        Assert.Same(before, Player);
    }

    /// <summary>Some servers do so at any time, and tell nothing else a second time. What has changed in it is newer than all the rest.</summary>
    [Theory]
    [InlineData(7)]
    [InlineData(1000)]
    public void An_account_that_is_told_again_takes_nothing_back(int zubels)
    {
        m_client.Until(() => ZepMain.Challenge.Active, "the last of the account");
        m_client.Frames(31 * 60);
        var before = Player;
        m_client.Server.Game.Broadcast(new PlayerZubelsEvent { Zubels = 7 });
        m_client.Until(() => Player.Zubels == 7, "the change");
        // Names only the account and its Zubels. The 200 Fragments and 3 cards must be carried
        // over from the old profile, while the Zubels are those of this message, be it 7 again or
        // 1000.
        m_client.Server.Game.Broadcast(new PlayerAccountLoadedEvent { AccountId = before.AccountId, Zubels = zubels });
        m_client.Until(() => Player != before, "the account again");
        Assert.Equal(((uint)zubels, 200u, 3), (Player.Zubels, Player.Fragments, Player.Cards.Values.Sum()));
    }

    public void Dispose()
    {
        ZepMain.Challenge.Active = false;
        m_client.Dispose();
        (ZepMain.PlayerProfile, ZepMain.DeckConfiguration, ZepMain.CustomisationDictionary) = (null, null, null);
    }

    /// <summary>Has the server resume the player's session.</summary>
    private sealed class LastingFight : IGameService
    {
        /// <summary>
        /// Written by the test and read by the server, which may be on another thread.
        /// </summary>
        public volatile bool IsRunning;

        public void Register(GameHandlers handlers)
        {
        }

        /// <summary>
        /// One name makes the server resume the session and the client keep its profile; an empty
        /// answer leads to a new profile after a drop.
        /// </summary>
        public IEnumerable<string> FindRunning(Client client) => IsRunning ? ["Match"] : [];
    }
}
