/*
 * Holds the documentation to the code. One test takes the C# blocks out of the client guide, swaps
 * the names that a reader would add by hand for existing ones, and compiles the result with Roslyn
 * against the assemblies that this test run has loaded from. The other reads the command table of
 * the server guide and compares it with the names that the console knows. Both read the pages
 * through Repository.Path, so a change to a page's wording or table can fail them.
 */
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Corvane.ZEP.Consoles;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;

namespace Game.Tests;

/// <summary>What the pages tell to write can be written so.</summary>
public sealed partial class GuideTests
{
    // What is reported where a using is too many: nobody needs it, or all files have it.
    private static readonly string[] s_tooMany = ["CS8019", "CS8933"];

    /// <summary>
    /// Only blocks with a namespace line count as whole files; shorter snippets are passed over.
    /// Those with [Fact] are the example's tests, the others its screen. "Lighthouse" turns into
    /// "Guide" last, after NewName has matched the longer names that contain it.
    /// </summary>
    [Fact]
    public void The_worked_example_builds_as_it_stands()
    {
        // Texts, messages and screens' numbers are added by hand before, so others stand in for them here. And somebody may have built the lighthouse.
        var files = Block().Matches(File.ReadAllText(Repository.Path("docs/client.md"))).Select(static b => NewName().Replace(b.Groups[1].Value, static n => n.Value switch
        {
            ['U', ..] => "UIMenu.MainMenuUI",
            "LighthouseWindCmd" => nameof(RunWheelCmd),
            "LighthouseWindEvent" => nameof(PlayerWheelTokensEvent),
            "Force" => nameof(PlayerWheelTokensEvent.WheelTokens),
            _ => "i18nTextKey.UI_BACK",
        }).Replace("Lighthouse", "Guide", StringComparison.Ordinal)).Where(static code => code.Contains("\nnamespace ", StringComparison.Ordinal)).ToLookup(static code => code.Contains("[Fact]", StringComparison.Ordinal));
        Assert.NotEmpty(files[false]);
        Assert.NotEmpty(files[true]);
        // The screen is compiled first because the example's tests refer to it as an assembly.
        var screen = Compile("Lighthouse", "src/Game/Game.csproj", files[false], []);
        Compile("Game.Tests", "tests/Game.Tests/Game.Tests.csproj", files[true], [screen.ToMetadataReference()]);
    }

    [Fact]
    public void Commands_are_listed_as_the_console_takes_them()
    {
        // Skips the header and the line under it, reads to the first empty line and looks only
        // into the first column. A cell with `player/seasonRank 3` gives player/seasonRank.
        string[] commands = [.. File.ReadLines(Repository.Path("docs/local-server.md")).SkipWhile(static l => l != "| Command | Does |").Skip(2).TakeWhile(static l => l.Length > 0)
            .SelectMany(static l => Command().Matches(l.Split('|')[1])).Select(static c => c.Value)];
        // Without this, a renamed table header would leave nothing to compare and the test would
        // pass.
        Assert.NotEmpty(commands);
        Assert.Empty(commands.Except(ZepAdminCommands.Names));
    }

    /// <summary>As a part of a project, with the usings that all its files have.</summary>
    private static CSharpCompilation Compile(string name, string project, IEnumerable<string> files, IEnumerable<MetadataReference> references)
    {
        var usings = XDocument.Load(Repository.Path(project)).Descendants("Using").Select(static u => u.Attribute("Include")!.Value)
            .Concat(["System", "System.Collections.Generic", "System.IO", "System.Linq", "System.Threading", "System.Threading.Tasks", "Xunit"]);
        // The global usings go in as the last tree, which the filter below relies on.
        var trees = files.Append(string.Concat(usings.Select(static u => $"global using {u};"))).Select(static code => CSharpSyntaxTree.ParseText(code)).ToList();
        string[] system = ((string)AppContext.GetData("TRUSTED_PLATFORM_ASSEMBLIES")!).Split(Path.PathSeparator);
        // The second compilation is itself called Game.Tests, so the running assembly of that name
        // is left out.
        references = system.Where(static f => Path.GetFileName(f) != "Game.Tests.dll").Select(static f => MetadataReference.CreateFromFile(f)).Concat(references);
        var compilation = CSharpCompilation.Create(name, trees, references, new(OutputKind.DynamicallyLinkedLibrary));
        // Needless usings count as problems in the examples, but not in the last tree, whose
        // usings come from the project whether an example needs them or not.
        var problems = compilation.GetDiagnostics().Where(d => d.Severity == DiagnosticSeverity.Error || (s_tooMany.Contains(d.Id) && d.Location.SourceTree != trees[^1]));
        Assert.Empty(problems.Select(static d => $"{d.Id} {d.Location.SourceTree!.GetText().Lines[d.Location.GetLineSpan().StartLinePosition.Line]}"));
        return compilation;
    }

    [GeneratedRegex(@"```csharp\n(.*?)```", RegexOptions.Singleline)]
    private static partial Regex Block();

    [GeneratedRegex(@"(?<=`)\w+/\w+")]
    private static partial Regex Command();

    [GeneratedRegex(@"UIMenu\.LighthouseUI|i18nTextKey\.LIGHTHOUSE_\w+|LighthouseWind(Cmd|Event)|\bForce\b")]
    private static partial Regex NewName();
}
