using Corvane.ZEP.Fights;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Startup;

namespace Corvane.ZEP.Screens;

public sealed partial class MainStateMachine
{
    public void GotoInitState() => Goto<InitState>();

    /// <summary>Opens the login screens of the state that has them; any other state ends for it.</summary>
    public void ReturnToLogin()
    {
        if (CurrentState.Is(out LoginState? login))
            login.OpenUI();
        else if (CurrentState.Is(out IntroState? intro))
            intro.OpenLoginUI();
        else
        {
            LetIn();
            GotoInitState();
            m_isSignedOut = true;
        }
    }

    protected override void WhenStarted()
    {
        if (Instance != null)
        {
            EngineLog.Error("MainStateMachine already exists!!");
            Instance.Remove();
        }
        Instance = this;
        OnPageMissing += () =>
        {
            // A fight goes on without it.
            if (!CurrentState.Is(out FightState? _))
                Goto<MainMenuState>();
        };
        GotoInitState();
    }
}
