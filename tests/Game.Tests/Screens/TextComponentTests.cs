/*
 * Checks the text components one by one: sizes for mobile, letter spacing, the ticker, room kept
 * for a text, flying numbers and the measuring of bubbles. TextBench supplies the canvas, the font
 * and texts of size 30, and its frames drive whatever moves or is laid out later. Widths are
 * compared with the text's own measures and not with fixed numbers, so the tests don't hang on the
 * font.
 */
using System.Numerics;
using Corvane.ZEP.Screens.Drawing;
using Game.Tests.Screens.Drawing;

namespace Game.Tests.Screens;

public sealed class TextComponentTests : IDisposable
{
    private readonly TextBench m_texts = new();

    public void Dispose() => m_texts.Dispose();

    [Fact]
    public void A_text_has_a_size_of_its_own_in_the_mobile_layout()
    {
        // Inactive until both sizes are set, as the mobile size takes over when the object is
        // switched on.
        var o = new SceneObject("text", rect: true) { Active = false };
        var text = o.Add<BetterText>();
        (text.FontSize, text.MobileFontSize) = (30, 44);
        o.Active = true;
        Assert.Equal((44, true), (text.FontSize, text.PixelPerfect));
    }

    [Fact]
    public void Letters_stand_apart()
    {
        var text = m_texts.AddText<CustomText>("four", new(400, 50));
        float close = text.PreferredWidth;
        text.CharacterSpacing = 0.5f;
        // Each of the four letters, the last included, adds half the font size: 4 * 0.5 * 30 = 60.
        Assert.Equal(close + 4 * 0.5f * text.FontSize, text.PreferredWidth, 0.01f);
        // "four" has the characters 0 to 3; entry 4 is the place where the text ends.
        Assert.Equal(text.PreferredWidth, text.Layout.Characters[4].Place.X - text.Layout.Characters[0].Place.X, 0.01f);
    }

    [Fact]
    public void A_ticker_lets_the_old_message_out_before_the_new()
    {
        var ticker = m_texts.Place("TextPage").Below<ScrollingText>()!;
        var text = ticker.Get<Text>()!;
        m_texts.Bench.Frames(10);
        // The message that is already shown must not set the ticker going.
        ticker.SetNextMessage("Ticking by"); // is on show already
        m_texts.Bench.Frames(30);
        Assert.Equal("Ticking by", text.Value);

        ticker.SetNextMessage("\U0001F600 Hi");
        var seen = new List<string>();
        for (int i = 0; i < 240; i++)
        {
            m_texts.Bench.Frames();
            // Notes changes only, so each entry is one step of the ticker and not one frame.
            if (seen.Count == 0 || seen[^1] != text.Value)
                seen.Add(text.Value);
        }
        // Each step takes one character from the front. Of the ten, nine are left in entry 0 and
        // one in entry 8; entry 9 brings the new message behind ten spaces.
        Assert.Equal(["icking by", "cking by"], seen[..2]);
        Assert.Equal(["y", new string(' ', 10) + "\U0001F600 Hi"], seen[8..10]);
        Assert.Equal(new string(' ', 5) + "\U0001F600 Hi", seen[^1]);

        ticker.SetNextMessage("");
        m_texts.Bench.Until(() => text.Value is "\U0001F600 Hi");
        m_texts.Bench.Until(() => text.Value != "\U0001F600 Hi");
        // The emoji is two chars in a string, but has to go in one step. Half of it would be no
        // valid character.
        Assert.Equal(" Hi", text.Value);
        ticker.SetAlpha(0.5f);
        Assert.Equal(0.5f, text.Colour.A);
    }

    [Fact]
    public void An_object_keeps_room_for_the_text_below()
    {
        var text = m_texts.AddText<Text>("one", new(400, 50));
        var fitter = text.SceneObject.Add<Fitter>();
        (fitter.Width, fitter.Height) = (Fit.Preferred, Fit.Preferred);
        // The box takes its least size from the text and must follow when the text grows.
        var box = Authored.Below<LayoutElementFitChildTextSize>(null).With(("text", text));
        m_texts.Bench.Frames();
        var size = box.Get<LayoutSize>()!;
        Assert.Equal((text.PreferredWidth, text.PreferredHeight), (size.MinWidth, size.MinHeight));
        text.Value = "one two";
        m_texts.Bench.Frames();
        Assert.Equal((text.PreferredWidth, text.PreferredHeight), (size.MinWidth, size.MinHeight));
    }

    [Fact]
    public void A_flying_number_goes_with_its_animation()
    {
        var sprites = new SceneObject("text").Add<SpriteTextRenderer>();
        var flying = new SceneObject("flying").Add<FlyingText>().With(("text", sprites));
        flying.SetText("-5");
        Assert.Equal("-5", sprites.Text);
        // Stands in for the animation, which calls this at its end.
        flying.AnimationTrigger_AnimationEnded();
        m_texts.Bench.Frames();
        Assert.True(flying == null);
    }

    [Fact]
    public void A_bubble_is_measured_in_the_room_of_its_parent()
    {
        // The negative size is a margin of 20 and 10 inside the bubble, which the measured size
        // adds again.
        var text = m_texts.AddText<Text>("one two three four", new(-20, -10));
        var parent = new SceneObject("parent", rect: true).Transform;
        var item = new SceneObject("item", rect: true).Transform;
        item.SetParent(parent, keepWorld: false);
        var one = TextUtils.GetPreferredSizeForText(text, Vector2.Zero);

        // All of it fits, then only some words a line; a parent without a width counts as the default one.
        ((RectTransform)parent).SizeDelta = new(1000, 100);
        Assert.Equal(one + new Vector2(20, 10), Measure(50));
        ((RectTransform)parent).SizeDelta = new(200, 100);
        // 200 less the margin of 50 leaves 150 for a line, so the four words need three lines.
        var narrow = Measure(50);
        Assert.InRange(narrow.X, 100, 150);
        Assert.Equal(3 * one.Y + 10, narrow.Y, 0.01f);
        ((RectTransform)parent).SizeDelta = new(0, 100);
        // The parent has no width, so 655 counts: 655 - 505 = 150, the same room as before and so
        // the same size.
        Assert.Equal(narrow, Measure(505));

        Vector2 Measure(float margin) => TextUtils.GetPreferredSizeForText(item, text, margin, 655);
    }
}
