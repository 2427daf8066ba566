using Corvane.ZEP.Core;
using Corvane.ZEP.Dungeons;

namespace Corvane.ZEP.Profiles;

public sealed partial class PlayerProfile
{
    /// <summary>Null until the game data is loaded.</summary>
    public DungeonStateModel? DungeonStateModel
    {
        get => field ??= ActionsDelaying.WhenDataLoaded.IsDelaying ? null : new(GameSingleton.Instance.DungeonDataDictionary);
        set;
    }
}
