/*
 * Builds vector clips from XML and checks how they play and which mistakes the builder reports.
 * Both tests write Puppet.xml into the ContentFolder and call Build. The first then loads a
 * template that refers to the clip and steps the bench through time, while the second only reads
 * the log.
 */
using Engine;

namespace ContentBuilder.Tests;

public sealed class VectorClipTests : IDisposable
{
    private readonly ContentFolder m_folder = new();

    /// <summary>
    /// Gives each test the sprite "dot", which the parts refer to by its file name.
    /// </summary>
    public VectorClipTests() => m_folder["looks/dot.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100"/>""";

    public void Dispose() => m_folder.Dispose();

    [Fact]
    public void A_puppet_is_read_and_played_by_a_template()
    {
        m_folder["looks/Puppet.xml"] = """
            <VectorClip rate="10">
              <Symbol name="idle" frames="4"/>
              <Symbol name="jump" frames="20">
                <Sequence name="up" from="2" to="9"/>
                <Part symbol="body" at="1 0"> <Track field="at" keys="1:1,0 11:1,5" ease="OutQuad"/> <Track field="visible" keys="1:yes 15:no"/> </Part>
              </Symbol>
              <Symbol name="body"> <Part sprite="dot" turn="90"/> </Symbol>
            </VectorClip>
            """;
        m_folder["looks/Stage.xml"] = """<Template> <VectorClip asset="Puppet" symbol="jump" wrap="Once"/> </Template>""";
        m_folder.Build();
        var looks = m_folder.Wait(Archive.Open("looks"));
        var clip = m_folder.Wait(looks.LoadAsync<SceneObject>("Stage")).Copy().Get<VectorClip>()!;
        Assert.Equal(("jump", 20u, 10, new VectorSequence("up", 2, 9)), (clip.Symbol, clip.FrameCount, clip.FrameRate, clip.Sequences[0]));
        // The first step shows frame 1 without moving on. At 10 frames a second each further step
        // of 0.1 seconds is one frame, so five more lead to frame 6.
        m_folder.Bench.Frames(1, 0.1);
        m_folder.Bench.Frames(5, 0.1);
        // Frame 6 is halfway between the keys 1 and 11, where OutQuad gives 1 - 0.5² = 0.75, and
        // 0.75 of 5 is 3.75. The sprite of 200 by 100 is turned by 90 degrees, hence 1 wide and 2
        // high.
        Assert.Equal((1, 3.75f, 1, 2), (Round(clip.Bounds.Centre.X), Round(clip.Bounds.Centre.Y), Round(clip.Bounds.Size.X), Round(clip.Bounds.Size.Y)));
        m_folder.Bench.Frames(10, 0.1);
        // Frame 16 lies behind the key that hides the part at 15, so the bounds are empty, though
        // the clip plays on to frame 20.
        Assert.Equal((true, 0), (clip.Playing, Round(clip.Bounds.Size.X)));

        static float Round(float value) => MathF.Round(value, 3);
    }

    /// <summary>
    /// Columns count from the start of the file, in which the VectorClip tag takes the first 12. An
    /// element is placed at its name, behind the bracket, so the first Symbol is at 14; a wrong
    /// attribute is placed at the attribute itself.
    /// </summary>
    [Theory]
    [InlineData("""<Symbol name="a"> <Part symbol="b"/> </Symbol> <Symbol name="b"> <Part symbol="a"/> </Symbol>""", "(1,14): The symbol a is a part of itself")]
    [InlineData("""<Symbol name="idle"> <Part symbol="idel"/> </Symbol>""", "(1,40): This file has no symbol idel; did you mean idle?")]
    [InlineData("""<Symbol name="a"> <Part at="1 1"/> </Symbol>""", "(1,32): A Part shows a sprite or a symbol")]
    [InlineData("""<Symbol name="a"> <Part sprite="dot"> <Track field="trun" keys="1:0"/> </Part> </Symbol>""", "(1,58): A Part has no 'trun' to move; did you mean turn?")]
    [InlineData("""<Symbol name="a" frames="5"> <Sequence name="s" from="4" to="6"/> </Symbol>""", "(1,43): A sequence lies within the frames 1 to 5")]
    [InlineData("", "(1,2): A VectorClip needs a Symbol")]
    public void Mistakes_are_told_with_their_place(string symbols, string message)
    {
        m_folder["looks/Puppet.xml"] = $"<VectorClip>{symbols}</VectorClip>";
        Assert.Contains("Puppet.xml" + message, m_folder.Build());
    }
}
