using System.Collections;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Model;
using Engine;

namespace Corvane.ZEP.Fights.Boards;

public sealed partial class PlaygroundView
{
    /// <summary>Which place and which customisations the scene shows, and what was loaded for them.</summary>
    public sealed class LoadParameters
    {
        public God AllyGod { get; init; }
        public God OpponentGod { get; init; }
        public string AllyEnvironment { get; init; } = "";
        public string OpponentEnvironment { get; init; } = "";
        public string Background { get; init; } = "";
        public Fighter.Customisation? PlayerCustomisation { get; init; }
        public Fighter.Customisation? OpponentCustomisation { get; init; }

        public EnvironmentDefinition? AllyEnvironmentDefinition { get; private set; }
        public EnvironmentDefinition? OpponentEnvironmentDefinition { get; private set; }
        public EnvironmentBackgroundDefinition? BackgroundDefinition { get; private set; }
        public CardBackAsset? AllyCardback { get; private set; }
        public CardBackAsset? OpponentCardback { get; private set; }
        public Sprite? AllyPedestal { get; private set; }
        public Sprite? OpponentPedestal { get; private set; }
        public Sprite? AllyTrophy { get; private set; }
        public Sprite? OpponentTrophy { get; private set; }
        public string AllyTrophyText { get; private set; } = "";
        public string OpponentTrophyText { get; private set; } = "";

        public IEnumerator Load()
        {
            yield break;
        }
    }
}
