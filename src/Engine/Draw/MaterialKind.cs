/*
 * Turns asset files into shaders and materials. A shader's bytes stay bytes until Make decodes
 * them as UTF-8. A material takes two steps: Prepare parses its markup, and Make casts the result
 * back to MarkupFile, so the two must agree on that type. Make reads the root's attributes first,
 * as they can only be given while the material is created, and then hands each named Set element
 * to the private Set.
 */
using System.Text;
using System.Xml.Linq;

namespace Engine;

/// <summary>GLSL files.</summary>
internal sealed class ShaderKind() : AssetKind("Shader", typeof(Shader))
{
    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
        => new Shader(entry.Name, Encoding.UTF8.GetString((byte[])prepared));
}

/// <summary>Material (shader, pass, blending, culling, depthTest) with Set (name, and value, colour or texture) for each parameter.</summary>
internal sealed class MaterialKind() : AssetKind("Material", typeof(Material))
{
    /// <summary>
    /// Must list each attribute that Make reads from the root, or a valid one would be reported as
    /// unknown.
    /// </summary>
    private static readonly string[] s_attributes = ["shader", "pass", "blending", "culling", "depthTest"];

    internal override object Prepare(byte[] file, AssetEntry entry) => MarkupFile.Parse(entry.File, file);

    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
    {
        var root = ((MarkupFile)prepared).Root;
        var reader = new MarkupReader(scope, report);
        foreach (var attribute in root.Attributes().Where(a => !s_attributes.Contains(a.Name.LocalName)))
            reader.Report(attribute, MarkupReader.Unknown($"A Material has no {attribute.Name}", attribute.Name.LocalName, s_attributes));
        string pass = reader.Value(root, "pass", "Main");
        var shader = reader.Value<Shader?>(root, "shader", null) ?? Shader.Sprite;
        // The material is made with that pass all the same. When the file names no pass, the
        // report points at the root instead.
        if (!shader.HasPass(pass))
            reader.Report((XObject?)root.Attribute("pass") ?? root, $"The shader {shader.Name} has no pass {pass}");
        var material = new Material(shader, pass)
        {
            Name = entry.Name,
            Blending = reader.Value(root, "blending", Blending.Normal),
            Culling = reader.Value(root, "culling", Culling.None),
            DepthTest = reader.Value(root, "depthTest", false),
        };
        foreach (var e in root.Elements())
        {
            if (e.Name == "Set" && e.Attribute("name") is { } name)
                Set(material, Shader.Id(name.Value), e, reader);
            else
                reader.Report(e, "A Material holds Set with a name and a value, colour or texture");
        }
        return material;
    }

    private static void Set(Material material, int id, XElement e, MarkupReader reader)
    {
        // With several of them present, texture goes before colour and colour before value. A
        // texture that reads as null leaves the parameter unset.
        if (e.Attribute("texture") != null)
        {
            if (reader.Value<Texture?>(e, "texture", null) is { } texture)
                material.Set(id, texture);
        }
        else if (e.Attribute("colour") != null)
            material.Set(id, reader.Value(e, "colour", Colour.White));
        else
        {
            // Four long however few are written, since Vector4 throws on a shorter span.
            Span<float> numbers = stackalloc float[4];
            if (e.Attribute("value") is { } value && Values.TryNumbers(value.Value, numbers, 1))
                material.Set(id, new Vector4(numbers));
            else
                reader.Report(e, "Set needs one to four numbers as value, or a colour or texture");
        }
    }
}
