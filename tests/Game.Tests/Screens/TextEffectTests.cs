/*
 * Checks the effects that move or colour the letters of a text after it has been laid out. Show
 * puts a CornerKeeper before and another after the effect on the same object, so one build of the
 * mesh gives the corners on either side of it, and the tests compare the two. A character has four
 * corners, starting at 4 times its index in the string: upper left, upper right, lower right,
 * lower left. Line breaks and tags count as characters too.
 */
using System.Numerics;

namespace Game.Tests.Screens;

/// <summary>Keeps the corners as they are when its turn comes.</summary>
public sealed partial class CornerKeeper : Component, IMeshEffect
{
    public Vertex[] Corners { get; private set; } = [];

    /// <summary>
    /// Copies the corners, as later effects go on changing the same mesh.
    /// </summary>
    public void Change(MeshBuilder mesh) => Corners = mesh.Vertices.ToArray();

    /// <summary>Halfway between a character's upper left and its lower right corner.</summary>
    public Vector3 Middle(int character) => (Corners[4 * character].Place + Corners[4 * character + 2].Place) / 2;
}

public sealed class TextEffectTests : IDisposable
{
    private readonly TextBench m_texts = new();

    public void Dispose() => m_texts.Dispose();

    /// <summary>A text of size 20 before and after an effect.</summary>
    private (CornerKeeper Before, CornerKeeper After) Show<T>(string value, Align align, Action<T> set, float width = 400) where T : TextEffect, new()
    {
        var text = m_texts.AddText<Text>(value, new(width, 400));
        (text.FontSize, text.Align) = (20, align);
        // The order of these three matters: mesh effects take their turn in the order in which
        // they were added.
        var before = text.SceneObject.Add<CornerKeeper>();
        var effect = text.SceneObject.Add<T>();
        var after = text.SceneObject.Add<CornerKeeper>();
        m_texts.Bench.Frames();
        set(effect);
        // The effect is set only after the text has been drawn once, so this also needs the change
        // to bring about a new mesh.
        m_texts.Bench.Frames();
        return (before, after);
    }

    /// <summary>
    /// At size 20 a spacing of 10 moves each letter 2 units further than the one before. The line
    /// keeps its anchor: "abc" in the middle gives -2, 0, 2, from the left 0, 2, 4. In the last
    /// case the tag fills the indices 1 to 3 and takes no space, so the second letter is index 4
    /// and moves by 2.
    /// </summary>
    [Theory]
    [InlineData("abc", Align.Middle, new float[] { -2, 0, 2 })]
    [InlineData("abc", Align.UpperLeft, new float[] { 0, 2, 4 })]
    [InlineData("ab\nc", Align.LowerRight, new float[] { -2, 0, 0, 0 })]
    [InlineData("a<b>b</b>", Align.UpperLeft, new float[] { 0, 0, 0, 0, 2 })]
    public void Letters_are_spaced_from_where_their_line_stands(string value, Align align, float[] moved)
    {
        var (before, after) = Show<LetterSpacing>(value, align, e => e.Spacing = 10);
        for (int i = 0; i < moved.Length; i++)
            Assert.Equal(moved[i], after.Middle(i).X - before.Middle(i).X, 0.01f);
    }

    [Fact]
    public void Each_wrapped_line_is_spaced_by_itself()
    {
        var (before, after) = Show<LetterSpacing>("aaaa bbbb", Align.UpperLeft, e => e.Spacing = 10, width: 60);
        // Makes sure that the text did wrap, else the next check would say nothing about a second
        // line.
        Assert.True(before.Middle(5).Y < before.Middle(0).Y - 10);
        // Index 5 is the first b. It starts its line, so it stays where it was, whatever the first
        // line gained.
        Assert.Equal(before.Middle(5), after.Middle(5));
    }

    /// <summary>
    /// Half of the blank line goes. The text keeps its anchor, so from the top the b rises by 0.5
    /// lines, from the bottom the a sinks by 0.5, and in the middle each moves 0.25.
    /// </summary>
    [Theory]
    [InlineData(Align.UpperLeft, 0, 0.5f)]
    [InlineData(Align.MiddleLeft, -0.25f, 0.25f)]
    [InlineData(Align.LowerLeft, -0.5f, 0)]
    public void Blank_lines_close(Align align, float above, float below)
    {
        var (before, after) = Show<EmptyLineSpacingText>("a\n\nb", align, e => e.EmptyLineSpacing = 0.5f);
        float line = after.Get<Text>()!.Layout.Lines[0].Height;
        Assert.Equal(above * line, after.Middle(0).Y - before.Middle(0).Y, 0.01f);
        // Index 3 is the b, after the a and two line breaks.
        Assert.Equal(below * line, after.Middle(3).Y - before.Middle(3).Y, 0.01f);
    }

    [Fact]
    public void Colours_run_from_top_to_bottom()
    {
        var (_, after) = Show<VerticalGradientText>("a", Align.Middle, e =>
        {
            e.BottomColor = Colour.Black;
            e.Get<Text>()!.Colour = new Colour32(200, 100, 0, 128);
        });
        // The text's own colour stays at the top, and its alpha of 128 holds at the bottom as
        // well.
        Colour32 top = new(200, 100, 0, 128), bottom = new(0, 0, 0, 128);
        Assert.Equal([top, top, bottom, bottom], after.Corners.Select(c => c.Colour));
    }

    [Fact]
    public void A_line_is_laid_round_a_circle_above_it()
    {
        var (before, after) = Show<SphericalText>("ooooooooo", Align.Middle, e => (e.Radius, e.Factor) = (100, 1));
        // The middle one of nine letters doesn't move, so the centre is one radius straight above
        // it.
        var centre = after.Middle(4) + new Vector3(0, 100, 0);
        for (int i = 0; i < 9; i++)
            Assert.Equal(100, Vector3.Distance(after.Middle(i), centre), 0.1f);
        Assert.Equal(before.Middle(4), after.Middle(4));

        // The letters stand on the circle, the right ones turned to the left.
        Vector3 foot = after.Corners[34].Place - after.Corners[35].Place, right = centre - after.Middle(8);
        Assert.Equal(0, Vector3.Dot(Vector3.Normalize(foot), Vector3.Normalize(right)), 0.01f);
        Assert.True(foot.Y > 0);
    }

    [Fact]
    public void A_line_follows_a_curve()
    {
        var (before, after) = Show<CurvedText>("abc", Align.Middle, e =>
            (e.CurveForText, e.CurveMultiplier) = (new Curve(new CurveKey(0, 0), new CurveKey(1, 1)), 40));
        // The curve runs from 0 to 1 over the width of 400, with x = 0 in its middle. The lift is
        // 40 * (x + 200) / 400 = 20 + x / 10.
        for (int i = 0; i < 3; i++)
            Assert.Equal(20 + before.Middle(i).X / 10, after.Middle(i).Y - before.Middle(i).Y, 0.01f);
    }

    /// <summary>Texts without letters, tags that never end and rectangles without a size draw nothing odd.</summary>
    [Theory]
    [InlineData("")]
    [InlineData(" ")]
    [InlineData("\n\n")]
    [InlineData("<b>a\uD83D")]
    public void Odd_texts_do_no_harm(string value)
    {
        // A size of zero on purpose: an effect that divides by the width would give infinity or
        // NaN.
        var effects = m_texts.AddText<BetterText>(value, Vector2.Zero).SceneObject;
        effects.Add<SphericalText>().Factor = 1;
        effects.Add<CurvedText>().IsoMultiplier = 1;
        effects.Add<LetterSpacing>().Spacing = 10;
        effects.Add<EmptyLineSpacingText>().EmptyLineSpacing = 0;
        var after = effects.Add<CornerKeeper>();
        m_texts.Bench.Frames();
        // Every char has its corners, even half an emoji or a tag without an end: the last text
        // has 5 chars and so 20 corners, the empty one has none.
        Assert.Equal(4 * value.Length, after.Corners.Length);
        // One sum is enough for both, as infinity or NaN in either makes it not finite.
        Assert.All(after.Corners, c => Assert.True(float.IsFinite(c.Place.X + c.Place.Y)));
    }
}
