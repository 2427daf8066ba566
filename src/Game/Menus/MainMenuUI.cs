using Corvane.ZEP.Screens;
using Engine;

namespace Corvane.ZEP.Menus;

/// <summary>Where every way begins. It says what was pressed and leaves all else to the state.</summary>
public sealed partial class MainMenuUI : AnimatedMenu
{
    [Authored] private Button m_playButton;

    public event Action? OnPlayClick;
    public event Action? OnOfferingsClick;

    public void SwitchOpenLadder()
    {
    }

    public void OnOfferingsButtonClicked() => OnOfferingsClick?.Invoke();

    protected override void WhenStarted() => m_playButton.Click += () => OnPlayClick?.Invoke();
}
