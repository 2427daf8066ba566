namespace Corvane.ZEP.Fights.Scripts;

/// <summary>Small objects that authors write in one word: the name of the class without its prefix, then its settings in brackets.</summary>
internal static class AuthoredText
{
    /// <exception cref="FormatException">There is no such class, or it has no such setting.</exception>
    public static T Parse<T>(string prefix, string text) where T : class
    {
        int bracket = text.IndexOf('(');
        string name = bracket < 0 ? text : text[..bracket];
        if (TypeRecord.Find(prefix + name) is not { Create: { } create } record || !record.Type.IsAssignableTo(typeof(T)))
            throw new FormatException();
        var made = (T)create();
        if (bracket < 0)
            return made;
        foreach (string setting in text[(bracket + 1)..].TrimEnd(')').Split(','))
        {
            if (setting.Split('=') is not [var key, var value] || record.Member(key) is not { } member)
                throw new FormatException();
            member.Write(made, member.Type.IsEnum ? Enum.Parse(member.Type, value) : member.Type == typeof(bool) ? value == "yes"
                : Convert.ChangeType(value, member.Type, CultureInfo.InvariantCulture));
        }
        return made;
    }
}
