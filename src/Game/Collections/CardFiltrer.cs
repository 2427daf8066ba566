using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Collections;

/// <summary>
/// Whether a card is shown. Two are equal when they call the same method on the same object, by which filters know a change: make each
/// once, not anew for every use.
/// </summary>
public delegate bool CardFilterPredicate(TradingCardAsset card);

/// <summary>A control that chooses among cards.</summary>
public abstract partial class CardFiltrer : Component
{
    private CardFilterPredicate m_predicate = Everything;

    public event Action<CardFilterPredicate>? OnFilterChange;

    public CardFilterPredicate Predicate
    {
        get => m_predicate;
        set
        {
            if (value == m_predicate)
                return;
            m_predicate = value;
            OnFilterChange?.Invoke(value);
        }
    }

    public static bool Everything(TradingCardAsset card) => true;

    /// <summary>Without telling anybody, as long as the control is being filled.</summary>
    private protected void Begin(CardFilterPredicate predicate) => m_predicate = predicate;

    private protected void Announce() => OnFilterChange?.Invoke(m_predicate);
}

/// <summary>Shows a kind of card while it is on, and hides it while it is off.</summary>
public abstract partial class CardToggleFilter : CardFiltrer
{
    [Authored] private Toggle m_toggle;
    [Authored] private UITooltip m_tooltip;

    public bool IsOn
    {
        get => m_toggle.IsOn;
        set => m_toggle.IsOn = value;
    }

    /// <summary>What the player is told while it is on, and while it is off.</summary>
    private protected abstract (i18nTextKey On, i18nTextKey Off) Hints { get; }

    private protected abstract bool IsShownWhenOff(TradingCardAsset card);

    protected override void WhenCreated()
    {
        m_toggle.IsOn = true;
        m_toggle.Changed += Switch;
        GameSingleton.FollowLanguage(this, ShowHint);
        ShowHint();
    }

    private void Switch(bool on)
    {
        Predicate = on ? Everything : IsShownWhenOff;
        ShowHint();
    }

    private void ShowHint() => m_tooltip.Text = GameSingleton.GetText(IsOn ? Hints.On : Hints.Off);
}

public sealed partial class CreatureFilter : CardToggleFilter
{
    private protected override (i18nTextKey On, i18nTextKey Off) Hints => (i18nTextKey.UI_FILTER_CREATURES, i18nTextKey.UI_FILTER_CREATURES_HIDE);

    private protected override bool IsShownWhenOff(TradingCardAsset card) => card.CardType != CardType.Summon;
}

public sealed partial class SpellFilter : CardToggleFilter
{
    private protected override (i18nTextKey On, i18nTextKey Off) Hints => (i18nTextKey.UI_FILTER_SPELLS, i18nTextKey.UI_FILTER_SPELLS_HIDE);

    private protected override bool IsShownWhenOff(TradingCardAsset card) => card.CardType is not (CardType.Spell or CardType.Aoe);
}

/// <summary>There are two: one for foil cards and one for all others.</summary>
public sealed partial class FoilCardCollectionFilter : CardToggleFilter
{
    [Authored] private bool m_foilCards;

    private protected override (i18nTextKey On, i18nTextKey Off) Hints => m_foilCards
        ? (i18nTextKey.UI_FILTER_FOIL_CARDS, i18nTextKey.UI_FILTER_FOIL_CARDS_HIDE)
        : (i18nTextKey.UI_FILTER_NON_FOIL_CARDS, i18nTextKey.UI_FILTER_NON_FOIL_CARDS_HIDE);

    private protected override bool IsShownWhenOff(TradingCardAsset card) => card.Data!.IsFoil != m_foilCards;
}

/// <summary>For cards that the player has none of.</summary>
public sealed partial class OwnedCardFilter : CardToggleFilter
{
    private IReadOnlyDictionary<TradingCardId, int> m_count = new Dictionary<TradingCardId, int>();

    private protected override (i18nTextKey On, i18nTextKey Off) Hints => (i18nTextKey.UI_FILTER_NOT_OWNED, i18nTextKey.UI_FILTER_NOT_OWNED_HIDE);

    public void SetCardCount(IReadOnlyDictionary<TradingCardId, int> count) => m_count = count;

    private protected override bool IsShownWhenOff(TradingCardAsset card) => m_count.GetValueOrDefault(card.Id) != 0;
}

/// <summary>Shows a sign while a filter below is in force, which nobody sees once they are folded up.</summary>
public sealed partial class FoldedFilters : Component
{
    [Authored] private RectTransform m_sign;

    protected override void WhenCreated()
    {
        var filters = new List<CardFiltrer>();
        SceneObject.AllBelow(filters, inactive: true);
        foreach (var filter in filters)
            filter.OnFilterChange += _ => m_sign.SceneObject.Active = filters.Exists(static f => f.Predicate != CardFiltrer.Everything);
    }
}
