namespace Corvane.ZEP.Fights.Effects;

/// <summary>Tells a die's effect which face it shows; set before its first frame.</summary>
public sealed partial class TmbFxDiceValueHolder : Component
{
    [Authored] public int DiceValue { get; set; } = 1;

    /// <summary>Where the die lands, in the scene.</summary>
    [Authored] public Vector3 TargetPosition { get; set; }

    protected override void WhenEnabled()
    {
        if (DiceValue is >= 1 and <= 6)
            return;
        EngineLog.Info("[TmbFxDiceValueHolder] : Invalid Dice Value ! Value is Set to 1");
        DiceValue = 1;
    }
}

/// <summary>Shows one effect or the other, by whether enough action points were saved.</summary>
public sealed partial class TckoFXSwitch : Component
{
    [Authored] private SceneObject? m_lessPaEffect;
    [Authored] private SceneObject? m_morePaEffect;

    public bool PaThresholdReached
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Refresh();
        }
    } = true;

    protected override void WhenEnabled() => Refresh();

    private void Refresh()
    {
        if (m_lessPaEffect != null)
            m_lessPaEffect.Active = !PaThresholdReached;
        if (m_morePaEffect != null)
            m_morePaEffect.Active = PaThresholdReached;
    }
}

/// <summary>Lets a figure light up white for a moment.</summary>
public sealed partial class FlashFx : FightObjectFx
{
    /// <summary>In seconds.</summary>
    [Authored] private float m_duration = 0.06f;

    private VectorClip? m_clip;

    public override void Spawn()
    {
        var holder = Transform.Parent;
        m_clip = holder == null ? null : holder.SceneObject.Below<VectorClip>();
        if (m_clip == null)
            return;
        m_clip.Offset = new(1, 1, 1, 0);
        Tween.Call(SceneObject, m_duration, Stop);
    }

    protected override void WhenDestroyed()
    {
        if (m_clip != null)
            m_clip.Offset = default;
    }
}

/// <summary>The side of a die that lies up.</summary>
public sealed partial class DieFace : Component
{
    [Authored] private TmbFxDiceValueHolder m_holder = null!;
    [Authored] private SpriteRenderer m_face = null!;
    [Authored] private List<Sprite> m_faces = [];

    protected override void WhenStarted()
    {
        if (m_holder.DiceValue > 0 && m_holder.DiceValue <= m_faces.Count)
            m_face.Sprite = m_faces[m_holder.DiceValue - 1];
    }
}
