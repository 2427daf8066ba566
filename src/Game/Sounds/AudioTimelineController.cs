/*
 * Turns the progress of a clip, an animator or particles into sounds. On being enabled, a
 * controller registers with the AudioManager and prepares itself through Initialize, or through
 * Restore if it was ready before; the manager's LateFrame calls Run() once Initialized is set.
 * Each subclass converts its own time to positions from 0 to 1 and hands the last and the present
 * one to the shared Run, which plays the events that have come due. LoadTrackData must come first,
 * as it chooses the events and the index at which playing starts.
 */
namespace Corvane.ZEP.Sounds;

/// <summary>Plays sounds at moments of an animation by following the animation itself, however fast it runs.</summary>
public abstract partial class AudioTimelineController : Component
{
    private IReadOnlyList<AudioTimelineEvent>? m_currentTrackData;
    /// <summary>
    /// The next event not yet dealt with; as it only goes up within a round, no event is heard
    /// twice in it.
    /// </summary>
    private int m_trackDataIndex;
    private bool m_registered;

    [Authored] public AudioTimelineData? Data { get; set; }

    public bool Initialized { get; protected set; }

    protected bool HasEvents => m_currentTrackData is { Count: > 0 };

    /// <summary>The frame's step, once it is initialised.</summary>
    public abstract void Run();

    /// <summary>Begins with the sounds of an animation, which may be under way: what it has passed stays unheard.</summary>
    public void LoadTrackData(string track, float position = 0)
    {
        m_trackDataIndex = 0;
        if (Data == null)
        {
            EngineLog.Error($"AudioTimelineController created without data in game object named '{Name}'.");
            return;
        }
        m_currentTrackData = Data.GetEvents(track);
        // An event exactly at the position is kept for PlayTo, which includes it. With events at
        // 0, 0.3 and 0.6 and a start at 0.3, the index becomes 1.
        while (m_trackDataIndex < m_currentTrackData?.Count && m_currentTrackData[m_trackDataIndex].Position < position)
            m_trackDataIndex++;
    }

    protected abstract void Initialize();

    /// <summary>It was off for a while.</summary>
    protected virtual void Restore()
    {
    }

    /// <summary>Plays what lies between two positions. An earlier one means that the animation has begun again, and, if it loops, has come to its end before.</summary>
    protected void Run(float previous, float current, bool loops)
    {
        // From 0.9 to 0.1 in a loop, the events up to 1 are played, then those from 0 to 0.1.
        // Without a loop, what was left of the old round is dropped.
        if (current < previous)
        {
            if (loops)
                PlayTo(1);
            m_trackDataIndex = 0;
        }
        PlayTo(current);
    }

    protected override void WhenEnabled()
    {
        // It doesn't wait for the manager but turns itself off, and must be enabled again once the
        // manager is initialised.
        if (ZepMain.AudioManager == null || !ZepMain.AudioManager.Initialized)
        {
            Enabled = false;
            return;
        }
        ZepMain.AudioManager.RegisterAudioTimelineController(this);
        m_registered = true;
        if (Initialized)
            Restore();
        else
            Initialize();
    }

    protected override void WhenDisabled()
    {
        if (m_registered && ZepMain.AudioManager != null)
            ZepMain.AudioManager.UnregisterAudioTimelineController(this);
        m_registered = false;
    }

    private void PlayTo(float position)
    {
        while (m_trackDataIndex < m_currentTrackData?.Count && m_currentTrackData[m_trackDataIndex].Position <= position)
        {
            // The index moves on before the sound is played, so an event whose playing throws
            // isn't tried again in the next frame.
            var sound = m_currentTrackData[m_trackDataIndex++];
            if (sound.AssetId.Length > 0)
                AudioEvents.Play(sound.AssetId, sound.RemoveSpatialization ? null : Transform, oneShot: true, sound.RegisterParameters);
        }
    }
}

/// <summary>Follows a vector clip, whose symbols are the tracks.</summary>
public sealed partial class VectorClipAudioTimelineController : AudioTimelineController
{
    /// <summary>
    /// Null after a load from the start, so that the first frame counts as new and sounds at 0 are
    /// heard.
    /// </summary>
    private uint? m_movieClipLastFrame;
    private int m_currentTimelineId = -1;

    [Authored] public VectorClip? MovieClip { get; set; }

    // Counted from 0.
    private uint Frame => MovieClip!.Frame - 1;

    /// <summary>
    /// The last frame lies at 1: of 5 frames, number 2 is at 0.5. A single frame would mean
    /// dividing by 0.
    /// </summary>
    private float PositionOf(uint frame) => MovieClip!.FrameCount > 1 ? frame / (MovieClip.FrameCount - 1f) : 0;

    public override void Run()
    {
        if (MovieClip == null || !MovieClip.Initialised)
            return;
        // Another timeline is taken from 0 even if some of its frames have passed; the step below
        // then plays what lies up to the present frame.
        if (MovieClip.TimelineId != m_currentTimelineId)
            Load(0);
        if (!HasEvents || Frame == m_movieClipLastFrame)
            return;
        Run(PositionOf(m_movieClipLastFrame ?? 0), PositionOf(Frame), MovieClip.Wrap == Wrap.Loop);
        m_movieClipLastFrame = Frame;
    }

    /// <summary>Begins to follow a clip, or stops when there is nothing to be heard.</summary>
    public void Follow(VectorClip clip, AudioTimelineData? data)
    {
        (MovieClip, Data) = (clip, data);
        Enabled = data != null;
    }

    /// <summary>
    /// This Run takes a routine; it isn't the frame's step.
    /// </summary>
    protected override void Initialize() => Run(Begin());

    protected override void Restore()
    {
        if (MovieClip != null && MovieClip.Initialised)
            Load(PositionOf(Frame));
    }

    private IEnumerator Begin()
    {
        if (MovieClip == null)
            MovieClip = Get<VectorClip>();
        if (MovieClip == null)
        {
            Enabled = false;
            yield break;
        }
        while (!MovieClip.Initialised || !MovieClip.Loaded)
            yield return null;
        Load(0);
        // Set last, because from then on LateFrame calls Run(), which needs the track.
        Initialized = true;
    }

    private void Load(float position)
    {
        m_currentTimelineId = MovieClip!.TimelineId;
        m_movieClipLastFrame = position > 0 ? Frame : null;
        LoadTrackData(MovieClip.Symbol, position);
    }
}

/// <summary>Follows the states of an animator, whose clips are the tracks.</summary>
public sealed partial class AnimatorAudioTimelineController : AudioTimelineController
{
    private float m_previousNormalizedTime;
    private int m_currentStateNameHash;

    [Authored] public Animator? Animator { get; set; }

    public override void Run()
    {
        if (Animator == null || !Animator.Ready)
            return;
        var state = Animator.State;
        // A new state is taken over only when its clip has a name, since that name chooses the
        // track.
        if (state.Name != m_currentStateNameHash && Animator.ClipName.Length > 0)
            Load(0);
        // Standing still at 0 is let through, so that sounds at the very start are heard; the
        // index keeps them from repeating.
        if (!HasEvents || state.Time < m_previousNormalizedTime || (state.Time == m_previousNormalizedTime && state.Time > 0))
            return;
        // From 1.9 to 2.1 a looping state gives 0.9 and 0.1, which the shared Run takes for a new
        // round. Without a loop, times beyond 1 count as 1, so 0.95 to 1.2 plays the rest.
        if (state.Loops)
            Run(m_previousNormalizedTime % 1, state.Time % 1, loops: true);
        else
            Run(Math.Min(1, m_previousNormalizedTime), Math.Min(1, state.Time), loops: false);
        m_previousNormalizedTime = state.Time;
    }

    /// <summary>Begins to follow an animator, or stops when there is nothing to be heard.</summary>
    public void Follow(Animator animator, AudioTimelineData? data)
    {
        (Animator, Data) = (animator, data);
        Enabled = data != null;
    }

    protected override void Initialize() => Run(Begin());

    protected override void Restore()
    {
        if (Animator != null && Animator.Ready)
            Load(Animator.State.Time);
    }

    private IEnumerator Begin()
    {
        if (Animator == null)
            Animator = Get<Animator>();
        if (Animator == null)
        {
            Enabled = false;
            yield break;
        }
        while (!Animator.Ready || Animator.ClipName.Length == 0)
            yield return null;
        Load(Animator.State.Time);
        Initialized = true;
    }

    private void Load(float time)
    {
        var state = Animator!.State;
        (m_currentStateNameHash, m_previousNormalizedTime) = (state.Name, time);
        LoadTrackData(Animator.ClipName, state.Loops ? time % 1 : time);
    }
}

/// <summary>Follows particles, which have one track.</summary>
public sealed partial class ParticleAudioTimelineController : AudioTimelineController
{
    private const string TRACK = "default";

    [Authored] private Particles? m_particleSystem;

    private float m_previousTime;

    public override void Run()
    {
        if (m_particleSystem == null || m_particleSystem.Time == m_previousTime || m_particleSystem.Seconds <= 0)
            return;
        Run(m_previousTime / m_particleSystem.Seconds, m_particleSystem.Time / m_particleSystem.Seconds, m_particleSystem.Loop);
        m_previousTime = m_particleSystem.Time;
    }

    protected override void Initialize()
    {
        if (m_particleSystem == null)
            m_particleSystem = Get<Particles>();
        if (m_particleSystem != null && Data != null)
        {
            m_previousTime = 0;
            LoadTrackData(TRACK);
        }
        Initialized = HasEvents;
        // This can only turn it off, as without events there is nothing to follow. Initialized
        // stays false then, so the next enabling tries Initialize again.
        Enabled &= Initialized;
    }
}
