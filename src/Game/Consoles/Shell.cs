namespace Corvane.ZEP.Consoles;

/// <summary>The console without its window: commands in folders, the line that is typed, and those that were.</summary>
public sealed class Shell
{
    private const string HELP = "help", CD = "cd";

    private readonly PathHandler m_pathHandler;
    private readonly CommandManager m_commandManager;
    private readonly ConsoleHistory m_history = new();

    public Shell(char separator)
    {
        m_pathHandler = new(separator);
        m_commandManager = new(m_pathHandler);
        RegisterGlobalCommand(new(HELP, "Shows help about a command. You can also use --help or /? after a command", new ArgsDescr("command", Optional: true)), Help);
        RegisterGlobalCommand(new(CD, "Set prefix for commands", new ArgsDescr("path", Optional: true)), ChangeFolder);
        RegisterGlobalCommand(new($"{separator}", "Remove prefix for commands", new ArgsDescr("command", Optional: true)), _ => m_pathHandler.Path = "");
    }

    /// <summary>What is printed, which may have several lines.</summary>
    public event Action<string>? Log;

    public event Action<string>? LogError;

    /// <summary>The line that is being typed.</summary>
    public string Input { get; set; } = "";

    public string Path => m_pathHandler.Path;

    public char PathSeparator => m_pathHandler.Separator;

    /// <summary>Found from every folder.</summary>
    public void RegisterGlobalCommand(CommandDescr command, Action<ConsoleCommand> action) => m_commandManager.RegisterGlobal(new(command, action));

    /// <summary>Nothing happens when the server doesn't let this player use the command, unless it is forced.</summary>
    public void RegisterCommand(CommandDescr command, Action<ConsoleCommand> action, bool force = false)
    {
        if (force || ZepMain.PlayerProfile?.IsCommandAvailable(command.FullName) == true)
            m_commandManager.Register(new(command, action));
    }

    /// <summary>Forgets all but the global ones.</summary>
    public void ClearRegisteredCommand() => m_commandManager.ClearRegister();

    public void AddActionForCommand(string name, Action<ConsoleCommand> action) => m_commandManager.AddActionForCommand(name, action);

    public void Write(string text) => Log?.Invoke(text);

    public void WriteError(string text) => LogError?.Invoke(text);

    /// <summary>Runs the typed line.</summary>
    public void Execute()
    {
        string line = Input;
        m_history.Push(line);
        Input = "";
        Execute(line);
    }

    /// <summary>Runs a line, of which neither the typed one nor the history knows.</summary>
    public void Execute(string line)
    {
        var command = new ConsoleCommand(line);
        if (command.Arguments.Count > 0 && (command.Arguments[^1] == "/?" || command.Arguments.Contains("--help")))
            ShowHelp(command);
        else if (m_commandManager.GetCommand(command.Name) is { } found)
            found.DoAction(command);
        else
            WriteError($"'{command.Name}' is not a valid command.");
    }

    /// <summary>Completes the typed line, or lists what it may become.</summary>
    public void Autocomplete()
    {
        if (m_commandManager.BestMatch(Input) is not { } found)
            WriteError("invalid input");
        else if (found.Result == Input && found.Suggestions.Count > 0)
            Write("\n" + string.Join('\n', found.Suggestions));
        else
            Input = found.Result;
    }

    /// <summary>The rest of the only command that a line can become, with its arguments.</summary>
    public string FindRest(string line)
        => line.Length > 0 && m_commandManager.FindOnly(line) is var (command, folder) ? $"{command.Name[(folder.Length + line.Length)..]} {command.Descriptor.ArgsUsage}" : "";

    /// <summary>Takes an earlier line, or a later one.</summary>
    public void UpdateInputFromHistory(int delta)
    {
        if (delta != 0)
            Input = (delta < 0 ? m_history.Previous() : m_history.Next()) ?? Input;
    }

    private void ShowHelp(ConsoleCommand command)
    {
        if (m_commandManager.GetCommand(command.Name) is { } found)
            Write(found.Descriptor.FullHelp);
        else
            WriteError($"The command '{command.Name}' is not handled");
    }

    private void Help(ConsoleCommand command)
    {
        if (command.Arguments.Count > 0)
        {
            ShowHelp(new(command.Arguments.Count == 1 ? command.Arguments[0] : HELP));
            return;
        }
        var commands = m_commandManager.AllCommands;
        int longest = commands.Max(static c => c.Name.Length);
        Write(string.Join('\n', commands.NaturalOrder(static c => c.Name).Select(c => $"{c.Name.PadRight(longest)} - {c.Descriptor.Help}")));
    }

    private void ChangeFolder(ConsoleCommand command)
    {
        string to = command.Arguments.Count > 0 ? command.Arguments[0] : "";
        m_pathHandler.Path = to.Length == 0 ? "" : to.StartsWith(PathSeparator) ? to[1..] : Path + to;
    }
}
