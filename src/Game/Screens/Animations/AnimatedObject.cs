namespace Corvane.ZEP.Screens.Animations;

/// <summary>A thing of the board that plays animations by name, whether a clip or an animator moves it.</summary>
public interface AnimatedObject : IComponent
{
    /// <summary>The wait that runs for this object.</summary>
    AnimatedObjectState? CurrentAnimatedObjectState { get; set; }

    SceneObject GameObject { get; }

    bool IsCurrentAnimationNamed(string name);

    bool CurrentAnimationReachedLabel(string name, string label);

    bool CurrentAnimationIsComplete(string name);

    bool StartIdle();

    bool StartAnim(string animationName, bool loop);

    bool StopAnim();
}

/// <summary>A wait for an animation. It ends when its routine does, when it is stopped, or with the animated object.</summary>
public sealed class AnimatedObjectState(AnimatedObject animatedObject) : Waitable
{
    private readonly SceneObject m_holder = animatedObject.GameObject;
    private Routine m_coroutine;

    public override bool KeepWaiting => m_coroutine.Running;

    /// <summary>Runs on the game's own object, so that it goes on while the animated one is inactive.</summary>
    public void Start(IEnumerator routine)
    {
        if (m_holder != null)
            m_coroutine = GameSingleton.Instance.Run(Steps(routine));
    }

    public void Stop() => m_coroutine.Stop();

    private IEnumerator Steps(IEnumerator routine)
    {
        try
        {
            while (m_holder != null && routine.MoveNext())
                yield return routine.Current;
        }
        finally
        {
            (routine as IDisposable)?.Dispose();
        }
    }
}

/// <summary>Plays animations and waits for them. Each new one ends the wait for the last, whose callback is then never called.</summary>
public static class AnimatedObjectUtility
{
    public static bool StartAnimAndLoop(AnimatedObject obj, string animationName)
    {
        obj.CurrentAnimatedObjectState?.Stop();
        return obj.StartAnim(animationName, loop: true);
    }

    public static AnimatedObjectState PlayAnimAndGotoIdle(AnimatedObject obj, string animationName)
    {
        obj.CurrentAnimatedObjectState?.Stop();
        obj.StartAnim(animationName, loop: false);
        return StartState(obj, WaitForCompletion(obj, animationName, obj.StartIdle));
    }

    /// <summary>The wait ends at the label; the callback comes at the end of the animation.</summary>
    public static AnimatedObjectState PlayAnimAndWaitForLabel(AnimatedObject obj, string animationName, string label, Func<bool>? onAnimTerminated)
        => PlayAndWait(obj, animationName, () => WaitForLabel(obj, animationName, label, onAnimTerminated));

    public static AnimatedObjectState PlayAnimAndWaitForCompletion(AnimatedObject obj, string animationName, Func<bool>? onAnimTerminated)
        => PlayAndWait(obj, animationName, () => WaitForCompletion(obj, animationName, onAnimTerminated));

    public static IEnumerator WaitForLabel(AnimatedObject obj, string animationName, string label, Func<bool>? callback)
    {
        yield return null;
        while (!obj.IsCurrentAnimationNamed(animationName))
            yield return null;
        while (!obj.CurrentAnimationReachedLabel(animationName, label))
            yield return null;
        if (callback != null)
            StartState(obj, WaitForCompletion(obj, animationName, callback));
    }

    public static IEnumerator WaitForCompletion(AnimatedObject obj, string animationName, Func<bool>? callback)
    {
        yield return null;
        while (!obj.IsCurrentAnimationNamed(animationName))
            yield return null;
        while (!obj.CurrentAnimationIsComplete(animationName))
            yield return null;
        if (callback != null)
            callback();
        else
            obj.StopAnim();
    }

    /// <summary>What can't be played isn't waited for.</summary>
    private static AnimatedObjectState PlayAndWait(AnimatedObject obj, string animationName, Func<IEnumerator> wait)
    {
        obj.CurrentAnimatedObjectState?.Stop();
        return obj.StartAnim(animationName, loop: false) ? StartState(obj, wait()) : new(obj);
    }

    private static AnimatedObjectState StartState(AnimatedObject obj, IEnumerator wait)
    {
        var state = new AnimatedObjectState(obj);
        state.Start(wait);
        obj.CurrentAnimatedObjectState = state;
        return state;
    }
}
