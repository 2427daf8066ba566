/*
 * Plays interface sounds in answer to pointer, click, toggle and screen events, each through
 * AudioEvents.PlayUISound. The components attach their handlers once, in WhenCreated, and mostly
 * read the asset names when the event comes. Hover sounds need an interactable control, while the
 * toggle also remembers its state and the pointer to tell a user's switch from the program's. The
 * screen component is the one that keeps a sound instance, which it must stop and release itself.
 */
using Corvane.ZEP.Sounds;

namespace Corvane.ZEP.Screens.Widgets;

/// <summary>Answers one kind of pointer event with a sound.</summary>
public sealed partial class AudioEventUI : Component
{
    [Authored] public string Asset { get; set; } = "";
    [Authored] private PointerKind m_type;
    [Authored] private bool m_registerParameters;

    /// <summary>
    /// Several of these on one object share a single PointerTrigger. Asset is read when the event
    /// fires, so a name set later counts.
    /// </summary>
    protected override void WhenCreated()
        => SceneObject.GetOrAdd<PointerTrigger>().Add(m_type, _ => AudioEvents.PlayUISound(Asset, registers: m_registerParameters));
}

public abstract partial class AudioEventUISelectable : Component
{
    [Authored] private bool m_registerParameters;

    [Callable] public void PlaySound(string asset) => AudioEvents.PlayUISound(asset, registers: m_registerParameters);
}

/// <summary>What a button sounds like.</summary>
public sealed partial class AudioEventUIButton : AudioEventUISelectable, IPointerEnter
{
    [Authored] private string m_overSoundAsset = "";
    [Authored] private string m_clickSoundAsset = "";

    private Button? m_button;

    public void PlayClick() => PlaySound(m_clickSoundAsset);

    public void PointerEnter(PointerEvent e)
    {
        if (m_button != null && m_button.IsInteractable)
            PlaySound(m_overSoundAsset);
    }

    protected override void WhenCreated()
    {
        m_button = Get<Button>();
        if (m_button != null)
            m_button.Click += PlayClick;
    }
}

/// <summary>What a toggle sounds like, unless it is switched by the program.</summary>
public sealed partial class AudioEventUIToggle : AudioEventUISelectable, IPointerEnter, IPointerExit
{
    [Authored] private string m_overSoundAsset = "";
    [Authored] private string m_clickSoundAsset = "";
    [Authored] private string m_unselectSoundAsset = "";

    private Toggle? m_toggle;
    private bool m_isOn, m_mouseOver;

    public void PointerEnter(PointerEvent e)
    {
        m_mouseOver = true;
        if (m_toggle != null && m_toggle.IsInteractable)
            PlaySound(m_overSoundAsset);
    }

    public void PointerExit(PointerEvent e) => m_mouseOver = false;

    protected override void WhenCreated()
    {
        m_toggle = Get<Toggle>();
        if (m_toggle == null)
            return;
        // Taken before subscribing, so that a Changed which only repeats the starting state stays
        // silent.
        m_isOn = m_toggle.IsOn;
        m_toggle.Changed += Follow;
    }

    private void Follow(bool isOn)
    {
        if (isOn == m_isOn)
            return;
        // Stored even when no sound follows. If the program switches from off to on without the
        // pointer, a later click to off still differs from the stored value and plays
        // m_unselectSoundAsset.
        m_isOn = isOn;
        if (m_mouseOver)
            PlaySound(isOn ? m_clickSoundAsset : m_unselectSoundAsset);
    }
}

/// <summary>What a screen sounds like when it opens and closes.</summary>
public sealed partial class AnimatedMenuAudio : Component
{
    [Authored] private AnimatedMenu m_animatedMenu;
    [Authored] private string m_openSoundAsset = "";
    [Authored] private string m_closeSoundAsset = "";
    [Authored] private bool m_loopOpeningSoundUntilClose;
    [Authored] private bool m_registerParameters;

    private EventInstance m_loopingOpeningSoundInstance;

    public void StopLoopingOpeningSound()
    {
        m_loopingOpeningSoundInstance.Stop(fade: true);
        m_loopingOpeningSoundInstance.Release();
        // Cleared so that WhenDestroyed, coming after a close, doesn't release the same instance
        // twice.
        m_loopingOpeningSoundInstance = default;
    }

    protected override void WhenCreated()
    {
        if (m_openSoundAsset.Length > 0)
            m_animatedMenu.OnOpen += PlayOpeningSound;
        // Subscribed without a test for an empty name, because closing must also end a looping
        // opening sound.
        m_animatedMenu.OnClose += PlayClosingSound;
    }

    /// <summary>A screen may go without being closed.</summary>
    protected override void WhenDestroyed() => StopLoopingOpeningSound();

    private void PlayOpeningSound()
    {
        var sound = AudioEvents.PlayUISound(m_openSoundAsset, !m_loopOpeningSoundUntilClose, m_registerParameters);
        // Only a looping sound is kept, for StopLoopingOpeningSound to end.
        if (m_loopOpeningSoundUntilClose)
            m_loopingOpeningSoundInstance = sound;
    }

    private void PlayClosingSound()
    {
        StopLoopingOpeningSound();
        AudioEvents.PlayUISound(m_closeSoundAsset, registers: m_registerParameters);
    }
}
