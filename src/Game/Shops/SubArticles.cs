using com.corvane.zep.data;
using Com.Corvane.Velor.Client.Corvane.Model;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Shops;

/// <summary>A packet in the shop, or several of one kind.</summary>
public sealed partial class BoosterSubArticle : Component
{
    // What a family needs beside other goods.
    private const float FAMILY_WIDTH = 310;

    [Authored] private Text? m_description;
    [Authored] private VectorClip m_anim;

    /// <summary>Others of its kind, who come along when there are several.</summary>
    [Authored] private List<VectorClip> m_companions = [];

    public void Init(BoosterId id, bool longDescription, int quantity)
    {
        for (int i = 0; i < m_companions.Count; i++)
            m_companions[i].SceneObject.Active = i < quantity - 1;
        if (quantity > 1 && Get<LayoutSize>().Is(out LayoutSize? size))
            size.MinWidth = size.PreferredWidth = FAMILY_WIDTH;
        if (m_description == null)
            return;
        string text = GameSingleton.GetText(i18nTextKey.QUANTITY, quantity.ToString(CultureInfo.InvariantCulture));
        m_description.Value = longDescription ? $"{i18n.DisplayedName(id)} {text}" : text;
        m_description.SceneObject.Active = quantity > m_companions.Count + 1; // others can be counted
    }

    /// <summary>Leaves room for something larger.</summary>
    public void Shrink(float scale, float width)
    {
        ((RectTransform)Transform).Pivot = new(0.5f, 0);
        Transform.LocalScale = new(scale);
        if (Get<LayoutSize>().Is(out LayoutSize? size))
            size.MinWidth = size.PreferredWidth = width;
    }

    /// <summary>Also for the canvas of its own.</summary>
    public void OverrideAnimSortingOrder(int order)
    {
        if (Get<Canvas>().Is(out Canvas? canvas))
            canvas.Order = order;
        SetSortingOrder(order);
    }

    public void SetSortingOrder(int order)
    {
        foreach (var clip in m_companions.Append(m_anim))
        {
            clip.Order = order;
            clip.Reload();
        }
    }
}

/// <summary>What dresses a god, in the shop.</summary>
public sealed partial class CustomisationSubArticle : Component
{
    [Authored] private Image m_image;

    /// <summary>For a line of the quick chat, which has no picture but its words.</summary>
    [Authored] private SceneObject? m_bubble;
    [Authored] private Text? m_line;

    public void Init(Customisation customisation)
    {
        bool isLine = customisation.Is(out ChatDialogCustomisation? line);
        if (m_bubble != null)
            m_bubble.Active = isLine;
        if (isLine && m_line != null)
            m_line.Value = line!.GetDisplayText();
        Run(Show(PreviewOf(customisation)));
    }

    /// <summary>Null for what has no picture, as a line has none.</summary>
    public static SpritePath? PreviewOf(Customisation? customisation)
    {
        if (customisation.Is(out PedestalCustomisation? pedestal))
            return pedestal.PreviewSpritePath;
        if (customisation.Is(out TrophyCustomisation? trophy))
            return trophy.PreviewSpritePath;
        return customisation.Is(out ChatEmoteCustomisation? emote) ? emote.PreviewSpritePath : null;
    }

    private IEnumerator Show(SpritePath? path)
    {
        m_image.SceneObject.Active = false;
        if (path == null)
            yield break;
        yield return this.HoldArchive(AssetBundleUtility.CustomisationBundle);
        m_image.Sprite = path.LoadImmediate(AssetBundleUtility.CustomisationBundle);
        m_image.SceneObject.Active = m_image.Sprite != null;
    }
}

/// <summary>An article of the web shop, as its maker has drawn it.</summary>
public sealed partial class BackofficeSubArticle : Component
{
    [Authored] private HttpImage? m_image;
    [Authored] private HttpImage? m_promo;

    public void Init(ShopArticle article)
    {
        if (m_image != null)
            m_image.Url = article.MediaImageUrl();
        if (m_promo != null)
            m_promo.Url = article.PromoImageUrl();
    }
}

public sealed partial class WheelTokenSubArticle : Component
{
    [Authored] private Text? m_description;

    public void Init(int quantity, bool longDescription)
    {
        if (m_description == null)
            return;
        string text = GameSingleton.GetText(i18nTextKey.QUANTITY, quantity.ToString(CultureInfo.InvariantCulture));
        m_description.Value = longDescription ? $"{GameSingleton.GetText(i18nTextKey.WHEEL_TOKEN_ITEM)} {text}" : text;
        m_description.SceneObject.Active = quantity > 1;
    }
}

/// <summary>A god who comes with an offer, on his own pedestal.</summary>
public sealed partial class GodSubArticle : Component
{
    [Authored] private Transform m_place;

    public void Init(God god)
    {
        m_place.DestroyChildren();
        var assets = GameSingleton.Instance.GodUIAssetDictionnary.Find(god);
        if (assets != null && assets.DeckSelectionPreviewGod is var figure && figure != null)
            figure.Copy(m_place);
    }
}
