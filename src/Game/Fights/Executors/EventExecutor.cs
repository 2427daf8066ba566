using Corvane.Logging;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Scripts;

namespace Corvane.ZEP.Fights.Executors;

/// <summary>Applies the events of one class. There is one for each class, and it keeps nothing from one event to the next.</summary>
public interface IEventExecutor
{
    /// <summary>Brings the model up to date at once, before anything is shown.</summary>
    /// <param name="parent">The event of the same batch that caused this one.</param>
    void ExecuteImmediate(GameEvent evt, GameEvent? parent);

    /// <summary>The same where the event tells of the end of an effect.</summary>
    void StopImmediate(GameEvent evt, GameEvent? parent);

    /// <summary>What scripts that show the event can know of it; null if none do.</summary>
    ScriptContext? CreateScriptContext(GameEvent evt);

    /// <summary>Shows the event, when its turn has come.</summary>
    IEnumerator Execute(GameEvent evt, GameEvent? parent);

    IEnumerator Stop(GameEvent evt, GameEvent? parent);
}

/// <summary>The base of all executors; a class overrides what its events need.</summary>
public abstract class EventExecutor<T> : IEventExecutor where T : GameEvent
{
    void IEventExecutor.ExecuteImmediate(GameEvent evt, GameEvent? parent) => ExecuteImmediate((T)evt, parent);

    void IEventExecutor.StopImmediate(GameEvent evt, GameEvent? parent) => StopImmediate((T)evt, parent);

    ScriptContext? IEventExecutor.CreateScriptContext(GameEvent evt) => CreateScriptContext((T)evt);

    IEnumerator IEventExecutor.Execute(GameEvent evt, GameEvent? parent) => Execute((T)evt, parent);

    IEnumerator IEventExecutor.Stop(GameEvent evt, GameEvent? parent) => Stop((T)evt, parent);

    protected virtual ScriptContext? CreateScriptContext(T evt) => null;

    protected virtual IEnumerator Execute(T evt, GameEvent? parent)
    {
        yield break;
    }

    protected virtual IEnumerator Stop(T evt, GameEvent? parent)
    {
        yield break;
    }

    protected virtual void ExecuteImmediate(T evt, GameEvent? parent)
    {
    }

    protected virtual void StopImmediate(T evt, GameEvent? parent)
    {
    }
}

/// <summary>Knows the executor of each class of events.</summary>
public static partial class GameEventLogic
{
    public static IEventExecutor? GetExecutor(GameEvent evt)
    {
        if (m_executors.TryGetValue(evt.GetType(), out var executor))
            return executor;
        Log.Error($"[GameEventLogic] {evt.GetType().FullName} is not handled.");
        return null;
    }
}
