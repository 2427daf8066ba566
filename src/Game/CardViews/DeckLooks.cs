namespace Corvane.ZEP.CardViews;

/// <summary>What the views of decks and of customisations share.</summary>
public static class DeckLooks
{
    /// <summary>A number in a colour, for a text that takes marks.</summary>
    public static string Mark(this Colour colour, int number) => string.Create(CultureInfo.InvariantCulture, $"<color={(Colour32)colour}>{number}</color>");

    /// <summary>Lets pointers through a card that only shows something.</summary>
    public static void MakeInert(this CardView view)
    {
        view.EnableCollider(false);
        var group = view.SceneObject.GetOrAdd<CanvasGroup>();
        group.Interactable = group.BlocksPointer = false;
    }
}
