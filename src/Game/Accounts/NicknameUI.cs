/*
 * Takes a nickname and reports it through events, while the owner asks the server and answers with
 * Refuse, AskAgain or the setters. A refusal shows a reason and puts free names on the suggestion
 * buttons, and typing hides the reason again. The send button starts locked, and its state also
 * decides what the submit key does.
 */
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Accounts;

/// <summary>Asks a new player for a name.</summary>
public sealed partial class NicknameUI : AnimatedMenu
{
    /// <summary>
    /// Limits only the names that Explain joins into one text; in Refuse the number of suggestion
    /// buttons is the limit.
    /// </summary>
    private const int MOST_SUGGESTIONS = 10;

    [Authored] private TextField m_nicknameInput;
    [Authored] private Button m_sendButton;
    [Authored] private Button m_otherAccountButton;
    [Authored] private Text m_text;
    [Authored] private SceneObject m_textContainer;

    /// <summary>Names that are still free. A press writes one into the line.</summary>
    [Authored] private List<Button> m_suggestions = [];

    public event Action? OnNicknameSelected;
    public event Action? OnNicknameChanged;

    /// <summary>The player came here by mistake.</summary>
    public event Action? OnOtherAccount;

    public string Nickname
    {
        get => m_nicknameInput.Value;
        set => m_nicknameInput.Value = value;
    }

    /// <summary>What the server says; empty for nothing.</summary>
    public string Text
    {
        get => m_text.Value;
        set
        {
            m_text.Value = value;
            m_textContainer.Active = value.Length > 0;
            // Each new text takes the old suggestions away, so Refuse must set Text before it
            // calls Suggest.
            Suggest([]);
        }
    }

    public void SetButtonInteractable(bool value) => m_sendButton.Interactable = value;

    public void SetInputInteractable(bool value) => m_nicknameInput.Interactable = value;

    /// <summary>Tells the server's reason, and offers what is still free.</summary>
    public void Refuse(IReadOnlyList<string> suggests, string? text)
    {
        text = Reason(text);
        Text = suggests.Count == 0 ? text : $"{text}\n{GameSingleton.GetText(i18nBootKey.NICKNAME_SUGGEST).TrimEnd()}";
        Suggest(suggests);
    }

    /// <summary>After a refusal: what is typed next replaces the name.</summary>
    public void AskAgain()
    {
        // The line is unlocked before it gets the focus and the typing begins. Caret and anchor
        // then enclose the whole name: for "Anna" they are 4 and 0.
        SetInputInteractable(true);
        Focus.Selected = m_nicknameInput.SceneObject;
        m_nicknameInput.Edit();
        (m_nicknameInput.Caret, m_nicknameInput.Anchor) = (Nickname.Length, 0);
    }

    public override void Open()
    {
        base.Open();
        ShortcutManager.Register(Shortcut.Submit, OnSubmit);
    }

    public override void Close()
    {
        // A second call must not unregister the shortcut again.
        if (!IsOpen)
            return;
        ShortcutManager.Unregister(Shortcut.Submit, OnSubmit);
        base.Close();
    }

    public override void OnOpenAnimationComplete()
    {
        base.OnOpenAnimationComplete();
        Focus.Selected = m_nicknameInput.SceneObject;
    }

    /// <summary>The server's reason, and what is still free.</summary>
    internal static string Explain(IReadOnlyList<string> suggests, string? text)
        => suggests.Count == 0
            ? Reason(text)
            : $"{Reason(text)}\n{GameSingleton.GetText(i18nBootKey.NICKNAME_SUGGEST)}{string.Join(", ", suggests.Take(MOST_SUGGESTIONS))}";

    /// <summary>
    /// A missing or empty reason is replaced by a general refusal in the player's language.
    /// </summary>
    private static string Reason(string? text) => string.IsNullOrEmpty(text) ? GameSingleton.GetText(i18nBootKey.NICKNAME_REFUSED) : text;

    protected override void WhenStarted()
    {
        // Each button reads its own label when pressed, so it gives the name that Suggest wrote
        // there last.
        foreach (var suggestion in m_suggestions)
            suggestion.Click += () => Nickname = NameOn(suggestion).Value;
        (Text, Nickname) = ("", "");
        m_nicknameInput.Changed += _ =>
        {
            // Only the container is hidden; the text keeps its value, and Suggest isn't called
            // here.
            m_textContainer.Active = false; // it was about another name
            OnNicknameChanged?.Invoke();
        };
        m_sendButton.Click += () => OnNicknameSelected?.Invoke();
        m_otherAccountButton.Click += () => OnOtherAccount?.Invoke();
        // Stays locked until the owner calls SetButtonInteractable(true), for which
        // OnNicknameChanged gives the occasion.
        SetButtonInteractable(false);
    }

    /// <summary>
    /// Every suggestion button needs a Text below it, or its use here fails on null.
    /// </summary>
    private static Text NameOn(Button suggestion) => suggestion.SceneObject.Below<Text>()!;

    private void Suggest(IReadOnlyList<string> names)
    {
        // With three buttons and two names the third button is hidden; with five names the last
        // two are dropped.
        for (int i = 0; i < m_suggestions.Count; i++)
        {
            m_suggestions[i].SceneObject.Active = i < names.Count;
            if (i < names.Count)
                NameOn(m_suggestions[i]).Value = names[i];
        }
    }

    private bool OnSubmit(Shortcut shortcut)
    {
        // With the send button locked, the key opens the line for typing again instead of sending.
        if (m_sendButton.IsInteractable)
            OnNicknameSelected?.Invoke();
        else
            m_nicknameInput.Edit(); // the key has ended the typing
        return true;
    }
}
