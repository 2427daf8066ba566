namespace Corvane.ZEP;

public partial class GameSingleton
{
    // Objects that want the board blurred, by name; one may be listed more than once.
    private readonly List<string> m_blurBy = new(1);

    /// <summary>Copies an effect; its template's own place is added to the given one.</summary>
    public static Particles? CreateParticleSystem(Particles? template, Vector3 position, Transform? parent)
    {
        if (template == null)
            return null;
        var made = template.Copy(parent);
        made.Transform.LocalPosition = position + template.Transform.LocalPosition;
        return made;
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

    private void SetBlur(bool blurred)
    {
        if (CameraBoard != null && CameraBoard.SceneObject.Get<ICameraFilter>().Is(out Component? filter))
            filter.Enabled = blurred;
    }
}
