using com.corvane.zep.data;
using Corvane.ZEP.Sounds;

namespace Corvane.ZEP.CardViews;

/// <summary>How a creature stands on the board. Effects and delays that are not given are those of the common scripts.</summary>
public sealed partial class SummonDefinition : CardModelDefinition
{
    /// <summary>A factor of the speed at which all walk.</summary>
    [Authored] public float Speed { get; private set; } = 1;

    /// <summary>What the names of its animations end with, on either side.</summary>
    [Authored] public string SuffixMine { get; private set; } = "";
    [Authored] public string SuffixOpponent { get; private set; } = "1";
    [Authored] public Vector2 DrawScale { get; private set; } = Vector2.One;
    [Authored] public SceneObject? SpawnParticle { get; private set; }
    [Authored] public SceneObject? DeathParticle { get; private set; }
    [Authored] public SceneObject? HitParticle { get; private set; }

    /// <summary>In seconds, like the others; below 0 it is the script's.</summary>
    [Authored] public float SpawnDelay { get; private set; } = -1;
    [Authored] public float SpawnFadeDuration { get; private set; } = 0.1f;
    [Authored] public float DeathDelay { get; private set; } = -1;
    [Authored] public string AudioBankName { get; private set; } = "";

    /// <summary>What is heard while it moves.</summary>
    [Authored] public AudioTimelineData? AudioTimeline { get; private set; }

    /// <summary>Frames a second; 0 is the clip's own rate.</summary>
    [Authored] public int TargetFps { get; private set; }
}

public sealed partial class SpellDefinition : CardModelDefinition
{
    /// <summary>Which of its spells the card's god plays; 0 for none.</summary>
    [Authored] public int GodAnimationIndex { get; private set; }
    [Authored] public bool OtherGodsPlayDefaultAnimation { get; private set; } = true;
}

public enum AoePrefabType { Clip, Animator }

/// <summary>How an area lies on the board.</summary>
public sealed partial class AoeDefinition : CardModelDefinition
{
    /// <summary>For a card that tells nothing of its area.</summary>
    public static AoeDefinition Plain => new() { AoeType = AoeType.Glyph, HasTeamIndicator = true };

    [Authored] public AoeType AoeType { get; private set; }
    [Authored] public AoePrefabType PrefabType { get; private set; }

    /// <summary>Of the clip or the template.</summary>
    [Authored] public string PrefabName { get; private set; } = "";
    [Authored] public bool UseDefaultParticle { get; private set; } = true;
    [Authored] public bool AttackWhenActivatedByAlly { get; private set; }
    [Authored] public bool HasTeamIndicator { get; private set; }
    [Authored] public bool CanBeActivatedMultipleTimes { get; private set; }
    [Authored] public bool UseDefaultAttackAnimationName { get; private set; } = true;
    [Authored] public string ActivatedByAllyAnimationName { get; private set; } = "";
    [Authored] public string ActivatedByOpponentAnimationName { get; private set; } = "";
    [Authored] public SceneObject? SpawnParticle { get; private set; }
    [Authored] public float SpawnDelay { get; private set; } = 0.3f;
    [Authored] public SceneObject? ActivatedByAllyParticle { get; private set; }
    [Authored] public SceneObject? ActivatedByOpponentParticle { get; private set; }
    [Authored] public SceneObject? DeathParticle { get; private set; }
    [Authored] public float DeathDelay { get; private set; }
    [Authored] public string AudioBankName { get; private set; } = "";

    /// <summary>What is heard while it moves.</summary>
    [Authored] public AudioTimelineData? AudioTimeline { get; private set; }

    /// <summary>How many cells it throws on whoever steps on it; back, if below 0. The build reads it from the card's rules.</summary>
    [Authored] public int Throws { get; private set; }

    /// <summary>The way of whoever steps on it ends there, as far as one can say.</summary>
    [Authored] public bool Halts { get; private set; }
}
