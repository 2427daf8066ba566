using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>Lets the relics of both sides rise, row by row, as they stand in the model. Those that stand there already stay.</summary>
public static class PrepareOvrinState
{
    private const float STEP = 0.25f;

    public static IEnumerator SpawnRelics()
    {
        var fight = ZepMain.Fight!;
        var rows = fight.Board.GetOvrins().Where(o => !fight.Board.BlockedRows.Contains(o.Coords.y) && ZepMain.GetFightObject<OvrinView>(o.Id) == null).GroupBy(o => o.Coords.y);
        // From the far rows to the near ones, as this player sees them.
        var ordered = (fight.Info.PlayerIsFirst ? rows.OrderByDescending(r => r.Key) : rows.OrderBy(r => r.Key)).ToList();
        for (int i = 0; i < ordered.Count; i++)
        {
            var spawns = ordered[i].OrderByDescending(o => o.IsMine).Select(Spawn).ToList();
            yield return i == ordered.Count - 1 ? spawns[^1] : Engine.Waitable.Seconds(STEP);
        }
    }

    /// <summary>Unhurt: the model may be ahead, and the blows that it knows of are still to be seen.</summary>
    private static Engine.Routine Spawn(OvrinSynchronizedState relic)
    {
        var context = new ScriptContextOvrinSpawn(null, relic.Id, relic.Type, new(relic.Coords.x, relic.Coords.y, 0),
            relic.IsMine, ZepMain.FightInfo!.FightConfig.OvrinBaseLife, damageBoost: 0);
        return ZepMain.ScriptManager!.StartScript(ZepMain.Fight!.FightObjectScriptDictionary!.Get(FightObjectEventScript.OvrinSpawn), context);
    }
}
