/*
 * Lets callers ask for fresh target highlights; the call itself changes nothing.
 */
namespace Corvane.ZEP.Fights.Hud;

public sealed partial class MatchTooltipFactory
{
    public void RefreshTargetHighlights()
    {
    }
}
