/*
 * Runs the choice of a deck and the search for a rival for a paid dungeon room. Enter creates the
 * search before the matchmaking UI, whose set-up in Initialize wires the play button to it. Play
 * hides the return button; when the search ends, the button comes back and the server is asked
 * again for the dungeon states. Terminate waits for the search to leave before it restores the
 * surrounding UI. Editing a deck leads to DeckBuildingState and from there back to this step.
 */
using Corvane.Core;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Dungeons;

/// <summary>The player chooses with whom he goes into the room that he has paid for.</summary>
public sealed partial class DungeonDeckSelectionState : DungeonState.DungeonSubState, IDeckSelectionState
{
    private readonly MatchmakingUIHelper m_matchmakingUIHelper = new();
    private RivalSearch? m_search;

    public IPlayerDeckProvider DeckProvider => new DefaultDeckProvider(ZepMain.PlayerProfile!.DeckProvider);

    /// <summary>
    /// False before Enter too, when there is no search yet.
    /// </summary>
    public bool IsSearching => m_search is { IsRunning: true };

    public override IEnumerator Enter()
    {
        UI.SetChoosingDeck(true);
        m_search = new(this, m_matchmakingUIHelper);
        m_search.OnEnded += () =>
        {
            UI.HideReturnButton = false;
            DungeonState.Frame?.GetDungeonStatesCmd(); // whether the room is still paid for
        };
        return m_matchmakingUIHelper.CreateUI(this);
    }

    public void Initialize(MatchmakingUI ui)
    {
        SetTexts(ui);
        ui.LieElsewhere();
        ui.DeckSelectionUI.AllowDeckEdit = true;
        ui.DeckSelectionUI.AllowDeckUnlock = false;
        ui.IsMatchmaking = true;
        ui.GetLastSelectedDeckId = static () => PlayerPreferences.LastDungeonDeckId;
        // The last dungeon deck is offered for its god only while it is also the selected deck;
        // otherwise the last deck stored for that god is taken, so an id whose deck is no longer
        // selected isn't used.
        ui.GetLastSelectedDeckIdByGod = static god => DungeonState.DungeonStateModel.SelectedDeck is { } last && last.God == god
            && last.Id == PlayerPreferences.LastDungeonDeckId.DeckId ? PlayerPreferences.LastDungeonDeckId : PlayerPreferences.GetLastSelectedDeck(god);
        ui.SetLastSelectedDeck += PlayerPreferences.SetLastDungeonDeck;
        ui.SetGameType(GameType.DungeonRoom);
        ui.OnReturnClick += UI.Return;
        ui.OnPlayClick += () =>
        {
            // Remembered at the press, so the choice is kept even if the search ends without a
            // rival.
            PlayerPreferences.SetLastDungeonDeck(ui.Deck);
            UI.HideReturnButton = true;
            var model = DungeonState.DungeonStateModel;
            m_search!.Begin(GameType.DungeonRoom, model.SelectedDeck!, (int)model.SelectedRoom.Value);
        };
    }

    public void GotoDeckBuildingState()
    {
        var next = MainStateMachine.Instance!.Goto<DeckBuildingState>();
        next.HideCollectionMenu = true;
        next.TournamentId = null;
        // Who builds a deck here wants to take it.
        ZepMain.FollowPlayer(next, static player => player.OnCustomDeckAdded += PlayerPreferences.SetLastDungeonDeck,
            static player => player.OnCustomDeckAdded -= PlayerPreferences.SetLastDungeonDeck);
        // Setting the step brings the player back to the choice of a deck, where he left.
        next.OnReturnClickOverride = static () =>
        {
            MainStateMachine.Instance!.Goto<DungeonState>();
            DungeonState.DungeonStateModel.Step = DungeonStep.DeckSelection;
        };
    }

    /// <summary>Gods are won elsewhere.</summary>
    public void UnlockGod(Deck deck)
    {
    }

    public override void Translate()
    {
        // Translate may come before the UI has been created; Initialize sets the texts then.
        if (m_matchmakingUIHelper.UI is var ui && ui != null)
            SetTexts(ui);
    }

    /// <summary>With the link the search is lost; a fight that was found is another state's business.</summary>
    public override void Refresh() => m_search?.End();

    protected override IEnumerator Terminate(bool transition, Option<DungeonState.DungeonSubState> nextState)
    {
        yield return m_search!.Leave(transition);
        UI.SetChoosingDeck(false);
        UI.HideReturnButton = false;
    }

    private static void SetTexts(MatchmakingUI ui)
    {
        var model = DungeonState.DungeonStateModel;
        var dungeon = model.SelectedDungeon;
        // Title and description stay empty while no dungeon is selected or the bought room can't
        // be found.
        ui.TitleText = dungeon == null ? "" : i18n.DisplayedName(dungeon.Id).ToUpper(CultureInfo.InvariantCulture);
        ui.DescriptionText = model.GetRoom(model.BoughtRoom) == null ? "" : i18n.DisplayedName(model.BoughtRoom);
        ui.PlayButtonText = GameSingleton.GetText(i18nTextKey.MATCHMAKING_PLAY);
    }
}
