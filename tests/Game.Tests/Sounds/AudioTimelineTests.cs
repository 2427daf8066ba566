/*
 * Checks that a creature's sounds begin on the right frames of its animation, at other speeds,
 * after restarts and after a pause. Begin loads the banks and the creature's archive and ties the
 * timeline controller to the clip. Hear then steps the bench and notes the clip's frame whenever a
 * new instance of a sound turns up. The instances already met are kept for the whole test, so a
 * sound that rings on into a later Hear is not counted again if an earlier one noted it.
 */
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Screens.Animations;
using Corvane.ZEP.Sounds;

namespace Game.Tests.Sounds;

/// <summary>A shipped creature, heard while it moves.</summary>
public sealed class AudioTimelineTests : IDisposable
{
    /// <summary>
    /// Names the creature's archive and its clip, and with "-sounds" added its timeline.
    /// </summary>
    private const string CREATURE = "door-mouse";

    private readonly GameBench m_game = new(GraphicsMode.None);
    private readonly VectorClip m_clip = new SceneObject("creature").Add<VectorClip>();
    private readonly HashSet<EventInstance> m_known = [];
    private VectorClipAudioTimelineController m_sounds = null!;

    public void Dispose() => m_game.Dispose();

    [Theory]
    [InlineData(1, 1)]
    [InlineData(2, 1)]
    [InlineData(1, 2)]
    public void Steps_fall_on_their_frames_however_fast_it_walks(int rate, int scale)
    {
        Begin();
        m_clip.FrameRate *= rate;
        Clock.Scale = scale;
        m_clip.SetSymbolName("walk", loop: true);
        // Doubling either the clip's rate or the clock halves the bench frames, 66 to 33, so the
        // same stretch of the walk is covered and the same five steps are expected.
        Assert.Equal([7u, 12, 7, 12, 7], Hear("step", frames: 66 / rate / scale));
    }

    [Fact]
    public void A_blow_is_heard_once_and_what_was_missed_stays_unheard()
    {
        Begin();
        m_clip.SetSymbolName("attack1", loop: false);
        Assert.Equal([6u], Hear("swing", frames: 90));

        // Begun again before its end, it plays from the start and skips the rest of the last time.
        m_clip.SetSymbolName("attack1", loop: false);
        Assert.Equal([6u], Hear("swing", frames: 24));
        // Cuts the second run short before its step. A single 18 below shows that the lost step is
        // not played late.
        m_clip.SetSymbolName("attack1", loop: false);
        Assert.Equal([18u], Hear("step", frames: 90));

        m_clip.SetSymbolName("walk1", loop: true);
        m_sounds.Enabled = false;
        // The step on frame 7 passes while the controller is off. Switched on at 9, it goes on
        // with 12 and doesn't make up for 7, which is heard only on the next round.
        m_game.Bench.Until(() => m_clip.Frame == 9);
        m_sounds.Enabled = true;
        Assert.Equal([12u, 7], Hear("step", frames: 27));
    }

    private void Begin()
    {
        LoggedErrors.Expect("created without data"); // templates have it switched off until it follows something
        AssetBundleManager.Initialize();
        m_game.Until(() => AssetBundleManager.Initialized);
        var loading = ZepMain.AudioManager!.Run(Load());
        m_game.Until(() => !loading.Running, "the banks");
        // The coroutine above has loaded this archive, which the immediate loads below rely on.
        string archive = AssetBundleUtility.GetSummonBundleName(CREATURE);
        m_clip.Initialise(AssetBundleManager.LoadAssetImmediate<VectorClipAsset>(archive, CREATURE)!, 0);
        m_sounds = m_clip.SceneObject.Add<VectorClipAudioTimelineController>();
        m_sounds.Enabled = false;
        // Nothing here enables the controller again, so it is Follow that has to switch it on.
        m_sounds.Follow(m_clip, AssetBundleManager.LoadAssetImmediate<AudioTimelineData>(archive, CREATURE + "-sounds"));
        m_game.Bench.Frames(2);
        Assert.True(m_sounds.Initialized);

        System.Collections.IEnumerator Load()
        {
            yield return ZepMain.AudioManager!.Initialize("EN");
            yield return ZepMain.AudioManager.LoadBanks(AudioConfiguration.Category.Fight);
            yield return AssetBundleManager.LoadAssetBundle(AssetBundleUtility.GetSummonBundleName(CREATURE));
        }
    }

    /// <summary>The clip's frames in which a sound began.</summary>
    private List<uint> Hear(string sound, int frames)
    {
        var heard = new List<uint>();
        for (int i = 0; i < frames; i++)
        {
            m_game.Bench.Frames();
            // Add returns true only for an instance not met before, so it serves as the filter.
            // The frame is read after the step, and two instances begun together give two entries.
            heard.AddRange(SoundSystem.Playing("event:/fight/" + sound).Where(m_known.Add).Select(_ => m_clip.Frame));
        }
        return heard;
    }
}
