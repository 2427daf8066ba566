using com.corvane.zep.data;
using Corvane.Core;
using Corvane.Strell;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Games.GamesDungeonPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Tutorials;

namespace Corvane.ZEP.Dungeons;

/// <summary>The dungeon: the player chooses a room, pays for it, and fights who lives there. Its steps are the states of a machine of its own.</summary>
public sealed partial class DungeonState : MainStateBehaviour, StateDisconnectionHandlable
{
    private DungeonUI? m_ui;
    private DungeonCardsPreviewUI? m_cardsPreview;

    /// <summary>For whom the server was asked last.</summary>
    private PlayerProfile? m_asked;
    private Routine m_waiting, m_comment;

    private SubStateMachine? m_subStateMachine;

    public static DungeonStateModel DungeonStateModel => ZepMain.PlayerProfile!.DungeonStateModel!;

    public DungeonFrame? Frame { get; private set; }

    public DungeonUI? UI => m_ui;

    /// <summary>Nobody talks over the landlord.</summary>
    public override bool ShowsChat => m_subStateMachine == null || !m_subStateMachine.CurrentState.Is(out DungeonShowIntroState? _);

    public override IEnumerator Enter()
    {
        // Else it would be closed again when a new season lowers his rank.
        TutoHelper.UnlockTutoBlock(TutorialBlock.UnlockDungeon);
        m_subStateMachine = States.Create<SubStateMachine>(this);
        Frame = new(ZepMain.Connection!);
        // At once, so that the page opens with the right dungeon behind it.
        Frame.WhenReceive<DungeonStatesEvent>(static message => DungeonStateModel.Update(message));
        // The other answers are routines of the queue in which this entry stands, too: by then the screens are there.
        Frame.WhenReceiveEnqueue<DungeonRoomEntryBuyEvent>(OnRoomEntryBuy);
        Frame.WhenReceiveEnqueue<DungeonStatesEvent>(OnDungeonStates);
        Frame.WhenReceiveEnqueue<DungeonRoomCardsBuyEvent>(OnRoomCardsBuy);
        Ask();
        TopUI.ShowCurrencies(true);
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
            topUI.GameMenu.SetState(GameMenuUI.State.Menu);
        foreach (var dungeon in DungeonStateModel.AllDungeons)
            yield return this.HoldArchive(AssetBundleUtility.GetDungeonBundleName(dungeon.Name));
        yield return this.ShowPage<DungeonUI>(UIMenu.Dungeon_DungeonUI, Fill);
        yield return UICreator.Instance.CreateUIAsync<DungeonCardsPreviewUI>(UIMenu.Dungeon_DungeonCardsPreviewUI, CanvasLevel.Standard, gameObjectActive: false);
        m_cardsPreview = UICreator.Instance.GetUI<DungeonCardsPreviewUI>(UIMenu.Dungeon_DungeonCardsPreviewUI);
        if (m_cardsPreview == null)
            yield break;
        m_cardsPreview.OnBuyClick += room => Frame?.BuyDungeonRoomCardsCmd(room.RoomId);
        ZepMain.FollowPlayer(this, Follow, player => player.OnCardCollectionUpdate -= OnCards);
    }

    /// <summary>A program that was started in the middle of a fight has to ask in which room it is. Of one that is over the server knows nothing any more.</summary>
    public static void FindRoom(Component fight)
    {
        var model = DungeonStateModel;
        if (model.HasSelectedRoom)
        {
            PlayerPreferences.LastDungeonRoom = (int)model.SelectedRoom.Value;
            PlayerPreferences.Save();
            return;
        }
        model.ReturnTo((uint)PlayerPreferences.LastDungeonRoom);
        var frame = new DungeonFrame(ZepMain.Connection!);
        fight.AtEnd(frame.Dispose);
        frame.WhenReceive<DungeonStatesEvent>(model.Update);
        frame.GetDungeonStatesCmd();
    }

    /// <summary>The player comes out of a room; its entry was for one fight.</summary>
    public static void ReturnFromFight(MainStateMachine machine)
    {
        DungeonStateModel.BoughtRoom = 0;
        DungeonStateModel.LastMatchSummary = ZepMain.MatchSummary;
        machine.Goto<DungeonState>();
    }

    /// <summary>Lets the player open what a fight in a room has brought, and ends when he goes on.</summary>
    /// <param name="owner">The screen goes with it.</param>
    /// <param name="rewards">The chests.</param>
    /// <param name="relics">How many relics the player had.</param>
    /// <param name="stays">Nothing comes after it: it closes with its owner.</param>
    public static IEnumerator ShowChests(Component owner, DungeonRewardsEvent rewards, int relics, bool stays)
    {
        yield return UICreator.Instance.CreateUIAsync<DungeonRewardUI>(UIMenu.Dungeon_DungeonRewardUI, CanvasLevel.Standard);
        var ui = UICreator.Instance.GetUI<DungeonRewardUI>(UIMenu.Dungeon_DungeonRewardUI);
        if (ui == null)
            yield break;
        owner.AtEnd(() => UICreator.Instance.UnloadUI(ui));
        yield return ui.SetInfo(rewards, relics);
        bool goesOn = false;
        ui.OnContinueClick += () => goesOn = true;
        ui.Open();
        while (ui != null && !goesOn)
            yield return null;
        if (!stays && ui != null)
            yield return ui.CloseCoroutine();
    }

    public void GotoStep(DungeonStep step)
    {
        m_waiting.Stop();
        DungeonStateModel.Step = step;
        if (m_ui != null)
            m_ui.StopWaitingServerMessage();
        ShowPlace();
        if (m_subStateMachine == null)
            return;
        switch (step)
        {
            case DungeonStep.ShowIntro:
                GotoSubState<DungeonShowIntroState>();
                break;
            case DungeonStep.DungeonSelection:
                GotoSubState<DungeonSelectionState>();
                break;
            case DungeonStep.RoomSelection:
                GotoSubState<DungeonRoomSelectionState>();
                break;
            case DungeonStep.RoomSelected:
                GotoSubState<DungeonRoomSelectedState>();
                break;
            case DungeonStep.DeckSelection:
                GotoSubState<DungeonDeckSelectionState>();
                break;
            default:
                throw new ArgumentOutOfRangeException(nameof(step), $"Step not handled: {step}");
        }
    }

    /// <summary>Behind everything lies the dungeon that is chosen.</summary>
    public void ShowPlace()
    {
        if (m_ui != null)
            m_ui.Background.Show(DungeonStateModel.SelectedDungeon);
    }

    public void TriggerTooltip(DungeonTooltipType type)
    {
        if (m_ui != null)
            m_ui.Tooltip.OnEvent(type);
    }

    /// <summary>What is paid for stays paid for, and the server knows it.</summary>
    public DisconnectionStrategy GetReconnectionStrategy() => DisconnectionStrategy.SoftReconnection;

    public void OnSessionSuccessfullyCreated(SessionCreationResult result) => FightState.TryRejoin(result);

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        if (m_subStateMachine != null)
            yield return m_subStateMachine.Terminate(transition);
        m_subStateMachine = null;
        yield return CloseUI(m_cardsPreview, transition);
        var frame = Frame;
        Frame = null;
        frame?.Dispose();
    }

    private void Fill(DungeonUI ui)
    {
        m_ui = ui;
        ShowPlace();
        GameSingleton.FollowLanguage(this, Translate);
        ui.Tooltip.Init(DungeonStateModel);
        ui.OnReturnClick += OnReturnClick;
        ui.OnDungeonProgressionClick += dungeon => Preview(p => p.SetInfo(dungeon.Data!.Rooms));
        ui.OnDungeonRoomProgressionClick += (room, index) => Preview(p => p.SetInfo(room, index, roomSelection: true));
        ui.OnDungeonSelectedProgressionClick += (room, index) => Preview(p => p.SetInfo(room, index, roomSelection: false));
        ui.OnDungeonRoomBuy += id =>
        {
            DungeonStateModel.BoughtRoom = DungeonStateModel.SelectedRoom = id;
            ui.WaitServerMessage();
            Frame?.BuyDungeonRoomEntryCmd(id);
            m_waiting.Stop();
            m_waiting = Run(Patience.Wait(AskAgain));
        };

        void Translate()
        {
            if (m_subStateMachine != null && m_subStateMachine.CurrentState is var step && step != null)
                step.Translate();
        }

        // Whatever has become of the purchase, the server knows it.
        void AskAgain()
        {
            ui.StopWaitingServerMessage();
            Ask();
        }
    }

    private void Follow(PlayerProfile player)
    {
        player.OnCardCollectionUpdate += OnCards;
        if (ReferenceEquals(m_asked, player))
            return;
        m_ui!.Tooltip.Init(player.DungeonStateModel!);
        Ask();
    }

    private void Ask()
    {
        m_asked = ZepMain.PlayerProfile;
        Frame?.GetDungeonStatesCmd();
        m_waiting.Stop();
        m_waiting = Run(Patience.Wait(Ask)); // without an answer the page stays empty
    }

    /// <summary>A step that is shown already takes in what is new.</summary>
    private void GotoSubState<S>() where S : DungeonSubState, new()
    {
        if (m_subStateMachine!.CurrentState.Is(out S? shown))
            shown.Refresh();
        else
            m_subStateMachine.Goto<S>();
    }

    private void Preview(Action<DungeonCardsPreviewUI> fill)
    {
        if (m_cardsPreview == null)
            return;
        fill(m_cardsPreview);
        m_cardsPreview.Open();
    }

    private void OnCards()
    {
        if (m_cardsPreview != null)
            m_cardsPreview.BuyCardUpdate();
    }

    private void OnReturnClick()
    {
        var step = m_subStateMachine == null ? null : m_subStateMachine.CurrentState;
        if (step.Is(out DungeonDeckSelectionState? _))
        {
            GotoStep(DungeonStep.RoomSelected);
            return;
        }
        if (step.Is(out DungeonRoomSelectionState? _) && DungeonStateModel.LastMatchSummary == null)
        {
            GotoStep(DungeonStep.DungeonSelection);
            return;
        }
        DungeonStateModel.ResetSelectedRoom();
        Goto<MainMenuState>();
    }

    private IEnumerator OnDungeonStates(DungeonStatesEvent message)
    {
        if (m_ui == null)
            yield break;
        var model = DungeonStateModel;
        OnCards();
        // Who waits for his fight isn't led away by what he hasn't asked for: that the room is used up now.
        if (!m_waiting.Running && m_subStateMachine != null && m_subStateMachine.CurrentState.Is(out DungeonDeckSelectionState? choice) && choice.IsSearching)
            yield break;
        GotoStep(!message.IntroVideoSeen ? DungeonStep.ShowIntro
            : model.BoughtRoom != 0 ? model.Step == DungeonStep.DeckSelection ? DungeonStep.DeckSelection : DungeonStep.RoomSelected
            // Who still stands at a door isn't pushed through it.
            : model.HasSelectedRoom && model.Step != DungeonStep.DungeonSelection ? DungeonStep.RoomSelection : DungeonStep.DungeonSelection);
    }

    private IEnumerator OnRoomEntryBuy(DungeonRoomEntryBuyEvent message)
    {
        if (message.Success)
        {
            DungeonStateModel.BoughtRoom = DungeonStateModel.SelectedRoom;
            GotoStep(DungeonStep.DeckSelection);
        }
        else
        {
            EngineLog.Error($"The entry to a room wasn't sold: {message.Error}");
            Goto<MainMenuState>();
        }
        yield break;
    }

    private IEnumerator OnRoomCardsBuy(DungeonRoomCardsBuyEvent message)
    {
        if (m_ui == null)
            yield break; // the player has left meanwhile
        if (!message.Success)
        {
            OnCards();
            EngineLog.Error($"The cards of a room weren't sold: {message.Error}");
            yield break;
        }
        DungeonStateModel.SelectedRoom = message.RoomId;
        if (DungeonStateModel.GetSelectedRoom() is { } room)
        {
            room.IsDone = message.RoomIsDone;
            m_ui.RoomSelection.UpdateCardCounts(); // the next one may be open now
        }
        m_comment.Stop();
        m_comment = Run(Comment());
    }

    /// <summary>Behind the cards nobody would see the landlord.</summary>
    private IEnumerator Comment()
    {
        while (m_cardsPreview != null && m_cardsPreview.CurrentState != AnimatedMenu.State.NONE)
            yield return null;
        if (m_subStateMachine != null)
            TriggerTooltip(DungeonTooltipType.DungeonCardBuy);
    }

    public sealed partial class SubStateMachine : StateMachine<DungeonSubState>;

    /// <summary>A step of the dungeon.</summary>
    public abstract partial class DungeonSubState : StateBehaviour<DungeonSubState>
    {
        protected DungeonState DungeonState => SceneObject.Above<DungeonState>(inactive: true)!;

        protected DungeonUI UI => DungeonState.UI!;

        /// <summary>The link was lost, and the server has told everything anew.</summary>
        public virtual void Refresh()
        {
        }

        /// <summary>The player reads another language now.</summary>
        public virtual void Translate() => Refresh();
    }
}
