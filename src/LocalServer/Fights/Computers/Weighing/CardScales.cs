using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Weighing;

/// <summary>What the cards are worth that a side holds, and those that it can still draw.</summary>
internal sealed class CardScales(Fight fight, FightPlayer player)
{
    private const double CARD = 2, CARD_COST = 0.8;

    // What a card costs that nobody knows, and the most that counts of any.
    private const double USUAL_COST = 2.5, DEAREST = 6;

    // What cards count for that the next turn can pay for anyway: they needn't wait.
    private const double PAYABLE = 0.5;

    // Before the hand is full its last cards count for nothing.
    private const int USEFUL_CARDS = 8;

    // When all cards cost a point more.
    private const double DEARER = 3;

    // A pile of fewer cards than these is short: each further one that is drawn costs this much more than the one before.
    private const int SHORT_PILE = 13;
    private const double LAST_CARDS = 0.7;

    // Who was on the board is known in the hand, too.
    private readonly HashSet<int> m_met = [.. fight.SummonsOf(player.Opponent).Select(static s => s.Card!.Number)];

    /// <summary>Who has no card left to draw loses.</summary>
    public static double OfPile(FightPlayer side) => -LAST_CARDS * Math.Pow(Math.Max(0, SHORT_PILE - side.Pile.Count), 2) / 2;

    public double OfHand(FightPlayer side)
    {
        double worth = side.Hand.Sum(c => OfCard(c, side));
        if (side.Hand.Count > USEFUL_CARDS)
            worth -= side.Hand.Select(c => OfCard(c, side)).Order().Take(side.Hand.Count - USEFUL_CARDS).Sum();
        int dearer = side.CostChanges.Sum(static c => c.Sets || c.IsFinal ? 0 : c.Value);
        return (1 - (1 - PAYABLE) * PayableShare(side)) * worth - DEARER * dearer;
    }

    /// <summary>The part of the hand that a whole turn pays for, as soon as turns bring no more points than that.</summary>
    private double PayableShare(FightPlayer side)
        => side.Number != player.Number || side.TurnPoints < fight.Options.MaxActionPoints ? 0
            : Math.Min(1, side.TurnPoints / Math.Max(1, side.Hand.Sum(c => IsKnown(c, side) ? c.Cost : USUAL_COST)));

    private double OfCard(FightCard card, FightPlayer side)
        => CARD + CARD_COST * (IsKnown(card, side) ? Math.Min(card.Cost, DEAREST) : USUAL_COST);

    /// <summary>Neither what the opponent holds is known, nor what one will draw.</summary>
    private bool IsKnown(FightCard card, FightPlayer side)
        => side.Number == player.Number ? !player.Pile.Exists(p => p.Number == card.Number) : m_met.Contains(card.Number);
}
