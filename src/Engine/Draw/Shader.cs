namespace Engine;

/// <summary>What a batch needs of its shader. Each mix is a program of its own, since a software renderer pays for all that is written.</summary>
[Flags]
internal enum ShaderNeeds
{
    None,

    /// <summary>Some of its shapes are cut off.</summary>
    Clipping = 1,

    /// <summary>A second picture holds the alpha.</summary>
    ExternalAlpha = 2,

    /// <summary>Some of its vertices are not white.</summary>
    Colour = 4,

    /// <summary>Some of its vertices have a second colour.</summary>
    Tint = 8,
}

/// <summary>
/// A way to colour pixels, written in GLSL. A file has a part for each pass, begun by "#pass Name"; what stands before the first
/// belongs to all. A pass defines <c>vec4 shade()</c>, which answers a premultiplied colour; the rest comes from the engine.
/// </summary>
public sealed class Shader : Asset
{
    private static readonly Dictionary<string, int> s_ids = [];
    private static readonly List<string> s_names = [];
    private static readonly Dictionary<int, ShaderValue> s_globals = [];
    private static readonly SortedSet<string> s_keywords = [];

    private static readonly (ShaderNeeds, string)[] s_words =
    [
        (ShaderNeeds.Clipping, "CLIPPED"), (ShaderNeeds.ExternalAlpha, "EXTERNAL_ALPHA"), (ShaderNeeds.Colour, "COLOURED"), (ShaderNeeds.Tint, "TINTED"),
    ];

    // By their texts. A fight's shaders are loaded anew for each fight, and a driver keeps megabytes for every program.
    private static readonly Dictionary<string, ShaderProgram> s_compiled = [];

    // The lines that switch the keywords on.
    private static string s_switches = "";

    private readonly Dictionary<string, string> m_passes = [];
    private readonly Dictionary<(string Pass, string Keywords, ShaderNeeds Needs), ShaderProgram> m_programs = [];

    public Shader(string name, string source)
    {
        Name = name;
        string common = "";
        string? pass = null;
        foreach (string part in ("\n" + source).Split("\n#pass "))
        {
            if (pass == null)
            {
                common = part;
                pass = "";
                continue;
            }
            int line = part.IndexOf('\n');
            pass = (line < 0 ? part : part[..line]).Trim();
            m_passes[pass] = common + (line < 0 ? "" : part[line..]);
        }
        if (m_passes.Count == 0)
            m_passes["Main"] = common;
    }

    /// <summary>Pictures, coloured and tinted: what everything is drawn with that asks for nothing else.</summary>
    public static Shader Sprite { get; } = Builtin("Sprite");

    /// <summary>Letters: the first colour fills, the second is the outline's.</summary>
    public static Shader Letters { get; } = Builtin("Letters");

    /// <summary>Has the pass; the first is "Main" unless the file says otherwise.</summary>
    public bool HasPass(string pass) => m_passes.ContainsKey(pass);

    /// <summary>A parameter's number, the same throughout the run.</summary>
    public static int Id(string name)
    {
        if (s_ids.TryGetValue(name, out int id))
            return id;
        s_names.Add(name);
        return s_ids[name] = s_names.Count;
    }

    /// <summary>The parameter that moves a texture, right and upwards in parts of its size.</summary>
    public static int OffsetId(string texture) => Id(texture + "_Offset");

    public static void SetGlobal(int id, float value) => s_globals[id] = new(value);

    public static void SetGlobal(int id, Vector4 value) => s_globals[id] = new(value);

    public static void SetGlobal(int id, Texture value) => s_globals[id] = new(value);

    /// <summary>Switches a variant of all shaders that test for it with #ifdef.</summary>
    public static void Keyword(string name, bool on)
    {
        if (on)
            s_keywords.Add(name);
        else
            s_keywords.Remove(name);
        s_switches = string.Concat(s_keywords.Select(static k => $"#define {k}\n"));
    }

    internal static string NameOf(int id) => s_names[id - 1];

    internal static Dictionary<int, ShaderValue> Globals => s_globals;

    internal ShaderProgram Program(string pass, ShaderNeeds needs)
    {
        if (m_programs.TryGetValue((pass, s_switches, needs), out var program) && program.Generation == Gpu.Generation)
            return program;
        return m_programs[(pass, s_switches, needs)] = Compile(pass, needs);
    }

    /// <summary>A shader that this machine's driver refuses must not end the game: its things are drawn plainly, after one line in the log.</summary>
    private ShaderProgram Compile(string pass, ShaderNeeds needs)
    {
        try
        {
            if (!m_passes.TryGetValue(pass, out string? source))
                throw new InvalidOperationException($"The shader {Name} has no pass {pass}.");
            string switches = s_switches;
            foreach (var (need, word) in s_words)
            {
                if ((needs & need) != 0)
                    switches += $"#define {word}\n";
            }
            string text = switches + source;
            if (s_compiled.TryGetValue(text, out var known) && known.Generation == Gpu.Generation)
                return known;
            return s_compiled[text] = new ShaderProgram(Name, text);
        }
        catch (InvalidOperationException e) when (!ReferenceEquals(this, Sprite) || pass != "Main")
        {
            EngineLog.Error(e.Message);
            return Sprite.Program("Main", needs);
        }
    }

    private static Shader Builtin(string name)
    {
        using var stream = typeof(Shader).Assembly.GetManifestResourceStream($"Engine.Draw.Shaders.{name}.glsl")!;
        using var reader = new StreamReader(stream);
        return new Shader(name, reader.ReadToEnd());
    }
}
