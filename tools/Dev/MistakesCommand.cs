/*
 * Tests how the content build copes with broken input, on a copy of the content and of its built
 * output in a temporary folder. Run first makes sure that the untouched copy builds. Each turn
 * then picks a kind of file, a file and a mistake, writes the broken file, builds with a time
 * limit, judges the result by the build's log and puts the file back. A last build checks that
 * nothing of the mistakes has stayed behind. The turns share one source and one output folder, so
 * they must run one after the other.
 */
using System.Diagnostics;
using System.Text;
using System.Text.RegularExpressions;
using Corvane.Logging;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Engine;
using Engine.ContentBuilder;

namespace Corvane.ZEP.Dev;

/// <summary>Makes a mistake in a file of content, builds, and takes it back, again and again: each must be told with the file's name, or do no harm.</summary>
internal sealed partial class MistakesCommand : ICommand
{
    /// <summary>
    /// A build that takes longer counts as hanging and ends the whole run.
    /// </summary>
    private static readonly TimeSpan s_patience = TimeSpan.FromMinutes(1);

    /// <summary>
    /// These replace a quoted value or a number as they are, without escaping, so the one with a
    /// quote and &lt; can break the syntax, too. 99999999999 doesn't fit into 32 bits, and ü is
    /// written as the single byte FC, which is not valid UTF-8.
    /// </summary>
    private static readonly string[] s_values = ["", "0", "-1", "x", "99999999999", "1000000", "0.5", "ü \"<&", "{0}", "null"];

    // What can be done to a file; null takes it away.
    private static readonly (string Name, Func<string, Random, string?> Make)[] s_mistakes =
    [
        ("deleted", static (_, _) => null),
        ("emptied", static (_, _) => ""),
        ("cut off", static (text, random) => text[..random.Next(text.Length)]),
        ("a line gone", static (text, random) => ChangeLine(text, random, static _ => [])),
        ("a line twice", static (text, random) => ChangeLine(text, random, static line => [line, line])),
        ("a sign gone", static (text, random) => random.Next(text.Length) is var at ? text.Remove(at, 1) : null),
        ("another value", static (text, random) => Change(text, random, Value(), static (_, r) => s_values[r.Next(s_values.Length)])),
        ("another number", static (text, random) => Change(text, random, Number(), static (_, r) => s_values[r.Next(s_values.Length)])),
        ("another's word", static (text, random) => Change(text, random, Word(), (_, r) => Word().Matches(text) is var all ? all[r.Next(all.Count)].Value : "")),
        ("a slip", static (text, random) => Change(text, random, Word(), static (word, _) => word[1..] + word[0])),
    ];

    public string Name => "mistakes";

    public string Summary => "makes mistakes in all kinds of content files and says which of them the build doesn't tell: mistakes [COUNT, 100 unless told] [--seed 1] [--start 5, so many of those that build are also played]";

    /// <summary>
    /// Gives 0 when no fault was found. A first build that fails and a build that hangs both end it
    /// early with 1.
    /// </summary>
    public int Run(string[] arguments)
    {
        int count = arguments.Count(100), seed = arguments.Number("--seed") ?? 1, starts = arguments.Number("--start") ?? 0, faults = 0;
        LogOutput.Writer = TextWriter.Null;
        string root = Directory.CreateTempSubdirectory("dev-mistakes-").FullName, source = Path.Combine(root, "content"), output = Path.Combine(root, "built");
        UserFolder.Path = Path.Combine(root, "user");
        try
        {
            Copy("content", source);
            Copy(Path.Combine("artifacts", "content"), output);
            // If the untouched copy doesn't build, later failures can't be laid to a mistake.
            if (Build(source, output) is { IsBuilt: false } first)
            {
                Console.WriteLine(first.Log);
                return 1;
            }
            // All choices come from this one generator, and the files are sorted because the
            // system lists them in no promised order. So a seed repeats its turns as long as the
            // content is the same.
            var random = new Random(seed);
            // Few kinds of files are many, and their like would take all the turns.
            var kinds = Directory.EnumerateFiles(source, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal)
                .GroupBy(f => $"{Path.GetRelativePath(source, f).Split(Path.DirectorySeparatorChar)[0]} {Path.GetExtension(f)}").ToList();
            for (int i = 0; i < count; i++)
            {
                // A kind is the topmost folder with the ending: cards/a/b.xml belongs to "cards
                // .xml". A file directly in the content folder has its own name in that place and
                // so is a kind by itself.
                var files = kinds[random.Next(kinds.Count)].ToList();
                string file = files[random.Next(files.Count)], shown = $"content/{Path.GetRelativePath(source, file).Replace('\\', '/')}";
                var (name, make) = s_mistakes[random.Next(s_mistakes.Length)];
                // Bytes and write time are kept to take the mistake back. A turn with an empty
                // file, or with a mistake that leaves the text as it was, is passed over without a
                // build but still counts toward COUNT.
                byte[] sound = File.ReadAllBytes(file);
                var written = File.GetLastWriteTimeUtc(file);
                // Every byte is a letter, so that pictures and sounds can be cut, too.
                if (sound.Length == 0 || Encoding.Latin1.GetString(sound) is var text && make(text, random) is var broken && broken == text)
                    continue;
                if (broken == null)
                    File.Delete(file);
                else
                    File.WriteAllBytes(file, Encoding.Latin1.GetBytes(broken));
                long start = Stopwatch.GetTimestamp();
                // The build runs as a task so that the wait for it can have a limit.
                var building = Task.Run(() => Build(source, output));
                if (!building.Wait(s_patience))
                {
                    // The broken file is saved first, because the temporary folder is deleted on
                    // the way out. No further turn follows, since the hanging build would still be
                    // at work in the same folders.
                    Keep();
                    Console.WriteLine($"{i}: {shown}, {name}: HANGS");
                    return 1;
                }
                var (isBuilt, log) = building.Result;
                // A failed build is in order when a line of its log begins with the file's path,
                // such as content/cards/x.xml, with forward slashes on each system. Otherwise up
                // to three lines of the log are shown after UNNAMED.
                string outcome = isBuilt ? "builds" : log.Split('\n').FirstOrDefault(l => l.StartsWith(shown, StringComparison.Ordinal)) ?? $"UNNAMED: {string.Join('\n', log.Split('\n')[..Math.Min(3, log.Split('\n').Length)])}";
                // Naming the file is not enough when the line speaks of stumbling: that counts as
                // a fault, too.
                if (outcome.Contains("stumbles", StringComparison.Ordinal))
                    outcome = $"STUMBLES: {outcome}";
                // The count goes down only for turns that build, so --start 5 plays the first five
                // of those, not the first five turns.
                if (isBuilt && starts-- > 0 && Play(output) is { } fault)
                    outcome = $"DOESN'T START: {fault}";
                // The first letter decides: "builds" and "content/..." begin small and are fine,
                // while UNNAMED, STUMBLES and DOESN'T START are faults. A new outcome has to keep
                // to this.
                if (char.IsUpper(outcome[0]))
                {
                    faults++;
                    Keep();
                }
                Console.WriteLine($"{i}: {shown}, {name}, {Stopwatch.GetElapsedTime(start).TotalSeconds:0.0} s: {outcome}");
                // This also brings back a deleted file. The write time is restored as well, so
                // that the file doesn't look newer than before the turn.
                File.WriteAllBytes(file, sound);
                File.SetLastWriteTimeUtc(file, written);

                void Keep()
                {
                    // Seed and turn make the name unique within a run, as in 1-17-cards.xml for
                    // seed 1 and turn 17. A deleted file is kept as an empty one.
                    string kept = Path.Combine("artifacts", "mistakes", $"{seed}-{i}-{Path.GetFileName(file)}");
                    Directory.CreateDirectory(Path.GetDirectoryName(kept)!);
                    File.WriteAllBytes(kept, Encoding.Latin1.GetBytes(broken ?? ""));
                }
            }
            // The sources are as they were at the first build, so a failure now comes from what
            // earlier turns left in the output.
            var last = Build(source, output);
            if (!last.IsBuilt)
            {
                faults++;
                Console.WriteLine($"With all taken back it doesn't build any more: {last.Log}");
            }
        }
        finally
        {
            Directory.Delete(root, recursive: true);
        }
        Console.WriteLine($"{faults} faults");
        return faults == 0 ? 0 : 1;
    }

    private static (bool IsBuilt, string Log) Build(string source, string output)
    {
        var log = new StringWriter();
        try
        {
            // The parts of a tuple are evaluated from left to right, so the log is read only after
            // Run has filled it.
            return (new ContentBuild(source, output, log).Run(), log.ToString().Trim());
        }
        catch (Exception e)
        {
            // An exception counts as a failed build. Its text comes after what was logged so far,
            // so Run can still find a line that names the file.
            return (false, $"{log}{e}");
        }
    }

    /// <summary>Whether a new player comes to his menu; if not, why.</summary>
    private static string? Play(string output)
    {
        Content.Folder = output;
        try
        {
            using var game = new GameBench(GraphicsMode.Offscreen, cards: true);
            game.SignIn();
            game.See<MainMenuUI>(UIMenu.MainMenuUI);
            return null;
        }
        catch (Exception e)
        {
            // The innermost exception tells the cause, and its first line fits into the one line
            // of a turn.
            return e.GetBaseException().Message.Split('\n')[0];
        }
        finally
        {
            Content.Folder = output; // closes what is open
        }
    }

    /// <summary>
    /// Replaces one line, picked at random, by the lines that change returns: none removes it, two
    /// double it. With "a\nb\nc", the middle line and an empty result, "a\nc" remains.
    /// </summary>
    private static string? ChangeLine(string text, Random random, Func<string, string[]> change)
    {
        string[] lines = text.Split('\n');
        int at = random.Next(lines.Length);
        return string.Join('\n', [.. lines[..at], .. change(lines[at]), .. lines[(at + 1)..]]);
    }

    /// <summary>
    /// Replaces one match, picked at random. Without a match the text comes back unchanged, which
    /// Run takes as no mistake. A slip, for example, turns "card" into "ardc".
    /// </summary>
    private static string Change(string text, Random random, Regex what, Func<string, Random, string> change)
        => what.Matches(text) is { Count: > 0 } all && all[random.Next(all.Count)] is var one ? text[..one.Index] + change(one.Value, random) + text[(one.Index + one.Length)..] : text;

    private static void Copy(string from, string to)
    {
        foreach (string file in Directory.EnumerateFiles(from, "*", SearchOption.AllDirectories))
        {
            string copy = Path.Combine(to, Path.GetRelativePath(from, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
            File.SetLastWriteTimeUtc(copy, File.GetLastWriteTimeUtc(file));
        }
    }

    /// <summary>What stands between quotes.</summary>
    [GeneratedRegex("(?<=\")[^\"\n]+(?=\")")]
    private static partial Regex Value();

    /// <summary>
    /// Finds digits inside names as well, such as the 12 in card12.
    /// </summary>
    [GeneratedRegex(@"-?\d+(\.\d+)?")]
    private static partial Regex Number();

    /// <summary>
    /// Two letters at least, since moving the first letter of a single one to the end would change
    /// nothing.
    /// </summary>
    [GeneratedRegex("[A-Za-z]{2,}")]
    private static partial Regex Word();
}
