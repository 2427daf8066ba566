using Corvane.ZEP.Fights.Histories;
using Corvane.ZEP.Screens;
using Engine;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>What happened lately in the fight.</summary>
public sealed partial class HistoryUI : AnimatedMenu
{
    [Authored] private Button m_background;
    [Authored] private Text m_emptyText;

    public event Action? OnBackgroundClick;

    public void SetInfo(History history) => m_emptyText.SceneObject.Active = history.Events.Count == 0;

    protected override void WhenStarted()
    {
        base.WhenStarted();
        m_background.Click += () => OnBackgroundClick?.Invoke();
    }
}
