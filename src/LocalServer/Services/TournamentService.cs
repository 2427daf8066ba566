using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Values;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>Kept as numbers, which never change.</summary>
public enum CupStage { None = 0, Registration = 1, Play = 2, Over = 3 }

/// <summary>A player's cup of this week.</summary>
public sealed record CupLog : IKept
{
    public static string Kind => "CupLog";

    public Guid Id { get; init; }

    /// <summary>The Monday of its week.</summary>
    public DateTime Week { get; init; }

    public CupStage Stage { get; set; }

    /// <summary>All seven, in the order of the first round.</summary>
    public List<int> Residents { get; init; } = [];

    /// <summary>Those who are still in it; the first one is the rival of this round.</summary>
    public List<int> Left { get; set; } = [];

    public List<Guid> Decks { get; init; } = [];
    public int Wins { get; set; }
    public bool IsOut { get; set; }

    /// <summary>It has brought its prize already.</summary>
    public bool IsPaid { get; init; }
}

/// <summary>How the player left the cups of some weeks.</summary>
public sealed record CupShelf : IKept
{
    public static string Kind => "CupShelf";

    public List<CupLog> Cups { get; init; } = [];
}

/// <summary>
/// The Saturday Cup: every week good players meet the seven residents nearest to them, in three rounds. They choose their decks until
/// Friday and fight until Sunday; then there are prizes.
/// </summary>
public sealed class TournamentService(Realm realm) : IGameService
{
    public const int ROUNDS = 3;

    private const int FIRST_RANK = 10, RIVALS = 7, MOST_DECKS = 4, DAYS_TO_FIGHTS = 5, MOST_CUPS = 6;

    // Paid as quests, so that the client shows them; the next ones are for those who have won more.
    private const uint FIRST_PRIZE = 71;

    /// <summary>The quests that pay for a cup, by the fights won in it.</summary>
    internal static IReadOnlyList<QuestId> Prizes { get; } = [.. Enumerable.Range(0, ROUNDS + 1).Select(static w => new QuestId(FIRST_PRIZE + (uint)w))];

    // So many ranks more make one win ten times as often.
    private const double RANKS = 10;

    // What tournaments and participants are, to the client.
    private const uint OPEN = 0, UNDER_WAY = 1, FINISHED = 2, DELETED = 3;
    private const uint REGISTERED = 0, READY = 1, IN_PLAY = 2, ELIMINATED = 3;

    // A text's key: the client writes it in the language of its menus, which no message tells.
    private const string NAME = "TOURNAMENT_SATURDAY_CUP";

    // Accounts of those whose last friendly fight is one of the cup.
    private readonly HashSet<long> m_fighting = [];

    /// <summary>Finds a deck that is fit for a fight.</summary>
    internal Func<Account, Guid, DeckPresetData?> FindDeck { get; set; } = static (_, _) => null;

    internal Func<Account, bool> IsBusy { get; set; } = static _ => false;

    /// <summary>Weeks and weekends are those of the player, on whose computer the server mostly runs.</summary>
    private DateTime Now => realm.Clock.GetLocalNow().DateTime;

    private DateTime Week => Now.Date.AddDays(-(((int)Now.DayOfWeek + 6) % 7));

    public void Register(GameHandlers handlers)
    {
        handlers.On<ParticipantListCmd>((client, command) =>
        {
            var cup = Recall(client.Account);
            client.Send(new ParticipantListEvent
            {
                TournamentId = command.TournamentId, Participants = { IsOn(cup) && cup.Id == command.TournamentId.ToGuid() ? List(client.Account, cup) : [] },
            });
        });
        handlers.Command("tournament/next", (client, _) =>
        {
            var cup = Recall(client.Account);
            if (IsOn(cup))
                Advance(client, cup);
            else
                Begin(client);
            return $"The cup: {Recall(client.Account).Stage}";
        });
        handlers.Command("tournament/fight", (client, args) =>
        {
            var cup = Recall(client.Account);
            if (cup is not { Stage: CupStage.Play, IsOut: false, Left.Count: > 0 })
                throw new ArgumentException("Nobody waits for the player.");
            Book(client, cup, args[0] == "won");
            return $"{cup.Wins} wins";
        });
        realm.WatchDays(() =>
        {
            foreach (var client in realm.Online.ToList())
                Follow(client);
        });
    }

    public void Load(Client client)
    {
        Follow(client);
        if (IsOn(Recall(client.Account)))
            Tell(client);
    }

    /// <summary>A draw is fought again.</summary>
    public IEnumerable<(ResultHandlerType Announced, IMessage Message)> Finish(Client client, FightOutcome outcome)
    {
        var cup = Recall(client.Account);
        if (!outcome.IsOfCup || outcome.Result == Result.Draw || cup.Stage != CupStage.Play || cup.IsOut)
            return [];
        Book(client, cup, outcome.HasWon);
        return [];
    }

    /// <summary>Whether a resident waits for the player in the cup.</summary>
    internal bool MayFight(Account account, int resident, Guid tournament)
        => Recall(account) is { Stage: CupStage.Play, IsOut: false, Left.Count: > 0 } cup && cup.Id == tournament && cup.Left[0] == resident && HasDeck(account, cup);

    /// <summary>Only what was brought to it.</summary>
    internal bool MayUse(Account account, Guid deck) => Recall(account).Decks.Contains(deck);

    internal bool IsFinal(Account account) => Recall(account).Wins == ROUNDS - 1;

    /// <summary>A friendly fight is over. Says whether it was one of the cup.</summary>
    internal bool TakeFight(Account account) => m_fighting.Remove(account.Id);

    /// <summary>A friendly fight begins.</summary>
    internal void NoteFight(Account account, bool isOfCup)
    {
        if (isOfCup)
            m_fighting.Add(account.Id);
        else
            m_fighting.Remove(account.Id);
    }

    /// <summary>Whether a deck may come to the cup, or change there.</summary>
    internal bool Takes(Account account, Guid tournament, Guid deck)
        => Recall(account) is var cup && IsOn(cup) && cup.Id == tournament && StatusOf(account, cup) < IN_PLAY && (cup.Decks.Contains(deck) || cup.Decks.Count < MOST_DECKS);

    /// <summary>What somebody fights with stays as it is.</summary>
    internal bool MayChange(Account account, Guid deck)
        => Recall(account) is var cup && !(IsOn(cup) && cup.Decks.Contains(deck) && StatusOf(account, cup) >= IN_PLAY);

    /// <summary>A deck was saved for the cup, or is gone.</summary>
    internal void NoteDeck(Client client, Guid deck, bool isThere)
    {
        var cup = Recall(client.Account);
        if (!IsOn(cup) || (!isThere && !cup.Decks.Contains(deck)))
            return;
        Change(client, cup, () =>
        {
            cup.Decks.Remove(deck);
            if (isThere)
                cup.Decks.Add(deck);
        });
        Tell(client);
    }

    private static bool IsOn(CupLog cup) => cup.Stage is CupStage.Registration or CupStage.Play;

    private CupLog Recall(Account account) => realm.Store.Recall<CupLog>(account);

    private bool HasDeck(Account account, CupLog cup) => cup.Decks.Exists(d => FindDeck(account, d) != null);

    private uint StatusOf(Account account, CupLog cup) => cup.IsOut ? ELIMINATED : !HasDeck(account, cup) ? REGISTERED : cup.Stage == CupStage.Play ? IN_PLAY : READY;

    private static uint StatusOf(int resident, CupLog cup, uint player) => !cup.Left.Contains(resident) ? ELIMINATED
        : player == IN_PLAY && cup.Left[0] == resident ? IN_PLAY : READY;

    private List<ParticipantInfo> List(Account account, CupLog cup)
    {
        uint own = StatusOf(account, cup);
        List<ParticipantInfo> all = [new() { Nickname = new() { Nickname = account.Nickname ?? "", Tag = account.Tag }, Status = own }];
        all.AddRange(cup.Residents.Select(r => new ParticipantInfo { Nickname = Services.Residents.NameOf(r), Status = StatusOf(r, cup, own) }));
        return all;
    }

    /// <summary>Goes on to where the calendar is, but never during a fight of the cup.</summary>
    private void Follow(Client client)
    {
        var account = client.Account;
        if (m_fighting.Contains(account.Id) && IsBusy(account))
            return;
        var cup = Recall(account);
        if (cup.Week != Week)
            cup = TurnTo(client, cup);
        if (cup.Stage == CupStage.None && IsGood(account))
            cup = Begin(client);
        if (cup.Stage == CupStage.Registration && Now >= cup.Week.AddDays(DAYS_TO_FIGHTS))
            Advance(client, cup);
    }

    /// <summary>The cup of this week: a new one, or that in which he has been already, since the date may have been wrong for a while.</summary>
    private CupLog TurnTo(Client client, CupLog cup)
    {
        var shelf = realm.Store.Recall<CupShelf>(client.Account);
        shelf.Cups.RemoveAll(c => c.Week == cup.Week);
        if (cup.Stage != CupStage.None)
            shelf.Cups.Add(cup with { IsPaid = cup.IsPaid || (cup.Week < Week && IsWorthPrize(cup)) });
        if (shelf.Cups.Count > MOST_CUPS)
            shelf.Cups.RemoveAt(0);
        while (IsOn(cup) && cup.Week < Week)
            Advance(client, cup);
        realm.Store.Keep(client.Account, shelf); // its cups have lost the copies, too
        cup = shelf.Cups.Find(c => c.Week == Week) ?? new() { Week = Week };
        realm.Store.Keep(client.Account, cup);
        if (IsOn(cup))
            Tell(client);
        return cup;
    }

    /// <summary>A new month takes ranks, but not the right to come.</summary>
    private bool IsGood(Account account)
        => Math.Max(realm.Accounts.Find(account).SeasonRank.BestLevel, realm.Store.Recall<SeasonLog>(account).LastBest) >= FIRST_RANK;

    private CupLog Begin(Client client)
    {
        int level = realm.Accounts.Find(client.Account).SeasonRank.Level;
        int[] rivals = [.. Enumerable.Range(0, Services.Residents.COUNT).OrderBy(r => Math.Abs(RankOf(r) - level)).ThenBy(_ => realm.Chance.Next()).Take(RIVALS)];
        realm.Chance.Shuffle(rivals);
        var cup = new CupLog { Id = Guid.NewGuid(), Week = Week, Stage = CupStage.Registration, Residents = [.. rivals], Left = [.. rivals] };
        realm.Store.Keep(client.Account, cup);
        Tell(client);
        return cup;
    }

    private static bool IsWorthPrize(CupLog cup) => cup.Wins > 0 || cup.IsOut;

    private void Advance(Client client, CupLog cup)
    {
        if (cup.Stage == CupStage.Registration)
        {
            Change(client, cup, () => cup.Stage = CupStage.Play);
            TellStatus(client, cup, UNDER_WAY);
            return;
        }
        cup.Stage = CupStage.Over;
        RemoveCopies(client, cup);
        realm.Store.Keep(client.Account, cup);
        if (IsWorthPrize(cup) && !cup.IsPaid)
            realm.Quests.Award(client, Prizes[cup.Wins].Value);
        TellStatus(client, cup, FINISHED);
        TellStatus(client, cup, DELETED);
    }

    /// <summary>Most decks come to a cup by their codes. Left behind, they would take the places of all others in a few weeks.</summary>
    private void RemoveCopies(Client client, CupLog cup)
    {
        var state = realm.Accounts.Find(client.Account);
        var copies = new List<DeckInfo>();
        foreach (var deck in state.Decks.Where(d => cup.Decks.Contains(d.Uuid.ToGuid())).ToList())
        {
            var cards = Sort(CollectionService.Repeat(deck));
            var starter = realm.Cards.PresetDecks.FirstOrDefault(d => d.God == (God)deck.GodId)?.TradingCardIds ?? [];
            var others = state.Decks.Where(d => d != deck && d.GodId == deck.GodId).Select(CollectionService.Repeat);
            if (!others.Append(starter).Any(o => cards.SequenceEqual(Sort(o))))
                continue;
            state.Decks.Remove(deck);
            cup.Decks.Remove(deck.Uuid.ToGuid());
            copies.Add(deck);
        }
        realm.Accounts.Save(client.Account, state);
        foreach (var copy in copies)
            client.Send(new RemoveDeckEvent { DeckId = copy.Uuid, Success = true });

        static IEnumerable<uint> Sort(IEnumerable<TradingCardId> cards) => cards.Select(static c => c.Value).Order();
    }

    private int RankOf(int resident) => realm.Seasons.Now[resident].Rank.Level;

    /// <summary>Each of them meets the next one.</summary>
    private List<int> PlayRound(List<int> players) => [.. players.Chunk(2).Select(pair =>
    {
        double chance = 1 / (1 + Math.Pow(10, (RankOf(pair[^1]) - RankOf(pair[0])) / RANKS));
        return pair[realm.Chance.NextDouble() < chance ? 0 : pair.Length - 1];
    })];

    /// <summary>With the player's fight the round is over for all.</summary>
    private void Book(Client client, CupLog cup, bool hasWon) => Change(client, cup, () =>
    {
        int rival = cup.Left[0];
        var others = PlayRound(cup.Left[1..]);
        cup.Wins += hasWon ? 1 : 0;
        cup.IsOut = !hasWon;
        cup.Left = hasWon ? others : [rival, .. others];
    });

    /// <summary>Keeps what is changed and tells of all who are something else now.</summary>
    private void Change(Client client, CupLog cup, Action change)
    {
        var before = List(client.Account, cup);
        change();
        realm.Store.Keep(client.Account, cup);
        foreach (var now in List(client.Account, cup).Except(before))
            client.Send(new ParticipantStatusChangedEvent { TournamentId = cup.Id.ToUuid(), Participant = now });
    }

    private static void TellStatus(Client client, CupLog cup, uint status)
        => client.Send(new TournamentStatusChangedEvent { Tournament = new() { TournamentId = cup.Id.ToUuid(), Status = status } });

    private void Tell(Client client)
    {
        var cup = Recall(client.Account);
        var start = DateTime.SpecifyKind(cup.Week.AddDays(DAYS_TO_FIGHTS), DateTimeKind.Unspecified); // older versions kept weeks of UTC
        client.Send(new TournamentsInfoEvent
        {
            Tournaments =
            {
                new TournamentInfo
                {
                    TournamentId = cup.Id.ToUuid(), Name = NAME, Decks = { cup.Decks.Select(static d => d.ToUuid()) },
                    StartDate = (ulong)new DateTimeOffset(start, realm.Clock.LocalTimeZone.GetUtcOffset(start)).ToUnixTimeMilliseconds(),
                    Status = cup.Stage == CupStage.Play ? UNDER_WAY : OPEN,
                },
            },
        });
    }
}
