/*
 * Takes a draft from its entrance through the choice of a god, the deck and the fights to the
 * reward, and checks the state that the client gets at each step. Enter signs in and stores a
 * prepared DraftRun, so that a test can begin at any step; Ask and Buy then send commands as a
 * client would. What no client command can do is done by OnServer on the server's own loop, and it
 * needs exactly one client online, so Enter comes before it.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesDraftPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.LocalServer.Services;
using Google.Protobuf;
using LocalServer.Tests.Fights;
using static Corvane.ZEP.Games.GamesCreationPublicProtocol.GameCreationStatusEvent.Types;
using static Corvane.ZEP.Games.GamesDraftPublicProtocol.DraftPurchasedEvent.Types;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace LocalServer.Tests;

/// <summary>The draft as clients hear of it, also those who ask for what isn't theirs.</summary>
public sealed class DraftTests : IDisposable
{
    /// <summary>
    /// The one booster id that a run of five wins and three defeats has to pay.
    /// </summary>
    private const uint GOLDEN = 3;

    private readonly ServerHost m_server = new(new() { Cards = FightCards.ReadBeside(ShippedCardsTests.ContentFolder()), Seed = 1 });
    private readonly TestPeer m_client = new();

    public void Dispose()
    {
        m_client.Dispose();
        m_server.Dispose();
    }

    [Fact]
    public async Task The_first_entrance_is_free_and_none_is_paid_twice()
    {
        await Enter(new());
        Assert.Equal(DraftStep.IntroductionVideo, Ask(new GetDraftStateCmd()).Step);
        // The two calls run from left to right: the first marks the video as seen, the second
        // reads the price. That price is 100 even though the first purchase below takes nothing
        // from the 500 coins.
        Assert.Equal((DraftStep.EntrancePurchase, 100u), (Ask(new MarkDraftVideoSeenCmd()).Step, Ask(new GetDraftStateCmd()).EntrancePrice));
        Assert.Equal((true, 500), (Buy().Success, Coins()));
        // A second purchase at a later step is refused without touching the coins.
        Assert.Equal((PurchaseError.InconsistentState, 500), (Buy().Error, Coins()));
        Assert.Equal(DraftStep.GodChoice, Ask(new GetDraftStateCmd()).Step);

        // A fresh run now costs 100 coins, so the free entrance is remembered apart from the run
        // that Put replaces.
        Put(new());
        Assert.Equal((true, 400), (Buy().Success, Coins()));
        Put(new());
        // One coin less than the price.
        OnServer(c => m_server.Realm.Purse.Set(c, Money.Zubels, 99));
        Assert.Equal((PurchaseError.NotEnoughCurrency, 99), (Buy().Error, Coins()));
        // The purse still holds only 99 coins, so the answer also shows that a closed draft is
        // reported ahead of missing money.
        OnServer(c => m_server.Game.Handlers.Commands["draft/close"](c, []));
        Assert.Equal(PurchaseError.DraftClosed, Buy().Error);
    }

    [Fact]
    public async Task Three_gods_can_be_drawn_and_more_after_three_of_a_kind()
    {
        await Enter(new() { Step = DraftStep.GodChoice });
        Assert.Equal(DraftStep.GodChoice, Ask(new ValidateDraftGodCmd()).Step); // nobody was drawn
        // Each draw moves the god drawn before it to the refused ones, so the counts are 0, 1 and
        // 2 while a current god is always set.
        for (int drawn = 1; drawn <= 3; drawn++)
            Assert.Equal((drawn - 1, true), (Ask(new GetRandomDraftGodCmd()).GodsRefused.Count, Ask(new GetDraftStateCmd()).CurrentGod > 0));
        // Two refused gods and a current one make three draws. As they aren't all the same, a
        // further draw changes nothing: Grask stays and two remain refused.
        Put(new() { Step = DraftStep.GodChoice, God = God.Grask, Refused = { God.Grask, God.Skarn } });
        Assert.Equal(((uint)God.Grask, 2), (Ask(new GetRandomDraftGodCmd()).CurrentGod, Ask(new GetDraftStateCmd()).GodsRefused.Count));
        // Here all three are the same god, so drawing starts over with nothing refused.
        Put(new() { Step = DraftStep.GodChoice, God = God.Grask, Refused = { God.Grask, God.Grask } });
        Assert.Empty(Ask(new GetRandomDraftGodCmd()).GodsRefused);
        // The god just drawn must not come again at once. Draws are random, so one try would prove
        // little.
        for (int i = 0; i < 50; i++)
        {
            Put(new() { Step = DraftStep.GodChoice, God = God.Grask });
            Assert.NotEqual((uint)God.Grask, Ask(new GetRandomDraftGodCmd()).CurrentGod);
        }
    }

    [Fact]
    public async Task Only_what_is_offered_can_be_taken()
    {
        await Enter(new() { Step = DraftStep.GodChoice, God = God.Wardel });
        var state = Ask(new ValidateDraftGodCmd());
        Assert.Equal((DraftStep.DeckBuilding, 8, (uint)God.Wardel), (state.Step, state.PendingCards.Count, state.CurrentGod));
        // A real card that isn't in the offer, so that the choice below fails for not being
        // offered rather than for being unknown.
        uint first = state.PendingCards[0], absent = m_server.Realm.Records.TradingCards.Keys.First(c => !state.PendingCards.Contains(c.Value)).Value;
        // Too few, one card three times, one that wasn't offered, and too many. The deck has to
        // stay empty, and the offer has to stay as it was, since the loop below still picks from
        // it.
        foreach (uint[] wrong in new[] { [], [first], [first, first, first], [first, state.PendingCards[1], absent], state.PendingCards.ToArray() })
            Assert.Empty(Ask(new SelectDraftCardsCmd { TradingCards = { wrong } }).DeckTradingCards);
        // Fifteen rounds of three cards make the 45 of a full deck. Each answer brings the next
        // offer, so state is replaced every time.
        for (int cards = 3; cards <= 45; cards += 3)
        {
            state = Ask(new SelectDraftCardsCmd { TradingCards = { state.PendingCards.Take(3) } });
            Assert.Equal(cards, state.DeckTradingCards.Count);
        }
        Assert.Equal((DraftStep.ReadyToFight, 20u, 0u, true), (state.Step, state.Bet, state.Tokens, state.LastResultSeen));
    }

    /// <summary>An update may take a card out of the game.</summary>
    [Theory]
    [InlineData(DraftStep.DeckBuilding, 6)]
    [InlineData(DraftStep.ReadyToFight, 45)]
    public async Task A_card_that_is_gone_leaves_no_gap(DraftStep step, int size)
    {
        const uint GONE = 999_999;
        uint card = m_server.Realm.Records.TradingCards.Keys.Min(static c => c.Value);
        await Enter(new() { HasSeenIntroduction = true, Step = step, God = God.Wardel, Deck = { GONE, GONE }, Offer = { GONE } });
        OnServer(c =>
        {
            // With the two lost cards already there, this fills the deck to its size: 4 more for
            // 6, 43 more for 45.
            var run = m_server.Accounts.Recall<DraftRun>(c.Account);
            run.Deck.AddRange(Enumerable.Repeat(card, size - 2));
            m_server.Accounts.Keep(c.Account, run);
        });
        // The run was stored after the load in Enter, so the account is loaded again, as after an
        // update.
        m_client.LoadAccount();
        var state = Ask(new GetDraftStateCmd());
        Assert.Equal((step, size), (state.Step, state.DeckTradingCards.Count));
        Assert.DoesNotContain(GONE, state.DeckTradingCards.Concat(state.PendingCards));
        // Only a deck still being built has an offer, and the lost card in it must have been
        // replaced, not merely dropped.
        Assert.Equal(step == DraftStep.DeckBuilding, state.PendingCards.Count > 0);
    }

    /// <summary>
    /// Staking everything at nine wins doubles 360 to 720, while a plain win adds 100. At eight
    /// wins the wish is ignored: 300 grows by 60 only.
    /// </summary>
    [Theory]
    [InlineData(9, 0, true, 360, 720)]
    [InlineData(9, 0, false, 360, 460)]
    [InlineData(8, 0, true, 300, 360)] // too early to put all at stake
    public async Task A_win_brings_tokens(int wins, int defeats, bool wantsAllIn, int before, int after)
    {
        await Enter(Run(wins, defeats, (uint)before));
        OnServer(c =>
        {
            var drafts = m_server.Realm.Services.OfType<DraftService>().Single();
            // FindDeck has to come first: it is the only call that hears of the wish to stake all,
            // and FindStake answers by it.
            Assert.NotNull(drafts.FindDeck(c.Account, new() { DraftAllIn = wantsAllIn }));
            Assert.Equal(after == 2 * before ? before : null, drafts.FindStake(c.Account));
            // ToList runs through all that Finish yields, so that its work is done even if it is
            // carried out lazily.
            _ = drafts.Finish(c, new(GameType.Draft, default, true, default, 9, true, new(God.Wardel, [])) { Opponent = new() { Nickname = "Mothwick" }, Duration = TimeSpan.FromMinutes(6) }).ToList();
        });
        var state = Ask(new GetDraftStateCmd());
        Assert.Equal(((uint)after, false), (state.Tokens, state.LastResultSeen));
        Assert.Equal(("Mothwick", 360u, after - before), (state.FightsDone[^1].Opponent.Nickname, state.FightsDone[^1].DurationInSeconds, state.FightsDone[^1].TokensModification));
        // Asking once counts as having seen the result, so the same question now gives another
        // answer.
        Assert.True(Ask(new GetDraftStateCmd()).LastResultSeen);
    }

    /// <summary>It is no defeat, which would cost half of the tokens, and here the whole run.</summary>
    [Fact]
    public async Task A_draw_is_fought_again()
    {
        await Enter(Run(9, 2, 360));
        OnServer(c =>
        {
            var drafts = m_server.Realm.Services.OfType<DraftService>().Single();
            Assert.NotNull(drafts.FindDeck(c.Account, new() { DraftAllIn = true }));
            _ = drafts.Finish(c, new(GameType.Draft, Result.Draw, false, default, 20, true, new(God.Wardel, []))).ToList();
        });
        var state = Ask(new GetDraftStateCmd());
        // The eleven fights are the nine wins and two defeats from Run, so the draw itself isn't
        // recorded.
        Assert.Equal((11, 360u, true), (state.FightsDone.Count, state.Tokens, state.LastResultSeen));
    }

    [Fact]
    public async Task The_reward_is_paid_once()
    {
        await Enter(Run(5, 2, 201));
        Assert.Equal(DraftStep.ReadyToFight, Ask(new GetDraftRewardsCmd()).Step); // it isn't over
        // The third defeat ends the run although its step is still ReadyToFight, so resigning
        // changes nothing and no further fight may start.
        Put(Run(5, 3, 201));
        Assert.Equal(DraftStep.ReadyToFight, Ask(new ResignDraftCmd()).Step); // and now there is nothing to give up
        m_client.Send(new CreateGameCmd { Type = GameType.Draft, DraftAllIn = false }, "zep-games");
        Assert.Equal(CreationStatus.Error, m_client.Await<GameCreationStatusEvent>().Status);
        var result = Ask(new GetDraftRewardsCmd());
        // A quarter of the tokens is paid, rounded down: 201 / 4 is 50, which makes 80 with the
        // fixed 30.
        Assert.Equal((DraftStep.DraftResult, GOLDEN, 30 + 201 / 4), (result.Step, Assert.Single(result.DraftReward.BoosterUUID), result.DraftReward.Zubels));
        // The same request now finds the run closed and leads back to the entrance. The coins
        // below show that it paid nothing more.
        Assert.Equal(DraftStep.EntrancePurchase, Ask(new GetDraftRewardsCmd()).Step);
        Assert.Equal(500 + 30 + 50, Coins());
    }

    private static DraftRun Run(int wins, int defeats, uint tokens)
    {
        var run = new DraftRun { HasSeenIntroduction = true, Step = DraftStep.ReadyToFight, God = God.Wardel, Tokens = tokens };
        // The wins come first and the defeats after them: Run(5, 3, …) wins fights 0 to 4 and
        // loses 5 to 7.
        run.Fights.AddRange(Enumerable.Range(0, wins + defeats).Select(i => new DraftFight("Lampspoon", "1001", i < wins, 300, 9, false, 0)));
        return run;
    }

    private async Task Enter(DraftRun run)
    {
        await m_client.SignIn(m_server);
        m_client.LoadAccount();
        Put(run);
    }

    private void Put(DraftRun run) => OnServer(c => m_server.Accounts.Keep(c.Account, run));

    private int Coins()
    {
        int coins = 0;
        OnServer(c => coins = m_server.Realm.Purse.Count(c, Money.Zubels));
        return coins;
    }

    private DraftStateEvent Ask(IMessage command)
    {
        m_client.Send(command, "zep-players");
        return m_client.Await<DraftStateEvent>();
    }

    private DraftPurchasedEvent Buy()
    {
        m_client.Send(new PurchaseDraftEntranceCmd(), "zep-players");
        var answer = m_client.Await<DraftPurchasedEvent>();
        // These two answers are followed by a state, which has to be taken here, or the next Ask
        // would get it in place of its own answer. The other refusals bring none.
        if (answer.Error is PurchaseError.DraftPurchasedEventPurchaseErrorEmpty or PurchaseError.InconsistentState)
            m_client.Await<DraftStateEvent>();
        return answer;
    }

    private void OnServer(Action<Client> action)
    {
        var done = new TaskCompletionSource();
        // An exception, such as a failed assertion in the action, is caught and carried over to
        // the test, where GetResult throws it again unwrapped. WaitAny doesn't throw for a failed
        // task and returns -1 after a minute, so a stuck loop fails the test instead of hanging
        // it.
        m_server.Loop.Post(() =>
        {
            try
            {
                action(m_server.Realm.Online.Single());
                done.SetResult();
            }
            catch (Exception e)
            {
                done.SetException(e);
            }
        });
        Assert.True(Task.WaitAny([done.Task], TimeSpan.FromMinutes(1)) == 0);
        done.Task.GetAwaiter().GetResult();
    }
}
