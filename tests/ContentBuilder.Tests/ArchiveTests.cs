/*
 * Builds small content folders, then opens the archives that come of them and checks what is
 * inside: names, members, links between archives, the identity of loaded objects and what a later
 * build writes again. Recipe, DishName and Dish are the classes that the markup fills. The
 * constructor writes a common set of sources to m_folder; a test changes some of them, calls Build
 * and opens archives through Open, which waits for the operation to end.
 */
using System.Runtime.CompilerServices;
using System.Xml.Linq;
using Corvane.Logging;
using Engine;

namespace ContentBuilder.Tests;

public partial class Recipe : DataAsset
{
    /// <summary>
    /// The markup calls this parts, without the prefix, and separates the names by spaces: "Stock
    /// Leek" gives two recipes.
    /// </summary>
    [Authored] private List<Recipe> m_parts = [];
    [Authored] private Dish? m_served;
    /// <summary>
    /// Holds a name and not the dish itself: later="Bowl" sets Asset to Bowl. The build still
    /// checks it, so a name without a template is a mistake.
    /// </summary>
    [Authored] private DishName? m_later;

    [Authored] public int Minutes { get; set; } = 5;

    public IReadOnlyList<Recipe> Parts => m_parts;
    public Dish? Served => m_served;
    public DishName? Later => m_later;
    /// <summary>
    /// Keeps the order of the two callbacks. As Minutes is written into it, "loaded 20 enabled"
    /// also proves that members are filled before AfterLoad runs.
    /// </summary>
    public string Log { get; private set; } = "";

    protected internal override void AfterLoad() => Log += $"loaded {Minutes} ";
    protected internal override void WhenEnabled() => Log += "enabled";
}

public partial class DishName : IAssetName
{
    [Authored] public string Asset { get; set; } = "";

    public Type Kind => typeof(Dish);
}

public partial class Dish : Component
{
    [Authored] public string Taste { get; set; } = "";
}

public sealed class ArchiveTests : IDisposable
{
    private readonly ContentFolder m_folder = new();

    public ArchiveTests()
    {
        // Spread divides the files of archives/cards among numbered archives: Apple.txt comes into
        // cards/5 and zebra.txt into cards/2, and numbers without a file give no archive.
        m_folder["project.xml"] = """
            <Project>
              <Drawing> <Layer name="Board"/> </Drawing> <Sorting> <Layer name="Back"/> <Layer name="Default"/> </Sorting>
              <Spread folder="cards" into="10"/>
            </Project>
            """;
        m_folder["looks/looks.xml"] = """<Styles> <Value name="salty" is="salt"/> </Styles>""";
        m_folder["archives/kitchen/soups/Soup.xml"] = """<Recipe minutes="20" parts="Stock Leek" served="Bowl" later="Bowl"/>""";
        m_folder["archives/kitchen/Stock.xml"] = """<Recipe minutes="60"/>""";
        m_folder["archives/garden/Leek.xml"] = "<Recipe/>";
        m_folder["archives/table/Bowl.xml"] = """<Template> <Dish taste="$salty" layer="Board"/> </Template>""";
        m_folder["archives/data/bin/Assets/Data/cards/12.json"] = """{"a": 1}""";
        m_folder["archives/cards/Apple.txt"] = "A";
        m_folder["archives/cards/zebra.txt"] = "z";
        m_folder["streaming/application.conf"] = "x = 1";
    }

    public void Dispose() => m_folder.Dispose();

    private Archive Open(string name) => m_folder.Wait(Archive.Open(name));

    [Fact]
    public void What_was_built_is_found_and_loaded()
    {
        Assert.StartsWith("Built 8 of 8 archives", m_folder.Build());
        var manifest = Open("Linux").Load<ArchiveManifest>("AssetBundleManifest")!;
        Assert.Equal("cards/2 cards/5 data/bin garden kitchen table", string.Join(" ", manifest.Archives));
        // Soup needs Leek from garden and Bowl from table. Stock lies in kitchen itself and so
        // adds no dependency.
        Assert.Equal(["garden", "table"], manifest.DependenciesOf("kitchen").Order());
        Assert.Equal("x = 1", Content.StreamingText("application.conf"));
        // A path that climbs out of the streaming folder gives null and no exception.
        Assert.Null(Content.StreamingText("../looks"));

        Open("garden");
        Open("table");
        var kitchen = Open("kitchen");
        var soup = m_folder.Wait(kitchen.LoadAsync<Recipe>("soup.asset"));
        Assert.Equal(("Soup", "loaded 20 enabled"), (soup.Name, soup.Log));
        Assert.Equal(["Stock", "Leek"], soup.Parts.Select(p => p.Name));
        Assert.Equal(("salt", "Bowl", 1), (soup.Served!.Taste, soup.Later!.Asset, soup.Served.SceneObject.Layer));
        // Neither capitals nor the ending matter, and the second load gives the object of the
        // first.
        Assert.Same(soup, kitchen.Load<Recipe>("Soups/Soup"));
        // Soup and Stock. Leek came along as a part of Soup, but belongs to garden and isn't
        // counted.
        Assert.Equal(2, m_folder.Wait(kitchen.LoadAllAsync<Recipe>()).Length);
        Assert.Empty(kitchen.LoadAll<TextAsset>());

        var bin = Open("data/bin");
        Assert.Equal("""{"a": 1}""", bin.Load<TextAsset>("Assets/Data/cards/12.json")!.Text);
        Assert.Equal("A", Open("cards/5").Load<TextAsset>("apple")!.Text);
        // An unknown sorting layer gives -1. Back is declared before Default in the project, so
        // its place has to come before that of layer 0.
        Assert.Equal(-1, Layers.Sorting("Front"));
        Assert.True(Layers.SortingPlace(Layers.Sorting("Back")) < Layers.SortingPlace(0));
    }

    [Fact]
    public void Many_small_files_and_a_large_one_come_back_whole()
    {
        // File i holds i * 50 times one letter, from nothing up to 9,950 characters, so files that
        // are mixed up differ in length.
        string[] texts = [.. Enumerable.Range(0, 200).Select(i => new string((char)('a' + i % 26), i * 50))]; // several packs, an empty file too
        for (int i = 0; i < texts.Length; i++)
            m_folder[$"archives/shelf/{i}.txt"] = texts[i];
        m_folder["archives/shelf/large.txt"] = new('x', 100_000);
        m_folder.Build();
        var shelf = Open("shelf");
        Assert.Equal(texts, texts.Select((_, i) => shelf.Load<TextAsset>($"{i}.txt")!.Text));
        Assert.Equal(texts[199].Length, shelf.ReadFile("199.txt")!.Value.Length);
        Assert.Equal(100_000, m_folder.Wait(shelf.LoadAsync<TextAsset>("large")).Text.Length);
        Assert.Null(shelf.ReadFile("200.txt"));
    }

    [Fact]
    public void Built_markup_is_the_same_tree_and_a_broken_one_is_told()
    {
        var tree = XElement.Parse("""<Card name="Пень" cost="3"> <Text>two &lt; three</Text> <Links><Item key="1"/></Links> </Card>""");
        byte[] built = PackedMarkup.Write(tree);
        Assert.True(XNode.DeepEquals(tree, MarkupFile.Parse("", built).Root));
        // Cuts the built form after each length from one byte to all but one; wherever it is cut,
        // reading must notice.
        for (int length = 1; length < built.Length; length++)
            Assert.Throws<InvalidDataException>(() => PackedMarkup.Read(built[..length]));
    }

    /// <summary>
    /// A whole path wins: Leek finds Leek alone, though veg/Leek ends in it too. 12.json is no
    /// whole path, so both files come, in the order in which they were added. The ending may be
    /// missing or another one: a and a.c both find a.b.
    /// </summary>
    [Theory]
    [InlineData("Leek", "Leek")]
    [InlineData("veg/LEEK.asset", "veg/Leek")]
    [InlineData("a.b", "a.b")]
    [InlineData("a", "a.b")]
    [InlineData("a.b.asset", "a.b")]
    [InlineData("a.c", "a.b")]
    [InlineData("12.json", "old/12.json new/12.json")]
    [InlineData("new/12.json", "new/12.json")]
    [InlineData("12", "old/12.json new/12.json")]
    [InlineData("2", "")]
    public void Assets_are_found_by_the_ends_of_their_paths(string name, string expected)
    {
        AssetKinds.Register();
        var index = new AssetIndex<string>();
        // The fifty files new/100.json to new/149.json are there to be mistaken: 2 must find
        // neither 12.json nor 102.json, since a name has to begin where a part of the path does.
        foreach (string path in (string[])["old/12.json", "Leek", "veg/Leek", "new/12.json", "a.b", .. Enumerable.Range(100, 50).Select(i => $"new/{i}.json")])
            index.Add(new(path, "Raw", path, "", []), "");
        Assert.Equal(expected, string.Join(' ', index.Find(typeof(TextAsset), name).Select(f => f.Entry.Path)));
    }

    [Fact]
    public void What_is_in_use_outlives_its_archive_and_comes_back_as_the_same_object()
    {
        LoggedErrors.Expect("'Other'");
        m_folder.Build();
        var garden = Open("garden");
        var leek = garden.Load<Recipe>("Leek")!;
        var unused = LoadWeakly(Open("cards/2"));
        garden.Close(destroyTaken: false);
        Release();
        Assert.Null(garden.Load<Recipe>("Other"));
        garden = Open("garden");
        // The test still holds leek, so ReleaseUnused had to spare it, and the archive opened anew
        // gives the same object.
        Assert.Same(leek, garden.Load<Recipe>("Leek"));
        Assert.False(unused.IsAlive);
        garden.Close(destroyTaken: true);
        // The variable still holds its object, but a destroyed one compares equal to null. The
        // next line compares references instead.
        Assert.True(leek == null);
        Assert.NotSame(leek, Open("garden").Load<Recipe>("Leek"));

        void Release()
        {
            var operation = Content.ReleaseUnused();
            m_folder.Bench.Frames();
            Assert.True(operation.Done);
        }
    }

    /// <summary>
    /// Not inlined, so that no variable of the test keeps the asset alive, which would spoil the
    /// check that it is released.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static WeakReference LoadWeakly(Archive archive) => new(archive.Load<TextAsset>("zebra"));

    [Fact]
    public void Opening_what_is_missing_or_broken_ends_with_a_reason()
    {
        m_folder.Build();
        // This archive exists but can't be read, while nowhere doesn't exist. In both cases the
        // operation ends with an Error and throws nothing.
        File.WriteAllText(Path.Combine(m_folder.Output, "streaming", "AssetBundles", "garden"), "no zip");
        foreach (string name in (string[])["nowhere", "garden"])
        {
            var operation = Archive.Open(name);
            m_folder.Bench.Until(() => operation.Done, 20);
            Assert.Contains($"'{name}' can't be opened", operation.Error);
        }
        // No frame runs before the check, so the error has to be set as soon as the load is asked
        // for.
        var load = Open("kitchen").LoadAsync<Recipe>("Pie");
        Assert.Contains("has no Recipe 'Pie'", load.Error);
    }

    /// <summary>Who asked for it has gone. That is no fault, so nothing is said of it.</summary>
    [Fact]
    public void An_archive_may_close_while_something_of_it_is_loaded()
    {
        m_folder.Build();
        var errors = new List<string>();
        LogOutput.OnLine += Listen;
        var garden = Open("garden");
        // No frame runs between this line and the next, so the load is still under way when its
        // archive closes.
        var load = garden.LoadAsync<Recipe>("Leek");
        garden.Close(destroyTaken: false);
        m_folder.Bench.Until(() => load.Done, 20);
        LogOutput.OnLine -= Listen;
        Assert.Contains("was closed", load.Error);
        Assert.Empty(errors);

        void Listen(LogLevel level, string line)
        {
            if (level <= LogLevel.Error)
                errors.Add(line);
        }
    }

    [Fact]
    public void The_icon_and_the_schema_follow_what_they_are_made_of()
    {
        var icons = new List<byte[]>();
        // The second round changes the fill and the name in Pot.xml, so an output left from the
        // first would repeat the icon or lack blueLid.
        foreach (string colour in (string[])["red", "blue"])
        {
            m_folder["icon.svg"] = $"<svg xmlns='http://www.w3.org/2000/svg' width='8' height='8'><rect width='8' height='8' fill='{colour}'/></svg>";
            m_folder["archives/kitchen/Pot.xml"] = $"<Template> <Object name='{{{colour}Lid=lid}}'/> </Template>";
            m_folder.Build();
            icons.Add(File.ReadAllBytes(Path.Combine(m_folder.Output, "icon.png")));
            Assert.Contains($"{colour}Lid", File.ReadAllText(Path.Combine(m_folder.Output, "content.xsd")));
        }
        Assert.NotEqual(icons[0], icons[1]);
        m_folder.Delete("icon.svg");
        m_folder.Build();
        Assert.False(File.Exists(Path.Combine(m_folder.Output, "icon.png")));
    }

    [Theory]
    [InlineData("<svg")]
    [InlineData("")]
    [InlineData("<Recipe/>")]
    public void An_icon_that_cannot_be_read_is_a_mistake(string icon)
    {
        m_folder.Build();
        m_folder["icon.svg"] = icon;
        // Stock would now be 61. The mistake is in the icon, yet the whole build has to stop, so
        // 60 is still read below.
        m_folder["archives/kitchen/Stock.xml"] = """<Recipe minutes="61"/>""";
        string log = m_folder.Build();
        Assert.StartsWith("content/icon.svg", log);
        Assert.EndsWith("1 mistake; nothing was built.", log);
        Assert.Equal(60, Open("kitchen").Load<Recipe>("Stock")!.Minutes);
    }

    [Fact]
    public void What_a_failed_build_has_written_does_not_outlast_the_next()
    {
        // Left without its end, so that the same start gives a sound picture or, with an unclosed
        // group, a broken one.
        const string PICTURE = "<svg xmlns='http://www.w3.org/2000/svg' width='8' height='8'><rect width='8' height='8'/>";
        m_folder["archives/yard/gate.svg"] = PICTURE + "</svg>";
        m_folder.Build();
        // Pictures are drawn when their archive's turn has come, which is the last here.
        var restore = m_folder.Replace("archives/kitchen/Stock.xml", """<Recipe minutes="61"/>""") + m_folder.Replace("archives/yard/gate.svg", PICTURE + "<g></svg>");
        // A new archive, which the failed build may write before it comes to the broken picture.
        // Once its source is deleted nothing of it may stay.
        m_folder["archives/shed/rake.txt"] = "new";
        Assert.StartsWith("content/archives/yard/gate.svg(", m_folder.Build());
        // Replace returns an action that puts the old text back, and + joins the two, so this
        // undoes both changes.
        restore();
        m_folder.Delete("archives/shed/rake.txt");
        Assert.StartsWith("Built", m_folder.Build());
        // The sources are as in the first build, but the failed one may have written 61, so the
        // builder can't take the archive for up to date.
        Assert.Equal(60, Open("kitchen").Load<Recipe>("Stock")!.Minutes);
        Assert.False(File.Exists(Path.Combine(m_folder.Output, "streaming", "AssetBundles", "shed")));
    }

    [Fact]
    public void Only_what_changed_is_built_again()
    {
        m_folder.Build();
        Assert.Equal("The content is up to date.", m_folder.Build());
        m_folder["archives/kitchen/Stock.xml"] = """<Recipe minutes="61"/>""";
        m_folder.Delete("archives/cards/zebra.txt");
        // cards/2 has lost its one file and goes, so eight archives become seven, of which kitchen
        // alone has changed.
        Assert.StartsWith("Built 1 of 7 archives", m_folder.Build());
        Assert.False(File.Exists(Path.Combine(m_folder.Output, "streaming", "AssetBundles", "cards", "2")));
        Assert.Equal(61, Open("kitchen").Load<Recipe>("Stock")!.Minutes);
        m_folder["lessons/1.txt"] = "prisms";
        // Lessons go to the server's folder and lie in no archive, so this change is carried out
        // without writing one.
        Assert.Contains("all is up to date, and no archive had to be written", m_folder.Build());
        Assert.Equal("prisms", File.ReadAllText(Path.Combine(m_folder.Output, "server", "lessons", "1.txt")));
    }

    /// <summary>
    /// The brackets hold line and column, counted from 1: the first attribute of a Recipe begins at
    /// column 9. A near name is offered if there is one, as Leek for Lek, and none for Cup.
    /// </summary>
    [Theory]
    [InlineData("<Recipe parts='Stock Lek'/>", "New.xml(1,9): There is no Recipe 'Lek'; did you mean Leek?")]
    [InlineData("<Recipe later='Cup'/>", "New.xml(1,9): There is no template 'Cup'")]
    [InlineData("<Recipe minutes='soon'/>", "New.xml(1,9): 'soon' is not a number")]
    [InlineData("<Recipes/>", "New.xml(1,2): There is no kind of asset and no class of data assets Recipes")]
    [InlineData("<Recipe>", "New.xml(1,9): Unexpected end of file has occurred. The following elements are not closed: Recipe.")]
    [InlineData("<Template> <Dish> <Bowll/> </Dish> </Template>", "New.xml(1,20): There is no component and no template Bowll")]
    public void A_mistake_stops_the_build_and_the_old_form_stays(string text, string expected)
    {
        m_folder.Build();
        m_folder["archives/kitchen/New.xml"] = text;
        string log = m_folder.Build();
        Assert.StartsWith("content/archives/kitchen/" + expected, log);
        Assert.EndsWith("1 mistake; nothing was built.", log);
        Assert.Equal(60, Open("kitchen").Load<Recipe>("Stock")!.Minutes);
    }
}
