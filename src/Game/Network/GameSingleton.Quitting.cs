using Corvane.ZEP.Screens;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP;

public partial class GameSingleton
{
    /// <summary>Tells why the game can't start; the player can only quit.</summary>
    public static void HandleInitializationError(i18nBootKey key, int code) => TellAndQuit(AssetBundleLoadErrorCode.GetErrorMessage(code, key), QuitApplication);

    /// <summary>Shows where the new version is, if the server says so.</summary>
    public static void HandleOutOfDateClientError()
    {
        bool hasPage = HasPage(TessarkUrls.DownloadTessarkUrl);
        TellAndQuit(GetText(hasPage ? i18nBootKey.MSG_CLIENT_VERSION_MOBILE_ERROR : i18nBootKey.MSG_CLIENT_VERSION_ERROR), () =>
        {
            if (hasPage)
                OpenUrl(TessarkUrls.DownloadTessarkUrl);
            QuitApplication();
        });
    }

    private static void TellAndQuit(string message, Action quit)
    {
        if (ZepMain.Connection != null)
            ZepMain.Connection.Close();
        PopupInfoUI.DisplayWayOut(GetText(i18nBootKey.TTL_ERROR), message, GetText(i18nBootKey.OK)).SetOnOkAction(quit).IsLast = true;
    }

    /// <summary>Forgets all settings and accounts of this machine, and ends the program.</summary>
    public static void CleanCacheAndQuit() => Instance.Run(CleanCacheAndQuitRoutine());

    private static IEnumerator CleanCacheAndQuitRoutine()
    {
        if (MainStateMachine.Instance != null)
            yield return MainStateMachine.Instance.Terminate(transition: true);
        yield return Waitable.EndOfFrame;
        // Nothing may draw what is about to be closed.
        foreach (var camera in Scene.All<Camera>())
            camera.Enabled = false;
        foreach (var canvas in Scene.All<Canvas>())
            canvas.Enabled = false;
        yield return null;
        PlayerPreferences.ForgetAll();
        AssetBundleManager.UnloadAllAssetBundles();
        yield return Waitable.EndOfFrame;
        QuitApplication();
    }
}
