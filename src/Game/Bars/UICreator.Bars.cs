/*
 * Looks up the top bar at each read; it may be null.
 */
using Corvane.ZEP.Bars;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP;

public sealed partial class UICreator
{
    public TopUI? TopUI => GetUI<TopUI>(UIMenu.TopUI);
}
