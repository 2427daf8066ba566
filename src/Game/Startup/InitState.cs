using System.Collections;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using Engine;

namespace Corvane.ZEP.Startup;

/// <summary>Finds out which servers there are and where the services of the first one lie.</summary>
public sealed partial class InitState : MainStateBehaviour
{
    public override IEnumerator Enter()
    {
        yield return Routine.Safe(ServerList.ReadFromConfigFile(servers => ZepMain.ServerList = servers));
        if (ZepMain.ServerList.Count == 0)
        {
            TellNoServer();
            yield break;
        }
        GameSingleton.CurrentServerInfo = ZepMain.ServerList[0];
        yield return GameSingleton.LoadUrls(GameSingleton.CurrentServerInfo);
        Goto<IntroState>();
    }

    private static void TellNoServer()
    {
        EngineLog.Error("The list of servers is empty.");
        var alert = PopupInfoUI.DisplayAlert(GameSingleton.GetText(i18nBootKey.TTL_ERROR), GameSingleton.GetText(i18nBootKey.SERVER_NOT_READY),
            GameSingleton.GetText(i18nBootKey.OK));
        alert.SetOnOkAction(GameSingleton.QuitApplication);
    }
}
