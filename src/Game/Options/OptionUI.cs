/*
 * Shows one option page at a time and fades from one to the next. WhenCreated prepares the pages,
 * hides the buttons of those not enabled and starts with the first that is. ShowCategory moves the
 * active mark and starts CrossFade, which works on the two fading fields; these outlast a stopped
 * routine, so a new choice in mid-fade goes on from what is on screen.
 */
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Options;

/// <summary>The settings, a page for each kind. They work at once and are written when the screen is closed.</summary>
public sealed partial class OptionUI : AnimatedMenu
{
    [Authored] private Canvas m_canvasScaler;
    [Authored] private Vector2 m_referenceResolution = new(2732, 1536);
    [Authored] private List<OptionCategoryButton> m_categoryButtons;
    [Authored] private Button m_closeButton;

    /// <summary>Seconds in which a page goes, and in which the next one comes.</summary>
    [Authored] private float m_categoryFadeSpeed = 0.1f;

    /// <summary>
    /// CrossFade clears each when its page is done. A going page that is still set tells
    /// ShowCategory that the last fade was cut off in its first half.
    /// </summary>
    private OptionCategory? m_fadingOutCategory, m_fadingInCategory;
    private Routine m_fadingCoroutine;
    private bool m_listens;

    public override void Open()
    {
        base.Open();
        // Passes IsOpen rather than true, so nothing is attached if the base left the screen
        // closed.
        Listen(IsOpen);
    }

    public override void Close()
    {
        // Asked before base.Close, which may change the answer; closing a closed screen saves
        // nothing.
        if (IsOpen)
            PlayerPreferences.Save();
        base.Close();
        Listen(false);
    }

    /// <summary>Turns to a button's page.</summary>
    public void ShowCategory(OptionCategoryButton button)
    {
        var old = m_categoryButtons.Find(b => b.Active);
        if (old != null)
            old.Active = false;
        button.Active = true;
        // Step divides by this time, so zero must not reach CrossFade. The old page is hidden
        // before the new one is shown, which keeps a page on when it is chosen again.
        if (m_categoryFadeSpeed <= 0)
        {
            if (old != null)
                old.Category.SceneObject.Active = false;
            Show(button.Category);
            return;
        }
        m_fadingCoroutine.Stop();
        m_fadingInCategory = button.Category;
        // With A going and B due, a click on C keeps A as the going page, since B was never shown.
        // A click on A clears it instead, and A rises again from the alpha it had reached.
        if (m_fadingOutCategory == null)
            m_fadingOutCategory = old == null ? null : old.Category;
        else if (m_fadingOutCategory == m_fadingInCategory)
            m_fadingOutCategory = null;
        m_fadingCoroutine = Run(CrossFade());
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        AdaptReferenceResolution();
        bool isFirst = true;
        foreach (var button in m_categoryButtons)
        {
            button.Category.Initialize();
            bool isOffered = button.Category.Enabled;
            button.SceneObject.Active = isOffered;
            button.Active = isOffered && isFirst;
            button.Category.SceneObject.Active = button.Active;
            button.Category.Alpha = button.Active ? 1 : 0;
            // Stays true past pages that aren't offered: with Enabled false, true, true, the
            // second page is the one shown.
            isFirst &= !isOffered;
        }
    }

    protected override void WhenResized() => AdaptReferenceResolution();

    protected override void WhenDisabled()
    {
        base.WhenDisabled();
        Listen(false);
    }

    private static void Show(OptionCategory category)
    {
        category.Alpha = 1;
        category.SceneObject.Active = true;
    }

    /// <summary>The width of the design always fits, whatever shape the window has.</summary>
    private void AdaptReferenceResolution()
    {
        if (!PlayerPreferences.UseMobileUI)
            return;
        // At 1920 by 1080 the default design gives 2732 × 0.5625 = 1536.75, rounded to 1537. The
        // larger result wins, so the longer side of the design counts as its width.
        float shape = (float)Displays.Height / Displays.Width;
        float height = Math.Max(MathF.Round(m_referenceResolution.X * shape), MathF.Round(m_referenceResolution.Y * shape));
        m_canvasScaler.Reference = m_canvasScaler.Reference with { Y = height };
    }

    private void Listen(bool listens)
    {
        // Lets Close and WhenDisabled both ask for false, and keeps a second Open from attaching
        // Close twice.
        if (m_listens == listens)
            return;
        m_listens = listens;
        if (listens)
        {
            ShortcutManager.Register(Shortcut.Cancel, OnBackShortcutTriggered);
            m_closeButton.Click += Close;
        }
        else
        {
            ShortcutManager.Unregister(Shortcut.Cancel, OnBackShortcutTriggered);
            m_closeButton.Click -= Close;
        }
    }

    private bool OnBackShortcutTriggered(Shortcut shortcut)
    {
        Close();
        return true;
    }

    private IEnumerator CrossFade()
    {
        if (m_fadingOutCategory.Is(out OptionCategory? going))
        {
            for (float alpha = going.Alpha - Step; alpha > 0; alpha -= Step)
            {
                going.Alpha = alpha;
                yield return null;
            }
            going.Alpha = 0;
            going.SceneObject.Active = false;
            m_fadingOutCategory = null;
        }
        var coming = m_fadingInCategory!;
        coming.SceneObject.Active = true;
        for (float alpha = coming.Alpha + Step; alpha < 1; alpha += Step)
        {
            coming.Alpha = alpha;
            yield return null;
        }
        coming.Alpha = 1;
        m_fadingInCategory = null;
    }

    /// <summary>
    /// Follows the frame time, so the pace doesn't depend on the frame rate: 0.02 s at a setting of
    /// 0.1 gives 0.2, about five frames for a whole fade.
    /// </summary>
    private float Step => Clock.Delta / m_categoryFadeSpeed;
}
