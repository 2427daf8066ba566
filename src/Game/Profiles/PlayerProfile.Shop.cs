/*
 * Holds the player's currencies, unopened boosters, shop entries and past purchases, and raises an
 * event when one of them is set through its method. The amount setters store first and notify only
 * on a real difference, whereas the plain properties change a value silently. OnBalance runs
 * through these setters and ends by marking the first balance as received, which happens once per
 * profile.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Corvane.ZEP.Profiles;

/// <summary>What the player pays with, and what there is to buy with it.</summary>
public sealed partial class PlayerProfile
{
    private readonly Dictionary<BoosterId, int> m_boosters = [];
    private Dictionary<ShopEntryId, int> m_purchasedShopEntries = [];
    private bool m_balanceReceived;

    /// <summary>
    /// TellAll also raises these events with now equal to before, so a call does not prove that the
    /// amount has changed.
    /// </summary>
    public delegate void AmountUpdate(uint now, uint before, bool fromReward);

    /// <summary>A change from a reward is shown by whoever shows the reward.</summary>
    public event AmountUpdate? OnZubelsUpdate;

    public event AmountUpdate? OnWheelTokensUpdate;
    public event AmountUpdate? OnFragmentsUpdate;
    public event Action? OnBoosterCountUpdate;

    /// <summary>The first balance is there.</summary>
    public event Action? OnBalanceReceived;

    public event Action? OnShopItemsUpdate;
    public event Action? OnShopPurchasesUpdate;
    public event Action<BuyItemResultEvent>? OnBuyItemResult;

    /// <summary>Set without a word, as the two others.</summary>
    public uint Zubels { get; set; }

    public uint WheelTokens { get; set; }
    public uint Fragments { get; set; }

    /// <summary>Unopened boosters.</summary>
    public IReadOnlyDictionary<BoosterId, int> Boosters => m_boosters;

    public int TotalBoosters => m_boosters.Values.Sum();

    public bool BalanceReceived
    {
        get => m_balanceReceived;
        set
        {
            // Works as a latch: once true it can't be set back, and later balances don't raise the
            // event again.
            if (m_balanceReceived || !value)
                return;
            m_balanceReceived = true;
            OnBalanceReceived?.Invoke();
        }
    }

    /// <summary>What is sold for Zubels.</summary>
    public IReadOnlyDictionary<ShopCategoryId, List<AbstractShopEntry>> ShopItems { get; set; }
        = new Dictionary<ShopCategoryId, List<AbstractShopEntry>>();

    public void SetZubels(uint amount, bool fromReward)
    {
        // Kept for the event, since the property already has the new amount when listeners run.
        // Going from 100 to 150 calls them with now 150 and before 100.
        uint before = Zubels;
        Zubels = amount;
        if (before != amount)
            OnZubelsUpdate?.Invoke(amount, before, fromReward);
    }

    public void SetWheelTokens(uint count, bool fromReward)
    {
        uint before = WheelTokens;
        WheelTokens = count;
        if (before != count)
            OnWheelTokensUpdate?.Invoke(count, before, fromReward);
    }

    public void SetFragments(uint count, bool fromReward)
    {
        uint before = Fragments;
        Fragments = count;
        if (before != count)
            OnFragmentsUpdate?.Invoke(count, before, fromReward);
    }

    public void SetBoosterCount(BoosterId id, int count)
    {
        // A booster without an entry counts as 0, so setting 0 for it adds no entry and raises
        // nothing.
        if (m_boosters.GetValueOrDefault(id) == count)
            return;
        m_boosters[id] = count;
        OnBoosterCountUpdate?.Invoke();
    }

    /// <summary>Boosters that are not named keep their count.</summary>
    public void OnBalance(uint zubels, uint fragments, IEnumerable<BalanceEvent.Types.Booster> boosters)
    {
        // Each setter notifies at once, so listeners to Zubels run while fragments and boosters
        // still have their former values.
        SetZubels(zubels, fromReward: false);
        SetFragments(fragments, fromReward: false);
        foreach (var booster in boosters)
            SetBoosterCount(booster.Id, (int)booster.Quantity);
        // Comes last so that whoever waits for the first balance finds all its amounts stored.
        BalanceReceived = true;
    }

    public void SetPurchasedShopItems(IEnumerable<ShopPurchaseInfo> purchases)
    {
        // Replaces all former purchases. An entry named twice makes ToDictionary throw, which
        // leaves the old dictionary in place and the event unraised.
        m_purchasedShopEntries = purchases.ToDictionary(p => (ShopEntryId)p.ShopEntryId, p => p.Quantity);
        OnShopPurchasesUpdate?.Invoke();
    }

    /// <summary>
    /// The fallback is for an entry that is missing; one stored with quantity 0 gives 0.
    /// </summary>
    public int GetPurchaseQuantity(ShopEntryId id, int otherwise = 0) => m_purchasedShopEntries.GetValueOrDefault(id, otherwise);

    /// <summary>
    /// True for a stored entry even if its quantity is 0.
    /// </summary>
    public bool PurchasedShopEntriesContains(ShopEntryId id) => m_purchasedShopEntries.ContainsKey(id);

    /// <summary>
    /// Searches category by category and returns the first match, or null when no category has the
    /// entry.
    /// </summary>
    public AbstractShopEntry? GetShopItem(ShopEntryId id) => ShopItems.Values.SelectMany(e => e).FirstOrDefault(e => e.Id == id);

    /// <summary>The shop calls it too, when the player can't pay and the server need not be asked.</summary>
    public void OnBuyItemResultEvent(BuyItemResultEvent message) => OnBuyItemResult?.Invoke(message);
}
