using System.Collections;
using System.Numerics;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Sounds;
using Engine;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>The scene of a fight.</summary>
public sealed partial class PlaygroundView : Component
{
    [Authored] private Board m_board = null!;

    /// <summary>What effects in the world are put under.</summary>
    [Authored] private Transform m_instantiationTransform = null!;

    public Board Board => m_board;
    public Transform InstantiationTransform => m_instantiationTransform;

    public void Initialize(LoadParameters parameters)
    {
    }

    public IEnumerator PlayIntroAnimation()
    {
        yield break;
    }

    public void SkipIntroAnimation()
    {
    }

    public Vector3 GetWorldPosition(Location location) => default;

    public void DisplayTargetHighlights(IReadOnlyDictionary<CardTargetHighlightType, IEnumerable<CardTargetLocationPlayable>> highlights,
        Colour highlightColor, Colour disabledColor)
        => m_board.DisplayTargetHighlights(highlights, highlightColor, disabledColor);

    public void ExpandSpawnArea(Fighter fighter, int spawnAreaSize)
        => m_board.ExpandSpawnAreaSize(fighter == ZepMain.FightInfo!.Allied ? FightSide.Allied : FightSide.Opponent, spawnAreaSize);

    /// <summary>How far the fight has come, for the place to show.</summary>
    public void SetEvolutiveBackgroundLevel(EvolutiveBackgroundLevel level)
    {
    }

    protected override void WhenCreated() => ZepMain.Playground = this;

    protected override void WhenDestroyed()
    {
        if (ReferenceEquals(ZepMain.Playground, this))
            ZepMain.Playground = null;
    }
}
