/*
 * Makes card assets from records by filling their private fields, and lets ZepMain.FindTradingCard
 * look them up.
 */
using System.Reflection;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;

namespace Trials;

/// <summary>Lets the client's model know cards by their records alone, without any content.</summary>
internal static class CardModels
{
    public static void Use(GameRecords records)
    {
        // All are made at once; a printing whose card is missing throws here, while an unknown id
        // later gives null.
        var cards = records.TradingCards.Values.ToDictionary(c => c.Id, c => MakeAsset(c.Id, records.Cards[c.DataId]));
        ZepMain.FindTradingCard = id => cards.GetValueOrDefault(id);
    }

    public static TradingCardAsset MakeAsset(TradingCardId id, CardData card)
    {
        var asset = new TradingCardAsset();
        Fill(asset, "m_uuid", id.Value);
        Fill(asset, "m_cardDataAsset", new CardDataAsset { Data = card });
        return asset;
    }

    /// <summary>
    /// Fields are found by name, so renaming one shows only here, as an exception.
    /// </summary>
    private static void Fill(object asset, string field, object value)
        => asset.GetType().GetField(field, BindingFlags.Instance | BindingFlags.NonPublic)!.SetValue(asset, value);
}
