using Corvane.ZEP.Games.Common;

namespace com.corvane.zep.data;

/// <summary>Restricts what a quest trigger counts.</summary>
public abstract partial class AbstractCondition;

/// <summary>A condition on the match itself.</summary>
public abstract partial class AbstractMatchCondition : AbstractCondition;

/// <summary>The match is of one of the game types listed.</summary>
public partial class GameTypeCondition : AbstractMatchCondition
{
    /// <summary>Accepted game types (any of them).</summary>
    public List<GameType> GameTypes { get; set; } = [];
}

/// <summary>The action must be done once with each god.</summary>
public partial class UsingEachGodCondition : AbstractMatchCondition;

/// <summary>The player plays a given god.</summary>
public partial class UsingGodCondition : AbstractMatchCondition
{
    public God God { get; set; }
}

/// <summary>The player plays one of two gods.</summary>
public partial class UsingGodOrGodCondition : AbstractMatchCondition
{
    public God God1 { get; set; }
    public God God2 { get; set; }
}

/// <summary>The player is in a variant of an A/B test.</summary>
public partial class ABTestCondition : AbstractCondition
{
    public ABTestVariantId TestId { get; set; }

    /// <summary>Marks the quest as the default quest of the test.</summary>
    public bool DefaultQuest { get; set; }
}

/// <summary>The player's current draft run lies within the bounds.</summary>
public partial class DraftCondition : AbstractCondition
{
    public int MinMatches { get; set; }
    public int MaxMatches { get; set; }
    public int MinVictories { get; set; }
    public int MaxVictories { get; set; }
    public int MinDefeats { get; set; }
    public int MaxDefeats { get; set; }
    public int MinAllIns { get; set; }
    public int MaxAllIns { get; set; }
}

/// <summary>The match is played in a given dungeon room.</summary>
public partial class InDungeonRoomCondition : AbstractCondition
{
    public DungeonRoomId DungeonRoomIds { get; set; }
}

/// <summary>The days since the player's last connection lie within the bounds.</summary>
public partial class LastConnexionTimeCondition : AbstractCondition
{
    public int DaysMinFromLastConnection { get; set; }
    public int DaysMaxFromLastConnection { get; set; }
}

/// <summary>A given quest has been completed.</summary>
public partial class QuestCompleteCondition : AbstractCondition
{
    public QuestId QuestId { get; set; }
}

/// <summary>The player plays (or does not play) a preset deck.</summary>
public partial class UsingPresetDeck : AbstractCondition
{
    /// <summary>The deck must (true) or must not (false) be a preset deck.</summary>
    public bool Used { get; set; }
}

/// <summary>The deck holds between Min and Max spells or summons.</summary>
public partial class UsingXCard : AbstractCondition
{
    public bool Spell { get; set; }
    public bool Summon { get; set; }
    public int Min { get; set; }
    public int Max { get; set; }
}

/// <summary>The deck holds between Min and Max cards of a family.</summary>
public partial class UsingXFamilyCard : AbstractCondition
{
    public SummonFamily Family { get; set; }
    public int Min { get; set; }
    public int Max { get; set; }
}

/// <summary>The match lasts between Min and Max turns.</summary>
public partial class UsingXTurn : AbstractCondition
{
    public int Min { get; set; }
    public int Max { get; set; }
}

/// <summary>The deck holds between Min and Max cards of a variant group.</summary>
public partial class UsingXVariantCard : AbstractCondition
{
    public CardVariantId CardVariantId { get; set; }
    public int Min { get; set; }
    public int Max { get; set; }
}

/// <summary>The number of the player's own relics destroyed lies within the bounds.</summary>
public partial class WithOwnOvrinDestroyed : AbstractCondition
{
    public int MinReal { get; set; }
    public int MaxReal { get; set; }
    public int MinFake { get; set; }
    public int MaxFake { get; set; }
}

public partial class ABTestData
{
    public ABTestId Id { get; set; }
    public string? Name { get; set; }
    public bool Enabled { get; set; }
    public List<ABTestVariantData> Variants { get; set; } = [];
}

public partial class ABTestVariantData
{
    public ABTestVariantId Id { get; set; }
    public string? Name { get; set; }
}
