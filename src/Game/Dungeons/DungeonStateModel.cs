using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Dungeons;

/// <summary>How far the player has come in the dungeons; so far only which there are.</summary>
public sealed class DungeonStateModel(DungeonDataDictionary dungeons)
{
    public IEnumerable<DungeonConfigAsset> AllDungeons => dungeons;
}
