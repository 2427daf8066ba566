using Corvane.ZEP.Games.Common;

namespace Corvane.ZEP.Matchmaking;

/// <summary>Whether the fight is to count: two tabs on the play button.</summary>
public sealed partial class GameTypeSelection : Component
{
    [Authored] private Button m_leftButton, m_rightButton;

    /// <summary>Seen on the chosen tab.</summary>
    [Authored] private SceneObject m_leftChosen, m_rightChosen;

    public event Action<GameType>? OnGameTypeSelected;

    public GameType GameType { get; private set; } = GameType.VersusIa;

    public Button TrainingButton => m_leftButton;

    /// <summary>Fights of other kinds, which win a god, leave no choice.</summary>
    public void SetGameType(GameType type)
    {
        m_leftButton.SceneObject.Active = m_rightButton.SceneObject.Active = type is GameType.RandomRanked or GameType.RandomUnranked or GameType.VersusIa;
        m_leftChosen.Active = type == GameType.VersusIa;
        m_rightChosen.Active = !m_leftChosen.Active;
        GameType = type;
        OnGameTypeSelected?.Invoke(type);
    }

    public void SetVisible(bool visible) => SceneObject.Active = visible;

    protected override void WhenStarted()
    {
        m_leftButton.Click += () => SetGameType(GameType.VersusIa);
        m_rightButton.Click += () => SetGameType(GameType.RandomRanked);
    }
}
