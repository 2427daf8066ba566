/*
 * Shows what a player stakes, wins and loses, and hands his answer to the actions that callers add
 * to the two buttons. From the first Open until Close it holds the focus and the submit and cancel
 * shortcuts, and both of these keys press the no button. Close gives the keys back, and the focus
 * if something had it before.
 */
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Drafts;

/// <summary>Asks whether the player really puts all his tokens at stake. Keys only give the safe answer.</summary>
public sealed partial class DraftAllInPopup : AnimatedMenu
{
    [Authored] private Text m_tokenNumber, m_victoryText, m_defeatText;
    [Authored] private Button m_buttonYes, m_buttonNo;

    private SceneObject? m_previousSelected;
    private bool m_listens;

    [Authored] public event Action? OnOpenSound;

    /// <summary>A win doubles the tokens, a defeat halves them.</summary>
    public void SetInfo(uint tokens)
    {
        m_tokenNumber.Value = tokens.ToString(CultureInfo.InvariantCulture);
        m_victoryText.Value = GameSingleton.GetText(i18nTextKey.DRAFT_PROGRESSION_ALL_IN_POPUP_VICTORY, 2 * tokens);
        // Whole-number division rounds down: 5 tokens announce 10 for a victory and 2 for a
        // defeat.
        m_defeatText.Value = GameSingleton.GetText(i18nTextKey.DRAFT_PROGRESSION_ALL_IN_POPUP_DEFEAT, tokens / 2);
    }

    public DraftAllInPopup SetOnYesAction(Action action)
    {
        m_buttonYes.Click += action;
        return this;
    }

    public DraftAllInPopup SetOnNoAction(Action action)
    {
        m_buttonNo.Click += action;
        return this;
    }

    public override void Open()
    {
        // A second Open before Close must not register the keys twice, nor remember the no button
        // as the earlier selection.
        if (!m_listens)
        {
            m_listens = true;
            m_previousSelected = Focus.Selected;
            Focus.Selected = m_buttonNo.SceneObject;
            ShortcutManager.Register(Shortcut.Submit, Answer);
            ShortcutManager.Register(Shortcut.Cancel, Answer);
            OnOpenSound?.Invoke();
        }
        base.Open();
    }

    public override void Close()
    {
        if (m_listens)
        {
            m_listens = false;
            ShortcutManager.Unregister(Shortcut.Submit, Answer);
            ShortcutManager.Unregister(Shortcut.Cancel, Answer);
            // Without an earlier selection the focus stays where it is.
            if (m_previousSelected != null)
                Focus.Selected = m_previousSelected;
        }
        base.Close();
    }

    private bool Answer(Shortcut shortcut)
    {
        m_buttonNo.Press();
        return true;
    }
}
