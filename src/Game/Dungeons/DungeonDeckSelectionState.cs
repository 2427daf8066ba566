using Corvane.Core;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Dungeons;

/// <summary>The player chooses with whom he goes into the room that he has paid for.</summary>
public sealed partial class DungeonDeckSelectionState : DungeonState.DungeonSubState, IDeckSelectionState
{
    private readonly MatchmakingUIHelper m_matchmakingUIHelper = new();
    private readonly WaitVersusUIHelper m_versusUIHelper = new();
    private MatchMakingFrame? m_matchMakingFrame;
    private bool m_hasBegun;
    private Routine m_search;

    public IPlayerDeckProvider DeckProvider => new DefaultDeckProvider(ZepMain.PlayerProfile!.DeckProvider);

    public override IEnumerator Enter()
    {
        UI.SetChoosingDeck(true);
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
        ui.SetLastSelectedDeck += PlayerPreferences.SetLastDungeonDeck;
        ui.SetGameType(GameType.DungeonRoom);
        ui.OnReturnClick += UI.Return;
        ui.OnPlayClick += () =>
        {
            PlayerPreferences.SetLastDungeonDeck(ui.Deck);
            OnPlay();
        };
    }

    public void GotoDeckBuildingState()
    {
        var next = MainStateMachine.Instance!.Goto<DeckBuildingState>();
        next.HideCollectionMenu = true;
        next.TournamentId = null;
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
        if (m_matchmakingUIHelper.UI is var ui && ui != null)
            SetTexts(ui);
    }

    /// <summary>With the link the search is lost; a fight that was found is another state's business.</summary>
    public override void Refresh()
    {
        if (m_hasBegun)
            OnCancelCreationMatch();
    }

    protected override IEnumerator Terminate(bool transition, Option<DungeonState.DungeonSubState> nextState)
    {
        Dispose(ref m_matchMakingFrame);
        yield return CloseUI(m_matchmakingUIHelper.UI, transition && !m_hasBegun);
        UI.SetChoosingDeck(false);
        UI.HideReturnButton = false;
    }

    private static void SetTexts(MatchmakingUI ui)
    {
        var model = DungeonState.DungeonStateModel;
        var dungeon = model.SelectedDungeon;
        ui.TitleText = dungeon == null ? "" : i18n.DisplayedName(dungeon.Id).ToUpper(CultureInfo.InvariantCulture);
        ui.DescriptionText = model.GetRoom(model.BoughtRoom) == null ? "" : i18n.DisplayedName(model.BoughtRoom);
        ui.PlayButtonText = GameSingleton.GetText(i18nTextKey.MATCHMAKING_PLAY);
    }

    private void OnPlay()
    {
        if (m_hasBegun)
            return;
        m_hasBegun = true;
        UI.HideReturnButton = true;
        TopUI.ShowCurrencies(false);
        Dispose(ref m_matchMakingFrame);
        m_matchMakingFrame = new(ZepMain.Connection!) { Rejoin = FightState.Rejoin };
        m_matchMakingFrame.GameCreationCancelled += OnCancelCreationMatch;
        m_matchMakingFrame.GameCreationSuccess += () =>
        {
            m_versusUIHelper.CancelButtonInteractable = false;
            DungeonState.GotoFightState();
        };
        m_matchMakingFrame.GameCreationError += error =>
        {
            MatchmakingUIHelper.TellError(error);
            OnCancelCreationMatch();
        };
        m_search = Run(Search(DungeonState.DungeonStateModel.SelectedDeck!));
    }

    /// <summary>The fight takes the screen over on which the rival will appear, so that comes first.</summary>
    private IEnumerator Search(Deck deck)
    {
        yield return m_versusUIHelper.Create();
        yield return m_versusUIHelper.Open(GameType.DungeonRoom, deck.God, OnCancelCreationMatch);
        m_matchmakingUIHelper.UI!.Close();
        m_matchMakingFrame!.CreateGameCmd(GameType.DungeonRoom, deck, (int)DungeonState.DungeonStateModel.SelectedRoom.Value);
    }

    /// <summary>The room stays paid for.</summary>
    private void OnCancelCreationMatch()
    {
        m_search.Stop();
        m_versusUIHelper.Close();
        m_hasBegun = false;
        UI.HideReturnButton = false;
        var ui = m_matchmakingUIHelper.UI;
        if (ui != null)
            ui.Open();
        TopUI.ShowCurrencies(true);
    }
}
