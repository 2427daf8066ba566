namespace Corvane.ZEP.Core;

/// <summary>Mouse and fingers alike: the left button or first finger is the pointer, the next two are the secondary and the tertiary one.</summary>
public static class InputUtility
{
    public static bool IsPointerOverUI => Pointers.OverInterface;

    /// <summary>In pixels from the lower left corner.</summary>
    public static Vector2 PointerPosition => Touches.Count > 0 ? Touches.At(0).Position : Mouse.Position;

    // Went down in this frame; held since an earlier one; went up in this frame.
    public static bool GetPointerDown => Pointers.Button(0) == ButtonState.WentDown;
    public static bool IsPointerDown => Pointers.Button(0) == ButtonState.Held;
    public static bool GetPointerUp => Pointers.Button(0) == ButtonState.WentUp;
    public static bool GetSecondaryDown => Pointers.Button(1) == ButtonState.WentDown;
    public static bool IsSecondaryDown => Pointers.Button(1) == ButtonState.Held;
    public static bool GetSecondaryUp => Pointers.Button(1) == ButtonState.WentUp;
    public static bool GetTertiaryDown => Pointers.Button(2) == ButtonState.WentDown;
    public static bool IsTertiaryDown => Pointers.Button(2) == ButtonState.Held;
    public static bool GetTertiaryUp => Pointers.Button(2) == ButtonState.WentUp;

    public static bool IsPointerPositionWithinScreenRect(Vector2 position)
        => position.X >= 0 && position.X <= Displays.Width && position.Y >= 0 && position.Y <= Displays.Height;

    /// <summary>Clicks a control as the player would, if it can be clicked.</summary>
    public static void SimulateClickOn(Selectable? selectable)
    {
        if (selectable != null && selectable.IsInteractable && selectable.Working)
            Pointers.Send(selectable.SceneObject, PointerKind.Click, new PointerEvent());
    }
}
