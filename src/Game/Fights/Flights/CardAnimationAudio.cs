using com.corvane.zep.data;

namespace Corvane.ZEP.Fights.Flights;

/// <summary>A sound for one place.</summary>
public sealed partial class CardSound
{
    [Authored] public CardLocation Location { get; private set; }
    [Authored] public string Sound { get; private set; } = "";
}

/// <summary>What is heard when cards leave places and come to others.</summary>
public sealed partial class CardAnimationAudio : Component
{
    [Authored] private List<CardSound> m_inAudioSound = [], m_outAudioSound = [];

    public void PlaySound(CardLocation location, bool isIn)
    {
        var sound = (isIn ? m_inAudioSound : m_outAudioSound).Find(s => s.Location == location);
        if (sound != null && ZepMain.AudioManager != null)
            ZepMain.AudioManager.PlayAsset(sound.Sound, null, oneShot: true);
    }
}
