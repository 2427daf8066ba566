/*
 * Checks how batches of events change the fight's model, apart from what is shown: points and card
 * counts, objects on the board, the links between events and their parents, and what becomes of
 * events that can't be used. Tests hand their events to Apply, then read the static
 * FightBench.Info and FightBench.Board, and find complaints in Problems. The order in a batch
 * matters, as a parent has to stand before its children.
 */
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Events;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Game.Tests.Fights;

public sealed class ModelPassTests : IDisposable
{
    private readonly FightBench m_fight = new();

    public void Dispose() => m_fight.Dispose();

    [Fact]
    public void Ended_effects_are_told_apart_by_what_they_hang_on()
    {
        m_fight.Apply(m_fight.Summon(20, 0, 3, 3), m_fight.Event(EventType.PropertyApplied, null, 20, 4));
        var stopped = m_fight.Event(EventType.EffectStopped);
        // Under a stopped effect, only the change of attack reaches the model. The points stay at
        // 0 instead of becoming 3, and the summon keeps one property instead of getting a second.
        m_fight.Apply(stopped, m_fight.Change(EventType.ActionPointsUsed, stopped, 0, 5, 3),
            m_fight.Change(EventType.AttackGained, stopped, 20, 2, 1), m_fight.Event(EventType.PropertyApplied, stopped, 20, 9));

        var summon = FightBench.Board.Get<SummonSynchronizedState>(20)!;
        Assert.Equal((0, 1, 1), (FightBench.Info.Allied.ActionPoints, summon.Attack, summon.Properties.Count));
    }

    [Fact]
    public void Parents_are_found_in_the_same_batch_only()
    {
        var first = m_fight.Event(EventType.EffectStopped);
        var late = m_fight.Event(EventType.Now, first);
        // The parent is in the batch, but behind its child, and that already counts as not found.
        m_fight.Apply(late, first);
        Assert.Single(m_fight.Problems, p => p.Contains($"Could not find parent with id '{first.Id}'."));
        // The parent was in the batch before, which doesn't help either.
        m_fight.Apply(m_fight.Event(EventType.Now, first));
        Assert.Equal(3, m_fight.Problems.Count);

        var hierarchy = GameEventLogicExecutor.Hierarchy;
        var a = m_fight.Event(EventType.TurnStarted, null, 1, 0, 1);
        var b = m_fight.Event(EventType.Now, a);
        // The turn a has b and the second HandFull below it, and the first HandFull hangs on b.
        var events = new[] { a, b, m_fight.Event(EventType.HandFull, b, 0), m_fight.Event(EventType.HandFull, a, 1) }.ToGameEvents();
        GameEventLogicExecutor.ExecuteImmediate(events);
        Assert.Equal(events[1..], hierarchy.GetTriggeredEventsRecursive(events[0], _ => true));
        // Asked for a type, the search doesn't go down through events of another type. The
        // HandFull below b is left out, and only the turn's own is found.
        Assert.Equal([events[3]], hierarchy.GetTriggeredEventsRecursive<HandFullEvent>(events[0]));
        // The direct parent is b, but the search climbs on until the type fits.
        Assert.Same(events[0], hierarchy.GetParentEvent<WithRootId>(events[2]));
        Assert.Same(events[0], hierarchy.GetRootEvent<TurnStartedEvent>());
        Assert.Throws<ArgumentException>(() => GameEventLogicExecutor.ExecuteImmediate([events[1]]));
    }

    [Fact]
    public void Bad_events_cost_nothing_but_themselves()
    {
        LoggedErrors.Expect("can't be read", "can't be applied", "could not find SummonSynchronizedState #77");
        // Made first and so numbered 1, although it is second in the batch. The damage event, made
        // inside the call, is number 2.
        var unknownCard = m_fight.Summon(21, 0, 1, 1);
        unknownCard.Uint1 = 999;
        // Three events fail for different reasons: damage without a damager, a card that doesn't
        // exist, and an object that isn't on the board. The good summon comes last, to show that
        // the batch goes on after them.
        m_fight.Apply(m_fight.Event(EventType.Damage, null, 4), unknownCard, m_fight.Change(EventType.AttackGained, null, 77, 1, 2),
            m_fight.Summon(22, 1, 8, 1));

        Assert.Equal((null, true), (FightBench.Board.Get(21), FightBench.Board.Get(22) != null));
        Assert.True(ZepMain.Fight!.IsOutOfStep);
        Assert.Collection(m_fight.Problems,
            p => Assert.Contains("The event #2 of type 22 can't be read: damager should be set", p),
            p => Assert.Contains("#1 of type NewSummon can't be applied", p),
            p => Assert.EndsWith("AttackGainedExecutor: could not find SummonSynchronizedState #77", p));
    }

    [Fact]
    public void Cards_are_told_from_the_side_of_their_owner()
    {
        // Places are 2 for the deck, 1 for the hand and 3 for the graveyard. The opponent's card
        // passes through all three, while the player's is drawn and then moved from hand to hand,
        // which mustn't count it twice.
        m_fight.Apply(Moved(1, 60, 2, 1), Moved(1, 60, 1, 3), Moved(0, 10, 2, 1), Moved(0, 10, 1, 1));
        var (mine, other) = (FightBench.Info.Allied, FightBench.Info.Opponent);
        Assert.Equal((44, 1, 0), (mine.DeckCardCount, mine.HandCardCount, mine.GraveyardCardCount));
        Assert.Equal((44, 0, 1), (other.DeckCardCount, other.HandCardCount, other.GraveyardCardCount));
        Assert.Equal([60], other.GraveyardCardInstanceIds);

        GameEventData Moved(int player, int card, int from, int to)
        {
            var e = m_fight.Event(EventType.CardMoved, null, player, card, from, to, 0);
            e.Uint1 = 0;
            return e;
        }
    }

    [Fact]
    public void Removed_objects_can_be_asked_for_until_all_is_shown()
    {
        m_fight.Apply(m_fight.Summon(20, 0, 3, 3));
        var gone = m_fight.Event(EventType.FightObjectRemoved, null, 20);
        gone.Bool1 = true;
        m_fight.Apply(gone);
        // The card comes back before the old object is forgotten.
        m_fight.Apply(m_fight.Summon(21, 0, 4, 4, card: 120));
        // A removed object is still found by its number, but its cell is free at once.
        Assert.True(FightBench.Board.Get(20)!.IsRemoved && FightBench.Board.IsCellEmptyAt(new(3, 3)));
        FightBench.Board.Cleanup();
        Assert.Null(FightBench.Board.Get(20));
        // Objects 20 and 21 came from the same card, so forgetting the old one mustn't take away
        // the card's link to the new one.
        Assert.Equal(21, FightBench.Board.GetFightObjectWithCardInstanceId(120).Value.Id);
    }

    [Fact]
    public void Batch_of_a_hundred_events_is_applied_in_no_time()
    {
        m_fight.Apply(m_fight.Summon(20, 0, 3, 3), m_fight.Summon(21, 1, 4, 3));
        double best = double.MaxValue;
        for (int run = 0; run < 300; run++)
        {
            var root = m_fight.Event(EventType.MovementPhaseStarted, null, 1, 0);
            var batch = Enumerable.Range(0, 99)
                .Select(i => i % 2 == 0 ? m_fight.Damage(root, 20, 21, 4, 3)
                    : m_fight.Change(EventType.AttackGained, root, 21, 1, 2)).Prepend(root).ToArray();
            foreach (var e in batch)
                e.RelatedCardInstance = 121;
            // Started once the batch is built, so that only applying it is measured.
            var effort = new Effort();
            m_fight.Apply(batch);
            // The fastest of 300 runs counts, which leaves out warming up and chance pauses.
            best = Math.Min(best, effort.Elapsed.TotalMilliseconds);
            // Emptied so that the events of one run don't burden the next.
            GameEventLogicExecutor.Hierarchy.Clear();
        }
        // Ten times what it should take, for slow machines.
        Assert.InRange(best, 0, 2);
    }
}
