using System.Collections;
using Corvane.Core;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Fights;

/// <summary>A fight. There is no board to show it on yet, so it is given up and the player comes to the menu.</summary>
public sealed partial class FightState : MainStateBehaviour
{
    public override IEnumerator Enter()
    {
        _ = new MatchForfeitFrame(ZepMain.Connection!);
        Goto<MainMenuState>();
        yield break;
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        yield break;
    }
}
