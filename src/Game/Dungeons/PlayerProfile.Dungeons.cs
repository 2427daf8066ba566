using Corvane.ZEP.Dungeons;

namespace Corvane.ZEP.Profiles;

public sealed partial class PlayerProfile
{
    private static (GameSingleton Game, long Account, DungeonStateModel Model)? s_lastDungeon;

    /// <summary>Null until the game data is loaded. Who signs in again is where he was.</summary>
    public DungeonStateModel? DungeonStateModel => field ??= ActionsDelaying.WhenDataLoaded.IsDelaying ? null : MakeDungeon();

    private DungeonStateModel MakeDungeon()
    {
        var model = new DungeonStateModel(GameSingleton.Instance.DungeonDataDictionary);
        if (s_lastDungeon is var (game, account, last) && game == GameSingleton.Instance && account == AccountId)
            model.GoOnFrom(last);
        s_lastDungeon = (GameSingleton.Instance, AccountId, model);
        return model;
    }
}
