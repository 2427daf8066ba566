using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.Judging.Measures;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Judging;

/// <summary>
/// What would make a play look like a mistake to everybody, however much it is worth. Each objection is a property that knows nothing of
/// the others, and stands in one of three lists, which say what excuses it.
/// </summary>
/// <param name="player">Whose play it is.</param>
/// <param name="judge">What he thinks of all plays.</param>
/// <param name="mayHoldUp">Whether somebody of his own may have to wait for it.</param>
internal sealed class Mistakes(Fight fight, FightPlayer player, Judge judge, Judged play, bool mayHoldUp = false)
    : Objections(fight, player, judge, play)
{
    // In the first turns some spells would tell which relics are true.
    private const int SECRET_TURNS = 9;

    public bool IsSane => Wins || !(IsUnforgivable || (!SavesRelic && (IsSilly || (!IsSafer && IsCareless))));

    /// <summary>What looks like a mistake may be the first of two plays that are none, as long as it does no harm.</summary>
    public bool MayBegin => IsSane || !(HitsOwn || WastesBlowOnWard || HoldsUpDefender || DiesHarmlessly || CostsOwnCards);

    private bool Wins => Outlook.IsWon || (Outlook.MayWin && !Idle.MayWin);

    /// <summary>Only a victory excuses these.</summary>
    private bool IsUnforgivable
        => HoldsUpDefender
        || HitsOwn
        || KillsOwn;

    /// <summary>These are no mistakes if a true relic is saved by them.</summary>
    private bool IsSilly
        => OverfillsHand
        || WakesRival
        || AngersRival
        || WastesBlowOnWard
        || HurtsWhoGainsByIt
        || SplintersHitOwn
        || HelpsInVain
        || CheersHardlyAnybody
        || RisksNewcomer
        || SendsOffNewGuard
        || SendsOffLastGuards
        || OpensWay
        || SendsOntoTrap
        || IsPushedOntoTrap
        || HasNothingToDo
        || ComesTooLate
        || GuardsNothing
        || DiesOnArrival
        || DiesForNothing
        || StaysBehindRival;

    /// <summary>These are none either if the true relics are only safer by them.</summary>
    private bool IsCareless
        => Sight.MayKillOwn(Card)
        || HoldsUpOwn
        || BlocksOwn
        || GoesHomeUnused
        || DrawsLastCards
        || TakesBackFighter
        || HurriesInVain
        || FreezesInVain
        || WalksIntoTrap
        || PushesGuardAway
        || TellsSecret
        || ScratchesSitter
        || MakesMartyr;

    // What it does to his own.

    /// <summary>His creature has to wait that would have kept a stronger rival from the last relic.</summary>
    private bool HoldsUpDefender => !mayHoldUp && Judge.SparesRival(Outlook);

    /// <summary>It looks clumsy, and only much gain makes up for that.</summary>
    private bool HoldsUpOwn => !mayHoldUp && Gain <= MUCH_BETTER && Judge.IsClumsy(Idea, Outlook);

    /// <summary>Some get strength for their wounds, though, and splinters may be meant for rivals beside him.</summary>
    private bool HitsOwn
        => Card.IsBlow && !Card.Does(RuleEffect.Attack)
        && Idea.Own is { } own && !(Card.HasSplinters && Rivals.Exists(s => s.Cell.IsBeside(own.Cell)));

    /// <summary>Somebody of his own stands beside the target, and nobody falls for his wounds.</summary>
    private bool SplintersHitOwn
        => Card.IsBlow && Card.HasSplinters && FellsNobody
        && Idea.Aim.Cell is { } aim && Own.Exists(s => s.Cell.IsBeside(aim));

    /// <summary>Own creatures are lost by it, or cards that find no room in the hand.</summary>
    private bool CostsOwnCards => Outlook.Sacrificed > 0 || Outlook.Burnt > 0 || Outlook.Doomed > Idle.Doomed;

    /// <summary>More of his own die by his blows and areas than the play is worth.</summary>
    private bool KillsOwn
    {
        get
        {
            bool killsNow = Outlook.Trodden > Idle.Trodden;
            // Otherwise the last relic falls: those whom the card brings along may die for it.
            if (SavesRelic && Idle.Kept == 0)
                return killsNow && !Card.BringsOthers;
            // The last relic needs a guard, even if he dies on the rival's thorns later.
            if (Judge.GuardsLast(Idea) && !Sight.HasThornsAhead(Play.Cell))
                return killsNow;
            // A guard whom rivals strike down never gets to the thorns.
            int mayBeDoomed = IsSafer && Outlook.IsThrownAway ? 1 : 0;
            int mayBeSacrificed = IsWorthOneLife ? 1 : 0;
            return Outlook.Doomed > Idle.Doomed + mayBeDoomed || Outlook.Sacrificed > mayBeSacrificed;
        }
    }

    private bool IsWorthOneLife
        => (SavesRelic && Idle.Falling.Count > 0)
        || (IsSafer && Gain > MUCH_BETTER)
        || (Gain > MUCH_BETTER / 2 && Outlook.Fallen > Idle.Fallen + 1);

    /// <summary>Takes a creature back before which a rival would have fallen.</summary>
    private bool TakesBackFighter => IsSpell && Card.Does(RuleEffect.Recall) && Idea.Own != null && Outlook.Fallen < Idle.Fallen;

    /// <summary>Tosses a coin for a creature that can't use yet what it may win, and that goes home if it loses.</summary>
    private bool RisksNewcomer
    {
        get
        {
            if (Idea.Own is not { IsSick: true } || !Card.Rules.Any(static r => r is { Do: RuleEffect.Recall, Coin: CoinResult.Failure }))
                return false;
            bool alwaysWins = Player.Luck > 0;
            return !alwaysWins && !SparesOwn && !Idle.IsDefeated;
        }
    }

    /// <summary>Speed for a creature in whose row nothing is left to take, and no rival falls by it.</summary>
    private bool HurriesInVain
    {
        get
        {
            if (!IsSpell || !Card.Hurries || FellsMore || Idea.Own is not { Cell: var cell })
                return false;
            bool armsForFight = Card.Does(RuleEffect.Armor) && Sight.HasRivalAhead(cell);
            return !armsForFight && (Sight.RivalRelic(cell.Y).IsGone || Idle.Taken.Contains(cell.Y));
        }
    }

    /// <summary>
    /// Speed or strength for a creature that can't use it, because it never walks or is about to die on thorns. Only a wound that the card
    /// heals as well makes it worth playing.
    /// </summary>
    private bool HelpsInVain
    {
        get
        {
            if ((Idea.SecondAim ?? Idea.Aim).Piece is not Summon s || s.Owner != Player)
                return false;
            if (Card.Does(RuleEffect.Heal) && s.Life < s.FullLife)
                return false;
            bool isVainStrength = Card.Does(RuleEffect.Attack) && !FellsMore;
            if (s.Walks)
                return isVainStrength && Counts.IsDoomed(Fight, s, onAny: true);
            return isVainStrength || Card.Does(RuleEffect.Movement);
        }
    }

    /// <summary>Strength for all, and no more than one is there to use it.</summary>
    private bool CheersHardlyAnybody => Card.Cheers && !Card.Returns && Judge.CountStrikers() <= 1 && !BreaksRelic;

    // Cards, and what they tell.

    /// <summary>The hand has no room for what it brings. Much gain makes up for that, but not for a spell that is there to draw.</summary>
    private bool OverfillsHand => Outlook.Burnt > 0 && (Card.DrawsFromPile || Gain <= MUCH_BETTER / 2);

    /// <summary>Whoever begins a turn without a pile loses, unless he breaks the last relic before.</summary>
    private bool DrawsLastCards => Judge.TakesLastCards(Card) && !Outlook.SoonTaken.Any(Sight.IsOnlyGoal);

    /// <summary>
    /// Help for a relic tells that it is a true one, as long as the rival could take a false one for it. Late in a fight nobody would
    /// understand why he keeps such a card.
    /// </summary>
    private bool TellsSecret
        => Player.Turn <= SECRET_TURNS
        && Idea.Aim.Piece is Relic relic && relic.Owner == Player && Counts.IsBelieved(Fight, relic)
        && Array.Exists(Fight.RelicsOf(Player), static r => r is { IsTrue: false, IsGone: false, IsRevealed: false });

    // What it does to rivals.

    private bool FellsNobody => !Outlook.Fells && !FellsMore;

    /// <summary>Somebody strikes from now on who only slept until he was hurt.</summary>
    private bool WakesRival => Outlook.Wakes && !FellsMore;

    /// <summary>Somebody gets more attack for his wounds, and strikes down more creatures by it.</summary>
    private bool AngersRival => Outlook.Angers && Outlook.Losses > Idle.Losses;

    /// <summary>Any cheaper blow would take the ward off as well.</summary>
    private bool WastesBlowOnWard => Judge.IsWastedOnWard(Idea, Outlook);

    /// <summary>Wounds a rival who lives on, and who draws a card, runs on or hurts others for it.</summary>
    private bool HurtsWhoGainsByIt
    {
        get
        {
            if (!(Card.IsBlow || Card.Does(RuleEffect.Poison)) || Outlook.Fells || Idea.Rival is not { } aimed)
                return false;
            if (Card.HasSplinters)
                return GainsByWounds(aimed)
                    || Rivals.Exists(s => s.Cell.IsBeside(aimed.Cell) && GainsByWounds(s) && !OnlyDrawsForWounds(s));
            // His own creatures finish him, or another rival.
            bool pays = (FellsMore || FallsByIt(aimed)) && !MayKillForWounds(aimed);
            return !pays && GainsByWounds(aimed);
        }
    }

    private bool GainsByWounds(Summon rival)
    {
        return !rival.IsSilenced && rival.Card!.Rules.Any(r => r.When == RuleMoment.Wounded && IsGain(r));

        bool IsGain(CardRule rule)
            => rule.Do is RuleEffect.Draw or RuleEffect.Pull || (rule is { Do: RuleEffect.Damage, On.Count: > 0 } && Own.Count > 0);
    }

    /// <summary>He may have his card if no other play needs the points.</summary>
    private bool OnlyDrawsForWounds(Summon rival)
        => rival.Card!.Rules.All(static r => r.When != RuleMoment.Wounded || r.Do == RuleEffect.Draw)
        && Player.Hand.Sum(Fight.Costs.Of) <= Player.ActionPoints;

    private bool MayKillForWounds(Summon rival)
        => Own.Exists(static o => o.Toughness == 1)
        && rival.Card!.Rules.Any(static r => r is { When: RuleMoment.Wounded, Do: RuleEffect.Damage, On.Count: > 0 });

    /// <summary>A small wound for a rival who only sits there: he holds out as long with a little less life.</summary>
    private bool ScratchesSitter
        => Card.IsBlow && !Card.HasSplinters && Idea.Rival is { Range: null } s && s.Sits
        && FellsNobody && !SparesOwn && !HurtsRelic;

    /// <summary>Strikes a rival down whose death gives strength to several others.</summary>
    private bool MakesMartyr => Card.IsBlow && !BreaksRelic && Rivals.Exists(s => FallsByIt(s) && StrengthensByDeath(s));

    private bool StrengthensByDeath(Summon rival)
        => !rival.IsSilenced && rival.Card!.Rules.Any(static r => r is { When: RuleMoment.Dies, Do: RuleEffect.Attack, On.Count: > 0 })
        && Rivals.Count(o => o != rival && o.Strikes && o.Walks) > 1;

    /// <summary>
    /// Stops all rivals for a turn in which nobody gains anything by it, or only a creature cheaper than the card lives on.
    /// </summary>
    private bool FreezesInVain
    {
        get
        {
            if (!IsSpell || !Card.Rules.Any(static r => r is { Do: RuleEffect.Property, On.Count: > 0, Until: RuleEnd.NextTurn }))
                return false;
            if (FellsMore || HurtsRelic || BreaksRelic)
                return false;
            bool sparesDearOne = SparesOwn && Own.Exists(s => s.Card!.Cost >= Cost);
            return !sparesDearOne && !Idle.IsDefeated && Outlook.KeptAtBest <= Idle.KeptAtBest;
        }
    }

    private bool FallsByIt(Summon rival) => Judge.FallsBy(Outlook, rival);

    // Guards whom it moves.

    /// <summary>Sends a creature off that has only just come to guard a true relic, for no more than a scratch.</summary>
    private bool SendsOffNewGuard
    {
        get
        {
            return Card.Rallies && Gain <= MUCH_BETTER / 2 && IsMereWound && !BreaksRelic && Own.Exists(IsNewGuard);

            bool IsNewGuard(Summon s)
                => s is { IsSick: true, Walks: true } && IsAwaited(s) && Fight.SummonAt(Player.StepFrom(s.Cell)) == null;
        }
    }

    /// <summary>Sends the guards of the last relic off, and doesn't stay there in their place.</summary>
    private bool SendsOffLastGuards
    {
        get
        {
            if (!Card.Rallies || !Sight.HasOneLeft || Sight.IsWorthGuarding(Play.Cell.Y))
                return false;
            return Gain <= MUCH_BETTER / 2 && !BreaksRelic && Own.Exists(IsGuard);

            bool IsGuard(Summon s) => s.Walks && Player.IsInHalf(s.Cell) && Sight.OwnRelic(s.Cell.Y).IsTruth;
        }
    }

    /// <summary>Pushes a guard away from his true relic, towards a rival whom he wouldn't have gone to meet yet.</summary>
    private bool PushesGuardAway
    {
        get
        {
            return Card.SendsOn && Gain <= MUCH_BETTER && !BreaksRelic && Own.Exists(s => IsGuardAtHome(s) && IsPushedTooFar(s));

            bool IsGuardAtHome(Summon s) => s.Walks && Player.StepsTo(s.Cell.X) <= AT_HOME && IsAwaited(s);

            bool IsPushedTooFar(Summon s) => Fight.IsFree(Player.StepFrom(s.Cell)) && !MeetsRivalNow(s);
        }
    }

    /// <summary>Stands in the row of a true relic for which a rival may come.</summary>
    private bool IsAwaited(Summon own) => Sight.OwnRelic(own.Cell.Y).IsTruth && Sight.HasRivalAhead(own.Cell);

    private bool MeetsRivalNow(Summon own)
        => !own.IsSick && Sight.FirstRivalAhead(own.Cell) is { } first
        && Player.StepsTo(first.Cell.X) - Player.StepsTo(own.Cell.X) <= own.Movement + 1;

    /// <summary>Pushes a creature on that kept rivals from arriving behind it.</summary>
    private bool OpensWay => Outlook.Bares && !BreaksRelic;

    // Traps that everybody sees.

    /// <summary>Makes somebody of his own set one off who could have waited, and no relic breaks for it.</summary>
    private bool SendsOntoTrap => IsSpell && Card.Hurries && Outlook.Traps < Idle.Traps && !BreaksRelic;

    /// <summary>A creature that is pushed onto a trap as it arrives, and strikes nobody down for it.</summary>
    private bool IsPushedOntoTrap => Outlook.Springs && !Outlook.Fells && Outlook.Place != Play.Cell && Fight.AreaAt(Play.Cell) == null;

    /// <summary>A dear creature that would hardly survive the trap on its first steps, and has nothing to guard there.</summary>
    private bool WalksIntoTrap
    {
        get
        {
            if (Card.Data is not SummonCardData { Life: <= WEAK, MovementPoint: var steps } || Card.IsRooted || Cost <= MANY)
                return false;
            return Sight.HasTrapAhead(Play.Cell, steps) && !Judge.IsGuard(Idea) && !Judge.IsHandFull && !BreaksRelic;
        }
    }

    // Creatures in the wrong place.

    /// <summary>Nothing is left to win or to guard there, and it does nothing elsewhere. A full hand needs the room, though.</summary>
    private bool HasNothingToDo => IsUseless && !Judge.IsHandFull && !StandsByLastRelic && !StandsByBareRelic;

    private bool StandsByLastRelic => Sight.HasOneLeft && Idle.Guard == 0 && Sight.IsWorthGuarding(Play.Cell.Y);

    /// <summary>Worth it only for many points that would lapse.</summary>
    private bool StandsByBareRelic => Judge.IsPassSeen && Card.Waits && Sight.OwnRelic(Play.Cell.Y).IsTruth && !Sight.HasGuard(Play.Cell);

    /// <summary>Comes behind the back of a rival, on the way to a relic that is gone.</summary>
    private bool ComesTooLate => IsUseless && Sight.RivalRelic(Play.Cell.Y).IsGone && Sight.HasRivalBehind(Play.Cell);

    private bool IsUseless => Play is { IsCreature: true, Purpose: Purpose.None } && !FellsMore && !Card.ActsLater && !ActsOnArrival;

    /// <summary>To become another creature or to give a certain card is no reason to come. To draw is one.</summary>
    private bool ActsOnArrival => Card.Rules.Any(static r
        => r.When is RuleMoment.Arrives or RuleMoment.Played && r.Do is not (RuleEffect.Transform or RuleEffect.Give));

    /// <summary>Stays for good where there is no relic to guard, and only strikes.</summary>
    private bool GuardsNothing
        => Card.IsRooted && Sight.OwnRelic(Play.Cell.Y).IsGone && !Card.ActsLater
        && !Card.Data.Effects.Any(static e => e is ShooterRangeData);

    /// <summary>
    /// A creature that never strikes can only guard, and comes to a stop before a relic that others could break. That is worth it only
    /// where a rival comes for a true one.
    /// </summary>
    private bool BlocksOwn
    {
        get
        {
            if (Card.Data is not SummonCardData data || Card.IsRooted || !data.Properties.Contains(SummonProperty.DontStrike))
                return false;
            var cell = Play.Cell;
            if (Sight.HasRivalBehind(cell))
                return true;
            // Whoever comes for a false relic meets the others first.
            if (!Sight.OwnRelic(cell.Y).IsTrue && Sight.CountOwnAhead(cell) > 0)
                return true;
            bool isAhead = Sight.HasRivalAhead(cell), isWorthIt = Sight.IsWorthGuarding(cell.Y);
            if (Sight.IsGoal(cell.Y))
                return !isAhead || !(Sight.OwnRelic(cell.Y).IsTruth || (isWorthIt && !Sight.IsKnownGoal(cell.Y)));
            return !isWorthIt && !(isAhead && Counts.IsBelieved(Fight, Sight.OwnRelic(cell.Y)));
        }
    }

    /// <summary>Back in the hand when the turn is over, and no rival is hurt.</summary>
    private bool GoesHomeUnused => (Outlook.IsBack || GoesHomeEachTurn) && HurtsNobody;

    private bool GoesHomeEachTurn => Play.IsCreature && Card.DoesAt(RuleMoment.TurnEnds, RuleEffect.Recall);

    // Creatures that die at once.

    private bool DiesHarmlessly => Outlook.IsStillborn && Outlook.RivalLifeNow >= Idle.RivalLifeNow;

    /// <summary>Nobody falls with it. Only if it does something by its death are points well spent on it that would lapse.</summary>
    private bool DiesOnArrival => Outlook.IsStillborn && !Outlook.Fells && !(PaysByDeath && WouldLapse);

    private bool PaysByDeath => Gain > GAIN && Card.ActsAt(RuleMoment.Dies);

    /// <summary>Many points are left, and no other card needs those that it costs.</summary>
    private bool WouldLapse
    {
        get
        {
            int points = Player.ActionPoints, left = points - Cost;
            return points >= VERY_MANY && !Player.Hand.Exists(c => c != Card && Fight.Costs.Of(c) <= points && Fight.Costs.Of(c) > left);
        }
    }

    /// <summary>Struck down by the rivals without hurting or delaying them.</summary>
    private bool DiesForNothing
    {
        get
        {
            if (!Outlook.IsThrownAway || PaysByDeath || Judge.Shields(Idea) || Judge.GuardsLast(Idea))
                return false;
            // Who is to take the blows for another has to live until then.
            return Card.Does(RuleEffect.Guard) || (HurtsNobody && !FellsMore && !DelaysRival && !IsSpare);
        }
    }

    private bool HurtsNobody => Outlook.RivalLife >= Idle.RivalLife;

    private bool DelaysRival => Idle.Reached.Contains(Play.Cell.Y) || (Gain > GAIN && Judge.IsGuard(Idea));

    /// <summary>
    /// Points that would lapse are well spent on a guard who takes some blows before a true relic, elsewhere only if they are many.
    /// </summary>
    private bool IsSpare
        => Judge.IsGuard(Idea) ? Player.ActionPoints >= MANY && Gain > SPARE : Player.ActionPoints >= VERY_MANY && Gain > -EFFECT;

    /// <summary>Comes behind the back of a rival, to be struck down or to stay there for good.</summary>
    private bool StaysBehindRival
        => (Outlook.IsThrownAway || Card.IsRooted) && Sight.HasRivalBehind(Play.Cell)
        && !FellsMore && !StopsNext && !Judge.GuardsLast(Idea);

    /// <summary>One rival is already at the last relic, but others still come.</summary>
    private bool StopsNext => Sight.HasOneLeft && !Idle.IsDefeated && Sight.IsWorthGuarding(Play.Cell.Y) && Sight.HasRivalAhead(Play.Cell);
}
