namespace Corvane.ZEP.Core;

/// <summary>Holds callbacks back until the game data has been loaded; opens once in a run. Callable from any thread.</summary>
public sealed class ActionsDelaying
{
    public static readonly ActionsDelaying WhenDataLoaded = new();

    // Also the gate's lock, which a released callback may take again.
    private readonly List<Action?> m_actions = [];
    private bool m_delaying = true;

    public bool IsDelaying
    {
        get
        {
            lock (m_actions)
                return m_delaying;
        }
    }

    public void Execute(Action? callback)
    {
        lock (m_actions)
        {
            if (m_delaying)
                m_actions.Add(callback);
            else
                Errors.Catch("A callback that needs the game data", () => callback?.Invoke());
        }
    }

    /// <summary>Holds back anew, for another run in the same process.</summary>
    internal void Reset()
    {
        lock (m_actions)
        {
            m_actions.Clear();
            m_delaying = true;
        }
    }

    /// <summary>Calls what was held back, in order; one that fails is logged, so that the others are not lost.</summary>
    public void StopDelaying()
    {
        lock (m_actions)
        {
            if (!m_delaying)
                return;
            m_delaying = false;
            foreach (var callback in m_actions)
                Errors.Catch("A callback that waited for the game data", () => callback?.Invoke());
            m_actions.Clear();
        }
    }
}
