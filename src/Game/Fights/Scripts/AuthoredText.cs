using System.Globalization;
using System.Numerics;
using Engine;

namespace Corvane.ZEP.Fights.Scripts;

/// <summary>Small objects that authors write in one text: the name of the class without its prefix, then its settings.</summary>
internal static class AuthoredText
{
    /// <exception cref="FormatException">There is no such class, or it has no such setting.</exception>
    public static T Parse<T>(string prefix, string text) where T : class
    {
        string[] words = text.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
        if (words.Length == 0 || TypeRecord.Find(prefix + words[0]) is not { Create: { } create } record || !record.Type.IsAssignableTo(typeof(T)))
            throw new FormatException();
        var made = (T)create();
        foreach (string word in words.AsSpan(1))
        {
            if (word.Split('=') is not [var name, var value] || record.Member(name) is not { } member)
                throw new FormatException();
            member.Write(made, Read(member.Type, value));
        }
        return made;
    }

    private static object? Read(Type type, string text)
    {
        if (type.IsEnum)
            return Enum.Parse(type, text);
        if (type == typeof(bool))
            return text == "yes";
        if (type != typeof(Vector3))
            return Convert.ChangeType(text, type, CultureInfo.InvariantCulture);
        float[] v = [.. text.Split(',').Select(n => float.Parse(n, CultureInfo.InvariantCulture))];
        return new Vector3(v[0], v[1], v[2]);
    }
}
