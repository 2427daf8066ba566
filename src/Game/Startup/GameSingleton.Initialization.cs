using Corvane.ZEP.Startup;

namespace Corvane.ZEP;

public partial class GameSingleton
{
    /// <summary>Loads what the game needs beyond its start, once a run. A second caller shares the routine, but hears of no progress.</summary>
    /// <param name="onProgress">Told how far it is, from 0 to 1, and what is being loaded.</param>
    public Engine.Routine Initialize(Action<float, string>? onProgress)
    {
        if (m_initialized)
            onProgress?.Invoke(1, "");
        else if (!m_initializationCoroutine.Running)
            m_initializationCoroutine = Run(new Initialization(this, onProgress).Load(() => m_initialized = true));
        return m_initializationCoroutine;
    }
}
