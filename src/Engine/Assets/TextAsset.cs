using System.Text;

namespace Engine;

/// <summary>A file that the engine hands on as it is: JSON, texts, sound banks.</summary>
public sealed class TextAsset(string name, byte[] bytes) : Asset
{
    public override string Name { get; set; } = name;

    public byte[] Bytes { get; } = bytes;

    public string Text => Encoding.UTF8.GetString(Bytes.AsSpan().StartsWith(Encoding.UTF8.Preamble) ? Bytes.AsSpan(3) : Bytes);
}
