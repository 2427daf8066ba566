namespace Corvane.ZEP.Screens;

/// <summary>A few words beside something on the menu.</summary>
public sealed partial class MenuHint : AnimatedMenu
{
    // The arrow's foot lies under the frame.
    private const float EDGE = 30, GAP = 10, FOOT = 10;

    [Authored] private Text m_text;
    [Authored] private RectTransform m_arrow;

    private int m_closing;

    /// <param name="message">The words.</param>
    /// <param name="target">What they are about.</param>
    /// <param name="position">The side of the target that the hint comes to lie at: 0 to 1 from its lower left.</param>
    /// <param name="seconds">When it goes by itself; 0 for never.</param>
    public void Show(string message, RectTransform target, Vector2 position, float seconds = 0)
    {
        Tween.Cancel(m_closing);
        m_text.Value = message;
        Place(target, position);
        Open();
        if (seconds > 0)
            m_closing = Tween.Call(SceneObject, seconds, Close);
    }

    private void Place(RectTransform target, Vector2 position)
    {
        SceneObject.Active = true;
        var rect = (RectTransform)Transform;
        var parent = (RectTransform)rect.Parent!;
        rect.RebuildLayout(); // its height follows the words
        var area = target.Rect;
        var side = parent.ToLocal(target.ToWorld(new(area.Min + area.Size * position, 0)));
        var away = position * 2 - Vector2.One;
        var half = rect.Rect.Size / 2;
        var middle = new Vector2(side.X, side.Y) + away * (half + new Vector2(GAP + m_arrow.Rect.Height - FOOT));
        float room = Math.Max(0, parent.Rect.Width / 2 - EDGE - half.X);
        float held = Math.Clamp(middle.X, parent.Rect.Centre.X - room, parent.Rect.Centre.X + room);
        rect.AnchoredPosition = middle with { X = held } - parent.Rect.Centre;

        // The arrow's own picture points down.
        m_arrow.AnchoredPosition = -away * (half + new Vector2(m_arrow.Rect.Height / 2 - FOOT)) + new Vector2(middle.X - held, 0);
        m_arrow.LocalEuler = new(0, 0, away.Y > 0 ? 0 : away.Y < 0 ? 180 : away.X > 0 ? -90 : 90);
    }
}
