using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.ComputerCounts;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

/// <summary>
/// What comes of a play, in points of attack and life: the fight is imagined with it, then the creatures of both sides walk and strike as they
/// stand, for two turns of each. Cards do there what they do in the fight, so new ones need nothing here.
/// </summary>
/// <remarks>The numbers were found by fights of the computer against itself with others.</remarks>
internal sealed class ComputerForesight(Fight fight, FightPlayer player)
{
    // The end of a fight in this turn or the next, and one that somebody may still prevent.
    private const double WON = 1000, WON_LATER = 150;

    // A card for which the hand has no room.
    private const double BURNT = 3;

    // What each point is worth that the opponent needs to play somebody again.
    private const double TEMPO = 1;

    // A child laughs at who kills his own, even if it is worth it.
    private const double OWN_KILL = 10, OWN_AREA_WOUND = 1.5;

    // Of two blows that do the same, one rather spares his own.
    private const double OWN_WOUND = 0.3;

    // How much the state after each walk counts: the own side's first.
    private static readonly double[] s_moments = [0.25, 0.3, 0.25, 0.2];

    // The same without those at which a spell for one turn still holds.
    private static readonly double[] s_later = [0, 0, 0.6, 0.4];

    // A weak machine imagines so many fights in less than half a second.
    private const int ENOUGH = 1000;

    // A trap of the opponent may be any: of two fights it hurts in one, and sends home in the other. Where both are won, it does nothing in a third one.
    private static readonly AoeCardData s_trap = new() { AoeType = AoeType.Trap };
    private static readonly CardRule[][] s_trapRules =
    [
        [new() { When = RuleMoment.Entered, Do = RuleEffect.Damage, Value = new ConstIntegerValue(4) }],
        [new() { When = RuleMoment.Entered, Do = RuleEffect.Recall }],
        [],
    ];

    private readonly ComputerScales m_scales = new(fight, player);
    private readonly List<Summon> m_own = fight.SummonsOf(player);
    private readonly List<Relic> m_truths = FindTruths(fight, player);
    // By the numbers of their cards.
    private readonly HashSet<int> m_rivals = [.. fight.SummonsOf(player.Opponent).Select(static s => s.Card!.Number)];
    private readonly HashSet<int> m_harmless = [.. fight.SummonsOf(player.Opponent).Where(static s => !s.Strikes).Select(static s => s.Number)];
    private readonly bool m_hasTraps = fight.Objects.Any(o => o is Area { Data.AoeType: AoeType.Trap } && o.Owner != player);

    private readonly Dictionary<Course, ComputerOutlook> m_known = [];
    private int m_imagined;

    // What the opponent was seen to take and can break through with: who strikes as he arrives, strength for all, and a blow at a guard.
    private readonly List<FightCard> m_threats = [.. player.Opponent.Hand.Where(c => c.IsShown && (c.IsSudden || c.Strengthens || IsPaidBlow(c)))];

    // Who leaps to any cell as his turn begins, and would break the last relic at one blow.
    private readonly List<Summon> m_leapers = FindTruths(fight, player) is not [var last] ? []
        : fight.SummonsOf(player.Opponent).FindAll(s => s is { Strikes: true, IsSilenced: false } && s.Attack >= last.Life && s.Card!.Leaps);

    /// <summary>Whether only one own true relic is left.</summary>
    public bool HasOneLeft => m_truths.Count == 1;

    /// <summary>He has thought for long: what he has found by now has to do.</summary>
    public bool IsTired => m_imagined > ENOUGH;

    /// <summary>Without an idea the turn ends at once.</summary>
    /// <param name="idea">The play.</param>
    /// <param name="next">Further plays, as far as they are still possible then.</param>
    public ComputerOutlook Of(Idea? idea, params Idea[] next) => Of(new Course(idea, null, next, s_moments));

    /// <summary>What a card does, beside one that is only thrown away. One that holds for a turn counts by what it leaves behind.</summary>
    public double EffectOf(Idea idea, params Idea[] next)
    {
        double[] moments = idea.Card.Rules.Any(static r => r.Until is RuleEnd.TurnEnd or RuleEnd.NextTurn) ? s_later : s_moments;
        return Of(new Course(idea, null, next, moments)).Worth - Of(new Course(null, idea.Card, next, moments)).Worth;
    }

    /// <summary>What he could play after those, as far as he can know.</summary>
    public List<Idea> FindLater(Idea idea, params Idea[] next)
    {
        var imagined = After(idea, out var me);
        Play(imagined, null, next, new());
        HideDrawn(me);
        return imagined.End == null ? new ComputerIdeas(imagined, me).FindAll() : [];
    }

    /// <summary>What he would play after that one, in the imagined fight.</summary>
    public Idea? FindNext(Idea idea)
    {
        var imagined = After(idea, out var me);
        return new ComputerPlayer(imagined, me, new FightThrows(0)).Choose();
    }

    /// <summary>A glance at two plays, much quicker than to think them through: whether they seem to win at once.</summary>
    public bool SeemToWin(Idea idea, Idea next)
    {
        var imagined = After(idea, out var me);
        Play(imagined, null, [next], new());
        LetWalk(imagined, me, isFirst: true);
        return imagined.End?.Winner == me;
    }

    /// <summary>
    /// The same of several plays: what they seem to keep of the own true relics, as <see cref="ComputerOutlook.Kept"/> tells it, whether the fight isn't lost by the next
    /// walk, and how strong those are who come for the relics by then.
    /// </summary>
    public (int Kept, bool IsHeld, int Threat) SeemToKeep(Idea idea, params Idea[] next)
    {
        var imagined = After(idea, out var me);
        Play(imagined, null, next, new());
        LetWalk(imagined, me, isFirst: true);
        LetWalk(imagined, me.Opponent);
        int kept = CountKept(imagined, me), threat = m_truths.Sum(r => StrengthIn(r.Cell.Y, imagined, me.Opponent));
        LetWalk(imagined, me);
        LetWalk(imagined, me.Opponent);
        return (kept, imagined.End?.Winner != me.Opponent, threat);
    }

    /// <summary>The fight right after a play. What he draws by it isn't in his hand, since nobody knows it before.</summary>
    private Fight After(Idea idea, out FightPlayer me)
    {
        var imagined = Copy(new(0));
        me = player.In(imagined);
        Forget(imagined, me.Opponent, s_trapRules[0]);
        if (idea.NeedsReserve)
            imagined.Plays.UseReserve(me);
        imagined.Plays.Carry(me, idea.Card.In(imagined), idea.Aim.In(imagined), idea.SecondAim?.In(imagined));
        HideDrawn(me);
        return imagined;
    }

    private Fight Copy(ImaginedThrows throws)
    {
        m_imagined++;
        return fight.Imagine(throws);
    }

    private void HideDrawn(FightPlayer me) => me.Hand.RemoveAll(c => player.Pile.Exists(p => p.Number == c.Number));

    private static int CountTraps(Fight some, FightPlayer me) => some.Objects.Count(o => o is Area { Data.AoeType: AoeType.Trap } && o.Owner != me);

    private static void LetWalk(Fight imagined, FightPlayer mover, bool isFirst = false)
    {
        if (isFirst)
            ((ImaginedThrows)imagined.Throws).EndPlays();
        else if (imagined.End == null)
            imagined.Turns.Start(mover, 0);
        if (imagined.End == null)
            imagined.Turns.Finish(mover);
    }

    private int CountKept(Fight imagined, FightPlayer me) => FindTruths(imagined, me) is var left && HasOneLeft ? left.Sum(static r => r.Life) : left.Count;

    private ComputerOutlook Of(Course course)
    {
        if (!m_known.TryGetValue(course, out var known))
            m_known[course] = known = Follow(course);
        return known;
    }

    private ComputerOutlook Follow(Course course)
    {
        var idea = course.Idea;
        bool isCreature = idea?.Card.Data is SummonCardData;
        var outlook = new ComputerOutlook { IsThrownAway = isCreature, IsBack = isCreature };
        var chance = new ImaginedThrows(0);
        outlook.Worth = Imagine(chance);
        if (chance.WereAsked || m_hasTraps)
            outlook.Worth = (outlook.Worth + Imagine(new(1))) / 2;
        if (m_hasTraps && outlook.IsWon)
            outlook.Worth = (2 * outlook.Worth + Imagine(new(2))) / 3;
        // A lot has more ends than two.
        if (chance.WereDrawn)
            outlook.Worth = outlook.Worth / 2 + (Imagine(new(0, seed: 1)) + Imagine(new(1, seed: 1))) / 4;
        return outlook;

        double Imagine(ImaginedThrows throws)
        {
            var imagined = Copy(throws);
            var me = player.In(imagined);
            double truth = Forget(imagined, me.Opponent, s_trapRules[throws.Which]);
            if (course.Wasted is { } wasted)
                me.Hand.Remove(wasted.In(imagined));
            Play(imagined, idea, course.Next, outlook);
            throws.EndPlays();
            // Also of who has only just come.
            int wounds = imagined.SummonsOf(me).Sum(s => Math.Max(0, (m_own.Find(o => o.Number == s.Number)?.Life ?? s.FullLife) - s.Life));
            return Walk(imagined, idea, truth, course.Moments, throws, outlook) - OWN_WOUND * wounds;
        }
    }

    private void Play(Fight imagined, Idea? idea, Idea[] next, ComputerOutlook outlook)
    {
        var me = player.In(imagined);
        if (idea is { } play)
        {
            if (play.NeedsReserve)
                imagined.Plays.UseReserve(me);
            imagined.Plays.Carry(me, play.Card.In(imagined), play.Aim.In(imagined), play.SecondAim?.In(imagined));
            // Some become somebody else as they arrive.
            if (imagined.SummonsOf(me).Find(s => s.Card!.Number == play.Card.Number || (play.Card.Data is SummonCardData && s.Cell == play.Aim.Cell && !m_own.Exists(o => o.Number == s.Number))) is { } arrived)
            {
                (outlook.Strength, outlook.Place, outlook.Arrived) = (arrived.Attack + arrived.Life, arrived.Cell, arrived.Card!.Number);
                outlook.IsTamed |= play.Card.Data is SummonCardData { Attack: > 0 } && arrived.Attack == 0
                    && (imagined.RelicsOf(me)[arrived.Cell.Y].IsGone || imagined.SummonsOf(me).Count(s => s.Cell.Y == arrived.Cell.Y) > 1);
            }
            outlook.Springs |= play.Card.Data is SummonCardData && CountTraps(imagined, me) < CountTraps(fight, player);
            outlook.Bares |= play.Card.SendsOn && m_truths.Exists(r => HasDoorman(m_own, r.Cell.Y) && !HasDoorman(imagined.SummonsOf(me), r.Cell.Y));
            outlook.FellsAim &= play.Aim.Piece is Summon aimed && !imagined.Objects.Any(o => o.Number == aimed.Number);
            outlook.IsFruitful |= me.Hand.Count >= player.Hand.Count;
            // Of a trap he can't know.
            outlook.IsStillborn |= !m_hasTraps && play.Card.Data is SummonCardData && me.Graveyard.Exists(c => c.Number == play.Card.Number);
        }
        foreach (var second in next)
        {
            if (me.Hand.Find(c => c.Data.Id == second.Card.Data.Id && (c.Number == second.Card.Number || player.Hand.Exists(h => h.Number == c.Number))) is not { } card)
                continue;
            if (imagined.Costs.Of(card) > me.ActionPoints)
                imagined.Plays.UseReserve(me);
            imagined.Plays.Play(me, card.Number, Aiming.LocationOf(second.Aim, card.Data.CastTarget),
                second.SecondAim is { } spot ? Aiming.LocationOf(spot, CastTarget.Cell) : null);
        }
        int killed = me.Mishaps - player.Mishaps, onAreas = me.Scratches > player.Scratches ? killed : 0;
        outlook.Fells |= imagined.SummonsOf(me.Opponent).Count < m_rivals.Count;
        outlook.Wakes |= idea != null && imagined.SummonsOf(me.Opponent).Exists(s => s.Strikes && m_harmless.Contains(s.Number));
        outlook.Angers |= idea?.Card.Data is SpellCardData && imagined.SummonsOf(me.Opponent).Exists(s => fight.SummonsOf(player.Opponent).Exists(o => o.Number == s.Number && o.Attack < s.Attack));
        outlook.Pile = Math.Min(outlook.Pile, me.Pile.Count);
        outlook.Burnt = Math.Max(outlook.Burnt, me.Overdrawn - player.Overdrawn);
        outlook.Sacrificed = Math.Max(outlook.Sacrificed, killed - onAreas);
        outlook.Doomed = Math.Max(outlook.Doomed, onAreas + imagined.SummonsOf(me).Count(s => IsDoomed(imagined, s, onAny: true)));
    }

    /// <summary>Who hardly walks, and behind whose back nobody can arrive.</summary>
    private bool HasDoorman(List<Summon> some, int row)
        => some.Exists(s => s.Cell.Y == row && s.IsSlow && player.Opponent.StepsTo(s.Cell.X) >= player.Opponent.SpawnColumns);

    /// <summary>Gives the worth.</summary>
    private double Walk(Fight imagined, Idea? idea, double truth, double[] moments, ImaginedThrows throws, ComputerOutlook outlook)
    {
        var me = player.In(imagined);
        double sum = 0;
        int end = moments.Length, spared = me.Scratches > player.Scratches ? player.Mishaps : me.Mishaps;
        for (int i = 0; i < moments.Length; i++)
        {
            var mover = i % 2 == 0 ? me : me.Opponent;
            if (imagined.End == null && i > 0)
                imagined.Turns.Start(mover, 0);
            if (i == 1)
                NoteKnownCards(imagined, outlook);
            else if (i == 2)
                outlook.Lost = Math.Max(outlook.Lost, me.Overdrawn - player.Overdrawn);
            if (i == 1 && imagined.End == null)
                sum += TEMPO * PlayAgain(imagined, mover);
            if (imagined.End == null)
                imagined.Turns.Finish(mover);
            if (imagined.End != null)
                end = Math.Min(end, i);
            // After a lot it was luck, and any other play changes the lots.
            bool isLuck = throws.WereDrawn && imagined.End?.Winner == me;
            sum += moments[i] * m_scales.Weigh(imagined, me, truth, end < 2 && !isLuck ? WON : WON_LATER);
            if (i == 0)
                NoteOwnWalk(imagined, idea, me.Mishaps - spared, outlook);
            else if (i == 1)
                NoteRivalsWalk(imagined, idea, outlook);
            else if (i == 2)
                (outlook.SoonTaken ??= [.. FindFallen(imagined, me.Opponent)]).IntersectWith(FindFallen(imagined, me.Opponent));
        }
        var winner = imagined.End?.Winner;
        outlook.IsWon &= winner == me && end == 0;
        outlook.MayWin |= winner == me && end == 0;
        outlook.IsDefeated |= winner == me.Opponent;
        outlook.IsHeld &= winner != me.Opponent && end != 2;
        return sum - OWN_KILL * me.Mishaps - OWN_AREA_WOUND * me.Scratches - BURNT * me.Overdrawn;
    }

    private void NoteOwnWalk(Fight imagined, Idea? idea, int trodden, ComputerOutlook outlook)
    {
        var me = player.In(imagined);
        if (HasOneLeft)
            (outlook.Guard, outlook.Threat) = (GuardIn(m_truths[0].Cell.Y, imagined, me), ThreatIn(m_truths[0].Cell.Y, imagined, me.Opponent) + m_threats.Where(c => c.ComesAtOnce(player.Opponent)).Sum(static c => c.Strength));
        (outlook.Stays, outlook.HeldUp) = idea is { Card.Data: SummonCardData } && outlook.Place is { } cell ? (imagined.SummonAt(cell) is { Walks: false }, FindHeldUp(cell, imagined)) : default;
        // Who waits in a queue anyway waits for one more who will walk.
        if (!outlook.Stays && outlook.HeldUp is { } own && Of(null).Queue.Contains(own.Number))
            outlook.HeldUp = null;
        if (idea == null)
            outlook.Queue.UnionWith(imagined.SummonsOf(me).Where(s => IsStuck(new(s.Cell.X + me.Forward, s.Cell.Y))).Select(static s => s.Number));
        outlook.HangsByOne |= HasOneLeft && HangsByOne(imagined, m_truths[0].In(imagined));
        foreach (var relic in m_truths)
        {
            if (IsOpen(imagined, relic.In(imagined), ComputerJudge.LONG))
                outlook.Open.Add(relic.Cell.Y);
            else if (IsSought(imagined, relic.In(imagined), ComputerJudge.LONG))
                outlook.Sought.Add(relic.Cell.Y);
        }
        outlook.RivalLifeNow = Math.Min(outlook.RivalLifeNow, LifeOf(imagined, me.Opponent));
        outlook.IsBack = outlook.IsBack && me.Hand.Exists(c => c.Number == idea!.Value.Card.Number);
        outlook.Trodden = Math.Max(outlook.Trodden, trodden);
        outlook.Traps = Math.Min(outlook.Traps, CountTraps(imagined, me));
        outlook.ToWin = Math.Max(outlook.ToWin, FindTruths(imagined, me.Opponent).Sum(static r => r.Life));
        (outlook.Taken ??= [.. FindFallen(imagined, me.Opponent)]).IntersectWith(FindFallen(imagined, me.Opponent));

        // Who only sleeps, and has a free way, walks on in the next turn.
        bool IsStuck(Cell cell) => imagined.SummonAt(cell) is { } next && next.Owner == me && fight.SummonAt(cell) is { } before && before.Number == next.Number
            && (!before.IsSick || !next.Walks || (new Cell(cell.X + me.Forward, cell.Y) is var ahead && imagined.SummonAt(ahead) is { } other && (other.Owner != me || IsStuck(ahead))));
    }

    private void NoteRivalsWalk(Fight imagined, Idea? idea, ComputerOutlook outlook)
    {
        var me = player.In(imagined);
        // Who came from the own deck and changed sides goes home as he dies.
        var dead = me.Opponent.Graveyard.Concat(me.Graveyard).Select(static c => c.Number).Where(m_rivals.Contains).ToList();
        outlook.Fallen = Math.Max(outlook.Fallen, dead.Count);
        outlook.Losses = Math.Min(outlook.Losses, CountDead(me) - CountDead(player) - me.Graveyard.Count(c => m_rivals.Contains(c.Number)));
        (outlook.Dying ??= [.. dead]).IntersectWith(dead);
        outlook.RivalLife = Math.Min(outlook.RivalLife, LifeOf(imagined, me.Opponent));
        outlook.IsThrownAway = outlook.IsThrownAway && me.Graveyard.Exists(c => c.Number == idea!.Value.Card.Number || c.Number == outlook.Arrived);
        outlook.GuardLeft = HasOneLeft ? Math.Min(outlook.GuardLeft, GuardIn(m_truths[0].Cell.Y, imagined, me)) : 0;
        int kept = CountKept(imagined, me);
        (outlook.Kept, outlook.KeptAtBest) = (Math.Min(outlook.Kept, kept), Math.Max(outlook.KeptAtBest, kept));
        foreach (var relic in m_truths.Select(r => r.In(imagined)))
        {
            if (relic.IsGone)
            {
                outlook.Falling.Add(relic.Cell.Y);
                outlook.Open.Add(relic.Cell.Y);
            }
            if (relic.IsGone || IsBesieged(imagined, relic))
                outlook.Reached.Add(relic.Cell.Y);
            if (relic.IsGone || IsBesieged(imagined, relic, ComputerJudge.LONG))
                outlook.Pressed.Add(relic.Cell.Y);
        }
    }

    /// <summary>The opponent's turn has begun. Who strikes at once comes for the true relic that has least to hold him off, and who leaps anywhere for the last one.</summary>
    private void NoteKnownCards(Fight imagined, ComputerOutlook outlook)
    {
        if (m_threats.Count == 0 && m_leapers.Count == 0)
        {
            outlook.KeptAtWorst = 0;
            return;
        }
        var worst = imagined.Imagine(new ImaginedThrows(0));
        var opponent = worst.Players[player.Opponent.Number];
        LetLeap(worst, opponent);
        // The fastest first, so that nobody is in his way.
        foreach (var card in opponent.Hand.Where(c => m_threats.Exists(t => t.Number == c.Number)).OrderByDescending(c => c.IsSudden ? ((SummonCardData)c.Data).MovementPoint : -1).ToList())
        {
            if (worst.End != null || worst.Costs.FindObstacle(opponent, card) != null)
                continue;
            var relics = worst.RelicsOf(opponent.Opponent);
            if (IsPaidBlow(card))
            {
                // At whoever is the first in the way to a true relic.
                var guards = worst.SummonsOf(opponent).Where(s => s.Strikes && s.Walks && relics[s.Cell.Y] is { IsTrue: true, IsGone: false })
                    .Select(s => worst.SummonsOf(opponent.Opponent).Where(g => g.Cell.Y == s.Cell.Y && opponent.StepsTo(g.Cell.X) > opponent.StepsTo(s.Cell.X)).MinBy(g => opponent.StepsTo(g.Cell.X)))
                    .OfType<Summon>().Where(g => worst.Aiming.SpotsFor(card, opponent, card.Data.CastTarget).Any(s => s.Piece == g)).OrderBy(g => relics[g.Cell.Y].Life);
                foreach (var guard in guards.Take(1))
                    worst.Plays.Carry(opponent, card, new(guard), null);
                continue;
            }
            var aims = worst.Aiming.SpotsFor(card, opponent, card.Data.CastTarget).Where(s => s.Cell is not { } cell || relics[cell.Y] is { IsTrue: true, IsGone: false })
                .OrderBy(s => s.Cell is { } cell && relics[cell.Y].Guard != null).ThenBy(s => s.Cell is { } cell ? (relics[cell.Y].Life + StrengthIn(cell.Y, worst, opponent.Opponent, opponent.Opponent.StepsTo(cell.X)), -opponent.StepsTo(cell.X)) : default);
            foreach (var aim in aims.Take(1))
                worst.Plays.Carry(opponent, card, aim, null);
        }
        if (worst.End == null)
            worst.Turns.Finish(opponent);
        var left = FindTruths(worst, opponent.Opponent);
        outlook.KeptAtWorst = Math.Min(outlook.KeptAtWorst, left.Count);
        outlook.IsSpared &= HasOneLeft && left is [var last] && last.Life >= m_truths[0].Life;
    }

    /// <summary>Right before the last relic, if there is room.</summary>
    private void LetLeap(Fight worst, FightPlayer opponent)
    {
        if (worst.End != null || worst.SummonsOf(opponent).Find(s => m_leapers.Exists(l => l.Number == s.Number)) is not { } leaper)
            return;
        var home = m_truths[0].Cell;
        var door = home with { X = home.X + player.Forward };
        if (worst.IsFree(door))
            worst.Movements.Move(leaper, door, MovementType.Teleport);
    }

    /// <summary>Who was sent home comes back to his row if his side can pay for him, and so does his like whom his death brought to the hand. Gives what that costs it.</summary>
    private int PlayAgain(Fight imagined, FightPlayer opponent)
    {
        int cost = 0;
        foreach (var card in opponent.Hand.ToList())
        {
            if (FindFormer(card) is not { Cell.Y: var row } || imagined.Costs.FindObstacle(opponent, card) != null
                || imagined.Aiming.SpotsFor(card, opponent, card.Data.CastTarget).Where(s => s.Cell is { } cell && cell.Y == row).Cast<Spot?>().FirstOrDefault() is not { } place)
                continue;
            cost += imagined.Costs.Of(card);
            imagined.Plays.Carry(opponent, card, place, null);
        }
        return cost;

        Summon? FindFormer(FightCard card) => fight.SummonsOf(player.Opponent).Find(s => s.Card!.Number == card.Number
            || (s.Card.Data == card.Data && IsNew(card) && opponent.Graveyard.Exists(c => c.Number == s.Card.Number)));

        bool IsNew(FightCard card) => !player.Opponent.Hand.Concat(player.Opponent.Pile).Any(c => c.Number == card.Number);
    }

    private static bool IsPaidBlow(FightCard card) => card.IsBlow && card.Cost > 0;

    /// <summary>Who never walks is in everybody's way.</summary>
    private Summon? FindHeldUp(Cell cell, Fight imagined)
    {
        if (imagined.SummonAt(cell) is { Walks: false })
            return fight.SummonsOf(player).Find(s => s.Walks && s.Cell.Y == cell.Y && player.StepsTo(s.Cell.X) < player.StepsTo(cell.X));
        if (imagined.SummonAt(cell) == null)
            return null;
        var late = fight.SummonsOf(player).FindAll(s => s is { Walks: true, IsSick: false } && s.Cell.Y == cell.Y && player.StepsTo(s.Cell.X) < player.StepsTo(cell.X)
            && Math.Abs(cell.X - s.Cell.X) <= s.Movement);
        // Somebody stands right behind it then, with others behind him, or has run home because he couldn't get on.
        var behind = imagined.SummonAt(new(cell.X - player.Forward, cell.Y));
        var hand = player.In(imagined).Hand;
        return late.Exists(s => s.Number == behind?.Number || hand.Exists(c => c.Number == s.Card!.Number)) ? late.MaxBy(static s => s.Attack + s.Life) : null;
    }

    /// <summary>Makes hidden relics and traps of the opponent such as anybody would expect. Gives how likely a hidden relic is a true one.</summary>
    private static double Forget(Fight imagined, FightPlayer opponent, CardRule[] trapRules)
    {
        foreach (var trap in imagined.Objects.OfType<Area>().Where(a => a.Owner == opponent && a.Data.AoeType == AoeType.Trap))
            trap.Card = new(trap.Card!.Number, trap.Card.Printing, s_trap, opponent, trapRules);
        var hidden = imagined.RelicsOf(opponent).Where(r => !r.IsRevealed && !r.IsGone && !imagined.BlockedRows.Contains(r.Cell.Y)).ToList();
        int truths = hidden.Count(r => r.IsTrue);
        // If they were false, the fight could seem to be won.
        if (truths > 0)
            hidden.ForEach(r => r.Type = OvrinType.Turquoise);
        return truths / (double)Math.Max(hidden.Count, 1);
    }

    /// <summary>What he plays in a turn.</summary>
    /// <param name="Idea">The first play, if there is one.</param>
    /// <param name="Wasted">A card that is thrown away before.</param>
    /// <param name="Next">The other plays.</param>
    /// <param name="Moments">How much the state after each walk counts.</param>
    private readonly record struct Course(Idea? Idea, FightCard? Wasted, Idea[] Next, double[] Moments)
    {
        public bool Equals(Course other) => Idea == other.Idea && Wasted == other.Wasted && Moments == other.Moments && Next.AsSpan().SequenceEqual(other.Next);

        public override int GetHashCode() => Next.Aggregate(HashCode.Combine(Idea, Wasted, Moments), HashCode.Combine);
    }

    /// <summary>Chance as one may expect it: of two fights each coin succeeds in one, and a die or a lot is low in one and high in the other.</summary>
    private sealed class ImaginedThrows(int which, ulong seed = 0) : FightThrows(seed)
    {
        // More than a fight has draws or pieces.
        private const int MANY = 10_000;

        private int m_next = which;
        private readonly ulong m_lots = seed * MANY;
        private int m_draws;

        public int Which { get; } = which;

        public bool WereAsked { get; private set; }

        /// <summary>Whether there was a lot among more than one.</summary>
        public bool WereDrawn { get; private set; }

        public override int Below(int bound)
        {
            WereAsked = true;
            WereDrawn |= bound > 1;
            return Which == 0 ? base.Below(bound) : bound - 1 - base.Below(bound);
        }

        public override int Coin() => 1 + Turn();

        public override int Die() => 2 + 3 * Turn();

        /// <summary>To the middle of his half, whatever else is free: nobody can count on more.</summary>
        internal override Cell Leap(Summon summon, IReadOnlyList<Cell> free)
            => free.MinBy(c => (Math.Abs(c.Y - summon.Cell.Y), Math.Abs(summon.Owner.StepsTo(c.X) - FightOptions.COLUMNS / 4)));

        /// <summary>By a number that each of them keeps from fight to fight: a play changes whom the later lots hit only if somebody comes or goes by it.</summary>
        internal override List<Spot> Draw(IReadOnlyList<Spot> spots, int count)
        {
            // Also where there is nothing to choose, so that one more or less there doesn't change the next lots.
            ulong lot = (m_lots + (ulong)m_draws++) * MANY;
            if (spots.Count <= count)
                return [.. spots];
            (WereAsked, WereDrawn) = (true, true);
            var lots = spots.OrderBy(s => new FightThrows(lot + (ulong)(s.Piece?.Number ?? (MANY / 2) + (s.Cell!.Value.X * FightOptions.COLUMNS) + s.Cell.Value.Y)).Below(int.MaxValue));
            return [.. (Which == 0 ? lots : lots.Reverse()).Take(count)];
        }

        /// <summary>However many lots the plays have drawn, the next ones stay the same.</summary>
        public void EndPlays() => m_draws = MANY / 2;

        private int Turn()
        {
            WereAsked = true;
            return m_next++ % 2;
        }
    }
}
