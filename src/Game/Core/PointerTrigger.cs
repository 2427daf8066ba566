namespace Corvane.ZEP.Core;

/// <summary>Calls back for the pointer events that were asked for, which then don't reach the objects above.</summary>
public sealed partial class PointerTrigger : Component, IPointerTaker
{
    private readonly Dictionary<PointerKind, Action<PointerEvent>?> m_callbacks = [];

    public void Add(PointerKind kind, Action<PointerEvent> callback) => m_callbacks[kind] = m_callbacks.GetValueOrDefault(kind) + callback;

    public void Remove(PointerKind kind, Action<PointerEvent> callback) => m_callbacks[kind] = m_callbacks.GetValueOrDefault(kind) - callback;

    public bool Takes(PointerKind kind) => m_callbacks.GetValueOrDefault(kind) != null;

    public void Take(PointerKind kind, PointerEvent e) => m_callbacks.GetValueOrDefault(kind)?.Invoke(e);
}
