using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Collections;

/// <summary>A card at full size, with what can be done with it.</summary>
public sealed partial class CollectionCardZoomPopupUI : AnimatedMenu
{
    public void SetInfo(TradingCardAsset card, int count, bool enableRecycling, RecycleConfirmationUI? recycleConfirmUI)
    {
    }

    /// <param name="andOpenEvolutiveCards">Another view takes its place.</param>
    public void CloseUI(bool andOpenEvolutiveCards) => Close();
}

/// <summary>Asks before a card is recycled.</summary>
public sealed partial class RecycleConfirmationUI : AnimatedMenu;
