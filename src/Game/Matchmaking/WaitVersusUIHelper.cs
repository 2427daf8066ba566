/*
 * Drives the waiting screen through Create, Open and Close. Create builds it inactive and keeps it
 * in UI; Open waits for that, fills in the texts, hooks up the cancel handler and shows it; Close
 * ends the wait and hides it. WaitOpponent is raised in Open before the screen is seen and lowered
 * in Close even when there is no screen.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Matchmaking;

/// <summary>The screen that stands while an opponent is sought, for the states that seek one. The fight takes it over.</summary>
public sealed class WaitVersusUIHelper
{
    /// <summary>The fights that may have to wait for somebody.</summary>
    public static readonly IReadOnlyList<GameType> CancelableGameTypes =
    [
        GameType.Friendly, GameType.RandomRanked, GameType.RandomUnranked, GameType.Draft, GameType.TutorialStep1, GameType.TutorialStep2,
        GameType.TutorialStep3,
    ];

    public WaitOpponentVersusUI? UI { get; private set; }

    /// <summary>The player waits.</summary>
    public bool WaitOpponent { get; private set; }

    public bool CancelButtonInteractable
    {
        set
        {
            if (UI != null)
                UI.CancelButtonInteractable = value;
        }
    }

    /// <summary>Makes the screen, which stays out of sight.</summary>
    public IEnumerator Create()
    {
        yield return UICreator.Instance.CreateUIAsync<WaitOpponentVersusUI>(UIMenu.WaitOpponentVersusUI, CanvasLevel.Standard, gameObjectActive: false);
        UI = UICreator.Instance.GetUI<WaitOpponentVersusUI>(UIMenu.WaitOpponentVersusUI);
    }

    public IEnumerator Open(GameType type, God god, Action onCancel)
    {
        // Open may be started before Create has ended. Only Create sets UI, so without it this
        // loop would not end.
        while (UI == null)
            yield return null;
        WaitOpponent = true;
        UI.SearchingText = type switch
        {
            GameType.RandomRanked or GameType.RandomUnranked or GameType.Draft => GameSingleton.GetText(i18nTextKey.MATCHMAKING_SEARCHING_OPPONENT),
            GameType.Friendly => GameSingleton.GetText(i18nTextKey.MATCHMAKING_WAITING_CHALLENGER),
            _ => GameSingleton.GetText(i18nTextKey.MATCHMAKING_WAITING_OPPONENT),
        };
        yield return UI.SetWaitInfo(ZepMain.PlayerProfile!, god, type);
        // SetWaitInfo can take several frames, and the screen may be gone after them; the lines
        // below need it.
        if (UI == null)
            yield break;
        // Comes before onCancel is attached, so that this call can't set off the new handler.
        UI.CancelWaiting();
        UI.OnWaitCancel += onCancel;
        UI.CancelButtonInteractable = true;
        // The three tutorial steps are in the list as well: they get the default text above and
        // still show the wait HUD.
        UI.WaitHudVisible = CancelableGameTypes.Contains(type);
        UI.Open();
    }

    public void Close()
    {
        WaitOpponent = false;
        if (UI == null)
            return;
        UI.CancelWaiting();
        UI.Close();
    }
}
