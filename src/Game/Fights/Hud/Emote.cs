namespace Corvane.ZEP.Fights.Hud;

/// <summary>A bubble in which a figure shows a feeling.</summary>
public sealed partial class Emote : Component
{
    private static readonly int s_none = Animator.Hash("Emote_none");

    [Authored] private Animator m_bubbleAnimator;
    [Authored] private Animator m_visualAnimator;
    [Authored] private string m_animName = "";

    public bool IsPlaying { get; private set; }

    /// <summary>Its place among those of its player, who may lack others.</summary>
    public int Slot { get; private set; }

    public void Init(string animName, int slot = 0) => (m_animName, Slot) = (animName, slot);

    public IEnumerator PlayEmoteAnimation()
    {
        IsPlaying = true;
        SceneObject.Active = true;
        m_bubbleAnimator.Play("BubbleEnter");
        m_visualAnimator.Play(m_animName);
        do
            yield return Waitable.EndOfFrame;
        while (this != null && Enabled && m_visualAnimator.State.Name != s_none);
        if (this == null)
            yield break;
        SceneObject.Active = false;
        IsPlaying = false;
    }
}
