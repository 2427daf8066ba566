using System.Collections;
using Corvane.Core;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Decks;

/// <summary>The player looks through his decks.</summary>
public sealed partial class DeckSelectionState : BaseCollectionState
{
    public override IEnumerator Enter()
    {
        yield return base.Enter();
        yield return LoadCollectionMenu(1);
        OpenCollectionMenuUI();
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        yield return base.Terminate(transition, nextState);
        yield return UnloadCollectionMenu(transition, nextState);
    }
}
