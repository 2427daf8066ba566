using Corvane.ZEP.Startup;

namespace Corvane.ZEP;

public partial class GameSingleton
{
    private Initialization? m_initialization;

    /// <summary>All that can be loaded before somebody has signed in is there.</summary>
    public bool IsDataThere => m_initialized || m_initialization is { IsDataThere: true };

    /// <summary>Begins while the player is asked who plays. What goes wrong is told when he waits for it.</summary>
    public void InitializeAhead()
    {
        if (!m_initialized && m_initialization == null)
            m_loadingAhead = (m_initialization = new(this)).LoadAhead();
    }

    /// <summary>Loads what the game needs beyond its start, once a run. A second caller shares the routine, but hears of no progress.</summary>
    /// <param name="onProgress">Told how far it is, from 0 to 1, and what is being loaded.</param>
    public Engine.Routine Initialize(Action<float, string>? onProgress)
    {
        if (m_initialized)
            onProgress?.Invoke(1, "");
        else if (!m_initializationCoroutine.Running)
        {
            InitializeAhead();
            m_initializationCoroutine = Run(m_initialization!.Load(onProgress, () => m_initialized = true));
        }
        return m_initializationCoroutine;
    }
}
