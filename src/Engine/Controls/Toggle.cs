namespace Engine;

/// <summary>Is on or off.</summary>
public partial class Toggle : Selectable, IPointerClick
{
    private bool m_isOn;
    private ToggleGroup? m_group;

    [Authored]
    public event Action<bool>? Changed;

    /// <summary>Seen while it is on.</summary>
    [Authored]
    public Graphic? Mark { get; set; }

    /// <summary>Seen while it is off.</summary>
    [Authored]
    public Graphic? OffMark { get; set; }

    [Authored]
    public bool IsOn
    {
        get => m_isOn;
        set => Set(value);
    }

    /// <summary>Of its toggles one is on at a time.</summary>
    [Authored]
    public ToggleGroup? Group
    {
        get => m_group;
        set
        {
            if (m_group != null)
                m_group.Leave(this);
            m_group = value;
            if (value != null && Working)
                value.Join(this);
        }
    }

    public virtual void PointerClick(PointerEvent e)
    {
        if (e.Id is -1 or >= 0 && !e.Dragging)
            Switch();
    }

    /// <summary>Turns over, if the toggle works and its group allows it.</summary>
    [Callable]
    public void Switch()
    {
        if (Working && IsInteractable && !(m_isOn && m_group is { AllowsNone: false }))
            IsOn = !m_isOn;
    }

    protected internal override void WhenEnabled()
    {
        base.WhenEnabled();
        if (m_group != null)
            m_group.Join(this);
        ShowMark();
    }

    protected internal override void WhenDisabled()
    {
        base.WhenDisabled();
        if (m_group != null)
            m_group.Leave(this);
    }

    private void Set(bool on)
    {
        if (m_isOn == on)
            return;
        m_isOn = on;
        ShowMark();

        // The new one is on before the old one says that it is off.
        if (on && m_group != null && Working)
            m_group.TurnOffOthers(this);
        if (Created)
            Changed?.Invoke(on);
    }

    private void ShowMark()
    {
        if (Mark != null)
            Mark.SceneObject.Active = m_isOn;
        if (OffMark != null)
            OffMark.SceneObject.Active = !m_isOn;
    }
}

/// <summary>Toggles of which one is on at a time.</summary>
public sealed partial class ToggleGroup : Component
{
    private readonly List<Toggle> m_toggles = [];

    /// <summary>Whether a click may turn the last one off.</summary>
    [Authored]
    public bool AllowsNone { get; set; }

    public IReadOnlyList<Toggle> Toggles => m_toggles;

    /// <summary>The one that is on, or null.</summary>
    public Toggle? Current => m_toggles.Find(static t => t.IsOn);

    /// <summary>Turns all off.</summary>
    public void Clear()
    {
        foreach (var toggle in m_toggles.ToArray())
            toggle.IsOn = false;
    }

    internal void Join(Toggle toggle)
    {
        if (m_toggles.Contains(toggle))
            return;
        m_toggles.Add(toggle);
        if (toggle.IsOn)
            TurnOffOthers(toggle);
    }

    internal void Leave(Toggle toggle) => m_toggles.Remove(toggle);

    internal void TurnOffOthers(Toggle on)
    {
        foreach (var toggle in m_toggles.ToArray())
        {
            if (toggle != on)
                toggle.IsOn = false;
        }
    }
}
