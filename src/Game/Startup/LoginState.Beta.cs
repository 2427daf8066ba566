using Corvane.ZEP.Screens;
using Corvane.ZEP.Accounts;

namespace Corvane.ZEP.Startup;

public sealed partial class LoginState
{
    /// <summary>Tells whoever runs a trial version so, and waits until he has read it.</summary>
    public static IEnumerator DisplayBetaPopup()
    {
        var popup = UICreator.Instance.CreateUI<BetaPopupUI>(UIMenu.BetaPopupUI, duplicated: false, CanvasLevel.Standard);
        if (popup == null)
            yield break;
        popup.OnBetaClick += popup.Close;
        popup.OnProdClick += static () => GameSingleton.OpenUrl(TessarkUrls.DownloadTessarkUrl);
        yield return null;
        OpenOnce(popup);
        while (popup != null && popup.SceneObject.ActiveInScene)
            yield return null;
    }
}
