/*
 * Finds the camera for an object by its layer, asking that of the interface, then that of the
 * board, then falling back on the main one, and sets the first two up for the time outside of
 * fights.
 */
namespace Corvane.ZEP;

public partial class GameSingleton
{
    [Authored]
    public Camera? CameraUI { get; private set; }

    /// <summary>Only active during a fight.</summary>
    [Authored]
    public Camera? CameraBoard { get; private set; }

    [Authored]
    public RectTransform? CanvasUIWorld { get; private set; }

    [Authored]
    public RectTransform? CanvasUI { get; private set; }

    [Authored]
    public RectTransform? CanvasUIMiddle { get; private set; }

    [Authored]
    public RectTransform? CanvasUITop { get; private set; }

    /// <summary>The camera that shows an object.</summary>
    public static Camera? GetCameraForLayer(SceneObject o) => HasInstance ? Instance.GetCameraForLayer(o.Layer) : Camera.Main;

    public Camera? GetCameraForLayer(int layer)
    {
        // The order decides: a layer that both cameras show belongs to the interface.
        if (Shows(CameraUI, layer))
            return CameraUI;
        return Shows(CameraBoard, layer) ? CameraBoard : Camera.Main;
    }

    /// <summary>
    /// Each layer is one bit of the mask: layer 5 tests the bit of value 32. A missing camera shows
    /// nothing, so the search goes on.
    /// </summary>
    private static bool Shows(Camera? camera, int layer) => camera != null && (camera.Mask & (1 << layer)) != 0;

    /// <summary>Outside of fights the interface has the screen to itself.</summary>
    private void PrepareCameras()
    {
        if (CameraUI != null)
            CameraUI.Clear = Clear.Colour;
        if (CameraBoard != null)
            CameraBoard.SceneObject.Active = false;
    }
}
