using System.Collections;

namespace Corvane.ZEP.Drafts;

/// <summary>Two gods explain what the draft is.</summary>
public sealed partial class DraftIntroVideoState : DraftSubState
{
    protected override IEnumerator Show()
    {
        DraftState.FirstTime = true;
        ShowCurrencies(false);
        MainState.Ask(static frame => frame.MarkDraftVideoSeenCmd());
        yield break;
    }
}
