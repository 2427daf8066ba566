using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesDraftPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesDraftPublicProtocol.DraftPurchasedEvent.Types;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>How far a player is in the draft.</summary>
public sealed record DraftRun : IKept
{
    public static string Kind => "DraftRun";

    public bool HasSeenIntroduction { get; set; }

    /// <summary>Of the run: from the choice of the god to the reward. Without a run the entrance.</summary>
    public DraftStep Step { get; set; } = DraftStep.EntrancePurchase;

    public List<God> Refused { get; init; } = [];
    public God God { get; set; }
    public List<uint> Offer { get; init; } = [];
    public List<uint> Deck { get; init; } = [];
    public List<DraftFight> Fights { get; init; } = [];
    public uint Tokens { get; set; }

    /// <summary>The player has seen how his last fight ended.</summary>
    public bool IsResultSeen { get; set; } = true;

    /// <summary>The fight that he looks for or is in doubles the tokens, or halves them.</summary>
    public bool IsAllIn { get; set; }
}

/// <param name="Change">Of the tokens.</param>
public sealed record DraftFight(string Opponent, string Tag, bool HasWon, uint Seconds, uint Turns, bool IsAllIn, int Change);

/// <summary>
/// The draft: for a fee the player draws a god, picks a deck card by card, and fights with it until his third defeat or his twelfth fight.
/// A run waits as long as one likes. The numbers stand in docs/local-server.md.
/// </summary>
public sealed class DraftService(Realm realm) : IGameService
{
    private const uint PRICE = 100;
    private const int MOST_REFUSED = 2;
    private const uint DAY = 86400;

    private static readonly OpeningTime s_always = new() { From = new(), To = new() { WeekDay = 6, UtcTimeInSec = DAY - 1 } };

    private readonly Residents m_residents = new(realm);
    private DraftOffers? m_offers;
    private bool m_isClosed;

    /// <summary>The records may still be read while the server starts.</summary>
    private DraftOffers Offers => m_offers ??= new(realm.Cards, realm.Catalogue);

    public void Register(GameHandlers handlers)
    {
        handlers.On<GetDraftStateCmd>((client, _) => Tell(client));
        handlers.On<MarkDraftVideoSeenCmd>((client, _) => Change(client, static run => run.HasSeenIntroduction = true));
        handlers.On<PurchaseDraftEntranceCmd>((client, _) => Enter(client));
        handlers.On<GetRandomDraftGodCmd>((client, _) => Change(client, DrawGod));
        handlers.On<ValidateDraftGodCmd>((client, _) => Change(client, TakeGod));
        handlers.On<SelectDraftCardsCmd>((client, command) => Change(client, run => Take(run, command.TradingCards)));
        handlers.On<GetDraftRewardsCmd>((client, _) => End(client, isResigned: false));
        handlers.On<ResignDraftCmd>((client, _) => End(client, isResigned: true));
        handlers.Command("draft/close", (_, _) => Open(false));
        handlers.Command("draft/open", (_, _) => Open(true));
        handlers.Command("draft/fight", AddFight);
        handlers.Command("draft/info", (_, _) => m_isClosed ? "The draft is closed." : "The draft is open.");
    }

    /// <summary>For cards that an update has taken out of the game, others come that might have been offered.</summary>
    public void Load(Client client)
    {
        var run = realm.Store.Recall<DraftRun>(client.Account);
        int gone = run.Deck.RemoveAll(IsGone);
        if (gone + run.Offer.RemoveAll(IsGone) == 0)
            return;
        for (; gone > 0; gone--)
            run.Deck.AddRange(Draw(run).Take(1));
        if (run.Step == DraftStep.DeckBuilding)
            Offer(run);
        realm.Store.Keep(client.Account, run);

        bool IsGone(uint card) => realm.Cards.DataOf((TradingCardId)card) == null;
    }

    /// <summary>A draw is fought again.</summary>
    public IEnumerable<(ResultHandlerType Announced, IMessage Message)> Finish(Client client, FightOutcome outcome)
    {
        if (outcome.Type == GameType.Draft && outcome.Result != Result.Draw)
            Book(client.Account, outcome);
        return [];
    }

    /// <summary>The deck with which a player goes into his next fight; null when he can't have one.</summary>
    internal DeckPresetData? FindDeck(Account account, CreateGameCmd request)
    {
        var run = realm.Store.Recall<DraftRun>(account);
        if (m_isClosed || run.Step != DraftStep.ReadyToFight || IsOver(run))
            return null;
        run.IsAllIn = request.DraftAllIn == true && DraftRules.PhaseOf(run.Fights.Count) == DraftRules.LAST_PHASE && run.Tokens > 0;
        realm.Store.Keep(account, run);
        return new(Guid.Empty, "", run.God, false, false) { TradingCardIds = [.. run.Deck.Select(c => (TradingCardId)c)] };
    }

    /// <summary>What the player has at stake; null when he plays for the usual tokens.</summary>
    internal int? FindStake(Account account) => realm.Store.Recall<DraftRun>(account) is { IsAllIn: true } run ? (int)run.Tokens : null;

    internal FightEntrant FindOpponent(Account account)
    {
        var gods = FindGods();
        var god = gods[realm.Chance.Next(gods.Count)];
        return m_residents.Introduce(account, god, Offers.MakeDeck(god, realm.Chance), DraftRules.SlipsOf(realm.Store.Recall<DraftRun>(account).Fights.Count));
    }

    private static bool IsOver(DraftRun run) => DraftRules.IsOver(run.Fights.Count, run.Fights.Count(f => !f.HasWon));

    private static OpeningTime At(uint day) => new() { From = new() { WeekDay = day }, To = new() { WeekDay = day, UtcTimeInSec = 1 } };

    private List<God> FindGods() => [.. realm.Records.Gods.Where(g => g.Key != God.None && g.Value.Availability == GodAvailability.AllUsers).Select(g => g.Key).Order()];

    /// <summary>Closed, it opens for a moment in three days.</summary>
    private OpeningTime FindTimes() => m_isClosed ? At(((uint)realm.Now.DayOfWeek + 3) % 7) : s_always;

    private string Open(bool isOpen)
    {
        m_isClosed = !isOpen;
        foreach (var client in realm.Online)
            client.Send(new DraftOpeningTimesEvent { Times = { FindTimes() } });
        return isOpen ? "The draft is open." : "The draft is closed.";
    }

    /// <summary>Books a fight that never was, to try what comes of it.</summary>
    private string AddFight(Client client, string[] args)
    {
        var run = realm.Store.Recall<DraftRun>(client.Account);
        if (run.Step != DraftStep.ReadyToFight || IsOver(run))
            throw new ArgumentException("There is no draft to fight for.");
        run.IsAllIn = args.Contains("all-in");
        Book(run, args[0] == "won", Residents.NameOf(run.Fights.Count), 300, 9);
        realm.Store.Keep(client.Account, run);
        Tell(client);
        return $"{run.Fights.Count} fights.";
    }

    /// <summary>Answers with the state, whether or not the player could do what he wanted.</summary>
    private void Change(Client client, Action<DraftRun> change)
    {
        var run = realm.Store.Recall<DraftRun>(client.Account);
        change(run);
        realm.Store.Keep(client.Account, run);
        Tell(client);
    }

    private void Tell(Client client)
    {
        var run = realm.Store.Recall<DraftRun>(client.Account);
        client.Send(Describe(run));
        if (run is { Step: DraftStep.ReadyToFight, IsResultSeen: false })
            realm.Store.Keep(client.Account, run with { IsResultSeen = true });
    }

    private DraftStateEvent Describe(DraftRun run)
    {
        var state = new DraftStateEvent
        {
            Step = run is { Step: DraftStep.EntrancePurchase, HasSeenIntroduction: false } ? DraftStep.IntroductionVideo : run.Step, Times = { FindTimes() },
        };
        if (run.Step == DraftStep.EntrancePurchase)
        {
            state.EntrancePrice = PRICE;
            return state;
        }
        state.CurrentGod = (uint)run.God;
        state.GodsRefused.Add(run.Refused.Select(g => (uint)g));
        state.PendingCards.Add(run.Offer);
        state.DeckTradingCards.Add(run.Deck);
        if (run.Step != DraftStep.ReadyToFight && run.Step != DraftStep.DraftResult)
            return state;
        state.FightsDone.Add(run.Fights.Select(f => new DraftStateEvent.Types.Fight
        {
            Opponent = new() { Nickname = f.Opponent, Tag = f.Tag }, Win = f.HasWon, DurationInSeconds = f.Seconds, Turns = f.Turns, AllIn = f.IsAllIn, TokensModification = f.Change,
        }));
        (state.Tokens, state.Bet, state.TokensCountPerZubel, state.LastResultSeen) = (run.Tokens, DraftRules.BetOf(run.Fights.Count), DraftRules.TOKENS_PER_ZUBEL, run.IsResultSeen);
        return state;
    }

    private void Enter(Client client)
    {
        var run = realm.Store.Recall<DraftRun>(client.Account);
        var error = Pay(client, run);
        client.Send(new DraftPurchasedEvent { Success = error == PurchaseError.DraftPurchasedEventPurchaseErrorEmpty, Error = error });
        // Who has bought already sees where he is.
        if (error is PurchaseError.DraftPurchasedEventPurchaseErrorEmpty or PurchaseError.InconsistentState)
            Tell(client);
    }

    private PurchaseError Pay(Client client, DraftRun run)
    {
        if (run.Step != DraftStep.EntrancePurchase)
            return PurchaseError.InconsistentState;
        if (m_isClosed)
            return PurchaseError.DraftClosed;
        var state = realm.Accounts.Find(client.Account);
        if (state.FirstDraft == true)
        {
            state.FirstDraft = false;
            realm.Accounts.Save(client.Account, state);
        }
        else if (!realm.Purse.Pay(client, Money.Zubels, PRICE))
        {
            return PurchaseError.NotEnoughCurrency;
        }
        realm.Store.Keep(client.Account, new DraftRun { HasSeenIntroduction = true, Step = DraftStep.GodChoice });
        return PurchaseError.DraftPurchasedEventPurchaseErrorEmpty;
    }

    /// <summary>Three draws, each of which brings another god than the last. A run from when they could all bring the same has three more.</summary>
    private void DrawGod(DraftRun run)
    {
        if (run.Step != DraftStep.GodChoice)
            return;
        if (run.Refused.Count == MOST_REFUSED)
        {
            if (!run.Refused.TrueForAll(g => g == run.God))
                return;
            run.Refused.Clear();
        }
        else if (run.God != God.None)
        {
            run.Refused.Add(run.God);
        }
        var gods = FindGods();
        if (gods.Count > 1)
            gods.Remove(run.God);
        run.God = gods[realm.Chance.Next(gods.Count)];
    }

    private void TakeGod(DraftRun run)
    {
        if (run.Step != DraftStep.GodChoice || run.God == God.None)
            return;
        run.Step = DraftStep.DeckBuilding;
        Offer(run);
    }

    /// <summary>Only what was offered can be taken, and all that a pick has.</summary>
    private void Take(DraftRun run, IReadOnlyCollection<uint> cards)
    {
        if (run.Step != DraftStep.DeckBuilding || cards.Count != Math.Min(DraftOffers.TAKEN, run.Offer.Count)
            || cards.CountBy(c => c).Any(c => c.Value > run.Offer.Count(o => o == c.Key)))
            return;
        run.Deck.AddRange(cards);
        Offer(run);
    }

    private void Offer(DraftRun run)
    {
        run.Offer.Clear();
        if (run.Deck.Count < Offers.DeckSize)
            run.Offer.AddRange(Draw(run));
        if (run.Offer.Count == 0)
            run.Step = DraftStep.ReadyToFight;
    }

    private IEnumerable<uint> Draw(DraftRun run) => Offers.Draw(run.God, [.. run.Deck.Select(c => (TradingCardId)c)], realm.Chance).Select(c => c.Value);

    private void Book(Account account, FightOutcome outcome)
    {
        var run = realm.Store.Recall<DraftRun>(account);
        // Who gives the run up in another program while he fights has got his reward.
        if (run.Step != DraftStep.ReadyToFight || IsOver(run))
            return;
        Book(run, outcome.HasWon, outcome.Opponent, (uint)outcome.Duration.TotalSeconds, (uint)outcome.Turns);
        realm.Store.Keep(account, run);
    }

    private static void Book(DraftRun run, bool hasWon, NicknameWithTag opponent, uint seconds, uint turns)
    {
        int change = DraftRules.Change(run.Tokens, run.Fights.Count, hasWon, run.IsAllIn);
        run.Fights.Add(new(opponent.Nickname ?? "", opponent.Tag ?? "", hasWon, seconds, turns, run.IsAllIn, change));
        run.Tokens = (uint)(run.Tokens + change);
        (run.IsAllIn, run.IsResultSeen) = (false, false);
    }

    /// <summary>Pays once: with the reward the run is gone. Who gives up gets the same as who has lost.</summary>
    private void End(Client client, bool isResigned)
    {
        var run = realm.Store.Recall<DraftRun>(client.Account);
        if (run.Step != DraftStep.ReadyToFight || IsOver(run) == isResigned)
        {
            Tell(client);
            return;
        }
        var reward = DraftRules.Reckon(run.Fights.Count(f => f.HasWon), run.Tokens);
        realm.Store.Keep(client.Account, new DraftRun { HasSeenIntroduction = true });
        var result = Describe(run with { Step = DraftStep.DraftResult, IsResultSeen = true });
        result.DraftReward = reward;
        realm.Purse.Give(client, reward, shownBy: result);
    }
}
