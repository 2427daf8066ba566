/*
 * Builds a small scene in code, with a camera, a backdrop and an emitter of particles, then lets
 * the camera sway without end. Begin keeps no reference to what it makes, so a second call would
 * add a second set.
 */
using System.Numerics;
using Engine;

namespace Corvane.ZEP.Desktop;

/// <summary>What the window shows until there is a game to start: a night sky whose lights drift.</summary>
internal static class TestPicture
{
    internal static void Begin()
    {
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Transform.Position = new(0, 0, -100);
        var sky = new SceneObject("Sky").Add<SpriteRenderer>();
        sky.Sprite = Content.Shared<Sprite>("menu");
        sky.Order = -1;
        sky.Transform.LocalScale = new(1.08f, 1.08f, 1); // there is sky beyond the edges when the view moves
        // Stays inactive until the emitter has its settings and its sprite.
        var lights = new SceneObject("Lights") { Active = false };
        lights.Transform.Position = new(0, -6, 0);
        // Alpha climbs from 0 to 1 in the first 0.3 of a life and sinks to 0 at its end, so lights
        // fade in and out.
        var particles = lights.Add<Particles>();
        (particles.Loop, particles.Rate, particles.Seconds, particles.Shape, particles.ShapeSize) = (true, 12, 5, EmitterShape.Box, new(26, 4));
        (particles.Life, particles.StartSpeed, particles.Size, particles.Spread) = (new(4, 8), new(0.5f, 1.5f), new(0.1f, 0.4f), 40);
        (particles.StartColour, particles.AlphaOverLife) = (new Colour32(0xF2, 0xB8, 0x4B), new Curve(new CurveKey(0, 0), new CurveKey(0.3f, 1), new CurveKey(1, 0)));
        if (Content.Shared<Sprite>("rays") is { } glow)
            particles.Sprites.Add(glow);
        lights.Active = true;
        // The whole position is replaced at each step, so y and z must repeat the values set
        // above.
        Tween.Value(camera.SceneObject, -0.4f, 0.4f, 12, x => camera.Transform.Position = new Vector3(x, 0, -100),
            new TweenOptions { Ease = Ease.InOutSine, Loops = -1, BackAndForth = true });
    }
}
