/*
 * Checks sound by numbers. Tone makes wave files, Pack puts them into a zip in memory together
 * with the XML of their events, and Load reads that as a bank. Measure renders the next stretch of
 * the mix and finds the strength of one pitch in it, so tones that play together can be told
 * apart. Rendering moves the sounds on, so a Measure whose result is dropped just lets time pass,
 * for a fade to finish.
 */
using System.Buffers.Binary;
using System.IO.Compression;
using System.Text;

namespace Engine.Tests;

public sealed class SoundTests : IDisposable
{
    private readonly Bench m_bench = new();

    public void Dispose() => m_bench.Dispose();

    /// <summary>A wave file of one channel with a sine.</summary>
    private static byte[] Tone(float hertz, float seconds, float volume = 0.5f)
    {
        // Two bytes a sample at 24000 a second: half a second gives 12000 samples and a file of 44
        // + 24000 bytes.
        int count = (int)(seconds * 24000);
        byte[] file = new byte[44 + 2 * count];
        "RIFF"u8.CopyTo(file);
        "WAVEfmt "u8.CopyTo(file.AsSpan(8));
        // The format part is 16 bytes long and says: plain PCM, one channel, 24000 samples a
        // second, 16 bits each. The total size, the bytes per second and the block size stay zero.
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(16), 16);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(20), 1);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(22), 1);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(24), 24000);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(34), 16);
        "data"u8.CopyTo(file.AsSpan(36));
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(40), 2 * count);
        for (int i = 0; i < count; i++)
            BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(44 + 2 * i), (short)(32767 * volume * MathF.Sin(MathF.Tau * hertz * i / 24000)));
        return file;
    }

    private static Bank Load(string events, params (string Name, byte[] Data)[] sounds) => Load(Pack(events, sounds));

    private static byte[] Pack(string events, params (string Name, byte[] Data)[] sounds)
    {
        var packed = new MemoryStream();
        // The zip gets its directory only when it is disposed, so this block has to end before
        // ToArray. The stream must outlive it, hence leaveOpen.
        using (var zip = new ZipArchive(packed, ZipArchiveMode.Create, leaveOpen: true))
        {
            foreach (var (name, data) in sounds.Append(("bank.xml", Encoding.UTF8.GetBytes($"<Bank name='Test'>{events}</Bank>"))))
            {
                // Closed at the end of each round, as a zip being created allows only one open
                // entry at a time.
                using var entry = zip.CreateEntry(name, CompressionLevel.NoCompression).Open();
                entry.Write(data);
            }
        }
        return packed.ToArray();
    }

    private static Bank Load(byte[] data) => Load(() => new MemoryStream(data));

    private static Bank Load(Func<Stream> open)
    {
        var bank = SoundSystem.Load(open);
        // Reading goes on in the background. Without the wait, events and State might be looked at
        // too early.
        bank.Reading.Wait();
        return bank;
    }

    /// <summary>The strength of a tone in the next stretch of the mix, in each ear.</summary>
    private static (float Left, float Right) Measure(float hertz, float seconds = 0.1f)
    {
        var heard = new float[2 * (int)(seconds * Mixer.RATE)];
        SoundSystem.Mixer.Render(heard);
        return (Ear(0), Ear(1));

        // Compares the ear's samples with a sine and a cosine of the pitch, so the phase doesn't
        // matter. Twice the length of the sum over the count is the amplitude, and dividing by
        // ROOM undoes the scale of the mix. Other tones cancel out where whole waves fit: 0.1
        // seconds hold 20 waves of 200 Hz and 50 of 500 Hz.
        float Ear(int side)
        {
            double sin = 0, cos = 0;
            int count = heard.Length / 2;
            for (int i = 0; i < count; i++)
            {
                double angle = Math.Tau * hertz * i / Mixer.RATE;
                sin += heard[2 * i + side] * Math.Sin(angle);
                cos += heard[2 * i + side] * Math.Cos(angle);
            }
            return MathF.Round((float)(2 * Math.Sqrt(sin * sin + cos * cos) / count) / Mixer.ROOM, 2);
        }
    }

    [Fact]
    public void Music_follows_its_parameter_and_a_snapshot_ducks_it()
    {
        Load("""
            <Event path="event:/music" bus="musics" loop="yes" files="base.wav"> <Layer file="drums.wav" volume="step 0:0 1:1"/> </Event>
            <Event path="event:/click" bus="sound_design" files="click.wav" volume="0.5"/>
            <Snapshot path="snapshot:/quiet" bus="musics" volume="0.2" fade="0.1"/>
            """, ("base.wav", Tone(200, 0.5f, 0.4f)), ("drums.wav", Tone(500, 0.5f, 0.2f)), ("click.wav", Tone(1000, 0.3f, 0.4f)));
        var music = SoundSystem.Create("event:/music");
        music.Start();
        Assert.Equal((0.4f, 0f), (Measure(200).Left, Measure(500).Left));
        Assert.Equal((1, "step"), (music.ParameterCount, music.ParameterName(0)));
        // The layer's volume rises from 0 to 1 with the parameter, so 0.5 makes 0.1 of the drums'
        // 0.2.
        music.Set(0, 0.5f);
        Measure(0);
        Assert.Equal(0.1f, Measure(500).Left);

        var quiet = SoundSystem.Create(Bank.IdOf("snapshot:/quiet"));
        quiet.Start();
        SoundSystem.Create("event:/click").Start();
        Measure(0);
        // The snapshot turns the music's bus down to 0.2, and 0.4 * 0.2 = 0.08. The click is on
        // another bus and keeps 0.4 * 0.5 = 0.2. It lasts only 0.3 seconds, of which these shorter
        // measurements leave enough.
        Assert.Equal(0.08f, Measure(200, 0.05f).Left);
        Assert.Equal(0.2f, Measure(1000, 0.05f).Left);
        quiet.Stop(fade: true);
        Measure(0, 0.2f);
        Assert.Equal(0.4f, Measure(200).Left);
        SoundSystem.Bus("bus:/musics").Volume = 0.5f;
        Measure(0);
        Assert.Equal(0.2f, Measure(200).Left);
    }

    /// <summary>As six blows are while the music plays.</summary>
    [Fact]
    public void What_is_louder_together_than_a_file_can_be_keeps_its_shape()
    {
        // Both tones have the same pitch and start together, so their peaks add up to 0.6 + 0.5 =
        // 1.1, more than the 1 at which a cut would flatten them.
        Load("<Event path='event:/a' files='a.wav'/> <Event path='event:/b' files='b.wav'/>", ("a.wav", Tone(200, 0.5f, 0.6f)), ("b.wav", Tone(200, 0.5f, 0.5f)));
        SoundSystem.Create("event:/a").Start();
        SoundSystem.Create("event:/b").Start();
        Assert.Equal(1.1f, Measure(200).Left);
    }

    [Theory]
    [InlineData(0.5f, false)]
    [InlineData(0.5f, true)]
    [InlineData(3, true)] // stays in its file
    public void A_long_sound_is_read_piece_by_piece_without_a_seam(float seconds, bool isInFile)
    {
        // Whole waves, so that the end leads over into the start.
        byte[] bank = Pack("<Event path='event:/tone' loop='yes' files='tone.wav'/>", ("tone.wav", Tone(240, seconds)));
        string path = Path.GetTempFileName();
        // Three bytes stand before the bank, so a reader that takes positions from the start of
        // the file instead of the part finds nothing right.
        File.WriteAllBytes(path, [1, 2, 3, .. bank]);
        using var file = File.OpenHandle(path, options: FileOptions.DeleteOnClose);
        Load(() => isInFile ? new FilePart(file, 3, bank.Length) : new MemoryStream(bank));
        SoundSystem.Create("event:/tone").Start();
        // Four seconds are longer than either sound, so the seam is passed: eight rounds of the
        // short one, and a second start of the long one.
        var heard = new float[2 * 4 * Mixer.RATE];
        SoundSystem.Mixer.Render(heard);
        for (int i = 0; i < heard.Length; i++)
            Assert.Equal(Mixer.ROOM * 0.5f * MathF.Sin(MathF.Tau * 240 * (i / 2) / Mixer.RATE), heard[i], 0.001f);
    }

    [Fact]
    public void Twenty_sounds_play_at_once_without_breaking_the_mix_and_end_in_real_time()
    {
        Load("""<Event path="event:/a" files="a.wav" range="5 30"/>""", ("a.wav", Tone(300, 0.2f)));
        var right = SoundSystem.Create("event:/a");
        right.Place(new(10, 0, 0));
        right.Start();
        // Nearer to the right ear. Its 0.4 fits an even fall over the range at a distance of 10:
        // 0.5 * (30 - 10) / (30 - 5).
        Assert.Equal((0.27f, 0.4f), Measure(300));
        right.Stop(fade: false);
        int ended = 0;
        for (int i = 0; i < 20; i++)
        {
            var sound = SoundSystem.Create("event:/a");
            sound.WhenStopped(() => ended++);
            sound.Start();
            // Releasing a sound that plays doesn't cut it off: it stays valid, and its callback
            // still comes when it ends.
            sound.Release();
            Assert.True(sound.Valid);
        }
        var mix = new float[2000];
        SoundSystem.Mixer.Render(mix);
        Assert.All(mix, sample => Assert.InRange(sample, -1, 1));
        // The tone lasts 0.2 seconds, which is not yet over after these six frames but is after
        // ten more.
        m_bench.Frames(6);
        Assert.Equal(0, ended);
        m_bench.Frames(10);
        Assert.Equal((20, 0), (ended, SoundSystem.Mixer.Playing));
    }

    [Fact]
    public void What_is_broken_or_unknown_is_reported_and_harmless()
    {
        Assert.Equal(BankState.Error, Load("<Event path='event:/a' files='missing.wav'/>").State);
        // Thirty bytes end within the header of 44.
        Assert.Equal(BankState.Error, Load("<Event path='event:/a' files='cut.wav'/>", ("cut.wav", Tone(1, 1)[..30])).State);
        Assert.Equal(BankState.Error, Load([1, 2, 3]).State);
        // No bank gave this event, yet Create returns an object that takes calls and does nothing.
        var none = SoundSystem.Create("event:/a");
        none.Start();
        none.Stop(fade: true);
        Assert.Equal((false, PlaybackState.Stopped), (none.Valid, none.State));
    }
}
