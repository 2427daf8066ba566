namespace Corvane.ZEP.Core;

/// <summary>Runs callbacks that must not take down who calls them.</summary>
public static class Errors
{
    /// <summary>A failure is logged with the name, and the caller goes on.</summary>
    /// <returns>Whether all went well.</returns>
    public static bool Catch(string who, Action action)
    {
        try
        {
            action();
            return true;
        }
        catch (Exception e)
        {
            EngineLog.Error($"{who} failed", e);
            return false;
        }
    }
}
