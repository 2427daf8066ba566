/*
 * Picks a lesson when the collection page opens and runs it in routines that wait for the window,
 * point at a card or button and unlock the matching tutorial block. The infinite card goes first;
 * otherwise the recycling hint may run, and crafting follows through window events: recycling sets
 * a flag, and closing the recycle window then starts the search for a craftable card. EndTutorial
 * undoes the subscriptions and closes the tooltip when the window closes or the state ends.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Tutorials;

namespace Corvane.ZEP.Collections;

// What newcomers are shown here: their first card that grows, what to do with spare copies, and what for.
public sealed partial class CardCollectionState
{
    private const float BESIDE = 250;

    private static readonly TutoTooltipUI.DisplayParams s_behindAll = new(SortingOrder: 1);

    /// <summary>
    /// Tells a window closed after recycling from one that was merely looked into; only the first
    /// leads to the crafting lesson.
    /// </summary>
    private bool m_recycled;
    private Routine m_crafting;

    private static bool IsDone(TutorialBlock block) => ZepMain.PlayerProfile!.IsTutorialBlockDone(block);

    private void ShowTutorial(CardCollectionWindowUI ui)
    {
        if (!IsDone(TutorialBlock.CollectionOfferings) && IsDone(TutorialBlock.FirstInfinite))
        {
            Run(ShowInfiniteCard(ui));
            return;
        }
        if (IsDone(TutorialBlock.Recycling) && IsDone(TutorialBlock.Crafting))
            return;
        int value = RecycleHelper.TotalRecycleValue();
        if (value <= 0)
            return;
        // A plain common card sets the bar. With 10 fragments, spare cards worth 30 and a price of
        // 40, 10 + 30 reaches the price, so the crafting lesson is prepared.
        int price = ZepMain.DeckConfiguration!.GetBuyingPrice(CardRarity.Common, foil: false);
        if (!IsDone(TutorialBlock.Crafting) && ZepMain.PlayerProfile!.Fragments + value >= price)
        {
            ui.OnAutoRecycle += RememberRecycling;
            ui.OnRecycleWindowClose += ShowCrafting;
        }
        if (!IsDone(TutorialBlock.Recycling))
            Run(ShowRecycling(ui));
    }

    private void EndTutorial()
    {
        // May run several times or without a lesson, since removing a handler that isn't there
        // does nothing.
        if (m_cardUI != null)
        {
            m_cardUI.OnAutoRecycle -= RememberRecycling;
            m_cardUI.OnRecycleWindowClose -= ShowCrafting;
            m_cardUI.OnRecycleWindowOpen -= EndRecyclingHint;
        }
        TutoTooltipUI.CloseCurrent(TutoTooltipUI.Priority.NORMAL, unloadImmediate: false);
    }

    private IEnumerator ShowInfiniteCard(CardCollectionWindowUI ui)
    {
        while (!ui.HasFinishedOpening)
            yield return null;
        TutoHelper.UnlockTutoBlock(TutorialBlock.CollectionOfferings);
        var card = ZepMain.PlayerProfile!.OwnedTradingCards.Find(static c => c.CardData!.Rarity == CardRarity.Infinite);
        if (card == null)
            yield break;
        yield return PointAt(ui, card, place => TutoTooltipUI.Display(nameof(i18nTextKey.TUTO_STATE_COLLECTION_INFINITE), place, new(0, 0.5f),
            new(place.Position.X > 0 ? BESIDE : -BESIDE, 0), withBlocker: true, () => ui.UnhighlightCard(card), s_behindAll));
    }

    private static bool IsPlayable(TradingCardAsset card) => card.CardData!.GodType == God.None || ZepMain.PlayerProfile!.IsGodUnlocked(card.CardData.GodType);

    /// <summary>Nothing is told of a card that a filter hides.</summary>
    private static IEnumerator PointAt(CardCollectionWindowUI ui, TradingCardAsset card, Action<RectTransform> tell)
    {
        ui.GotoCard(card);
        // The place is asked for a frame after the jump to the card; without one, nothing is
        // highlighted and the callback isn't called.
        yield return null;
        var place = ui.GetCardTransform(card);
        if (place == null)
            yield break;
        ui.HighlightCard(card);
        tell(place);
    }

    private IEnumerator ShowRecycling(CardCollectionWindowUI ui)
    {
        while (!ui.HasFinishedOpening)
            yield return null;
        ui.RecycleButton.Highlightable(highlight: true);
        ui.OnRecycleWindowOpen += EndRecyclingHint;
        TutoTooltipUI.Display(nameof(i18nTextKey.TUTO_STATE_RECYCLE), (RectTransform)ui.RecycleButton.Transform, new(0, 0.5f));
        TutoHelper.UnlockTutoBlock(TutorialBlock.Recycling);
    }

    private void EndRecyclingHint()
    {
        m_cardUI!.RecycleButton.Highlightable(highlight: false);
        // Removes itself, so the hint ends with the first opening of the window and later ones
        // leave other tooltips alone.
        m_cardUI.OnRecycleWindowOpen -= EndRecyclingHint;
        TutoTooltipUI.CloseCurrent(TutoTooltipUI.Priority.NORMAL, unloadImmediate: false);
    }

    private void RememberRecycling() => m_recycled = true;

    private void ShowCrafting()
    {
        if (m_recycled && !IsDone(TutorialBlock.Crafting) && !m_crafting.Running)
            m_crafting = Run(ShowCraftable(m_cardUI!));
    }

    /// <summary>A card that the player misses, can pay and can play with one of his gods. Without one there is nothing to tell yet.</summary>
    private IEnumerator ShowCraftable(CardCollectionWindowUI ui)
    {
        // The window starts with the player's own cards, while the card sought here has a count of
        // 0.
        ui.ShowAllCards();
        TradingCardAsset? card = null;
        // The shards come with the server's answer.
        for (double end = Clock.Now + Patience.ANSWER; card == null && Clock.Now < end;)
        {
            yield return null;
            // Asked again in each frame with the current profile, until a card can be paid or
            // Patience.ANSWER runs out; the first match in display order wins.
            var rules = new CollectionRules(ZepMain.DeckConfiguration!.Cards!, ZepMain.PlayerProfile!);
            card = ui.FilteredCards.FirstOrDefault(c => ui.CardsCount.GetValueOrDefault(c.Id) == 0 && !c.Data!.IsFoil && IsPlayable(c) && rules.CanBeCrafted(c.Data) == CraftAvailability.Ok);
        }
        if (card == null)
            yield break;
        yield return PointAt(ui, card, place =>
        {
            TutoTooltipUI.Display(nameof(i18nTextKey.TUTO_STATE_CRAFT), place, new(place.Position.X > 0 ? 0 : 1, 0.5f), default, withBlocker: true, () =>
            {
                ui.UnhighlightCard(card);
                EndTutorial();
            }, s_behindAll);
            // Unlocked only once the card has a place on the page; otherwise the lesson can come
            // again.
            TutoHelper.UnlockTutoBlock(TutorialBlock.Crafting);
        });
    }
}
