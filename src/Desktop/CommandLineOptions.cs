namespace Corvane.ZEP.Desktop;

/// <summary>What the program was told when it was started: each option is two dashes, its name and then its value.</summary>
internal sealed record CommandLineOptions
{
    private const string HELP = """
        Starts the game in a window.

          --server ADDRESS   play on the server that this address describes
          --logPath FOLDER   keep the log in a file of this folder
          --help             show this
        """;

    public string? Server { get; private init; }
    public string? LogPath { get; private init; }
    public bool ShowsHelp { get; private init; }

    /// <summary>Null, with a word on the console, when it makes no sense.</summary>
    public static CommandLineOptions? ParseCommandLine(string[] args)
    {
        var options = new CommandLineOptions();
        for (int i = 0; i < args.Length; i++)
        {
            string? value = i + 1 < args.Length ? args[i + 1] : null;
            switch (args[i])
            {
                case "--help":
                    Console.WriteLine(HELP);
                    return options with { ShowsHelp = true };
                case "--server" when Uri.TryCreate(value, UriKind.Absolute, out var address) && address.Scheme is "http" or "https":
                    options = options with { Server = value };
                    i++;
                    break;
                case "--logPath" when value != null:
                    options = options with { LogPath = value };
                    i++;
                    break;
                default:
                    Console.Error.WriteLine($"'{args[i]}' is not understood.\n\n{HELP}");
                    return null;
            }
        }
        return options;
    }
}
