using Corvane.ZEP.Fights.GameEvents;

namespace Corvane.ZEP.Fights.Scripts;

/// <summary>The contexts of the events that are being shown, so that one can be found from another.</summary>
public sealed class ScriptContextStack
{
    private readonly Dictionary<GameEvent, Stack<ScriptContext>> m_stacks = [];

    /// <param name="context">It must have a trigger.</param>
    /// <param name="parent">What led to the trigger; the trigger itself for a further context of the same event.</param>
    public void Push(ScriptContext context, GameEvent? parent)
    {
        var trigger = context.Trigger!;
        if (parent != null && m_stacks.TryGetValue(parent, out var above) && above.TryPeek(out var top))
            context.Parent = parent == trigger ? top.Parent : top;
        if (!m_stacks.TryGetValue(trigger, out var own))
            m_stacks.Add(trigger, own = new(1));
        own.Push(context);
    }

    /// <summary>The latest context of the kind for an event.</summary>
    public T? Get<T>(GameEvent evt) where T : ScriptContext => m_stacks.TryGetValue(evt, out var stack) ? stack.OfType<T>().FirstOrDefault() : null;

    public void Clear() => m_stacks.Clear();
}
