using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

/// <summary>The templates of cards and the materials of rare ones. Each is loaded when it is first needed.</summary>
public sealed partial class PrefabFactory : DataAsset
{
    [Authored] private CachedPrefabPath m_cardSummonPrefab = new();
    [Authored] private CachedPrefabPath m_cardSpellPrefab = new();
    [Authored] private CachedPrefabPath m_cardAoePrefab = new();
    [Authored] private CachedPrefabPath m_cardBonusPaPrefab = new();
    [Authored] private CachedPrefabPath m_cardSeedReservePrefab = new();
    [Authored] private CachedMaterialPath m_materialInfinite1 = new();
    [Authored] private CachedMaterialPath m_materialInfinite2 = new();
    [Authored] private CachedMaterialPath m_materialInfinite3 = new();
    [Authored] private CachedMaterialPath m_materialInfiniteFoil1 = new();
    [Authored] private CachedMaterialPath m_materialInfiniteFoil2 = new();
    [Authored] private CachedMaterialPath m_materialInfiniteFoil3 = new();
    [Authored] private CachedMaterialPath m_materialActiveTrap = new();

    /// <summary>The card in place of all that this version doesn't know.</summary>
    [Authored] public uint StrangerTradingCardId { get; private set; }

    private CachedPrefabPath[] Cards => [m_cardSummonPrefab, m_cardSpellPrefab, m_cardAoePrefab, m_cardBonusPaPrefab, m_cardSeedReservePrefab];

    public CardView CardSummonPrefab => Template<CardView>(m_cardSummonPrefab);
    public CardView CardSpellPrefab => Template<CardView>(m_cardSpellPrefab);
    public CardView CardAoePrefab => Template<CardView>(m_cardAoePrefab);
    public CardView_BonusPa CardBonusPaPrefab => Template<CardView_BonusPa>(m_cardBonusPaPrefab);
    public CardView_SeedReserve CardSeedReservePrefab => Template<CardView_SeedReserve>(m_cardSeedReservePrefab);
    public Material? MaterialActiveTrap => Load(m_materialActiveTrap);

    /// <param name="rank">From 1 to 3; any other number is taken for the nearest.</param>
    /// <param name="foil">Whether the card shines besides.</param>
    public Material? MaterialInfinite(int rank, bool foil) => Load(rank switch
    {
        <= 1 => foil ? m_materialInfiniteFoil1 : m_materialInfinite1,
        2 => foil ? m_materialInfiniteFoil2 : m_materialInfinite2,
        _ => foil ? m_materialInfiniteFoil3 : m_materialInfinite3,
    });

    public CardView GetCardPrefab(CardType cardType)
    {
        switch (cardType)
        {
            case CardType.Summon:
                return CardSummonPrefab;
            case CardType.Spell:
                return CardSpellPrefab;
            case CardType.Aoe:
                return CardAoePrefab;
            default:
                EngineLog.Error($"[PrefabFactory] Unhandled CardType {cardType}");
                return CardSummonPrefab;
        }
    }

    /// <param name="card">The card to show.</param>
    /// <param name="fighter">Whose costs and boosts count; null outside a fight.</param>
    /// <param name="cardRepresentation">The summon on the board that the card describes, if any.</param>
    public CardView CreateCardView(ICardInstance card, ICardPlayer? fighter = null, WithCardInstance? cardRepresentation = null)
    {
        var view = GetCardPrefab(card.CardType).Copy();
        view.SetCardInstance(card, fighter, cardRepresentation);
        return view;
    }

    public CardView CreateCardView(WithCardInstance cardRepresentation, ICardPlayer? fighter) => CreateCardView(cardRepresentation.CardInstance, fighter, cardRepresentation);

    /// <summary>Shows a card on a place that is as large as a card. Pointers don't find it.</summary>
    public CardView LayCard(TradingCardAsset card, Transform place, int instance = 0)
    {
        var view = CreateCardView(new CardInstance(instance, card));
        view.Transform.SetParent(place, default, Vector3.One);
        view.EnableCollider(false);
        view.SceneObject.Active = true;
        return view;
    }

    /// <summary>Has all kinds of cards there before any is shown, so that no frame has to wait for them.</summary>
    public IEnumerator LoadCards()
    {
        foreach (var path in Cards)
        {
            yield return AssetBundleManager.LoadAsset<SceneObject>(AssetBundleUtility.PrefabFactories, path.Asset);
            path.LoadImmediate(AssetBundleUtility.PrefabFactories); // what nobody holds is forgotten
        }
    }

    /// <summary>Lets them go with their pictures, until the next card is shown.</summary>
    public void ForgetCards()
    {
        foreach (var path in Cards)
            path.Unload();
    }

    private static Material? Load(CachedMaterialPath path) => path.LoadImmediate(AssetBundleUtility.PrefabFactories);

    private static T Template<T>(CachedPrefabPath path) where T : Component
        => path.LoadImmediate<T>(AssetBundleUtility.PrefabFactories) is var template && template != null ? template
            : throw new InvalidOperationException($"[PrefabFactory] There is no {typeof(T).Name} named '{path.Asset}'.");
}
