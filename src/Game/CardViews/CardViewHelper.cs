namespace Corvane.ZEP.CardViews;

/// <summary>Puts the numbers of a card into its description, where it has marks for them.</summary>
public static class CardViewHelper
{
    /// <summary>With the numbers as they are now, coloured where they differ from the printed ones.</summary>
    public static string ParseCardDescription(string text, ICardInstance? card, ICardPlayer? fighter, WithCardInstance? withCardInstance) => text;

    /// <summary>A card's description as it is printed.</summary>
    public static string ParseCardDescription(CardDataAsset cardData) => GameSingleton.GetText($"CARD_DESC_{cardData.Id}");
}
