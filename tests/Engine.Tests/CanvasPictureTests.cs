/*
 * Draws one canvas with many kinds of graphics offscreen and compares it with a stored picture.
 * Label and Picture set up a text or an image through Place, which positions it from the upper
 * left corner of its parent. Everything is drawn in tree order into the same picture, so a change
 * to any position, colour or text here also needs a new stored picture.
 */
using System.Runtime.CompilerServices;

namespace Engine.Tests;

/// <summary>What only an eye would catch: letters, outlines, shadows, slices, fills and masks, beside each other.</summary>
public sealed class CanvasPictureTests
{
    private static readonly Colour s_ink = new Colour32(0x1A, 0x14, 0x30), s_gold = new Colour32(0xF2, 0xB8, 0x4B);

    [Fact]
    public void Texts_and_images_look_as_they_did()
    {
        using var bench = new Bench(GraphicsMode.Offscreen, 480, 300);
        var camera = new SceneObject("camera").Add<Camera>();
        camera.Transform.Position = new(0, 0, -100);
        camera.ClearColour = new Colour32(0x56, 0x4A, 0x8C);
        var canvas = new SceneObject("canvas", rect: true).Add<Canvas>();
        // The view of 480 by 300 pixels shows 960 by 600 units, so all places and sizes below are
        // in units of half a pixel.
        canvas.Reference = new(960, 600);
        var root = canvas.Transform;
        var font = TestFonts.Make();
        // The bold face must be set for the b tag in the first text. The two titles use it
        // directly.
        font.Bold = TestFonts.Make("Bold");
        var frame = MakeFrame();

        // The panel is added before its text so that it is drawn behind it.
        Picture(root, frame, 20, 20, 440, 150, ImageKind.Sliced);
        var body = Label(root, font, 40, 30, 400, 130, 32, "Deal <b>3 damage</b> to a <color=#CB4148>rival</color>, then <i>draw</i> a card.");
        (body.Colour, body.Align) = (s_ink, Align.Middle);

        var title = Label(root, font.Bold, 480, 20, 460, 80, 60, "Outlined");
        var outline = title.SceneObject.Add<Outline>();
        (outline.Distance, outline.Colour) = (5, s_ink);
        Label(root, font.Bold, 480, 90, 460, 80, 60, "Shadowed").SceneObject.Add<Shadow>().Distance = new(6, -8);

        // The font size of 0 doesn't matter, as BestFit chooses one between MinSize and MaxSize.
        var squeezed = Label(root, font, 20, 190, 200, 60, 0, "As large as it fits here");
        (squeezed.BestFit, squeezed.MinSize, squeezed.MaxSize) = (true, 10, 60);
        Label(root, font, 240, 190, 200, 60, 40, "Turned").Rectangle.LocalEuler = new(0, 0, -8);
        Label(root, font, 480, 190, 460, 60, 24, "Small letters are sharp and evenly spaced: illicit, minimum.");

        // One picture for each of the six FillFrom values, 0 to 5, in the order of the enum.
        // Reordering the enum would swap the pictures.
        for (int i = 0; i < 6; i++)
        {
            var filled = Picture(root, frame, 20 + 110 * i, 290, 100, 100, ImageKind.Filled);
            (filled.FillFrom, filled.FillAmount) = ((FillFrom)i, 0.7f);
        }
        Picture(root, frame, 20, 410, 200, 150, ImageKind.Tiled);
        Picture(root, frame, 240, 410, 200, 60, ImageKind.Simple).KeepAspect = true;
        Picture(root, frame, 240, 490, 200, 60, ImageKind.Sliced).Hollow = true;
        Picture(root, frame, 480, 420, 100, 100, ImageKind.Simple).SceneObject.Add<Outline>().Distance = 6;
        // The picture inside begins at 40 and is 200 wide, so it reaches beyond the mask of 150 to
        // the right and below, and it is turned to show a slanting edge beside the straight cut.
        var mask = Place<RectMask>(root, 620, 410, 150, 150);
        Picture(mask.Transform, frame, 40, 40, 200, 200, ImageKind.Sliced).Rectangle.LocalEuler = new(0, 0, 20);
        var faded = Picture(root, frame, 800, 410, 140, 140, ImageKind.Sliced);
        // The group fades the label below it together with the picture.
        faded.SceneObject.Add<CanvasGroup>().Alpha = 0.5f;
        Label(faded.Transform, font, 0, 0, 140, 140, 32, "Faded").Align = Align.Middle;

        bench.Frames(2);
        Bench.SameAs(PathOf("canvas.png"));
    }

    /// <summary>
    /// The compiler fills in the path of this source file as long as callers leave out the second
    /// argument. So the stored picture is found beside the source, not in the build output.
    /// </summary>
    private static string PathOf(string picture, [CallerFilePath] string here = "") => Path.Combine(Path.GetDirectoryName(here)!, "Pictures", picture);

    /// <summary>A gold square with an ink line round it, and a dark corner to tell where up is.</summary>
    private static Sprite MakeFrame()
    {
        const int side = 50, line = 5;
        var pixels = new byte[side * side * 4];
        for (int i = 0; i < side * side; i++)
        {
            var (x, y) = (i % side, i / side);
            // The corner x + y < 18 reaches beyond the line of 5, since (8, 8) is still ink and
            // (9, 9) is gold. It stays within the border of 20, so slices don't stretch it, and it
            // makes a turned or mirrored sprite visible.
            bool ink = x < line || y < line || x >= side - line || y >= side - line || x + y < 18;
            Colour32 c = ink ? s_ink : s_gold;
            (pixels[i * 4], pixels[i * 4 + 1], pixels[i * 4 + 2], pixels[i * 4 + 3]) = (c.R, c.G, c.B, 255);
        }
        var texture = new Texture(side, side);
        texture.Write(0, 0, side, side, pixels);
        // Borders of 20 leave a middle of 10 by 10 to stretch.
        return new(texture, new Rect(0, 0, side, side), new(0.5f), border: new(20, 20, 20, 20));
    }

    private static Text Label(Transform parent, Font font, float x, float y, float width, float height, int size, string value)
    {
        var text = Place<Text>(parent, x, y, width, height);
        (text.Font, text.FontSize, text.Value) = (font, size, value);
        return text;
    }

    private static Image Picture(Transform parent, Sprite sprite, float x, float y, float width, float height, ImageKind kind)
    {
        var image = Place<Image>(parent, x, y, width, height);
        (image.Sprite, image.Kind) = (sprite, kind);
        return image;
    }

    /// <summary>Measured from the parent's upper left corner.</summary>
    private static T Place<T>(Transform parent, float x, float y, float width, float height) where T : Component, new()
    {
        var rect = CanvasLayoutTests.Make(typeof(T).Name, parent, width, height);
        // Both anchors lie in the parent's upper left corner, so the size doesn't depend on the
        // parent.
        rect.AnchorMin = rect.AnchorMax = new(0, 1);
        // The anchored position is that of the pivot in the middle, with y upwards: 20, 20, 440,
        // 150 becomes (240, -95).
        rect.AnchoredPosition = new(x + width / 2, -y - height / 2);
        return rect.SceneObject.Add<T>();
    }
}
