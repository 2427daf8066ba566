namespace Engine;

/// <summary>How the program draws.</summary>
public enum GraphicsMode
{
    /// <summary>Not at all: everything but drawing works.</summary>
    None,

    /// <summary>Into pictures, without a window or a display.</summary>
    Offscreen,

    Window,
}
