/*
 * Offers the player a fixed set of lines and emotes during a fight and shows what both sides say.
 * A click goes through TrySend, which checks the flood limit, closes the choices and sends the
 * entry; the line or emote is then queued locally without waiting for an answer. What the rival
 * says comes in from the network through OnReceiveMessage or from the FastChat events, and ends in
 * the same queue. The queued routines run on one Sequencer, while m_enqueuedBubbleTexts keeps out
 * repeats. WhenCreated has to run first, since it makes the flood checker and the sequencer that
 * the other paths use.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>Says a line or shows an emote.</summary>
public sealed partial class FastChatMessageBtn : Component, IPointerEnter, IPointerExit, IPointerClick
{
    [Authored] private Text? m_text;
    [Authored] private Image? m_image;
    [Authored] private Selectable m_selectable;

    public event Action? OnMouseEnter;
    public event Action? OnMouseExit;
    public event Action? OnMouseClick;

    public bool Interactable
    {
        get => m_selectable.Interactable;
        set => m_selectable.Interactable = value;
    }

    /// <summary>
    /// Text and image are both optional, so the same component serves a line and an emote; a call
    /// for the part that a button lacks does nothing.
    /// </summary>
    public void SetText(string text)
    {
        if (m_text != null)
            m_text.Value = text;
    }

    /// <summary>
    /// A null sprite leaves the present picture in place instead of blanking it.
    /// </summary>
    public void SetImage(Sprite? sprite)
    {
        if (m_image != null && sprite != null)
            m_image.Sprite = sprite;
    }

    public void PointerEnter(PointerEvent e) => OnMouseEnter?.Invoke();

    public void PointerExit(PointerEvent e) => OnMouseExit?.Invoke();

    public void PointerClick(PointerEvent e) => OnMouseClick?.Invoke();
}

/// <summary>A speech bubble, which closes by itself.</summary>
public sealed partial class FastChatMessageUI : Component
{
    private const string OPEN = "open";

    // Seconds.
    private const float SHORTEST = 1, LONGEST = 3;

    [Authored] private Text m_text;
    [Authored] private Animator m_animator;
    [Authored] private float m_displayDurationByLetter = 0.05f;

    /// <summary>
    /// Turns false when the closing starts, not when its animation has ended.
    /// </summary>
    public bool IsShowing => m_animator.GetBool(OPEN);

    public string Text => m_text.Value;

    /// <summary>
    /// Call it only when IsShowing is false, as ShowBubble does: the pending close of an earlier
    /// text isn't cancelled here and would shut the new one too soon.
    /// </summary>
    public void Show(string text)
    {
        m_text.Value = text;
        m_animator.Set(OPEN, true);
        // At 0.05 seconds a letter, 10 letters would give 0.5 and are held for 1 second, 40
        // letters stay for 2, and 60 or more for 3.
        Tween.Call(SceneObject, Math.Clamp(m_displayDurationByLetter * text.Length, SHORTEST, LONGEST), () => m_animator.Set(OPEN, false));
    }
}

/// <summary>What players say to each other in a fight: six lines and four emotes. Whoever has heard enough can silence the other one.</summary>
public sealed partial class FastChatUI : ScreenBase
{
    private const string OPEN = "open";

    /// <summary>
    /// Keys of what is being handled: the text itself for a line, the entry's name for an emote.
    /// Once adds and removes them.
    /// </summary>
    private readonly HashSet<string> m_enqueuedBubbleTexts = [];

    [Authored] private FastChatConfigurationAsset m_fastChatConfiguration;
    [Authored] private List<Entry> m_entries = [];
    [Authored] private Button m_openButton;
    [Authored] private Animator m_choicesAnimator;
    [Authored] private Button m_muteOpponentButton;
    [Authored] private Image m_imageButtonMute;
    [Authored] private Animator m_muteAnimator;
    [Authored] private float m_muteConfirmDuration = 0.2f;
    [Authored] private float m_muteConfirmScale = 1.2f;
    [Authored] private Sprite m_spriteMute;
    [Authored] private Sprite m_spriteUnmute;
    [Authored] private FastChatMessageUI m_myBubble;
    [Authored] private FastChatMessageUI m_opponentBubble;

    private FastChatFrame? m_frame;
    private FloodChecker m_floodChecker = null!;
    private Sequencer m_bubbleSequencer = null!;
    /// <summary>
    /// m_showTooltips holds the tooltip setting from before the choices opened, so that closing can
    /// put it back.
    /// </summary>
    private bool m_opened, m_opponentMute, m_showMute, m_showTooltips;

    [Authored] public event Action? OnOpenEmoteSound;
    [Authored] public event Action? OnCloseEmoteSound;

    private static FightInfo Fight => ZepMain.FightInfo!;

    private static GodViewBase? OpponentGodView => ZepMain.FrontGameUI == null ? null : ZepMain.FrontGameUI.GetAvatar(Fight.Opponent.Index);

    public void SwitchOpen() => ShowChoices(!m_opened);

    public void HideChoices() => ShowChoices(false);

    public void ShowChoices(bool show)
    {
        m_choicesAnimator.SceneObject.Active = true;
        // Only a real change may pass, and it has to be compared before m_opened is overwritten.
        // Opening twice would otherwise store the already disabled tooltips as the setting to
        // restore, and they would stay off.
        if (show != m_opened)
            RefreshActionOnGods(show);
        if (show)
            ShortcutManager.Register(Shortcut.Cancel, CloseOnCancel);
        else
            ShortcutManager.Unregister(Shortcut.Cancel, CloseOnCancel);
        m_opened = show;
        m_choicesAnimator.Set(OPEN, show);
        m_openButton.SceneObject.Active = !show;
        (show ? OnOpenEmoteSound : OnCloseEmoteSound)?.Invoke();
    }

    public void ClickOnText(FastChatEntry entry, string text, string? sound)
    {
        if (TrySend(entry))
            DisplayTextSequencer(text, isMine: true, sound);
    }

    public void ClickOnEmote(FastChatEntry entry)
    {
        if (TrySend(entry))
            DisplayEmoteSequencer(entry, isMine: true);
    }

    /// <summary>Shows the button that silences the rival, or hides it. There is none for a computer.</summary>
    public void SwitchShowMuteButton()
    {
        if (Fight.OpponentIsIA)
            return;
        // This is a toggle with two callers: a click on the rival's god, and the end of the
        // animation in SwitchMute, which puts the button away after use.
        m_showMute = !m_showMute;
        m_muteOpponentButton.SceneObject.Active = true;
        m_muteAnimator.Set(OPEN, m_showMute);
    }

    public void SwitchMute()
    {
        m_opponentMute = !m_opponentMute;
        m_imageButtonMute.Sprite = m_opponentMute ? m_spriteMute : m_spriteUnmute;
        var button = m_imageButtonMute.Transform;
        Tween.CancelAll(button.SceneObject);
        // A cancelled animation can leave the button at any size between 1 and m_muteConfirmScale,
        // so the next one starts from a known size.
        button.LocalScale = Vector3.One;
        Tween.Scale(button, new(m_muteConfirmScale), m_muteConfirmDuration,
            new TweenOptions { Ease = Ease.InOutQuad, Loops = 2, BackAndForth = true, Done = SwitchShowMuteButton });
    }

    /// <summary>Says a line beside a god, when the ones before it have had their time. One that waits already isn't said twice.</summary>
    public void DisplayTextSequencer(string text, bool isMine, string? sound)
    {
        // The key is the text whichever side says it, so the same words from both players count as
        // one while the first is being handled.
        if (!m_enqueuedBubbleTexts.Contains(text))
            m_bubbleSequencer.Enqueue(Once(text, ShowBubble(isMine ? m_myBubble : m_opponentBubble, text, sound)));
    }

    public void DisplayEmoteSequencer(FastChatEntry entry, bool isMine)
    {
        // The check keeps the index in range, because it is counted from the first emote: EMOTE_1
        // gives 0. Any other entry is dropped.
        if (entry.IsEmote() && !m_enqueuedBubbleTexts.Contains(entry.ToString()))
            m_bubbleSequencer.Enqueue(Once(entry.ToString(), DisplayEmote(entry - FastChatEntry.EMOTE_1, isMine)));
    }

    protected override void WhenCreated()
    {
        m_fastChatConfiguration.LoadData();
        var limit = m_fastChatConfiguration.Data!.MessagesLimit;
        // With a threshold of 3 and a duration of 10 seconds, a fourth message is refused until 10
        // seconds after the first.
        m_floodChecker = new(limit.Treshold, limit.DurationInSec);
        m_bubbleSequencer = SceneObject.Add<Sequencer>();
        m_myBubble.SceneObject.Active = m_opponentBubble.SceneObject.Active = m_choicesAnimator.SceneObject.Active = false;
        m_muteOpponentButton.SceneObject.Active = m_showMute;
        // The player has nobody to talk to when a computer plays, but its lines still arrive
        // through ZepMain.FastChat.
        m_openButton.SceneObject.Active = !Fight.OpponentIsIA;
        m_openButton.Click += SwitchOpen;
        m_muteOpponentButton.Click += SwitchMute;
    }

    protected override void WhenStarted()
    {
        if (OpponentGodView is var god && god != null)
        {
            god.OnClick += SwitchShowMuteButton;
            this.AtEnd(() => god.OnClick -= SwitchShowMuteButton);
        }
        m_frame = new(ZepMain.Connection!);
        m_frame.WhenReceiveEnqueue<FastChatEvent>(OnReceiveMessage);
        // Creates the shared service if nobody has yet. The local variable makes sure that the
        // handlers are later removed from the very instance they were added to.
        var service = ZepMain.FastChat ??= new();
        service.OnDisplayOpponentDialog += OnDisplayOpponentDialog;
        service.OnDisplayOpponentEmote += OnDisplayOpponentEmote;
        this.AtEnd(() =>
        {
            m_frame.Dispose();
            service.OnDisplayOpponentDialog -= OnDisplayOpponentDialog;
            service.OnDisplayOpponentEmote -= OnDisplayOpponentEmote;
        });
        Run(SetUpButtons());
    }

    protected override void EachFrame()
    {
        if (m_opened)
            EventsUtils.ClickAnyWhereExcept(Transform, HideChoices);
    }

    protected override void WhenDestroyed()
    {
        // Leaving with the choices open would keep the board's tooltips off, since they are
        // restored only on closing.
        if (m_opened)
            RefreshActionOnGods(false);
    }

    /// <summary>
    /// Anything but a dialog gives an empty text: OnDisplay takes that as nothing to say, and Write
    /// puts it on the emote buttons.
    /// </summary>
    private static string GetText(Customisation? customisation, Fighter fighter)
        => customisation.Is(out ChatDialogCustomisation? dialog) ? dialog.GetDisplayText(fighter.VictoryCount, fighter.DefeatCount) : "";

    private bool CloseOnCancel(Shortcut shortcut)
    {
        HideChoices();
        return true;
    }

    /// <summary>The voice of who says it.</summary>
    private static string? GetSound(Customisation? customisation, bool isMine)
    {
        if (!customisation.Is(out ChatDialogCustomisation? dialog))
            return null;
        var god = GameSingleton.Instance.GetGodData((isMine ? Fight.Allied : Fight.Opponent).God);
        return god == null ? null : god.GetEmotionSound(dialog.GetEmotion());
    }

    private IEnumerator ShowBubble(FastChatMessageUI bubble, string text, string? sound)
    {
        // Waits only for its own bubble and ends as soon as the text is up, so a line for the
        // other side needn't wait for this one to close. An inactive bubble has not been used yet
        // and counts as free.
        while (bubble.SceneObject.Active && bubble.IsShowing)
            yield return null;
        // He may have been silenced while it waited.
        if (m_opponentMute && bubble == m_opponentBubble)
            yield break;
        bubble.SceneObject.Active = true;
        bubble.Show(text);
        if (sound != null && ZepMain.AudioManager != null)
            ZepMain.AudioManager.PlayAsset(sound, null, oneShot: true);
    }

    private IEnumerator DisplayEmote(int index, bool isMine)
    {
        // Checked when its turn comes, so an emote queued before the rival was silenced is dropped
        // as well.
        if (isMine || !m_opponentMute)
            yield return ZepMain.FrontGameUI == null ? null : ZepMain.FrontGameUI.PlayEmoteAnimation(isMine, index);
    }

    /// <summary>
    /// Holds the key from the first step of this routine until the wrapped one has ended. For a
    /// line that is when the bubble opens, not when it closes.
    /// </summary>
    private IEnumerator Once(string key, IEnumerator what)
    {
        m_enqueuedBubbleTexts.Add(key);
        yield return null;
        yield return Routine.Safe(what);
        m_enqueuedBubbleTexts.Remove(key);
    }

    private IEnumerator SetUpButtons()
    {
        var pictures = AssetBundleManager.LoadAssetBundle(AssetBundleUtility.CustomisationBundle, true);
        // The previews below are read from this bundle at once, so it has to be loaded first.
        // Until then the buttons have no handlers.
        yield return pictures;
        foreach (var entry in m_entries)
        {
            var (kind, button) = (entry.ChatEntry, entry.Button);
            var custom = Fight.Allied.Customisations.GetFastChatCustom(kind);
            // What the player has nothing for can't be said.
            button.SceneObject.Active = custom != null;
            if (custom.Is(out ChatEmoteCustomisation? emote))
                button.SetImage(emote.PreviewSpritePath.LoadImmediate(AssetBundleUtility.CustomisationBundle));
            button.OnMouseEnter += () => Select(button);
            button.OnMouseExit += () => Select(null);
            if (kind.IsDialog())
                button.OnMouseClick += () => ClickOnText(kind, GetText(custom, Fight.Allied), GetSound(custom, isMine: true));
            else
                button.OnMouseClick += () => ClickOnEmote(kind);
        }
        Write();
        // The labels are plain strings and would keep the old language unless they were written
        // again.
        GameSingleton.FollowLanguage(this, Write);
        if (pictures is { Error: null })
            AssetBundleManager.UnloadAssetBundle(AssetBundleUtility.CustomisationBundle, false, true);
    }

    private void Write()
    {
        foreach (var entry in m_entries)
            entry.Button.SetText(GetText(Fight.Allied.Customisations.GetFastChatCustom(entry.ChatEntry), Fight.Allied));
    }

    /// <summary>Only the button under the pointer answers to it; null for all.</summary>
    private void Select(FastChatMessageBtn? button)
    {
        foreach (var entry in m_entries)
            entry.Button.Interactable = button == null || entry.Button == button;
    }

    /// <summary>The choices lie over the board, which explains nothing meanwhile.</summary>
    private void RefreshActionOnGods(bool isOpen)
    {
        var tooltips = ZepMain.MatchTooltipFactory;
        if (tooltips == null)
            return;
        // Store before the next statement overwrites it. If tooltips were off before opening, they
        // are still off after closing.
        if (isOpen)
            m_showTooltips = tooltips.ShowTooltips;
        tooltips.ShowTooltips = !isOpen && m_showTooltips;
    }

    private bool TrySend(FastChatEntry entry)
    {
        // A refused click sends nothing, shows nothing and leaves the choices open.
        if (!m_floodChecker.TryRegister())
        {
            EngineLog.Warning("[FastChatUI] Flood detected.");
            return false;
        }
        ShowChoices(false);
        m_frame?.Send(entry);
        return true;
    }

    private IEnumerator OnReceiveMessage(FastChatEvent message)
    {
        // The number comes from the network and the cast accepts any value, so one that is neither
        // emote nor dialog ends in the error below.
        var entry = (FastChatEntry)message.Entry;
        if (m_opponentMute)
            yield break;
        if (entry.IsEmote())
            DisplayEmoteSequencer(entry, isMine: false);
        else if (entry.IsDialog())
            OnDisplay(Fight.Opponent.Customisations.GetFastChatCustom(entry));
        else
            EngineLog.Error($"[FastChatUI] No text entry for {entry}.");
    }

    private void OnDisplayOpponentDialog(ChatDialogCustomisation dialog)
    {
        if (!m_opponentMute)
            OnDisplay(dialog);
    }

    private void OnDisplayOpponentEmote(FastChatEntry emote)
    {
        if (!m_opponentMute)
            DisplayEmoteSequencer(emote, isMine: false);
    }

    private void OnDisplay(Customisation? line)
    {
        string text = GetText(line, Fight.Opponent);
        // An entry for which the rival has no dialog gives an empty text, and no bubble opens.
        if (text.Length > 0)
            DisplayTextSequencer(text, isMine: false, GetSound(line, isMine: false));
    }

    /// <summary>What a button says.</summary>
    private sealed partial class Entry
    {
        /// <summary>
        /// Pairs set in the scene; the entry decides which customisation fills the button and what
        /// a click sends.
        /// </summary>
        [Authored] public FastChatEntry ChatEntry { get; private set; }
        [Authored] public FastChatMessageBtn Button { get; private set; }
    }
}
