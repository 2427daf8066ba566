/*
 * Names the JSON files of the quick-chat and card-pool settings; CardPools reads Data without a
 * null check, so its record must be loaded first.
 */
using com.corvane.zep.data;

namespace Corvane.ZEP.CardViews;

/// <summary>How many quick-chat messages a player may send.</summary>
public partial class FastChatConfigurationAsset : SerializableData<FastChatConfigData>
{
    public override string GetFileName() => "config/FastChatConfiguration.json";
}

public partial class CardPoolConfiguration : SerializableData<CardPoolConfigData>
{
    public IReadOnlyList<CardPool> CardPools => Data!.CardPools;

    public override string GetFileName() => "config/CardPoolConfiguration.json";
}
