using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.Albums;

/// <summary>Makes the views of offerings, a template for each kind. The archive that it lies in stays open.</summary>
public sealed partial class OfferingsFactory : DataAsset
{
    [Authored] private PrefabPath m_storyPath = new(), m_puzzlePath = new(), m_booksPath = new(), m_videoPath = new(), m_bonusPath = new(), m_quennelPath = new(), m_questPath = new();

    /// <param name="offering">What to show.</param>
    /// <param name="inCollection">On a page, among others.</param>
    /// <returns>Null when there is no template.</returns>
    public OfferingItemUI? CreateItem(Offering offering, bool inCollection)
    {
        var template = PathFor(offering.Type).LoadImmediate<OfferingItemUI>(AssetBundleUtility.OfferingsUiBundleName);
        if (template == null)
            return null;
        var item = template.Copy();
        item.Set(offering, inCollection);
        return item;
    }

    private PrefabPath PathFor(OfferingType type) => type switch
    {
        OfferingType.Story => m_storyPath,
        OfferingType.Puzzle => m_puzzlePath,
        OfferingType.Book => m_booksPath,
        OfferingType.Video => m_videoPath,
        OfferingType.Treasure => m_bonusPath,
        OfferingType.Quennel => m_quennelPath,
        OfferingType.Quest => m_questPath,
        _ => throw new NotImplementedException($"[OfferingsFactory] Unhandled OfferingType '{type}'."),
    };
}
