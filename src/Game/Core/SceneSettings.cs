namespace Corvane.ZEP.Core;

public enum QualityType
{
    MobileUI = 0,
    Low = 1,
    Normal = 2,
}

public enum QualityAction
{
    Enable = 0,
    Disable = 1,
}

/// <summary>Shows or hides parts of a template where the program runs in a certain way.</summary>
public sealed partial class QualityChecker : Component
{
    [Authored] private QualityType m_quality;
    [Authored] private QualityAction m_action;
    [Authored] private SceneObject[] m_gameObjects = [];

    protected override void WhenCreated()
    {
        bool matches = m_quality switch
        {
            QualityType.MobileUI => PlayerPreferences.UseMobileUI,
            QualityType.Low => PlayerPreferences.IsQualityLow,
            QualityType.Normal => !PlayerPreferences.IsQualityLow && !PlayerPreferences.UseMobileUI,
            _ => false,
        };
        if (!matches)
            return;
        foreach (var o in m_gameObjects)
            o.Active = m_action == QualityAction.Enable;
    }
}

/// <summary>Lets a drag begin after the same way on every screen.</summary>
public sealed partial class EventSystemConfiguration : Component
{
    /// <summary>In inches.</summary>
    [Authored] private float m_mobileInchDragThreshold = 0.08f;

    protected override void WhenCreated() => Pointers.DragThreshold = MathF.Round(m_mobileInchDragThreshold * Platform.DotsPerInch);
}
