using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Opening hands, and how a turn begins and ends.</summary>
internal sealed class Turns(Fight fight)
{
    /// <summary>So many draws bring nothing of what was given away: it would seem that it never was.</summary>
    private const int OTHER_DRAWS = 6;

    /// <summary>Takes cards from the pile before there are events: clients are told of them in other ways.</summary>
    public List<FightCard> Deal(FightPlayer player, int count)
    {
        var cards = new List<FightCard>();
        for (int i = 0; i < count && player.Pile.Count > 0; i++)
        {
            cards.Add(player.Pile[^1]);
            player.Pile.RemoveAt(player.Pile.Count - 1);
        }
        return cards;
    }

    /// <summary>Gives other cards for those of the hand, each in the place of the old one. A second copy counts as the same card: nobody can tell them apart.</summary>
    public List<(FightCard Old, FightCard New)> Swap(FightPlayer player, IEnumerable<int> numbers)
    {
        var old = player.Hand.Where(c => numbers.Contains(c.Number)).ToList();
        // At the bottom, where a deck that has nothing else still finds them.
        List<FightCard> copies = fight.Options.DecksInOrder ? [] : player.Pile.FindAll(c => old.Exists(o => o.Data.Id == c.Data.Id));
        player.Pile.RemoveAll(copies.Contains);
        player.Pile.InsertRange(0, copies);
        var swaps = old.Zip(Deal(player, old.Count)).ToList();
        foreach (var (before, after) in swaps)
            player.Hand[player.Hand.IndexOf(before)] = after;
        foreach (var card in copies.Where(player.Pile.Remove).Concat(swaps.ConvertAll(static s => s.First)))
            fight.Decks.PutBack(card, OTHER_DRAWS);
        return swaps;
    }

    public void Start(FightPlayer player, int milliseconds)
    {
        fight.Current = player;
        bool hadCards = player.Pile.Count > 0;
        player.Turn++;
        player.TurnPoints = player.ActionPoints = Math.Min(player.Turn, fight.Options.MaxActionPoints);
        player.LostPoints = 0;
        using (fight.Journal.Under(fight.Journal.WriteRoot(EventType.TurnStarted, player.Number, milliseconds)))
        {
            fight.Journal.WriteChange(EventType.ActionPointsGainedForTurn, player.Number, 0, player.ActionPoints);
            if (player.Number == 1 && player.Turn == 1)
                fight.Effects.ChangeReserve(player, fight.Options.BonusReserve);
            fight.Auras.Update();
            if (player.Number == 0 && player.Turn == 1)
            {
                LayPrisms();
                foreach (var one in fight.Players)
                    fight.Abilities.RunHouseRule(RuleMoment.Played, one);
            }
            foreach (var summon in fight.SummonsOf(player))
                summon.IsSick = false;
            fight.Lastings.EndAtTurnStart(player);
            foreach (var seed in fight.Objects.OfType<Area>().Where(a => a.Owner == player && a.Data.AoeType == AoeType.Seed).ToList())
                fight.Arrivals.Grow(seed);
            CountOn(player);
            fight.Abilities.RaiseAll(RuleMoment.TurnStarts, player, null);
            DrawCard(player, hadCards);
            fight.Journal.Write(EventType.TurnStartedReady, player.Number);
        }
        fight.FinishIfDecided();
    }

    /// <summary>The player's summons move and strike; then what lasted for the turn is over.</summary>
    public void Finish(FightPlayer player)
    {
        using (fight.Journal.Under(fight.Journal.WriteRoot(EventType.MovementPhaseStarted, player.Number)))
            fight.Movements.Run(player);
        fight.FinishIfDecided();
        if (fight.End != null)
            return;
        using (fight.Journal.Under(fight.Journal.WriteRoot(EventType.TurnEnded, player.Number)))
        {
            foreach (var summon in fight.SummonsOf(player))
                summon.IsSick = false;
            fight.Abilities.RaiseAll(RuleMoment.TurnEnds, player, null);
            fight.Lastings.EndAtTurnEnd();
            fight.Auras.Update();
        }
        fight.Journal.Write(EventType.MovementPhaseEnded, player.Number);
        fight.FinishIfDecided();
        if (player.PlaysLastTurn)
            fight.Finish(Result.WinLose, Reason.NoMoreCard, player.Opponent);
        else if (player.Number == 1 && player.Turn >= fight.Options.MaxTurns)
            fight.Finish(Result.Draw, Reason.NoMoreCard, null);
    }

    private void DrawCard(FightPlayer player, bool hadCards)
    {
        if (player.Pile.Count > 0)
        {
            fight.Decks.Draw(player);
            return;
        }
        // Who has drawn his last one a moment ago, by a card's doing, isn't without cards yet.
        if (hadCards)
            return;
        player.PlaysLastTurn = true;
        fight.Journal.Write(EventType.NoMoreCardToDraw, player.Number);
    }

    private void LayPrisms()
    {
        var prisms = fight.Options.Prisms.ToList();
        fight.Throws.Shuffle(prisms);
        for (int row = 0; row < fight.Options.Rows && row < prisms.Count; row++)
        {
            if (fight.BlockedRows.Contains(row) || fight.Cards.DataOf(prisms[row]) == null)
                continue;
            foreach (var player in fight.Players)
                fight.Arrivals.Lay(fight.MakeCard(prisms[row], player), player, player.DoorIn(row));
        }
    }

    private void CountOn(FightPlayer player)
    {
        foreach (var o in fight.Objects.Where(o => o.Owner == player && o.Card?.Counter != null).ToList())
        {
            // What another one did at its end may have ended this one.
            if (o is { IsGone: false, Card.Counter: { } counter })
                Count(o, counter.CurrentValue + Math.Sign(counter.MaxValue - counter.CurrentValue));
        }
    }

    /// <summary>Sets an object's counter; at its end comes what the card does then.</summary>
    public void Count(FightObject o, int value)
    {
        var counter = o.Card!.Counter!;
        Write(o, counter with { CurrentValue = value });
        if (value != counter.MaxValue)
            return;
        fight.Abilities.Raise(RuleMoment.CounterFull, o, null);
        if (o.Card.Counter?.CurrentValue != value)
            return; // the card itself has set it back
        if (o.Card.Data.Effects.OfType<CreateCardCounterData>().Any(c => c.Repeatable))
            Write(o, counter with { CurrentValue = counter.InitialValue });
        else
            o.Card.Counter = null;
    }

    private void Write(FightObject o, CardCounter counter)
    {
        // Clients look up by the card how the change is shown.
        using (fight.Journal.For(new(o.Owner) { Card = o.Card, Holder = o }))
        {
            fight.Journal.Write(EventType.CardCounterChanged, o.Card!.Number, o.Number).ValueModification1 =
                Journal.Change(o.Card.Counter!.CurrentValue, counter.CurrentValue);
        }
        o.Card.Counter = counter;
    }
}
