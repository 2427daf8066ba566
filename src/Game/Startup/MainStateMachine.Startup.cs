using Corvane.ZEP.Startup;

namespace Corvane.ZEP.Screens;

public sealed partial class MainStateMachine
{
    /// <summary>From the end of a session to the next one.</summary>
    private bool m_isSignedOut;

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
            m_isSignedOut = true;
            GotoInitState();
        }
    }

    /// <summary>The player has signed in, and the pages are his again.</summary>
    internal void LetIn() => m_isSignedOut = false;

    /// <summary>Who has signed out may still press what fades away, or the bar: without a session there is no page for him.</summary>
    private bool LeadsNowhere<S>() => m_isSignedOut && typeof(S) != typeof(InitState) && typeof(S) != typeof(IntroState);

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
