using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Values;
using Corvane.ZEP.Versions;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesCreationPublicProtocol.GameCreationStatusEvent.Types;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>
/// Brings players together and keeps their fights. It acts only when called, on one thread at a time: the host hands in the
/// players' commands and calls <see cref="Update"/> when something is due.
/// </summary>
public sealed class FightService
{
    // Whoever comes to watch finds something on the board.
    private const int SHOWN_TURN = 4;

    // So many times as long as others are a turn and the swap of cards in training.
    private const int CALM = 5;

    private static readonly TimeSpan s_leisure = TimeSpan.FromHours(1);

    // Whoever loses his link so soon after the end may not have heard of it. His program notices a silent link only after 15 seconds.
    private static readonly TimeSpan s_farewell = TimeSpan.FromMinutes(1);

    private readonly FightCards m_cards;
    private readonly IFightHost m_host;
    private readonly Func<TimeSpan> m_clock;
    private readonly FightOptions m_options;
    private readonly FightThrows m_throws;
    private readonly Dictionary<string, FightRoom> m_rooms = [];
    private readonly List<(string Player, FightEntrant Entrant, CreateGameCmd Request)> m_waiting = [];
    private readonly FightAlarms m_search;
    private readonly FightGallery m_gallery;

    // Fights of computer players, which last as long as somebody watches.
    private readonly List<FightRoom> m_shows = [];

    public FightService(FightCards cards, IFightHost host, Func<TimeSpan> clock, ulong seed, FightOptions? options = null)
    {
        (m_cards, m_host, m_clock, m_options) = (cards, host, clock, options ?? new());
        m_throws = new(seed);
        m_search = new(clock);
        m_gallery = new(host, m_search, () => Rooms, Show);
    }

    /// <summary>When <see cref="Update"/> has something to do; null while nothing will happen by itself.</summary>
    public TimeSpan? NextDue => Rooms.Select(r => r.NextDue).Append(m_search.NextDue).Min();

    private IEnumerable<FightRoom> Rooms => m_rooms.Values.Distinct().Concat(m_shows);

    /// <summary>Whether a player who signs in has a fight to come back to.</summary>
    public bool IsFighting(string player) => FindRoom(player)?.Awaits(player) == true;

    /// <summary>In a fight that goes on, or looking for one.</summary>
    public bool IsBusy(string player) => m_rooms.GetValueOrDefault(player) is { Fight.End: null } || m_waiting.Exists(w => w.Player == player);

    /// <summary>Looks on at somebody's fight.</summary>
    public bool IsWatching(string player) => m_gallery.Holds(player);

    /// <summary>Null for a player whose cards nobody knows.</summary>
    public FightEntrant? Check(FightEntrant? entrant) => entrant == null || entrant.Deck.Any(c => m_cards.DataOf(c) == null) ? null : entrant;

    /// <summary>Whether that fight is a lesson.</summary>
    public bool IsLearning(string player) => FindRoom(player) is { IsLesson: true } && IsFighting(player);

    /// <summary>Does what an administrator wants of his fight; whether he may is for the caller to know. Answers why not, else null.</summary>
    public string? Cheat(string player, IMessage command) => FindRoom(player) is { } room ? room.Cheat(player, command) : "You are in no fight.";

    /// <summary>Changes something in a player's fight for who tries things out; answers what.</summary>
    /// <exception cref="ArgumentException">Nothing has changed.</exception>
    public string Debug(string player, string name, string value)
        => FindRoom(player) is { Fight.End: null } room ? room.Debug(player, name, value) : throw new ArgumentException("You are in no fight.");

    /// <summary>Has the computer fight itself with preset decks, at once. The winner, or null for a draw.</summary>
    public God? Simulate(God one, God other)
    {
        var room = MakeRoom(m_options, GameType.RandomRanked, [MakeEntrant(one), MakeEntrant(other)]);
        room.Start();
        room.Hurry(int.MaxValue);
        return room.Fight.End?.Winner?.God;

        FightEntrant MakeEntrant(God god) => m_cards.PresetDecks.FirstOrDefault(d => d.God == god) is { } deck
            ? new(null, new() { NickName = new() { Nickname = $"{god}" }, Level = 1 }, god, $"{god}", deck.TradingCardIds) : throw new ArgumentException($"{god} has no deck.");
    }

    internal FightRoom? FindRoom(string player) => m_rooms.GetValueOrDefault(player);

    /// <summary>The fight at which somebody looks on.</summary>
    internal FightRoom? FindWatched(string player) => m_gallery.FindRoom(player);

    /// <summary>Takes a command of a player; one that has nothing to do with fights is ignored.</summary>
    public void Receive(string player, IMessage command)
    {
        switch (command)
        {
            case CreateGameCmd request:
                Create(player, request);
                break;
            case CancelGameCreationCmd when m_waiting.RemoveAll(w => w.Player == player) > 0:
                m_search.Clear(player);
                Tell(player, CreationStatus.Cancelled);
                break;
            default:
                if (m_gallery.Receive(player, command, IsBusy(player)))
                {
                    m_shows.RemoveAll(r => r.Onlookers.Count == 0);
                    break;
                }
                if (FindRoom(player) is not { } room)
                    break;
                bool wasOver = room.Fight.End != null;
                room.Receive(player, command);
                // While the farewell lasts, a command may have crossed the end on its way.
                if (wasOver && !room.Awaits(player) && !m_search.Has(room))
                    m_rooms.Remove(player);
                break;
        }
    }

    /// <summary>The player does something else by now, so he needn't hear of the end again.</summary>
    public void Dismiss(string player)
    {
        if (FindRoom(player) is { Fight.End: not null } room && room.IsFollowed(player))
            m_rooms.Remove(player);
    }

    public void Update()
    {
        m_search.Run();
        foreach (var room in Rooms.ToList())
            room.Update();
    }

    /// <summary>A player's link is lost. His fight goes on without him for a while.</summary>
    public void Leave(string player)
    {
        m_waiting.RemoveAll(w => w.Player == player);
        m_search.Clear(player);
        LeaveGallery(player);
        FindRoom(player)?.Leave(player);
    }

    /// <summary>Starts a fight between players who have found each other in another way.</summary>
    public void Start(GameType type, FightEntrant one, FightEntrant other)
    {
        FightEntrant[] entrants = [one, other];
        var lesson = FindLesson(type);
        var options = lesson != null ? OptionsFor(lesson) : other.Home is { } home ? m_options with { Background = home } : m_options;
        // Here players try decks that they have never seen, and only the computer waits for them.
        if (type == GameType.VersusIa || type.IsDeckUnlock())
            options = options with { TurnTime = options.TurnTime * CALM, MulliganTime = options.MulliganTime * CALM };
        var room = MakeRoom(options, type, entrants, lesson);
        foreach (var entrant in entrants.Where(e => e.Key != null))
        {
            LeaveGallery(entrant.Key!);
            m_rooms[entrant.Key!] = room;
            Tell(entrant.Key!, CreationStatus.Created);
        }
        room.Start();
    }

    private FightRoom MakeRoom(FightOptions options, GameType type, IReadOnlyList<FightEntrant> entrants, Lesson? lesson = null)
    {
        var room = new FightRoom(options, type, m_cards, new FightThrows((ulong)m_throws.Below(int.MaxValue)), entrants, m_clock, m_host.Send, lesson)
        {
            FindResults = m_host.Finish,
        };
        room.Closed += Close;
        return room;
    }

    /// <summary>A computer player has a fight of his own only when somebody wants to see it.</summary>
    private FightRoom? Show(string watcher, NicknameWithTag name)
    {
        if (m_host.FindShow(watcher, name) is not var (one, other))
            return null;
        var room = MakeRoom(m_options, GameType.RandomRanked, [one, other]);
        room.Start();
        room.Hurry(SHOWN_TURN);
        m_shows.Add(room);
        return room;
    }

    private void LeaveGallery(string player)
    {
        m_gallery.Leave(player);
        m_shows.RemoveAll(r => r.Onlookers.Count == 0);
    }

    private static bool IsBetweenPlayers(GameType type) => type is GameType.RandomRanked or GameType.RandomUnranked or GameType.Draft;

    private void Create(string player, CreateGameCmd request)
    {
        // Who begins another fight doesn't want to hear of the last one any more.
        if (m_rooms.TryGetValue(player, out var last) && last.Fight.End != null)
            m_rooms.Remove(player);
        if (IsFighting(player) || m_waiting.Exists(w => w.Player == player))
        {
            Refuse(player, Refusals.AlreadyFighting);
            return;
        }
        if (Check(m_host.FindEntrant(player, request)) is not { } entrant)
        {
            Refuse(player, Refusals.CantEnter);
            return;
        }
        if (!IsBetweenPlayers(request.Type))
        {
            MeetComputer(player, entrant, request);
            return;
        }
        Tell(player, CreationStatus.SearchingOpponent);
        int other = m_waiting.FindIndex(w => w.Request.Type == request.Type);
        if (other >= 0)
        {
            var opponent = m_waiting[other];
            m_waiting.RemoveAt(other);
            m_search.Clear(opponent.Player);
            Start(request.Type, opponent.Entrant, entrant);
            return;
        }
        m_waiting.Add((player, entrant, request));
        m_search.Set(m_host.SearchTime ?? m_options.SearchTime, () =>
        {
            m_waiting.RemoveAll(w => w.Player == player);
            MeetComputer(player, entrant, request);
        }, player);
    }

    private void MeetComputer(string player, FightEntrant entrant, CreateGameCmd request)
    {
        if (FindLesson(request.Type) is { } lesson)
            Start(request.Type, entrant with { Deck = lesson.DealOwn(m_cards, entrant.Deck) },
                new(null, new() { NickName = new() { Nickname = nameof(God.Gorrim) }, Level = 1 }, God.Gorrim, nameof(God.Gorrim), lesson.DealRival(m_cards)));
        else if ((m_host.FindOpponent(entrant, request) ?? MakeOpponent()) is { } opponent)
            Start(request.Type, entrant, opponent with { Key = null });
        else
            Refuse(player, Refusals.CantEnter);
    }

    private FightEntrant? MakeOpponent()
    {
        var decks = m_cards.PresetDecks;
        if (decks.Count == 0)
            return null;
        var deck = m_throws.OneOf(decks);
        return new(null, new() { NickName = new() { Nickname = deck.God.ToString() }, Level = 1 }, deck.God, deck.God.ToString(),
            deck.TradingCardIds);
    }

    private Lesson? FindLesson(GameType type) => type switch
    {
        GameType.TutorialStep1 => m_cards.Lessons.GetValueOrDefault(1),
        GameType.TutorialStep2 => m_cards.Lessons.GetValueOrDefault(2),
        GameType.TutorialStep3 => m_cards.Lessons.GetValueOrDefault(3),
        _ => null,
    };

    /// <summary>Nobody hurries the player, wherever he reads.</summary>
    private FightOptions OptionsFor(Lesson lesson)
    {
        OvrinType[]? rivalRelics = lesson.RivalRelics == null ? null : [.. lesson.RivalRelics];
        if (lesson.IsShuffled && rivalRelics != null)
            m_throws.Shuffle(rivalRelics);
        return m_options with
        {
            PlayersInOrder = true, Background = lesson.Place ?? Scenery.HomeOf(God.Gorrim), TurnTime = null, ReadyTime = s_leisure, MulliganTime = s_leisure, AbsenceTime = s_leisure,
            RelicLife = lesson.RelicLife, OpeningHand = lesson.OpeningHand, BonusCards = lesson.BonusCards, BonusReserve = 0, DecksInOrder = !lesson.IsShuffled,
            Prisms = lesson.HasPrisms ? m_options.Prisms : [], Relics = [lesson.OwnRelics, rivalRelics], RelicsAsHit = rivalRelics,
            // In the first lesson nobody sees them before.
            RelicsMoved = lesson != m_cards.Lessons.GetValueOrDefault(1),
        };
    }

    private void Close(FightRoom room)
    {
        m_gallery.Close(room);
        m_shows.Remove(room);
        if (room.Fight.End!.Result == Result.Cancelled)
            Forget();
        else
            m_search.Set(s_farewell, Forget, room);

        void Forget()
        {
            foreach (string player in m_rooms.Where(r => r.Value == room && !room.Awaits(r.Key)).Select(r => r.Key).ToList())
                m_rooms.Remove(player);
        }
    }

    private void Tell(string player, CreationStatus status) => m_host.Send(player, new GameCreationStatusEvent { Status = status });

    private void Refuse(string player, Guid error)
        => m_host.Send(player, new GameCreationStatusEvent { Status = CreationStatus.Error, ErrorId = error.ToUuid() });
}
