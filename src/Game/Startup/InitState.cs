using Corvane.Core;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Startup;

/// <summary>Finds out which servers there are and where the services of the player's own lie.</summary>
public sealed partial class InitState : MainStateBehaviour
{
    // Who waits longer for the addresses must see that the game is there.
    private const double SECONDS_TO_SHOW = 0.7;

    private IntroUI? m_introUI;

    public override IEnumerator Enter()
    {
        yield return Routine.Safe(ServerList.ReadFromConfigFile(servers => ZepMain.ServerList = servers));
        if (ZepMain.ServerList.Count == 0)
        {
            TellNoServer();
            yield break;
        }
        var loading = Run(FindServer());
        double start = Clock.Now;
        while (loading.Running)
        {
            if (m_introUI == null && Clock.Now - start > SECONDS_TO_SHOW)
            {
                m_introUI = UICreator.Instance.CreateUI<IntroUI>(IntroState.Screen, duplicated: false, CanvasLevel.Standard);
                if (m_introUI != null)
                    m_introUI.Open();
            }
            yield return null;
        }
        Goto<IntroState>();
    }

    /// <summary>The intro goes on with the same screen, unless an event of the server has another.</summary>
    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
        => CloseUI(m_introUI == UICreator.Instance.GetUI<IntroUI>(IntroState.Screen) ? null : m_introUI, transition);

    /// <summary>Whoever has played on another one than the first goes on there, unless it is gone.</summary>
    private static IEnumerator FindServer()
    {
        var (first, last) = (ZepMain.ServerList[0], ZepMain.ServerList.FirstOrDefault(static s => s.Name == PlayerPreferences.LastServer));
        if (last != null && last != first)
            yield return Routine.Safe(last.AsyncLoadUrls());
        GameSingleton.CurrentServerInfo = last?.Urls != null || last?.ResponseCode == GameSingleton.OUT_OF_DATE ? last : first;
        yield return GameSingleton.LoadUrls(GameSingleton.CurrentServerInfo);
    }

    private static void TellNoServer()
    {
        EngineLog.Error("The list of servers is empty.");
        var alert = PopupInfoUI.DisplayWayOut(GameSingleton.GetText(i18nBootKey.TTL_ERROR), GameSingleton.GetText(i18nBootKey.SERVER_NOT_READY),
            GameSingleton.GetText(i18nBootKey.OK));
        alert.SetOnOkAction(GameSingleton.QuitApplication);
    }
}
