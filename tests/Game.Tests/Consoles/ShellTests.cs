/*
 * Drives a Shell that has '/' as its sign for the root, with no window around it. The constructor
 * routes what the shell prints into m_printed, and the stub commands from AddCommands note their
 * runs in m_run, so a test feeds in a line and compares these lists. xUnit makes a new instance
 * for each case, so no path, history or command is carried over. Tests about folders run "cd"
 * first, because lookup and completion start from the folder it sets. One theory checks
 * TextColumns.Align with an invented letter width instead of a font.
 */
using Corvane.ZEP.Consoles;

namespace Game.Tests.Consoles;

/// <summary>The console without its window.</summary>
public sealed class ShellTests
{
    private readonly Shell m_shell = new('/');
    private readonly List<string> m_printed = [], m_run = [];

    public ShellTests()
    {
        m_shell.Log += m_printed.Add;
        // Errors share the list with plain output, so the mark in front is what tells them apart
        // in the expected texts.
        m_shell.LogError += text => m_printed.Add("! " + text);
        m_shell.RegisterGlobalCommand(new("clear", "Clear this console."), _ => { });
        m_shell.RegisterGlobalCommand(new("exit", "Close this console."), _ => { });
    }

    private void AddCommands()
    {
        // The order matters: completion lists addZubel before addToken, as registered here. Each
        // stub writes its registered name, so a test also sees which spelling was found.
        foreach (string name in (string[])["player/giveAllCards", "player/addZubel", "player/addToken", "quest/listCurrent"])
            m_shell.RegisterCommand(new(name, "", new ArgsDescr("first"), new ArgsDescr("second", "Why not", Optional: true)), c => m_run.Add($"{name}|{string.Join('|', c.Arguments)}"), force: true);
    }

    /// <summary>
    /// Quotes stay in the argument, and two blanks in a row leave an empty argument between them. A
    /// quote that is not closed leaves the line undivided, so all of it becomes the name. A tab
    /// does not divide.
    /// </summary>
    [Theory]
    [InlineData("x \"a b\" c", "x", "\"a b\"", "c")]
    [InlineData("x \"a b c", "x \"a b c")]
    [InlineData("x  a b", "x", "", "a", "b")]
    [InlineData(" x ", "", "x", "")]
    [InlineData("x\ta", "x\ta")]
    [InlineData("", "")]
    public void A_line_is_divided_at_blanks_outside_quotes(string line, params string[] words)
    {
        var command = new ConsoleCommand(line);
        Assert.Equal(words, new[] { command.Name }.Concat(command.Arguments));
    }

    /// <summary>
    /// Lookup ignores case, and a leading slash starts from the root instead of the folder. Going
    /// up stops at the root: "../.." followed by "player/addZubel 1" still runs that command. The
    /// global "help" is found from inside "player" too.
    /// </summary>
    [Theory]
    [InlineData("", "Player/GIVEallcards x", "player/giveAllCards|x")]
    [InlineData("player", "giveAllCards", "player/giveAllCards|")]
    [InlineData("player", "quest/listCurrent", "! 'quest/listCurrent' is not a valid command.")]
    [InlineData("player", "/quest/listCurrent", "quest/listCurrent|")]
    [InlineData("player/../quest", "listCurrent", "quest/listCurrent|")]
    [InlineData("../..", "player/addZubel 1", "player/addZubel|1")]
    [InlineData("", "/", "! '/' is not a valid command.")]
    [InlineData("", "foo --help", "! The command 'foo' is not handled")]
    [InlineData("player", "help --help", "Shows help about a command. You can also use --help or /? after a command\nusage: help [<command>]\n\ncommand -  (optional)\n\n")]
    [InlineData("", "player/addZubel /?", "\nusage: player/addZubel <first>[<second>]\n\nfirst - \nsecond - Why not (optional)\n\n")]
    [InlineData("", "x \"y", "! 'x \"y' is not a valid command.")]
    public void Names_are_looked_up_from_the_folder_or_the_root(string folder, string line, string result)
    {
        AddCommands();
        m_shell.Execute("cd " + folder);
        m_shell.Execute(line);
        // Runs and prints are joined into one list with one expected entry, so a line that both
        // ran and complained would fail, as would a "cd" that printed something.
        Assert.Equal([result], m_run.Concat(m_printed));
    }

    /// <summary>
    /// A path other than the root ends in a slash. "." is dropped, the empty part in "a//b" is
    /// kept, and ".." at the root changes nothing.
    /// </summary>
    [Theory]
    [InlineData("player", "player/")]
    [InlineData("a/./b/", "a/b/")]
    [InlineData("a//b", "a//b/")]
    [InlineData("..", "")]
    [InlineData("/x", "x/")]
    public void Folders_need_not_exist(string to, string path)
    {
        m_shell.Execute("cd " + to);
        Assert.Equal(path, m_shell.Path);
        m_shell.Execute("//");
        Assert.Equal("", m_shell.Path);
    }

    /// <summary>
    /// A null in the last column means that nothing was printed. "pl" grows to "player/", the
    /// longest start its three matches share; "player/add" cannot grow, so its matches are listed
    /// instead. Unlike execution, completion minds the case: "Player/" finds nothing.
    /// </summary>
    [Theory]
    [InlineData("", "ex", "exit", null)]
    [InlineData("", "hel", "help", null)]
    [InlineData("", "c", "c", "\ncd\nclear")]
    [InlineData("", "pl", "player/", null)]
    [InlineData("", "player/add", "player/add", "\nplayer/addZubel\nplayer/addToken")]
    [InlineData("", "Player/", "Player/", "! invalid input")]
    [InlineData("", "", "", "\nhelp\ncd\n/\nclear\nexit\nplayer/giveAllCards\nplayer/addZubel\nplayer/addToken\nquest/listCurrent")]
    [InlineData("player", "addZ", "addZubel", null)]
    [InlineData("player", "a", "add", null)]
    public void Tab_completes_as_far_as_it_is_certain_and_then_lists(string folder, string typed, string input, string? printed)
    {
        AddCommands();
        m_shell.Execute("cd " + folder);
        m_shell.Input = typed;
        m_shell.Autocomplete();
        Assert.Equal((input, printed), (m_shell.Input, m_printed.FirstOrDefault()));
    }

    [Fact]
    public void The_history_stops_at_its_ends()
    {
        foreach (string line in (string[])["a", "b", "b"])
        {
            m_shell.Input = line;
            m_shell.Execute();
            Assert.Equal("", m_shell.Input);
        }
        var seen = new List<string>();
        foreach (int step in (int[])[-1, -1, -1, 1, 1])
        {
            m_shell.UpdateInputFromHistory(step);
            seen.Add(m_shell.Input);
        }
        // The second "b" is not stored again, or the second step back would show "b" once more.
        // The third step back stays on "a", and the last step forward stays on "b".
        Assert.Equal(["b", "a", "a", "b", "b"], seen);
    }

    [Fact]
    public void Help_lists_all_in_the_order_of_their_names()
    {
        m_shell.Execute("help");
        Assert.Equal("""
            /     - Remove prefix for commands
            cd    - Set prefix for commands
            clear - Clear this console.
            exit  - Close this console.
            help  - Shows help about a command. You can also use --help or /? after a command
            """, m_printed.Single());
    }

    /// <summary>Here an "i" is a blank wide, and other letters are three.</summary>
    [Theory]
    [InlineData("iiii - x\nabc  - y\n\nc    - z", "iiii      - x\nabc - y\n\nc       - z")]
    [InlineData("1\t- a\n12\t- b", "1    - a\n12 - b")]
    [InlineData("ii a b\nabc d", "ii a b\nabc d")]
    [InlineData("ii   a", "ii   a")]
    [InlineData("", "")]
    public void Padded_columns_stand_below_each_other_in_any_font(string text, string aligned)
        => Assert.Equal(aligned.Split('\n'), TextColumns.Align(text, static t => t.Sum(static c => c is 'i' or ' ' or '|' ? 1f : 3)));

    [Fact]
    public void A_name_twice_is_refused_and_the_first_stays()
    {
        AddCommands();
        // Names that differ only in case count as the same name.
        Assert.Throws<ArgumentException>(() => m_shell.RegisterCommand(new("PLAYER/addZubel", ""), _ => { }, force: true));
        m_shell.Execute("player/addZubel");
        Assert.Equal(["player/addZubel|"], m_run);
        // Frees the names; otherwise the next AddCommands would throw as the line above did.
        m_shell.ClearRegisteredCommand();
        AddCommands();
        // Registered without force, unlike the stubs, and the shell then answers that the name is
        // not valid.
        m_shell.RegisterCommand(new("server/lock", ""), _ => { });
        m_shell.Execute("server/lock");
        Assert.Equal(["! 'server/lock' is not a valid command."], m_printed);
    }
}
