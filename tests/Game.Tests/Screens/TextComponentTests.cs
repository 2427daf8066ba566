using System.Numerics;
using Corvane.ZEP.Screens;
using Engine;

namespace Game.Tests.Screens;

public sealed class TextComponentTests : IDisposable
{
    private readonly TextBench m_texts = new();

    public void Dispose() => m_texts.Dispose();

    [Fact]
    public void ATextHasASizeOfItsOwnInTheMobileLayout()
    {
        var o = new SceneObject("text", rect: true) { Active = false };
        var text = o.Add<BetterText>();
        (text.FontSize, text.MobileFontSize) = (30, 44);
        o.Active = true;
        Assert.Equal((44, true), (text.FontSize, text.PixelPerfect));
    }

    [Fact]
    public void ABubbleIsMeasuredInTheRoomOfItsParent()
    {
        var text = m_texts.AddText<Text>("one two three four", new(-20, -10));
        var parent = new SceneObject("parent", rect: true).Transform;
        var item = new SceneObject("item", rect: true).Transform;
        item.SetParent(parent, keepWorld: false);
        var one = TextUtils.GetPreferredSizeForText(text, Vector2.Zero);

        // All of it fits, then only some words a line; a parent without a width counts as the default one.
        ((RectTransform)parent).SizeDelta = new(1000, 100);
        Assert.Equal(one + new Vector2(20, 10), Measure(50));
        ((RectTransform)parent).SizeDelta = new(200, 100);
        var narrow = Measure(50);
        Assert.InRange(narrow.X, 100, 150);
        Assert.Equal(3 * one.Y + 10, narrow.Y, 0.01f);
        ((RectTransform)parent).SizeDelta = new(0, 100);
        Assert.Equal(narrow, Measure(505));

        Vector2 Measure(float margin) => TextUtils.GetPreferredSizeForText(item, text, margin, 655);
    }
}
