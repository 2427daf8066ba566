using com.corvane.zep.data;

namespace Corvane.ZEP.Fights.Model;

/// <summary>What can carry properties: fighters, and what stands on the board.</summary>
public interface WithProperty
{
    void SetProperty(SummonProperty property);
    bool HasProperty(SummonProperty property);

    /// <summary>Takes it off, however often it was set.</summary>
    void UnsetProperty(SummonProperty property);
}

/// <summary>What a summon can guard.</summary>
public interface WithProtectable
{
    /// <summary>The summon that takes the damage meant for this.</summary>
    int? FightObjectProtecting { get; set; }
}
