using Engine;

namespace Corvane.ZEP.Fights.Scripts;

/// <summary>Moments in the life of what stands on the board.</summary>
public enum FightObjectEventScript { OvrinSpawn = 10, SummonSpawn = 11, AoeSpawn = 12 }

/// <summary>The scripts of what happens on the board.</summary>
public sealed partial class FightObjectScriptDictionary : DataAsset
{
    public ScriptSequence? Get(FightObjectEventScript moment) => null;
}

/// <summary>The scripts of what happens to cards.</summary>
public sealed partial class CardScriptDictionary : DataAsset;
