/*
 * Writes what one player knows at a given moment: his points and hand, and row by row the relics
 * and what lies between them. Own relics show whether they are true, the rival's only once
 * revealed. StateOf and ShieldsOf are static, and DuelTable uses them for the same wording.
 */
using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.Dev;

/// <summary>Writes down in a few lines what a player holds and sees, so that his plays can be judged.</summary>
internal sealed class FightSight(Fight fight, Func<TradingCardId, string> cardName, TextWriter output)
{
    public void Tell(FightPlayer player)
    {
        output.WriteLine($"{FightStory.NameOf(player)} has {player.ActionPoints} points, {player.Reserve} in reserve, {player.Pile.Count} cards in the pile; the other holds {player.Opponent.Hand.Count}");
        for (int row = 0; row < fight.Options.Rows; row++)
        {
            // The own relic comes first for either player, but the things between are sorted by
            // rising column, so for the player on the right the line doesn't run as the board
            // does. Areas of the type Prism are left out.
            var things = fight.Objects.Where(o => o.Cell.Y == row && o is Summon or Area { Data.AoeType: not AoeType.Prism })
                .OrderBy(static o => o.Cell.X).Select(o => $"[{o.Cell.X}] {Describe(o, player)}");
            output.WriteLine($"  row {row}: own {Describe(fight.RelicsOf(player)[row], isKnown: true)} | {string.Join(", ", things)} | {Describe(fight.RelicsOf(player.Opponent)[row], isKnown: false)}");
        }
        TellHand(player);
    }

    public void TellHand(FightPlayer player) => output.WriteLine($"  hand: {string.Join(", ", player.Hand.Select(c => Describe(c, player)))}");

    /// <summary>
    /// Attack 3, life 5 and armour 2 on a creature that is still sick give "3/5+2 asleep"; armour
    /// of 0 isn't written.
    /// </summary>
    public static string StateOf(Summon s) => $"{s.Attack}/{s.Life}{(s.Armor > 0 ? $"+{s.Armor}" : "")}{ShieldsOf(s)}{(s.IsSick ? " asleep" : "")}{(s.Walks ? "" : " (stays)")}";

    /// <summary>What keeps blows off.</summary>
    public static string ShieldsOf(Mortal m)
        => $"{(m.Has(SummonProperty.Aegrin) ? " warded" : "")}{(m.Has(SummonProperty.Invulnerable) ? " invulnerable" : "")}{(m.HitLimit is { } most ? $" (takes {most} at most)" : "")}";

    private static string Describe(Relic relic, bool isKnown)
        => relic.IsGone ? "fallen" : $"{(!isKnown && !relic.IsRevealed ? "hidden" : relic.IsTrue ? "true" : "false")} {relic.Life}{ShieldsOf(relic)}{(isKnown && !relic.IsRevealed ? " secret" : "")}";

    private string Describe(FightCard card, FightPlayer player)
    {
        // The cost is checked first, and spots are sought only for a card that can be paid.
        // Whether paying takes the reserve is ignored here, so such a card counts as playable.
        string hindrance = !new IdeaFinder(fight, player).CanPay(card, out _) ? ", can't be played now" : fight.Aiming.SpotsFor(card, player, card.Data.CastTarget).Any() ? "" : ", nowhere to play it";
        return $"{cardName(card.Printing)}{(card.Data is SummonCardData s ? $" {s.Attack}/{s.Life}" : "")} for {fight.Costs.Of(card)}{hindrance}";
    }

    /// <summary>
    /// The rival's creatures are named openly; his other objects go through Hide.
    /// </summary>
    private string Describe(FightObject o, FightPlayer player)
    {
        string name = $"{(o.Owner == player ? "own" : "rival's")} {cardName(o.Owner == player || o is Summon ? o.Card!.Printing : fight.Cards.Hide(o.Card!.Printing.Value))}";
        return o is Summon s ? $"{name} {StateOf(s)}" : name;
    }
}
