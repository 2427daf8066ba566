/*
 * Fills one line with an icon, a text and a signed value; SetInfo leaves it squashed flat, so
 * Appear has to follow to unfold it.
 */
namespace Corvane.ZEP.Rewarding;

/// <summary>One reason for a gain or a loss.</summary>
public sealed partial class RewardRow : Component
{
    private const float SECONDS = 0.3f;

    [Authored] private Image m_icon, m_ring;
    [Authored] private Text m_description, m_value;
    [Authored] private Sprite m_lossRing;
    [Authored] private Colour m_lossColour;

    public void SetInfo(Sprite icon, string description, int value)
    {
        SceneObject.Active = true;
        Transform.LocalScale = new(1, 0, 1);
        m_icon.Sprite = icon;
        m_description.Value = description;
        m_value.Value = value.ToStringSigned();
        // Zero counts as a loss: 5 keeps the ring and colour it has, while 0 and -5 take those of
        // a loss.
        if (value > 0)
            return;
        m_ring.Sprite = m_lossRing;
        m_value.Colour = m_lossColour;
    }

    public void Appear(float delay, Action? sound) => Tween.Scale(Transform, new(1), SECONDS, new() { Delay = delay, Ease = Ease.OutBack, Started = sound });
}
