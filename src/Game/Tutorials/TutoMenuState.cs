using System.Collections;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Tutorials;

/// <summary>The newcomer's first fights. There are none yet, so the player comes to the menu.</summary>
public sealed partial class TutoMenuState : MainStateBehaviour
{
    public override IEnumerator Enter()
    {
        Goto<MainMenuState>();
        yield break;
    }
}
