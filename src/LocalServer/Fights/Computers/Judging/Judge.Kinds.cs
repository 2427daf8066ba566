using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.Judging.Measures;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Judging;

/// <remarks>What kind of play it is, beside what there is on the board: a guard, a sure blow, one that is too dear.</remarks>
internal sealed partial class Judge
{
    // A blow that costs so much has to do more than a scratch.
    private const int DEAR_BLOW = 3;

    // More armour than this takes most of a blow.
    private const int THIN_ARMOR = 2;

    /// <summary>Stands between a true relic and a rival who may come for it.</summary>
    public bool IsGuard(Idea idea)
        => idea is { Card.IsCreature: true, Aim.Cell: { } cell } && idea.Card.Waits
            && sight.IsWorthGuarding(cell.Y) && sight.HasRivalAhead(cell) && !sight.HasRivalBehind(cell);

    /// <summary>
    /// The same before the last relic. Anybody will do there until its guards are by a whole strong one ahead of who comes for it.
    /// </summary>
    public bool GuardsLast(Idea idea) => sight.HasOneLeft && idle.Guard < STRONG + idle.Threat && IsGuard(idea);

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
        return sight.Rivals.Exists(s => s.Strikes && s.Cell.Y == place.Y && Reaches(s));

        bool Reaches(Summon s)
        {
            int steps = player.StepsTo(s.Cell.X) - player.StepsTo(place.X);
            return steps > 0 && steps <= (s.Walks ? s.Movement : 0) + (s.Range?.Max ?? 1);
        }
    }

    public int CountStrikers() => sight.Own.Count(static s => s is { CanStrike: true, Walks: true });

    public bool HasComeNear(Summon s) => s.Strikes && player.IsInHalf(s.Cell);

    /// <summary>Stands at a true relic, which he will break before long.</summary>
    public bool IsGnawing(Summon s)
        => s.Strikes && player.StepsTo(s.Cell.X) == 1 && sight.OwnRelic(s.Cell.Y) is { IsTruth: true } relic && s.BreaksSoon(relic);

    /// <summary>
    /// Strikes down who comes for the last true relic, or breaks another one now. A guard may do that too, unless he is gone by then.
    /// </summary>
    public bool IsSure(Idea idea, Outlook outlook)
        => idea.Card.IsBlow && outlook.FellsAim && idea.Rival is { } s && HasComeNear(s)
            && (sight.HasOneLeft || idle.Falling.Contains(s.Cell.Y)) && !sight.HasRivalBehind(s.Cell)
            && sight.OwnRelic(s.Cell.Y) is { IsTruth: true } relic && !IsTooEarly(idea.Card, s, relic) && !FallsAnyway(idea.Card, s);

    /// <summary>A very dear blow, though he needs so many strikes for the relic that any guard will do.</summary>
    private bool IsTooEarly(FightCard blow, Summon s, Relic relic) => fight.Costs.Of(blow) >= VERY_MANY && !s.BreaksSoon(relic);

    /// <summary>
    /// He falls before he gets to the relic, and not only to a guard who may be gone by then. Who hardly lives isn't worth a dear blow
    /// either.
    /// </summary>
    private bool FallsAnyway(FightCard blow, Summon s)
        => !idle.Reached.Contains(s.Cell.Y) && idle.Loses(s)
            && (!sight.HasStrikerFor(s) || (IsDearBlow(blow) && s.HardlyLives));

    /// <summary>A dear spell that hurts its target, or puts it back into its owner's pile.</summary>
    public bool IsDearBlow(FightCard card) => fight.Costs.Of(card) >= DEAR_BLOW && (card.IsBlow || card.Dismisses);

    /// <summary>A dear blow that only takes a ward off, which any other one would do as well.</summary>
    public bool IsWastedOnWard(Idea idea, Outlook outlook)
        => IsDearBlow(idea.Card) && idea.HitsWard && idea.Aim.Piece!.Side != player && !outlook.Fells && outlook.ToWin >= idle.ToWin;

    /// <summary>A dear blow of which most goes to armour.</summary>
    public bool BouncesOff(Judged play)
        => IsDearBlow(play.Card) && !play.Outlook.FellsAim && play.Idea.Aim.Piece is Summon { Armor: > THIN_ARMOR };

    /// <summary>Whether this rival is surely lost by a play, and would live otherwise.</summary>
    public bool FallsBy(Outlook outlook, Summon rival) => outlook.Loses(rival) && !idle.Loses(rival);

    /// <summary>A blow that gets rid of somebody, so that more rivals fall than without it.</summary>
    public bool IsKill(Idea idea, Outlook outlook) => idea.Card.IsBlow && outlook.Fells && outlook.Fallen > idle.Fallen;

    /// <summary>Drives a rival from a cell where own creatures arrive.</summary>
    public bool ThrowsOut(Judged play)
        => !play.IsCreature && play.Idea.Rival is { } s && player.ArrivesAt(s.Cell)
            && (play.Card.Does(RuleEffect.Recall) || play.Card.Does(RuleEffect.Push) || play.Outlook.FellsAim);
}
