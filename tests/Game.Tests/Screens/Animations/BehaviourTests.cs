/*
 * Tests small animation components by building templates from XML and stepping time in tenths of a
 * second. Make writes a controller, a one-second clip and the template into the "looks" archive,
 * builds it and returns a copy of the template. Each test then advances with Tenths and compares
 * times, angles, colours or active flags with values worked out by hand. Further assets have to be
 * put into m_content before Make, because Make does the build.
 */
using System.Numerics;
using Corvane.ZEP.Screens.Animations;

namespace Game.Tests.Screens.Animations;

public sealed class BehaviourTests : IDisposable
{
    private readonly TestContent m_content = new();

    public void Dispose() => m_content.Dispose();

    /// <summary>A copy of a template whose animators play a clip of a second.</summary>
    private SceneObject Make(string template, string clip = "", bool loops = true)
    {
        m_content["looks/Play.xml"] = """<Controller> <State name="Open" clip="Loop"/> </Controller>""";
        m_content["looks/Loop.xml"] = $"""<Clip seconds="1" loop="{(loops ? "yes" : "no")}"/>""";
        m_content["looks/Made.xml"] = $"<Template> {template} {clip} </Template>";
        m_content.Build();
        return m_content.Bench.Wait<SceneObject>("looks", "Made").Copy();
    }

    private void Tenths(int count) => m_content.Bench.Frames(count, 0.1);

    [Fact]
    public void Animators_begin_late_ahead_or_at_random_speed()
    {
        var root = Make("""
            <Object>
              <Object name="late" is="Animator AnimationStartDelay" controller="Play" AnimationStartDelay.delay="0.45" animator="@late"/>
              <Object name="ahead" is="Animator AnimationDelay" controller="Play" AnimationDelay.delay="0.5" animator="@ahead"/>
              <Object name="random" is="Animator RandomDelayAnimator" controller="Play" RandomDelayAnimator.delay="0.25 0.25" RandomDelayAnimator.speed="2 2"/>
            </Object>
            """);
        var times = () => string.Join(' ', root.Transform.AllTimes());
        Tenths(1);
        // The first frame only starts the animators, so "ahead" still stands at its offset of 0.5
        // and gains 0.1 with each later frame.
        Assert.Equal("0 0.5 0", times());
        Tenths(4);
        Assert.Equal("0 0.9 0.6", times());
        Tenths(3);
        // The delay of 0.45 is over within the fifth tenth, and "late" shows 0.2 after the eighth.
        // "random" runs at speed 2 and so gains 0.2 a frame: 0.6 + 3 × 0.2 = 1.2.
        Assert.Equal("0.2 1.2 1.2", times());
        root.Transform[2].Get<RandomDelayAnimator>()!.Speed = new(1, 1);
        Tenths(4);
        // Four frames at speed 2 without a pause would have brought "random" to 2.0.
        Assert.Equal("0.6 1.6 1.8", times()); // as long a pause as at first, at the old speed
    }

    [Fact]
    public void Children_come_after_a_delay_and_others_go()
    {
        var root = Make("""
            <Object is="EnablerDelay" delay="0.25"> <Object/> <Object> <Object active="no"/> </Object> <Object is="DisableOnStart"/> </Object>
            """);
        Tenths(1);
        Assert.Equal("FFF", Active());
        Tenths(3);
        Assert.Equal("TTF", Active()); // the last one goes as soon as it starts
        // Only direct children are switched on; a grandchild that the template makes inactive
        // stays so.
        Assert.False(root.Transform[1][0].SceneObject.Active);

        string Active() => string.Concat(Enumerable.Range(0, 3).Select(i => root.Transform[i].SceneObject.Active ? 'T' : 'F'));
    }

    [Theory]
    [InlineData("""rotationVector="0 0 30" space="Self" """, 48)]
    [InlineData("""rotationTypes="incrementRotation" rotationVector="0 0 90" incrementSpeed="1.04" incrementCurve="0:0 0.8:1" """, 90 + 90 * 0.78f)]
    [InlineData("""rotationTypes="sinusRotation" sinRotAmplitude="0 0 20" sinRotPhase="0 0 1.5707964" """, 20)]
    public void Objects_turn(string how, float degrees)
    {
        var made = Make($"""<Object is="RotateObject" {how}/>""");
        Tenths(16);
        Assert.Equal(degrees, made.Transform.Euler.Z, 1);
    }

    [Fact]
    public void Rectangles_swing_and_come_to_rest()
    {
        var root = Make("""
            <Image is="OscillateObject OscillateEvent" duration="1" speed="10" amplitute="20" evolution="0:1 1:0"> <Image/> <Image active="no"/> </Image>
            """);
        Tenths(1);
        root.Get<OscillateEvent>()!.StartOscillate();
        Tenths(1);
        // Amplitude times evolution times the sine of speed × time, at 0.2 seconds: the evolution
        // has fallen to 0.8 and the sine is taken of 10 × 0.2 = 2.
        Assert.Equal(20 * 0.8f * MathF.Sin(2), root.Transform[0].Euler.Z, 2);
        // Only the active child swings; the root and the inactive child keep their rotation.
        Assert.Equal(Vector3.Zero, root.Transform.Euler + root.Transform[1].Euler);
        Tenths(12);
        Assert.Equal(0, root.Transform[0].Euler.Z, 2);
        root.Get<OscillateObject>()!.StartOscillate();
        root.Get<OscillateObject>()!.Reset();
        Assert.Equal(Quaternion.Identity, root.Transform[0].Rotation);
    }

    [Fact]
    public void Images_blink_and_buttons_shine()
    {
        // Has to be there before Make builds the archive.
        m_content["looks/Light.xml"] = "<Material/>";
        var root = Make("""
            <Object>
              <Image is="BlinkAlphaImage" curve="0:0 1:1" factor="0.5" cycleDuration="0.8"/>
              <Object is="BlingBlingButton" material="Light" randomPlay="yes" frequency="1" speed="2 2"/>
            </Object>
            """);
        var image = root.Transform[0].Get<Image>()!;
        // The curve's start is applied before the first frame, so the image doesn't flash at full
        // alpha.
        Assert.Equal(0, image.Colour.A);
        Tenths(2);
        // 0.2 of 0.8 seconds is a quarter of the cycle, and 0.25 × 0.5 = 0.125. After ten tenths
        // the cycle has begun again and is 0.2 seconds in once more.
        Assert.Equal(0.125f, image.Colour.A, 3);
        Tenths(8);
        Assert.Equal(0.125f, image.Colour.A, 3); // the next cycle
        var material = m_content.Bench.Wait<Material>("looks", "Light");
        // Speed 2 moves the sweep by 0.2 a frame; ten frames less the six of the first sweep leave
        // four, so 0.8.
        Assert.Equal(0.8f, material.Get(Shader.Id("_Anim")).X, 3); // the second sweep, after one of six frames
    }

    /// <summary>
    /// The last number is the earliest tenth at which the effect may be gone, or -1 if it has to
    /// outlast all 30. Particles emitted for 0.3 seconds that live 0.2 more are over after 0.5, so
    /// 6 is expected.
    /// </summary>
    [Theory]
    [InlineData("""lifetime="0.35" """, "", true, 4)]
    [InlineData("""checkParticleSystems="yes" """, """<Particles seconds="0.3" rate="20" life="0.2 0.2"/>""", true, 6)]
    [InlineData("""checkParticleSystems="yes" """, """<Particles seconds="0.3" rate="20" life="0.2 0.2" loop="yes"/>""", true, -1)]
    [InlineData("""checkParticleSystems="yes" disableLoopingParticleSystems="yes" """, """<Particles seconds="0.3" rate="20" life="0.2 0.2" loop="yes"/>""", true, 6)]
    [InlineData("""checkAnimators="yes" """, """<Object is="Animator" controller="Play"/>""", false, 11)]
    [InlineData("""checkAnimators="yes" """, """<Object is="Animator" controller="Play"/>""", true, -1)]
    public void An_effect_goes_when_all_of_it_is_over(string how, string parts, bool loops, int tenths)
    {
        var made = Make($"""<Object is="AutomaticDestroy" checkFrameInterval="1" {how}> {parts} </Object>""", loops: loops);
        int gone = -1;
        for (int tenth = 1; tenth <= 30 && gone < 0; tenth++)
        {
            Tenths(1);
            // The variable is not assigned again; the engine's comparison reports a destroyed
            // object as equal to null.
            if (made == null)
                gone = tenth;
        }
        // Allows two frames of lateness, but for -1 the range is exactly -1.
        Assert.InRange(gone, tenths, tenths < 0 ? -1 : tenths + 2);
    }

    [Fact]
    public void Fields_of_a_clip_switch_objects_colour_images_and_move_other_animators()
    {
        var root = Make("""
            <Object is="Animator AnimatedGameObjectParent AnimatedImageColorParent" controller="Play">
              <Object name="part" is="AnimatedGameObject"/>
              <Image name="image" is="AnimatedImageColor" image="@image"/>
              <Object name="inner" is="Animator AnimableAnimator" controller="Play"/>
            </Object>
            """, """
            <Clip name="Loop" seconds="1">
            <Track on="part" field="AnimatedGameObject.gameObjectActive" keys="0:yes 0.3:no 0.6:yes"/>
            <Track field="AnimatedImageColorParent.color" keys="0:#FFFFFF 1:#000000"/>
            <Track on="inner" field="AnimableAnimator.normalizedTime" keys="0:0 1:0.5"/>
            </Clip>
            """);
        var part = root.Transform[0].SceneObject;
        Tenths(3);
        Assert.True(part.Active);
        Tenths(2);
        Assert.False(part.Active);
        // Five frames put the clip at 0.4 seconds, as the first one only starts it. White to black
        // over a second gives 0.6, and the inner animator is moved to 0.4 × 0.5 = 0.2.
        Assert.Equal(0.6f, root.Transform[1].Get<Image>()!.Colour.R, 2);
        Assert.Equal(0.2f, root.Transform[2].Get<Animator>()!.State.Time, 2);
        Tenths(4);
        // At 0.8 seconds the key at 0.6 has switched the part on again, although it was inactive
        // itself.
        Assert.True(part.Active);
    }
}

internal static class BenchExtension
{
    /// <summary>
    /// Runs frames until the archive is open, then loads from it; the asset has to exist, as the
    /// result is taken as not null.
    /// </summary>
    internal static T Wait<T>(this Bench bench, string archive, string asset) where T : EngineObject
    {
        var opening = Archive.Open(archive);
        bench.Until(() => opening.Done);
        return opening.Result!.Load<T>(asset)!;
    }

    /// <summary>
    /// Times of the direct children in order, each of which needs an Animator. Rounding and the
    /// invariant culture keep the text the same on every machine.
    /// </summary>
    internal static IEnumerable<string> AllTimes(this Transform root)
        => Enumerable.Range(0, root.Count).Select(i => MathF.Round(root[i].Get<Animator>()!.State.Time, 2).ToString(System.Globalization.CultureInfo.InvariantCulture));
}
