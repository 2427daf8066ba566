using Corvane.ZEP.Fights.Histories;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>What happened lately in the fight, the newest first: who did something, and to whom. It shows the time of its opening.</summary>
public sealed partial class HistoryUI : AnimatedMenu
{
    [Authored] private Button m_background;
    [Authored] private Text m_emptyText;
    [Authored] private HistoryPreview m_historyLayout;

    /// <summary>Whose colours are whose.</summary>
    [Authored] private Text m_ownName;
    [Authored] private Text m_rivalName;

    /// <param name="history">What is shown.</param>
    /// <param name="playedCard">The row begins where this card was played; at its far end when that is too long ago.</param>
    public void SetInfo(History history, int? playedCard = null)
    {
        var entries = history.Events.Reverse().ToList();
        foreach (var entry in entries)
            m_historyLayout.AddEvent(entry);
        if (playedCard != null)
            m_historyLayout.TurnTo(entries.FindIndex(e => e is HistoryEventCardPlayed && e.Author.Id == playedCard));
        m_emptyText.SceneObject.Active = history.Events.Count == 0;
        if (ZepMain.FightInfo is not { } fight)
            return;
        (m_ownName.Value, m_rivalName.Value) = (fight.Nickname, fight.OpponentNickname);
    }

    protected override void WhenStarted()
    {
        base.WhenStarted();
        m_background.Click += Close;
    }
}
