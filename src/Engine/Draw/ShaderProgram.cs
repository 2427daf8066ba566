/*
 * Builds one GPU program from a shader pass and sets its uniforms batch by batch. The constructor
 * compiles, links and then reads which uniforms exist and what values they start with. For each
 * batch, Use must come first: it makes the program current, puts back what the last batch set and
 * applies the view and the globals. Calls of Set after it add the batch's own values, which win
 * over globals because they are written later. m_set and m_textures carry the state from one Use
 * to the next.
 */
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>A compiled pass of a shader.</summary>
internal sealed class ShaderProgram
{
    /// <summary>
    /// Vertices are expected in world space, since the view is the one matrix applied here. The
    /// clip is flat, so it reaches the pixels without being interpolated, and is compared with the
    /// world place.
    /// </summary>
    private const string VERTEX = """
        in vec3 aPlace;
        in vec4 aUv0;
        in vec4 aUv1;
        in vec4 aColour;
        in vec4 aTint;
        in vec4 aClip;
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

    // In the order in which a corner holds them.
    private static readonly string[] s_inputs = ["aPlace", "aUv0", "aUv1", "aColour", "aTint", "aClip"];

    // The batch's own picture, always in the first unit.
    private const string MAIN_TEXTURE = "_MainTex";

    private const string BEFORE = """
        in vec2 place;
        in vec4 uv0;
        in vec4 uv1;
        in vec4 colour;
        in vec4 tint;
        flat in vec4 clip;
        uniform sampler2D _MainTex;
        out vec4 pixel;

        """;

    /// <summary>
    /// Stands after the pass, so that shade() is already defined and a CLIPPED defined at the top
    /// of the pass's text is in force here.
    /// </summary>
    private const string AFTER = """

        void main()
        {
        #ifdef CLIPPED
            if (any(lessThan(place, clip.xy)) || any(greaterThan(place, clip.zw)))
                discard;
        #endif
            pixel = shade();
        }
        """;

    private readonly uint m_program;
    private readonly int m_view;
    /// <summary>
    /// By the numbers that Shader.Id gives out, so one id finds the same name in every program.
    /// </summary>
    private readonly Dictionary<int, Parameter> m_parameters = [];

    // What was set for the last batch, and the textures among it.
    private readonly List<int> m_set = [], m_textures = [];

    /// <summary>
    /// Throws InvalidOperationException when compiling or linking fails; Shader catches that and
    /// falls back to its plain sprite program.
    /// </summary>
    internal ShaderProgram(string name, string source)
    {
        Generation = Gpu.Generation;
        var gl = Gpu.Gl;
        m_program = gl.CreateProgram();
        uint vertex = Compile(name, ShaderType.VertexShader, VERTEX);
        uint fragment = Compile(name, ShaderType.FragmentShader, BEFORE + source + AFTER);
        gl.AttachShader(m_program, vertex);
        gl.AttachShader(m_program, fragment);
        // Locations take effect when the program is linked, so they must be bound before that. An
        // input's index in s_inputs becomes its location: aColour gets 3.
        for (int i = 0; i < s_inputs.Length; i++)
            gl.BindAttribLocation(m_program, (uint)i, s_inputs[i]);
        gl.LinkProgram(m_program);
        if (gl.GetProgram(m_program, ProgramPropertyARB.LinkStatus) == 0)
            throw new InvalidOperationException($"The shader {name} can't be linked: {gl.GetProgramInfoLog(m_program)}");
        // The linked program keeps what it needs; an attached shader marked for deletion goes when
        // the program does.
        gl.DeleteShader(vertex);
        gl.DeleteShader(fragment);
        m_view = gl.GetUniformLocation(m_program, "uView");
        // Uniform1 writes to the current program, so this one must be current first.
        gl.UseProgram(m_program);
        gl.Uniform1(gl.GetUniformLocation(m_program, MAIN_TEXTURE), 0);
        ReadParameters(gl);
    }

    internal int Generation { get; }

    internal void Use(in Matrix4x4 view)
    {
        Gpu.Gl.UseProgram(m_program);
        // Uniforms keep their values in the program between uses. If the last batch set a float
        // from 1 to 5 and this one doesn't set it, it would still be 5 without this.
        foreach (int id in m_set) // the last batch's parameters are none of this one's
            Write(m_parameters[id], m_parameters[id].Otherwise);
        m_set.Clear();
        // Emptied only after the loop above, which may itself give out units; this batch's
        // textures then start at unit 1 again.
        m_textures.Clear();
        SetMatrix(m_view, view);
        foreach (var (id, value) in Shader.Globals)
            Set(id, value);
    }

    /// <summary>Sets a parameter until the next use; one that the shader doesn't have is ignored.</summary>
    internal void Set(int id, in ShaderValue value)
    {
        if (!m_parameters.TryGetValue(id, out var parameter))
            return;
        // An id set twice, as a global and then by the batch, is listed once and so put back once.
        if (!m_set.Contains(id))
            m_set.Add(id);
        Write(parameter, value);
    }

    private void Write(in Parameter to, in ShaderValue value)
    {
        var gl = Gpu.Gl;
        var v = value.Vector;
        // The type that the shader declares decides how the value is read, not the overload it was
        // set with. A type without a case here is not written.
        switch (to.Type)
        {
            case UniformType.Float:
                gl.Uniform1(to.Place, v.X);
                break;
            case UniformType.FloatVec2:
                gl.Uniform2(to.Place, v.X, v.Y);
                break;
            case UniformType.FloatVec3:
                gl.Uniform3(to.Place, v.X, v.Y, v.Z);
                break;
            case UniformType.FloatVec4:
                gl.Uniform4(to.Place, v.X, v.Y, v.Z, v.W);
                break;
            case UniformType.FloatMat4:
                SetMatrix(to.Place, value.Numbers);
                break;
            case UniformType.Sampler2D:
                SetTexture(to.Place, value.Texture);
                break;
        }
    }

    /// <summary>Finds the parameters that the shader declares, with the values it gives them itself.</summary>
    private void ReadParameters(GL gl)
    {
        gl.GetProgram(m_program, ProgramPropertyARB.ActiveUniforms, out int count);
        Span<float> numbers = stackalloc float[16];
        for (uint i = 0; i < count; i++)
        {
            string name = gl.GetActiveUniform(m_program, i, out _, out UniformType type);
            int place = gl.GetUniformLocation(m_program, name);
            // A uniform without a location can't be set from here. The view and the main picture
            // are handled apart, so Set ignores their ids.
            if (place < 0 || place == m_view || name == MAIN_TEXTURE)
                continue;
            // A smaller type fills only its first numbers. Without clearing, a float read after a
            // matrix would keep fifteen of the matrix's.
            numbers.Clear();
            if (type != UniformType.Sampler2D)
                gl.GetUniform(m_program, place, numbers);
            m_parameters[Shader.Id(name)] = new(place, type, new(MemoryMarshal.Read<Matrix4x4>(MemoryMarshal.AsBytes(numbers))));
        }
    }

    // The first unit is the picture's; the others are given out anew at each use.
    private void SetTexture(int place, Texture? texture)
    {
        if (texture is null)
        {
            // Points the sampler at the first unit, so it reads the batch's own picture.
            Gpu.Gl.Uniform1(place, 0);
            return;
        }
        texture.NeedWhole(); // nobody knows how large it is drawn
        // IndexOf gives -1 for a sampler without a unit, which becomes 0. The first to come gets
        // unit 1, the second 2; setting the first again finds index 0 and reuses unit 1.
        int unit = m_textures.IndexOf(place) + 1;
        if (unit == 0)
        {
            m_textures.Add(place);
            unit = m_textures.Count;
        }
        var gl = Gpu.Gl;
        gl.ActiveTexture(TextureUnit.Texture0 + unit);
        texture.Use();
        // Leaves the first unit active, so that a texture bound later goes there and not over this
        // one.
        gl.ActiveTexture(TextureUnit.Texture0);
        gl.Uniform1(place, unit);
    }

    private static unsafe void SetMatrix(int place, in Matrix4x4 matrix)
    {
        // Not transposed: Matrix4x4 lies in memory row by row for row vectors, which GLSL reads as
        // columns for column vectors, so uView * place agrees with Vector4.Transform.
        fixed (Matrix4x4* m = &matrix)
            Gpu.Gl.UniformMatrix4(place, 1, false, (float*)m);
    }

    private static uint Compile(string name, ShaderType type, string source)
    {
        var gl = Gpu.Gl;
        uint shader = gl.CreateShader(type);
        // GLSL wants the version before all other code, so it is put in front here and not in the
        // texts.
        gl.ShaderSource(shader, $"#version {Gpu.ShaderVersion}\n{source}");
        gl.CompileShader(shader);
        if (gl.GetShader(shader, ShaderParameterName.CompileStatus) == 0)
            throw new InvalidOperationException($"The shader {name} can't be compiled: {gl.GetShaderInfoLog(shader)}");
        return shader;
    }

    /// <param name="Place">Its number in the program.</param>
    /// <param name="Type">As the shader declares it.</param>
    /// <param name="Otherwise">Its value when nobody sets it.</param>
    private readonly record struct Parameter(int Place, UniformType Type, ShaderValue Otherwise);
}
