/*
 * Shows an evolutive card in two windows, both filled through the base's Fill. The first presents
 * the levels; a chosen card closes it, and the choice is told only when the closing is complete.
 * The second computes what a rollback takes and gives, lets the bar drain in a loop, asks through
 * a RecycleConfirmationUI and, after a yes, plays an effect and raises OnRollback, so that the
 * rollback itself is left to the listeners. Both remember what SetInfo was given, because a change
 * of language runs it again while the window is open.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.EvolutiveCards;

namespace Corvane.ZEP.Collections;

/// <summary>All levels of an evolutive card, and how far the player's has come.</summary>
public sealed partial class EvolutiveDetailsCardView : AbstractEvolutiveDetailsCardView
{
    [Authored] private Text m_description;

    /// <summary>
    /// Set by ChooseCard and taken when the closing is complete. Null means that no card follows.
    /// </summary>
    private TradingCardId? m_nextCardId;
    private EvolutiveCardAsset? m_card;

    /// <summary>One of its cards was chosen, and the window is closed.</summary>
    public event Action<TradingCardId>? OnCardClick;

    /// <summary>True when another view takes its place.</summary>
    public event Action<bool>? OnCloseUI;

    public void SetInfo(EvolutiveCardAsset card)
    {
        m_card = card;
        Fill(card, isFoil: false);
        string name = i18n.DisplayedName(card.Id);
        Title.Value = GameSingleton.GetText(i18nTextKey.UI_EVOLUTIVE_CARD_DETAILS_TITLE, name);
        m_description.Value = GameSingleton.GetText(i18nTextKey.UI_EVOLUTIVE_CARD_DETAILS_DESCRIPTION, name, name, name);
    }

    public override void Cancel() => CloseUI(false);

    protected override void WhenCreated()
    {
        base.WhenCreated();
        GameSingleton.FollowLanguage(this, () =>
        {
            // SetInfo stores finished texts, so another language needs it to run again. The null
            // test covers a window that was never filled.
            if (IsOpen && m_card != null)
                SetInfo(m_card);
        });
        OnCloseComplete += () =>
        {
            // Cleared before the event is raised, so that a later plain close can't tell the same
            // choice again.
            var next = m_nextCardId;
            m_nextCardId = null;
            if (next is { } card)
                OnCardClick?.Invoke(card);
        };
    }

    private protected override void ChooseCard(TradingCardId card)
    {
        if (!IsOpen)
            return;
        // Must be set before the window closes, since the handler of OnCloseComplete reads it.
        m_nextCardId = card;
        CloseUI(true);
    }

    /// <summary>
    /// The offering's name takes the place of the description until SetInfo writes that again. The
    /// window stays open.
    /// </summary>
    private protected override void ChooseOffering(OfferingId offering) => m_description.Value = i18n.DisplayedName(offering);

    private void CloseUI(bool andOpen)
    {
        if (!IsOpen)
            return;
        Close();
        OnCloseUI?.Invoke(andOpen);
    }
}

/// <summary>What the player gets and loses when an evolutive card becomes shards again. Its bar drains while he thinks about it.</summary>
public sealed partial class EvolutiveCardRollbackDetailsView : AbstractEvolutiveDetailsCardView
{
    private const float DRAIN_SECONDS = 3.5f, LEAST_DRAIN_SECONDS = 2, DRAIN_DELAY = 0.5f, EFFECT_SECONDS = 1.2f;

    // Below nothing, so that the first level is lost, too.
    private const int DRAINED = -100;

    // Of a card's versions, in their order.
    private static readonly string[] s_stars = [" *", ", **", ", ***"];

    [Authored] private SceneObject m_lostLevels, m_zubelGainContainer, m_ellundicCardsLossContainer, m_offeringsLossContainer, m_treasureLossContainer;
    [Authored] private Text m_zubelGain, m_fragmentGain, m_price, m_cardLoss, m_ellundicCardsLoss, m_treasureLossText;
    [Authored] private Button m_closeButton2;
    [Authored] private Button m_okButton;
    [Authored] private RectTransform m_fxContainer;
    [Authored] private SceneObject m_fxRecycle;

    /// <summary>
    /// Kept after the rollback so that the next SetInfo can destroy it.
    /// </summary>
    private SceneObject? m_currentFx;
    /// <summary>
    /// The printing that is handed to the question and to OnRollback. While it is null, a click on
    /// the OK button does nothing.
    /// </summary>
    private TradingCardAsset? m_tradingCardAsset;
    private RecycleConfirmationUI? m_recycleConfirmUI;
    private EvolutiveCardAsset? m_card;

    /// <summary>The player has said yes: the card that goes.</summary>
    public event Action<TradingCard>? OnRollback;

    public event Action? OnCloseUI;

    [Authored] public event Action? OnDecraftingSound;

    /// <param name="card">The evolutive card.</param>
    /// <param name="recycleConfirmUI">Asks once more.</param>
    /// <param name="isFoil">The printing that goes.</param>
    public void SetInfo(EvolutiveCardAsset card, RecycleConfirmationUI recycleConfirmUI, bool isFoil)
    {
        var player = ZepMain.PlayerProfile!;
        var state = player.GetEvolutiveCard(card.Id);
        // A card without a state counts as level 0, which hides the lost levels.
        int level = state?.Level ?? 0;
        m_lostLevels.Active = level > 0;
        Fill(card, isFoil, level);
        m_currentFx.Destroy();
        (m_card, m_recycleConfirmUI) = (card, recycleConfirmUI);
        // Rollback turns the button off and leaves it so; the next card needs it again.
        m_okButton.Interactable = true;
        // The card of the first level stands for the whole evolutive card; of its printings, the
        // one with the same foil is taken.
        m_tradingCardAsset = GameSingleton.Instance.GetTradingCards(card.Data!.Levels[0].RelatedCardId)?.FirstOrDefault(c => c.Data!.IsFoil == isFoil);
        var cards = ZepMain.DeckConfiguration!.Cards!;
        var result = EvolutiveCardHelper.ComputeEvolutiveCardRollBack(cards, player, card.Id, state, isFoil, Describe);
        string name = i18n.DisplayedName(card.Id);
        Title.Value = GameSingleton.GetText(i18nTextKey.UI_ROLLBACK_TITLE, name);
        m_fragmentGain.Value = GameSingleton.GetText(i18nTextKey.UI_ROLLBACK_FRAGMENT_GAIN, result.FragmentGain);
        m_price.Value = GameSingleton.GetText("COLLECTION_ROLL_BACK_PRICE", ZepMain.DeckConfiguration.GetBuyingPrice(CardRarity.Infinite, isFoil));
        m_zubelGain.Value = GameSingleton.GetText(i18nTextKey.UI_ROLLBACK_ZUBEL_GAIN, result.ZubelGain);
        m_zubelGainContainer.Active = result.ZubelGain > 0;
        // The stars carry their own commas: a loss of 2 gives the name and " *, **". A loss of 0
        // still shows one star, and more than 3 show three, as the array ends there.
        m_cardLoss.Value = GameSingleton.GetText(i18nTextKey.UI_ROLLBACK_INFINITE_CARD_LOSS, result.InfiniteCardLoss,
            name + string.Concat(s_stars.Take(Math.Max(1, result.InfiniteCardLoss))));
        ShowLoss(m_ellundicCardsLossContainer, m_ellundicCardsLoss, i18nTextKey.UI_ROLLBACK_ELLUNDIC_CARD_LOSS, [.. result.EllundicCardsLoss.Select(i18n.DisplayedName)]);
        ShowLoss(m_treasureLossContainer, m_treasureLossText, i18nTextKey.UI_ROLLBACK_TREASURE_LOSS, result.OfferingDescriptions);
        m_offeringsLossContainer.Active = result.HasOfferings;
        Drain(state?.Xp ?? 0);
        OnDecraftingSound?.Invoke();

        // A treasure is known by its name in the album.
        string Describe(AbstractRewardItemData reward) => i18n.DisplayedName(
            card.Data.GetUnlockedOfferingIds(state?.Level ?? 0).First(o => cards.GetOffering(o)?.Details is TreasureOfferingDetailsData t && t.Reward == reward));
    }

    public override void Close()
    {
        Tween.CancelAll(SceneObject);
        // Read before the base closes the window, so that closing one that isn't open tells
        // nobody.
        bool wasOpen = IsOpen;
        base.Close();
        if (wasOpen)
            OnCloseUI?.Invoke();
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        GameSingleton.FollowLanguage(this, () =>
        {
            if (IsOpen && m_card != null)
                SetInfo(m_card, m_recycleConfirmUI!, m_tradingCardAsset!.Data!.IsFoil);
        });
        m_closeButton2.Click += Cancel;
        m_okButton.Click += () =>
        {
            // GameSingleton runs the routine, not this window, so that a rollback once confirmed
            // goes on when the window closes.
            if (m_tradingCardAsset != null && m_recycleConfirmUI != null)
                m_recycleConfirmUI.Open(m_tradingCardAsset, GameSingleton.GetText("COLLECTION_ROLL_BACK_TEXT"), () => GameSingleton.Instance.Run(Rollback(m_tradingCardAsset.Data!)));
        };
    }

    /// <summary>
    /// An empty list hides the whole line.
    /// </summary>
    private static void ShowLoss(SceneObject line, Text text, i18nTextKey key, List<string> lost)
    {
        line.Active = lost.Count > 0;
        text.Value = GameSingleton.GetText(key, lost.Count, string.Join(", ", lost));
    }

    private void Drain(int xp)
    {
        // The time grows with the experience but has a floor: the XP of the highest level takes
        // 3.5 seconds, while half of it would take 1.75 and is raised to 2.
        float seconds = Math.Max(LEAST_DRAIN_SECONDS, xp / (float)EvolutiveCardsHelper.XP_AT_MAX_LEVEL * DRAIN_SECONDS);
        // SetInfo can come again while the old loop runs, and two loops would both set the bar.
        Tween.CancelAll(SceneObject);
        // Repeats without end, until Close or the next Drain cancels it.
        Tween.Value(SceneObject, xp, DRAINED, seconds, x => SetXp((int)x), new() { Delay = DRAIN_DELAY, Ease = Ease.InOutCubic, Loops = -1 });
    }

    private IEnumerator Rollback(TradingCard card)
    {
        // Keeps the player from asking for a second rollback while the effect plays.
        m_okButton.Interactable = false;
        m_currentFx = m_fxRecycle.Copy(m_fxContainer);
        m_currentFx.Active = true;
        yield return Waitable.Seconds(EFFECT_SECONDS);
        // The player has said yes, also if he has left meanwhile.
        OnRollback?.Invoke(card);
        // The window can be gone after the wait, since the routine doesn't depend on it.
        if (this != null)
            Close();
    }
}
