using com.corvane.zep.data;
using Corvane.Core;
using Corvane.ZEP.Bars;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Tutorials;

namespace Corvane.ZEP.Startup;

/// <summary>The intro screen: behind it the player signs in and the game data is loaded.</summary>
public sealed partial class IntroState : MainStateBehaviour
{
    private const string TUTORIAL = "tutorial";

    private static readonly Dictionary<string, UIMenu> s_screens = new()
    {
        ["halloween"] = UIMenu.IntroUI_Halloween,
        ["noel"] = UIMenu.IntroUI_Noel,
        ["saint_quorrel"] = UIMenu.IntroUI_SaintValentin,
        ["fin_drowsel"] = UIMenu.IntroUI_SaintPatrick,
        ["plimm"] = UIMenu.IntroUI_Plimm,
        [TUTORIAL] = UIMenu.IntroUI_Standard,
    };

    private IntroUI? m_introUI;
    private LoginState? m_loginState;
    private bool m_loginPending;

    /// <summary>The screen for an event of the server; a newcomer sees the standard one whatever is on.</summary>
    public static UIMenu ChooseScreen(string? currentEvent, bool hasFinishedTuto)
        => s_screens.GetValueOrDefault(hasFinishedTuto ? currentEvent ?? "" : TUTORIAL, UIMenu.IntroUI);

    /// <summary>The one for today and for this player.</summary>
    public static UIMenu Screen => ChooseScreen(GameSingleton.CurrentServerInfo?.Urls?.CurrentEvent, PlayerPreferences.HasFinishedTuto);

    /// <summary>What a start shows, as far as that is known before there is a server: the templates to load while the window opens.</summary>
    public static IReadOnlyList<string> SeenFirst =>
    [
        ResourcesLoader.PathOf(UICreator.GetPrefabName(ChooseScreen(null, PlayerPreferences.ReadHasFinishedTuto())), duplicated: false),
        ResourcesLoader.PathOf(UICreator.GetPrefabName(UIMenu.TopUI), duplicated: true),
        ResourcesLoader.PathOf(UICreator.GetPrefabName(UIMenu.SelectLoginUI), duplicated: false),
    ];

    public override bool IsBeforeGame => true;

    /// <summary>Also when the sign-in is over: then it is repeated once the game data is there.</summary>
    public void OpenLoginUI()
    {
        if (m_loginState != null && !m_loginState.IsFinished)
            m_loginState.OpenUI();
        else
            m_loginPending = true;
    }

    public override IEnumerator Enter()
    {
        if (PlayerPreferences.DisplayVideoOnStart)
        {
            // Once only, also when the film ends the program.
            PlayerPreferences.DisplayVideoOnStart = false;
            PlayerPreferences.Save();
            VideoPlayer.PlayFullScreenMovie("intro/intro");
            while (VideoPlayer.IsRunning)
                yield return null;
        }
        m_introUI = UICreator.Instance.GetUI<IntroUI>(Screen); // there already when the addresses came late
        if (m_introUI == null)
            m_introUI = UICreator.Instance.CreateUI<IntroUI>(Screen, duplicated: false, CanvasLevel.Standard);
        if (m_introUI != null)
            m_introUI.Open(); // nobody has to wait until it has moved
        Run(Process());
    }

    protected override IEnumerator Terminate(bool transition, Option<MainStateBehaviour> nextState)
    {
        if ((nextState.Value.Is(out MainMenuState? _) || nextState.Value.Is(out TutoMenuState? _)) && UICreator.Instance.UniverseBackground is var night && night != null)
            night.SetState(true); // the same hills, so that nothing flashes between them
        return CloseUI(m_introUI, transition);
    }

    private IEnumerator Process()
    {
        yield return ProcessLoginState();
        if (!GameSingleton.Instance.IsDataThere)
            yield return m_introUI!.ShowProgressBarCoroutine();
        yield return GameSingleton.Instance.Initialize(m_introUI!.UpdateProgressBar);
        if (!GameSingleton.IsInitialized)
            yield break; // the player has been told, and can only quit
        m_introUI.HideProgressBar();
        TopUI.ShowCurrencies(false);
        while (!m_introUI.IsIdle)
            yield return Waitable.EndOfFrame;
        while (m_loginPending)
        {
            m_loginPending = false;
            yield return ProcessLoginState();
        }
        GotoGame();
    }

    private IEnumerator ProcessLoginState()
    {
        m_loginState = States.Create<LoginState>(this);
        m_loginState.IntroMode = true;
        yield return Routine.Safe(m_loginState.Enter());
        GameSingleton.Instance.InitializeAhead();
        while (!m_loginState.IsFinished)
            yield return null;
        yield return Routine.Safe(m_loginState.Exit());
        m_loginState.SceneObject.Destroy();
        m_loginState = null;
    }

    /// <summary>Where a player goes who is signed in and has all data: back into his fight, or to the menu.</summary>
    internal static void GotoGame()
    {
        var machine = MainStateMachine.Instance!;
        machine.LetIn();
        // A lesson explains nothing to who comes back to it: it begins anew.
        bool returns = GameSingleton.MatchReconnection && ZepMain.PlayerProfile is not { TutoStep: <= TutorialStep.Tuto3Reward };
        if (!returns && (GameSingleton.MatchReconnection || GameSingleton.MatchForfeit))
            _ = new MatchForfeitFrame(ZepMain.Connection!);
        GameSingleton.NoteMatch(null);
        if (returns)
            FightState.Return();
        else if (PlayerPreferences.StartInDebugMatch)
            machine.Goto<DebugMatchState>();
        else if (ZepMain.PlayerProfile?.TutoStep > TutorialStep.Tuto3Complete)
            machine.Goto<MainMenuState>();
        else
            machine.Goto<TutoMenuState>();
    }
}

/// <summary>What follows a sign-in that was not the first of the run; the data is there already.</summary>
public sealed partial class InitializationState : MainStateBehaviour
{
    public override IEnumerator Enter()
    {
        yield return GameSingleton.Instance.Initialize(null);
        if (GameSingleton.IsInitialized)
            IntroState.GotoGame();
    }
}
