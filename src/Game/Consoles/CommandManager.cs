namespace Corvane.ZEP.Consoles;

/// <summary>What Tab makes of a line: the new line, and what it might become.</summary>
public sealed record AutoCompleteResult(string Result, IReadOnlyList<string> Suggestions);

/// <summary>A command with what it does.</summary>
public sealed class CommandHandler(CommandDescr descriptor, Action<ConsoleCommand> action)
{
    private readonly List<Action<ConsoleCommand>> m_actions = [action];

    public CommandDescr Descriptor => descriptor;
    public string Name => descriptor.FullName;

    /// <summary>Runs after the others.</summary>
    public void Add(Action<ConsoleCommand> action) => m_actions.Add(action);

    public void DoAction(ConsoleCommand command)
    {
        foreach (var action in m_actions)
            action(command);
    }
}

/// <summary>The folder that the console is in.</summary>
public sealed class PathHandler(char separator)
{
    private string m_path = "";

    public char Separator => separator;

    /// <summary>Empty at the root, else with the separator behind it.</summary>
    public string Path
    {
        get => m_path;
        set
        {
            string path = string.Join(separator, Normalize(value));
            m_path = path.Length == 0 || path.EndsWith(separator) ? path : path + separator;
        }
    }

    private List<string> Normalize(string path)
    {
        var kept = new List<string>();
        int skipped = 0;
        foreach (string piece in path.Split(separator).Reverse())
        {
            if (piece == ".")
                continue;
            if (piece == "..")
                skipped++;
            else if (skipped > 0)
                skipped--;
            else
                kept.Insert(0, piece);
        }
        return kept;
    }
}

/// <summary>The registered commands. Global ones are found from every folder and stay for good.</summary>
public sealed class CommandManager(PathHandler path)
{
    private readonly List<CommandHandler> m_visibleCommands = [];
    private readonly Dictionary<string, CommandHandler> m_commands = new(StringComparer.OrdinalIgnoreCase), m_globalCommands = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>In the order of their registration.</summary>
    public IReadOnlyList<CommandHandler> AllCommands => m_visibleCommands;

    public void Register(CommandHandler command)
    {
        m_commands.Add(command.Name, command);
        m_visibleCommands.Add(command);
    }

    public void RegisterGlobal(CommandHandler command)
    {
        m_globalCommands.Add(command.Name, command);
        m_visibleCommands.Add(command);
    }

    public void ClearRegister()
    {
        m_visibleCommands.RemoveAll(c => m_commands.ContainsValue(c));
        m_commands.Clear();
    }

    public void AddActionForCommand(string name, Action<ConsoleCommand> action) => m_commands.GetValueOrDefault(name)?.Add(action);

    /// <summary>A name with a separator in front is meant from the root on, any other one from the present folder.</summary>
    public CommandHandler? GetCommand(string name)
        => name.StartsWith(path.Separator) ? FindCommand(name[1..]) : FindCommand(path.Path + name) ?? m_globalCommands.GetValueOrDefault(name);

    /// <summary>Completes what is typed as far as it is certain. Full names come first, then those of the present folder.</summary>
    public AutoCompleteResult? BestMatch(string input) => BestMatch(input, "") ?? (path.Path.Length > 0 ? BestMatch(input, path.Path) : null);

    /// <summary>The one command that a text can still become, with the folder that the text doesn't name.</summary>
    public (CommandHandler Command, string Folder)? FindOnly(string input)
    {
        foreach (string folder in new[] { "", path.Path })
        {
            var found = Matches(folder + input).Take(2).ToList();
            if (found.Count > 0)
                return found.Count == 1 ? (found[0], folder) : null;
        }
        return null;
    }

    private AutoCompleteResult? BestMatch(string input, string folder)
    {
        List<string> names = [.. Matches(folder + input).Select(c => c.Name[folder.Length..])];
        if (names.Count <= 1)
            return names.Count == 0 ? null : new(names[0], []);
        int common = names[0].Length;
        foreach (string name in names)
        {
            int same = 0;
            while (same < Math.Min(common, name.Length) && name[same] == names[0][same])
                same++;
            common = same;
        }
        return new(names[0][..common], names);
    }

    private IEnumerable<CommandHandler> Matches(string start) => m_visibleCommands.Where(c => c.Name.StartsWith(start, StringComparison.Ordinal));

    private CommandHandler? FindCommand(string name) => m_commands.GetValueOrDefault(name) ?? m_globalCommands.GetValueOrDefault(name);
}
