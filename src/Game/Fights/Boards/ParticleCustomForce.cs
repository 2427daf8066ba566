/*
 * Changes the velocity of live particles every frame. EachFrame copies the particles of each
 * system into a shared buffer, lets Bend work out every velocity and writes them back. In Bend the
 * order counts: three forces add to the velocity, then the vortex and the pull to the target blend
 * over that sum, so the pull has the last word.
 */
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>Bends the way of particles: towards a point, around it or away from it. The point may be a god's portrait.</summary>
public sealed partial class ParticleCustomForce : Component
{
    // Shared, since systems are changed one after the other.
    private static Particle[] s_particles = [];

    [Authored] private bool m_useGodAdTarget;
    [Authored] private FightSide m_fightSide = FightSide.Allied;
    [Authored] private Vector3 m_offset;

    // Along the target's own direction.
    [Authored] private bool m_directionalForce;
    [Authored] private float m_directionalForceDamp, m_directionalForceAmout;

    // Away from the point.
    [Authored] private bool m_pointForce;
    [Authored] private float m_pointForceDamp, m_pointForceAmout;

    // Sideways about that direction.
    [Authored] private bool m_centrifugalForce;
    [Authored] private float m_centrifugalForceDamp, m_centrifugalForceAmout;

    // Round and round; blended in over a particle's life, like the next.
    [Authored] private bool m_vortexForce;
    [Authored] private Curve m_vortexForceDamp = new(new(0, 1), new(1, 1));
    [Authored] private float m_vortexForceAmout;

    // To the point.
    [Authored] private bool m_goToTarget;
    [Authored] private float m_goToSpeed;
    [Authored] private Curve m_goToTargetCurve = new(new(0, 1), new(1, 1));

    [Authored] private List<Particles> m_pSystems = [];

    private Transform m_trsf = null!;

    protected override void WhenCreated()
    {
        // The component's own transform is the target unless a portrait is found. The search
        // happens only once, so a portrait that appears later is not picked up.
        m_trsf = Transform;
        var screen = ZepMain.FrontGameUI;
        if (!m_useGodAdTarget || screen == null || ZepMain.FightInfo is not { } info)
            return;
        var portrait = screen.GetAvatar(info.GetFighter(m_fightSide).Index);
        if (portrait != null)
            m_trsf = portrait.Transform;
    }

    protected override void EachFrame()
    {
        var (point, forward) = (m_trsf.Position + m_offset, m_trsf.Forward);
        foreach (var system in m_pSystems)
        {
            // The buffer only grows. It may be longer than the system's count and hold leftovers
            // of another system, so only the part that Read reports is used.
            if (s_particles.Length < system.Count)
                s_particles = new Particle[system.Count];
            var live = s_particles.AsSpan(0, system.Read(s_particles));
            // By reference, so that the new velocity lands in the buffer and not in a copy.
            foreach (ref var particle in live)
                particle.Velocity = Bend(particle, point, forward);
            system.Write(live);
        }
    }

    private Vector3 Bend(in Particle particle, Vector3 point, Vector3 forward)
    {
        var v = particle.Velocity;
        // Age runs from 0 to 1: a particle with 2 left of a life of 5 has age 1 - 2 / 5 = 0.6.
        float left = particle.Life, age = 1 - left / particle.StartLife, dt = Clock.Delta;
        // A particle exactly on the point has no direction, and normalising a zero vector would
        // give NaN.
        var away = particle.Position == point ? Vector3.Zero : Vector3.Normalize(particle.Position - point);
        var sideways = Vector3.Cross(away, forward);
        // Damping weakens the force while much life is left. With amount 6 and damp 1, 2 of life
        // left gives 6 / 3 = 2 per second, and the full 6 comes at the end.
        if (m_directionalForce)
            v += m_directionalForceAmout * dt / (left * m_directionalForceDamp + 1) * forward;
        if (m_pointForce)
            v += m_pointForceAmout * dt / (left * m_pointForceDamp + 1) * away;
        if (m_centrifugalForce)
            v -= m_centrifugalForceAmout * dt / (left * m_centrifugalForceDamp + 1) * sideways;
        // The curve says how much of the former velocity stays: 1 leaves it alone, 0 leaves only
        // the whirl.
        if (m_vortexForce)
            v = Vector3.Lerp(m_vortexForceAmout * sideways, v, Math.Clamp(m_vortexForceDamp.At(age), 0, 1));
        // Here the curve works the other way: 1 is all pull. The pull grows with distance, so
        // particles slow down as they arrive.
        if (m_goToTarget)
            v = Vector3.Lerp(v, m_goToSpeed * (point - particle.Position), Math.Clamp(m_goToTargetCurve.At(age), 0, 1));
        return v;
    }
}
