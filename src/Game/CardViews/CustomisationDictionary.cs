/*
 * Describes what a player can show in a fight, one class for each kind, and finds it by number.
 * CustomisationDictionary.LoadData loads the record of each listed asset and indexes it by Id; the
 * getters, the defaults and the slot check read that index, so LoadData has to run before them.
 * The same number picks the JSON file and, behind a prefix, the keys of the translated texts.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Customisations;

namespace Corvane.ZEP.CardViews;

/// <summary>Something to show of oneself in a fight.</summary>
public abstract partial class Customisation : SerializableData<CustomisationData>
{
    [Authored] private uint m_uuid;

    public CustomisationId Id => m_uuid;

    /// <summary>Orders lists; -1 until it is set.</summary>
    [Authored] public int UISortingWeight { get; private set; } = -1;

    public abstract CustomisationType GetCustomType();

    /// <summary>A name alone doesn't tell what kind of thing it is, and a line of the chat has none.</summary>
    public string GetRewardText()
    {
        // A chat line gives only the text of its kind; the others look up their own name and pass
        // it into that text. Kinds not listed here are worded as trophies.
        return GetCustomType() switch
        {
            CustomisationType.ChatDialog => GameSingleton.GetText("REWARD_CHAT_LINE"),
            CustomisationType.ChatEmote => Name("REWARD_CHAT_FACE"),
            CustomisationType.Pedestal => Name("REWARD_PEDESTAL"),
            _ => Name("REWARD_TROPHY"),
        };

        string Name(string kind) => GameSingleton.GetText(kind, GameSingleton.GetText($"{LanguageConstants.PREFIX_CUSTOMISATION_NAME}{Id}"));
    }

    public override string GetFileName() => $"customisation/{m_uuid}.json";
}

public partial class PedestalCustomisation : Customisation
{
    [Authored] private SpritePath m_spritePath = new();
    [Authored] private SpritePath m_previewSpritePath = new();
    [Authored] private SpritePath m_medallionSpritePath = new();
    [Authored] private SpritePath m_medallionPreviewSpritePath = new();

    /// <summary>
    /// The medallion pictures are the mobile ones. SpritePath and PreviewSpritePath below lead
    /// here, so the standalone pictures are reached only through their own properties.
    /// </summary>
    public SpritePath MobileSpritePath => m_medallionSpritePath;
    public SpritePath MobilePreviewSpritePath => m_medallionPreviewSpritePath;
    public SpritePath StandaloneSpritePath => m_spritePath;
    public SpritePath StandalonePreviewSpritePath => m_previewSpritePath;

    // The mobile layout is the one in use.
    public SpritePath SpritePath => MobileSpritePath;
    public SpritePath PreviewSpritePath => MobilePreviewSpritePath;

    public override CustomisationType GetCustomType() => CustomisationType.Pedestal;
}

public partial class TrophyCustomisation : Customisation
{
    [Authored] public SpritePath SpritePath { get; private set; } = new();
    [Authored] public SpritePath PreviewSpritePath { get; private set; } = new();

    public override CustomisationType GetCustomType() => CustomisationType.Trophy;

    public string GetDisplayText() => GameSingleton.GetText($"{LanguageConstants.PREFIX_CUSTOMISATION_TROPHY_DESCRIPTION}{Id}");
}

public partial class ChatDialogCustomisation : Customisation
{
    // The line in which a player tells how many fights he won and lost.
    private const uint SCORE = 875;

    [Authored] private GodEmotion m_emotion;

    /// <summary>The god's sound that goes with the line.</summary>
    public GodEmotion GetEmotion() => m_emotion;

    public override CustomisationType GetCustomType() => CustomisationType.ChatDialog;

    /// <param name="victories">Of who says it; 0 where nobody does.</param>
    /// <param name="defeats">Likewise.</param>
    public string GetDisplayText(int victories = 0, int defeats = 0)
    {
        string key = $"{LanguageConstants.PREFIX_FASTCHAT_ENTRY}{Id}";
        // Only the score line passes the counts to its text, victories first; for other lines they
        // are ignored.
        return Id == SCORE ? GameSingleton.GetText(key, victories, defeats) : GameSingleton.GetText(key);
    }
}

public partial class ChatEmoteCustomisation : Customisation
{
    [Authored] private string m_animName = "";

    public string AnimationName => m_animName;

    [Authored] public SpritePath PreviewSpritePath { get; private set; } = new();
    [Authored] public PrefabPath EmotePrefab { get; private set; } = new();

    public override CustomisationType GetCustomType() => CustomisationType.ChatEmote;
}

public partial class CustomisationDictionary : DataAsset
{
    [Authored] private List<Customisation> m_custoDictionary = [];

    private readonly Dictionary<uint, Customisation> m_customisations = [];
    private DefaultCustos? m_defaultCustos;

    /// <summary>
    /// Built on first use and kept until the next LoadData. Data can't be null here, as LoadData
    /// indexes a record only after checking it.
    /// </summary>
    public DefaultCustos DefaultCustomisations => m_defaultCustos ??= new(m_customisations.Values.Select(c => c.Data!));

    public IEnumerable<Customisation> All => m_customisations.Values;

    /// <summary>False, with a line in the log, when a record is missing or a number stands for two.</summary>
    public bool LoadData()
    {
        // Both caches are emptied first, so a second load neither reports its own earlier entries
        // as duplicates nor keeps the old defaults.
        m_defaultCustos = null;
        m_customisations.Clear();
        foreach (var customisation in m_custoDictionary)
        {
            customisation.LoadData();
            // Loading stops at the first failure, and what was indexed before it stays. With the
            // numbers 3, 5, 5, 8 the index holds 3 and 5, 8 is never reached, and the result is
            // false.
            if (customisation.Data == null)
                return false;
            if (m_customisations.TryAdd(customisation.Id.Value, customisation))
                continue;
            EngineLog.Error($"[CustomisationDictionary] Two customisations have the number {customisation.Id}.");
            return false;
        }
        return true;
    }

    /// <summary>Null for an empty slot, and, with a line in the log, for an unknown number.</summary>
    public Customisation? GetCustomisation(uint id) => id == CustomisationSlots.NO_CUSTO ? null : Find<Customisation>(id, "Could not find customisation");

    /// <summary>
    /// Unlike GetCustomisation, these four don't treat NO_CUSTO apart: it is looked up, and logged
    /// if not found, like another number.
    /// </summary>
    public PedestalCustomisation? GetPedestal(uint id) => Find<PedestalCustomisation>(id, "Coult not find pedestal customisation");
    public TrophyCustomisation? GetTrophy(uint id) => Find<TrophyCustomisation>(id, "Coult not find trophy customisation");
    public ChatDialogCustomisation? GetChatDialog(uint id) => Find<ChatDialogCustomisation>(id, "Coult not find chat dialog customisation");
    public ChatEmoteCustomisation? GetChatEmote(uint id) => Find<ChatEmoteCustomisation>(id, "Coult not find chat emote customisation");

    /// <summary>
    /// An empty slot and an unknown number both count as not found here, but only the unknown one
    /// leaves a line in the log.
    /// </summary>
    public SlotsValidity CheckSlotsValidity(IReadOnlyDictionary<CustomisationSlotType, uint> slots)
        => CustomisationSlots.CheckSlotsValidity(slots, id => GetCustomisation(id) != null);

    /// <summary>
    /// Fails alike for an unknown number and for one of another kind: GetPedestal with a trophy's
    /// number logs the problem and returns null.
    /// </summary>
    private T? Find<T>(uint id, string problem) where T : Customisation
    {
        if (m_customisations.GetValueOrDefault(id).Is(out T? found))
            return found;
        EngineLog.Error($"[CustomisationDictionary] {problem}: {id}");
        return null;
    }
}
