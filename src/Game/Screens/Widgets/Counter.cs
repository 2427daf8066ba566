namespace Corvane.ZEP.Screens.Widgets;

/// <summary>A number on a badge.</summary>
public sealed partial class Counter : Component
{
    [Authored]
    private SceneObject m_container;

    [Authored]
    private Text m_text;

    [Authored]
    private bool m_hideOnValue;

    [Authored]
    private int m_valueToHide, m_maxValue = int.MaxValue, m_value;

    /// <summary>Above the highest value it shows that value and a plus; at the value to hide, if there is one, nothing.</summary>
    public void Initialize(int maxValue, int? valueToHide = null)
    {
        m_maxValue = maxValue;
        m_hideOnValue = valueToHide != null;
        m_valueToHide = valueToHide ?? 0;
    }

    [Callable]
    public void SetValue(int value)
    {
        m_value = value;
        bool isShown = !m_hideOnValue || value != m_valueToHide;
        m_container.Active = isShown;
        if (isShown)
            m_text.Value = value > m_maxValue ? $"{m_maxValue}+" : $"{value}";
    }

    protected override void WhenCreated() => SetValue(m_value);
}

/// <summary>How far something has come, from 0 to 1.</summary>
public abstract partial class AbstractLoadingBar : Component
{
    public abstract float Value { get; set; }
}

/// <summary>Shows it by how much of an image is seen.</summary>
public sealed partial class LoadingBar2 : AbstractLoadingBar
{
    [Authored]
    private Image? m_image;

    private float m_value;

    [Authored]
    public override float Value
    {
        get => m_value;
        set
        {
            m_value = value;
            if (m_image != null)
                m_image.FillAmount = value;
        }
    }

    protected override void WhenCreated() => Value = m_value;
}
