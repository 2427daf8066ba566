/*
 * Ties album entries and album pages to their JSON records: the authored number leads to the file,
 * and once a record is loaded, its own id takes over.
 */
using com.corvane.zep.data;

namespace Corvane.ZEP.CardViews;

/// <summary>The parts of the album.</summary>
public enum OfferingType { Story, Puzzle, Book, Video, Treasure, Quennel, Card, Quest }

public partial class OfferingAsset : SerializableData<OfferingData>
{
    [Authored] private uint m_id;

    public OfferingId Id => Data?.Id ?? m_id;

    /// <summary>
    /// Built from m_id, not Id, since the path is needed before there is a record.
    /// </summary>
    public override string GetFileName() => $"offerings/{m_id}.json";
}

/// <summary>A page of the album.</summary>
public partial class OfferingsSheetAsset : SerializableData<OfferingSheetData>
{
    [Authored] private uint m_id;

    public OfferingSheetId Id => Data?.Id ?? m_id;

    [Authored] public int DisplayOrder { get; private set; }
    [Authored] public OfferingType OfferingType { get; private set; }

    public override string GetFileName() => $"offeringSheets/{m_id}.json";
}
