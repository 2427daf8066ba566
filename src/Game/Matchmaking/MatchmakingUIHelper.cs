using System.Collections;
using com.corvane.zep.data;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Matchmaking;

/// <summary>A state in which the player chooses a god and a deck.</summary>
public interface IDeckSelectionState
{
    IPlayerDeckProvider DeckProvider { get; }

    /// <summary>Sets what the screen says and allows, and listens to it. Nothing of it is seen yet.</summary>
    void Initialize(MatchmakingUI ui);

    /// <summary>Begins the fight for the god of a deck.</summary>
    void UnlockGod(Deck deck);
}

/// <summary>The screen with gods and decks, for the states that show it: what goes for all of them, and its end.</summary>
public sealed class MatchmakingUIHelper
{
    public MatchmakingUI? UI { get; private set; }

    /// <summary>Runs until the opening begins.</summary>
    public IEnumerator CreateUI<S>(S state) where S : MainStateBehaviour, IDeckSelectionState
    {
        yield return UICreator.Instance.CreateUIAsync<MatchmakingUI>(UIMenu.MatchmakingUI, CanvasLevel.Standard);
        var ui = UI = UICreator.Instance.GetUI<MatchmakingUI>(UIMenu.MatchmakingUI);
        if (ui == null)
            yield break;
        yield return null; // what the screen does when it starts comes first
        state.Initialize(ui);
        ui.OnUnlockGod += state.UnlockGod;
        ui.OnDeleteDeck += deck => Delete(deck, state.DeckProvider);
        ZepMain.FollowPlayer(state, Follow, StopFollowing);
        while (ui != null && ui.IsLoadingAssets)
            yield return null;
        if (ui != null)
            ui.Open();

        void Follow(PlayerProfile player)
        {
            player.OnDeckListUpdate += ui.RefreshDeckList;
            player.OnGodDecksUnlockedUpdate += OnGodUnlocked;
            ui.SetDecksProviders(state.DeckProvider);
            ui.RefreshGodList();
            ui.RefreshDeckList();
        }

        void StopFollowing(PlayerProfile player)
        {
            player.OnDeckListUpdate -= ui.RefreshDeckList;
            player.OnGodDecksUnlockedUpdate -= OnGodUnlocked;
        }

        void OnGodUnlocked(God god) => ui.RefreshGodList();
    }

    /// <summary>Once: until the server's answer the list can't be used.</summary>
    private void Delete(Deck deck, IPlayerDeckProvider decks)
    {
        if (UI!.WaitForDeckList)
            return;
        ZepMain.PlayerProfileSynchroFrame?.RemoveDeckCmd(deck, decks.TournamentId);
        UI.WaitForDeckList = true;
    }
}
