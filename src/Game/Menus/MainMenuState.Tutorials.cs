/*
 * Chooses one hint for a newcomer and shows it as a glowing button, a tooltip or both.
 * ShowTutorialHints clears the hint before, then takes the first case that fits; Point, Unlock and
 * Say carry it out. Words and the guest window go through WhenCalm, which waits for the menu to
 * finish opening and gives up if an overlay is showing. m_hinted holds the glowing button and
 * m_hint the waiting routine, and CleanMainTuto resets both.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Tutorials;

namespace Corvane.ZEP.Menus;

public sealed partial class MainMenuState
{
    /// <summary>What a newcomer can buy something for.</summary>
    private const int FIRST_PURCHASE = 200;

    private static readonly Vector2 s_above = new(0.5f, 1), s_leftOf = new(0, 0.5f), s_rightOf = new(1, 0.5f);

    /// <summary>
    /// The button that glows and has CleanMainTuto on its click, or null. Point sets it and
    /// CleanMainTuto clears it, so that both are undone on the same button.
    /// </summary>
    private Button? m_hinted;
    /// <summary>
    /// Stays true for the rest of this state: an empty collection would otherwise be asked for
    /// again with each empty answer.
    /// </summary>
    private bool m_hasAskedForCards;

    /// <summary>The last of all: what newcomers are pointed to, one thing at a time.</summary>
    private bool ShowTutorialHints()
    {
        var (player, ui) = (ZepMain.PlayerProfile!, m_ui!);
        ui.WheelButton.SceneObject.Active = player.WheelTokens > 0 || IsDone(TutorialBlock.EllundicWheel);
        // Profile events bring us here repeatedly, so the old hint must go first. Then order
        // decides: with the training fight done, no boosters and 250 Zubels, the booster case is
        // passed over and the shop is pointed to, as 250 is at least 200.
        CleanMainTuto();
        if (!IsDone(TutorialBlock.TrainingFight))
            Point(ui.PlayButton);
        else if (!IsDone(TutorialBlock.FirstBooster) && player.TotalBoosters > 0)
            Point(ui.BoosterButton, i18nTextKey.TUTO_STATE_OPEN_YOUR_FIRST_BOOSTER, s_above);
        else if (!IsDone(TutorialBlock.ShopWithZubel) && player.Zubels >= FIRST_PURCHASE)
            PointBelowModes(ui.ShopButton, i18nTextKey.TUTO_STATE_GOTO_SHOP);
        else if (IsDone(TutorialBlock.CollectionOfferings) && !IsDone(TutorialBlock.Recycling))
            PointToRecycling(ui);
        else if (!IsDone(TutorialBlock.ValidateGuest) && player.IsGuestOrExternal)
            AskToKeepAccount();
        else if (!IsDone(TutorialBlock.UnlockDungeon) && player.PlayerRank?.Level >= TutoHelper.UNLOCK_DUNGEON_LEVEL)
            Unlock(ui.DungeonButton, i18nTextKey.TUTO_STATE_UNLOCK_DUNGEON, TutorialBlock.UnlockDungeon);
        else if (!IsDone(TutorialBlock.UnlockDraft) && player.PlayerRank?.Level >= TutoHelper.UNLOCK_DRAFT_LEVEL)
            Unlock(ui.DraftButton, i18nTextKey.TUTO_STATE_UNLOCK_DRAFT, TutorialBlock.UnlockDraft);
        else if (!IsDone(TutorialBlock.EllundicWheel) && player.WheelTokens > 0)
            Point(ui.WheelButton);
        else if (!IsDone(TutorialBlock.DailyQuests) && player.TutoStep >= TutorialStep.TutoDone && MainMenuUI.FirstSteps.Count == 0
            && MainMenuUI.GetDisplayableQuests(seen: true).Count > 0)
            Say(ui.QuestSummary, i18nTextKey.TUTO_STATE_DAILIES_2, s_leftOf, block: TutorialBlock.DailyQuests);
        // A hint is no overlay that has to end before the next one, so the caller is told that
        // nothing was shown.
        return false;
    }

    /// <summary>Once: whoever wants to do it later finds it in the small menu.</summary>
    private void AskToKeepAccount() => WhenCalm(() =>
    {
        // Asked only now, after the wait, because something else may have used up this return's
        // one piece of news in the meantime.
        if (m_hasAsked)
            return;
        m_hasAsked = true;
        UICreator.Instance.TopUI!.GameMenu.OpenGuestWindow();
        TutoHelper.UnlockTutoBlock(TutorialBlock.ValidateGuest);
    });

    private static bool IsDone(TutorialBlock block) => ZepMain.PlayerProfile!.IsTutorialBlockDone(block);

    /// <summary>
    /// Points to the collection only when recycling would pay for a common card. It needs the card
    /// list, which may not have been loaded yet.
    /// </summary>
    private void PointToRecycling(MainMenuUI ui)
    {
        var player = ZepMain.PlayerProfile!;
        if (player.Cards.Count == 0)
        {
            // The answer brings the player here again, and may be that there are none.
            if (!m_hasAskedForCards)
                ZepMain.PlayerProfileSynchroFrame?.ListCardsCmd();
            m_hasAskedForCards = true;
            return;
        }
        int value = RecycleHelper.TotalRecycleValue();
        // Needs something to recycle, even if the fragments alone would do. With 30 fragments, 20
        // to be had from cards and a price of 50, the hint appears; with 19 it does not.
        if (value > 0 && player.Fragments + value >= ZepMain.DeckConfiguration!.GetBuyingPrice(CardRarity.Common, foil: false))
            PointBelowModes(ui.CollectionButton, i18nTextKey.TUTO_STATE_RECYCLE_HIGHLIGHT);
    }

    /// <summary>With a cup the modes reach down to where the words would lie; then the glow is enough.</summary>
    private void PointBelowModes(Button button, i18nTextKey text) => Point(button, ZepMain.PlayerProfile!.TournamentManager.First == null ? text : null, s_above);

    /// <summary>
    /// Expects that CleanMainTuto has run, since it overwrites m_hinted. The glow comes at once,
    /// the words only when the menu is calm; without text there is just the glow.
    /// </summary>
    private void Point(Button button, i18nTextKey? text = null, Vector2 position = default)
    {
        m_hinted = button;
        button.Highlightable(highlight: true);
        button.Click += CleanMainTuto;
        if (text is { } words)
            Say(button, words, position);
    }

    /// <summary>Beside the button: above it lies another one that may have opened at the same time.</summary>
    private void Unlock(Button button, i18nTextKey text, TutorialBlock block)
    {
        // The button opens at once, but the block counts as done only when the tooltip closes, so
        // a hint that was never shown comes again.
        button.Interactable = true;
        Say(button, text, s_rightOf, withBlocker: true, block);
    }

    /// <summary>
    /// When a block is given, closing the tooltip marks it as done; without one the hint can return
    /// for as long as its condition holds.
    /// </summary>
    private void Say(Component target, i18nTextKey text, Vector2 position, bool withBlocker = false, TutorialBlock? block = null) => WhenCalm(() =>
        TutoTooltipUI.Display(text.ToString(), (RectTransform)target.Transform, position, withBlocker: withBlocker,
            free: [m_ui!.DungeonButton, m_ui.DraftButton, m_ui.WheelButton], onClose: () =>
        {
            if (block is { } seen)
                TutoHelper.UnlockTutoBlock(seen);
        }));

    /// <summary>Not before the menu stands, nor over what has come meanwhile.</summary>
    private void WhenCalm(Action act)
    {
        // One hint waits at a time: a newer one replaces it, or both would speak once the menu has
        // opened.
        m_hint.Stop();
        m_hint = Run(Wait());

        IEnumerator Wait()
        {
            while (!m_ui!.HasFinishedOpening)
                yield return null;
            // The act is dropped, not put off. The end of the overlay calls LaunchNextOverlay,
            // which can reach the hints again.
            if (!IsDisplayingOverlay)
                act();
        }
    }

    private Routine m_hint;

    /// <summary>
    /// Runs on a click, before each new hint, when an overlay needs room and when the menu is left,
    /// so it has to work with nothing on show. The waiting routine is stopped first, or its tooltip
    /// could still appear after the cleaning.
    /// </summary>
    private void CleanMainTuto()
    {
        m_hint.Stop();
        TutoTooltipUI.CloseCurrent(TutoTooltipUI.Priority.NORMAL, unloadImmediate: false);
        if (m_hinted == null)
            return;
        m_hinted.Highlightable(highlight: false);
        // Without this, pointing to the same button again would attach the handler twice.
        m_hinted.Click -= CleanMainTuto;
        m_hinted = null;
    }
}
