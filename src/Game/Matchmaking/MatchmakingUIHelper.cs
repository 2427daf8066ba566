using com.corvane.zep.data;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Matchmaking;

/// <summary>A state in which the player chooses a god and a deck.</summary>
public interface IDeckSelectionState
{
    IPlayerDeckProvider DeckProvider { get; }

    /// <summary>Sets what the screen says and allows, and listens to it. Nothing of it is seen yet.</summary>
    void Initialize(MatchmakingUI ui);

    /// <summary>Leaves to build the deck that the player's profile holds for that.</summary>
    void GotoDeckBuildingState();

    /// <summary>Begins the fight for the god of a deck.</summary>
    void UnlockGod(Deck deck);
}

/// <summary>The screen with gods and decks, for the states that show it: what goes for all of them, and its end.</summary>
public sealed class MatchmakingUIHelper : UICreator.IScreenBlocker
{
    private bool m_custoUIOpen;

    public MatchmakingUI? UI { get; private set; }

    /// <summary>Says why there is no fight.</summary>
    /// <param name="error">The server's number of it.</param>
    /// <param name="key">Of the server's own text, if it has one.</param>
    public static PopupInfoUI TellError(Guid error, string? key = null)
    {
        if (string.IsNullOrEmpty(key) || GameSingleton.Instance.Language?.ContainsKey(key) != true)
            key = AppErrors.GetI18nKey(error);
        return PopupInfoUI.Tell(GameSingleton.GetText(string.IsNullOrEmpty(key) ? nameof(i18nTextKey.MATCHMAKING_ERROR_CREATION_TITLE) : key),
            GameSingleton.GetText(i18nTextKey.MATCHMAKING_ERROR_CREATION));
    }

    /// <summary>Runs until the opening begins.</summary>
    public IEnumerator CreateUI<S>(S state) where S : Component, IDeckSelectionState
    {
        yield return UICreator.Instance.CreateUIAsync<MatchmakingUI>(UIMenu.MatchmakingUI, CanvasLevel.Standard);
        var ui = UI = UICreator.Instance.GetUI<MatchmakingUI>(UIMenu.MatchmakingUI);
        if (ui == null)
        {
            MainStateMachine.Instance!.MissPage();
            yield break;
        }
        yield return null; // what the screen does when it starts comes first
        state.Initialize(ui);
        ui.OnCreateDeckClick += () => Build(Deck.Custom(ZepMain.DeckConfiguration!.Cards!, ui.God, ""));
        ui.OnEditDeckClick += deck => Build(deck);
        ui.OnCopyDeckClick += deck => Build(Deck.Custom(deck.Cards, deck.God, "", deck.CardGuids));
        ui.OnLookAtDeckClick += deck => Build(Deck.Custom(deck.Cards, deck.God, "", deck.CardGuids), onlyLooks: true);
        ui.OnCustoClick += () => OpenCusto(ui);
        ui.OnUnlockGod += state.UnlockGod;
        ui.OnDeleteDeck += deck => Delete(deck, state.DeckProvider);
        ZepMain.FollowPlayer(state, Follow, StopFollowing);
        GameSingleton.FollowLanguage(ui, Translate);
        while (ui != null && ui.IsLoadingAssets)
            yield return null;
        if (ui != null)
            ui.Open();

        void Build(Deck deck, bool onlyLooks = false)
        {
            if (ui.WaitForDeckList)
                return;
            ZepMain.PlayerProfile!.EditDeck = deck;
            ZepMain.PlayerProfile.OnlyLooksAtDeck = onlyLooks;
            state.GotoDeckBuildingState();
        }

        void Follow(PlayerProfile player)
        {
            player.OnDeckListUpdate += ui.RefreshDeckList;
            player.OnErrorOnRemovingCustomDeck += OnDeckStays;
            player.OnGodDecksUnlockedUpdate += OnGodUnlocked;
            ui.SetDecksProviders(state.DeckProvider);
            ui.RefreshGodList();
            ui.RefreshDeckList();
        }

        void StopFollowing(PlayerProfile player)
        {
            player.OnDeckListUpdate -= ui.RefreshDeckList;
            player.OnErrorOnRemovingCustomDeck -= OnDeckStays;
            player.OnGodDecksUnlockedUpdate -= OnGodUnlocked;
        }

        static void OnDeckStays()
            => PopupInfoUI.Tell(GameSingleton.GetText(i18nTextKey.DECK_ERROR_DELETING_TITLE), GameSingleton.GetText(i18nTextKey.DECK_ERROR_ON_DELETING));

        void OnGodUnlocked(God god) => ui.ShowUnlocked(god);

        void Translate()
        {
            if (!ui.WaitForDeckList)
                ui.RefreshDeckList(); // with the god's name
        }
    }

    /// <summary>Shows what can be chosen for the god in place of this screen, and comes back to it.</summary>
    private void OpenCusto(MatchmakingUI ui)
    {
        if (m_custoUIOpen)
            return;
        m_custoUIOpen = true;
        var god = ui.God;
        GameSingleton.Instance.Run(Create());

        IEnumerator Create()
        {
            // A search that began meanwhile would go on behind the other screen.
            UICreator.Instance.BlockScreen(true, this);
            try
            {
                yield return Load();
            }
            finally
            {
                if (GameSingleton.HasInstance)
                    UICreator.Instance.BlockScreen(false, this);
            }
        }

        IEnumerator Load()
        {
            yield return UICreator.Instance.CreateUIAsync<CustoUI>(UIMenu.CustoUI, CanvasLevel.Standard);
            var custo = UICreator.Instance.GetUI<CustoUI>(UIMenu.CustoUI);
            if (custo == null || ui == null)
            {
                m_custoUIOpen = false;
                UICreator.Instance.UnloadUI(UIMenu.CustoUI);
                yield break;
            }
            ui.AtEnd(() => UICreator.Instance.UnloadUI(custo));
            custo.OnReturnClick += () =>
            {
                custo.Close();
                ui.Open();
                ui.ShowCustomisations();
            };
            custo.OnCloseComplete += () =>
            {
                m_custoUIOpen = false;
                UICreator.Instance.UnloadUI(custo);
            };
            yield return null;
            ZepMain.FollowPlayer(custo, player => player.OnCustomisationUpdate += Refresh, player => player.OnCustomisationUpdate -= Refresh);
            GameSingleton.FollowLanguage(custo, Refresh);
            Refresh();
            while (custo != null && custo.IsRefreshing)
                yield return null;
            if (custo == null)
                yield break;
            ui.Close();
            custo.Open();

            void Refresh() => custo.RefreshCustos(god);
        }
    }

    /// <summary>Once: until the server's answer the list can't be used.</summary>
    private void Delete(Deck deck, IPlayerDeckProvider decks)
    {
        if (UI!.WaitForDeckList)
            return;
        ZepMain.PlayerProfileSynchroFrame?.RemoveDeckCmd(deck, decks.TournamentId);
        UI.WaitForDeckList = true;
        UI.Run(Patience.Wait(UI.RefreshDeckList, () => !UI.WaitForDeckList));
    }
}
