using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP;

public sealed partial class UICreator
{
    /// <summary>The night behind the menus, made when it is first asked for.</summary>
    public UniverseBackgroundUI? UniverseBackground
    {
        get
        {
            var background = GetUI<UniverseBackgroundUI>(UIMenu.UniverseBackgroundUI);
            if (background != null)
                return background;
            background = CreateUI<UniverseBackgroundUI>(UIMenu.UniverseBackgroundUI, duplicated: false, CanvasLevel.Standard);
            if (background != null)
                background.Transform.Index = 0;
            return background;
        }
    }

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
