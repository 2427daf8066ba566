/*
 * Scenes that each load one part of the engine: sprites, routines, tweens, animators, copying,
 * particles, canvases and texts. Measure.Median calls Begin once, then Frame for the warm-up and
 * the timed frames, so anything costly that isn't the subject belongs in Begin. Most figures
 * change their objects in Frame and then run the main loop by a fixed sixtieth of a second, which
 * keeps the work the same on any machine.
 */
using System.Collections;
using System.Numerics;
using Corvane.ZEP.Screens.Drawing;
using Engine;
using Engine.Tests;

namespace Benchmarks;

/// <summary>Moving tinted sprites, the texture changing every 250.</summary>
internal sealed class SpriteFigure : IFigure
{
    private readonly List<SpriteRenderer> m_sprites = [];

    public string Name => "5,000 moving tinted sprites";
    public double Goal => 2;

    public void Begin()
    {
        new SceneObject("camera").Add<Camera>().Transform.Position = new(0, 0, -100);
        // Twenty textures for 5,000 sprites make the runs of 250.
        var pictures = Enumerable.Range(0, 20).Select(_ => new Sprite(new Texture(4, 4), new(0, 0, 4, 4), new(0.5f))).ToArray();
        for (int i = 0; i < 5000; i++)
        {
            var sprite = new SceneObject("sprite").Add<SpriteRenderer>();
            sprite.Sprite = pictures[i / 250];
            m_sprites.Add(sprite);
        }
    }

    public void Frame()
    {
        float now = (float)Clock.Now;
        for (int i = 0; i < m_sprites.Count; i++)
        {
            // A hundred to a row: sprite 250 stands at x = 5 and two rows up, at 0.2 above the
            // moving start. The division by 100 is one of whole numbers.
            m_sprites[i].Transform.LocalPosition = new(i % 100 * 0.1f, now + i / 100 * 0.1f, 0);
            m_sprites[i].Tint = new(now % 1, 0, 0, 0.5f);
        }
        MainLoop.Frame(1 / 60.0);
    }
}

/// <summary>A board that lights up: each sprite gets a colour that no other has.</summary>
internal sealed class BoardFigure : IFigure
{
    private readonly List<TintedSpriteRenderer> m_cells = [];

    public string Name => "500 tinted board sprites, all changing colour";
    public double Goal => 1;

    public void Begin()
    {
        new SceneObject("camera").Add<Camera>().Transform.Position = new(0, 0, -100);
        // All ten pictures lie on one texture, so the cells differ in colour but not in texture.
        var page = new Texture(40, 4);
        var pictures = Enumerable.Range(0, 10).Select(i => new Sprite(page, new(4 * i, 0, 4, 4), new(0.5f))).ToArray();
        for (int i = 0; i < 500; i++)
        {
            var cell = new SceneObject("cell").Add<TintedSpriteRenderer>();
            cell.Sprite = pictures[i % pictures.Length];
            m_cells.Add(cell);
        }
    }

    public void Frame()
    {
        // Red repeats after 256 cells, but green has moved on by then: cells 10 and 266 share
        // their red, with greens of 10/255 and 11/255. Blue flips between 0 and 1, so every cell
        // changes in every frame.
        for (int i = 0; i < m_cells.Count; i++)
            m_cells[i].Color = new((i + Clock.Frame) % 256 / 255f, i / 255f % 1, Clock.Frame % 2);
        MainLoop.Frame(1 / 60.0);
    }
}

/// <summary>Sleeping routines beside such as step each frame.</summary>
internal sealed class RoutineFigure : IFigure
{
    public string Name => "10,000 waiting routines, 1,000 stepping ones";
    public double Goal => 0.5;

    public void Begin()
    {
        var host = new SceneObject("host").Add<Idle>();
        for (int i = 0; i < 10000; i++)
            host.Run(Sleep());
        for (int i = 0; i < 1000; i++)
            host.Run(Step());
    }

    public void Frame() => MainLoop.Frame(1 / 60.0);

    private static IEnumerator Sleep()
    {
        // More than eleven days, so none of these wakes while the figure is taken.
        yield return Waitable.Seconds(1e6f);
    }

    private static IEnumerator Step()
    {
        // Comes back in every frame and never ends, which keeps the number of stepping routines at
        // 1,000.
        while (true)
            yield return null;
    }
}

/// <summary>
/// The objects and their tweens are all made in Begin, so a frame holds only the moving.
/// </summary>
internal sealed class TweenFigure : IFigure
{
    public string Name => "1,000 tweens";
    public double Goal => 0.3;

    public void Begin()
    {
        for (int i = 0; i < 1000; i++)
            Tween.MoveLocal(new SceneObject("o").Transform, new(1, 2, 3), 1, new TweenOptions { Loops = -1, BackAndForth = true, Ease = Ease.InOutCubic });
    }

    public void Frame() => MainLoop.Frame(1 / 60.0);
}

internal sealed class AnimatorFigure : IFigure
{
    public string Name => "200 animators of 10 tracks";
    public double Goal => 1;

    public void Begin()
    {
        // Each track is named after one of the parts made below; the two names have to stay alike.
        var tracks = Enumerable.Range(0, 10).Select(i => new NumberTrack($"part{i}", "Transform.localPosition", [new(0, Vector4.Zero), new(1, Vector4.One)]));
        // One clip and one controller serve all 200 animators, which makes 2,000 tracks at work.
        var clip = new Clip("Swing", 1, tracks, loops: true);
        var controller = new Controller("c", [], [new("Swing", "Swing")]);
        for (int i = 0; i < 200; i++)
        {
            var o = new SceneObject("animated");
            for (int part = 0; part < 10; part++)
                new SceneObject($"part{part}").Transform.SetParent(o.Transform, false);
            var animator = o.Add<Animator>();
            ((List<Clip>)animator.Clips).Add(clip);
            animator.Controller = controller;
        }
    }

    public void Frame() => MainLoop.Frame(1 / 60.0);
}

/// <summary>A tree like that of a card, copied and destroyed.</summary>
internal sealed class CopyFigure : IFigure
{
    private SceneObject? m_card;

    public string Name => "copying a card view of 60 objects";
    public double Goal => 0.5;

    public void Begin()
    {
        m_card = new SceneObject("card", rect: true);
        // Starts at 1 because the root is the first of the 60 objects.
        for (int i = 1; i < 60; i++)
        {
            var part = new SceneObject("part", rect: true);
            part.Transform.SetParent(m_card.Transform, false);
            part.Add<Image>();
        }
        // The copies are taken from an inactive tree, so the cost of showing a card isn't part of
        // the figure.
        m_card.Active = false;
    }

    public void Frame()
    {
        // Runs no main loop: only the copy and its end are timed. Destroying it at once keeps the
        // scene from growing with the frames.
        var copy = m_card!.Copy();
        copy.DestroyNow();
    }
}

internal sealed class ParticleFigure : IFigure
{
    public string Name => "2,000 particles";
    public double Goal => 1;

    public void Begin()
    {
        new SceneObject("camera").Add<Camera>().Transform.Position = new(0, 0, -100);
        // Inactive until everything is set, so the particles don't start with other values.
        var o = new SceneObject("fx") { Active = false };
        var particles = o.Add<Particles>();
        (particles.Loop, particles.Rate, particles.Life, particles.Limit) = (true, 4000, new(1), 2000);
        // The size changes over a particle's whole life, so there is something to work out for
        // each in every frame.
        particles.SizeOverLife = new Curve(new CurveKey(0, 0), new CurveKey(1, 1));
        o.Active = true;
    }

    public void Frame() => MainLoop.Frame(1 / 60.0);
}

/// <summary>
/// The number changed says how many images, counted from the first, get a new colour in each frame.
/// It can be 0 for a canvas at rest and must not exceed the 1,000 that Begin makes.
/// </summary>
internal sealed class CanvasFigure(string name, double goal, int changed) : IFigure
{
    private readonly List<Image> m_images = [];

    public string Name => name;
    public double Goal => goal;
    public GraphicsMode Mode => GraphicsMode.None;

    public void Begin()
    {
        var canvas = Canvases.Make();
        for (int i = 0; i < 1000; i++)
        {
            var o = new SceneObject("image", rect: true);
            o.Transform.SetParent(canvas.Transform, false);
            // Forty to a row and 25 rows, 30 apart: image 41 stands at (30, 30).
            o.Transform.LocalPosition = new(i % 40 * 30, i / 40 * 30, 0);
            m_images.Add(o.Add<Image>());
        }
    }

    public void Frame()
    {
        // Moves on with each simulated step, so the colour differs from that of the frame before.
        float now = (float)Clock.Now % 1;
        for (int i = 0; i < changed; i++)
            m_images[i].Colour = new(now, 1, 1);
        MainLoop.Frame(1 / 60.0);
    }
}

internal sealed class TextFigure : IFigure
{
    /// <summary>
    /// Made beforehand, so that building strings adds neither time nor bytes to the figure.
    /// </summary>
    private static readonly string[] s_values = [.. Enumerable.Range(0, 1000).Select(i => $"A text with words, {i}")];

    private readonly List<Text> m_texts = [];
    /// <summary>
    /// Runs on from frame to frame. A text's next value lies 30 further along, so it differs from
    /// its last one and comes round again after 100 frames.
    /// </summary>
    private int m_next;

    public string Name => "300 texts, 30 of them changed";
    public double Goal => 1;
    public GraphicsMode Mode => GraphicsMode.None;

    public void Begin()
    {
        var canvas = Canvases.Make();
        var font = TestFonts.Make();
        for (int i = 0; i < 300; i++)
        {
            var o = new SceneObject("text", rect: true);
            o.Transform.SetParent(canvas.Transform, false);
            ((RectTransform)o.Transform).SizeDelta = new(400, 60);
            var text = o.Add<Text>();
            text.Font = font;
            text.Value = $"A text with words, {i}";
            m_texts.Add(text);
        }
    }

    public void Frame()
    {
        // Every tenth text, from 0 to 290, so the changed ones lie spread among those that stay.
        for (int i = 0; i < 30; i++)
            m_texts[i * 10].Value = s_values[m_next++ % s_values.Length];
        MainLoop.Frame(1 / 60.0);
    }
}

/// <summary>
/// The setting that the canvas and text figures share. Each call adds a camera along with the
/// canvas, so a scene calls it once.
/// </summary>
internal static class Canvases
{
    internal static Canvas Make()
    {
        new SceneObject("camera").Add<Camera>().Transform.Position = new(0, 0, -100);
        var canvas = new SceneObject("canvas", rect: true).Add<Canvas>();
        canvas.Kind = CanvasKind.Screen;
        return canvas;
    }
}

/// <summary>Hosts routines.</summary>
internal sealed partial class Idle : Component;
