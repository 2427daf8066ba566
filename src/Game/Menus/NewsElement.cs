/*
 * Fills one tile with an article: picture, shortened texts and link. SetInfo may run again on the
 * same tile, so it sets each part anew; the picture arrives through OnImageRequestResponse.
 */
using Com.Corvane.Velor.Client.Corvane.Model;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Shops;

namespace Corvane.ZEP.Menus;

/// <summary>An article with its picture.</summary>
public sealed partial class NewsElement : Component, IHttpImageReceiver
{
    private const int LONGEST_TITLE = 35, LONGEST_DESCRIPTION = 95;
    private const float FADE_SECONDS = 0.5f;

    [Authored] private RawImage m_imageIllu;
    [Authored] private Text m_title;
    [Authored] private Text? m_description;
    [Authored] private Text m_link;
    [Authored] private Button m_linkButton;
    [Authored] private SceneObject m_linkLayout;

    /// <summary>
    /// Read at the press, so the one handler from WhenStarted serves whichever article was set
    /// last.
    /// </summary>
    private string m_url = "";

    public event Action<string>? OnLinkClick;

    public void SetInfo(CmsArticle article)
    {
        SetImage(article.image_url);
        string name = article.name ?? "";
        m_title.Value = PlayerPreferences.UseMobileUI ? ShortenText(name, LONGEST_TITLE) : name;
        // A long title takes the description's place, and a small screen has room for the title only.
        string description = PlayerPreferences.UseMobileUI || name.Length > LONGEST_TITLE ? "" : ShortenText(article.DecodeBaseline(), LONGEST_DESCRIPTION);
        if (m_description != null)
        {
            m_description.Value = description;
            m_description.SceneObject.Active = description.Length > 0;
        }
        m_url = article.url ?? "";
        m_linkLayout.Active = m_url.Length > 0;
    }

    /// <summary>
    /// The limit counts the characters kept, not the result: with 35, a title of 36 becomes 35 plus
    /// the five of the mark, 40 in all, while one of 35 stays whole.
    /// </summary>
    public static string ShortenText(string text, int max) => text.Length > max ? text[..max] + "[...]" : text;

    public void OnImageRequestResponse(Texture? texture, bool reuseCash) => WebPicture.ShowIn(m_imageIllu, texture, reuseCash ? 0 : FADE_SECONDS);

    protected override void WhenStarted() => m_linkButton.Click += () => OnLinkClick?.Invoke(m_url);

    private void SetImage(string? url)
    {
        // Clears the former article's picture first, so that it doesn't stand beside the new text
        // until the request is answered.
        WebPicture.ShowIn(m_imageIllu, null, 0);
        HttpImageManager.Instance.GetTexture(UIMenu.NewsUI, this, url);
    }
}
