using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using static Corvane.ZEP.LocalServer.Fights.Computers.Seeing.Counts;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;

/// <summary>
/// Watches one imagined fight, and writes down in the outlook what becomes of a play there. Other fights may have been written down
/// before: what is bad holds if any of them shows it, what is good mostly if all do. What is simply set is as the last of them shows it.
/// </summary>
/// <param name="present">How it was before.</param>
/// <param name="rivalCards">What the opponent is known to hold.</param>
/// <param name="idea">The play; null if the turn ends at once.</param>
/// <param name="outlook">Where it is written down.</param>
internal sealed class Witness(
    Present present, RivalCards rivalCards, Fight imagined, Idea? idea, Outlook outlook)
{
    private readonly FightPlayer m_before = present.Player;
    private readonly FightPlayer m_me = present.Player.In(imagined);
    private readonly FightPlayer m_opponent = present.Player.In(imagined).Opponent;

    // How many of his creatures his own side had killed when the plays were over, but for those who died on areas.
    private int m_killedOtherwise;

    private bool IsCreature => idea is { Card.IsCreature: true };

    /// <summary>The play is made, and none of those after it.</summary>
    public void NotePlay(Idea play)
    {
        if (FindArrived(play) is { } arrived)
        {
            (outlook.Strength, outlook.Place, outlook.Arrived) = (arrived.Strength, arrived.Cell, arrived.Card!.Number);
            outlook.IsTamed |= IsTamed(play.Card, arrived);
        }
        outlook.Springs |= IsCreature && Present.CountTraps(imagined, m_opponent) < present.Traps;
        outlook.Bares |= play.Card.SendsOn && present.Truths.Exists(r => LosesDoorman(r.Cell.Y));
        outlook.FellsAim &= play.Aim.Piece is Summon aimed && !imagined.Objects.Any(o => o.Number == aimed.Number);
        outlook.IsFruitful |= m_me.Hand.Count >= m_before.Hand.Count;
        // A trap may have done it, which nobody can know before.
        outlook.IsStillborn |= IsCreature && !present.HasTraps && m_me.Graveyard.Exists(c => c.Number == play.Card.Number);
    }

    /// <summary>All plays are made, and nobody has walked yet.</summary>
    public void NoteEndOfPlays()
    {
        bool onAreas = m_me.Scratches > m_before.Scratches;
        int killed = m_me.Mishaps - m_before.Mishaps, killedOnAreas = onAreas ? killed : 0;
        m_killedOtherwise = m_me.Mishaps - killedOnAreas;
        var rivals = imagined.SummonsOf(m_opponent);
        outlook.Fells |= rivals.Count < present.Rivals.Count;
        outlook.Wakes |= idea != null && rivals.Exists(s => s.Strikes && FindBefore(s) is { Strikes: false });
        outlook.Angers |= idea is { Card.IsSpell: true } && rivals.Exists(s => FindBefore(s) is { } before && before.Attack < s.Attack);
        outlook.Pile = Math.Min(outlook.Pile, m_me.Pile.Count);
        outlook.Burnt = Math.Max(outlook.Burnt, m_me.Overdrawn - m_before.Overdrawn);
        outlook.Sacrificed = Math.Max(outlook.Sacrificed, killed - killedOnAreas);
        outlook.Doomed = Math.Max(outlook.Doomed, killedOnAreas + imagined.SummonsOf(m_me).Count(s => IsDoomed(imagined, s, onAny: true)));
    }

    /// <summary>The own creatures have walked.</summary>
    public void NoteOwnWalk()
    {
        if (present.Truths is [var last])
            NoteGuards(last);
        foreach (var relic in present.Truths)
            NoteWay(relic.In(imagined));
        if (idea == null)
            outlook.Queue.UnionWith(imagined.SummonsOf(m_me).Where(s => IsStuck(m_me.StepFrom(s.Cell))).Select(static s => s.Number));
        if (IsCreature && outlook.Place is { } place)
            (outlook.Stays, outlook.HeldUp) = (imagined.SummonAt(place) is { Walks: false }, FindHeldUp(place));
        outlook.IsBack = outlook.IsBack && m_me.Hand.Exists(c => c.Number == idea!.Value.Card.Number);
        outlook.Trodden = Math.Max(outlook.Trodden, m_me.Mishaps - m_killedOtherwise);
        outlook.Traps = Math.Min(outlook.Traps, Present.CountTraps(imagined, m_opponent));
        outlook.RivalLifeNow = Math.Min(outlook.RivalLifeNow, LifeOf(imagined, m_opponent));
        outlook.ToWin = Math.Max(outlook.ToWin, FindTruths(imagined, m_opponent).Sum(static r => r.Life));
        outlook.Taken = InBoth(outlook.Taken, FindFallen(imagined, m_opponent));
    }

    /// <summary>
    /// The opponent's turn has begun. If nothing dangerous is known of him, no play can keep more than another from that.
    /// </summary>
    public void NoteKnownCards()
    {
        if (!rivalCards.AreDangerous)
        {
            outlook.KeptAtWorst = 0;
            return;
        }
        var worst = rivalCards.ImagineWorst(imagined);
        var left = FindTruths(worst, worst.Players[m_me.Number]);
        outlook.KeptAtWorst = Math.Min(outlook.KeptAtWorst, left.Count);
        outlook.IsSpared &= present.Truths is [var last] && left is [var now] && now.Life >= last.Life;
    }

    /// <summary>The opponent's creatures have walked.</summary>
    public void NoteRivalsWalk()
    {
        NoteDead();
        if (present.Truths is [var last])
            outlook.GuardLeft = Math.Min(outlook.GuardLeft, GuardIn(imagined, m_me, last.Cell.Y));
        else
            outlook.GuardLeft = 0;
        outlook.RivalLife = Math.Min(outlook.RivalLife, LifeOf(imagined, m_opponent));
        int kept = present.CountKept(imagined);
        (outlook.Kept, outlook.KeptAtBest) = (Math.Min(outlook.Kept, kept), Math.Max(outlook.KeptAtBest, kept));
        foreach (var relic in present.Truths)
            NoteSiege(relic.In(imagined));
    }

    /// <summary>The next own turn has begun.</summary>
    public void NoteDraw() => outlook.Lost = Math.Max(outlook.Lost, m_me.Overdrawn - m_before.Overdrawn);

    /// <summary>The own creatures have walked twice.</summary>
    public void NoteNextWalk() => outlook.SoonTaken = InBoth(outlook.SoonTaken, FindFallen(imagined, m_opponent));

    /// <summary>Both sides have walked twice, or somebody has won before.</summary>
    /// <param name="lastWalk">The walk by which the fight ended, counted from 0.</param>
    public void NoteEnd(int lastWalk)
    {
        var winner = imagined.End?.Winner;
        bool isWon = winner == m_me && lastWalk == 0;
        outlook.IsWon &= isWon;
        outlook.MayWin |= isWon;
        outlook.IsDefeated |= winner == m_opponent;
        // Before the second own walk the opponent has a turn to prevent it.
        outlook.IsHeld &= winner != m_opponent && lastWalk != 2;
    }

    private Summon? FindBefore(Summon rival) => present.Rivals.Find(o => o.Number == rival.Number);

    /// <summary>Some become somebody else as they arrive.</summary>
    private Summon? FindArrived(Idea play)
        => imagined.SummonsOf(m_me).Find(s => s.Card!.Number == play.Card.Number
            || (IsCreature && s.Cell == play.Aim.Cell && !present.Own.Exists(o => o.Number == s.Number)));

    /// <summary>Something there has taken all its attack, where it isn't needed as a guard.</summary>
    private bool IsTamed(FightCard card, Summon arrived)
        => card.Data is SummonCardData { Attack: > 0 } && arrived.Attack == 0
            && (imagined.RelicsOf(m_me)[arrived.Cell.Y].IsGone || imagined.SummonsOf(m_me).Count(s => s.Cell.Y == arrived.Cell.Y) > 1);

    private bool LosesDoorman(int row) => HasDoorman(present.Own, row) && !HasDoorman(imagined.SummonsOf(m_me), row);

    /// <summary>Who hardly walks, and behind whose back nobody can arrive.</summary>
    private bool HasDoorman(List<Summon> some, int row)
        => some.Exists(s => s.Cell.Y == row && s.IsSlow && m_before.Opponent.StepsTo(s.Cell.X) >= m_before.Opponent.SpawnColumns);

    private void NoteGuards(Relic last)
    {
        outlook.Guard = GuardIn(imagined, m_me, last.Cell.Y);
        outlook.Threat = ThreatIn(imagined, m_opponent, last.Cell.Y) + rivalCards.SuddenStrength;
        outlook.Barriers = Math.Min(outlook.Barriers, CountBarriers(imagined, last.In(imagined)));
    }

    private void NoteWay(Relic relic)
    {
        if (IsOpen(imagined, relic, PieceReading.LONG))
            outlook.Open.Add(relic.Cell.Y);
        else if (IsSought(imagined, relic, PieceReading.LONG))
            outlook.Sought.Add(relic.Cell.Y);
    }

    private void NoteSiege(Relic relic)
    {
        int row = relic.Cell.Y;
        if (relic.IsGone)
        {
            outlook.Falling.Add(row);
            outlook.Open.Add(row);
        }
        if (relic.IsGone || IsBesieged(imagined, relic))
            outlook.Reached.Add(row);
        if (relic.IsGone || IsPressed(imagined, relic))
            outlook.Pressed.Add(row);
    }

    private void NoteDead()
    {
        // Who came from the own deck and changed sides goes home as he dies.
        var dead = m_opponent.Graveyard.Concat(m_me.Graveyard).Select(static c => c.Number).Where(present.RivalCards.Contains).ToList();
        outlook.Fallen = Math.Max(outlook.Fallen, dead.Count);
        int converts = m_me.Graveyard.Count(c => present.RivalCards.Contains(c.Number));
        outlook.Losses = Math.Min(outlook.Losses, CountDead(m_me) - CountDead(m_before) - converts);
        outlook.Dying = InBoth(outlook.Dying, dead);
        outlook.IsThrownAway = outlook.IsThrownAway
            && m_me.Graveyard.Exists(c => c.Number == idea!.Value.Card.Number || c.Number == outlook.Arrived);
    }

    /// <summary>Somebody stands there who couldn't get on. Who has only just come, and has a free way, walks on in the next turn.</summary>
    private bool IsStuck(Cell cell)
    {
        if (imagined.SummonAt(cell) is not { } s || s.Owner != m_me)
            return false;
        if (present.Fight.SummonAt(cell) is not { } before || before.Number != s.Number)
            return false;
        if (!before.IsSick || !s.Walks)
            return true;
        var next = m_me.StepFrom(cell);
        return imagined.SummonAt(next) is { } other && (other.Owner != m_me || IsStuck(next));
    }

    /// <summary>Somebody behind that cell who couldn't walk on because of who stands there; if it is only for now, the strongest.</summary>
    private Summon? FindHeldUp(Cell cell)
    {
        if (imagined.SummonAt(cell) is not { } obstacle)
            return null;
        var behind = present.Own.FindAll(s => s.Walks && s.Cell.IsBehind(cell, m_before));
        // Who never walks is in everybody's way.
        if (!obstacle.Walks)
            return behind.FirstOrDefault();
        var late = behind.FindAll(s => !s.IsSick && Math.Abs(cell.X - s.Cell.X) <= s.Movement);
        return late.Exists(s => IsHeldUp(s, cell)) ? late.MaxBy(static s => s.Strength) : null;
    }

    /// <summary>He stands right behind it, or has run home because he couldn't get on.</summary>
    private bool IsHeldUp(Summon s, Cell cell)
        => s.Number == imagined.SummonAt(m_opponent.StepFrom(cell))?.Number || m_me.Hand.Exists(c => c.Number == s.Card!.Number);

    /// <summary>What all fights show that have been imagined by now.</summary>
    private static HashSet<int> InBoth(HashSet<int>? before, IEnumerable<int> now)
    {
        if (before == null)
            return [.. now];
        before.IntersectWith(now);
        return before;
    }
}
