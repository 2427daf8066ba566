using Engine;

namespace Corvane.ZEP.Core;

/// <summary>Calls back for pointer events on its object, which then don't reach the objects above.</summary>
public sealed partial class PointerTrigger : Component, IPointerEnter, IPointerExit, IPointerDown, IPointerUp, IPointerClick, IBeginDrag, IDrag, IEndDrag, IDrop, IScroll
{
    private readonly Dictionary<PointerKind, Action<PointerEvent>?> m_callbacks = [];

    public void Add(PointerKind kind, Action<PointerEvent> callback) => m_callbacks[kind] = m_callbacks.GetValueOrDefault(kind) + callback;

    public void Remove(PointerKind kind, Action<PointerEvent> callback) => m_callbacks[kind] = m_callbacks.GetValueOrDefault(kind) - callback;

    public void PointerEnter(PointerEvent e) => Call(PointerKind.Enter, e);
    public void PointerExit(PointerEvent e) => Call(PointerKind.Exit, e);
    public void PointerDown(PointerEvent e) => Call(PointerKind.Down, e);
    public void PointerUp(PointerEvent e) => Call(PointerKind.Up, e);
    public void PointerClick(PointerEvent e) => Call(PointerKind.Click, e);
    public void BeginDrag(PointerEvent e) => Call(PointerKind.BeginDrag, e);
    public void Drag(PointerEvent e) => Call(PointerKind.Drag, e);
    public void EndDrag(PointerEvent e) => Call(PointerKind.EndDrag, e);
    public void Drop(PointerEvent e) => Call(PointerKind.Drop, e);
    public void Scroll(PointerEvent e) => Call(PointerKind.Scroll, e);

    private void Call(PointerKind kind, PointerEvent e) => m_callbacks.GetValueOrDefault(kind)?.Invoke(e);
}
