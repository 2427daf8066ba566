using Corvane.ZEP.LocalServer.Fights.Computers.Judging;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Planning;

/// <summary>Which play of a turn comes first.</summary>
internal sealed class TurnOrder(FightPlayer player, Judge judge, TurnScales scales)
{
    // By so much two orders of the same plays may differ and still be as good.
    private const double ORDER = 2;

    /// <summary>What had better come first of plays that may as well come in another order.</summary>
    private enum Rank
    {
        BreaksRelic,
        Draws,

        /// <summary>Other spells and areas, and whoever gains by them.</summary>
        Spell,
        Creature,

        /// <summary>What is for all who are there by then, or may help somebody. It comes that late even if it breaks a relic.</summary>
        ForOthers,

        /// <summary>What costs a card of the hand, and new ones for a hand that has plenty.</summary>
        CostsCard,
    }

    /// <summary>Of the orders that are about as good, the one whose first play ranks first. Null when no play does much there.</summary>
    public Judged? FirstOf(PlannedTurn turn)
    {
        var orders = turn.Plays.Select((j, i) => i == 0 ? turn : scales.Weigh([j, .. turn.Without(i)], turn.Left))
            .Where(t => t.Saved >= turn.Saved && MayComeFirst(t)).ToList();
        if (orders.Find(IsLuckBeforeCoins) is { } lucky)
            return lucky.First;
        double enough = orders.Select(static t => t.Worth).DefaultIfEmpty().Max() - ORDER;
        return orders.Where(t => t.Worth >= enough).OrderBy(t => RankOf(t.First)).ThenByDescending(static t => t.Worth)
            .FirstOrDefault(DoesEnough)?.First;
    }

    private static bool MayComeFirst(PlannedTurn turn)
        => !turn.First.IsLater && (turn.Plays.Count == 1 || !TurnScales.TakesAllPoints(turn.First));

    /// <summary>A card that makes all coins fall well comes before whatever throws some.</summary>
    private static bool IsLuckBeforeCoins(PlannedTurn turn)
        => turn.First.Card.Mentions(RuleEffect.Luck)
            && turn.Plays.Exists(static j => j.Card.Rules.Any(static r => r.Coin != CoinResult.Any));

    private Rank RankOf(Judged play)
    {
        if (play.Card.HelpsAll || WaitsForOthers(play))
            return Rank.ForOthers;
        if (play.Card.Does(RuleEffect.Discard))
            return Rank.CostsCard;
        if (judge.BreaksRelic(play.Outlook))
            return Rank.BreaksRelic;
        if (play.Card.Draws)
            return player.Hand.Count < Measures.PLENTY || judge.Idle.Falling.Count > 0 ? Rank.Draws : Rank.CostsCard;
        return play.IsCreature && !play.Card.Feeds ? Rank.Creature : Rank.Spell;
    }

    /// <summary>A creature that could help another as it arrives, or sends the others off, waits until they are there.</summary>
    private static bool WaitsForOthers(Judged play)
        => play is { IsCreature: true, Idea.SecondAim: null } && (play.Card.Data.SecondaryTarget.Count > 0 || play.Card.Rallies);

    /// <summary>A spell that does little beside the other plays is left out.</summary>
    private bool DoesEnough(PlannedTurn turn)
    {
        var first = turn.First;
        if (!judge.IsTimely(first))
            return false;
        return first.IsCreature || judge.BreaksRelic(first.Outlook) || judge.IsSafer(first)
            || judge.Foresight.EffectOf(first.Idea, turn.Next) > Measures.EFFECT;
    }
}
