/*
 * Checks how a vector clip plays its timelines: where it stands between frames, how it wraps or
 * ends, what outlasts a change of symbol and how parts become scene objects. Each test gives the
 * clip the small puppet from Walk, or one made from it, lets the bench run frames of a fixed
 * length and reads the place from the clip's bounds. The square moves one unit per frame, so its
 * place tells how far the time has gone.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed class VectorClipTests : IDisposable
{
    /// <summary>
    /// Fields are set in the order they are written, so the bench is there before the sprite and
    /// the clip are made.
    /// </summary>
    private readonly Bench m_bench = new();
    private readonly Sprite m_square = new(Texture.White, new(0, 0, 1, 1), new(0.5f), pixelsPerUnit: 1);
    private readonly VectorClip m_clip = new SceneObject("clip").Add<VectorClip>();

    public void Dispose() => m_bench.Dispose();

    private static NumberTrack Track(float frame, Vector4 value, float toFrame, Vector4 to) => new(null, "", [new(frame, value), new(toFrame, to)]);

    /// <summary>A square that goes ten units to the right in ten frames, by itself or as the symbol of an outer one that is twice as large.</summary>
    private VectorClipAsset Walk()
    {
        var walk = new VectorTimeline("walk", 10, [new("start", 1, 3), new("end", 8, 10)]);
        // The second key lies at 11, one past the last frame, so the square still moves during
        // frame 10. At frame f it stands at f - 1.
        walk.Parts.Add(new VectorPart { Sprite = m_square, AtTrack = Track(1, default, 11, new(10, 0, 0, 0)) });
        var outer = new VectorTimeline("outer", 4, []);
        outer.Parts.Add(new VectorPart { Name = "inner", Timeline = walk, IsObject = true, Scale = new(2), Turn = 90, At = new(0, 5) });
        // The last timeline has the name of the first, so that a search by name has two to choose
        // from.
        return new("puppet", 10, [walk, outer, new("walk", 99, [])]);
    }

    private float X => MathF.Round(m_clip.Bounds.Centre.X, 3);

    [Fact]
    public void It_shows_its_start_goes_on_between_frames_and_begins_again()
    {
        m_clip.Initialise(Walk(), 0);
        // The first update after the start shows frame 1 and uses up no time; only the next one
        // moves the square by half a frame.
        m_bench.Frames(1, 0.05);
        Assert.Equal((0, 1u, 10u, 1), (X, m_clip.Frame, m_clip.FrameCount, m_clip.Seconds));
        m_bench.Frames(1, 0.05);
        Assert.Equal((0.5f, 1u), (X, m_clip.Frame));
        m_bench.Frames(9, 0.1);
        Assert.Equal((9.5f, 10u), (X, m_clip.Frame));
        m_clip.FrameRate = 20;
        // At 20 frames a second, 0.1 seconds are two frames: 9.5 + 2 = 11.5, which wraps after ten
        // to 1.5.
        m_bench.Frames(1, 0.1);
        Assert.Equal((1.5f, 2u, 0.5f), (X, m_clip.Frame, m_clip.Seconds));
        m_clip.Pause();
        m_bench.Frames(3, 0.1);
        Assert.Equal((1.5f, false), (X, m_clip.Playing));
    }

    [Fact]
    public void Played_once_it_shows_its_last_frame_as_long_as_the_others_and_ends()
    {
        m_clip.Wrap = Wrap.Once;
        m_clip.Initialise(Walk(), 0);
        m_clip.GoTo(9);
        // The first of the three updates only shows frame 9. The other two add 1.8 frames, so 8
        // becomes 9.8, still inside frame 10.
        m_bench.Frames(3, 0.09);
        Assert.Equal((10u, true), (m_clip.Frame, m_clip.Playing));
        // Now 10.7 would be past the end. The clip stops and goes back to the exact place of frame
        // 10, which is 9.
        m_bench.Frames(1, 0.09);
        Assert.Equal((10u, false, 9), (m_clip.Frame, m_clip.Playing, X));
        // Playing after the end begins again at frame 1.
        m_clip.Play();
        Assert.Equal((1u, true), (m_clip.Frame, m_clip.Playing));
        m_clip.Stop();
        Assert.Equal((1u, false), (m_clip.Frame, m_clip.Playing));
    }

    /// <summary>Who has fallen doesn't stand up again for a moment.</summary>
    [Fact]
    public void Played_once_what_is_inside_stays_at_its_end_too()
    {
        var walk = Walk().Timelines[0];
        var outer = new VectorTimeline("outer", walk.FrameCount, []);
        outer.Parts.Add(new VectorPart { Timeline = walk });
        m_clip.Wrap = Wrap.Once;
        m_clip.Initialise(new("puppet", 10, [outer]), 0);
        // This runs well past the ten frames. If the inner timeline wrapped by itself, the square
        // would be back at the start instead of at 9.
        m_bench.Frames(20, 0.1);
        Assert.Equal((false, 9), (m_clip.Playing, X));
    }

    [Fact]
    public void Settings_outlast_its_timeline_and_the_first_of_a_name_is_found()
    {
        var asset = Walk();
        Assert.Equal((0, 1, -1), (asset.Find("walk"), asset.Find("outer"), asset.Find("run")));
        m_clip.Initialise(asset, 0);
        Assert.Equal((1, -1, "walk"), (m_clip.Sequence("end"), m_clip.Sequence("middle"), m_clip.Symbol));
        (m_clip.Multiplier, m_clip.Order, m_clip.AutoPlay) = (Colour.Black, 7, false);
        m_clip.Clear();
        Assert.Equal((false, 0u, ""), (m_clip.Initialised, m_clip.Frame, m_clip.Symbol));
        // AutoPlay was set to false before Clear, and so the new symbol stands still.
        m_clip.Initialise(asset, 1);
        Assert.Equal((true, false, Colour.Black, 7), (m_clip.Initialised, m_clip.Playing, m_clip.Multiplier, m_clip.Order));
        Assert.Throws<ArgumentOutOfRangeException>(() => m_clip.Initialise(asset, 3));
        m_clip.ShowPlaceholder();
        Assert.Equal((false, true), (m_clip.Initialised, m_clip.Placeholder));
    }

    [Fact]
    public void A_part_with_an_object_carries_others_and_can_be_replaced()
    {
        // The object has the part's name and is there before Initialise, so the clip must take it
        // over instead of making another.
        var own = new SceneObject("inner");
        own.Transform.SetParent(m_clip.Transform, keepWorld: false);
        m_clip.Initialise(Walk(), 1);
        m_bench.Frames(1, 0.1);
        // The inner square has gone 5 units, doubled to 10, turned upwards and raised by 5, which
        // gives 15. The outer symbol has wrapped after its 4 frames; an inner one that began anew
        // with it would be at 7.
        m_bench.Frames(5, 0.1);
        // What goes right inside goes up here, and doesn't begin anew with the outer symbol.
        Assert.Equal((0, 15), (X, MathF.Round(m_clip.Bounds.Centre.Y, 3)));
        Assert.Equal(new Vector3(2, 2, 1), own.Transform.LocalScale);
        Assert.Equal(new Vector3(0, 5, 0), own.Transform.Position);
        own.Get<VectorClipSymbol>()!.Visible = false;
        m_bench.Frames();
        Assert.Equal(Vector3.Zero, m_clip.Bounds.Size);
        m_clip.Initialise(m_clip.Asset!, 0);
        m_bench.Frames();
        Assert.False(own.Active); // the other symbol has no such part
        // The object that isn't needed is only switched off: it is neither destroyed nor joined by
        // a second one.
        Assert.Equal(1, m_clip.Transform.Count);
    }

    [Fact]
    public void Playing_allocates_nothing()
    {
        m_clip.Initialise(Walk(), 1);
        // Counting begins right after Initialise, so the first update is measured as well as the
        // wraps.
        Assert.Equal(0, Garbage.Of(() => m_bench.Frames(100)));
    }
}
