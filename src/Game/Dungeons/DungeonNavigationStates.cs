/*
 * Holds steps of the dungeon menu: the introduction, the choice of a dungeon, the choice of a room
 * and the view of the paid room. In the three menu steps Enter fills a screen from the shared
 * DungeonStateModel and waits for it to open, Refresh fills it again, and Terminate waits for it
 * to close. The introduction creates its own UI instead and unloads it at the end. GotoStep leads
 * from one step to the next.
 */
using Corvane.Core;
using Corvane.ZEP.Bars;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Dungeons;

/// <summary>The player chooses a dungeon.</summary>
public sealed partial class DungeonSelectionState : DungeonState.DungeonSubState
{
    public override IEnumerator Enter()
    {
        TopUI.ShowCurrencies(true);
        var ui = UI.DungeonSelection;
        // Assigned and not added, so entering again replaces the handler of the last visit instead
        // of calling both.
        ui.OnDungeonChanged = OnDungeonChanged;
        ui.OnEnterClick = OnEnter;
        Refresh();
        yield return ui.OpenCoroutine();
    }

    public override void Refresh()
    {
        var model = DungeonState.DungeonStateModel;
        UI.DungeonSelection.Initialize(model.AllDungeons, model.SelectedDungeon is var dungeon && dungeon != null ? dungeon.Id : default, model);
    }

    protected override IEnumerator Terminate(bool transition, Option<DungeonState.DungeonSubState> nextState) => UI.DungeonSelection.CloseCoroutine();

    private void OnDungeonChanged(DungeonConfigAsset dungeon)
    {
        // Choosing a dungeon means choosing its first room. Without rooms the former selection
        // stays, and ShowPlace is called all the same.
        if (dungeon.Data!.Rooms is [var first, ..])
            DungeonState.DungeonStateModel.SelectedRoom = first.RoomId;
        else
            EngineLog.Error($"The dungeon {dungeon.Name} has no rooms.");
        DungeonState.ShowPlace();
    }

    private void OnEnter(DungeonConfigAsset dungeon)
    {
        OnDungeonChanged(dungeon);
        DungeonState.GotoStep(DungeonStep.RoomSelection);
    }
}

/// <summary>The player chooses a room of a dungeon, and pays for it.</summary>
public sealed partial class DungeonRoomSelectionState : DungeonState.DungeonSubState
{
    /// <summary>Seconds without a press before an entry can be bought, and those after which whoever still presses means it.</summary>
    private const double REST = 0.4, MEANT = 3;

    public override IEnumerator Enter()
    {
        TopUI.ShowCurrencies(true);
        var (ui, state, model) = (UI.RoomSelection, DungeonState, DungeonState.DungeonStateModel);
        Refresh();
        ZepMain.FollowPlayer(this, player =>
        {
            player.OnCardCollectionUpdate += ui.UpdateCardCounts;
            player.OnZubelsUpdate += FollowPurse;
        }, player =>
        {
            player.OnCardCollectionUpdate -= ui.UpdateCardCounts;
            player.OnZubelsUpdate -= FollowPurse;
        });
        // Who comes from a fight has heard enough for now.
        if (model.LastMatchSummary == null && model.SelectedDungeon is var dungeon && dungeon != null && dungeon.MenuEnterSound.Length > 0 && ZepMain.AudioManager != null)
            ZepMain.AudioManager.PlayAsset(dungeon.MenuEnterSound, ui.Transform, oneShot: true);
        // Started beside the opening and not awaited, since it must swallow presses while the
        // screen is still moving in.
        if (model.LastMatchSummary != null)
            Run(SkipHaste(ui));
        yield return ui.OpenCoroutine();
        if (model.LastMatchSummary != null)
            state.TriggerTooltip(DungeonTooltipType.MatchResult);

        void FollowPurse(uint now, uint before, bool fromReward) => ui.UpdateCardCounts();
    }

    public override void Refresh() => UI.RoomSelection.SetRoomsFrom(DungeonState.DungeonStateModel);

    protected override IEnumerator Terminate(bool transition, Option<DungeonState.DungeonSubState> nextState)
    {
        yield return UI.RoomSelection.CloseCoroutine();
        // Cleared after the screen has closed, so the next visit without a fight gets the
        // dungeon's sound again and no match tooltip.
        DungeonState.DungeonStateModel.LastMatchSummary = null;
    }

    /// <summary>The ways into the rooms lie where the player went on after his fight, and he may still be pressing there when the curtain opens.</summary>
    private static IEnumerator SkipHaste(AnimatedMenu rooms)
    {
        double seen = Clock.Real, pressed = seen;
        // The wait ends 0.4 s after the last press, but at most 3 s after the rooms came to rest
        // at seen: with seen at 0 and the last press at 1.0 it ends at 1.4, while steady pressing
        // ends it at 3.0.
        while (Clock.Real < Math.Min(pressed + REST, seen + MEANT))
        {
            // As long as the screen moves or the loading UI is there, both times start anew, so
            // the limits count from the moment the rooms stand still in view.
            if (rooms.CurrentState != AnimatedMenu.State.IDLE || UICreator.Instance.HasUI(UIMenu.EndFightLoadingUI))
                seen = pressed = Clock.Real;
            else if (Pointers.Button(0) != ButtonState.Up)
                pressed = Clock.Real;
            Pointers.SkipHaste();
            yield return null;
        }
    }
}

/// <summary>The player stands before the room that he has paid for.</summary>
public sealed partial class DungeonRoomSelectedState : DungeonState.DungeonSubState
{
    public override IEnumerator Enter()
    {
        TopUI.ShowCurrencies(true);
        var (ui, state) = (UI.RoomSelected, DungeonState);
        ui.OnEnterClick += GoOn;
        // Taken off at the end, or a second visit to the same screen would call GoOn twice.
        this.AtEnd(() => ui.OnEnterClick -= GoOn);
        Refresh();
        ZepMain.FollowPlayer(this, player => player.OnCardCollectionUpdate += ui.UpdateRoomInfos, player => player.OnCardCollectionUpdate -= ui.UpdateRoomInfos);
        yield return ui.OpenCoroutine();

        void GoOn() => state.GotoStep(DungeonStep.DeckSelection);
    }

    public override void Refresh() => UI.RoomSelected.SetSelectedRoom(DungeonState.DungeonStateModel);

    protected override IEnumerator Terminate(bool transition, Option<DungeonState.DungeonSubState> nextState) => UI.RoomSelected.CloseCoroutine();
}

/// <summary>The first visit: the landlord has the word.</summary>
public sealed partial class DungeonShowIntroState : DungeonState.DungeonSubState
{
    private const float BEFORE = 0.2f, AFTER = 1;

    public override IEnumerator Enter()
    {
        ShowRest(false);
        yield return UICreator.Instance.CreateUIAsync<DungeonIntro>(UIMenu.Dungeon_DungeonIntroUI, CanvasLevel.Standard);
        var intro = UICreator.Instance.GetUI<DungeonIntro>(UIMenu.Dungeon_DungeonIntroUI);
        // If the UI couldn't be created, the introduction is passed over and the player goes
        // straight to the dungeons.
        if (intro == null)
        {
            DungeonState.GotoStep(DungeonStep.DungeonSelection);
            yield break;
        }
        yield return intro.Init();
        // Held in a local because GoOn runs on GameSingleton and looks at it a second later, when
        // this step or the whole dungeon may be gone.
        var state = DungeonState;
        intro.OnClose += () => GameSingleton.Instance.Run(GoOn(state));
        yield return Waitable.Seconds(BEFORE);
        intro.StartIntro();
    }

    protected override IEnumerator Terminate(bool transition, Option<DungeonState.DungeonSubState> nextState)
    {
        ShowRest(true);
        UICreator.Instance.UnloadUI(UIMenu.Dungeon_DungeonIntroUI);
        // Sent on leaving the step, so it doesn't depend on the player having heard the last line.
        DungeonState.Frame?.MarkDungeonVideoAsSeenCmd();
        yield return null;
    }

    private static IEnumerator GoOn(DungeonState state)
    {
        yield return Waitable.Seconds(AFTER);
        if (state != null)
            state.GotoStep(DungeonStep.DungeonSelection);
    }

    private void ShowRest(bool shown)
    {
        TopUI.ShowCurrencies(shown);
        var ui = DungeonState.UI;
        // The UI may be gone when the whole dungeon is being left, and then there is no button to
        // restore.
        if (ui != null)
            ui.HideReturnButton = !shown;
    }
}
