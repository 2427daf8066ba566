/*
 * Feeds batches of hand-made game events to a FightBench and checks which entries the fight's
 * history makes of them: the author, the targets and the effects hung on either. A test builds a
 * root event, names it as the parent of what it caused, and hands the lot to Apply with the root
 * first. It then reads the static FightBench.History.Events, which a bench made and disposed anew
 * for every test has filled. The helpers at the end fill in fields that Event leaves to its
 * caller.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Histories;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Values;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Game.Tests.Fights;

public sealed class HistoryTests : IDisposable
{
    private readonly FightBench m_fight = new();

    public void Dispose() => m_fight.Dispose();

    [Fact]
    public void A_played_card_is_told_with_what_it_cost_and_what_it_does_to_itself()
    {
        // The handler notes how many entries there are when the card is announced. Expecting 1
        // means that the entry is in the list before listeners hear of it.
        int told = 0;
        FightBench.History.OnCardToBePlayedEvent += _ => told = FightBench.History.Events.Count;
        var play = Play(0, 50, 1);
        var gain = m_fight.Change(EventType.ArmorGained, play, 20, 0, 2);
        // Object 20 is what card 50 becomes in this batch, so its armour is told as an effect of
        // the author and not as a target.
        gain.RelatedCardInstance = 50;
        // The two payments, 5 to 3 and 3 to 2, add up to the cost of 3 expected below.
        m_fight.Apply(play, m_fight.Change(EventType.ActionPointsUsed, play, 0, 5, 3),
            m_fight.Change(EventType.ActionPointsUsed, play, 0, 3, 2), m_fight.Summon(20, 0, 1, 1, play, card: 50), gain);

        var entry = Assert.Single(FightBench.History.Events);
        var card = Assert.IsType<HistoryCardObject>(entry.Author);
        Assert.Equal((HistoryEvent.Type.CardPlayed, 3, 1, 0), (entry.EventType, card.Cost, told, entry.Targets.Count));
        Assert.IsType<ArmorGainedEvent>(Assert.Single(card.Effects));
    }

    [Fact]
    public void What_one_card_does_to_several_is_one_entry()
    {
        m_fight.Apply(m_fight.Summon(20, 1, 3, 1), m_fight.Summon(21, 1, 4, 1));
        var play = Play(0, 50, 2);
        // Four changes give three targets: object 20 is there twice, once with two effects and
        // once with one. Targets carry the number of the card, which is 120 for object 20.
        m_fight.Apply(play, Of(50, m_fight.Damage(play, 20, 0, 4, 3)), Of(50, m_fight.Damage(play, 21, 0, 4, 3)),
            Of(50, m_fight.Damage(play, 20, 0, 3, 2)),
            Of(50, m_fight.Change(EventType.ArmorGained, play, 20, 0, 1)));

        var entry = Assert.Single(FightBench.History.Events);
        Assert.Equal("120:2 121:1 120:1", string.Join(' ', entry.Targets.Select(t => $"{t.Id}:{t.Effects.Count}")));
    }

    [Fact]
    public void A_fight_is_told_once_with_what_both_suffered()
    {
        m_fight.Apply(m_fight.Summon(20, 0, 3, 1), m_fight.Summon(21, 1, 4, 1));
        // Cleared after the summons, so that the last assertion speaks for the fight alone.
        m_fight.Untold.Clear();
        var phase = m_fight.Event(EventType.MovementPhaseStarted, null, 1, 0);
        var move = m_fight.Event(EventType.FightObjectMoved, phase, 20);
        (move.CellCoord1, move.CellCoord2) = (new(), new() { X = 3, Y = 1 });
        var fight = m_fight.Event(EventType.FightStarted, phase, 20, 21);
        fight.Bool1 = true;
        var (there, back) = (m_fight.Event(EventType.FightAttack, fight, 20, 21), m_fight.Event(EventType.FightAttack, fight, 21, 20));
        m_fight.Apply(phase, move, fight, there, back, m_fight.Damage(there, 21, 20, 4, 0), m_fight.Damage(back, 20, 21, 4, 2),
            Killed(21, fight));

        var entry = Assert.Single(FightBench.History.Events);
        Assert.Equal((HistoryEvent.Type.Fight, 120, 1), (entry.EventType, entry.Author.Id, entry.Author.Effects.Count));
        var struck = Assert.IsType<HistorySummonObject>(Assert.Single(entry.Targets));
        // The life is the 4 from before the blow that took it to 0. The two effects are the damage
        // and the removal.
        Assert.Equal((4, 2), (struck.Life, struck.Effects.Count));
        Assert.Empty(m_fight.Untold);
    }

    [Fact]
    public void Prisms_and_ordinary_draws_go_without_saying()
    {
        var turn = m_fight.Event(EventType.TurnStarted, null, 1, 0, 60000);
        m_fight.Apply(turn, m_fight.Area(30, 0, 1, 1, 3, turn), Killed(30, turn), Moved(60, turn));
        Assert.Empty(FightBench.History.Events);
        // The move of card 50, which is the played card itself, adds nothing, while card 61
        // becomes a target. The same kind of move under the start of a turn made no entry at all.
        var play = Play(0, 50, 2);
        m_fight.Apply(play, Moved(50, play), Moved(61, play));
        Assert.Equal([61], FightBench.History.Events.SelectMany(e => e.Targets).Select(t => t.Id));
    }

    [Fact]
    public void The_opponents_trap_stays_hidden()
    {
        m_fight.Add(new AoeCardData { Id = 99 });
        // The number is static, so it is set back before the assertions, and a failed one can't
        // leave it to other tests.
        DisplayedCards.OpponentTrapTradingCardId = 99;
        var theirs = Play(1, 50, 4);
        m_fight.Apply(theirs, m_fight.Area(30, 1, 6, 1, 4, theirs));
        var mine = Play(0, 51, 4);
        m_fight.Apply(mine);
        DisplayedCards.OpponentTrapTradingCardId = 0;

        // Both cards are of kind 4, but the opponent's is told as 99. So is the area it made, in
        // the targets below.
        Assert.Equal([99, 4], FightBench.History.Events.Where(e => e.EventType == HistoryEvent.Type.CardPlayed)
            .Select(e => ((HistoryCardObject)e.Author).TradingCardId));
        Assert.Equal([99], FightBench.History.Events.SelectMany(e => e.Targets).Select(t => ((HistoryCardObject)t).TradingCardId));
    }

    [Fact]
    public void The_end_of_an_effect_is_told_from_what_there_was()
    {
        m_fight.Apply(m_fight.Summon(20, 0, 3, 1), m_fight.Summon(21, 0, 4, 1), m_fight.Change(EventType.ArmorGained, null, 20, 0, 5));
        var gone = Killed(21, null);
        var stopped = m_fight.Event(EventType.EffectStopped, gone);
        // The event says 9 to 3, but the object has had 5 since the batch before. The history
        // tells 5 to 3, a change of -2, so the old value comes from the model and the new one from
        // the event.
        m_fight.Apply(gone, stopped, m_fight.Change(EventType.ArmorGained, stopped, 20, 9, 3));

        var entry = FightBench.History.Events[^1];
        Assert.Equal((121, 120), (entry.Author.Id, Assert.Single(entry.Targets).Id));
        Assert.Equal(new ValueModif(5, 3, -2), Assert.IsType<ArmorGainedEvent>(entry.Targets[0].Effects[0]).Value);
    }

    [Fact]
    public void What_a_chief_gives_is_told_with_the_card_that_got_it()
    {
        var chief = m_fight.Add(new SummonCardData { Id = 70, Life = 1 });
        // The field is private and is found by its name, so renaming it breaks this test only when
        // it runs.
        typeof(CardDataAsset).GetField("m_capacities", System.Reflection.BindingFlags.Instance | System.Reflection.BindingFlags.NonPublic)!
            .SetValue(chief.CardDataAsset, new List<CardCapacity> { CardCapacity.Chief });
        var arrival = m_fight.Summon(21, 0, 2, 1);
        arrival.Uint1 = 70;
        m_fight.Apply(arrival);
        var play = Play(0, 50, 1);
        // The gain names card 121, the chief's, but goes to the object that card 50 has just
        // summoned. It is told as an effect of card 50, and the chief gets no entry.
        m_fight.Apply(play, m_fight.Summon(20, 0, 1, 1, play, card: 50), Of(121, m_fight.Change(EventType.AttackGained, play, 20, 2, 3)));

        var entry = Assert.Single(FightBench.History.Events);
        Assert.Equal((50, 1, 0), (entry.Author.Id, entry.Author.Effects.Count, entry.Targets.Count));
    }

    [Fact]
    public void Only_the_last_twelve_entries_are_kept()
    {
        // Thirteen plays are one too many: card 1 drops out, and 2 to 13 stay with the oldest
        // first.
        for (int card = 1; card <= 13; card++)
            m_fight.Apply(Play(0, card, 2));
        Assert.Equal(Enumerable.Range(2, 12), FightBench.History.Events.Select(e => e.Author.Id));
    }

    /// <summary>
    /// Hands back the same event, so that it can be marked inside a list of arguments.
    /// </summary>
    private static GameEventData Of(int card, GameEventData e)
    {
        e.RelatedCardInstance = card;
        return e;
    }

    /// <summary>
    /// The root of a batch. The kind comes back as the TradingCardId of the entry's author.
    /// </summary>
    private GameEventData Play(int player, int card, uint kind)
    {
        var e = m_fight.Event(EventType.CardToBePlayed, null, 1, player, card);
        (e.Uint1, e.Location1) = (kind, new());
        return e;
    }

    private GameEventData Killed(int id, GameEventData? parent)
    {
        var e = m_fight.Event(EventType.FightObjectRemoved, parent, id);
        e.Bool1 = true;
        return e;
    }

    /// <summary>
    /// Takes the card out of the deck (2) into the hand (1).
    /// </summary>
    private GameEventData Moved(int card, GameEventData parent)
    {
        var e = m_fight.Event(EventType.CardMoved, parent, 0, card, 2, 1, 0);
        e.Uint1 = 1;
        return e;
    }
}
