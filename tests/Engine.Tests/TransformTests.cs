/*
 * Checks how transforms, angles and anchored rectangles work out their places, against values that
 * can be reckoned by hand. Each test builds a small tree of scene objects, changes one of them and
 * reads what follows from it. xUnit makes a new instance of the class for each test, so each has a
 * bench of its own, which Dispose ends.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed class TransformTests : IDisposable
{
    private readonly Bench m_bench = new();

    public void Dispose() => m_bench.Dispose();

    /// <summary>
    /// Turning leaves rounding errors, so points count as equal when they lie less than 0.001
    /// apart.
    /// </summary>
    private static void Near(Vector3 expected, Vector3 actual) => Assert.True(Vector3.Distance(expected, actual) < 1e-3f, $"{expected} is not {actual}");

    [Fact]
    public void A_pose_stays_when_the_parent_changes()
    {
        var parent = new SceneObject("p").Transform;
        parent.LocalPosition = new(10, 5, 0);
        parent.LocalEuler = new(0, 0, 90);
        parent.LocalScale = new(2, 2, 1);
        var child = new SceneObject("c").Transform;
        child.Position = new(1, 2, 3);
        child.LocalScale = new(-1, 1, 1);
        uint version = child.Version;
        // To stay where it is, the child needs a new local place: it lies (-9, -3, 3) from the
        // parent, which turned back by 90 degrees and halved in x and y is (-1.5, 4.5, 3).
        child.SetParent(parent, keepWorld: true);
        Near(new(1, 2, 3), child.Position);
        Near(new(-1, 1, 1), child.WorldScale);
        Near(new(0, 0, 0), child.Euler);
        Assert.NotEqual(version, child.Version);
        version = child.Version;
        parent.LocalPosition += Vector3.UnitX;
        Near(new(2, 2, 3), child.Position);
        // Only the parent moved, yet the child's version must change too. Reading it twice must
        // not change it.
        Assert.NotEqual(version, child.Version);
        Assert.Equal(child.Version, child.Version);
        // A parent below its own child would close a ring.
        Assert.Throws<InvalidOperationException>(() => parent.SetParent(child, false));
    }

    [Theory]
    [InlineData(0, 0, 90, 1, 0, 0, 0, 1, 0)] // counter-clockwise on the screen
    [InlineData(90, 0, 90, 1, 0, 0, 0, 0, 1)] // about z first, then x
    [InlineData(0, 90, 0, 0, 0, 1, 1, 0, 0)]
    public void Angles_turn_in_their_order(float x, float y, float z, float px, float py, float pz, float ex, float ey, float ez)
    {
        var q = Angles.FromEuler(new(x, y, z));
        Near(new(ex, ey, ez), Vector3.Transform(new(px, py, pz), q));
        // Different angles can mean the same turn, so the turned point is compared and not the
        // angles.
        var again = Angles.FromEuler(Angles.ToEuler(q));
        Near(new(ex, ey, ez), Vector3.Transform(new(px, py, pz), again));
    }

    [Fact]
    public void Rectangles_follow_their_anchors()
    {
        var parent = (RectTransform)new SceneObject("p", rect: true).Transform;
        parent.SizeDelta = new(400, 200);
        parent.Pivot = Vector2.Zero;
        var child = (RectTransform)new SceneObject("c", rect: true).Transform;
        child.SetParent(parent, keepWorld: false);
        // The anchors span 400 by 100 of the parent. The offsets move the corners to (10, 20) and
        // (370, 100), which leaves 360 by 80 around the middle (190, 60).
        child.AnchorMin = new(0, 0);
        child.AnchorMax = new(1, 0.5f);
        child.OffsetMin = new(10, 20);
        child.OffsetMax = new(-30, 0);
        Assert.Equal(new Rect(-180, -40, 360, 80), child.Rect);
        Near(new(190, 60, 0), child.LocalPosition);
        // The anchors' middle is (200, 50), so this place is (0, 10) away from it.
        child.LocalPosition = new(200, 60, 5);
        Assert.Equal(new Vector2(0, 10), child.AnchoredPosition);
        // The offsets take 10 and 30 from the width: 500 - 40 = 460. The depth of 5 stays.
        parent.SizeDelta = new(500, 200);
        Assert.Equal(460, child.Rect.Width);
        Span<Vector3> corners = stackalloc Vector3[4];
        child.WorldCorners(corners);
        Near(new(20, 20, 5), corners[0]);
        Near(new(480, 100, 5), corners[2]);
        Near(new(480, 20, 5), corners[3]);
    }

    [Fact]
    public void Children_may_leave_while_they_are_visited()
    {
        var parent = new SceneObject("p").Transform;
        for (int i = 0; i < 5; i++)
            new SceneObject($"{i}").Transform.SetParent(parent, false);
        // An index below the range means the first place, so the order becomes 4, 0, 1, 2, 3.
        parent[4].Index = int.MinValue;
        string seen = "";
        foreach (var child in parent)
        {
            seen += child.Name;
            child.SceneObject.Destroy();
            // With 0 gone, 1 is the first child. It is destroyed before its turn and must be
            // skipped, while 2 and 3 must still come.
            if (child.Name == "0")
                parent[0].SceneObject.Destroy();
        }
        Assert.Equal("4023", seen);
        Assert.Equal(0, parent.Count);
    }
}
