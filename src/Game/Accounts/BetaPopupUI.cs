using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Accounts;

/// <summary>Tells that this is a trial version, and where the real one is.</summary>
public sealed partial class BetaPopupUI : AnimatedMenu
{
    [Authored] private Button m_betaButton;
    [Authored] private Button m_prodButton;

    public event Action? OnBetaClick;
    public event Action? OnProdClick;

    protected override void WhenStarted()
    {
        m_betaButton.Click += () => OnBetaClick?.Invoke();
        m_prodButton.Click += () => OnProdClick?.Invoke();
    }
}
