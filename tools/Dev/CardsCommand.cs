/*
 * Prints the cards found in the content folder, ordered by number, under the names of the folders
 * their files lie in. Run makes a row of text for each card, narrows the rows by the argument and
 * returns 1 if none is left. Problems met while reading are printed first and don't stop the list.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Checks;

namespace Corvane.ZEP.Dev;

/// <summary>Lists cards as their files have them today.</summary>
internal sealed class CardsCommand : ICommand
{
    public string Name => "cards";
    public string Summary => "lists the cards with their numbers and texts: cards [a folder of content/cards, or a WORD to look for]";

    public int Run(string[] arguments)
    {
        var problems = new List<string>();
        var set = CardSet.Read("content", problems);
        problems.ForEach(Console.WriteLine);
        var texts = CardTexts.Read("content");
        var rows = set.Records.Cards.Values.OrderBy(c => c.Id.Value).Select(c => (Folder: FolderOf(set, c), Text: Describe(c, texts))).ToList();
        // An exact folder name comes first; only if no folder has that name is the argument looked
        // for in the rows, in any case of letters.
        var found = arguments.Length == 0 ? rows : rows.FindAll(r => r.Folder == arguments[0]);
        if (found.Count == 0)
            found = rows.FindAll(r => r.Text.Contains(arguments[0], StringComparison.OrdinalIgnoreCase));
        string folder = "";
        foreach (var row in found)
        {
            // Rows follow the card numbers, not the folders, so a folder's name is printed again
            // when its cards are interrupted by those of another.
            if (folder != row.Folder)
                Console.WriteLine(folder = row.Folder);
            Console.WriteLine($"  {row.Text}");
        }
        if (found.Count == 0)
            Console.WriteLine($"No card has anything with '{arguments[0]}'.");
        return found.Count > 0 ? 0 : 1;
    }

    /// <summary>
    /// Keeps just the innermost folder: a card read from cards/some/12.json belongs to "some".
    /// </summary>
    private static string FolderOf(CardSet set, CardData card) => Path.GetFileName(Path.GetDirectoryName(set.SourceOf($"cards/{card.Id}.json")!)!);

    private static string Describe(CardData card, Dictionary<string, string> texts)
    {
        string values = card switch
        {
            SummonCardData summon => $"{summon.CostAP}  {summon.Attack}/{summon.Life}/{summon.MovementPoint}",
            SpellCardData spell => $"{spell.CostAP}  spell",
            AoeCardData area => $"{area.CostAP}  {area.AoeType.ToString().ToLowerInvariant()}",
            _ => "   relic",
        };
        // The widths line up the columns, positive ones to the right and negative ones to the
        // left; longer values aren't cut. TrimEnd drops the padding where a card has no
        // description.
        return $"{card.Id.Value,4} {texts.GetValueOrDefault($"CARD_NAME_{card.Id}", ""),-24} {card.Rarity,-8} {values,-10} {CardTexts.Describe(card, texts)}".TrimEnd();
    }
}
