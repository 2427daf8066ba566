using System.Collections;
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Model;
using Engine;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>How a place looks and sounds behind the board.</summary>
public sealed partial class EnvironmentBackgroundDefinition : DataAsset
{
    [Authored] private string m_audioBankName = "";

    public string AudioBankName => m_audioBankName;
}

/// <summary>The scene of a fight.</summary>
public sealed partial class PlaygroundView : Component
{
    [Authored] private Board m_board = null!;

    public Board Board => m_board;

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

    protected override void WhenCreated() => ZepMain.Playground = this;

    protected override void WhenDestroyed()
    {
        if (ReferenceEquals(ZepMain.Playground, this))
            ZepMain.Playground = null;
    }

    /// <summary>Which place and which customisations the scene shows, and what was loaded for them.</summary>
    public sealed class LoadParameters
    {
        public God AllyGod { get; init; }
        public God OpponentGod { get; init; }
        public string AllyEnvironment { get; init; } = "";
        public string OpponentEnvironment { get; init; } = "";
        public string Background { get; init; } = "";
        public required Fighter.Customisation PlayerCustomisation { get; init; }
        public required Fighter.Customisation OpponentCustomisation { get; init; }

        public EnvironmentBackgroundDefinition? BackgroundDefinition { get; private set; }

        public IEnumerator Load()
        {
            yield break;
        }
    }
}
