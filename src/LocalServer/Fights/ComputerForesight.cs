using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.ComputerIdeas;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>
/// What comes of a play, in points of attack and life: the fight is imagined with it, then the creatures of both sides walk and strike as they
/// stand, for two turns of each. Cards do there what they do in the fight, so new ones need nothing here.
/// </summary>
/// <remarks>The numbers were found by fights of the computer against itself with others.</remarks>
internal sealed class ComputerForesight(Fight fight, FightPlayer player)
{
    // The end of a fight in this turn or the next, and one that somebody may still prevent.
    private const double WON = 1000, WON_LATER = 150;

    // What makes one defence of a fight that seems lost better than another: each point of those who come for the last true relics.
    private const double ATTACKER = 3;

    // Relics, by what they are and for each point of life; the last true one counts for more.
    private const double TRUE = 10, TRUE_LIFE = 2, FALSE = 1.5, FALSE_LIFE = 0.3, LAST = 10;

    // What is left of a relic's worth when a rival has come before it: no creature can get at him any more.
    private const double BESIEGED = 0.6;

    // Who breaks a relic goes back to the hand. That is no loss, though he stands before it no longer.
    private const double BREAKER = 3;

    // Creatures, for each point and each step towards a relic.
    private const double ATTACK = 1, LIFE = 0.8, ABILITY = 1.2, SHIELD = 2, RANGE = 1.5, STEP = 0.25;

    // What a creature counts for in the row of the last true relic that is left to take, behind another one where there is only a relic to defend,
    // and where there is nothing to take or to defend.
    private const double AIMED = 2, SPARE = 0.4, IDLE = 0.25;

    // On its way to a relic that everybody knows to be true, by as much as it has lost.
    private const double KNOWN = 1.15, WORN = 0.1;

    // So many creatures of a row are of use; the next one waits for long, and those behind him twice as long.
    private const int USEFUL_IN_ROW = 2;
    private const double WAITING = 0.4;

    // The attack of one behind whom others wait for long, too.
    private const int WEAK = 1;

    // One who walks so many times as far as another soon stands behind him, and one who walks so many steps more if he is near him.
    private const int FAR_SLOWER = 3, SLOWER = 3;

    // Who walks and never strikes ends before the rival's relic and closes that row for good: this much, shared by the rows that are left to win in.
    private const double PLUG = 14;

    // A true relic to which nobody comes, or with guards who are so many times as strong as the rivals there, and less with weaker ones. The last
    // one wants so many points of attack and life more there than the other side has, and each that is missing counts, for the rival's less.
    private const double GUARDED = 6, ENOUGH = 0.67, LAST_UNGUARDED = 1.2, RIVALS_UNGUARDED = 0.5;
    private const int LAST_GUARD = 8;

    // Cards of the hand, of which the last ones before it is full count for nothing.
    private const double CARD = 2, CARD_COST = 0.8, USUAL_COST = 2.5, DEAREST = 6, PAYABLE = 0.5;
    private const int USEFUL_CARDS = 8;

    // A pile of fewer cards than these is short: each further one that is drawn costs this much more than the one before.
    private const int SHORT_PILE = 13;
    private const double LAST_CARDS = 0.7;

    // A card for which the hand has no room.
    private const double BURNT = 3;

    // When all cards cost a point more.
    private const double DEARER = 3;

    // Of a large reserve most lapses in the turn in which it is used.
    private const double RESERVE = 1.2, HOARD = 0.3;
    private const int USEFUL_RESERVE = 5;

    private const double TRAP = 1, TRAP_COST = 0.6, BUSH = 1.5, AREA = 0.5;

    // A child laughs at who kills his own, even if it is worth it.
    private const double OWN_KILL = 10, OWN_AREA_WOUND = 1.5;

    // What it costs to have so many free cells left in the first column.
    private static readonly double[] s_crowded = [4, 2, 1, 0];

    // How much the state after each walk counts: the own side's first.
    private static readonly double[] s_moments = [0.25, 0.3, 0.25, 0.2];

    // The same without those at which a spell for one turn still holds.
    private static readonly double[] s_later = [0, 0, 0.6, 0.4];

    // A trap of the opponent may be any: of two fights it hurts in one, and sends home in the other.
    private static readonly AoeCardData s_trap = new() { AoeType = AoeType.Trap };
    private static readonly CardRule[][] s_trapRules =
    [
        [new() { When = RuleMoment.Entered, Do = RuleEffect.Damage, Value = new ConstIntegerValue(3) }],
        [new() { When = RuleMoment.Entered, Do = RuleEffect.Recall }],
    ];

    private readonly List<Relic> m_truths = FindTruths(fight, player);
    // By the numbers of their cards.
    private readonly HashSet<int> m_rivals = [.. fight.SummonsOf(player.Opponent).Select(static s => s.Card!.Number)];
    private readonly HashSet<int> m_harmless = [.. fight.SummonsOf(player.Opponent).Where(static s => !s.Strikes).Select(static s => s.Number)];
    private readonly bool m_hasTraps = fight.Objects.Any(o => o is Area { Data.AoeType: AoeType.Trap } && o.Owner != player);

    // What the opponent was seen to take back and can break through with: who strikes as he arrives, and strength for all.
    private readonly List<FightCard> m_threats = [.. player.Opponent.Hand.Where(static c => c.IsShown && (IsSudden(c) || Cheers(c)))];

    /// <summary>Whether only one own true relic is left.</summary>
    public bool HasOneLeft => m_truths.Count == 1;

    /// <summary>Without an idea the turn ends at once.</summary>
    /// <param name="idea">The play.</param>
    /// <param name="next">Further plays, as far as they are still possible then.</param>
    public ComputerOutlook Of(Idea? idea, params Idea[] next) => Of(idea, isWasted: false, next, s_moments);

    /// <summary>What a card does, beside one that is only thrown away. One that holds for a turn counts by what it leaves behind.</summary>
    public double EffectOf(Idea idea, params Idea[] next)
    {
        double[] moments = idea.Card.Rules.Any(static r => r.Until is RuleEnd.TurnEnd or RuleEnd.NextTurn) ? s_later : s_moments;
        return Of(idea, isWasted: false, next, moments).Worth - Of(idea, isWasted: true, next, moments).Worth;
    }

    /// <summary>The own dead cards that a play brings back to the hand.</summary>
    public List<FightCard> FindReturned(Idea idea)
    {
        var imagined = fight.Imagine(new ImaginedThrows(0));
        var me = player.In(imagined);
        imagined.Plays.Carry(me, idea.Card.In(imagined), idea.Aim.In(imagined), idea.SecondAim?.In(imagined));
        return player.Graveyard.FindAll(c => me.Hand.Exists(h => h.Number == c.Number));
    }

    /// <summary>The number of the card that he would play after that one.</summary>
    public int? FindNext(Idea idea)
    {
        var imagined = fight.Imagine(new ImaginedThrows(0));
        var me = player.In(imagined);
        imagined.Plays.Carry(me, idea.Card.In(imagined), idea.Aim.In(imagined), idea.SecondAim?.In(imagined));
        // Nobody knows what he will draw, nor thinks of two returns in a row.
        me.Hand.RemoveAll(c => player.Pile.Exists(p => p.Number == c.Number) || Returns(c));
        return new ComputerPlayer(imagined, me, new FightThrows(0)).Choose()?.Card.Number;
    }

    private ComputerOutlook Of(Idea? idea, bool isWasted, Idea[] next, double[] moments)
    {
        bool isCreature = idea?.Card.Data is SummonCardData;
        var outlook = new ComputerOutlook { IsThrownAway = isCreature, IsBack = isCreature };
        var chance = new ImaginedThrows(0);
        outlook.Worth = Imagine(chance);
        if (chance.WereAsked || m_hasTraps)
            outlook.Worth = (outlook.Worth + Imagine(new(1))) / 2;
        // A lot has more ends than two.
        if (chance.WereDrawn)
            outlook.Worth = outlook.Worth / 2 + (Imagine(new(0, seed: 1)) + Imagine(new(1, seed: 1))) / 4;
        return outlook;

        double Imagine(ImaginedThrows throws)
        {
            var imagined = fight.Imagine(throws);
            var me = player.In(imagined);
            double truth = Forget(imagined, me.Opponent, s_trapRules[throws.Which]);
            if (isWasted)
                me.Hand.Remove(idea!.Value.Card.In(imagined));
            Play(imagined, isWasted ? null : idea, next, outlook);
            return Walk(imagined, idea, truth, moments, outlook);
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
            outlook.IsFruitful |= me.Hand.Count >= player.Hand.Count;
            outlook.IsTamed |= play is { Card.Data: SummonCardData { Attack: > 0 }, Aim.Cell: { } cell } && imagined.SummonAt(cell) is { Attack: 0 }
                && imagined.SummonsOf(me).Count(s => s.Cell.Y == cell.Y) > 1;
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
        outlook.Burnt = Math.Max(outlook.Burnt, me.Overdrawn - player.Overdrawn);
        outlook.Sacrificed = Math.Max(outlook.Sacrificed, killed - onAreas);
        outlook.Doomed = Math.Max(outlook.Doomed, onAreas + imagined.SummonsOf(me).Count(s => IsDoomed(imagined, s, onAny: true)));
    }

    /// <summary>Gives the worth.</summary>
    private double Walk(Fight imagined, Idea? idea, double truth, double[] moments, ComputerOutlook outlook)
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
                outlook.KeptAtWorst = Math.Min(outlook.KeptAtWorst, CountKeptAtWorst(imagined));
            if (imagined.End == null)
                imagined.Turns.Finish(mover);
            if (imagined.End != null)
                end = Math.Min(end, i);
            sum += moments[i] * Weigh(imagined, me, truth, end < 2 ? WON : WON_LATER);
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
            (outlook.Guard, outlook.Threat) = (GuardIn(m_truths[0].Cell.Y, imagined, me), StrengthIn(m_truths[0].Cell.Y, imagined, me.Opponent));
        outlook.HeldUp = idea is { Card.Data: SummonCardData, Aim.Cell: { } cell } ? FindHeldUp(cell, imagined) : null;
        outlook.RivalLifeNow = Math.Min(outlook.RivalLifeNow, LifeOf(imagined, me.Opponent));
        outlook.IsBack = outlook.IsBack && me.Hand.Exists(c => c.Number == idea!.Value.Card.Number);
        outlook.Trodden = Math.Max(outlook.Trodden, trodden);
        outlook.ToWin = Math.Max(outlook.ToWin, FindTruths(imagined, me.Opponent).Sum(static r => r.Life));
        (outlook.Taken ??= [.. FindFallen(imagined, me.Opponent)]).IntersectWith(FindFallen(imagined, me.Opponent));
    }

    private static int CountDead(FightPlayer side) => side.Graveyard.Count(static c => c.Data is SummonCardData);

    private static int LifeOf(Fight imagined, FightPlayer side)
        => imagined.SummonsOf(side).Sum(static s => s.Life + s.Armor) + imagined.RelicsOf(side).Sum(static r => r.IsGone ? 0 : r.Life);

    private static IEnumerable<int> FindFallen(Fight imagined, FightPlayer side) => imagined.RelicsOf(side).Where(static r => r.IsGone).Select(static r => r.Cell.Y);

    private void NoteRivalsWalk(Fight imagined, Idea? idea, ComputerOutlook outlook)
    {
        var me = player.In(imagined);
        var dead = me.Opponent.Graveyard.Select(static c => c.Number).Where(m_rivals.Contains).ToList();
        outlook.Fallen = Math.Max(outlook.Fallen, dead.Count);
        outlook.Losses = Math.Max(outlook.Losses, CountDead(me) - CountDead(player));
        (outlook.Dying ??= [.. dead]).IntersectWith(dead);
        outlook.RivalLife = Math.Min(outlook.RivalLife, LifeOf(imagined, me.Opponent));
        outlook.IsThrownAway = outlook.IsThrownAway && me.Graveyard.Exists(c => c.Number == idea!.Value.Card.Number);
        var left = FindTruths(imagined, me);
        outlook.Kept = Math.Min(outlook.Kept, HasOneLeft ? left.Sum(static r => r.Life) : left.Count);
        foreach (var relic in m_truths.Select(r => r.In(imagined)))
        {
            if (relic.IsGone)
                outlook.Falling.Add(relic.Cell.Y);
            if (relic.IsGone || IsBesieged(imagined, relic))
                outlook.Reached.Add(relic.Cell.Y);
        }
    }

    /// <summary>The opponent's turn has begun. Who strikes at once comes for the true relic that has least to hold him off. 0 where nothing is known.</summary>
    private int CountKeptAtWorst(Fight imagined)
    {
        if (m_threats.Count == 0)
            return 0;
        var worst = imagined.Imagine(new ImaginedThrows(0));
        var opponent = worst.Players[player.Opponent.Number];
        foreach (var card in opponent.Hand.Where(c => m_threats.Exists(t => t.Number == c.Number)).OrderByDescending(IsSudden).ToList())
        {
            if (worst.End != null || worst.Costs.FindObstacle(opponent, card) != null)
                continue;
            var relics = worst.RelicsOf(opponent.Opponent);
            var aims = worst.Aiming.SpotsFor(card, opponent, card.Data.CastTarget).Where(s => s.Cell is not { } cell || relics[cell.Y] is { IsTrue: true, IsGone: false })
                .OrderBy(s => s.Cell is { } cell ? (relics[cell.Y].Life + StrengthIn(cell.Y, worst, opponent.Opponent), -opponent.StepsTo(cell.X)) : default);
            foreach (var aim in aims.Take(1))
                worst.Plays.Carry(opponent, card, aim, null);
        }
        if (worst.End == null)
            worst.Turns.Finish(opponent);
        return FindTruths(worst, opponent.Opponent).Count;
    }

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

    private static List<Relic> FindTruths(Fight fight, FightPlayer side) => [.. fight.RelicsOf(side).Where(static r => r is { IsTrue: true, IsGone: false })];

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

    private double Weigh(Fight imagined, FightPlayer me, double truth, double won)
    {
        if (imagined.End is { } end)
            return end.Winner == null ? 0 : end.Winner == me ? won : -won - ATTACKER * m_truths.Sum(r => StrengthIn(r.Cell.Y, imagined, me.Opponent));
        return OfSide(imagined, me, 1) - OfSide(imagined, me.Opponent, truth);
    }

    private double OfSide(Fight imagined, FightPlayer side, double truth)
    {
        double sum = OfRelics(imagined, side, truth) + OfHand(side) + OfPile(side) + HOARD * side.Reserve + (RESERVE - HOARD) * Math.Min(side.Reserve, USEFUL_RESERVE);
        Span<int> inRows = stackalloc int[imagined.Options.Rows];
        for (int i = 0; i < imagined.Objects.Count; i++)
        {
            var o = imagined.Objects[i];
            if (o.Owner != side)
                continue;
            sum += o switch
            {
                Summon s => OfCreature(imagined, s, inRows[s.Cell.Y]),
                Area { Data.AoeType: AoeType.Trap } a => TRAP + TRAP_COST * a.Card!.Cost,
                Area { Data.AoeType: AoeType.Bush } => BUSH,
                Area { Data.AoeType: not AoeType.Prism } => AREA,
                _ => 0,
            };
            if (o is Summon)
                inRows[o.Cell.Y]++;
        }
        sum += OfGuards(imagined, side);
        int free = 0;
        for (int row = 0; row < imagined.Options.Rows; row++)
            free += imagined.IsFree(new(side.RelicColumn + side.Forward, row)) ? 1 : 0;
        return sum - s_crowded[Math.Min(free, s_crowded.Length - 1)];
    }

    private double OfGuards(Fight imagined, FightPlayer side)
    {
        var relics = FindTruths(imagined, side);
        if (relics is [var last])
            return -(side.Number == player.Number ? LAST_UNGUARDED : RIVALS_UNGUARDED) * Math.Max(0, LAST_GUARD + StrengthIn(last.Cell.Y, imagined, side.Opponent) - GuardIn(last.Cell.Y, imagined, side));
        // Which of the opponent's are true may be known of the last one alone.
        if (side.Number != player.Number || KeepsSecret(player))
            return 0;
        double guarded = 0;
        foreach (var relic in relics)
        {
            int threat = StrengthIn(relic.Cell.Y, imagined, side.Opponent);
            guarded += threat == 0 ? 1 : Math.Min(1, GuardIn(relic.Cell.Y, imagined, side) / (ENOUGH * threat));
        }
        return GUARDED * guarded;
    }

    /// <summary>Nobody turns back: who is nearer to the relic than any rival stops him, and who is still at home also one who may come.</summary>
    private static int GuardIn(int row, Fight imagined, FightPlayer side)
    {
        int nearest = FightOptions.COLUMNS;
        for (int i = 0; i < imagined.Objects.Count; i++)
        {
            if (imagined.Objects[i] is Summon s && s.Owner != side && s.Cell.Y == row)
                nearest = Math.Min(nearest, side.StepsTo(s.Cell.X));
        }
        return StrengthIn(row, imagined, side, nearest < FightOptions.COLUMNS ? nearest : FightOptions.COLUMNS / 2);
    }

    /// <param name="row">The row.</param>
    /// <param name="imagined">The fight.</param>
    /// <param name="side">Whose creatures.</param>
    /// <param name="within">Only those that are fewer steps from home.</param>
    private static int StrengthIn(int row, Fight imagined, FightPlayer side, int within = FightOptions.COLUMNS)
    {
        int sum = 0;
        for (int i = 0; i < imagined.Objects.Count; i++)
        {
            if (imagined.Objects[i] is Summon s && s.Owner == side && s.Cell.Y == row && side.StepsTo(s.Cell.X) < within)
                sum += (s.Strikes ? s.Attack : 0) + s.Life + s.Armor;
        }
        return sum;
    }

    private double OfRelics(Fight imagined, FightPlayer side, double truth)
    {
        double sum = 0;
        int left = 0;
        foreach (var relic in imagined.RelicsOf(side).Where(r => !r.IsGone))
        {
            bool isKnown = side.Number == player.Number || fight.RelicsOf(player.Opponent)[relic.Cell.Y].IsRevealed;
            double isTrue = !relic.IsTrue ? 0 : isKnown ? 1 : truth;
            left += relic.IsTrue ? 1 : 0;
            // Nobody hurries to break one that is known to be false.
            double toBreak = side.Number != player.Number && isTrue > 0 ? BREAKER : 0;
            sum += isTrue * (IsBesieged(imagined, relic) ? BESIEGED : 1) * (TRUE + TRUE_LIFE * relic.Life) + (1 - isTrue) * (FALSE + FALSE_LIFE * relic.Life) + toBreak + OfShields(relic);
        }
        return left == 1 ? sum - LAST : sum;
    }

    private static bool IsBesieged(Fight imagined, Relic relic)
        => imagined.SummonAt(relic.Cell with { X = relic.Cell.X + relic.Owner.Forward }) is { Strikes: true } s && s.Owner != relic.Owner;

    /// <summary>Who has none left loses.</summary>
    private static double OfPile(FightPlayer side) => -LAST_CARDS * Math.Pow(Math.Max(0, SHORT_PILE - side.Pile.Count), 2) / 2;

    /// <summary>What the opponent holds is unknown but for its number, and so is what one will draw.</summary>
    private double OfHand(FightPlayer side)
    {
        // Those that every further turn can pay for needn't wait.
        bool isSmall = side.Number == player.Number && side.TurnPoints >= fight.Options.MaxActionPoints && side.Hand.Sum(c => IsKnown(c) ? c.Cost : USUAL_COST) <= side.TurnPoints;
        return (isSmall ? PAYABLE : 1) * side.Hand.Take(USEFUL_CARDS).Sum(c => CARD + CARD_COST * (IsKnown(c) ? Math.Min(c.Cost, DEAREST) : USUAL_COST))
            - DEARER * side.CostChanges.Sum(static c => c.Sets || c.IsFinal ? 0 : c.Value);

        bool IsKnown(FightCard card) => side.Number == player.Number && !player.Pile.Exists(p => p.Number == card.Number);
    }

    /// <param name="imagined">The fight.</param>
    /// <param name="s">The creature.</param>
    /// <param name="others">How many of its side in its row are counted already.</param>
    private double OfCreature(Fight imagined, Summon s, int others)
    {
        double worth = LIFE * (s.Life + s.Armor) + (s.Strikes ? ATTACK * s.Attack + (s.Range != null ? RANGE : 0) : 0) + OfShields(s);
        if (!s.IsSilenced && s.Card!.ActsLater)
            worth += ABILITY;
        bool isBlocked = IsBlocked(imagined, s);
        if (others >= USEFUL_IN_ROW || isBlocked)
            worth *= others > USEFUL_IN_ROW ? WAITING / 2 : WAITING;
        if (s.Owner.Number == player.Number && IsDoomed(imagined, s))
            return -worth;
        // Who knows that a relic is false neither walks to it nor stands before it.
        bool knows = s.Owner.Number == player.Number;
        var aim = imagined.RelicsOf(s.Owner.Opponent)[s.Cell.Y];
        if (knows && s is { Walks: true, CanStrike: false } && aim is { IsTrue: true, IsGone: false })
            return worth - PLUG / imagined.RelicsOf(aim.Owner).Count(static r => r is { IsTrue: true, IsGone: false });
        if (s.Walks && !aim.IsGone && (aim.IsTrue || !knows))
        {
            bool isKnown = knows && fight.RelicsOf(player.Opponent)[s.Cell.Y].IsRevealed;
            double share = isBlocked ? 1 : IsLast(imagined, aim) ? AIMED : isKnown ? KNOWN + WORN * (aim.FullLife - aim.Life) : 1;
            return share * worth + STEP * s.Owner.StepsTo(s.Cell.X) * Math.Min(s.Attack, 4) / 2;
        }
        var home = imagined.RelicsOf(s.Owner)[s.Cell.Y];
        return worth * (home.IsGone || (knows && !home.IsTrue && (home.IsRevealed || !KeepsSecret(player))) ? IDLE : others == 0 ? 1 : SPARE);
    }

    /// <summary>Whether a far slower one is before it, or a weaker one who will take long. At home that one may be there to keep the others back.</summary>
    private static bool IsBlocked(Fight imagined, Summon s)
    {
        int steps = s.Owner.StepsTo(s.Cell.X), behind = Math.Max(steps, FightOptions.COLUMNS / 2 - 1);
        for (int i = 0; i < imagined.Objects.Count; i++)
        {
            if (imagined.Objects[i] is not Summon o || o.Owner != s.Owner || o.Cell.Y != s.Cell.Y)
                continue;
            int lead = s.Owner.StepsTo(o.Cell.X) - steps, faster = s.Movement - o.Movement;
            if (IsFarSlower(o, s) || (faster >= SLOWER && lead <= faster) ? lead > 0 : o.Attack <= WEAK && o.Attack < s.Attack && steps + lead > behind)
                return true;
        }
        return false;
    }

    private static bool IsFarSlower(Summon one, Summon other) => !IsSlow(other) && (IsSlow(one) || FAR_SLOWER * one.Movement <= other.Movement);

    /// <summary>Whether the fight is won with it.</summary>
    private static bool IsLast(Fight imagined, Relic relic) => relic.IsTrue && imagined.RelicsOf(relic.Owner).Count(static r => r is { IsTrue: true, IsGone: false }) == 1;

    /// <summary>What will keep blows off that nobody strikes yet.</summary>
    private static double OfShields(Mortal m)
        => SHIELD * (m.Resistance - m.Vulnerability + (m.HitLimit != null ? 1 : 0) + (m.Has(SummonProperty.Aegrin) ? 1 : 0) + (m.Has(SummonProperty.Invulnerable) ? 2 : 0));

    /// <summary>Whether it will die on thorns once the way is free: on those of its own side, or on any.</summary>
    public static bool IsDoomed(Fight imagined, Summon s, bool onAny = false) => s.Walks && FindThorns(imagined, s, onAny) >= s.Life + s.Armor;

    /// <summary>The damage of the own thorns that lie in its way, or of any there, also of those that it won't reach so soon.</summary>
    private static int FindThorns(Fight imagined, Summon s, bool onAny)
    {
        int sum = 0;
        for (int x = s.Cell.X + s.Owner.Forward; imagined.IsOnBoard(new(x, s.Cell.Y)); x += s.Owner.Forward)
        {
            if (imagined.AreaAt(new(x, s.Cell.Y)) is { Data.AoeType: AoeType.Glyph } a && (onAny || a.Owner == s.Owner))
                sum += a.Data.Effects.OfType<DamageData>().Sum(d => imagined.Values.Of(d, new(a.Owner) { Card = a.Card, Holder = a, Aim = new(s) }, new(s)));
        }
        return sum;
    }

    /// <summary>Chance as one may expect it: of two fights each coin succeeds in one, and a die or a lot is low in one and high in the other.</summary>
    private sealed class ImaginedThrows(int which, ulong seed = 0) : FightThrows(seed)
    {
        private int m_next = which;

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

        private int Turn()
        {
            WereAsked = true;
            return m_next++ % 2;
        }
    }
}
