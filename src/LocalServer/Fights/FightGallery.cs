/*
 * Lets players watch the fights of others and settles who may. Receive turns commands into steps:
 * Ask refuses a wish, admits it at once beside a computer, or leaves it in m_requests until the
 * player answers or the alarm comes. Admit gives the watcher a place in m_places and in the room,
 * which then gets his other commands. Leave and Close take the place away again. What he may see
 * is worked out by his Onlooker from the seats he watches.
 */
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesSpectatorPublicProtocol;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesSpectatorPublicProtocol.WatchGameAbortEvent.Types;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>Who looks on at whose fight. The players say whom they let in, and what he may see.</summary>
internal sealed class FightGallery(IFightHost host, FightAlarms alarms, Func<IEnumerable<FightRoom>> rooms, Func<string, NicknameWithTag, FightRoom?> makeRoom)
{
    // Programs answer by themselves; one that doesn't has lost its link.
    private static readonly TimeSpan s_patience = TimeSpan.FromSeconds(8);

    /// <summary>
    /// Only those that wait for a player's answer, and at most one for each watcher, since Ask
    /// drops his earlier one.
    /// </summary>
    private readonly List<Request> m_requests = [];
    private readonly Dictionary<string, (FightRoom Room, Onlooker Onlooker)> m_places = [];

    public bool Holds(string player) => m_places.ContainsKey(player);

    public FightRoom? FindRoom(string player) => m_places.GetValueOrDefault(player).Room;

    /// <summary>Whether a command was about watching.</summary>
    public bool Receive(string player, IMessage command, bool isBusy)
    {
        switch (command)
        {
            case WatchGameRequestCmd c:
                Ask(player, c.Nickname ?? new(), c.SecondPlayer == true, isBusy);
                return true;
            // The guard itself takes the request off the list, so it can be accepted only once. If
            // none matches, the command falls through to the case below that ignores it.
            case WatchGameAcceptRequestCmd c when Take(player, c.FriendNickname) is { } request:
                Admit(request);
                return true;
            case WatchGameDeclineRequestCmd c when Take(player, c.FriendNickname) is { } request:
                Refuse(request.Watcher, request.Seat.Name, WatchAbortReason.Refused);
                return true;
            case StopWatchingCmd:
                Leave(player);
                return true;
            case KickWatcherCmd c:
                SendAway(player, c.Reason, w => host.NameOf(w).Equals(c.FriendNickname));
                return true;
            case KickAllWatcherCmd c:
                SendAway(player, c.Reason, static _ => true);
                return true;
            case ShowAllToWatcherCmd c:
                foreach (var seat in rooms().SelectMany(static r => r.Seats).Where(s => s.Entrant.Key == player))
                    seat.ShowsAll = c.ShowAll;
                return true;
            // The request has run out or was withdrawn; the command was still about watching, so
            // it counts as handled.
            case WatchGameAcceptRequestCmd or WatchGameDeclineRequestCmd:
                return true;
            default:
                return m_places.TryGetValue(player, out var place) && place.Room.Receive(place.Onlooker, command);
        }
    }

    /// <summary>He has gone, or does something else.</summary>
    public void Leave(string player)
    {
        m_requests.RemoveAll(r => r.Watcher == player);
        if (!m_places.Remove(player, out var place))
            return;
        place.Room.Onlookers.Remove(place.Onlooker);
        // A computer has no key to send to.
        foreach (var seat in place.Onlooker.Watched.Where(static s => !s.IsComputer))
            host.Send(seat.Entrant.Key!, new WatchStopedByEvent { FriendName = host.NameOf(player) });
    }

    /// <summary>The fight is over.</summary>
    public void Close(FightRoom room)
    {
        // Unlike Leave, this sends the players no word and doesn't touch the room's own list of
        // onlookers.
        foreach (string player in m_places.Where(p => p.Value.Room == room).Select(static p => p.Key).ToList())
            m_places.Remove(player);
        // The loop removes from the list, so it has to walk over a copy.
        foreach (var request in m_requests.Where(r => r.Room == room).ToList())
        {
            m_requests.Remove(request);
            Refuse(request.Watcher, request.Seat.Name, WatchAbortReason.TargetNotInMatch);
        }
    }

    private void Ask(string watcher, NicknameWithTag name, bool isSecond, bool isBusy)
    {
        m_requests.RemoveAll(r => r.Watcher == watcher);
        var place = m_places.GetValueOrDefault(watcher);
        // Asking for a first player gives up the present place, even if the new wish is then
        // refused. Asking for a second one needs that place, because it tells the room.
        if (!isSecond && place.Room != null)
            Leave(watcher);
        if (isBusy)
        {
            Refuse(watcher, name, WatchAbortReason.YouAreBusy);
            return;
        }
        // A room is made only for a first player who sits in no running fight; the second must be
        // in the room already watched.
        var room = isSecond ? place.Room : rooms().FirstOrDefault(r => r.Fight.End == null && r.Seats.Any(s => s.Name.Equals(name))) ?? makeRoom(watcher, name);
        // Also true for no room at all, as when somebody asks for a second player without watching
        // a first, and for a name that has no seat in the room.
        if (room is not { Fight.End: null } || room.Seats.FirstOrDefault(s => s.Name.Equals(name)) is not { } seat)
        {
            Refuse(watcher, name, WatchAbortReason.TargetNotInMatch);
            return;
        }
        var request = new Request(watcher, room, seat, isSecond);
        if (room.IsLesson)
            Refuse(watcher, name, WatchAbortReason.NotAllowed);
        else if (seat.IsComputer)
            Admit(request);
        else
        {
            m_requests.Add(request);
            host.Send(seat.Entrant.Key!, new WatchGameRequestCmd { Nickname = host.NameOf(watcher) });
            // Refuses only what still waits: Take, Leave or Close may have removed the request by
            // then.
            alarms.Set(s_patience, () =>
            {
                if (m_requests.Remove(request))
                    Refuse(watcher, name, WatchAbortReason.Unknown);
            }, this);
        }
    }

    private Request? Take(string player, NicknameWithTag name)
    {
        // The player's program knows the watcher only by name, so the name of each one waiting is
        // compared, among the requests to this player alone.
        var request = m_requests.Find(r => r.Seat.Entrant.Key == player && host.NameOf(r.Watcher).Equals(name));
        if (request != null)
            m_requests.Remove(request);
        return request;
    }

    private void Admit(Request request)
    {
        var (watcher, room, seat, isSecond) = request;
        // A first player gives the watcher a new place; a second only widens the one he has. If he
        // has left that room meanwhile nothing happens, and if the room won't show the other he is
        // refused but keeps his place.
        if (!isSecond)
        {
            var onlooker = new Onlooker(seat, m => host.Send(watcher, m));
            m_places[watcher] = (room, onlooker);
            room.Admit(onlooker);
        }
        else if (m_places.TryGetValue(watcher, out var place) && place.Room == room && !room.ShowOther(place.Onlooker))
            Refuse(watcher, seat.Name, WatchAbortReason.BothPlayerHaveToAllowFullWatch);
    }

    private void SendAway(string player, Reason reason, Func<string, bool> whom)
    {
        // Copied first, because Leave removes from m_places.
        foreach (var (watcher, place) in m_places.Where(p => whom(p.Key)).ToList())
        {
            // Passes over those who watch somebody else, so that a player can send away only his
            // own onlookers.
            if (place.Onlooker.Watched.FirstOrDefault(s => s.Entrant.Key == player) is not { } seat)
                continue;
            // This also tells the watched players that he has stopped, the one who sent him away
            // included.
            Leave(watcher);
            host.Send(watcher, new KickedFromWatchEvent { Reason = reason, WatchedName = seat.Name });
        }
    }

    private void Refuse(string watcher, NicknameWithTag name, WatchAbortReason reason)
        => host.Send(watcher, new WatchGameAbortEvent { Nickname = name, Reason = reason });

    private sealed record Request(string Watcher, FightRoom Room, FightSeat Seat, bool IsSecond);
}

/// <summary>Somebody who watches a player's fight, and knows no more than that player lets him.</summary>
internal sealed class Onlooker(FightSeat seat, Action<IMessage> send)
{
    public FightSeat Seat => seat;

    /// <summary>The other player, if both let him see their cards.</summary>
    public FightSeat? Other { get; set; }

    /// <summary>
    /// Put together anew at each call, so a second player counts as soon as Other is set.
    /// </summary>
    public IEnumerable<FightSeat> Watched => Other == null ? [seat] : [seat, Other];

    /// <summary>His program has loaded the fight and waits for its state.</summary>
    public bool IsWaiting { get; set; }

    /// <summary>He has the state, and hears all that follows.</summary>
    public bool IsFollowing { get; set; }

    public void Send(IMessage message) => send(message);

    /// <summary>
    /// Asks the seats each time, so a change of ShowsAll works at once. With only player 0 watched,
    /// Sees(1) is false even if player 1 shows all.
    /// </summary>
    public bool Sees(int player) => Array.Exists([.. Watched], s => s.Player.Number == player && s.ShowsAll);
}
