/*
 * Finds the ScriptSequence that shows a given moment of a fight, for objects on the board and for
 * cards. Lookups return null where nothing was authored, and ScriptManager.ExecuteScript plays
 * nothing for null. Board lookups go by an enum value; the gain or loss of a capacity or property
 * goes by a number made from the value and the direction. Card movements are searched in a list,
 * since start, end and usage decide together. ScriptManager also walks through All to prepare the
 * board scripts ahead of their use.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Boards;

namespace Corvane.ZEP.Fights.Scripts;

/// <summary>What something on the board does or undergoes.</summary>
public enum FightObjectEventScript
{
    Charge = 0, Move = 1, Slide = 2, Teleport = 3,
    OvrinSpawn = 10, SummonSpawn = 11, AoeSpawn = 12,
    OvrinRevealed = 20, OvrinHidden = 21,
    AoeActivated = 30,
    OvrinHit = 40, SummonFightSingle = 41, SummonFightSimultaneous = 42, SummonHit = 43,
    SummonRecalled = 51, AoeRecalled = 52,
    OvrinDestroyed = 60, OvrinFakeDestroyed = 61, SummonDestroyed = 62, AoeDestroyed = 63,
    SummonTransforming = 70, AoeTransforming = 71, SummonTransformed = 72, AoeTransformed = 73,
    DiceThrown = 80, DiceRolled = 81, DrevragerRecallDrevver = 82, Rally = 83, NoMoreCardToDraw = 84, SummonHitCanceled = 85, OvrinHitCanceled = 86,
    SkellishShot = 87, BlockedRow = 88, UnblockedRow = 89, BlockedOvrin = 90, ExternalScript = 92, CardBanished = 95,
}

/// <summary>Changes that are shown on an object.</summary>
public enum FightObjectEventEffect
{
    Appearance = 0,
    ArmorBonus = 10, ArmorMalus = 11, AttackBonus = 12, AttackMalus = 13, Heal = 14, MovementBonus = 15, MovementMalus = 16, RangeBonus = 17, RangeMalus = 18,
    Silenced = 20, DamageReflected = 30, LevelUp = 31, XpGain = 32, ZubelGain = 33,
}

/// <summary>
/// Numbered from 0 by position, and Get builds its key from that number. Inserting or reordering
/// members therefore changes which script a capacity finds.
/// </summary>
public enum FightObjectCapacity { Other, BodyGuard, Counter, Death, Finish, Resistance, Wounded, Vulnerability, MovementPoison }

/// <summary>The scripts of what happens on the board.</summary>
public sealed partial class FightObjectScriptDictionary : DataAsset
{
    [Authored] private Dictionary<FightObjectEventScript, ScriptSequence> m_scripts = [];
    [Authored] private Dictionary<ExternalScriptEnum, ScriptSequence> m_externalScripts = [];
    [Authored] private Dictionary<FightObjectEventEffect, ScriptSequence> m_events = [];
    [Authored] private Dictionary<FightObjectCapacityEffect, ScriptSequence> m_capacities = [];
    [Authored] private Dictionary<FightObjectPropertyEffect, ScriptSequence> m_properties = [];
    [Authored] private Dictionary<FightObjectPersistentFxEffect, ScriptSequence> m_persistentFx = [];

    /// <summary>
    /// A sequence entered under several keys or in several dictionaries comes out once, so
    /// ScriptManager.Prepare spends one frame on it and not several.
    /// </summary>
    public IEnumerable<ScriptSequence> All => m_scripts.Values.Concat(m_externalScripts.Values).Concat(m_events.Values).Concat(m_capacities.Values)
        .Concat(m_properties.Values).Concat(m_persistentFx.Values).Distinct();

    public ScriptSequence? Get(FightObjectEventScript moment) => m_scripts.GetValueOrDefault(moment);
    public ScriptSequence? Get(ExternalScriptEnum moment) => m_externalScripts.GetValueOrDefault(moment);
    public ScriptSequence? Get(FightObjectEventEffect change) => m_events.GetValueOrDefault(change);
    public ScriptSequence? Get(FightObjectCapacityEffect change) => m_capacities.GetValueOrDefault(change);
    public ScriptSequence? Get(FightObjectPropertyEffect change) => m_properties.GetValueOrDefault(change);
    public ScriptSequence? Get(FightObjectPersistentFxEffect change) => m_persistentFx.GetValueOrDefault(change);

    public ScriptSequence? Get(FightObjectCapacity capacity, bool added) => Get((FightObjectCapacityEffect)Key((int)capacity, added));
    public ScriptSequence? Get(SummonProperty property, bool added) => Get((FightObjectPropertyEffect)Key((int)property, added));

    /// <summary>
    /// A gain keeps the number, a loss sets its sign bit: 2 stays 2 when added and becomes
    /// -2147483646 when removed. Setting the bit instead of negating keeps the two apart for 0 as
    /// well. The effect enums must number their members the same way, as the casts in Get check
    /// nothing.
    /// </summary>
    private static int Key(int value, bool added) => added ? value : value | int.MinValue;
}

public enum CardEventScript { OpponentCardPlayed, OpponentAOEActivated }

/// <summary>The script of a way that cards take.</summary>
public sealed partial class CardMovementScript
{
    [Authored] public CardLocation From { get; private set; }
    [Authored] public CardLocation To { get; private set; }

    /// <summary>What tells it from others on the same way.</summary>
    [Authored] public string Usage { get; private set; } = "";
    [Authored] public ScriptSequence? Sequence { get; private set; }
}

/// <summary>The scripts of what happens to cards.</summary>
public sealed partial class CardScriptDictionary : DataAsset
{
    [Authored] private List<CardMovementScript> m_cardMoved = [];
    [Authored] private Dictionary<CardEventScript, ScriptSequence> m_scripts = [];

    /// <summary>
    /// The first match in list order wins, even if its Sequence is null. Usage is no wildcard: it
    /// must match exactly, case included, so a call that leaves it out passes over entries that
    /// carry another one.
    /// </summary>
    public ScriptSequence? Get(CardLocation from, CardLocation to, string usage = "")
        => m_cardMoved.Find(m => m.From == from && m.To == to && m.Usage == usage)?.Sequence;

    public ScriptSequence? Get(CardEventScript moment) => m_scripts.GetValueOrDefault(moment);
}
