using System.Collections;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>
/// A piece of behaviour or appearance on a scene object. A component made with <c>new</c> and never added is a plain usable object.
/// </summary>
public abstract partial class Component : EngineObject, IComponent
{
    private SceneObject? m_object;
    private bool m_enabled = true;
    internal TypeRecord? Record;
    internal RoutineState? Routines;
    internal CallbackSlots Slots;

    /// <summary>Where the component stands in its life, besides its flags.</summary>
    internal bool Created, EnabledNow, WaitsForStart, Started, Doomed;

    public SceneObject SceneObject
    {
        get
        {
            CheckAlive();
            return m_object!;
        }
    }

    /// <summary>The object, also of the destroyed; null before the component was added.</summary>
    internal SceneObject? Owner => m_object;

    public Transform Transform => SceneObject.Transform;

    public override string Name
    {
        get => m_object is { } o ? o.Name : base.Name;
        set
        {
            if (m_object is { } o)
                o.Name = value;
            else
                base.Name = value;
        }
    }

    [Authored]
    public bool Enabled
    {
        get => m_enabled;
        set
        {
            CheckAlive();
            if (m_enabled == value)
                return;
            m_enabled = value;
            if (m_object is { ActiveInScene: true })
                Lifecycle.Refresh(this);
        }
    }

    /// <summary>Enabled and active in the scene.</summary>
    public bool Working => m_enabled && !Doomed && m_object is { ActiveInScene: true };

    public T? Get<T>() => SceneObject.Get<T>();

    /// <summary>Starts a routine and runs its first part; it ends with the object's deactivation or destruction.</summary>
    public Routine Run(IEnumerator steps) => Engine.Routines.Start(this, steps);

    /// <summary>Stops all routines that this component started.</summary>
    public void StopAll() => Engine.Routines.StopAll(this);

    /// <summary>Called once, when the object is first active: own parts may be looked up, others may not have started.</summary>
    protected internal virtual void WhenCreated()
    {
    }

    protected internal virtual void WhenEnabled()
    {
    }

    /// <summary>Called once, before the first frame callback, when every object made in the frame exists.</summary>
    protected internal virtual void WhenStarted()
    {
    }

    protected internal virtual void EachFrame()
    {
    }

    protected internal virtual void LateFrame()
    {
    }

    protected internal virtual void DrawGui()
    {
    }

    protected internal virtual void WhenDisabled()
    {
    }

    protected internal virtual void WhenDestroyed()
    {
    }

    /// <summary>Called for all before anything is destroyed at the end of the run.</summary>
    protected internal virtual void WhenQuitting()
    {
    }

    protected internal virtual void WhenFocusChanged(bool focused)
    {
    }

    /// <summary>The parent of the object, or of one above it, changed.</summary>
    protected internal virtual void WhenParentChanged()
    {
    }

    protected internal virtual void WhenChildrenChanged()
    {
    }

    protected internal virtual void WhenCanvasChanged()
    {
    }

    /// <summary>The rectangle has another size than when last told; called in the layout step.</summary>
    protected internal virtual void WhenResized()
    {
    }

    /// <summary>An animation has written authored members of this component.</summary>
    protected internal virtual void WhenAnimated()
    {
    }

    /// <summary>Sets the flag of a component that is still being built.</summary>
    internal void SetEnabledSilently(bool enabled) => m_enabled = enabled;

    internal void Attach(SceneObject to, TypeRecord record)
    {
        m_object = to;
        Record = record;
    }
}

/// <summary>A component's places in the lists of frame callbacks; 0 is none.</summary>
[InlineArray(3)]
internal struct CallbackSlots
{
    private int m_first;
}
