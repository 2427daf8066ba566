/*
 * Keeps the extensions by identifier and lists those that the shop or the collection shows, in the
 * order their records give.
 */
using com.corvane.zep.data;

namespace Corvane.ZEP.CardViews;

public partial class ExtensionAsset : SerializableData<Extension>
{
    [Authored] private uint m_uuid;

    public ExtensionId Id => m_uuid;

    public override string GetFileName() => $"extension/{m_uuid}.json";
}

public sealed class ExtensionsDictionary : DataDictionary<ExtensionId, ExtensionAsset>
{
    /// <summary>
    /// Lets an archive without extensions count as success, and keeps the log silent when the
    /// assets can't be had.
    /// </summary>
    private protected override bool MayBeEmpty => true;

    public ExtensionAsset? GetExtension(ExtensionId id) => Find(id);
    public IEnumerable<ExtensionAsset> GetSortedVisibleExtensionsInShop() => Sorted(e => e.VisibleInShop);
    public IEnumerable<ExtensionAsset> GetSortedVisibleExtensionsInCollection() => Sorted(e => e.VisibleInCollection);

    private protected override bool TryAdd(ExtensionAsset asset) => TryLoad(asset, "extension") && Add(asset.Id, asset);

    /// <summary>
    /// Data is there because TryAdd stores only assets whose record was read. The query runs anew
    /// at each enumeration, and equal Order values keep their sequence.
    /// </summary>
    private IEnumerable<ExtensionAsset> Sorted(Func<Extension, bool> visible) => this.Where(e => visible(e.Data!)).OrderBy(e => e.Data!.Order);
}
