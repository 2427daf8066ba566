namespace Corvane.ZEP.Rewarding;

/// <summary>Tells a panel that it stands there.</summary>
public sealed partial class RewardPanelOpen : AnimatorBehaviour
{
    public override void Enter(Animator a, StateInfo s)
    {
        if (a.Get<AbstractRewardUI>().Is(out AbstractRewardUI? panel))
            panel.OnOpenAnimationEnd();
    }
}

/// <summary>Tells a panel that nobody sees it any more.</summary>
public sealed partial class RewardPanelClosed : AnimatorBehaviour
{
    public override void Enter(Animator a, StateInfo s)
    {
        if (a.Get<AbstractRewardUI>().Is(out AbstractRewardUI? panel))
            panel.OnCloseAnimationEnd();
    }
}
