/*
 * Turns the program's arguments into an immutable record, reading them as pairs of name and value.
 * ParseCommandLine starts from an empty record and hands each pair to With, which gives a changed
 * copy, or null for a pair it refuses. Options that exclude each other are compared only after the
 * last pair, so their order doesn't matter.
 */
using System.Globalization;

namespace Corvane.ZEP.Desktop;

/// <summary>What the program was told when it was started: each option is two dashes, its name and then its value.</summary>
internal sealed record CommandLineOptions
{
    private const string HELP = """
        Starts the game in a window.

          --server ADDRESS   play on the server that this address describes
          --port NUMBER      have the server of this machine listen there, so that others can find it:
                             --server http://127.0.0.1:NUMBER/urls
          --admin NAME       the player of this name may use all commands on the server of this machine
          --folder NAME      keep settings and accounts apart under this name, as a second player
          --logPath FOLDER   keep the log in a file of this folder, where none is ever deleted
          --help             show this
        """;

    public string? Server { get; private init; }
    /// <summary>
    /// From 1 to 65535 when given; 0 means that it wasn't, since With refuses a 0.
    /// </summary>
    public int Port { get; private init; }
    public string? Admin { get; private init; }
    public string? Folder { get; private init; }
    public string? LogPath { get; private init; }
    public bool ShowsHelp { get; private init; }

    /// <summary>Whether something was asked of a server of this machine.</summary>
    public bool WantsOwnServer => Port != 0 || Admin != null;

    /// <summary>Null, with a word on the console, when it makes no sense.</summary>
    public static CommandLineOptions? ParseCommandLine(string[] args)
    {
        var options = new CommandLineOptions();
        // Steps over name and value together. An option given twice keeps its last value.
        for (int i = 0; i < args.Length; i += 2)
        {
            // Takes no value and ends the parsing: what follows is not looked at, but a mistake
            // before it has already given null.
            if (args[i] == "--help")
            {
                Console.WriteLine(HELP);
                return options with { ShowsHelp = true };
            }
            // A name at the very end gets null as its value, which With refuses for all options.
            if (options.With(args[i], args.ElementAtOrDefault(i + 1)) is not { } more)
            {
                string problem = args[i] == "--server" && i + 1 < args.Length ? $"'{args[i + 1]}' is no address: it must begin with http:// or https://" : $"'{args[i]}' is not understood";
                Console.Error.WriteLine($"{problem}.\n\n{HELP}");
                return null;
            }
            options = more;
        }
        if (options is { Server: not null, WantsOwnServer: true })
        {
            Console.Error.WriteLine("--port and --admin are for the server of this machine, which doesn't run with --server.");
            return null;
        }
        return options;
    }

    /// <summary>
    /// Names must match in case. A port is digits alone: '+80', '0' and '65536' fall through to
    /// null, just as an unknown name does.
    /// </summary>
    private CommandLineOptions? With(string name, string? value) => name switch
    {
        "--server" when Uri.TryCreate(value, UriKind.Absolute, out var address) && address.Scheme is "http" or "https" => this with { Server = value },
        "--port" when ushort.TryParse(value, NumberStyles.None, CultureInfo.InvariantCulture, out ushort port) && port > 0 => this with { Port = port },
        "--admin" when !string.IsNullOrEmpty(value) => this with { Admin = value },
        "--folder" when !string.IsNullOrEmpty(value) => this with { Folder = value },
        "--logPath" when value != null => this with { LogPath = value },
        _ => null,
    };
}
