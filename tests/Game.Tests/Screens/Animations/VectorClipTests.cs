/*
 * Tests vector clips that get their symbols from an archive: loading, labels, the players that
 * drive them and objects linked to a part. The constructor builds the archive, then initialises
 * AssetBundleManager, then makes an empty clip; a loader added to the clip fills it over the
 * following frames. Load does this with "idle" as the default, while tests of the loading itself
 * add their own loader. The clip has a rate of 10, so one call of Tenths(1) is one frame of it.
 */
using System.Numerics;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Screens.Animations;

namespace Game.Tests.Screens.Animations;

public sealed class VectorClipTests : IDisposable
{
    private readonly TestContent m_content = new();
    private readonly VectorClip m_clip;

    public VectorClipTests()
    {
        m_content["archives/summons/owl.xml"] = """
            <VectorClip rate="10">
              <Symbol name="idle" frames="4"> <Part name="head" object="yes" scale="2 2" colour="#FFFFFF80"/> </Symbol>
              <Symbol name="attack" frames="6"> <Sequence name="hit" from="3" to="4"/> </Symbol>
            </VectorClip>
            """;
        m_content.Build();
        m_content.Wait(AssetBundleManager.Initialize()!);
        m_clip = new SceneObject("clip").Add<VectorClip>();
    }

    public void Dispose() => m_content.Dispose();

    private void Load()
    {
        // The names are set after the component is added, so the loader can only read them later,
        // while Until runs frames.
        var loader = m_clip.SceneObject.Add<VectorClipAssetBundleResourceLoader>();
        (loader.AssetBundleName, loader.AssetName, loader.DefaultTimelineName) = ("summons", "owl", "idle");
        m_content.Bench.Until(() => m_clip.Initialised);
    }

    private void Tenths(int count) => m_content.Bench.Frames(count, 0.1);

    [Fact]
    public void A_loading_clip_begins_with_what_was_asked_for_and_holds_its_archive()
    {
        LoggedErrors.Expect("Problem with movieClip");
        Assert.False(MovieClipAnimatedObject.StartAnim(m_clip, "attack", loop: false)); // nobody loads it
        var loader = m_clip.SceneObject.Add<VectorClipAssetBundleResourceLoader>();
        (loader.AssetBundleName, loader.AssetName, loader.DefaultTimelineName, loader.TargetFrameRate) = ("summons", "owl", "idle", 25);
        // False because "idle" is already the loader's default; "attack" differs and replaces it
        // as the first symbol.
        Assert.False(MovieClipAnimatedObject.StartAnim(m_clip, "idle", loop: true)); // it will anyway
        Assert.True(MovieClipAnimatedObject.StartAnim(m_clip, "attack", loop: false));
        Assert.True(MovieClipAnimatedObject.AnimationIsComplete(m_clip)); // nobody waits for what isn't there
        m_content.Bench.Until(() => m_clip.Initialised);
        // The loader's rate of 25 wins over the 10 in the archive's XML.
        Assert.Equal(("attack", 25, true), (m_clip.GetSymbolName(), m_clip.FrameRate, m_clip.Playing));
        Assert.Equal(1, AssetBundleManager.GetAssetBundle("summons")!.ReferenceCount);
        m_clip.SceneObject.DestroyNow();
        // The clip held the only reference, so destroying it also unloads the archive.
        Assert.Null(AssetBundleManager.GetAssetBundle("summons"));
    }

    [Theory]
    [InlineData("summons", "mole")]
    [InlineData("nowhere", "owl")]
    public void What_cant_be_loaded_shows_the_placeholder(string archive, string asset)
    {
        // Between them the two cases log both kinds of error: a missing asset in a good archive
        // and a missing archive.
        LoggedErrors.Expect("can't be loaded from", "'nowhere'");
        var loader = m_clip.SceneObject.Add<VectorClipAssetBundleResourceLoader>();
        (loader.AssetBundleName, loader.AssetName) = (archive, asset);
        m_content.Bench.Until(() => m_clip.Placeholder);
        // A placeholder has no labels, yet it reports them as reached so that nothing waits for
        // them forever.
        Assert.True(MovieClipAnimatedObject.AnimationReachedLabel(m_clip, "hit"));
        m_clip.SceneObject.DestroyNow();
        Assert.Null(AssetBundleManager.GetAssetBundle(archive));
    }

    [Fact]
    public void Symbols_and_labels_go_by_name()
    {
        Load();
        Assert.False(m_clip.SetSymbolName("fly", loop: false));
        // A refused symbol changes neither the current one nor its wrap mode.
        Assert.Equal(("idle", Wrap.Loop), (m_clip.Symbol, m_clip.Wrap));
        Assert.True(MovieClipAnimatedObject.StartAnim(m_clip, "attack", loop: false));
        Tenths(2);
        // "hit" covers frames 3 to 4, so it isn't reached at frame 2.
        Assert.Equal((2u, false, false, false), (m_clip.GetCurrentFrame(), m_clip.ReachedLabel("hit"), m_clip.ReachedLabel("miss"), m_clip.ReachedLastFrame()));
        Tenths(1);
        Assert.True(m_clip.ReachedLabel("hit"));
        Tenths(3);
        // Past its range "hit" no longer counts, while "miss", which the symbol doesn't have,
        // counts as reached at the last frame.
        Assert.Equal((false, true, true), (m_clip.ReachedLabel("hit"), m_clip.ReachedLabel("miss"), m_clip.ReachedLastFrame()));
        Tenths(1);
        // Once the clip has stopped, even "hit" counts as reached, so a late question still gets a
        // yes.
        Assert.Equal((false, true), (m_clip.Playing, m_clip.ReachedLabel("hit")));
    }

    [Fact]
    public void A_controller_plays_once_and_falls_back_to_its_idle_animation()
    {
        var player = m_clip.SceneObject.Add<VectorClipPlayerController>();
        player.SetIdleAnimation("idle");
        player.SetAnimation("attack"); // waits until the clip is there
        Load();
        Tenths(2);
        Assert.Equal(("attack", Wrap.Once, false), (m_clip.Symbol, m_clip.Wrap, player.IsIdle));
        // Ten tenths in all, more than the six frames of "attack", so the controller has gone back
        // to its looping idle animation.
        Tenths(8);
        Assert.Equal(("idle", Wrap.Loop, true), (m_clip.Symbol, m_clip.Wrap, player.IsIdle));
        // An unknown name must not leave the clip standing still.
        player.SetAnimation("fly");
        Tenths(8);
        Assert.Equal(("idle", true), (m_clip.Symbol, m_clip.Playing));
    }

    [Fact]
    public void A_random_player_keeps_its_pauses()
    {
        Load();
        // Loading starts the default symbol; without the stop, the first tenth would be taken for
        // a launch by the player.
        m_clip.Stop();
        var player = m_clip.SceneObject.Add<VectorClipRandomPlayer>();
        player.SetParams(5, 2, 1, 1);
        player.Launch();
        var begun = new List<int>();
        bool played = false;
        for (int tenth = 1; tenth <= 70; tenth++)
        {
            Tenths(1);
            // Counts only the change from still to playing, so a run of several frames gives one
            // entry.
            if (m_clip.Playing && !played)
                begun.Add(tenth);
            played = m_clip.Playing;
        }
        // Starts near 50 and 64 fit into the 70 tenths; a third would come near 78.
        Assert.Equal(2, begun.Count);
        Assert.InRange(begun[0], 50, 51); // the upper bound is raised to the lower one
        Assert.InRange(begun[1] - begun[0], 14, 15); // four frames and a second
    }

    [Fact]
    public void A_linked_clip_stands_in_for_a_part()
    {
        Load();
        var head = m_clip.Transform[0].Get<VectorClipSymbol>()!;
        var other = new SceneObject("other");
        other.Transform.SetParent(head.Transform, keepWorld: false);
        var (clip, link) = (other.Add<VectorClip>(), other.Add<VectorClipSymbolLink>());
        Tenths(1);
        // The child's scale of 0.5 undoes the part's scale of 2, so the linked clip keeps its own
        // size while the part itself is hidden.
        Assert.Equal((false, new Vector3(0.5f, 0.5f, 1)), (head.Visible, other.Transform.LocalScale));
        // It takes over the part's alpha: 80 in hexadecimal is 128 of 255, about 0.5.
        Assert.Equal(0.5f, clip.GetAlpha(), 2);
        link.Detach();
        // Detaching renames the part as well, and leaves the linked object inactive and without a
        // parent.
        Assert.Equal(("head_deleted", null, false), (head.Name, other.Transform.Parent, other.Active));
    }
}
