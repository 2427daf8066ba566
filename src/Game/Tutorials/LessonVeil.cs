using Corvane.ZEP.Fights.Hud;

namespace Corvane.ZEP.Tutorials;

/// <summary>
/// Lies over the fight while the player reads, and a press on it goes on. What shines can be pressed through it, and ends the reading; so can what leads out of the fight.
/// What can't be used meanwhile looks so.
/// </summary>
public sealed partial class LessonVeil : Image
{
    private FrontGameUI? m_veiled;

    /// <summary>The player does what he reads about: nobody keeps him from it because he can't have read it yet.</summary>
    internal static bool IsPressedThrough { get; private set; }

    public override bool Hits(Vector2 point)
    {
        var at = InputUtility.PointerPosition;
        return base.Hits(point) && (m_veiled == null || !(m_veiled.IsLit(at) || m_veiled.IsWayOut(at)));
    }

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        m_veiled = ZepMain.FrontGameUI;
        if (m_veiled != null)
            m_veiled.Veils++;
    }

    protected override void WhenDisabled()
    {
        base.WhenDisabled();
        if (m_veiled != null)
            m_veiled.Veils--;
        m_veiled = null;
    }

    protected override void EachFrame()
    {
        if (!InputUtility.GetPointerDown || m_veiled == null || !m_veiled.IsLit(InputUtility.PointerPosition))
            return;
        IsPressedThrough = true;
        Get<Button>()!.Press();
        IsPressedThrough = false;
    }
}
