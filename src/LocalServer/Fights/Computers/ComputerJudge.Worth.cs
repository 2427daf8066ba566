using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

internal sealed partial class ComputerJudge
{
    /// <summary>Cards that come back take the room of the next ones, and those that are drawn now are missed at the end. But a relic is worth more.</summary>
    public bool IsTimely(Judged play)
        => !((IsHandFull && play.Card.Returns && play.Outlook.IsFruitful && play.Gain <= 2 * MUCH) || (play.Card.DrawsFromPile && EmptiesPile(play))) || FindTaken(play.Outlook).Any();

    /// <summary>Whether it brings enough. Points that would lapse, and cards of a full hand, ask for less; the reserve doesn't lapse, and there is always somebody to silence later.</summary>
    public bool IsWorthy(Judged play)
    {
        bool canWait = play.Purpose == Purpose.Plain && (play.IsCreature || play.Idea.Aim.Cell == null);
        // Who never leaves waits for a row that matters.
        bool isMisplaced = play.Card.IsRooted && play.Purpose != Purpose.Plain && !IsHandFull && !ideas.IsTrue(play.Cell.Y);
        // What hurts many, or armours all, waits until that is worth it.
        bool isWide = play is { Card.Data: SpellCardData, Idea.Aim.Cell: null } && play.Card.Rules.Any(static r => r.Do is RuleEffect.Damage or RuleEffect.Armor);
        // Nobody takes points for him from the reserve, which don't lapse, to wait before a false relic for good.
        bool isHasty = play.Card.IsRooted && play.Idea.NeedsReserve && !IsHandFull && !fight.RelicsOf(player)[play.Cell.Y].IsTrue;
        // Everybody knows what lies in his graveyard: it has to be worth the card that brings it back.
        bool isVain = play.Card.Draws && play.Card.Returns && !IsHandFull && (!play.Outlook.IsFruitful || play.Gain < -GAIN);
        if (!IsTimely(play) || isHasty || isVain || (isWide && foresight.EffectOf(play.Idea) <= EFFECT))
            return false;
        if (FindTaken(play.Outlook).Any() || play.Gain > MUCH_BETTER)
            return true;
        // Strength for who has little to do waits for somebody else, and for who still sleeps until he wakes.
        bool isStrength = play.Card.Data is SpellCardData && play.Card.Does(RuleEffect.Attack) && !play.Card.Cheers && !IsHandFull;
        // Who has nothing to do but to help somebody else waits for a better moment.
        bool isLostHelper = play is { IsCreature: true, Idea.SecondAim: not null } && !IsHandFull && ideas.PurposeOf(play.Idea with { SecondAim = null }) == Purpose.None;
        double least = (isStrength && (play.Purpose != Purpose.Plain || play.Idea.Aim.Piece is Summon { IsSick: true })) || (play.Idea.NeedsReserve && !play.IsCreature) ? EFFECT
            : isStrength || isLostHelper || isMisplaced || isWide || IsDrain(play.Card) || (play.Idea.NeedsReserve && !GuardsLast(play.Idea)) || (play.Card.Does(RuleEffect.Silence) && !IsHandFull) ? GAIN
            : (play.Card.IsHarmless && play.Purpose == Purpose.Plain) || (play.Idea.Aim.Piece is Relic { IsTrue: true } own && own.Owner == player) ? SPARE
            : player.ActionPoints >= MANY || player.Hand.Count >= PLENTY ? (play.Outlook.HeldUp != null ? GAIN : canWait ? QUEUED : play.Purpose == Purpose.None ? USELESS : SPARE)
            : GuardsLast(play.Idea) ? SPARE : play.Purpose == Purpose.Small && play.Card.Cheers ? ASIDE : GAIN;
        return play.Gain > least && !IsCrumb() && !IsOverkill() && !IsLetter() && !IsNudge() && !IsTooDear() && !IsHalfDone() && !IsForGift() && !IsSpoilt() && !IsForTheMeek() && !IsForTheWounded() && !IsDelay(play) && (!IsScratch() || foresight.EffectOf(play.Idea) > (IsFree(play.Card) ? FREE : MUCH));

        // Takes far more attack than he has, and nobody lives on by it.
        bool IsForTheMeek() => play is { Card.Data: SpellCardData, Idea.Rival: { } s } && play.Safety <= RateSafety(idle) && play.Outlook.Losses >= idle.Losses && !MakesRoom(play)
            && play.Card.Rules.Any(r => r is { Do: RuleEffect.Attack, On.Count: 0 } && -fight.Values.Of(r.Value, new(player) { Card = play.Card, Aim = play.Idea.Aim }, play.Idea.Aim) > 2 * s.Attack);

        // What heals and gives strength, while he is still whole. It can wait, but for a full hand.
        bool IsForTheWounded() => play.Card.Does(RuleEffect.Heal) && play.Idea.Own is { } s && s.Life >= s.FullLife && play.Gain <= 2 * MUCH && !IsHandFull;

        // Blows somebody back who has hardly left.
        bool IsNudge() => play is { Card.Data: SpellCardData, Idea.Rival: { } s } && play.Card.Does(RuleEffect.Push) && player.Opponent.StepsTo(s.Cell.X) <= AT_HOME && play.Safety <= RateSafety(idle);

        // A blow at somebody small whose death brings his owner a card.
        bool IsLetter() => play.Card.IsBlow && play.Outlook.FellsAim && play.Gain <= MUCH && play.Idea.Rival is { IsSilenced: false, Card: { } card } s
            && card.Cost <= MANY && card.Rules.Any(static r => r is { When: RuleMoment.Dies, Do: RuleEffect.Draw }) && !(ideas.IsTrue(s.Cell.Y) && HasComeNear(s));

        // A dear blow at who is hardly there; a very dear one even if he scratches a true relic that will stand for long.
        bool IsCrumb() => IsDearBlow(play.Card) && play.Idea.Rival is { } s && s.Attack + s.FullLife <= CRUMB && !IsRelief()
            && (play.Safety <= RateSafety(idle) || (fight.Costs.Of(play.Card) >= VERY_MANY && CountSaved(play.Outlook) <= CountSaved(idle) && fight.RelicsOf(player)[s.Cell.Y].Life > LONG * s.Attack)) && play.Outlook.ToWin >= idle.ToWin;

        // A great blow for who hardly lives, and only sits there, strikes weakly or falls anyway.
        bool IsOverkill() => IsDearBlow(play.Card) && fight.Costs.Of(play.Card) >= VERY_MANY && play.Idea.Aim.Piece.HardlyLives && play.Idea.Rival is { } s && (s.Sits || s.Attack <= CRUMB || idle.Dying!.Contains(s.Card!.Number))
            && play.Safety <= RateSafety(idle) && play.Outlook.ToWin >= idle.ToWin && !IsDanger(s) && play.Outlook.Fallen <= idle.Fallen + 1;

        // A dear spell against somebody small, unless that does much. Nobody understands one that costs far more than who falls by it, if he is in nobody's way.
        bool IsTooDear() => play is { Card.Data: SpellCardData, Idea.Rival: { } s } && fight.Costs.Of(play.Card) > (s.Attack + s.Life) / 2 + 1
            && !IsRelief() && ((play.Gain <= MUCH && !IsDoor(s)) || (IsDearBlow(play.Card) && IsPetty(s)));

        // Falls, was hardly cheaper, and stood alone before a relic that is known to be true.
        bool IsDoor(Summon s) => play.Outlook.FellsAim && ideas.IsKnown(s.Cell.Y) && s.Card!.Cost + 1 >= fight.Costs.Of(play.Card)
            && !fight.SummonsOf(player.Opponent).Exists(o => o != s && o.Cell.Y == s.Cell.Y);

        bool IsPetty(Summon s) => s.Card!.Cost + 1 < fight.Costs.Of(play.Card) && play.Outlook.Fallen <= idle.Fallen + 1
            // To keep somebody as cheap is no reason either.
            && (play.Outlook.Losses >= idle.Losses || !fight.SummonsOf(player).Exists(o => o.Cell.Y == s.Cell.Y && o.Card!.Cost + 1 >= fight.Costs.Of(play.Card)))
            && play.Safety <= RateSafety(idle) && play.Outlook.ToWin >= idle.ToWin
            && !IsDanger(s) && !ideas.IsKnown(s.Cell.Y) && !ideas.IsOnlyGoal(s.Cell.Y);

        // For a true relic that would fall before long.
        bool IsRelief() => play.Outlook.FellsAim && play.Idea.Rival is { } s && IsGnawing(s);

        // Comes for a true relic, and somebody of his own won't stop him.
        bool IsDanger(Summon s) => IsRelief() || (ideas.IsTrue(s.Cell.Y) && (foresight.HasOneLeft || (HasComeNear(s) && !idle.Dying!.Contains(s.Card!.Number))));

        // A dear blow after which the other lives on, nobody finishes him or most of it went to his armour, no rival relic is struck by it, and no true one of his own is the better for it.
        bool IsHalfDone() => IsDearBlow(play.Card) && play.Outlook.ToWin >= idle.ToWin && play.Idea.Rival is { } s && !play.Outlook.FellsAim && (play.Outlook.Fallen <= idle.Fallen || BouncesOff(play))
            && !(foresight.HasOneLeft ? ideas.IsTrue(s.Cell.Y) : idle.Reached.Contains(s.Cell.Y));

        // A dear blow that only does something for the card that it brings.
        bool IsForGift() => IsDearBlow(play.Card) && play.Card.Rules.Any(static r => r.Do == RuleEffect.Give) && foresight.EffectOf(play.Idea) <= GIFT;

        // To take over who falls anyway, though he would be of use: there will be a better one. Unless he breaks a relic at once.
        bool IsSpoilt() => play.Card.Does(RuleEffect.ChangeSide) && play.Idea.Aim.Piece is Summon s && FallsAnyway(s) && !FindTaken(play.Outlook).Any();

        // A blow that fells nobody and wounds little, a push for who only waits behind another, or anything against who falls anyway, unless the last relic is safer by it.
        bool IsScratch() => !MakesRoom(play) && !(foresight.HasOneLeft && play.Safety > RateSafety(idle)) && play.Idea is { Card.Data: SpellCardData, Rival: { } s }
            && (FallsAnyway(s) || (play.Outlook.Losses >= idle.Losses && play.Outlook.Fallen <= idle.Fallen && (play.Card.Does(RuleEffect.Push) ? ideas.HasRivalBehind(s.Cell)
                : play.Card.IsBlow && !play.Outlook.Fells && (!s.Strikes || idle.RivalLife - play.Outlook.RivalLife < WOUNDS))));

        // Surely by the end of his next walk, and takes nobody along whom the play would save.
        bool FallsAnyway(Summon s) => !IsSure(play.Idea, play.Outlook) && play.Outlook.Losses >= idle.Losses && idle.Dying!.Contains(s.Card!.Number) && play.Outlook.Dying!.IsSubsetOf(idle.Dying);
    }

    /// <summary>
    /// To send home whom his owner will play again for hardly more points, without getting a blow at a relic or saving anybody meanwhile. Who strikes
    /// and has come near a true relic is rather sent home, or comes for a last one that stands bare.
    /// </summary>
    public bool IsDelay(Judged play)
    {
        return play.Card.Data is SpellCardData && play.Card.Rules.Any(static r => r is { Do: RuleEffect.Recall, Value: null }) && play.Idea.Aim.Piece?.Side != player
            && play.Safety <= RateSafety(idle) && play.Outlook.ToWin >= idle.ToWin && (play.Outlook.Losses >= idle.Losses || IsCheap())
            && !(play.Idea.Aim.Piece is Summon s && ((ideas.IsTrue(s.Cell.Y) && (HasComeNear(s) || (s.Strikes && player.Opponent.StepsTo(s.Cell.X) > AT_HOME && foresight.HasOneLeft && idle.Sought.Contains(s.Cell.Y)))) || s.Card!.Cost > fight.Costs.Of(play.Card) + 1 || s.Attack + s.Life > s.Card.Strength + 1));

        // He comes back for much less than that, whomever he would have struck down.
        bool IsCheap() => play.Idea.Aim.Piece is Summon s && s.Card!.Cost + 1 < fight.Costs.Of(play.Card);
    }
}
