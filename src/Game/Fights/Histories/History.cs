/*
 * Turns the events of a fight into the few entries a player can read. Add chooses by the kind of
 * event, finds whose doing it was and what it struck, and hands an entry to AddEvent, which merges
 * it with an earlier one or appends it; AddStop does the same for effects that end. Authors and
 * targets are looked up on the board and in the hierarchy of events, so both must be there. Events
 * already told inside another entry are blacklisted until the next event without a parent, which
 * begins a new tree.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Histories;

/// <summary>
/// Makes a short list that a player can read out of all the events of a fight. It is told of an event before the event changes the
/// model, so that it sees what things were like.
/// </summary>
public sealed partial class History
{
    /// <summary>
    /// AddEvent drops the oldest entry when a thirteenth comes. Entries that merge into an earlier
    /// one don't count.
    /// </summary>
    private const int MAX_EVENTS = 12;

    private readonly List<HistoryEvent> m_events = [];

    // Entries since the last event that nothing led to: later ones may join them.
    private readonly List<HistoryEvent> m_lastExecutionTreeEvents = [];

    // Already told within another entry, or not worth telling.
    private readonly HashSet<GameEvent> m_blackListEvents = [];

    /// <summary>A card is being played, and its entry is there.</summary>
    public event Action<CardToBePlayedEvent>? OnCardToBePlayedEvent;

    /// <summary>
    /// Raised after each entry handed to AddEvent, also when it merged and the list is no longer
    /// than before.
    /// </summary>
    public event Action? OnUpdate;

    /// <summary>The oldest first.</summary>
    public IReadOnlyList<HistoryEvent> Events => m_events;

    private static GameEventHierarchy Hierarchy => ZepMain.FightModel!.Hierarchy;
    private static BoardSynchronizedState Board => ZepMain.BoardSynchronizedState!;

    /// <summary>
    /// What the event caused must be in the hierarchy already: the damage of a fight, the cost of a
    /// card and the result of a fusion are read from events below it.
    /// </summary>
    public void Add(GameEvent evt, GameEvent? parent)
    {
        // Nothing led to this event, so no later entry may join those of the tree before. This
        // comes ahead of the blacklist test, which therefore can't hold back the first event of a
        // tree.
        if (parent == null)
        {
            m_blackListEvents.Clear();
            m_lastExecutionTreeEvents.Clear();
        }
        if (m_blackListEvents.Contains(evt))
            return;
        switch (evt)
        {
            case MovementPhaseStartedEvent:
                // Gives no entry itself; the moves are only marked, so that Add passes over them
                // when their turn comes.
                m_blackListEvents.UnionWith(FindMoves(evt));
                break;
            case FightStartedEvent fight:
                AddFight(fight);
                break;
            case CardMovedEvent moved:
                // The order matters little for the result, but a card that moved without a parent
                // makes the first test throw.
                if (CanDisplayCardMovement(parent, moved) && GetTriggererObject(evt) is { } mover)
                {
                    var card = new HistoryCardObject(IsMine(moved.ConcernedFighter), moved.Card, moved.TradingCard);
                    card.AddEffect(evt);
                    AddEvent(new(mover, card));
                }
                break;
            case CardToBePlayedEvent played:
                AddPlayedCard(played);
                break;
            case NewSummonEvent summon:
                // Without a known author there is no entry.
                if (GetTriggererObject(evt) is { } summoner)
                    AddEvent(new(summoner,
                        new HistoryCardObject(IsMine(summon.OwnerFighter), summon.CardInstanceId, summon.TradingCardId)));
                break;
            case NewAOEEvent aoe:
                AddArea(aoe);
                break;
            case DamageReflectionRegistrationEvent guard:
                AddGuard(guard);
                break;
            case FightObjectRemovedEvent removed:
                // Only a killed object is told of, and a prism not even then. The board still
                // holds the object, as the event hasn't changed the model yet.
                if (removed.Killed && Board.Get(removed.ConcernedFightObject) is not AoeSynchronizedState { Type: AoeType.Prism })
                    AddEvenWithConcernedFightObject(evt);
                break;
            case CardFusionEvent fusion:
                AddFusion(fusion);
                break;
            case PropertyAppliedEvent or PropertyUnappliedEvent or FightObjectMovedEvent or SummoningChangedTeamEvent or DamageEvent
                or LifeHealedEvent or ArmorGainedEvent or MovementPointBoostEvent or OvrinRevealedEvent or ShooterRangeEvent
                or ResistanceEvent or FightObjectTransformedEvent or FightObjectSilencedEvent or AttackGainedEvent or HitBoostedEvent or SummonFamiliesModifiedEvent:
                AddEvenWithConcernedFightObject(evt);
                break;
        }
    }

    /// <summary>Tells of the end of an effect. The change is told from what the summon has now, which the event doesn't know.</summary>
    public void AddStop(GameEvent evt, GameEvent? parent)
    {
        // Null when the event concerns no summon. The changes of value below are then left out, as
        // there is nothing to reckon them from.
        var summon = evt is WithConcernedFightObject { ConcernedFightObject: var id } ? Board.Get<SummonSynchronizedState>(id) : null;
        switch (evt)
        {
            // These carry no value that has to be reckoned anew, so they are told of other objects
            // than summons too.
            case PropertyUnappliedEvent or SummoningChangedTeamEvent or SummonFamiliesModifiedEvent:
                AddEnd(evt);
                break;
            case HitBoostedEvent when summon != null:
                AddEnd(evt);
                break;
            case ArmorGainedEvent e when summon != null:
                // The event itself is changed, before AddEnd puts it into the entry. This must
                // happen before the model takes the new value, or the difference would come out as
                // zero.
                e.Value = From(summon.Armor, e.Value);
                AddEnd(evt);
                break;
            case MovementPointBoostEvent e when summon != null:
                e.Value = From(summon.Movement, e.Value);
                AddEnd(evt);
                break;
            case ResistanceEvent e when summon != null:
                e.Modif = From(summon.Resistance, e.Modif);
                AddEnd(evt);
                break;
            case AttackGainedEvent e when summon != null:
                e.Value = From(summon.Attack, e.Value);
                AddEnd(evt);
                break;
            // A summon without a range is passed over. Both ends are reckoned separately, as one
            // may change without the other.
            case ShooterRangeEvent e when summon?.Range is { } range:
                e.RangeMin = From(range.Min, e.RangeMin);
                e.RangeMax = From(range.Max, e.RangeMax);
                AddEnd(evt);
                break;
        }
    }

    /// <summary>
    /// For a spectator, the allied side is that of the player he watched first.
    /// </summary>
    private static bool IsMine(int fighter) => ZepMain.FightInfo!.GetSide(fighter) == FightSide.Allied;

    /// <summary>
    /// Keeps the value after the change and reckons the rest from the present one: with 5 now and 2
    /// after, the result is 5, 2 and -3, whatever the event said before.
    /// </summary>
    private static ValueModif From(int now, ValueModif change) => new(now, change.ValueAfter, change.ValueAfter - now);

    /// <summary>What summons do by themselves at the end of a turn goes without saying.</summary>
    private static IEnumerable<GameEvent> FindMoves(GameEvent phase)
        => Hierarchy.GetTriggeredEventsRecursive(phase, _ => true).Where(e => e is FightObjectMovedEvent);

    private void AddFight(FightStartedEvent fight)
    {
        // The two calls swap the ids. If 7 attacks 9, this one looks for what 9 did to 7, and the
        // next for what 7 did to 9.
        var attacker = GetFightObject(fight, fight.Attacker, fight.Defender);
        var defender = GetFightObject(fight, fight.Defender, fight.Attacker);
        if (attacker == null)
            Log.Error($"[History] cannot find attacker #{fight.Attacker}");
        else if (defender == null)
            Log.Error($"[History] cannot find defender #{fight.Defender}");
        else
            AddEvent(new HistoryEventFight(attacker, defender));
    }

    /// <summary>One side of a fight, with what the other did to it; that needn't be told again.</summary>
    private HistoryObject? GetFightObject(FightStartedEvent fight, int defenserId, int attackerId)
    {
        if (GetHistoryObjectFromPlayground(defenserId) is not { } suffers)
            return null;
        // Goes down from the fight to the other side's attack, and from there to the damage it
        // dealt, taking the first of each. If the other side didn't strike, damage is null and
        // this side is told of without it.
        var attack = Hierarchy.GetTriggeredEvents<FightAttackEvent>(fight, a => a.Attacker == attackerId).FirstOrDefault();
        var damage = attack != null ? Hierarchy.GetTriggeredEvents<DamageEvent>(attack, d => d.Damager == attackerId).FirstOrDefault()
            : null;
        if (damage != null)
        {
            // The damage comes first, then what it led to directly: a removal, or the revealing of
            // a relic when that isn't the player's own.
            Include(damage);
            foreach (var result in Hierarchy.GetTriggeredEvents(damage, e => e is FightObjectRemovedEvent
                || (e is OvrinRevealedEvent && !suffers.IsMine)))
                Include(result);
        }
        // A removal can also hang on the fight itself and not on the damage, so it is looked for
        // there too.
        if (Hierarchy.GetTriggeredEvents<FightObjectRemovedEvent>(fight,
            r => r.ConcernedFightObject == defenserId).FirstOrDefault() is { } removal)
            Include(removal);
        return suffers;

        // Showing an event and blacklisting it belong together: if only shown, it would get an
        // entry of its own when Add comes to it.
        void Include(GameEvent evt)
        {
            suffers.AddEffect(evt);
            m_blackListEvents.Add(evt);
        }
    }

    private void AddPlayedCard(CardToBePlayedEvent played)
    {
        var side = ZepMain.FightInfo!.GetSide(played.ConcernedFighter);
        // The cost is summed from the action points the card used directly, regardless of sign:
        // changes of -2 and -1 make 3. With no such event it is 0.
        var card = new HistoryCardObject(side == FightSide.Allied, played.Card,
            DisplayedCards.GetTradingCardIdToDisplay(side, played.TradingCardId))
        {
            Cost = Hierarchy.GetTriggeredEvents<ActionPointsUsedEvent>(played).Sum(e => Math.Abs(e.Modif.Modification)),
        };
        AddEvent(new HistoryEventCardPlayed(card));
        OnCardToBePlayedEvent?.Invoke(played);
    }

    private void AddArea(NewAOEEvent aoe)
    {
        // Prisms get no entry when they appear, just as they get none when they are killed.
        if (ZepMain.FindCardData(aoe.TradingCardId) is AoeCardData { AoeType: AoeType.Prism } || GetTriggererObject(aoe) is not { } author)
            return;
        var side = ZepMain.FightInfo!.GetSide(aoe.OwnerFighter);
        AddEvent(new(author, new HistoryCardObject(side == FightSide.Allied, aoe.CardInstanceId,
            DisplayedCards.GetTradingCardIdToDisplay(side, aoe.TradingCardId))));
    }

    private void AddGuard(DamageReflectionRegistrationEvent guard)
    {
        var protector = GetHistoryObjectFromPlayground(guard.FightObjectProtecting);
        var guarded = GetHistoryObjectFromPlayground(guard.FightObjectProtected);
        if (guarded == null)
            Log.Warning($"[History] cannot find protected or protector #{guard.FightObjectProtected}");
        else if (protector == null)
            Log.Warning($"[History] cannot find protector #{guard.FightObjectProtecting}");
        else
            AddEvent(new(protector, guarded));
    }

    private void AddFusion(CardFusionEvent fusion)
    {
        // The opponent's fusions are not told.
        if (!IsMine(fusion.ConcernedPlayer))
            return;
        // The author is the card whose effect made the fusion, and only these two ids name it.
        if (fusion.RelatedCardInstance is not { } card || fusion.RelatedTradingCard is not { } tradingCard)
        {
            Log.Warning("[History] cannot find fusion trigger");
            return;
        }
        // The new card is known by coming from nowhere, unlike cards that were somewhere before.
        // Its move gets no other entry, because CanDisplayCardMovement turns down moves that a
        // fusion caused.
        var made = Hierarchy.GetTriggeredEvents<CardMovedEvent>(fusion,
            m => ZepMain.FightInfo!.RelativeToMe(m.CardLocationFrom, m.ConcernedFighter) == CardLocation.Nowhere).FirstOrDefault();
        if (made == null)
        {
            Log.Warning("[History] cannot find fusion target");
            return;
        }
        var author = new HistoryCardObject(true, card, (uint)tradingCard);
        // Here the effect belongs to the author; elsewhere it is mostly put on the target.
        author.AddEffect(fusion);
        AddEvent(new(author, new HistoryCardObject(true, made.Card, made.TradingCard)));
    }

    private void AddEvenWithConcernedFightObject(GameEvent evt)
    {
        if (evt is not WithConcernedFightObject { ConcernedFightObject: var id })
        {
            Log.Warning($"[History.AddEvenWithConcernedFightObject] event is not WithConcernedFightObject, do special case : {evt.EventType}");
            return;
        }
        // The author is sought by way of the related card; the target is the object concerned.
        AddEffect(GetTriggererObject(evt), evt, id);
    }

    private void AddEnd(GameEvent evt)
    {
        if (evt is WithConcernedFightObject { ConcernedFightObject: var id })
            AddEffect(GetStopEventTriggererObject(evt), evt, id);
        else
            Log.Warning($"[History.AddStop] event is not WithConcernedFightObject, make special case : {evt.EventType}");
    }

    private void AddEffect(HistoryObject? author, GameEvent evt, int fightObject)
    {
        if (author == null || GetHistoryObjectFromPlayground(fightObject) is not { } target)
            return;
        // The effect has to be there before AddEvent, which orders targets by their effects and
        // copies them when it merges.
        target.AddEffect(evt);
        AddEvent(new(author, target));
    }

    /// <summary>
    /// Makes a new object at each call, so effects added for one entry don't turn up in another.
    /// Null when nothing is found under the id.
    /// </summary>
    private static HistoryObject? GetHistoryObjectFromPlayground(int fightObject) => Board.Get(fightObject) switch
    {
        SummonSynchronizedState summon => new HistorySummonObject(summon),
        AoeSynchronizedState aoe => new HistoryAoeObject(aoe),
        OvrinSynchronizedState ovrin => new HistoryOvrinObject(ovrin),
        _ => null,
    };

    /// <summary>Whose doing an event is: that of the card behind it, on the board or being played.</summary>
    private static HistoryObject? GetTriggererObject(GameEvent evt)
    {
        // The event's own card comes first, then that of the nearest event above it that has one.
        var related = evt.RelatedCardInstance != null ? evt : Hierarchy.GetParentEvent(evt, e => e.RelatedCardInstance != null);
        // The card must still be on the board as a fight object. A prism is not taken as author,
        // and the search goes on with the card being played.
        if (related != null && Board.GetFightObjectWithCardInstanceId(related.RelatedCardInstance!.Value) is { HasValue: true } state
            && GetHistoryObjectFromPlayground(state.Value.Id) is { } found and not HistoryAoeObject { Type: AoeType.Prism })
        {
            return found;
        }
        // Finds the author when his card isn't on the board. Only events above this one are
        // searched.
        if (Hierarchy.GetParentEvent<CardToBePlayedEvent>(evt) is { } played)
            return new HistoryCardObject(IsMine(played.ConcernedFighter), played.Card, played.TradingCardId);
        Log.Debug($"[History.GetTriggererObjectFromRelatedCard] cannot find triggerer for : {evt.EventType}");
        return null;
    }

    /// <summary>What a removed object did for others ends with it.</summary>
    private static HistoryObject? GetStopEventTriggererObject(GameEvent evt)
        => GetTriggererObject(evt) ?? (Hierarchy.GetParentEvent<FightObjectRemovedEvent>(evt) is { } removal
            ? GetHistoryObjectFromPlayground(removal.ConcernedFightObject) : null);

    /// <summary>
    /// Says whether a move is worth an entry, judged by what caused it.
    /// </summary>
    private static bool CanDisplayCardMovement(GameEvent? parent, CardMovedEvent moved)
    {
        // Tested before the parent, so a move that names no trading card is left out quietly even
        // when nothing caused it.
        if (moved.TradingCard == 0)
            return false;
        switch (parent)
        {
            case null:
                throw new ArgumentException($"The card {moved.Card} moved for no reason.");
            case TurnStartedEvent or HandFullEvent or AdminCommandEventEvent or CardFusionEvent:
                // Moves that these cause directly are not told; the card made by a fusion is shown
                // by AddFusion.
                return false;
            case CardToBePlayedEvent played:
                // That a played card leaves its place is part of playing it. Other cards it moves
                // are told.
                return played.Card != moved.Card;
            case FightObjectRemovedEvent removal:
                // If a summon of card 12 is removed, card 12 going anywhere but to a hand isn't
                // told, since the removal says enough. Card 12 returning to a hand is told, and so
                // is a move of card 15. When the object is not found, card is null and the move is
                // told.
                int? card = Board.Get(removal.ConcernedFightObject) switch
                {
                    SummonSynchronizedState summon => summon.CardInstanceId,
                    AoeSynchronizedState aoe => aoe.CardInstanceId,
                    _ => null,
                };
                return card != moved.Card
                    || ZepMain.FightInfo!.RelativeToMe(moved.CardLocationTo,
                        moved.ConcernedFighter) is CardLocation.OwnHand or CardLocation.OpponentHand;
            default:
                return true;
        }
    }
}
