using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Judging;

/// <summary>
/// What the computer thinks of each play in one moment: what it brings, whether it would look like a mistake, and whether it is worth its
/// points.
/// </summary>
/// <param name="fight">The fight.</param>
/// <param name="player">In whose place it thinks.</param>
/// <param name="sight">What is seen at a glance.</param>
/// <param name="foresight">What comes of a play.</param>
/// <param name="idle">What comes of ending the turn at once.</param>
internal sealed partial class Judge(
    Fight fight, FightPlayer player, Sight sight, Foresight foresight, Outlook idle)
{
    /// <summary>So many points are too many to let them lapse.</summary>
    public const int MANY = 2;

    /// <summary>So many points that lapse everybody sees.</summary>
    public const int VERY_MANY = 4;

    /// <summary>With so many cards in the hand one more or less is nothing.</summary>
    public const int PLENTY = 7;

    /// <summary>What a play has to bring.</summary>
    public const double GAIN = 0.05;

    /// <summary>What a spell has to do.</summary>
    public const double EFFECT = 2;

    /// <summary>What makes even a scratch worth it, since somebody else wins his duel by it.</summary>
    public const double MUCH = 6;

    /// <summary>The same of a spell that costs nothing.</summary>
    public const double FREE = 3;

    /// <summary>What makes up for one of his own.</summary>
    public const double MUCH_BETTER = 30;

    /// <summary>What a blow has to do that brings another card.</summary>
    public const double GIFT = 9;

    /// <summary>What a play may lose when points would lapse: hardly more than what the card counts for in the hand.</summary>
    public const double SPARE = -6;

    /// <summary>The same where the card is of no use.</summary>
    public const double USELESS = -2.5;

    /// <summary>The same for a creature in a row that matters, where it will have its turn, and for a spell without a target.</summary>
    public const double QUEUED = -9;

    /// <summary>What a play costs for each of its points: the cheaper one of two leaves more for others.</summary>
    public const double PRICE = 0.6;

    /// <summary>What a play of a small purpose loses beside others, or one whose creature dies alone.</summary>
    public const double ASIDE = 4;

    /// <summary>The same for a play without any purpose, which also has to bring that much more.</summary>
    public const double AIMLESS = 8;

    /// <summary>The same for one that looks clumsy, even if it does little harm.</summary>
    public const double CLUMSY = 20;

    // For a creature that draws cards when the pile is short, even if it does so much later.
    private const double DRAIN = 8;

    // For a blow that does what a guard may do later.
    private const double SURE = 6;

    /// <summary>Attack and life of a strong guard of the last true relic.</summary>
    public const int STRONG = 8;

    /// <summary>Who has no more life than this hardly survives a trap.</summary>
    public const int WEAK = 4;

    /// <summary>So much life a blow has to take that fells nobody.</summary>
    public const int WOUNDS = 5;

    /// <summary>Who has no more attack and life than this isn't worth a dear blow.</summary>
    public const int CRUMB = 4;

    // A blow that costs so much has to do more than a scratch.
    private const int DEAR_BLOW = 3;

    /// <summary>A relic that takes more strikes than that is in no danger yet.</summary>
    public const int LONG = 3;

    /// <summary>Who has made no more steps than these has hardly left.</summary>
    public const int AT_HOME = 2;

    /// <summary>In the first turns some spells would tell which relics are true.</summary>
    public const int SECRET_TURNS = 9;

    private readonly Purposes m_purposes = new(fight, player, sight);

    public Sight Sight => sight;

    public Foresight Foresight => foresight;

    public Outlook Idle => idle;

    /// <summary>How often in 100 another sensible play will do.</summary>
    public int Slips { get; init; }

    /// <summary>Whether it will do this time.</summary>
    public bool IsSlip { get; init; }

    public Judged Consider(Idea idea)
    {
        var outlook = foresight.Of(idea);
        var purpose = PurposeOf(idea, outlook);
        double gain = GainOf(outlook)
            - (IsClumsy(idea, outlook) ? CLUMSY : 0)
            - (purpose == Purpose.None && !IsHandFull ? AIMLESS : 0)
            - (IsDrain(idea.Card) ? DRAIN : 0)
            + (IsSure(idea, outlook) ? SURE : 0);
        var charges = new Charges(fight, player, this, idea, outlook, purpose);
        double score = gain - PRICE * fight.Costs.Of(idea.Card) - charges.Sum + charges.Preference;
        return new(idea, outlook, purpose, gain, score, RateSafety(outlook));
    }

    /// <summary>What the play is for, as one sees it from its place alone.</summary>
    public Purpose PurposeOf(Idea idea) => m_purposes.Of(idea);

    /// <summary>The same, or more if enough comes of it.</summary>
    private Purpose PurposeOf(Idea idea, Outlook outlook)
    {
        // Who strengthens another one may break a relic by it, wherever he stands himself.
        if (BreaksRelic(outlook))
            return Purpose.Plain;
        var purpose = IsTamed(idea, outlook) ? Purpose.None : PurposeOf(idea);
        // To strike somebody down is worth more, unless he did no harm.
        bool isGoodKill = IsKill(idea, outlook) && !(idea.Aim.Piece is Summon s && IsOutOfPlay(s));
        return isGoodKill && purpose != Purpose.Plain ? purpose + 1 : purpose;
    }

    /// <summary>Something takes all attack from the new creature, and it neither guards the last relic nor helps to win.</summary>
    private bool IsTamed(Idea idea, Outlook outlook)
        => outlook.IsTamed && !GuardsLast(idea) && !outlook.SoonTaken!.Any(row => sight.IsOnlyGoal(row) && !idle.SoonTaken!.Contains(row));

    /// <summary>Only sits there, or walks where no relic is left.</summary>
    private bool IsOutOfPlay(Summon s)
        => s.Sits || (fight.RelicsOf(player)[s.Cell.Y].IsGone && fight.RelicsOf(player.Opponent)[s.Cell.Y].IsGone);

    /// <summary>Without a good reason he makes one of his own wait who would have walked on.</summary>
    public bool IsClumsy(Idea idea, Outlook outlook)
        => outlook.HeldUp is { } own && new HoldUp(fight, player, this, idea, outlook, own).IsClumsy;

    /// <summary>
    /// Who has to wait for the play would have struck down or wounded rivals on the way to the last relic who are worth more than he is.
    /// </summary>
    public bool SparesRival(Outlook outlook)
        => idle.Kept > 0 && outlook.Kept <= idle.Kept && outlook.HeldUp is { Strikes: true } own
            && outlook.Threat - idle.Threat > own.Strength && !HoldsOutTogether(outlook, own);

    /// <summary>He would have left the relic to guards who are too weak. Both hold out, or all is lost without the stronger one.</summary>
    private bool HoldsOutTogether(Outlook outlook, Summon own)
    {
        int least = idle.IsDefeated && outlook.Strength > own.Strength ? 1 : STRONG;
        return idle.Guard < idle.Threat && outlook.Lead >= idle.Lead + least;
    }

    /// <summary>Stands between a true relic and a rival who may come for it.</summary>
    public bool IsGuard(Idea idea)
        => idea is { Card.Data: SummonCardData, Aim.Cell: { } cell } && idea.Card.Waits
            && sight.IsTrue(cell.Y) && sight.HasRivalAhead(cell) && !sight.HasRivalBehind(cell);

    /// <summary>The same before the last relic. Anybody will do there as long as its guards are weaker than who comes for it.</summary>
    public bool GuardsLast(Idea idea) => foresight.HasOneLeft && idle.Guard < STRONG + idle.Threat && IsGuard(idea);

    /// <summary>
    /// Takes the blows for a true relic before which a rival stands, or soon will. In the way of such a rival he would fall first, and the
    /// relic be struck all the same.
    /// </summary>
    public bool Shields(Idea idea)
        => idea.Card.Does(RuleEffect.Guard) && idea.SecondAim?.Piece is Relic { IsTrue: true } relic && relic.Owner == player
            && idle.Reached.Contains(relic.Cell.Y) && idea.Aim.Cell is { } place && !IsMet(place);

    /// <summary>A rival gets to whoever comes there at his next walk.</summary>
    private bool IsMet(Cell place)
    {
        return fight.SummonsOf(player.Opponent).Exists(s => s.Strikes && s.Cell.Y == place.Y && Reaches(s));

        bool Reaches(Summon s)
        {
            int steps = player.StepsTo(s.Cell.X) - player.StepsTo(place.X);
            return steps > 0 && steps <= (s.Walks ? s.Movement : 0) + (s.Range?.Max ?? 1);
        }
    }

    public int CountStrikers() => fight.SummonsOf(player).Count(static s => s is { CanStrike: true, Walks: true });

    public bool HasComeNear(Summon s) => s.Strikes && player.IsInHalf(s.Cell);

    /// <summary>Stands at a true relic, which he will break before long.</summary>
    public bool IsGnawing(Summon s)
        => s.Strikes && player.StepsTo(s.Cell.X) == 1 && FindTruth(s.Cell.Y) is { } relic && relic.Life <= LONG * s.Attack;

    /// <summary>The own relic of that row, if it is a true one that still stands.</summary>
    private Relic? FindTruth(int row) => fight.RelicsOf(player)[row] is { IsTrue: true, IsGone: false } relic ? relic : null;

    /// <summary>
    /// Strikes down who comes for the last true relic, or breaks another one now. A guard may do that too, unless he is gone by then.
    /// </summary>
    public bool IsSure(Idea idea, Outlook outlook)
        => idea.Card.IsBlow && outlook.FellsAim && idea.Rival is { } s && HasComeNear(s)
            && (foresight.HasOneLeft || idle.Falling.Contains(s.Cell.Y)) && !sight.HasRivalBehind(s.Cell)
            && FindTruth(s.Cell.Y) is { } relic && !IsTooEarly(idea.Card, s, relic) && !FallsAnyway(idea.Card, s);

    /// <summary>A very dear blow, though he needs so many strikes for the relic that any guard will do.</summary>
    private bool IsTooEarly(FightCard blow, Summon s, Relic relic) => fight.Costs.Of(blow) >= VERY_MANY && relic.Life > LONG * s.Attack;

    /// <summary>
    /// He falls before he gets to the relic, and not only to a guard who may be gone by then. Who hardly lives isn't worth a dear blow
    /// either.
    /// </summary>
    private bool FallsAnyway(FightCard blow, Summon s)
        => !idle.Reached.Contains(s.Cell.Y) && idle.Dying!.Contains(s.Card!.Number)
            && (!sight.HasStrikerFor(s) || (IsDearBlow(blow) && s.HardlyLives));

    /// <summary>A dear blow, or one that puts a rival back into his pile.</summary>
    public bool IsDearBlow(FightCard card) => fight.Costs.Of(card) >= DEAR_BLOW && (card.IsBlow || card.Dismisses);

    /// <summary>A blow that only takes a ward off.</summary>
    public static bool IsWarded(Idea idea) => idea.Card.IsBlow && idea.Aim.Piece is Mortal m && m.Has(SummonProperty.Aegrin);

    /// <summary>A dear blow that only takes a ward off, which any other one would do as well.</summary>
    public bool IsBubble(Idea idea, Outlook outlook)
        => IsDearBlow(idea.Card) && IsWarded(idea) && idea.Aim.Piece!.Side != player && !outlook.Fells && outlook.ToWin >= idle.ToWin;

    /// <summary>A dear blow of which most goes to armour.</summary>
    public bool BouncesOff(Judged play)
        => IsDearBlow(play.Card) && !play.Outlook.FellsAim && play.Idea.Aim.Piece is Summon { Armor: > MANY };

    /// <summary>A blow at somebody who would live otherwise.</summary>
    public bool IsKill(Idea idea, Outlook outlook) => idea.Card.IsBlow && outlook.Fells && outlook.Fallen > idle.Fallen;

    /// <summary>Drives a rival from a cell where own creatures arrive.</summary>
    public bool ThrowsOut(Judged play)
        => !play.IsCreature && play.Idea.Rival is { } s && player.StepsTo(s.Cell.X) <= player.SpawnColumns
            && (play.Card.Does(RuleEffect.Recall) || play.Card.Does(RuleEffect.Push) || play.Outlook.FellsAim);
}
