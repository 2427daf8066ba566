namespace Corvane.ZEP.Screens.Widgets;

/// <summary>Clicks that nobody made, and clicks beside something.</summary>
public static class EventsUtils
{
    /// <summary>Clicks an object as the player would.</summary>
    public static void SimulatePointerClickOn(SceneObject o) => Pointers.Send(o, PointerKind.Click, new PointerEvent());

    public static void SimulatePointerClickOn(Component component) => SimulatePointerClickOn(component.SceneObject);

    /// <summary>Whether the player has pressed in this frame, or released, somewhere else than on an object and what lies below it.</summary>
    public static bool ClickAnyWhereExcept(Transform? transform, bool onRelease)
    {
        bool clicked = onRelease
            ? InputUtility.GetPointerUp || InputUtility.GetSecondaryUp
            : InputUtility.GetPointerDown || InputUtility.GetSecondaryDown;
        if (!clicked || transform == null)
            return clicked;
        if (!Pointers.Enabled)
            return false;
        foreach (var hit in RaycasterManager.Instance.RaycastAll())
        {
            if (hit.Object.Transform.HasAncestor(transform))
                return false;
        }
        return true;
    }

    public static void ClickAnyWhereExcept(Transform? transform, Action? action, bool onRelease = false)
    {
        if (ClickAnyWhereExcept(transform, onRelease))
            action?.Invoke();
    }

    public static void ClickAnyWhere(Action? action, bool onRelease = false) => ClickAnyWhereExcept(null, action, onRelease);
}

/// <summary>Everything under the pointer, looked up once a frame for all who ask.</summary>
public sealed partial class RaycasterManager : Component
{
    private static RaycasterManager? s_instance;

    private readonly List<Hit> m_raycasts = [];
    private int m_lastFrame = int.MinValue;

    public static RaycasterManager Instance
        => s_instance == null ? s_instance = new SceneObject(nameof(RaycasterManager)).Add<RaycasterManager>() : s_instance;

    /// <summary>The front one first. The list is used again in the next frame.</summary>
    public IReadOnlyList<Hit> RaycastAll()
    {
        if (m_lastFrame == Clock.Frame)
            return m_raycasts;
        m_lastFrame = Clock.Frame;
        m_raycasts.Clear();
        Pointers.HitsAt(InputUtility.PointerPosition, m_raycasts);
        return m_raycasts;
    }

    protected override void WhenCreated() => s_instance = this;
}
