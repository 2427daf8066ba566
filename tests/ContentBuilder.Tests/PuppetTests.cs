/*
 * Checks how a rig moves a picture that is cut into groups, and what the build says when picture,
 * puppet and rig don't fit. The constructor writes a picture and a family of rigs into a
 * ContentFolder; a test then adds or replaces the files of imp and calls Build, which returns its
 * log. The first test also opens the built archive and measures the clip's bounds at chosen
 * frames, while the others look for a message in the log. xUnit makes a new instance for each
 * case, so no file reaches the next one.
 */
using Engine;

namespace ContentBuilder.Tests;

public sealed class PuppetTests : IDisposable
{
    private readonly ContentFolder m_folder = new();

    public PuppetTests()
    {
        // The feet stand at 100 93. A body of 40 by 50, and above it a hand on the right and an ear on the left.
        m_folder["looks/imp.svg"] = """
            <svg xmlns="http://www.w3.org/2000/svg" width="200" height="100" viewBox="0 0 200 100">
              <g id="body"><path d="M80 43h40v50h-40z"/></g>
              <g id="hand"><path d="M120 43h20v10h-20z"/></g>
              <g id="ear-2"><path d="M80 33h10v10h-10z"/></g>
            </svg>
            """;
        m_folder["looks/string.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="10" height="10"/>""";
        m_folder["pictures/rigs/all.xml"] = """
            <Rig>
              <Part name="arm" on="body" pivot="0 0"/>
              <Part name="string" sprite="string" on="body"/>
              <Motion name="idle" frames="20"> <Part name="body"> <Track field="at" keys="1:0,0 11:0,1 21:0,0"/> </Part> </Motion>
              <Motion name="jump" frames="10">
                <Sequence name="up" from="5" to="6"/>
                <Part name="path"> <Track field="at" keys="1:0,0 6:1,0.5"/> </Part>
                <Part name="figure"> <Track field="scale" keys="1:1,1 6:1,2"/> </Part>
              </Motion>
            </Rig>
            """;
        // Goes on from the rig all: its jump adds a turn of the arm and keeps the path, the
        // figure's scale and the sequence up from there.
        m_folder["pictures/rigs/tall.xml"] = """
            <Rig rig="all">
              <Motion name="jump"> <Part name="arm"> <Track field="turn" keys="1:0 6:90"/> </Part> </Motion>
              <Motion name="hang"> <Part name="string"> <Track field="scale" keys="1:1,20"/> </Part> </Motion>
            </Rig>
            """;
        // These run in circles: snake names itself, hen and egg name each other. They can lie
        // beside the good rigs because the build doesn't complain of them while no puppet uses
        // them.
        m_folder["pictures/rigs/snake.xml"] = """<Rig rig="snake"/>""";
        m_folder["pictures/rigs/hen.xml"] = """<Rig rig="egg"/>""";
        m_folder["pictures/rigs/egg.xml"] = """<Rig rig="hen"/>""";
    }

    public void Dispose() => m_folder.Dispose();

    [Fact]
    public void A_picture_moves_as_its_rig_says()
    {
        m_folder["looks/imp.xml"] = """<Puppet rig="tall" tempo="2" spring="2"> <Part name="hand" as="arm" joint="120 53"/> </Puppet>""";
        Assert.DoesNotContain("mistake", m_folder.Build());
        var looks = m_folder.Wait(Archive.Open("looks"));
        var puppet = m_folder.Wait(looks.LoadAsync<VectorClipAsset>("imp"));
        var clip = new SceneObject("imp").Add<VectorClip>();
        clip.AutoPlay = false;

        // It breathes twice as fast as its rig, and is its picture as long as nothing has moved.
        Show("idle", 1);
        // A unit is 100 pixels, counted from the feet: the left edge is (80 - 100) / 100 = -0.2,
        // the top (93 - 33) / 100 = 0.6. Tempo 2 makes 10 frames of the rig's 20.
        Assert.Equal(((-0.2f, 0, 0.4f, 0.6f), 10u), (Box(), clip.FrameCount));
        Show("idle", 6);
        // Five frames on at tempo 2 are ten of the rig's, which is its key 11: the body is 1 up.
        Assert.Equal((-0.2f, 1, 0.4f, 1.6f), Box());

        // Three times as high and no longer on its spot; the hand, on the body's edge, is raised.
        Show("jump", 6);
        // Spring 2 doubles what the scale adds, 1 + (2 - 1) * 2 = 3, so 0.6 becomes 1.8 and
        // reaches from 0.5 to 2.3. The right edge is 0.2 + 1, not 0.4 + 1, because the hand has
        // turned in over the body.
        Assert.Equal(("up", (0.8f, 0.5f, 1.2f, 2.3f)), (clip.Sequences[0].Name, Box()));
        Show("jump1", 6);
        // The same jump with the path's 0.5 taken downwards.
        Assert.Equal((0.8f, -0.5f, 1.2f, 1.3f), Box());

        // What isn't in the picture is only there when it is moved.
        Show("hang", 1);
        // The string is 10 pixels high, and 0.1 * 20 = 2 is more than the figure's own 0.6.
        Assert.Equal(2, MathF.Round(clip.Bounds.Size.Y, 1));

        void Show(string motion, uint frame)
        {
            clip.Initialise(puppet, puppet.Find(motion));
            clip.GoTo(frame);
        }

        (float Left, float Bottom, float Right, float Top) Box()
        {
            var (min, max) = (clip.Bounds.Centre - clip.Bounds.Size / 2, clip.Bounds.Centre + clip.Bounds.Size / 2);
            return (Round(min.X), Round(min.Y), Round(max.X), Round(max.Y));
        }

        // A tiny negative number rounds to -0; adding 0 makes it a plain 0.
        static float Round(float value) => MathF.Round(value, 2) + 0f;
    }

    /// <summary>
    /// Columns count from 1 and point at the name of an attribute or, behind its bracket, of an
    /// element. A circle is told in the file that closes it: hen goes on from egg, and egg's rig
    /// leads back to hen.
    /// </summary>
    [Theory]
    [InlineData("""<Puppet rig="tal"/>""", "imp.xml(1,9): There is no rig 'tal'; did you mean tall?")]
    [InlineData("""<Puppet> <Part name="hnad"/> </Puppet>""", "imp.xml(1,11): content/looks/imp.svg has no group 'hnad'; did you mean hand?")]
    [InlineData("""<Puppet> <Motion name="idle"> <Part name="body"> <Track field="at" keys="1:0"/> </Part> </Motion> </Puppet>""", "imp.xml(1,68): '0' are no two numbers")]
    [InlineData("""<Puppet> <Motion name="idle"> <Part name="body"> <Track field="size" keys="1:0"/> </Part> </Motion> </Puppet>""", "A Part has no 'size' to move")]
    [InlineData("""<Puppet> <Motion name="idle"/> <Motion name="idle"/> </Puppet>""", "imp.xml(1,33): There is another Motion 'idle' above")]
    [InlineData("""<Puppet> <Part name="hand" on="hand"/> </Puppet>""", "imp.xml(1,28): The part hand hangs on itself")]
    [InlineData("""<Puppet rig="snake"/>""", "snake.xml(1,6): The rig snake would go on from itself here")]
    [InlineData("""<Puppet rig="hen"/>""", "egg.xml(1,6): The rig hen would go on from itself here")]
    [InlineData("""<Puppet tempo="0"/>""", "imp.xml(1,9): '0' is no number above 0")]
    public void Mistakes_are_told_with_their_place(string puppet, string message)
    {
        m_folder["looks/imp.xml"] = puppet;
        Assert.Contains(message, m_folder.Build());
    }

    [Theory]
    [InlineData("""<path d="M0 0h9v9z"/>""", "Each part of a puppet is a group with an id")]
    [InlineData("""<g id="body"/>""", "This part is empty")]
    [InlineData("""<g id="a"><path d="M0 0h9v9z"/></g><g id="a"><path d="M0 0h9v9z"/></g>""", "There are two parts 'a'")]
    public void A_picture_must_come_apart(string picture, string message)
    {
        m_folder["looks/imp.svg"] = $"""<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100">{picture}</svg>""";
        m_folder["looks/imp.xml"] = """<Puppet rig="all"/>""";
        Assert.Contains(message, m_folder.Build());
    }
}
