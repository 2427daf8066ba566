namespace Corvane.ZEP.Drafts;

/// <summary>Waits for animators. What can't be seen any more has come to its end.</summary>
internal static class Animations
{
    /// <summary>Plays a state once.</summary>
    public static IEnumerator PlayOnce(this Animator animator, string state)
    {
        animator.Enabled = true;
        animator.Play(state);
        do
            yield return Waitable.EndOfFrame;
        while (animator != null && animator.Working && animator.State.Time < 1);
    }

    /// <summary>Waits until a state is the current one.</summary>
    /// <param name="animator">Of whom.</param>
    /// <param name="state">Its name.</param>
    /// <param name="isOver">Not before it has played once.</param>
    public static IEnumerator Await(this Animator animator, string state, bool isOver = false)
    {
        int name = Animator.Hash(state);
        do
            yield return Waitable.EndOfFrame;
        while (animator != null && animator.Working && !(animator.State.Name == name && (!isOver || animator.State.Time >= 1)));
    }
}
