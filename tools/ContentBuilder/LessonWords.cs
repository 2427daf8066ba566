using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Tutorials;

namespace Engine.ContentBuilder;

/// <summary>
/// What the gods say in lessons, from one table: a row for each sentence, whose key tells lesson, context, place and speaker, such as
/// "1/Beginning/2 Grask". With a * behind the context the player goes on while he reads.
/// </summary>
internal sealed partial class LessonWords(SourceFile table, Action<ContentProblem> report)
{
    public const string TABLE = "lessons/words.tsv";

    // The player reads these while he acts.
    private const int SECONDS_BESIDE = 20;

    /// <summary>The names are made in a space of their own.</summary>
    private static readonly Guid s_space = new("5d6a9c1e-6f0b-4a53-9a3e-2b7a54c2f0d1");

    private readonly SortedDictionary<int, XElement> m_lessons = [];

    // A row that couldn't be read may be the one that seems to be missing.
    private bool m_isWhole = true;

    public void Read(TextTables texts)
    {
        texts.Read(table, key =>
        {
            God god = default;
            if (Key().Match(key) is not { Success: true } parts || !Enum.TryParse(parts.Groups["god"].Value, out god))
            {
                string? speaker = Key().Match(key) is { Success: true } read ? read.Groups["god"].Value : null;
                m_isWhole = false;
                Report(key, speaker == null ? $"{key} doesn't tell lesson, context, place and speaker, such as 1/Beginning/2 Grask"
                    : MarkupReader.Unknown($"{key}: no god is called {speaker}", speaker, Enum.GetNames<God>()));
                return key.Replace(' ', '_');
            }
            int lesson = int.Parse(parts.Groups["lesson"].ValueSpan);
            string written = parts.Groups["context"].Value;
            var words = LessonNames.All.ElementAtOrDefault(lesson - 1).Words ?? [];
            if (LessonNames.Find(words, written) is not { } context)
            {
                m_isWhole = false;
                Report(key, MarkupReader.Near($"{key}: no script of a lesson asks for \"{written}\"", written, words.Select(Spell)));
                return key.Replace(' ', '_');
            }
            // The text keeps its name when its words change, or who says them.
            string name = MakeName(key[..parts.Groups["god"].Index].TrimEnd());
            Add(lesson, context, parts.Groups["beside"].Success, name, god);
            return LanguageConstants.PREFIX_TUTO_DIALOG + name;
        });

        void Report(string key, string problem) => report(new(table.Shown, LastLine(table.FullPath, key + "\t"), 1, problem));
    }

    /// <summary>Gives each lesson that was read its asset.</summary>
    public void AddTo(ArchivePlan to)
    {
        foreach (var (lesson, data) in m_lessons)
        {
            AddMoments(lesson, data);
            string path = $"TutoData{lesson:00}";
            byte[] text = Encoding.UTF8.GetBytes(data.ToString());
            to.Add(new(to, new(path, nameof(TutoData), path + ".xml", "", []), table) { Made = text, Markup = MarkupFile.Parse(table.Shown, text) });
        }
    }

    /// <summary>The turns of the lesson's text; whatever a script asks for has to be in text and table.</summary>
    private void AddMoments(int lesson, XElement data)
    {
        var (wanted, words) = LessonNames.All[lesson - 1];
        string shown = $"{Path.GetDirectoryName(table.Shown)}/{lesson}.txt";
        string file = Path.Combine(Path.GetDirectoryName(table.FullPath)!, $"{lesson}.txt");
        foreach (string missing in !m_isWhole ? [] : words.Except(data.Descendants("Item").Attributes("context").Select(static c => c.Value)))
        {
            report(new(table.Shown, LastLine(table.FullPath, $"{lesson}/"), 1,
                $"The script of lesson {lesson} asks for words called \"{Spell(missing)}\""));
        }
        if (wanted.Count == 0 || Read(file) is not { } text)
            return;
        int[] events = [.. text.Lines.Where(static l => l.Deed == LessonDeed.Event).Select(static l => l.Number)];
        int[] known = lesson == 1 ? [.. LessonNames.Events] : [];
        string others = known.Length > 0 ? $"; there is {string.Join(", ", known)}" : "";
        foreach (int other in events.Except(known))
            report(new(shown, LastLine(file, $"rival event {other}"), 1, $"The script does nothing at the event {other}{others}"));
        foreach (int missing in events.Except(known).Any() ? [] : known.Except(events))
        {
            report(new(shown, LastLine(file, "rival event "), 1,
                $"The script waits for the event {missing}, and no line says \"rival event {missing}\""));
        }
        var turns = new XElement("moments");
        foreach (string moment in wanted)
        {
            if (text.Moments.FirstOrDefault(m => LessonNames.Find([moment], m.Key) != null) is { Key: { } } there)
                turns.Add(new XElement("Item", new XAttribute("key", moment), new XAttribute("value", there.Value)));
            else
            {
                string called = moment.ToLowerInvariant();
                report(new(shown, LastLine(file, "turn "), 1, $"The script asks for a moment called \"{called}\", such as: turn 4 {called}"));
            }
        }
        data.Add(turns);
    }

    /// <summary>Null for what can't be read, which the check of the lessons tells.</summary>
    private static Lesson? Read(string file)
    {
        try
        {
            return File.Exists(file) ? Lesson.Read(file) : null;
        }
        catch (FormatException)
        {
            return null;
        }
    }

    private static int LastLine(string file, string start)
        => 1 + Math.Max(0, Array.FindLastIndex(File.ReadAllLines(file), l => l.StartsWith(start, StringComparison.Ordinal)));

    /// <summary>As authors write it: "Play card" for PlayCard.</summary>
    private static string Spell(string name) => string.Concat(name.Select(static (c, i) => i > 0 && char.IsUpper(c) ? $" {char.ToLowerInvariant(c)}" : $"{c}"));

    /// <summary>A name-based identifier, version 5.</summary>
    private static string MakeName(string key)
    {
        byte[] hash = SHA1.HashData([.. s_space.ToByteArray(bigEndian: true), .. Encoding.UTF8.GetBytes(key)]);
        hash[6] = (byte)((hash[6] & 0x0F) | 0x50);
        hash[8] = (byte)((hash[8] & 0x3F) | 0x80);
        return new Guid(hash.AsSpan(0, 16), bigEndian: true).ToString();
    }

    [GeneratedRegex(@"^(?<lesson>\d{1,4})/(?<context>[^/*]+)(?<beside>\*)?/\d+ (?<god>\w+)$")]
    private static partial Regex Key();

    private void Add(int lesson, string context, bool isBeside, string name, God god)
    {
        if (!m_lessons.TryGetValue(lesson, out var data))
            m_lessons[lesson] = data = new(nameof(TutoData), new XElement("dialogs"));
        var dialogs = data.Element("dialogs")!;
        var dialog = dialogs.Elements().FirstOrDefault(d => d.Attribute("context")!.Value == context);
        if (dialog == null)
            dialogs.Add(dialog = new("Item", new XAttribute("context", context), new XAttribute("blocking", isBeside ? "no" : "yes"), new XElement("sentences")));
        // Gorrim is the rival in all lessons.
        var sentence = new XElement("Item", new XAttribute("guid", name), new XAttribute("side", god == God.Gorrim ? FightSide.Opponent : FightSide.Allied));
        if (isBeside)
            sentence.Add(new XAttribute("duration", SECONDS_BESIDE));
        dialog.Element("sentences")!.Add(sentence);
    }
}
