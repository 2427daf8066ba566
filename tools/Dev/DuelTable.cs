/*
 * Prints a duel from the side of one player, me: the result if the fight is over, otherwise the
 * hand, with the board above it once his first turn has come. Show reads the live Fight at each
 * call and stores nothing. The Describe methods keep the rival's secrets, marking his unrevealed
 * relics as hidden and passing his cards through Hide. The static methods turn spots into the
 * target words listed behind a card.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Core;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.Dev;

/// <summary>Writes down the board and the hand as one player sees them.</summary>
internal sealed class DuelTable(Fight fight, FightPlayer me, Dictionary<string, string> texts)
{
    /// <summary>
    /// A row or column target needs one coordinate of the spot; otherwise the column comes before
    /// the row, so column 3 in row 1 is "3,1".
    /// </summary>
    public static string NameOf(Spot spot, CastTarget target) => spot switch
    {
        { Piece: FightPlayer god } => $"god{FightStory.NameOf(god)}",
        _ when target == CastTarget.AnyRow => $"row{spot.Cell!.Value.Y}",
        _ when target == CastTarget.AnyColumn => $"column{spot.Cell!.Value.X}",
        _ => $"{spot.Cell!.Value.X},{spot.Cell.Value.Y}",
    };

    /// <summary>
    /// Distinct matters for rows and columns: the spots 0,2 and 1,2 both become "row2", which is to
    /// be listed once.
    /// </summary>
    public static string NamesOf(IEnumerable<Spot> spots, CastTarget target) => string.Join(' ', spots.Select(s => NameOf(s, target)).Distinct());

    public string NameOf(TradingCardId printing) => texts.GetValueOrDefault($"CARD_NAME_{fight.Cards.DataOf(printing)?.Id}", "hidden card");

    public string TextOf(FightCard card) => CardTexts.Describe(card.Data, texts);

    public void Show()
    {
        if (fight.End is { } end)
        {
            Console.WriteLine($"The fight is over: {(end.Winner == null ? "nobody wins" : end.Winner == me ? "you win" : "the rival wins")} ({end.Reason}).");
            return;
        }
        if (me.Turn == 0)
            Console.WriteLine("Your opening hand; 'swap 1,3' changes these cards, 'swap' keeps all:");
        else
            ShowBoard();
        for (int i = 0; i < me.Hand.Count; i++)
            Console.WriteLine($" {i + 1}. {Describe(me.Hand[i])}");
    }

    private void ShowBoard()
    {
        var rival = me.Opponent;
        // The text fixes me as A, which agrees with FightStory.NameOf only for the player with
        // number 0.
        Console.WriteLine($"You are A ({me.God}), on the left; your creatures walk to the right. The rival is B ({rival.God}).");
        Console.WriteLine($"Turn {me.Turn}: {me.ActionPoints} action points, {me.Reserve} in reserve, {me.Pile.Count} cards in your pile. B has {rival.Hand.Count} cards in his hand, {rival.Reserve} in reserve, {rival.Pile.Count} in his pile.");
        for (int row = 0; row < fight.Options.Rows; row++)
        {
            var things = fight.Objects.Where(o => o.Cell.Y == row).OrderBy(static o => o.Cell.X).Select(o => $"[{o.Cell.X}] {Describe(o)}");
            Console.WriteLine($"row {row}: {Describe(fight.RelicsOf(me)[row])} | {string.Join("  ", things)} | {Describe(fight.RelicsOf(rival)[row])}");
        }
    }

    /// <summary>
    /// An own relic shows whether it is true even while it is secret; the rival's shows it once it
    /// is revealed.
    /// </summary>
    private string Describe(Relic relic)
    {
        string kind = relic.Owner != me && !relic.IsRevealed ? "hidden" : relic.IsTrue ? "true" : "false";
        string state = relic.IsGone ? "fallen" : $"life {relic.Life}{FightSight.ShieldsOf(relic)}{(relic.Owner == me && !relic.IsRevealed ? ", unknown to B" : "")}";
        return $"{FightStory.NameOf(relic.Owner)}'s {kind} relic, {state}";
    }

    private string Describe(FightObject o)
    {
        var printing = o.Card!.Printing;
        string name = $"{FightStory.NameOf(o.Owner)}'s {NameOf(o.Owner == me ? printing : fight.Cards.Hide(printing.Value))}";
        return o is Summon s ? $"{name} {FightSight.StateOf(s)}" : $"({name})";
    }

    private string Describe(FightCard card)
    {
        string kind = card.Data switch
        {
            SummonCardData s => $"creature {s.Attack}/{s.Life}, {s.MovementPoint} steps",
            AoeCardData a => a.AoeType.ToString().ToLowerInvariant(),
            _ => "spell",
        };
        // The order decides which reason is shown: an obstacle comes with its own message, then
        // the cost is checked, and only a card that can be paid gets its spots. If paying takes
        // the reserve, the spots stand behind that hint. On turn 0 cards are only swapped, so
        // nothing is added.
        string targets = me.Turn == 0 ? "" : Costs.FindFurtherObstacle(me, card) is { } obstacle ? $" -> {AppErrors.GetMessage(obstacle)}"
            : !new IdeaFinder(fight, me).CanPay(card, out bool needsReserve) ? " -> can't be played now" : $" -> {(needsReserve ? "after 'reserve': " : "")}{NamesOf(fight.Aiming.SpotsFor(card, me, card.Data.CastTarget), card.Data.CastTarget)}";
        return $"{NameOf(card.Printing)}: costs {fight.Costs.Of(card)}, {kind}. {TextOf(card)}{targets}";
    }
}
