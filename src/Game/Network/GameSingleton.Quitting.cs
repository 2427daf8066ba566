using Corvane.ZEP.Screens;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP;

public partial class GameSingleton
{
    private static string OutOfDateText => GetText(HasPage(TessarkUrls.DownloadTessarkUrl) ? i18nBootKey.MSG_CLIENT_VERSION_MOBILE_ERROR : i18nBootKey.MSG_CLIENT_VERSION_ERROR);

    /// <summary>Tells why the game can't start; the player can only quit.</summary>
    public static void HandleInitializationError(i18nBootKey key, int code)
        => TellEnd(AssetBundleLoadErrorCode.GetErrorMessage(code, key)).SetOnOkAction(QuitApplication);

    /// <summary>Shows where the new version is, if the server says so.</summary>
    public static void HandleOutOfDateClientError()
    {
        var notice = TellEnd(OutOfDateText);
        LeaveForUpdate(notice, notice.SetOnOkAction);
    }

    /// <summary>The same where another server may still want this version. "Yes" goes there.</summary>
    public static PopupInfoUI AskOutOfDateClient()
    {
        var question = PopupInfoUI.DisplayError(GetText(i18nBootKey.TTL_ERROR), OutOfDateText, GetText(i18nBootKey.SERVER_OTHER), GetText(i18nBootKey.OK));
        LeaveForUpdate(question, question.SetOnNoAction);
        return question;
    }

    /// <summary>Where no browser opens, the player reads the address before the game ends.</summary>
    private static void LeaveForUpdate(PopupInfoUI notice, Func<Action, PopupInfoUI> whenPressed) => whenPressed(() =>
    {
        if (!HasPage(TessarkUrls.DownloadTessarkUrl) || Platform.OpenPage(GetUrl(TessarkUrls.DownloadTessarkUrl)!))
        {
            QuitApplication();
            return;
        }
        notice.SetDescriptionText(GetText(i18nBootKey.NO_BROWSER, GetUrl(TessarkUrls.DownloadTessarkUrl)));
        whenPressed(QuitApplication);
    });

    private static PopupInfoUI TellEnd(string message)
    {
        if (ZepMain.Connection != null)
            ZepMain.Connection.Close();
        var notice = PopupInfoUI.DisplayWayOut(GetText(i18nBootKey.TTL_ERROR), message, GetText(i18nBootKey.OK));
        notice.IsLast = true;
        return notice;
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
        PlayerPreferences.ForgetAll(atHome: CurrentServerInfo?.Home != null);
        AssetBundleManager.UnloadAllAssetBundles();
        yield return Waitable.EndOfFrame;
        QuitApplication();
    }
}
