using Engine;

namespace Corvane.ZEP.Startup;

public partial class GameSingleton
{
    // Objects that want the board blurred, by name; one may be listed more than once.
    private readonly List<string> m_blurBy = new(1);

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
        if (Shows(CameraUI, layer))
            return CameraUI;
        return Shows(CameraBoard, layer) ? CameraBoard : Camera.Main;
    }

    /// <summary>Blurs the board for an object, or gives back one of its wishes; it is sharp when nobody wishes otherwise.</summary>
    public void BlurBoard(bool blur, SceneObject by)
    {
        if (blur)
            m_blurBy.Add(by.Name);
        else
            m_blurBy.Remove(by.Name);
        SetBlur(m_blurBy.Count > 0 && ZepMain.Playground != null);
    }

    /// <summary>Makes the board sharp for the next fight.</summary>
    public void ResetBlur()
    {
        if (m_blurBy.Count == 0)
            return;
        EngineLog.Error($"[GameSingleton] Some blur sources remain: {string.Join(',', m_blurBy)}");
        SetBlur(false);
        m_blurBy.Clear();
    }

    private static bool Shows(Camera? camera, int layer) => camera != null && (camera.Mask & (1 << layer)) != 0;

    /// <summary>Outside of fights the interface has the screen to itself.</summary>
    private void PrepareCameras()
    {
        if (CameraUI != null)
            CameraUI.Clear = Clear.Colour;
        if (CameraBoard != null)
            CameraBoard.SceneObject.Active = false;
    }

    private void SetBlur(bool blurred)
    {
        if (CameraBoard != null && CameraBoard.SceneObject.Get<ICameraFilter>().Is(out Component? filter))
            filter.Enabled = blurred;
    }
}
