/*
 * Presents a newly won god in two steps: his deck slot with some of his cards, then a row of slots
 * for the gods. SetInfo fills both and remembers the slot of the new god. Opening the panel starts
 * ShowAll, which waits, reveals the row and moves the effect onto the remembered slot. SetInfo has
 * to run before that wait ends, since it creates the slots and sets the delay.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Decks;

namespace Corvane.ZEP.Rewarding;

/// <summary>The first god: he stands there alone, then among all who can still be won.</summary>
public sealed partial class GodUnlockRewardUI2 : AbstractRewardUI
{
    [Authored] private UnlockableDeckSlot m_unlockedDeck, m_unlockableDeckTemplate;
    [Authored] private Transform m_decksParent, m_fxDestinationContainer;

    /// <summary>The row of all gods.</summary>
    [Authored] private SceneObject m_unlockedDecksGO;
    [Authored] private float m_waitDuration = 2;

    /// <summary>Some of the god's own cards, and the name of his deck.</summary>
    [Authored] private List<RectTransform> m_cardContainers = [];
    [Authored] private Text? m_deckName;

    /// <summary>
    /// The new god's slot in the row; stays null for a god who is left out of it, and the effect
    /// then keeps its authored place.
    /// </summary>
    private Transform? m_fxDestinationTransform;

    public void SetInfo(God god, bool shortText = false, float waitDuration = 2)
    {
        // The argument replaces the authored duration, even when the caller leaves it at its
        // default.
        m_waitDuration = waitDuration;
        m_unlockedDeck.SetInfo(god, unlocked: true);
        if (ZepMain.DeckConfiguration!.GetDeckPreset(god) is { } deck)
            ShowDeck(deck);
        foreach (var other in Enum.GetValues<God>().Where(g => g is not (God.None or God.Gorrim)))
        {
            var slot = m_unlockableDeckTemplate.Copy(m_decksParent);
            slot.SceneObject.Active = true;
            // The new god is shown as unlocked whatever the profile says; without a profile the
            // others appear locked.
            slot.SetInfo(other, other == god || ZepMain.PlayerProfile?.IsGodUnlocked(other) == true);
            if (other == god)
                m_fxDestinationTransform = slot.Transform;
        }
    }

    [Callable]
    public void DisplayUnlockedDecks() => Run(ShowAll());

    protected override void WhenCreated() => m_unlockedDecksGO.Active = false;

    protected override void WhenOpened() => DisplayUnlockedDecks();

    private void ShowDeck(Deck deck)
    {
        if (m_deckName != null)
            m_deckName.Value = GameSingleton.GetText("DECK_OF_YOURS", deck.Name ?? "");
        // Neutral cards, those of other gods and repeated copies are passed over. Zip ends with
        // the shorter list, so surplus cards or places are ignored.
        var own = deck.CardGuids.Distinct().Where(c => GameSingleton.Instance.GetTradingCard(c) is var card && card != null && card.CardData!.GodType == deck.God);
        foreach (var (card, place) in own.Zip(m_cardContainers))
            RewardCards.Lay(card, place);
    }

    private IEnumerator ShowAll()
    {
        yield return Waitable.Seconds(m_waitDuration);
        m_unlockedDecksGO.Active = true;
        yield return null; // the row has its places then
        // Read only after the frame has passed, since a slot in a hidden row may not have been
        // laid out yet.
        if (m_fxDestinationTransform != null)
            m_fxDestinationContainer.Position = m_fxDestinationTransform.Position;
        m_fxDestinationContainer.SceneObject.Active = true;
    }
}
