/*
 * Turns an XML tree into a compact byte form and back, one element at a time by recursion. Write
 * puts a zero byte in front, by which Is tells the form from XML text; after it come, for each
 * element, its name, its counted attributes and its counted children. Read walks the same layout
 * with a Reader that keeps what is left of the file, so the two sides must change together.
 */
using System.Text;
using System.Xml.Linq;

namespace Engine;

/// <summary>
/// The form in which archives hold authored XML: the same tree, read several times faster than its text. Places are left out, since
/// mistakes were told when it was built.
/// </summary>
internal static class PackedMarkup
{
    // No text of XML begins so.
    private const byte MARK = 0;

    // A deeper tree is a broken one.
    private const int MAX_DEPTH = 200;

    internal static bool Is(byte[] file) => file.Length > 0 && file[0] == MARK;

    internal static byte[] Write(XElement root)
    {
        using var stream = new MemoryStream();
        using var writer = new BinaryWriter(stream);
        writer.Write(MARK);
        Write(writer, root);
        return stream.ToArray();
    }

    /// <exception cref="InvalidDataException">The file is broken.</exception>
    internal static XElement Read(byte[] file)
    {
        var reader = new Reader(file);
        return reader.Element(0);
    }

    private static void Write(BinaryWriter writer, XElement e)
    {
        var attributes = e.Attributes().ToList();
        // Comments and processing instructions are dropped. CDATA counts as XText, so it comes
        // back as plain text.
        var children = e.Nodes().Where(n => n is XElement or XText).ToList();
        // The name carries its namespace, as "{space}local", which XName.Get takes apart again.
        writer.Write(e.Name.ToString());
        writer.Write7BitEncodedInt(attributes.Count);
        foreach (var attribute in attributes)
        {
            writer.Write(attribute.Name.ToString());
            writer.Write(attribute.Value);
        }
        writer.Write7BitEncodedInt(children.Count);
        foreach (var child in children)
        {
            writer.Write(child is XElement);
            if (child is XElement element)
                Write(writer, element);
            else
                writer.Write(((XText)child).Value);
        }
    }

    internal ref struct Reader(byte[] file)
    {
        /// <summary>
        /// Skips the mark without looking at it, so Is must have been asked before.
        /// </summary>
        private ReadOnlySpan<byte> m_left = file.AsSpan(1);

        internal XElement Element(int depth)
        {
            if (depth > MAX_DEPTH)
                throw new InvalidDataException("The markup is broken.");
            var e = new XElement(XName.Get(Text()));
            for (int i = Number(); i > 0; i--)
                e.Add(new XAttribute(XName.Get(Text()), Text()));
            for (int i = Number(); i > 0; i--)
                e.Add(Bytes(1)[0] != 0 ? Element(depth + 1) : new XText(Text()));
            return e;
        }

        internal string Text() => Encoding.UTF8.GetString(Bytes(Number()));

        /// <summary>
        /// Seven bits a byte, lowest first; a set top bit means that more follow: 0xAC 0x02 gives
        /// 44 + (2 &lt;&lt; 7) = 300. Four bytes at most keep the number below 2^28 and never
        /// negative, which is why Bytes checks only the upper end.
        /// </summary>
        internal int Number()
        {
            int number = 0;
            for (int shift = 0; shift < 28; shift += 7)
            {
                byte next = Bytes(1)[0];
                number |= (next & 0x7F) << shift;
                if (next < 0x80)
                    return number;
            }
            throw new InvalidDataException("The markup is broken.");
        }

        private ReadOnlySpan<byte> Bytes(int count)
        {
            if (count > m_left.Length)
                throw new InvalidDataException("The markup is broken.");
            var bytes = m_left[..count];
            m_left = m_left[count..];
            return bytes;
        }
    }
}
