/*
 * Lets the player narrow a collection by card type, god, rarity, cost or extension, with one
 * drop-down for each. CardDropDown holds the shared part: Fill of a subclass adds the entries, Add
 * ties the selection of an entry to a predicate, and setting Predicate raises OnFilterChange of
 * CardFiltrer, which is how a choice leaves the control. Code chooses by key through Choose, which
 * selects the element as a click would. Entries exist only once WhenCreated has run; what is set
 * earlier waits in fields that Fill and the predicates read later.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Collections;

public enum CardFilterType { ALL_CARDS, MY_CARDS, MISSING_CARDS, NEW_CARDS, MODIFIED_CARDS }

/// <summary>A filter with a list of choices, of which the first shows all cards.</summary>
public abstract partial class CardDropDown<TKey> : CardFiltrer, ICardDropDown where TKey : notnull
{
    /// <summary>
    /// Choose goes from key to element, Selected searches from element to key. While it is empty,
    /// Fill hasn't run.
    /// </summary>
    private readonly Dictionary<TKey, DropDownElementUI> m_elements = [];

    private protected DropDownUI DropDown => Get<DropDownUI>()!;

    /// <summary>The entry that shows all cards.</summary>
    private protected abstract TKey All { get; }

    /// <summary>The key of the entry on the face; that of all cards if there is none.</summary>
    private protected TKey Selected
    {
        get
        {
            var selected = DropDown.SelectedElement;
            foreach (var (key, element) in m_elements)
            {
                if (element == selected)
                    return key;
            }
            return All;
        }
    }

    public void SelectDefault() => Choose(All);

    /// <summary>Writes the entries anew, in the language of now. The choice stays.</summary>
    public void Refill()
    {
        // WhenCreated will run Fill later; filling now as well would put the entries into the
        // control twice.
        if (m_elements.Count == 0)
            return; // nobody has seen it yet
        // Read before the entries go, since Selected looks for the element in m_elements.
        var selected = Selected;
        DropDown.ClearElements();
        m_elements.Clear();
        Fill();
        // Fill has put the predicate of the first entry in force without an event. Choosing the
        // old key brings its own back; if that key has gone, the first entry's predicate stays.
        Choose(selected);
    }

    /// <summary>As if the player had chosen it; nothing for an entry that isn't there.</summary>
    private protected void Choose(TKey key)
    {
        if (m_elements.TryGetValue(key, out var element))
            element.Select();
    }

    /// <summary>
    /// Runs at creation and again in Refill, after the old entries are cleared. The entry for All
    /// has to be added first, because Add starts the filter with the predicate of the first.
    /// </summary>
    private protected abstract void Fill();

    private protected void Add(TKey key, string label, CardFilterPredicate predicate, Sprite? sprite = null, Colour? colour = null)
        => Add(key, DropDown.AddElement(label, sprite, colour), predicate);

    private protected void Add(TKey key, DropDownElementUI? element, CardFilterPredicate predicate)
    {
        if (element == null)
            return;
        // Asked before the entry is stored, or it would never be true. Begin sets the starting
        // predicate without raising OnFilterChange.
        if (m_elements.Count == 0)
            Begin(predicate);
        m_elements[key] = element;
        // The delegate is made once for the entry, so choosing the same entry again compares equal
        // in the Predicate setter and tells nobody.
        element.OnSelect += () => Predicate = predicate;
    }

    protected override void WhenCreated() => Fill();
}

/// <summary>What all of them can do.</summary>
public interface ICardDropDown : IComponent
{
    void Refill();
}

/// <summary>All cards, the player's, those that he lacks, new and changed ones; with the numbers of the last two.</summary>
public sealed partial class DropDownCardType : CardDropDown<CardFilterType>
{
    [Authored] private Sprite? m_allCardsSprite;
    [Authored] private Sprite? m_myCardsSprite;
    [Authored] private Sprite? m_missingCardsSprite;
    [Authored] private Sprite? m_newCardsSprite;
    [Authored] private Sprite? m_modifiedCardsSprite;

    private IReadOnlyDictionary<TradingCardId, int> m_cardCount = new Dictionary<TradingCardId, int>();
    private IReadOnlySet<TradingCardId> m_newCards = new HashSet<TradingCardId>();
    private DropDownWithCounterElementUI? m_newCardsElem, m_modifiedCardsElem;

    public CardFilterType FilterType => Selected;

    private protected override CardFilterType All => CardFilterType.ALL_CARDS;

    public void SelectFilter(CardFilterType type) => Choose(type);

    /// <summary>
    /// The predicates read both fields whenever they are called, so new data counts without a
    /// Refill. No OnFilterChange is raised here, as the predicate itself stays the same.
    /// </summary>
    public void UpdateCounters(IReadOnlyDictionary<TradingCardId, int> cardCount, IReadOnlySet<TradingCardId> newCards)
    {
        (m_cardCount, m_newCards) = (cardCount, newCards);
        UpdateCounters();
    }

    public void UpdateCounters()
    {
        // No profile counts as 0. With 3 new and 2 recyclable cards the face shows 5, and the
        // entries 3 and 2.
        int modified = ZepMain.PlayerProfile?.VersionManager.RecyclableCardCount ?? 0;
        ((DropDownWithCounterUI)DropDown).Counter = m_newCards.Count + modified;
        if (m_newCardsElem != null)
            m_newCardsElem.Counter = m_newCards.Count;
        if (m_modifiedCardsElem != null)
            m_modifiedCardsElem.Counter = modified;
    }

    private protected override void Fill()
    {
        AddCounted(CardFilterType.ALL_CARDS, i18nTextKey.UI_FILTER_ALL_CARDS, m_allCardsSprite, Everything);
        AddCounted(CardFilterType.MY_CARDS, i18nTextKey.UI_FILTER_OWNED, m_myCardsSprite, IsOwned);
        AddCounted(CardFilterType.MISSING_CARDS, i18nTextKey.UI_FILTER_NOT_OWNED, m_missingCardsSprite, c => !IsOwned(c));
        m_newCardsElem = AddCounted(CardFilterType.NEW_CARDS, i18nTextKey.UI_FILTER_NEW, m_newCardsSprite, c => m_newCards.Contains(c.Id));
        // Both must hold: a recyclable card of which the player has none is left out. Without a
        // profile null is compared with true, which is false, so nothing passes.
        m_modifiedCardsElem = AddCounted(CardFilterType.MODIFIED_CARDS, i18nTextKey.UI_FILTER_MODIFIED, m_modifiedCardsSprite,
            c => IsOwned(c) && ZepMain.PlayerProfile?.VersionManager.IsRecyclable(c.CardDataAsset) == true);
        // AddCounted starts the entries at 0, so after a Refill the numbers have to be written
        // again.
        UpdateCounters();
    }

    private bool IsOwned(TradingCardAsset card) => m_cardCount.GetValueOrDefault(card.Id) > 0;

    private DropDownWithCounterElementUI AddCounted(CardFilterType type, i18nTextKey label, Sprite? sprite, CardFilterPredicate predicate)
    {
        var element = ((DropDownWithCounterUI)DropDown).AddElement(GameSingleton.GetText(label), sprite, counter: 0);
        Add(type, element, predicate);
        return element;
    }
}

public sealed partial class DropDownGod : CardDropDown<DropDownGod.Choice>
{
    /// <summary>On the face while nothing is chosen.</summary>
    [Authored] private TextTranslator? m_allLabel;

    private IReadOnlyList<God> m_gods = [];

    /// <summary>A god's cards, those of no god, or all.</summary>
    public readonly record struct Choice(God? God);

    /// <summary>
    /// Null is for all and God.None for neutral cards, so the two are different keys. A dictionary
    /// takes no null key, but it takes this struct around one.
    /// </summary>
    private protected override Choice All => new(null);

    public static bool IsCardForGod(TradingCardAsset card, God god) => card.CardData!.GodType == god;

    /// <summary>The gods to choose from. Cards of others aren't shown at all.</summary>
    public void SetGods(IEnumerable<God> gods)
    {
        // Fill has an entry of its own for God.None; left in here, it would be listed twice.
        m_gods = [.. gods.Where(static g => g != God.None)];
        if (m_allLabel != null)
        {
            m_allLabel.Key = m_gods.Count > 1 ? "COLLECTION_ALL_GODS" : nameof(i18nTextKey.UI_FILTER_ALL_CARDS); // a deck has one god
            m_allLabel.Refresh();
        }
        // Before creation both calls do nothing, and Fill reads m_gods later. Afterwards the god
        // chosen before may be missing from the new entries, so the choice goes back to all.
        Refill();
        SelectDefault();
    }

    public void SelectGod(God god) => Choose(new(god));

    private protected override void Fill()
    {
        Add(All, GameSingleton.GetText(i18nTextKey.UI_FILTER_ALL_CARDS), IsOfTheseGods);
        Add(new(God.None), GameSingleton.GetText(i18nTextKey.UI_FILTER_NEUTRALS_CARDS), static c => IsCardForGod(c, God.None));
        foreach (var god in m_gods)
        {
            Add(new(god), i18n.DisplayedText(god), c => IsCardForGod(c, god),
                GameSingleton.Instance.GodUIAssetDictionnary.GetCommonAsset(god, GodCommonUIAssetType.DeckSelection));
        }
    }

    /// <summary>
    /// With gods A and B to choose from, a neutral card and one of A pass, and one of C doesn't.
    /// </summary>
    private bool IsOfTheseGods(TradingCardAsset card) => card.CardData!.GodType == God.None || m_gods.Contains(card.CardData.GodType);
}

public sealed partial class DropDownRarity : CardDropDown<DropDownRarity.Choice>
{
    /// <summary>Null for all.</summary>
    public readonly record struct Choice(CardRarity? Rarity);

    private protected override Choice All => new(null);

    public static bool CardHasRarity(TradingCardAsset card, CardRarity rarity) => card.CardData!.Rarity == rarity;

    public void SelectRarity(CardRarity rarity) => Choose(new(rarity));

    private protected override void Fill()
    {
        var looks = ZepMain.DeckConfiguration!;
        AddWithGem(All, GameSingleton.GetText(i18nTextKey.UI_FILTER_ALL_RARITIES), Everything, looks.GetAllRarityGemData());
        foreach (var rarity in Enum.GetValues<CardRarity>())
            AddWithGem(new(rarity), i18n.DisplayedText(rarity), c => CardHasRarity(c, rarity), looks.GetRarityGemData(rarity));
    }

    /// <summary>
    /// Without gem data the entry is still added, with neither sprite nor colour.
    /// </summary>
    private void AddWithGem(Choice key, string label, CardFilterPredicate predicate, RarityGemData? gem)
        => Add(key, label, predicate, gem == null ? null : gem.Sprite, gem == null ? null : gem.Color);
}

/// <summary>The same choice as the radios of costs, for screens with less room.</summary>
public sealed partial class DropDownCost : CardDropDown<int>
{
    private const int MOST = 7;

    /// <summary>
    /// Lies outside 0 to 7, which are keys of the costs.
    /// </summary>
    private protected override int All => -1;

    /// <summary>From 0 to 6, or 7 for all that cost more.</summary>
    public void Select(int cost) => Choose(cost);

    private protected override void Fill()
    {
        Add(All, GameSingleton.GetText(i18nTextKey.UI_FILTER_ALL), Everything);
        for (int i = 0; i < MOST; i++)
        {
            // A copy for each round: the lambdas would otherwise share i, which is 7 after the
            // loop, and all of them would ask for cost 7.
            int cost = i;
            Add(cost, cost.ToString(CultureInfo.InvariantCulture), c => c.CardData!.CostAP == cost);
        }
        Add(MOST, $"{MOST}+", static c => c.CardData!.CostAP >= MOST);
    }
}

public sealed partial class DropDownExtension : CardDropDown<ExtensionId>
{
    /// <summary>
    /// The key 0 belongs to the entry for all; an extension with that id would take its place in
    /// m_elements.
    /// </summary>
    private protected override ExtensionId All => 0;

    public void Select(ExtensionId extension) => Choose(extension);

    private protected override void Fill()
    {
        Add(All, GameSingleton.GetText(i18nTextKey.UI_FILTER_ALL_EXTENSIONS), Everything);
        foreach (var extension in GameSingleton.Instance.ExtensionsDictionary.GetSortedVisibleExtensionsInCollection())
        {
            var id = extension.Id;
            Add(id, i18n.DisplayedExtensionName(id), c => c.CardData!.ExtensionId == id);
        }
    }
}
