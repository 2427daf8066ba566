using System.Text;

namespace Corvane.ZEP.Consoles;

/// <summary>An argument of a command, as the help shows it.</summary>
public sealed record ArgsDescr(string Name, string Description = "", bool Optional = false);

/// <summary>A command by its path, such as "player/addZubel", with all that the help tells about it.</summary>
public sealed record CommandDescr(string FullName, string Help, params IReadOnlyList<ArgsDescr> Args)
{
    public string Usage => $"{FullName} {ArgsUsage}";

    /// <summary>The arguments in brackets, one after the other.</summary>
    public string ArgsUsage => string.Concat(Args.Select(static a => a.Optional ? $"[<{a.Name}>]" : $"<{a.Name}>"));

    public string ArgsHelp
    {
        get
        {
            var text = new StringBuilder();
            foreach (var arg in Args)
                text.Append(arg.Name).Append(" - ").Append(arg.Description).Append(arg.Optional ? " (optional)" : "").Append('\n');
            return text.ToString();
        }
    }

    public string FullHelp => $"{Help}\nusage: {Usage}\n\n{ArgsHelp}\n";
}

/// <summary>A typed line, divided at its blanks but for those within double quotes; the quotes stay.</summary>
public sealed class ConsoleCommand
{
    private static readonly string[] s_emptyArgs = [];

    public ConsoleCommand(string line)
    {
        var words = Divide(line);
        Name = words[0];
        Arguments = words.Count > 1 ? words[1..] : s_emptyArgs;
    }

    public string Name { get; }

    public IReadOnlyList<string> Arguments { get; }

    private static List<string> Divide(string line)
    {
        // With a quote too many nobody can say what belongs together.
        if (line.Count(static c => c == '"') % 2 != 0)
            return [line];
        var words = new List<string>();
        bool isQuoted = false;
        int start = 0;
        for (int i = 0; i < line.Length; i++)
        {
            if (line[i] == '"')
                isQuoted = !isQuoted;
            if (line[i] != ' ' || isQuoted)
                continue;
            words.Add(line[start..i]);
            start = i + 1;
        }
        words.Add(line[start..]);
        return words;
    }
}
