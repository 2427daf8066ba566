/*
 * Runs the stretch between the main menu and a fight, in which a god, a deck and a fight type are
 * picked on the shared screen and handed to a RivalSearch. Enter builds the search first and the
 * screen second, and the screen helper then calls Initialize, where the handlers are attached.
 * Play and the unlocking of a god both end in Seek. Terminate passes the leaving to the search,
 * which closes both screens. Subclasses change the decks, texts, fight type or way back by
 * overriding the virtual members.
 */
using com.corvane.zep.data;
using Corvane.Core;
using Corvane.Strell;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Versions;

namespace Corvane.ZEP.Matchmaking;

/// <summary>The player chooses a god, a deck and the kind of fight, and looks for an opponent.</summary>
public partial class MatchMakingState : MainStateBehaviour, IDeckSelectionState, StateDisconnectionHandlable
{
    private readonly MatchmakingUIHelper m_matchmakingUIHelper = new();

    public override ChatOccupation ChatOccupation => Search?.Occupation ?? ChatOccupation.Idle;

    public virtual IPlayerDeckProvider DeckProvider => new DefaultDeckProvider(ZepMain.PlayerProfile!.DeckProvider);

    /// <summary>There once the state is entered.</summary>
    protected RivalSearch? Search { get; private set; }

    /// <inheritdoc cref="RivalSearch.CallOff"/>
    protected virtual Action<Action>? CallOff => null;

    public override IEnumerator Enter()
    {
        TopUI.ShowCurrencies(true);
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
            topUI.GameMenu.SetState(GameMenuUI.State.Menu);
        // Must exist before CreateUI, whose Initialize attaches handlers that use Search without a
        // null check. The helper has no screen yet, so the search reads its UI only when it needs
        // it.
        Search = new(this, m_matchmakingUIHelper) { CallOff = CallOff };
        yield return Search.Create();
        yield return m_matchmakingUIHelper.CreateUI(this);
        ZepMain.QuestManagerUI.CheckQuests(); // whoever fights on and on doesn't pass the main menu
    }

    public virtual void Initialize(MatchmakingUI ui)
    {
        ui.IsMatchmaking = true;
        SetTexts(ui);
        GameSingleton.FollowLanguage(this, () => SetTexts(ui));
        ui.DeckSelectionUI.AllowDeckEdit = true;
        ui.DeckSelectionUI.AllowDeckUnlock = true;
        ui.SetGameType(GetCurrentGameType());
        if (ZepMain.PlayerProfile!.PlayerRank is { } rank)
            ui.SetRank(rank.Level, rank.Ranking);
        // The deck can be taken as present because UpdatePlayButton enables the button only for a
        // selected deck with exactly MaxCardPerDeck cards.
        ui.OnPlayClick += () => Seek(ui.GameType, ui.Deck!);
        ui.OnReturnClick += () =>
        {
            // The Cancel shortcut raises this event too, so the check keeps either way from
            // leaving the state in the middle of a search.
            if (!Search!.IsRunning)
                ReturnToLastState();
        };
        // Moving from an owned god to a locked one switches to the fight that unlocks him, and
        // moving back restores the remembered type.
        ui.OnGodSelection += _ => ui.SetGameType(GetCurrentGameType());
        ui.OnGameTypeSelected += Remember;
        ui.SetLastSelectedDeck += PlayerPreferences.SetLastSelectedDeck;
    }

    protected virtual void SetTexts(MatchmakingUI ui)
    {
        ui.PlayButtonText = GameSingleton.GetText(i18nTextKey.MATCHMAKING_PLAY);
        ui.TitleText = GameSingleton.GetText(i18nTextKey.MATCHMAKING_TITLE_PARTY);
        ui.DescriptionText = GameSingleton.GetText(i18nTextKey.MATCHMAKING_TITLE_SELECT_GOD);
    }

    public void GotoDeckBuildingState() => Goto<DeckBuildingState>().AddPreviousMenu<MatchMakingState>();

    public void UnlockGod(Deck deck) => Seek(deck.God.UnlockGameType(), deck);

    /// <summary>The server forgets a search with the link.</summary>
    public DisconnectionStrategy GetReconnectionStrategy() => DisconnectionStrategy.SoftReconnection;

    public virtual void OnSessionSuccessfullyCreated(SessionCreationResult result)
    {
        // Without a fight to rejoin, the search ends and the page comes back; End does nothing if
        // none is running.
        if (!FightState.TryRejoin(result))
            Search?.End();
    }

    /// <summary>For a god who isn't the player's yet, the fight that wins him.</summary>
    protected virtual GameType GetCurrentGameType()
        => m_matchmakingUIHelper.UI is var ui && (ui == null || ui.God == God.None || ZepMain.PlayerProfile!.IsGodUnlocked(ui.God))
            ? PlayerPreferences.LastGameType : ui.God.UnlockGameType();

    protected virtual void Seek(GameType type, Deck deck)
    {
        Search!.Begin(type, deck);
        Remember(type);
    }

    protected virtual void ReturnToLastState() => Goto<MainMenuState>();

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState) => Search!.Leave(transition);

    protected God SelectedGod => m_matchmakingUIHelper.UI is var ui && ui != null ? ui.God : God.None;

    private static void Remember(GameType type)
    {
        // The "or" belongs to the pattern, so the inequality applies to both types. With
        // RandomRanked stored, VersusIa replaces it, while Friendly leaves it as it is.
        if (type is GameType.RandomRanked or GameType.VersusIa && type != PlayerPreferences.LastGameType)
            PlayerPreferences.LastGameType = type;
    }
}
