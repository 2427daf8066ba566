using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP;

public sealed partial class UICreator
{
    /// <summary>Asks for a good word, once it is opened; gone when it has closed. Null when the program came without it.</summary>
    public RatingPopupUI? CreateRatingPopupUI()
    {
        var popup = CreateUI<RatingPopupUI>(UIMenu.RatingUI, duplicated: false, CanvasLevel.Top);
        if (popup != null)
            popup.OnCloseComplete += DestroyRating;
        return popup;
    }

    public void DestroyRating() => DestroyScreen(UIMenu.RatingUI);
}
