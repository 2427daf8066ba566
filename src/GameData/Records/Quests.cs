namespace com.corvane.zep.data;

/// <summary>A quest: a file in quests/.</summary>
public partial class QuestData
{
    public QuestId Id { get; set; }

    public QuestType Type { get; set; }

    /// <summary>The quest is left out when the quest dictionary loads.</summary>
    public bool Disabled { get; set; }

    public bool Hidden { get; set; }
    public bool CanBeRestartInTheSameDay { get; set; }
    public QuestTrigger Trigger { get; set; } = new WinGameQuestTrigger();
    public int Weight { get; set; } = 100;
    public bool DontGiveBeforeTutoDone { get; set; }

    /// <summary>Only counts with an end.</summary>
    public Date StartDate { get; set; } = new();

    /// <summary>A year before 2017 means that the quest has no dates.</summary>
    public Date EndDate { get; set; } = new();

    /// <summary>Tags (TUTO marks tutorial quests).</summary>
    public List<QuestTag> Tags { get; set; } = [];

    public List<AbstractRewardItemData> Rewards { get; set; } = [];
}

public abstract partial class QuestTrigger
{
    /// <summary>
    /// How often the action is needed. With a <see cref="UsingEachGodCondition"/> the goal is the number of gods that everybody may play.
    /// </summary>
    public int Count { get; set; } = 1;

    /// <summary>One valid condition suffices instead of all of them.</summary>
    public bool AnyConditionMayBeValid { get; set; }

    /// <summary>The progress is set to the reported value instead of being increased by it.</summary>
    public bool SetInsteadOfInc { get; set; }

    /// <summary>Conditions the action must meet; by default all of them.</summary>
    public List<AbstractCondition> Conditions { get; set; } = [];
}

/// <summary>Craft a card.</summary>
public partial class CreateCardQuestTrigger : QuestTrigger;

/// <summary>Save a new deck.</summary>
public partial class CreateDeckQuestTrigger : QuestTrigger;

/// <summary>Destroy relics: say whose, and which.</summary>
public partial class DestroyOvrinQuestTrigger : QuestTrigger
{
    public bool Opponent { get; set; }
    public bool Owned { get; set; }
    public bool Real { get; set; }
    public bool Fake { get; set; }
}

/// <summary>Finish a draft match.</summary>
public partial class DraftMatchEndTrigger : QuestTrigger;

/// <summary>Strike down creatures of the rival.</summary>
public partial class KillSummoningQuestTrigger : QuestTrigger;

/// <summary>Reach a rank in the global ladder.</summary>
public partial class LadderRankingQuestTrigger : QuestTrigger
{
    public int Ranking { get; set; }
}

/// <summary>Lose a fight.</summary>
public partial class LooseGameQuestTrigger : QuestTrigger;

/// <summary>Play a game against a friend.</summary>
public partial class MatchVsFriendQuestTrigger : QuestTrigger;

/// <summary>Never fires (for quests given once).</summary>
public partial class NullQuestTrigger : QuestTrigger;

public partial class ObtainAllOfferingsQuestTrigger : QuestTrigger;

/// <summary>Obtain cards of a family.</summary>
public partial class ObtainCardOfFamilyQuestTrigger : QuestTrigger
{
    public SummonFamily Family { get; set; }

    /// <summary>Each card counts once only.</summary>
    public bool FirstOccurenceOnly { get; set; }

    public bool ReCheckAtConnexion { get; set; }
}

/// <summary>Obtain cards of a rarity.</summary>
public partial class ObtainCardWithRarityQuestTrigger : QuestTrigger
{
    public CardRarity Rarity { get; set; }

    /// <summary>Each card counts once only.</summary>
    public bool FirstOccurenceOnly { get; set; }
}

/// <summary>Obtain an evolutive card at a level.</summary>
public partial class ObtainInfiniteCardAtLevelQuestTrigger : QuestTrigger
{
    public int Level { get; set; }
    public int Maxlevel { get; set; }
}

/// <summary>Pick the same god at every choice of a draft.</summary>
public partial class PickAlwaysTheSameGodInDraftTrigger : QuestTrigger;

/// <summary>Play cards of a rarity.</summary>
public partial class PlayCardWithRarityQuestTrigger : QuestTrigger
{
    public CardRarity Rarity { get; set; }
}

/// <summary>Play a fight to its end, won or lost.</summary>
public partial class PlayGameQuestTrigger : QuestTrigger;

/// <summary>Play any of the cards listed.</summary>
public partial class PlaySpecificCardQuestTrigger : QuestTrigger
{
    public List<CardDataId> CardId { get; set; } = [];
}

/// <summary>Play spells.</summary>
public partial class PlaySpellQuestTrigger : QuestTrigger;

/// <summary>Play creatures.</summary>
public partial class PlaySummoningQuestTrigger : QuestTrigger
{
    /// <summary>Cost range of the summons that count (the default object has the bounds 1 and 1).</summary>
    public ActionPointsCostFilterData ActionPointFilter { get; set; } = new();

    /// <summary>Family of the summons that count; None for any.</summary>
    public SummonFamily Family { get; set; }
}

/// <summary>Complete the quest named by a QuestCompleteCondition.</summary>
public partial class QuestCompleteQuestTrigger : QuestTrigger;

/// <summary>Complete quests of a type.</summary>
public partial class QuestTypeCompleteQuestTrigger : QuestTrigger
{
    public QuestType QuestType { get; set; }
}

/// <summary>Reach a level in ranked games.</summary>
public partial class ReachSpecificPlayerLevelTrigger : QuestTrigger
{
    public int Level { get; set; }
}

/// <summary>Find out what relics are.</summary>
public partial class RevealOvrinQuestTrigger : QuestTrigger;

/// <summary>Sign in.</summary>
public partial class SessionOpenedTrigger : QuestTrigger;

public partial class StartDraftTrigger : QuestTrigger;

/// <summary>Log in through Steam.</summary>
public partial class SteamSessionOpenedTrigger : QuestTrigger;

/// <summary>End an opponent's streak of victories.</summary>
public partial class StopWinStreakQuestTrigger : QuestTrigger
{
    public int WinStreak { get; set; }
}

/// <summary>Make summons move a number of cells.</summary>
public partial class SummoningMoveQuestTrigger : QuestTrigger;

/// <summary>Win a fight.</summary>
public partial class WinGameQuestTrigger : QuestTrigger;
