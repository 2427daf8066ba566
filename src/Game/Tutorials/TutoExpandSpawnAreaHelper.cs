/*
 * Highlights the columns that a spawn area expansion concerns and runs a dialog about them, by
 * hooking into the executor of that event. The handler before the expansion lights the cells and
 * speaks; the one after it clears them. Both are gated by the preference TutoShowExpandSpawnArea,
 * which the second switches off at its end. Init hangs the handlers on a shared instance, so
 * Dispose has to be called to take them off again.
 */
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Tutorials;

/// <summary>Explains, once for each account, why there is more room for new creatures.</summary>
public sealed class TutoExpandSpawnAreaHelper : IDisposable
{
    // The sign that tells what kind of relic broke hangs where the gods talk.
    private const float UNTIL_SIGN_GONE = 0.5f;

    private TutoData? m_tutoData;

    public void Init(TutoData data)
    {
        m_tutoData = data;
        SpawnAreaExpandedExecutor.Instance.OnBeforeExpand += OnBeforeExpandSpawnArea;
        SpawnAreaExpandedExecutor.Instance.OnAfterExpand += OnAfterExpandSpawnArea;
    }

    public void Dispose()
    {
        SpawnAreaExpandedExecutor.Instance.OnBeforeExpand -= OnBeforeExpandSpawnArea;
        SpawnAreaExpandedExecutor.Instance.OnAfterExpand -= OnAfterExpandSpawnArea;
        m_tutoData = null;
    }

    /// <summary>The cells of columns, as this player sees them.</summary>
    internal static IEnumerable<CardTargetCell> CellsOf(params int[] columns)
        => from x in columns
           from y in Enumerable.Range(0, BoardHelper.MAX_ROWS - IsoWorld.LineCountOffset)
           select new CardTargetCell(IsoWorld.Reversed ? IsoWorld.GetReversedCoords(new(x, y)) : new Coords(x, y));

    private IEnumerator OnBeforeExpandSpawnArea(SpawnAreaExpandedEvent evt)
    {
        if (!PlayerPreferences.TutoShowExpandSpawnArea || m_tutoData == null)
            yield break;
        yield return Waitable.Seconds(UNTIL_SIGN_GONE);
        bool isComment = ZepMain.FightInfo!.FightConfig.GameType != GameType.TutorialStep3;
        // Two neighbouring columns light up: 1 and 2 when the event concerns the player, 7 and 8
        // when it concerns the rival. CellsOf turns them round where the board is reversed.
        int column = ZepMain.FightInfo!.GetSide(evt.ConcernedPlayer).IsMine() ? 1 : 7;
        ZepMain.MatchTooltipFactory!.CreateTargetHighlights(CellsOf(column, column + 1), CardTargetHighlightType.Target);
        yield return GameSingleton.Instance.Run(new DialogRoutine().Execute(m_tutoData.Find(SecondWords.MoreRoom), background: false, isComment, disableDragging: true));
    }

    private static IEnumerator OnAfterExpandSpawnArea(SpawnAreaExpandedEvent evt)
    {
        if (!PlayerPreferences.TutoShowExpandSpawnArea)
            yield break;
        yield return Waitable.Seconds(1);
        ZepMain.MatchTooltipFactory!.ClearTargetHighlights(CardTargetHighlightType.Target);
        // Cleared only here: were it cleared before the expansion, this handler would stop at its
        // check and the highlights would stay.
        PlayerPreferences.TutoShowExpandSpawnArea = false;
    }
}
