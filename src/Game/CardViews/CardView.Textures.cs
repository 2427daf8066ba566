using System.Numerics;
using Engine;

namespace Corvane.ZEP.CardViews;

/// <summary>Why a card is drawn anew.</summary>
public enum RttReason
{
    None = 0,
    ModeChanged = 1,
    CardInstanceChanged = 2,
    VisualPropertyChanged = 3,
    VisibilityChanged = 4,
    MaterialChanged = 5,
}

public partial class CardView
{
    /// <summary>Drawn in this very frame instead of waiting for its turn.</summary>
    public bool RttGenerateImmediate { get; set; }

    /// <summary>The seconds in which a newly drawn face appears.</summary>
    public float RttFadeDuration { private get; set; } = 0.2f;

    public RawImage? RttRenderImage { get; private set; }
    public Texture? Rtt => RttRenderImage == null ? null : RttRenderImage.Texture;
    public bool IsUsingRtt { get; private set; }
    public bool IsFrontRttVisible { get; private set; }

    public void SetRttEnable(bool enable)
    {
    }

    public void UpdateUseRttState(RttReason reason)
    {
    }

    public void ApplyRttTexture(RenderTexture? texture, Vector2 rectSize)
    {
    }
}
