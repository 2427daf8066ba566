using System.Net;
using System.Text.RegularExpressions;
using Com.Corvane.Velor.Client.Corvane.Model;

namespace Corvane.ZEP.Shops;

public static partial class ShopExtensions
{
    /// <summary>An article's teaser as plain text.</summary>
    public static string DecodeBaseline(this CmsArticle? article) => Tag().Replace(WebUtility.HtmlDecode(article?.baseline ?? ""), "");

    [GeneratedRegex("<[^>]*>")]
    private static partial Regex Tag();
}
