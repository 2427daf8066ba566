using Corvane.ZEP.Startup;

namespace Corvane.ZEP.Screens;

public sealed partial class MainStateMachine
{
    /// <summary>The state that leads from a session to the login screens.</summary>
    private InitState? m_signedOut;

    public void GotoInitState() => Goto<InitState>();

    /// <summary>Opens the login screens of the state that has them; any other state ends for it.</summary>
    public void ReturnToLogin()
    {
        if (CurrentState.Is(out LoginState? login))
            login.OpenUI();
        else if (CurrentState.Is(out IntroState? intro))
            intro.OpenLoginUI();
        else
            m_signedOut = Goto<InitState>();
    }

    /// <summary>Who has signed out may still press what fades away, or the bar: there is no page for him any more.</summary>
    private bool LeadsNowhere<S>()
        => m_signedOut != null && m_signedOut == CurrentState && typeof(S) != typeof(InitState) && typeof(S) != typeof(IntroState);

    protected override void WhenStarted()
    {
        if (Instance != null)
        {
            EngineLog.Error("MainStateMachine already exists!!");
            Instance.Remove();
        }
        Instance = this;
        GotoInitState();
    }
}
