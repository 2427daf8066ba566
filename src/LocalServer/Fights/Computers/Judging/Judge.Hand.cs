using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.Judging.Measures;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Judging;

/// <remarks>Points, hand and pile: what a player counts before he plays a card.</remarks>
internal sealed partial class Judge
{
    // With so many cards everybody sees that he could play one.
    private const int MANY_CARDS = 3;

    // Whoever begins a turn without a pile loses. With so many cards in it the last turns have come, or the end is in sight:
    // that much earlier for each one of his who draws every turn.
    private const int LAST_TURNS = 3, ENDING_PILE = 8, FASTER = 4;

    // Who is careful overlooks cards instead of slipping. They are missing for a whole turn, so it happens less often.
    private const double OVERLOOKED = 0.5;

    /// <summary>There is room for one more card at most, so that the next ones may be lost.</summary>
    public bool IsHandFull => player.Hand.Count >= fight.Options.HandLimit - 1;

    /// <summary>Everybody would see that he lets points lapse with many cards in his hand, or plays nothing at all.</summary>
    public bool IsPassSeen
        => player.ActionPoints >= VERY_MANY && (player.Hand.Count >= MANY_CARDS || player.ActionPoints == player.TurnPoints);

    /// <summary>A free card of a full hand may do little: the next one would be lost.</summary>
    public bool MakesRoom(Judged play) => IsHandFull && IsFree(play.Card);

    public bool IsFree(FightCard card) => fight.Costs.Of(card) == 0 && card.Data.SecondaryCosts.Count == 0;

    public bool CanPayBoth(Judged one, Judged other, bool withReserve = false)
        => fight.Costs.Of(one.Card) + fight.Costs.Of(other.Card) <= player.ActionPoints + (withReserve ? player.Reserve : 0);

    /// <summary>For this whole turn he doesn't think of the card, unless the opponent knows him to hold it.</summary>
    public bool Overlooks(FightCard card)
    {
        if (Slips > ComputerSkill.CAREFUL || card.IsShown)
            return false;
        long lot = (card.Data.Id.Value + card.Number) * ComputerSkill.ALWAYS + player.Turn;
        return new FightThrows((ulong)lot).Below(ComputerSkill.ALWAYS) < OVERLOOKED * Slips;
    }

    /// <summary>Brings cards, and leaves enough in the pile.</summary>
    public bool Brings(Judged play)
    {
        if (!play.Outlook.IsFruitful || !(play.Card.Draws || play.Card.DoesAt(RuleMoment.Arrives, RuleEffect.Draw)))
            return false;
        // Who is about to lose his last relic doesn't think of the end of the pile.
        int least = idle.Kept == 0 ? 1 : LAST_TURNS;
        return play.Outlook.Pile >= least || !play.Card.Mentions(RuleEffect.Draw);
    }

    /// <summary>
    /// Only a few turns are left, or the end is in sight, and the opponent has more cards after that draw and could wait for it.
    /// </summary>
    public bool EmptiesPile(Judged draw)
    {
        // Who holds nothing else draws all the same.
        bool mayBeOutwaited = player.Hand.Count > 1 && draw.Outlook.Pile < player.Opponent.Pile.Count;
        return player.Pile.Count <= (mayBeOutwaited ? ENDING_PILE : LAST_TURNS + 1);
    }

    /// <summary>A creature that draws, now or later, when the pile is short.</summary>
    public bool IsDrain(FightCard card)
    {
        if (!card.IsCreature || !card.Mentions(RuleEffect.Draw) || player.Pile.Count == 0)
            return false;
        int drawers = sight.Own.Count(static s => !s.IsSilenced && s.Card!.DrawsEachTurn);
        return player.Pile.Count <= ENDING_PILE + FASTER * drawers;
    }

    /// <summary>A creature that draws when only a few turns are left, or would be after it.</summary>
    public bool TakesLastCards(FightCard card) => IsDrain(card) && player.Pile.Count < LAST_TURNS + card.Rules.Sum(CountDrawn);

    private static int CountDrawn(CardRule rule)
    {
        if (rule.Do != RuleEffect.Draw)
            return 0;
        return rule.Value is ConstIntegerValue many ? many.Value : 1;
    }
}
