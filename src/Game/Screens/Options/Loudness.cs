using Engine;

namespace Corvane.ZEP.Screens.Options;

/// <summary>Where the volumes of the options go, so that they are heard at once.</summary>
internal static class Loudness
{
    public static float Master
    {
        set => SoundSystem.MasterVolume = value;
    }

    public static float Music
    {
        set => SoundSystem.Bus("bus:/musics").Volume = value;
    }

    public static float Sound
    {
        set => SoundSystem.Bus("bus:/sound_design").Volume = value;
    }
}
