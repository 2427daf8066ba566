/*
 * Keeps the gods' assets by god, each with its record's file name and the sounds that go with
 * emotions.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Customisations;

namespace Corvane.ZEP.CardViews;

public partial class GodEmotionSound
{
    [Authored] public GodEmotion Emotion { get; private set; }

    /// <summary>The name of an audio event.</summary>
    [Authored] public string Sound { get; private set; } = "";
}

public partial class GodDataAsset : SerializableData<GodConfigData>
{
    [Authored] private God m_type;
    [Authored] private bool m_man;
    [Authored] private List<GodEmotionSound> m_emotionSounds = [];

    public God Type => m_type;
    public bool IsMan => m_man;

    public override string GetFileName() => $"gods/{m_type}.json";

    /// <summary>
    /// The first entry for an emotion counts; null when there is none.
    /// </summary>
    public string? GetEmotionSound(GodEmotion emotion) => m_emotionSounds.Find(s => s.Emotion == emotion)?.Sound;
}

/// <summary>A god's record is read by who first needs it.</summary>
public sealed class GodDataDictionary : DataDictionary<God, GodDataAsset>
{
    public GodDataAsset? GetGodData(God god) => Find(god);

    /// <summary>
    /// Doesn't read the record, so Data may be null until LoadData is called. The key comes from
    /// the asset itself.
    /// </summary>
    private protected override bool TryAdd(GodDataAsset asset) => Add(asset.Type, asset);
}
