using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>The cards that few decks have: golden and rarer ones, and those of the dungeons.</summary>
internal static class BetterCards
{
    // What everybody takes who has found it.
    private static readonly CardDataId[] s_favourites = [3011, 3013, 3034, 3014, 3017];

    public static bool IsBetter(CardData card)
        => card.Rarity is CardRarity.Gold or CardRarity.Ellundic or CardRarity.Infinite || card.Exclusivity == ExclusivityType.Dungeon;

    /// <summary>Puts so many into a deck, in place of its cheapest common cards.</summary>
    public static void Add(FightCards cards, List<CardDataId> deck, God god, int count)
    {
        var own = cards.Records.Cards.Values.Where(c => c.GodType == god && c.ExtensionId == 1 && c.Rarity is CardRarity.Gold or CardRarity.Ellundic)
            .OrderByDescending(static c => c.Rarity).ThenBy(static c => c.Id.Value).Select(static c => c.Id).ToList();
        var found = own.Take(1).Concat(s_favourites.Take(3)).Concat(own.Skip(1)).Concat(s_favourites.Skip(3)).Where(c => cards.DataOf(c) != null && !deck.Contains(c)).Take(count).ToList();
        var weakest = Enumerable.Range(0, deck.Count).Where(i => cards.DataOf(deck[i])!.Rarity == CardRarity.Common).OrderBy(i => cards.DataOf(deck[i])!.CostAP).ToList();
        foreach (var (place, card) in weakest.Zip(found))
            deck[place] = card;
    }
}
