/*
 * Checks how recipes for sounds are cooked into clips, mostly by measuring the samples. Cook
 * parses a recipe, has SoundRecipe turn it into the bytes of a clip, and unpacks these into floats
 * that alternate between left and right. There are 32000 frames a second, so a second is 64000
 * floats, and the slices in the tests are counted in these. The last test leaves cooking out and
 * reads the notes of the grounds in the content folder.
 */
using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text;
using System.Xml.Linq;
using Engine;
using Engine.ContentBuilder;

namespace ContentBuilder.Tests;

public class SoundRecipeTests
{
    /// <summary>
    /// The name given to the parser is the one with which the messages below begin.
    /// </summary>
    private static float[] Cook(string recipe) => Unpack(SoundRecipe.Cook(MarkupFile.Parse("a.sound", Encoding.UTF8.GetBytes(recipe))));

    /// <summary>Left and right in turn, as they are heard.</summary>
    private static float[] Unpack(byte[] file)
    {
        var clip = SoundClip.Read(file);
        // Has room for one frame more than the clip, which is cut off again at the end.
        var samples = new float[(clip.Frames + 1) * clip.Channels];
        // The clip is unpacked piece by piece, each at its own offset; the last piece may be
        // shorter than the others.
        for (int i = 0; i * clip.PieceFrames < clip.Frames; i++)
            clip.Unpack(i, loops: false, samples.AsSpan(i * clip.PieceFrames * clip.Channels));
        // A clip with one channel is doubled, so that the tests needn't care how it was stored.
        return clip.Channels == 2 ? samples[..^2] : [.. samples[..^1].SelectMany(static s => new[] { s, s })];
    }

    /// <summary>How often the left channel changes its sign: twice a wave.</summary>
    private static int Crossings(float[] samples)
    {
        int count = 0;
        // Steps by two to stay on the left channel. Zero counts as positive, so silence has no
        // crossings.
        for (int i = 2; i < samples.Length; i += 2)
            count += samples[i] >= 0 != samples[i - 2] >= 0 ? 1 : 0;
        return count;
    }

    [Fact]
    public void Notes_have_their_pitch_length_and_place()
    {
        var tone = Cook("<Sound> <Tone note='A4' seconds='0.5' release='0' side='1'/> </Sound>");
        Assert.Equal(32000, tone.Length);
        // Crossings listens on the left, but this tone is on the right, so the right samples are
        // moved over first. 440 hertz for half a second are 220 waves, or 440 crossings.
        Assert.InRange(Crossings(tone.Select((s, i) => i % 2 == 0 ? tone[i + 1] : s).ToArray()), 438, 441);
        Assert.All(tone.Where((_, i) => i % 2 == 0), left => Assert.Equal(0, left)); // all of it on the right
        var tune = Cook("<Sound> <Tune tempo='60' notes='A4 -:2 A5/A3' length='1' release='0'/> </Sound>");
        // At tempo 60 a beat is a second: 1 for A4, 2 for the rest and 1 for the chord. The rest
        // thus lies between 64000 and 192000.
        Assert.Equal(4 * 64000, tune.Length);
        Assert.DoesNotContain(tune[64000..192000], s => s != 0);
        Assert.Contains(tune[^32000..], s => s != 0);
    }

    [Fact]
    public void A_tune_is_repeated_with_its_rests()
    {
        var tune = Cook("<Sound> <Tune tempo='60' notes='A4 -' length='0.5' release='0' repeat='3'/> </Sound>");
        // The rounds begin at 0, 2 and 4 s. The last note lasts half a beat and ends at 4.5 s; the
        // rest behind it adds nothing.
        Assert.Equal((int)(4.5 * 64000), tune.Length);
        // Listens for about 0.16 s shortly after each full second, well within the half beat that
        // a note sounds.
        Assert.Equal([true, false, true, false, true], Enumerable.Range(0, 5).Select(second => tune.Skip(second * 64000 + 100).Take(10_000).Any(static s => s != 0)));
    }

    [Theory]
    [InlineData("E3", 164.81)]
    [InlineData("G#4", 415.3)]
    [InlineData("A5", 880)]
    public void Strings_are_in_tune(string note, double hertz)
    {
        // By then little but the string's own tone is left.
        var sound = Cook($"<Sound> <Tone wave='pluck' note='{note}' seconds='0.5' volume='1' bright='0.8'/> </Sound>")[(2 * 6400)..(2 * 16000)];
        Assert.InRange(Crossings(sound) / 0.6, hertz * 0.99, hertz * 1.01);
    }

    [Fact]
    public void A_loop_has_its_tail_at_its_start()
    {
        // The tone begins at 0.9 s and goes on past the end of the second; in a loop the remainder
        // is heard at the start. The slice is about 0.016 to 0.031 s.
        Assert.Contains(Cook("<Sound loops='yes' seconds='1'> <Tone at='0.9' seconds='0.2' release='0.2'/> </Sound>")[1000..2000], s => s != 0);
        Assert.DoesNotContain(Cook("<Sound seconds='1'> <Tone at='0.9' seconds='0.2' release='0.2'/> </Sound>")[1000..2000], s => s != 0);
    }

    /// <summary>
    /// The length of a tune comes from its beats, with rests and repeats: 5 beats at tempo 90 take
    /// 5 * 60 / 90 = 3.33 s. The length of a sound ends with what is heard, so the 60000 s of
    /// C4:1000 at tempo 1 are told as 54000.1.
    /// </summary>
    [Theory]
    [InlineData("<Sound> <Tone note='H4'/> </Sound>", "a.sound(1,10): 'H4' is no note")]
    [InlineData("<Sound> <Tone wave='tuba'/> </Sound>", "a.sound(1,15): There is no wave tuba")]
    [InlineData("<Sound> <Tone volume='50'/> </Sound>", "a.sound(1,15): The volume is 50; 1 is full, 0.5 half")]
    [InlineData("<Sound> <Drum/> </Sound>", "a.sound(1,10): A sound has Tone, Tune and Echo")]
    [InlineData("<Sound loops='yes' seconds='1'> <Tune tempo='60' notes='C4 E4'/> </Sound>", "a.sound(1,20): The loop begins anew after 1 s, but a tune that begins at 0 takes 2")]
    [InlineData("<Sound loops='yes' seconds='2.6667'> <Tune tempo='90' notes='C4 E4 G4 C5 E5'/> </Sound>", "a.sound(1,20): The loop begins anew after 2.67 s, but a tune that begins at 0 takes 3.33")]
    [InlineData("<Sound loops='yes' seconds='4'> <Tune tempo='60' notes='C4 E4 C4:4'/> </Sound>", "a.sound(1,20): The loop begins anew after 4 s, but a tune that begins at 0 takes 6")]
    [InlineData("<Sound loops='yes' seconds='4'> <Tune tempo='60' at='2' notes='C4 E4 -'/> </Sound>", "a.sound(1,20): The loop begins anew after 4 s, but a tune that begins at 2 takes 3")]
    [InlineData("<Sound loops='yes' seconds='2'> <Tune tempo='60' notes='C4' repeat='3'/> </Sound>", "a.sound(1,20): The loop begins anew after 2 s, but a tune that begins at 0 takes 3")]
    [InlineData("<Sound> <Tune tempo='0' notes='C4'/> </Sound>", "a.sound(1,15): tempo is 0, but goes from 1 to 10000")]
    [InlineData("<Sound> <Tune repeat='1e9' notes='C4'/> </Sound>", "a.sound(1,15): repeat is 1e9, but goes from 1 to 1000")]
    [InlineData("<Sound> <Tune notes='C4 C4:-1'/> </Sound>", "a.sound(1,10): 'C4:-1' lasts no beats")]
    [InlineData("<Sound> <Tune tempo='1' notes='C4:1000'/> </Sound>", "a.sound(1,2): The sound takes 54000.1 s; the longest may take 1200")]
    [InlineData("<Sound> <Tone at='-1'/> </Sound>", "a.sound(1,15): at is -1, but goes from 0 to 1200")]
    [InlineData("<Sound> <Tone volume='NaN'/> </Sound>", "a.sound(1,15): 'NaN' is no number")]
    [InlineData("<Sound> <Tone wave='pluck' note='0'/> </Sound>", "a.sound(1,10): '0' can't be heard; a tone has 8 to 16000 hertz")]
    [InlineData("<Sound> <Tone note='C44'/> </Sound>", "a.sound(1,10): 'C44' is no note")]
    [InlineData("<Sound seconds='0'> <Tone/> </Sound>", "a.sound(1,8): The sound lasts no time")]
    [InlineData("<Sound/>", "a.sound(1,2): The sound lasts no time")]
    public void Mistakes_are_told_with_their_place(string recipe, string told)
        => Assert.StartsWith(told, Assert.Throws<ContentException>(() => Cook(recipe)).Message);

    /// <summary>
    /// Both tunes take as long as their loop: 4 beats at tempo 90 are 2.6667 s. The second starts
    /// at 3 s, so its E4 falls on 4 s, the end of the loop, and is heard at the start.
    /// </summary>
    [Theory]
    [InlineData("<Sound loops='yes' seconds='2.6667'> <Tune tempo='90' notes='C4 E4:2 -'/> </Sound>")]
    [InlineData("<Sound loops='yes' seconds='4'> <Tune tempo='60' at='3' notes='C4 E4:3'/> </Sound>")]
    public void A_tune_that_fits_its_loop_goes_round(string recipe) => Assert.Contains(Cook(recipe)[..1000], static s => s != 0);

    /// <summary>What comes from the middle takes half as much.</summary>
    [Theory]
    [InlineData("0", 1)]
    [InlineData("0.5", 2)]
    public void Long_sounds_are_packed_and_sound_the_same(string side, int channels)
    {
        // The two differ only in the silence at their end; packing sets in somewhere between 4.9
        // and 5.1 s.
        byte[] plain = Bake("4.9"), packed = Bake("5.1");
        Assert.True(packed.Length < plain.Length / 3);
        // 5.1 s are 163200 frames, so this is about half a byte for each sample of a channel.
        Assert.InRange(packed.Length, channels * 80_000, channels * 85_000);
        float[] before = Unpack(plain), after = Unpack(packed);
        Assert.Equal(2 * 163200, after.Length);
        double sound = 0, noise = 0;
        // Goes by the shorter sound; the notes end at 2.5 s, well inside it.
        for (int i = 0; i < before.Length; i++)
        {
            sound += before[i] * before[i];
            noise += (before[i] - after[i]) * (before[i] - after[i]);
        }
        // The ratio of the energies in decibels: above 35 the error has less than a
        // three-thousandth of the sound's energy.
        Assert.True(10 * Math.Log10(sound / noise) > 35, $"{10 * Math.Log10(sound / noise):0} dB");

        byte[] Bake(string seconds) => SoundRecipe.Cook(MarkupFile.Parse("a.sound", Encoding.UTF8.GetBytes($"""
            <Sound seconds="{seconds}"> <Tone note="A3" seconds="2.5" volume="0.4"/> <Tone wave="triangle" note="E5" at="0.5" seconds="1" volume="0.2" side="{side}"/> </Sound>
            """)));
    }

    /// <summary>A fight may last twenty minutes, and the ground plays all the while.</summary>
    [Theory]
    [InlineData("meadow", 4)]
    [InlineData("embers", 4)]
    [InlineData("lagoon", 6)]
    [InlineData("clockwork", 4)]
    public void No_bar_of_a_fights_ground_is_heard_more_than_twenty_times(string place, double beats)
    {
        var ground = XElement.Load(Path.Combine(Folder(), $"archives/audio/{place}/ground.sound"));
        var bars = new SortedDictionary<int, string>();
        foreach (var tune in ground.Elements("Tune"))
        {
            double at = 0;
            foreach (string note in tune.Attribute("notes")!.Value.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries))
            {
                int bar = (int)(at / beats);
                // Gathers what all tunes begin in this bar, with the beat within the bar, so two
                // bars are equal only if every voice plays the same in them.
                bars[bar] = $"{bars.GetValueOrDefault(bar)} {at % beats}:{note}";
                // A note lasts one beat unless a number follows its colon: C4:2 moves on by 2.
                at += note.Split(':') is [_, var length] ? double.Parse(length, CultureInfo.InvariantCulture) : 1;
            }
        }
        // How often the ground goes round in 1200 s. A loop of 120 s is heard 10 times, so a bar
        // may stand in it twice at most.
        double rounds = 20 * 60 / (double)ground.Attribute("seconds")!;
        Assert.All(bars.Values.CountBy(static b => b), bar => Assert.True(bar.Value * rounds <= 20, $"{bar.Value * rounds:F0} times:{bar.Key}"));
    }

    /// <summary>
    /// The first step up leaves the file name, the other two the test folders. GetFullPath works
    /// this out on the text alone, so it doesn't matter that a file stands in the middle of the
    /// path.
    /// </summary>
    private static string Folder([CallerFilePath] string here = "") => Path.GetFullPath(Path.Combine(here, "../../../content"));
}
