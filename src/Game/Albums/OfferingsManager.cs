using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP.Albums;

public enum OfferingStatus { Locked, NewlyOwned, Owned }

public enum OfferingSheetState { Running, Done, Rewarded }

/// <summary>What the player has of the album. So far only what the server tells; where offerings come from and how they look is to follow.</summary>
public sealed class OfferingsManager : PlayerData
{
    private readonly Dictionary<OfferingId, OfferingStatus> m_offerings = [];
    private readonly Dictionary<OfferingSheetId, OfferingSheetState> m_sheets = [];
    private IReadOnlyList<OfferingsSheetAsset> m_pages = [];

    public event Action<OfferingId, OfferingStatus>? OnOfferingStateChanged;

    /// <summary>All that the player owns is known.</summary>
    public event Action? OnOfferingsLoaded;

    public event Action<OfferingSheetId, OfferingSheetState>? OnOfferingSheetStateChanged;

    /// <summary>Those that the player hasn't looked at yet.</summary>
    public int NewlyOwnedCount => m_offerings.Values.Count(s => s == OfferingStatus.NewlyOwned);

    /// <summary>The pages of the album, whose records are loaded.</summary>
    public void Initialize(IReadOnlyList<OfferingsSheetAsset> pages) => m_pages = pages;

    public IReadOnlyList<OfferingsSheetAsset> GetSheets(OfferingType type) => [.. m_pages.Where(p => p.OfferingType == type).OrderBy(p => p.DisplayOrder)];

    /// <summary>The player has seen it: the mark goes at once, and the server hears of it.</summary>
    public void RevealOffering(OfferingId id)
    {
        if (GetState(id) != OfferingStatus.NewlyOwned)
            return;
        SetState(id, OfferingStatus.Owned);
        ZepMain.OfferingsFrame?.RevealOffering(id);
    }

    public OfferingStatus GetState(OfferingId id) => m_offerings.GetValueOrDefault(id);

    public OfferingSheetState GetSheetState(OfferingSheetId id) => m_sheets.GetValueOrDefault(id);

    public void SetState(OfferingId id, OfferingStatus status)
    {
        if (GetState(id) == status)
            return;
        m_offerings[id] = status;
        OnOfferingStateChanged?.Invoke(id, status);
    }

    public void SetSheetState(OfferingSheetState state, IEnumerable<OfferingSheetId> sheets)
    {
        foreach (var sheet in sheets)
        {
            m_sheets[sheet] = state;
            OnOfferingSheetStateChanged?.Invoke(sheet, state);
        }
    }

    /// <summary>Begins the album anew with what the player owns.</summary>
    public void SetOfferingsOwned(IEnumerable<OfferingId> owned, IEnumerable<OfferingId> newlyOwned)
    {
        Forget();
        foreach (var id in owned)
            m_offerings[id] = OfferingStatus.Owned;
        foreach (var id in newlyOwned)
            m_offerings[id] = OfferingStatus.NewlyOwned;
        OnOfferingsLoaded?.Invoke();
    }

    protected override void Forget()
    {
        m_offerings.Clear();
        m_sheets.Clear();
    }
}
