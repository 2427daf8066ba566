namespace Corvane.ZEP;

/// <summary>The one component that lives for the whole run: the engine-side services that every screen needs.</summary>
public partial class GameSingleton : Component
{
    /// <summary>The game's number, which the server wants at sign-in.</summary>
    public const int APP_ID = 17;

    /// <summary>Sprite pixels for one unit of the scene.</summary>
    public const float PIXEL_PER_UNIT = 100;

    private static GameSingleton? s_instance;

    [Authored]
    private Sequencer? m_sequencer;

    private Routine m_initializationCoroutine, m_loadingAhead;
    private bool m_initialized;

    public static GameSingleton Instance => s_instance!;

    public static bool HasInstance => s_instance != null;

    /// <summary>The game data and the texts are there.</summary>
    public static bool IsInitialized => HasInstance && Instance.m_initialized;

    /// <summary>Whether the client checks a card before it asks the server to play it.</summary>
    [Authored]
    public bool ClientValidation { get; private set; } = true;

    /// <summary>The application's queue: state switches and the handlers of sequenced server messages.</summary>
    public Sequencer Sequencer => m_sequencer!;

    public static void QuitApplication()
    {
        if (HasInstance)
        {
            Instance.m_initializationCoroutine.Stop();
            Instance.m_loadingAhead.Stop();
        }
        MainLoop.Quit();
    }
}
