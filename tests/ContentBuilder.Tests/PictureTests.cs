/*
 * Builds small pictures, icons, fonts and materials from text sources and checks what the program
 * can load from them. Each test writes its sources into a ContentFolder, builds, and then opens
 * archives or reads the build's log. Where pixels matter, the page is decoded straight from the
 * archive file. Several tests build a second time with a broken source, to check that the message
 * points to the right file, line and column.
 */
using System.Numerics;
using Engine;

namespace ContentBuilder.Tests;

public partial class Frame : Component
{
    /// <summary>
    /// The type of the property decides what the name in the XML becomes: here a sprite, which may
    /// share its page with others.
    /// </summary>
    [Authored] public Sprite? Picture { get; set; }
    [Authored] public Texture? Whole { get; set; }
}

public sealed class PictureTests : IDisposable
{
    private readonly ContentFolder m_folder = new();

    public void Dispose() => m_folder.Dispose();

    /// <summary>
    /// The one colour fills the picture to its edges, so a pixel read anywhere inside the sprite
    /// has a known value.
    /// </summary>
    private static string Svg(int width, int height, string colour)
        => $"""<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}"><rect width="{width}" height="{height}" fill="{colour}"/></svg>""";

    [Fact]
    public void Pictures_become_sprites_on_shared_pages_or_textures_of_their_own()
    {
        m_folder["looks/ui/red.svg"] = Svg(40, 20, "#FF0000");
        m_folder["looks/ui/green-1.svg"] = Svg(30, 60, "#00FF00");
        m_folder["looks/ui/named.svg"] = Svg(16, 16, "#0000FF");
        m_folder["looks/ui/big.svg"] = Svg(1500, 100, "#FFFFFF");
        // green-1 fits both patterns and takes its border, units and scale from the second. Scale
        // 2 turns 30 by 60 into 60 by 120, the border 1 2 3 4 into 2 4 6 8, and 50 units into 100.
        m_folder["looks/ui/sprites.xml"] = """
            <Sprites> <Sprite name="*" pivot="0 0"/> <Sprite name="green-*" border="1 2 3 4" units="50" scale="2"/> </Sprites>
            """;
        m_folder["looks/Holder.xml"] = """<Template> <Frame picture="red" whole="named"/> </Template>""";
        m_folder.Build();

        var looks = m_folder.Wait(Archive.Open("looks"));
        var frame = m_folder.Wait(looks.LoadAsync<SceneObject>("Holder")).Get<Frame>()!;
        var (red, green, big) = (frame.Picture!, looks.Load<Sprite>("green-1")!, looks.Load<Sprite>("big")!);
        // A sprite answers to its bare name and to its path with .png, though its source is an
        // SVG; both give the same object.
        Assert.Same(red, looks.Load<Sprite>("ui/red.png"));
        Assert.Same(red.Texture, green.Texture);
        Assert.Equal((new Vector2(40, 20), Vector2.Zero, 100), (red.Rect.Size, red.Pivot, red.PixelsPerUnit));
        Assert.Equal((new Vector2(60, 120), new Vector4(2, 4, 6, 8), 100), (green.Rect.Size, green.Border, green.PixelsPerUnit));
        Assert.Equal((1500, 100, Packing.None), (big.Texture.Width, big.Texture.Height, big.Packing));
        Assert.Equal((16, 16, "named"), (frame.Whole!.Width, frame.Whole.Height, frame.Whole.Name)); // a field asks for it as a texture

        using var file = new ArchiveFile(Path.Combine(m_folder.Output, "looks"));
        var page = Picture.Decode(file.Read("ui/page-0.png"));
        Assert.Equal((red.Texture.Width, red.Texture.Height), (page.Width, page.Height));
        // Max lies just outside the sprite, hence the minus one. The third point is four pixels
        // beyond the corner, where the sprite's own colour must go on, so that filtering at the
        // edge does not mix in a neighbour.
        Assert.All([red.Rect.Min, red.Rect.Max - Vector2.One, red.Rect.Min - new Vector2(4)], at => Assert.Equal("#FF0000FF", ColourAt(at)));
        Assert.All([green.Rect.Min, green.Rect.Max - Vector2.One, green.Rect.Max + new Vector2(3)], at => Assert.Equal("#00FF00FF", ColourAt(at)));

        string ColourAt(Vector2 fromBelow)
        {
            // Sprite rectangles count from the bottom and decoded rows from the top, so y is
            // turned over: on a page 64 high, y 0 is row 63. Each pixel takes four bytes.
            var pixel = page.Pixels.Span.Slice(((page.Height - 1 - (int)fromBelow.Y) * page.Width + (int)fromBelow.X) * 4, 4);
            return new Colour32(pixel[0], pixel[1], pixel[2], pixel[3]).ToString();
        }
    }

    [Fact]
    public void Large_sprites_share_no_page_and_no_page_is_larger_than_what_lies_on_it()
    {
        // The value of an assignment is the text itself, so both files get it although the indexer
        // has no getter.
        m_folder["looks/god.svg"] = m_folder["looks/rival.svg"] = Svg(512, 512, "#FF0000");
        m_folder["looks/pole.svg"] = Svg(24, 600, "#00FF00");
        m_folder["looks/dot.svg"] = Svg(8, 8, "#0000FF");
        m_folder["looks/sky.svg"] = Svg(1500, 100, "#FFFFFF");
        m_folder.Build();

        var looks = m_folder.Wait(Archive.Open("looks"));
        var (god, rival, pole, dot) = (PageOf("god"), PageOf("rival"), PageOf("pole"), PageOf("dot"));
        Assert.NotSame(god, rival);
        Assert.Same(pole, dot);
        // Each sprite has a margin of 4 on every side: 512 + 8 = 520. Pole and dot lie side by
        // side, (24 + 8) + (8 + 8) = 48 wide, and the taller one gives 600 + 8 = 608.
        Assert.Equal((520, 520, 48, 608), (god.Width, god.Height, dot.Width, dot.Height));
        // The sky is a texture of its own without settings, which leaves the blank at the end of
        // its entry.
        Assert.Equal(["page-0 page", "page-1 page", "page-2 page", "sky "], looks.Assets.Where(a => a.Kind == "Texture").Select(a => $"{a.Path} {a.Settings}"));

        Texture PageOf(string sprite) => looks.Load<Sprite>(sprite)!.Texture;
    }

    [Theory]
    [InlineData("style=\"display:none\"")]
    [InlineData("transform=\"translate(2000 0)\"")]
    public void A_picture_of_which_nothing_can_be_seen_is_told(string hidden)
    {
        // This is the Replace of string, which puts the attribute into the rect; the second case
        // moves it 2000 to the right of a picture 40 wide.
        m_folder["looks/ui/red.svg"] = Svg(40, 20, "#FF0000").Replace("<rect", $"<rect {hidden}");
        Assert.StartsWith("content/looks/ui/red.svg(1,1): Nothing of this picture can be seen", m_folder.Build());
    }

    [Fact]
    public void A_part_beside_its_picture_is_told()
    {
        m_folder["looks/moon.svg"] = Svg(40, 20, "#FF0000");
        m_folder["news/moon.xml"] = """<Article kind="NEWS" date="2026-12-22"> <Picture> <Part art="moon" at="3300 280" height="400"/> </Picture> </Article>""";
        // Column 52 is the P of Part, just behind its bracket. The part is placed at 3300, far
        // beyond the width of 1160.
        Assert.StartsWith("content/news/moon.xml(1,52): All of this part lies outside of the picture, which is 1160 by 500", m_folder.Build());
    }

    [Fact]
    public void Icons_and_fonts_come_from_their_packages()
    {
        m_folder["looks/icons.txt"] = "# ours, theirs\nstar StarFourPoints\n";
        // The icon is a pattern: "{sign}" is filled for each line of icons.txt, and the sprite is
        // called after both, "icon-star".
        m_folder["looks/icon.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24"><path d="{sign}"/></svg>""";
        m_folder["looks/Main.xml"] = """<Font file="Inter-Medium" bold="Strong"/>""";
        m_folder["looks/Strong.xml"] = """<Font file="Inter-Bold" fallbacks="Missing"/>""";
        m_folder.Build();
        var looks = m_folder.Wait(Archive.Open("looks"));
        Assert.Equal(24, looks.Load<Sprite>("icon-star")!.Rect.Width);
        var font = looks.Load<Font>("Main")!;
        Assert.True(font.Has('Ж'));
        Assert.Equal("Strong", font.Bold!.Name);

        m_folder["looks/icons.txt"] = "star StarFourPoints\nmoon NoSuchSign\n";
        Assert.StartsWith("content/looks/icons.txt(2,1): 'moon NoSuchSign' is not", m_folder.Build());
    }

    [Fact]
    public void Some_words_are_pictures_in_each_language()
    {
        // Taken from the enum, so that a key added there is covered here without a change.
        string[] keys = Enum.GetNames<Corvane.ZEP.Core.Texts.i18nImageKey>();
        m_folder["pictures/words/word.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="180"><path d="{word}"/></svg>""";
        m_folder["texts/pictures.tsv"] = "key\tEN\tFR\n" + string.Concat(keys.Select(k => $"{k}\tWon\tVictoire\\_!\n"));
        m_folder.Build();
        var (english, french) = (m_folder.Wait(Archive.Open("localized/language.en")), m_folder.Wait(Archive.Open("localized/language.fr")));
        // The width follows the drawn word: English is at least 200 wide, and the longer French at
        // least 100 wider than that.
        Assert.All(keys, k => Assert.InRange(english.Load<Sprite>(k)!.Rect.Width, 200, french.Load<Sprite>(k)!.Rect.Width - 100));
        Assert.Equal(english.Load<Sprite>("ulmethText")!.Rect.Size, Content.Builtin<Sprite>("i18n/EN/Assets/ulmethText")!.Rect.Size);

        // Only one key is left in the table, and the complaint goes to the picture that asks for
        // the missing text.
        m_folder["texts/pictures.tsv"] = "key\tEN\nfight\tGo\n";
        Assert.Contains("content/pictures/words/word.svg(1,1): The text victoryText is missing", m_folder.Build());
    }

    [Fact]
    public void A_picture_of_the_looks_is_blurred_for_who_asks()
    {
        m_folder["looks/god.svg"] = Svg(200, 200, "#FF0000");
        m_folder["archives/gods/blurred.txt"] = "god\n";
        m_folder.Build();
        Assert.Equal(200, m_folder.Wait(Archive.Open("gods")).Load<Sprite>("god-blurred")!.Rect.Width);
        // Archives from the archives folder are built under streaming/AssetBundles, while the
        // looks lie directly in the output.
        using var file = new ArchiveFile(Path.Combine(m_folder.Output, "streaming/AssetBundles/gods"));
        // The source is opaque up to its edges, so an alpha between 60 and 200 shows that it was
        // blurred.
        var page = Picture.Decode(file.Read("page-0.png"));
        // Towards the edges there is ever less of it.
        Assert.Contains(page.Pixels.ToArray().Chunk(4), p => p[3] is > 60 and < 200);

        m_folder["archives/gods/blurred.txt"] = "god\ndog\n";
        Assert.StartsWith("content/archives/gods/blurred.txt(2,1): The looks have no picture dog", m_folder.Build());
    }

    [Fact]
    public void A_material_chooses_shader_and_parameters()
    {
        m_folder["looks/Glow.glsl"] = "#pass Main\nvec4 shade() { return colour; }\n#pass Soft\nvec4 shade() { return tint; }\n";
        m_folder["looks/Halo.xml"] = """
            <Material shader="Glow" pass="Soft" blending="Add"> <Set name="_Speed" value="0.5"/> <Set name="_Ring" colour="#FF0000"/> </Material>
            """;
        m_folder.Build();
        var halo = m_folder.Wait(Archive.Open("looks")).Load<Material>("Halo")!;
        Assert.Equal(("Glow", "Soft", Blending.Add), (halo.Shader.Name, halo.Pass, halo.Blending));
        // A single number is read from X of the vector; a colour fills all four parts.
        Assert.Equal((0.5f, new Vector4(1, 0, 0, 1)), (halo.Get(Shader.Id("_Speed")).X, halo.Get(Shader.Id("_Ring"))));
        m_folder["looks/Halo.xml"] = """<Material shader="Glow" pass="Hard"/>""";
        // Column 25 is where the pass attribute begins, not the element.
        Assert.StartsWith("content/looks/Halo.xml(1,25): The shader Glow has no pass Hard", m_folder.Build());
    }
}
