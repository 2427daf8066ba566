using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.Judging.Measures;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Judging;

/// <summary>
/// Whether a play that is no mistake is worth its card and its points now. It has to bring enough, and mustn't be a poor bargain; each
/// reason for that is a property that knows nothing of the others.
/// </summary>
/// <param name="player">Whose play it is.</param>
/// <param name="judge">What he thinks of all plays.</param>
internal sealed class Worthiness(Fight fight, FightPlayer player, Judge judge, Judged play)
    : Objections(fight, player, judge, play)
{
    // What a blow has to do that brings another card.
    private const double GIFT = 9;

    // What makes even a scratch worth it, if the spell costs nothing.
    private const double FREE = 3;

    // What a play may lose when points would lapse, if its card is of no use.
    private const double USELESS = -2.5;

    // The same for a creature in a row that matters, where it will have its turn, and for a spell without a target.
    private const double QUEUED = -9;

    // Who has no more attack and life than this isn't worth a dear blow, nor who hardly lives and has no more attack.
    private const int CRUMB = 4;

    public bool IsWorthy
    {
        get
        {
            if (!IsTimely || WaitsOnReserve || ReturnsNothingGood || (IsForMany && Foresight.EffectOf(Idea) <= EFFECT))
                return false;
            return BreaksRelic || Gain > MUCH_BETTER || (Gain > LeastGain && !IsPoorBargain);
        }
    }

    /// <summary>A relic that breaks is worth any card.</summary>
    public bool IsTimely => !(FillsHand || EmptiesPile) || BreaksRelic;

    private bool IsPoorBargain
        => IsDearBlowAtWeakling
        || IsDearBlowAtDying
        || BringsRivalCard
        || PushesWhoIsHome
        || IsDearerThanRival
        || IsDearBlowForWound
        || IsDearBlowForGift
        || TakesOverDying
        || WeakensHarmless
        || HealsUnhurt
        || IsDelay
        || IsScratch;

    // What it has to bring.

    /// <summary>Points that would lapse and cards of a full hand ask for less, what may as well come later for more.</summary>
    private double LeastGain
    {
        get
        {
            if (IsStrengthTooEarly || (Idea.NeedsReserve && !Play.IsCreature))
                return EFFECT;
            if (CanComeLater)
                return GAIN;
            if ((Card.IsHarmless && Play.Purpose == Purpose.Plain) || HelpsTrueRelic)
                return SPARE;
            if (Player.ActionPoints >= MANY || Player.Hand.Count >= PLENTY)
                return LeastOfPlenty;
            if (Judge.GuardsLast(Idea))
                return SPARE;
            return Play.Purpose == Purpose.Small && Card.Cheers ? ASIDE : GAIN;
        }
    }

    /// <summary>The same for one of many cards, or for points of which many are left.</summary>
    private double LeastOfPlenty
    {
        get
        {
            if (Outlook.HeldUp != null)
                return GAIN;
            if (Play.Purpose == Purpose.Plain && (Play.IsCreature || Idea.Aim.Cell == null))
                return QUEUED;
            return Play.Purpose == Purpose.None ? USELESS : SPARE;
        }
    }

    private bool CanComeLater
        => IsForMany
        || Judge.IsDrain(Card)
        || (Idea.NeedsReserve && !Judge.GuardsLast(Idea))
        || (!Judge.IsHandFull && WaitsForBetter);

    /// <summary>There is always somebody to silence or to strengthen later.</summary>
    private bool WaitsForBetter => IsStrength || Card.Does(RuleEffect.Silence) || IsRootedElsewhere || OnlyHelpsOther;

    private bool IsStrength => IsSpell && Card.Does(RuleEffect.Attack) && !Card.Cheers;

    /// <summary>For a creature that has little to do there, or can't strike yet.</summary>
    private bool IsStrengthTooEarly
        => IsStrength && !Judge.IsHandFull
        && (Play.Purpose != Purpose.Plain || Idea.Aim.Piece is Summon { IsSick: true });

    /// <summary>A creature that never leaves its place, in a row that hardly matters.</summary>
    private bool IsRootedElsewhere => Card.IsRooted && Play.Purpose != Purpose.Plain && !Sight.IsWorthGuarding(Play.Cell.Y);

    /// <summary>A creature that helps another one as it comes, and has nothing to do there itself.</summary>
    private bool OnlyHelpsOther
        => Play.IsCreature && Idea.SecondAim != null
        && Judge.PurposeOf(Idea with { SecondAim = null }) == Purpose.None;

    /// <summary>A spell that hurts or armours many at once.</summary>
    private bool IsForMany
        => IsSpell && Idea.Aim.Cell == null
        && Card.Rules.Any(static r => r.Do is RuleEffect.Damage or RuleEffect.Armor);

    private bool HelpsTrueRelic => Idea.Aim.Piece is Relic { IsTrue: true } relic && relic.Owner == Player;

    // Cards and points that he had better keep.

    /// <summary>Cards that come back take the room of the next ones.</summary>
    private bool FillsHand => Judge.IsHandFull && Card.Returns && Outlook.IsFruitful && Gain <= 2 * MUCH;

    /// <summary>Cards that are drawn now are missed at the end.</summary>
    private bool EmptiesPile => Card.DrawsFromPile && Judge.EmptiesPile(Play);

    /// <summary>Takes points from the reserve, which don't lapse, for a creature that will wait before a false relic for good.</summary>
    private bool WaitsOnReserve => Idea.NeedsReserve && Card.IsRooted && !Judge.IsHandFull && !Sight.OwnRelic(Play.Cell.Y).IsTrue;

    /// <summary>Everybody knows what lies in his graveyard: it has to be worth the card that brings it back.</summary>
    private bool ReturnsNothingGood
        => Card.Draws && Card.Returns && !Judge.IsHandFull
        && (!Outlook.IsFruitful || Gain < -GAIN);

    /// <summary>What also heals can wait for a wound.</summary>
    private bool HealsUnhurt
        => Card.Does(RuleEffect.Heal) && Idea.Own is { } s && s.Life >= s.FullLife
        && Gain <= 2 * MUCH && !Judge.IsHandFull;

    // Spells that are too dear for what they do to a rival.

    /// <summary>
    /// For a rival with hardly any attack and life. A very dear blow is too good for him even if he strikes a true relic, as long as that
    /// will stand for a while.
    /// </summary>
    private bool IsDearBlowAtWeakling
    {
        get
        {
            if (!Judge.IsDearBlow(Card) || Idea.Rival is not { } s || s.FullStrength > CRUMB)
                return false;
            if (HurtsRelic || FreesRelic)
                return false;
            return !IsSafer || (Cost >= VERY_MANY && !SavesRelic && !s.BreaksSoon(Sight.OwnRelic(s.Cell.Y)));
        }
    }

    /// <summary>A very dear one at a rival who hardly lives, and who only sits there, strikes weakly or dies anyway.</summary>
    private bool IsDearBlowAtDying
    {
        get
        {
            if (!Judge.IsDearBlow(Card) || Cost < VERY_MANY || Idea.Rival is not { } s || !s.HardlyLives)
                return false;
            return (s.Sits || s.Attack <= CRUMB || DiesAnyway(s)) && ChangesLittle && !IsDanger(s);
        }
    }

    /// <summary>The rival threatens no relic and lives on, or most of the blow went to his armour.</summary>
    private bool IsDearBlowForWound
    {
        get
        {
            if (!Judge.IsDearBlow(Card) || Outlook.FellsAim || HurtsRelic || Idea.Rival is not { Cell.Y: var row })
                return false;
            bool threatens = Sight.HasOneLeft ? Sight.IsWorthGuarding(row) : Idle.Reached.Contains(row);
            return !threatens && (!FellsMore || Judge.BouncesOff(Play));
        }
    }

    /// <summary>It does hardly more than to bring another card.</summary>
    private bool IsDearBlowForGift
        => Judge.IsDearBlow(Card) && Card.Mentions(RuleEffect.Give)
        && Foresight.EffectOf(Idea) <= GIFT;

    /// <summary>It costs more than his strength is worth, and nothing else that it does makes up for that.</summary>
    private bool IsDearerThanRival
    {
        get
        {
            if (!IsSpell || Idea.Rival is not { } s)
                return false;
            int fairPrice = s.Strength / 2 + 1;
            if (Cost <= fairPrice || FreesRelic)
                return false;
            return (Gain <= MUCH && !ClearsWayOf(s)) || (Judge.IsDearBlow(Card) && IsPetty(s));
        }
    }

    /// <summary>Fells a rival, hardly cheaper than the spell, who stood alone before a relic that is known to be true.</summary>
    private bool ClearsWayOf(Summon s)
        => Outlook.FellsAim && Sight.IsKnownGoal(s.Cell.Y) && s.Card!.Cost + 1 >= Cost
        && !Rivals.Exists(o => o != s && o.Cell.Y == s.Cell.Y);

    /// <summary>He cost far less than the spell, and is in nobody's way.</summary>
    private bool IsPetty(Summon s)
    {
        if (s.Card!.Cost + 1 >= Cost || !ChangesLittle || IsDanger(s))
            return false;
        bool isInTheWay = Sight.IsKnownGoal(s.Cell.Y) || Sight.IsOnlyGoal(s.Cell.Y);
        bool sparesDearOne = SparesOwn && Own.Exists(o => o.Cell.Y == s.Cell.Y && o.Card!.Cost + 1 >= Cost);
        return !isInTheWay && !sparesDearOne;
    }

    private bool ChangesLittle => !IsSafer && !HurtsRelic && Outlook.Fallen <= Idle.Fallen + 1;

    /// <summary>Fells a rival who would soon break a true relic.</summary>
    private bool FreesRelic => Outlook.FellsAim && Idea.Rival is { } s && Judge.IsGnawing(s);

    /// <summary>Comes for a true relic, and nobody will stop him.</summary>
    private bool IsDanger(Summon s)
    {
        if (FreesRelic)
            return true;
        return Sight.IsWorthGuarding(s.Cell.Y) && (Sight.HasOneLeft || (Judge.HasComeNear(s) && !DiesAnyway(s)));
    }

    // Spells that hardly hurt a rival.

    /// <summary>Fells somebody small whose death brings his owner a card.</summary>
    private bool BringsRivalCard
    {
        get
        {
            if (!Card.IsBlow || !Outlook.FellsAim || Gain > MUCH || Idea.Rival is not { IsSilenced: false, Card: { } card } s)
                return false;
            bool hasComeForRelic = Sight.IsWorthGuarding(s.Cell.Y) && Judge.HasComeNear(s);
            return card.Cost <= MANY && card.DoesAt(RuleMoment.Dies, RuleEffect.Draw) && !hasComeForRelic;
        }
    }

    /// <summary>He has hardly left, and loses nothing by it.</summary>
    private bool PushesWhoIsHome
        => IsSpell && Card.Does(RuleEffect.Push) && !IsSafer
        && Idea.Rival is { } s && Player.Opponent.StepsTo(s.Cell.X) <= AT_HOME;

    /// <summary>There will be a better one to take over.</summary>
    private bool TakesOverDying
        => Card.Does(RuleEffect.ChangeSide) && Idea.Aim.Piece is Summon s && DiesAllTheSame(s) && !BreaksRelic;

    /// <summary>Takes far more attack from a rival than he has, and nobody lives on by it.</summary>
    private bool WeakensHarmless
    {
        get
        {
            if (!IsSpell || Idea.Rival is not { } s || IsSafer || SparesOwn || Judge.MakesRoom(Play))
                return false;
            return Card.Rules.Any(r => r is { Do: RuleEffect.Attack, On.Count: 0 } && -ValueOf(r) > 2 * s.Attack);
        }
    }

    private int ValueOf(CardRule rule) => Fight.Values.Of(rule.Value, new(Player) { Card = Card, Aim = Idea.Aim }, Idea.Aim);

    /// <summary>Sends a rival home whom his owner will play again for hardly more points, and nothing is won meanwhile.</summary>
    public bool IsDelay
    {
        get
        {
            if (!IsSpell || !Card.Rules.Any(static r => r is { Do: RuleEffect.Recall, Value: null }) || Idea.Aim.Piece?.Side == Player)
                return false;
            if (IsSafer || HurtsRelic)
                return false;
            if (Idea.Aim.Piece is not Summon s)
                return !SparesOwn;
            // He comes back for much less than the spell costs, whomever he would have struck down.
            bool isCheap = s.Card!.Cost + 1 < Cost;
            bool isDear = s.Card.Cost > Cost + 1, hasGrown = s.Strength > s.Card.Strength + 1;
            return (isCheap || !SparesOwn) && !isDear && !hasGrown && !ComesForRelic(s);
        }
    }

    /// <summary>Has come near a true relic, or is on his way to the last one, which nobody guards.</summary>
    private bool ComesForRelic(Summon s)
    {
        if (!Sight.IsWorthGuarding(s.Cell.Y))
            return false;
        bool hasLeft = s.Strikes && Player.Opponent.StepsTo(s.Cell.X) > AT_HOME;
        return Judge.HasComeNear(s) || (hasLeft && Sight.HasOneLeft && Idle.Sought.Contains(s.Cell.Y));
    }

    /// <summary>Hardly hurts a rival, and does nothing else that would be worth the card. A free one needn't do as much.</summary>
    private bool IsScratch => HardlyHurts && Foresight.EffectOf(Idea) <= (Judge.IsFree(Card) ? FREE : MUCH);

    /// <summary>A small wound, a push for a rival who only waits behind another, or anything against one who dies anyway.</summary>
    private bool HardlyHurts
    {
        get
        {
            if (!IsSpell || Idea.Rival is not { } s || Judge.MakesRoom(Play) || (Sight.HasOneLeft && IsSafer))
                return false;
            if (DiesAllTheSame(s))
                return true;
            if (SparesOwn || FellsMore)
                return false;
            if (Card.Does(RuleEffect.Push))
                return Sight.HasRivalBehind(s.Cell);
            return Card.IsBlow && !Outlook.Fells && (!s.Strikes || IsMereWound);
        }
    }

    /// <summary>
    /// Dies by the end of his next walk without the play as well, which neither saves anybody from him nor fells another.
    /// </summary>
    private bool DiesAllTheSame(Summon s)
        => DiesAnyway(s) && !SparesOwn && Outlook.Dying.IsSubsetOf(Idle.Dying)
        && !Judge.IsSure(Idea, Outlook);
}
