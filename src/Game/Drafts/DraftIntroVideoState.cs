using Corvane.ZEP.Bars;
using Corvane.ZEP.Games.GamesDraftPublicProtocol;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Drafts;

/// <summary>Two gods explain what the draft is, once.</summary>
public sealed partial class DraftIntroVideoState : DraftSubState
{
    private DraftIntroductionUI? m_ui;
    private bool m_isSeen;

    /// <summary>The server still waits for the end: it hasn't heard of it.</summary>
    public override IEnumerator UpdateState(DraftStateEvent message)
    {
        if (!m_isSeen)
            yield break;
        yield return Waitable.Seconds(1);
        OnClose();
    }

    protected override IEnumerator Show()
    {
        DraftState.FirstTime = true;
        TopUI.ShowCurrencies(false);
        DraftIntroductionUI? ui = null;
        yield return Create<DraftIntroductionUI>(UIMenu.Draft_IntroductionUI, CanvasLevel.Standard, made => ui = made);
        if (ui == null)
            yield break;
        m_ui = ui;
        yield return ui.Initialize();
        ui.OnCloseRequested += OnClose;
        ui.StartIntro();
    }

    protected override IEnumerator Terminate(bool transition, DraftSubState? nextState)
    {
        if (m_ui == null)
            yield break;
        m_ui.OnCloseRequested -= OnClose;
        UICreator.Instance.UnloadUI(m_ui);
    }

    private void OnClose()
    {
        m_isSeen = true;
        MainState.Ask(static frame =>
        {
            frame.MarkDraftVideoSeenCmd();
            frame.GetDraftStateCmd(); // not every server says by itself what comes next
        });
    }
}
