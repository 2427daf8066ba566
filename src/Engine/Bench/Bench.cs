using System.Text;
using SkiaSharp;

namespace Engine;

/// <summary>
/// The real frame loop with the clock, the input and the chance in a test's hands. Only one at a time.
/// </summary>
public sealed class Bench : IDisposable
{
    private readonly Dictionary<int, Vector2> m_fingers = [];
    private Vector2 m_mouse;

    public Bench(GraphicsMode mode = GraphicsMode.None, int width = 1366, int height = 768, int seed = 1)
    {
        Chance.Seed(seed);
        var options = new LoopOptions { Mode = mode, Width = width, Height = height, Title = "Bench" };
        if (!MainLoop.Open(options, new DateTime(2026, 1, 5, 12, 0, 0, DateTimeKind.Utc)))
            throw new InvalidOperationException("There is nothing to draw on; the log says why.");
        // Somebody sits before a window.
        Drawing.PaintsWhenRead = mode != GraphicsMode.Window;
        LoadQueue.DrivenMilliseconds = null;
    }

    /// <summary>Loads as for a player, a little a frame, where a frame usually finishes what was begun before it: for who measures frames.</summary>
    public static void LoadByAndBy() => LoadQueue.DrivenMilliseconds = 20; // more than a player's, since these frames pass quickly

    /// <summary>Frames fill all their pixels from now on, as a player's do, instead of the last one when it is read.</summary>
    public static void PaintFrames() => Drawing.PaintsWhenRead = false;

    /// <summary>Seconds that a frame stands for where nothing else is said.</summary>
    public double FrameSeconds { get; private set; } = 1 / 60.0;

    /// <summary>Whether the program wants to end; the frames go on nevertheless.</summary>
    public static bool Quitting => MainLoop.Quitting;

    /// <summary>Lets the same time pass elsewhere: called with 0 before each frame, and after it with its seconds.</summary>
    public Action<double>? Elsewhere { get; set; }

    /// <summary>A slow computer from now on: few frames, and loading comes on by a single step in each. That takes hardly longer than usual.</summary>
    public void BeSlow() => (FrameSeconds, LoadQueue.DrivenMilliseconds) = (0.2, 0);

    /// <summary>Presses the window's close button.</summary>
    public void CloseWindow()
    {
        MainLoop.CloseWindow();
        Frames();
    }

    public void Frames(int count = 1) => Frames(count, FrameSeconds);

    public void Frames(int count, double seconds)
    {
        for (int i = 0; i < count; i++)
        {
            Elsewhere?.Invoke(0);
            MainLoop.Frame(seconds);
            Elsewhere?.Invoke(seconds);
        }
    }

    /// <summary>Runs frames until the condition holds; fails when it doesn't within the seconds of game time.</summary>
    public void Until(Func<bool> condition, double seconds = 5)
    {
        for (double passed = 0; !condition(); passed += FrameSeconds)
        {
            if (passed > seconds)
                throw new TimeoutException($"Not within {seconds} s. The scene:\n{Tree()}");
            Frames();
        }
    }

    /// <summary>Moves the mouse; pixels from the lower left corner.</summary>
    public void Move(float x, float y)
    {
        m_mouse = new(x, y);
        Inputs.Add(new(InputKind.MouseMove, m_mouse));
        Frames();
    }

    /// <summary>Presses a mouse button there.</summary>
    public void Press(float x, float y, int button = 0)
    {
        Move(x, y);
        Inputs.Add(new(InputKind.MouseDown, m_mouse, button));
        Frames();
    }

    public void Release(int button = 0)
    {
        Inputs.Add(new(InputKind.MouseUp, m_mouse, button));
        Frames();
    }

    /// <summary>Presses, moves and lets go within one frame, as a quick hand does on a slow computer.</summary>
    public void DragAtOnce(Vector2 from, Vector2 to)
    {
        Inputs.Add(new(InputKind.MouseMove, from));
        Inputs.Add(new(InputKind.MouseDown, from));
        DropAtOnce(to);
    }

    /// <summary>Moves what it holds, and lets go within the same frame.</summary>
    public void DropAtOnce(Vector2 to)
    {
        m_mouse = to;
        Inputs.Add(new(InputKind.MouseMove, to));
        Inputs.Add(new(InputKind.MouseUp, to));
        Frames();
    }

    public void Scroll(float lines)
    {
        Inputs.Add(new(InputKind.Wheel, new(0, lines)));
        Frames();
    }

    /// <summary>Puts a finger down, or moves one that is down.</summary>
    public void Touch(int finger, float x, float y)
    {
        Inputs.Add(new(m_fingers.TryAdd(finger, new(x, y)) ? InputKind.TouchDown : InputKind.TouchMove, new(x, y), finger));
        m_fingers[finger] = new(x, y);
        Frames();
    }

    public void Lift(int finger)
    {
        if (m_fingers.Remove(finger, out var at))
            Inputs.Add(new(InputKind.TouchUp, at, finger));
        Frames();
    }

    /// <summary>Presses and releases a key.</summary>
    public void Key(Key key, Modifiers modifiers = Modifiers.None)
    {
        Inputs.Add(new(InputKind.KeyDown, Key: key, Modifiers: modifiers));
        Inputs.Add(new(InputKind.KeyUp, Key: key, Modifiers: modifiers));
        Frames(2);
    }

    /// <summary>Puts a finger on a key, or takes it off.</summary>
    public void Hold(Key key, bool held = true)
    {
        Inputs.Add(new(held ? InputKind.KeyDown : InputKind.KeyUp, Key: key));
        Frames();
    }

    /// <summary>What a held key tells within one slow frame.</summary>
    public void Repeat(Key key, int times)
    {
        for (int i = 0; i < times; i++)
            Inputs.Add(new(InputKind.KeyDown, Key: key, Repeats: true));
        Frames();
    }

    public void Type(string text)
    {
        Inputs.Add(new(InputKind.Text, Text: text));
        Frames();
    }

    /// <summary>Types within one frame, as a quick hand does on a slow computer. A line break is the return key, '\b' the one that deletes.</summary>
    public void TypeAtOnce(string text)
    {
        foreach (char c in text)
        {
            var key = c switch { '\n' => Engine.Key.Return, '\b' => Engine.Key.Backspace, >= 'a' and <= 'z' => Engine.Key.A + (c - 'a'), _ => Engine.Key.Slash };
            Inputs.Add(new(InputKind.KeyDown, Key: key));
            if (c >= ' ')
                Inputs.Add(new(InputKind.Text, Text: c.ToString()));
            Inputs.Add(new(InputKind.KeyUp, Key: key));
        }
        Frames();
    }

    /// <summary>Shows what an input method is putting together; nothing ends it.</summary>
    public void Compose(string text)
    {
        Inputs.Add(new(InputKind.Composition, Text: text, Caret: text.Length));
        Frames();
    }

    /// <summary>The player turns to another window, or back.</summary>
    public void Focus(bool focused)
    {
        Inputs.Add(new(focused ? InputKind.Focus : InputKind.Blur));
        Frames();
    }

    /// <summary>The last frame, four bytes a pixel.</summary>
    public static byte[] Pixels() => Drawing.ReadScreen();

    /// <summary>The last frame as a PNG file.</summary>
    public static void Screenshot(string path)
    {
        using var picture = Picture();
        using var file = File.Create(path);
        picture.Encode(file, SKEncodedImageFormat.Png, 100);
    }

    /// <summary>
    /// Compares the last frame with a stored picture; each channel of a pixel may differ by the tolerance. Where they differ, both
    /// are written beside each other below the temporary folder, and the failure names them. With UPDATE_PICTURES set in the
    /// environment the picture is stored instead.
    /// </summary>
    public static void SameAs(string path, int tolerance = 2)
    {
        if (Environment.GetEnvironmentVariable("UPDATE_PICTURES") == "1")
        {
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            Screenshot(path);
            return;
        }
        using var now = Picture();
        using var stored = File.Exists(path) ? SKBitmap.Decode(path, now.Info) : null;
        int different = stored == null || stored.Width != now.Width || stored.Height != now.Height ? int.MaxValue : Differences(now, stored, tolerance);

        // Letters differ by a hair between machines; a handful of pixels is no change that an eye would see.
        if (different <= now.Width * now.Height / 5000)
            return;
        string seen = Path.Combine(Directory.CreateTempSubdirectory("picture-").FullName, Path.GetFileName(path));
        Screenshot(seen);
        throw new InvalidDataException(stored == null ? $"There is no picture {path}; this frame is {seen}."
            : $"{different} pixels differ: this frame is {seen}, the stored one {path}. Where that is meant, the test stores it anew with UPDATE_PICTURES=1.");
    }

    private static int Differences(SKBitmap a, SKBitmap b, int tolerance)
    {
        var left = a.GetPixelSpan();
        var right = b.GetPixelSpan();
        int count = 0;
        for (int i = 0; i < left.Length; i += 4)
        {
            for (int channel = 0; channel < 4; channel++)
            {
                if (Math.Abs(left[i + channel] - right[i + channel]) <= tolerance)
                    continue;
                count++;
                break;
            }
        }
        return count;
    }

    /// <summary>The last frame, for who draws with it.</summary>
    public static unsafe SKBitmap Picture()
    {
        var bitmap = new SKBitmap(new SKImageInfo(Window.Width, Window.Height, SKColorType.Rgba8888, SKAlphaType.Opaque));
        byte[] pixels = Pixels();
        pixels.CopyTo(new Span<byte>((void*)bitmap.GetPixels(), pixels.Length));
        return bitmap;
    }

    /// <summary>The scene as text: a line an object, with its components; inactive ones in brackets.</summary>
    public static string Tree()
    {
        var text = new StringBuilder();
        foreach (var child in Scene.Root)
            Write(child, 0);
        return text.ToString();

        void Write(Transform at, int depth)
        {
            var o = at.SceneObject;
            text.Append(' ', depth * 2).Append(o.ActiveInScene ? o.Name : $"({o.Name})");
            foreach (var component in o.Components)
            {
                if (component is not Transform)
                    text.Append(' ').Append(component.GetType().Name);
            }
            text.Append('\n');
            foreach (var child in at)
                Write(child, depth + 1);
        }
    }

    public static void PrintTree() => Console.WriteLine(Tree());

    public void Dispose() => MainLoop.Close();
}
