using Corvane.ZEP.Core;
using Engine;

namespace Corvane.ZEP.Startup;

/// <summary>The one component that lives for the whole run: the engine-side services that every screen needs.</summary>
public partial class GameSingleton : Component
{
    /// <summary>The game's number, which the server wants at sign-in.</summary>
    public const int APP_ID = 17;

    /// <summary>Sprite pixels for one unit of the scene.</summary>
    public const float PIXEL_PER_UNIT = 100;

    private static GameSingleton? s_instance;

    [Authored]
    private Sequencer? m_sequencer;

    public static GameSingleton Instance => s_instance!;

    public static bool HasInstance => s_instance != null;

    /// <summary>The application's queue: state switches and the handlers of sequenced server messages.</summary>
    public Sequencer Sequencer => m_sequencer!;

    protected override void WhenCreated()
    {
        s_instance = this;
        if (m_sequencer == null)
            m_sequencer = SceneObject.GetOrAdd<Sequencer>();
    }

    protected override void WhenDestroyed()
    {
        if (ReferenceEquals(s_instance, this))
            s_instance = null;
    }
}
