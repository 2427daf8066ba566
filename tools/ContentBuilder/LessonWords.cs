using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Tutorials;

namespace Engine.ContentBuilder;

/// <summary>
/// What the gods say in lessons, from one table: a row for each sentence, whose key tells lesson, context, place and speaker, such as
/// "1/Beginning/2 Grask". With a * behind the context the player goes on while he reads.
/// </summary>
internal sealed partial class LessonWords(Func<string, ArchivePlan> archive, Action<ContentProblem> report)
{
    public const string TABLE = "lessons/words.tsv";

    // The player reads these while he acts.
    private const int SECONDS_BESIDE = 20;

    /// <summary>The names are made in a space of their own.</summary>
    private static readonly Guid s_space = new("5d6a9c1e-6f0b-4a53-9a3e-2b7a54c2f0d1");

    private readonly SortedDictionary<int, XElement> m_lessons = [];

    public void Read(TextTables texts, SourceFile table)
    {
        texts.Read(table, key =>
        {
            if (Key().Match(key) is not { Success: true } parts || !Enum.TryParse(parts.Groups["god"].Value, out God god))
            {
                report(new(table.Shown, 1, 1, $"{key} doesn't tell lesson, context, place and speaker, such as 1/Beginning/2 Grask"));
                return key.Replace(' ', '_');
            }
            // The text keeps its name when its words change, or who says them.
            string name = MakeName(key[..parts.Groups["god"].Index].TrimEnd());
            Add(int.Parse(parts.Groups["lesson"].ValueSpan), parts.Groups["context"].Value, parts.Groups["beside"].Success, name, god);
            return LanguageConstants.PREFIX_TUTO_DIALOG + name;
        });
        var to = archive(AssetBundleUtility.TutoDataBundleName);
        foreach (var (lesson, data) in m_lessons)
        {
            string path = $"TutoData{lesson:00}";
            byte[] text = Encoding.UTF8.GetBytes(data.ToString());
            to.Add(new(to, new(path, nameof(TutoData), path + ".xml", "", []), table) { Made = text, Markup = MarkupFile.Parse(table.Shown, text) });
        }
    }

    /// <summary>A name-based identifier, version 5.</summary>
    private static string MakeName(string key)
    {
        byte[] hash = SHA1.HashData([.. s_space.ToByteArray(bigEndian: true), .. Encoding.UTF8.GetBytes(key)]);
        hash[6] = (byte)((hash[6] & 0x0F) | 0x50);
        hash[8] = (byte)((hash[8] & 0x3F) | 0x80);
        return new Guid(hash.AsSpan(0, 16), bigEndian: true).ToString();
    }

    [GeneratedRegex(@"^(?<lesson>\d+)/(?<context>[^/*]+)(?<beside>\*)?/\d+ (?<god>\w+)$")]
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
