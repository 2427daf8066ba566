/*
 * Lets the player open packets and shows the cards that come out. Enter loads the archive and the
 * page, Fill connects the page's events, and OnOpenBooster sends the command to the server. The
 * answer normally arrives through the player's OnBoosterOpened; if a new profile comes in between,
 * ListenTo compares it with the snapshot in m_asked to find out what happened. Two tutorials run
 * alongside, one for the first packet and one for the first infinite card.
 */
using Corvane.ZEP.Bars;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Tutorials;
using static Corvane.ZEP.Shops.OpenBoosterAnimationController;

namespace Corvane.ZEP.Shops;

/// <summary>The player opens his packets.</summary>
public sealed partial class ShopOpenBoosterState : MainStateBehaviour
{
    private const float HIGHLIGHT_SECONDS = 0.2f;

    private OpenBoosterUI? m_ui;
    /// <summary>
    /// Set from the reveal until the hint is closed, so that FinishInfiniteTuto knows whose
    /// highlight to fade out.
    /// </summary>
    private CardView? m_revealedInifinite;

    /// <summary>The packet that the server was asked to open, and what the player had before.</summary>
    private (BoosterId Booster, Belongings Before)? m_asked;

    public override ChatOccupation ChatOccupation => ChatOccupation.InShop;

    /// <summary>
    /// The tutorial can start only after ShowPage, since Fill sets m_ui. The currencies are hidden
    /// first, and their return is registered at once, so that leaving during the loading brings
    /// them back too.
    /// </summary>
    public override IEnumerator Enter()
    {
        TopUI.ShowCurrencies(false);
        this.AtEnd(static () => TopUI.ShowCurrencies(true));
        yield return this.HoldArchive(AssetBundleUtility.BoostersBundleName);
        yield return this.ShowPage<OpenBoosterUI>(UIMenu.Shop_ShopOpenBoostersUI, Fill);
        if (m_ui != null && IsFirst)
            Run(TutoFirstBooster(m_ui));
    }

    /// <summary>
    /// Needs a loaded profile. Without a packet to open it is false, even if the tutorial is still
    /// to be done.
    /// </summary>
    private static bool IsFirst => !ZepMain.PlayerProfile!.IsTutorialBlockDone(TutorialBlock.FirstBooster) && ZepMain.PlayerProfile.TotalBoosters > 0;

    private static void CloseHint() => TutoTooltipUI.CloseCurrent(TutoTooltipUI.Priority.NORMAL, unloadImmediate: false);

    private static void FreezeQuests(bool freezed)
    {
        var quests = ZepMain.QuestManagerUI;
        if (quests != null)
            quests.Freezed = freezed;
    }

    private void Fill(OpenBoosterUI ui)
    {
        // Has to come before FollowPlayer below, because ListenTo uses m_ui without a check.
        m_ui = ui;
        ui.IsExplained = IsFirst;
        ui.OnOpenBooster += OnOpenBooster;
        ui.OnReturn += () =>
        {
            // After the last packet it comes by itself, and a friend's fight may have called him away in the same moment.
            if (StateMachine!.CurrentState == this)
                Goto<MainMenuState>();
        };
        ui.OnCollection += () => Goto<CardCollectionState>().AddPreviousMenu<ShopOpenBoosterState>();
        ui.OnShop += () =>
        {
            // Set before the change of state, because ShopState reads it in Fill to choose its
            // first page.
            ShopModel.ShopOpenState = ShopModel.State.Booster;
            Goto<ShopState>();
        };
        ui.OnOpeningComplete += () => TutoHelper.UnlockTutoBlock(TutorialBlock.FirstBooster);
        ui.OnCardRevealed += OnCardRevealed;
        this.AtEnd(CloseHint);
        GameSingleton.FollowLanguage(this, ui.UpdateBoosterCount); // with the hint
        // What quests give waits until the cards have been seen.
        ui.OnOpenBoosterStateChange += static state => FreezeQuests(state != OpenBoosterState.IDLE);
        // Leaving in the middle of an opening skips the return to IDLE, and the quests would stay
        // frozen.
        this.AtEnd(static () => FreezeQuests(false));
        // The handlers taken off here must be the ones that ListenTo adds, or an old profile would
        // go on driving the page.
        ZepMain.FollowPlayer(this, ListenTo, player =>
        {
            player.OnBoosterCountUpdate -= ui.UpdateBoosterCount;
            player.OnBoosterOpened -= ui.DisplayBoosterContent;
        });
    }

    /// <summary>Who comes back after the link was lost gets no answer to what he asked before, but the cards of the packet are among his.</summary>
    private void ListenTo(PlayerProfile player)
    {
        player.OnBoosterCountUpdate += m_ui!.UpdateBoosterCount;
        player.OnBoosterOpened += m_ui.DisplayBoosterContent;
        // Asked for at once, since the event tells only of later changes.
        m_ui.UpdateBoosterCount();
        if (!m_ui.IsWaiting || m_asked is not { } asked)
            return;
        // Fewer packets of this kind than before means that it was opened: 3 before and 2 now is
        // opened, 3 and 3 is refused. A kind missing from the list counts as 0, so the last one is
        // recognised as well. If it was opened but no new cards are found, the player is told that
        // the outcome is uncertain.
        bool isOpened = player.Boosters.GetValueOrDefault(asked.Booster) < asked.Before.CountOf(asked.Booster);
        if (isOpened && asked.Before.FindCards(player) is { Count: > 0 } cards)
            m_ui.DisplayBoosterContent(cards);
        else
            m_ui.GiveUpWaiting(GameSingleton.GetText(isOpened ? "UI_SHOP_UNCERTAIN" : "COLLECTION_REFUSED"));
    }

    private void OnOpenBooster(BoosterId booster)
    {
        CloseHint();
        // The snapshot is taken before the command goes out; taken later, it might already contain
        // the new cards and the comparison in ListenTo would find nothing.
        m_asked = (booster, new(ZepMain.PlayerProfile!));
        ZepMain.PlayerProfileSynchroFrame?.OpenBoosterCmd(booster);
    }

    private IEnumerator TutoFirstBooster(OpenBoosterUI ui)
    {
        // The hint points at a pile, so it waits, frame by frame, until the page has finished
        // opening. Without piles it points at their container.
        while (!ui.HasFinishedOpening)
            yield return null;
        var piles = ui.GetBoosterPileContainer();
        TutoTooltipUI.Display("UI_SHOP_OPENING_FIRST", piles.Count > 0 ? (RectTransform)piles[0] : piles, new(1, 0.5f),
            displayParams: new(SortingOrder: 1));
        ui.OnOpenBoosterStateChange += CleanFirst;

        void CleanFirst(OpenBoosterState state)
        {
            // Takes itself off at the first change of state, so the explanation is cleared once
            // and later openings don't close other hints.
            ui.OnOpenBoosterStateChange -= CleanFirst;
            ui.IsExplained = false;
            CloseHint();
        }
    }

    /// <summary>The first infinite card is shown to the player, and waits until he has read about it.</summary>
    private void OnCardRevealed(CardView card)
    {
        if (ZepMain.PlayerProfile!.IsTutorialBlockDone(TutorialBlock.FirstInfinite) || card.TradingCard!.CardData!.Rarity != CardRarity.Infinite)
            return;
        m_revealedInifinite = card;
        card.TweenHighlightAlpha(1, HIGHLIGHT_SECONDS, cancelation: true);
        TutoHelper.UnlockTutoBlock(TutorialBlock.FirstInfinite);
        // Holds the cards while the hint points at one of them. FinishInfiniteTuto, called when
        // the hint closes, must release it again.
        m_ui!.LockDestruction = true;
        TutoTooltipUI.Display(nameof(i18nTextKey.TUTO_STATE_OPEN_YOUR_FIRST_INFINITE), (RectTransform)card.Transform.Parent!.Parent!, new Vector2(0.5f, 0),
            withBlocker: true, onClose: FinishInfiniteTuto, displayParams: new(SortingOrder: 100)); // above the cards and their sparks
    }

    private void FinishInfiniteTuto()
    {
        // Card and page may both be gone by the time the hint closes, so each is checked on its
        // own.
        if (m_revealedInifinite != null)
            m_revealedInifinite.TweenHighlightAlpha(0, HIGHLIGHT_SECONDS, cancelation: true);
        m_revealedInifinite = null;
        if (m_ui != null)
            m_ui.LockDestruction = false;
    }
}
