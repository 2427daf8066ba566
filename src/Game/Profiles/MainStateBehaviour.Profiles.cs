using com.corvane.zep.data;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP.Screens;

public abstract partial class MainStateBehaviour
{
    /// <summary>A fight takes all the room but its edges.</summary>
    public static bool IsFightShown => MainStateMachine.Instance != null && MainStateMachine.Instance.CurrentState is var state && state != null
        && (state.ChatOccupation == ChatOccupation.InGame || state.ChatOccupation == ChatOccupation.InSpectator);

    /// <summary>False for what is to be seen without a word from friends.</summary>
    public virtual bool ShowsChat => true;

    /// <summary>Where talk has a place of its own, and neither that nor a reward out of the blue disturbs the player in what he is busy with.</summary>
    public virtual bool HasRoomForNews => false;

    /// <summary>A fight's board is on its way.</summary>
    public virtual bool IsPreparing => false;

    /// <summary>What friends see the player doing meanwhile.</summary>
    public virtual ChatOccupation ChatOccupation
        => ZepMain.PlayerProfile?.TutoStep > TutorialStep.Tuto3 ? ChatOccupation.Idle : ChatOccupation.InTutorial;
}
