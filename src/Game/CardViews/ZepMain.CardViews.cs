using Corvane.ZEP.CardViews;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    /// <summary>Set when the game data is loaded, like the next one.</summary>
    public static DeckConfiguration? DeckConfiguration { get; set; }

    public static CustomisationDictionary? CustomisationDictionary { get; set; }
}
