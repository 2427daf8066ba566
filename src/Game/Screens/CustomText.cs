namespace Corvane.ZEP.Screens;

/// <summary>A text whose letters stand wider apart, or closer.</summary>
public partial class CustomText : Text
{
    /// <summary>As a share of their size.</summary>
    [Authored] private float m_characterSpacing;

    public virtual float CharacterSpacing
    {
        get => m_characterSpacing;
        set
        {
            m_characterSpacing = value;
            Dirty(Dirt.Vertices | Dirt.Layout);
        }
    }

    protected override float Spacing => m_characterSpacing;
}
