using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Judging;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using static Corvane.ZEP.LocalServer.Fights.Computers.Judging.Measures;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Choosing;

/// <summary>Picks the single play that is worth most, or another sensible one when he slips.</summary>
internal sealed class BestPlay(Fight fight, FightPlayer player, FightThrows throws, Judge judge)
{
    // So few points nobody misses.
    private const int FEW = 1;

    // A slip is a play that is at least this part as good as the best.
    private const double SENSIBLE = 0.33;

    // So often in 100 who always slips takes any play that does no harm.
    private const int WILD = 10;

    /// <summary>A card that he overlooks comes only when he has no other.</summary>
    public Judged? Find(Candidates plays)
    {
        var good = plays.Safe.FindAll(j => plays.CanSave || IsGood(j));
        bool isWild = judge.Slips == ComputerSkill.ALWAYS && throws.Below(ComputerSkill.ALWAYS) < WILD;
        return PickFrom(good.FindAll(j => !plays.IsOverlooked(j)), plays.CanSave, isWild)
            ?? (!plays.CanSave && MayRest() ? null : PickFrom(good.FindAll(plays.IsOverlooked), plays.CanSave, isWild));
    }

    private bool IsGood(Judged play) => judge.IsWorthy(play) && (play.IsCreature || play.Purpose != Purpose.None || judge.IsHandFull);

    /// <summary>He has played something, hardly a point lapses, and the next card finds room.</summary>
    private bool MayRest() => player.ActionPoints <= FEW && player.ActionPoints < player.TurnPoints && !judge.IsHandFull;

    /// <summary>To throw a card away for room is the last thing to do, and only when the next ones may be lost.</summary>
    private Judged? PickFrom(List<Judged> some, bool isRescue, bool isWild)
        => Pick([.. some], isRescue, isWild)
            ?? (judge.IsHandFull ? Pick(some.FindAll(judge.MakesRoom), isRescue, isWild, mayThrow: true) : null);

    /// <param name="good">What is left to choose from; plays that do too little are taken out.</param>
    /// <param name="isRescue">Each of them saves a relic, so that it needn't do more.</param>
    /// <param name="isWild">Any will do.</param>
    /// <param name="mayThrow">Free cards may be thrown away.</param>
    private Judged? Pick(List<Judged> good, bool isRescue, bool isWild, bool mayThrow = false)
    {
        while (good.MaxBy(static j => j.Score) is { } best)
        {
            var chosen = throws.OneOf(FindEquals(best, good, isWild));
            if (isRescue || DoesEnough(chosen, LeastEffectOf(chosen, isBest: chosen == best, mayThrow)))
                return chosen;
            good.Remove(chosen);
        }
        return null;
    }

    /// <summary>Those that are as good as the best, or good enough for a slip.</summary>
    private List<Judged> FindEquals(Judged best, List<Judged> good, bool isWild)
    {
        double enough = judge.IsSlip && best.Score > 0 ? best.Score * SENSIBLE : best.Score;
        return good.FindAll(j => (isWild || j.Score >= enough) && IsAsCareful(j));

        // Nobody overlooks that a true relic is about to fall, that the last one stands open, or that he gets in his own way.
        bool IsAsCareful(Judged j) => j.Outlook.Kept >= best.Outlook.Kept && j.Outlook.Guard >= best.Outlook.Guard
            && (best.Outlook.HeldUp != null || j.Outlook.HeldUp == null);
    }

    private bool DoesEnough(Judged play, double least)
        => judge.IsSafer(play) || judge.BreaksRelic(play.Outlook) || judge.Foresight.EffectOf(play.Idea) > least;

    /// <summary>What a play has to do beside a card that is only thrown away.</summary>
    private double LeastEffectOf(Judged play, bool isBest, bool mayThrow)
    {
        // A creature may be of little use, but not do harm.
        if (play.IsCreature)
            return -EFFECT;
        if (judge.MakesRoom(play))
            return mayThrow ? -EFFECT / 4 : EFFECT;
        if (!isBest)
            return EFFECT;
        bool hasManyPoints = player.ActionPoints >= VERY_MANY;
        // What lies there may be of use later.
        if (play.Card.IsHarmless)
            return hasManyPoints || judge.IsHandFull ? GAIN : EFFECT / 2;
        if (player.ActionPoints < MANY)
            return EFFECT;
        // The next card would be lost.
        if (player.Hand.Count >= fight.Options.HandLimit && play.Idea.Aim.Cell == null)
            return -EFFECT;
        return play.Gain < -EFFECT && !hasManyPoints ? EFFECT : EFFECT / 2;
    }
}
