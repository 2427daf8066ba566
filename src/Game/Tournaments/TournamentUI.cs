using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Tournaments;

/// <summary>What all steps of a tournament have in common: the way back.</summary>
public sealed partial class TournamentUI : AnimatedMenu
{
    [Authored] private Button m_returnButton;

    /// <summary>Over the choice of decks, which says nothing itself.</summary>
    [Authored] private SceneObject m_decksTitle;

    [Authored] private TournamentStrip m_decks;

    public event Action? OnReturn;

    public void Return() => OnReturn?.Invoke();

    /// <summary>Null when no deck is chosen.</summary>
    public void ShowDecks(TournamentId? tournament)
    {
        if (m_decks == null)
            return;
        m_decksTitle.Active = m_decks.SceneObject.Active = tournament != null;
        if (tournament is { } id)
            m_decks.Show(id);
    }

    public override void Open()
    {
        base.Open();
        ShortcutManager.Register(Shortcut.Cancel, OnCancel);
    }

    public override void Close()
    {
        base.Close();
        ShortcutManager.Unregister(Shortcut.Cancel, OnCancel);
    }

    protected override void WhenStarted() => m_returnButton.Click += Return;

    private bool OnCancel(Shortcut shortcut)
    {
        Return();
        return true;
    }
}
