using System.Collections;
using Corvane.ZEP.Startup;
using Engine;

namespace Corvane.ZEP.Sounds;

/// <summary>Chooses music and sounds by what the game does.</summary>
public partial class AudioManager : Component
{
    /// <summary>A state machine has entered a state of this name.</summary>
    public virtual IEnumerator NotifyStateEnter(string stateName)
    {
        yield break;
    }

    protected override void WhenCreated() => ZepMain.AudioManager = this;

    protected override void WhenDestroyed()
    {
        if (ReferenceEquals(ZepMain.AudioManager, this))
            ZepMain.AudioManager = null;
    }
}
