using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

internal sealed partial class ComputerJudge
{
    /// <summary>Whatever it is worth, some plays look like mistakes to everybody, unless they may win at once or save a relic.</summary>
    /// <param name="play">The play.</param>
    /// <param name="mayHoldUp">Whether somebody of his own may have to wait for it.</param>
    public bool IsSane(Judged play, bool mayHoldUp = false)
    {
        var (idea, outlook) = (play.Idea, play.Outlook);
        bool saves = CountSaved(outlook) > CountSaved(idle), savesNow = saves && idle.Falling.Count > 0, fells = outlook.Fallen > idle.Fallen;
        bool isSafer = play.Safety > RateSafety(idle), isHarmless = outlook.RivalLife >= idle.RivalLife;
        bool wins = outlook.IsWon || (outlook.MayWin && !idle.MayWin);
        if (!wins && !mayHoldUp && SparesRival(outlook))
            return false;
        if (wins || IsBlowAtOwn(play) || (outlook.IsStillborn && !outlook.Fells && !saves && !DiesForCards()) || IsBlunder())
            return wins;
        return saves || !(IsFlooded() || (outlook.Wakes && !fells) || (outlook.Angers && outlook.Losses > idle.Losses) || (!isSafer && ideas.MayKillOwn(idea.Card))
            || (!isSafer && ((!mayHoldUp && play.Gain <= MUCH_BETTER && IsClumsy(idea, outlook)) || IsPlug() || ((outlook.IsBack || GoesHome(idea.Card)) && isHarmless)))
            || (TakesLastCards(idea.Card) && !isSafer && !outlook.SoonTaken!.Any(ideas.IsOnlyGoal)) || IsPassedOn() || IsScattered() || IsTrapped() || IsVainHaste() || IsRetreat() || IsGamble() || IsPause() || IsMartyr() || IsBubble(idea, outlook) || IsFalseAlarm() || IsBlownOff() || IsDesertion() || IsHasty() || IsAimless() || IsTelltale() || IsTripping() || IsSolo() || IsIdle() || IsLost() || IsTickle() || (!GuardsLast(idea) && IsWaste()) || IsInVain());

        // The hand has no room for what it brings, unless it does far more than that.
        bool IsFlooded() => outlook.Burnt > 0 && (idea.Card.DrawsFromPile || play.Gain <= MUCH_BETTER / 2);

        static bool GoesHome(FightCard card) => card.Data is SummonCardData && card.Rules.Any(static r => r is { When: RuleMoment.TurnEnds, Do: RuleEffect.Recall });

        // Who is thrown further than where he arrives, on a trap that everybody sees, and strikes nobody down as he comes.
        bool IsTripping() => !outlook.Fells && outlook.Springs && outlook.Place != play.Cell && fight.AreaAt(play.Cell) == null;

        // To take somebody back before whom a rival would fall.
        bool IsRetreat() => !isSafer && outlook.Fallen < idle.Fallen && idea.Card.Data is SpellCardData && idea.Card.Does(RuleEffect.Recall) && idea.Own is { } own;

        // To hurry somebody on where nothing is left to take, and nobody falls by it.
        bool IsVainHaste() => !isSafer && !fells && idea.Card.Data is SpellCardData && idea.Card.Hurries && idea.Own is { } own
            && !(idea.Card.Does(RuleEffect.Armor) && ideas.HasRivalAhead(own.Cell))
            && (fight.RelicsOf(player.Opponent)[own.Cell.Y].IsGone || idle.Taken!.Contains(own.Cell.Y));

        // To risk somebody on a coin who can't use yet what he may win, if that saves nobody and the fight isn't lost anyway.
        bool IsGamble() => player.Luck == 0 && idea.Card.Rules.Any(static r => r is { Do: RuleEffect.Recall, Coin: CoinResult.Failure }) && idea.Own is { IsSick: true } own
            && outlook.Losses >= idle.Losses && !idle.IsDefeated;

        // To hold up all rivals for a turn in which nobody gains anything by it, or only somebody cheaper.
        bool IsPause() => !isSafer && !fells && !idle.IsDefeated && outlook.KeptAtBest <= idle.KeptAtBest
            && (outlook.Losses >= idle.Losses || !fight.SummonsOf(player).Exists(s => s.Card!.Cost >= fight.Costs.Of(idea.Card))) && outlook.ToWin >= idle.ToWin && idea.Card.Data is SpellCardData
            && idea.Card.Rules.Any(static r => r is { Do: RuleEffect.Property, On.Count: > 0, Until: RuleEnd.NextTurn }) && !FindTaken(outlook).Any();

        // Somebody who isn't cheap before a trap that everybody sees, which he would hardly survive, with nothing to guard there.
        bool IsTrapped() => !isSafer && idea.Card.Data is SummonCardData { Life: <= WEAK } && !idea.Card.IsRooted && !IsGuard(idea) && ideas.HasTrapAhead(play.Cell, ((SummonCardData)idea.Card.Data).MovementPoint)
            && fight.Costs.Of(idea.Card) > MANY && !IsHandFull && !FindTaken(outlook).Any();

        // To blow a wall out of the way of rivals, or to send anybody onto a trap that everybody sees.
        bool IsHasty() => (outlook.Bares || (idea.Card.Data is SpellCardData && outlook.Traps < idle.Traps && idea.Card.Hurries)) && !FindTaken(outlook).Any();

        // To send off somebody who has only just come to guard a true relic, for no more than a scratch.
        bool IsFalseAlarm() => idea.Card.Rallies && play.Gain <= MUCH_BETTER / 2 && idle.RivalLife - outlook.RivalLife < WOUNDS && !FindTaken(outlook).Any()
            && fight.SummonsOf(player).Exists(s => s is { IsSick: true, Walks: true } && fight.RelicsOf(player)[s.Cell.Y] is { IsTrue: true, IsGone: false } && ideas.HasRivalAhead(s.Cell)
                && fight.SummonAt(s.Cell with { X = s.Cell.X + player.Forward }) == null);

        // To send the guards of the last relic away, where whoever does so doesn't stay.
        bool IsDesertion() => foresight.HasOneLeft && idea.Card.Rallies && play.Gain <= MUCH_BETTER / 2 && !FindTaken(outlook).Any() && !ideas.IsTrue(play.Cell.Y)
            && fight.SummonsOf(player).Exists(s => s.Walks && player.IsInHalf(s.Cell) && fight.RelicsOf(player)[s.Cell.Y] is { IsTrue: true, IsGone: false });

        // To blow somebody away from the true relic before which he stands, towards whoever comes for it, unless he goes to meet him anyway.
        bool IsBlownOff() => idea.Card.SendsOn && !isSafer && play.Gain <= MUCH_BETTER && !FindTaken(outlook).Any()
            && fight.SummonsOf(player).Exists(s => s.Walks && player.StepsTo(s.Cell.X) <= AT_HOME && fight.RelicsOf(player)[s.Cell.Y] is { IsTrue: true, IsGone: false } && ideas.HasRivalAhead(s.Cell)
                && fight.IsFree(s.Cell with { X = s.Cell.X + player.Forward }) && !MeetsRival(s));

        bool MeetsRival(Summon s) => !s.IsSick && ideas.FirstRivalAhead(s.Cell) is { } first && player.StepsTo(first.Cell.X) - player.StepsTo(s.Cell.X) <= s.Movement + 1;

        // Strength for all, and nobody but one is there to use it.
        bool IsSolo() => idea.Card.Cheers && !idea.Card.Returns && !FindTaken(outlook).Any() && CountStrikers() <= 1;

        // To hurt who lives on, and hurts one's own, draws a card or runs on for it.
        bool IsPassedOn() => (idea.Card.IsBlow || idea.Card.Does(RuleEffect.Poison)) && !outlook.Fells && idea.Rival is { } aimed
            && fight.SummonsOf(player.Opponent).Exists(s => !s.IsSilenced && (s == aimed || (idea.Card.HasSplinters && ComputerCounts.AreNeighbours(s.Cell, aimed.Cell)))
                && PassesOn(s) && !(s != aimed && DrawsOnly(s) && CanPayAll()) && (idea.Card.HasSplinters || !(fells || FallsBy(aimed)) || MayKill(s)));

        // To hit one's own as well, and nobody falls by it.
        bool IsScattered() => idea.Card.IsBlow && idea.Card.HasSplinters && !outlook.Fells && !fells && idea.Aim.Cell is { } aimed
            && fight.SummonsOf(player).Exists(s => ComputerCounts.AreNeighbours(s.Cell, aimed));

        // To hurt who only sits there, and nobody finishes him: he holds out as long with a little less life.
        bool IsTickle() => !isSafer && !fells && idea.Card.IsBlow && !idea.Card.HasSplinters && !outlook.Fells && idea.Rival is { Range: null } s && s.Sits
            && outlook.Losses >= idle.Losses && outlook.ToWin >= idle.ToWin;

        // To strike down whose death gives strength to several others.
        bool IsMartyr() => !isSafer && idea.Card.IsBlow && !FindTaken(outlook).Any() && fight.SummonsOf(player.Opponent) is var rivals
            && rivals.Exists(s => !s.IsSilenced && FallsBy(s) && s.Card!.Rules.Any(static r => r is { When: RuleMoment.Dies, Do: RuleEffect.Attack, On.Count: > 0 })
                && rivals.Count(o => o != s && o.Strikes && o.Walks) > 1);

        // Whoever has hardly any life left may be the one.
        bool MayKill(Summon s) => s.Card!.Rules.Any(static r => r is { When: RuleMoment.Wounded, Do: RuleEffect.Damage, On.Count: > 0 }) && fight.SummonsOf(player).Exists(static o => o.Life + o.Armor == 1);

        // Somebody of his own finishes it.
        bool FallsBy(Summon aimed) => outlook.Dying!.Contains(aimed.Card!.Number) && !idle.Dying!.Contains(aimed.Card.Number);

        bool PassesOn(Summon s) => s.Card!.Rules.Any(r => r.When == RuleMoment.Wounded && (r.Do is RuleEffect.Draw or RuleEffect.Pull || (r is { Do: RuleEffect.Damage, On.Count: > 0 } && fight.SummonsOf(player).Count > 0)));

        bool DrawsOnly(Summon s) => s.Card!.Rules.All(static r => r.When != RuleMoment.Wounded || r.Do == RuleEffect.Draw);

        // No other card needs the points, so that who is hit beside him may have his card.
        bool CanPayAll() => player.Hand.Sum(fight.Costs.Of) <= player.ActionPoints;

        // What is only for a relic would show that it is a true one, as long as there is a false one that nobody knows. Later nobody understands why he keeps it.
        bool IsTelltale() => player.Turn <= SECRET_TURNS && idea.Aim.Piece is Relic relic && relic.Owner == player && ComputerCounts.IsBelieved(fight, relic) && !isSafer
            && Array.Exists(fight.RelicsOf(player), static r => r is { IsTrue: false, IsGone: false, IsRevealed: false });

        // Who comes where nothing is left to win or to guard, and does nothing elsewhere. Only for a full hand he makes room, or where a relic would be left alone, if it is the last or many points lapse.
        bool IsAimless() => play is { IsCreature: true, Purpose: Purpose.None } && !fells && !IsHandFull && !(foresight.HasOneLeft && idle.Guard == 0 && ideas.IsTrue(play.Cell.Y))
            && !(IsPassSeen && idea.Card.Waits && fight.RelicsOf(player)[play.Cell.Y] is { IsTrue: true, IsGone: false } && !ideas.HasGuard(play.Cell))
            && !idea.Card.ActsLater && !DoesMore();

        // More than to become somebody else, or to bring a card.
        bool DoesMore() => idea.Card.Rules.Any(static r => r.When is RuleMoment.Arrives or RuleMoment.Played && r.Do is not (RuleEffect.Transform or RuleEffect.Give));

        // Who stays where there is nothing to guard, and only strikes.
        bool IsIdle() => idea.Card.IsRooted && fight.RelicsOf(player)[play.Cell.Y].IsGone && !idea.Card.ActsLater && !idea.Card.Data.Effects.Any(static e => e is ShooterRangeData);

        // Who comes behind the backs of all rivals to a row without a relic to break, and does nothing as he comes.
        bool IsLost() => play is { IsCreature: true, Purpose: Purpose.None } && !fells && fight.RelicsOf(player.Opponent)[play.Cell.Y].IsGone
            && ideas.HasRivalBehind(play.Cell) && !idea.Card.ActsLater && !DoesMore();

        // Who never strikes can only guard, and comes to a stop before a relic that others could break. That is worth it only where somebody comes for a true one.
        bool IsPlug()
        {
            if (idea.Card.Data is not SummonCardData data || idea.Card.IsRooted || !data.Properties.Contains(SummonProperty.DontStrike))
                return false;
            var home = fight.RelicsOf(player)[play.Cell.Y];
            bool isAhead = ideas.HasRivalAhead(play.Cell);
            bool guardsSomething = ideas.IsTrue(play.Cell.Y) || (isAhead && ComputerCounts.IsBelieved(fight, home));
            // Before a false one whoever comes meets the others first, and he would only stand behind them.
            return ideas.HasRivalBehind(play.Cell) || (!home.IsTrue && ideas.CountOwnAhead(play.Cell) > 0) || !(ideas.MayBeTrue(play.Cell.Y) ? isAhead && (home is { IsTrue: true, IsGone: false } || (ideas.IsTrue(play.Cell.Y) && !ideas.IsKnown(play.Cell.Y))) : guardsSomething);
        }

        // To kill one's own, but for one who takes two rivals along. For a true relic that is about to fall, or to which somebody else would come, one may be, and more if the fight is lost
        // otherwise, but only those whom the card brings along on own areas in this very turn.
        bool IsBlunder() => saves && idle.Kept == 0 ? outlook.Trodden > idle.Trodden && !idea.Card.BringsOthers
            : GuardsLast(idea) && !ideas.HasThornsAhead(play.Cell) ? outlook.Trodden > idle.Trodden
            : outlook.Doomed > idle.Doomed + (isSafer && outlook.IsThrownAway ? 1 : 0)
                || outlook.Sacrificed > (savesNow || (isSafer && play.Gain > MUCH_BETTER) || (play.Gain > MUCH_BETTER / 2 && outlook.Fallen > idle.Fallen + 1) ? 1 : 0);

        // Who is struck down without hurting or delaying anybody, or for another, unless that helps a true relic or pays otherwise; who comes behind a rival's
        // back, to be struck down or to stay for good, and takes nobody along.
        bool IsWaste() => (outlook.IsThrownAway && ((isHarmless && !fells && !idle.Reached.Contains(play.Cell.Y) && !IsOffering()) || idea.Card.Does(RuleEffect.Guard)) && !Shields(idea) && !PaysByDeath() && !IsSpare())
            || ((outlook.IsThrownAway || idea.Card.IsRooted) && !fells && ideas.HasRivalBehind(play.Cell) && !StopsNext());

        // One who has got past him is already at the last relic, but others still come.
        bool StopsNext() => foresight.HasOneLeft && !idle.IsDefeated && ideas.IsTrue(play.Cell.Y) && ideas.HasRivalAhead(play.Cell);

        // Where points would lapse, he is worth the blows that he takes before a true relic; elsewhere if they are many. But who is to take those for another has to live until then.
        bool IsSpare() => !idea.Card.Does(RuleEffect.Guard) && (IsGuard(idea) ? player.ActionPoints >= MANY && play.Gain > SPARE : player.ActionPoints >= VERY_MANY && play.Gain > -EFFECT);

        bool PaysByDeath() => play.Gain > GAIN && idea.Card.ActsAt(RuleMoment.Dies);

        // Many points would lapse otherwise, and none that another card needs.
        bool DiesForCards() => player.ActionPoints >= VERY_MANY && PaysByDeath()
            && !player.Hand.Exists(c => c != idea.Card && fight.Costs.Of(c) <= player.ActionPoints && fight.Costs.Of(c) > player.ActionPoints - fight.Costs.Of(idea.Card));

        bool IsOffering() => play.Gain > GAIN && IsGuard(idea);

        // For who never walks: speed, and strength that fells nobody more, unless it heals him, too. For who is about to step on thorns and die: any strength.
        bool IsInVain() => (idea.SecondAim ?? idea.Aim).Piece is Summon s && s.Owner == player && !(s.Life < s.FullLife && idea.Card.Does(RuleEffect.Heal)) && (s.Walks
            ? !fells && idea.Card.Does(RuleEffect.Attack) && ComputerCounts.IsDoomed(fight, s, onAny: true)
            : idea.Card.Does(RuleEffect.Movement) || (idea.Card.Does(RuleEffect.Attack) && !fells));
    }

    /// <summary>What looks like a mistake may be the first of two plays that are none, as long as it costs nobody's life, but for who dies as he comes and hurts the rival by it.</summary>
    public bool MayBegin(Judged play)
        => IsSane(play) || (!IsBlowAtOwn(play) && !IsBubble(play.Idea, play.Outlook) && !SparesRival(play.Outlook) && (!play.Outlook.IsStillborn || play.Outlook.RivalLifeNow < idle.RivalLifeNow)
            && play.Outlook is { Sacrificed: 0, Burnt: 0 } && play.Outlook.Doomed <= idle.Doomed);

    /// <summary>It only seems to save anything, by other throws. Some get strength for their wounds, though, and splinters may hit rivals beside him.</summary>
    private bool IsBlowAtOwn(Judged play) => play.Card.IsBlow && !play.Card.Does(RuleEffect.Attack) && play.Idea.Own is { } own
        && !(play.Card.HasSplinters && fight.SummonsOf(player.Opponent).Exists(s => ComputerCounts.AreNeighbours(s.Cell, own.Cell)));
}
