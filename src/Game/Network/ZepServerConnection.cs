using Corvane.ZEP.Startup;
using Engine;

namespace Corvane.ZEP.Network;

/// <summary>The connection to the game server.</summary>
public partial class ZepServerConnection : Component
{
    /// <summary>The player did something in this frame.</summary>
    public bool KeepAlive { get; set; }

    /// <summary>Takes note of the frame's activity; called once a frame.</summary>
    public virtual void CheckInactivity() => KeepAlive = false;

    protected override void WhenCreated() => ZepMain.Connection = this;

    protected override void WhenDestroyed()
    {
        if (ReferenceEquals(ZepMain.Connection, this))
            ZepMain.Connection = null;
    }
}
