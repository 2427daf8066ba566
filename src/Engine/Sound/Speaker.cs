using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>The system's loudspeakers, which ask the mixer for what comes next.</summary>
internal sealed unsafe class Speaker : IDisposable
{
    private readonly Mixer m_mixer;
    private readonly GCHandle m_self;
    private SDL_AudioStream* m_stream;
    private float[] m_buffer = new float[4096];

    private Speaker(Mixer mixer)
    {
        m_mixer = mixer;
        m_self = GCHandle.Alloc(this);
    }

    internal SDL_AudioDeviceID Device => SDL_GetAudioStreamDevice(m_stream);

    /// <summary>Null, with a line in the log, when the machine has none.</summary>
    internal static Speaker? Open(Mixer mixer, SDL_AudioDeviceID device)
    {
        var speaker = new Speaker(mixer);
        SilenceAlsa();
        // It stays on without a device, to tell of one that is plugged in later.
        if (SDL_WasInit(SDL_InitFlags.SDL_INIT_AUDIO) != 0 || SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO))
        {
            var form = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Mixer.RATE };
            speaker.m_stream = SDL_OpenAudioDeviceStream(device, &form, &Feed, GCHandle.ToIntPtr(speaker.m_self));
            if (speaker.m_stream != null)
            {
                SDL_ResumeAudioStreamDevice(speaker.m_stream);
                return speaker;
            }
        }
        EngineLog.Warning($"No sound: {SDL_GetError()}");
        speaker.Dispose();
        return null;
    }

    public void Dispose()
    {
        if (m_stream != null)
            SDL_DestroyAudioStream(m_stream);
        m_stream = null;
        if (m_self.IsAllocated)
            m_self.Free();
    }

    /// <summary>It complains on the terminal of each device that isn't there. What matters of that SDL tells, too.</summary>
    private static void SilenceAlsa()
    {
        if (OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libasound.so.2", out nint alsa) && NativeLibrary.TryGetExport(alsa, "snd_lib_error_set_handler", out nint set))
            ((delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<nint, int, nint, int, nint, void>, int>)set)(&Ignore);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Ignore(nint file, int line, nint function, int error, nint format)
    {
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Feed(nint self, SDL_AudioStream* stream, int wanted, int total)
    {
        try
        {
            if (wanted > 0 && GCHandle.FromIntPtr(self).Target is Speaker speaker)
                speaker.Put(stream, wanted);
        }
        catch (Exception e)
        {
            // Nothing may leave a callback of the system.
            EngineLog.Error("Mixing failed", e);
        }
    }

    private void Put(SDL_AudioStream* stream, int bytes)
    {
        int length = (bytes + 7) / 8 * 2;
        if (m_buffer.Length < length)
            m_buffer = new float[length];
        m_mixer.Render(m_buffer.AsSpan(0, length));
        fixed (float* samples = m_buffer)
            SDL_PutAudioStreamData(stream, (nint)samples, length * sizeof(float));
    }
}
