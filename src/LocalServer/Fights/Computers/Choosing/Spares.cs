using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Judging;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using static Corvane.ZEP.LocalServer.Fights.Computers.Judging.Measures;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Choosing;

/// <summary>Points that would lapse are for whatever is of any use, since everybody sees who lets them lapse.</summary>
/// <param name="player">Whose points.</param>
/// <param name="judge">What he thinks of the plays.</param>
/// <param name="odd">Plays that look silly.</param>
internal sealed class Spares(Fight fight, FightPlayer player, Judge judge, Lazy<List<Judged>> odd)
{
    // With no more cards than these there is hardly a choice.
    private const int SMALL_HAND = 3;

    // With so many cards left nobody thinks of the end of the pile.
    private const int LONG_PILE = 25;

    // So many places are thought of out of which somebody may be thrown.
    private const int PLACES = 3;

    private readonly Sight m_sight = judge.Sight;
    private readonly Outlook m_idle = judge.Idle;

    /// <summary>The most useful first.</summary>
    public Judged? Find(Candidates plays)
        => FindGift(plays.Safe)
            ?? FindSpare(plays.Safe)
            ?? FindSupply(plays.Safe)
            ?? FindRoom(plays.Safe)
            ?? FindOpening()
            ?? FindQueue(plays.All)
            ?? FindRear(plays.All)
            ?? FindMessenger()
            ?? FindBallast(plays.All);

    /// <summary>A card that summons several may fill the last places. A creature that would find no room then comes before it.</summary>
    public Judged? FindBefore(Judged best, List<Judged> plays)
    {
        if (!best.Card.BringsOthers || judge.Foresight.FindLater(best.Idea).Exists(static i => i.Card.IsCreature))
            return null;
        return FindSpare(plays.FindAll(j => j.IsCreature && j.Card != best.Card && j.Idea.Aim.Cell != best.Idea.Aim.Cell
            && judge.CanPayBoth(j, best)));
    }

    /// <summary>
    /// A creature for which another one has to wait. That is better than to play nothing at all, which nobody would understand.
    /// </summary>
    public Judged? FindQueue(List<Judged> plays)
    {
        if (player.ActionPoints < player.TurnPoints || !judge.IsPassSeen)
            return null;
        return plays.FindAll(j => j is { IsCreature: true, Purpose: Purpose.Plain, Idea.NeedsReserve: false } && IsWorthWaiting(j.Outlook)
            && CountOwnBehind(j.Cell) == 1 && IsHarmless(j, mayHoldUp: true)).MaxBy(static j => j.Outlook.Worth);

        bool IsWorthWaiting(Outlook outlook)
            => outlook is { HeldUp: not null, IsThrownAway: false } && outlook.Worth > m_idle.Worth + ASIDE;

        int CountOwnBehind(Cell cell)
            => m_sight.Own.Count(s => s.Walks && s.Cell.IsBehind(cell, player));
    }

    /// <summary>A free blow that strikes somebody down, or weakens him so that an own creature does.</summary>
    private Judged? FindGift(List<Judged> plays)
        => plays.FindAll(j => judge.IsFree(j.Card) && j.Card.IsBlow && (j.Outlook.FellsAim || j.Outlook.Fallen > m_idle.Fallen)
            && judge.GainOf(j.Outlook) > GAIN).MaxBy(j => judge.GainOf(j.Outlook));

    /// <summary>Any play that does something and hardly any harm.</summary>
    private Judged? FindSpare(List<Judged> plays)
        => plays.FindAll(j => !j.Idea.NeedsReserve && !judge.TakesLastCards(j.Card) && IsOfUse(j) && DoesEnough(j))
            .MaxBy(j => judge.GainOf(j.Outlook));

    private bool IsOfUse(Judged play)
    {
        // The last points are for whatever strikes somebody down.
        if (player.ActionPoints < MANY)
            return judge.IsKill(play.Idea, play.Outlook) && play.Purpose != Purpose.None;
        if (play.Card.Cheers || play.Card.Grows)
            return judge.IsPassSeen;
        if (play.IsCreature)
            return MeetsAnything(play) || (judge.IsPassSeen && judge.Foresight.EffectOf(play.Idea) > EFFECT);
        return IsAtStriker(play) || (judge.IsPassSeen && play.Card.BringsOthers);
    }

    /// <summary>A relic to break, a rival, or an own relic that nobody guards.</summary>
    private bool MeetsAnything(Judged play)
    {
        int row = play.Cell.Y;
        bool isRelicLeft = !m_sight.RivalRelic(row).IsGone && !m_sight.Taken.Contains(row);
        if (isRelicLeft || m_sight.HasRivalAhead(play.Cell))
            return true;
        if (!m_sight.IsWorthGuarding(row) || !play.Card.Waits)
            return false;
        // One creature is enough as long as nobody comes, but the last relic needs one that doesn't walk off.
        return m_sight.HasOneLeft ? m_idle.Guard == 0 : !m_sight.HasOwnIn(row);
    }

    /// <summary>A blow at somebody who strikes, or a spell that sends him home when he has come near.</summary>
    private bool IsAtStriker(Judged play)
        => play.Idea.Aim.Piece is Summon { Strikes: true } s && play.Purpose != Purpose.None
            && ((play.Card.IsBlow && !judge.BouncesOff(play)) || (judge.IsDelay(play) && judge.HasComeNear(s)));

    private bool DoesEnough(Judged play)
        => judge.GainOf(play.Outlook) > LeastGainOf(play) && (!play.Card.IsBlow || judge.Foresight.EffectOf(play.Idea) > GAIN);

    /// <summary>What a play has to bring for points that would lapse.</summary>
    private double LeastGainOf(Judged play)
    {
        if (!play.IsCreature)
            return LeastGainOfSpell(play.Card);
        // Before the last relic one more is welcome as long as its guards are weak.
        if (m_sight.HasOneLeft && m_idle.Guard < STRONG && play.Outlook.Guard > m_idle.Guard)
            return -EFFECT;
        bool isInTheWay = play.Card.IsRooted || m_sight.HasRivalBehind(play.Cell);
        return player.ActionPoints >= VERY_MANY && !isInTheWay ? -EFFECT : GAIN;
    }

    private double LeastGainOfSpell(FightCard card)
    {
        // A card counts for something in the hand, but everybody sees the creatures that it summons.
        if (card.BringsOthers)
            return -MUCH;
        bool isLapseSeen = player.ActionPoints >= 2 * VERY_MANY || judge.IsPassSeen;
        return player.ActionPoints < MANY || isLapseSeen ? GAIN : EFFECT;
    }

    /// <summary>New cards, if hardly any are left, a true relic is about to fall, or the pile is still long.</summary>
    private Judged? FindSupply(List<Judged> plays)
    {
        bool isWelcome = !judge.IsHandFull && (player.Pile.Count >= LONG_PILE || m_idle.Falling.Count > 0);
        if (player.Hand.Count > SMALL_HAND && !isWelcome)
            return null;
        return plays.Find(j => !j.Idea.NeedsReserve && j.Card.DrawsFromPile && j.Outlook.IsFruitful && !judge.EmptiesPile(j));
    }

    /// <summary>A rival stands where own creatures arrive: he throws him out, for one that does more there.</summary>
    private Judged? FindRoom(List<Judged> plays)
    {
        if (player.ActionPoints < VERY_MANY)
            return null;
        return plays.Where(j => !j.Idea.NeedsReserve && judge.ThrowsOut(j) && IsInTheWay(j.Idea.Aim.Piece))
            .Select(j => (Play: j, Gain: GainOfNext(j))).Where(static p => p.Gain > EFFECT)
            .OrderByDescending(static p => p.Gain).Take(PLACES).FirstOrDefault(p => IsFollowed(p.Play)).Play;

        // One who never strikes may stay if he holds up the rivals behind him.
        bool IsInTheWay(Piece? rival) => rival is Summon s && (s.Strikes || !m_sight.HasRivalAhead(s.Cell));

        double GainOfNext(Judged first) => judge.Foresight.FindLater(first.Idea)
            .Where(i => i.Card.IsCreature && i.Aim.Cell == first.Idea.Aim.Cell)
            .Select(i => judge.Foresight.Of(first.Idea, i)).Where(both => judge.RateSafety(both) >= judge.RateSafety(m_idle))
            .Select(judge.GainOf).Append(0).Max();

        // He would really play a creature of his hand next.
        bool IsFollowed(Judged first) => judge.Foresight.FindNext(first.Idea) is { Card.IsCreature: true } next
            && player.Hand.Exists(c => c.Number == next.Card.Number);
    }

    /// <summary>With many points and cards left, somebody breaks a false relic: its column makes room for others.</summary>
    private Judged? FindOpening()
    {
        if (player.Hand.Count < PLENTY || player.ActionPoints < VERY_MANY)
            return null;
        return odd.Value.FindAll(j => j is { IsCreature: true, Idea.NeedsReserve: false } && GoesForRelic(j) && GetsThrough(j)
            && IsHarmless(j with { Purpose = Purpose.Small })).MaxBy(static j => j.Score);

        bool GoesForRelic(Judged j) => !m_sight.RivalRelic(j.Cell.Y).IsGone && !j.Card.IsRooted && !judge.IsDrain(j.Card);

        bool GetsThrough(Judged j) => j.Outlook is { IsThrownAway: false, Springs: false, HeldUp: null } && !m_sight.HasTrapAhead(j.Cell);
    }

    /// <summary>The guards of the last relic are about to walk off. A creature right before one of them keeps him there.</summary>
    private Judged? FindRear(List<Judged> plays)
    {
        if (!m_sight.HasOneLeft || !judge.IsPassSeen)
            return null;
        return plays.FindAll(j => j is { IsCreature: true, Idea.NeedsReserve: false, Outlook.HeldUp: not null } && judge.IsGuard(j.Idea)
            && HelpsGuards(j.Outlook) && IsHarmless(j, mayHoldUp: true)).MaxBy(static j => j.Outlook.Lead);

        bool HelpsGuards(Outlook outlook) => outlook.Lead > m_idle.Lead + HARDLY_STRONGER && outlook.Worth > m_idle.Worth;
    }

    /// <summary>Nothing is to be done where there is room left. But a creature that brings a card is of use anywhere.</summary>
    private Judged? FindMessenger()
    {
        if (!judge.IsPassSeen)
            return null;
        return odd.Value.FindAll(j => j is { IsCreature: true, Idea.NeedsReserve: false, Outlook: { HeldUp: null, Springs: false } }
            && !m_sight.HasTrapAhead(j.Cell) && judge.Brings(j) && !judge.EmptiesPile(j) && IsHarmless(j)).MaxBy(static j => j.Score);
    }

    /// <summary>The next card would find no room. Whatever costs little, does no harm and isn't aimed at a rival goes before it.</summary>
    private Judged? FindBallast(List<Judged> plays)
    {
        if (m_idle.Lost == 0)
            return null;
        return plays.Concat(odd.Value).Where(j => IsCheapSpell(j) && j.Idea.Aim.Piece?.Side != player.Opponent && !MayHelpRival(j)
            && IsHarmless(j) && judge.Foresight.EffectOf(j.Idea) > -GAIN).MaxBy(static j => j.Score);

        // One that brings a new card makes no room.
        bool IsCheapSpell(Judged j)
            => j is { IsCreature: false, Idea.NeedsReserve: false, Outlook.IsFruitful: false } && fight.Costs.Of(j.Card) <= MANY;

        // An area that isn't a trap, where a rival comes or a true relic stands.
        bool MayHelpRival(Judged j) => j.Card.Data is AoeCardData { AoeType: not AoeType.Trap }
            && (m_sight.HasRivalAhead(j.Cell) || m_sight.OwnRelic(j.Cell.Y).IsTruth);
    }

    /// <summary>Keeps the own relics as well as doing nothing, and looks like no mistake.</summary>
    private bool IsHarmless(Judged play, bool mayHoldUp = false)
        => play.Safety >= judge.RateSafety(m_idle) && judge.IsSane(play, mayHoldUp);
}
