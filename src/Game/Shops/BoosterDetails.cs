/*
 * Fills a panel with a line for each god and each known kind of packet in an offer. SetInfo can be
 * called repeatedly: it hides the old lines, and AddLine then takes them into use again from the
 * front, copying the template only when none is left. FitLines comes last, because it scales the
 * container by the number of lines shown. BoosterDetailEntry is one such line, a picture beside a
 * text.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Shops;

/// <summary>Says what is in the packets of an offer, and who comes with them.</summary>
public sealed partial class BoosterDetails : Component
{
    // Lines that have room below the title.
    private const int ROOM = 2;

    /// <summary>
    /// It only grows. The first m_nbDetailVisible entries are in use and the rest are switched off,
    /// so that number is also the index of the next free entry.
    /// </summary>
    private readonly List<BoosterDetailEntry> m_detailList = [];

    [Authored] private Text m_title;
    [Authored] private Text m_extensionDesc;
    [Authored] private Transform m_container;
    [Authored] private SceneObject m_entryTemplate;

    private int m_nbDetailVisible;
    /// <summary>
    /// The container's size before the first fitting. FitLines resizes the container, so measuring
    /// it again would add one change to another.
    /// </summary>
    private Vector2? m_size;

    public void SetInfo(IReadOnlyDictionary<BoosterId, int> boosters, IReadOnlyList<God> gods)
    {
        foreach (var entry in m_detailList)
            entry.SceneObject.Active = false;
        m_nbDetailVisible = 0;
        var count = ShopHelper.GetBoosterCount(boosters);
        m_title.SceneObject.Active = count.TotalBoosters + gods.Count > 0;
        m_title.Value = gods.Count > 0 ? GameSingleton.GetText(i18nTextKey.SHOP_ITEM_DETAIL_CONTENT) : GameSingleton.GetText(i18nTextKey.SHOP_BOOSTER_DETAILS_TITLE, count.TotalCards);
        foreach (var god in gods)
            AddLine().Init(god);
        foreach (var (id, number) in boosters.Where(b => b.Value > 0))
        {
            // A kind that the game doesn't know gets no line.
            var booster = GameSingleton.Instance.GetBooster(id);
            if (booster != null)
                AddLine(booster, number);
        }
        m_extensionDesc.SceneObject.Active = boosters.Count == 1 && gods.Count == 0;
        // Single throws unless there is exactly one key, so it must stay behind this check.
        if (boosters.Count == 1)
            m_extensionDesc.Value = i18n.DisplayedExtentionDesc(boosters.Keys.Single());
        FitLines();
    }

    /// <summary>The more there are, the smaller they are written.</summary>
    private void FitLines()
    {
        var lines = (RectTransform)m_container;
        m_size ??= lines.Rect.Size;
        // Up to 2 lines give 3 / 3 = 1, so the text never grows. 5 lines give 3 / 6 = 0.5: the
        // container becomes twice as large and is drawn at half scale, which fills the same room.
        float share = (1 + ROOM) / (1f + Math.Max(ROOM, m_nbDetailVisible));
        lines.SetSize(m_size.Value / share);
        lines.LocalScale = new(share);
    }

    private BoosterDetailEntry AddLine()
    {
        if (m_nbDetailVisible == m_detailList.Count)
            m_detailList.Add(m_entryTemplate.Copy(m_container).Get<BoosterDetailEntry>()!);
        var entry = m_detailList[m_nbDetailVisible++];
        entry.SceneObject.Active = true;
        return entry;
    }

    /// <summary>
    /// Only the type GOLD gets the gold gem; every other type gets the silver one.
    /// </summary>
    private void AddLine(BoosterAsset booster, int count)
    {
        // What each of these packets has at least, as its words say.
        AddLine().Init(booster.Type == BoosterType.GOLD ? CardRarity.Gold : CardRarity.Silver, i18n.DisplayedCardsRarityDesc(booster.Id, count));
    }
}

public sealed partial class BoosterDetailEntry : Component
{
    [Authored] private Image m_rarity;
    [Authored] private Text m_description;

    public void Init(CardRarity rarity, string text) => Show(GemOf(rarity), text);

    public void Init(God god)
        => Show(GameSingleton.Instance.GodUIAssetDictionnary.GetCommonAsset(god, GodCommonUIAssetType.GodSelection), GameSingleton.GetText("UI_SHOP_GOD_INSIDE", i18n.DisplayedText(god)));

    private void Show(Sprite? picture, string text)
    {
        m_rarity.Sprite = picture;
        // Without a picture the image is hidden, and the text stands alone.
        m_rarity.SceneObject.Active = picture != null;
        m_description.Value = text;
    }

    private static Sprite? GemOf(CardRarity rarity)
    {
        var gem = ZepMain.DeckConfiguration!.GetRarityGemData(rarity);
        return gem == null ? null : gem.Sprite;
    }
}
