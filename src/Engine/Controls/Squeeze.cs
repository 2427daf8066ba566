namespace Engine;

/// <summary>Lets the control beside it grow under the pointer and give way to a press, with its label; the label pales when it is off.</summary>
public sealed partial class Squeeze : Component
{
    private const float SECONDS = 0.08f;

    private Selectable? m_control;
    private int m_tween;
    private Vector3? m_rest;
    private Vector2 m_labelPlace;
    private Colour m_ink;
    private bool m_off;

    [Authored]
    public float Hover { get; set; } = 1.03f;

    [Authored]
    public float Press { get; set; } = 0.97f;

    /// <summary>Sinks with the press.</summary>
    [Authored]
    public RectTransform? Label { get; set; }

    [Authored]
    public float Sink { get; set; } = 8;

    /// <summary>The label's colour while the control is off.</summary>
    [Authored]
    public Colour OffInk { get; set; } = new Colour32(0xCF, 0xC8, 0xEE);

    protected internal override void WhenEnabled()
    {
        m_control = Get<Selectable>();
        if (m_control == null)
            return;
        m_rest ??= Transform.LocalScale;
        m_labelPlace = Label == null ? default : Label.AnchoredPosition;
        m_control.StateChanged += Show;
        Show(m_control.State);
    }

    protected internal override void WhenDisabled()
    {
        if (m_control == null)
            return;
        m_control.StateChanged -= Show;
        Tween.Cancel(m_tween);
        Transform.LocalScale = m_rest!.Value;
        if (Label != null)
            Label.AnchoredPosition = m_labelPlace;
    }

    private void Show(SelectionState state)
    {
        float scale = state switch { SelectionState.Highlighted => Hover, SelectionState.Pressed => Press, _ => 1 };
        Tween.Cancel(m_tween);
        m_tween = Tween.Scale(Transform, m_rest!.Value * scale, SECONDS, new TweenOptions { Ease = Ease.OutQuad, Unscaled = true });
        if (Label == null)
            return;
        Label.AnchoredPosition = m_labelPlace - new Vector2(0, state == SelectionState.Pressed ? Sink : 0);
        ShowInk(state == SelectionState.Disabled);
    }

    private void ShowInk(bool off)
    {
        // A label may be a row of a sign and a text.
        var own = Label!.SceneObject.Get<Graphic>();
        if (off == m_off || (own is { } ? own : Label.SceneObject.Below<Text>()) is not { } label)
            return;
        m_off = off;
        if (off)
            m_ink = label.Colour;
        label.Colour = off ? OffInk : m_ink;
    }
}
