using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>A bubble with a sentence. What opens and closes it is on the same object.</summary>
public sealed partial class GodDialogUI : Component
{
    [Authored] private Text m_text;
    [Authored] private SceneObject m_goOn;
    [Authored] private Image m_timeLeft;

    /// <summary>The player follows the words with the pointer.</summary>
    public bool IsPointedAt => ((RectTransform)m_text.Transform).IsUnderMouse();

    /// <summary>It stands on the screen, or is about to.</summary>
    public bool IsOpen => SceneObject.ActiveInScene && Get<AnimatedMenu>()!.CurrentState != AnimatedMenu.State.CLOSING;

    /// <summary>From 1 to 0, so that nobody is surprised when the words go by themselves.</summary>
    public float TimeLeft { set => m_timeLeft.FillAmount = value; }

    /// <param name="text">What it says.</param>
    /// <param name="waitsForClick">Shows that a click goes on.</param>
    public void SetInfo(string text, bool waitsForClick)
    {
        m_text.Value = text;
        m_goOn.Active = m_timeLeft.SceneObject.Active = waitsForClick;
        TimeLeft = 1;
    }

    public void Open() => Get<AnimatedMenu>()!.Open();

    /// <summary>Nothing where the fight is gone already.</summary>
    public void Close()
    {
        if (Get<AnimatedMenu>() is var menu && menu != null)
            menu.Close();
    }
}

/// <summary>The small bubbles of a lesson. The dialogs show what they use.</summary>
public sealed partial class DialogUI : ScreenBase
{
    [Authored] public Button Blocker { get; private set; } = null!;
    [Authored] public AnimatedMenu FocusGodBackground { get; private set; } = null!;
    [Authored] public GodDialogUI AlliedDialog { get; private set; } = null!;
    [Authored] public GodDialogUI OpponentDialog { get; private set; } = null!;
    [Authored] public GodDialogUI CommentGodDialog { get; private set; } = null!;

    protected override void WhenEnabled()
    {
        foreach (var part in new Component[] { FocusGodBackground, AlliedDialog, OpponentDialog, Blocker, CommentGodDialog })
            part.SceneObject.Active = false;
    }
}
