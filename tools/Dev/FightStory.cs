/*
 * Turns batches of fight events into indented lines, where an event stands two spaces deeper than
 * the told event that caused it. Tell first refreshes the names of what is on the board, then
 * walks the batch once, works out the depth from the parent's and lets Sentence word what isn't
 * silent. Names are kept from batch to batch, so that something already gone can still be named.
 * Batches therefore have to come in order and after the fight has taken them in.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.Dev;

/// <summary>Tells the events of a fight in words, each below what caused it.</summary>
/// <param name="listener">Hears nothing of what the other player hides; without one all is told.</param>
internal sealed class FightStory(Fight fight, Func<TradingCardId, string> cardName, TextWriter output, FightPlayer? listener = null)
{
    // Frames around what happens, and what another line tells already.
    private static readonly HashSet<EventType> s_silent =
    [
        EventType.TurnStartedReady, EventType.CardPlayed, EventType.FightEnded, EventType.FightAttack, EventType.MovementPhaseEnded,
        EventType.TurnEnded,
        EventType.NewTriggerableCapacity, EventType.TriggerableCapacityEnded, EventType.SpawnAreaExpanded, EventType.MovementPhaseStarted,
        EventType.EffectStopped, EventType.CardCounterCreated,
    ];

    /// <summary>
    /// Events worded alike, as a value before and after, by Sentence. Several types share a word
    /// where the reader needs only the number, as with the action points.
    /// </summary>
    private static readonly Dictionary<EventType, string> s_numbers = new()
    {
        [EventType.AttackGained] = "attack", [EventType.ArmorGained] = "armour", [EventType.LifeHealed] = "life",
        [EventType.MovementPointBoost] = "movement",
        [EventType.Resistance] = "resistance", [EventType.HitBoosted] = "vulnerability", [EventType.DamageGained] = "damage",
        [EventType.MovementPoison] = "poison",
        [EventType.SetHitLimit] = "hit limit", [EventType.APReserveModified] = "reserve", [EventType.SeedReserveModified] = "seeds",
        [EventType.ActionPointsGained] = "action points", [EventType.ActionPointsLost] = "action points",
        [EventType.ActionPointsUsed] = "action points",
        [EventType.ActionPointsGainedForTurn] = "action points",
    };

    /// <summary>
    /// Indexed by the number of a CardLocation, taken from Int3 and Int4 of a CardMoved event, so
    /// the order must follow that enum; a number beyond 7 would throw.
    /// </summary>
    private static readonly string[] s_places =
        ["nowhere", "hand", "pile", "graveyard", "the other's hand", "the other's pile", "the other's graveyard", "board"];

    /// <summary>
    /// Names by object number. Entries are overwritten but not removed, which lets a later batch
    /// speak of an object that has left the board.
    /// </summary>
    private readonly Dictionary<int, string> m_names = [];

    /// <summary>
    /// DuelTable builds the target words "godA" and "godB" from these letters, too.
    /// </summary>
    public static string NameOf(FightPlayer player) => player.Number == 0 ? "A" : "B";

    public void Tell(IReadOnlyList<GameEventData> batch)
    {
        // The fight already stands where the batch leaves it, so attack and life within a name are
        // those after the batch, even in its first line. Relics are added on their own, from
        // RelicsOf.
        foreach (var o in fight.Objects.Concat(fight.Players.SelectMany(fight.RelicsOf)))
            m_names[o.Number] = Describe(o);
        // Who came and went within the batch is only known by how he came.
        foreach (var e in batch.Where(e => e.EventType is EventType.NewSummon or EventType.NewAOE))
            m_names.TryAdd(e.Int1!.Value, $"{NameOf(fight.Players[e.Int2!.Value])}'s {Card(e.Uint1)}");

        // Depth at which the children of an event are told, by the event's id. A parent must come
        // before its children in the same batch, or the lookup below throws. A silent event hands
        // on its own depth: its child at depth 0 isn't indented, while the child of a told event
        // at depth 0 gets two spaces.
        var depths = new Dictionary<uint, int>();
        foreach (var e in batch)
        {
            int depth = e.ParentId is { } parent ? depths[parent] : 0;
            // The way of a played card from hand to board is silent, since CardToBePlayed tells of
            // it.
            bool isSilent = s_silent.Contains(e.EventType)
                || (e.EventType == EventType.CardMoved && e is { Int3: (int)CardLocation.OwnHand, Int4: (int)CardLocation.Playground });
            depths[e.Id!.Value] = isSilent ? depth : depth + 1;
            if (!isSilent)
                output.WriteLine(new string(' ', 2 * depth) + Sentence(e));
        }
    }

    private string Card(uint? printing) => cardName(printing ?? 0);

    private static string At(CellCoord cell) => $"column {cell.X}, row {cell.Y}";

    private static string At(Location location) => location.LocType switch
    {
        Location.Types.LocationType.Cell => At(location.Cell),
        Location.Types.LocationType.Row => $"row {location.RowIndex}",
        Location.Types.LocationType.Column => $"column {location.ColumnIndex}",
        Location.Types.LocationType.FirstPlayerGod => "A's god",
        _ => "B's god",
    };

    /// <summary>
    /// Creatures carry their number, which tells two of the same card apart. A hidden relic is
    /// named by its row alone, so that its name doesn't give away whether it is true.
    /// </summary>
    private string Describe(FightObject o) => o switch
    {
        Summon s => $"{NameOf(o.Owner)}'s {Card(o.Card!.Printing.Value)} #{o.Number} ({s.Attack}/{s.Life})",
        // What it is comes out in the middle of what is told.
        Relic when IsHidden(o) => $"{NameOf(o.Owner)}'s relic in row {o.Cell.Y}",
        Relic r => $"{NameOf(o.Owner)}'s {(r.IsTrue ? "true" : "false")} relic in row {o.Cell.Y}",
        _ => $"{NameOf(o.Owner)}'s {Card(IsHidden(o) ? fight.Cards.Hide(o.Card!.Printing.Value) : o.Card!.Printing.Value)}",
    };

    /// <summary>
    /// Without a listener nothing is hidden. With one, the other player's relics stay hidden by
    /// name even after they are revealed; the event tells the truth then.
    /// </summary>
    private bool IsHidden(FightObject o) => listener != null && o.Owner != listener;

    /// <summary>
    /// 0 and 1 mean the players here and -1 nobody, before the names are searched, so an object
    /// with such a number would never be found. An unknown number 12 becomes "#12".
    /// </summary>
    private string Name(int? number) => number switch
    {
        0 => "A",
        1 => "B",
        -1 => "nobody",
        { } n => m_names.GetValueOrDefault(n, $"#{n}"),
        _ => "?",
    };

    private string Sentence(GameEventData e)
    {
        // Without a ValueModification1 such an event falls through to the last arm below, as none
        // of these types has an arm of its own.
        if (s_numbers.TryGetValue(e.EventType, out string? what) && e.ValueModification1 is { } change)
            return $"{Name(e.Int1)}: {what} {change.ValueBefore} to {change.ValueAfter}";
        // Which field holds whom depends on the type: Int1 is mostly the one concerned, but
        // whoever plays a card stands in Int2. For Damage the amount adds up both modifications,
        // while the life comes from the first alone, so the two may differ. The line break before
        // a turn comes after the indentation, which leaves the heading at the left edge. A type
        // without an arm is told by its bare name, so a new one shows up until it is worded here
        // or added to s_silent.
        return e.EventType switch
        {
            EventType.TurnStarted => $"\n{Name(e.Int2)}, turn {fight.Players[e.Int2!.Value].Turn}",
            EventType.CardToBePlayed
                => $"{Name(e.Int2)} plays {Card(e.Uint1)} on {At(e.Location1)}{(e.Location2 != null ? $" and {At(e.Location2)}" : "")}",
            EventType.APReserveUsed => $"{Name(e.Int2)} uses the reserve",
            EventType.CardMoved => $"{Name(e.Int1)}'s {Card(e.Uint1)}: {s_places[e.Int3!.Value]} to {s_places[e.Int4!.Value]}",
            EventType.NewSummon => $"{Name(e.Int1)} arrives at {At(e.CellCoord1)}",
            EventType.NewAOE => $"{Name(e.Int1)} lies at {At(e.CellCoord1)}",
            // Now everybody sees which trap it was.
            EventType.AOEActivated => $"{Name(e.Int1)} goes off{(Name(e.Int1).EndsWith(Card(e.Uint1), StringComparison.Ordinal) ? "" : $": {Card(e.Uint1)}")}",
            EventType.FightObjectMoved => $"{Name(e.Int1)} moves from column {e.CellCoord1.X} to {At(e.CellCoord2)}",
            EventType.FightObjectRemoved => $"{Name(e.Int1)} {(e.Bool1 == true ? "is destroyed" : "leaves the board")}",
            EventType.FightObjectTransformed => $"{Name(e.Int1)} becomes somebody else",
            EventType.SummoningChangedTeam => $"{Name(e.Int1)} is on {Name(e.Int2)}'s side now",
            EventType.AddSummoningSickness => $"{Name(e.Int1)} waits for the next turn",
            EventType.Rallied => $"{Name(e.Int1)} calls {Name(e.Int2)}",
            EventType.FightStarted => $"{Name(e.Int1)} strikes {Name(e.Int2)}",
            EventType.Damage => $"{Name(e.Int1)} takes {e.ValueModification1.Modification + e.ValueModification2.Modification} from {Name(e.Int2)}: life {e.ValueModification1.ValueBefore} to {e.ValueModification1.ValueAfter}",
            EventType.DamageDodged => $"{Name(e.Int1)} takes nothing",
            EventType.DamageReflected => $"{Name(e.Int2)} takes the blow for {Name(e.Int1)}",
            EventType.DamageReflectionRegistration => $"{Name(e.Int2)} guards {Name(e.Int1)}",
            EventType.PropertyApplied => $"{Name(e.Int1)} is {Word(e.Int2)}",
            EventType.PropertyUnapplied => $"{Name(e.Int1)} is no longer {Word(e.Int2)}",
            EventType.SkellishShot => $"{Name(e.Int1)} shoots",
            EventType.ShooterRange => $"{Name(e.Int1)} shoots from {e.ValueModification1.ValueAfter} to {e.ValueModification2.ValueAfter}",
            EventType.OvrinRevealed => $"{Name(e.Int1)} is {((OvrinType)e.Int2! == OvrinType.Fake ? "false" : "true")}",
            EventType.DiceThrow => $"{Name(e.Int1)} throws a {((DiceThrowType)e.Int3!).ToString().ToLowerInvariant()}: {e.Int2}",
            EventType.CardEffectFailed => "it fails",
            EventType.NoMoreCardToDraw => $"{Name(e.Int1)} has no card left: this is the last turn",
            EventType.CardCounterChanged => $"{Name(e.Int2)} counts from {e.ValueModification1.ValueBefore} to {e.ValueModification1.ValueAfter}",
            EventType.HandFull => $"{Name(e.Int1)}'s hand is full",
            EventType.LastOvrinDestroyed => "the last true relic has fallen",
            _ => $"{e.EventType}: {Name(e.Int1)} {e.Int2}",
        };
    }

    /// <summary>
    /// The last arm splits a name at its capitals: "NoSummoningSickness" would become "no summoning
    /// sickness", so a property needs an arm only where this reads badly after "is". The event must
    /// carry a property, since the cast throws on null.
    /// </summary>
    private static string Word(int? property) => (SummonProperty)property! switch
    {
        SummonProperty.Aegrin => "warded",
        SummonProperty.NoSummoningSickness => "ready at once",
        SummonProperty.CantDie => "unable to die",
        SummonProperty.DontStrike => "unable to strike",
        var other => string.Concat(other.ToString().Select(static (c, i) => char.IsUpper(c) && i > 0 ? $" {char.ToLowerInvariant(c)}" : $"{char.ToLowerInvariant(c)}")),
    };
}
