namespace Corvane.ZEP.Screens.Widgets;

/// <summary>A toggle whose animator shows whether it is on.</summary>
public partial class ToggleAnimated : Toggle
{
    private const string IS_ON = "IsOn";

    private bool m_isOn;

    /// <summary>Clicked, whether that changed something or not.</summary>
    [Authored]
    public event Action? OnClick;

    /// <summary>On or off after it was the other; also by code.</summary>
    [Authored]
    public event Action<bool>? OnToggleReallyChanged;

    public override void PointerClick(PointerEvent e)
    {
        base.PointerClick(e);
        if (e.Id is -1 or >= 0 && !e.Dragging && IsInteractable)
            OnClick?.Invoke();
    }

    public void UpdateAnimatorState(bool value)
    {
        if (Get<Animator>().Is(out Animator? animator))
            animator.Set(IS_ON, IsOn);
        Show(State, instant: false);
    }

    protected override void WhenEnabled()
    {
        m_isOn = IsOn;
        base.WhenEnabled();
        Changed += UpdateAnimatorState;
        Changed += CheckReallyChanged;
        UpdateAnimatorState(m_isOn);
    }

    protected override void WhenDisabled()
    {
        base.WhenDisabled();
        Changed -= UpdateAnimatorState;
        Changed -= CheckReallyChanged;
    }

    private void CheckReallyChanged(bool on)
    {
        if (on == m_isOn)
            return;
        m_isOn = on;
        OnToggleReallyChanged?.Invoke(on);
    }
}
