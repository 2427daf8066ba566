using com.corvane.zep.data;
using Com.Corvane.Velor.Client.Corvane.Model;

namespace Corvane.ZEP.Shops;

/// <summary>The articles of the web shop that the game's own shop shows. Nobody fetches them yet.</summary>
public sealed class VelorShopManager
{
    private readonly HashSet<string> m_backofficeKeys = [];

    /// <summary>The articles to be fetched.</summary>
    public IReadOnlySet<string> BackofficeKeys => m_backofficeKeys;

    /// <summary>Those that are there, by their keys.</summary>
    public Dictionary<string, ShopArticle> BackofficeArticles { get; } = [];

    public void UpdateBackofficeEntries(IEnumerable<AbstractShopEntry> entries)
        => m_backofficeKeys.UnionWith(entries.OfType<BackofficeShopEntry>().Select(e => e.Key).OfType<string>());
}
