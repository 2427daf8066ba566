using com.corvane.zep.data;
using Corvane.Core;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Sounds;

namespace Corvane.ZEP.Tutorials;

/// <summary>Asks the server for the lesson that comes next, with the deck of the god who helps newcomers.</summary>
public abstract partial class LessonRequestState : MainStateBehaviour
{
    // The server may still be busy with the end of the last one.
    private const float SECONDS_TO_RETRY = 2;

    private MatchMakingFrame? m_frame;
    private Routine m_waiting;
    private bool m_isTold;

    /// <exception cref="ArgumentException">The lessons are over.</exception>
    public static GameType GameType => ZepMain.PlayerProfile!.TutoStep switch
    {
        TutorialStep.Tuto1 => GameType.TutorialStep1,
        TutorialStep.Tuto2 or TutorialStep.Tuto2Reward => GameType.TutorialStep2,
        TutorialStep.Tuto3 or TutorialStep.Tuto3Reward => GameType.TutorialStep3,
        var step => throw new ArgumentException($"TutoStep not handled {step}"),
    };

    protected void StartMatch()
    {
        if (m_frame == null)
        {
            m_frame = new(ZepMain.Connection!);
            m_frame.GameCreationSuccess += () => Goto<TutoFightState>();
            m_frame.GameCreationError += OnRefused;
        }
        m_frame.CreateGameCmd(GameType, ZepMain.DeckConfiguration!.GetDeckPreset(God.Grask));
        // The request may have gone with the link, or the answer.
        m_waiting.Stop();
        m_waiting = Run(Patience.Wait(StartMatch));
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        Dispose(ref m_frame);
        yield break;
    }

    private void OnRefused(Guid error, string? key)
    {
        // A lesson that could not be shown has said nothing yet, so it begins anew.
        if (error == AppErrors.AlreadyFighting)
            _ = new MatchForfeitFrame(ZepMain.Connection!);
        else if (!m_isTold)
        {
            m_isTold = true;
            MatchmakingUIHelper.TellError(error, key).About(this);
        }
        m_waiting.Stop();
        m_waiting = Run(Patience.Wait(StartMatch, seconds: SECONDS_TO_RETRY));
    }
}

/// <summary>Who hasn't won a lesson takes it again at once.</summary>
public sealed partial class TutoRestartFightState : LessonRequestState
{
    public override IEnumerator Enter()
    {
        StartMatch();
        yield break;
    }
}

/// <summary>Between the lessons: the gods say hello, or there is a gift, and then the next one begins. After the last one comes the menu.</summary>
public sealed partial class TutoMenuState : LessonRequestState
{
    private const int END_OF_LESSONS = 4000;

    private AbstractTutoUI? m_tutoUI;

    /// <summary>He comes from a lesson. To whoever signs in again, its coins would look as if given twice.</summary>
    public bool HasJustWon { get; set; }

    private static bool HasBegun => ZepMain.PlayerProfile!.TutoStep != TutorialStep.Tuto1;
    private static bool HasLearnt => ZepMain.PlayerProfile!.TutoStep > TutorialStep.Tuto3Reward;

    public override IEnumerator Enter()
    {
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
        {
            topUI.CurrencyCount.Hide = true;
            topUI.GameMenu.SetState(GameMenuUI.State.TutoMenu);
            topUI.GameMenuInteractable = true;
        }
        if (!HasBegun)
            yield return Show<TutoIntroUI>(UIMenu.TutoIntroUI);
        else if (!HasJustWon && ZepMain.PlayerProfile!.TutoStep is >= TutorialStep.Tuto2 and <= TutorialStep.Tuto3Reward)
            GoOn();
        else
            yield return Show<TutoMenuUI>(UIMenu.TutoMenuUI);
        var audio = ZepMain.AudioManager;
        if (audio != null && audio.Initialized)
            yield return audio.LoadBanks(AudioConfiguration.Category.Tutorial);
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        yield return base.Terminate(transition, nextState);
        if (m_tutoUI != null)
            m_tutoUI.RemoveAllCloseEvent();
        yield return CloseUI(m_tutoUI, transition);
        m_tutoUI = null;
    }

    private IEnumerator Show<T>(UIMenu menu) where T : AbstractTutoUI
    {
        yield return UICreator.Instance.CreateUIAsync<T>(menu, CanvasLevel.Standard);
        m_tutoUI = UICreator.Instance.GetUI<T>(menu);
        if (m_tutoUI == null)
        {
            GoOn();
            yield break;
        }
        m_tutoUI.OnTutoClose += GoOn;
        yield return m_tutoUI.Init(ZepMain.PlayerProfile!.TutoStep);
        m_tutoUI.Open();
    }

    private void GoOn()
    {
        if (!HasLearnt)
        {
            StartMatch();
            return;
        }
        TagHelper.SendFTUStep(END_OF_LESSONS, 0);
        var audio = ZepMain.AudioManager;
        if (audio != null && audio.Initialized)
            audio.UnloadBanks(AudioConfiguration.Category.Tutorial);
        Goto<MainMenuState>();
    }
}
