/*
 * Makes a large collection for tests by copying the game's cards under new ids and entering them
 * in the game's own card dictionary. Make does this and calls Name for the texts; as those are
 * stored in the current language, Name must be called again after a change of language. Count then
 * says how many copies a player has of each.
 */
using System.Reflection;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;

namespace Game.Tests.Collections;

/// <summary>Thousands of cards, made from those of the game: each has a name, a text and a number of copies of its own.</summary>
internal static class CardCrowd
{
    private const BindingFlags OWN = BindingFlags.NonPublic | BindingFlags.Instance;
    /// <summary>
    /// Ids from here on are copies. Name relies on it to find the models, so the game's own ids
    /// must stay below.
    /// </summary>
    private const uint FIRST = 1_000_000;

    /// <summary>
    /// The method is protected, hence reflection. It copies shallowly: what a model refers to is
    /// shared with its copies.
    /// </summary>
    private static readonly MethodInfo s_copy = typeof(object).GetMethod("MemberwiseClone", OWN)!;

    public static List<TradingCardAsset> Make(int count)
    {
        var game = GameSingleton.Instance;
        var models = game.AllDisplayableTradingCards.ToList();
        var crowd = new List<TradingCardAsset>();
        for (int i = 0; i < count; i++)
        {
            var model = models[i % models.Count];
            uint id = FIRST + (uint)i;
            var data = Copy(model.CardDataAsset, id);
            var card = Copy(model, id);
            // Otherwise the copy would still point to its model's data, and Name would write over
            // the model's texts.
            typeof(TradingCardAsset).GetField("m_cardDataAsset", OWN)!.SetValue(card, data);
            game.TradingCardDictionary.AddCard(card, data);
            crowd.Add(card);
        }
        Name(crowd);
        return crowd;
    }

    /// <summary>Again in each language.</summary>
    public static void Name(List<TradingCardAsset> crowd)
    {
        var language = GameSingleton.Instance.Language!;
        var models = GameSingleton.Instance.TradingCardDictionary.Where(static c => c.Id.Value < FIRST && c.IsVisibleInCollection).ToList();
        for (int i = 0; i < crowd.Count; i++)
        {
            // With 100 models, card 5 pairs models 5 and 35, and card 105 pairs 5 and 36: the
            // added round number keeps names from repeating with each round.
            CardDataId first = models[i % models.Count].CardDataAsset.Id, second = models[(i * 7 + i / models.Count) % models.Count].CardDataAsset.Id;
            language.SetEntryText($"CARD_NAME_{crowd[i].CardDataAsset.Id.Value}", $"{Text("NAME", first)} {Text("NAME", second)}");
            // What a description has in its place for numbers belongs to the first card's rules.
            language.SetEntryText($"CARD_DESC_{crowd[i].CardDataAsset.Id.Value}", $"{Text("DESC", first)} {i}");
        }

        // Line breaks go back in as a backslash and an n, two characters.
        string Text(string kind, CardDataId id) => language.GetText($"CARD_{kind}_{id.Value}", logIfEmpty: true).Replace("\n", "\\n");
    }

    /// <summary>
    /// From 0 to 3 copies by id: 1000003 gives 3, 1000004 none.
    /// </summary>
    public static Dictionary<TradingCardId, int> Count(IEnumerable<TradingCardAsset> cards) => cards.ToDictionary(static c => c.Id, static c => (int)(c.Id.Value % 4));

    /// <summary>
    /// The field is looked up on T, the declared type of the argument, not on the object's own
    /// type.
    /// </summary>
    private static T Copy<T>(T asset, uint id) where T : class
    {
        var copy = (T)s_copy.Invoke(asset, null)!;
        typeof(T).GetField("m_uuid", OWN)!.SetValue(copy, id);
        return copy;
    }
}
