namespace Corvane.ZEP.Fights.Scripts;

/// <summary>Tells lessons that the server has reached a place of its own script.</summary>
public sealed class ExternalScriptManager
{
    /// <summary>With the number of the place.</summary>
    public event CoroutineEvent<int>? OnScriptEvent;

    public static ExternalScriptManager Instance { get; } = new();

    /// <summary>Runs the listeners one after the other.</summary>
    public IEnumerator OnEvent(int eventId) => OnScriptEvent.StartCoroutines(eventId);
}
