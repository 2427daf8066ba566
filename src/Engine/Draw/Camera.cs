namespace Engine;

/// <summary>What a camera wipes before it draws.</summary>
public enum Clear
{
    Colour,
    Depth,
    Nothing,
}

/// <summary>Changes a camera's finished image; a component beside the camera.</summary>
public interface ICameraFilter : IComponent
{
    void Filter(RenderTexture from, RenderTexture to);
}

/// <summary>Looks along +z without perspective, and draws what it sees to the screen or into a texture.</summary>
public sealed partial class Camera : Component
{
    /// <summary>How far it sees.</summary>
    private const float DEPTH = 300;

    private static readonly List<Camera> s_working = [];

    /// <summary>Higher ones draw later.</summary>
    [Authored]
    public int Order { get; set; }

    [Authored]
    public Clear Clear { get; set; }

    [Authored]
    public Colour ClearColour { get; set; } = Colour.Black;

    /// <summary>A bit for each drawing layer that it sees.</summary>
    [Authored]
    public int Mask { get; set; } = -1;

    /// <summary>Half the height of what it sees, in units.</summary>
    [Authored]
    public float Size { get; set; } = 7.68f;

    /// <summary>Null is the screen.</summary>
    [Authored]
    public RenderTexture? Target { get; set; }

    /// <summary>The working camera of the lowest order.</summary>
    public static Camera? Main
    {
        get
        {
            Camera? main = null;
            foreach (var camera in s_working)
            {
                if (camera.Target == null && (main is null || camera.Order < main.Order))
                    main = camera;
            }
            return main;
        }
    }

    internal static List<Camera> AllWorking => s_working;

    /// <summary>Of the picture that it draws, in pixels.</summary>
    public Vector2 PixelSize => Target == null ? new(Window.Width, Window.Height) : new(Target.Width, Target.Height);

    /// <summary>Draws now, also when the camera or its object is switched off. What it sees is started, laid out and built first.</summary>
    public void Render()
    {
        Drawing.Prepare?.Invoke();
        Drawing.Draw(this);
    }

    /// <summary>Pixels from the lower left corner, and the distance from the camera.</summary>
    public Vector3 WorldToScreen(Vector3 p) => WorldToViewport(p) * new Vector3(PixelSize, 1);

    public Vector3 ScreenToWorld(Vector3 p) => ViewportToWorld(p / new Vector3(PixelSize, 1));

    /// <summary>From 0 to 1 across what it sees, and the distance from the camera.</summary>
    public Vector3 WorldToViewport(Vector3 p)
    {
        var seen = Transform.ToLocal(p);
        return new(seen.X / (2 * Size * Aspect) + 0.5f, seen.Y / (2 * Size) + 0.5f, seen.Z);
    }

    public Vector3 ViewportToWorld(Vector3 p) => Transform.ToWorld(new((p.X - 0.5f) * 2 * Size * Aspect, (p.Y - 0.5f) * 2 * Size, p.Z));

    public Ray ScreenRay(Vector2 p) => new(ScreenToWorld(new(p, 0)), Transform.Forward);

    /// <summary>Width over height.</summary>
    internal float Aspect => PixelSize.X / PixelSize.Y;

    /// <summary>From the world to what the graphics card cuts off at 1.</summary>
    internal Matrix4x4 View
    {
        get
        {
            var toCard = Matrix4x4.CreateScale(1 / (Size * Aspect), 1 / Size, 2 / DEPTH);
            toCard.M43 = -1;
            return Transform.WorldToLocal * toCard;
        }
    }

    internal static void Reset() => s_working.Clear();

    protected internal override void WhenEnabled() => s_working.Add(this);

    protected internal override void WhenDisabled() => s_working.Remove(this);
}
