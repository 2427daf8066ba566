/*
 * Checks small layout helpers, each built from markup on a WidgetBench and compared with positions
 * or sizes worked out by hand. The tests don't depend on each other. The last one needs no scene,
 * as it only calculates with a PosRotScale.
 */
using System.Numerics;
using Corvane.ZEP.Screens.Widgets;

namespace Game.Tests.Screens.Widgets;

public sealed class LayoutHelperTests : IDisposable
{
    private readonly WidgetBench m_widgets = new();

    public void Dispose() => m_widgets.Dispose();

    [Fact]
    public void Separators_are_copied_and_hidden()
    {
        var layout = m_widgets.Make<HorizontalOrVerticalSeparatorLayout>("""<Row is="HorizontalOrVerticalSeparatorLayout" elements="@line"> <Image name="line"/> </Row>""");
        // Sets the count first and then counts the active children, so each call carries on from
        // the state the last one left.
        int Shown(int count)
        {
            layout.SetNbElement(count);
            return Enumerable.Range(0, layout.Transform.Count).Count(i => layout.Transform[i].SceneObject.Active);
        }

        // The line in the markup is itself the first separator: 0 hides it, 3 adds two copies, 2
        // hides one but keeps it for later. A negative count hides them all.
        Assert.Equal((0, 1), (Shown(0), layout.Transform.Count));
        Assert.Equal((3, 3), (Shown(3), layout.Transform.Count));
        Assert.Equal((2, 3), (Shown(2), layout.Transform.Count));
        Assert.Equal(0, Shown(-1));
        layout.SetSpace(12);
        Assert.Equal(12, layout.Get<Row>()!.Spacing);
    }

    [Fact]
    public void A_circle_begins_at_the_right()
    {
        var circle = m_widgets.Make("""<Object is="CircularLayout" radius="100"> <Object/> <Object/> <Object/> <Object/> </Object>""");
        // Rounding removes the tiny remainders of sine and cosine, which would otherwise break the
        // exact comparison.
        Vector2[] Places() => [.. Enumerable.Range(0, 4).Select(i => circle.Transform[i].LocalPosition).Select(p => new Vector2(MathF.Round(p.X), MathF.Round(p.Y)))];
        // Four children stand a quarter turn apart, counter-clockwise. The rotation is in radians,
        // so PI / 2 moves the first one to the top.
        Assert.Equal([new(100, 0), new(0, 100), new(-100, 0), new(0, -100)], Places());
        circle.Get<CircularLayout>()!.Rotation = MathF.PI / 2;
        Assert.Equal(new(0, 100), Places()[0]);
    }

    /// <summary>
    /// The position is blended by width / height between 1.33 and 2. For 1600 that is (1.6 - 1.33)
    /// / (2 - 1.33) = 0.403, so x is 40.3. Outside this range it stops at 0 or 100, as the first
    /// and last cases show.
    /// </summary>
    [Theory]
    [InlineData(1000, 0)]
    [InlineData(1600, 40.3f)]
    [InlineData(1778, 66.9f)]
    [InlineData(2333, 100)]
    public void A_place_follows_the_shape_of_its_parent(float width, float x)
    {
        var o = m_widgets.Make($"""
            <Object name="screen" size="{width} 1000">
              <Object is="PositionFromScreenRatio" size="9 9" parent="@screen" firstRatio="2" firstPosition="100 0" secondRatio="1.33" secondPosition="0 0"/>
            </Object>
            """);
        m_widgets.Bench.Frames();
        Assert.Equal(x, ((RectTransform)o.Transform[0]).AnchoredPosition.X, 0.1f);
    }

    [Fact]
    public void A_group_may_only_measure()
    {
        var o = m_widgets.Make("""<Object size="9 9" is="StaticLayoutGroup Fitter" width="Preferred" height="Preferred"> <Image size="30 70"/> <Image at="5 5" size="50 20"/> </Object>""");
        // Width and height are each the largest among the children, 50 and 70. The offset of 5
        // isn't added, and the second child keeps its place.
        Assert.Equal(new(50, 70), ((RectTransform)o.Transform).Rect.Size);
        Assert.Equal(new(5, 5), ((RectTransform)o.Transform[1]).AnchoredPosition);
    }

    [Fact]
    public void A_pose_is_inverted_part_by_part()
    {
        var pose = new PosRotScale(new(1, 2, 3), Quaternion.CreateFromAxisAngle(Vector3.UnitZ, 1), new(2, 4, 0.5f)).Inverse();
        // Position and scale are inverted on their own, and the position is neither turned nor
        // scaled. So this isn't the inverse of the whole transformation.
        Assert.Equal((new(-1, -2, -3), new(0.5f, 0.25f, 2)), (pose.Position, pose.Scale));
        // For a turn about Z the angle is 2 · atan2(Z, W); 1 has become -1.
        Assert.Equal(-1, 2 * MathF.Atan2(pose.Rotation.Z, pose.Rotation.W), 3);
        // A scale of zero gives infinity and doesn't throw.
        Assert.Equal(new(float.PositiveInfinity), PosRotScale.Inverse(Vector3.Zero));
    }
}
