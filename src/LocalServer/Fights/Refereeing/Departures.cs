using com.corvane.zep.data;
using Corvane.ZEP.Rules;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>How summons and areas leave the board, and what ends with them.</summary>
internal sealed class Departures(Fight fight)
{
    public void Die(Summon summon, FightObject? killer)
    {
        using (Leave(summon, killed: true))
        {
            if (summon.Has(SummonProperty.BanishOnDeath))
                fight.Decks.Banish(summon.Card!, CardLocation.Playground);
            else if (summon.Has(SummonProperty.ReturnToHandOnDeath))
                fight.Decks.ToHand(summon.Card!, summon.Card!.Owner, CardLocation.Playground);
            else
                fight.Decks.ToGraveyard(summon.Card!, CardLocation.Playground);
            fight.Abilities.Raise(RuleMoment.Dies, summon, killer);
            // Of two who strike each other down the second is still on the board.
            if (killer is { IsGone: false } and not Mortal { Life: <= 0 })
                fight.Abilities.Raise(RuleMoment.Kills, killer, summon);
            fight.Abilities.RaiseAll(RuleMoment.EnemyDies, summon.Owner.Opponent, summon);
            EndEffects(summon);
        }
    }

    /// <summary>Gives the card back to the hand or to a place in the pile: that is no death.</summary>
    public void Recall(Summon summon, MoveCardSourceLocation? pile = null)
    {
        using (Leave(summon, killed: false))
        {
            if (pile is { } place)
                fight.Decks.ToPile(summon.Card!, CardLocation.Playground, inPile: place);
            else
                fight.Decks.ToHand(summon.Card!, summon.Card!.Owner, CardLocation.Playground);
            EndEffects(summon);
        }
    }

    public void Banish(Summon summon)
    {
        using (Leave(summon, killed: false))
        {
            fight.Decks.Banish(summon.Card!, CardLocation.Playground);
            EndEffects(summon);
        }
    }

    /// <summary>Leaves no card behind, as before a transformation.</summary>
    public void Vanish(Summon summon)
    {
        using (Leave(summon, killed: false))
            EndEffects(summon);
    }

    public void Destroy(Area area)
    {
        if (area.IsGone)
            return;
        if (area.Data.AoeType != AoeType.Prism)
            fight.Decks.ToGraveyard(area.Card!, CardLocation.Playground);
        Leave(area, killed: true).Dispose();
        EndEffects(area);
    }

    private Journal.Nesting Leave(FightObject o, bool killed)
    {
        fight.Remove(o);
        var e = fight.Journal.Write(EventType.FightObjectRemoved, o.Number);
        e.Bool1 = killed;
        return fight.Journal.Under(e);
    }

    private void EndEffects(FightObject o)
    {
        fight.Lastings.EndOf(o);
        fight.Auras.Update();
    }
}
