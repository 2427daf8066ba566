/*
 * Waits out a set time, gathers the chosen kinds of parts on and below the object, then asks at
 * intervals whether one of them still runs, and destroys the object once none does. The lists are
 * filled a single time, so what joins the effect later isn't waited for. With no kind chosen the
 * lists stay empty, and the object goes as soon as the time is over.
 */
namespace Corvane.ZEP.Screens.Animations;

/// <summary>Something that an effect isn't over without.</summary>
public interface IAutomaticDestroyable : IComponent
{
    bool IsAlive();
}

/// <summary>Destroys an effect's object when everything on and below it has come to its end.</summary>
public sealed partial class AutomaticDestroy : Component
{
    private readonly List<Animator> m_animators = [];
    private readonly List<Particles> m_particleSystems = [];
    private readonly List<VectorClip> m_movieClips = [];
    private readonly List<IAutomaticDestroyable> m_scripts = [];

    /// <summary>Seconds before it looks for the first time.</summary>
    [Authored]
    private float m_lifetime;

    [Authored]
    private bool m_checkParticleSystems;

    /// <summary>Lets particles that would go on for ever end.</summary>
    [Authored]
    private bool m_disableLoopingParticleSystems;

    [Authored]
    private bool m_checkAnimators;

    [Authored]
    private bool m_checkMovieClips;

    [Authored]
    private bool m_checkScripts;

    [Authored]
    private int m_checkFrameInterval = 10;

    [Authored]
    private bool m_destroyOnDisable;

    /// <summary>
    /// Read once, when Check begins; a later value changes nothing.
    /// </summary>
    public float Lifetime { set => m_lifetime = value; }

    public bool CheckParticleSystems { set => m_checkParticleSystems = value; }

    protected override void WhenStarted() => Run(Check());

    protected override void WhenDisabled()
    {
        if (m_destroyOnDisable)
            SceneObject.Destroy();
    }

    private IEnumerator Check()
    {
        if (m_lifetime > 0)
            yield return Waitable.Seconds(m_lifetime);
        Collect();
        while (!IsDone())
        {
            // At least one frame passes even for an interval of 0 or less; without it the outer
            // loop would never hand control back while the effect lives.
            for (int frame = Math.Max(m_checkFrameInterval, 1); frame > 0; frame--)
                yield return Waitable.EndOfFrame;
        }
        SceneObject.Destroy();
    }

    private void Collect()
    {
        if (m_checkParticleSystems)
            SceneObject.AllBelow(m_particleSystems);
        if (m_checkAnimators)
            SceneObject.AllBelow(m_animators);
        if (m_checkMovieClips)
            SceneObject.AllBelow(m_movieClips);
        if (m_checkScripts)
            SceneObject.AllBelow(m_scripts);
    }

    private bool IsDone()
    {
        // Parts of an effect may have gone before the rest.
        m_particleSystems.RemoveAll(static p => p == null);
        if (m_particleSystems.Exists(static p => p.Alive()))
        {
            // Each failed check clears the loop flag again for all systems still listed, so what
            // is already thrown can run out.
            if (m_disableLoopingParticleSystems)
                m_particleSystems.ForEach(static p => p.Loop = false);
            return false;
        }
        return !m_animators.Exists(static a => a != null && IsPlaying(a.State)) && !m_movieClips.Exists(static c => c != null && c.Playing)
            && !m_scripts.Exists(static s => !s.Gone() && s.IsAlive());
    }

    /// <summary>
    /// A time of 0.4 still plays, and 1.2 is over unless the state loops. A looping state therefore
    /// holds the object for as long as the animator stays in it.
    /// </summary>
    private static bool IsPlaying(in StateInfo state) => state.InTransition || state.Time < 1 || state.Loops;
}
