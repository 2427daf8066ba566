/*
 * Gathers the licence files of the shipped packages into one folder and writes a README.txt that
 * lists each package with its version, licence and holder. Write drives it: Shipped reads the JSON
 * list of the restore and yields package folders, and the nuspec in each tells the rest. Licence
 * expressions pile up in a set on the way, so a text that several packages share is copied once,
 * after the packages and others.txt have been read. A missing licence or text is printed and turns
 * the result false, but the loop goes on, so one run can report several gaps.
 */
using System.Text;
using System.Text.Json;
using System.Xml.Linq;

namespace Corvane.ZEP.Dev;

/// <summary>Puts the licences of all that a pack holds beside it, from the packages that the program was built with.</summary>
internal static class PackLicences
{
    /// <summary>
    /// Relative, so the tool has to be started in the folder that holds tools/.
    /// </summary>
    private static readonly string s_texts = Path.Combine("tools", "Dev", "Licences");

    /// <summary>False, with a word on the console, when a package came with a licence whose text we don't have.</summary>
    /// <param name="packages">The list that the program's restoring left.</param>
    public static bool Write(string packages, string system, string to)
    {
        Directory.CreateDirectory(to);
        using var list = JsonDocument.Parse(File.ReadAllBytes(packages));
        var root = list.RootElement;
        // The names of these properties are paths; the first is taken as the folder under which
        // the packages lie.
        string home = root.GetProperty("packageFolders").EnumerateObject().First().Name;
        var told = new StringBuilder("What this game is made with. The texts of the licences lie beside this file.\n\n");
        var wanted = new HashSet<string>();
        bool isWhole = true;
        // Sorted by ordinal, so the README keeps its order whatever the order of the list.
        foreach (string folder in Shipped(root, system).Order(StringComparer.Ordinal))
        {
            // Single throws unless there is exactly one nuspec. Its elements are compared by local
            // name, since the XML namespace differs between nuspecs.
            var about = XElement.Load(Directory.EnumerateFiles(Path.Combine(home, folder), "*.nuspec").Single()).Elements().First();
            string name = Value("id")!;
            string[] own = [.. Directory.EnumerateFiles(Path.Combine(home, folder)).Where(IsLegal)];
            // The package's name in front keeps one LICENSE from landing on another: LICENSE.TXT
            // of the package A becomes A-LICENSE.txt.
            foreach (string file in own)
                File.Copy(file, Path.Combine(to, $"{name}-{Path.GetFileNameWithoutExtension(file)}.txt"), overwrite: true);
            string? licence = about.Elements().FirstOrDefault(static e => e.Name.LocalName == "license" && (string?)e.Attribute("type") == "expression")?.Value;
            if (licence != null)
                wanted.Add(licence);
            else if (own.Length == 0)
            {
                Console.Error.WriteLine($"The package {name} doesn't say under which licence it may be handed on.");
                isWhole = false;
            }
            told.Append($"{name} {Value("version")}: {licence ?? "its own licence"}. {Value("copyright") ?? Value("authors")}\n");

            string? Value(string element) => about.Elements().FirstOrDefault(e => e.Name.LocalName == element)?.Value;
        }
        // What no package tells of itself.
        foreach (string line in File.ReadLines(Path.Combine(s_texts, "others.txt")))
        {
            told.Append(line).Append('\n');
            // A line has to read like those above, such as "Thing 1.2: MIT. Somebody": what stands
            // between the first ": " and the first ". " is the name of a text, here MIT. A line
            // without ". " makes the range throw.
            wanted.Add(line[(line.IndexOf(": ", StringComparison.Ordinal) + 2)..line.IndexOf(". ", StringComparison.Ordinal)]);
        }
        foreach (string licence in wanted)
        {
            // The whole expression is the file's name, so "MIT OR Apache-2.0" needs a text of just
            // that name.
            string text = Path.Combine(s_texts, licence + ".txt");
            if (File.Exists(text))
                File.Copy(text, Path.Combine(to, licence + ".txt"));
            else
            {
                Console.Error.WriteLine($"The text of the licence {licence} is missing: add it as {text}.");
                isWhole = false;
            }
        }
        File.WriteAllText(Path.Combine(to, "README.txt"), told.ToString());
        return isWhole;
    }

    /// <summary>The folders of the packages that leave something in the program, .NET itself among them.</summary>
    private static IEnumerable<string> Shipped(JsonElement root, string system)
    {
        // Targets are named like net8.0/win-x64; the ending picks the one for this system, and
        // Single throws when there is none or more than one.
        var target = root.GetProperty("targets").EnumerateObject().Single(t => t.Name.EndsWith("/" + system, StringComparison.Ordinal)).Value;
        foreach (var package in target.EnumerateObject())
        {
            // Projects are left out by their type, and packages that serve only the build by
            // having neither runtime nor native files.
            if (package.Value.GetProperty("type").GetString() == "package" && (HasFiles(package.Value, "runtime") || HasFiles(package.Value, "native")))
                yield return root.GetProperty("libraries").GetProperty(package.Name).GetProperty("path").GetString()!;
        }
        // The .NET runtime isn't among the target's packages but among the downloads of the
        // framework.
        foreach (var download in root.GetProperty("project").GetProperty("frameworks").EnumerateObject().First().Value.GetProperty("downloadDependencies").EnumerateArray())
        {
            string name = download.GetProperty("name").GetString()!;
            // The version is a range: "[8.0.1, 8.0.1]" loses its brackets and is cut at the comma,
            // which leaves 8.0.1. The package folder is in lower case.
            if (name.StartsWith("Microsoft.NETCore.App.Runtime.", StringComparison.Ordinal))
                yield return Path.Combine(name.ToLowerInvariant(), download.GetProperty("version").GetString()!.Trim('[', ']').Split(',')[0]);
        }
    }

    /// <summary>
    /// A file named _._ marks a folder as empty on purpose, so a package with nothing else leaves
    /// nothing in the program.
    /// </summary>
    private static bool HasFiles(JsonElement package, string kind)
        => package.TryGetProperty(kind, out var files) && files.EnumerateObject().Any(static f => !f.Name.EndsWith("_._", StringComparison.Ordinal));

    /// <summary>
    /// NOTICE may stand anywhere in the name, which also finds ThirdPartyNotices.txt; LICENSE has
    /// to begin it.
    /// </summary>
    private static bool IsLegal(string file)
        => Path.GetFileName(file).ToUpperInvariant() is var name && (name.StartsWith("LICENSE", StringComparison.Ordinal) || name.Contains("NOTICE"));
}
