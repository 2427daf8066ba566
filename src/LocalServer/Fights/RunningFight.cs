/*
 * Builds a snapshot of a fight for one receiver. The static Describe fills in piles, hands,
 * graveyards, relics and card values; once the mulligan is past, it adds an arrival event for each
 * object on the board, and then effects that lead from the state at arrival to the present one. An
 * instance serves only to gather those effects: its methods go through rows, players, relics,
 * summons and areas and append to one shared list, so the order of the calls is the order in the
 * message. Hide works afterwards on a finished message, in place, and masks more of it for a
 * watcher.
 */
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using static Corvane.ZEP.Games.GamesPublicProtocol.ReconnectionStateInfoEvent.Types;
using CardCharac = Corvane.ZEP.Cards.CardCharac;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>Tells a player who comes back all that he may know of a fight.</summary>
internal sealed class RunningFight
{
    private readonly Fight m_fight;
    private readonly List<GameEventData> m_effects = [];

    private RunningFight(Fight fight) => m_fight = fight;

    /// <summary>
    /// The receiver gets the cards of his own relics, but only the numbers of his opponent's. The
    /// row is the position in RelicsOf, counted from 0, so that order must stay the same through
    /// the fight.
    /// </summary>
    public static OvrinPlacementEvent DescribeRelics(Fight fight, FightPlayer receiver)
    {
        var message = new OvrinPlacementEvent();
        message.MyOvrinsIds.AddRange(fight.RelicsOf(receiver).Select(r => r.Number));
        message.OpponentOvrinsIds.AddRange(fight.RelicsOf(receiver.Opponent).Select(r => r.Number));
        message.MyOvrins.AddRange(fight.RelicsOf(receiver)
            .Select((r, row) => new OvrinPosition { RowIndex = row, OvrinTradingCard = fight.Cards.RelicOf(r.Type).Value }));
        return message;
    }

    public static ReconnectionStateInfoEvent Describe(Fight fight, FightPlayer receiver, PhaseState phase, TimeSpan? timeLeft,
        TimeSpan? turnTime)
    {
        // Seconds are cut, not rounded: 12.9 seconds left are told as 12. The turn time goes out
        // only together with a time left.
        var message = new ReconnectionStateInfoEvent
        {
            State = phase, PlayerTurnIndex = fight.Current?.Number, OvrinPlacementEvent = DescribeRelics(fight, receiver),
            TimeLeft = (int?)timeLeft?.TotalSeconds, TurnTime = timeLeft != null ? (int?)turnTime?.TotalSeconds : null,
        };
        // One count for each player, in the order of fight.Players. The mulligan branch below
        // finds the opponent's by his Number, so that order must be the one of the numbers, from
        // 0. With 25 cards in his pile and 5 in hand, his entry then becomes 30.
        message.Piles.AddRange(fight.Players.Select(p => p.Pile.Count));
        message.ActionPoints.AddRange(fight.Players.Select(p => new PlayerActionPoints { Current = p.ActionPoints, MaxAp = p.TurnPoints }));
        message.OwnHand.AddRange(receiver.Hand.Select(Describe));
        // Until the opponent has chosen, his hand counts as part of his pile.
        if (phase == PhaseState.MulliganState)
            message.Piles[receiver.Opponent.Number] += receiver.Opponent.Hand.Count;
        else
            message.OpponentHand.AddRange(receiver.Opponent.Hand.Select(c => c.Number));
        // Graveyards go out with the card that was added last in front.
        message.OwnGraveyard.AddRange(Enumerable.Reverse(receiver.Graveyard).Select(Describe));
        message.OpponentGraveyard.AddRange(Enumerable.Reverse(receiver.Opponent.Graveyard).Select(Describe));
        // The opponent's hand is left out, so the counters of his cards there stay unknown to the
        // receiver. OfType also skips objects without a card.
        var seen = receiver.Hand.Concat(fight.Objects.Select(o => o.Card).OfType<FightCard>()).ToList();
        message.CardCounter.AddRange(seen.Where(c => c.Counter != null).Select(c => new CardCounter
        {
            Id = c.Number, CurrentValue = c.Counter!.CurrentValue, InitialValue = c.Counter.InitialValue, MaxValue = c.Counter.MaxValue,
        }));
        // Everybody was told of these when they changed, wherever the card lies now.
        message.DynamicCardValues.AddRange(fight.Players.SelectMany(p => p.Pile.Concat(p.Hand).Concat(p.Graveyard))
            .Concat(fight.Objects.OfType<Area>().Select(a => a.Card!)).Where(c => c.Values != null).Select(c => Describe(c, c.Values!)));
        // A summon is told with the values it arrived with, and only when they differ from those
        // of its data. What they are now follows in DescribeSummon.
        message.DynamicCardValues.AddRange(fight.Objects.OfType<Summon>()
            .Where(s => s.FirstValues != CardCharac.From(s.Data)).Select(s => Describe(s.Card!, s.FirstValues)));
        // Up to the mulligan neither arrivals nor effects are told. This relies on the order of
        // the values in PhaseState.
        if (phase <= PhaseState.MulliganState)
            return message;

        message.CurrentSummonAndAoe.AddRange(fight.Objects.Select(o => DescribeArrival(o, o.Owner == receiver ? null : fight.Cards)));
        var running = new RunningFight(fight);
        running.DescribeEffects();
        message.CurrentEffect.AddRange(running.m_effects);
        return message;
    }

    /// <summary>The same for who watches that player but may not see his cards and relics.</summary>
    public static void Hide(ReconnectionStateInfoEvent message, FightCards cards)
    {
        // The ids in the hand stay and only the printings are wiped. The ids also tell which
        // counters to remove; those of cards on the board remain.
        var hand = message.OwnHand.Select(c => c.Id).ToHashSet();
        foreach (var card in message.OwnHand)
            card.TradingCardId = 0;
        // The list is copied first, because removing from the collection while it is enumerated
        // would throw.
        foreach (var counter in message.CardCounter.Where(c => hand.Contains(c.Id)).ToList())
            message.CardCounter.Remove(counter);
        message.OvrinPlacementEvent.MyOvrins.Clear();
        // Areas of both sides are masked here; the opponent's have already been through cards.Hide
        // in DescribeArrival and pass it a second time.
        foreach (var area in message.CurrentSummonAndAoe.Where(static e => e is { EventType: EventType.NewAOE, Uint1: not null }))
            area.Uint1 = cards.Hide(area.Uint1!.Value);
    }

    /// <summary>
    /// Here the second player's hand goes out with its printings, and the relics are described from
    /// his side, so MyOvrins are his.
    /// </summary>
    public static SecondPlayerInformationEvent DescribeSecond(Fight fight, FightPlayer second)
        => new() { OpponentHand = { second.Hand.Select(Describe) }, OvrinPlacementEvent = DescribeRelics(fight, second) };

    private static DynamicCardValues Describe(FightCard card, CardCharac values) => new()
    {
        Id = card.Number, Cost = values.CostAP, Life = values.Life, Attack = values.Attack, MovementPoint = values.MovementPoint,
    };

    private static Card Describe(FightCard card) => new() { Id = card.Number, TradingCardId = card.Printing.Value };

    /// <param name="o">What has arrived.</param>
    /// <param name="cards">Tell what the receiver may not know; null when he may know all.</param>
    private static GameEventData DescribeArrival(FightObject o, FightCards? cards)
    {
        // With cards null the call to Hide is skipped and the real printing goes out. Whatever is
        // not a Summon is told as an area.
        var e = new GameEventData
        {
            EventType = o is Summon ? EventType.NewSummon : EventType.NewAOE, Int1 = o.Number, Int2 = o.Owner.Number, Int3 = o.Card!.Number,
            Uint1 = cards?.Hide(o.Card.Printing.Value) ?? o.Card.Printing.Value, CellCoord1 = Journal.Coordinates(o.Cell),
        };
        if (o is Summon summon)
        {
            e.Bool1 = summon.IsSick;
            e.Bool2 = false;
        }
        return e;
    }

    private void DescribeEffects()
    {
        // Rows that the fight's options block from the start are left out. If the options block
        // row 2 and now 2 and 4 are blocked, only 4 is told.
        foreach (int row in m_fight.BlockedRows.Except(m_fight.Options.BlockedRows))
            Add(EventType.BlockedRow, row);
        foreach (var player in m_fight.Players)
            DescribePlayer(player);
        foreach (var relic in m_fight.Players.SelectMany(m_fight.RelicsOf))
            DescribeRelic(relic);
        foreach (var summon in m_fight.Objects.OfType<Summon>())
            DescribeSummon(summon);
        foreach (var area in m_fight.Objects.OfType<Area>())
            AddProperties(area);
        foreach (var o in m_fight.Objects.Where(o => o.IsSilenced))
            Add(EventType.FightObjectSilenced, o.Number);
    }

    private void DescribePlayer(FightPlayer player)
    {
        // The second number is the value at which nothing needs telling: 0 for the reserves, 1 for
        // the spawn columns.
        AddChange(EventType.APReserveModified, player.Number, 0, player.Reserve);
        AddChange(EventType.SeedReserveModified, player.Number, 0, player.Seeds);
        AddChange(EventType.SpawnAreaExpanded, player.Number, 1, player.SpawnColumns);
        AddProperties(player);
        foreach (var change in player.CostChanges)
        {
            var e = Add(EventType.PlayerCardCostModified, player.Number, change.Id);
            e.Sint1 = change.Value;
            e.Bool1 = change.Sets;
            e.Bool2 = change.IsFinal;
            e.String1 = FilterText.Of(change.Filter);
        }
        foreach (var change in player.DamageChanges)
        {
            var e = Add(EventType.PlayerDamagesBoost, player.Number, change.Id);
            e.Sint1 = change.Value;
            e.String1 = FilterText.Of(change.Filter);
        }
    }

    private void DescribeRelic(Relic relic)
    {
        AddDamage(relic);
        AddMarks(relic);
        AddHitLimit(relic);
        AddProperties(relic);
        if (relic.IsRevealed)
            Add(EventType.OvrinRevealed, relic.Number, (int)relic.Type);
        if (relic.IsGone)
            Add(EventType.FightObjectRemoved, relic.Number).Bool1 = true;
        AddGuard(relic);
    }

    private void DescribeSummon(Summon summon)
    {
        AddChange(EventType.ArmorGained, summon.Number, 0, summon.Armor);
        AddDamage(summon);
        // Attack and movement are compared with FirstValues and not with the printed ones, since
        // the summon was told with FirstValues. Having arrived with attack 3 and now at 5, it
        // gives a change from 3 to 5.
        AddChange(EventType.AttackGained, summon.Number, summon.FirstValues.Attack, summon.Attack);
        AddChange(EventType.MovementPointBoost, summon.Number, summon.FirstValues.MovementPoint, summon.Movement);
        AddChange(EventType.Resistance, summon.Number, 0, summon.Resistance);
        AddChange(EventType.HitBoosted, summon.Number, 0, summon.Vulnerability);
        AddHitLimit(summon);
        AddChange(EventType.DamageGained, summon.Number, 0, summon.Boost);
        AddChange(EventType.MovementPoison, summon.Number, 0, summon.Poison);
        AddProperties(summon);
        // Signs are numbered from 1 in the event, though the list counts from 0.
        for (int i = 0; i < summon.Signs.Count; i++)
            Add(EventType.NewTriggerableCapacity, summon.Number, i + 1).TriggerableCapacityType1 = summon.Signs[i];
        AddMarks(summon);
        if (summon.Range is { } range)
        {
            var e = Add(EventType.ShooterRange, summon.Number);
            e.ValueModification1 = Journal.Change(0, range.Min);
            e.ValueModification2 = Journal.Change(0, range.Max);
            e.Bool1 = true;
        }
        // A copy, since the loop below takes from it. Each present family strikes out one equal
        // entry; one that finds none was gained, and what remains at the end was lost. From A, B
        // to B, C: B is struck out, C is gained, A is lost. The first loop must therefore end
        // before the second begins.
        var lost = summon.Data.Families.ToList();
        foreach (var family in summon.Families.Where(f => !lost.Remove(f)))
            Add(EventType.SummonFamiliesModified, summon.Number, (int)family).Bool1 = true;
        foreach (var family in lost)
            Add(EventType.SummonFamiliesModified, summon.Number, (int)family).Bool1 = false;
        AddGuard(summon);
        // Goes under the number of the card, not of the summon, and replaces the first values told
        // earlier in the message.
        if (summon.Card!.Values is { } now && now != summon.FirstValues)
        {
            var e = Add(EventType.DynamicCardValues, summon.Card.Number, now.CostAP);
            (e.Int3, e.Int4, e.Int5) = (now.Life, now.Attack, now.MovementPoint);
        }
    }

    /// <summary>
    /// The event is already in the list when it is returned; callers fill in the rest on the same
    /// object.
    /// </summary>
    private GameEventData Add(EventType type, int first, int? second = null)
    {
        var e = new GameEventData { EventType = type, Int1 = first, Int2 = second };
        m_effects.Add(e);
        return e;
    }

    private void AddChange(EventType type, int piece, int before, int after)
    {
        if (before != after)
            Add(type, piece).ValueModification1 = Journal.Change(before, after);
    }

    /// <summary>
    /// No limit counts as 0, which equals the value before and so gives no event.
    /// </summary>
    private void AddHitLimit(Mortal mortal) => AddChange(EventType.SetHitLimit, mortal.Number, 0, mortal.HitLimit ?? 0);

    private void AddDamage(Mortal mortal)
    {
        if (mortal.Life == mortal.FullLife)
            return;
        // The modification is the damage as a positive number: with full life 10 and life 7 it
        // reads 10, 3, 7. The armour is given as unchanged, because its present value is told by
        // itself.
        var e = Add(EventType.Damage, mortal.Number, -1);
        e.ValueModification1 = new()
        {
            ValueBefore = mortal.FullLife, Modification = mortal.FullLife - mortal.Life, ValueAfter = mortal.Life,
        };
        e.ValueModification2 = Journal.Change(mortal.Armor, mortal.Armor);
        e.Bool1 = true;
    }

    private void AddProperties(Piece piece)
    {
        foreach (var property in piece.Properties)
            Add(EventType.PropertyApplied, piece.Number, (int)property);
    }

    /// <summary>
    /// Marks are stored as events. They are copied before the links to other events are cleared, so
    /// that those kept by the fight stay as they are.
    /// </summary>
    private void AddMarks(Mortal mortal)
        => m_effects.AddRange(mortal.Marks.Select(static m => new GameEventData(m) { Id = 0, ParentId = null, Triggerer = null }));

    private void AddGuard(FightObject guarded)
    {
        if (guarded.Guard != null)
            Add(EventType.DamageReflectionRegistration, guarded.Number, guarded.Guard.Number);
    }
}
