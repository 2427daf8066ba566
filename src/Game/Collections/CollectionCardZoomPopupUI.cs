/*
 * Shows one trading card enlarged, works out which actions its availability allows, and raises
 * events for the ones the player picks. SetInfo starts a card: it clears the last one, fills the
 * card places from a pool, and draws preview, copies and buttons. Refresh then derives the whole
 * button area anew from the rules and the profile, and the Update methods call it when counts,
 * fragments or other amounts change. Crafting and recycling start a wait in m_waiting, which keeps
 * the buttons off until an update ends it or patience runs out. Actions that lead to another view
 * close this one first and run once the closing is complete.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.EvolutiveCards;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Animations;

namespace Corvane.ZEP.Collections;

/// <summary>A card at full size, with what can be done with it: made, recycled, taught. It asks the server for nothing itself.</summary>
public sealed partial class CollectionCardZoomPopupUI : CollectionPopup
{
    private const string POOL = "CollectionCardZoomPool_cardView", ROLL_BACK = "COLLECTION_ROLL_BACK", REFUSED = "COLLECTION_REFUSED", ONE_MORE = "COLLECTION_CRAFT_TEXT";

    private const float REFUSED_SECONDS = 3;

    private const float TOOLTIP_SECONDS = 0.2f, TOOLTIP_STEP = 0.05f, TOOLTIP_CLOSE_SECONDS = 0.1f;

    /// <summary>As many names are read.</summary>
    private const int MOST_GODS = 4;

    /// <summary>
    /// One view for each card place, in the same order; index 0 is the front copy, to which the
    /// tooltips are attached. The views belong to the pool, and the list only refers to them.
    /// </summary>
    private readonly List<CardView> m_cardViews = [];

    [Authored] private RectTransform m_cardFXDummy;
    [Authored] private List<RectTransform> m_cardDummies = [];
    [Authored] private SceneObject m_descriptionBox, m_pvBox, m_paBox, m_pmBox, m_atkBox;
    [Authored] private Text m_costRecyclableText, m_costCraftText, m_costRollbackText, m_cardCountText;

    // What the card is like in a fight.
    [Authored] private SceneObject m_basicPreviewContainer, m_creaturePreviewObject, m_spellPreviewObject;
    [Authored] private VectorClipAssetBundleResourceLoader m_creaturePreview;
    [Authored] private Image m_spellImage;
    [Authored] private Image m_spellFx;

    [Authored] private SceneObject m_leftButtonContainer, m_rollBackButtonContainer, m_rightButtonContainer, m_separator;
    [Authored] private Button m_rollBackButton, m_recyclableButton, m_craftButton, m_xpGainButton, m_showSourceButton, m_evolutiveCardDetailsButton;
    [Authored] private Text m_rollbackButtonText, m_recycleButtonText;
    [Authored] private SceneObject m_rollbackCompensationDescriptionContainer, m_recycleCompensationDescriptionContainer;
    [Authored] private Text m_rollbackCompensationDescriptionText, m_recycleCompensationDescriptionText;
    [Authored] private SceneObject m_recycleInfoDummy, m_craftInfoDummy;
    [Authored] private Text m_infoRecycleText, m_infoCraftText;

    /// <summary>What the buttons do, or why they can't.</summary>
    [Authored] private Text m_recycleText, m_craftText;
    [Authored] private Colour m_errorColor;
    [Authored] private SceneObject m_recycleButtonDummy, m_craftButtonDummy, m_xpGainButtonDummy, m_showSourceButtonDummy;
    [Authored] private Text m_xpGainText, m_xpCostText;

    [Authored] private SceneObject m_evolutiveCardContainer, m_maxedCardFx;
    [Authored] private Text m_evolutiveCardLevel, m_evolutiveCardProgressText, m_xpMaxLevelText;
    [Authored] private Image m_evolutiveCardProgressBar, m_maxedEvolutiveCardProgressBar;
    [Authored] private VectorClipAssetBundleResourceLoader m_evolutivePreview;
    [Authored] private SceneObject m_evolutiveCardSubCardInfoContainer, m_offeringCardContainer;
    [Authored] private Text m_evolutiveCardSubCardInfoText, m_sourceText, m_offeringSourceInfoText;

    /// <summary>With whose first deck the card comes, and where the album brings it instead.</summary>
    [Authored] private Image m_deckGod, m_albumSign;

    /// <summary>Of the card that brings this one.</summary>
    [Authored] private List<Image> m_sources = [];
    [Authored] private SceneObject m_fxCraft, m_fxRecycle, m_fxBuyXp;

    private CardCapacitiesTooltipUI? m_cardCapabilities;
    private CardViewPool? m_cardViewPool;
    private TradingCardAsset? m_tradingCard;
    private RecycleConfirmationUI? m_recycleConfirmUI;
    private SceneObject? m_currentFx, m_figure;
    /// <summary>
    /// m_cardCount is for the card shown, m_ownedCount for the whole collection. UpdateCardCount
    /// needs both to tell a refusal from an answer about another card.
    /// </summary>
    private int m_cardCount, m_ownedCount;
    /// <summary>
    /// Runs from WaitForAnswer until an answer, a refusal, another card or the end of patience
    /// stops it. IsWaitingForServerResponse reads nothing else.
    /// </summary>
    private Routine m_waiting;
    /// <summary>
    /// All but m_enableRecycling are kept for later clicks: Refresh sets m_doNotUseBonuses for
    /// Recycle, and the two level flags meet in UpdateXpButton.
    /// </summary>
    private bool m_enableRecycling, m_doNotUseBonuses, m_canLevelUpCard, m_lockLevelUpCard;

    public event Action<TradingCard>? OnCraftClick;

    /// <summary>With the flag that the command has.</summary>
    public event Action<TradingCard, bool>? OnRecycleClick;

    public event Action<TradingCardId>? OnCardClick;
    public event Action<EvolutiveCardId>? OnEvolutiveCardClick;

    /// <summary>With the printing that would go.</summary>
    public event Action<EvolutiveCardId, bool>? OnEvolutiveCardRollbackClick;

    public event Action<EvolutiveCardId>? OnEvolutiveCardBuyXpClick;

    /// <summary>No answer has come: only the whole collection can tell now.</summary>
    public event Action? OnAnswerMissing;

    /// <summary>True when another view takes its place.</summary>
    public event Action<bool>? OnCloseUI;

    public Button CraftButton => m_craftButton;

    /// <summary>While the rewards of a level are shown the next one can't be bought.</summary>
    public bool LockLevelUpCard
    {
        set
        {
            m_lockLevelUpCard = value;
            UpdateXpButton();
        }
    }

    private bool IsWaitingForServerResponse => m_waiting.Running;

    private static CardCatalogue Rules => ZepMain.DeckConfiguration!.Cards!;

    private static PlayerProfile Player => ZepMain.PlayerProfile!;

    /// <summary>
    /// Built anew for each use on the current catalogue and profile, so a Refresh after an update
    /// judges by the amounts of that moment.
    /// </summary>
    private static CollectionRules Availability => new(Rules, Player);

    /// <param name="card">The card to show.</param>
    /// <param name="count">How many copies the player owns.</param>
    /// <param name="enableRecycling">False while a deck is built.</param>
    /// <param name="recycleConfirmUI">Asks before a copy goes.</param>
    public void SetInfo(TradingCardAsset card, int count, bool enableRecycling, RecycleConfirmationUI? recycleConfirmUI)
    {
        // Comes before the fields change: it gives the old card's views back to the pool and ends
        // a wait that concerned the old card.
        Clean();
        (m_tradingCard, m_cardCount, m_enableRecycling, m_recycleConfirmUI) = (card, count, enableRecycling, recycleConfirmUI);
        // The pool is made for the first card and kept for the following ones, until
        // WhenDestroyed.
        m_cardViewPool ??= new(POOL);
        foreach (var place in m_cardDummies)
        {
            var view = m_cardViewPool.GetFreeItem(card.CardType, out _);
            view.Transform.SetParent(place, default, System.Numerics.Vector3.One);
            view.EnableCollider(false);
            view.RttGenerateImmediate = true;
            view.SceneObject.Active = true;
            view.SetCardInstance(new CardInstance(0, card));
            m_cardViews.Add(view);
        }
        // The price to craft depends on rarity and foil alone, so once per card is enough. What
        // recycling brings also depends on bonuses and is written in Refresh.
        m_costCraftText.Value = Amount("-", PriceOf(buying: true));
        m_recycleCompensationDescriptionText.Value = m_rollbackCompensationDescriptionText.Value
            = GameSingleton.GetText(i18nTextKey.COMPENSATION_REMAINING_TIME, i18n.RemainingTime(Player.VersionManager.RemainingTime, shortText: false));
        // From here on the methods read m_tradingCard and m_cardViews, so both must be filled by
        // now.
        ShowPreview(card);
        DrawCopies();
        Refresh();
    }

    public void UpdateCardCount(IReadOnlyDictionary<TradingCardId, int> counts)
    {
        // The total is what tells whether anything has changed at all. It is stored even when no
        // card is shown, so that the next comparison starts from the latest one.
        int owned = counts.Values.Sum();
        bool isNews = owned != m_ownedCount;
        m_ownedCount = owned;
        if (m_tradingCard == null)
            return;
        // A card missing from the counts is owned zero times. Say 3 copies of 40 cards are known
        // during a craft: 4 of 41 ends the wait, 3 of 40 is a refusal, and 3 of 41 leaves the wait
        // running.
        int count = counts.GetValueOrDefault(m_tradingCard.Id);
        if (count != m_cardCount)
            m_waiting.Stop();
        else if (!isNews) // else it is the late answer for another card
            GiveUpWaiting(REFUSED); // who is told what he knows was refused
        m_cardCount = count;
        DrawCopies();
        Refresh();
    }

    /// <summary>Each answer of the server brings another amount.</summary>
    public void UpdateFragments()
    {
        // New fragments count as the answer, so the wait ends without a message, and Refresh gives
        // the buttons back.
        m_waiting.Stop();
        Refresh();
    }

    public void UpdateZubels() => Refresh();

    public void UpdateVersions() => Refresh();

    public void OnXpModifications() => Refresh();

    public override void Cancel() => CloseUI(false);

    /// <param name="andOpenEvolutiveCards">Another view takes its place.</param>
    public void CloseUI(bool andOpenEvolutiveCards)
    {
        // A second call while the window is closing or closed must not raise OnCloseUI again.
        if (!IsOpen)
            return;
        // The figure is no part of the canvas, and doesn't fade with it.
        m_figure.Destroy();
        Close();
        OnCloseUI?.Invoke(andOpenEvolutiveCards);
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_craftButton.Click += Craft;
        m_recyclableButton.Click += Recycle;
        m_xpGainButton.Click += BuyXp;
        // The lambda runs after the window has closed and still reads m_tradingCard, which is why
        // Clean must leave that field set.
        m_rollBackButton.Click += () => CloseThen(id => OnEvolutiveCardRollbackClick?.Invoke(id, m_tradingCard!.Data!.IsFoil));
        m_evolutiveCardDetailsButton.Click += () => CloseThen(id => OnEvolutiveCardClick?.Invoke(id));
        m_showSourceButton.Click += () => CloseThen(ShowSource);
        // Subscribed here, and so ahead of the handlers that CloseThen adds: the old card is
        // cleaned away before the next view opens.
        OnCloseComplete += Clean;
        // What it asks about is out of sight.
        OnClose += () =>
        {
            if (m_recycleConfirmUI != null)
                m_recycleConfirmUI.Close();
        };
        ShowWhileOver(m_craftButton, m_craftInfoDummy, m_infoCraftText);
        ShowWhileOver(m_recyclableButton, m_recycleInfoDummy, m_infoRecycleText);
        Explain(m_descriptionBox, null);
        Explain(m_paBox, CardCapacity.AP);
        Explain(m_pvBox, CardCapacity.PV);
        Explain(m_atkBox, CardCapacity.Attack);
        Explain(m_pmBox, CardCapacity.PM);
        // Both are templates that ShowPreview copies; only the copies are to be seen.
        m_creaturePreview.SceneObject.Active = m_evolutivePreview.SceneObject.Active = false;
    }

    protected override void WhenDestroyed() => m_cardViewPool?.Destroy();

    /// <summary>
    /// The amount must be zero or more, since it is cast to an unsigned number; the sign is put
    /// before it as text, so "-" and 50 give "-50".
    /// </summary>
    private static string Amount(string sign, int amount) => sign + ((uint)amount).ToStringWithSeparators();

    /// <summary>
    /// Also serves for gains: ShowGain asks for the buying price when a card is refunded in full,
    /// otherwise for the lower-level selling price of the same rarity and foil.
    /// </summary>
    private int PriceOf(bool buying)
    {
        var (rarity, foil) = (m_tradingCard!.CardData!.Rarity, m_tradingCard.Data!.IsFoil);
        return buying ? ZepMain.DeckConfiguration!.GetBuyingPrice(rarity, foil) : ZepMain.DeckConfiguration!.GetSellingPrice(rarity, foil);
    }

    private void Clean()
    {
        // The tooltip is attached to a view that goes back to the pool, so it goes too; the next
        // hover makes a new one.
        if (m_cardCapabilities != null)
            m_cardCapabilities.SceneObject.Destroy();
        m_cardCapabilities = null;
        m_cardViews.Clear();
        m_cardViewPool?.ReleaseAllItem();
        m_currentFx.Destroy();
        m_figure.Destroy();
        // Without this the patience of the last card could end in a message over the next one.
        m_waiting.Stop();
        m_craftInfoDummy.Active = m_recycleInfoDummy.Active = false;
    }

    /// <summary>The first copy is there also of a card that the player lacks; the others lie in its shadow.</summary>
    private void DrawCopies()
    {
        m_cardCountText.Value = string.Create(CultureInfo.InvariantCulture, $"x{m_cardCount}");
        for (int i = 0; i < m_cardViews.Count; i++)
        {
            // The front copy keeps its full colour and those behind get darker: places 1, 2 and 3
            // get 0.5, 0.25 and about 0.17. The first place is handled apart, which also avoids a
            // division by zero.
            float grey = i == 0 ? 1 : 0.5f / i;
            m_cardViews[i].SetColor(new(grey, grey, grey, 1));
            // With 0 or 1 copies the front view alone is on, with 2 the first two. Copies beyond
            // the number of places are told by the text only.
            m_cardViews[i].SceneObject.Active = i == 0 || i < m_cardCount;
        }
    }

    private void ShowPreview(TradingCardAsset card)
    {
        bool isCreature = card.CardType == CardType.Summon;
        m_creaturePreviewObject.Active = isCreature;
        m_spellPreviewObject.Active = !isCreature;
        if (!isCreature)
        {
            // Cards that are not summons have a picture instead of a figure. Its effect takes the
            // colour of the card's god but keeps its own alpha.
            m_spellImage.Sprite = card.LoadIllustrationImmediate();
            if (card.CardData!.GodType != God.None)
                m_spellFx.Colour = GameSingleton.Instance.GodUIAssetDictionnary[card.CardData.GodType].ArmySpellFXColor1.WithAlpha(m_spellFx.Colour.A);
            return;
        }
        // A card without a model name gets no figure.
        string model = card.CardDataAsset.ModelName;
        if (model.Length == 0)
            return;
        // The two templates lie in different containers, and ShowEvolutiveCard switches on the one
        // that fits, by the same IsEvolutive test.
        var template = IsEvolutive ? m_evolutivePreview : m_creaturePreview;
        var figure = template.Copy(template.Transform.Parent);
        (figure.AssetName, figure.AssetBundleName) = (model, AssetBundleUtility.GetSummonBundleName(model));
        // Kept so that CloseUI and Clean can remove it. The copy has its asset names before it is
        // switched on.
        m_figure = figure.SceneObject;
        m_figure.Active = true;
    }

    /// <summary>The card is one of the levels of an evolutive one.</summary>
    private bool IsEvolutive => GameSingleton.Instance.GetEvolutiveCardByCardId(m_tradingCard!.CardDataAsset.Id) != null;

    /// <summary>The evolutive card that this one belongs to, or that brings it.</summary>
    private EvolutiveCardAsset? FindEvolutiveCard()
    {
        // A card that only levelling up can bring is looked up by its source first. If there is
        // none, or the source isn't known, the evolutive card that has this one among its own is
        // taken; that may be null.
        var known = GameSingleton.Instance.EvolutiveCardDictionary;
        var id = m_tradingCard!.CardDataAsset.Id;
        return Rules.LevelUpOnlyTradingCards.TryGetValue(id, out var source) && known.GetCard(source).Is(out EvolutiveCardAsset? card) ? card : known.GetCardByTradingCard(id);
    }

    private void Refresh()
    {
        // Updates can come before the first SetInfo, when there is nothing to draw.
        if (m_tradingCard == null)
            return;
        var card = m_tradingCard.Data!;
        var rules = Availability;
        var (type, craft, recycle, rollback) = (rules.DisplayType(card), rules.CanBeCrafted(card), rules.CanBeRecycled(card), rules.CanBeRollbacked(card));
        bool isBase = type == CardDisplayType.InfiniteLvl1, isVersion = type == CardDisplayType.InfiniteLvl23, isReward = type == CardDisplayType.OfferingReward;
        // An ordinary card counts as coming with a deck when it can't be recycled and either check
        // names it a preset card. It then gets the source note instead of buttons.
        bool comesWithDeck = type == CardDisplayType.Regular && !recycle.Has(RecycleAvailability.Ok)
            && (craft == CraftAvailability.IsPresetCard || recycle.Has(RecycleAvailability.IsPresetCard));
        bool comesWithSheet = type == CardDisplayType.OfferingQuennelReward, onlyComes = comesWithSheet || comesWithDeck;
        // A first-level card that may be recycled goes without the bonus. Recycle passes this flag
        // on, and the refund below is left out to match.
        m_doNotUseBonuses = isBase && recycle.Has(RecycleAvailability.Ok);
        bool canRecycleBase = m_doNotUseBonuses;

        // What there is.
        bool craftsBase = craft is CraftAvailability.Ok or CraftAvailability.NotEnoughResources;
        // Too few resources still count as craftable, so the craft button stays and is merely off.
        // A first-level card with another answer, such as AlreadyMaxedOut, gets the experience
        // button in its place.
        bool learns = (isBase && !craftsBase) || (isVersion && craft != CraftAvailability.OnlyAvailableThroughEvolutiveCards);
        m_leftButtonContainer.Active = isBase ? canRecycleBase : !onlyComes && !isVersion && !isReward;
        // Rolling back is for first-level cards, and shows when plain recycling isn't possible or
        // the rollback flags speak for it.
        m_rollBackButtonContainer.Active = isBase && (!canRecycleBase || rollback.Has(RecycleAvailability.RecycleBonus | RecycleAvailability.Ok));
        if (m_rollBackButtonContainer.Active)
            m_leftButtonContainer.Active = false; // they share a place
        // Rewards, and versions that come only through their evolutive card, have nothing to buy
        // here. They get a button that leads to the source.
        bool hasSource = isReward || (isVersion && !learns);
        m_rightButtonContainer.Active = !onlyComes && !hasSource;
        // Reads the two containers after one may have given way to the other, so it has to stay
        // below that step.
        m_separator.Active = !onlyComes && (m_leftButtonContainer.Active || m_rollBackButtonContainer.Active);
        m_recycleButtonDummy.Active = !isVersion && !isReward;
        m_craftButtonDummy.Active = type == CardDisplayType.Regular || (isBase && craftsBase);
        m_xpGainButtonDummy.Active = learns;
        m_showSourceButtonDummy.Active = hasSource;
        m_offeringCardContainer.Active = onlyComes;
        (m_deckGod.SceneObject.Active, m_albumSign.SceneObject.Active) = (comesWithDeck, comesWithSheet);
        m_evolutiveCardSubCardInfoContainer.Active = isVersion && !hasSource;

        // What it brings and costs.
        bool refund = recycle.Has(RecycleAvailability.RecycleBonus) && !m_doNotUseBonuses;
        m_recycleCompensationDescriptionContainer.Active = refund;
        m_rollbackCompensationDescriptionContainer.Active = rollback.Has(RecycleAvailability.RecycleBonus);
        // The price shown follows the bonus: a refund shows the buying price, an ordinary
        // recycling the selling price.
        ShowGain(refund, m_recycleButtonText, m_costRecyclableText);
        ShowGain(rollback.Has(RecycleAvailability.RecycleBonus), m_rollbackButtonText, m_costRollbackText);
        // ShowGain has just written a refund or sell label. Without a bonus the button gets its
        // own wording back, while the amount stays.
        if (!rollback.Has(RecycleAvailability.RecycleBonus))
            m_rollbackButtonText.Value = GameSingleton.GetText(ROLL_BACK);
        // A card that comes with a deck has no price.
        m_costCraftText.Transform.Parent!.SceneObject.Active = craft != CraftAvailability.IsPresetCard;

        // What is possible now.
        bool isFree = !IsWaitingForServerResponse;
        // A wait turns all three off, so that a second order can't go out before the first is
        // answered. While a deck is built, recycling and rollback are off too, but crafting isn't.
        m_craftButton.Interactable = craft == CraftAvailability.Ok && isFree;
        m_recyclableButton.Interactable = recycle.Has(RecycleAvailability.Ok) && isFree && m_enableRecycling;
        m_rollBackButton.Interactable = rollback.Has(RecycleAvailability.Ok) && isFree && m_enableRecycling;
        var decks = GodsWith(m_tradingCard.CardDataAsset.Id);
        // Up to four gods are all named. With six, the first three are followed by "…", so the
        // list has at most four entries.
        string gods = string.Join(", ", decks.Count > MOST_GODS ? [.. decks.Take(MOST_GODS - 1).Select(i18n.DisplayedText), "…"] : decks.Select(i18n.DisplayedText));
        // Empty when nothing is against it. ShowWhileOver relies on that to keep its panel hidden,
        // and Explain to choose between refusal and ordinary wording.
        m_infoRecycleText.Value = Text(CardRefusals.Of(recycle), gods);
        m_infoCraftText.Value = Text(CardRefusals.Of(craft, type), gods);
        Explain(m_recycleText, m_infoRecycleText.Value, GameSingleton.GetText(i18nTextKey.UI_CRAFT_SELL));
        Explain(m_craftText, m_infoCraftText.Value, GameSingleton.GetText(ONE_MORE));

        if (comesWithDeck)
        {
            m_offeringSourceInfoText.Value = GameSingleton.GetText(i18nTextKey.UI_CRAFT_CARD_UNCRAFTABLE, gods);
            // Several decks may hold the card; the picture is that of the first one's god.
            m_deckGod.Sprite = GameSingleton.Instance.GodUIAssetDictionnary.GetCommonAsset(decks.FirstOrDefault(), GodCommonUIAssetType.DeckSelection);
        }
        if (comesWithSheet)
        {
            // The name is found by a key that ends in the sheet's value: 7 would give
            // OFFERING_SHEET_NAME_7.
            string sheet = GameSingleton.GetText(string.Create(CultureInfo.InvariantCulture, $"OFFERING_SHEET_NAME_{Rules.UnlockedCardsPerSheet[card.Id].Value}"));
            m_offeringSourceInfoText.Value = GameSingleton.GetText(craft == CraftAvailability.AlreadyMaxedOut
                ? i18nTextKey.UI_CARD_ONLY_AVAILABLE_THROUGH_OFFERING_SHEET_COMPLETION_DONE
                : i18nTextKey.UI_CARD_ONLY_AVAILABLE_THROUGH_OFFERING_SHEET_COMPLETION, sheet);
        }
        ShowEvolutiveCard(craft);
    }

    /// <summary>In whose decks the card comes.</summary>
    private static List<God> GodsWith(CardDataId card)
    {
        // The presets list main printings, so the card is first traced to its main one; a shiny
        // copy thus finds the same decks. Without a main printing the list is empty.
        var main = Rules.GetMainTradingCard(card);
        return main == null ? [] : [.. ZepMain.DeckConfiguration!.DeckPresetsUnlockable.Where(d => d.CardGuids.Contains(main.Id)).Select(static d => d.God)];
    }

    /// <summary>
    /// No key gives an empty string, which the callers take as "no refusal".
    /// </summary>
    private static string Text(i18nTextKey? key, string gods) => key is { } text ? GameSingleton.GetText(text, gods) : "";

    /// <summary>
    /// The ordinary colour is borrowed from m_xpGainText, so changing that text's colour changes
    /// these as well.
    /// </summary>
    private void Explain(Text text, string refusal, string otherwise)
        => (text.Value, text.Colour) = refusal.Length > 0 ? (refusal, m_errorColor) : (otherwise, m_xpGainText.Colour);

    private void ShowGain(bool refund, Text button, Text amount)
    {
        button.Value = GameSingleton.GetText(refund ? i18nTextKey.UI_CRAFT_REFUND_ACTION : i18nTextKey.UI_CRAFT_SELL_ACTION);
        amount.Value = Amount("+", PriceOf(buying: refund));
    }

    private void ShowEvolutiveCard(CraftAvailability craft)
    {
        // May be set although the card itself is no level of it, namely for a card that it brings.
        // Sources, cost and experience are then still filled in, but the progress part is not.
        var asset = FindEvolutiveCard();
        bool isEvolutive = IsEvolutive;
        m_evolutiveCardContainer.Active = isEvolutive;
        m_basicPreviewContainer.Active = !isEvolutive;
        if (asset == null)
            return;
        string name = i18n.DisplayedName(asset.Id);
        var first = FirstOf(asset);
        foreach (var source in m_sources)
            source.Sprite = first == null ? null : first.LoadIllustrationImmediate();
        m_evolutiveCardSubCardInfoText.Value = m_sourceText.Value = GameSingleton.GetText(craft == CraftAvailability.AlreadyMaxedOut
            ? i18nTextKey.UI_CRAFT_SHOW_SOURCE_EXPLAINATION_DONE : i18nTextKey.UI_CRAFT_SHOW_SOURCE_EXPLAINATION, name);
        var state = Player.GetEvolutiveCard(asset.Id);
        // A player without a record of this card starts from 0 experience.
        int xp = state?.Xp ?? 0, level = EvolutiveCardsHelper.GetLevelAtXp(xp);
        bool isMaxed = level == EvolutiveCardsHelper.MAX_LEVEL;
        // At the top level there is no next step to price, so the cost of the last one is used and
        // the lookup stays in range.
        int cost = EvolutiveCardsHelper.GetXpGainZubelCostAtLevel(Math.Min(level, EvolutiveCardsHelper.MAX_LEVEL - 1));
        // Only who has the card can teach it.
        bool isOwned = asset.Data!.Levels.Any(static l => Player.GetCardCount(l.RelatedCardId) > 0);
        // Copies of any level count as owning. For a card that isn't owned the button is off, but
        // the text below names the gain and not a lack of resources.
        m_canLevelUpCard = isOwned && !isMaxed && cost <= Player.Zubels;
        m_xpCostText.Value = Amount("-", cost);
        m_xpGainText.Value = isMaxed ? GameSingleton.GetText(i18nTextKey.UI_CRAFT_ALREADY_AT_MAX_LEVEL)
            : m_canLevelUpCard || !isOwned ? GameSingleton.GetText(i18nTextKey.UI_CRAFT_XP_GAIN, EvolutiveCardsHelper.XP_GAIN)
            : GameSingleton.GetText(i18nTextKey.UI_CRAFT_NOT_ENOUGH_RESOURCE_FOR_XP_GAIN);
        UpdateXpButton();
        if (!isEvolutive)
            return;

        m_maxedCardFx.Active = isMaxed;
        m_evolutiveCardProgressBar.SceneObject.Active = m_maxedEvolutiveCardProgressBar.SceneObject.Active = false;
        // Levels count from 0 inside and from 1 for the player.
        m_evolutiveCardLevel.Value = GameSingleton.GetText(i18nTextKey.UI_CRAFT_EVOLUTIVE_CARD_LEVEL, name, level + 1);
        int from = EvolutiveCardsHelper.GetXpForLevel(level), to = EvolutiveCardsHelper.GetXpForLevel(level + 1);
        // The text shows total experience against the next threshold, the bar only the share of
        // this level. If a level ran from 100 to 300, 150 would read "150/300" and fill a quarter
        // of the bar.
        m_evolutiveCardProgressText.Value = isMaxed ? GameSingleton.GetText(i18nTextKey.UI_EVOLUTIVE_CARD_LEVEL_MAX)
            : string.Create(CultureInfo.InvariantCulture, $"{xp}/{to}");
        m_xpMaxLevelText.Value = isMaxed ? GameSingleton.GetText(i18nTextKey.UI_CRAFT_ALREADY_AT_MAX_LEVEL)
            : GameSingleton.GetText(i18nTextKey.UI_EVOLUTIVE_CARD_DETAILS_DESCRIPTION, name, name, name);
        Fill(isMaxed ? m_maxedEvolutiveCardProgressBar : m_evolutiveCardProgressBar, isMaxed ? 1 : (xp - from) / (float)(to - from));
    }

    /// <summary>
    /// The lock and the player's means change at different times, so both sides end here and
    /// neither can overrule the other.
    /// </summary>
    private void UpdateXpButton() => m_xpGainButton.Interactable = m_canLevelUpCard && !m_lockLevelUpCard;

    private void Craft()
    {
        // The card is kept from the click on, to be compared when the player answers; by then the
        // window may show another.
        var card = m_tradingCard!;
        var question = PopupInfoUI.DisplayQuestion(GameSingleton.GetText(i18nTextKey.UI_CRAFT_BUY), GameSingleton.GetText(i18nTextKey.UI_SURE),
            GameSingleton.GetText(i18nTextKey.UI_YES), GameSingleton.GetText(i18nTextKey.UI_NO));
        question.About(this).SetOnNoAction(question.Close).SetOnYesAction(() =>
        {
            question.Close();
            // The second of two clicks, or a window that has moved on meanwhile.
            if (IsWaitingForServerResponse || this == null || m_tradingCard != card || !m_craftButton.Interactable)
                return;
            // The wait starts before the event is raised, so an answer that arrives during the
            // call already finds it and can end it.
            WaitForAnswer();
            OnCraftClick?.Invoke(card.Data!);
            Play(m_fxCraft, m_cardFXDummy);
        });
    }

    private void Recycle()
    {
        var card = m_tradingCard!;
        // Taken along with the card, because a Refresh while the question is open may change the
        // field.
        bool doNotUseBonuses = m_doNotUseBonuses;
        // Without a window to ask in, nothing is recycled.
        if (m_recycleConfirmUI == null)
            return;
        m_recycleConfirmUI.Open(card, GameSingleton.GetText(i18nTextKey.UI_CRAFT_SELL), () =>
        {
            // The question may be answered after the card has changed or another order has gone
            // out; it then has no effect.
            if (m_tradingCard != card || IsWaitingForServerResponse)
                return;
            WaitForAnswer();
            OnRecycleClick?.Invoke(card.Data!, doNotUseBonuses);
            Play(m_fxRecycle, m_cardFXDummy);
        });
    }

    private void BuyXp()
    {
        // Unlike Craft and Recycle this starts no wait: the button is governed by UpdateXpButton
        // alone.
        if (FindEvolutiveCard().Is(out EvolutiveCardAsset? card))
            OnEvolutiveCardBuyXpClick?.Invoke(card.Id);
        Play(m_fxBuyXp, (RectTransform)m_xpGainButton.Transform);
    }

    private void WaitForAnswer()
    {
        m_waiting = Run(Wait());
        // Refresh has to follow the start of the wait, since it is what turns the buttons off.
        Refresh();

        IEnumerator Wait()
        {
            // Patience is spent in two stages. The first ends in OnAnswerMissing, so that
            // listeners can fetch the collection, which may still settle the matter through
            // UpdateCardCount; the second gives up with an uncertain message.
            yield return Patience.Wait(() => OnAnswerMissing?.Invoke());
            yield return Patience.Wait(() => GiveUpWaiting("UI_SHOP_UNCERTAIN"));
        }
    }

    private void GiveUpWaiting(string message)
    {
        // Makes the call harmless when nothing is awaited, as for a count update that comes
        // unasked.
        if (!IsWaitingForServerResponse)
            return;
        m_waiting.Stop();
        m_waiting = default; // which may be calling, and runs until it is back
        PopupInfoUI.DisplayError(GameSingleton.GetText(message), REFUSED_SECONDS);
        // Comes after the field is cleared, otherwise the buttons would still be drawn as waiting.
        Refresh();
    }

    private void Play(SceneObject effect, RectTransform place)
    {
        // One effect at a time: a new one replaces the last. The authored object is only a
        // template, and its copy is placed and switched on.
        m_currentFx.Destroy();
        m_currentFx = effect.Copy(place);
        m_currentFx.Active = true;
    }

    /// <summary>Closes, and lets another view open when it has.</summary>
    private void CloseThen(Action<EvolutiveCardId> open)
    {
        if (!IsOpen || !FindEvolutiveCard().Is(out EvolutiveCardAsset? card))
            return;
        // Read before closing, so that Next needs no further lookup.
        var id = card.Id;
        // Added before CloseUI, so that a closing which is complete at once is not missed.
        OnCloseComplete += Next;
        CloseUI(true);

        void Next()
        {
            // Without this each later closing would open the same view again.
            OnCloseComplete -= Next;
            open(id);
        }
    }

    private void ShowSource(EvolutiveCardId id)
    {
        // Leads to the first level in the same foil or plain printing as the card shown; if there
        // is no such printing, nothing is raised.
        if (FirstOf(GameSingleton.Instance.GetEvolutiveCard(id)!).Is(out TradingCardAsset? printing))
            OnCardClick?.Invoke(printing.Id);
    }

    /// <summary>How an evolutive card begins, in the printing that is looked at.</summary>
    private TradingCardAsset? FirstOf(EvolutiveCardAsset card)
        => GameSingleton.Instance.GetTradingCards(card.Data!.Levels[0].RelatedCardId)?.FirstOrDefault(c => c.Data!.IsFoil == m_tradingCard!.Data!.IsFoil);

    private static void ShowWhileOver(Button button, SceneObject info, Text text)
    {
        var trigger = button.SceneObject.GetOrAdd<PointerTrigger>();
        // The text is read when the pointer enters, not when the trigger is set up, so the latest
        // Refresh counts.
        trigger.Add(PointerKind.Enter, _ => info.Active = text.Value.Length > 0);
        trigger.Add(PointerKind.Exit, _ => info.Active = false);
    }

    /// <param name="box">The part of the card that is pointed at.</param>
    /// <param name="capacity">What is explained; null for all that the card can do.</param>
    private void Explain(SceneObject box, CardCapacity? capacity)
    {
        var trigger = box.GetOrAdd<PointerTrigger>();
        trigger.Add(PointerKind.Enter, _ =>
        {
            // Nothing is shown after Clean has emptied the views. Attack, PV and PM are explained
            // for summons only, AP and the whole description for all cards: a spell reacts to
            // m_paBox but not to m_atkBox.
            if (m_cardViews.Count == 0 || (capacity is not (null or CardCapacity.AP) && m_tradingCard!.CardType != CardType.Summon))
                return;
            // Copied at the first hover and used again for the other boxes until Clean destroys
            // it.
            if (m_cardCapabilities == null)
                m_cardCapabilities = ZepMain.TooltipFactory!.CardCapacityTooltip!.Copy();
            if (capacity is { } one)
                m_cardCapabilities.AttachToCard(m_cardViews[0], HorizontalAlignement.RIGHT, VerticalAlignement.TOP, [one], new Dictionary<LinkedCardCapacity, List<uint>>());
            else
                m_cardCapabilities.AttachToCard(m_cardViews[0], HorizontalAlignement.RIGHT, VerticalAlignement.TOP);
            m_cardCapabilities.Open(0, TOOLTIP_SECONDS, TOOLTIP_STEP);
        });
        trigger.Add(PointerKind.Exit, _ =>
        {
            if (m_cardCapabilities != null)
                m_cardCapabilities.Close(0, TOOLTIP_CLOSE_SECONDS);
        });
    }
}

/// <summary>What the player is told when he can't make or recycle a card.</summary>
internal static class CardRefusals
{
    /// <summary>
    /// Looked up last, after Of has dealt with maxed-out cards, the types that get no refusal, and
    /// missing resources. A reason without an entry gives null, so no refusal is shown.
    /// </summary>
    private static readonly Dictionary<CraftAvailability, i18nTextKey> s_craft = new()
    {
        [CraftAvailability.IsPresetCard] = i18nTextKey.UI_CRAFT_CARD_UNCRAFTABLE,
        [CraftAvailability.CantCraftCommunityCards] = i18nTextKey.UI_CRAFT_DONT_CRAFT_COMMUNITY_CARDS,
        [CraftAvailability.CantCraftTournamentCards] = i18nTextKey.UI_CRAFT_DONT_CRAFT_TOURNAMENT_CARDS,
        [CraftAvailability.CantCraftTreasureCards] = i18nTextKey.UI_CRAFT_DONT_CRAFT_TREASURE_CARDS,
        [CraftAvailability.CantCraftPromotionalCards] = i18nTextKey.UI_CRAFT_DONT_CRAFT_PROMOTIONAL_CARDS,
        [CraftAvailability.CantCraftDungeonCards] = i18nTextKey.UI_CRAFT_DONT_CRAFT_DUNGEON_CARDS,
    };

    /// <summary>
    /// Several flags can be set at once and the order decides which is told: a card flagged both
    /// NotEnoughCardsAvailable and IsPresetCard gets the text about decks in use,
    /// UI_CRAFT_CARD_NOT_IN_DECK.
    /// </summary>
    private static readonly (RecycleAvailability Why, i18nTextKey Text)[] s_recycle =
    [
        (RecycleAvailability.NotEnoughCardsAvailable, i18nTextKey.UI_CRAFT_CARD_NOT_IN_DECK),
        (RecycleAvailability.IsPresetCard, i18nTextKey.UI_CRAFT_CARD_UNCRAFTABLE),
        (RecycleAvailability.CantRecycleCommunityCards, i18nTextKey.UI_CRAFT_DONT_CRAFT_COMMUNITY_CARDS),
        (RecycleAvailability.CantRecycleTournamentCards, i18nTextKey.UI_CRAFT_DONT_CRAFT_TOURNAMENT_CARDS),
        (RecycleAvailability.CantRecycleTreasureCards, i18nTextKey.UI_CRAFT_DONT_CRAFT_TREASURE_CARDS),
        (RecycleAvailability.CantRecyclePromotionalCards, i18nTextKey.UI_CRAFT_DONT_CRAFT_PROMOTIONAL_CARDS),
        (RecycleAvailability.CantRecycleDungeonCards, i18nTextKey.UI_CRAFT_DONT_CRAFT_DUNGEON_CARDS),
    ];

    /// <summary>Null when nothing is against it.</summary>
    public static i18nTextKey? Of(RecycleAvailability availability)
    {
        foreach (var (why, text) in s_recycle)
        {
            if (availability.Has(why))
                return text;
        }
        return null;
    }

    /// <inheritdoc cref="Of(RecycleAvailability)"/>
    public static i18nTextKey? Of(CraftAvailability availability, CardDisplayType type) => availability switch
    {
        CraftAvailability.AlreadyMaxedOut => type == CardDisplayType.Regular ? i18nTextKey.UI_CRAFT_CARD_ALREADY_MAX : null,
        _ when type is CardDisplayType.InfiniteLvl23 or CardDisplayType.OfferingReward => null,
        CraftAvailability.NotEnoughResources => type is CardDisplayType.Regular or CardDisplayType.InfiniteLvl1 ? i18nTextKey.UI_CRAFT_PRICE_TOO_HIGH : null,
        _ => s_craft.TryGetValue(availability, out var text) ? text : null,
    };
}
