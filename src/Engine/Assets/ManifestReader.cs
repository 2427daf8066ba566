/*
 * Reads a manifest's UTF-8 JSON in one forward pass. Read enters the root object and hands each
 * known member to a method that descends into it, down to Asset for a single entry. They share one
 * cursor, so each must use up exactly its own value and stop on that value's last token. The
 * current pack and the offset within it carry over from asset to asset, so the order of the
 * entries matters.
 */
using System.Text.Json;

namespace Engine;

/// <summary>Reads an archive's list of assets. There may be thousands, so no tree is built of them.</summary>
internal ref struct ManifestReader
{
    /// <summary>
    /// Not readonly: its Read would then advance a copy, and the cursor would stand still.
    /// </summary>
    private Utf8JsonReader m_json;

    // Neighbours are mostly of one kind, and follow one another in a pack.
    private string m_kind = "", m_pack = "";
    /// <summary>
    /// Where the next file of the pack begins: the sum of the lengths before it.
    /// </summary>
    private int m_start;

    private ManifestReader(ReadOnlySpan<byte> utf8) => m_json = new(utf8);

    /// <exception cref="JsonException">It is no manifest.</exception>
    internal static (string[] Dependencies, AssetEntry[] Assets) Read(ReadOnlySpan<byte> utf8)
    {
        var reader = new ManifestReader(utf8);
        string[]? dependencies = null;
        AssetEntry[]? assets = null;
        reader.Enter(JsonTokenType.StartObject);
        while (reader.NextMember())
        {
            if (reader.Is("dependencies"u8))
                dependencies = reader.Texts();
            else if (reader.Is("assets"u8))
                assets = reader.Assets();
            else
                reader.m_json.Skip();
        }
        // Either may be an empty array, but not absent.
        return (dependencies ?? throw new JsonException("It has no dependencies."), assets ?? throw new JsonException("It has no assets."));
    }

    private AssetEntry[] Assets()
    {
        var assets = new List<AssetEntry>();
        Enter(JsonTokenType.StartArray);
        while (m_json.Read() && m_json.TokenType == JsonTokenType.StartObject)
        {
            assets.Add(Asset());
            if (assets.Count % 1000 == 0)
                LoadQueue.CollectYoung();
        }
        return [.. assets];
    }

    /// <summary>
    /// A "pack" must stand before the "length" it applies to, since the length is placed at once.
    /// </summary>
    private AssetEntry Asset()
    {
        string path = "", kind = "", file = "", settings = "";
        string[] uses = [];
        PackedFile? pack = null;
        while (NextMember())
        {
            if (Is("path"u8))
                path = Text();
            else if (Is("kind"u8))
                kind = TextLike(ref m_kind);
            else if (Is("length"u8))
                pack = NextOfPack();
            else if (Is("file"u8))
                file = Text();
            else if (Is("settings"u8))
                settings = Text();
            else if (Is("uses"u8))
                uses = Texts();
            else if (Is("pack"u8))
                (m_pack, m_start) = (Text(), 0);
            else
                m_json.Skip();
        }
        return new(path, kind, pack == null ? file : path, settings, uses) { Pack = pack };
    }

    private PackedFile NextOfPack()
    {
        m_json.Read();
        var next = new PackedFile(m_pack, m_start, m_json.GetInt32());
        // Lengths 10, 0 and 5 start at 0, 10 and 10. A sum beyond an int throws instead of
        // wrapping.
        m_start = next.Length >= 0 ? checked(m_start + next.Length) : throw new JsonException("A file has no length.");
        return next;
    }

    private void Enter(JsonTokenType type)
    {
        if (!m_json.Read() || m_json.TokenType != type)
            throw new JsonException($"{m_json.TokenType} in place of {type}");
    }

    /// <summary>
    /// False on the object's closing brace, which is thereby consumed.
    /// </summary>
    private bool NextMember() => m_json.Read() && m_json.TokenType == JsonTokenType.PropertyName;

    private readonly bool Is(ReadOnlySpan<byte> name) => m_json.ValueTextEquals(name);

    private string Text()
    {
        m_json.Read();
        return m_json.GetString() ?? "";
    }

    /// <summary>The text of the neighbour if it is the same.</summary>
    private string TextLike(ref string latest)
    {
        m_json.Read();
        // The token type is tested first because ValueTextEquals throws on a null, which becomes
        // "" here.
        return m_json.TokenType == JsonTokenType.String && m_json.ValueTextEquals(latest) ? latest : latest = m_json.GetString() ?? "";
    }

    private string[] Texts()
    {
        var texts = new List<string>();
        Enter(JsonTokenType.StartArray);
        while (m_json.Read() && m_json.TokenType != JsonTokenType.EndArray)
            texts.Add(m_json.GetString() ?? "");
        return [.. texts];
    }
}
