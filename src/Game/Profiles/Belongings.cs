using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Games.RewardPublicProtocol;

namespace Corvane.ZEP.Profiles;

/// <summary>
/// What the player had when he asked the server for something. If the link is lost before the answer, the account that comes with the next
/// one is compared with it, and tells what became of that.
/// </summary>
public sealed class Belongings(PlayerProfile player)
{
    private readonly Dictionary<BoosterId, int> m_boosters = new(player.Boosters);
    private readonly Dictionary<TradingCardId, int> m_cards = new(player.Cards);

    public uint Zubels { get; } = player.Zubels;

    public uint Fragments { get; } = player.Fragments;

    public uint WheelTokens { get; } = player.WheelTokens;

    public int CountOf(BoosterId booster) => m_boosters.GetValueOrDefault(booster);

    public int CountOf(TradingCardId card) => m_cards.GetValueOrDefault(card);

    /// <summary>What has come in since then, of all that a wheel gives; null for nothing.</summary>
    public Reward? FindPrize(PlayerProfile now)
    {
        var prize = new Reward();
        foreach (var (booster, count) in now.Boosters)
            prize.BoosterUUID.AddRepeated(booster.Value, Math.Max(0, count - CountOf(booster)));
        if (now.Zubels > Zubels)
            prize.Zubels = (int)(now.Zubels - Zubels);
        if (now.Fragments > Fragments)
            prize.Fragments = (int)(now.Fragments - Fragments);
        return prize.CalculateSize() == 0 ? null : prize;
    }

    /// <summary>The cards that have come in since then, each copy by itself.</summary>
    public List<TradingCardAsset> FindCards(PlayerProfile now)
        => [.. now.Cards.SelectMany(c => Enumerable.Repeat(GameSingleton.Instance.GetTradingCard(c.Key), Math.Max(0, c.Value - CountOf(c.Key)))).OfType<TradingCardAsset>()];
}
