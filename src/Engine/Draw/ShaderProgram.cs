using System.Numerics;
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>A compiled pass of a shader.</summary>
internal sealed class ShaderProgram
{
    private const string VERTEX = """
        #version 330 core
        layout(location = 0) in vec3 aPlace;
        layout(location = 1) in vec4 aUv0;
        layout(location = 2) in vec4 aUv1;
        layout(location = 3) in vec4 aColour;
        layout(location = 4) in vec4 aTint;
        layout(location = 5) in vec4 aClip;
        uniform mat4 uView;
        out vec2 place;
        out vec4 uv0;
        out vec4 uv1;
        out vec4 colour;
        out vec4 tint;
        flat out vec4 clip;
        void main()
        {
            gl_Position = uView * vec4(aPlace, 1.0);
            place = aPlace.xy;
            uv0 = aUv0;
            uv1 = aUv1;
            colour = aColour;
            tint = aTint;
            clip = aClip;
        }
        """;

    private const string BEFORE = """
        #version 330 core
        in vec2 place;
        in vec4 uv0;
        in vec4 uv1;
        in vec4 colour;
        in vec4 tint;
        flat in vec4 clip;
        uniform sampler2D _MainTex;
        out vec4 pixel;

        """;

    private const string AFTER = """

        void main()
        {
            if (any(lessThan(place, clip.xy)) || any(greaterThan(place, clip.zw)))
                discard;
            pixel = shade();
        }
        """;

    private readonly uint m_program;
    private readonly int m_view;
    private readonly Dictionary<int, int> m_places = [];
    private readonly Dictionary<int, int> m_sizes = [];
    private readonly List<int> m_textures = [];

    internal ShaderProgram(string name, string source)
    {
        Generation = Gpu.Generation;
        var gl = Gpu.Gl;
        m_program = gl.CreateProgram();
        uint vertex = Compile(name, ShaderType.VertexShader, VERTEX);
        uint fragment = Compile(name, ShaderType.FragmentShader, BEFORE + source + AFTER);
        gl.AttachShader(m_program, vertex);
        gl.AttachShader(m_program, fragment);
        gl.LinkProgram(m_program);
        if (gl.GetProgram(m_program, ProgramPropertyARB.LinkStatus) == 0)
            throw new InvalidOperationException($"The shader {name} can't be linked: {gl.GetProgramInfoLog(m_program)}");
        gl.DeleteShader(vertex);
        gl.DeleteShader(fragment);
        m_view = gl.GetUniformLocation(m_program, "uView");
        gl.UseProgram(m_program);
        gl.Uniform1(gl.GetUniformLocation(m_program, "_MainTex"), 0);
    }

    internal int Generation { get; }

    internal void Use(in Matrix4x4 view)
    {
        Gpu.Gl.UseProgram(m_program);
        m_textures.Clear();
        SetMatrix(m_view, view);
        foreach (var (id, value) in Shader.Globals)
            Set(id, value);
    }

    /// <summary>Sets a parameter; one that the shader doesn't have is ignored.</summary>
    internal void Set(int id, object value)
    {
        if (!m_places.TryGetValue(id, out int place))
            m_places[id] = place = Gpu.Gl.GetUniformLocation(m_program, Shader.NameOf(id));
        if (place < 0)
            return;
        switch (value)
        {
            case Vector4 v:
                SetVector(place, v);
                break;
            case Matrix4x4 m:
                SetMatrix(place, m);
                break;
            case Texture texture:
                SetTexture(place, texture);
                break;
        }
    }

    /// <summary>A number, vector or colour, by the kind that the shader declares.</summary>
    private void SetVector(int place, Vector4 v)
    {
        var gl = Gpu.Gl;
        if (!m_sizes.TryGetValue(place, out int size))
            m_sizes[place] = size = SizeAt(place);
        switch (size)
        {
            case 1:
                gl.Uniform1(place, v.X);
                break;
            case 2:
                gl.Uniform2(place, v.X, v.Y);
                break;
            case 3:
                gl.Uniform3(place, v.X, v.Y, v.Z);
                break;
            default:
                gl.Uniform4(place, v.X, v.Y, v.Z, v.W);
                break;
        }
    }

    private int SizeAt(int place)
    {
        var gl = Gpu.Gl;
        gl.GetProgram(m_program, ProgramPropertyARB.ActiveUniforms, out int count);
        for (uint i = 0; i < count; i++)
        {
            string name = gl.GetActiveUniform(m_program, i, out _, out UniformType type);
            if (gl.GetUniformLocation(m_program, name) == place)
                return type switch { UniformType.Float => 1, UniformType.FloatVec2 => 2, UniformType.FloatVec3 => 3, _ => 4 };
        }
        return 4;
    }

    // The first unit is the picture's; the others are given out anew at each use.
    private void SetTexture(int place, Texture texture)
    {
        int unit = m_textures.IndexOf(place) + 1;
        if (unit == 0)
        {
            m_textures.Add(place);
            unit = m_textures.Count;
        }
        var gl = Gpu.Gl;
        gl.ActiveTexture(TextureUnit.Texture0 + unit);
        texture.Use();
        gl.ActiveTexture(TextureUnit.Texture0);
        gl.Uniform1(place, unit);
    }

    private static unsafe void SetMatrix(int place, in Matrix4x4 matrix)
    {
        fixed (Matrix4x4* m = &matrix)
            Gpu.Gl.UniformMatrix4(place, 1, false, (float*)m);
    }

    private static uint Compile(string name, ShaderType type, string source)
    {
        var gl = Gpu.Gl;
        uint shader = gl.CreateShader(type);
        gl.ShaderSource(shader, source);
        gl.CompileShader(shader);
        if (gl.GetShader(shader, ShaderParameterName.CompileStatus) == 0)
            throw new InvalidOperationException($"The shader {name} can't be compiled: {gl.GetShaderInfoLog(shader)}");
        return shader;
    }
}
