using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Texts;

namespace Corvane.ZEP.Shops;

/// <summary>Says what is in the packets of an offer.</summary>
public sealed partial class BoosterDetails : Component
{
    private readonly List<BoosterDetailEntry> m_detailList = [];

    [Authored] private Text m_title;
    [Authored] private Text m_extensionDesc;
    [Authored] private Transform m_container;
    [Authored] private SceneObject m_entryTemplate;

    private int m_nbDetailVisible;

    public void SetInfo(IReadOnlyDictionary<BoosterId, int> boosters)
    {
        foreach (var entry in m_detailList)
            entry.SceneObject.Active = false;
        m_nbDetailVisible = 0;
        var count = ShopHelper.GetBoosterCount(boosters);
        m_title.SceneObject.Active = count.TotalBoosters > 0;
        m_title.Value = GameSingleton.GetText(i18nTextKey.SHOP_BOOSTER_DETAILS_TITLE, count.TotalCards);
        foreach (var (id, number) in boosters.Where(b => b.Value > 0))
        {
            var booster = GameSingleton.Instance.BoostersDictionary.GetBooster(id);
            if (booster != null)
                AddLine(booster, number);
        }
        m_extensionDesc.SceneObject.Active = boosters.Count == 1;
        if (boosters.Count == 1)
            m_extensionDesc.Value = i18n.DisplayedExtentionDesc(boosters.Keys.Single());
    }

    private void AddLine(BoosterAsset booster, int count)
    {
        if (m_nbDetailVisible == m_detailList.Count)
            m_detailList.Add(m_entryTemplate.Copy(m_container).Get<BoosterDetailEntry>()!);
        var entry = m_detailList[m_nbDetailVisible++];
        entry.SceneObject.Active = true;
        entry.Init(booster.Type switch
        {
            BoosterType.GOLD => CardRarity.Infinite,
            BoosterType.SILVER => CardRarity.Ellundic,
            _ => CardRarity.Gold,
        }, i18n.DisplayedCardsRarityDesc(booster.Id, count));
    }
}

public sealed partial class BoosterDetailEntry : Component
{
    [Authored] private Image m_rarity;
    [Authored] private Text m_description;

    public void Init(CardRarity rarity, string text)
    {
        m_rarity.Sprite = GemOf(rarity);
        m_rarity.SceneObject.Active = m_rarity.Sprite != null;
        m_description.Value = text;
    }

    private static Sprite? GemOf(CardRarity rarity)
    {
        var gem = ZepMain.DeckConfiguration!.GetRarityGemData(rarity);
        return gem == null ? null : gem.Sprite;
    }
}
