using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using static Corvane.ZEP.LocalServer.Fights.Computers.Seeing.Counts;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;

/// <summary>What the opponent may play in an imagined fight, as far as anybody knows his cards.</summary>
internal sealed class RivalCards(Fight fight, FightPlayer player)
{
    private readonly List<Summon> m_rivals = fight.SummonsOf(player.Opponent);

    // With what he was seen to take and can break through: who strikes as he arrives, strength for all, and a blow at a guard. Those
    // that cost nothing hardly hurt.
    private readonly List<FightCard> m_threats
        = player.Opponent.Hand.FindAll(static c => c.IsShown && (c.IsSudden || c.Strengthens || IsPaidBlow(c)));

    // Who leaps to any cell as his turn begins, and would break the last relic at one blow.
    private readonly List<Summon> m_leapers = FindTruths(fight, player) is not [var last] ? []
        : fight.SummonsOf(player.Opponent)
            .FindAll(s => s is { Strikes: true, IsSilenced: false } && s.Attack >= last.Life && s.Card!.Leaps);

    /// <summary>Whether he can do anything that isn't seen when both sides only walk on.</summary>
    public bool AreDangerous => m_threats.Count > 0 || m_leapers.Count > 0;

    /// <summary>Attack and life of those in his hand who get to a relic in the turn in which they arrive.</summary>
    public int SuddenStrength => m_threats.Sum(c => c.ComesAtOnce(player.Opponent) ? c.Strength : 0);

    /// <summary>
    /// Who was sent home comes back to his row if the opponent can pay for him, and so does an equal card that the death of another has
    /// brought to the hand.
    /// </summary>
    /// <returns>What that costs him.</returns>
    public int PlayAgain(Fight imagined, FightPlayer opponent)
    {
        int cost = 0;
        foreach (var card in opponent.Hand.ToList())
        {
            if (FindFormer(card, opponent) is not { } former || imagined.Costs.FindObstacle(opponent, card) != null)
                continue;
            var places = imagined.Aiming.SpotsFor(card, opponent, card.Data.CastTarget).Where(s => s.Cell?.Y == former.Cell.Y).ToList();
            if (places is not [var place, ..])
                continue;
            cost += imagined.Costs.Of(card);
            imagined.Plays.Carry(opponent, card, place, null);
        }
        return cost;
    }

    /// <summary>Who stood on the board with this card, or died there and brought its like.</summary>
    private Summon? FindFormer(FightCard card, FightPlayer opponent)
        => m_rivals.Find(s => s.Card!.Number == card.Number
            || (s.Card.Data == card.Data && IsNew(card) && opponent.Graveyard.Exists(c => c.Number == s.Card.Number)));

    private bool IsNew(FightCard card)
        => !player.Opponent.Hand.Exists(c => c.Number == card.Number) && !player.Opponent.Pile.Exists(c => c.Number == card.Number);

    /// <summary>How the opponent's turn, which has just begun, ends if he plays his dangerous cards, too.</summary>
    public Fight ImagineWorst(Fight imagined)
    {
        var worst = imagined.Imagine(new ImaginedThrows(0));
        var opponent = worst.Players[player.Opponent.Number];
        if (worst.End == null)
            LetLeap(worst, opponent);
        foreach (var card in FindThreats(opponent))
        {
            if (worst.End == null && worst.Costs.FindObstacle(opponent, card) == null && FindAim(card, worst, opponent) is { } aim)
                worst.Plays.Carry(opponent, card, aim, null);
        }
        if (worst.End == null)
            worst.Turns.Finish(opponent);
        return worst;
    }

    /// <summary>The fastest first, so that nobody is in his way.</summary>
    private List<FightCard> FindThreats(FightPlayer opponent)
        => [.. opponent.Hand.Where(c => m_threats.Exists(t => t.Number == c.Number))
            .OrderByDescending(static c => c is { IsSudden: true, Data: SummonCardData data } ? data.MovementPoint : -1)];

    /// <summary>Right before the last relic, if there is room.</summary>
    private void LetLeap(Fight worst, FightPlayer opponent)
    {
        if (worst.SummonsOf(opponent).Find(s => m_leapers.Exists(l => l.Number == s.Number)) is not { } leaper)
            return;
        var door = player.DoorIn(FindTruths(fight, player)[0].Cell.Y);
        if (worst.IsFree(door))
            worst.Movements.Move(leaper, door, MovementType.Teleport);
    }

    private static Spot? FindAim(FightCard card, Fight worst, FightPlayer opponent)
        => IsPaidBlow(card) ? FindGuard(card, worst, opponent) : FindPlace(card, worst, opponent);

    /// <summary>Whoever is the first in the way to a true relic, above all to the one with least life.</summary>
    private static Spot? FindGuard(FightCard blow, Fight worst, FightPlayer opponent)
    {
        var relics = worst.RelicsOf(opponent.Opponent);
        var aims = worst.Aiming.SpotsFor(blow, opponent, blow.Data.CastTarget).ToList();
        var guard = worst.SummonsOf(opponent).Where(s => s.Strikes && s.Walks && relics[s.Cell.Y].IsTruth)
            .Select(s => FindNext(s, worst)).Where(g => g != null && aims.Exists(a => a.Piece == g)).MinBy(g => relics[g!.Cell.Y].Life);
        return guard != null ? new Spot(guard) : null;
    }

    private static Summon? FindNext(Summon s, Fight worst)
        => worst.SummonsOf(s.Owner.Opponent).Where(g => g.Cell.IsAheadOf(s.Cell, s.Owner)).MinBy(g => s.Owner.StepsTo(g.Cell.X));

    /// <summary>For a creature, as near as it gets to the true relic that has least to hold it off.</summary>
    private static Spot? FindPlace(FightCard card, Fight worst, FightPlayer opponent)
    {
        var relics = worst.RelicsOf(opponent.Opponent);
        return worst.Aiming.SpotsFor(card, opponent, card.Data.CastTarget)
            .Where(s => s.Cell is not { } cell || relics[cell.Y].IsTruth)
            .OrderBy(s => s.Cell is { } cell && relics[cell.Y].Guard != null).ThenBy(s => s.Cell is { } cell ? RateWay(cell) : default)
            .Cast<Spot?>().FirstOrDefault();

        (int Hindrance, int ToGo) RateWay(Cell cell)
        {
            int toGo = opponent.Opponent.StepsTo(cell.X);
            return (relics[cell.Y].Life + StrengthIn(worst, opponent.Opponent, cell.Y, within: toGo), toGo);
        }
    }

    private static bool IsPaidBlow(FightCard card) => card.IsBlow && card.Cost > 0;
}
