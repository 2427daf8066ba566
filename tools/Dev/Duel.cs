/*
 * Lets a person play a fight by written steps against a computer rival. Do turns a step into a
 * command, which Order sends to the FightRoom; the room answers through Hear, which adds to the
 * story or notes a refusal. TakeStory hands out the story so far, and Show prints the table.
 * Alongside, LookAtRival records what the rival holds in his turns, and ShowRival gives that out
 * only after the end. Opening cards must be settled with 'swap' before any other step is taken.
 */
using System.Globalization;
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Core;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Values;
using Google.Protobuf;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;

namespace Corvane.ZEP.Dev;

/// <summary>A fight of a person against a computer rival, step by step in words. He hears and sees what a client would.</summary>
internal sealed class Duel
{
    /// <summary>
    /// The key under which GetReady and Order send the person's messages to the room.
    /// </summary>
    public const string ME = "me";

    private readonly FightRoom m_room;
    private readonly FightPlayer m_me;
    private readonly FightStory m_story;
    /// <summary>
    /// The story writes here until TakeStory empties it.
    /// </summary>
    private readonly StringWriter m_told = new();
    private readonly DuelTable m_table;
    /// <summary>
    /// By the number of the rival's turn, and sorted, so that ShowRival can list the turns in
    /// order.
    /// </summary>
    private readonly SortedDictionary<int, StringWriter> m_rivalTurns = [];
    /// <summary>
    /// Set by Hear while the room handles a command, and read by Order right after; null means that
    /// nothing was refused.
    /// </summary>
    private Guid? m_refusal;

    /// <param name="texts">Of the cards, by their keys.</param>
    /// <param name="player">The person, who begins.</param>
    public Duel(FightCards cards, Dictionary<string, string> texts, int seed, FightEntrant player, FightEntrant rival)
    {
        // Without a limit of time the person can think as long as he likes between steps, and
        // PlayersInOrder makes him Players[0], as m_me expects.
        var options = new FightOptions { ThinkingTime = TimeSpan.Zero, TurnTime = null, PlayersInOrder = true };
        m_room = new(options, GameType.RandomRanked, cards, new((ulong)seed), [player, rival], static () => TimeSpan.Zero, Hear);
        m_me = m_room.Fight.Players[0];
        m_table = new(m_room.Fight, m_me, texts);
        // Needs the table for its names, and has to exist before Start, since Hear passes the
        // events on to it.
        m_story = new(m_room.Fight, m_table.NameOf, m_told, m_me);
        m_room.Happened += LookAtRival;
        m_room.Start();
        // Reports both phases of preparation as done, which leaves the person at his opening hand,
        // with Turn still 0.
        GetReady(PhaseDone.Loading);
        GetReady(PhaseDone.Playground);
    }

    /// <exception cref="UsageException">It isn't possible, and nothing has happened.</exception>
    public void Do(string step)
    {
        string[] words = step.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (m_room.Fight.End != null)
            throw new UsageException("The fight is over.");
        switch (words)
        {
            case ["swap", .. var cards] when m_me.Turn == 0:
                Swap(cards);
                break;
            // Catches whatever else is tried at turn 0, so the cases below apply only from turn 1
            // on. A later 'swap' falls through to the default.
            case var _ when m_me.Turn == 0:
                throw new UsageException("Choose your opening hand first: 'swap 1,3' changes these cards, 'swap' keeps all.");
            case ["play", var card, .. { Length: <= 2 } targets]:
                Play(FindCard(card), targets.ElementAtOrDefault(0), targets.ElementAtOrDefault(1));
                break;
            case ["reserve"]:
                Order(new UseAPReserveCmd());
                break;
            case ["end"]:
                EndTurn();
                break;
            default:
                throw new UsageException($"'{step}' is nothing to do in your turn; there is 'play 2 1,3' with a card of your hand and its target, 'reserve' and 'end'.");
        }
    }

    /// <summary>What has happened since it was last asked for.</summary>
    public string TakeStory()
    {
        string story = m_told.ToString();
        // Emptied so that the next call doesn't tell the same again.
        m_told.GetStringBuilder().Clear();
        return story;
    }

    public void Show() => m_table.Show();

    /// <summary>What the rival held and could play in a turn, or in each, and after each of his plays.</summary>
    /// <exception cref="UsageException">The fight isn't over, or he had no such turn.</exception>
    public string ShowRival(int? turn)
    {
        if (m_room.Fight.End == null)
            throw new UsageException("What the rival holds is told when the fight is over.");
        // Without a number all recorded turns are joined, the earliest first.
        if (turn is not { } one)
            return string.Join('\n', m_rivalTurns.Values);
        return m_rivalTurns.TryGetValue(one, out var told) ? told.ToString() : throw new UsageException($"The rival had {m_rivalTurns.Count} turns.");
    }

    private void LookAtRival(IReadOnlyList<GameEventData> batch)
    {
        var rival = m_me.Opponent;
        // Batches of the person's own turn say nothing about the rival's plays.
        if (m_room.Fight.Current != rival)
            return;
        if (batch.Any(static e => e.EventType == EventType.TurnStartedReady))
        {
            // Opens the record of this turn, to which the plays that follow are added; the branch
            // below relies on finding it.
            var told = m_rivalTurns[rival.Turn] = new();
            told.WriteLine($"B's turn {rival.Turn}");
            new FightSight(m_room.Fight, m_table.NameOf, told).Tell(rival);
            // Copies of a card have the same text, so each kind is explained once.
            foreach (var card in rival.Hand.DistinctBy(static c => c.Data.Id))
                told.WriteLine($"    {m_table.NameOf(card.Printing)}: {m_table.TextOf(card)}");
        }
        else if (batch.FirstOrDefault(static e => e.EventType == EventType.CardToBePlayed) is { } play)
        {
            var told = m_rivalTurns[rival.Turn];
            // The points are read after the batch has happened, not before the play.
            told.WriteLine($"B plays {m_table.NameOf(play.Uint1!.Value)} and has {rival.ActionPoints} points, {rival.Reserve} in reserve");
            new FightSight(m_room.Fight, m_table.NameOf, told).TellHand(rival);
        }
    }

    private void Hear(string key, IMessage message)
    {
        if (message is GameEventsEvent happened)
            m_story.Tell(happened.Events);
        else if (message is CommandErrorEvent refused)
            m_refusal = refused.Error.ToGuid();
    }

    private void GetReady(PhaseDone phase) => m_room.Receive(ME, new PlayerReadyCmd { Phase = phase });

    private void Order(IMessage command)
    {
        // Forgets an earlier refusal, which would otherwise be taken for the answer to this
        // command.
        m_refusal = null;
        m_room.Receive(ME, command);
        if (m_refusal is { } refusal)
            throw new UsageException($"That can't be done: {AppErrors.GetMessage(refusal)}.");
    }

    private void Swap(string[] cards)
    {
        var choice = new MulliganChoiceCmd();
        // 'swap 1,3' and 'swap 1 3' mean the same, and a card named twice counts once. FindCard
        // throws on a wrong place before anything is sent. With no cards the empty choice keeps
        // the hand.
        choice.CardIds.AddRange(cards.SelectMany(static c => c.Split(',', StringSplitOptions.RemoveEmptyEntries)).Select(c => FindCard(c).Number).Distinct());
        Order(choice);
        // Reached only if the choice was accepted, as Order throws otherwise and the person can
        // choose again.
        GetReady(PhaseDone.Mulligan);
    }

    private void Play(FightCard card, string? target, string? secondTarget)
    {
        var aiming = m_room.Fight.Aiming;
        // The first target comes first because the spots for the second depend on it.
        var aim = Choose(aiming.SpotsFor(card, m_me, card.Data.CastTarget), card.Data.CastTarget, target);
        // Stays null if none was named and the card can do without, or if the card wants one but
        // no spot is possible. Otherwise Choose finds it, and naming one where none can be had is
        // an error.
        Location? second = null;
        // Without a second target some do something else, such as for themselves.
        if (secondTarget == null && card.Data.CanCastWithNoSecondaryTarget)
            second = null;
        else if (card.Data.SecondaryTargetOption() is { } wanted && aiming.SpotsFor(card, m_me, wanted, aim).ToList() is { Count: > 0 } spots)
            second = Aiming.LocationOf(Choose(spots, wanted, secondTarget, "second "), CastTarget.Cell);
        else if (secondTarget != null)
            throw new UsageException("The card has no second target.");
        Order(new PlayCardCmd { CardId = card.Number, Location = Aiming.LocationOf(aim, card.Data.CastTarget), SecondaryLocation = second });
    }

    /// <summary>The rival plays until it is the person's turn again.</summary>
    private void EndTurn()
    {
        // Kept to notice when the person's next turn has begun, as the number then changes.
        int turn = m_me.Turn;
        Order(new EndOfTurnCmd());
        while (m_room.Fight.End == null && m_me.Turn == turn)
        {
            // Said again in each round, so that the room needn't wait for the person to have seen
            // the movements. The loop also stops when the fight ends in the rival's turn.
            GetReady(PhaseDone.SummoningsMovement);
            m_room.Update();
        }
    }

    /// <summary>
    /// Places count from 1 as the person sees them: '2' is Hand[1]. NumberStyles.None refuses signs
    /// and blanks, so '+1' fails just as '0' or a place beyond the hand does.
    /// </summary>
    private FightCard FindCard(string number)
        => int.TryParse(number, NumberStyles.None, CultureInfo.InvariantCulture, out int place) && place > 0 && place <= m_me.Hand.Count
            ? m_me.Hand[place - 1] : throw new UsageException($"There is no card {number} in your hand, which has {m_me.Hand.Count}.");

    /// <summary>The only target needn't be named.</summary>
    private static Spot Choose(IEnumerable<Spot> spots, CastTarget target, string? name, string which = "")
    {
        var possible = spots.ToList();
        if (possible.Count == 0)
            throw new UsageException($"There is no {which}target for this card now.");
        // A lone spot is taken when no name is given, but a wrong name gives -1 even then, and the
        // error lists what is possible.
        int found = name == null && possible.Count == 1 ? 0 : possible.FindIndex(s => DuelTable.NameOf(s, target) == name);
        return found >= 0 ? possible[found] : throw new UsageException($"The card needs a {which}target out of {DuelTable.NamesOf(possible, target)}.");
    }
}
