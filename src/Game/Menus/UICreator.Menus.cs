/*
 * Finds the one night background or creates it on first request, so callers share a single
 * instance and get null only when creation fails.
 */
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
            // Index 0 puts it first among its siblings, behind the menus; one found again keeps
            // its place.
            if (background != null)
                background.Transform.Index = 0;
            return background;
        }
    }
}
