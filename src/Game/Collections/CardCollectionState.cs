using System.Collections;
using Corvane.Core;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Collections;

/// <summary>The player looks through all cards, makes and recycles them.</summary>
public sealed partial class CardCollectionState : BaseCollectionState
{
    public override IEnumerator Enter()
    {
        yield return base.Enter();
        yield return LoadCollectionMenu(0);
        OpenCollectionMenuUI();
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        yield return base.Terminate(transition, nextState);
        yield return UnloadCollectionMenu(transition, nextState);
    }
}
