/*
 * Checks the news and the quests of events below the content folder, and hands back the quests
 * that could be read. Check goes through the news pages, then the quest pages, then the quest
 * records, and findings go to report as they turn up, so one bad file doesn't hide the faults of
 * the next. XML pages come through Read and JSON records through ReadQuests, whose findings about
 * records pass through place first. A quest lives in two files of the same name, .json and .xml,
 * and the pairing is checked in both directions.
 */
using System.Globalization;
using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;

namespace Engine.ContentBuilder;

/// <summary>
/// Reads what the local server publishes, news and quests of events, before it does: it takes each file for sound when the game starts.
/// </summary>
/// <param name="root">The folder "content".</param>
internal sealed class PublishedFiles(string root, Func<RecordProblem, ContentProblem> place, Action<ContentProblem> report, DateTime today)
{
    private const int TITLE = 35;

    private static readonly string[] s_kinds = ["NEWS", "CHANGELOG"];

    /// <param name="languages">Those of the tables of texts.</param>
    /// <returns>The quests, with their files.</returns>
    public List<(string File, QuestData Quest)> Check(IReadOnlyCollection<string> languages, CardSet set)
    {
        foreach (var article in Read("news", "Article"))
        {
            if (article.Attribute("kind") is not { } kind || !s_kinds.Contains(kind.Value))
                report(ContentProblem.At((XObject?)article.Attribute("kind") ?? article, "An Article is of the kind NEWS or CHANGELOG"));
            // The form is exact: 2026-1-5 fails where 2026-01-05 passes. The doubt below hangs on
            // the else, because there is a date to compare only after parsing; with today at 31
            // January 2026 the limit is 28 February, so 1 March is doubted.
            if (!DateTime.TryParseExact(article.Attribute("date")?.Value, "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out var date))
                report(ContentProblem.At((XObject?)article.Attribute("date") ?? article, "An Article needs its date, as 2026-12-24"));
            // The game remembers the latest date that its player has seen.
            else if (date > today.AddMonths(1))
            {
                report(ContentProblem.At(article.Attribute("date")!, "This is published at once, and whoever has read it hears of no other news"
                    + $" before {date:yyyy-MM-dd}; is that the date you mean?") with { IsDoubt = true });
            }
            CheckTexts(article, languages, "title");
            foreach (var title in article.Elements("Text").Attributes("title").Where(static t => t.Value.Length > TITLE))
                report(ContentProblem.At(title, $"The title has {title.Value.Length} letters, and the page has room for {TITLE}"));
        }
        foreach (var page in Read("events", "Quest"))
            CheckTexts(page, languages, "name", "description");
        // ReadQuests is an iterator, so its checks don't run until somebody enumerates it; the
        // spread does that here, to the end.
        return [.. ReadQuests(set)];
    }

    private IEnumerable<XElement> Read(string folder, string kind)
    {
        foreach (string file in Files(folder, "*.xml"))
        {
            // Declared outside of the try because C# allows no yield return in a try that has a
            // catch. It stays null when parsing fails, and the test at the end then skips the
            // file, as it skips a page with the wrong root.
            XElement? page = null;
            try
            {
                page = MarkupFile.Parse(Shown(folder, file), File.ReadAllBytes(file)).Root;
                if (page.Name != kind)
                    report(ContentProblem.At(page, $"Here stands a {kind}"));
            }
            catch (ContentException e)
            {
                report(e.Problem);
            }
            if (page?.Name == kind)
                yield return page;
        }
    }

    private void CheckTexts(XElement page, IReadOnlyCollection<string> languages, params string[] attributes)
    {
        var texts = page.Elements("Text").ToList();
        foreach (var text in texts)
        {
            foreach (string missing in attributes.Prepend("language").Where(a => text.Attribute(a) is not { Value.Length: > 0 }))
                report(ContentProblem.At(text, $"A Text needs its {missing}"));
        }
        var known = texts.Select(t => t.Attribute("language")?.Value).ToList();
        // One doubt names all the languages at once: with en, de and fr in the tables and a Text
        // in en alone, it lists de, fr.
        if (languages.Except(known).ToList() is { Count: > 0 } lacking)
            report(ContentProblem.At(page, $"There is no Text in {string.Join(", ", lacking)}; who plays in it reads English, or misses this beside other news") with { IsDoubt = true });
    }

    private IEnumerable<(string File, QuestData Quest)> ReadQuests(CardSet set)
    {
        // A copy, so adding to it leaves the set as it is. It also gathers the numbers of the
        // files read so far: when two files share one, the later by name is reported.
        var numbers = set.Records.Quests.Keys.ToHashSet();
        foreach (string file in Files("events", "*.json"))
        {
            string shown = $"events/{Path.GetFileName(file)}";
            byte[] text = File.ReadAllBytes(file);
            QuestData? quest = null;
            try
            {
                quest = RecordJson.Read<QuestData>(text);
            }
            catch (RecordException e)
            {
                report(place(CardSet.Describe(shown, text, e)));
            }
            if (quest == null)
                continue;
            foreach (var skipped in new RecordLayout(text).FindSkipped(shown))
                report(place(skipped));
            // Its own number isn't among those of the set.
            foreach (var problem in CardSetCheck.Run(set, shown, quest).Where(p => p.Place != nameof(quest.Id)))
                report(place(problem));
            // A quest without a number isn't added to the numbers, so two of them aren't reported
            // as doubles of each other.
            if (quest.Id == default)
                report(place(new(shown, "", "a QuestData needs its Id, which no other one has")));
            else if (!numbers.Add(quest.Id))
                report(place(new(shown, "Id", $"there is another quest {quest.Id}")));
            if (quest.Type != QuestType.Event)
                report(place(new(shown, "Type", "a quest of an event has \"Type\": 3")));
            if (!File.Exists(Path.ChangeExtension(file, ".xml")))
                report(place(new(shown, "", $"the quest needs its picture and texts, {Path.ChangeExtension(shown, ".xml")}")));
            // Quests with reported faults are handed on, too; what is left out is a file that gave
            // no record.
            yield return (shown, quest);
        }
        foreach (string page in Files("events", "*.xml").Where(f => !File.Exists(Path.ChangeExtension(f, ".json"))))
            report(new(Shown("events", page), 1, 1, $"there is no quest {Path.GetFileNameWithoutExtension(page)}.json for this page"));
    }

    /// <summary>
    /// A missing folder counts as an empty one. The ordinal order keeps reports in the same
    /// sequence on every machine.
    /// </summary>
    private IEnumerable<string> Files(string folder, string pattern)
        => Directory.Exists(Path.Combine(root, folder)) ? Directory.EnumerateFiles(Path.Combine(root, folder), pattern).Order(StringComparer.Ordinal) : [];

    private static string Shown(string folder, string file) => $"content/{folder}/{Path.GetFileName(file)}";
}
