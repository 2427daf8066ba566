using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

/// <summary>The icons that explain what a card can do.</summary>
public enum CardCapacity
{
    Appearance, Death, Chief, FirstStrike, Resist, Intargetable, Armor, Range, Counter, Charge, _Fidelity, Finish, HeadsOrTails, Silence, PierceArmor,
    Stunned, Attack, Trap, IsWounded, Teleport, BodyGuard, Aegrin, PM, Pull, LifeSteal, Statue, PV, Seed, Bush, AP, APReserve, Repulse, Resurrection,
    Dice6, FlipACoin, Skellish, Token, Drevrager, Loot, Rooted, CardTrap, Morbane, Vulnerability, Invulnerable, OutNumbered, BoneHeap, Horde, Side,
    Rally, Glyph, Fratrie, SeedReserve, Honor, Dishonor, OpponentDeath,
}

/// <summary>Why a card's tooltip shows another card.</summary>
public enum LinkedCardCapacity { Summon, Draw, Transform, SeedReserve }

/// <summary>How a card looks and moves in a fight; each kind of card has its own.</summary>
public abstract partial class CardModelDefinition : DataAsset;

/// <summary>The rules of a card, with what its views show of them.</summary>
public partial class CardDataAsset : SerializableData<CardData>
{
    [Authored] private uint m_uuid;
    [Authored] private string m_modelName = "";
    [Authored] private List<CardCapacity> m_capacities = [];
    [Authored] private Dictionary<LinkedCardCapacity, List<uint>> m_linkedCardCapacities = [];

    public CardDataId Id => m_uuid;
    public string ModelName => m_modelName;
    public IReadOnlyList<CardCapacity> Capacities => m_capacities;
    public IReadOnlyDictionary<LinkedCardCapacity, List<uint>> LinkedCardCapacityDico => m_linkedCardCapacities;
    public bool HasCapacities => m_capacities.Count > 0 || m_linkedCardCapacities.Count > 0;

    /// <summary>There only while something shows the card in a fight.</summary>
    public CardModelDefinition? ModelDefinition { get; private set; }

    /// <summary>The record must be loaded.</summary>
    public CardType Type => Data!.CardType;

    public bool IsSpellOrSummonOrAoe => Type is CardType.Summon or CardType.Spell or CardType.Aoe;
    public bool IsInternalUtilsCard => Type is CardType.GameRules or CardType.EffectTemplate;

    public string DisplayName => GameSingleton.GetText($"{LanguageConstants.PREFIX_CARD_NAME}{m_uuid}");

    /// <summary>With marks for numbers, which <see cref="CardViewHelper"/> fills.</summary>
    public string DisplayDescription => GameSingleton.GetText($"{LanguageConstants.PREFIX_CARD_DESC}{m_uuid}");

    public override string GetFileName() => $"cards/{m_uuid}.json";

    public void UnloadModelDefinition() => ModelDefinition = null;

    public IEnumerator LoadModelDefinition()
    {
        if (ModelDefinition != null)
            yield break;
        if (!IsSpellOrSummonOrAoe)
        {
            EngineLog.Warning($"Tried to load Model Definition of an unhandled card type: {Type}");
            yield break;
        }
        if (m_modelName.Length == 0)
            yield break;

        string archive = ModelArchive();
        var opened = AssetBundleManager.LoadAssetBundle(archive, true);
        if (opened == null)
            yield break;
        try
        {
            yield return opened;
            if (opened.Error != null)
            {
                LogFailure(opened.Error);
                yield break;
            }
            var loaded = AssetBundleManager.LoadAsset<CardModelDefinition>(archive, m_modelName);
            yield return loaded;
            if (loaded.Error == null)
                ModelDefinition = (CardModelDefinition?)loaded.Asset;
            else
                LogFailure(loaded.Error);
        }
        finally
        {
            // What was taken lives on without the archive. One that failed to open was given back already.
            if (opened.Error == null)
                AssetBundleManager.UnloadAssetBundle(archive, false, true);
        }
    }

    private string ModelArchive() => Data switch
    {
        AoeCardData area => AssetBundleUtility.GetAoeBundleName(area.AoeType),
        SpellCardData spell => AssetBundleUtility.GetSpellBundleName(spell.GodType),
        _ => AssetBundleUtility.GetSummonBundleName(m_modelName),
    };

    private void LogFailure(string error) => EngineLog.Error($"Failed to load {Type}Definition with name '{m_modelName}': {error}");
}
