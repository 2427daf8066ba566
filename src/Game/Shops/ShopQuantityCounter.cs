/*
 * Keeps a quantity between 1 and what may still be bought, and tells listeners when it changes.
 * Buttons, typing and Init all end in SetQuantity, which clamps, corrects the text and raises
 * OnQuantityChanged. Init must be called before input has any effect.
 */
using com.corvane.zep.data;

namespace Corvane.ZEP.Shops;

/// <summary>How many of an offer the player wants.</summary>
public sealed partial class ShopQuantityCounter : Component
{
    [Authored] private Button m_decreaseQuantityButton, m_increaseQuantityButton;
    [Authored] private TextField m_quantityText;
    /// <summary>
    /// Also stands in for the remaining number when an offer has no limit.
    /// </summary>
    [Authored] private int m_maxQuantity = 20;

    private ShopEntry? m_shopEntry;
    /// <summary>
    /// Lies outside the valid range, so the first Init always counts as a change and raises
    /// OnQuantityChanged.
    /// </summary>
    private int m_quantity = -1;
    private bool m_isInit;

    public event Action<int>? OnQuantityChanged;

    /// <summary>One is shown also where none can be bought any more.</summary>
    private int Most => Math.Clamp(GetRemainingPurchases(m_shopEntry), 1, m_maxQuantity);

    public void Init(ShopEntry? entry, int value)
    {
        m_isInit = false;
        m_shopEntry = entry;
        SetQuantity(value, updateInputField: true);
        // SetQuantity returns early if the number stays the same, but the new offer may have
        // another maximum.
        UpdateButtons();
        m_isInit = true;
    }

    public void SetQuantity(int quantity, bool updateInputField)
    {
        // With a limit of 5 and 3 bought, Most is 2: a typed 7 becomes 2, and the field is
        // rewritten although updateInputField is false.
        int set = Math.Clamp(quantity, 1, Most);
        string text = set.ToString(CultureInfo.InvariantCulture);
        // What was typed may be something else than what is bought.
        if ((updateInputField || set != quantity) && m_quantityText.Value != text)
            m_quantityText.Value = text;
        if (set == m_quantity)
            return;
        m_quantity = set;
        UpdateButtons();
        OnQuantityChanged?.Invoke(set);
    }

    public int GetRemainingPurchases(ShopEntry? entry)
        => entry == null || entry.PurchaseLimit == 0 ? m_maxQuantity : entry.PurchaseLimit - ZepMain.PlayerProfile!.GetPurchaseQuantity(entry.Id);

    protected override void WhenCreated()
    {
        m_decreaseQuantityButton.Click += () => Step(-1);
        m_increaseQuantityButton.Click += () => Step(1);
        m_quantityText.Changed += OnTyped;
        m_quantityText.Ended += _ => Rewrite(); // an empty field while one types is no mistake yet
    }

    private void Step(int by)
    {
        if (m_isInit)
            SetQuantity(m_quantity + by, updateInputField: true);
    }

    private void OnTyped(string text)
    {
        if (!m_isInit || text.Length == 0)
            return;
        // "-3" parses and is clamped to 1. A lone "-" or a number too large for int fails, and the
        // last valid quantity returns.
        if (!int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out int typed))
            Rewrite();
        else if (typed != m_quantity)
            SetQuantity(typed, updateInputField: false);
    }

    private void Rewrite() => SetQuantity(m_quantity, updateInputField: true);

    private void UpdateButtons()
    {
        m_decreaseQuantityButton.Interactable = m_quantity > 1;
        m_increaseQuantityButton.Interactable = m_quantity < Most;
    }
}
