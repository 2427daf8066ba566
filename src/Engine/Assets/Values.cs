/*
 * Turns attribute text into boxed values, with one parser for each type. ParserOf looks in a
 * shared table that starts with the parsers written here and gains others on first use, for
 * nullables, enums and types with a fitting static Parse. A type that can't be read is kept there
 * as null, which is what Knows asks for. Text that doesn't fit gives false, not an exception.
 */
using System.Collections.Concurrent;
using System.Globalization;
using System.Reflection;

namespace Engine;

/// <summary>Reads the values of attributes: "1 2 3", "#FFD76A", "0:0 1:1", names of enumerators.</summary>
internal static class Values
{
    /// <summary>
    /// Only the result tells success: value may hold a default such as false or '\0' after a
    /// failure.
    /// </summary>
    private delegate bool Parser(string text, out object? value);

    /// <summary>
    /// The int is only there to name the method in a way the compiler checks; ParserOf puts the
    /// real type in its place.
    /// </summary>
    private static readonly MethodInfo s_own = ((Func<MethodInfo, Parser>)Own<int>).Method.GetGenericMethodDefinition();

    private static readonly ConcurrentDictionary<Type, Parser?> s_parsers = new(new Dictionary<Type, Parser?>
    {
        [typeof(string)] = Text,
        [typeof(bool)] = Flag,
        [typeof(char)] = Character,
        [typeof(Vector2)] = Vector(2, static v => new Vector2(v.X, v.Y)),
        [typeof(Vector3)] = Vector(3, static v => new Vector3(v.X, v.Y, v.Z)),
        [typeof(Vector4)] = Vector(4, static v => v),
        [typeof(Rect)] = Vector(4, static v => new Rect(v.X, v.Y, v.Z, v.W)),
        [typeof(Quaternion)] = Vector(3, static v => Angles.FromEuler(new(v.X, v.Y, v.Z))),
        [typeof(Colour)] = Colours,
        [typeof(Colour32)] = Colours32,
        [typeof(Curve)] = Curves,
    });

    /// <summary>Whether values of the type can be written in an attribute.</summary>
    internal static bool Knows(Type type) => ParserOf(type) != null;

    /// <summary>What a value of the type looks like, for messages.</summary>
    internal static string Form(Type type)
    {
        type = Nullable.GetUnderlyingType(type) ?? type;
        // The order matters: bool and char are primitives too and would otherwise be described as
        // numbers.
        return type.IsEnum ? "one of " + string.Join(", ", Enum.GetNames(type))
            : type == typeof(bool) ? "yes or no"
            : type == typeof(Colour) || type == typeof(Colour32) ? "#RRGGBB or #RRGGBBAA"
            : type == typeof(Vector2) ? "two numbers"
            : type == typeof(Vector3) || type == typeof(Quaternion) ? "three numbers"
            : type == typeof(Vector4) || type == typeof(Rect) ? "four numbers"
            : type == typeof(Curve) ? "keys as 0:0 1:1"
            : type == typeof(char) ? "one character"
            : type.IsPrimitive ? "a number"
            : type.Name;
    }

    internal static bool TryParse(Type type, string text, out object? value)
    {
        // Needed for a type without a parser, where nothing else assigns it.
        value = null;
        return ParserOf(type) is { } parser && parser(text, out value);
    }

    /// <summary>Numbers set apart by blanks or commas; false unless there are as many as asked for.</summary>
    internal static bool TryNumbers(string text, Span<float> into, int atLeast)
    {
        // Two separators in a row, as in "1, 2", leave an empty word that is skipped. A comma
        // always separates, so "1,5" is two numbers. One number more than the span holds gives
        // false, and the span may be partly filled by then.
        int count = 0;
        foreach (var range in text.AsSpan().SplitAny(' ', ',', '\n', '\t'))
        {
            var word = text.AsSpan(range);
            if (word.IsEmpty)
                continue;
            if (count == into.Length || !float.TryParse(word, CultureInfo.InvariantCulture, out into[count++]))
                return false;
        }
        return count >= atLeast;
    }

    private static Parser? ParserOf(Type type) => s_parsers.GetOrAdd(type, static type =>
    {
        // An int? is read as an int, and its boxed value is the same. Null can't be written this
        // way.
        if (Nullable.GetUnderlyingType(type) is { } inner)
            return ParserOf(inner);
        // Blanks become commas so that "A B" combines two flags. Enum.TryParse would also take
        // "3", which the digit test refuses; it comes second, as empty text has already failed and
        // text[0] would throw.
        if (type.IsEnum)
            return (string text, out object? value) => Enum.TryParse(type, text.Replace(' ', ','), ignoreCase: false, out value) && !char.IsDigit(text[0]);

        // Numbers, dates and the game's own ids say themselves how they are read.
        var parse = type.GetMethod("Parse", BindingFlags.Public | BindingFlags.Static, [typeof(string), typeof(IFormatProvider)]);
        // Own needs a Parse that returns the type itself, so any other return type counts as no
        // parser.
        return parse == null || parse.ReturnType != type ? null : (Parser)s_own.MakeGenericMethod(type).Invoke(null, [parse])!;
    });

    private static Parser Own<T>(MethodInfo method)
    {
        var parse = method.CreateDelegate<Func<string, IFormatProvider, T>>();
        return (string text, out object? value) =>
        {
            // Parse reports bad text by throwing, such as "12x" or a number too large for the
            // type; here that becomes false.
            try
            {
                value = parse(text, CultureInfo.InvariantCulture);
                return true;
            }
            catch (Exception e) when (e is not OutOfMemoryException)
            {
                value = null;
                return false;
            }
        };
    }

    private static bool Text(string text, out object? value)
    {
        value = text;
        return true;
    }

    /// <summary>
    /// Case counts: "Yes" is refused.
    /// </summary>
    private static bool Flag(string text, out object? value)
    {
        value = text is "yes" or "true";
        return text is "yes" or "true" or "no" or "false";
    }

    private static bool Character(string text, out object? value)
    {
        value = text.Length == 1 ? text[0] : '\0';
        return text.Length == 1;
    }

    private static Parser Vector<T>(int count, Func<Vector4, T> make) => (string text, out object? value) =>
    {
        Span<float> numbers = stackalloc float[count];
        value = null;
        if (!TryNumbers(text, numbers, count))
            return false;
        // The span has just count elements, so the missing ones are filled with 0 instead of being
        // read: "3 4" for a Vector2 passes through (3, 4, 0, 0).
        value = make(new(numbers[0], numbers[1], count > 2 ? numbers[2] : 0, count > 3 ? numbers[3] : 0));
        return true;
    };

    private static bool Colours(string text, out object? value)
    {
        bool read = Colour.TryParse(text, out var colour);
        value = colour;
        return read;
    }

    private static bool Colours32(string text, out object? value)
    {
        bool read = Colour.TryParse(text, out var colour);
        value = (Colour32)colour;
        return read;
    }

    // "time:value", with slopes "time:value:in:out"; one number is a level line.
    private static bool Curves(string text, out object? value)
    {
        value = null;
        var keys = new List<CurveKey>();
        Span<float> parts = stackalloc float[4];
        foreach (string word in text.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries))
        {
            int colons = word.Count(c => c == ':');
            // The colons tell how many numbers a key needs: "1:1" two, "1:1:0:2" four, while "1:"
            // fails for want of a second. Numbers left in parts by an earlier word are not read,
            // as each case uses only what it asked for.
            if (colons is not (0 or 1 or 3) || !TryNumbers(word.Replace(':', ' '), parts, colons + 1))
                return false;
            keys.Add(colons switch { 0 => new(0, parts[0]), 1 => new(parts[0], parts[1]), _ => new(parts[0], parts[1], parts[2], parts[3]) });
        }
        value = new Curve([.. keys]);
        // Blank text has no keys and so fails.
        return keys.Count > 0;
    }
}
