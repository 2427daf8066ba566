using System.Numerics;

namespace Game.Tests.Screens;

/// <summary>A canvas whose units are pixels, for texts and fields that a test makes itself.</summary>
internal sealed class TextBench : IDisposable
{
    private readonly ScreenBench m_screens = new(GraphicsMode.None, 1000, 1000);
    private readonly Canvas m_canvas = new SceneObject("canvas", rect: true).Add<Canvas>();

    public TextBench()
    {
        m_canvas.Reference = new(1000, 1000);
        Font = Content.Shared<Font>("Main")!;
    }

    public Bench Bench => m_screens.Bench;

    public Font Font { get; }

    /// <summary>A copy of a template of the shared looks.</summary>
    public SceneObject Place(string template) => Content.Shared<SceneObject>(template)!.Copy(m_canvas.Transform);

    public T AddText<T>(string value, Vector2 size, Transform? parent = null) where T : Text, new()
    {
        var o = new SceneObject("text", rect: true);
        o.Transform.SetParent(parent == null ? m_canvas.Transform : parent, keepWorld: false);
        ((RectTransform)o.Transform).SizeDelta = size;
        var text = o.Add<T>();
        (text.Font, text.FontSize, text.Value) = (Font, 30, value);
        return text;
    }

    /// <summary>In the middle of the screen, 400 by 60, and edited.</summary>
    public T AddField<T>() where T : TextField, new()
    {
        var o = new SceneObject("field", rect: true) { Active = false };
        o.Transform.SetParent(m_canvas.Transform, keepWorld: false);
        ((RectTransform)o.Transform).SizeDelta = new(400, 60);
        o.Add<Image>();
        var field = o.Add<T>();
        field.Shown = AddText<Text>("", new(380, 50), o.Transform);
        field.Shown.Align = Align.MiddleLeft;
        field.Placeholder = AddText<Text>("Say something", new(380, 50), o.Transform);
        o.Active = true;
        Bench.Frames(2);
        Focus.Selected = o;
        return field;
    }

    /// <summary>Clicks or drags over the letters of a field, from one place to another, in units from its left edge.</summary>
    public void Drag(TextField field, float from, float to)
    {
        float left = 500 + field.Shown.Rectangle.Rect.X;
        Bench.Frames(60); // no double click
        Bench.Press(left + from, 500);
        Bench.Move(left + to, 500);
        Bench.Release();
    }

    public void Dispose() => m_screens.Dispose();
}
