using System.Text.RegularExpressions;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using static Corvane.ZEP.Chats.ChatMessage;

namespace Corvane.ZEP.Chats;

/// <summary>
/// All that is said, in one window that can be moved. While the player does something else it is paler, and outside of the main menu what
/// lies under it can be clicked; the line to write in stays within reach.
/// </summary>
public sealed partial class ChatConversationWindow : Component
{
    private const float FOCUS_SECONDS = 0.5f, READING_SECONDS = 8, COPIED_SECONDS = 3;

    /// <summary>With less than that below, the last line can be read.</summary>
    private const float NEAR_END = 20;

    /// <summary>Between two gains it would only flicker.</summary>
    internal const float CALM_SECONDS = 0.8f;

    private static readonly UIMenu[] s_news =
    [
        UIMenu.EndOfFight_VictoryUI, UIMenu.EndOfFight_AllInVictoryUI, UIMenu.EndOfFight_DefeatUI, UIMenu.EndOfFight_DrawUI, UIMenu.RewardUI, UIMenu.EndGameQuests,
        UIMenu.Dungeon_DungeonRewardUI, UIMenu.Draft_ResultUI, UIMenu.CompensationSummaryUI,
    ];

    [Authored] private RectTransform m_window;
    [Authored] private CanvasGroup m_canvasGroup;

    /// <summary>Of the whole window, with the line to write in.</summary>
    [Authored] private CanvasGroup m_wholeGroup;

    [Authored] private CanvasGroup m_viewportCanvasGroup;
    [Authored] private ScrollView m_scrollRect;
    [Authored] private RowList m_rows;
    [Authored] private CorvaneInputFieldExtended m_messageInput;
    [Authored] private Button m_sendButton;
    [Authored] private Button m_closeButton;
    [Authored] private ChatConvWindowPositionManager m_positionManager;
    [Authored] private ChatUserSelector m_chatUserSelector;
    [Authored] private float m_alphaWhenNotFocus = 0.7f;

    /// <summary>Seconds without focus before the texts dim, and in which they do.</summary>
    [Authored] private float m_textToHideDelay = 12, m_textToHideFadeDelay = 2;

    [Authored] private float m_textToHideAlpha = 0.4f;

    private readonly List<ChatMessage> m_messages = [];
    private readonly ChatUserColorManager m_colours = new();
    private readonly HashSet<ChatMessageItemUI> m_known = [];
    private int m_fade, m_dimming;
    private float m_untouched, m_calm = CALM_SECONDS;
    private bool m_hasRoom, m_isLeftBehind, m_isLastBelow;

    /// <summary>What is said can be read now.</summary>
    public event Action? OnSeen;

    public bool IsOpen => SceneObject.Active;

    /// <summary>It is open, and nothing keeps it aside.</summary>
    private bool IsSeen { get; set; }

    /// <summary>So is what was said last, and the player hasn't scrolled away from it.</summary>
    public bool IsLastSeen => IsSeen && !m_isLastBelow;

    public bool IsFocus { get; private set; }

    /// <summary>How a fight ended, what the player has won, and what he is asked to do next isn't covered by old talk, nor by notes.</summary>
    internal static bool HasNews => TutoTooltipUI.IsInTheWay || Array.Exists(s_news, static menu => UICreator.Instance.GetUI<AnimatedMenu>(menu) != null);

    /// <summary>Both players are shown before their fight.</summary>
    internal static bool IsVersusShown => MainStateBehaviour.IsFightShown
        && UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.WaitOpponentVersusUI) is var versus && versus != null && versus.SceneObject.ActiveInScene;

    /// <summary>The cards of the opening hand lie where the talk would; while the board rises before them it would only flicker.</summary>
    private static bool IsChoosingHand => UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.MulliganUI) != null
        || (MainStateMachine.Instance != null && MainStateMachine.Instance.CurrentState is var state && state != null && state.IsPreparing);

    private bool IsAtEnd => m_scrollRect.Below < NEAR_END;

    private bool IsAside => m_calm < CALM_SECONDS;

    /// <summary>Without it nothing can be written.</summary>
    public bool Interactable
    {
        set
        {
            m_messageInput.Interactable = value;
            ChatPainter.Enable(m_sendButton, value);
        }
    }

    public void Initialize(IEnumerable<ChatMessage> messages)
    {
        m_messages.Clear();
        m_messages.AddRange(messages);
        foreach (var message in m_messages)
            message.Color = m_colours.GetColorForMessage(message);
        m_rows.Count = m_messages.Count;
        m_rows.Refresh();
    }

    public void OnOpen()
    {
        if (IsOpen)
            return;
        SceneObject.Active = true;
        m_chatUserSelector.SelectTargetIfNeeded();
        m_isLeftBehind = false;
        m_canvasGroup.Alpha = m_alphaWhenNotFocus;
        TakeClicks();
        DisplayTexts(true);
        StepAside();
        ShortcutManager.Register(Shortcut.Submit, Submit);
        ShortcutManager.Register(Shortcut.Cancel, Cancel);
    }

    public void OnClose()
    {
        if (!IsOpen)
            return;
        UnFocusWindow();
        ShortcutManager.Unregister(Shortcut.Submit, Submit);
        ShortcutManager.Unregister(Shortcut.Cancel, Cancel);
        SceneObject.Active = IsSeen = false;
    }

    /// <summary>Opens the conversation with a friend. If it is open already, it closes, unless it is to stay.</summary>
    public void ChangeTargetUser(NicknameWithTag name, bool keepOpen)
    {
        if (IsOpen && !IsAside && !keepOpen && m_chatUserSelector.GetCurrentTargetName() is { } current && Chat.UserNameEquals(current, name))
        {
            OnClose();
            return;
        }
        OnOpen();
        m_chatUserSelector.ChangeTarget(name);
        FocusWindow();
    }

    public void AddMessage(ChatMessage message)
    {
        message.Color = m_colours.GetColorForMessage(message);
        // Who reads old lines stays there. Who does something else sees the new ones.
        if (message.Type != Direction.Send && IsFocus && !IsAtEnd)
            m_isLastBelow = true;
        else
            m_scrollRect.Vertical = 0;
        m_messages.Add(message);
        m_rows.Count = m_messages.Count;
        if (message.Type == Direction.Receive)
            m_chatUserSelector.Speaker = message.Friend!.NameUID;
        m_chatUserSelector.SelectTargetIfNeeded();
        m_isLeftBehind = false;
        DisplayTexts(true);
    }

    /// <summary>
    /// The player is on another screen, where it would lie over other things. It closes as soon as its last line has been read, unless he
    /// writes.
    /// </summary>
    public void LeaveBehind(bool hasRoom)
    {
        (m_hasRoom, m_isLeftBehind) = (hasRoom, true);
        TakeClicks();
    }

    /// <summary>Something has become of a message.</summary>
    public void Refresh(ChatMessage message)
    {
        if (m_rows.Shown.TryGetValue(m_messages.LastIndexOf(message), out var row))
            row.Get<ChatMessageItemUI>()!.Set(message);
    }

    /// <summary>In a fight it is low and stands above the board, until the player writes or puts it elsewhere.</summary>
    public void MakeRoom(bool isFight)
    {
        m_positionManager.MakeRoom(isFight);
        m_scrollRect.Vertical = 0;
    }

    /// <summary>How much of the upper edge it takes there.</summary>
    public float DepthInFight => IsOpen ? m_positionManager.Depth : 0;

    public void ReleaseColour(NicknameWithTag name) => m_colours.ReleaseColorForUser(name);

    public void Clear()
    {
        m_messages.Clear();
        m_rows.Count = 0;
        m_rows.Refresh();
    }

    public void FocusWindow()
    {
        DisplayTexts(true);
        m_isLeftBehind = false;
        if (IsFocus)
            return;
        IsFocus = true;
        Tween.Cancel(m_fade);
        m_fade = Tween.Fade(m_canvasGroup, 1, FOCUS_SECONDS);
        TakeClicks();
        Unfold(true);
        SetNavigation(false);
    }

    public void UnFocusWindow()
    {
        m_chatUserSelector.CloseChatUserSelector();
        if (!IsFocus)
            return;
        IsFocus = false;
        if (m_isLastBelow)
            m_scrollRect.Vertical = 0;
        Tween.Cancel(m_fade);
        m_fade = Tween.Fade(m_canvasGroup, m_alphaWhenNotFocus, FOCUS_SECONDS);
        TakeClicks();
        Unfold(false);
        m_messageInput.Stop();
        if (Focus.Selected == m_messageInput.SceneObject)
            Focus.Selected = null;
        SetNavigation(true);
    }

    protected override void WhenCreated()
    {
        m_rows.Fill = Fill;
        m_closeButton.Click += OnClose;
        m_sendButton.Click += m_chatUserSelector.SendTextMessage;
        m_chatUserSelector.OnSubmit = SendTextMessage;
        m_chatUserSelector.OnCancel = () => Cancel(Shortcut.Cancel);
        m_messageInput.Limit = Chat.LONGEST_TEXT;
        m_canvasGroup.SceneObject.GetOrAdd<PointerTrigger>().Add(PointerKind.Down, _ => FocusWindow());
        // Who turns the wheel reads, and new words don't take him away from the old ones.
        m_scrollRect.SceneObject.GetOrAdd<PointerTrigger>().Add(PointerKind.Scroll, _ => FocusWindow());
    }

    protected override void EachFrame()
    {
        if (!IsFocus && (m_messageInput.Editing || m_chatUserSelector.IsOpen))
            FocusWindow();
        if (IsFocus && EventsUtils.ClickAnyWhereExcept(m_window, onRelease: false))
            UnFocusWindow();
        StepAside();
        if (m_isLastBelow && IsSeen && IsAtEnd && m_messages.Count > 0)
        {
            m_isLastBelow = false;
            OnSeen?.Invoke();
        }
        if (m_isLeftBehind && !IsFocus && m_untouched is (< 0 or > READING_SECONDS))
        {
            OnClose();
            return;
        }
        // Nobody has read what he couldn't see.
        if (IsFocus || IsAside || m_untouched < 0)
            return;
        m_untouched += Clock.Delta;
        if (m_untouched <= m_textToHideDelay)
            return;
        m_untouched = -1;
        m_dimming = Tween.Fade(m_viewportCanvasGroup, m_textToHideAlpha, m_textToHideFadeDelay);
    }

    protected override void WhenDestroyed()
    {
        if (!IsOpen)
            return;
        ShortcutManager.Unregister(Shortcut.Submit, Submit);
        ShortcutManager.Unregister(Shortcut.Cancel, Cancel);
    }

    // Clients that read tags in what others write must not meet any.
    [GeneratedRegex("</?(color|size|i|b)[^>]*>")]
    private static partial Regex Tags();

    private static void SetNavigation(bool active)
    {
        if (GameSingleton.HasInstance && GameSingleton.Instance.Get<StandaloneNavigation>().Is(out StandaloneNavigation? navigation))
            navigation.Active = active;
    }

    private bool SendTextMessage(ChatUser friend, string text)
    {
        text = Tags().Replace(text, "").Replace("\n", "").Replace("\r", "");
        return !string.IsNullOrWhiteSpace(text) && friend.ChatStatus != ChatStatus.Offline
            && ZepMain.Chat is var chat && chat != null && chat.TellUser(new(null, friend, text, Direction.Send), friend);
    }

    private void Fill(RectTransform row, int index)
    {
        var item = row.Get<ChatMessageItemUI>()!;
        item.Set(m_messages[index]);
        if (m_known.Add(item))
        {
            item.OnClick += message =>
            {
                CopyDeckCode(message.Text);
                ChangeTargetUser(message.Friend!.NameUID, keepOpen: true);
            };
        }
    }

    /// <summary>Friends send each other the codes of their decks, alone or among other words.</summary>
    private static void CopyDeckCode(string text)
    {
        foreach (string word in text.Split(' '))
        {
            try
            {
                Deck.DecodeDeck(ZepMain.DeckConfiguration!.Cards!, word);
            }
            catch (FormatException)
            {
                continue;
            }
            Clipboard.Text = word;
            PopupInfoUI.DisplayInGameError(GameSingleton.GetText("UI_CHAT_CODE_COPIED"), COPIED_SECONDS);
            return;
        }
    }

    private void StepAside()
    {
        m_calm = IsFocus ? CALM_SECONDS : HasNews || IsVersusShown || IsChoosingHand ? 0 : m_calm + Clock.Delta;
        m_wholeGroup.Alpha = IsAside ? 0 : 1;
        m_wholeGroup.BlocksPointer = !IsAside;
        if (IsSeen == !IsAside)
            return;
        IsSeen = !IsAside;
        if (IsSeen)
            OnSeen?.Invoke();
    }

    /// <summary>However many lines there is room for, the last one is among them.</summary>
    private void Unfold(bool isUnfolded)
    {
        if (m_positionManager.Unfold(isUnfolded))
            m_scrollRect.Vertical = 0;
    }

    /// <summary>In the main menu it has its own place, and nobody means a button that he can't see. Elsewhere it comes over what the player is doing.</summary>
    private void TakeClicks() => m_canvasGroup.BlocksPointer = m_canvasGroup.Interactable = IsFocus || m_hasRoom;

    private void DisplayTexts(bool shown)
    {
        Tween.Cancel(m_dimming);
        m_viewportCanvasGroup.Alpha = shown ? 1 : m_textToHideAlpha;
        m_untouched = 0;
    }

    /// <summary>The player writes on.</summary>
    public bool Submit(Shortcut shortcut)
    {
        if (IsAside)
            return false;
        if (!m_messageInput.Editing)
        {
            m_chatUserSelector.BeginEdit();
            FocusWindow();
        }
        return true;
    }

    /// <summary>The list first, then the writing, then the window.</summary>
    private bool Cancel(Shortcut shortcut)
    {
        if (IsAside)
            return false;
        if (m_chatUserSelector.IsOpen)
            m_chatUserSelector.CloseChatUserSelector();
        else if (IsFocus)
            UnFocusWindow();
        else
            OnClose();
        return true;
    }
}
