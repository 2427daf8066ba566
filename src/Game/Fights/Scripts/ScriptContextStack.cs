using Corvane.ZEP.Fights.GameEvents;

namespace Corvane.ZEP.Fights.Scripts;

/// <summary>What scripts can find out about the events that are being shown.</summary>
public sealed class ScriptContextStack
{
    public void Push(ScriptContext context, GameEvent? parent)
    {
    }

    public T? Get<T>(GameEvent evt) where T : ScriptContext => null;

    public void Clear()
    {
    }
}
