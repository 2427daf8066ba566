/*
 * Gives vector clips and animators the same few operations: start, stop, and ask whether an
 * animation is done. The results steer the waits in AnimatedObjectUtility: a start that returns
 * false isn't waited for by its play-and-wait methods, and a check that returns true lets the wait
 * go on. A clip may still be loading, so its methods look at IsReady first; an animator is driven
 * by its triggers and read through its current state.
 */
namespace Corvane.ZEP.Screens.Animations;

/// <summary>The operations of an animated object over a vector clip. One that isn't ready never holds up a wait.</summary>
public static class MovieClipAnimatedObject
{
    public static bool StartAnim(VectorClip clip, string symbolName, bool loop)
    {
        if (clip.Placeholder)
            return false;
        // StopAnim switches this off, so a start has to switch it on again.
        clip.AutoPlay = true;
        // A clip that already has this symbol and wrap counts as started, and the symbol isn't set
        // anew.
        if (IsReady(clip))
            return (clip.GetSymbolName() == symbolName && clip.Wrap == (loop ? Wrap.Loop : Wrap.Once)) || clip.SetSymbolName(symbolName, loop);
        if (!clip.Get<VectorClipAssetBundleResourceLoader>().Is(out VectorClipAssetBundleResourceLoader? loader))
        {
            EngineLog.Warning($"MovieClipAnimatedObject: {clip.Name} does not have a VectorClipAssetBundleResourceLoader and isn't initialized propertly.");
            return false;
        }
        if (loader.DefaultTimelineName == symbolName)
            return false;
        // The clip isn't ready, so the name is left with its loader as the default timeline. True
        // means that the request was taken, not that anything plays yet.
        loader.DefaultTimelineName = symbolName;
        return true;
    }

    public static bool StopAnim(VectorClip clip)
    {
        clip.AutoPlay = false;
        if (!IsReady(clip))
            return false;
        clip.Pause();
        return true;
    }

    public static bool AnimationReachedLabel(VectorClip clip, string label)
    {
        if (IsReady(clip))
            return clip.ReachedLabel(label);
        if (!clip.Placeholder)
            EngineLog.Error($"[MovieClipAnimatedObject] Problem with movieClip {VectorClipExtension.NameOfAsset(clip)}");
        // True although no label was reached; false would keep WaitForLabel looping for as long as
        // the clip isn't ready.
        return true;
    }

    public static bool AnimationIsComplete(VectorClip clip)
    {
        if (IsReady(clip))
            return clip.ReachedLastFrame();
        string problem = clip.Placeholder ? "Waiting for animation to complete while movie clip is not ready: " : "Problem with movieClip ";
        EngineLog.Error($"[MovieClipAnimatedObject] {problem}{VectorClipExtension.NameOfAsset(clip)}");
        return true;
    }

    private static bool IsReady(VectorClip clip) => clip.Initialised && clip.Loaded;
}

/// <summary>The same over an animator, where a trigger starts an animation and its state bears the animation's name.</summary>
public static class AnimatorAnimatedObject
{
    /// <summary>Whether it loops is the state's own affair.</summary>
    public static bool StartAnim(Animator animator, string triggerName, bool loop)
    {
        // The loop goes on after a match, because the other triggers must be reset too: one still
        // set from an earlier request could otherwise start its animation after this one.
        bool found = false;
        foreach (var parameter in animator.Parameters)
        {
            if (parameter.Kind != ParameterKind.Trigger)
                continue;
            if (parameter.Name == triggerName)
            {
                animator.Trigger(triggerName);
                found = true;
            }
            else
                animator.ResetTrigger(parameter.Name);
        }
        if (!found)
            EngineLog.Warning($"Tried to launch animation '{triggerName}' on gameObject '{animator.Name}' but it doesn't exist in the controller.");
        return found;
    }

    /// <summary>Only tells whether the animation ends by itself.</summary>
    public static bool StopAnim(Animator animator)
    {
        if (!animator.State.Loops)
            return true;
        EngineLog.Warning($"An animator '{animator.Name}' in gameObject '{animator.SceneObject.Name}' should stop its current animation but it's looping.");
        return false;
    }

    /// <summary>
    /// The state carries its name as a hash, so the text is hashed before comparing.
    /// </summary>
    public static bool IsAnimationNamed(Animator animator, string name) => animator.State.Name == Animator.Hash(name);

    /// <summary>
    /// A time of 1 is one full run, so a looping state is complete after its first. An animator
    /// that has moved on to another state counts as complete too; WaitForCompletion therefore waits
    /// for the name to appear before it asks.
    /// </summary>
    public static bool AnimationIsComplete(Animator animator, string name) => animator.State.Time >= 1 || !IsAnimationNamed(animator, name);
}
