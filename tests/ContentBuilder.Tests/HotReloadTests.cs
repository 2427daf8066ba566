/*
 * Checks that rebuilt content reaches a program that is already running. The constructor switches
 * reloading on, writes a small page with its looks, builds it and opens its archive. Each test
 * then rewrites source files, builds beside the open archives, calls HotReload.Apply, and looks at
 * live copies, at loaded assets or at the screen. Apply gives false where live copies took in
 * every change, and true where a new object waits for the next copy.
 */
using Engine;

namespace ContentBuilder.Tests;

public sealed class HotReloadTests : IDisposable
{
    /// <summary>
    /// Drawn offscreen, because the first test compares the pixels of whole frames.
    /// </summary>
    private readonly ContentFolder m_folder = new(GraphicsMode.Offscreen);
    private readonly Archive m_archive;

    public HotReloadTests()
    {
        // The switch is static and outlives this instance, so Dispose has to turn it off for the
        // tests that follow.
        HotReload.Enabled = true;
        m_folder["looks/Main.xml"] = """<Font file="Inter-Medium"/>""";
        m_folder["looks/looks.xml"] = """<Styles> <Value name="ink" is="#FFFFFFFF"/> </Styles>""";
        m_folder["looks/box.svg"] = Box("red");
        // "$ink" is looked up in looks.xml, and "{text=}" is filled by the text attribute that the
        // page gives to Plate. The label therefore depends on three files.
        m_folder["looks/Plate.xml"] = """<Template> <Image sprite="box" size="400 100"> <Text font="Main" colour="$ink" fontSize="52" anchor="fill" value="{text=}"/> </Image> </Template>""";
        Write("Keep playing");
        Assert.StartsWith("Built", m_folder.Build());
        new SceneObject("camera").Add<Camera>().Transform.Position = new(0, 0, -100);
        m_archive = m_folder.Wait(Archive.Open("page"));
    }

    public void Dispose()
    {
        HotReload.Enabled = false;
        m_folder.Dispose();
    }

    private static string Box(string colour) => $"""<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64"><rect width="64" height="64" fill="{colour}"/></svg>""";

    /// <summary>
    /// The canvas gets Plate as child 0 and "code" as child 1; what is passed as more comes after
    /// them.
    /// </summary>
    private void Write(string text, string more = "") => m_folder["archives/page/Page.xml"]
        = $"""<Template> <Canvas kind="Screen"> <Plate text="{text}"/> <Text name="code" font="Main" value="old"/> {more} </Canvas> </Template>""";

    [Fact]
    public void Only_what_changed_reaches_live_copies_again_and_again()
    {
        var page = m_archive.Load<SceneObject>("Page")!.Copy();
        var (label, code) = (page.Below<Text>()!, page.Transform[1].SceneObject.Get<Text>()!);
        var picture = page.Below<Image>()!.Sprite!;
        // The page says "old" in every build, so this value has to outlive each reload: what did
        // not change in the source must not be written again.
        code.Value = "set by code";
        m_folder.Bench.Frames(3);
        byte[] before = Drawing.ReadScreen();

        m_folder["looks/box.svg"] = Box("blue");
        m_folder["looks/looks.xml"] = """<Styles> <Value name="ink" is="#00FF00FF"/> </Styles>""";
        Write("Changed text");
        Assert.StartsWith("Built", m_folder.BuildBeside());
        Assert.False(HotReload.Apply());
        m_folder.Bench.Frames(3);
        Assert.Equal(("Changed text", "set by code", new Colour(0, 1, 0)), (label.Value, code.Value, label.Colour));
        // The sprite stays the same object while its picture turns blue, so whoever holds a
        // reference to it sees the new picture.
        Assert.Same(picture, page.Below<Image>()!.Sprite);
        Assert.NotEqual(before, Drawing.ReadScreen());

        // The way back to the first content must give the first frame byte for byte, which also
        // shows that a second reload works on what the first one left.
        m_folder["looks/box.svg"] = Box("red");
        m_folder["looks/looks.xml"] = """<Styles> <Value name="ink" is="#FFFFFFFF"/> </Styles>""";
        Write("Keep playing");
        m_folder.BuildBeside();
        Assert.False(HotReload.Apply());
        m_folder.Bench.Frames(3);
        Assert.Equal(before, Drawing.ReadScreen());
    }

    [Fact]
    public void What_is_made_anew_still_refers_to_the_others()
    {
        m_folder["archives/page/Soup.xml"] = """<Recipe parts="Water"/>""";
        m_folder["archives/page/Water.xml"] = """<Recipe minutes="1"/>""";
        m_folder.BuildBeside();
        HotReload.Apply();
        var soup = Archive.Opened("page")!.Load<Recipe>("Soup")!;
        var water = soup.Parts[0];
        // Water is left as it was, so Soup must take its new minutes in place and keep pointing at
        // the same Water object.
        m_folder["archives/page/Soup.xml"] = """<Recipe parts="Water" minutes="30"/>""";
        m_folder.BuildBeside();
        HotReload.Apply();
        Assert.Equal(30, soup.Minutes);
        Assert.Same(water, soup.Parts[0]);
        Assert.Same(water, Archive.Opened("page")!.Load<Recipe>("Water"));
    }

    [Fact]
    public void New_objects_show_at_the_next_copy_and_a_mistake_changes_nothing()
    {
        var page = m_archive.Load<SceneObject>("Page")!.Copy();
        // The canvas grows from two children to three. The live copy keeps its two, and a fresh
        // copy has all three.
        Write("New", "<Image/>");
        m_folder.BuildBeside();
        Assert.True(HotReload.Apply());
        Assert.Equal(2, page.Transform.Count);
        Assert.Equal(3, Archive.Opened("page")!.Load<SceneObject>("Page")!.Copy().Transform.Count);
        // No such element exists, so nothing is built, and Apply leaves the template with the text
        // "New".
        Write("Newer", "<Imgae/>");
        Assert.Contains("Page.xml(1,", m_folder.BuildBeside());
        HotReload.Apply();
        Assert.Equal("New", Archive.Opened("page")!.Load<SceneObject>("Page")!.Below<Text>(inactive: true)!.Value);
    }
}
