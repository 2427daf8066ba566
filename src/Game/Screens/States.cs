namespace Corvane.ZEP.Screens;

/// <summary>What both kinds of state machine share.</summary>
internal static class States
{
    /// <summary>
    /// A state below its machine, or a machine below the state that has one: on an object of its own, named after its type. A state's name
    /// also selects the music.
    /// </summary>
    internal static S Create<S>(Component owner) where S : Component, new()
    {
        var o = new SceneObject(typeof(S).Name);
        o.Transform.SetParent(owner.Transform, keepWorld: false);
        return o.Add<S>();
    }

    /// <summary>Destroys a state in the call, so that its teardown never meets the next state's screens.</summary>
    internal static void End(Component? state)
    {
        if (state != null)
            state.SceneObject.DestroyNow();
    }

    /// <summary>Closes a state's screen and unloads it; without a transition at once.</summary>
    internal static IEnumerator CloseUI(AnimatedMenu? ui, bool transition)
    {
        if (ui == null)
            yield break;
        if (transition)
            yield return ui.CloseCoroutine();
        else
            ui.Close();
        if (ui != null)
            UICreator.Instance.UnloadUI(ui);
    }

    /// <summary>Tells the audio manager, without waiting for it.</summary>
    internal static void NotifyEntered(Component machine, Component state)
    {
        if (ZepMain.AudioManager != null && state != null && machine.Working)
            machine.Run(ZepMain.AudioManager.NotifyStateEnter(state.Name));
    }

    internal static IEnumerator RunEndings(Component state)
    {
        if (state != null && state.Get<Endings>().Is(out Endings? endings))
            yield return endings.RunAll();
    }

    internal static void TearDown(Component state, IEnumerator teardown)
    {
        try
        {
            teardown.InvokeRecursively();
        }
        catch (Exception e)
        {
            EngineLog.Error($"The teardown of {state.GetType().Name} failed", e);
        }
    }

    internal static void Dispose<D>(ref D? what) where D : class, IDisposable
    {
        what?.Dispose();
        what = null;
    }
}
