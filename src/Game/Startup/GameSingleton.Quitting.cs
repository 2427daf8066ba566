using System.Collections;
using Corvane.ZEP.Core.Archives;
using Engine;

namespace Corvane.ZEP.Startup;

public partial class GameSingleton
{
    public static void QuitApplication()
    {
        if (HasInstance)
            Instance.m_initializationCoroutine.Stop();
        MainLoop.Quit();
    }

    /// <summary>Forgets all settings and accounts of this machine, and ends the program.</summary>
    public static void CleanCacheAndQuit() => Instance.Run(CleanCacheAndQuitRoutine());

    private static IEnumerator CleanCacheAndQuitRoutine()
    {
        yield return Waitable.EndOfFrame;
        // Nothing may draw what is about to be closed.
        foreach (var camera in Scene.All<Camera>())
            camera.Enabled = false;
        foreach (var canvas in Scene.All<Canvas>())
            canvas.Enabled = false;
        yield return null;
        PlayerPreferences.DeleteAll();
        AssetBundleManager.UnloadAllAssetBundles();
        yield return Waitable.EndOfFrame;
        QuitApplication();
    }
}
