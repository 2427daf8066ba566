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

    /// <summary>Plays an event by its id or path, at an object's place or at the listener's.</summary>
    public virtual EventInstance PlayAsset(string asset, Transform? origin, bool oneShot)
    {
        if (asset.Length == 0)
            return default;
        var sound = SoundSystem.Create(asset);
        sound.Place(origin == null ? SoundSystem.Listener : origin.Position);
        sound.Start();
        if (oneShot)
            sound.Release();
        return sound;
    }

    protected override void WhenCreated() => ZepMain.AudioManager = this;

    protected override void WhenDestroyed()
    {
        if (ReferenceEquals(ZepMain.AudioManager, this))
            ZepMain.AudioManager = null;
    }
}
