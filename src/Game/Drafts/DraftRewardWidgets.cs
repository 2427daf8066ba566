namespace Corvane.ZEP.Drafts;

/// <summary>How often the player has won.</summary>
public sealed partial class DraftRewardVictorySlot : Component
{
    [Authored] private Animator m_animator;
    [Authored] private Text m_previousText, m_currentText, m_winsText;

    public void SetInfo(int victories)
    {
        m_animator.Enabled = false;
        m_previousText.Value = (victories - 1).ToString(CultureInfo.InvariantCulture);
        m_currentText.Value = victories.ToString(CultureInfo.InvariantCulture);
        m_winsText.Value = GameSingleton.GetText("DRAFT_PROGRESSION_WINS", victories);
        m_previousText.SceneObject.Active = false;
        m_currentText.SceneObject.Active = true;
    }

    /// <summary>Shows the number of before.</summary>
    public void PrepareForAnimation()
    {
        m_animator.Enabled = true;
        m_animator.Play("Before");
    }

    public IEnumerator LaunchAnimation() => m_animator.PlayOnce("Show");
}

/// <summary>One of the defeats that a run may have.</summary>
public sealed partial class DraftRewardDefeatSlot : Component
{
    [Authored] private Animator m_animator;
    [Authored] private SceneObject m_slot, m_skull;

    public void SetInfo(bool enable)
    {
        m_animator.Enabled = false;
        m_skull.Transform.LocalScale = Vector3.One; // the animator may have begun to let it fall
        m_skull.Active = enable;
        m_slot.Active = !enable;
    }

    public void PrepareForAnimation()
    {
        m_animator.Enabled = true;
        m_animator.Play("Before");
    }

    public IEnumerator LaunchAnimation() => m_animator.PlayOnce("Show");
}

/// <summary>What the run is worth so far; after it the chest opens.</summary>
public sealed partial class DraftRewardChest : Component
{
    [Authored] private Animator m_animator;

    /// <summary>Bursts out of the open chest.</summary>
    [Authored] private SceneObject? m_fxTemplate;

    public enum State { Showing, Idle, Closing, Closed, Preparing, Opening, Opened }

    public State CurrentState { get; private set; } = State.Idle;

    public void ForcePrepareAnim()
    {
        CurrentState = State.Preparing;
        m_animator.Play("PrepareOpening");
    }

    public IEnumerator LaunchShowAnim()
    {
        CurrentState = State.Showing;
        m_animator.Play("Show");
        yield return m_animator.Await("Idle");
        CurrentState = State.Idle;
    }

    /// <summary>Gives way to another chest.</summary>
    public IEnumerator LaunchCloseAnim()
    {
        CurrentState = State.Closing;
        m_animator.Trigger("Morph");
        yield return m_animator.Await("Closed");
        CurrentState = State.Closed;
    }

    public IEnumerator LaunchOpenAnim()
    {
        CurrentState = State.Opening;
        m_animator.Trigger("Open");
        yield return m_animator.Await("Open", isOver: true);
        CurrentState = State.Opened;
    }

    [Callable]
    public void AnimationCallback_InstantiateRewardChestFx()
    {
        if (m_fxTemplate != null)
            m_fxTemplate.Copy(Transform.Parent).Active = true;
    }
}

/// <summary>Tells how well a run has gone.</summary>
public sealed partial class DraftRewardCup : Component
{
    [Authored] private Animator m_animator;

    public IEnumerator Open()
    {
        m_animator.Play("Open");
        yield return m_animator.Await("Idle");
    }

    public IEnumerator Close()
    {
        m_animator.Trigger("Close");
        yield return m_animator.Await("Close", isOver: true);
        if (this != null)
            SceneObject.Destroy();
    }
}

/// <summary>A heap that grows with its number: one clip, of which the frame is shown that belongs to the value.</summary>
public sealed partial class DraftTokenStack : Component
{
    private const string ANIMATION = "Animation";

    [Authored] private Text m_valueText;
    [Authored] private Animator m_animator;

    /// <summary>The value of the highest heap.</summary>
    [Authored] private int m_threshold = 1000;

    /// <summary>From the value's part of that to the part of the clip.</summary>
    [Authored] private Curve m_curve = new(new(0, 0), new(1, 1));
    [Authored] private Particles? m_positiveParticleSystem;

    /// <summary>Frames without a sound after each with one.</summary>
    [Authored] private int m_soundFrameSkip = 1;
    [Authored] private int m_frameCount = 30;
    [Authored] private float m_frameRate = 30;

    private bool m_isHurried;
    private int m_frame;

    [Authored] public event Action? CountSound;

    public int Value { get; private set; }

    /// <summary>Counting is over at once, now and later.</summary>
    public void Hurry() => m_isHurried = true;

    public void Initialize(int initialValue) => Show(FrameOf(initialValue), initialValue);

    public IEnumerator ChangeValue(int newValue)
    {
        int startValue = Value, startFrame = FrameOf(startValue), targetFrame = FrameOf(newValue);
        int direction = Math.Sign(targetFrame - startFrame);
        if (m_positiveParticleSystem != null && direction != 0)
            m_positiveParticleSystem.Play();
        for (int frame = startFrame; frame != targetFrame && !m_isHurried && this != null; frame += direction)
        {
            Show(frame, startValue + (int)((long)(frame - startFrame) * (newValue - startValue) / (targetFrame - startFrame)));
            if ((frame - startFrame) * direction % (m_soundFrameSkip + 1) == 0)
                CountSound?.Invoke();
            yield return Waitable.Seconds(1 / m_frameRate);
        }
        if (this == null)
            yield break;
        if (m_positiveParticleSystem != null)
            m_positiveParticleSystem.Stop();
        Show(targetFrame, newValue);
    }

    /// <summary>The animator begins anew with its panel, which may come after the last number.</summary>
    protected override void LateFrame()
    {
        float at = (float)m_frame / m_frameCount;
        if (m_animator.State.Time == at)
            return;
        m_animator.Speed = 0;
        m_animator.Play(ANIMATION, at);
    }

    private int FrameOf(int value) => (int)(m_curve.At(Math.Clamp((float)value / m_threshold, 0, 1)) * m_frameCount);

    private void Show(int frame, int value)
    {
        (m_frame, Value) = (frame, value);
        m_valueText.Value = value.ToString(CultureInfo.InvariantCulture);
    }
}
