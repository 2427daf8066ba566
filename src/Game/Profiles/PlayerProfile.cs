using com.corvane.zep.data;

namespace Corvane.ZEP.Profiles;

/// <summary>The signed-in player.</summary>
public partial class PlayerProfile
{
    private TutorialStep m_tutorialStep;

    public event Action<TutorialStep>? OnTutorialStepUpdate;

    /// <summary>The account's number, which may be negative.</summary>
    public long Hash { get; set; }

    public TutorialStep TutorialStep
    {
        get => m_tutorialStep;
        set
        {
            if (m_tutorialStep == value)
                return;
            m_tutorialStep = value;
            OnTutorialStepUpdate?.Invoke(value);
        }
    }
}
