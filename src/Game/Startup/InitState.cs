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

    /// <summary>Whoever has played goes on there, since his cards are there. Only he himself chooses another server.</summary>
    private static IEnumerator FindServer()
    {
        var servers = ZepMain.ServerList.ToList();
        int chosen = servers.FindIndex(static s => s.Name == PlayerPreferences.LastServer);
        var server = servers[Math.Max(chosen, 0)];
        while (servers.Count > 1)
        {
            yield return Routine.Safe(server.AsyncLoadUrls());
            if (server is { Urls: not null, WantsOtherVersion: false })
                break;
            var next = servers[(servers.IndexOf(server) + 1) % servers.Count];
            PopupInfoUI question;
            if (server.WantsOtherVersion)
            {
                GameSingleton.CurrentServerInfo = server; // it names the page of the new version
                question = GameSingleton.AskOutOfDateClient().SetOnYesAction(GoOn);
            }
            else
            {
                question = PopupInfoUI.DisplayError(GameSingleton.GetText(i18nBootKey.CONNECTION_ERROR), GameSingleton.GetText(i18nBootKey.SERVER_AWAY, server.Name, next.Name),
                    GameSingleton.GetText(i18nBootKey.RETRY), GameSingleton.GetText(i18nBootKey.SERVER_OTHER));
                question.SetOnNoAction(GoOn).SetOnNoAction(question.Close);
            }
            question.SetOnYesAction(question.Close);
            while (question != null)
                yield return null;

            void GoOn()
            {
                server.Urls = null; // whoever chooses it in the form after all is told once more
                (server = next).IsStandIn = chosen >= 0;
            }
        }
        GameSingleton.CurrentServerInfo = server;
        yield return GameSingleton.LoadUrls(server);
    }

    private static void TellNoServer()
    {
        EngineLog.Error("The list of servers is empty.");
        var alert = PopupInfoUI.DisplayWayOut(GameSingleton.GetText(i18nBootKey.TTL_ERROR), GameSingleton.GetText(i18nBootKey.SERVER_NOT_READY),
            GameSingleton.GetText(i18nBootKey.OK));
        alert.SetOnOkAction(GameSingleton.QuitApplication);
    }
}
