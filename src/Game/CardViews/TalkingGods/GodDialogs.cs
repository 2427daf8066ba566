/*
 * Stages a talk between a left and a right god. SetInfo loads the figures, the bubbles and the
 * backdrop one after the other. Each line of text goes through Say, which hands it to the
 * speaker's bubble, closes the other bubble and opens the speaker's, later if the other one was
 * open. Two Side objects, built in WhenCreated, remember which god and which bubble is open, so
 * that repeated calls don't open or close anything twice.
 */
using com.corvane.zep.data;

namespace Corvane.ZEP.CardViews.TalkingGods;

/// <summary>Two gods who talk to each other, and to the player. One of them speaks at a time; the other one steps back.</summary>
public sealed partial class GodDialogs : Component
{
    private const string OPEN_DIALOG = "OpenDialog", CLOSE_DIALOG = "CloseDialog";

    [Authored] private Transform m_backgroundContainer;
    [Authored] private SubGod m_leftGod, m_rightGod;
    [Authored] private SubGodDialog m_leftGodDialog, m_rightGodDialog;

    /// <summary>How long a bubble waits for the other one to close.</summary>
    [Authored] private float m_dialogDelay = 0.5f;
    [Authored] private Animator m_animator;

    private bool m_dialogsOpened;
    private Side m_left = null!, m_right = null!;

    [Authored] public event Action? OnDialogLeft;
    [Authored] public event Action? OnDialogRight;
    [Authored] public event Action? OnDialogSwitchToLeft;
    [Authored] public event Action? OnDialogSwitchToRight;
    [Authored] public event Action? OnDialogClose;

    public event Action? OnDialogOpened, OnDialogOpenStart;

    public GodDialogType GodDialogType { get; private set; }

    /// <summary>The player follows the words of whoever speaks with the pointer.</summary>
    public bool IsPointedAt => (m_left.IsBubbleOpen && m_leftGodDialog.IsPointedAt) || (m_right.IsBubbleOpen && m_rightGodDialog.IsPointedAt);

    public IEnumerator SetInfo(God leftGod, God rightGod, GodDialogType type)
    {
        yield return m_leftGod.Init(leftGod);
        yield return m_rightGod.Init(rightGod);
        yield return m_leftGodDialog.Init(true, leftGod);
        yield return m_rightGodDialog.Init(false, rightGod);
        GodDialogType = type;
        var looks = ZepMain.GodDialogsDictionary;
        var look = looks == null ? null : looks.GetAssets(type);
        // Without a look for this place the present backdrop and animator stay.
        if (look == null)
            yield break;
        yield return look.LoadBackground(template =>
        {
            // Loading can take frames, in which this component may have been destroyed. The test
            // stands before DestroyChildren, so a missing template leaves the old backdrop in
            // place.
            if (this == null || template == null)
                return;
            m_backgroundContainer.DestroyChildren();
            template.Copy(m_backgroundContainer).Name = template.Name;
        });
        if (look.AnimatorOverride != null)
            m_animator.Controller = look.AnimatorOverride;
    }

    public GodOverlayController LeftGod(OverlayAnim anim) => m_leftGod.Overlay(anim);
    public GodOverlayController RightGod(OverlayAnim anim) => m_rightGod.Overlay(anim);

    public void LeftGod(i18nTextKey key) => LeftGodWithText(GameSingleton.GetText(key));
    public void RightGod(i18nTextKey key) => RightGodWithText(GameSingleton.GetText(key));

    public void LeftGodWithKey(string key) => LeftGodWithText(GameSingleton.GetText(key));
    public void RightGodWithKey(string key) => RightGodWithText(GameSingleton.GetText(key));

    public void LeftGodWithText(string text) => Say(m_left, m_right, text);
    public void RightGodWithText(string text) => Say(m_right, m_left, text);

    /// <summary>Brings a god in who says nothing yet.</summary>
    public void OpenLeftGod() => OpenGod(m_left, true);
    public void OpenRightGod() => OpenGod(m_right, true);

    /// <summary>The gods stay.</summary>
    public void CloseTextDialogs()
    {
        OpenDialogs(false);
        OpenBubble(m_left, false, 0);
        OpenBubble(m_right, false, 0);
    }

    public void CloseDialogs()
    {
        // Raised before anything closes, and at each call, even when all is closed already.
        OnDialogClose?.Invoke();
        CloseTextDialogs();
        OpenGod(m_left, false);
        OpenGod(m_right, false);
    }

    protected override void WhenCreated()
    {
        // The lambdas look the events up when they are called, so handlers that subscribe after
        // this point are reached too.
        m_left = new(m_leftGod, m_leftGodDialog, () => OnDialogLeft?.Invoke(), () => OnDialogSwitchToLeft?.Invoke());
        m_right = new(m_rightGod, m_rightGodDialog, () => OnDialogRight?.Invoke(), () => OnDialogSwitchToRight?.Invoke());
        foreach (var bubble in new[] { m_leftGodDialog, m_rightGodDialog })
        {
            // Both bubbles feed the same two events, which don't tell whose bubble it was.
            bubble.OnDialogOpenStart += () => OnDialogOpenStart?.Invoke();
            bubble.OnDialogOpened += () => OnDialogOpened?.Invoke();
        }
    }

    private void Say(Side side, Side other, string text)
    {
        side.Dialog.SetNextDialog(text);
        OpenDialogs(true);
        // Must be read before the other bubble is closed below, since that clears IsBubbleOpen and
        // the delay would always be 0.
        float delay = other.IsBubbleOpen ? m_dialogDelay : 0;
        OpenBubble(other, false, 0);
        OpenGod(side, true);
        OpenBubble(side, true, delay);
    }

    private void OpenDialogs(bool open)
    {
        // The animator is triggered only on a change, so a second line of text doesn't play the
        // opening again.
        if (m_dialogsOpened == open)
            return;
        m_dialogsOpened = open;
        m_animator.Trigger(open ? OPEN_DIALOG : CLOSE_DIALOG);
    }

    private static void OpenGod(Side side, bool open)
    {
        if (side.IsGodOpen == open)
            return;
        side.IsGodOpen = open;
        if (open)
        {
            // The entry is told only when the god was away; after CloseDialogs his next line tells
            // it again.
            side.TellEntry();
            side.God.BackgroundGod(false, 0);
        }
        side.God.OpenGod(open, 0);
    }

    private static void OpenBubble(Side side, bool open, float delay)
    {
        // When the same god speaks again, his open bubble moves on to the text that Say has just
        // set. The switch is told all the same, so that event comes with each line, not only with
        // a change of speaker. Closing a closed bubble does nothing.
        if (side.IsBubbleOpen == open)
        {
            if (!open)
                return;
            side.Dialog.NextText();
            side.TellSwitch();
            return;
        }
        side.IsBubbleOpen = open;
        // A god steps back when his bubble closes and forward when it opens, with the same delay
        // as the bubble.
        side.God.BackgroundGod(!open, delay);
        side.Dialog.OpenGodDialog(open, delay);
        if (open)
            side.TellSwitch();
    }

    private sealed class Side(SubGod god, SubGodDialog dialog, Action tellEntry, Action tellSwitch)
    {
        public SubGod God { get; } = god;
        public SubGodDialog Dialog { get; } = dialog;
        public Action TellEntry { get; } = tellEntry;
        public Action TellSwitch { get; } = tellSwitch;
        /// <summary>
        /// Both flags hold what was last asked for, not how far a delayed opening has come.
        /// </summary>
        public bool IsGodOpen { get; set; }
        public bool IsBubbleOpen { get; set; }
    }
}
