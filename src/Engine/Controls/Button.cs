namespace Engine;

/// <summary>Does something when clicked.</summary>
public partial class Button : Selectable, IPointerClick
{
    private readonly List<Action> m_bound = [], m_added = [];

    /// <summary>The template's listeners are called first, then those of code.</summary>
    [Authored]
    public event Action Click
    {
        add => (Binding.Attaching ? m_bound : m_added).Add(value);
        remove
        {
            int last = m_added.LastIndexOf(value);
            if (last >= 0)
                m_added.RemoveAt(last);
        }
    }

    /// <summary>Forgets the listeners that code has added.</summary>
    public void ClearClicks() => m_added.Clear();

    public virtual void PointerClick(PointerEvent e)
    {
        // Letting go of a drag over the button that it began on is no click.
        if (e.Id is -1 or >= 0 && !e.Dragging)
            Press();
    }

    /// <summary>Clicks, if the button works.</summary>
    [Callable]
    public void Press()
    {
        if (!Working || !IsInteractable)
            return;
        foreach (var listener in (Action[])[.. m_bound, .. m_added])
            listener();
    }
}
