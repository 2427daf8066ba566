/*
 * Leads the player through the pages after a fight: the outcome, chests, gains, quests and perhaps
 * a rating popup. Execute first waits for the announced results, then works out which pages are
 * due, because a screen must know whether it is the last. Show holds the sequence until the player
 * goes on. Blur and input lock are taken in the name of the owner's object and given back in the
 * finally block.
 */
using Corvane.Logging;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Screens;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>What is seen after a fight: how it ended, then what it brought.</summary>
public static class EndResultExecutor
{
    /// <summary>
    /// In seconds; after that the pages go on with whatever has come.
    /// </summary>
    private const float PATIENCE = 20;

    /// <param name="owner">The screens go with it.</param>
    /// <param name="waiter">Knows when all results are there.</param>
    public static IEnumerator Execute(Component owner, EndResultWaiter waiter)
    {
        var info = ZepMain.FightInfo!;
        var hud = ZepMain.FrontGameUI;
        if (hud != null)
            hud.SetEndOfGame();
        double begin = Clock.Now;
        // Ready also turns true when the waiter gives up, so results may still be missing without
        // a timeout.
        while (!waiter.Ready && Clock.Now - begin < PATIENCE)
            yield return null;
        if (!waiter.Ready)
            Log.Error($"Timeout; waiting for: {string.Join(", ", waiter.LockedBarriers)}");
        var end = waiter.EndFightResult;
        // With no Ovrin on the board there is no outcome to show, only a message. This leaves
        // before the blur, so nothing has to be undone.
        if (end == EndFight.Cancelled && !ZepMain.Fight!.Board.GetOvrins().Any())
        {
            PopupInfoUI.Tell(GameSingleton.GetText(i18nTextKey.MATCHMAKING_ERROR_CREATION_TITLE), GameSingleton.GetText("END_CANCELLED"));
            yield break;
        }
        // Gains are shown only if nothing but these three kinds is still missing. One other
        // missing kind suppresses them.
        bool hasGains = waiter.Gains.HasReward
            && waiter.LockedBarriers.All(t => t is ResultHandlerType.Quest or ResultHandlerType.WinningStreak or ResultHandlerType.Winning);

        // Null, and so no chest page, without dungeon rewards or where the mode is unknown or has
        // no such page.
        var showChests = waiter.Gains.HasDungeonRewards ? FightMode.All.GetValueOrDefault(info.FightConfig.GameType)?.ShowChests : null;
        var quests = info.FightConfig.IsTuto || waiter.LockedBarriers.Contains(ResultHandlerType.Quest) ? [] : RewardClaims.DueQuests;

        var o = owner.SceneObject;
        GameSingleton.Instance.BlurBoard(true, o);
        ZepMain.DisableBoardInput(true, o);
        try
        {
            yield return GameEventLogicExecutor.Cancel();
            // The outcome is last only if no gains, quests or chests follow; with a single quest
            // due it closes before going on.
            yield return Show<VictoryDefeatUI>(owner, ScreenFor(end, info.Allied.IsDraftAllIn), isLast: !hasGains && quests.Count == 0 && showChests == null, (ui, next) =>
            {
                ui.SetInfo(info, end, waiter.Reason);
                ui.OnContinueClick += next;
            });
            if (showChests != null)
                yield return showChests(owner, waiter.Gains.DungeonRewards!, info.FightConfig.Rows, !hasGains && quests.Count == 0);
            var window = new RewardWindow(CanvasLevel.Standard);
            // Bound to the owner rather than to the end of this sequence, so the last page can
            // stay.
            owner.AtEnd(window.Dispose);
            var win = hasGains && quests.Count > 0 ? waiter.Gains.TakeDailyWins() : null; // a few coins need no page of their own
            // Asked again because the daily wins may have been taken out above, to be shown with
            // the quests; if nothing else is left, this page is skipped.
            if (hasGains && waiter.Gains.HasReward)
                yield return window.Show(waiter.Gains, end, panels: 1, stays: true);
            yield return RewardClaims.ShowQuests(quests, window: window, win: win);
            if (end == EndFight.Win && !info.OpponentIsIA && !info.IsSpectator)
                yield return RatingPopupUI.DisplayEnumerator();
        }
        finally
        {
            // He may go elsewhere from any of the pages.
            if (GameSingleton.HasInstance)
                GameSingleton.Instance.BlurBoard(false, o);
            ZepMain.DisableBoardInput(false, o);
        }
    }

    private static UIMenu ScreenFor(EndFight end, bool isAllIn) => end switch
    {
        EndFight.Win => isAllIn ? UIMenu.EndOfFight_AllInVictoryUI : UIMenu.EndOfFight_VictoryUI,
        EndFight.Draw or EndFight.Cancelled => UIMenu.EndOfFight_DrawUI,
        _ => UIMenu.EndOfFight_DefeatUI,
    };

    /// <summary>Ends when the player goes on. The last screen stays until the curtain has closed before it.</summary>
    private static IEnumerator Show<T>(Component owner, UIMenu menu, bool isLast, Action<T, Action> fill) where T : AnimatedMenu
    {
        T? screen = null;
        bool goesOn = false;
        yield return owner.ShowPage<T>(menu, ui =>
        {
            screen = ui;
            fill(ui, () => goesOn = true);
        });
        // Without a screen nobody could press on, so the wait ends at once and nothing is closed.
        while (screen != null && !goesOn)
            yield return null;
        if (screen != null && !isLast)
            yield return screen.CloseCoroutine();
    }
}
