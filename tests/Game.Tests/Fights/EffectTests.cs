/*
 * Writes small templates as markup, loads them as the game would, and checks what the effect
 * components do as time passes. Make builds the content and hands back the root of a fresh copy;
 * Tenths then moves the bench on in steps of 0.1 seconds, and Near compares places with a little
 * tolerance. Children are mostly reached by index, in the order of the markup, and things that an
 * effect adds at run time raise the count of its children. Each test has its own content, which
 * Dispose takes down.
 */
using System.Numerics;
using Corvane.ZEP.Fights.Effects;
using Corvane.ZEP.Screens.Animations;

namespace Game.Tests.Fights;

/// <summary>The pieces that effects are put together from, as templates use them.</summary>
public sealed class EffectTests : IDisposable
{
    private readonly TestContent m_content = new();

    public void Dispose() => m_content.Dispose();

    /// <summary>A copy of a template; "Dot" is one that others may copy.</summary>
    private Transform Make(string markup)
    {
        // All three templates must be written before Build, since markup under test names Dot and
        // Head as things to copy.
        m_content["looks/Dot.xml"] = "<Template> <Object/> </Template>";
        m_content["looks/Head.xml"] = "<Template> <Trail/> </Template>";
        m_content["looks/Effect.xml"] = $"<Template> {markup} </Template>";
        m_content.Build();
        var opening = Archive.Open("looks");
        // Opening takes frames, so the bench runs until it is done. The copy is made only after
        // that, and the time a test counts starts with its effect's first frame.
        m_content.Bench.Until(() => opening.Done);
        return opening.Result!.Load<SceneObject>("Effect")!.Copy().Transform;
    }

    /// <summary>
    /// Coarse steps keep the sums simple: Tenths(5) is half a second. What happens between two
    /// steps is not seen, so the checks leave a margin after each duration.
    /// </summary>
    private void Tenths(int count) => m_content.Bench.Frames(count, 0.1);

    private static void Near(Vector3 expected, Vector3 actual) => Assert.True(Vector3.Distance(expected, actual) < 0.02f, $"{actual} in place of {expected}");

    [Fact]
    public void An_arc_ends_on_its_second_place_and_is_gone()
    {
        var effect = Make("""<Object> <Object name="a"/> <Object name="b" at="10 0"/> <ParabolicMovement name="star" trsf1="@a" trsf2="@b" duration="1" endPosOffset="0 3 0"/> </Object>""");
        var star = effect[2];
        // Half of the one second has gone. A straight way from 0 to 10 would have the star at 5 by
        // now, so the range up to 1.5 shows that it is bent back.
        Tenths(5);
        // Half the way back from the end is what bends it.
        Assert.InRange(star.Position.X, -1, 1.5f);
        // That makes 1.3 seconds, past the duration of 1. The star must rest on b and have shrunk
        // to nothing.
        Tenths(8);
        Near(new(10, 0, 0), star.Position);
        Near(default, star.LocalScale);
    }

    [Fact]
    public void A_projectile_leaves_one_thing_where_it_ends()
    {
        var effect = Make("""<Object> <ProjectilMovement speed="2" delay="0.2" endPos="4 0 0" deathObject="Dot"/> </Object>""");
        // At 0.3 seconds the delay of 0.2 is over, but the only child is still the projectile; the
        // Dot may come only at the end.
        Tenths(3);
        Assert.Equal(1, effect.Count);
        Tenths(12);
        Assert.Equal(2, effect.Count);
        // The Dot comes after the projectile among the children, hence index 1.
        Near(new(4, 0, 0), effect[1].LocalPosition);
    }

    [Fact]
    public void Hops_go_from_point_to_point_and_stop()
    {
        var effect = Make("""
            <Object> <Object name="a"/> <Object name="b" at="1 0"/> <Object name="c" at="1 2"/>
            <FXMovePointToPoint name="bolt" speed="5" disableOnEnd="yes"> <points> <Item value="@a"/> <Item value="@b"/> <Item value="@c"/> </points> </FXMovePointToPoint> </Object>
            """);
        // The bolt is the fourth child, after a, b and c. At 0.3 seconds it must be on b, at 0.7
        // on c, the last point, where disableOnEnd switches it off.
        Tenths(3);
        Near(new(1, 0, 0), effect[3].Position);
        Tenths(4);
        Near(new(1, 2, 0), effect[3].Position);
        Assert.False(effect[3].SceneObject.Active);
    }

    /// <summary>
    /// The way runs from 0 to 4, and time is a share of it: 0.5 gives 2. A time of 1.5 lies past
    /// the end and gives 4, not 6.
    /// </summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(1.5f, 4)]
    [InlineData(0.5f, 2)]
    public void A_follower_stays_on_its_way(float time, float x)
    {
        var effect = Make("""<Object> <SplinePath name="way"> <Object/> <Object at="2 0"/> <Object at="4 0"/> </SplinePath> <SplineFollower name="it" spline="@way"/> </Object>""");
        Tenths(1);
        effect[1].SceneObject.Get<SplineFollower>()!.SetTime(time);
        Near(new(x, 0, 0), effect[1].Position);
    }

    [Fact]
    public void A_bolt_breaks_its_way_and_leaves_something()
    {
        var effect = Make("""<TmbFXLightningToTarget lightningPrefab="Head" targetPosition="0 -4 0" translationDuration="0.5" trailTime="0.2" randomOffset="0.5 0.5" generateSubLightning="yes" instanciatePrefabAtDestination="Dot"/>""");
        Assert.Equal(1, effect.Count);
        // 45 frames of a sixtieth are 0.75 seconds, longer than the flight of 0.5, so the newest
        // child must be at the target.
        m_content.Bench.Frames(45, 1 / 60.0);
        Near(new(0, -4, 0), effect[effect.Count - 1].Position);
        // After 1.25 seconds in all, the trails have gone too and only the Dot is left. Finer
        // steps than tenths are used here because the way is broken at random.
        m_content.Bench.Frames(30, 1 / 60.0);
        Assert.Equal(["Dot"], effect.Names());
    }

    [Fact]
    public void Lightning_ends_with_its_master()
    {
        var effect = Make("""<Object> <Particles name="master" seconds="0.3"/> <LightningGenerator name="bolt" master="@master" divisions="1"/> </Object>""");
        Tenths(1);
        var mesh = effect[1].SceneObject.Get<MeshRenderer>()!.Mesh!;
        // One division makes two pieces: three pairs of vertices are 6, and two quads of 6 indices
        // are 12.
        Assert.Equal((6, 12), (mesh.VertexCount, mesh.IndexCount));
        // The master lasts 0.3 seconds and 0.6 have gone, so the bolt must have ended with it.
        Tenths(5);
        Assert.False(effect[1].SceneObject.Get<LightningGenerator>()!.IsAlive());
    }

    [Fact]
    public void Particles_follow_their_switches()
    {
        var particles = Make("""<Particles is="PlayParticleSystemWithAnimation" playOnEnable="no" seconds="9" PlayParticleSystemWithAnimation.play="yes"/>""").SceneObject.Get<Particles>()!;
        var @switch = particles.Get<PlayParticleSystemWithAnimation>()!;
        Tenths(1);
        Assert.False(particles.Playing); // only changes count
        // The switch stood on yes from the start, so it has to go through no before yes is a
        // change. Each value gets a frame in which it can be noticed.
        @switch.Play = false;
        Tenths(1);
        @switch.Play = true;
        Tenths(1);
        Assert.True(particles.Playing);
    }

    [Fact]
    public void Particles_can_be_steered()
    {
        var effect = Make("""
            <Object> <Object name="goal" at="5 5"/>
            <Particles name="p" is="MoveParticlesFromToPosition" startSpeed="0 0" life="9 9" rate="50" seconds="9" MoveParticlesFromToPosition.speed="1" targetPosition="@goal" speedCurve="0:1 1:1"/> </Object>
            """);
        Tenths(3);
        var live = new Particle[9];
        // At a rate of 50, three tenths bring about 15 particles, more than the buffer holds. They
        // start with no speed, so only the steering can have brought them to the goal.
        Assert.True(effect[1].SceneObject.Get<Particles>()!.Read(live) > 2);
        Near(new(5, 5, 0), live[0].Position);
    }

    [Fact]
    public void Finished_particles_are_used_again()
    {
        var template = Make("""<Particles seconds="0.2"/>""").SceneObject.Get<Particles>()!;
        var pool = new ParticleSystemPool("pool", template);
        var first = pool.GetFreeItem(out bool reused);
        Assert.False(reused);
        // The first is still playing, so the pool must make a second instead of handing the same
        // one out twice.
        Assert.NotSame(first, pool.GetFreeItem(out reused));
        Tenths(5);
        pool.GetFreeItem(out reused);
        Assert.True(reused);
        // Both early ones lasted 0.2 seconds and have left the list; only the one just handed out
        // again is busy.
        Assert.Single(pool.BusyList);
    }

    /// <summary>
    /// With a rate of 2, a delay of 1 and a duration of 1, copies are due at 1, 1.5 and 2 seconds,
    /// which makes 3. At 0.9 seconds none has come. A rate or curve of 0 must give none at all.
    /// </summary>
    [Theory]
    [InlineData("VortexInstancer emissionRate=\"2\" startDelay=\"1\" duration=\"1\"", 9, 0)]
    [InlineData("VortexInstancer emissionRate=\"2\" startDelay=\"1\" duration=\"1\" lifetime=\"9 9\"", 25, 3)]
    [InlineData("VortexInstancer emissionRate=\"0\" duration=\"1\"", 25, 0)]
    [InlineData("InRangeInstancer emissionRateMultiplier=\"4\" emissionRateCurve=\"0:1 1:1\"", 20, 3)]
    [InlineData("InRangeInstancer emissionRateCurve=\"0:0 1:0\"", 20, 0)]
    public void Copies_come_at_their_rate(string maker, int tenths, int copies)
    {
        // The maker carries its attributes, but a closing tag takes the bare name, so that is cut
        // off at the first space.
        var effect = Make($"""<{maker}> <instance> <Item value="Dot"/> </instance> </{maker.Split(' ')[0]}>""");
        Tenths(tenths);
        Assert.Equal(copies, effect.Count);
    }

    [Fact]
    public void Arrows_fill_their_grid()
    {
        var effect = Make("""<ArrowsSpawn arrowPrefab="Dot" arrowsPerSubdivCount="1" zone="4 2" gridSubdivX="2"/>""");
        // A zone 4 wide in two parts has cells 2 wide, with their middles at -1 and 1. One arrow
        // for each cell makes two.
        Tenths(1);
        Assert.Equal(2, effect.Count);
        Near(new(-1, 0, 0), effect[0].LocalPosition);
        Near(new(1, 0, 0), effect[1].LocalPosition);
    }

    [Fact]
    public void A_flipped_effect_flips_back()
    {
        var effect = Make("""<FXSettings flipFX="yes"/>""");
        Near(new(-1, 1, 1), effect.LocalScale);
        // A mirror set anew at each switching on would read -1 here again; the expected 1 shows
        // that the second round undoes the first.
        effect.SceneObject.Active = false;
        effect.SceneObject.Active = true;
        Near(Vector3.One, effect.LocalScale);
    }

    /// <summary>
    /// A number that no die has, such as 7, is shown as 1, and the holder's own value is changed to
    /// match.
    /// </summary>
    [Theory]
    [InlineData(5, 5, -90, 0)]
    [InlineData(3, 3, 0, 180)]
    [InlineData(7, 1, 0, 0)]
    public void A_die_shows_what_was_thrown(int thrown, int shown, float x, float y)
    {
        var effect = Make($"""<Object> <TmbFxDiceValueHolder name="value" diceValue="{thrown}"/> <Object name="cube"/> <TmbFxDiceBehaviour diceValueHolder="@value" dice="@cube"/> </Object>""");
        Tenths(1);
        Assert.Equal(shown, effect[0].SceneObject.Get<TmbFxDiceValueHolder>()!.DiceValue);
        // A quaternion and its negative are the same turn, so a product near -1 is as good as one
        // near 1.
        Assert.True(Quaternion.Dot(effect[1].LocalRotation, Rotated(x, y)) is > 0.999f or < -0.999f);

        static Quaternion Rotated(float x, float y) => new SceneObject("turned") { Transform = { LocalEuler = new(x, y, 0) } }.Transform.LocalRotation;
    }

    [Fact]
    public void What_hops_leaves_something_at_its_end()
    {
        var effect = Make("""<TmbFXBounceToTarget instancePrefab="Head" targetPosition="3 0 0" speed="2" heightOverTime="0:0 0.5:1 1:0" instanciatePrefabAtDestination="Dot"/>""");
        Tenths(3);
        // After 0.3 seconds it is between start and target. The height curve is 0 at both ends and
        // 1 in the middle, so only the hop can lift it off the straight line.
        Assert.True(effect[0].Position is { X: > 0.5f and < 2.5f, Y: > 0.3f });
        Tenths(5);
        Assert.Equal(0, effect.Count);
    }

    [Fact]
    public void What_is_sent_travels_and_goes_with_its_effect()
    {
        var effect = Make("""<TckoFXTranslateInstanceToTarget instancePrefab="Dot" targetPosition="0 0 5" targetInLocalSpace="yes" instanciatePrefabAtDestination="Head" at="1 2 3"/>""");
        Tenths(14);
        // The target is local: the effect stands at 1 2 3, and 5 further along z gives 1 2 8.
        Near(new(1, 2, 8), effect[0].Position);
        Assert.Equal(2, effect[0].Count);
        // Switching the effect off must take away what it sent; the removal gets one frame.
        effect.SceneObject.Active = false;
        Tenths(1);
        Assert.Equal(0, effect.Count);
    }

    [Fact]
    public void Particles_take_the_tint_of_their_group()
    {
        var effect = Make("""<ParticleSystemTintGroup updateColorOnEachFrame="yes" tint="#FF8000FF"> <Particles rate="50" seconds="9" life="9 9"/> </ParticleSystemTintGroup>""");
        Tenths(3);
        var live = new Particle[1];
        effect[0].SceneObject.Get<Particles>()!.Read(live);
        // The tint is written as red, green, blue and alpha in hexadecimal, so 80 becomes 128.
        Assert.Equal(new Colour32(255, 128, 0, 255), live[0].StartColour);
    }

    [Fact]
    public void An_effect_can_stand_still()
    {
        var effect = Make("""<FXTimeScaler timeScale="0"> <Particles rate="50" seconds="9"/> </FXTimeScaler>""");
        Tenths(3);
        // Running time would bring about 15 particles in 0.3 seconds. Up to 6 leaves room for
        // those of one first step, 50 times 0.1.
        Assert.True(effect[0].SceneObject.Get<Particles>()!.Count <= 6);
        Assert.Equal(0, effect[0].SceneObject.Get<Particles>()!.Speed);
    }
}
