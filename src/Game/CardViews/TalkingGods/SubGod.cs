/*
 * Puts a talking god on screen: SubGod holds the figure and its overlays, SubGodDialog the bubble
 * with name and words. Both are set up by running Init as a routine, which takes the god's look
 * from ZepMain.GodDialogsDictionary and stops quietly where there is none. Opening and closing go
 * through SubGod.Later, which waits and then sets an animator trigger. The bubble's words change
 * only when an animation calls NextGodDialog, so the text has to be given with SetNextDialog
 * before that moment.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.CardViews.TalkingGods;

/// <summary>The figure of a god who talks. Who is silent stands in the background.</summary>
public sealed partial class SubGod : Component
{
    private const string OPEN_GOD = "OpenGod", BACKGROUND_GOD = "BackgroundGod", CLOSE_GOD = "CloseGod";

    [Authored] private Animator m_animator;
    [Authored] private Transform m_godContainer;
    [Authored] private Transform m_overlayContainer;

    /// <summary>The light on the figure, which clips change.</summary>
    [Authored] private Colour m_light = Colour.White;

    /// <summary>
    /// Filled from the figure when it is loaded, inactive pictures included, so that parts which a
    /// clip shows later have the right light too.
    /// </summary>
    private readonly List<Image> m_pictures = [];
    private God m_god;

    public IEnumerator Init(God god)
    {
        if (god == God.None)
            yield break;
        // Kept before the look is searched, because Show needs it later to find the overlays of
        // the same god.
        m_god = god;
        if (ZepMain.GodDialogsDictionary is var looks && looks == null)
            yield break;
        var look = looks.GetAssets(god);
        if (look == null)
            yield break;
        yield return look.LoadSpritePrefab(template =>
        {
            // The load may end after this component has been destroyed, or bring nothing; then the
            // figure that stands there is left alone.
            if (this == null || template == null)
                return;
            m_godContainer.DestroyChildren();
            var figure = template.Copy(m_godContainer);
            figure.Name = template.Name;
            figure.AllBelow(m_pictures, inactive: true);
            // Without this the new pictures would keep their own colours until the next animated
            // change calls Shine.
            Shine();
        });
        if (look.AnimationOverride != null)
            m_animator.Controller = look.AnimationOverride;
    }

    /// <summary>
    /// Each call starts a routine of its own and stops no earlier one, so two calls with different
    /// delays both take effect, the shorter delay first.
    /// </summary>
    public void OpenGod(bool open, float delay) => Run(Later(delay, () => m_animator.Trigger(open ? OPEN_GOD : CLOSE_GOD)));

    public void BackgroundGod(bool inBackground, float delay) => Run(Later(delay, () => m_animator.Set(BACKGROUND_GOD, inBackground)));

    /// <summary>
    /// Returns at once, while Show may still be loading. Without a look Show has nothing to wait
    /// for, so the end may be reported before the caller has subscribed to OnAnimEnd;
    /// AnimationFinished still tells of it.
    /// </summary>
    public GodOverlayController Overlay(OverlayAnim anim)
    {
        var controller = new GodOverlayController();
        Run(Show(anim, controller));
        return controller;
    }

    /// <summary>
    /// A clip changes only m_light; the pictures follow because it is copied to them here.
    /// </summary>
    protected override void WhenAnimated() => Shine();

    internal static IEnumerator Later(float delay, Action action)
    {
        yield return Waitable.Seconds(delay);
        action();
    }

    private void Shine()
    {
        // Pictures of a figure that has been destroyed may still be in the list, and are passed
        // over.
        foreach (var picture in m_pictures.Where(static p => p != null))
            picture.Colour = m_light;
    }

    private IEnumerator Show(OverlayAnim anim, GodOverlayController controller)
    {
        GodOverlay? overlay = null;
        var looks = ZepMain.GodDialogsDictionary;
        var look = looks == null ? null : looks.GetAssets(m_god);
        if (look != null)
            yield return look.LoadOverlay(anim, template => overlay = template == null ? null : template.Copy(m_overlayContainer).Below<GodOverlay>());
        // Reached with null too, when there is no look, no template or no GodOverlay below the
        // copy. The controller then reports the end, so nobody waits for a mood that never comes.
        controller.SetGodOverlay(overlay);
    }
}

/// <summary>The bubble of a god. Its animations say when the next words are to be seen.</summary>
public sealed partial class SubGodDialog : Component
{
    private const string NEXT_TEXT = "NextText";

    [Authored] private Text? m_godName;
    [Authored] private Text m_godText;
    [Authored] private Transform? m_dialogContainer;
    [Authored] private Transform? m_godIllustration;
    [Authored] private Animator m_animator;

    private string m_open = "OpenLeftGodDialog", m_close = "CloseLeftGodDialog", m_nextDialog = "";
    private Routine m_turn;

    public event Action? OnDialogOpenStart, OnDialogOpened;

    /// <summary>The player follows the words with the pointer.</summary>
    public bool IsPointedAt => ((RectTransform)m_godText.Transform).IsUnderMouse();

    public IEnumerator Init(bool left, God god)
    {
        (m_open, m_close) = left ? ("OpenLeftGodDialog", "CloseLeftGodDialog") : ("OpenRightGodDialog", "CloseRightGodDialog");
        var looks = ZepMain.GodDialogsDictionary;
        // Stays null for God.None as well, so a bubble without a god gets its side but no name,
        // colours or pictures.
        var look = looks == null || god == God.None ? null : looks.GetAssets(god);
        if (look == null)
            yield break;
        if (m_godName != null)
        {
            m_godName.Value = Core.Texts.i18n.DisplayedText(god);
            m_godName.Colour = look.NameColor;
        }
        yield return look.LoadGodDialogContainer(template => Place(template, m_dialogContainer));
        yield return look.LoadGodDialogIllustration(template => Place(template, m_godIllustration));
        m_godText.Colour = look.TextColor;
        if (m_godText.Get<Outline>().Is(out Outline? outline))
            outline.Colour = look.OutlineColor;
        if (look.AnimationOverride != null)
            m_animator.Controller = look.AnimationOverride;
    }

    /// <summary>
    /// Only stores the words; what is on screen stays until an animation calls NextGodDialog.
    /// </summary>
    public void SetNextDialog(string text) => m_nextDialog = text;

    public void NextText() => m_animator.Trigger(NEXT_TEXT);

    public void OpenGodDialog(bool open, float delay)
    {
        m_turn.Stop(); // a hasty player may be further than that already
        m_turn = Run(SubGod.Later(delay, () =>
        {
            // Told to close while it was closed, it would do so after the next opening.
            m_animator.ResetTrigger(open ? m_close : m_open);
            m_animator.Trigger(open ? m_open : m_close);
        }));
    }

    [Callable]
    public void NextGodDialog() => m_godText.Value = m_nextDialog;

    [Callable]
    public void AnimOnDialogOpenStart() => OnDialogOpenStart?.Invoke();

    [Callable]
    public void AnimOnDialogOpened() => OnDialogOpened?.Invoke();

    /// <summary>
    /// Does nothing when the look has no such part or this bubble has no place for it.
    /// </summary>
    private static void Place(SceneObject? template, Transform? under)
    {
        if (template != null && under != null)
            template.Copy(under);
    }
}
