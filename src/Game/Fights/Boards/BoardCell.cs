using Corvane.ZEP.Screens.Drawing;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>
/// One cell of the board. Its height is wanted by several: what stands on it, tooltips, and waves that raise whole rows. Which one may
/// take it from another is a matter of their kinds. None is one when its scene object is destroyed.
/// </summary>
public sealed class BoardCell(SceneObject cell) : IEquatable<BoardCell>
{
    private const string IS_ON = "IsOn", OFF = "Off";

    private float m_baseHeight;
    private float? m_overriddenBaseHeight;
    private Routine m_heightCoroutine;
    private HeightAnimationType m_heightCoroutineType;
    private Animator? m_foilCellAnimator;

    /// <summary>Who changed the height last; see <see cref="Accepts"/>.</summary>
    public enum HeightAnimationType
    {
        None = 0,
        Default = 1,
        ToBaseValue = 2,
        ToTargetValue = 4,
        MovementTooltip = 8,
        FullBaseHeight = 16,
    }

    public SceneObject SceneObject { get; } = cell;
    public Transform Transform { get; } = cell.Transform;
    public StaticIsoObject IsoObject { get; } = cell.Get<StaticIsoObject>()!;
    public TintedSpriteRenderer Renderer { get; } = cell.Get<TintedSpriteRenderer>()!;
    public TintedSpriteRendererGroup TintGroup { get; } = cell.Get<TintedSpriteRendererGroup>()!;

    /// <summary>As of now, without what effects add in this frame.</summary>
    public float Height { get; private set; }

    /// <summary>Where it rests.</summary>
    public float BaseHeight
    {
        get => m_baseHeight;
        set
        {
            m_baseHeight = value;
            UpdatePosition();
        }
    }

    /// <summary>How much of that is due to what stands on it. A wave leaves it.</summary>
    public float Lift { get; private set; }

    /// <summary>Where it rests as long as a tooltip shows it.</summary>
    public float TargetHeight => m_overriddenBaseHeight ?? m_baseHeight;

    /// <summary>What the effects of this frame add.</summary>
    public float DeltaHeight { get; set; }

    /// <summary>How many shining summons stand on it; it shines with them.</summary>
    public int FoilCounter
    {
        get;
        set
        {
            if (field == value)
                return;
            bool shone = field != 0;
            field = value;
            if (!shone && value > 0)
                FadeIn();
            else if (shone && value == 0)
                FadeOut();
        }
    }

    public static bool operator ==(BoardCell? a, BoardCell? b) => a is null ? IsGone(b) : a.Equals(b);
    public static bool operator !=(BoardCell? a, BoardCell? b) => !(a == b);

    /// <summary>Something that raises or lowers the cell has come or gone.</summary>
    public void LiftBy(float height)
    {
        Lift += height;
        BaseHeight += height;
    }

    public void OverrideBaseHeight(float height) => m_overriddenBaseHeight = height;

    public void ClearBaseHeightOverride() => m_overriddenBaseHeight = null;

    /// <summary>Applies the height, and uses up what effects have added.</summary>
    public void UpdatePosition()
    {
        IsoObject.LocalIsoPosition = IsoObject.LocalIsoPosition with { Z = Height + DeltaHeight };
        DeltaHeight = 0;
    }

    /// <summary>Moves the cell with its content before or behind others.</summary>
    public void SetTransformOffset(float value) => Transform.LocalPosition = Transform.LocalPosition with { Z = value };

    /// <summary>False when somebody more important has the height.</summary>
    public bool SetHeight(float height, HeightAnimationType type)
    {
        if (!Accepts(type))
            return false;
        m_heightCoroutine.Stop();
        m_heightCoroutineType = type;
        Height = height;
        UpdatePosition();
        return true;
    }

    /// <summary>False when nothing moves: somebody more important has the height, or it is there already.</summary>
    public bool AnimateHeight(float height, float duration, float delay, Curve? curve, string? audioAsset, HeightAnimationType type)
    {
        if (!Accepts(type))
            return false;
        m_heightCoroutine.Stop();
        m_heightCoroutineType = type;
        if (MathF.Abs(height - Height) <= 1e-6f * MathF.Max(1, MathF.Max(MathF.Abs(height), MathF.Abs(Height))))
            return false;
        m_heightCoroutine = GameSingleton.Instance.Run(Animate(height, duration, delay, curve, audioAsset));
        return true;
    }

    /// <summary>The height is free again, unless a script has set it.</summary>
    public void ResetHeightCoroutine()
    {
        if (m_heightCoroutineType != HeightAnimationType.Default)
            m_heightCoroutineType = HeightAnimationType.None;
        m_heightCoroutine = default;
    }

    public void FadeIn()
    {
        if (m_foilCellAnimator == null)
        {
            var template = ZepMain.MatchPrefabsFactory == null ? null : ZepMain.MatchPrefabsFactory.FoilCellFXPrefab;
            if (template == null)
                return;
            m_foilCellAnimator = template.Copy(Transform).Get<Animator>();
        }
        if (m_foilCellAnimator != null)
            m_foilCellAnimator.Set(IS_ON, true);
    }

    public void FadeOut()
    {
        if (m_foilCellAnimator != null)
            m_foilCellAnimator.Set(IS_ON, false);
    }

    /// <summary>Takes the shine away when it has faded.</summary>
    internal void OnUpdate()
    {
        if (m_foilCellAnimator != null && !m_foilCellAnimator.GetBool(IS_ON) && m_foilCellAnimator.State.Name == Animator.Hash(OFF))
            m_foilCellAnimator.SceneObject.Destroy();
    }

    public bool Equals(BoardCell? other) => other is null ? IsGone(this) : ReferenceEquals(this, other);
    public override bool Equals(object? obj) => Equals(obj as BoardCell);
    public override int GetHashCode() => SceneObject.Serial;

    private static bool IsGone(BoardCell? cell) => cell is null || cell.SceneObject == null;

    private bool Accepts(HeightAnimationType type)
    {
        var current = m_heightCoroutineType;
        if (current is HeightAnimationType.None or HeightAnimationType.MovementTooltip)
            return true;
        return type switch
        {
            HeightAnimationType.None => false,
            HeightAnimationType.Default => current == HeightAnimationType.Default,
            HeightAnimationType.ToBaseValue or HeightAnimationType.ToTargetValue
                => current is HeightAnimationType.Default or HeightAnimationType.ToBaseValue or HeightAnimationType.ToTargetValue,
            HeightAnimationType.MovementTooltip => current is HeightAnimationType.ToBaseValue or HeightAnimationType.ToTargetValue,
            HeightAnimationType.FullBaseHeight => true,
            _ => throw new ArgumentException($"Unhandled HeightAnimationType: {type}", nameof(type)),
        };
    }

    private IEnumerator Animate(float height, float duration, float delay, Curve? curve, string? audioAsset)
    {
        if (delay > 0)
            yield return Waitable.Seconds(delay);
        var audio = ZepMain.AudioManager;
        if (!string.IsNullOrEmpty(audioAsset) && audio != null)
            audio.PlayAsset(audioAsset, Transform, oneShot: true);
        float start = Height;
        for (float elapsed = 0; ; )
        {
            yield return null;
            if (SceneObject == null)
                yield break;
            elapsed += Clock.Delta;
            if (elapsed >= duration)
                break;
            float share = elapsed / duration;
            Height = start + (height - start) * (curve?.At(share) ?? share);
            UpdatePosition();
        }
        Height = height;
        UpdatePosition();
        ResetHeightCoroutine();
    }
}
