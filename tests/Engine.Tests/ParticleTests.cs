/*
 * Checks the number, life and movement of particles, and the length of a trail, by stepping frames
 * of known length. The constructor sets up one small effect on an inactive object, and a test
 * starts it by activating the object.
 */
namespace Engine.Tests;

public sealed class ParticleTests : IDisposable
{
    private readonly Bench m_bench = new();
    private readonly Particles m_particles;

    public ParticleTests()
    {
        // Inactive, so that nothing is emitted before the settings below are complete.
        var o = new SceneObject("fx") { Active = false };
        m_particles = o.Add<Particles>();
        m_particles.Bursts.Add(new Burst { Count = new(5, 5) });
        // 105 keeps the counts away from whole numbers: 5.25 after 0.05 seconds and 10.5 after
        // 0.1, so a rounding error can't tip them.
        m_particles.Rate = 105;
        m_particles.Seconds = 0.1f;
        m_particles.Life = new(0.2f);
        m_particles.Spread = 0;
    }

    public void Dispose() => m_bench.Dispose();

    [Fact]
    public void A_burst_and_a_stream_live_their_time_and_end()
    {
        m_particles.SceneObject.Active = true;
        m_bench.Frames(1, 0.05);
        Assert.Equal((10, true), (m_particles.Count, m_particles.Playing));
        // Emission stops at 0.1 seconds although 0.11 have passed: a burst of 5 and 10 from the
        // stream.
        m_bench.Frames(1, 0.06);
        Assert.Equal((15, false, true), (m_particles.Count, m_particles.Emitting, m_particles.Alive()));
        m_bench.Frames(3, 0.1);
        Assert.False(m_particles.Alive());
        m_particles.Loop = true;
        m_particles.Play();
        m_bench.Frames(1, 0.05);
        // 0.15 seconds reach into the second round: two bursts of 5 and 15 from the stream, none
        // of them older than 0.2.
        m_bench.Frames(1, 0.1);
        Assert.Equal(25, m_particles.Count);
        Assert.Equal(0.05f, m_particles.Time, 3);
    }

    [Fact]
    public void Live_ones_can_be_read_changed_and_end_on_a_floor()
    {
        m_particles.SceneObject.Active = true;
        m_particles.Simulate(0.05f, below: true, restart: true);
        Assert.False(m_particles.Playing);
        var live = new Particle[20];
        int count = m_particles.Read(live);
        Assert.Equal(10, count);
        Assert.True(live[0].Position.Y > 0.01f);
        for (int i = 0; i < count; i++)
            live[i].Velocity = i == 0 ? new(0, 1, 0) : new(0, -100, 0);
        m_particles.Write(live.AsSpan(0, count));
        m_particles.Plane = new SceneObject("floor").Transform;
        m_particles.Rate = 0;
        // Play goes on from the simulated state. A new start would bring the burst again and spoil
        // the count of 1.
        m_particles.Play();
        m_bench.Frames();
        Assert.Equal(1, m_particles.Count);
    }

    [Fact]
    public void A_trail_is_as_long_as_its_time()
    {
        var trail = new SceneObject("t").Add<Trail>();
        for (int i = 0; i < 100; i++)
        {
            trail.Transform.Position = new(i, 0, 0);
            m_bench.Frames(1, 0.05);
        }
        // One unit every 0.05 seconds is 20 a second, so a length of 10 means that points last
        // half a second.
        Assert.Equal(10, trail.Bounds.Size.X, 1.1f);
    }
}
