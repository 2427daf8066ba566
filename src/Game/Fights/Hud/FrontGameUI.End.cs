/*
 * These calls have empty bodies, so they change nothing on screen.
 */
namespace Corvane.ZEP.Fights.Hud;

public sealed partial class FrontGameUI
{
    public void SetEndOfGame()
    {
    }

    public void ShowHistory()
    {
    }

    public void HideHistory()
    {
    }
}
