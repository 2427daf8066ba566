namespace Corvane.ZEP.Fights.Effects;

/// <summary>
/// Particles that begin with a burst, go on as long as the effect lasts, and end with another burst or by dying out. The template
/// keeps the objects of all three inactive.
/// </summary>
public sealed partial class FightObjectFxParticleSystem : FightObjectFx
{
    [Authored]
    private Particles? m_spawnParticleSystem;

    [Authored]
    private Particles? m_idleParticleSystem;

    [Authored]
    private Particles? m_dieParticleSystem;

    /// <summary>Stopping removes the effect without an end to be seen.</summary>
    [Authored]
    private bool m_instantKill;

    private bool m_spawning, m_spawned, m_stopped, m_ending;
    private double m_spawnedAt;

    // What is still to die out before the effect is destroyed.
    private Particles? m_last;

    public override void Spawn()
    {
        if (m_spawning || m_spawned)
            return;
        if (m_spawnParticleSystem == null)
        {
            BeginIdle();
            return;
        }
        m_spawning = true;
        m_spawnedAt = Clock.Now + m_spawnParticleSystem.Seconds;
        m_spawnParticleSystem.SceneObject.Active = true;
    }

    public override void Stop()
    {
        if (m_stopped)
            return;
        m_stopped = true;
        if (m_instantKill)
            SceneObject.Destroy();
        else if (!m_spawning || m_spawned)
            End(); // else at the end of the first burst
    }

    // Not a routine: the thing that bears the effect may be switched off and on again meanwhile.
    protected override void EachFrame()
    {
        if (m_ending)
        {
            if (m_last == null || !m_last.Alive())
                SceneObject.Destroy();
        }
        else if (m_spawning && !m_spawned && Clock.Now >= m_spawnedAt)
        {
            if (!m_stopped)
            {
                BeginIdle();
                return;
            }
            m_spawned = true;
            End();
        }
    }

    private void BeginIdle()
    {
        m_spawned = true;
        if (m_idleParticleSystem != null)
            m_idleParticleSystem.SceneObject.Active = true;
    }

    private void End()
    {
        m_ending = true;
        if (m_dieParticleSystem != null)
        {
            if (m_idleParticleSystem != null)
                m_idleParticleSystem.SceneObject.Active = false;
            m_dieParticleSystem.SceneObject.Active = true;
            m_last = m_dieParticleSystem;
        }
        else if (m_idleParticleSystem != null)
        {
            m_idleParticleSystem.Stop();
            m_last = m_idleParticleSystem;
        }
        else
            SceneObject.Destroy();
    }
}
