/*
 * Runs the content build on a small folder of content and checks its log and what it leaves in the
 * output. xUnit makes a new instance for each case, so the constructor writes and builds the
 * folder anew and Dispose clears it away. Most tests then change a file through m_folder, build
 * again and read the log, so they see a second build on top of a finished one. Where the output
 * itself matters, Archives() turns it into lines that can be compared. Two tests leave the build
 * aside and call ServerFiles and KeptFiles directly.
 */
using Engine.ContentBuilder;
using SkiaSharp;

namespace ContentBuilder.Tests;

public sealed class BuildTests : IDisposable
{
    private readonly ContentFolder m_folder = new();

    public BuildTests()
    {
        // These files lean on each other by name: imp.xml names the rig, the rig's sound names an
        // event of the bank, the bank names a.sound, and the page names star-icon. Renaming one
        // means changing those that point to it. The pattern here holds both icons to 20 by 10.
        m_folder["project.xml"] = """<Project> <Size pictures="looks/*-icon" size="20 10"/> </Project>""";
        m_folder["looks/imp.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100"><g id="body"><path d="M80 43h40v50h-40z"/></g></svg>""";
        m_folder["looks/imp.xml"] = """<Puppet rig="all"/>""";
        // Only the width is given; the height of 10 follows from the viewBox, 20 to 10.
        m_folder["looks/sun-icon.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="20px" viewBox="0 0 20 10"><path d="M1 1h9v8z"/></svg>""";
        m_folder["pictures/rigs/all.xml"] = """<Rig> <Motion name="idle" frames="20"> <Sound frame="3" event="event:/a"/> </Motion> </Rig>""";
        m_folder["archives/data/audio/Bank.xml"] = """<Bank name="all"> <Event path="event:/a" bus="sound_design" files="a.sound"/> </Bank>""";
        m_folder["archives/data/audio/a.sound"] = "<Sound> <Tone note='A4'/> </Sound>";
        m_folder["looks/star-icon.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="20px" viewBox="0 0 20 10"><path d="M5 1h9v8z"/></svg>""";
        m_folder["looks/sprites.xml"] = """<Sprites> <Sprite name="*-icon" alone="yes"/> </Sprites>""";
        m_folder["archives/ui/page/Page.xml"] = """<Template> <Object name="page"> <Object is="Canvas" name="sun"/> <RawImage name="star" texture="star-icon"/> </Object> </Template>""";
        m_folder["texts/all.tsv"] = "key\tEN\nA\tOne\nUI_BACK\tBack\n";
        // Tests count on this build having ended well: it fills the output and makes the
        // .build/turn file that one of them opens.
        m_folder.Build();
    }

    public void Dispose() => m_folder.Dispose();

    /// <summary>What is kept from one build to the next must never be what another change has made wrong.</summary>
    [Theory]
    [InlineData("texts/all.tsv", "key\tEN\nA\tTwo\n")]
    [InlineData("looks/imp.svg", """<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100"><g id="body"><path d="M80 43h20v50h-40z"/></g></svg>""")]
    [InlineData("looks/imp.xml", """<Puppet rig="all" tempo="2"/>""")]
    [InlineData("looks/sprites.xml", """<Sprites> <Sprite name="*-icon" alone="no"/> </Sprites>""")]
    [InlineData("pictures/rigs/all.xml", """<Rig> <Motion name="idle" frames="30"/> </Rig>""")]
    [InlineData("archives/data/audio/a.sound", "<Sound> <Tone note='A5'/> </Sound>")]
    [InlineData("archives/ui/page/Page.xml", """<Template> <Object name="page"/> </Template>""")]
    public void After_a_change_all_is_as_if_built_from_nothing(string file, string text)
    {
        m_folder[file] = text;
        Assert.DoesNotContain("mistake", m_folder.Build());
        // This is a finished list, not a query, so it still holds the state after the change once
        // the output is deleted.
        var after = Archives();
        // The .build folder lies in the output and goes with it, so the next build finds nothing
        // there to reuse.
        Directory.Delete(m_folder.Output, recursive: true);
        m_folder.Build();
        Assert.Equal(Archives(), after);
    }

    /// <summary>A file then stands where a folder is needed, or the other way round.</summary>
    [Fact]
    public void An_archive_can_be_divided_and_joined_again()
    {
        // Files directly in ui make one archive, ui; files in ui/one and ui/two make two, for
        // which ui must be a folder. The steps go back and forth between these, once a level
        // deeper, and end with no files, when no ui archive may be left.
        string[][] steps = [["ui/a.txt", "ui/b.txt"], ["ui/one/a.txt", "ui/two/b.txt"], ["ui/a.txt", "ui/b.txt"], ["ui/one/deep/a.txt", "ui/two/b.txt"], []];
        // The page would add an archive ui/page to every step.
        m_folder.Delete("archives/ui/page/Page.xml");
        foreach (string[] files in steps)
        {
            foreach (string file in files)
                m_folder["archives/" + file] = "x";
            Assert.DoesNotContain("mistake", m_folder.Build());
            // For the second step both sides are ui/one and ui/two: the folders of the files on
            // one side, the archive paths without key and leading folders on the other.
            Assert.Equal(files.Select(static f => Path.GetDirectoryName(f)!).Distinct().Order(), 
                Archives().Where(static a => a.Contains("/ui")).Select(static a => a.Split(' ')[0]["streaming/AssetBundles/".Length..]));
            // Deleted only after the build, so the next one meets the old files' absence and the
            // new files at once.
            foreach (string file in files)
                m_folder.Delete("archives/" + file);
        }
    }

    /// <summary>It reads the records once, and without them nobody can sign in.</summary>
    [Fact]
    public void A_server_that_starts_while_the_content_is_built_finds_its_records()
    {
        const int RECORDS = 30, BUILDS = 100;
        string root = Directory.CreateTempSubdirectory("records-").FullName, from = Path.Combine(root, "content"), to = Path.Combine(root, "server");
        try
        {
            Directory.CreateDirectory(Path.Combine(from, "cards"));
            string[] names = [.. Enumerable.Range(0, RECORDS).Select(static i => Path.Combine("cards", $"{i}.json"))];
            Write(0);
            // The first copy ends before any reading starts, so a file missing later can only be
            // the doing of a later copy.
            ServerFiles.Copy(from, to);
            var building = Task.Run(() =>
            {
                for (int i = 1; i <= BUILDS; i++)
                {
                    Write(i);
                    ServerFiles.Copy(from, to);
                }
            });
            // Reads at least once, even if all copies are already done. A missing file throws, and
            // an empty one doesn't start with "record", so both fail the test.
            do
                Assert.All(names, name => Assert.StartsWith("record", File.ReadAllText(Path.Combine(to, name))));
            while (!building.IsCompleted);
            // A task that threw also counts as completed and would end the loop above.
            Assert.True(building.IsCompletedSuccessfully);
            File.Delete(Path.Combine(from, names[0]));
            ServerFiles.Copy(from, to);
            // A record gone from the source must go from the server too, and any other file left
            // behind by the copying would show up in this list.
            Assert.Equal(names.Skip(1).Order(), Directory.EnumerateFiles(to, "*", SearchOption.AllDirectories).Select(f => Path.GetRelativePath(to, f)).Order());

            void Write(int build)
            {
                foreach (string name in names)
                    File.WriteAllText(Path.Combine(from, name), $"record {build}");
            }
        }
        finally
        {
            Directory.Delete(root, recursive: true);
        }
    }

    [Fact]
    public void What_is_asked_for_each_day_is_kept()
    {
        string folder = Path.Combine(m_folder.Output, "kept"), file = Path.Combine(folder, "old");
        byte[] made = new KeptFiles(folder).Get("old", static () => [1])!;
        File.SetLastWriteTimeUtc(file, DateTime.UtcNow.AddDays(-2));
        // The second maker gives null, so these bytes can only come from what was kept. Asking
        // must also leave a trace on disk, because the Tidy below belongs to another object and
        // has to spare a file dated two days back.
        Assert.Equal(made, new KeptFiles(folder).Get("old", static () => null));
        new KeptFiles(folder).Tidy();
        Assert.True(File.Exists(file));
        // Dated back again, but this time nobody asks for it before Tidy.
        File.SetLastWriteTimeUtc(file, DateTime.UtcNow.AddDays(-2));
        new KeptFiles(folder).Tidy();
        Assert.False(File.Exists(file));
    }

    [Fact]
    public void A_picture_of_another_size_or_an_empty_one_is_a_mistake()
    {
        m_folder["looks/sun-icon.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><path d="M1 1h9v8z"/></svg>""";
        Assert.StartsWith("content/looks/sun-icon.svg(1,1): The picture is 40 by 20, and those of this folder are 20 by 10", m_folder.Build());
        // The size is right this time, so only the emptiness is left to tell.
        m_folder["looks/sun-icon.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="20" height="10"><g id="sun"/></svg>""";
        Assert.StartsWith("content/looks/sun-icon.svg(1,1): Nothing is drawn in this picture", m_folder.Build());
    }

    [Theory]
    [InlineData("<text x='1' y='9'>Bat</text>", "(2,2): A picture can't have <text>: its font may not be there; turn it into a path")]
    [InlineData("<filter id='f'/>", "(2,2): A picture can't have <filter>")]
    [InlineData("<use href='#wng'/><path id='wing' d='M1 1h9v8z'/>", "(2,6): Nothing in the picture has the id 'wng'; did you mean wing?")]
    [InlineData("<path clip-path='url(#win)' d='M1 1h9v8z'/>", "(2,7): Nothing in the picture has the id 'win'")]
    [InlineData("<use href='file:///secret.svg#a'/>", "(2,6): A picture can only use what is drawn in it")]
    public void What_would_be_left_out_of_a_picture_is_told(string drawn, string told)
    {
        m_folder["looks/bat.svg"] = $"""<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><path d="M1 1h9v8z"/>{"\n"}{drawn}</svg>""";
        Assert.Contains("content/looks/bat.svg" + told, m_folder.Build());
    }

    [Fact]
    public void A_key_that_players_would_read_is_told_where_it_is_written()
    {
        m_folder["looks/Sign.xml"] = """<Template> <Object> <Text name="label" value="{text=}"/> </Object> </Template>""";
        // The mistake belongs to the value given here, at column 9 of the second line, and not to
        // Sign.xml, where it ends up in the label.
        m_folder["archives/ui/page/Page.xml"] = """
            <Template>
              <Sign text="UI_BACK"/>
            </Template>
            """;
        Assert.StartsWith("content/archives/ui/page/Page.xml(2,9): Players would read UI_BACK itself", m_folder.Build());
        m_folder["archives/ui/page/Page.xml"] = """<Template> <Sign> <Set at="label" TextTranslator.key="UI_BACK"/> </Sign> </Template>""";
        Assert.StartsWith("Built", m_folder.Build());
    }

    [Fact]
    public void A_wrong_value_for_a_template_is_told_where_it_is_given()
    {
        // The value passes through two templates: "sum" goes from the page to Sign, from there to
        // Badge, and becomes sum-icon. With the default, sun, both templates are right by
        // themselves, so the log must hold this one mistake alone.
        m_folder["looks/Badge.xml"] = """<Template> <Image name="badge" size="20 10" sprite="{look=sun}-icon"/> </Template>""";
        m_folder["looks/Sign.xml"] = """<Template> <Badge name="sign" look="{look=sun}"/> </Template>""";
        m_folder["archives/ui/page/Page.xml"] = """
            <Template>
              <Sign look="sum"/>
            </Template>
            """;
        Assert.Equal("content/archives/ui/page/Page.xml(2,9): There is no Sprite 'sum-icon'; did you mean sun-icon?\n1 mistake; nothing was built.", m_folder.Build());
    }

    /// <summary>Pictures are drawn last, so without a look at them a mistake elsewhere would hide them.</summary>
    [Fact]
    public void A_broken_picture_is_told_beside_other_mistakes()
    {
        m_folder["looks/moon.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><g></svg>""";
        m_folder["looks/torn.png"] = "no picture";
        m_folder["looks/huge.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="60000" height="60000"><path d="M1 1h9v8z"/></svg>""";
        m_folder["archives/ui/page/Page.xml"] = """<Template> <Nothing/> </Template>""";
        // One build has to tell all four; their order is left open.
        string log = m_folder.Build();
        Assert.Contains("content/looks/moon.svg(1,", log);
        Assert.Contains("content/looks/torn.png(1,", log);
        Assert.Contains("content/looks/huge.svg(1,1): The picture is 60000 by 60000 pixels", log);
        Assert.Contains("Page.xml(1,", log);
    }

    [Theory]
    [InlineData(SKEncodedImageFormat.Png)]
    [InlineData(SKEncodedImageFormat.Jpeg)]
    [InlineData(SKEncodedImageFormat.Webp)]
    public void Half_a_picture_is_a_mistake(SKEncodedImageFormat format)
    {
        using var bitmap = new SKBitmap(200, 200);
        // Each pixel gets its own colour, made opaque by the top byte: pixel 1 is 7919, red 0,
        // green 30, blue 239. Such noise packs badly, so half the file lacks a good part of the
        // picture.
        bitmap.Pixels = [.. Enumerable.Range(0, 200 * 200).Select(static i => new SKColor((uint)(i * 7919) | 0xFF000000))];
        byte[] whole = bitmap.Encode(format, 90).ToArray();
        string file = $"looks/noise.{format.ToString().ToLowerInvariant()}";
        File.WriteAllBytes(m_folder.PathOf(file), whole);
        // The whole file must build first, so that the cut alone explains the mistake below.
        Assert.StartsWith("Built", m_folder.Build());
        File.WriteAllBytes(m_folder.PathOf(file), whole[..(whole.Length / 2)]);
        Assert.StartsWith($"content/{file}(1,1): The build can't read this file: The end of the picture is missing", m_folder.Build());
    }

    [Theory]
    [InlineData("archives/loop", "..")]
    [InlineData("looks/loop", ".")]
    [InlineData("looks/loop", "/")]
    [InlineData("archives/ui/loop", "../../looks/far", "looks/far/back", "../../archives/ui")]
    public void A_link_to_a_folder_around_it_is_told(params string[] links)
    {
        // Gives the last case a folder for its second link to stand in.
        m_folder["looks/far/a.txt"] = "x";
        // The texts come in pairs, a link and its target, seen from the link's own folder. In the
        // last case neither link leads to a folder around itself; only together do they make a
        // ring, and either may be the one told.
        foreach (string[] link in links.Chunk(2))
            Directory.CreateSymbolicLink(m_folder.PathOf(link[0]), link[1]);
        Assert.Matches(@"^content/\S+(loop|back)\(1,1\): This link leads back to a folder around it", m_folder.Build());
    }

    [Fact]
    public void A_link_to_another_folder_is_followed()
    {
        Directory.CreateSymbolicLink(m_folder.PathOf("archives/twin"), "ui/page");
        m_folder.Build();
        // The space ends the path in a line of Archives(), so this finds an archive named twin,
        // not one that merely begins so.
        Assert.Contains(Archives(), static a => a.Contains("/twin "));
    }

    [Fact]
    public void A_build_begins_when_another_one_has_ended()
    {
        string told = "";
        Task second;
        // Holding the file unshared plays the part of a build at work.
        using (new FileStream(Path.Combine(m_folder.Output, ".build/turn"), FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            second = Task.Run(() => told = m_folder.BuildBeside());
            Thread.Sleep(500);
            Assert.False(second.IsCompleted);
        }
        // The limit makes a build that never gets its turn fail the test instead of hanging it.
        Assert.True(SpinWait.SpinUntil(() => second.IsCompleted, TimeSpan.FromMinutes(1)));
        Assert.Equal(["Another build is at work here; this one begins after it.", "The content is up to date."], told.Split('\n'));
    }

    /// <summary>
    /// Gives a line for each output file outside .build: its path, a space, and a key made from its
    /// bytes. The fixed order lets two lists be compared directly, and callers cut the path off at
    /// the space.
    /// </summary>
    private List<string> Archives()
        => [.. Directory.EnumerateFiles(m_folder.Output, "*", SearchOption.AllDirectories).Where(f => !f.Contains(".build")).Order(StringComparer.Ordinal)
            .Select(f => $"{Path.GetRelativePath(m_folder.Output, f)} {KeptFiles.Key(Convert.ToBase64String(File.ReadAllBytes(f)))}")];
}
