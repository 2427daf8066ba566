using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.ComputerIdeas;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>One choice of the computer. It looks only at what a player in its place would see.</summary>
internal sealed class ComputerPlayer(Fight fight, FightPlayer player, FightThrows throws)
{
    private const int DEAR = 5;

    // A weak machine thinks of so many ideas in a fifth of a second. Hardly any turn has more.
    private const int MOST = 240;

    // So many points are too many to let them lapse, and so few nobody misses.
    private const int MANY = 3, FEW = 1;

    // With no more cards than these the end of the pile is in sight.
    private const int LAST_TURNS = 3;

    // With so many cards in the hand one more or less is nothing.
    private const int PLENTY = 7;

    // And with no more than these there is hardly a choice.
    private const int SMALL_HAND = 3;

    // What a play has to bring, and what may be lost by it when points would lapse: hardly more than what the card counts for in the hand, and less
    // than that where it is of no use.
    private const double GAIN = 0.05, SPARE = -6, USELESS = -2.5;

    // The same for a creature in a row that matters, where it will have its turn, and for a spell without a target.
    private const double QUEUED = -9;

    // What a spell has to do. With points that would lapse, half of it is enough for the best one, and a quarter if it has no target.
    private const double EFFECT = 2;

    // What makes even a scratch worth it, since somebody else wins his duel by it; and the same of a free one.
    private const double MUCH = 7, FREE = 3;

    // So much life a blow has to take that fells nobody.
    private const int WOUNDS = 5;

    // Between two good plays the cheaper one leaves more for others.
    private const double PRICE = 0.6;

    // What stands open today may be guarded tomorrow: a relic that falls in this turn, and one that everybody knows to be true.
    private const double AT_ONCE = 4, FOR_SURE = 14;

    // Who holds up his own creature looks clumsy, even where it costs little, unless the new one is that much stronger.
    private const double CLUMSY = 20, FAR_STRONGER = 1.5;

    // For a true relic that nobody reaches. One that also outlasts the cards which the rival is known to hold counts as many times as there are rows.
    private const double OUT_OF_REACH = 8;

    // What a play of a small purpose loses beside others, or one whose creature dies alone, and one without any, which also has to bring that much more.
    private const double ASIDE = 4, AIMLESS = 8;

    // Who slips at most so often in 100 only overlooks cards, for a whole turn: nobody sees that. It costs much, so there are fewer of them than slips.
    private const int CAREFUL = 50;
    private const double OVERLOOKED = 0.5;

    // A slip is a play that is at least this part as good as the best.
    private const double SENSIBLE = 0.2;

    // So often in 100 who always slips takes any play that does no harm.
    private const int ALWAYS = 100, WILD = 14;

    // Attack and life of a strong guard of the last true relic, and what may be lost by placing one; the same for any guard of another true relic,
    // for one of the last whom nobody threatens yet, and for one who can hold the door instead of one who can't.
    private const int STRONG = 8;
    private const double GUARDING = 14, CLOSING = 9, WAITING = 12, HOLDING = 9;

    // So many plays are tried two by two where none is enough alone, and so many of each card.
    private const int TRIED_TOGETHER = 12, TRIED_OF_CARD = 3;

    private readonly ComputerIdeas m_ideas = new(fight, player);
    private readonly ComputerForesight m_foresight = new(fight, player);

    // What comes of ending the turn at once.
    private ComputerOutlook m_idle = new();
    private bool m_isSlip;
    private int m_slips;

    /// <summary>The next cards may be lost.</summary>
    private bool IsHandFull => player.Hand.Count >= fight.Options.HandLimit - 1;

    /// <summary>Which cards of the opening hand go back.</summary>
    public IEnumerable<int> ChooseSwaps() => player.Hand.Where(c => c.Cost >= DEAR).Select(c => c.Number);

    /// <summary>The best play there is, at random among equals; null when none is worth it.</summary>
    /// <param name="slips">How often in 100 another sensible play will do.</param>
    public Idea? Choose(int slips = 0)
    {
        var ideas = m_ideas.FindAll();
        if (ideas.Count == 0)
            return null;
        if (ideas.Count > MOST)
        {
            throws.Shuffle(ideas);
            ideas.RemoveRange(MOST, ideas.Count - MOST);
        }
        m_idle = m_foresight.Of(null);
        if (m_idle.IsWon)
            return player.ActionPoints < MANY ? null : FindPrecaution(ideas);
        // Nobody relies on a victory that may still be prevented.
        bool isDecided = !Enumerable.Range(0, fight.Options.Rows).Any(row => m_ideas.MayBeTrue(row) && !m_idle.SoonTaken!.Contains(row));
        (m_ideas.Taken, m_ideas.SoonTaken) = (m_idle.Taken!, isDecided ? m_idle.Taken! : m_idle.SoonTaken!);
        m_slips = slips;
        m_isSlip = slips > CAREFUL && throws.Below(ALWAYS) < slips;
        var judged = ideas.ConvertAll(Judge);
        var sane = judged.FindAll(IsSane);
        if (FindVictory(sane) is { } victory)
            return victory.Idea;

        // The own true relics come next, however good anything else looks.
        int saved = CountSaved(m_idle), most = sane.Select(j => CountSaved(j.Outlook)).Append(saved).Max();
        bool isUrgent = most > saved;
        var safe = sane.FindAll(j => CountSaved(j.Outlook) == most);
        // Nor may a single play that only delays the end hide two that keep a relic.
        if ((!isUrgent || safe.TrueForAll(j => j.Outlook.Kept <= m_idle.Kept)) && FindRescue(sane) is { } rescue)
            return rescue.Idea;
        // Where nothing in the hand can help, luck may, or something in the pile.
        if (!isUrgent && m_idle.IsDefeated && safe.TrueForAll(static j => j.Outlook.IsDefeated)
            && ((m_idle.MayWin ? null : FindVictory(sane, mayFail: true)) ?? safe.Find(j => !j.Idea.NeedsReserve && Brings(j))) is { } hope)
            return hope.Idea;
        // A known true relic of the rival's that falls now is worth more than one that is only in danger.
        bool mayTrade = m_idle.Falling.Count == 0 && safe.Exists(j => FindTaken(j.Outlook).Any(row => fight.RelicsOf(player.Opponent)[row].IsRevealed));
        if (!isUrgent && !mayTrade && FindLastStand(safe) is { } stand)
            return stand.Idea;
        var good = safe.FindAll(j => isUrgent || IsWorthy(j));
        bool mayRest = !isUrgent && player.ActionPoints <= FEW && player.ActionPoints < player.TurnPoints && !IsHandFull;
        bool isWild = slips == ALWAYS && throws.Below(ALWAYS) < WILD;
        if ((Pick(good.FindAll(j => !IsOverlooked(j)), isUrgent, isWild) ?? (mayRest ? null : Pick(good.FindAll(IsOverlooked), isUrgent, isWild))) is not { } chosen)
            return (FindBlow(safe) ?? FindReturn(safe) ?? FindSupply(safe))?.Idea;
        // What costs nothing and strikes somebody down comes first.
        if (!isUrgent && !m_isSlip && safe.FindAll(j => fight.Costs.Of(j.Card) == 0 && IsKill(j.Idea, j.Outlook) && j.Gain > GAIN).MaxBy(static j => j.Gain) is { } gift)
            return gift.Idea;
        if (!isUrgent && !m_isSlip && FindBlow(safe, chosen) is { } blow)
            return blow.Idea;
        var seen = sane.FindAll(j => !IsOverlooked(j));
        var plays = IsOverlooked(chosen) ? sane : seen;
        return Place(FindDraw(chosen, seen) ?? FindSeed(chosen, judged) ?? FindFirst(chosen, seen) ?? Fill(chosen, plays), plays).Idea;

        // Nor one that breaks a relic at once.
        bool IsOverlooked(Judged j) => Overlooks(j.Card) && j.Outlook.Taken!.Count <= m_idle.Taken!.Count;
    }

    /// <summary>For this whole turn, but not one that the opponent knows him to hold.</summary>
    private bool Overlooks(FightCard card) => m_slips <= CAREFUL && !card.IsShown
        && new FightThrows((ulong)((card.Data.Id.Value + card.Number) * ALWAYS + player.Turn)).Below(ALWAYS) < OVERLOOKED * m_slips;

    /// <summary>Who loses by an empty pile doesn't empty it sooner.</summary>
    private bool Brings(Judged play) => Draws(play.Card) && play.Outlook.IsFruitful
        && (m_idle.Kept == 0 || player.Pile.Count > LAST_TURNS || play.Card.Rules.All(static r => r.Do != RuleEffect.Draw));

    /// <summary>The fight is as good as won. Something may still come between, so who has points to spare guards his relics.</summary>
    private Idea? FindPrecaution(List<Idea> ideas)
        => ideas.FindAll(i => !i.NeedsReserve && i.Card.Data is SummonCardData && m_ideas.IsTrue(i.Aim.Cell!.Value.Y) && !m_ideas.MayKillOwn(i.Card)
            && m_foresight.Of(i) is { IsWon: true, IsStillborn: false, Sacrificed: 0 })
            .OrderByDescending(i => fight.Costs.Of(i.Card)).Cast<Idea?>().FirstOrDefault();

    private Judged Judge(Idea idea)
    {
        var outlook = m_foresight.Of(idea);
        var purpose = outlook.IsTamed && !GuardsLast(idea) ? Purpose.None : m_ideas.PurposeOf(idea);
        // Who is struck down was worth it, unless he would only have sat there.
        if (purpose != Purpose.Plain && IsKill(idea, outlook) && !(idea.Aim.Piece is Summon s && Sits(s)))
            purpose++;
        double taken = FindTaken(outlook).Sum(row => AT_ONCE + (fight.RelicsOf(player.Opponent)[row].IsRevealed ? FOR_SURE : 0));
        double reach = m_isSlip ? 0 : OUT_OF_REACH * (RateReach(outlook) - RateReach(m_idle));
        double gain = outlook.Worth - m_idle.Worth + taken + reach - (IsClumsy(idea, outlook) ? CLUMSY : 0) - (purpose == Purpose.None && !IsHandFull ? AIMLESS : 0);
        bool diesAlone = outlook.IsThrownAway && outlook.Fallen <= m_idle.Fallen && !m_foresight.HasOneLeft;
        double drawback = (purpose != Purpose.Plain || outlook.HeldUp != null ? ASIDE : 0) + (diesAlone ? ASIDE : 0);
        return new(idea, outlook, purpose, gain, gain - PRICE * fight.Costs.Of(idea.Card) - drawback, RateSafety(outlook));
    }

    /// <summary>The rows whose relics may be true and break in this turn by the play.</summary>
    private IEnumerable<int> FindTaken(ComputerOutlook outlook) => outlook.Taken!.Where(row => !m_idle.Taken!.Contains(row) && m_ideas.MayBeTrue(row));

    /// <summary>To hold up one's own, but for a far stronger one who goes himself, and for a guard no weaker than the other who meets a rival before a true relic, if the other wouldn't have struck anybody.</summary>
    private bool IsClumsy(Idea idea, ComputerOutlook outlook)
    {
        if (outlook.HeldUp is not { } own || idea.Aim.Cell is not { } cell)
            return false;
        // He would only have walked away from the last relic, and nobody else is there.
        if (m_foresight.HasOneLeft && m_idle.Guard == 0 && m_ideas.IsTrue(cell.Y) && outlook.RivalLifeNow <= m_idle.RivalLifeNow)
            return false;
        int strength = StrengthOf(idea.Card), others = own.Attack + own.Life;
        return (IsRooted(idea.Card) || strength < FAR_STRONGER * others)
            && (strength < others || outlook.RivalLifeNow > m_idle.RivalLifeNow || !m_ideas.IsTrue(cell.Y) || !player.IsInHalf(cell) || !m_ideas.HasRivalAhead(cell));
    }

    private static int StrengthOf(FightCard card) => card.Data is SummonCardData data ? (card.Values?.Attack ?? data.Attack) + (card.Values?.Life ?? data.Life) : 0;

    /// <summary>The relics that outlast the rival's next walk, and one more for a fight that his second one won't decide.</summary>
    private int CountSaved(ComputerOutlook outlook) => (m_foresight.HasOneLeft ? Math.Min(outlook.Kept, 1) : outlook.Kept) + (!m_idle.IsDefeated || outlook.IsHeld ? 1 : 0);

    /// <summary>First the relics that are saved. But for a slip, then those that are out of reach.</summary>
    private int RateSafety(ComputerOutlook outlook) => fight.Options.Rows * fight.Options.Rows * CountSaved(outlook) + (m_isSlip ? 0 : RateReach(outlook));

    /// <summary>First the true relics that outlast the rival's known cards too, then those that nobody reaches.</summary>
    private int RateReach(ComputerOutlook outlook) => fight.Options.Rows * outlook.KeptAtWorst - outlook.Reached.Count;

    /// <summary>Whatever it is worth, some plays look like mistakes to everybody, unless they may win at once or save a relic.</summary>
    private bool IsSane(Judged play)
    {
        var (idea, outlook) = (play.Idea, play.Outlook);
        bool saves = CountSaved(outlook) > CountSaved(m_idle), fells = outlook.Fallen > m_idle.Fallen;
        bool isSafer = play.Safety > RateSafety(m_idle), isHarmless = outlook.RivalLife >= m_idle.RivalLife;
        bool wins = outlook.IsWon || (outlook.MayWin && !m_idle.MayWin);
        if (wins || outlook.IsStillborn || IsBlunder())
            return wins;
        return saves || !(outlook.Burnt > 0 || (outlook.Wakes && !fells) || m_ideas.MayKillOwn(idea.Card)
            || (!isSafer && (IsClumsy(idea, outlook) || IsPlug() || (outlook.IsBack && isHarmless)))
            || IsPassedOn() || IsIdle() || IsLost() || (!GuardsLast(idea) && IsWaste()) || IsInVain());

        // To hurt who lives on and hurts one's own for it.
        bool IsPassedOn() => IsBlow(idea.Card) && !outlook.Fells && fight.SummonsOf(player).Count > 0 && idea.Aim.Piece is Summon { IsSilenced: false } s && s.Owner != player
            && s.Card!.Rules.Any(static r => r is { When: RuleMoment.Wounded, Do: RuleEffect.Damage, On.Count: > 0 });

        // Who stays where there is nothing to guard, and only strikes.
        bool IsIdle() => IsRooted(idea.Card) && fight.RelicsOf(player)[play.Cell.Y].IsGone && !idea.Card.ActsLater && !idea.Card.Data.Effects.Any(static e => e is ShooterRangeData);

        // Who comes behind the backs of all rivals to a row without a relic to break, and does nothing as he comes.
        bool IsLost() => play is { IsCreature: true, Purpose: Purpose.None } && !fells && fight.RelicsOf(player.Opponent)[play.Cell.Y].IsGone
            && m_ideas.HasRivalBehind(play.Cell) && !m_ideas.HasRivalAhead(play.Cell) && !idea.Card.ActsLater && !idea.Card.ActsAt(RuleMoment.Arrives) && !idea.Card.ActsAt(RuleMoment.Played);

        // Who never strikes can only guard, and comes to a stop before a relic that others could break.
        bool IsPlug() => idea.Card.Data is SummonCardData data && !IsRooted(idea.Card) && data.Properties.Contains(SummonProperty.DontStrike)
            && (m_ideas.MayBeTrue(play.Cell.Y) || !m_ideas.IsTrue(play.Cell.Y) || m_ideas.HasRivalBehind(play.Cell));

        // To kill one's own. For a true relic one may be, and for the last one more, but not on own areas in this very turn, nor later if the relic isn't saved by it.
        bool IsBlunder() => (m_foresight.HasOneLeft && saves) || (GuardsLast(idea) && !m_ideas.HasThornsAhead(play.Cell)) ? outlook.Trodden > m_idle.Trodden : outlook.Doomed > m_idle.Doomed || outlook.Sacrificed > (saves ? 1 : 0);

        // Who is struck down without hurting or delaying anybody, or for another; who comes behind a rival's back, to be struck down or to stay for
        // good, and takes nobody along.
        bool IsWaste() => (outlook.IsThrownAway && ((isHarmless && !isSafer && !m_idle.Reached.Contains(play.Cell.Y)) || Does(idea.Card, RuleEffect.Guard)))
            || ((outlook.IsThrownAway || IsRooted(idea.Card)) && !fells && m_ideas.HasRivalBehind(play.Cell));

        // For who never walks: speed, and strength that fells nobody more. For who is about to step on thorns and die: any strength.
        bool IsInVain() => (idea.SecondAim ?? idea.Aim).Piece is Summon s && s.Owner == player && (s.Walks
            ? !fells && outlook.Doomed >= m_idle.Doomed && Does(idea.Card, RuleEffect.Attack) && ComputerForesight.IsDoomed(fight, s, onAny: true)
            : Does(idea.Card, RuleEffect.Movement) || (Does(idea.Card, RuleEffect.Attack) && !fells));
    }

    /// <summary>Before the last relic anybody will do as long as its guards are weaker than who comes for it.</summary>
    private bool GuardsLast(Idea idea)
        => m_foresight.HasOneLeft && m_idle.Guard < STRONG + m_idle.Threat && idea is { Card.Data: SummonCardData, Aim.Cell: { } cell }
            && m_ideas.IsTrue(cell.Y) && m_ideas.HasRivalAhead(cell) && !m_ideas.HasRivalBehind(cell);

    private bool IsWorthy(Judged play)
    {
        bool canWait = play.Purpose == Purpose.Plain && (play.IsCreature || play.Idea.Aim.Cell == null);
        double least = player.ActionPoints >= MANY || player.Hand.Count >= PLENTY ? (canWait ? QUEUED : play.Purpose == Purpose.None ? USELESS : SPARE)
            : GuardsLast(play.Idea) ? SPARE : play.Purpose == Purpose.Small && Cheers(play.Card) ? ASIDE : GAIN;
        return play.Gain > least && (!IsScratch() || m_foresight.EffectOf(play.Idea) > (fight.Costs.Of(play.Card) > 0 ? MUCH : FREE));

        // A blow that fells nobody and wounds little, a push for who only waits behind another, or anything against who is lost anyway and takes nobody along.
        bool IsScratch() => !MakesRoom(play) && play.Idea is { Card.Data: SpellCardData, Aim.Piece: Summon s } && s.Owner != player && play.Outlook.Losses >= m_idle.Losses
            && ((m_idle.Dying!.Contains(s.Card!.Number) && play.Outlook.Dying!.IsSubsetOf(m_idle.Dying)) || (play.Outlook.Fallen <= m_idle.Fallen
                && (Does(play.Card, RuleEffect.Push) ? m_ideas.HasRivalBehind(s.Cell)
                    : IsBlow(play.Card) && !play.Outlook.Fells && (!s.Strikes || m_idle.RivalLife - play.Outlook.RivalLife < WOUNDS))));
    }

    /// <summary>Somebody who would live otherwise.</summary>
    private bool IsKill(Idea idea, ComputerOutlook outlook) => IsBlow(idea.Card) && outlook.Fells && outlook.Fallen > m_idle.Fallen;

    private static bool IsBlow(FightCard card) => card.Data is SpellCardData && card.Data.Effects.Any(static e => e is DamageData);

    /// <summary>A free card does little, but one more would be lost to a full hand.</summary>
    private bool MakesRoom(Judged play) => IsHandFull && fight.Costs.Of(play.Card) == 0;

    /// <param name="good">What is left to choose from; spells that do too little are taken out.</param>
    /// <param name="isUrgent">Each of them is needed for a relic.</param>
    /// <param name="isWild">Any will do.</param>
    private Judged? Pick(List<Judged> good, bool isUrgent, bool isWild)
    {
        while (good.MaxBy(static j => j.Score) is { } best)
        {
            double enough = isWild ? double.MinValue : m_isSlip && best.Score > 0 ? best.Score * SENSIBLE : best.Score;
            // Nobody overlooks that a true relic is about to fall, nor that the last one stands open.
            var chosen = throws.OneOf(good.FindAll(j => j.Score >= enough && j.Outlook.Kept >= best.Outlook.Kept && j.Outlook.Guard >= best.Outlook.Guard
                && (best.Outlook.HeldUp != null || j.Outlook.HeldUp == null)));
            // A full hand tempts to throw cards away, and so does a slip.
            double effect = MakesRoom(chosen) ? -EFFECT / 4
                : chosen != best || player.ActionPoints < MANY ? EFFECT
                : chosen.Idea.Aim.Cell != null ? EFFECT / 2 : IsHandFull ? -EFFECT : EFFECT / 4;
            if (isUrgent || chosen.IsCreature || FindTaken(chosen.Outlook).Any() || m_foresight.EffectOf(chosen.Idea) > effect)
                return chosen;
            good.Remove(chosen);
        }
        return null;
    }

    /// <summary>Who can pay for both draws first: something better may come.</summary>
    private Judged? FindDraw(Judged chosen, List<Judged> plays)
        => Draws(chosen.Card) ? null : plays.Find(j => Draws(j.Card) && j.Score > 0 && CanPayBoth(chosen, j) && m_foresight.EffectOf(j.Idea) > EFFECT);

    /// <summary>
    /// A creature and a spell for several come in the order that makes most of both. Strength for all comes last, and no spell comes whose target
    /// another one would hit better.
    /// </summary>
    private Judged? FindFirst(Judged chosen, List<Judged> plays)
    {
        return plays.Where(j => CanPayBoth(chosen, j) && (chosen.IsCreature
                ? IsWide(j) && !Cheers(j.Card) && IsBestThere(j) && m_foresight.EffectOf(j.Idea) > EFFECT
                : j.IsCreature && IsWide(chosen) && IsWorthy(j)))
            .OrderByDescending(static j => j.Score).Take(TRIED_OF_CARD).FirstOrDefault(IsBetterFirst);

        static bool IsWide(Judged j) => j.Card.Data is SpellCardData && j.Card.Rules.Any(static r => r.On.Count > 0 && r.Do is RuleEffect.Damage or RuleEffect.Attack or RuleEffect.Armor);

        bool IsBestThere(Judged j) => j.Idea.Aim.Cell == null || !plays.Exists(o => o.Idea.Aim == j.Idea.Aim && o.Score > j.Score);

        bool IsBetterFirst(Judged other) => m_foresight.Of(other.Idea, chosen.Idea) is var both && RateSafety(both) >= chosen.Safety && both.Worth > chosen.Outlook.Worth + (chosen.IsCreature ? 0 : SpareBeside(chosen))
            && both.Worth > m_foresight.Of(chosen.Idea, other.Idea).Worth + GAIN;
    }

    /// <summary>Who turns some of his creatures into others first brings more of those, even if they would be lost as they are.</summary>
    private Judged? FindSeed(Judged chosen, List<Judged> plays)
    {
        if (chosen.IsCreature || !chosen.Card.Rules.Any(static r => r.On.Count > 0 && r.Do == RuleEffect.Transform))
            return null;
        (Judged? First, double Worth) best = (null, chosen.Outlook.Worth + SpareBeside(chosen));
        foreach (var first in plays.Where(j => CanPayBoth(j, chosen) && !IsClumsy(j.Idea, j.Outlook) && (j.IsCreature || j.Card.Rules.Any(static r => r.Do == RuleEffect.Summon)))
            .GroupBy(static j => j.Card).SelectMany(static g => g.OrderByDescending(static j => j.Score).Take(TRIED_OF_CARD)))
        {
            var both = m_foresight.Of(first.Idea, chosen.Idea);
            if (both.Worth > best.Worth && RateSafety(both) >= chosen.Safety && both.Worth > m_foresight.Of(chosen.Idea, first.Idea).Worth + EFFECT / 2)
                best = (first, both.Worth);
        }
        return best.First;
    }

    /// <summary>Points that would lapse are for somebody anyway.</summary>
    private double SpareBeside(Judged spell) => player.ActionPoints - fight.Costs.Of(spell.Card) >= MANY ? SPARE : 0;

    /// <summary>The last useful place is for whoever does most there, at any price, if points would lapse.</summary>
    private Judged Fill(Judged chosen, List<Judged> plays)
    {
        if (m_isSlip || player.ActionPoints < MANY || !chosen.IsCreature || chosen.Purpose == Purpose.None || chosen.Idea.SecondAim != null
            || plays.Exists(j => j.IsCreature && j.Purpose != Purpose.None && j.Cell != chosen.Cell))
            return chosen;
        return plays.Where(j => j.IsCreature && !j.Idea.NeedsReserve && j.Cell == chosen.Cell && j.Safety >= chosen.Safety && j.Purpose >= chosen.Purpose
            && (j.Outlook.HeldUp == null || chosen.Outlook.HeldUp != null)).MaxBy(j => m_foresight.EffectOf(j.Idea)) ?? chosen;
    }

    private bool CanPayBoth(Judged one, Judged other) => fight.Costs.Of(one.Card) + fight.Costs.Of(other.Card) <= player.ActionPoints;

    /// <summary>
    /// The same creature in a place where it is needed more. A strong one guards the last true relic as long as nobody else does, and anybody
    /// while rivals come for it. Before any true relic somebody stands between it and a rival; if he couldn't stop him, another one who can.
    /// </summary>
    private Judged Place(Judged play, List<Judged> plays)
    {
        if (!play.IsCreature)
            return play;
        if (m_ideas.IsTrue(play.Cell.Y) && m_ideas.HasRivalAhead(play.Cell))
        {
            return Holds(play) ? play : plays.Where(j => j.IsCreature && !j.Idea.NeedsReserve && j.Cell.Y == play.Cell.Y && Holds(j)
                && j.Safety >= play.Safety && j.Score > Math.Max(0, play.Score - HOLDING)).MaxBy(static j => j.Score) ?? play;
        }
        bool isAimed = fight.RelicsOf(player.Opponent)[play.Cell.Y] is { IsTrue: true, IsRevealed: true, IsGone: false };
        if (!m_foresight.HasOneLeft)
            return isAimed ? play : Divert(j => IsGap(j.Cell), CLOSING);
        bool isStrong = StrengthOf(play.Card) >= STRONG;
        int threat = m_idle.Threat;
        return play.Outlook.Guard < STRONG + threat && (threat > 0 || (!isAimed && (isStrong || play.Outlook.Guard == 0)))
            ? Divert(j => j.Outlook.Guard > play.Outlook.Guard && (threat > 0 || j.Purpose != Purpose.None), threat > 0 ? GUARDING : WAITING) : play;

        static bool Holds(Judged j) => !j.Outlook.IsThrownAway || !j.Outlook.Reached.Contains(j.Cell.Y);

        Judged Divert(Predicate<Judged> isNeeded, double loss)
            => plays.Where(j => j.Card == play.Card && (j.Outlook.HeldUp == null || (m_foresight.HasOneLeft && !IsClumsy(j.Idea, j.Outlook))) && isNeeded(j) && j.Safety >= play.Safety && j.Score >= play.Score - loss).MaxBy(static j => j.Score) ?? play;
    }

    /// <summary>Whether a creature there would be the only one between a true relic and a rival, or who is known to come from the hand at once.</summary>
    private bool IsGap(Cell cell)
    {
        if (!m_ideas.IsTrue(cell.Y) || m_ideas.HasRivalBehind(cell))
            return false;
        var nearest = fight.Objects.OfType<Summon>().Where(s => s.Cell.Y == cell.Y).MinBy(s => player.StepsTo(s.Cell.X));
        return nearest is { Strikes: true, Walks: true } && nearest.Owner != player
            || (player.Opponent.Hand.Exists(static c => c.IsShown && IsSudden(c)) && (nearest == null || !player.IsInHalf(nearest.Cell)));
    }

    /// <summary>No true relic is given up without a fight, even where that can't keep it: whoever is missed least steps before it.</summary>
    private Judged? FindLastStand(List<Judged> plays)
        => plays.Where(j => j.IsCreature && !j.Idea.NeedsReserve && !m_ideas.HasRivalBehind(j.Cell) && m_ideas.HasRivalIn(j.Cell.Y)
            && (m_idle.Falling.Contains(j.Cell.Y) || (!m_isSlip && m_idle.Reached.Contains(j.Cell.Y) && IsGap(j.Cell)))).MaxBy(static j => j.Score);

    /// <summary>A play that wins in this turn, or the first of two that do.</summary>
    /// <param name="plays">What is left to choose from.</param>
    /// <param name="mayFail">Chance or a trap may still prevent it.</param>
    private Judged? FindVictory(List<Judged> plays, bool mayFail = false)
    {
        if (plays.Find(j => Wins(j.Outlook)) is { } play)
            return play;
        if (!plays.Exists(j => j.Outlook.ToWin < fight.Options.RelicLife) && (m_idle.ToWin > fight.Options.RelicLife || !fight.SummonsOf(player).Exists(IsNearRelic)))
            return null;
        var tried = plays.Where(static j => !j.IsCreature || IsSudden(j.Card) || j.Idea.SecondAim != null).OrderBy(static j => j.Outlook.ToWin).ThenByDescending(static j => j.Score)
            .GroupBy(static j => j.Card).SelectMany(static g => g.Take(TRIED_OF_CARD)).Take(TRIED_TOGETHER).ToList();
        return tried.Where(j => mayFail || j.Outlook.ToWin < m_idle.ToWin || j.Outlook.Fells || j.Outlook.Fallen > m_idle.Fallen).FirstOrDefault(first => tried.Exists(next => Wins(m_foresight.Of(first.Idea, next.Idea))));

        bool Wins(ComputerOutlook outlook) => mayFail ? outlook.MayWin : outlook.IsWon;

        bool IsNearRelic(Summon s) => s is { Strikes: true, Walks: true, IsSick: false } && m_ideas.MayBeTrue(s.Cell.Y) && s.Cell.X * player.Forward + s.Movement >= player.LastColumn * player.Forward;
    }

    /// <summary>The first of two plays that only together keep a true relic. Somebody may be able to come only after the first.</summary>
    private Judged? FindRescue(List<Judged> plays)
    {
        if (m_idle.Falling.Count == 0)
            return null;
        var tried = plays.Where(j => j.Idea.Aim.Cell is not { } cell || m_idle.Falling.Contains(cell.Y)).OrderByDescending(static j => j.Score)
            .GroupBy(static j => j.Card).SelectMany(static g => g.Take(TRIED_OF_CARD)).OrderByDescending(static j => j.Score).Take(TRIED_TOGETHER).ToList();
        (Judged? First, double Worth) best = (null, double.MinValue);
        foreach (var first in tried)
        {
            foreach (var both in tried.Select(static j => j.Idea).Concat(FindLateGuards(first.Idea)).Select(next => m_foresight.Of(first.Idea, next)))
            {
                if (both.Kept > m_idle.Kept && both.Trodden <= m_idle.Trodden && both.Worth > best.Worth)
                    best = (first, both.Worth);
            }
        }
        return best.First;
    }

    /// <summary>Creatures for a relic that falls, who can only come after that play: it brings them back, or makes room for them.</summary>
    private IEnumerable<Idea> FindLateGuards(Idea first)
    {
        var returned = !first.NeedsReserve && Returns(first.Card) ? m_foresight.FindReturned(first).FindAll(static c => c.Data is SummonCardData) : [];
        var ideas = returned.SelectMany(m_ideas.FindPlaces).Where(i => m_idle.Falling.Contains(i.Aim.Cell!.Value.Y));
        return first.Aim.Piece is Summon { Cell: var cell } s && s.Owner != player && player.StepsTo(cell.X) <= player.SpawnColumns && m_idle.Falling.Contains(cell.Y)
            ? ideas.Concat(player.Hand.Where(static c => c.Data is SummonCardData).DistinctBy(static c => c.Data.Id).Select(c => new Idea(c, new(cell), null, NeedsReserve: false))) : ideas;
    }

    /// <summary>The first of two or three blows that fell the same creature only together.</summary>
    /// <param name="plays">What is left to choose from.</param>
    /// <param name="rather">What he would play otherwise; the blows have to be better.</param>
    private Judged? FindBlow(List<Judged> plays, Judged? rather = null)
    {
        (Judged? First, double Worth) best = (null, m_idle.Worth + GAIN);
        var blows = player.Hand.FindAll(c => IsBlow(c) && c != rather?.Card && !Overlooks(c));
        foreach (var first in plays.Where(j => blows.Contains(j.Card) && j.Idea.Aim.Piece is Summon s && s.Owner != player
            && !m_idle.Dying!.Contains(s.Card!.Number) && j.Outlook.Fallen <= m_idle.Fallen))
        {
            // Some are only for the wounded, so that they aren't among the plays.
            foreach (var next in Others(first.Card))
            {
                Try(first, first.Idea with { Card = next });
                foreach (var last in Others(first.Card, next))
                    Try(first, first.Idea with { Card = next }, first.Idea with { Card = last });
            }
        }
        return best.First;

        IEnumerable<FightCard> Others(params FightCard[] thrown) => blows.Where(c => !thrown.Contains(c)).DistinctBy(static c => c.Data.Id);

        // After the first one the others still have to look better than anything else.
        void Try(Judged first, params Idea[] next)
        {
            int later = next.Sum(i => fight.Costs.Of(i.Card));
            if (fight.Costs.Of(first.Card) + later > player.ActionPoints)
                return;
            var all = m_foresight.Of(first.Idea, next);
            double drawback = first.Purpose switch { Purpose.Plain => 0, Purpose.Small => ASIDE, _ => ASIDE + AIMLESS };
            if (all.Fallen > m_idle.Fallen && all.Worth > best.Worth && all.Worth - drawback > m_idle.Worth
                && (rather == null || all.Worth - first.Outlook.Worth - PRICE * later - drawback > rather.Score) && m_foresight.EffectOf(first.Idea, next) > EFFECT)
                best = (first, all.Worth);
        }
    }

    /// <summary>Brings back a card that he would play at once.</summary>
    private Judged? FindReturn(List<Judged> plays)
        => plays.DistinctBy(static j => j.Card).FirstOrDefault(j => !j.Idea.NeedsReserve && Returns(j.Card)
            && m_foresight.FindNext(j.Idea) is { } next && player.Graveyard.Exists(c => c.Number == next));

    /// <summary>Who has hardly a card left draws some, as long as the pile lasts for a few turns.</summary>
    private Judged? FindSupply(List<Judged> plays)
        => player.Hand.Count > SMALL_HAND || player.Pile.Count <= LAST_TURNS + 1 ? null
            : plays.Find(static j => !j.Idea.NeedsReserve && Draws(j.Card) && !Returns(j.Card) && j.Outlook.IsFruitful);

    /// <summary>An idea that has been thought through.</summary>
    /// <param name="Gain">What it brings, beside ending the turn at once.</param>
    /// <param name="Score">What it is compared by.</param>
    private sealed record Judged(Idea Idea, ComputerOutlook Outlook, Purpose Purpose, double Gain, double Score, int Safety)
    {
        public FightCard Card => Idea.Card;
        public bool IsCreature => Card.Data is SummonCardData;

        /// <summary>Of a creature or an area.</summary>
        public Cell Cell => Idea.Aim.Cell!.Value;
    }
}
